// Crypto: digests, texts for bytes, compression. Bytes are held in strings.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace host {

std::string sha256(std::string_view bytes); ///< 32 bytes
std::string toHex(std::string_view bytes);  ///< in lower case

std::string toBase64(std::string_view bytes);
std::optional<std::string> fromBase64(std::string_view text); ///< nothing when a character is wrong

std::string gzip(std::string_view bytes); ///< as small as possible
std::optional<std::string> gunzip(std::string_view packed);

/// Random bytes that nobody can predict.
std::string secretBytes(size_t count);
/// 36 characters: "0b5c…-…-4…-…-…"
std::string guidOf(std::string sixteenBytes);
inline std::string newGuid() { return guidOf(secretBytes(16)); }
bool isGuid(std::string_view text);

} // namespace host
