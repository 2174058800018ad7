/*
 * Turns relic chests into entities and keeps the savegame, the offers and the home screen's bubble
 * in step with them. A chest that the player owns is an entity flagged `RelicChest`, with a
 * pointer to its configuration. Claimed rewards create such entities; a claim on the chest itself,
 * or on a shop pack, draws its relics through `SummonRelics`. When a story event starts, event
 * chests in rewards take its type and the offers get their rewards anew. `CheckChestRewards` then
 * takes the chest out wherever its own relics are complete.
 */
#include "relics/chests/relic_chests.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "calendar/events.h"
#include "config/iap_ids.h"
#include "config/shop_config.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "gacha/reveal.h"
#include "home/navigation.h"
#include "host/language/format.h"
#include "host/log.h"
#include "relics/relics/relic_draws.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"
#include "ui/prefabs.h"
#include "ui/unique_views.h"

namespace {

// Names both the prefab and the unique view, so the check for an existing bubble and its removal
// find what was created under it.
constexpr char kChestBubble[] = "RelicChestBubble";

bool OwnsChests(GameContext& game) { return !game.GetGroup(GameMatcher::RelicChest()).isEmpty(); }

// The amount is part of the test because the claim reads it unchecked. `relicChestType()` is read
// unchecked too, so a reward of this kind must carry a type.
bool IsChestReward(const GameEntity& entity)
{
    return entity.hasRewardType(RewardType::RelicChest) && entity.hasRewardAmount();
}

// A type without a configuration counts as having nothing left: its offers aren't renewed, and
// `CheckChestRewards` removes rewards of that type. The null test must come first, as the second
// half dereferences the pointer.
bool HasNothingLeftOfItsOwn(GameContext& game, RelicChestType type)
{
    const RelicChestConfig* chest = FindRelicChestConfig(game, type);
    return !chest || AreUltimateRelicsMaxed(game, *chest);
}

// Can be called at any time: it does nothing without a chest, in the race, in a battle, without a
// parent to hold the bubble, or when the bubble is already there. A second chest therefore doesn't
// add a second bubble.
void TryCreateRelicChestBubble(Contexts& contexts)
{
    GameContext& game = contexts.game;
    if (!OwnsChests(game) || IsGameMode(game, GameMode::EventRace) || game.isActiveBattle()) return;
    host::Object* corner = GetTopLeftParent(contexts.ui);
    if (!corner || GetUniqueView(contexts.ui, kChestBubble)) return;
    UiEntity& bubble = contexts.ui.CreateEntity();
    bubble.isUniqueView(true);
    AddPrefab(bubble, kChestBubble, corner);
}

// The badge is off while the shop is open, even if chests are waiting. The state is computed from
// scratch, so both the screen and the chest reactions can call it in any order.
void UpdateRelicChestNotification(Contexts& contexts)
{
    contexts.game.GetEntityWithFeature(Features::RelicChests)
        ->isNotification(OwnsChests(contexts.game) && !IsMainScreenTypeOpen(contexts.ui, MainScreenType::Shop));
}

struct RelicChestsInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Must come before the update, which looks this entity up and dereferences it unchecked.
        game.CreateEntity().AddFeature(Features::RelicChests);
        UpdateRelicChestNotification(contexts);
    }
};

/// A chest that is bought in the shop opens at once.
struct RelicChestClaimSystem final : GameReaction {
    explicit RelicChestClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRelicChest() || entity.isRelicChestPack(); }
    void Execute(GameEntities chests) override
    {
        // Shared by all chests claimed together, so they end in a single animation: two chests
        // with 5 draws each show up to 10 relics in one go.
        SummonResults results;
        for (GameEntity* chest : chests) {
            const RelicChestConfig& config = *chest->relicChestData();
            // The configuration gives the number of draws, and passing it on makes them use the
            // chest's odds and its ultimate relics instead of the summoning level.
            std::ranges::move(SummonRelics(game, config.RelicCount, &config), std::back_inserter(results));
            // A shop pack isn't used up by opening it; only a chest that the player owns goes
            // away.
            if (!chest->isRelicChest()) continue;
            chest->isRelicChest(false); // so that the savegame and the views forget it in this frame
            chest->isDestroyed(true);
        }
        PlaySummonAnimation(ui, results, GachaType::Relics);
    }
};

/// A reward gets `Claim` from its owner later in the frame, so the flag may be gone when this runs.
struct RelicChestRewardSystem final : GameReaction {
    explicit RelicChestRewardSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return IsChestReward(entity); }
    void Execute(GameEntities rewards) override
    {
        // One entity for each chest, since each is opened by itself: an amount of 3 makes three. A
        // type without a configuration is logged in `CreateRelicChest` and adds nothing.
        for (const GameEntity* reward : rewards)
            for (int32_t i = 0; i < reward->rewardAmount(); ++i) CreateRelicChest(game, reward->relicChestType());
        app.isSavegameWrite(true); // the purchase that brought them was saved without them
    }
};

struct RelicChestUpateSavegameSystem final : GameReaction {
    explicit RelicChestUpateSavegameSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::RelicChest()))
    {}
    void Execute(GameEntities) override
    {
        // The list is rebuilt from the group instead of patched, so gains and losses need no
        // separate handling. It holds one entry for each chest: two of the same type are saved as
        // that type twice.
        std::vector<RelicChestType>& saved = GetRelicsSavegame(game).RelicChests;
        saved.clear();
        for (const GameEntity& chest : game.GetGroup(GameMatcher::RelicChest()))
            saved.push_back(chest.relicChestData()->Type);
    }
};

// ---- Story events

struct StoryEventStartReaction : GameReaction {
    // Both derived systems take the event from `events.front()`, which the filter below guarantees
    // to be a story event. If several start together, the first decides.
    explicit StoryEventStartReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveEvent())) {}
    bool Accepts(const GameEntity& event) const override { return IsStoryEventActive(event); }
};

// Moves event chests that still lie in rewards from an earlier story to the one that starts.
// `CheckChestRewards` looks only for the running event's type, so a reward with an old type would
// escape it. Chests that belong to no event keep their type.
struct RelicChestUpdateTypeSystem final : StoryEventStartReaction {
    using StoryEventStartReaction::StoryEventStartReaction;
    void Execute(GameEntities events) override
    {
        const RelicChestType type = GetRelicChestTypeForEvent(events.front()->eventName());
        for (GameEntity& reward : game.GetGroup(GameMatcher::RelicChestType()))
            if (IsEventRelicChestType(reward.relicChestType())) reward.ReplaceRelicChestType(type);
    }
};

/// An earlier event may have removed the chest from the offers.
struct AddEventRelicChestRewardOnEventSystem final : StoryEventStartReaction {
    using StoryEventStartReaction::StoryEventStartReaction;
    void Execute(GameEntities events) override
    {
        // With the chest's own relics complete, the offers stay as they are; a chest put back here
        // would only have to be taken out again.
        if (HasNothingLeftOfItsOwn(game, GetRelicChestTypeForEvent(events.front()->eventName()))) return;
        for (const EventOfferData& data : game.shopConfig()->EventOfferData) {
            // The race's offer has no story's chest, and an experiment may have filled it with shards.
            if (data.IapId == IapIds::RaceEventOffer1) continue;
            // An offer in the configuration may have no entity at the moment; it is skipped.
            if (GameEntity* offer = game.GetEntityWithIapId(data.IapId)) Renew(*offer, data.RewardConfig);
        }
    }
    // Replaces the whole reward list instead of adding the missing chest, so the result is the
    // same whether or not the chest was still there.
    void Renew(GameEntity& offer, const RewardsConfig& rewards)
    {
        if (offer.hasRewards()) {
            // The old reward entities are marked for destruction while the list still refers to
            // them; once it is removed, they can't be reached from the offer. A reference may be
            // empty.
            for (const GameEntityRef& former : offer.rewards())
                if (former) former->isDestroyed(true);
            offer.RemoveRewards();
        }
        rewards.AddRewardsToEntity(game, offer);
        // The rewards are new entities, so currency among them needs its source set at each
        // renewal.
        for (const GameEntityRef& reward : offer.rewards())
            if (reward->rewardType() == RewardType::Currency)
                reward->ReplaceCurrencySource(CurrencySources::SharedSources::OfferPurchase);
    }
};

// The three triggers are the moments when a chest can become pointless: a relic is maxed, a story
// starts with its relics already complete, or an entity receives rewards, as renewed offers do.
struct RemoveEventRelicChestRewardOnMaxedSystem final : GameReaction {
    explicit RemoveEventRelicChestRewardOnMaxedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Maxed()), Gained(GameMatcher::ActiveEvent()),
                       Gained(GameMatcher::Rewards()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Tests what the entity is, not which trigger fired. `CheckChestRewards` goes through the
        // whole state anyway, so the entity itself isn't used further.
        return entity.isRelic() || entity.isActiveEvent() || entity.hasRewards();
    }
    void Execute(GameEntities) override { CheckChestRewards(game); }
};

// ---- What shows of them

/// The shop sells chests only to players who own a card.
struct RelicChestPackHiddenUpdateSystem final : GameReaction {
    // Listens for cards as well as packs, so that the player's first card brings out packs that
    // already exist.
    explicit RelicChestPackHiddenUpdateSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::RelicChestPack()), Gained(GameMatcher::Card()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& pack : game.GetGroup(GameMatcher::RelicChestPack()))
            pack.isHidden(game.gameSavegame()->CardCollectionSavegame.Cards.empty());
    }
};

struct CreateRelicChestBubbleOnChestSystem final : GameReaction {
    explicit CreateRelicChestBubbleOnChestSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::RelicChest()))
    {}
    void Execute(GameEntities) override { TryCreateRelicChestBubble(contexts); }
};

// Creates the bubble on arriving at the home screen and removes it on any other. This is also how
// it returns after a battle or a race, unless a new chest brings it back first.
struct CreateRelicChestBubbleOnHomeSystem final : UiReaction {
    explicit CreateRelicChestBubbleOnHomeSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::MainScreenType())) {}
    void Execute(UiEntities) override
    {
        if (IsMainScreenTypeOpen(ui, MainScreenType::Home))
            TryCreateRelicChestBubble(contexts);
        else
            TryDestroyUniqueView(ui, kChestBubble);
    }
};

struct DestroyRelicChestBubbleOnBattleSystem final : GameReaction {
    explicit DestroyRelicChestBubbleOnBattleSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ActiveBattle()))
    {}
    void Execute(GameEntities) override { TryDestroyUniqueView(ui, kChestBubble); }
};

// `TryCreateRelicChestBubble` refuses to make a bubble in the race, but one from before must be
// removed here.
struct DestroyRelicChestBubbleOnGameModeSystem final : GameReaction {
    explicit DestroyRelicChestBubbleOnGameModeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode()))
    {}
    bool Accepts(const GameEntity& mode) const override { return IsGameMode(mode, GameMode::EventRace); }
    void Execute(GameEntities) override { TryDestroyUniqueView(ui, kChestBubble); }
};

} // namespace

void CheckChestRewards(GameContext& game)
{
    const GameEntity* event = TryGetStoryEventEntity(game);
    if (!event) return;
    const RelicChestType type = GetRelicChestTypeForEvent(event->eventName());
    // While at least one of the chest's own relics can still take a copy, rewards are left alone.
    if (!HasNothingLeftOfItsOwn(game, type)) return;
    for (GameEntity& owner : game.GetGroup(GameMatcher::Rewards())) {
        if (owner.isFortuneWheel()) continue; // it has a field for each prize, and the chest's other relics are left
        // Drops only the references; the reward entities aren't marked as destroyed here. A list
        // of currency, event chest and shards keeps currency and shards, and a list with nothing
        // but the chest stays as an empty one.
        std::erase_if(owner.EditRewards(), [type](const GameEntityRef& reward) {
            return reward && IsChestReward(*reward.get()) && reward->relicChestType() == type;
        });
    }
}

// The pointer leads into the configuration's own vector, and chest entities keep it. It is valid
// only as long as that vector isn't changed or replaced.
const RelicChestConfig* FindRelicChestConfig(const GameContext& game, RelicChestType type)
{
    const std::vector<RelicChestConfig>& chests = game.shopConfig()->RelicPackData;
    const auto found = std::ranges::find(chests, type, &RelicChestConfig::Type);
    return found == chests.end() ? nullptr : &*found;
}

bool AreUltimateRelicsMaxed(GameContext& game, const RelicChestConfig& chest)
{
    // A relic that the player doesn't own yet has no entity and counts as incomplete. One with the
    // potential to be maxed counts as complete, in line with `GetRandomRelic`, which no longer
    // draws it. One maxed relic and one not owned give false.
    return std::ranges::all_of(chest.UltimateRelics, [&](const std::string& id) {
        const GameEntity* relic = GetRelicEntity(game, id);
        return relic && (relic->isMaxed() || relic->isPotentialToMax());
    });
}

GameEntity* CreateRelicChest(GameContext& game, RelicChestType type)
{
    const RelicChestConfig* config = FindRelicChestConfig(game, type);
    if (!config) {
        host::log().Error(host::Format("Relic chest pack data not found for ID: {0}", host::EnumName(type)));
        return nullptr;
    }
    GameEntity& chest = game.CreateEntity();
    // The data goes on before the flag, so that whatever is in the `RelicChest` group has it. The
    // claim and the savegame read it without a check.
    chest.AddRelicChestData(config);
    chest.isRelicChest(true);
    return &chest;
}

RelicChestsFeature::RelicChestsFeature(Contexts& contexts)
{
    Add<RelicChestsInitSystem>(contexts);
    Add<RelicChestClaimSystem>(contexts);
    Add<RelicChestRewardSystem>(contexts);
    Add<RelicChestUpateSavegameSystem>(contexts);
    // Keep the order of these three: removal compares reward types with the running event's chest,
    // so it needs the types updated and the offers renewed first.
    Add<RelicChestUpdateTypeSystem>(contexts);
    Add<AddEventRelicChestRewardOnEventSystem>(contexts);
    Add<RemoveEventRelicChestRewardOnMaxedSystem>(contexts);
    Add<RelicChestPackHiddenUpdateSystem>(contexts);
    Add<CreateRelicChestBubbleOnChestSystem>(contexts);
    Add<CreateRelicChestBubbleOnHomeSystem>(contexts);
    Add<DestroyRelicChestBubbleOnBattleSystem>(contexts);
    Add<DestroyRelicChestBubbleOnGameModeSystem>(contexts);
    // The badge depends on the open screen and on the owned chests, which live in different
    // contexts, so the same function is added once for each.
    AddNamed<UiCall>("RelicChestNotificationUpdateUiSystem", contexts, UpdateRelicChestNotification,
                     AddedOrRemoved(UiMatcher::MainScreenType()));
    AddNamed<GameCall>("RelicChestNotificationUpdateGameSystem", contexts, UpdateRelicChestNotification,
                       AddedOrRemoved(GameMatcher::RelicChest()));
}
