/*
 * Buys products from a test store and interrupts the game at awkward moments, to show that what
 * was paid for arrives exactly once. A purchase starts as a flag on the product's entity, which
 * opens the store's sheet. Taking it there leaves a pending entry in the store, the game hands out
 * the goods, and the entry goes away when the savegame that holds them is written. Further tests
 * cover slow, unreachable or damaged stores, the restoring of permanent products, and when bundles
 * are on sale. Tests that need the store changed before the home screen call HeadlessGame::Restart
 * and then RunToHomeScreen themselves.
 */
#include "analytics/tracking_service.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/battle_speed.h"
#include "calendar/events.h"
#include "collections/cards/card_draws.h"
#include "config/battle_config.h"
#include "config/iap_ids.h"
#include "config/shop_config.h"
#include "host/data/files.h"
#include "savegame/saving.h"
#include "shopping.h"
#include "stats/stat_tree.h"
#include "ui/button.h"

namespace {

using Purchases = Shopping;

// The ways in which the game ends in mid-purchase. Quit closes it through Restart, Kill breaks it
// off, PauseAndKill pauses it first, and WriteAndKill asks for a savegame write and runs one more
// frame before the kill.
enum class Stop { Quit, Kill, PauseAndKill, WriteAndKill };

struct PurchaseStopped : Shopping, testing::WithParamInterface<Stop> {};

TEST_P(PurchaseStopped, TheGoodsArriveOnceWhateverTheFrame)
{
    // Each round stops the game one frame later than the last. The same game goes on from round to
    // round, so the balance is read anew each time.
    for (int frames = 0; frames <= 8; ++frames) {
        SCOPED_TRACE(frames);
        const double before = gems();
        AskFor(kPotOfGems);
        Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
        // This stays true once a pending purchase has been seen. Looking at the end wouldn't do,
        // because a delivery that is already finished has emptied the list again.
        bool isPaid = false;
        const auto step = [&] {
            Step();
            isPaid = isPaid || !store().pending().empty();
        };
        for (int i = 0; i < frames; ++i) step();
        // The amount differs in each round, for example 4 coins after 3 frames, so a value saved
        // in an earlier round can't pass for this one.
        ReplaceCurrencyAmount(game(), CurrencyType::Coins, frames + 1);
        if (GetParam() == Stop::WriteAndKill) {
            contexts().app.isSavegameWrite(true);
            // The additional frame goes through step, so that a payment falling into it is noticed
            // too.
            step();
        }
        if (GetParam() == Stop::PauseAndKill) root().Pause(true);
        GetParam() == Stop::Quit ? Restart() : Kill();
        Run(0.5f);
        // An unpaid purchase must leave nothing behind, while a paid one must bring one pot,
        // whether it was delivered before the stop or after the new start.
        EXPECT_EQ(gems(), before + (isPaid ? gemsInPot() : 0));
        // From two frames on the payment must have gone through. Otherwise the rounds could pass
        // without a single purchase.
        EXPECT_TRUE(isPaid || frames < 2);
        // Just Quit is held to keeping the coins, since a killed game may lose its latest
        // progress.
        EXPECT_TRUE(GetParam() != Stop::Quit || coins() == frames + 1)
            << "a delivery must not keep other progress from being saved";
        EXPECT_TRUE(store().pending().empty());
        EXPECT_TRUE(game().iapSavegame()->GrantedPurchases.empty()) << "or every write would wait for the disk";
        // The store's entry is gone by now, so the goods must already be on the disk. This second
        // kill would show gems that existed only in memory, or a second delivery.
        Kill();
        Run(0.5f);
        EXPECT_EQ(gems(), before + (isPaid ? gemsInPot() : 0)) << "after another start";
    }
}

INSTANTIATE_TEST_SUITE_P(By, PurchaseStopped,
                         testing::Values(Stop::Quit, Stop::Kill, Stop::PauseAndKill, Stop::WriteAndKill));

/// The store answers while the savegame is sent to the cloud.
TEST_F(Purchases, PurchaseAsTheGameClosesLosesNoProgress)
{
    Do("signin");
    Run(3);
    AskFor(kPotOfGems);
    // The coins change while the sheet is open, so they are progress that the closing game still
    // has to save.
    ReplaceCurrencyAmount(game(), CurrencyType::Coins, 7);
    Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
    // No frame is run between the click and the restart, which puts the store's answer into the
    // closing itself.
    Restart();
    EXPECT_EQ(coins(), 7);
}

/// The game asks the store again every half a minute.
TEST_F(Purchases, UnansweringStoreIsNoErrorAndMayComeBack)
{
    HeadlessGame::Restart();
    host::outside().connection.trouble = host::Connection::Trouble::LosesRequests;
    // Long enough for several attempts to be lost, none of which may count as an error.
    Run(100);
    EXPECT_FALSE(game().isIapServiceInitialized());
    host::outside().connection.trouble = host::Connection::Trouble::None;
    // One second more than the interval, so an attempt falls into it wherever the last one was.
    Run(31);
    EXPECT_TRUE(game().isIapServiceInitialized());
}

/// A bundle's goods reach their records in different frames.
TEST_F(Purchases, ABundleIsNeverSavedInPart)
{
    const auto cards = [&] { return RemainingCardsToSummon(game()); };
    const auto chests = [&] { return savegame().RelicCollectionSavegame.RelicChests.size(); };
    Do("timeline 2");
    // Counting starts at 2 because with fewer frames the payment may not have gone through yet,
    // see PurchaseStopped.
    for (int frames = 2; frames <= 6; ++frames) {
        SCOPED_TRACE(frames);
        // A story sells its bundle once, so the rounds alternate: Chess for 2, 4 and 6 frames,
        // Candy for 3 and 5.
        Do(frames % 2 ? "event Candy 5" : "event Chess 5");
        Run(0.2f);
        // Computed after the event has started and before the purchase. The cards are subtracted
        // because their count is the room left in the collection, which shrinks as cards arrive.
        const auto expected = std::tuple(gems() + AmountIn(IapIds::EventOffer1),
                                         cards() - AmountIn(IapIds::EventOffer1, 2), chests() + 1);
        AskFor(IapIds::EventOffer1);
        Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
        for (int i = 0; i < frames; ++i) {
            // Asking for a write in every frame gives a half-delivered bundle each chance to reach
            // the disk, where the kill would make it permanent.
            contexts().app.isSavegameWrite(true);
            Step();
        }
        Kill();
        Run(1);
        EXPECT_EQ(std::tuple(gems(), cards(), chests()), expected);
    }
}

TEST_F(Purchases, ASeasonPassThatWasPaidBeforeACrashOpensItsTrack)
{
    Do("timeline 1");
    Run(1);
    AskFor(IapIds::SlayerWeekPass0);
    Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
    // Going on as soon as the payment is pending places the kill between payment and delivery.
    ASSERT_TRUE(RunUntil(1, [&] { return !store().pending().empty(); }));
    Kill();
    Run(1);
    // The first start after the crash may open the track just in memory. The second kill shows
    // that it was saved as well.
    Kill();
    Run(1);
    const GameEntity* season = TryGetActiveEventEntity(game(), EventNames::SlayerSeason);
    ASSERT_TRUE(season);
    EXPECT_TRUE(GetEventSavegame(*season)->EventSlayerSeasonSavegame->PaidTrackUnlocked);
}

TEST_F(Purchases, ASeasonPassWhoseSeasonEndsBeforeItsDeliveryOpensTheNext)
{
    Do("timeline 1");
    Run(1);
    AskFor(IapIds::SlayerWeekPass0);
    Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
    ASSERT_TRUE(RunUntil(1, [&] { return !store().pending().empty(); }));
    // During the 15 days the season in which the pass was bought runs out, so the pass has to open
    // the one that is active now.
    Kill(host::TimeSpan::Days(15));
    Run(1);
    const GameEntity* season = TryGetActiveEventEntity(game(), EventNames::SlayerSeason);
    ASSERT_TRUE(season);
    EXPECT_TRUE(GetEventSavegame(*season)->EventSlayerSeasonSavegame->PaidTrackUnlocked);
    EXPECT_TRUE(store().pending().empty());
}

TEST_F(Purchases, PassPendingForASeasonStopsNoOtherPurchase)
{
    Buy(IapIds::SlayerWeekPass0);
    // No season runs before timeline 1, so the paid pass has nothing to open and has to wait in
    // the store.
    ASSERT_EQ(store().pending().size(), 1u);
    EXPECT_FALSE(game().isIapPurchaseProcessing());
    AskFor(IapIds::SlayerWeekPass0);
    EXPECT_FALSE(IsVisible("TestStoreView")) << "the pass can't be paid twice";

    const double before = gems();
    Buy(kPotOfGems);
    EXPECT_EQ(gems(), before + gemsInPot());

    // Reaching the timeline starts a season, and the waiting pass must be delivered without being
    // asked for again.
    Do("timeline 1");
    Run(1);
    const GameEntity* season = TryGetActiveEventEntity(game(), EventNames::SlayerSeason);
    ASSERT_TRUE(season);
    EXPECT_TRUE(GetEventSavegame(*season)->EventSlayerSeasonSavegame->PaidTrackUnlocked);
}

TEST_F(Purchases, UnknownProductsOfOtherVersionsAreIgnored)
{
    // Ids 998 and 999 stand for products the game doesn't know, one pending and one owned. The
    // known 121 beside them must still be restored.
    host::WriteFile(dataFolder() / "cloud/purchases.json",
                    R"({"LastNumber": 1, "Pending": [{"Number": 1, "ProductId": 998}], "Owned": [999, 121]})");
    Restart();
    Run(1);
    EXPECT_TRUE(IsBought(game(), 121));
    Buy(kPotOfGems);
    EXPECT_TRUE(IsBought(game(), kPotOfGems));
}

TEST_F(Purchases, TheShopWorksWithADamagedPurchasesFile)
{
    // The JSON breaks off inside a name, so it can't be parsed. The shop must still sell
    // afterwards.
    host::WriteFile(dataFolder() / "cloud/purchases.json", R"({"LastNumber": 7, "Pending": [{"Num)");
    Restart();
    Run(1);
    const double before = gems();
    Buy(kPotOfGems);
    EXPECT_EQ(gems(), before + gemsInPot());
}

TEST_F(Purchases, StayPendingWhileTheSavegameCannotBeWritten)
{
    const double before = gems();
    AskFor(kPotOfGems);
    // A write still under way could create a savegame file after the loop has looked for it.
    host::fileWriter().Wait();
    std::vector<std::filesystem::path> obstacles;
    // Directories take the names of the numbered savegames that don't exist yet, so no new file
    // can be created there. If 1 and 2 exist, 3 to 9 are blocked.
    for (int i = 1; i < 10; ++i)
        if (auto file = dataFolder() / ("savegame" + std::to_string(i) + ".json"); !exists(file))
            create_directory(obstacles.emplace_back(file));
    // Announced before the tap, because the failing write follows from the purchase.
    ExpectError("SAVEGAME SAVE ERROR");
    Tap("TestStoreView/Take");
    Run(1);
    // The player has the gems at once, but the store keeps its entry until they are saved. If the
    // game ended now, they could be delivered again.
    EXPECT_EQ(gems(), before + gemsInPot());
    EXPECT_EQ(store().pending().size(), 1u);
    EXPECT_FALSE(game().isIapPurchaseProcessing());

    for (const auto& obstacle : obstacles) remove(obstacle);
    // Time enough for another attempt at saving. It must settle the entry without handing out the
    // gems a second time.
    Run(11);
    EXPECT_TRUE(store().pending().empty());
    EXPECT_EQ(gems(), before + gemsInPot());
}

TEST_F(Purchases, CancelledOrFailedGiveNothingAndBlockNothing)
{
    const double before = gems();
    AskFor(kPotOfGems);
    // Longer than the five seconds after which ASlowStoreFreesTheScreenAndStillDelivers finds the
    // screen free. An open sheet must stop that limit.
    Run(8);
    EXPECT_TRUE(game().isIapPurchaseProcessing()) << "a player who reads the sheet isn't timed out";
    Tap("TestStoreView/Cancel");
    Run(0.2f);
    EXPECT_FALSE(game().isIapPurchaseProcessing());

    store().isReachable = false;
    AskFor(kPotOfGems);
    EXPECT_FALSE(game().isIapPurchaseProcessing());
    EXPECT_EQ(gems(), before);
    EXPECT_FALSE(IsBought(game(), kPotOfGems));
    // The refusal's message is closed so that it doesn't cover the sheet of the next purchase.
    Tap("MessagePopupUiView/CloseButton");

    store().isReachable = true;
    Buy(kPotOfGems);
    EXPECT_EQ(gems(), before + gemsInPot());
}

TEST_F(Purchases, ASlowStoreFreesTheScreenAndStillDelivers)
{
    int timeOuts = 0, reports = 0;
    contexts().service.trackingService()->TrackIAPTimeOut.Listen([&](int32_t) { ++timeOuts; });
    contexts().service.trackingService()->TrackInAppPurchase.Listen([&](const PrismProduct&) { ++reports; });
    const double before = gems();
    // With AskFor's 0.3 s, the first wait ends at 5.3 s, after the time-out but before the answer.
    // The second ends at 7.3 s, when the sheet is open.
    host::outside().connection.secondsToAnswer = 7;
    AskFor(kPotOfGems);
    Run(5);
    EXPECT_FALSE(game().isIapPurchaseProcessing());
    Run(2);
    Tap("TestStoreView/Take");
    Run(0.3f);
    EXPECT_EQ(gems(), before + gemsInPot());
    EXPECT_EQ(timeOuts, 1);
    // The time-out must neither swallow the report of the purchase nor cause a second one.
    EXPECT_EQ(reports, 1);
}

TEST_F(Purchases, ALateRefusalWaitsForTheEndOfABattle)
{
    host::outside().connection.secondsToAnswer = 7;
    store().isReachable = false;
    AskFor(kPotOfGems);
    Run(5); // then the screen is free
    StartBattle();
    // At least 8.3 s have passed since the request, so the refusal that was due after 7 s has come
    // during the battle.
    Run(3);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    Fell(true);
    Run(4);
    CollectBattleRewards(game());
    GoHome();
    Run(0.1f);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

TEST_F(Purchases, AskingAgainBeforeAnAnswerShowsAMessage)
{
    host::outside().connection.secondsToAnswer = 1000;
    AskFor(kPotOfGems);
    // This request falls into the time in which the first still holds the screen, so it is dropped
    // silently. After the time-out the third one gets a message instead.
    AskFor(kPotOfGems);
    Run(5);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    AskFor(kPotOfGems);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
    EXPECT_FALSE(game().isIapPurchaseProcessing());
}

TEST_F(Purchases, StoreUnreachableAtTheStartIsAskedAgain)
{
    HeadlessGame::Restart();
    store().isReachable = false;
    RunToHomeScreen();
    Run(31); // fails again, which is no error either
    AskFor(kPotOfGems);
    EXPECT_FALSE(game().isIapPurchaseProcessing() || game().isIapServiceInitialized());
    store().isReachable = true;
    Run(30);
    const double before = gems();
    Buy(kPotOfGems);
    EXPECT_EQ(gems(), before + gemsInPot());
}

TEST_F(Purchases, ArriveAlsoWithoutServerTime)
{
    HeadlessGame::Restart();
    // Set before the game runs to its home screen, so that the start itself already meets the
    // missing dependency.
    host::outside().missingDependency = "UnavailableMissing";
    ExpectError("Could not resolve all Firebase dependencies");
    RunToHomeScreen();
    Run(1);
    const double before = gems();
    Buy(kPotOfGems);
    EXPECT_EQ(gems(), before + gemsInPot());
    EXPECT_TRUE(store().pending().empty());
}

TEST_F(Purchases, OnlyPermanentOnesAreRestoredToANewSavegame)
{
    // Taken before any purchase, as the amount a new savegame should have again once the pot of
    // gems is not restored.
    const double freshGems = gems();
    const auto coinFactor = [&] { return GetTotalMultiplier(game(), {StatType::GoldGainedMultiplier}); };
    Do("timeline 1");
    Run(0.2f);
    for (const int32_t iapId :
         {kPotOfGems, 121, 122, IapIds::BattleSpeed1, IapIds::BattleSpeed2, IapIds::VanguardFundPass})
        Buy(iapId);
    // The two permanent bonuses multiply instead of adding up: factors of 2 and 3 would give 6,
    // not 5.
    const double factor = AmountIn(121) * AmountIn(122);
    EXPECT_EQ(coinFactor(), factor);
    const double speed = game().battleSpeedConfig()->SpeedMultipliers.back();
    EXPECT_EQ(GetCurrentBattleSpeed(game()), speed);
    EXPECT_EQ(GetBattleSpeed(game()), speed);
    AskFor(121);
    EXPECT_FALSE(IsVisible("TestStoreView")) << "a permanent product can't be paid twice";

    Restart();
    Run(0.5f);
    EXPECT_EQ(coinFactor(), factor);

    // The savegame is wiped while the store still knows what is owned, so after the restart the
    // permanent products can come only from there.
    ClearSavegame(contexts());
    Run(0.1f);
    Restart();
    Run(1);
    EXPECT_EQ(game().currentTimeLine(), 0);
    EXPECT_EQ(gems(), freshGems);
    // The pot, id 3, is missing from the set although it was bought: it is used up when delivered
    // and must not come back.
    EXPECT_EQ(game().iapSavegame()->BoughtIapIds, (std::set{108, 121, 122, 200, 201}));
    EXPECT_EQ(coinFactor(), factor);
    EXPECT_EQ(savegame().BattleSpeedSavegame.PermanentSpeedId, 2);
    EXPECT_TRUE(savegame().VanguardFundSavegame->PaidTrackUnlocked);
}

TEST_F(Purchases, EventsSellTheirBundleOnceAndIgnoreCoinFactors)
{
    const auto isForSale = [&] { return !ProductOf(game(), IapIds::EventOffer1).isHidden(); };
    const auto coinFactor = [&] { return GetTotalMultiplier(game(), {StatType::GoldGainedMultiplier}); };
    EXPECT_FALSE(isForSale());
    Do("timeline 2");
    Buy(121);
    Restart();
    Run(1);
    Do("event Candy 5");
    Do("enter Candy");
    Run(3);
    // Inside a story the bought factor must not apply, and on leaving it must return unchanged.
    EXPECT_EQ(coinFactor(), 1);
    Do("leave");
    Run(3);
    EXPECT_EQ(coinFactor(), AmountIn(121));

    // The bundle's gems are already included here, so the later comparison expects equality.
    const double before = gems() + AmountIn(IapIds::EventOffer1);
    Buy(IapIds::EventOffer1);
    // After the restart the bundle must still count as sold, so the sale has to be in the
    // savegame. A different story puts it on sale again.
    Restart();
    Run(1);
    EXPECT_EQ(gems(), before);
    EXPECT_FALSE(isForSale());
    Do("event Chess 5");
    Run(0.2f);
    EXPECT_TRUE(isForSale());
}

TEST_F(Purchases, RaceBundleIsSoldOnceTheRaceIsUnlocked)
{
    const auto isForSale = [&] { return !ProductOf(game(), IapIds::RaceEventOffer1).isHidden(); };
    Do("timeline 1");
    Restart(host::TimeSpan::Hours(26)); // on Monday no race runs
    Run(1);
    // With a race known to be running, the hidden bundle can be due only to the timeline.
    ASSERT_TRUE(TryGetActiveEventEntity(game(), EventNames::Race));
    EXPECT_FALSE(isForSale());
    Do("timeline 2");
    Run(0.2f);
    EXPECT_TRUE(isForSale());
}

TEST_F(Purchases, TheRaceBundleOfTheExperimentHoldsShardsAlsoAfterAStory)
{
    // The assignment goes into the savegame and takes a restart, so that the game starts with it.
    contexts().app.savegame()->Data.ExperimentsSavegame.Assignments[int32_t(Experiment::RelicShardsInRaceOffers)] = 1;
    Restart();
    for (const char* command : {"timeline 2", "event Candy 5", "event Race 5"}) Do(command);
    Run(1);
    // The shards are the bundle's second reward, hence index 1.
    const double shards =
        GetCurrencyAmountOwned(game(), CurrencyType::RelicShards) + AmountIn(IapIds::RaceEventOffer1, 1);
    Buy(IapIds::RaceEventOffer1);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::RelicShards), shards);
}

TEST_F(Purchases, TheRaceBundleShowsAChestOnlyIfItHoldsOne)
{
    for (const int holdsShards : {0, 1}) {
        contexts().app.savegame()->Data.ExperimentsSavegame.Assignments[int32_t(Experiment::RelicShardsInRaceOffers)] =
            holdsShards;
        Restart();
        for (const char* command : {"timeline 2", "event Race 5"}) Do(command);
        OpenMainScreen(ui(), MainScreenType::Shop);
        Run(0.2f);
        const host::Sprite picture = Object("Product103/Picture").get<host::Image>()->sprite;
        // The two checks mirror each other, so in each round one picture must match and the other
        // must not.
        EXPECT_EQ(picture == host::Sprite::Find("ui/parts/picture-chest-war"), !holdsShards);
        EXPECT_EQ(picture == host::Sprite::Find("ui/parts/pack-gems-2"), bool(holdsShards));
    }
}

TEST_F(Purchases, AStorysBundlePromisesAChestOnlyIfItHoldsOne)
{
    for (const char* command : {"timeline 2", "event Candy 5"}) Do(command);
    for (const bool isComplete : {false, true}) {
        if (isComplete) Do("relic lolly_sceptre 10");
        // Passing through the home screen makes the second round open the shop afresh after the
        // relic has been completed.
        OpenMainScreen(ui(), MainScreenType::Home);
        OpenMainScreen(ui(), MainScreenType::Shop);
        Run(0.2f);
        EXPECT_EQ(Object("Product101/Description").isActive(), !isComplete);
    }
}

TEST_F(Purchases, TheStoreShowsABundleUnlikeThePotOfGemsAtTheSamePrice)
{
    const auto pictureOf = [&](int32_t product) {
        AskFor(product);
        // The picture is copied before the sheet is cancelled. The second that follows lets the
        // request end, so the next product can be asked for.
        const host::Sprite shown = Object("TestStoreView/Picture").get<host::Image>()->sprite;
        Object("TestStoreView/Cancel").get<PrismButton>()->FakeClick(true);
        Run(1);
        return shown;
    };
    for (const char* command : {"timeline 2", "event Candy 5", "event Race 5"}) Do(command);
    Run(0.2f);
    const host::Sprite pot = pictureOf(kPotOfGems);
    EXPECT_FALSE(pictureOf(IapIds::EventOffer1) == pot);
    EXPECT_FALSE(pictureOf(IapIds::RaceEventOffer1) == pot);
}

TEST_F(Purchases, CardBoxesAreSoldOnlyInTheirExperiment)
{
    constexpr int32_t kBigCardBox = 111;
    OpenMainScreen(ui(), MainScreenType::Shop);
    Run(0.2f);
    EXPECT_TRUE(ProductOf(game(), kBigCardBox).isHidden());

    contexts().app.savegame()->Data.ExperimentsSavegame.Assignments[int32_t(Experiment::DoubleCardsOffer)] = 1;
    Restart();
    Run(1);
    // Measured after the restart and just before the purchase, so the difference is due to the box
    // alone.
    const int32_t room = RemainingCardsToSummon(game());
    Buy(kBigCardBox);
    EXPECT_EQ(RemainingCardsToSummon(game()), room - game().shopConfig()->CardOfferData.front().CardAmount);
}

TEST_F(Purchases, RestoringByHandShowsItsResult)
{
    const auto messages = [&] { return ui().GetGroup(UiMatcher::InfoMessage()).size(); };
    EXPECT_EQ(messages(), 0) << "restoring at the start shows no message";
    for (const bool isReachable : {false, true}) {
        store().isReachable = isReachable;
        contexts().service.iapServiceEntity()->isTryRestorePurchases(true);
        Run(0.3f);
        ASSERT_EQ(messages(), 1);
        UiEntity& message = *ui().GetGroup(UiMatcher::InfoMessage()).begin();
        EXPECT_EQ(message.infoMessage()->Title, isReachable ? "Success" : "No luck");
        // Removing the message and running a frame brings the count back to 0, so the next round
        // again expects exactly one.
        message.isDestroyed(true);
        Step();
    }
}

} // namespace
