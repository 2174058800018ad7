/*
 * Runs the consent flow against a scripted platform and checks which services end up with consent.
 * ConsentTest adds only GDPRFeature, and its tests set the platform's show, start and tracking
 * before Begin, which starts the flow. The tests of the layer open it in a running game instead,
 * by ShowFirstLayer, by a command or by a script of taps.
 */
#include "platform/consent.h"

#include "app/links.h"
#include "host/device.h"
#include "platform/consent_view.h"
#include "support/app_test.h"
#include "support/pilot_script.h"
#include "support/running_game.h"

using host::ConsentPlatform;

namespace {

class ConsentTest : public AppTest {
protected:
    ConsentTest() { contexts.app.SetLoggingQueue({}, {}, {}); }

    void Begin()
    {
        systems.Add<GDPRFeature>(contexts);
        systems.Initialize();
    }
    ConsentPlatform& platform() { return host::outside().consent; }
    bool isOver() { return contexts.init.isGDPRComplete(); }
    const ConsentData& data() { return *contexts.app.consentData(); }

    // Answers like a player who accepts everything. It works on a copy of the list that was asked
    // for, so the answer names exactly the same services.
    static ConsentPlatform::Consents AllOf(const ConsentPlatform::Consents& asked)
    {
        ConsentPlatform::Consents granted = asked;
        for (host::ServiceConsent& service : granted) service.Status = true;
        return granted;
    }
};

TEST_F(ConsentTest, ConsentWaitsForANewPlayersAnswer)
{
    ExpectError("does not contain key Nobody");
    std::optional<ConsentPlatform::Layer> layer;
    // Keeps the layer without answering, which leaves the flow open until the test calls close.
    platform().show = [&](ConsentPlatform::Layer shown) { layer = std::move(shown); };
    Begin();
    // A player may think for as long as they like: the timeout that ends a silent start within
    // 11.1 seconds must not strike once the layer is shown.
    Run(30);
    ASSERT_TRUE(layer);
    EXPECT_TRUE(layer->isFirst);
    EXPECT_FALSE(isOver());

    layer->close(AllOf(layer->consents));
    // The flow ends within the call of close, with no step in between.
    EXPECT_TRUE(isOver());
    EXPECT_TRUE(data().AreAllConsentsTrue());
    EXPECT_TRUE(data().ContainsAndTrue(DataProcessingServices::Attribution));
    EXPECT_FALSE(data().ContainsAndTrue("Nobody"));
    EXPECT_EQ(Logged("ConsentDataEntries does not contain key Nobody").size(), 1u);
    // Unset, which differs from the false that a refused permission leaves.
    EXPECT_FALSE(contexts.app.attConsent());
}

TEST_F(ConsentTest, WithoutThePlatformNoConsentIsGiven)
{
    ExpectError("Timeout of initialization");
    ExpectError("can't be reached");
    // A silent platform is given up only after a timeout, hence 11.1 seconds, while a failed start
    // ends the flow almost at once.
    for (const auto& [start, seconds] :
         {std::pair{ConsentPlatform::Start::IsSilent, 11.1f}, std::pair{ConsentPlatform::Start::Fails, 0.1f}}) {
        platform().start = start;
        Begin();
        Run(seconds);
        ASSERT_TRUE(isOver()) << int(start);
        // Every service has an entry even without the platform. A missing one would count as
        // refused too, but each lookup would log an error.
        EXPECT_EQ(data().Entries.size(), 6u);
        for (const auto& [service, granted] : data().Entries) EXPECT_FALSE(granted) << service;
        EXPECT_EQ(Logged("Canceling consent flow").size(), start == ConsentPlatform::Start::IsSilent ? 1u : 0u);
        // Clears the outcome of the first pass. Otherwise isOver would already be true when the
        // second one begins.
        contexts.app.RemoveConsentData();
        contexts.app.RemoveAttConsent();
        contexts.init.isGDPRComplete(false);
    }
}

TEST_F(ConsentTest, ARefusedTrackingPermissionTakesConsentAway)
{
    ExpectError("Unknown tracking status");
    host::device().platform = host::Platform::IPhone;
    platform().show = [](const ConsentPlatform::Layer& layer) { layer.close(AllOf(layer.consents)); };
    // A status that the game doesn't know is logged and counts as a refusal.
    platform().tracking = ConsentPlatform::TrackingStatus(9); // an unknown one
    Begin();
    Run(0.2f);
    ASSERT_TRUE(isOver());
    // The player accepted everything in the layer, yet the refused permission takes consent from
    // these two services and leaves it to AdPartner.
    EXPECT_FALSE(data().ContainsAndTrue(DataProcessingServices::AdMediation));
    EXPECT_FALSE(data().ContainsAndTrue(DataProcessingServices::SocialNetwork));
    EXPECT_TRUE(data().ContainsAndTrue(DataProcessingServices::AdPartner));
    EXPECT_EQ(contexts.app.attConsent(), std::optional(false));
}

using ConsentLayer = RunningGame;
TEST_F(ConsentLayer, TakesOnlyTheFirstAnswer)
{
    std::vector<bool> answers;
    ConsentPlatform& platform = host::outside().consent;
    platform.show = ShowConsentLayer;
    platform.ShowFirstLayer([&](const auto& consents) { answers.push_back(consents.front().Status); });
    Run(0.5f);
    EXPECT_FALSE(IsVisible("ConsentLayerView/CloseButton")) << "the game can't start without an answer";
    // Both buttons are hit together. A second callback would make the answers {true, false}.
    TapBoth(PlaceOf("AcceptButton"), PlaceOf("RefuseButton"));
    EXPECT_EQ(answers, std::vector{true});
}
TEST_F(ConsentLayer, LinksOpenThePrivacyAndTermsPages)
{
    Do("consent first");
    Run(1);
    Tap("PrivacyButton");
    Run(1);
    Tap("TermsButton");
    EXPECT_EQ(host::device().openedUrls, (std::vector{links().Privacy, links().Terms}));
}

TEST(Consent, CanBeChangedLater)
{
    // The first answer is given service by service through ChooseButton. Later the layer is opened
    // again from GDPROpenUiView, and now it can be closed without a new answer, because there
    // already is one.
    PlayScript(R"(
        run 1
        consent first
        run 0.5
        tap ChooseButton
        tap Services/Toggle
        tap SaveButton
        run 0.1
        gone ConsentLayerView
        open GDPROpenUiView
        run 0.5
        tap GDPROpenUiView/OpenButton
        run 0.5
        expect ConsentLayerView/SaveButton
        tap ConsentLayerView/CloseButton
    )");
}

} // namespace
