#include "quests/quests.h"

#include "battle/earnings/earnings.h"
#include "host/random.h"
#include "quests/availability.h"
#include "quests/quests_config.h"
#include "support/season_test.h"

namespace {

using enum QuestType;

class QuestsTest : public SeasonTest {
protected:
    /// Beside those that the season has drawn.
    std::shared_ptr<QuestSavegame> Ask(QuestType type, double target = 1000)
    {
        auto quest = std::make_shared<QuestSavegame>(QuestSavegame{.QuestType = type, .Target = target, .Data = {}});
        CreateQuestEntity(game(), quest);
        return quest;
    }
    std::vector<GameEntity*> quests()
    {
        std::vector<GameEntity*> all;
        for (GameEntity& quest : game().GetGroup(GameMatcher::SlayerSeasonQuest())) all.push_back(&quest);
        return all;
    }
    void Fight(bool givesUp = false, std::optional<DungeonType> dungeon = {})
    {
        StartBattle(dungeon);
        if (givesUp) game().battleSessionEntity()->isStopBattle(true);
        Fell(true);
        Run(4);
        if (UiEntity* end = GetUniqueView(ui(), "DungeonEndUiView")) end->isOpen(false);
        CollectBattleRewards(game());
        GoHome();
    }
    bool isOffered(QuestType type, int32_t daysLeft, QuestDifficulty difficulty, const QuestGroups& taken = {})
    {
        return std::ranges::count(GetAvailableQuestTypes(game(), daysLeft, difficulty, taken), type) > 0;
    }
};

TEST_F(QuestsTest, BattlesCountWhenTheyAreFoughtToTheEndAndDaysOnce)
{
    const auto battles = Ask(PlayBattles), days = Ask(BattlesDifferentDays), dungeons = Ask(PlayDungeons);
    const auto progress = [&] { return std::array{battles->Progress, days->Progress, dungeons->Progress}; };
    Fight(true);
    EXPECT_EQ(progress(), (std::array{0., 0., 0.}));
    Fight();
    Fight();
    EXPECT_EQ(progress(), (std::array{2., 1., 0.}));
    SetClock("2026-01-06T00:30:00Z");
    Fight();
    SetClock("2026-01-05T23:30:00Z");
    Fight();
    SetClock("2026-01-06T01:30:00Z");
    Fight(false, DungeonType::ZombieRush);
    EXPECT_EQ(progress(), (std::array{5., 2., 1.}));
}

TEST_F(QuestsTest, TheDeedsOfABattleCount)
{
    const auto kills = Ask(DefeatEnemies), waves = Ask(EnemyWaves), crits = Ask(CriticalAttacks),
               few = Ask(DefeatEnemies, 2);
    Do("boost CriticalChance 2");
    Do("boost UnitDamageMultiplier 100");
    StartBattle();
    Do("units enemy 0 3");
    Do("units player 0 1");
    ASSERT_TRUE(RunUntil(60, [&] { return kills->Progress >= 3; }));
    EXPECT_EQ(few->Progress, 2);
    EXPECT_EQ(crits->Progress, 0);
    const double wavesFaced = waves->Progress;
    Fell(false);
    Run(0.1f);
    EXPECT_GE(crits->Progress, 3);
    EXPECT_EQ(waves->Progress, wavesFaced + 1);
}

TEST_F(QuestsTest, TheDeedsAtHomeCount)
{
    Do("currency Gems 0");
    const auto gems = Ask(GetGems), tasks = Ask(DailyTasks), units = Ask(UnlockUnits), evolutions = Ask(Evolve);
    for (const char* amount : {"100", "20", "50"}) Do(std::string("currency Gems ") + amount);
    Do("task 100000");
    game().GetEntityWithUnitProxy(1)->isClaim(true);
    Step();
    game().GetEntityWithFeature("Evolve")->isClaim(true);
    Run(0.1f);
    EXPECT_EQ(gems->Progress, 130);
    EXPECT_EQ(tasks->Progress, 1);
    EXPECT_EQ(units->Progress, 1);
    EXPECT_EQ(evolutions->Progress, 1);
}

TEST_F(QuestsTest, StartingTheGameIsNoDeed)
{
    Do("task 100000");
    Do("currency Gems 50");
    for (const host::EnumEntry& type : enumEntries(QuestType{})) {
        record().QuestSavegames.front()->QuestSavegame = {.QuestType = QuestType(type.value), .Target = 9, .Data = {}};
        if (!std::ranges::count(std::array{DailyTasks, GetGems, UnlockUnits, Timeline}, QuestType(type.value)))
            continue;
        ComeBackAfterDays(0);
        EXPECT_EQ(record().QuestSavegames.front()->QuestSavegame.Progress, 0) << type.name;
    }
}

TEST_F(QuestsTest, OnlyWhatCanBeDoneIsAsked)
{
    using enum QuestDifficulty;
    EXPECT_TRUE(isOffered(BattlesDifferentDays, 3, Normal));
    EXPECT_FALSE(isOffered(BattlesDifferentDays, 2, Normal));
    EXPECT_TRUE(isOffered(PlayDungeons, 3, Hard));
    EXPECT_FALSE(isOffered(PlayDungeons, 2, Hard));
    EXPECT_FALSE(isOffered(Timeline, 9, Easy));
    EXPECT_FALSE(isOffered(PlayBattles, 9, Easy, {"battle"}));
    EXPECT_TRUE(isOffered(LevelCards, 9, Easy));
    for (const QuestType type :
         {CriticalAttacks, UseCompanion, CompanionMission, LevelItems, UseSkillFreeze, LevelRelics})
        EXPECT_FALSE(isOffered(type, 9, Easy)) << host::enumName(type);
    Do("boost CriticalChance 1.03");
    Step();
    EXPECT_TRUE(isOffered(CriticalAttacks, 9, Easy));
}

TEST_F(QuestsTest, TypesAreDrawnByWeight)
{
    const QuestType two[]{Evolve, PlayBattles}; // 10 and 20
    host::random().Script({0.33f, 0.34f});
    EXPECT_EQ(SelectNextQuestType(two), Evolve);
    EXPECT_EQ(SelectNextQuestType(two), PlayBattles);
    EXPECT_EQ(SelectNextQuestType({}), PlayBattles);
    EXPECT_EQ(SelectNextQuestType(std::array{LevelRelics}), PlayBattles);
}

TEST_F(QuestsTest, EachDayBringsItsQuestsFromDifferentGroups)
{
    EXPECT_EQ(quests().size(), 3u);
    SetClock("2026-01-05T23:59:55Z");
    ComeBackAfterDays(0);
    EXPECT_EQ(quests().size(), 3u);
    Run(6);
    EXPECT_EQ(quests().size(), 5u);
    ComeBackAfterDays(12.5);
    const std::vector<SlayerSeasonQuestSeed>& seeds = QuestSlayerQuestsConfig().QuestSeeds;
    ASSERT_EQ(record().QuestSavegames.size(), seeds.size());
    std::set<std::pair<int32_t, std::string>> groups;
    for (size_t i = 0; i < seeds.size(); ++i) {
        const QuestSavegame& quest = record().QuestSavegames[i]->QuestSavegame;
        const QuestConfig& config = GetQuestConfig(quest.QuestType);
        EXPECT_TRUE(groups.emplace(seeds[i].Day, config.QuestGroupId).second) << i;
        const QuestTarget& range = *config.find(seeds[i].Difficulty);
        EXPECT_TRUE(quest.Target >= range.TargetMin && quest.Target <= range.TargetMax) << i;
    }
}

TEST_F(QuestsTest, APassQuestIsDoneWithoutThePassAndPaidOnceWithIt)
{
    ComeBackAfterDays(2);
    const auto claim = [&] {
        ClaimQuest(*game().GetGroup(GameMatcher::Premium()).begin());
        Run(0.1f);
        return record().SkullAmount;
    };
    AddProgressToQuests(game(), (*game().GetGroup(GameMatcher::Premium()).begin()).questType(), 1e6);
    Step();
    EXPECT_EQ(claim(), 0);
    ComeBackAfterDays(0);
    GrantPass();
    EXPECT_EQ(claim(), 40);
    ComeBackAfterDays(0);
    EXPECT_EQ(claim(), 40);
}

} // namespace
