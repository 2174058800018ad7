/*
 * Keeps the player's cards as entities and connects them to the savegame, the card screen, the
 * packages and the tutorial. Setup systems create the two card features and then rebuild the saved
 * cards, each with child entities that hold its stats. Claiming a package calls SummonCards, which
 * comes back to GetOrCreateCard for each card it gives. Reactions to the changed components then
 * renumber the cards, refresh factors, package limits and badges, and end the tutorial.
 */
#include "collections/cards/cards.h"

#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "collections/cards/card_draws.h"
#include "currency/sources.h"
#include "gacha/gacha.h"
#include "gacha/packages.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "home/navigation.h"
#include "savegame/records/savegame.h"
#include "skills/collection/skill_draws.h"
#include "stats/total_boosts.h"
#include "ui/destroy.h"
#include "unlocks/unlocks.h"

namespace {

constexpr CollectionPage kCardPage{GachaType::Cards, Features::Cards, Screens::Cards};

// The card must already have its rarity, level and children, since the factor of each stat depends
// on them.
void UpdateCardFactors(const GameContext& game, const GameEntity& card)
{
    const CardUpgradeConfig& upgrades = game.cardCollectionConfig()->CardUpgradeConfig;
    for (const GameEntityRef& stat : card.childRefs())
        stat->ReplaceMultiplier(upgrades.GetFactor(stat->statId().StatType, card.rarity(), card.level()));
}

void CreateStats(GameContext& game, GameEntity& card, const CardData& data)
{
    std::vector<GameEntityRef> stats;
    // Each stat gets an entity of its own, so that one card can carry several multipliers.
    for (const StatType type : data.stats()) {
        GameEntity& stat = game.CreateEntity();
        stat.AddStatId({type});
        stats.emplace_back(stat);
    }
    card.AddRarity(data.Rarity);
    card.AddChildRefs(std::move(stats));
    // Comes last because it reads the rarity and children added just above. The level has to be
    // there before CreateStats is called.
    UpdateCardFactors(game, card);
}

void ApplyStats(const GameContext& game, const GameEntity& card)
{
    // Outside the normal mode the stats keep their multipliers and are only switched off, so
    // returning to it needs no recalculation.
    for (const GameEntityRef& stat : card.childRefs()) stat->isApply(IsGameMode(game, GameMode::Normal));
}

// Serves both new and loaded cards. The entity shares its record with the savegame instead of
// holding a copy, so the caller must have put the record there or taken it from there.
GameEntity& CreateCard(GameContext& game, const std::shared_ptr<CardSavegame>& record)
{
    const CardCollectionConfig& config = *game.cardCollectionConfig();
    GameEntity& card = game.CreateEntity();
    card.isCard(true);
    card.AddCardType(record->CardType);
    AddGachaComponents(card, record, config.GetCardVisualData(record->CardType), config.CardUpgradeConfig,
                       GachaType::Cards);
    // Follows AddGachaComponents, which supplies the level that the factors need.
    CreateStats(game, card, config.GetCardData(record->CardType));
    ApplyStats(game, card);
    return card;
}

void CreateCardView(UiEntity& screen, GameEntity& card)
{
    // The CardUi mark is what the cleanup system of the screen looks for. A call that adds no
    // entry marks nothing.
    if (UiEntity* entry = AddMissingEntry(screen, "CardsParent", "CardEntryUiView", card)) entry->isCardUi(true);
}

/// The rarest first.
std::vector<GameEntity*> SortedCards(GameContext& game)
{
    std::vector<GameEntity*> cards = game.GetGroup(GameMatcher::Card()).entities();
    // The type breaks ties between equal rarities, so the order doesn't depend on the order in the
    // group.
    std::ranges::sort(cards, std::greater(),
                      [](const GameEntity* card) { return std::pair(card->rarity(), card->cardType()); });
    return cards;
}

} // namespace

GameEntity* GetCardEntity(GameContext& game, CardType type)
{
    // There is at most one entity for a type, because GetOrCreateCard looks here before it creates
    // one.
    for (GameEntity& card : game.GetGroup(GameMatcher::Card()))
        if (card.cardType() == type) return &card;
    return nullptr;
}

GameEntity& GetOrCreateCard(GameContext& game, CardType type)
{
    // An owned card only gains a copy; its record and view exist already.
    if (GameEntity* owned = GetCardEntity(game, type)) {
        AddCopy(*owned);
        return *owned;
    }
    auto record = std::make_shared<CardSavegame>();
    record->CardType = type;
    // The record goes into the savegame, from which CardSavegameReadSystem rebuilds the card at
    // the next start.
    game.gameSavegame()->CardCollectionSavegame.Cards.push_back(record);
    GameEntity& card = CreateCard(game, record);
    // Set only for a card gained during play; cards read from the savegame don't pass here.
    card.isFirstUnlocked(true);
    // An open screen has already built its entries, so the new card has to be added by hand. If
    // the screen is closed, CreateCardViews does it on opening.
    if (UiEntity* screen = FindOpenView(game.contexts().ui, Screens::Cards)) CreateCardView(*screen, card);
    return card;
}

GameEntity& GetCardOrPreview(GameContext& game, CardType type)
{
    // The preview of an unowned card gets rarity and stats for display, but no save record, and
    // ApplyStats isn't called for it.
    if (GameEntity* owned = GetCardEntity(game, type)) return *owned;
    const CardCollectionConfig& config = *game.cardCollectionConfig();
    GameEntity& card = CreatePreview(game, config.GetCardVisualData(type), config.CardUpgradeConfig, GachaType::Cards);
    CreateStats(game, card, config.GetCardData(type));
    return card;
}

namespace {

struct CardFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& cards =
            CreateFeature(game, Features::Cards, &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Cards);
        // The size of the whole collection, whether or not the player can draw every card yet.
        cards.AddMaxCount(int32_t(game.cardCollectionConfig()->Cards.size()));
    }
};

struct CardSummoningFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Draws read the level and count from this feature, so saved progress must be restored
        // before the first summon.
        const CardCollectionSavegame& saved = game.gameSavegame()->CardCollectionSavegame;
        CreateSummoningFeature(game, Features::CardSummoning, game.cardCollectionConfig()->SummonCardsSheetConfig,
                               saved.CardSummoningLevel, saved.CardSummoningProgressCount);
    }
};

struct CardApplyOnGameModeChangeSystem final : GameReaction {
    explicit CardApplyOnGameModeChangeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override
    {
        // A change of mode concerns the stats of all cards, so the group is walked and the
        // triggering entities are ignored.
        for (const GameEntity& card : game.GetGroup(GameMatcher::Card())) ApplyStats(game, card);
    }
};

struct CardSavegameReadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const auto& record : game.gameSavegame()->CardCollectionSavegame.Cards) CreateCard(game, record);
    }
};

struct CardChildDestroySystem final : GameReaction {
    explicit CardChildDestroySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& card) const override { return card.isCard(); }
    void Execute(GameEntities cards) override
    {
        for (GameEntity* card : cards) {
            // The card leaves the card group before it is destroyed, so lookups by type no longer
            // find it. Its stat entities go with it.
            card->isCard(false);
            DestroyWithChildren(*card);
        }
    }
};

void CreateCardViews(UiEntity& screen)
{
    // Entries are created in sorted order, the rarest first.
    for (GameEntity* card : SortedCards(GameOf(screen))) CreateCardView(screen, *card);
}

struct CardFactorSystem final : GameReaction {
    explicit CardFactorSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    // Summoning features have a level too, so the filter is needed.
    bool Accepts(const GameEntity& card) const override { return card.isCard(); }
    void Execute(GameEntities cards) override
    {
        for (const GameEntity* card : cards) UpdateCardFactors(game, *card);
    }
};

struct CardSummonRewardSystem final : GameReaction {
    explicit CardSummonRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& package) const override
    {
        // Other rewards are claimed as well, such as the gems of CreateGemCompensation; only card
        // packages with an amount pass.
        return package.hasRewardAmount() && IsGachaType(package, GachaType::Cards);
    }
    void Execute(GameEntities packages) override
    {
        for (GameEntity* package : packages) {
            const auto amount = int32_t(package->rewardAmount());
            // The cards are already given when the reveal starts, so the reveal only presents
            // results.
            Reveal(*package, SummonCards(game, amount), GachaType::Cards);
            package->isSkipAnimation(false);
            contexts.service.trackingService()->TrackCardsGained(amount);
        }
    }
};

struct CardSortingSystem final : GameReaction {
    explicit CardSortingSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Card())) {}
    void Execute(GameEntities) override
    {
        // Every card is renumbered, as a new one can land anywhere. A new rarest card takes index
        // 0 and moves the others up by one.
        for (int32_t index = 0; GameEntity * card : SortedCards(game)) card->ReplaceIndex(index++);
    }
};

/// Copies also come as rewards, so this system reacts to the items and not to the purchases.
struct SummonPackageUpdateSystem final : GameReaction {
    explicit SummonPackageUpdateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Count())) {}
    bool Accepts(const GameEntity& item) const override { return item.isCard() || item.hasActiveSkillProxy(); }
    void Execute(GameEntities) override
    {
        // Both kinds are refreshed whichever item gained a copy. Only the remaining numbers
        // matter, so the changed items aren't looked at.
        UpdatePackagesMaxed(game, GachaType::Cards, RemainingCardsToSummon(game));
        UpdatePackagesMaxed(game, GachaType::Skills, RemainingSkillsToSummon(game, true));
    }
};

/// Active from the day on which cards open until the first one is drawn.
struct CardSummoningTutorialSystem final : GameReaction, ecs::InitializeSystem {
    explicit CardSummoningTutorialSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Locked()), AddedOrRemoved(GameMatcher::Card()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isCard() || IsFeature(entity, Features::Cards);
    }
    void Execute(GameEntities) override { Initialize(); }
    void Initialize() override
    {
        const bool teaches = IsFeatureUnlocked(game, Features::Cards) && game.GetGroup(GameMatcher::Card()).isEmpty();
        // Changing this flag also triggers CardSummonPackagesCreateSystem, which adapts the
        // packages to the tutorial.
        game.GetEntityWithFeature(Features::Cards)->isTutorial(teaches);
        game.GetEntityWithFeature(Features::CardSummoning)->isTutorial(teaches);
    }
};

/// The tutorial sells only the package of ten.
struct CardSummonPackagesCreateSystem final : GameReaction, ecs::InitializeSystem {
    explicit CardSummonPackagesCreateSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Tutorial()))
    {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Cards); }
    void Execute(GameEntities) override { Initialize(); }
    // Runs at the start and after each change of the tutorial. Packages are looked up before they
    // are created, so a repeated run only updates their flags.
    void Initialize() override
    {
        // UnlockText adds one, so players read this as timeline 4.
        constexpr int32_t kLargePackageTimeline = 3;
        const bool teaches = game.GetEntityWithFeature(Features::Cards)->isTutorial();
        // Larger packages are cheaper for each card: 100 gems for a single one, 95 in the package
        // of ten and 92 in that of fifty.
        Package(1, 100).isDisabled(teaches);
        Package(10, 950).isTutorial(teaches);
        GameEntity& large = Package(50, 4600);
        large.isDisabled(teaches);
        // The test keeps a repeated run from adding the component twice. The lock is worked out
        // after the rule is added, because it depends on it.
        if (!large.hasTimeLineUnlock()) {
            large.AddTimeLineUnlock(kLargePackageTimeline);
            large.isLocked(!Unlocks::ShouldBeUnlocked(large));
        }
        // SummonPackageUpdateSystem waits for a changed count, so packages created here need their
        // limit set at once.
        UpdatePackagesMaxed(game, GachaType::Cards, RemainingCardsToSummon(game));
    }
    GameEntity& Package(int32_t cards, double gems)
    {
        return GetOrCreatePackage(game,
                                  {GachaType::Cards, cards, gems, CurrencyType::Gems, CurrencySinks::GemSinks::Cards});
    }
};

struct CardsCollectedCountSystem final : GameReaction {
    explicit CardsCollectedCountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Card())) {}
    void Execute(GameEntities) override { SetCardCountUi(ui); }
};

struct CardsAffordableAndDiscoverSystem final : GameReaction {
    explicit CardsAffordableAndDiscoverSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()), AddedOrRemoved(GameMatcher::UpgradePossible()))
    {}
    bool Accepts(const GameEntity& entity) const override { return IsGachaType(entity, GachaType::Cards); }
    void Execute(GameEntities) override
    {
        // The badge lights up for either reason: a package with news or at least one card that can
        // be upgraded. It is recomputed in full, so removing one reason doesn't hide the other.
        game.GetEntityWithFeature(Features::Cards)
            ->isAffordable(HasPackageWithNews(game, GachaType::Cards) ||
                           !game.GetGroup(ecs::AllOf(GameMatcher::Card(), GameMatcher::UpgradePossible())).isEmpty());
    }
};

class CardTotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override
    {
        ShowSection("FeatureBoosts", GetTotalMultipliersString(contexts().game, Sources(GameMatcher::Card()), false));
    }
};
HOST_BEHAVIOUR(CardTotalMultiplierInfoUiView);

} // namespace

// The order matters. The features come first because later systems look them up without a test.
// Saved cards are read before the tutorial checks for an empty collection, or returning players
// would be taught again. The tutorial system precedes the packages, which read its flag when they
// are set up.
CardsFeature::CardsFeature(Contexts& contexts)
{
    Add<CardFeatureInitializeSystem>(contexts);
    Add<CardSummoningFeatureInitializeSystem>(contexts);
    Add<CardApplyOnGameModeChangeSystem>(contexts);
    Add<CardSavegameReadSystem>(contexts);
    Add<CardChildDestroySystem>(contexts);
    AddNamed<ScreenOpenSystem>("CardUiCreateSystem", contexts, Screens::Cards, CreateCardViews);
    Add<CardFactorSystem>(contexts);
    AddNamed<ScreenCleanupSystem>("CardUiCleanupSystem", contexts, UiMatcher::CardUi(), ScreenIds{Screens::Cards});
    Add<CardSummonRewardSystem>(contexts);
    Add<CardSortingSystem>(contexts);
    Add<SummonPackageUpdateSystem>(contexts);
    AddNamed<SummoningMaxedSystem>("CardSummoningFeatureMaxedSystem", contexts, GameMatcher::Card(), Features::Cards,
                                   Features::CardSummoning);
    Add<CardSummoningTutorialSystem>(contexts);
    Add<CardSummonPackagesCreateSystem>(contexts);
    AddNamed<ScreenOpenSystem>("CardSummonPackageUiCreateSystem", contexts, Screens::Cards,
                               [](UiEntity& screen) { CreatePackageViews(screen, GachaType::Cards); });
    Add<CardsCollectedCountSystem>(contexts);
    AddNamed<ScreenVisibleSystem>("CardFeatureVisibleSystem", contexts, Screens::Cards, Features::Cards);
    AddNamed<PackagesDiscoveredRemoveSystem>("CardPackagesDiscoveredRemoveSystem", contexts, kCardPage);
    AddNamed<PackageDiscoveredOnPanelCloseSystem>("CardSummonPackageDiscoveredRemoveOnPanelCloseSystem", contexts,
                                                  kCardPage);
    AddNamed<PackageDiscoveredOnAffordableRemoveSystem>("CardSummonPackageDiscoveredRemoveOnAffordableRemoveSystem",
                                                        contexts, kCardPage);
    Add<CardsAffordableAndDiscoverSystem>(contexts);
}
