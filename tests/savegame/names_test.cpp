// Names and kinds under which players have saved something stay, or are migrated. full_savegame.json has them all.

#include "host/data/files.h"
#include "host/data/json.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "savegame/records/savegame.h"
#include "support/app_test.h"

namespace {

using host::Json;
using NamesTest = AppTest;

constexpr const char* kId = "00112233-4455-6677-8899-aabbccddeeff";
constexpr const char* kFile = "tests/savegame/full_savegame.json";
constexpr const char* kAdvice =
    "Give it its old name and kind again, or write a migration (see docs/savegame.md). If no released version of the "
    "game saves it yet, restore full_savegame.json from the last release.";

/// Puts something into each member, list, dictionary and optional record.
class Filler final : public host::Fields {
public:
    bool isReading() const override { return true; }
    bool isStrict() const override { return false; }
    void Fail(const std::string& reason) const override { throw host::DataError(reason); }

    using Fields::Value;
    void Value(bool& value) override { value = true; }
    void Value(int64_t& value) override { value = 7; }
    void Value(double& value) override { value = 1e40; } // fits into no other kind of number
    void Value(float& value) override { value = 0.5f; }
    void Value(std::string& value) override { value = "2026-01-05"; } // dates are read from texts, too

private:
    bool Enter(std::string_view, bool) override { return true; }
    void Leave() override {}
    void BeginRecord() override {}
    void EndRecord() override {}
    void BeginList(size_t& size) override { size = 1; }
    void Item(size_t) override {}
    void EndList() override {}
    bool Null(bool) override { return false; }
    void EnumValue(int64_t& value, std::span<const host::EnumEntry>) override { value = 1; }
    void TypeName(std::string&) override {}
    std::vector<std::string> keys() const override { return {"7"}; }
    std::optional<std::string> assetName() const override { return {}; }
};

/// The document of a player who has something everywhere.
std::string FullSavegame()
{
    Savegame savegame;
    Filler().Value(savegame);
    savegame.Id = kId;
    savegame.Version = kSavegameVersion;
    return Json::parse(SerializeSavegame(savegame)).dump(1) + "\n";
}

/// Each value by its place: "/Data/GameSavegame/CurrencySavegame/GemsAmount".
Json Values(const std::string& document) { return Json::parse(document).flatten(); }

TEST_F(NamesTest, NothingThatPlayersHaveSavedIsForgotten)
{
    const std::filesystem::path path = projectFolder() / kFile;
    const std::string file = *host::ReadFile(path), document = file.substr(kChecksumLength);
    ASSERT_TRUE(file == SignSavegame(document, kId))
        << kFile << " was edited, perhaps by a replacement in all files. Restore it: players' files stay as they are.";

    const JsonObject migrated = JsonObject::Parse(document);
    Migrate(migrated, migrated.Get<int32_t>("Version"), kId);
    Savegame savegame;
    ASSERT_NO_THROW(host::FromJson(migrated.text(), savegame)) << "Players couldn't load their savegames. " << kAdvice;
    const Json saved = Values(migrated.text()), read = Values(SerializeSavegame(savegame));
    std::string lost;
    for (const auto& [place, value] : saved.items())
        if (read.value(place, Json()) != value) lost += place + "\n";
    if (!lost.empty()) FAIL() << "Players would lose what they have saved here:\n" << lost << kAdvice;

    // Also after a migration: from now on, players have the new names.
    const std::string full = FullSavegame();
    if (full == document) return;
    host::WriteFile(path, SignSavegame(full, kId));
    FAIL() << "The savegame has a new form. This test has just written it to " << kFile << ". Commit that, too.";
}

} // namespace
