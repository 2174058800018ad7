/*
 * Shows the first or second page of the consent layer on command, with a callback that ignores its
 * argument.
 */
#include "host/outside/outside.h"
#include "pilot/commands.h"
#include "platform/consent_view.h"

namespace {

void AskForConsent(Contexts&, const Arguments& words)
{
    const bool isFirst = words.choice(0, {"first", "second"}) == 0;
    host::ConsentPlatform& platform = host::outside().consent;
    platform.show = ShowConsentLayer;
    platform.ShowLayer(isFirst, !isFirst, [](const auto&) {});
}

const SetupCommands kPlatformCommands{
    {"consent first|second", "shows that page, which a headless game skips", AskForConsent},
};

} // namespace
