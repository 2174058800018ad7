/*
 * Runs the trackers behind one tracking service against outside clients that write each event as a
 * line of text into a list per receiver, and compares those lines with literal ones. The fixture
 * wires contexts, savegame, consent and remote config, but starts no tracker. The first call of
 * tracking() does that and then clears what was sent at the start, so consent and other settings
 * read at the start must be changed before it. Analytics holds its events back until
 * isCloudProviderInit is set, which is why tests that read analytics_ set that flag first.
 */
#include "ads/ad_config.h"
#include "ads/ad_info.h"
#include "analytics/metrics/metric_service.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "app/prism_product.h"
#include "app/version.h"
#include "backend/currency_exchange.h"
#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "pilot/temp_folder.h"
#include "platform/consent.h"
#include "platform/remote_config.h"
#include "platform/remote_config_data.h"
#include "savegame/records/savegame.h"
#include "tracking/progress_tracking.h"
#include "tracking/trackers/attribution.h"
#include "tracking/tracking.h"

#include <gtest/gtest.h>

namespace {

using host::DateTime;
using host::TimeSpan;
using Lines = std::vector<std::string>;

// The clock starts here and the tests date ads and read histories with the same value, so whatever
// they record falls on the current day.
const DateTime kNow = DateTime::Utc(2026, 3, 5, 12);

// Hands out its public values by reference, so a test can change a threshold between two reports
// and the next read of data() sees it. Both setters replace the whole config.
struct TestRemoteConfig final : IRemoteConfigService {
    RemoteConfigData values;
    const RemoteConfigData& data() const override { return values; }
    void SetFetchedConfig(const RemoteConfigData& fetched) override { values = fetched; }
    void SimulateUpdate(const RemoteConfigData& simulated) override { values = simulated; }
};

// Each request gets the task of the same completion, whatever the currency. Conversions therefore
// stay pending until the test completes the rate, and one completion answers those waiting.
struct TestExchange final : CurrencyExchangeService {
    host::Completion<float> rate;
    host::Task<float> GetExchangeRate(std::string) override { return rate.task(); }
};

/// All trackers, with outside services that record what they get.
class Trackers : public testing::Test {
protected:
    Trackers()
    {
        // The clients are set in the body because each writer keeps a reference to a list declared
        // further down, which is constructed by now.
        outside_.analytics = host::AnalyticsClient(Writer(analytics_));
        outside_.attribution = host::AttributionClient(Writer(attribution_));
        outside_.social = host::SocialClient(Writer(social_));
        outside_.social.Initialise([] {});
        outside_.gameplay = host::EventClient(Writer(gameplay_));

        // The flag tells forced placements from voluntary ones, and MetricsCountAdsAndProgress
        // relies on one of each. ad_ uses free_gems, so by default it counts as voluntary.
        ads_.PlacementConfigs = {{"forced_interstitial", true}, {"free_gems", false}};
        ads_.AdUnitDatas = {{{{"unit", AdUnitType::Rewarded}}}};
        // A threshold of -1 turns the cumulative revenue report off. Tests that don't set one then
        // see just the lines of the single impression.
        remoteConfig_->values.SocialAdRevReportThresholdCents = -1;
        remoteConfig_->values.AttributionAdRevReportThresholdCents = -1;
        remoteConfig_->values.AnalyticsAdRevReportThresholdCents = -1;

        auto savegame = std::make_shared<Savegame>();
        savegame->Data.InstallSavegame->FirstOpenUtc = kNow - TimeSpan::Days(1);
        contexts_.app.SetSavegame(savegame);
        // The partner's consent is given by default; ThePartnerGetsNothingWithoutConsent takes it
        // back before the trackers start.
        contexts_.app.SetConsentData(std::make_shared<ConsentData>(ConsentData{{{"Nefta", true}}}));
        contexts_.app.SetAttConsent({});
        contexts_.game.SetAdConfig(&ads_);
        contexts_.game.SetGameMode(GameMode::Normal);
        contexts_.service.SetLoggingService(std::make_shared<LoggingService>(logging_));
        contexts_.service.SetMetricService(std::make_shared<MetricService>());
        contexts_.service.SetRemoteConfigService(remoteConfig_);
    }

    // Starts the trackers on first use instead of in the constructor, which leaves a test time to
    // change consent, config or flags. Later calls return the same service and clear nothing.
    TrackingService& tracking()
    {
        if (!contexts_.service.hasTrackingService()) {
            TrackingFeature(contexts_).Initialize();
            // This removes the consent line from analytics_ only if the cloud provider was ready
            // before the start. Otherwise the line is still queued and comes out later, as
            // AnalyticsWaitsForItsService expects.
            for (Lines* lines : {&analytics_, &attribution_, &gameplay_}) lines->clear(); // the consent
            log_.Take();
        }
        return *contexts_.service.trackingService();
    }
    // The list is captured by reference, so it can be cleared or exchanged in the middle of a test
    // and goes on receiving lines.
    static host::EventClient::Write Writer(Lines& lines)
    {
        return [&lines](const std::string& line) { lines.push_back(line); };
    }
    MetricService& metrics() { return *contexts_.service.metricService(); }

    // Has to be declared before outside_, which takes its path while the members are being
    // constructed. It is also destroyed after it.
    const TempFolder folder_;
    host::Log log_;
    host::Clock clock_{kNow};
    host::Tasks tasks_;
    host::Preferences preferences_;
    host::Device device_;
    host::Outside outside_{folder_.path, false};
    DateTimeProvider dateTimeProvider_;
    LoggingConfig logging_;
    AdConfig ads_;
    // Kept under its concrete type so that tests can write to values, while the service context
    // holds the same object through its interface.
    const std::shared_ptr<TestRemoteConfig> remoteConfig_ = std::make_shared<TestRemoteConfig>();
    Contexts contexts_;

    Lines analytics_;
    Lines attribution_;
    Lines social_;
    Lines gameplay_;
    const AdInfo ad_{"unit", "REWARDED", "Net", "net-1", "free_gems", "c7", 0.5, {}};
};

// Three events wait here: the consent from the start of the trackers, then the two reports. They
// must come out complete and in the order in which they were made.
TEST_F(Trackers, AnalyticsWaitsForItsService)
{
    tracking().TrackShopUnlock();
    tracking().TrackEvolve(1, 2);
    EXPECT_TRUE(analytics_.empty());
    contexts_.app.isCloudProviderInit(true);
    tracking().TrackSessionElapsedTime(0.02); // the next frame
    EXPECT_EQ(analytics_, (Lines{"tw_consent consent_all=1", "tw_shop_unlock", "tw_evolve TimelineId=1 AgeId=2"}));
}

// Each case makes one report and lists the whole output to analytics, so an extra line fails as
// well as a missing one. An empty list means that analytics must ignore the report, as with coins,
// gained cards and the user_pseudo_id property.
TEST_F(Trackers, AnalyticsGetsItsEvents)
{
    contexts_.app.isCloudProviderInit(true);
    const std::string ad = " ad_platform=\"AppLovin\" ad_source=\"Net\" ad_unit_name=\"unit\" ad_format=\"REWARDED\" "
                           "ad_placement=\"free_gems\" ad_creative_id=\"c7\"";
    const ActiveSkill skills[] = {ActiveSkill::Freeze, ActiveSkill::Mines};
    const std::pair<std::function<void(TrackingService&)>, Lines> cases[] = {
        {[](auto& t) { t.TrackRewardedCantLoad("unit", 3, "none"); }, {"rewarded_cant_load tw_retry_attempt=3"}},
        {[&](auto& t) { t.TrackRewardedImpression(ad_, 12.5); },
         {"rewarded_impression" + ad + " ad_duration_sec=12.5"}},
        {[&](auto& t) { t.TrackAdRevenuePaid(ad_); },
         {"ad_impression" + ad + " value=0.5 currency=\"USD\"",
          "custom_ad_impression" + ad + " value=0.5 currency=\"USD\""}},
        {[](auto& t) { t.TrackUserProperty("user_pseudo_id", "x"); }, {}},
        {[](auto& t) { t.TrackUserProperty("colour", "red"); }, {"user colour=\"red\""}},
        {[](auto& t) {
             // The three parts are packed into one number: 1 * 10000 + 2 * 100 + 3 = 10203.
             t.TrackInstallVersion({1, 2, 3});
         },
         {"user tw_install_version=\"10203\""}},
        {[](auto& t) {
             // Without a third part the result is 10000 + 200 - 1 = 10199, so the absent part
             // counts as -1. The number lies just below 10200, which 1.2.0 would give.
             t.TrackInstallVersion({1, 2});
         },
         {"user tw_install_version=\"10199\""}},
        {[](auto& t) {
             // Each assignment becomes an event of its own, in the order given: 94 stays ahead of
             // 91.
             t.TrackExperimentAssignments({{94, 1}, {91, 0}});
         },
         {"tw_experiment_assignment tw_experiment_id=94 tw_variant_id=1",
          "tw_experiment_assignment tw_experiment_id=91 tw_variant_id=0"}},
        {[&](auto& t) { t.TrackSkillsUsedInBattle(skills, "Normal"); },
         {"tw_skills_used_in_battle Skill0=\"Freeze\" Skill1=\"Mines\" BattleType=\"Normal\""}},
        {[](auto& t) { t.TrackLogin(AuthenticationMethod::Google); }, {"tw_login method=\"Google\""}},
        {[](auto& t) { t.TrackRating(RatingInteraction::FiveStars); },
         {"tw_rating_interaction tw_interaction_type=\"FiveStars\""}},
        {[](auto& t) { t.TrackCurrencyReceived(CurrencyType::Coins, 5, "battle_reward"); }, {}},
        {[](auto& t) { t.TrackCurrencyReceived(CurrencyType::Gems, 5, "task_reward"); },
         {"tw_currency_received currency_name=\"Gems\" currency_amount=5 currency_source=\"task_reward\""}},
        {[](auto& t) { t.TrackQuestStarted("SlayerSeason", "q1", 2); },
         {"tw_quest_started QuestId=\"q1\" QuestDifficulty=2 FeatureName=\"SlayerSeason\""}},
        {[](auto& t) { t.TrackDoubleBattleReward(1, 2, true); },
         {"tw_2x_battle_reward TimelineId=1 AgeId=2 UsedGems=\"true\""}},
        {[](auto& t) { t.TrackCardsGained(2); }, {}},
    };
    for (const auto& [report, lines] : cases) {
        report(tracking());
        // The exchange empties the list while reading it, so the next case starts without these
        // lines.
        EXPECT_EQ(std::exchange(analytics_, {}), lines);
    }
}

// Attached data is written as JSON and cut into parameters of at most 100 characters, the first
// without a number and the others numbered from 1. Data that needs more than five pieces is left
// out, but the event itself is still sent.
TEST_F(Trackers, AttachedDataIsSentInPiecesOf100Characters)
{
    contexts_.app.isCloudProviderInit(true);
    VanguardsSavegame& game = *contexts_.app.savegame()->Data.GameSavegame;
    // The three counters differ so that a mix-up shows: 9 must arrive as total_battle_count, 4 as
    // attempts_in_age and 2 as attempts_in_battle.
    game.BattleStatisticsSavegame.BattlesCompleted = 9;
    game.AgesSavegame.CurrentAge.BattlesPlayedInPlayerAge = 4;
    game.AgesSavegame.CurrentAge.BattlesPlayedInEnemyAge = 2;
    const ContentId id = ContentId::Create("Battle-Main", 0, 3, 2);
    const std::string start = "tw_content_completed content_type=\"Battle-Main\" universe_id=0 world_id=3 level_id=2 "
                              "elapsed_time_seconds=1.5 total_battle_count=9 attempts_in_age=4 attempts_in_battle=2";
    // {"key":1} is six characters longer than its key
    const auto send = [&](size_t length) {
        tracking().TrackOnContentCompleted(id, {1.5, {{std::string(length - 6, 'k'), 1}}});
        // Returns only what follows the fixed part. The fixed part itself is compared in full at
        // the end of the test, with an event that has no attached data.
        return analytics_.back().substr(start.size());
    };
    EXPECT_EQ(send(20), " attached_data=\"{\"kkkkkkkkkkkkkk\":1}\"");
    // Two characters before the 95 letters and three after them make exactly 100, so the closing
    // brace alone moves into the second piece.
    EXPECT_EQ(send(101), " attached_data=\"{\"" + std::string(95, 'k') + "\":1\" attached_data_1=\"}\"");
    // 500 characters just fill five pieces, the last of which is attached_data_4. One character
    // more and no piece is sent at all, not even the first.
    EXPECT_NE(send(500).find("attached_data_4"), std::string::npos);
    EXPECT_EQ(send(501), "");
    tracking().TrackOnContentCompleted(id, {1.5, {}});
    EXPECT_EQ(analytics_.back(), start);
}

TEST_F(Trackers, PlaytimeIsWrittenEveryHalfMinute)
{
    contexts_.app.isCloudProviderInit(true);
    // The 12,315.4 seconds from before and the half minute played here give the expected 12,345,
    // written in whole seconds with a thousands separator.
    metrics().SessionRawDataCollector.TickSessionElapsedTime(12'315.4);
    // 59 calls make 29.5 seconds, which is too little for a line. The two calls after the check
    // pass 30 seconds and together may add just one.
    for (int i = 0; i < 59; ++i) tracking().TrackSessionElapsedTime(0.5);
    EXPECT_TRUE(analytics_.empty());
    tracking().TrackSessionElapsedTime(0.5);
    tracking().TrackSessionElapsedTime(0.5);
    EXPECT_EQ(analytics_, Lines{"user tw_all_playtime_seconds=\"12,345\""});
}

// The player's ad revenue within the window is added up, and a line is sent when an ad takes the
// sum to or past another multiple of the threshold.
TEST_F(Trackers, AdRevenueIsReportedAtEachThreshold)
{
    contexts_.app.isCloudProviderInit(true);
    struct Case {
        double before, revenue;
        int32_t thresholdCents, windowDays;
        std::string reported;
    };
    // With a threshold of one dollar, 0.95 + 0.1 reaches it and is reported whole as 1.05, while
    // 1.05 + 0.5 passes no new multiple. 1.55 + 0.5 = 2.05 passes the second and is reported as
    // 2.05 / 2 = 1.025. 0.5 + 2 passes two at once but gives one line with the full 2.5. A sum of
    // exactly 1 counts too. A window of 0 days or a threshold of 0 or less gives no line.
    const Case cases[] = {
        {0.95, 0.1, 100, 30, "1.05"}, {1.05, 0.5, 100, 30, ""}, {1.55, 0.5, 100, 30, "1.025"},
        {0.9, 0.1, 100, 30, "1"},     {0.5, 2, 100, 30, "2.5"}, {0.95, 0.1, 100, 1, "1.05"},
        {0.95, 0.1, 100, 0, ""},      {0.95, 0.1, -1, 30, ""},  {0.95, 0.1, 0, 30, ""},
    };
    for (const auto& [before, revenue, threshold, window, reported] : cases) {
        // Clears the history by assigning to the existing service, so that the revenue put in next
        // is all that came before the ad.
        metrics() = {};
        metrics().AdRawDataCollector.AdWatched(kNow, before, false);
        // From the second case on the trackers are already running, so the threshold and the
        // window have to be read at each report and not once at the start.
        remoteConfig_->values.AnalyticsAdRevReportThresholdCents = threshold;
        remoteConfig_->values.AnalyticsAdRevReportWindowDays = window;
        AdInfo ad = ad_;
        ad.Revenue = revenue;
        analytics_.clear();
        tracking().TrackAdRevenuePaid(ad);
        Lines lines;
        if (!reported.empty()) lines.push_back("tw_ad_rev_threshold value=" + reported + " currency=\"USD\"");
        // The first two lines are the impression itself, checked in AnalyticsGetsItsEvents. What
        // follows must be the threshold line or nothing.
        EXPECT_EQ(Lines(analytics_.begin() + 2, analytics_.end()), lines) << before << " + " << revenue;
    }
}

TEST_F(Trackers, AttributionGetsPurchasesAndFirstWins)
{
    AllowError("Failed to track in-app purchase"); // this test has no exchange rates
    // The event is named after the part of the product id behind its last dot. An id without a dot
    // is used whole, and a dot in first place doesn't separate anything, so ".gems" keeps it.
    for (const auto& [id, event] :
         {std::pair{"prefix.bundle.gems_pack_1", "iap_gems_pack_1"}, {"gems", "iap_gems"}, {".gems", "iap_.gems"}}) {
        tracking().TrackInAppPurchase({id, false, {"", "", "", "EUR", 4.99}});
        EXPECT_EQ(attribution_.back(), event);
    }
    attribution_.clear();
    // Battle 3 is both the next one to win and the last in the timeline. Battle 2 therefore counts
    // as won earlier, and winning it again reports nothing.
    contexts_.game.SetCurrentBattle(3);
    contexts_.game.SetMaxBattleInTimeline(3);
    const auto end = [&](int32_t timeline, int32_t battle, bool isWin = true, GameMode mode = GameMode::Normal) {
        tracking().TrackBattleEnd({timeline, 0, battle, mode}, {}, isWin);
        return std::exchange(attribution_, {});
    };
    // Timeline and battle decide together: battle 3 is reported in timeline 1 but not in timeline
    // 2, and battle 5 in timeline 2 but not in timeline 71.
    EXPECT_EQ(end(1, 3), Lines{"Timeline 1 Age 3 completed"});
    EXPECT_EQ(end(2, 5), Lines{"Timeline 2 Age 5 completed"});
    EXPECT_EQ(end(2, 3), Lines{});
    EXPECT_EQ(end(71, 5), Lines{});
    EXPECT_EQ(end(1, 2), Lines{}) << "won before";
    EXPECT_EQ(end(1, 3, false), Lines{});
    EXPECT_EQ(end(1, 3, true, GameMode::EventRace), Lines{});
    tracking().TrackBattleEnd({1, 0, 3, GameMode::Normal}, DungeonType::Bosses, true);
    EXPECT_EQ(attribution_, Lines{}) << "the player has only won a dungeon while that battle was next";
    // Once the current battle is marked as maxed, the very win that was reported first gives no
    // event.
    contexts_.game.currentBattleEntity()->isMaxed(true);
    EXPECT_EQ(end(1, 3), Lines{});
}

// Analytics gets the same value as quoted text; here it must be a bare true without quotes.
TEST_F(Trackers, AttributionGetsBooleansAsTrueOrFalse)
{
    tracking().TrackDoubleBattleReward(1, 2, true);
    ASSERT_EQ(attribution_.size(), 1u);
    EXPECT_NE(attribution_[0].find("usedGems=true"), std::string::npos) << attribution_[0];
}

// The reverse of analytics: other user properties are dropped, and the id is sent under the name
// custom_user_id. It is also saved, so that the next start can send it before any event.
TEST_F(Trackers, AttributionSendsAndSavesThePlayersId)
{
    tracking().TrackUserProperty("colour", "red");
    tracking().TrackUserProperty("user_pseudo_id", "abc");
    EXPECT_EQ(attribution_, Lines{"user custom_user_id=\"abc\""});
    EXPECT_EQ(preferences_.GetText("user_pseudo_id"), "abc");
}

TEST_F(Trackers, AttributionStartsWithThePlayersConsent)
{
    const auto start = [&](bool hasConsent) {
        contexts_.app.consentData()->Set(DataProcessingServices::Attribution, hasConsent);
        attribution_.clear();
        // Starts the attribution feature directly instead of through tracking(), which would clear
        // the very lines this test is about.
        AttributionFeature(contexts_).Initialize();
        return attribution_;
    };
    EXPECT_EQ(start(false), (Lines{"initialise", "user limit_data_sharing=\"true\""}));
    preferences_.Set("user_pseudo_id", "abc");
    // A saved id must go out before the client is initialised. The sharing limit is sent with
    // either answer, the opt-in only with consent.
    EXPECT_EQ(start(true), (Lines{"user custom_user_id=\"abc\"", "initialise", "user limit_data_sharing=\"false\"",
                                  "tracking_opt_in"}));

    AttributionFeature feature(contexts_);
    contexts_.app.isAppSystemsInitialized(true);
    feature.Execute();
    // Empties the log so that the first line read below is the one written for the link.
    log_.Take();
    outside_.attribution.onLink("vanguards://friend", true);
    EXPECT_TRUE(log_.Take().at(0).text.ends_with("Deeplink: vanguards://friend, isDeferred: True"));
}

TEST_F(Trackers, TheSocialNetworkGetsRevenueOnly)
{
    // The total after the three ads is 0.102 dollars, just past the ten cents, so the last ad also
    // gives a purchase line. An ad without revenue gives no line.
    remoteConfig_->values.SocialAdRevReportThresholdCents = 10;
    remoteConfig_->values.SocialAdRevReportWindowDays = 30;
    AdInfo ad = ad_;
    for (const double revenue : {0., 0.002, 0.1}) {
        ad.Revenue = revenue;
        tracking().TrackAdRevenuePaid(ad);
    }
    EXPECT_EQ(social_,
              (Lines{"AdImpression value=0.002 fb_currency=\"USD\"", "AdImpression value=0.1 fb_currency=\"USD\"",
                     "purchase value=0.1 currency=\"USD\" fb_content_id=\"ad-revenue\" "
                     "fb_content_type=\"ad-revenue\" fb_currency=\"USD\" fb_description=\"Cumulative ad "
                     "revenue\" fb_success=true"}));
    // The savegame keeps the exact total although the purchase line says 0.1, and the write flag
    // must be set so that the total gets stored.
    EXPECT_DOUBLE_EQ(contexts_.app.savegame()->Data.AdSavegame.TotalAdRevenue, 0.102);
    EXPECT_TRUE(contexts_.app.isSavegameWrite());
}

// Six reports give four lines: the compensation and one of the two spendings have no counterpart
// at the partner and are dropped. The coins are cut from 12.9 to 12, not rounded, and evolving to
// timeline 2, age 3 is packed as 2 * 100 + 3 = 203.
TEST_F(Trackers, ThePartnerGetsGameplayWithItsOwnIds)
{
    tracking().TrackCurrencyReceived(CurrencyType::Coins, 12.9, "battle_reward");
    tracking().TrackCurrencyReceived(CurrencyType::Gems, 5, "iap_compensation");
    tracking().TrackCurrencySpent(CurrencyType::Gems, 5, "instant_coins_small");
    tracking().TrackCurrencySpent(CurrencyType::Gems, 5, "event_upgrade_stat");
    tracking().TrackEvolve(2, 3);
    tracking().TrackBattleEnd({1, 2, 3}, DungeonType::Bosses, false);
    EXPECT_EQ(gameplay_, (Lines{"receive category=1 method=2 name=\"Coins\" quantity=12",
                                "spend category=2 method=6 name=\"Gems\" quantity=5",
                                "progression type=1 status=0 source=1 name=\"Evolution\" value=203",
                                "progression type=1 status=1 source=2 name=\"Battle\" value=0 "
                                "custom=\"Timeline: 1, Age: 2, Enemy Age: 3\""}));
}

TEST_F(Trackers, ThePartnerGetsNothingWithoutConsent)
{
    // Set before the first call of tracking(), so the trackers already start without this consent.
    contexts_.app.consentData()->Set("Nefta", false);
    tracking().TrackEvolve(2, 3);
    EXPECT_TRUE(gameplay_.empty());
}

TEST_F(Trackers, MetricsCountAdsAndProgress)
{
    AdInfo forced = ad_;
    forced.Placement = "forced_interstitial";
    tracking().TrackInterstitialImpression(forced, 5);
    tracking().TrackRewardedImpression(ad_, 5);
    const AdHistory& ads = metrics().AdRawDataCollector.GetHistory(kNow);
    EXPECT_EQ(ads.ForcedAdWatchedCount.CurrentDay, 1);
    EXPECT_EQ(ads.VoluntaryAdWatchedCount.CurrentDay, 1);
    tracking().TrackEvolve(2, 7);
    EXPECT_EQ(metrics().GameProgressRawDataCollector.GetHistory(kNow).RecordedProgress,
              (std::map<std::string, int32_t>{{"Age", 7}, {"Timeline", 2}}));
}

TEST_F(Trackers, PurchasesAreCountedInDollars)
{
    ExpectError("Failed to track in-app purchase");
    const PrismProduct product{"gems", false, {"", "", "", "EUR", 5}};
    tracking().TrackInAppPurchase(product); // no exchange rate yet: only a line in the log
    const auto exchange = std::make_shared<TestExchange>();
    contexts_.service.SetCurrencyExchangeService(exchange);
    tracking().TrackInAppPurchase(product);
    // Neither this purchase, with its flag set, nor the one without price and currency may be
    // counted: the total has to stay at one.
    tracking().TrackInAppPurchase({"gems", true, product.Metadata});
    tracking().TrackInAppPurchase({"free", false, {}});
    // As long as the rate is pending nothing is counted, not even with an unconverted price.
    EXPECT_EQ(metrics().PurchaseRawDataCollector.GetHistory(kNow).LifetimePurchaseCount, 0);
    exchange->rate.Complete(1.5f);
    // The rate passes through the task queue on its way to the metrics, so the queue is run before
    // they are read. 5 euros at 1.5 make the 7.5 dollars.
    tasks_.Update();
    tasks_.Update();
    EXPECT_EQ(metrics().PurchaseRawDataCollector.GetHistory(kNow).LifetimePurchaseCount, 1);
    EXPECT_EQ(metrics().PurchaseRawDataCollector.GetHistory(kNow).Purchases.CurrentDay, 7.5);
}

TEST_F(Trackers, AtTraceLevelAllReportsAreLogged)
{
    // The logging service was made in the constructor, yet the lower level must still take effect
    // for it.
    logging_.Tracking.minimum = LogLevel::Trace;
    const std::pair<std::function<void(TrackingService&)>, std::string> cases[] = {
        {[](auto& t) { t.TrackBattleEnd({}, {}, true); },
         "Battle 1 is Won in Timeline 1, Age 1 in Normal mode with DungeonType None"},
        {[](auto& t) {
             // Halves are rounded to the even second: 2.5 becomes 2 here, and 3.5 becomes 4 in the
             // next case.
             t.TrackOnContentCompleted(ContentId::Create("T"), {2.5, {}});
         },
         "Content completed: T After 2s"},
        {[](auto& t) {
             t.TrackOnContentFailed(ContentId::Create("T"), {3.5, {}});
         },
         "Content failed: T After 4s"},
        {[](auto& t) { t.TrackRemoteConfigKeyActivated("0123456789012345678901234567890123456789"); },
         "RemoteConfig key activated: tw_rc_0123456789012345678901234567890123"},
        {[&](auto& t) { t.TrackFirstAdLoadTimeMs(ad_, 61'500); },
         "tw_ad_first_load_time First Rewardedunit ad load time: 0:01:01.5 - " + ad_.text()},
        {[](auto& t) { t.TrackShopUnlock(); }, "tw_shop_unlock"},
    };
    for (const auto& [report, text] : cases) {
        report(tracking());
        const std::vector<host::LogLine> lines = log_.Take();
        ASSERT_FALSE(lines.empty()) << text;
        // Only the end of the first line is compared, since the log puts its own text in front and
        // other trackers may add lines.
        EXPECT_TRUE(lines[0].text.ends_with(text)) << lines[0].text;
    }
}

} // namespace
