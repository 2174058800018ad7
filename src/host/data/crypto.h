// Crypto: digests, texts for bytes, compression. Bytes are held in strings.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace host {

std::string Sha256(std::string_view bytes); ///< 32 bytes
std::string ToHex(std::string_view bytes);  ///< in lower case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); ///< nothing when a character is wrong

std::string Gzip(std::string_view bytes); ///< as small as possible
std::optional<std::string> Gunzip(std::string_view packed);

/// Random bytes that nobody can predict.
std::string SecretBytes(size_t count);
/// 36 characters: "0b5c…-…-4…-…-…"
std::string GuidOf(std::string sixteenBytes);
inline std::string newGuid() { return GuidOf(SecretBytes(16)); }
bool IsGuid(std::string_view text);

} // namespace host
