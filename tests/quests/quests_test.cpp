/*
 * Plays battles, missions, summons and purchases and checks how far each moves the quests that ask
 * for it. A test adds quests with Ask, acts through commands, taps or flags, and reads the
 * progress from the savegame records it got back. Some counts rise during a battle, such as kills,
 * while others, such as critical hits and skill casts, are added when it ends. Tests of the latter
 * therefore call Fell and run on briefly before they read.
 */
#include "quests/quests.h"

#include "app/feature_names.h"
#include "battle/earnings/earnings.h"
#include "collections/cards/card_draws.h"
#include "config/quests_config.h"
#include "gacha/slots.h"
#include "skills/collection/skill_draws.h"
#include "support/missions.h"
#include "support/season_test.h"

namespace {

using enum QuestType;

class QuestsTest : public SeasonTest {
protected:
    QuestsTest() { host::SetTimeZone("Asia/Tokyo"); } // whose days begin at 15:00 UTC

    /// Adds a quest to those of the season.
    std::shared_ptr<QuestSavegame> Ask(QuestType type, double target = 1000)
    {
        auto quest = std::make_shared<QuestSavegame>(QuestSavegame{.QuestType = type, .Target = target, .Data = {}});
        CreateQuestEntity(game(), quest);
        return quest;
    }
    // Plays a whole battle through to the home screen, so that another can follow. Giving up is
    // flagged before the fall, which keeps the battle from counting.
    void Fight(bool givesUp = false, std::optional<DungeonType> dungeon = {})
    {
        StartBattle(dungeon);
        if (givesUp) game().battleSessionEntity()->isStopBattle(true);
        Fell(true);
        Run(4);
        // Does its work after a dungeon; an ordinary battle has no such view to close.
        TryCloseUniqueView(ui(), "DungeonEndUiView");
        CollectBattleRewards(game());
        GoHome();
    }
    /// A unit that neither moves nor dies.
    GameEntity& Put(bool isPlayer, float x, double damage = 0)
    {
        // The huge health keeps it alive and the speed of 0 keeps it in place, so what hits it
        // depends on the test alone.
        return SpawnUnit(contexts(), {x, 0}, *game().GetEntityWithUnitProxy(0)->unitConfig(),
                         {.Hp = 1e6, .Damage = damage, .MoveSpeed = 0}, isPlayer);
    }
};

TEST_F(QuestsTest, OnlyFinishedBattlesCountAndEachDayOnce)
{
    const auto battles = Ask(PlayBattles), days = Ask(BattlesDifferentDays), dungeons = Ask(PlayDungeons);
    const auto progress = [&] { return std::array{battles->Progress, days->Progress, dungeons->Progress}; };
    Fight(true);
    EXPECT_EQ(progress(), (std::array{0., 0., 0.}));
    Fight();
    Fight();
    EXPECT_EQ(progress(), (std::array{2., 1., 0.}));
    // In Tokyo this is 08:30 on the 6th and the next time 09:30 on the 6th: one day there, though
    // the UTC dates differ.
    SetClock("2026-01-05T23:30:00Z");
    Fight();
    SetClock("2026-01-06T00:30:00Z");
    Fight();
    // That is 23:30 on the 5th in Tokyo and adds no day. The dungeon also counts as a battle,
    // hence 5 battles, 2 days and 1 dungeon.
    SetClock("2026-01-05T14:30:00Z");
    Fight(false, DungeonType::ZombieRush);
    EXPECT_EQ(progress(), (std::array{5., 2., 1.}));
}

TEST_F(QuestsTest, KillsWavesAndCriticalHitsCount)
{
    const auto kills = Ask(DefeatEnemies), waves = Ask(EnemyWaves), crits = Ask(CriticalAttacks),
               few = Ask(DefeatEnemies, 2);
    Do("boost CriticalChance 2");
    Do("boost UnitDamageMultiplier 100");
    StartBattle();
    Do("units enemy 0 3");
    Do("units player 0 1");
    ASSERT_TRUE(RunUntil(60, [&] { return kills->Progress >= 3; }));
    // Three enemies died, but progress stops at the target of 2.
    EXPECT_EQ(few->Progress, 2);
    EXPECT_EQ(crits->Progress, 0);
    // Waves also count during the fight, so the total is noted first and the defeat must add
    // exactly one.
    const double wavesFaced = waves->Progress;
    Fell(false);
    Run(0.1f);
    EXPECT_GE(crits->Progress, 3);
    EXPECT_EQ(waves->Progress, wavesFaced + 1);
}

TEST_F(QuestsTest, GemsTasksUnitsAndEvolutionsCount)
{
    Do("currency Gems 0");
    const auto gems = Ask(GetGems), tasks = Ask(DailyTasks), units = Ask(UnlockUnits), evolutions = Ask(Evolve);
    // The command sets the amount, and only gains count: 0 to 100 gives 100, the drop to 20 gives
    // nothing, and 20 to 50 gives 30, so 130 in all.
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

TEST_F(QuestsTest, EnemiesHitByASkillCount)
{
    const struct {
        QuestType type;
        const char* skill;
        int32_t count; ///< of three enemies who stand in the middle of the field
    } cases[]{{UseSkillFreeze, "Freeze", 3},           {UseSkillPush, "Push", 3},   {UseSkillPossess, "Possess", 3},
              {UseSkillMissile, "PredatorMissile", 3}, {UseSkillMines, "Mines", 1}, {UseSkillNecro, "Necromancy", 3}};
    const auto casts = Ask(UseSkill);
    StartBattle();
    // Keeps the waves from sending enemies of their own, who could be hit and counted as well.
    game().GetEntityWithFeature(Features::Waves)->isPausedTimer(true);
    for (const auto& [type, skill, count] : cases) {
        const auto quest = Ask(type);
        Do(host::Format("arm {0} 1", skill));
        const std::array foes{&Put(false, -0.8f), &Put(false, 0), &Put(false, 0.8f)};
        // Necromancy works on the fallen, so its three foes are dead before the cast; for the
        // other skills they are alive.
        for (GameEntity* foe : foes) foe->isDead(type == UseSkillNecro);
        Step();
        Do(host::Format("cast {0} 1", skill));
        Run(6);
        EXPECT_EQ(quest->Progress, count) << skill;
        // Clears the field of units and mines, so that nothing left by one skill is hit or goes
        // off during the next.
        for (GameEntity& unit : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::UnitConfig())))
            unit.isDestroyed(true);
        for (GameEntity& mine : game().GetGroup(GameMatcher::Mine())) mine.isDestroyed(true);
        Step();
    }
    // Casts are added when the battle ends, unlike the hits checked in the loop: 0 now, then 6,
    // one for each case.
    EXPECT_EQ(casts->Progress, 0);
    Fell(true);
    Run(0.1f);
    EXPECT_EQ(casts->Progress, std::size(cases));
}

TEST_F(QuestsTest, AvengedAndBlockedAttacksCount)
{
    const auto answered = Ask(UseSkillVengeance), blocked = Ask(BlockAttacks);
    StartBattle();
    game().GetEntityWithFeature(Features::Waves)->isPausedTimer(true);
    Put(true, 0);
    // Stands within reach and deals 1 damage, which gives the skill an attack to answer. Lost
    // health on this foe shows that it did.
    const GameEntity& foe = Put(false, 2, 1);
    Do("cast Vengeance 10");
    ASSERT_TRUE(RunUntil(5, [&] { return foe.hp() < foe.maxHp(); }));
    Run(0.1f);
    EXPECT_EQ(answered->Progress, 1);
    Do("boost BlockChance 2");
    // A second pair, well away from the first. How many blows fall in 5 seconds isn't fixed, so at
    // least one block is asked for.
    Put(true, -6);
    Put(false, -4, 1);
    Run(5);
    Fell(true);
    Run(0.1f);
    EXPECT_GE(blocked->Progress, 1);
}

TEST_F(QuestsTest, CompanionsCountInBattleAndOnMissions)
{
    Do("timeline 16");
    Do("companions 2");
    Run(1);
    const auto calls = Ask(UseCompanion), missions = Ask(CompanionMission);
    // The reference returned is used to end the mission at once: here by aborting it, below by
    // cutting its timer to 0.1 seconds.
    SendOnMission(*this, 0, {0}).isAbort(true);
    Run(0.1f);
    EXPECT_EQ(missions->Progress, 0) << "a cancelled mission doesn't count";
    SendOnMission(*this, 1, {0}).ReplaceTimer(0.1f);
    Run(1);
    EXPECT_EQ(missions->Progress, 1);

    GameEntity& companion = *OwnCompanions(*this).at(1);
    // The call is a toggle, so a companion that is already equipped would be taken off by it.
    if (!companion.isEquipped()) ToggleEquip(companion);
    StartBattle();
    Run(2);
    Tap("CompanionSpawnUiView/ActivateButton");
    Run(0.1f);
    Fell(true);
    Run(0.1f);
    EXPECT_EQ(calls->Progress, 1);
}

TEST_F(QuestsTest, CopiesAndLevelsCountForTheirOwnCollection)
{
    Do("timeline 16");
    const auto cards = Ask(GetCards), skills = Ask(GetSkills);
    SummonCards(game(), 3);
    SummonSkills(game(), 2);
    // Provides a sword to level up later, and shows that an item counts neither as a card nor as a
    // skill.
    Do("item iron_blade 1 0");
    Run(0.1f);
    EXPECT_EQ(std::pair(cards->Progress, skills->Progress), std::pair(3., 2.));

    const std::array levels{Ask(LevelCards), Ask(LevelSkills), Ask(LevelItems)};
    // In the same order as levels, so index i means the same collection in both and in expected.
    const GachaType types[]{GachaType::Cards, GachaType::Skills, GachaType::Sword};
    std::array<double, 3> expected{};
    for (size_t i = 0; i < levels.size(); ++i) {
        const std::vector<GameEntity*> all = game().GetGroup(GameMatcher::GachaItem()).entities();
        GameEntity& item = **std::ranges::find_if(all, [&](auto* item) { return item->hasGachaType(types[i]); });
        const int32_t first = item.level();
        // Twelve copies are enough for several levels. The claim and the upgrade of all that
        // follow must together bring more than 2.
        item.ReplaceCount(12);
        item.isClaim(true);
        Run(0.1f);
        item.isUpgradeAll(true);
        Run(0.1f);
        expected[i] = item.level() - first;
        EXPECT_GT(expected[i], 2);
        // Compares all three at once: the quest of this collection has risen by the levels gained,
        // and the other two haven't moved.
        EXPECT_EQ((std::array{levels[0]->Progress, levels[1]->Progress, levels[2]->Progress}), expected);
    }
}

TEST(QuestSheetTest, RowsOfOneTypeShareItsEntry)
{
    QuestCollectionConfig sheet;
    const std::string row[]{"", "", "", "", "3", "5", "Very Hard"};
    sheet.GetOrCreateQuestType(Evolve, "ages", 10).QuestTargets.push_back(sheet.CreateQuestTarget(row));
    // The type is there already, so the first entry comes back and keeps its weight of 10 instead
    // of 99. Its key is built from the type, not from either of the texts.
    const QuestConfig& entry = sheet.GetOrCreateQuestType(Evolve, "other", 99);
    EXPECT_EQ(std::tuple(entry.Weight, entry.LocalizationKey.Key), std::tuple(10, "QuestEvolve"));
    EXPECT_EQ(entry.Find(QuestDifficulty::VeryHard)->TargetMax, 5);
    // The row has seven cells, the last being the difficulty; without it the row is refused.
    EXPECT_THROW(sheet.CreateQuestTarget(std::span(row).first(6)), host::ArgumentError);
}

TEST_F(QuestsTest, StartingTheGameMakesNoProgress)
{
    // A finished task and some gems are in the savegame, so a quest that mistook loading for
    // earning would show progress.
    Do("task 100000");
    Do("currency Gems 50");
    for (const host::EnumEntry& type : EnumEntries(QuestType{})) {
        // Writes over the first saved quest with one of this type and no progress, which the next
        // start then loads.
        record().QuestSavegames.front()->QuestSavegame = {.QuestType = QuestType(type.value), .Target = 9, .Data = {}};
        // Only these four types go through a restart; the others are skipped.
        if (!std::ranges::count(std::array{DailyTasks, GetGems, UnlockUnits, Timeline}, QuestType(type.value)))
            continue;
        ComeBackAfterDays(0);
        EXPECT_EQ(record().QuestSavegames.front()->QuestSavegame.Progress, 0) << type.name;
    }
}

} // namespace
