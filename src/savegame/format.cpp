/*
 * Turns a savegame into signed text and back. The checksum in front of the JSON covers the
 * document, the salt and the savegame's id, so ReadSavegame has to parse the document for its id
 * before it can compare checksums. The version check, the migrations and the conversion into
 * records follow only once they match.
 */
#include "savegame/format.h"

#include "app/strings.h"
#include "host/data/crypto.h"
#include "host/data/json.h"
#include "host/errors.h"
#include "savegame/migrations/migrations.h"
#include "savegame/records/savegame.h"

namespace {

/// Stops players who edit their files, not attackers.
constexpr std::string_view kSalt = "Ke3p-Ma1n-R0ad";

// Wraps whatever the step throws in a DataError that names the stage. CheckVersion is called
// outside of it, since the wrapped error could no longer be caught as a NewerSavegameError.
template <class Step>
auto Try(const char* failure, Step step)
{
    try {
        return step();
    } catch (...) {
        std::throw_with_nested(host::DataError(failure));
    }
}

/// In lower case. Throws when the text is no GUID.
std::string GetGuid(std::string_view text)
{
    if (!host::IsGuid(text)) throw host::DataError("no GUID");
    return ToLower(text);
}

// Migrate looks into its table at version - 1, so 1 is the lowest version it can take. The upper
// limit also makes the later cast to int32_t lossless.
void CheckVersion(int64_t version)
{
    if (version <= 0) throw host::DataError("Version below or equal 0 - not allowed");
    if (version > kSavegameVersion) throw NewerSavegameError("Version too high");
}

} // namespace

std::string SerializeSavegame(const Savegame& savegame) { return host::ToJson(savegame, host::EnumStyle::Number); }

std::string CalculateChecksum(std::string_view json, std::string_view savegameId)
{
    std::string text;
    text.reserve(json.size() + kSalt.size() + savegameId.size());
    (text += json) += kSalt;
    // ReadSavegame passes the id in lower case, so whoever signs must do the same, or the
    // checksums differ.
    std::ranges::copy_if(savegameId, std::back_inserter(text), [](char c) { return c != '-'; });
    // The 32 bytes of a SHA-256 hash become 44 characters of Base64, hence kChecksumLength.
    return host::ToBase64(host::Sha256(text));
}

std::string SignSavegame(std::string json, std::string_view savegameId)
{
    return json.insert(0, CalculateChecksum(json, savegameId));
}

std::shared_ptr<Savegame> ReadSavegame(std::string_view file)
{
    // Without a checksum the document begins at once.
    const bool isSigned = file.size() >= kChecksumLength && file.substr(0, kChecksumLength).find('{') == file.npos;
    // Base64 has no brace, so one within the first 44 characters means an unsigned document. It is
    // still parsed as a whole, and refused further down.
    const std::string_view checksum = file.substr(0, isSigned ? kChecksumLength : 0);
    const std::string_view text = file.substr(checksum.size());

    const host::Json json = Try("Couldn't create a JsonObject of jsonstring", [&] {
        host::Json document = host::ParseJson(text, {});
        if (!document.is_object()) throw host::DataError("no object");
        return document;
    });
    const auto version = Try("Couldn't get version", [&] { return json.at("Version").get<int64_t>(); });
    const std::string id = Try("Couldn't get guid", [&] { return GetGuid(json.at("Id").get<std::string>()); });

    if (!isSigned) throw host::DataError("Savegame has been tampered with, checksum is missing");
    const std::string expected = CalculateChecksum(text, id);
    if (checksum != expected)
        throw host::DataError("Savegame has been tampered with, checksum is wrong. Expected " + expected +
                              ", but was " + std::string(checksum));
    // Comes after the checksum, so that a version number changed by hand is reported as tampering
    // and not as a later game.
    CheckVersion(version);
    if (!json.contains("Data") || !json["Data"].is_object())
        throw host::DataError("Migration: Can't read Data property from savegame");

    auto savegame = std::make_shared<Savegame>();
    if (version < kSavegameVersion) {
        const JsonObject old = JsonObject::Parse(text);
        Migrate(old, int32_t(version), id);
        Try("Deserializing failed", [&] { host::FromJson(old.text(), *savegame); });
    } else {
        Try("Deserializing failed", [&] { host::ReadJson(json, {}, host::Reading::Saved)->Value(*savegame); });
    }
    SavegameData& data = savegame->Data;
    // MendSavegame dereferences this record, so it must exist. The two below may be missing and
    // then start empty.
    if (!data.GameSavegame) throw host::DataError("Deserializing failed");
    if (!data.IapSavegame) data.IapSavegame = std::make_shared<IapSavegame>();
    if (!data.InstallSavegame) data.InstallSavegame = std::make_shared<InstallSavegame>();
    savegame->Id = id;
    return savegame;
}
