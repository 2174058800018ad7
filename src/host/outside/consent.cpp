/*
 * Keeps the player's choice as JSON in the preferences and reports through callbacks. Initialise,
 * the layers and tcString read it through stored(), and closing a layer replaces it, so the next
 * reader gets the new choice.
 */
#include "host/outside/consent.h"

#include "host/data/crypto.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/scene/tween.h"

namespace host {

namespace {

constexpr const char* kKey = "Consents";
constexpr const char* kProcessors[] = {
    "AppLovin", "Singular", "Facebook SDK", "Google Analytics for Firebase", "Firebase Crashlytics", "Nefta"};

// Unscaled, so the callback also comes while game time stands still.
void CallNextFrame(std::function<void()> call) { DelayedCall(0, std::move(call)).IgnoreTimeScale(); }

} // namespace

void ServiceConsent::Describe(Fields& f) { f("DataProcessor", DataProcessor)("Status", Status); }

ConsentPlatform::Ready ConsentPlatform::stored() const
{
    Ready ready;
    if (const std::optional<Consents> answered = preferences().GetRecord<Consents>(kKey)) {
        ready.consents = *answered;
        ready.mustCollect = false;
    } else {
        // Until the player has answered, each service counts as refused.
        for (const char* processor : kProcessors) ready.consents.push_back({processor, false});
    }
    return ready;
}

void ConsentPlatform::Initialise(std::function<void(const Ready&)> ready,
                                 std::function<void(const std::string&)> failed)
{
    if (start == Start::IsSilent) return;
    CallNextFrame([this, ready = std::move(ready), failed = std::move(failed)] {
        if (start == Start::Fails) return failed("The consent service can't be reached");
        // Set before the callback, which may already ask isInitialised().
        isInitialised_ = true;
        ready(stored());
    });
}

void ConsentPlatform::ShowLayer(bool isFirst, Closed closed)
{
    // Saves before `closed` runs, so the caller already finds the new choice in tcString().
    const auto close = [closed = std::move(closed)](const Consents& consents) {
        preferences().Set(kKey, ToJson(consents));
        preferences().Flush();
        closed(consents);
    };
    const Consents consents = stored().consents;
    if (show)
        show({isFirst, consents, close});
    else
        CallNextFrame([=] { close(consents); });
}

void ConsentPlatform::AskForTracking(std::function<void(TrackingStatus)> answered)
{
    CallNextFrame([this, answered = std::move(answered)] { answered(tracking); });
}

std::string ConsentPlatform::tcString() const { return ToBase64(ToJson(stored().consents)); }

} // namespace host
