/*
 * Sends a player's feedback to the backend together with facts about savegame, device and install.
 * SubmitFeedbackAsync fills the request before it first waits. Then it awaits the analytics ID and
 * posts, whether or not that succeeded.
 */
#include "settings/feedback.h"

#include "backend/service_helper.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"

namespace {

/// With all seven digits of the second.
std::string RoundTripText(const host::DateTime& utc)
{
    const int64_t second = host::TimeSpan::kTicksPerSecond;
    // Adding a whole second keeps the leading zeros: 42 ticks become 10000042, and dropping the
    // first digit leaves 0000042.
    return utc.GetText("yyyy-MM-ddTHH:mm:ss.") + std::to_string(second + utc.ticks() % second).substr(1) + "Z";
}

AdditionalInfo GetAdditionalInfo(const Savegame& savegame)
{
    const host::Device& device = host::device();
    return {.SavegameId = savegame.Id,
            .UserId = HasUser() ? std::optional(UserId()) : std::nullopt,
            .AnalyticsId = {},
            .AppVersion = device.version,
            .Platform = device.platformName,
            .DeviceModel = device.model,
            .DeviceOsVersion = device.operatingSystem,
            .DeviceLocale = device.languageName(),
            .InstallVersion = savegame.Data.InstallSavegame->InstallVersion,
            .InstallDate = RoundTripText(savegame.Data.InstallSavegame->FirstOpenUtc)};
}

} // namespace

host::Task<> SubmitFeedbackAsync(Contexts& contexts, std::string feedback)
{
    FeedbackRequest request{std::move(feedback), GetAdditionalInfo(*contexts.app.savegame())};
    auto instanceId = host::outside().analytics.GetInstanceId();
    try {
        // The ID is a mere extra: if it fails, the error is logged, AnalyticsId stays empty and
        // the feedback is posted all the same.
        request.AdditionalInfo.AnalyticsId = co_await instanceId;
    } catch (const std::exception& error) {
        host::log().Error(host::Format("Failed to get Firebase Analytics ID: {0}", error.what()));
    }
    auto posted = ServiceHelper::PostToBackend<OkResponse>(contexts, "Feedback/", std::move(request));
    co_await posted;
}
