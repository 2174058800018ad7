/*
 * Runs the Stories dungeon: its reward, its start, the movement of the player's units and their
 * talk. At the start of a battle the story's lines are put into one shared list, from which
 * starting units draw. A unit that has drawn a line carries it as `CreateSpeechBubble` until it is
 * far enough onto the field, and then a separate bubble entity takes the line over for the view to
 * show.
 */
#include "dungeons/stories.h"

#include "battle/dungeons/fight.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle.h"
#include "battle/units/units.h"
#include "config/dungeons_config.h"
#include "dungeons/entry.h"
#include "host/log.h"
#include "host/random.h"
#include "host/world/physics.h"
#include "ui/prefabs.h"

namespace {

struct StoryRewardSystem final : GameReaction {
    explicit StoryRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(DungeonType::Stories); }
    void Execute(GameEntities dungeons) override
    {
        // Each time `Level` is gained, one potion replaces the former reward; the amount doesn't
        // depend on the level.
        for (GameEntity* dungeon : dungeons)
            ReplaceDungeonRewards(*dungeon, {CreateDungeonReward(game, CurrencyType::RunePotions, 1)});
    }
};

struct StoriesStartSystem final : GameReaction {
    explicit StoriesStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.hasDungeonType(DungeonType::Stories); }
    void Execute(GameEntities) override
    {
        CreateDungeonBase(game, DungeonType::Stories);
        // Done before the check below, so a story without lines can't go on with those left from
        // an earlier battle.
        if (game.hasStoriesSpeechLines()) game.RemoveStoriesSpeechLines();
        const StoriesContainer& story = GetCurrentStoriesBracketConfig(game);
        if (story.SpeechLines.empty()) {
            host::log().Error("Missing speech lines for stories " + story.Name.Key);
            // The battle goes on without talk: with no list set,
            // `StoriesPrepareSpeechBubbleSystem` accepts no unit.
            return;
        }
        std::vector<std::string> lines;
        // Keeps the keys of the texts; the speech bubble translates them when it shows them.
        for (const SpeechLine& line : story.SpeechLines) lines.push_back(line.Text.Key);
        game.SetStoriesSpeechLines(std::move(lines));
    }
};

/// The player's units hold a line near their stronghold and go forward while an enemy is on the field.
struct UnitPatrolSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    static ecs::Matcher Fighting(const ecs::Matcher& side)
    {
        return ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::AttackRadius(), GameMatcher::TargetingRadius(),
                          GameMatcher::Rigidbody(), GameMatcher::UnitRadius())
            .NoneOf(GameMatcher::Dead());
    }
    void Execute() override
    {
        constexpr float kFieldEnd = 9.5f;
        if (!IsDungeonBattle(game, DungeonType::Stories)) return;
        // One enemy on the field is enough to send all the player's units forward.
        bool isEnemyNear = false;
        // An enemy that comes no nearer, because a statue stands within its range, counts, too.
        for (const GameEntity& enemy : enemies_)
            isEnemyNear |= enemy.rigidbody()->position().x < kFieldEnd || enemy.isTargetInAttackRange();
        for (GameEntity& unit : players_) {
            const float x = unit.rigidbody()->position().x;
            const float reach = ReachBeyondLine(unit);
            // Without an enemy, a unit goes forward only while it is short of the line (reach
            // below 0). With one, it advances as far as the end of the field.
            unit.isPatrolActive((isEnemyNear && x < kFieldEnd) || reach < 0);
            // The gap between 0 and 1 keeps units from swaying to and fro: at a reach of 0.4 a
            // unit stands still, at 1.5 it walks back. The two flags can't both be set.
            unit.isWalkBack(!isEnemyNear && reach > 1);
        }
    }
    ecs::Group<GameEntity>& players_ = game.GetGroup(Fighting(GameMatcher::Player()));
    ecs::Group<GameEntity>& enemies_ = game.GetGroup(Fighting(GameMatcher::Enemy()));
};

struct StoriesSpeechBubbleViewInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    // A single view, made once at setup, listens for all bubbles.
    void Initialize() override { AddPrefab(game.CreateEntity(), "StorySpeechBubbleView"); }
};

/// Some units say something when they start. Each line is said once.
struct StoriesPrepareSpeechBubbleSystem final : GameReaction {
    explicit StoriesPrepareSpeechBubbleSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isPlayer() && unit.hasRigidbody() && IsDungeonBattle(game, DungeonType::Stories) &&
               game.hasStoriesSpeechLines();
    }
    void Execute(GameEntities units) override
    {
        constexpr float kTalkative = 0.4f;
        // Edited in place, so a line taken here is gone for the rest of the battle.
        std::vector<std::string>& lines = game.storiesSpeechLinesEntity()->EditStoriesSpeechLines();
        for (GameEntity* unit : units) {
            // Only one unit at a time may wait to speak. As soon as a unit in this batch gets a
            // line, the group is no longer empty and the others get none.
            if (!waiting_.isEmpty() || lines.empty()) return;
            // Four in ten units speak on average; the others leave the list as it is.
            if (host::looksRandom().Uniform01() >= kTalkative) continue;
            const auto line = lines.begin() + host::looksRandom().Range(0, int32_t(lines.size()));
            unit->AddCreateSpeechBubble(*line);
            // Comes after the line's last use, because erasing invalidates the iterator.
            lines.erase(line);
        }
    }
    ecs::Group<GameEntity>& waiting_ = game.GetGroup(GameMatcher::CreateSpeechBubble());
};

struct StoriesSpeechBubbleSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        constexpr float kOutsideX = -7;
        for (GameEntity& unit : waiting_) {
            // The unit keeps its line until it has passed this point, and is checked again each
            // frame.
            if (unit.rigidbody()->position().x <= kOutsideX) continue;
            GameEntity& bubble = game.CreateEntity();
            // The bubble shares the unit's body, which is how the view knows whom to follow.
            bubble.AddRigidbody(unit.rigidbody());
            bubble.AddSpeechBubble(unit.createSpeechBubble());
            // Frees the one waiting place, so another unit may draw a line.
            unit.RemoveCreateSpeechBubble();
        }
    }
    ecs::Group<GameEntity>& waiting_ =
        game.GetGroup(ecs::AllOf(GameMatcher::CreateSpeechBubble(), GameMatcher::Rigidbody()));
};

} // namespace

StoriesFeature::StoriesFeature(Contexts& contexts)
{
    constexpr DungeonType kType = DungeonType::Stories;
    // The systems shared by the dungeons take the type as an argument and get a name for this one.
    AddNamed<DungeonEnterUiViewCreateSystem>("StoriesEnterUiViewCreateSystem", contexts, kType);
    Add<StoryRewardSystem>(contexts);
    Add<StoriesStartSystem>(contexts);
    AddNamed<DungeonCountUiCreateSystem>("StoriesCountUiCreateSystem", contexts, kType);
    Add<UnitPatrolSystem>(contexts);
    Add<StoriesSpeechBubbleViewInitializeSystem>(contexts);
    Add<StoriesPrepareSpeechBubbleSystem>(contexts);
    Add<StoriesSpeechBubbleSystem>(contexts);
}
