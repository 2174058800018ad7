// Whatever lies in the data folder, the game starts and loses nothing.

#include "battle/earnings/earnings.h"
#include "currency/currencies.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/data/preferences.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "support/running_game.h"

namespace {

namespace fs = std::filesystem;

class Mishaps : public RunningGame {
protected:
    /// Ends the game and leaves one file: its savegame, changed and signed again.
    std::string LeaveOnly(const std::function<void(host::Json&)>& change)
    {
        host::Json document = host::Json::parse(SerializeSavegame(*contexts().app.savegame()));
        Quit();
        change(document);
        for (const fs::directory_entry& file : fs::directory_iterator(dataFolder()))
            if (file.path().filename().string().starts_with("savegame")) fs::remove(file.path());
        const std::string content = SignSavegame(document.dump(), document["Id"].get<std::string>());
        host::WriteFile(dataFolder() / "savegame3.json", content);
        return content;
    }
};

TEST_F(Mishaps, ASavegameThatDoesNotLoadIsKeptAndThePlayerIsTold)
{
    ExpectError("Version too high");
    const std::string newer = LeaveOnly([](host::Json& document) { document["Version"] = kSavegameVersion + 1; });
    host::WriteFile(dataFolder() / "savegame5.json", "no counter");
    Restart();
    Run(0.5f);
    EXPECT_NE(textOf("SavegameUnreadablePopup/Text").find(setAsideFolder().string()), std::string::npos);
    for (int writes = 0; writes < 12; ++writes) {
        contexts().app.isSavegameWrite(true);
        Step();
    }
    Restart();
    Run(0.5f);
    EXPECT_FALSE(isVisible("SavegameUnreadablePopup"));
    EXPECT_EQ(host::readFile(setAsideFolder() / "1-savegame3.json"), newer);
    EXPECT_EQ(host::readFile(setAsideFolder() / "1-savegame5.json"), "no counter");
}

TEST_F(Mishaps, ADocumentWithoutDataIsNoSavegame)
{
    const std::string id = contexts().app.savegame()->Id;
    for (const char* data : {"", R"(,"Data":null)"})
        EXPECT_THROW(ReadSavegame(SignSavegame(R"({"Version":55,"Id":")" + id + '"' + data + "}", id)),
                     host::DataError);
}

TEST_F(Mishaps, NumbersOutOfRangeAreMended)
{
    for (const int32_t index : {-1, 99}) {
        savegame().BattleSpeedSavegame.AppliedSpeedIndex = savegame().BattleSpeedSavegame.PermanentSpeedId = index;
        savegame().AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades = {
            {StatType::FoodProduction, 2}, {StatType::FoodProduction, 5}, {StatType(99), 1}};
        const std::string stored = SerializeSavegame(*contexts().app.savegame());
        savegame().BattleSpeedSavegame = {};
        LeaveOnly([&](host::Json& document) { document = host::Json::parse(stored); });
        Restart();
        StartBattle();
        Run(0.5f);
        EXPECT_EQ(game().GetGroup(GameMatcher::UpgradeStat()).size(), 2);
        EXPECT_EQ(savegame().AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades.front().Level, 5);
    }
}

TEST_F(Mishaps, APreferenceThatCannotBeReadCountsAsAbsent)
{
    host::preferences().Set("Account", "{");
    host::preferences().Set("Consents", "[7]");
    HeadlessGame::Restart();
    EXPECT_TRUE(RunUntil(1, [&] { return IsMainScreenTypeOpen(ui(), MainScreenType::Home); }));
}

TEST_F(Mishaps, ASecondRunOnTheSameFolderEndsAtOnce)
{
    host::Options options = seeded(2);
    options.data = dataFolder();
    EXPECT_THROW(host::Engine{options}, std::runtime_error);
    EXPECT_EQ(fs::status(dataFolder() / "log.txt").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Mishaps, WritesThatKeepFailingAreTold)
{
    ExpectError("[SAVEGAME SAVE ERROR]");
    host::fileWriter().Wait();
    for (const std::string digit : {"", "1", "2", "3", "4", "5", "6", "7", "8", "9"})
        fs::create_directory(dataFolder() / ("savegame" + digit + ".json.tmp"));
    for (const bool isTold : {false, true}) {
        contexts().app.isSavegameWrite(true);
        Step();
        host::fileWriter().Wait();
        Run(0.2f);
        EXPECT_EQ(isVisible("SavegameUnwritablePopup"), isTold);
    }
}

TEST_F(Mishaps, CoinsCollectedInTheLastFrameAreSaved)
{
    StartBattle();
    GameEntity& cache = *findBattleCache(game(), CurrencyType::Coins);
    cache.ReplaceCurrencyCache(70);
    cache.isCollect(true);
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 70);
}

TEST_F(Mishaps, ADayFarAheadIsPulledBack)
{
    savegame().ResetDailySavegame.LastResetUtc = host::DateTime(2031, 1, 1);
    Restart();
    Run(1);
    EXPECT_EQ(savegame().ResetDailySavegame.LastResetUtc, host::DateTime(2026, 1, 5));
}

TEST_F(Mishaps, AZoneFarFromAnyOnEarthCanBeReadAgain)
{
    const std::string id = contexts().app.savegame()->Id;
    host::SetTimeZone("XXX-20");
    Restart(host::TimeSpan::Days(1));
    Run(1);
    Restart();
    EXPECT_EQ(contexts().app.savegame()->Id, id);
}

TEST_F(Mishaps, MigrationsFindTheirSnapshotsMissing)
{
    const JsonObject data = JsonObject::Parse(R"({"ExperimentsSavegame":{"Assignments":{"54":1}},"GameSavegame":
        {"MigrationsSaveGame":{},"AgesSavegame":{"CurrentAge":{"TimelineId":14,"AgeId":0}}}})");
    Migrate_42(data, "");
    EXPECT_TRUE(data["GameSavegame"]["MigrationsSaveGame"]["Migration_42_SaveGame"].Get<bool>("SlayerWeekWasActive"));
}

} // namespace
