// Active skills: from the savegame through slots and bar into the battle.

#include "analytics/tracking_service.h"
#include "battle/dungeons/levels.h"
#include "config/active_skills_config.h"
#include "config/waves_config.h"
#include "host/widgets/image.h"
#include "skill_battle.h"

namespace {

// Follows active skills from ownership through the open slots into a battle, and checks what the
// bar shows and what tapping it does. Most tests set up progress and skills by commands, start a
// battle and then read the skill entity or the widgets. Restart makes the game load its savegame
// again, so changes written there take effect after it. The helpers read the number of bubbles and
// the fill of the progress image, which is 1 for a waiting buff and 0 when nothing runs.
class SkillBar : public SkillBattle {
protected:
    void ReachTimeLine(int32_t index) { Do("timeline " + std::to_string(index)); }
    size_t bubbles() { return Find("SkillsParent") ? Object("SkillsParent").children().size() : 0; }
    float progress() { return Object("ProgressImage").get<host::Image>()->fillAmount; }
};

TEST_F(SkillBar, TheBarShowsTheOpenSlots)
{
    // Each pair is a time line and the slots open there. At 0 there may be no bar at all, which
    // bubbles() counts as 0.
    for (const auto& [timeLine, open] : {std::pair{0, 0u}, {1, 1u}, {4, 2u}, {9, 3u}}) {
        ReachTimeLine(timeLine);
        StartBattle();
        EXPECT_EQ(bubbles(), open) << timeLine;
        Restart();
    }
}

TEST_F(SkillBar, AnAscendedSkillFightsAtItsLastLevel)
{
    ReachTimeLine(9);
    Do("skill Champion 3");
    Do("skill Freeze 10");
    // At level 3 Champion has no price yet, while Freeze at level 10 can ascend and asks for the
    // first ascension cost.
    EXPECT_FALSE(game().GetEntityWithActiveSkillProxy(ActiveSkill::Champion)->hasPrice());
    const std::vector<int32_t> costs = game().activeSkillsConfig()->SkillUpgradeConfig.AscensionCosts;
    EXPECT_EQ(game().GetEntityWithActiveSkillProxy(ActiveSkill::Freeze)->price(), costs[0]);
    StartBattle();
    EXPECT_EQ(game().GetEntityWithActiveSkill(ActiveSkill::Champion)->level(), 3);

    // Written straight into the savegame and picked up by the restart. Champion then fights at 10
    // although its own level is still 3.
    for (const auto& owned : savegame().SkillCollectionSavegame.ActiveSkills) owned->AscensionLevel = 1;
    Restart();
    EXPECT_EQ(game().GetEntityWithActiveSkillProxy(ActiveSkill::Freeze)->price(), costs[1]);
    StartBattle();
    EXPECT_EQ(game().GetEntityWithActiveSkill(ActiveSkill::Champion)->level(), 10);
    EXPECT_TRUE(IsVisible("EmptySkillBubble"));
}

TEST_F(SkillBar, TheSkillsOfABattleAreReportedByIdWithItsKind)
{
    using Report = std::pair<std::vector<ActiveSkill>, std::string>;
    std::vector<Report> reports;
    contexts().service.trackingService()->TrackSkillsUsedInBattle.Listen(
        [&](std::span<const ActiveSkill> skills, std::string_view kind) {
            // The arguments are mere views, so their contents are copied for the comparison after
            // the fights.
            reports.push_back({{skills.begin(), skills.end()}, std::string(kind)});
        });
    const auto fight = [&](std::optional<DungeonType> dungeon) {
        StartBattle(dungeon);
        Fell(true);
        GoHome();
        Run(1);
    };
    ReachTimeLine(9);
    fight({});
    EXPECT_TRUE(reports.empty()) << "nothing is equipped";

    Do("skill Champion 1");
    Do("skill Freeze 1");
    fight({});
    fight(DungeonType::ZombieRush);
    // Neither skill is cast in these fights, so being equipped is enough to be reported. Freeze
    // comes first although Champion was obtained first.
    const std::vector both{ActiveSkill::Freeze, ActiveSkill::Champion};
    EXPECT_EQ(reports, (std::vector<Report>{{both, "Normal"}, {both, "ZombieRush"}}));
}

TEST_F(SkillBar, SkillThatEndsAfterTheFightFreesNoUnit)
{
    Begin();
    for (const std::string skill : {"Possess", "Freeze"}) {
        SCOPED_TRACE(skill);
        const GameEntity& foe = Foe(3);
        Do("cast " + skill + " 1");
        Run(0.6f);
        ASSERT_TRUE(foe.isPossessed() || foe.isFrozen());
        // Shortened so that the skill is still running when the fight is decided but ends within
        // the second that follows.
        for (GameEntity* timed : All(ecs::AnyOf(GameMatcher::ActiveSkill(), GameMatcher::Freeze())))
            timed->ReplaceTimer(0.5);
        // A possessed foe fights for the player and a frozen one for the enemy, so the side that
        // has to fall differs between the two rounds.
        Fell(foe.isEnemy()); // so that the unit survives
        Run(1);
        EXPECT_FALSE(foe.isPossessed() || foe.isFrozen());
        // The end of a skill normally lets its unit move again, but after the fight it must stay
        // still.
        EXPECT_TRUE(foe.isMovementDisabled() && foe.isAttackDisabled());
        GoHome();
        Run(1);
        StartBattle();
    }
}

TEST_F(SkillBar, TheBubbleCastsOnceAndDrains)
{
    Begin();
    Do("arm Freeze 3");
    GameEntity& skill = *game().GetEntityWithActiveSkill(ActiveSkill::Freeze);
    // A tap without a target must not spend the skill, so the same bubble can be tapped again
    // below.
    Tap("ActiveSkillBubble");
    EXPECT_FALSE(skill.isUsed()) << "there is nobody to freeze";
    Run(0.5f);

    Foe(3);
    Tap("ActiveSkillBubble");
    ASSERT_TRUE(RunUntil(1, [&] { return skill.isUsed(); }));
    EXPECT_GT(progress(), 0.9) << "the used bubble flashes dark";
    Run(2);
    // Two seconds drain half, so the whole lasts about four. At twice the speed the next half
    // second takes another quarter.
    EXPECT_NEAR(progress(), 0.5, 0.03);
    game().battleSpeedEntity()->ReplaceMultiplier(game().battleSpeedEntity()->multiplier() * 2);
    Run(0.5f);
    EXPECT_NEAR(progress(), 0.25, 0.04);
    Run(3);
    Tap("ActiveSkillBubble");
    EXPECT_FALSE(skill.isActive());
    EXPECT_EQ(progress(), 0);
}

TEST_F(SkillBar, PossessTakesNoMoreThanItsShareOfADungeon)
{
    Do("dungeon ZombieRush 1");
    game().GetEntityWithDungeonProxy(DungeonType::ZombieRush)->isClaim(true);
    Run(0.5f);
    for (int i = 0; i < 6; ++i) Foe(float(2 * i - 4));
    Do("cast Possess 1");
    // The dungeon allows 22 percent of its units, rounded. The assertion makes sure that this is
    // less than the usual four, or the test would not show which limit applies.
    const long share = std::lround(0.22 * TryGetCurrentZombieRushWavesConfig(game())->totalUnitCount());
    ASSERT_LT(share, 4);
    EXPECT_EQ(std::ssize(All(GameMatcher::PossessTarget())), share);
}

TEST_F(SkillBar, AWaitingBuffCanBeCancelled)
{
    Begin();
    Do("arm Buff 1");
    Tap("ActiveSkillBubble");
    EXPECT_EQ(progress(), 1);
    // The echo blinks through its alpha. Seeing it fade and then return proves that it repeats.
    const auto echoes = [&] { return Object("Echo").get<host::Image>()->color.a > 0.5f; };
    EXPECT_TRUE(RunUntil(1, [&] { return !echoes(); }) && RunUntil(1, echoes)) << "it calls only once";
    Tap("ActiveSkillBubble");
    EXPECT_EQ(progress(), 0);
    EXPECT_FALSE(IsVisible("Echo"));
    // Comes after the second tap, so a buff that was still waiting would take this unit.
    GameEntity& unit = Friend(0);
    Step();
    EXPECT_FALSE(unit.isBuffed() || game().GetEntityWithActiveSkill(ActiveSkill::Buff)->isUsed());
}

} // namespace
