#include "dungeons/stories.h"

#include "battle/flow/battle.h"
#include "dungeons/dungeons.h"
#include "dungeons/dungeons_config.h"
#include "dungeons/entry.h"
#include "dungeons/fight.h"
#include "host/log.h"
#include "host/random.h"
#include "host/world/physics.h"
#include "ui/prefabs.h"

namespace {

class StoryRewardSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StoryRewardSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasLevel() && entity.hasDungeonProxy() && entity.dungeonProxy() == DungeonType::Stories;
    }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons)
            ReplaceDungeonRewards(*dungeon, {CreateCurrencyReward(game_, CurrencyType::RunePotions, 1)});
    }
    GameContext& game_;
};

class StoriesStartSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StoriesStartSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override
    {
        return start.isStartBattle() && start.hasDungeonType() && start.dungeonType() == DungeonType::Stories;
    }
    void Execute(std::span<GameEntity* const>) override
    {
        CreateDungeonBase(game_, DungeonType::Stories);
        if (game_.hasStoriesSpeechLines()) game_.RemoveStoriesSpeechLines();
        const StoriesContainer& story = GetCurrentStoriesBracketConfig(game_);
        if (story.SpeechLines.empty()) {
            host::log().Error("Missing speech lines for stories " + story.Name.Key);
            return;
        }
        std::vector<std::string> lines;
        for (const SpeechLine& line : story.SpeechLines) lines.push_back(line.Text.Key);
        game_.SetStoriesSpeechLines(std::move(lines));
    }
    GameContext& game_;
};

/// The player's units hold a line near their stronghold and go forward while an enemy is on the field.
class UnitPatrolSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit UnitPatrolSystem(Contexts& contexts)
        : game_(contexts.game),
          players_(contexts.game.GetGroup(fighting(GameMatcher::Player()))),
          enemies_(contexts.game.GetGroup(fighting(GameMatcher::Enemy())))
    {}

private:
    static ecs::Matcher fighting(const ecs::Matcher& side)
    {
        return ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::AttackRadius(), GameMatcher::TargetingRadius(),
                          GameMatcher::Rigidbody(), GameMatcher::UnitRadius())
            .NoneOf(GameMatcher::Dead());
    }
    void Execute() override
    {
        constexpr float kFieldEnd = 9.5f;
        if (!IsDungeonBattle(game_, DungeonType::Stories)) return;
        bool isEnemyNear = false;
        for (const GameEntity& enemy : enemies_) isEnemyNear |= enemy.rigidbody()->position().x < kFieldEnd;
        for (GameEntity& unit : players_) {
            const float x = unit.rigidbody()->position().x;
            const float reach = x + unit.attackRadius() * (unit.unitType() == UnitType::Ranged ? 0.8f : 1) - 1;
            unit.isPatrolActive((isEnemyNear && x < kFieldEnd) || reach < 0);
            unit.isWalkBack(!isEnemyNear && reach > 1);
        }
    }
    const GameContext& game_;
    ecs::Group<GameEntity>& players_;
    ecs::Group<GameEntity>& enemies_;
};

class StoriesSpeechBubbleViewInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit StoriesSpeechBubbleViewInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override { AddPrefab(game_.CreateEntity(), "StorySpeechBubbleView"); }
    GameContext& game_;
};

/// Some of those who set out have something to say. Each line is said once.
class StoriesPrepareSpeechBubbleSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StoriesPrepareSpeechBubbleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Unit())),
          game_(contexts.game),
          waiting_(contexts.game.GetGroup(GameMatcher::CreateSpeechBubble()))
    {}

private:
    bool Filter(const GameEntity& unit) const override
    {
        return unit.isUnit() && unit.isPlayer() && unit.hasRigidbody() &&
               IsDungeonBattle(game_, DungeonType::Stories) && game_.hasStoriesSpeechLines();
    }
    void Execute(std::span<GameEntity* const> units) override
    {
        constexpr float kTalkative = 0.4f;
        std::vector<std::string>& lines = game_.storiesSpeechLinesEntity()->EditStoriesSpeechLines();
        for (GameEntity* unit : units) {
            if (!waiting_.isEmpty() || lines.empty()) return;
            if (host::looksRandom().Uniform01() >= kTalkative) continue;
            const auto line = lines.begin() + host::looksRandom().Range(0, int32_t(lines.size()));
            unit->AddCreateSpeechBubble(*line);
            lines.erase(line);
        }
    }
    GameContext& game_;
    ecs::Group<GameEntity>& waiting_;
};

class StoriesSpeechBubbleSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit StoriesSpeechBubbleSystem(Contexts& contexts)
        : game_(contexts.game),
          waiting_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::CreateSpeechBubble(), GameMatcher::Rigidbody())))
    {}

private:
    void Execute() override
    {
        constexpr float kOutsideX = -7;
        for (GameEntity& unit : waiting_) {
            if (unit.rigidbody()->position().x <= kOutsideX) continue;
            GameEntity& bubble = game_.CreateEntity();
            bubble.AddRigidbody(unit.rigidbody());
            bubble.AddSpeechBubble(unit.createSpeechBubble());
            unit.RemoveCreateSpeechBubble();
        }
    }
    GameContext& game_;
    ecs::Group<GameEntity>& waiting_;
};

} // namespace

StoriesFeature::StoriesFeature(Contexts& contexts)
{
    constexpr DungeonType kType = DungeonType::Stories;
    AddNamed<DungeonEnterUiViewCreateSystem>("StoriesEnterUiViewCreateSystem", contexts, kType);
    Add<StoryRewardSystem>(contexts);
    Add<StoriesStartSystem>(contexts);
    AddNamed<DungeonCountUiCreateSystem>("StoriesCountUiCreateSystem", contexts, kType);
    Add<UnitPatrolSystem>(contexts);
    Add<StoriesSpeechBubbleViewInitializeSystem>(contexts);
    Add<StoriesPrepareSpeechBubbleSystem>(contexts);
    Add<StoriesSpeechBubbleSystem>(contexts);
}
