/*
 * Plays through the life of a fund with a free and a paid reward track: reaching tiers, claiming
 * them, buying the pass, and the end, when leftovers are paid through a message. The fixture
 * starts at age 3, so a test finds some tiers reached and others not. A claim is a flag on the
 * tier's entity that the game answers in later frames, so results are read from the gem balance.
 * Time passes by handing a span to Restart, and the savegame has to carry the claims across.
 */
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "battle/earnings/earnings.h"
#include "config/iap_ids.h"
#include "host/data/files.h"
#include "shopping.h"

namespace {

struct Fund : Shopping {
    Fund() { Reach("age 3"); } // three tiers: gems, cards, gems
    void Reach(std::string_view command)
    {
        Do(command);
        Run(0.3f);
    }
    GameEntity& fund() { return *game().GetEntityWithFeature(Features::VanguardFund); }
    // The index counts from 0 while the screen's names count from 1, so index 0 is "Tier1". An
    // index past the end throws.
    GameEntity& Tier(bool isPaid, size_t index)
    {
        const auto& tracks = fund().rewardTracks();
        return *(isPaid ? tracks.PaidTrackRewards : tracks.FreeTrackRewards)->rewards().at(index).get();
    }
    /// Claims a tier. Returns how often it gives its gems.
    double Claim(bool isPaid, size_t index)
    {
        const double before = gems();
        Tier(isPaid, index).isTryClaim(true);
        Run(0.1f);
        // Dividing by the tier's own amount turns the gain into a count: 0 for a refused claim, 1
        // for a proper one, 2 if it were paid twice. It says something only about tiers that give
        // gems.
        return (gems() - before) / Tier(isPaid, index).reward()->rewardAmount();
    }
};

TEST_F(Fund, ATierIsGivenOnceWhenReachedAndPaidFor)
{
    // At age 3 the free tier 4 isn't reached yet, and the paid tier 0 is reached but not bought.
    // The two refusals thus have different reasons.
    EXPECT_EQ(Claim(false, 4), 0);
    EXPECT_EQ(Claim(true, 0), 0);
    EXPECT_EQ(Claim(false, 2), 1);
    EXPECT_EQ(Claim(false, 2), 0);
    Buy(IapIds::VanguardFundPass);
    EXPECT_EQ(Claim(true, 0), 1);

    Restart();
    EXPECT_EQ(Claim(false, 2), 0);
    EXPECT_EQ(Claim(true, 0), 0);
    EXPECT_EQ(Claim(true, 2), 1);
    Reach("timeline 1");
    EXPECT_EQ(Claim(true, 4), 1) << "a later timeline counts as all ages of the earlier ones";
}

TEST_F(Fund, TheOpenScreenFollowsTheAge)
{
    Do("open VanguardFundUiView");
    Run(0.3f);
    EXPECT_TRUE(IsVisible("Tier4/Shade"));
    Reach("age 4");
    // The view stays open between the two checks, so it has to follow the age by itself.
    EXPECT_FALSE(IsVisible("Tier4/Shade"));
}

TEST_F(Fund, DoubleClickClaimsATierAndOpensNoBubble)
{
    Do("open VanguardFundUiView");
    Run(1);
    const double before = gems(), reward = Tier(false, 0).reward()->rewardAmount();
    Tap("Tier1/Free");
    // The second tap comes 0.2 s after the first and must neither pay again nor count as a tap on
    // a claimed tier.
    Run(0.2f);
    Tap("Tier1/Free");
    Run(1);
    EXPECT_EQ(gems(), before + reward);
    EXPECT_FALSE(IsVisible("SpeechBubbleUiView"));
    Tap("Tier1/Free");
    Run(0.3f);
    EXPECT_TRUE(IsVisible("SpeechBubbleUiView")) << "a later tap shows what it was";
}

TEST_F(Fund, PaidFundStaysAfterTheOfferHasEnded)
{
    Buy(IapIds::VanguardFundPass);
    // Without the pass the same 51 days hide the fund, as UnclaimedRewardsArePaidOnceAtTheEnd
    // checks.
    Restart(host::TimeSpan::Days(51));
    Run(0.5f);
    EXPECT_FALSE(fund().isHidden());
    EXPECT_EQ(Claim(true, 0), 1);
}

TEST_F(Fund, ATapOnTheHomeScreenDoesNotCollectTheLastRewardsUnseen)
{
    const host::DateTime end = savegame().VanguardFundSavegame->EndDateUtc;
    // The game comes back five seconds before the end, so the message opens while the home screen
    // is in use.
    Restart(end - DateTimeProvider::UtcNow() - host::TimeSpan::Seconds(5));
    ASSERT_TRUE(RunUntil(10, [&] { return IsVisible("MessagePopupUiView"); }));
    Run(0.2f);
    Touch(PlaceOf("MessagePopupUiView/CloseButton"), 1, {});
    Run(0.6f);
    EXPECT_TRUE(IsVisible("MessagePopupUiView")) << "it had only just opened";
}

TEST_F(Fund, UnclaimedRewardsArePaidOnceAtTheEnd)
{
    // With tier 0 claimed and tier 1 holding cards, tier 2 is the one free tier left whose gems
    // the message can pay.
    EXPECT_EQ(Claim(false, 0), 1);
    const double before = gems(), left = Tier(false, 2).reward()->rewardAmount();
    for (int start = 0; start < 2; ++start) { // the first message is never closed
        Restart(host::TimeSpan::Days(51));
        Run(1);
        EXPECT_TRUE(fund().isHidden());
    }
    Tap("MessagePopupUiView/CloseButton");
    Run(0.5f);
    EXPECT_EQ(gems(), before + left);

    Reach("timeline 1");
    Restart();
    Run(1);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
}

TEST_F(Fund, ItsFinalMessageWaitsForTheEndOfABattle)
{
    const host::DateTime end = savegame().VanguardFundSavegame->EndDateUtc;
    Restart(end - DateTimeProvider::UtcNow() - host::TimeSpan::Seconds(5));
    StartBattle();
    Run(10);
    // Unless the fund has ended during the battle, the missing message would prove nothing.
    ASSERT_TRUE(fund().isHidden());
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    Fell(true);
    Run(4);
    CollectBattleRewards(game());
    GoHome();
    Run(1);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

/// The message at the end brings gems instead of cards when the collection is complete.
TEST_F(Fund, GemsInPlaceOfCardsComeOnceAtTheEnd)
{
    Do("cards most");
    // Both gem tiers are claimed, their results being of no interest, so that just the card tier
    // at index 1 is left for the message.
    Claim(false, 0);
    Claim(false, 2);
    const double before = gems(), left = Tier(false, 1).reward()->rewardAmount();
    Restart(host::TimeSpan::Days(51));
    Run(1);
    Tap("MessagePopupUiView/CloseButton");
    Run(0.5f);
    EXPECT_EQ(gems(), before + left);
    Restart();
    Run(1);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
}

/// The pass was bought on another device.
TEST_F(Fund, PassRestoredAfterTheEndPaysNoTierTwice)
{
    host::WriteFile(dataFolder() / "cloud/purchases.json", R"({"Owned": [108]})");
    Restart(host::TimeSpan::Days(51));
    Run(1);
    ASSERT_TRUE(fund().isPremium());
    Tap("MessagePopupUiView/CloseButton");
    Run(0.5f);
    // The message has already paid the free tier, whereas the paid one is still open to a claim.
    EXPECT_EQ(Claim(false, 0), 0);
    EXPECT_EQ(Claim(true, 0), 1);
}

} // namespace
