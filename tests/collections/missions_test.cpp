/*
 * Follows missions from the offered board through sending companions, waiting, skipping or
 * aborting, to the collected reward, together with the hints about companions that depend on them.
 * A companion on a mission leaves his slot and can't be chosen until the mission is claimed,
 * aborted or destroyed, and the tips after a defeat and the hero's page reflect this. Time is
 * moved by setting the clock and restarting, so missions are also checked as they come back from
 * the save. Entities are replaced by a restart, so the board has to be fetched again after it.
 */
#include "app/feature_names.h"
#include "app/translate.h"
#include "collections/companions/companions.h"
#include "collections/missions/mission_views.h"
#include "config/companions_config.h"
#include "config/missions_config.h"
#include "currency/currencies.h"
#include "gacha/item_view.h"
#include "gacha/slots.h"
#include "host/language/texts.h"
#include "host/outside/outside.h"
#include "host/random.h"
#include "host/sound/audio.h"
#include "host/widgets/text.h"
#include "support/missions.h"
#include "support/running_game.h"

namespace {

class MissionsTest : public RunningGame {
protected:
    // Brings every test to a point where missions are offered and two companions are owned. The
    // second of running time lets the board fill.
    MissionsTest()
    {
        Do("timeline 16");
        Do("companions 2");
        Run(1);
    }
    MissionsSavegame& saved() { return game().gameSavegame()->MissionsSavegame; }
    std::vector<GameEntity*> board() { return MissionsOnBoard(*this); }
    // Ends the test with an exception if the index is too high, instead of using a companion that
    // doesn't exist.
    GameEntity& Companion(size_t index) { return *OwnCompanions(*this).at(index); }
    GameEntity& Send(size_t mission, std::initializer_list<size_t> companions)
    {
        return SendOnMission(*this, mission, companions);
    }
    // Fights and loses one battle and returns the tip on the defeat screen. It finishes back at
    // home, so it can be called several times in a row. Pass false to leave an equipped companion
    // uncalled during the battle.
    std::string TipAfterDefeat(bool callsCompanion = true)
    {
        EXPECT_TRUE(TryStartABattle(contexts(), game().gameMode()));
        Run(0.1f);
        if (callsCompanion && TryGetEquippedCompanion(game())) SpawnCompanion(contexts());
        Fell(true);
        Run(5);
        const std::string text = TextOf("BattleRewardUiView/Tip");
        // The companion's picture belongs to tips that mention one by name, so its visibility is
        // compared with a search for every owned companion's name in the text.
        const bool isOneNamed =
            std::ranges::any_of(game().GetGroup(GameMatcher::Companion()).entities(), [&](const GameEntity* companion) {
                return text.find(ItemName(*companion)) != std::string::npos;
            });
        EXPECT_EQ(IsVisible("BattleRewardUiView/Tip/Companion"), isOneNamed) << text;
        Tap("BattleRewardUiView/ExitButton");
        GoHome();
        return text;
    }
    // Closes the game and opens it again at the given time. Pointers and references to entities
    // from before must not be used afterwards.
    void ComeBackAt(const char* time)
    {
        SetClock(time);
        Restart();
        Run(3);
    }
};

TEST_F(MissionsTest, TheFirstBoardIsSeededAndStaysForTheDay)
{
    ASSERT_GE(board().size(), 3u);
    std::vector<std::string> titles;
    for (size_t i = 0; i < 3; ++i) {
        // The first three missions follow the configured list instead of chance.
        EXPECT_EQ(board()[i]->difficulty(), game().missionsConfig()->SeededDifficulties.at(i));
        titles.push_back(board()[i]->missionType());
    }
    // Still the same day, so the restart must not draw new missions.
    ComeBackAt("2026-01-05T20:00:00Z");
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(board().at(i)->missionType(), titles[i]);
}

TEST_F(MissionsTest, EachTitleStandsOnOneLineOfItsRibbon)
{
    OpenUniqueView(ui(), kMissionDetailsView, [&](UiEntity& view) { view.AddGameEntityRef(*board().front()); });
    Run(0.5f);
    // The same widget is reused for all texts, so each of them is measured at the real width of
    // the ribbon.
    host::Text& title = *Object("MissionDetailsUiView/Ribbon/Title").get<host::Text>();
    for (const host::Locale& locale : host::texts().locales()) {
        host::texts().Select(locale);
        for (const auto& [difficulty, mission] : game().missionsConfig()->MissionConfigs)
            for (const TextKey& text : mission.Texts) {
                title.SetText(text.Text());
                Step();
                // The positions before the first and after the last character have the same height
                // only if the text wasn't wrapped.
                EXPECT_EQ(title.CursorAt(0).y, title.CursorAt(title.text().size()).y) << title.text();
            }
    }
}

TEST_F(MissionsTest, AStartedMissionUpdatesTheChangeDates)
{
    const ChangeDates before = contexts().app.savegame()->Data.LastChanges;
    Send(0, {0});
    // A started mission has to count as a change of the savegame.
    EXPECT_NE(contexts().app.savegame()->Data.LastChanges, before);
}

TEST_F(MissionsTest, CompanionLeavesItsSlotForOnlyOneMission)
{
    ToggleEquip(Companion(0));
    ASSERT_TRUE(Companion(0).isEquipped());
    // Companion 1 is named twice, which takes him off again. Companion 0 travels alone, so the
    // chance is the plain value for an easy mission.
    GameEntity& mission = Send(0, {0, 1, 1});
    EXPECT_EQ(mission.successChance(), game().missionsConfig()->MissionConfigs.at(Difficulty::Easy).SuccessChance);
    EXPECT_FALSE(Companion(0).isEquipped());
    // He is already away, so this must not move him to the second mission.
    ToggleMissionCompanion(*board()[1], Companion(0));
    EXPECT_TRUE(Companion(0).assignedMission() == mission);

    // Aborting undoes the start: the mission is offered again, the companion is free, nothing
    // counts as completed, and the saved record has no start any more.
    mission.isAbort(true);
    Run(0.1f);
    EXPECT_TRUE(IsMissionOffered(mission));
    EXPECT_FALSE(Companion(0).hasAssignedMission());
    EXPECT_EQ(mission.successChance(), 0);
    EXPECT_EQ(saved().CompletedMissionsCount, 0);
    EXPECT_FALSE(saved().Missions[0]->StartedMissionSavegame);
}

TEST_F(MissionsTest, ADefeatRemindsThePlayerOfHisCompanion)
{
    SetBattlesCompleted(2);
    Do("timeline 2");
    // With the feature locked no hint about companions can come, which yields the ordinary tip for
    // the comparisons below.
    game().GetEntityWithFeature(Features::Companions)->isLocked(true);
    const std::string usualTip = TipAfterDefeat();
    Do("timeline 16");
    EXPECT_EQ(TipAfterDefeat(), Translate("Companions", "NoCompanion"));
    // Both companions are away, so asking the player to choose one would be pointless.
    GameEntity& mission = Send(0, {0, 1});
    EXPECT_EQ(TipAfterDefeat(), usualTip);
    // A finished mission still holds its companions until it is collected, and this is what the
    // tip now points to.
    mission.isSkip(true);
    EXPECT_EQ(TipAfterDefeat(), Translate("Companions", "MissionDone"));

    ToggleEquip(Companion(0)); // as before the servers have answered, when no missions are known
    EXPECT_EQ(TipAfterDefeat(), usualTip);
    // Without the mission the companion is free and equipped. Called in battle he needs no
    // reminder; left uncalled he is named in the tip.
    mission.isDestroyed(true);
    Step();
    EXPECT_EQ(TipAfterDefeat(), usualTip);
    EXPECT_EQ(TipAfterDefeat(false), Translate("Companions", "NotCalled", ItemName(Companion(0))));

    // Unequips him again, so that only the event can be the reason for the missing hint.
    ToggleEquip(Companion(0));
    Do("event Candy 1");
    Do("enter Candy"); // where nobody can be chosen
    Run(1.2f);
    EXPECT_NE(TipAfterDefeat(), Translate("Companions", "NoCompanion"));
}

TEST_F(MissionsTest, TheHerosPageAsksOnlyForACompanionWhoCanBeChosen)
{
    Tap("BottomUiView/CardTab");
    Run(0.5f);
    Tap("CardTabUiView/Hero/Button");
    Run(0.5f);
    Tap("CompanionsButton");
    Run(0.5f);
    // The hint stands in two places on the page, and both must show the same text.
    const auto expect = [&](std::string_view key) {
        EXPECT_EQ(TextOf("NoCompanion/Label"), Translate("Companions", key));
        EXPECT_EQ(TextOf("CompanionEquippedEmptyUiView/Label"), Translate("Companions", key));
    };
    expect("NoCompanion");
    GameEntity& mission = Send(0, {0, 1});
    expect("AllOnMissions");
    mission.isSkip(true);
    Run(0.1f);
    expect("MissionDone");
    // Collecting the mission sets the companions free, so the page is back at its first hint.
    mission.isClaim(true);
    Run(0.1f);
    expect("NoCompanion");
}

TEST_F(MissionsTest, ADefeatNamesABetterCompanion)
{
    SetBattlesCompleted(2);
    ToggleEquip(Companion(0));
    // The configuration and its unit are copied, so the changes below don't reach the shared ones.
    CompanionUnitConfig other = *Companion(1).companionConfig();
    const auto unit = std::make_shared<UnitConfig>(*other.UnitConfig);
    other.UnitConfig = unit;
    // The entity refers to this local object instead of copying it. Later changes to it therefore
    // take effect at once, and it has to stay alive as long as battles are fought.
    Companion(1).ReplaceCompanionConfig(&other);
    const std::string advice =
        Translate("Companions", "StrongerCompanion", ItemName(Companion(1)), ItemName(Companion(0)));

    // As a melee unit, 1.2 times the damage is too little for advice and 2.0 is enough. As a
    // ranged unit the other one is recommended even at equal damage.
    for (const auto& [damage, type, isBetter] :
         {std::tuple{1.2, UnitType::Melee, false}, {2.0, UnitType::Melee, true}, {1.0, UnitType::Ranged, true}}) {
        other.StartingUnitDamageMultiplier = damage * Companion(0).companionConfig()->StartingUnitDamageMultiplier;
        unit->UnitType = type;
        EXPECT_EQ(TipAfterDefeat() == advice, isBetter) << damage;
    }
}

TEST_F(MissionsTest, AMissionEndsWhileTheGameIsClosedAndOutlastsTheDay)
{
    const GameEntity& mission = Send(0, {0, 1});
    const std::string title = mission.missionType();
    const double duration = double(mission.remainingSeconds());
    const size_t missions = board().size();
    // Remaining time must not depend on the local time zone. The game started at 10:00 UTC, so at
    // 10:30 exactly 1800 seconds have passed, give or take the seconds the test itself runs.
    host::SetTimeZone("America/New_York"); // the player travels
    ComeBackAt("2026-01-05T10:30:00Z");
    EXPECT_NEAR(double(board()[0]->remainingSeconds()), duration - 1800, 10);
    host::SetTimeZone("UTC");

    ComeBackAt("2026-01-06T10:00:00Z");
    // A second restart after the end shows that the finished mission survives another change of
    // day and is counted as completed only once.
    ComeBackAt("2026-01-07T10:00:00Z");
    ASSERT_EQ(board().size(), missions);
    EXPECT_EQ(saved().Missions.size(), missions);
    EXPECT_EQ(board()[0]->missionType(), title);
    EXPECT_TRUE(IsMissionWon(*board()[0]));
    EXPECT_EQ(saved().CompletedMissionsCount, 1);
    EXPECT_TRUE(game().GetEntityWithFeature(Features::Missions)->isNotification());

    // Only collecting removes the record, frees the companions and clears the badge.
    board()[0]->isClaim(true);
    Step();
    EXPECT_EQ(saved().Missions.size(), missions - 1);
    EXPECT_FALSE(Companion(1).hasAssignedMission());
    EXPECT_FALSE(game().GetEntityWithFeature(Features::Missions)->isNotification());
}

TEST_F(MissionsTest, AKillWhileCollectingLeavesTheMissionOrItsReward)
{
    // Each round lets the game run one frame longer after the claim, so the kill falls between
    // different steps of the collection.
    for (int frames = 0; frames < 3; ++frames) {
        const auto& rewards = game().missionsConfig()->MissionConfigs.at(Difficulty::Easy).PossibleRewards;
        MissionSavegame& record = *saved().Missions.emplace_back(std::make_shared<MissionSavegame>());
        // The record stores its reward as an index into PossibleRewards, so the place of the first
        // gem reward is looked up. Gems are easy to check after the kill.
        record.RandomReward = int32_t(
            std::ranges::find_if(rewards, [](const auto& reward) { return reward.first == MissionRewardType::Gems; }) -
            rewards.begin());
        record.IsCompleted = record.IsSuccess = true;
        record.StartedMissionSavegame = {.MissionStartTime = saved().LastMissionDay, .AssignedCompanions = {}};
        Do("currency Gems 0");
        // Turns the handmade record into a mission on the board. It was appended last, so
        // board().back() finds it.
        Restart();
        Run(3);
        const size_t missions = board().size();
        board().back()->isClaim(true);
        for (int frame = 0; frame <= frames; ++frame) {
            // Requests a save in every frame, so each state in between really reaches the disk.
            contexts().app.isSavegameWrite(true);
            Step();
        }
        Kill();
        Run(3);
        // Either the reward was paid and the mission is gone, or neither has happened. Both at
        // once or none of the two would mean a doubled or lost reward.
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems) > 0, board().size() < missions) << frames;
    }
}

TEST_F(MissionsTest, ACollectedRewardIsHeard)
{
    Send(0, {0, 1});
    // Two hours later the mission is over, so its button collects the reward. The sound must be
    // heard once, not once for each system involved.
    ComeBackAt("2026-01-05T12:00:00Z");
    OpenUniqueView(ui(), kMissionBoardView);
    Run(0.5f);
    Tap("MissionEntryUiView/NormalButton");
    EXPECT_EQ(std::ranges::count(host::Audio::current().TakeStarted(), "reward-claim"), 1);
}

/// Chests are granted only after the mission was destroyed.
TEST_F(MissionsTest, AMissionsChestsAreGranted)
{
    RelicChestRewardConfig chests;
    chests.Amount = 2;
    // Replaces the random reward, so the test doesn't depend on what the board offers.
    board()[0]->ReplaceReward(chests.CreateRewardEntity(game()));
    board()[0]->isClaim(true);
    Run(0.1f);
    EXPECT_EQ(savegame().RelicCollectionSavegame.RelicChests.size(), 2u);
}

TEST_F(MissionsTest, SkipCostsByTimeLeftAndEndsTheMission)
{
    Do("currency Gems 100");
    GameEntity& mission = Send(0, {0});
    const double hours = double(mission.remainingSeconds()) / 3600;
    mission.missionSkipRef()->isTryBuy(true);
    host::random().Script({float(mission.successChance())}); // not below the chance: a failure
    Run(0.1f);
    // Half an hour left, for example, would cost half of GemsPerHourSkipped. The tolerance covers
    // rounding and the moments that pass before the purchase.
    EXPECT_NEAR(GetCurrencyAmountOwned(game(), CurrencyType::Gems),
                100 - hours * game().missionsConfig()->GemsPerHourSkipped, 1);
    // Skipping ends the waiting only; the success is still rolled and can fail.
    EXPECT_TRUE(mission.isComplete());
    EXPECT_FALSE(IsMissionWon(mission));
}

TEST_F(MissionsTest, EmptyBoardFillsAgainWithoutLeftOverEntities)
{
    const auto missions = size_t(game().missionsConfig()->MaxMissionCount);
    // Counts everything in the game, so rewards or other helpers left behind by the destroyed
    // missions would show up as a higher number after the refill.
    const size_t entities = game().entities().size();
    for (GameEntity* mission : board()) mission->isDestroyed(true);
    Run(0.1f);
    EXPECT_EQ(board().size(), missions);
    EXPECT_EQ(saved().Missions.size(), missions);
    EXPECT_EQ(game().entities().size(), entities);
}

TEST_F(MissionsTest, RecordsOfRemovedTextsAndRewardsStillLoad)
{
    // 99 stands for an index beyond the configured texts and rewards, as it remains in a save when
    // entries are taken out.
    saved().Missions[0]->RandomText = 99;
    saved().Missions[0]->RandomReward = 99;
    // The start record exists only once the mission was sent, so the unknown companion can't be
    // added earlier.
    Send(0, {0});
    saved().Missions[0]->StartedMissionSavegame->AssignedCompanions.push_back("Nobody");
    ComeBackAt("2026-01-05T10:30:00Z");
    // The unknown name is dropped and the real companion stays assigned.
    EXPECT_EQ(board().at(0)->assignedCompanions().size(), 1u);
}

TEST_F(MissionsTest, ANotificationComesWhenTheFirstMissionEnds)
{
    // The mission that ends later is sent first, so taking simply the first one started would give
    // the wrong time.
    Send(2, {0});
    const host::DateTime end = Send(0, {1}).endDate();
    // Notifications are scheduled when the app goes to the background.
    contexts().app.isAppPaused(true);
    Step();
    const auto isNotice = [](const auto& it) { return it.notification.title.find("mission") != std::string::npos; };
    const auto& scheduled = host::outside().notifications.scheduled;
    // Two missions are running, but only one notice may be planned, for the earlier end.
    ASSERT_EQ(std::ranges::count_if(scheduled, isNotice), 1);
    EXPECT_EQ(std::ranges::find_if(scheduled, isNotice)->notification.fireTime, end);
}

} // namespace
