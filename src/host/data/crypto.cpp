/*
 * Wraps OpenSSL and zlib for hashes, text encodings, compression, random bytes and ids. Strings
 * serve as byte buffers and may hold zeros. Decoders answer malformed input with an empty
 * optional, while a library that fails to do its work mostly leads to an exception.
 */
#include "host/data/crypto.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <algorithm>
#include <cctype>

namespace host {

namespace {

constexpr int kGzip = 15 + 16; // the largest window, with the header of a .gz file

const unsigned char* BytesOf(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* BytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

} // namespace

std::string Sha256(std::string_view bytes)
{
    // The result is 32 raw bytes; ToHex makes 64 characters of them.
    std::string digest(32, '\0');
    if (!EVP_Digest(bytes.data(), bytes.size(), BytesOf(digest), nullptr, EVP_sha256(), nullptr))
        throw std::runtime_error("SHA-256 failed");
    return digest;
}

std::string ToHex(std::string_view bytes)
{
    std::string text;
    for (const char c : bytes) {
        // A plain char can be negative, and so would be the index. The byte 0xAF gives "af".
        text += "0123456789abcdef"[uint8_t(c) >> 4];
        text += "0123456789abcdef"[uint8_t(c) & 15];
    }
    return text;
}

std::string ToBase64(std::string_view bytes)
{
    // Four characters for each started group of three bytes: 4 bytes give (4 + 2) / 3 * 4 = 8. The
    // zero that OpenSSL writes behind them lands on the string's own terminator.
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(BytesOf(text), BytesOf(bytes), int(bytes.size()));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text)
{
    // If there is nothing but '=', or no text, npos + 1 wraps round to 0.
    const size_t end = text.find_last_not_of('=') + 1;
    const size_t padding = text.size() - end;
    if (text.size() % 4 != 0 || padding > 2 || text.substr(0, end).find_first_of("= \t\r\n") != text.npos) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(BytesOf(bytes), BytesOf(text), int(text.size())) != int(bytes.size())) return {};
    // The decoder counts padding as bytes: "QQ==" decodes to 3, of which 1 is left.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Gzip(std::string_view bytes)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, kGzip, 9, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    // Room for the worst case, so that a single call to deflate can finish.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = const_cast<unsigned char*>(BytesOf(bytes));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = BytesOf(packed);
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> Gunzip(std::string_view packed)
{
    z_stream stream{};
    if (inflateInit2(&stream, kGzip) != Z_OK) throw std::bad_alloc();
    stream.next_in = const_cast<unsigned char*>(BytesOf(packed));
    stream.avail_in = uInt(packed.size());
    std::string bytes;
    int state = Z_OK;
    // Input that is cut short ends the loop too, as inflate reports an error once it can't go on.
    // What was unpacked by then is dropped.
    while (state == Z_OK) {
        char part[16'384];
        stream.next_out = reinterpret_cast<unsigned char*>(part);
        stream.avail_out = sizeof part;
        state = inflate(&stream, Z_NO_FLUSH);
        bytes.append(part, sizeof part - stream.avail_out);
    }
    inflateEnd(&stream);
    if (state != Z_STREAM_END) return {};
    return bytes;
}

std::string SecretBytes(size_t count)
{
    std::string bytes(count, '\0');
    if (RAND_bytes(BytesOf(bytes), int(count)) != 1) throw std::runtime_error("no source of secret bytes");
    return bytes;
}

std::string GuidOf(std::string bytes)
{
    // Expects 16 bytes; 0xFF becomes 0x4F here and 0xBF in the next line.
    bytes[6] = char((bytes[6] & 0x0F) | 0x40); // marks the id as a random one
    bytes[8] = char((bytes[8] & 0x3F) | 0x80);
    std::string text = ToHex(bytes);
    // From back to front, so that no dash shifts a place still to come.
    for (const size_t at : {20, 16, 12, 8}) text.insert(at, "-");
    return text;
}

// Takes capital and small hex digits, and doesn't check the marks that GuidOf sets.
bool IsGuid(std::string_view text)
{
    constexpr std::string_view kForm = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
    return std::ranges::equal(
        text, kForm, [](unsigned char c, char form) { return form == '-' ? c == '-' : std::isxdigit(c) != 0; });
}

} // namespace host
