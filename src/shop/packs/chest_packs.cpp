// Chest packs: relic chests for gems, which open as they are bought, and a look at the chest of the running story.
#include "app/game_mode.h"
#include "config/shop_config.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "relics/chests/relic_chests.h"
#include "relics/relics/relic_draws.h"
#include "shop/packs/packs.h"

#include <deque>

namespace {

// Names the gem sink for a chest type. A type without a case throws, and since the packs are
// created at setup, a new chest that is available in the shop needs its case here first.
const char* SinkOf(RelicChestType type)
{
    using namespace CurrencySinks::GemSinks;
    switch (type) {
    case RelicChestType::BattleChest:
        return RelicPackS;
    case RelicChestType::WarChest:
        return RelicPacksM;
    case RelicChestType::CandyChest:
        return RelicPacksCandy;
    case RelicChestType::ChessChest:
        return RelicPacksChess;
    case RelicChestType::SpaceChest:
        return RelicPacksSpace;
    case RelicChestType::UnderwaterChest:
        return RelicPacksUnderwater;
    }
    throw host::ArgumentOutOfRangeError("type");
}

struct RelicChestPackInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const RelicChestConfig& chest : game.shopConfig()->RelicPackData) {
            if (!chest.AvailableInShop) continue;
            GameEntity& pack = game.CreateEntity();
            pack.isRelicChestPack(true);
            // The pack points into the shop config instead of holding a copy, so the config has to
            // stay in place as long as the pack does.
            pack.AddRelicChestData(&chest);
            pack.AddCurrencyType(CurrencyType::Gems);
            pack.AddPrice(chest.GemCost);
            pack.AddCurrencySink(SinkOf(chest.Type));
            pack.isMultiPurchasable(true);
        }
    }
};

/// A pack isn't sold when it has more copies than the player's relics can take.
struct RelicChestPackMaxedSystem final : GameReaction {
    // A relic's count changes how many copies still fit; a new pack triggers this too, so that it
    // gets its first check.
    explicit RelicChestPackMaxedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Count()), Gained(GameMatcher::RelicChestPack()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic() || entity.isRelicChestPack(); }
    void Execute(GameEntities) override
    {
        const int32_t remaining = RemainingRelicsToSummon(game);
        for (GameEntity& pack : packs_) {
            // A chest of 10 relics is maxed when 9 copies still fit, but stays on sale when
            // exactly 10 do.
            pack.isMaxed(remaining < pack.relicChestData()->RelicCount);
            // The price check keeps a later run from removing the price a second time. The
            // affordable flag is cleared along with the price it was based on.
            if (pack.isMaxed() && pack.hasPrice()) {
                pack.RemovePrice();
                pack.isAffordable(false);
            }
        }
    }
    ecs::Group<GameEntity>& packs_ = game.GetGroup(GameMatcher::RelicChestPack());
};

// Keeps one entity that shows the chest of the running story. It has chest data and an event, but
// no price, and it isn't a pack.
struct EventRelicChestPreviewSystem final : GameReaction {
    explicit EventRelicChestPreviewSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::ActiveEvent()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity* story = TryGetStoryEventEntity(game);
        // Other events, such as a race, trigger this as well; while the story is the same, its
        // preview is kept.
        if (preview_ && story && preview_->eventRef() == *story) return;
        if (preview_) {
            preview_->isHidden(true);
            preview_->isDestroyed(true);
        }
        // Emptied before the checks below, so that leaving early doesn't keep a reference to the
        // destroyed preview.
        preview_ = {};
        const RelicChestConfig* chest =
            story ? FindRelicChestConfig(game, GetRelicChestTypeForEvent(story->eventName())) : nullptr;
        // No preview when no story runs, when the story has no chest config, or when the chest's
        // ultimate relics are maxed.
        if (!chest || AreUltimateRelicsMaxed(game, *chest)) return;
        preview_ = game.CreateEntity();
        preview_->AddRelicChestData(chest);
        preview_->AddEventRef(story);
    }
    GameEntityRef preview_;
};

// Marks the two standard gem chests as unavailable by giving their packs altered copies of the
// data. The shared shop config stays unchanged, and the pack entities remain.
struct NoRelicGemChestsInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // The group has members only after RelicChestPackInitializeSystem has run, so this system
        // has to be initialized later.
        for (GameEntity& pack : packs_) {
            const RelicChestConfig& chest = *pack.relicChestData();
            if (chest.Type != RelicChestType::BattleChest && chest.Type != RelicChestType::WarChest) continue;
            hidden_.push_back(chest);
            hidden_.back().AvailableInShop = false;
            pack.ReplaceRelicChestData(&hidden_.back());
        }
    }
    ecs::Group<GameEntity>& packs_ =
        game.GetGroup(ecs::AllOf(GameMatcher::RelicChestPack(), GameMatcher::RelicChestData()));
    // Owns the copies that the packs point to. A deque leaves existing elements in place on
    // push_back, while a vector could move them and break the pointers handed out earlier.
    std::deque<RelicChestConfig> hidden_;
};

} // namespace

RelicPackFeature::RelicPackFeature(Contexts& contexts)
{
    Add<RelicChestPackInitializeSystem>(contexts);
    Add<RelicChestPackMaxedSystem>(contexts);
    Add<EventRelicChestPreviewSystem>(contexts);
}

// Leaves it to the caller's experiment feature whether the chests are taken out; RelicPackFeature
// itself doesn't do so.
void AddGemChestRemovalSystem(ecs::Feature& experiment, Contexts& contexts)
{
    experiment.Add<NoRelicGemChestsInitSystem>(contexts);
}
