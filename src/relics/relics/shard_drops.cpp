/*
 * Lets defeated enemies drop relic shards with a chance that grows over battle time and shrinks
 * with each drop. A timer adds up seconds on the "Relics" feature. Each eligible death first
 * converts the time since the last update into chance, then rolls against it. A hit lowers the
 * chance, resets the timer, raises the counters and claims a reward into the battle's currency
 * cache. Drops stop once no relics remain to summon. The chance lives in the savegame, so it
 * carries over between battles.
 */
#include "relics/relics/shard_drops.h"

#include "app/feature_names.h"
#include "app/numbers.h"
#include "battle/flow/battle.h"
#include "config/relic_collection_config.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "host/clock.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/random.h"
#include "host/widgets/text.h"
#include "host/world/physics.h"
#include "relics/relics/relic_draws.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

const RelicDropChancesConfig& DropChances(const GameContext& game)
{
    return game.relicCollectionConfig()->RelicDropChancesConfig;
}

// The one place that writes the chance, so the saved value always ends within the configured
// limits, however large the gain or the reduction.
void SetDropChance(const GameContext& game, float chance)
{
    GetRelicsSavegame(game).DropChance =
        std::clamp(chance, DropChances(game).MinDropChance, DropChances(game).MaxDropChance);
}

float DailyRefillFactor(const GameContext& game)
{
    const RelicDropChancesConfig& config = DropChances(game);
    const int32_t today = GetRelicsSavegame(game).DailyShardDrops;
    // The higher limit is tested first, or the lower one would catch everything above it. With
    // limits of 20 and 40, a count of 20 still refills in full, 21 uses the first factor and 41
    // the second.
    if (today > config.DailyGainThreshold2) return config.DailyThreshold2ReducedChanceFactor;
    return today > config.DailyGainThreshold1 ? config.DailyThreshold1ReducedChanceFactor : 1;
}

/// The `Duration` of "Relics" is the timer, that of "RelicDrops" its value at the last update. A drop resets only the
/// first one, so the time until the next death mostly doesn't count.
void UpdateDropChance(const GameContext& game)
{
    constexpr float kSuspiciousGain = 0.03f;
    const RelicDropChancesConfig& config = DropChances(game);
    const float clock = game.GetEntityWithFeature(Features::Relics)->duration();
    // The exchange stores the present clock and returns the previous one. If that was 50 and a
    // drop has reset the timer, a death at 8 gives 8 - 50, which is cut to 0, and remembers 8; the
    // next at 20 then counts 12 seconds. Without the lower limit the chance would fall after a
    // drop.
    const float elapsed =
        std::max(clock - std::exchange(game.GetEntityWithFeature(Features::RelicDrops)->EditDuration(), clock), 0.f);
    // Replaying a battle below the highest one reached uses the configured factor; the newest
    // battle refills with 1.
    const float battleFactor = game.currentBattle() < game.maxBattle() ? config.NotMaxBattleReducedChanceFactor : 1;
    const float before = GetRelicsSavegame(game).DropChance;
    // With a refill of 0.001 per second, 10 seconds, a battle factor of 0.5 and no daily
    // reduction, the gain is 0.005, half a percentage point.
    const float gain = DailyRefillFactor(game) * (elapsed * config.DynamicChanceRefill * battleFactor);
    if (game.GetEntityWithFeature(Features::DebugRelics)->isActive()) {
        host::log().Info(host::Format("Relic drop chance update: {0} * {1} * {2} * {3} = {4} -> {5} (prev: {6})",
                                      elapsed, config.DynamicChanceRefill, battleFactor, DailyRefillFactor(game), gain,
                                      before + gain, before));
        // Checks the gain before the limits apply, so the log can report a jump that the saved
        // chance doesn't show.
        if (gain > kSuspiciousGain)
            host::log().Error(
                host::Format("Relic drop chance increased by more than 3% in one frame: {0}%", gain * 100));
    }
    SetDropChance(game, before + gain);
}

struct ResetRelicDailyDropsSystem final : GameReaction {
    explicit ResetRelicDailyDropsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Relics); }
    void Execute(GameEntities features) override
    {
        GetRelicsSavegame(game).DailyShardDrops = 0;
        // Takes the mark off again, because only a newly gained one triggers this system on the
        // next day.
        features.front()->isNewDay(false);
    }
};

struct ResetBattleRelicShardDropsSystem final : GameReaction {
    explicit ResetBattleRelicShardDropsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleSession()))
    {}
    void Execute(GameEntities) override { GetRelicsSavegame(game).BattleShardDrops = 0; }
};

struct RelicShardsRewardCreateOnBattleStartSystem final : GameReaction {
    explicit RelicShardsRewardCreateOnBattleStartSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::StartBattle()))
    {}
    void Execute(GameEntities) override
    {
        // The drops are claimed as cached battle currency, so an empty cache for shards stands
        // ready from the start of each battle and is marked for cleanup with its session.
        GameEntity& cache = CreateCurrencyCache(game, CurrencyType::RelicShards, 0);
        cache.isCleanupAfterBattleSession(true);
        cache.isActiveBattleReward(true);
    }
};

/// Counts real seconds, whatever the battle's speed. It stops soon after the last wave: a longer battle earns nothing.
struct RelicsBattleTimerSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (!relics_) relics_ = game.GetEntityWithFeature(Features::Relics);
        // Outside a running battle the time after the last wave starts over, but the feature's
        // duration stays, so seconds not yet converted are kept for the next battle.
        if (!game.isActiveBattle() || !game.isBattleSession() || relics_->isLocked()) {
            afterLastWave_ = 0;
            return;
        }
        if (!waves_) waves_ = game.GetEntityWithFeature(Features::Waves);
        const float seconds = host::clock().delta();
        // With 10 waves this holds from a count of 9. A battle without a waves entity is treated
        // as if it were in its last wave from the start.
        if (!waves_ || waves_->count() >= waves_->maxCount() - 1) {
            afterLastWave_ += seconds;
            // Leaves before the time is added, so the chance stops growing while enemies that die
            // can still drop.
            if (afterLastWave_ >= DropChances(game).DurationAfterLastWave) return;
        }
        relics_->EditDuration() += seconds;
    }
    GameEntityRef relics_;
    GameEntityRef waves_;
    float afterLastWave_ = 0;
};

struct RelicShardsDropSystem final : GameReaction {
    explicit RelicShardsDropSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    // Minions and bases give no roll and don't update the chance either.
    bool Accepts(const GameEntity& dead) const override { return dead.isEnemy() && !dead.isMinion() && !dead.isBase(); }
    void Execute(GameEntities enemies) override
    {
        if (!game.isActiveBattle() || !IsFeatureUnlocked(game, Features::Relics)) return;
        // With nothing left to summon, shards would have no use here.
        if (game.GetEntityWithFeature(Features::RelicDrops)->isMaxed()) return;
        for (const GameEntity* enemy : enemies) {
            // Enemies that die together are handled in turn: the first takes all the elapsed time,
            // and the next adds nothing but rolls again, with a lower chance if the first one
            // dropped.
            UpdateDropChance(game);
            if (host::random().Uniform01() < GetRelicsSavegame(game).DropChance) Drop(*enemy);
        }
    }
    void Drop(const GameEntity& enemy)
    {
        const RelicDropChancesConfig& config = DropChances(game);
        RelicCollectionSavegame& saved = GetRelicsSavegame(game);
        // Lowers the chance before the next roll in the same batch, though never below the
        // minimum.
        SetDropChance(game, saved.DropChance - config.ReduceChanceOnShard);
        // Only the timer goes back; the value of the last update stays, which is what makes the
        // next difference negative in UpdateDropChance.
        game.GetEntityWithFeature(Features::Relics)->EditDuration() = 0;
        // The daily count slows the refill, the battle count restarts with each session, and the
        // total only grows.
        saved.DailyShardDrops += config.DropAmount;
        saved.BattleShardDrops += config.DropAmount;
        saved.TotalBattleRelicShardDrops += config.DropAmount;

        GameEntity& shards = CreateBattleSessionEntity(game);
        shards.AddRewardType(RewardType::BattleCurrencyCached);
        shards.AddCurrencyType(CurrencyType::RelicShards);
        shards.AddRewardAmount(config.DropAmount);
        // An enemy without a body leaves the reward without a position, but it is granted all the
        // same.
        if (enemy.hasRigidbody()) shards.AddPosition(enemy.rigidbody()->position());
        // Set last, when type, currency and amount are in place, because this is what triggers the
        // payment.
        shards.isClaim(true);
    }
};

struct RelicDropChanceInitDebugSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        constexpr double kForever = 10'000'000; // it is only there for its events
        GameEntity& debug = game.CreateEntity();
        // The entity must exist even if nobody debugs, since UpdateDropChance reads its active
        // flag at every death.
        debug.AddFeature(Features::DebugRelics);
        debug.AddTimer(kForever);
        debug.isShowRemainingSeconds(true);
    }
};

/// While a developer watches, the chance also grows between the deaths.
struct RelicDropChanceUpdateDebugSystem final : GameReaction {
    explicit RelicDropChanceUpdateDebugSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::RemainingSeconds()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The timer's ticks arrive all the time, so the chance is touched only while the entity is
        // active and a session exists.
        return entity.isActive() && IsFeature(entity, Features::DebugRelics) && game.isBattleSession();
    }
    void Execute(GameEntities) override { UpdateDropChance(game); }
};

/// Shows developers the chance.
class RelicShardDropChanceView final : public UiPrismView, public host::IFrame {
    void Setup() override {}
    void OnFrame(float) override
    {
        // Frames can come before the view is linked, and there is no context to read from until
        // then.
        if (isLinked()) text_->SetText(FormatRarityPercentage(GetRelicsSavegame(contexts().game).DropChance, 2));
    }

    host::Child<host::Text> text_{*this, "Label"};
};

HOST_BEHAVIOUR(RelicShardDropChanceView);

struct RelicDropsInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& drops = game.CreateEntity();
        drops.AddFeature(Features::RelicDrops);
        // Matches the timer, which also starts at 0, so the first difference counts the first
        // battle from its beginning.
        drops.AddDuration(0);
        // Needs the relics from the savegame, or the remaining number would be too high for a
        // complete collection.
        drops.isMaxed(RemainingRelicsToSummon(game) < 1);
    }
};

struct RelicDropsMaxedSystem final : GameReaction {
    explicit RelicDropsMaxedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Relic()), AddedOrRemoved(GameMatcher::PotentialToMax()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities) override
    {
        // Written both ways, so drops resume if relics become available to summon again.
        game.GetEntityWithFeature(Features::RelicDrops)->isMaxed(RemainingRelicsToSummon(game) < 1);
    }
};

} // namespace

void AddShardDropSystems(ecs::Feature& relics, Contexts& contexts)
{
    relics.Add<ResetRelicDailyDropsSystem>(contexts);
    relics.Add<ResetBattleRelicShardDropsSystem>(contexts);
    relics.Add<RelicShardsRewardCreateOnBattleStartSystem>(contexts);
    // Runs before the drop system, so a death already counts the seconds of its own frame.
    relics.Add<RelicsBattleTimerSystem>(contexts);
    relics.Add<RelicShardsDropSystem>(contexts);
}

void AddShardDropStateSystems(ecs::Feature& relics, Contexts& contexts)
{
    relics.Add<RelicDropChanceInitDebugSystem>(contexts);
    relics.Add<RelicDropChanceUpdateDebugSystem>(contexts);
    // Creates the entity that the drop system and UpdateDropChance dereference unchecked, so it
    // can't be left out while those are registered.
    relics.Add<RelicDropsInitSystem>(contexts);
    relics.Add<RelicDropsMaxedSystem>(contexts);
}
