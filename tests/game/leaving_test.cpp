// Closing the game loses nothing, at any moment: the player has the same progress as by staying.

#include "battle/earnings/earnings.h"
#include "config/card_collection_config.h"
#include "currency/currencies.h"
#include "gacha/reveal.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "support/event_game.h"

namespace {

/// The place where the two differ, so that a failure shows what was lost.
std::string Difference(const std::string& a, const std::string& b)
{
    constexpr size_t kBefore = 80, kShown = 160;
    if (a == b) return {};
    // If one text is the start of the other, mismatch stops at the end of the shorter one, so
    // place lies within both and neither substr can throw.
    const size_t place = size_t(std::ranges::mismatch(a, b).in1 - a.begin());
    // Goes back at most 80 characters without passing the start: for place 200 the extract covers
    // 120 to 279, for place 30 it begins at 0.
    const size_t begin = place - std::min(place, kBefore);
    return a.substr(begin, kShown) + "\ninstead of\n" + b.substr(begin, kShown);
}

// Remember keeps a copy of the closed game's folder, Return starts the game from that copy, and
// Close ends it and gives back what it saved. ExpectNoLoss repeats the last two with ever more
// time between them.
class Leaving : public EventGame {
protected:
    /// After this, Return restores this moment, also the game's time.
    void Remember()
    {
        // With both times equal, the first Return shifts the clock by nothing. Later ones go by
        // the time of the latest Close.
        startedAt_ = leftAt_ = host::clock().utcNow();
        Quit();
        std::filesystem::copy(dataFolder(), start_.path, std::filesystem::copy_options::recursive);
    }
    void Return()
    {
        // The game has to be closed before its folder is replaced, or it could still write its old
        // state over the copy.
        Quit();
        std::filesystem::remove_all(dataFolder());
        std::filesystem::copy(start_.path, dataFolder(), std::filesystem::copy_options::recursive);
        // If the last run was left 7 seconds after the remembered moment, this is -7 seconds,
        // which takes back the time it used.
        Restart(startedAt_ - leftAt_);
        AwaitServerTime();
        TryCloseCurrentEventPanel(ui());
        Step();
    }
    /// Returns the player's progress as it is then on the disk, except for the times at which it was played.
    std::string Close()
    {
        engine().Quit();
        leftAt_ = host::clock().utcNow();
        // Takes over the GameSavegame alone. The other fields keep their defaults, as something
        // like a count of saves could differ between runs with equal progress.
        Savegame progress;
        progress.Data.GameSavegame = SavegameFiles().LoadSavegame()->Data.GameSavegame;
        progress.Data.GameSavegame->TimeSavegame = {};
        for (const auto& event : progress.Data.GameSavegame->EventsSavegame.ActiveEvents) {
            if (auto& season = event->EventSlayerSeasonSavegame)
                season->DisplayedSkullAmount = 0; // how far a counter has run
            if (auto& story = event->EventStorySavegame; story && story->EventStoryCompletionSavegame)
                story->EventStoryCompletionSavegame->EventFirstEnterDateUtc.reset();
        }
        return SerializeSavegame(progress);
    }

    /// Closes every reward and reveal after half a second.
    void Play(float seconds)
    {
        constexpr int kFramesToLook = 30;
        const std::string buttons[]{"BattleRewardUiView/ExitButton", "DungeonEndUiView/ExitButton",
                                    "SummonAnimationUiView/ClickButton"};
        // Counts the frames in a row in which one of these windows is open. A frame without one
        // starts the count again, and so does a tap.
        int looking = 0;
        RunUntil(seconds, [&] {
            // The part before the slash names the window, the whole text the button in it. If
            // several are open, the first in the list counts.
            const auto shown = std::ranges::find_if(
                buttons, [&](const std::string& button) { return IsOpen(button.substr(0, button.find('/'))); });
            looking = shown == std::end(buttons) ? 0 : looking + 1;
            if (looking == kFramesToLook) {
                Tap(*shown);
                looking = 0;
            }
            // Goes on for all the given seconds, even when nothing is left to close.
            return false;
        });
    }
    /// Closes the game after every tenth of a second, from where `begin` leaves it until `isOver`.
    void ExpectNoLoss(const std::function<void()>& begin, const std::function<bool()>& isOver)
    {
        constexpr float kLong = 20;
        bool wasOver = false;
        // One run from the remembered state. isOver asks the running game, so it has to come
        // before Close.
        const auto progressAfter = [&](float seconds) {
            Return();
            begin();
            Play(seconds);
            wasOver = isOver();
            return Close();
        };
        const std::string whole = progressAfter(kLong);
        // If even the long run has no end, the loop below might not stop. The exchange also clears
        // the flag, without which the loop would not start.
        ASSERT_TRUE(std::exchange(wasOver, false));
        // The flag is looked at after a run was compared, so the first run that reaches the end is
        // still checked: with an end at 3.2 seconds, the runs last 0, 0.1 and so on up to 3.2.
        for (int tenths = 0; !wasOver; ++tenths)
            ASSERT_EQ(Difference(progressAfter(float(tenths) / 10), whole), "") << tenths << " tenths of a second";
    }

private:
    const TempFolder start_;
    // Remember sets both, Close moves only leftAt_.
    host::DateTime startedAt_, leftAt_;
};

struct Fight {
    const char* name;
    const char* day = "2026-01-05T12:00:00Z";
    GameMode mode = GameMode::Normal;
    const char* event = nullptr;
    std::optional<DungeonType> dungeon = {};
    bool isFirst = false; ///< the very first one, lost without a kill
};

class LeavingABattle : public Leaving, public testing::WithParamInterface<Fight> {
protected:
    LeavingABattle()
    {
        ComeBackAt(fight.day);
        if (fight.mode == GameMode::EventRace) SignIn();
        SetBattlesCompleted(fight.isFirst ? 0 : 2); // the third one ends with a popup
        // Comes last, so that each Return also brings back the day, the sign-in and the number of
        // battles.
        Remember();
    }
    void Begin()
    {
        if (fight.event) Enter(fight.event);
        ASSERT_TRUE(TryStartABattle(contexts(), fight.mode, fight.dungeon));
        Run(0.5f);
        if (fight.isFirst) return;
        // Sets the earnings directly instead of fighting for them. A battle without a cache for
        // one of the currencies skips it.
        for (const auto& [type, amount] : earned)
            if (GameEntity* cache = FindBattleCache(game(), type)) cache->ReplaceCurrencyCache(amount);
        Step();
    }
    void End()
    {
        if (!fight.dungeon) return Fell(fight.isFirst);
        // The result is set before the battle stops, so that it is known to whatever reacts to the
        // end.
        game().isBattleWon(true);
        game().isActiveBattle(false);
    }

    const Fight& fight = GetParam();
    const std::map<CurrencyType, double> earned{
        {CurrencyType::Coins, 100}, {CurrencyType::Skulls, 3}, {CurrencyType::RelicShards, 2}};
};

// First leaves a battle that is still undecided: its earnings stay, but it doesn't count. Then
// leaves a decided one at each tenth of a second until its session is over.
TEST_P(LeavingABattle, KeepsEarningsAndCountsADecidedBattleOnce)
{
    Return();
    std::map<CurrencyType, double> before;
    for (const auto& [type, amount] : earned) before[type] = GetCurrencyAmountOwned(game(), type);
    Begin();
    Close();
    Restart();
    AwaitServerTime();
    if (fight.event) Enter(fight.event);
    for (const auto& [type, amount] : earned)
        if (!fight.isFirst && !(fight.dungeon && type == CurrencyType::Coins)) {
            EXPECT_EQ(GetCurrencyAmountOwned(game(), type) - before[type], amount);
        }
    EXPECT_EQ(game().maxBattle(), 0);
    // Still the number from the constructor, as nobody has won or lost yet.
    EXPECT_EQ(game().battlesCompletedCount(), fight.isFirst ? 0 : 2);

    ExpectNoLoss(
        [this] {
            Begin();
            End();
        },
        [this] { return !game().isBattleSession(); });
}

// The names become parts of the test names, so they have to be unique and without spaces or
// dashes.
INSTANTIATE_TEST_SUITE_P(, LeavingABattle,
                         testing::Values(Fight{.name = "Main"}, Fight{.name = "First", .isFirst = true},
                                         Fight{"Race", "2026-01-06T10:00:00Z", GameMode::EventRace, EventNames::Race},
                                         Fight{"Story", "2026-01-09T10:00:00Z", GameMode::EventStory,
                                               EventNames::Candy},
                                         Fight{.name = "Stories", .dungeon = DungeonType::Stories},
                                         Fight{.name = "ZombieRush", .dungeon = DungeonType::ZombieRush},
                                         Fight{.name = "Bosses", .dungeon = DungeonType::Bosses}),
                         [](const auto& fight) { return fight.param.name; });

TEST_F(Leaving, ARevealLosesNothing)
{
    Do("timeline 14");
    Run(1.5f);
    // With the card at its highest level already, the three that follow can't raise it further.
    Do(host::Format("card AngryGoose {0} 0", game().cardCollectionConfig()->CardUpgradeConfig.GetMaxLevel()));
    Remember();
    ExpectNoLoss([this] { Do("reward card-angrygoose 3"); }, [this] { return !IsOpen(kSummonAnimation); });
}

TEST(LeavingTheLoadingScreen, IsNoError)
{
    // Leaves after 0, 4, 8 and 12 frames, each time in a new game. Nothing is compared: an
    // exception on the way to the home screen fails the test.
    for (int frames = 0; frames <= 12; frames += 4) {
        HeadlessGame game;
        for (int i = 0; i < frames; ++i) game.Step();
        game.root().Pause(true);
        game.root().Pause(false);
        game.RunToHomeScreen();
    }
}

} // namespace
