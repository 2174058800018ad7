// Support mail: a letter to the game's makers that already holds what they will ask for.

#include "analytics/metrics/metric_service.h"
#include "app/date_time_provider.h"
#include "app/links.h"
#include "app/logging.h"
#include "app/translate.h"
#include "home/info_messages.h"
#include "host/device.h"
#include "host/language/texts.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

// Percent-encodes each byte except ASCII letters, digits, hyphen, underscore and dot, so that line
// breaks and ampersands survive in the mail link. A space becomes %20, é in UTF-8 becomes %C3%A9,
// and a CR LF pair becomes %0D%0A.
std::string EscapedForUrl(std::string_view text)
{
    std::string escaped;
    // Unsigned on purpose: a negative char would be invalid for isalnum and print as more than two
    // hex digits.
    for (const uint8_t c : text) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", c);
        const bool isPlain = c < 0x80 && (std::isalnum(c) || c == '-' || c == '_' || c == '.');
        escaped += isPlain ? std::string(1, char(c)) : code;
    }
    return escaped;
}

// SecondsPassed drops the fraction: an ad watched 90.7 seconds ago gives 90.
std::string ToEmailString(const LastAdInfoSavegame& ad)
{
    return host::Format("AdUnit: {0}, Format: {1}, N_Name: {2}, N_Placement: {3}, Placement: {4}, Creative: {5}, "
                        "SecondsPassed: {6}",
                        ad.AdUnitId, ad.Format, ad.NetworkName, ad.NetworkPlacement, ad.Placement, ad.CreativeId,
                        int64_t((DateTimeProvider::UtcNow() - ad.WatchTimeUtc).totalSeconds()));
}

/// The labels are spelled as support's tools search for them.
std::string SupportFacts(Contexts& contexts, const std::optional<std::string>& pseudoId)
{
    const host::Device& device = host::device();
    const Savegame& savegame = *contexts.app.savegame();
    std::string body;
    const auto add = [&](std::string_view label, const auto& value) {
        // Each fact begins with a line break, so the first line of the mail stays empty.
        body += host::Format("\r\n{0}: {1}", label, value);
    };

    add("Application Version", device.version);
    if (HasUser()) add("FbUid", UserId());
    if (pseudoId) add("Psuedo Id", *pseudoId);
    add("Savegame Id", savegame.Id);
    add("Operating System", device.operatingSystem);
    add("Device Name", device.name);
    add("Device Model", device.model);
    add("System Language", device.languageName());
    add("App Language", host::texts().selected().NativeName);

    // Becomes a single line such as "A: 1, B: 2"; with no assignments the label is left out too.
    std::string experiments;
    for (const auto& [experiment, variant] : savegame.Data.ExperimentsSavegame.Assignments)
        experiments += host::Format("{0}{1}: {2}", experiments.empty() ? "" : ", ", experiment, variant);
    if (!experiments.empty()) add("AEs", experiments);

    const PurchaseHistory& purchases =
        contexts.service.metricService()->PurchaseRawDataCollector.GetHistory(DateTimeProvider::UtcNow());
    if (purchases.LifetimePurchaseCount > 0) {
        // Rounded to whole cents first, so the digits can be taken apart exactly: 12.05 becomes
        // 1205, then 12, the language's decimal point, 0 and 5.
        const int64_t cents = std::llround(purchases.Purchases.LifetimeTotal * 100);
        add("TRV", host::Format("{0}{1}{2}{3}", cents / 100, host::texts().selected().DecimalPoint, cents / 10 % 10,
                                cents % 10));
        add("TPC", purchases.LifetimePurchaseCount);
    }

    add("Consent", contexts.app.consentData()->AreAllConsentsTrue() ? "True" : "False");
    add("Time of writing", DateTimeProvider::Now().GetText("yyyy-MM-dd HH:mm:ss))"));
    const auto& lastAd = savegame.Data.AdSavegame.LastAdInfo;
    add("Last Ad Info", lastAd ? ToEmailString(*lastAd) : "No Ad Info");
    return body;
}

/// Opens the player's mail program, and leaves a copy in the outbox for a machine that has none.
host::Task<> WriteSupportMail(Contexts& contexts)
{
    // Stays empty if the ID can't be had; the mail then goes out without that line.
    std::optional<std::string> pseudoId;
    auto instanceId = host::outside().analytics.GetInstanceId();
    try {
        pseudoId = co_await instanceId;
    } catch (...) {
        Logger::Log("Failed to get pseudo id");
    }
    const std::string body = SupportFacts(contexts, pseudoId);
    const std::string& address = links().SupportAddress;
    // The body alone is escaped, so the address must already fit in a URL.
    host::device().OpenUrl("mailto:" + address + "?body=" + EscapedForUrl(body));

    const host::Outbox& outbox = host::outside().outbox;
    // The copy holds the plain body and is posted whether or not a mail program opened, as no
    // result of OpenUrl is used here.
    outbox.Post("support", address, body);
    ShowInfoMessage(contexts, Translate("Settings/Support"),
                    Translate("Settings", "SupportText", address, outbox.folder().string()));
}

class WriteUsSettingsView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // Clicks during a running task are ignored, so waiting for the ID can't lead to two
            // mails. The empty task that writing_ starts with has to count as over, or the first
            // click would do nothing.
            if (writing_.isOver()) writing_ = WriteSupportMail(contexts());
        });
    }
    host::Child<PrismButton> button_{*this, "Button"};
    host::Task<> writing_;
};

HOST_BEHAVIOUR(WriteUsSettingsView);

} // namespace
