// Shop views: the tab, one long list of sections, and the popup for a player with too few coins.
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "backend/date_timers.h"
#include "config/coin_sprites.h"
#include "config/event_configs.h"
#include "config/shop_config.h"
#include "currency/currencies.h"
#include "currency/products.h"
#include "currency/shortage.h"
#include "home/screens.h"
#include "host/scene/template.h"
#include "host/world/puppet.h"
#include "rewards/reward_look.h"
#include "rewards/rewards.h"
#include "shop/tab/chest_tiles.h"
#include "shop/tab/tiles.h"
#include "ui/confetti.h"
#include "ui/scrolling.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

// Setup builds the whole list once: offer tiles come with the template, while gem, coin and chest
// tiles are made from config and entities. Afterwards watchers only switch tiles on and off as
// products are hidden or put on sale, and sections follow their tiles.
class ShopUiView final : public UiPrismView, public IShopView {
public:
    void ScrollToGems() override { ScrollTo(*gemPacks_); }
    void ScrollToCoins() override { ScrollTo(*coinPacks_); }

private:
    /// After a moment, so that the player sees the shop before its list moves.
    void ScrollTo(const host::Object& packs)
    {
        // The target is captured by reference and read a moment later, so it must be a lasting
        // part of the view, as both callers' children are.
        scrolling_ = host::DelayedCall(object(), 0.1f, [this, &packs] { FocusOnItem(*list_, packs, 2.5f); });
    }
    void Setup() override
    {
        GameContext& game = contexts().game;
        entity().isShopUi(true);
        Listen<IAnyClaimListener>([this](const GameEntity& claimed) {
            // The listener hears claims of other entities too, so the test keeps the confetti to
            // store products. A restored product is claimed in the same way and gets its burst as
            // well.
            if (claimed.hasIapId()) confetti_->Burst(); // lasting products have nothing that could fly to a counter
        });
        // This search must come before CreateGemTiles: the gem tiles carry a ProductTileView too,
        // and would otherwise be set up twice.
        for (ProductTileView* offer : object().findAll<ProductTileView>()) {
            GameEntity& product = ProductOf(game, offer->iapId());
            offer->Init(contexts(), product);
            ShowWhileOnSale(offer->object(), product);
            if (auto* bundle = offer->object().get<EventOfferTileView>())
                Watch<IHiddenRemovedListener, IRewardsListener>(product, [bundle, &product] {
                    // Being put on sale and getting the rewards are separate changes, so either
                    // one triggers this, and the test waits until the product is on sale and its
                    // event is known.
                    if (!product.isHidden() && product.eventRef()) bundle->Show(product, *product.eventRef().get());
                });
        }
        CreateGemTiles(game);
        CreateCoinPackViews(contexts(), "shop/coin_pack", *coinPacks_);
        // While an event's game mode runs, the title is the name of that event's currency;
        // otherwise the template's text stays.
        if (const GameEntity* event = TryGetGameModeEventEntity(game))
            coinsTitle_->SetText(game.eventConfigs()->GetInstanced(event->eventName()).EventCurrencyName.Text());
        // Checked once, as the tab is built.
        if (IsFeatureUnlocked(game, Features::Relics)) CreateChestTiles(game);
        // Comes after all tiles are made, so that a section that has just got its first tile
        // counts as filled.
        HideEmptySections();
    }
    void CreateGemTiles(GameContext& game)
    {
        constexpr size_t kTilesInRow = 3;
        host::Object *row = nullptr, *tile = nullptr;
        for (const GemPackData& pack : game.shopConfig()->GemPackData) {
            // The free pack has no IapId and is left to FreeGemPackUiView.
            if (!pack.IapId) continue;
            // A row is started for the first pack and whenever the last row is full: 7 packs give
            // rows of 3, 3 and 1. The row's template must have no children of its own, as they
            // would be counted.
            if (!row || row->children().size() == kTilesInRow)
                row = &host::Instantiate(*host::FindTemplate("shop/pack_row"), gemPacks_.get());
            tile = &host::Instantiate(*host::FindTemplate("shop/gem_pack"), row);
            tile->get<ProductTileView>()->Init(contexts(), ProductOf(game, *pack.IapId));
        }
        // The mark goes to the last tile made, so the order in the config decides which pack wears
        // it. Without packs for money there is no tile to mark.
        if (tile) tile->GetChild("BestValue").SetActive(true);
    }
    void CreateChestTiles(GameContext& game)
    {
        // The map sorts the tiles by chest type, whatever the order of the group, and keeps one
        // pack for each type: a later one replaces an earlier one.
        std::map<RelicChestType, GameEntity*> packs;
        for (GameEntity& pack : game.GetGroup(GameMatcher::RelicChestPack()))
            if (pack.relicChestData()->AvailableInShop) packs[pack.relicChestData()->Type] = &pack;
        for (const auto& [type, pack] : packs) {
            host::Object& tile = host::Instantiate(*host::FindTemplate("shop/chest_pack"), chests_.get());
            tile.get<ChestPackView>()->Init(contexts(), *pack);
            ShowWhileOnSale(tile, *pack);
        }
        for (GameEntity& chest : game.GetGroup(ecs::AllOf(GameMatcher::RelicChestData(), GameMatcher::EventRef()))) {
            host::Object& tile = host::Instantiate(*host::FindTemplate("shop/event_chest"), offers_.get());
            tile.get<EventChestView>()->Init(chest);
            // Places count from 0, so this is the second one, and the bundle has to be the first
            // tile among the offers.
            tile.SetSiblingIndex(1); // under the story's bundle
            ShowWhileOnSale(tile, chest);
        }
    }
    // The tile is switched before the sections are looked at, since it may have been the last
    // visible one of its section, or may be the first again.
    void ShowWhileOnSale(host::Object& tile, GameEntity& sold)
    {
        Watch<IHiddenListener, IHiddenRemovedListener>(sold, [this, &tile, &sold] {
            tile.SetActive(!sold.isHidden());
            HideEmptySections();
        });
    }
    void HideEmptySections()
    {
        // A section without a "Tiles" child keeps its state. One whose "Tiles" is empty is hidden
        // like one with inactive tiles only, as any_of is false for an empty list.
        for (const auto& section : list_->content().children())
            if (const host::Object* tiles = section->FindChild("Tiles"))
                section->SetActive(std::ranges::any_of(tiles->children(), &host::Object::isActive));
    }

    host::Child<host::ScrollView> list_{*this, "List"};
    host::Child<host::Object> offers_{*this, "Offers/Tiles"};
    host::Child<host::Object> chests_{*this, "Chests/Tiles"};
    host::Child<host::Object> gemPacks_{*this, "GemPacks"};
    host::Child<host::Text> coinsTitle_{*this, "Coins/Title"};
    host::Child<host::Object> coinPacks_{*this, "CoinPacks"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    Motion scrolling_;
};

/// The button while packs are left, then the time until there are new ones.
class FreeGemPackUiView final : public UiPrismView {
    void Setup() override
    {
        // Needs the entity that GemPackInitializeSystem makes for the config entry without an
        // IapId.
        GameEntity& pack = *contexts().game.GetEntityWithFeature(Features::FreeGemPack);
        amount_->SetText("+" + LookOf(*pack.reward().get()).amount);
        // The click only asks for the reward, and only while packs are left. The count drops
        // later, at the claim, in FreeGemPackClaimSystem.
        button_->AddClickListener([&pack] { pack.isTryGetReward(pack.count() > 0); });
        BurstOnClick(button_->object(), pack, button_->object());
        timer_->Init(pack);
        // With 2 of 5 left the label reads 2/5 and the button shows; at 0/5 the waiting part takes
        // its place. Testing for exactly 0 is enough, since setup clamps the count and a claim at
        // 0 is refused.
        Watch<ICountListener>(pack, [this, &pack] {
            left_->SetText(host::Format("{0}/{1}", pack.count(), pack.maxCount()));
            button_->object().SetActive(pack.count() > 0);
            wait_->SetActive(pack.count() == 0);
        });
    }

    host::Child<PrismButton> button_{*this, "FreeGems/RewardedAdUiButton"};
    host::Child<host::Text> amount_{*this, "FreeGems/Amount"};
    host::Child<host::Text> left_{*this, "FreeGems/Left"};
    host::Child<host::Object> wait_{*this, "FreeGems/Wait"};
    host::Child<RemainingSecondsView> timer_{*this, "FreeGems/Timer"};
};

class CoinShopPopupUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        // Without a difference on the entity the gap counts as 0.
        const double missing = entity().coinDifferenceOr(0);
        missing_->SetText(FormatCost(game, missing, CurrencyType::Coins, false));
        // Runs before the coin packs are created, so it doesn't reach the images in their tiles.
        for (host::Image* image : object().findAll<host::Image>())
            if (image->object().name() == "Coin") image->sprite = GetCurrentCoinSpriteConfig(game).Coin;
        CreateCoinPackViews(contexts(), "shop/coin_pack_large", *packs_);
        hint_->SetKey(IsGapFilled(missing) ? "Shop/NotEnoughCoinsText" : "Shop/FarFromEnoughCoinsText");
        // The first snap comes after 0.4 seconds, each further one 3 seconds after the last: 2.6
        // of rest and 0.4 of the next round.
        host::Sequence(object()).Wait(0.4f).Call([this] { snaps_->Play("attack"); }).Wait(2.6f).Repeat(host::kEndless);
    }
    // One pack has to fill the gap alone, amounts aren't added up: with 500 missing, packs of 200
    // and 400 coins give false. The comparison uses the coins that GetInstantCoins makes of the
    // reward, not the raw amount. With no pack on sale the answer is false, even for a gap of 0.
    bool IsGapFilled(double missing) const
    {
        for (const GameEntity& pack : CoinPacksOnSale(contexts().game))
            if (GetInstantCoins(contexts().game, pack.reward()->rewardAmount()) >= missing) return true;
        return false;
    }

    host::Child<host::Text> missing_{*this, "Missing"};
    host::Child<host::Text> hint_{*this, "Hint"};
    host::Child<host::Object> packs_{*this, "Packs"};
    host::Child<host::Puppet> snaps_{*this, "Snaps"};
};

HOST_BEHAVIOUR(ShopUiView);
HOST_BEHAVIOUR(FreeGemPackUiView);
HOST_BEHAVIOUR(CoinShopPopupUiView);

} // namespace
