/*
 * Drives the card collection inside a running game: drawing, upgrading, turning surplus copies
 * into gems, revealing rewards and showing the card pages. The tests set up state with text
 * commands through Do, act by buying, tapping or raising a flag such as isClaim or isUpgradeAll,
 * and let the game react through Step or Run before they check. Results are read back from stat
 * totals, owned currencies, the revealed items and the visible views. Where saving matters,
 * Restart or Kill comes between the action and the check, so entities are looked up again
 * afterwards.
 */
#include "collections/cards/cards.h"

#include "analytics/tracking_service.h"
#include "collections/cards/card_draws.h"
#include "collections/previews.h"
#include "config/companions_config.h"
#include "config/reward_conversion_config.h"
#include "gacha/gacha.h"
#include "host/sound/audio.h"
#include "host/widgets/image.h"
#include "rewards/reward_rules.h"
#include "rewards/rewards.h"
#include "support/collection_game.h"
#include "support/faults.h"

namespace {

class Cards : public CollectionGame {
protected:
    const CardCollectionConfig& config() { return *game().cardCollectionConfig(); }
    // Dereferences the lookup, so the card must already be owned, usually through an earlier
    // "card" command.
    GameEntity& Card(CardType type) { return *GetCardEntity(game(), type); }
    int32_t lastLevel() { return config().CardUpgradeConfig.GetMaxLevel(); }
    /// Level and spare copies of each card.
    std::map<CardType, std::pair<int, int>> collection()
    {
        // Keyed by type, so comparisons don't depend on the order of the group. A card that isn't
        // owned has no entry, which lets an empty map stand for an empty collection.
        std::map<CardType, std::pair<int, int>> cards;
        for (const GameEntity& owned : game().GetGroup(GameMatcher::Card()))
            cards[owned.cardType()] = {owned.level(), owned.count()};
        return cards;
    }
};

TEST_F(Cards, RollsMeetTheShownOdds)
{
    // With 100,000 rolls the standard deviation of a share is at most sqrt(0.25 / 100000), about
    // 0.0016, so the tolerance of 0.005 is more than three deviations wide. Fewer rolls would need
    // a wider tolerance.
    constexpr int kRolls = 100'000;
    const auto& items = game().companionsConfig()->CompanionItemSummoningSheetConfig;
    for (const std::vector<RarityPercentage>& odds : {config().SummonCardsSheetConfig.Rows.front().Percentages,
                                                      config().SummonCardsSheetConfig.Rows.back().Percentages,
                                                      items.front().Percentages, items.back().Percentages}) {
        std::map<Rarity, double> rolled;
        // Adding 1 / kRolls per roll makes each entry a share of 1, directly comparable with the
        // configured value. A rarity that never came up reads as 0.
        for (int i = 0; i < kRolls; ++i) rolled[RollRarity(odds)] += 1. / kRolls;
        for (const RarityPercentage& share : odds) EXPECT_NEAR(rolled[share.Rarity], share.Value, 0.005);
    }
}

TEST_F(Cards, RareOddsAreCheckedFirstAndTheRestIsCommon)
{
    // The shares add up from the rarest on: below 0.125 is Legendary, below 0.375 Epic, below
    // 0.875 Rare, and the rest is Common, which has no entry here. The scripted 0.125 lies exactly
    // on the first limit and must already be Epic, so the limits are exclusive.
    const RarityPercentage odds[]{{Rarity::Rare, 0.5}, {Rarity::Epic, 0.25}, {Rarity::Legendary, 0.125}};
    host::random().Script({0.1f, 0.125f, 0.5f, 0.9f});
    for (const Rarity expected : {Rarity::Legendary, Rarity::Epic, Rarity::Rare, Rarity::Common})
        EXPECT_EQ(RollRarity(odds), expected);
}

TEST_F(Cards, ArrowsHopTogetherWheneverTheyAppear)
{
    Do("timeline 12");
    Do("cards 1");
    Run(2);
    Tap("BottomUiView/CardTab");
    Run(1);
    for (const char* card : {"StubbornStick", "AngryGoose"}) {
        Do(std::string("card ") + card + " 1 9");
        // The pause lets the second arrow appear later than the first. Arrows that each began
        // their own animation would now be out of step.
        Run(0.05f);
    }
    // Measured relative to the card, so the places of the two cards on the page don't matter.
    const auto height = [&](const std::string& card) {
        const host::Object& arrow = Object(card + "/UpgradeArrow").find<host::Image>()->object();
        return arrow.worldRect().y - Object(card).worldRect().y;
    };
    // Several frames in a row are compared, because two arrows out of step could still cross at a
    // single moment.
    for (int frame = 0; frame < 12; ++frame) {
        Step();
        EXPECT_NEAR(height("StubbornStick"), height("AngryGoose"), 0.1f) << frame;
    }
}

TEST_F(Cards, FirstSummonIsConfiguredAndEndsTheTutorial)
{
    EXPECT_TRUE(Feature(Features::CardTab).isTutorial());
    const GameEntity &single = Package(GachaType::Cards, 1), &ten = Package(GachaType::Cards, 10);
    // The ten-pack costs 950, as the 50 gems left from 1000 show further down. So the tutorial
    // must point at it both when it is too expensive and when it is affordable, while the single
    // draw stays disabled.
    for (const char* gems : {"900", "1000"}) {
        Do(std::string("currency Gems ") + gems);
        Run(0.1f);
        EXPECT_TRUE(single.isDisabled() && !single.isTutorial() && ten.isTutorial()) << gems;
    }
    Buy(Package(GachaType::Cards, 10));

    // The insertion succeeds only for the first occurrence of a type, so a type repeated in
    // CardSeeds is expected to be revealed as not new the second time.
    std::set<CardType> seen;
    ASSERT_EQ(revealed().size(), config().CardSeeds.size());
    for (size_t i = 0; const CardType seed : config().CardSeeds) {
        EXPECT_EQ(revealed()[i]->GachaItem->cardType(), seed);
        EXPECT_EQ(revealed()[i++]->IsNew, seen.insert(seed).second);
    }
    EXPECT_EQ(Owned(CurrencyType::Gems), 50);
    EXPECT_EQ(Feature(Features::CardSummoning).level(), 2);
    EXPECT_FALSE(Package(GachaType::Cards, 1).isDisabled());
    // The tab drops its tutorial mark when the systems run again, so it is checked a frame after
    // the purchase.
    Step();
    EXPECT_FALSE(Feature(Features::CardTab).isTutorial());
}

TEST_F(Cards, EveryDrawGivesACardUntilTheCollectionIsComplete)
{
    // The number of draws that still have a use, counting copies needed for upgrades as well as
    // new cards. Leaving 9 of them is the case in which a pack of ten no longer fits but a single
    // draw does.
    const int32_t pool = RemainingCardsToSummon(game());
    EXPECT_EQ(SummonCards(game(), pool - 9).size(), size_t(pool - 9));
    Step();
    EXPECT_EQ(RemainingCardsToSummon(game()), 9);
    EXPECT_TRUE(Package(GachaType::Cards, 10).isMaxed());
    EXPECT_FALSE(Package(GachaType::Cards, 1).isMaxed());
    EXPECT_TRUE(Feature(Features::CardSummoning).isMaxed());
    // Ten are asked for and only nine are left, so the result is shorter than the request.
    EXPECT_EQ(SummonCards(game(), 10).size(), 9u);

    // Spending all copies proves that the pool was counted exactly: each card ends at the last
    // level, and no spare copy is left over.
    for (GameEntity& owned : game().GetGroup(GameMatcher::Card())) owned.isUpgradeAll(true);
    Step();
    for (const auto& [type, state] : collection()) EXPECT_EQ(state, std::pair(lastLevel(), 0));
    EXPECT_TRUE(Package(GachaType::Cards, 1).isMaxed());
}

TEST_F(Cards, TheLastUnownedCardComesWhateverIsRolled)
{
    std::optional<CardType> missing;
    // Every card but the first Legendary one is given at the last level and so can't be drawn any
    // more. Whatever rarity is rolled, the draw has to fall back to the missing card.
    for (const CardData& data : config().CardDataList) {
        if (data.Rarity == Rarity::Legendary && !missing)
            missing = data.Type;
        else
            Do(host::Format("card {0} {1} 0", host::EnumName(data.Type), lastLevel()));
    }
    const SummonResults results = SummonCards(game(), 1);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(results[0].GachaItem->cardType(), missing);
}

TEST_F(Cards, DrawsPreferTheWeakerStat)
{
    // Raises the owned damage cards to level 8, while the health cards below are merely created.
    // Damage is thus clearly the stronger stat when the draws begin.
    for (const CardData& data : config().CardDataList)
        if (data.EffectType == StatType::UnitDamageMultiplier && data.Rarity < Rarity::Ultimate)
            Do(host::Format("card {0} 8 0", host::EnumName(data.Type)));
    for (const CardData& data : config().CardDataList)
        if (data.EffectType == StatType::UnitHealthMultiplier) GetOrCreateCard(game(), data.Type);
    for (const SummonAnimationData& result : SummonCards(game(), 40)) {
        // The preference is checked on repeated cards only; a new card may have either stat.
        if (result.IsNew) continue;
        EXPECT_EQ(config().GetCardData(result.GachaItem->cardType()).EffectType, StatType::UnitHealthMultiplier);
    }
}

TEST_F(Cards, APreparedSummonGivesWhatItAnnounced)
{
    // Preparing decides the whole draw without handing anything out: neither the collection nor
    // the summon counter may change until the prepared data is passed to SummonPreparedCards.
    const PreparedCardsData prepared = PrepareSummonCards(game(), 60);
    EXPECT_TRUE(collection().empty());
    EXPECT_EQ(Feature(Features::CardSummoning).count(), 0);

    const SummonResults results = SummonPreparedCards(game(), prepared);
    ASSERT_EQ(results.size(), 60u);
    // Holds because the collection was empty before, so each owned type must have been announced
    // as new.
    EXPECT_EQ(collection().size(), prepared.NewCardTypes.size());
    // The announced increases include the upgrades that the drawn copies pay for, so these must be
    // made before the totals are compared.
    for (GameEntity& owned : game().GetGroup(GameMatcher::Card())) owned.isUpgradeAll(true);
    Run(0.1f);
    EXPECT_NEAR(Total({StatType::UnitDamageMultiplier}), prepared.DamageMultiplierIncrease, 1e-9);
    EXPECT_NEAR(Total({StatType::UnitHealthMultiplier}), prepared.HealthMultiplierIncrease, 1e-9);
}

TEST_F(Cards, StarterCardsDoubleDamageAndHealth)
{
    // The reward is put together by hand from its type and the claim flag; the next Step grants
    // the cards.
    GameEntity& reward = game().CreateEntity();
    reward.AddRewardType(RewardType::SeededCards);
    reward.isClaim(true);
    Step();
    for (GameEntity& owned : game().GetGroup(GameMatcher::Card())) owned.isUpgradeAll(true);
    Run(0.1f);
    // Without any bonus a total is 1, so 2 means doubled.
    EXPECT_GE(Total({StatType::UnitDamageMultiplier}), 2);
    EXPECT_GE(Total({StatType::UnitHealthMultiplier}), 2);
}

TEST_F(Cards, OnlyASingleUpgradeHasASound)
{
    // Steps first, because a flag raised on a card only takes effect, and makes its sound, when
    // the systems run.
    const auto sounds = [this] {
        Step();
        return host::Audio::current().TakeStarted();
    };
    Do("card AngryGoose 1 20");
    // Discards what the setup command may have started.
    sounds();
    Card(CardType::AngryGoose).isClaim(true);
    EXPECT_EQ(sounds(), std::deque<std::string>{"card-upgrade"});
    Card(CardType::AngryGoose).isUpgradeAll(true);
    EXPECT_EQ(sounds(), std::deque<std::string>{});
    // The single upgrade led to level 2, so a higher level proves that the silent upgrade really
    // took place.
    EXPECT_GT(Card(CardType::AngryGoose).level(), 2);
}

TEST_F(Cards, UpgradeKeepsACopyReceivedInTheSameFrame)
{
    Do("card AngryGoose 1 1");
    // The expected error has to be announced before the claim that causes it. One copy doesn't pay
    // for the first upgrade, so the level stays at 1.
    ExpectError("Not enough items to upgrade");
    Card(CardType::AngryGoose).isClaim(true);
    Step();
    EXPECT_EQ(Card(CardType::AngryGoose).level(), 1);

    // Gives exactly the copies the first upgrade costs, so whatever is left afterwards can only be
    // the copy from the reward.
    Do(host::Format("card AngryGoose 1 {0}", config().CardUpgradeConfig.GetCountForUpgrade(1)));
    const double before = Total({StatType::UnitDamageMultiplier});
    Card(CardType::AngryGoose).isClaim(true);
    Do("reward card-angrygoose 1");
    EXPECT_GT(Total({StatType::UnitDamageMultiplier}), before);
    Restart();
    // Level 2 with one copy: the upgrade took its price and nothing more, and the saved game
    // agrees.
    EXPECT_EQ(collection()[CardType::AngryGoose], std::pair(2, 1));
}

TEST_F(Cards, CountOnlyInTheNormalGame)
{
    Do("card AngryGoose 5 0");
    const double normal = Total({StatType::UnitDamageMultiplier});
    SwitchTo(GameMode::EventRace);
    Do("card StubbornStick 5 0");
    // A total of 1 is the neutral value, so neither the card from the normal game nor the one
    // received here counts in the event.
    EXPECT_EQ(Total({StatType::UnitDamageMultiplier}), 1);
    SwitchTo(GameMode::Normal);
    // The card received during the event wasn't lost; it adds to the old one as soon as the normal
    // game is back.
    EXPECT_GT(Total({StatType::UnitDamageMultiplier}), normal);
}

TEST_F(Cards, KillDuringASummonLeavesGemsOrCards)
{
    // The moments are spread from right after the purchase to long after it, so the kill meets
    // different stages of the summon and its reveal.
    for (const float seconds : {0.f, 0.5f, 3.f, 11.f}) {
        // 950 is exactly the price of ten cards. The Restart puts this amount into the save that a
        // later Kill falls back to.
        Do("currency Gems 950");
        Restart();
        const int32_t before = GetTotalSummonedCardCount(game(), false);
        Buy(Package(GachaType::Cards, 10));
        Run(seconds);
        Kill();
        // Only two outcomes are valid: the gems are still there and no card was added, or the gems
        // were spent and all ten cards exist.
        EXPECT_EQ(GetTotalSummonedCardCount(game(), false) - before, Owned(CurrencyType::Gems) == 950 ? 0 : 10);
    }
    // At least one purchase must have survived; otherwise a game that never saved would pass the
    // loop.
    EXPECT_GT(GetTotalSummonedCardCount(game(), false), 0);
}

TEST_F(Cards, RevealsQueueUpAndShowGemsWhenClosed)
{
    // A card at the last level has no use for copies, so those in the reward are converted to
    // gems.
    Do(host::Format("card AngryGoose {0} 0", lastLevel()));
    Do("currency Gems 0");
    std::vector<double> reports;
    contexts().service.trackingService()->TrackCurrencyReceived.Listen(
        [&](CurrencyType, double amount, std::string_view source) {
            // Gems from other sources are left out, so the list holds conversions only.
            if (source == CurrencySources::GemSources::RewardConversion) reports.push_back(amount);
        });
    Do("reward card-angrygoose 3");
    Do("reward card-luckysock 1");
    EXPECT_EQ(revealed().size(), 3u);
    const double gems = 3 * GetCardRarityConversionAmount(game(), Rarity::Rare);
    const GameEntity& counted = *game().GetEntityWithCurrency(CurrencyType::Gems);
    // The gems are owned at once, but the displayed amount stays at 0 until the reveal is closed.
    EXPECT_EQ(std::pair(counted.amountOwned(), counted.amountDisplayed()), std::pair(gems, 0.));
    WatchReveal();
    EXPECT_EQ(std::pair(counted.amountOwned(), counted.amountDisplayed()), std::pair(gems, gems));
    // One report covers all three copies, instead of one for each.
    EXPECT_EQ(reports, std::vector{gems});
    EXPECT_EQ(Card(CardType::AngryGoose).count(), 0);
    // The second reward has waited in the queue and is shown only now.
    EXPECT_EQ(revealed().at(0)->GachaItem->cardType(), CardType::LuckySock);
    WatchReveal();
    EXPECT_FALSE(IsOpen(kSummonAnimation));
}

TEST_F(Cards, CopiesWithoutARevealBringTheirGemsToo)
{
    Do(host::Format("card AngryGoose {0} 0", lastLevel()));
    Do("currency Gems 0");
    GameEntity& reward = *CreateReward(contexts(), {"card-angrygoose", 2});
    // Without an animation no reveal is closed, so the conversion must not depend on that moment.
    reward.isSkipAnimation(true);
    reward.isClaim(true);
    Step();
    EXPECT_EQ(Owned(CurrencyType::Gems), 2 * GetCardRarityConversionAmount(game(), Rarity::Rare));
}

TEST_F(Cards, GemCompensationIsPaidAtOnceAndOnlyOnce)
{
    Do("currency Gems 0");
    CreateGemCompensation(game(), 40);
    Step();
    EXPECT_EQ(Owned(CurrencyType::Gems), 40);
    // Two more seconds give a second payment the chance to show up.
    Run(2);
    EXPECT_EQ(Owned(CurrencyType::Gems), 40);
}

TEST_F(Cards, BoxOfCardsBecomesGemsWhenAllAreMaxed)
{
    Do(host::Format("cards {0}", lastLevel()));
    Do("currency Gems 0");
    CardsRewardConfig box;
    box.Amount = 10;
    box.CreateRewardEntity(game()).isClaim(true);
    Step();
    // The box can't give any card, so each of its ten draws is worth the configured conversion
    // value. The reveal shows one entry with the whole sum.
    const double gems = 10 * double(game().rewardConversionConfig()->CardsConversionValue);
    EXPECT_EQ(Owned(CurrencyType::Gems), gems);
    ASSERT_EQ(revealed().size(), 1u);
    EXPECT_EQ(revealed().front()->ConversionAmount, gems);
}

TEST_F(Cards, PageReopenedInTheSameFrameIsComplete)
{
    Do("card AngryGoose 1 0");
    Do("skill Freeze 1");
    // Each page comes with an object that must be visible once the page is complete.
    const std::pair<CardTabType, const char*> pages[]{{CardTabType::Cards, "CardsParent/AngryGoose"},
                                                      {CardTabType::Skills, "SkillsParent/Freeze"},
                                                      {CardTabType::Runes, "Rune0"},
                                                      {CardTabType::Companions, "SwordSlot0"}};
    for (const auto& [page, entry] : pages) {
        OpenCardTab(ui(), page);
        Run(0.1f);
        // Leaving and returning happen without a frame in between, so the page is closed and
        // opened before the systems have seen either. The detour goes over another page, which is
        // why Cards needs a different one.
        OpenCardTab(ui(), page == CardTabType::Cards ? CardTabType::Runes : CardTabType::Cards);
        OpenCardTab(ui(), page);
        Run(0.1f);
        EXPECT_TRUE(IsVisible(entry)) << entry;
    }
}

TEST_F(Cards, ANewCardStandsLastUntilThePageOpensAgain)
{
    const auto shown = [this](size_t place) { return Object("CardsParent").children()[place]->name(); };
    Do("card AngryGoose 1 0");
    OpenCardTab(ui(), CardTabType::Cards);
    Step();
    Do("card DragonEgg 1 0");
    Step();
    // With two cards, place 1 is the last. The new card is appended while the page is open, so the
    // cards already there keep their places.
    EXPECT_EQ(shown(1), "DragonEgg");
    OpenCardTab(ui(), CardTabType::Skills);
    // The page has to be really left for a frame; the new order, with DragonEgg first, is made
    // when it opens again.
    Step();
    OpenCardTab(ui(), CardTabType::Cards);
    Step();
    EXPECT_EQ(shown(0), "DragonEgg");
}

TEST_F(Cards, DetailsCloseWithTheirScreen)
{
    Do("card AngryGoose 1 0");
    OpenCardTab(ui(), CardTabType::Cards);
    Run(0.5f);
    // Both taps arrive together, so the details open while the screen beneath them is already
    // being changed.
    TapBoth(PlaceOf("CardsParent/AngryGoose"), PlaceOf("BottomUiView/Dungeons"));
    // Makes sure the details were opened at all; otherwise their absence below would prove
    // nothing.
    ASSERT_TRUE(GetUniqueView(ui(), "CardDetailsUiView"));
    Run(1);
    EXPECT_TRUE(IsVisible("DungeonsUiView"));
    EXPECT_FALSE(IsVisible("CardDetailsUiView"));
}

TEST_F(Cards, OnlyTheFourthRevealCanBeSkipped)
{
    // Both taps try to skip the reveal. The first three stay open and are watched to their end,
    // and only the fourth closes at once.
    for (int reveal = 1; reveal <= 4; ++reveal) {
        Do("reward card-luckysock 2");
        Step();
        Tap("ClickButton");
        Tap("ClickButton");
        EXPECT_EQ(IsOpen(kSummonAnimation), reveal < 4);
        if (reveal < 4) WatchReveal();
    }
}

TEST_F(Cards, EventShopStaysOpenAfterACardReveal)
{
    Do("timeline 2");
    Do("event Candy 24");
    Step();
    Do("enter Candy");
    Run(2);
    OpenMainScreen(ui(), MainScreenType::Shop);
    Do("reward card-luckysock 1");
    WatchReveal();
    EXPECT_TRUE(IsMainScreenTypeOpen(ui(), MainScreenType::Shop));
}

TEST_F(Cards, APackagesBadgeReturnsOnlyWhenAffordableAgain)
{
    // The two names select the feature and its tab; the three strings are commands that give an
    // item, the price of a package, and an empty purse.
    struct Case {
        const char* collection;
        CardTabType tab;
        const char *item, *price, *nothing;
    };
    for (const Case& c :
         {Case{Features::Cards, CardTabType::Cards, "card AngryGoose 1 0", "currency Gems 100", "currency Gems 0"},
          Case{Features::Skills, CardTabType::Skills, "skill Freeze 1", "currency SkillPotions 8",
               "currency SkillPotions 0"}}) {
        SCOPED_TRACE(c.collection);
        // Waits before reading, since the badge is updated by the running game.
        const auto hasBadge = [&] {
            Run(0.2f);
            return Feature(c.collection).isNotification();
        };
        Do(c.item);
        Do(c.price);
        OpenCardTab(ui(), c.tab);
        // Opening the tab counts as having seen the affordable package, and going home must not
        // bring the badge back.
        EXPECT_FALSE(hasBadge());
        OpenMainScreen(ui(), MainScreenType::Home);
        EXPECT_FALSE(hasBadge());
        // Only this change from affordable to too expensive allows the badge to return with the
        // next price.
        Do(c.nothing);
        EXPECT_FALSE(hasBadge());
        Do(c.price);
        EXPECT_TRUE(hasBadge());
        EXPECT_TRUE(Feature(Features::CardTab).isNotification());
    }
}

TEST_F(Cards, PreviewGivesNothingAndEndsWithItsPopup)
{
    Do("card AngryGoose 1 0");
    const double damage = Total({StatType::UnitDamageMultiplier});
    // Covers a card already owned, one not owned, a skill and a companion item.
    for (const char* type : {"card-angrygoose", "card-stubbornstick", "skill-freeze", "companionitem-iron_blade"}) {
        ASSERT_TRUE(TryOpenRewardPreview(*CreateReward(contexts(), {type, 1})));
        Run(0.3f);
        EXPECT_EQ(Total({StatType::UnitDamageMultiplier}), damage);
        Tap("Container/CloseButton");
        Run(0.4f);
        // The preview creates an entity of its own, which has to be gone once the popup has
        // closed, or it could be taken for a real item.
        EXPECT_TRUE(game().GetGroup(ecs::AllOf(GameMatcher::Preview(), GameMatcher::GachaItemData())).isEmpty());
    }
    EXPECT_EQ(collection().size(), 1u);
}

} // namespace
