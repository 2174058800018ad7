// Whatever the data folder contains, the game starts and loses nothing.

#include "battle/earnings/earnings.h"
#include "currency/currencies.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "support/running_game.h"

#include <csignal>

namespace {

namespace fs = std::filesystem;

// The tests share one pattern: they leave something odd in the data folder or end the game at an
// awkward moment, then start it again on the same folder and look at what it made of that.
class Mishaps : public RunningGame {
protected:
    /// Ends the game and leaves one file: its savegame, changed and signed again.
    std::string LeaveOnly(const std::function<void(host::Json&)>& change)
    {
        // The savegame is taken as text before Quit, while the contexts of the running game still
        // hold it.
        host::Json document = host::Json::parse(SerializeSavegame(*contexts().app.savegame()));
        Quit();
        change(document);
        // Whatever Quit has written goes too, so at the next start no other savegame can be
        // preferred to the changed one.
        for (const fs::directory_entry& file : fs::directory_iterator(dataFolder()))
            if (file.path().filename().string().starts_with("savegame")) fs::remove(file.path());
        // The signature is made after the change and over the changed text, so the file passes the
        // checksum and the test reaches the code behind it. A change must leave "Id" a string, or
        // get throws here.
        const std::string content = SignSavegame(document.dump(), document["Id"].get<std::string>());
        host::WriteFile(dataFolder() / "savegame3.json", content);
        return content;
    }
};

// Two kinds of damage lie side by side: savegame3.json is correctly signed but has a text in place
// of its Data object, and savegame5.json is no savegame at all. Both must end up in the set-aside
// folder, unchanged and under their old names with "1-" in front.
TEST_F(Mishaps, AnUnreadableSavegameIsKeptAndReported)
{
    ExpectError("Migration: Can't read Data property from savegame");
    const std::string damaged = LeaveOnly([](host::Json& document) { document["Data"] = "lost"; });
    host::WriteFile(dataFolder() / "savegame5.json", "no counter");
    Restart();
    Run(0.5f);
    std::string folder = TextOf("SavegameUnreadablePopup/Folder");
    // The popup breaks the path into several lines. std::erase returns how many breaks it removed,
    // so this checks that there was one and leaves the bare path for the next comparison.
    EXPECT_GT(std::erase(folder, '\n'), 0) << "in one line it is too small to read";
    EXPECT_EQ(folder, setAsideFolder().string());
    // Savegames use the ten names that WritesThatKeepFailingAreReported blocks. Twelve writes are
    // more than that, so damaged files still lying among them could be overwritten, and the
    // comparisons below would notice.
    for (int writes = 0; writes < 12; ++writes) {
        contexts().app.isSavegameWrite(true);
        Step();
    }
    Restart();
    Run(0.5f);
    EXPECT_FALSE(IsVisible("SavegameUnreadablePopup"));
    EXPECT_EQ(host::ReadFile(setAsideFolder() / "1-savegame3.json"), damaged);
    EXPECT_EQ(host::ReadFile(setAsideFolder() / "1-savegame5.json"), "no counter");
}

TEST_F(Mishaps, ADocumentWithoutDataIsNoSavegame)
{
    // Signing with the game's own Id makes the signature fit. The DataError must therefore come
    // from Data, which is absent in the first text and null in the second.
    const std::string id = contexts().app.savegame()->Id;
    for (const char* data : {"", R"(,"Data":null)"})
        EXPECT_THROW(ReadSavegame(SignSavegame(R"({"Version":55,"Id":")" + id + '"' + data + "}", id)),
                     host::DataError);
}

TEST_F(Mishaps, NumbersOutOfRangeAreMended)
{
    // One index lies below the range and one above it, so both ends are tried.
    for (const int32_t index : {-1, 99}) {
        savegame().BattleSpeedSavegame.AppliedSpeedIndex = savegame().BattleSpeedSavegame.PermanentSpeedId = index;
        // The same stat appears twice and StatType 99 is no known one. Level 5 must remain at the
        // front; it is both the later and the higher entry, so the test leaves open which of the
        // two decides.
        savegame().AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades = {
            {StatType::FoodProduction, 2}, {StatType::FoodProduction, 5}, {StatType(99), 1}};
        const std::string stored = SerializeSavegame(*contexts().app.savegame());
        // The text in stored already has the bad index. LeaveOnly serialises the savegame again
        // and quits the game, which now happens with a default speed record; its document is then
        // replaced by stored.
        savegame().BattleSpeedSavegame = {};
        LeaveOnly([&](host::Json& document) { document = host::Json::parse(stored); });
        Restart();
        StartBattle();
        Run(0.5f);
        EXPECT_EQ(game().GetGroup(GameMatcher::UpgradeStat()).size(), 2);
        EXPECT_EQ(savegame().AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades.front().Level, 5);
    }
}

TEST_F(Mishaps, ImpossibleValuesAreDroppedOrClamped)
{
    Do("timeline 2");
    Run(1);
    Do("event Chess 30");
    // Each list mixes entries to drop with one to keep. Of the cards, type 99 goes and the first
    // of the two with type 5 stays, hence Level 2 below. Of the skills, -1 and the second 0 go,
    // which leaves one.
    LeaveOnly([](host::Json& document) {
        host::Json& game = document["Data"]["GameSavegame"];
        game["CurrencySavegame"].update({{"GemsAmount", "NaN"}, {"RunePotionsAmount", -3}});
        game["CardCollectionSavegame"]["Cards"] =
            host::Json::parse(R"([{"CardType": 99}, {"CardType": 5, "Level": 2}, {"CardType": 5, "Level": 3}])");
        game["SkillCollectionSavegame"]["ActiveSkills"] =
            host::Json::parse(R"([{"ActiveSkill": 0, "AscensionLevel": 99}, {"ActiveSkill": 0}, {"ActiveSkill": -1}])");
        host::Json& events = game["EventsSavegame"];
        events["ActiveLeagueType"] = 99;
        // back() is the Chess event just started by the command above. This has to come before the
        // push_back, after which back() would be Picnic.
        events["ActiveEvents"].back()["EventStorySavegame"]["AgeSavegame"].update({{"AgeId", 99}, {"MaxBattle", 99}});
        events["ActiveEvents"].push_back({{"EventName", "Picnic"}, {"EndDateUtc", "2030-01-01T00:00:00Z"}});
    });
    Restart();
    Run(1);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), 0);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::RunePotions), 0);
    // This has to be an ASSERT, because the next check reads element 0.
    ASSERT_EQ(savegame().CardCollectionSavegame.Cards.size(), 1u);
    EXPECT_EQ(savegame().CardCollectionSavegame.Cards[0]->Level, 2);
    EXPECT_EQ(savegame().SkillCollectionSavegame.ActiveSkills.size(), 1u);
    EXPECT_EQ(savegame().EventsSavegame.ActiveLeagueType, LeagueType::Bronze);
    Do("enter Chess");
    Run(1.2f);
    // Age and battle were both stored as 99 and come out as 2 once the event is entered.
    EXPECT_EQ(game().currentAge(), 2);
    EXPECT_EQ(game().currentBattle(), 2);
}

TEST_F(Mishaps, APreferenceThatCannotBeReadCountsAsAbsent)
{
    // The first text doesn't parse as JSON at all, while the second does and can only fail by its
    // content.
    host::preferences().Set("Account", "{");
    host::preferences().Set("Consents", "[7]");
    HeadlessGame::Restart();
    EXPECT_TRUE(RunUntil(1, [&] { return IsMainScreenTypeOpen(ui(), MainScreenType::Home); }));
}

TEST_F(Mishaps, OneBrokenPreferenceDoesntAffectTheOthers)
{
    // The game ends first, so that it can't write its own preferences over the file made here.
    Quit();
    host::WriteFile(dataFolder() / "preferences.json", R"({"AudioMute": null, "UniqueDeviceId": "mine"})");
    Restart();
    EXPECT_EQ(host::device().uniqueId, "mine");
}

// The fixture's game is still running and holds the folder, so the constructor of a second engine
// must throw. The log has to keep exactly the rights to read and write for its owner, none for
// group or others.
TEST_F(Mishaps, ASecondRunOnTheSameFolderEndsAtOnce)
{
    host::Options options = Seeded(2);
    options.data = dataFolder();
    EXPECT_THROW(host::Engine{options}, std::runtime_error);
    EXPECT_EQ(fs::status(dataFolder() / "log.txt").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Mishaps, WritesThatKeepFailingAreReported)
{
    ExpectError("[SAVEGAME SAVE ERROR]");
    Run(1.5f); // until the loading screen has gone
    // A write still under way has to finish first, or it could be using one of the names that are
    // now taken by folders.
    host::fileWriter().Wait();
    // A folder can't be opened as a file for writing, so each temporary file that a savegame would
    // go through is blocked.
    for (const std::string digit : {"", "1", "2", "3", "4", "5", "6", "7", "8", "9"})
        fs::create_directory(dataFolder() / ("savegame" + digit + ".json.tmp"));
    // The first failure stays silent and the second opens the popup. Each round waits for the
    // writer and then runs some frames, since the game can only react to the result in a later
    // frame.
    for (const bool isTold : {false, true}) {
        contexts().app.isSavegameWrite(true);
        Step();
        host::fileWriter().Wait();
        Run(0.2f);
        EXPECT_EQ(IsVisible("SavegameUnwritablePopup"), isTold);
    }
    Touch({540, 1500}, 1, {});
    Run(0.3f);
    EXPECT_TRUE(IsOpen("SavegameUnwritablePopup")) << "the tap was meant for the home screen";
}

TEST_F(Mishaps, CoinsCollectedInTheLastFrameAreSaved)
{
    StartBattle();
    GameEntity& cache = *FindBattleCache(game(), CurrencyType::Coins);
    cache.ReplaceCurrencyCache(70);
    // No frame runs between this flag and Restart, so the coins can only be counted while the game
    // shuts down.
    cache.isCollect(true);
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 70);
}

TEST_F(Mishaps, EarningsOfAnInterruptedBattleAreSaved)
{
    constexpr CurrencyType kEarned[]{CurrencyType::Coins, CurrencyType::RelicShards, CurrencyType::Skulls};
    Do("timeline 3"); // a season runs
    Run(1);
    // The amounts needn't be zero when the battle starts, so the checks compare with what was
    // there before: each must have grown by exactly the 7 in its cache.
    std::map<CurrencyType, double> before;
    for (const CurrencyType type : kEarned) before[type] = GetCurrencyAmountOwned(game(), type);
    StartBattle();
    for (const CurrencyType type : kEarned) FindBattleCache(game(), type)->ReplaceCurrencyCache(7);
    // Regular writes come every ten seconds, so 11 seconds are sure to contain one.
    Run(11); // until the next regular write
    Kill();
    for (const CurrencyType type : kEarned) EXPECT_EQ(GetCurrencyAmountOwned(game(), type), before[type] + 7);
}

/// The player may leave the reward on the screen for any length of time.
TEST_F(Mishaps, AVictoryIsSavedBeforeItsRewardIsCollected)
{
    SetBattlesCompleted(10);
    const int32_t battle = game().currentBattle();
    StartBattle();
    Run(0.5f);
    Fell(false);
    // The reward view is opened but nothing is collected, so the progress checked below can't
    // depend on that step.
    ASSERT_TRUE(RunUntil(8, [&] { return IsOpen("BattleRewardUiView"); }));
    Run(11); // until the next regular write
    Kill();
    EXPECT_EQ(game().currentBattle(), battle + 1);
    EXPECT_EQ(game().maxBattleInTimeline(), battle + 1);
}

TEST_F(Mishaps, ClosingTheTerminalSavesTheGame)
{
    // The child process below opens the same data folder, which admits only one running game.
    Quit();
    const auto playInAWindow = [&] {
        // If the engine doesn't stop, SIGALRM ends the child after a minute. ASSERT_EXIT then sees
        // a signal in place of exit code 0 and fails, where it would otherwise wait forever.
        alarm(60);
        setenv("SDL_VIDEODRIVER", "offscreen", true);
        setenv("SDL_AUDIODRIVER", "dummy", true);
        {
            // The inner block destroys root and then engine before _Exit, which runs no
            // destructors itself. _Exit is used because the child is a copy of the test process
            // and mustn't run that one's exit handlers.
            host::Engine engine(
                {.assets = bakedAssets(), .data = dataFolder(), .width = 240, .height = 480, .language = "en"});
            SceneRoot root;
            engine.Start(root);
            while (!IsMainScreenTypeOpen(root.contexts().ui, MainScreenType::Home)) engine.StepFrame(kFrameSeconds);
            ReplaceCurrencyAmount(root.contexts().game, CurrencyType::Gems, 77);
            // Unhandled, SIGHUP would kill the process. Here it must make Run return, and the 77
            // gems set just before must reach the disk on the way out.
            std::raise(SIGHUP);
            engine.Run();
        }
        std::_Exit(0);
    };
    ASSERT_EXIT(playInAWindow(), testing::ExitedWithCode(0), "");
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), 77);
}

TEST_F(Mishaps, AResetDateFarAheadIsCorrected)
{
    Run(1);
    // The stored reset lies years ahead of the test's clock, which stands at 5 January 2026.
    // Without a correction no day would count as new until 2031.
    savegame().ResetDailySavegame.LastResetUtc = host::DateTime(2031, 1, 1);
    savegame().FoodBoostSavegame.DailyFoodBoostCount = 0;
    Restart();
    Run(1);
    EXPECT_EQ(savegame().ResetDailySavegame.LastResetUtc, host::DateTime(2026, 1, 5));
    EXPECT_EQ(savegame().FoodBoostSavegame.DailyFoodBoostCount, 0) << "that was no new day";
    // Now a day really passes, so the count must rise. This shows that the corrected date works
    // for later resets as well.
    Restart(host::TimeSpan::Days(1));
    Run(1);
    EXPECT_GT(savegame().FoodBoostSavegame.DailyFoodBoostCount, 0);
}

TEST_F(Mishaps, DatesOfAnImpossibleTimeZoneCanBeReadAgain)
{
    const std::string id = contexts().app.savegame()->Id;
    // In the POSIX notation the sign is reversed, so this means 20 hours ahead of UTC, while real
    // zones end at 14. The first restart runs with it and the second has to read the dates written
    // then; an equal Id shows that no new game was begun.
    host::SetTimeZone("XXX-20");
    Restart(host::TimeSpan::Days(1));
    Run(1);
    Restart();
    EXPECT_EQ(contexts().app.savegame()->Id, id);
}

TEST_F(Mishaps, MigrationsWorkWithoutTheirSnapshots)
{
    // MigrationsSaveGame has no records for migrations 42 and 50 here, so both must manage without
    // them. The object is const yet changes, as JsonObject refers to its document and doesn't hold
    // a copy.
    const JsonObject data = JsonObject::Parse(R"({"ExperimentsSavegame":{"Assignments":{"54":1,"72":1}},"GameSavegame":
        {"MigrationsSaveGame":{"NewBalancingTimeline":0},"AgesSavegame":{"CurrentAge":{"TimelineId":14,"AgeId":0}}}})");
    Migrate_42(data, "");
    Migrate_50(data, "");
    const auto snapshots = data["GameSavegame"].Get<MigrationsSaveGame>("MigrationsSaveGame");
    EXPECT_TRUE(snapshots.Migration_42_SaveGame.SlayerWeekWasActive);
    EXPECT_TRUE(snapshots.Migration_50_SaveGame.SlayerSeasonWasActive);
}

} // namespace
