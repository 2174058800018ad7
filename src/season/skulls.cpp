/*
 * Turns time in battle into a drop chance and kills into skulls. The timer advances the clock on
 * the feature entity; a kill adds the time since the last refill to the saved chance and rolls
 * against it. A drop lowers the chance, resets the clock and creates two entities, one to show and
 * one to pay into the battle's cache. The chance lives in the season's record and so carries over
 * from battle to battle.
 */
#include "season/skulls.h"

#include "app/feature_names.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/battle.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "host/clock.h"
#include "host/random.h"
#include "host/world/physics.h"
#include "savegame/records/season.h"
#include "season/season.h"

namespace {

/// Its `Duration` is the time in battle since the last drop.
GameEntity& DropClock(const GameContext& game) { return *game.GetEntityWithFeature(Features::SlayerSeason); }

struct SkullRewardCreateOnBattleStartSystem final : GameReaction {
    explicit SkullRewardCreateOnBattleStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle()))
    {}
    void Execute(GameEntities) override
    {
        // Starts at 0, and has to exist even if nothing drops: without this cache, isPaid turns
        // down every kill.
        GameEntity& cache = CreateCurrencyCache(game, CurrencyType::Skulls, 0);
        cache.isCleanupAfterBattleSession(true);
        cache.isActiveBattleReward(true);
    }
};

/// A longer battle brings nothing: the clock stops soon after the last wave is due.
struct SlayerSeasonBattleTimerSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        constexpr float kCountedAfterFinalWave = 15;
        // Only the count after the final wave is reset, so that each battle gets its full 15
        // seconds. The drop clock keeps its value for the next battle.
        if (!game.isActiveBattle() || !game.isBattleSession() || DropClock(game).isLocked()) {
            afterFinalWave_ = 0;
            return;
        }
        const GameEntity* waves = game.GetEntityWithFeature(Features::Waves);
        // With a maxCount of 10, the limit starts to run at count 9. A battle without a waves
        // entity has it from the beginning.
        if (!waves || waves->count() >= waves->maxCount() - 1) {
            afterFinalWave_ += host::clock().delta();
            if (afterFinalWave_ >= kCountedAfterFinalWave) return;
        }
        DropClock(game).EditDuration() += host::clock().delta();
    }
    float afterFinalWave_ = 0;
};

struct SlayerSeasonKillSystem final : GameReaction {
    explicit SlayerSeasonKillSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& unit) const override { return unit.isEnemy() && !unit.isMinion(); }
    void Execute(GameEntities enemies) override
    {
        const RunningSeason season = GetRunningSeason(game);
        // The season is tested first, as its entity is null when none runs.
        if (!season || season.entity->isMaxed() || DropClock(game).isLocked() || !isPaid()) return;
        const EventSlayerSeasonConfig& config = SeasonConfig(game);
        // A reference into the savegame: each assignment below changes the saved chance.
        float& chance = season.record->DropChance;
        for (const GameEntity* enemy : enemies) {
            chance = GetDropChance(*enemy, chance);
            if (host::random().Uniform01() >= chance) continue;
            // The reduction comes before the factor: with a reduction of 0.1 and a factor of 0.5,
            // a chance of 0.5 falls to 0.2, then the bounds apply. After a boss the same sum
            // starts from 1.
            chance = Bounded((chance - config.ReduceChanceOnSkull) * config.MultiplyChanceOnSkull);
            DropClock(game).EditDuration() = 0;
            Drop(*enemy);
        }
    }

    /// A skill may still kill after a defeat. Its skulls would be lost, and with them the chance for the next battle.
    bool isPaid() const
    {
        const GameEntity* cache = FindBattleCache(game, CurrencyType::Skulls);
        return cache && !cache->isDisabled();
    }

    float GetDropChance(const GameEntity& enemy, float previous)
    {
        if (enemy.isBoss()) return 1;
        if (enemy.isBase()) return 0;
        const EventSlayerSeasonConfig& config = SeasonConfig(game);
        const float now = DropClock(game).duration();
        // Kills at 12 and 20 give the second one 8 seconds. If it drops, the clock restarts at 0
        // while lastRefill_ stays 20, so a kill at 3 gets max(3 - 20, 0) = 0 and one at 5 gets 2.
        // Of several enemies in one batch, only the first to be refilled gets the time.
        const float seconds = std::max(now - std::exchange(lastRefill_, now), 0.f);
        const float factor = game.currentBattle() < game.maxBattle() ? config.ChanceFactorOnAlreadyWonBattles : 1;
        return Bounded(previous + factor * config.DynamicChanceRefill * seconds);
    }
    // Needs a minimum that is not above the maximum, as std::clamp does. The fixed 1 of a boss and
    // 0 of a base bypass these bounds.
    float Bounded(float chance) const
    {
        return std::clamp(chance, SeasonConfig(game).MinDropChance, SeasonConfig(game).MaxDropChance);
    }

    void Drop(const GameEntity& enemy)
    {
        constexpr int32_t kBossSkulls = 3;
        const int32_t skulls = enemy.isBoss() ? kBossSkulls : 1;
        GameEntity& label = CreateBattleSessionEntity(game);
        label.isSkull(true);
        label.AddPosition(enemy.hasRigidbody() ? enemy.rigidbody()->position() : enemy.positionOr({}));
        label.AddCount(skulls);
        label.isClaim(true);

        // This entity pays and the label only shows, so both must carry the same number.
        GameEntity& reward = CreateBattleSessionEntity(game);
        reward.AddRewardType(RewardType::BattleCurrencyCached);
        reward.AddCurrencyType(CurrencyType::Skulls);
        reward.AddRewardAmount(skulls);
        reward.isClaim(true);
    }

    float lastRefill_ = 0; ///< clock value at the last refill; a drop keeps it, so that the next kill refills nothing
};

} // namespace

void AddSkullDropSystems(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SkullRewardCreateOnBattleStartSystem>(contexts);
    season.Add<SlayerSeasonBattleTimerSystem>(contexts);
    // Depends on both systems above: the cache allows drops, and the clock is what refills the
    // chance.
    season.Add<SlayerSeasonKillSystem>(contexts);
}
