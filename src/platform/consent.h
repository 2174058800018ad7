// Consent: which outside services may use the player's data.
#pragma once

#include "ecs/bases.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// As the consent platform calls them.
namespace DataProcessingServices {

inline constexpr char AdMediation[] = "AppLovin";
inline constexpr char Attribution[] = "Singular";
inline constexpr char SocialNetwork[] = "Facebook SDK";
inline constexpr char AdPartner[] = "Nefta";
inline constexpr char ProviderAnalytics[] = "Google Analytics for Firebase";
inline constexpr char CrashReports[] = "Firebase Crashlytics";

} // namespace DataProcessingServices

/// The player's answer. Held by the App context from before the app's features begin: contexts.app.consentData().
struct ConsentData {
    std::vector<std::pair<std::string, bool>> Entries; ///< in the order in which they came

    void Set(std::string_view service, bool granted);
    /// A service that the platform didn't ask for counts as refused, and is reported.
    bool ContainsAndTrue(std::string_view service) const;
    bool AreAllConsentsTrue() const;
};

/// Asks the player, unless there is an answer already, and ends the init phase. A platform that can't be reached
/// refuses everything.
class GDPRFeature final : public ecs::Feature {
public:
    explicit GDPRFeature(Contexts& contexts);
};

/// Tells the trackers what the player has chosen. Two systems of the tracking feature.
struct ConsentTrackingSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
struct AttConsentTrackingSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
