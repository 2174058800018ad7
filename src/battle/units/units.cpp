/*
 * Keeps two lists of the player's units and drives straggling enemies on. When age or game mode is
 * set, one proxy per unit of the age is made, locked and priced unless the savegame has it
 * unlocked; a claim unlocks it and writes that back. When a battle starts, the units that may be
 * fielded are offered as spawn proxies with a food cost, which last as long as the session. Both
 * lists are looked up by the unit's index in its age, so their order must match the config's.
 */
#include "battle/units/units.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "analytics/tracking_service.h"
#include "app/game_mode.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle.h"
#include "battle/units/zombies.h"
#include "config/age_config.h"
#include "currency/sources.h"
#include "host/world/physics.h"
#include "savegame/records/ages.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/prefabs.h"

namespace {

struct CreateUnitDeathEffectsSystem final : GameReaction {
    explicit CreateUnitDeathEffectsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    // The view hangs on an entity of the session, so it ends with the battle and a new one is made
    // for the next.
    void Execute(GameEntities) override { AddPrefab(CreateBattleSessionEntity(game), "UnitDeathEffectsView"); }
};

/// Lists the units of the age that is being played, with the prices of those that are still to be bought.
struct UnitProxyInitializeSystem final : GameReaction {
    explicit UnitProxyInitializeSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::GameMode()))
    {}
    // Either component may arrive first. The list waits for both, because the prices depend on the
    // mode as well as on the age.
    bool Accepts(const GameEntity&) const override { return game.hasCurrentAge() && game.hasGameMode(); }
    void Execute(GameEntities) override
    {
        for (GameEntity& old : proxies_) {
            old.isDestroyed(true);
            // Destroyed is only a mark, so the component is taken off at once: the new proxies
            // reuse the same indices, and a lookup by index must not meet the old ones.
            old.RemoveUnitProxy();
        }
        const std::vector<int32_t>& unlocked = GetCurrentAgeSavegame(game).UpgradeSavegame.UnlockedUnits;
        int32_t index = 0;
        for (const auto& config : GetCurrentPlayerAgeConfig(game).Units) {
            GameEntity& proxy = game.CreateEntity();
            proxy.AddUnitProxy(index);
            proxy.AddUnitConfig(config.get());
            if (std::ranges::find(unlocked, index) == unlocked.end()) Lock(proxy);
            ++index;
        }
    }
    void Lock(GameEntity& proxy)
    {
        proxy.isLocked(true);
        const double price = UnlockCost(proxy.unitProxy());
        // A unit without a positive cost stays locked but gets no price, currency or sink.
        if (price <= 0) return;
        proxy.AddPrice(price);
        proxy.AddCurrencyType(CurrencyType::Coins);
        proxy.AddCurrencySink(CurrencySinks::CoinSinks::UnitUnlock);
    }
    double UnlockCost(int32_t index) const
    {
        if (IsGameMode(game, GameMode::EventStory))
            return EventBattleBalancing::UnitUnlockCost(index, game.currentAge());
        return RoundToNearestFive(Balancing::UnitUnlockCost(index, game.currentAge(), game.currentTimeLine()));
    }

    ecs::Group<GameEntity>& proxies_ = game.GetGroup(GameMatcher::UnitProxy());
};

/// The units that food can buy in the battle that begins.
struct UnitSpawnProxySystem final : GameReaction {
    explicit UnitSpawnProxySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    void Execute(GameEntities starts) override
    {
        const GameEntity& start = *starts.front();
        const int32_t age = game.currentAge();
        // The kind of battle decides both the list and the costs. Main game and story offer what
        // is unlocked in the current age; a dungeon offers the whole age chosen for it, whatever
        // the player has bought.
        if (start.isMainGameBattle())
            OfferUnlocked([&](int32_t i) { return Balancing::UnitFoodCost(i, age, game.currentTimeLine()); });
        else if (start.isEventStoryBattle())
            OfferUnlocked([&](int32_t i) { return EventBattleBalancing::UnitFoodCost(i, age); });
        else if (start.hasDungeonType())
            OfferAll(GetDungeonPlayerAgeConfig(game, start.dungeonType()));
    }
    void OfferUnlocked(const std::function<int32_t(int32_t)>& foodCost)
    {
        const auto count = int32_t(GetCurrentPlayerAgeConfig(game).Units.size());
        // The first one is unlocked in any case, but a new age may have begun in this frame.
        for (int32_t i = 0; i < count; ++i)
            if (const GameEntity* proxy = game.GetEntityWithUnitProxy(i); proxy && (i == 0 || !proxy->isLocked()))
                Offer(i, *proxy->unitConfig(), foodCost(i));
    }
    void OfferAll(const AgeConfig& age)
    {
        int32_t index = 0;
        for (const auto& config : age.Units) {
            Offer(index, *config, DungeonUnitFoodCost(index));
            ++index;
        }
    }
    void Offer(int32_t index, const UnitConfig& config, int32_t foodCost)
    {
        // A session entity: the offers of one battle don't reach into the next.
        GameEntity& proxy = CreateBattleSessionEntity(game);
        proxy.AddUnitSpawnProxy(index);
        proxy.AddUnitConfig(&config);
        proxy.AddFoodCost(foodCost);
    }
};

void Unlock(const GameContext& game, GameEntity& proxy)
{
    proxy.isLocked(false);
    std::vector<int32_t>& unlocked = GetCurrentAgeSavegame(game).UpgradeSavegame.UnlockedUnits;
    // The search keeps the saved list free of duplicates. It matters for unit 0, which is unlocked
    // anew whenever the proxies are rebuilt.
    if (std::ranges::find(unlocked, proxy.unitProxy()) == unlocked.end()) unlocked.push_back(proxy.unitProxy());
}

/// A unit was bought.
struct UnitProxyUnlockSystem final : GameReaction {
    explicit UnitProxyUnlockSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // A claim on a unit that is already unlocked is ignored, so it is neither heard nor tracked.
    bool Accepts(const GameEntity& proxy) const override { return proxy.hasUnitProxy() && proxy.isLocked(); }
    void Execute(GameEntities proxies) override
    {
        // Stands outside the loop: several units claimed together give one sound.
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.CardUpgrade);
        for (GameEntity* proxy : proxies) {
            Unlock(game, *proxy);
            contexts.service.trackingService()->TrackUnlockedUnit(std::to_string(proxy->unitProxy()),
                                                                  GetBattlePlace(game));
        }
    }
};

/// Each age begins with its first unit unlocked.
struct UnitProxyUnlockFirstSystem final : GameReaction {
    explicit UnitProxyUnlockFirstSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::UnitProxy())) {}
    bool Accepts(const GameEntity& proxy) const override { return proxy.unitProxy() == 0; }
    void Execute(GameEntities proxies) override
    {
        for (GameEntity* proxy : proxies) Unlock(game, *proxy);
    }
};

/// Drives enemies on that stay behind at their stronghold, or behind the player's first line, unless they are frozen.
struct PushEnemyUnitsOutExecuteSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    static ecs::Matcher Walking(const ecs::Matcher& side)
    {
        return ecs::AllOf(GameMatcher::Unit(), side, GameMatcher::MoveSpeed(), GameMatcher::Rigidbody())
            .NoneOf(GameMatcher::Dead());
    }
    void Execute() override
    {
        if (!game.isActiveBattle() || !IsNumberedBattle(game)) return;
        // The line starts at 8 and moves out with the foremost player unit. With that unit at 11.7
        // it lies at 11, and an enemy at 11.2 is pushed; with the player's units at 3 it stays at
        // 8. The cast cuts towards zero, which is rounding down for the positions above 8 that
        // count here.
        int32_t front = 8; // rounded down
        for (const GameEntity& unit : players_) front = std::max(front, int32_t(unit.rigidbody()->position().x));
        for (const GameEntity& unit : enemies_) {
            host::Body& body = *unit.rigidbody();
            // Enemies advance towards smaller x. The whole velocity is replaced, so a pushed unit
            // loses its vertical motion too.
            if (body.position().x >= float(front)) body.SetVelocity({-unit.moveSpeed(), 0});
        }
    }

    // Without this exclusion a frozen enemy would slide along in its ice.
    ecs::Group<GameEntity>& enemies_ = game.GetGroup(Walking(GameMatcher::Enemy()).NoneOf(GameMatcher::Frozen()));
    ecs::Group<GameEntity>& players_ = game.GetGroup(Walking(GameMatcher::Player()));
};

} // namespace

UnitFeature::UnitFeature(Contexts& contexts)
{
    Add<CreateUnitDeathEffectsSystem>(contexts);
    Add<UnitProxyInitializeSystem>(contexts);
    Add<UnitSpawnProxySystem>(contexts);
    Add<UnitProxyUnlockSystem>(contexts);
    // Listed after UnitSpawnProxySystem, so the first unit of a new age can still be locked when
    // the offers are made; OfferUnlocked lets index 0 pass for that reason.
    Add<UnitProxyUnlockFirstSystem>(contexts);
    Add<PushEnemyUnitsOutExecuteSystem>(contexts);
    Add<ZombieUnitFeature>(contexts);
}
