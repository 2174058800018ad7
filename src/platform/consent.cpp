/*
 * Gets the player's consent per service, then the device's tracking permission on an iPhone, and
 * stores both in the App context. One system runs this as a chain of callbacks: the platform's
 * start, its first layer if answers must be collected, the tracking question, and Finish. A
 * failure, an exception or the time-out enters the same chain with every known service refused, so
 * the init phase ends in those cases too. The two tracking systems later report the stored results
 * and need them to be there.
 */
#include "platform/consent.h"

#include "analytics/tracking_service.h"
#include "app/logging.h"
#include "ecs/bases.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "host/scene/tween.h"

using host::ConsentPlatform;

// A blank name is dropped. A repeated one overwrites the earlier answer but keeps its place: A
// yes, B no, A no gives A no, B no.
void ConsentData::Set(std::string_view service, bool granted)
{
    if (service.find_first_not_of(" \t\r\n") == service.npos) return;
    const auto known = std::ranges::find(Entries, service, &std::pair<std::string, bool>::first);
    if (known == Entries.end())
        Entries.emplace_back(service, granted);
    else
        known->second = granted;
}

bool ConsentData::ContainsAndTrue(std::string_view service) const
{
    const auto entry = std::ranges::find(Entries, service, &std::pair<std::string, bool>::first);
    if (entry != Entries.end()) return entry->second;
    Logger::LogError("ConsentDataEntries does not contain key " + std::string(service));
    return false;
}

bool ConsentData::AreAllConsentsTrue() const
{
    // An empty list counts as full consent, since no entry contradicts it.
    return std::ranges::all_of(Entries, &std::pair<std::string, bool>::second);
}

namespace {

// Covers only the platform's start. Once OnReady or OnFailed has run, the time-out does nothing,
// however long the player thinks.
constexpr float kTimeoutSeconds = 11;

constexpr const char* kKnownServices[] = {
    DataProcessingServices::AdMediation,   DataProcessingServices::Attribution,
    DataProcessingServices::SocialNetwork, DataProcessingServices::ProviderAnalytics,
    DataProcessingServices::CrashReports,  DataProcessingServices::AdPartner};

/// These need the device's permission to track too, where it asks for one.
constexpr const char* kIdfaTrackers[] = {DataProcessingServices::AdMediation, DataProcessingServices::ProviderAnalytics,
                                         DataProcessingServices::Attribution, DataProcessingServices::SocialNetwork};

ConsentData noConsent()
{
    ConsentData refused;
    for (const char* service : kKnownServices) refused.Set(service, false);
    return refused;
}

/// Ends exactly once: by the platform's answer or its failure, or by the time-out. The player may take any time to
/// answer.
struct GDPRInitializeSystem final : SetupSystem, std::enable_shared_from_this<GDPRInitializeSystem> {
    using SetupSystem::SetupSystem;
    /// The platform may answer when nobody waits for it any more.
    template <class... Args>
    auto IfWaiting(void (GDPRInitializeSystem::*call)(Args...))
    {
        // Holds only a weak pointer, so a late answer is dropped once the system is gone. The
        // system must be owned by a shared pointer, or the weak one is empty from the start and no
        // callback gets through.
        return [call, waiting = weak_from_this()](Args... args) {
            if (const auto self = waiting.lock()) (self.get()->*call)(args...);
        };
    }

    void Initialize() override
    {
        // The timer is set before the platform starts, so it is running even if that call throws.
        // It ignores the time scale, so a slowed or halted game doesn't stretch the wait.
        host::DelayedCall(kTimeoutSeconds, IfWaiting(&GDPRInitializeSystem::OnTimeout)).IgnoreTimeScale();
        try {
            host::outside().consent.Initialise(IfWaiting(&GDPRInitializeSystem::OnReady),
                                               IfWaiting(&GDPRInitializeSystem::OnFailed));
        } catch (const std::exception& error) {
            // An exception is treated like a reported failure. If the platform had already
            // answered, OnFailed sees the decision and does nothing.
            OnFailed(error.what());
        }
    }

    void OnTimeout()
    {
        if (isDecided_) return;
        host::log().Info("Canceling consent flow");
        OnFailed("Timeout of initialization");
    }

    void OnFailed(const std::string& message)
    {
        // Testing and setting in one step lets the first of OnReady and OnFailed win; whichever
        // comes later returns here.
        if (std::exchange(isDecided_, true)) return;
        Logger::LogError("[Consent] The platform didn't start: " + message);
        AskForTracking(noConsent());
    }

    void OnReady(const ConsentPlatform::Ready& ready)
    {
        if (std::exchange(isDecided_, true)) return;
        ConsentPlatform& platform = host::outside().consent;
        host::log().Info("[Consent] Country " + platform.countryCode() + ", variant " +
                         std::to_string(int(platform.variant())));
        // Without a need to collect, the consents that came with the platform's start are used as
        // the answer.
        if (ready.mustCollect)
            platform.ShowFirstLayer(IfWaiting(&GDPRInitializeSystem::OnAnswer));
        else
            OnAnswer(ready.consents);
    }
    void OnAnswer(const ConsentPlatform::Consents& consents) { AskForTracking(Converted(consents)); }

    static ConsentData Converted(const ConsentPlatform::Consents& consents)
    {
        ConsentData data;
        for (const host::ServiceConsent& service : consents) {
            host::log().Info("[Consent] " + service.DataProcessor + ": " + (service.Status ? "yes" : "no"));
            data.Set(service.DataProcessor, service.Status);
        }
        return data;
    }

    void AskForTracking(ConsentData data)
    {
        // Elsewhere there is no such question, so the tracking answer stays empty, which is
        // different from a refusal: AttConsentTrackingSystem then reports nothing.
        if (host::device().platform != host::Platform::IPhone) return Finish(std::move(data), {});
        // Kept in the member because the answer comes in a later callback, which finishes with it.
        data_ = std::move(data);
        host::outside().consent.AskForTracking(IfWaiting(&GDPRInitializeSystem::OnTrackingAnswer));
    }

    void OnTrackingAnswer(ConsentPlatform::TrackingStatus status)
    {
        host::log().Info("[Consent] Tracking status " + std::to_string(int(status)));
        if (status < ConsentPlatform::TrackingStatus::Authorized ||
            status > ConsentPlatform::TrackingStatus::Restricted)
            Logger::LogError("[Consent] Unknown tracking status, taken for a refusal"); // so that the game needn't wait

        const bool isAllowed = status == ConsentPlatform::TrackingStatus::Authorized;
        // A refusal on the device overrides a yes given to the listed trackers. With ad mediation
        // yes and crash reports yes, only the crash reports stay granted. Permission, on the other
        // hand, doesn't turn a no into a yes.
        if (!isAllowed)
            for (auto& [service, granted] : data_.Entries)
                if (std::ranges::find(kIdfaTrackers, service) != std::end(kIdfaTrackers)) granted = false;
        Finish(std::move(data_), isAllowed);
    }

    void Finish(ConsentData data, std::optional<bool> tracking)
    {
        contexts.init.isGDPRComplete(true);
        app.SetConsentData(std::make_shared<ConsentData>(std::move(data)));
        app.SetAttConsent(tracking);
    }

    ConsentData data_; // while the device asks about tracking
    bool isDecided_ = false;
};

} // namespace

GDPRFeature::GDPRFeature(Contexts& contexts) { Add<GDPRInitializeSystem>(contexts); }

void ConsentTrackingSystem::Initialize()
{
    // Reports one yes or no for all services together: a single refusal makes it no.
    contexts.service.trackingService()->TrackConsent(app.consentData()->AreAllConsentsTrue());
}

void AttConsentTrackingSystem::Initialize()
{
    const std::optional<bool> answer = app.attConsent();
    if (answer) contexts.service.trackingService()->TrackAttConsent(*answer);
}
