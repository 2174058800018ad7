/*
 * Checks a season's quests at two levels: the functions that list possible quest types and draw
 * one of them, and the running game in which quests arrive by day, gather progress and are
 * claimed. The tests follow one pattern: they set up a state by script commands, the clock or
 * added progress, let the game run so that it can react, and then read quest entities, the
 * season's record or the list on screen. Quests are looked up anew after each such change, since a
 * new day or a return to the game changes the group.
 */
#include "season/quests/availability.h"

#include "app/feature_names.h"
#include "app/lists.h"
#include "config/quests_config.h"
#include "host/random.h"
#include "quests/quests.h"
#include "support/season_test.h"

namespace {

using enum QuestType;

class SeasonQuestsTest : public SeasonTest {
protected:
    // Tokyo is nine hours ahead, so 23:59:50Z is 08:59:50 there. A game that counted local days
    // would bring no quests in the seconds after it.
    SeasonQuestsTest() { host::SetTimeZone("Asia/Tokyo"); } // quests come at midnight UTC nevertheless

    std::vector<GameEntity*> quests()
    {
        std::vector<GameEntity*> all;
        for (GameEntity& quest : game().GetGroup(GameMatcher::SlayerSeasonQuest())) all.push_back(&quest);
        return all;
    }
    bool IsOffered(QuestType type, int32_t daysLeft, QuestDifficulty difficulty, const QuestGroups& taken = {})
    {
        return std::ranges::count(GetAvailableQuestTypes(game(), daysLeft, difficulty, taken), type) > 0;
    }
};

TEST_F(SeasonQuestsTest, OnlyPossibleQuestsAreOffered)
{
    using enum QuestDifficulty;
    // Each limit is tested from both sides: three days left are enough, two are not.
    EXPECT_TRUE(IsOffered(BattlesDifferentDays, 3, Normal));
    EXPECT_FALSE(IsOffered(BattlesDifferentDays, 2, Normal));
    EXPECT_TRUE(IsOffered(PlayDungeons, 3, Hard));
    EXPECT_FALSE(IsOffered(PlayDungeons, 2, Hard));
    EXPECT_FALSE(IsOffered(Timeline, 9, Easy));
    // A type is left out when its group is among those already taken.
    EXPECT_FALSE(IsOffered(PlayBattles, 9, Easy, {"battle"}));
    EXPECT_TRUE(IsOffered(LevelCards, 9, Easy));
    // Nine days would be enough time, so it is the state of the game that rules these out.
    for (const QuestType type :
         {CriticalAttacks, UseCompanion, CompanionMission, LevelItems, UseSkillFreeze, LevelRelics})
        EXPECT_FALSE(IsOffered(type, 9, Easy)) << host::EnumName(type);
    // The first of them becomes possible once there is some critical chance. The step lets the
    // game take in the boost before the next question.
    Do("boost CriticalChance 1.03");
    Step();
    EXPECT_TRUE(IsOffered(CriticalAttacks, 9, Easy));
}

TEST_F(SeasonQuestsTest, CompleteCollectionsGetNoCollectionQuests)
{
    Do("timeline 30");
    Do("cards most");
    Do("skills most most");
    Do("item all most 0");
    // The order matters: the second round enters the story and nothing leaves it again.
    for (const bool isInStory : {false, true}) {
        if (isInStory) {
            Do("event Candy 24");
            Do("enter Candy");
            Run(1);
        }
        for (const QuestDifficulty difficulty : enumValues<QuestDifficulty>())
            for (const QuestType type : {GetCards, GetSkills, LevelCards, LevelSkills, LevelItems})
                EXPECT_FALSE(IsOffered(type, 9, difficulty))
                    << host::EnumName(type) << (isInStory ? " in a story" : "");
    }
}

TEST_F(SeasonQuestsTest, TypesAreDrawnByWeight)
{
    // The weights add up to 30. A roll of 0.33 gives 9.9, which is below 10 and picks the first
    // type. 0.34 gives 10.2 and picks the second.
    const QuestType two[]{Evolve, PlayBattles}; // 10 and 20
    host::random().Script({0.33f, 0.34f});
    EXPECT_EQ(SelectNextQuestType(two), Evolve);
    EXPECT_EQ(SelectNextQuestType(two), PlayBattles);
    // PlayBattles is also the answer when the list is empty or holds nothing that can be drawn.
    EXPECT_EQ(SelectNextQuestType({}), PlayBattles);
    EXPECT_EQ(SelectNextQuestType(std::array{LevelRelics}), PlayBattles);
}

TEST_F(SeasonQuestsTest, EachDayBringsItsQuestsFromDifferentGroups)
{
    EXPECT_EQ(quests().size(), 3u);
    // Ten seconds before midnight UTC the first day's three quests must still be alone. The runs
    // below last eleven seconds together, so the next two arrive while the tab is open.
    SetClock("2026-01-05T23:59:50Z");
    ComeBackAfterDays(0);
    EXPECT_EQ(quests().size(), 3u);
    Tap("SlayerSeasonEventBubble");
    Run(1);
    TryDestroyUniqueView(ui(), "SlayerSeasonInfoUiView");
    Step();
    Tap("QuestsTab");
    Run(10);
    EXPECT_EQ(quests().size(), 5u);
    const auto& rows = Object("SlayerSeasonQuestsUiView/Content").children();
    // Counted by name, because the list has other children too, such as the separator.
    EXPECT_EQ(std::ranges::count(rows, "SlayerSeasonQuestUiView", [](auto& row) { return row->name(); }), 5);
    // From January 6 this leads to noon of January 18, the season's last day, when each seed has
    // become a quest.
    ComeBackAfterDays(12.5);
    const std::vector<SlayerSeasonQuestSeed>& seeds = QuestSlayerQuestsConfig().QuestSeeds;
    // The loop reads both lists with the same index, so it must not start with different lengths.
    ASSERT_EQ(record().QuestSavegames.size(), seeds.size());
    std::set<std::pair<int32_t, std::string>> groups;
    for (size_t i = 0; i < seeds.size(); ++i) {
        const QuestSavegame& quest = record().QuestSavegames[i]->QuestSavegame;
        const QuestConfig& config = GetQuestConfig(quest.QuestType);
        // The second value of emplace is false for a pair that is already there. A group may
        // return on another day, but not twice on one.
        EXPECT_TRUE(groups.emplace(seeds[i].Day, config.QuestGroupId).second) << i;
        const QuestTarget& range = *config.Find(seeds[i].Difficulty);
        EXPECT_TRUE(quest.Target >= range.TargetMin && quest.Target <= range.TargetMax) << i;
    }
}

TEST_F(SeasonQuestsTest, RowsStayInPlaceWhileThePlayerClaimsOneAfterTheOther)
{
    GrantPass(); // otherwise its offer would open meanwhile
    for (const GameEntity* quest : quests()) AddProgressToQuests(game(), quest->questType(), 1e6);
    Tap("SlayerSeasonEventBubble");
    Run(1);
    TryDestroyUniqueView(ui(), "SlayerSeasonInfoUiView");
    Step();
    Tap("QuestsTab");
    Run(0.5f);
    const auto& rows = Object("SlayerSeasonQuestsUiView/Content").children();
    std::vector<host::Vec2> places;
    // Measured once, before the first claim. If a claim moved the other rows, a later touch would
    // miss its quest and leave it unclaimed.
    for (size_t i = 0; i < quests().size(); ++i) places.push_back(RectOnScreen(*rows[i]).center());
    for (const host::Vec2 place : places) {
        Touch(place, 1, {});
        Run(0.7f);
    }
    for (const GameEntity* quest : quests()) EXPECT_TRUE(IsQuestClaimed(*quest));
    EXPECT_EQ(rows[0]->name(), "separator"); // the claimed ones stand below their heading
}

TEST_F(SeasonQuestsTest, APassQuestIsDoneWithoutThePassAndPaidOnceWithIt)
{
    ComeBackAfterDays(2);
    // Returns the total and not the gain, so the same total after a second claim proves that
    // nothing was added.
    const auto claim = [&] {
        ClaimQuest(*game().GetGroup(GameMatcher::Premium()).begin());
        Run(0.1f);
        return record().SkullAmount;
    };
    AddProgressToQuests(game(), (*game().GetGroup(GameMatcher::Premium()).begin()).questType(), 1e6);
    Step();
    // A claim without the pass pays nothing, and it must not use up the quest either, which is
    // paid below.
    EXPECT_EQ(claim(), 0);
    ComeBackAfterDays(0);
    GrantPass();
    const double reward = (*game().GetGroup(GameMatcher::Premium()).begin()).reward()->rewardAmount();
    EXPECT_EQ(claim(), reward);
    ComeBackAfterDays(0);
    EXPECT_EQ(claim(), reward);
}

TEST_F(SeasonQuestsTest, BuyingThePassNotifiesOfFinishedPassQuests)
{
    ComeBackAfterDays(2);
    AddProgressToQuests(game(), (*game().GetGroup(GameMatcher::Premium()).begin()).questType(), 1e6);
    Step();
    // Claims the free quests, so that only the finished pass quest is left to cause a
    // notification.
    for (GameEntity* quest : game().GetGroup(GameMatcher::QuestType()).entities()) ClaimQuest(*quest);
    Run(0.1f);
    const GameEntity& feature = *game().GetEntityWithFeature(Features::SlayerSeasonQuests);
    EXPECT_FALSE(feature.isNotification());
    GrantPass();
    EXPECT_TRUE(feature.isNotification());
}

} // namespace
