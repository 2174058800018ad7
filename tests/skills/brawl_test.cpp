// Battles of every kind with random units, skills and speeds. VANGUARDS_BRAWLS=250 plays 250 of each kind.

#include "config/active_skills_config.h"
#include "config/unit_skills_config.h"
#include "host/random.h"
#include "host/scene/scene.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/ribbon.h"
#include "skills/active/active_skills.h"
#include "skills/unit/unit_skills.h"
#include "support/running_game.h"

#include <bit>

namespace {

// Plays one random battle from a seed and checks that it stays sound and cleans up. The
// constructor starts a main or dungeon battle, Fight steps through it while Meddle throws in
// units, skills and speeds, and Leave ends it and looks for leftovers. The seed feeds both the
// game and the dice, so the same seed has to give the same battle. Remember checks the units after
// each step and folds them into the hash that Fight returns. Spent skills have to be counted
// before Leave, which expects the skill entities to be gone.
class Brawl {
public:
    Brawl(uint64_t seed, std::optional<DungeonType> dungeon) : played_(HeadlessGame::Seeded(seed)), dice_(seed)
    {
        played_.RunToHomeScreen();
        played_.Step();
        if (dungeon) {
            // The upper end of an integer range is excluded, so the levels go from 1 to 11.
            played_.Do("dungeon " + std::string(host::EnumName(*dungeon)) + " " + std::to_string(dice_.Range(1, 12)));
            game().GetEntityWithDungeonProxy(*dungeon)->isClaim(true);
        } else {
            TryStartABattle(played_.contexts(), GameMode::Normal);
        }
        played_.Run(0.1f);
        EXPECT_TRUE(game().isActiveBattle());
        // Three battles in four get a base that hardly falls. The rest keep the normal one, so
        // early defeats are played too.
        if (dice_.Range(0, 4) > 0) { // a beginner's stronghold falls at the first hit
            TryGetBase(game(), true)->ReplaceMaxHp(1e9);
            TryGetBase(game(), true)->ReplaceHp(1e9);
        }
    }

    /// Returns a hash of all that happened. `drawn`: with a picture every few seconds.
    uint64_t Fight(bool drawn = false)
    {
        std::filesystem::create_directories(played_.dataFolder());
        // Between 300 and 1499 frames, unless the battle ends sooner. About one frame in ten
        // brings a random event.
        const int frames = dice_.Range(5 * 60, 25 * 60);
        for (int frame = 0; frame < frames && game().isActiveBattle(); ++frame) {
            if (dice_.Range(0, 10) == 0) Meddle();
            played_.Step();
            Remember();
            // Taking a picture throws no dice, so a drawn battle must give the same hash as an
            // undrawn one.
            if (drawn && frame % 240 == 0) played_.engine().SaveScreenshot(played_.dataFolder() / "brawl.png");
        }
        return history_;
    }

    int spentSkills() { return game().GetGroup(ecs::AllOf(GameMatcher::ActiveSkill(), GameMatcher::Used())).size(); }

    void Leave()
    {
        // Half of the battles still running end with the death of the player's base, the others by
        // giving up. A battle that is already over needs neither.
        if (game().isActiveBattle() && dice_.Range(0, 2) == 0) {
            TryGetBase(game(), true)->isDead(true);
        } else if (game().isActiveBattle()) { // the player gives up
            game().battleSessionEntity()->isStopBattle(true);
            game().isBattleLost(true);
            game().isActiveBattle(false);
        }
        // The end may show a screen that waits for the exit button, so it is tapped whenever
        // visible, for at most 15 seconds.
        for (int second = 0; second < 15 && game().isBattleSession(); ++second) {
            played_.Run(1);
            if (played_.IsVisible("ExitButton")) played_.Tap("ExitButton");
        }
        ASSERT_FALSE(game().isBattleSession());
        played_.Run(0.4f);

        using M = GameMatcher;
        EXPECT_TRUE(game().GetGroup(ecs::AnyOf(M::CleanupAfterBattleSession(), M::ActiveSkill(), M::Unit())).isEmpty());
        const host::Object& world = host::scene().root();
        // Particles may remain in the world if they have finished, but a trail counts as a
        // leftover in any state, and so does a looping skill sound.
        for (const auto* particles : world.findAll<host::Particles>())
            EXPECT_TRUE(particles->isOver()) << particles->object().path();
        for (const auto* trail : world.findAll<host::Trail>()) ADD_FAILURE() << trail->object().path();
        for (const auto* sound : world.findAll<host::AudioSource>())
            EXPECT_FALSE(sound->loop && sound->clip && sound->clip.name().starts_with("skill-")) << sound->clip.name();
    }

private:
    GameContext& game() { return played_.game(); }
    // The list must not be empty. The result refers into it, so a list made on the spot, as in
    // Meddle, has to be used within the same statement.
    template <class List>
    const auto& OneOf(const List& list)
    {
        return list[size_t(dice_.Range(0, int32_t(list.size())))];
    }

    void Meddle()
    {
        // Of 20 equally likely rolls, 7 recruit a friend, 5 a foe, 5 cast a skill and 1 changes
        // the speed. With 18 and 19 nothing happens.
        const int32_t roll = dice_.Range(0, 20);
        if (roll < 7) Recruit(true);
        if (roll >= 7 && roll < 12) Recruit(false);
        if (roll >= 12 && roll < 17) Cast();
        if (roll == 17) game().battleSpeedEntity()->ReplaceMultiplier(OneOf(std::array{1.0, 1.5, 2.0, 3.0}));
    }
    void Recruit(bool isPlayer)
    {
        // The braces guarantee that x is rolled before y, which keeps the battle repeatable.
        // Friends land left of the middle, foes right of it.
        const host::Vec2 place{(isPlayer ? -1 : 1) * dice_.Range(1.f, 10.f), dice_.Range(-1.5f, 1.5f)};
        GameEntity& unit = SpawnMainBattleUnit(played_.contexts(), place, dice_.Range(0, 3), isPlayer);
        for (int32_t skills = isPlayer ? dice_.Range(0, 4) : 0; skills > 0; --skills)
            GiveUnitSkill(unit, OneOf(game().unitSkillsConfig()->UnitSkills), double(dice_.Range(0.2f, 1.f)));
    }
    /// More skills than a player has slots for, so that they meet.
    void Cast()
    {
        const ActiveSkill id = OneOf(game().activeSkillsConfig()->ActiveSkills).SkillId;
        // A skill already in the battle is activated again, whatever its state, and otherwise
        // created at a level from 1 to 10.
        GameEntity* skill = game().GetEntityWithActiveSkill(id);
        (skill ? *skill : CreateBattleSkill(played_.contexts(), id, dice_.Range(1, 11))).isActivate(true);
    }
    void Remember()
    {
        for (const GameEntity& unit : game().GetGroup(GameMatcher::Unit())) {
            const host::Vec2 place = unit.rigidbody()->position();
            // One sum is enough, since an infinite or undefined part makes the whole sum so. Each
            // unit must also belong to exactly one side.
            ASSERT_TRUE(std::isfinite(place.x + place.y + unit.hp()) && unit.isPlayer() != unit.isEnemy());
            ASSERT_TRUE(!unit.isPetrified() || unit.isClone() ||
                        (unit.isMovementDisabled() && unit.isAttackDisabled()));
            // The exact bits are hashed, so the smallest difference in place or health changes the
            // result, and so does another order of the units.
            history_ = history_ * 31 + std::bit_cast<uint64_t>(place) + std::bit_cast<uint64_t>(unit.hp());
        }
    }

    HeadlessGame played_;
    host::Random dice_;
    uint64_t history_ = 0;
};

struct Brawls : testing::TestWithParam<std::optional<DungeonType>> {};

TEST_P(Brawls, EndWithoutAFaultAndLeaveNothingBehind)
{
    const char* wanted = std::getenv("VANGUARDS_BRAWLS");
    int spent = 0;
    // The main battles count from 0 and each dungeon from a thousand of its own, so the kinds
    // share no seeds below 1000 battles each.
    const uint64_t first = GetParam() ? 1000 * (uint64_t(*GetParam()) + 1) : 0;
    for (uint64_t seed = first; seed < first + (wanted ? std::stoul(wanted) : 2); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Brawl brawl(seed, GetParam());
        brawl.Fight();
        spent += brawl.spentSkills();
        brawl.Leave();
    }
    RecordProperty("SpentSkills", spent);
    // Summed over all seeds of a kind, so that battles in which hardly any skill worked do not
    // pass as a test of skills.
    EXPECT_GT(spent, 5);
}

INSTANTIATE_TEST_SUITE_P(
    In, Brawls, testing::Values(std::nullopt, DungeonType::ZombieRush, DungeonType::Stories, DungeonType::Bosses),
    [](const auto& test) { return std::string(test.param ? host::EnumName(*test.param) : "Main"); });

TEST(BrawlReplay, OneSeedGivesOneBattleDrawnOrNot)
{
    // Each game is a temporary that is gone at the end of its line, so no two of them exist at
    // once.
    const uint64_t unseen = Brawl(5, {}).Fight();
    const uint64_t drawn = Brawl(5, {}).Fight(true);
    const uint64_t other = Brawl(6, {}).Fight();
    EXPECT_EQ(drawn, unseen);
    EXPECT_NE(other, unseen);
}

} // namespace
