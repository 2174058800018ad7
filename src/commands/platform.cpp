/*
 * Drives two dialogs that scripts normally answer by themselves: it shows a page of the consent
 * dialog, and signs in with a local profile. Both work by replacing a callback of the host.
 */
#include "account/operations.h"
#include "commands/commands.h"
#include "host/outside/outside.h"
#include "platform/consent_view.h"

namespace {

void AskForConsent(Contexts&, const Arguments& words)
{
    const bool isFirst = words.Choice(0, {"first", "second"}) == 0;
    host::ConsentPlatform& platform = host::outside().consent;
    // Stays in place after the command, so later requests for consent show the dialog as well.
    platform.show = ShowConsentLayer;
    const auto closed = [](const auto&) {};
    isFirst ? platform.ShowFirstLayer(closed) : platform.ShowSecondLayer(closed);
}

void SignIn(Contexts& contexts, const Arguments& words)
{
    // With a user signed in already, the command does nothing, whichever profile was named.
    if (HasUser()) return;
    host::Profiles& profiles = host::outside().profiles;
    // Answers the question with yes for this sign-in only. The former callback is kept and put
    // back once the operation has finished, which is frames later, not when this function returns.
    const auto ask = std::exchange(profiles.ask, [](int, const auto& answer) { answer(true); });
    SignInWithProvider(contexts,
                       words.size() > 0 && words.Integer(0, 1, 2) == 2 ? AuthProvider::Games : AuthProvider::Library)
        .Then([&profiles, ask](const auto&) { profiles.ask = ask; });
}

const SetupCommands kPlatformCommands{
    {"consent first|second", "shows this page of the consent dialog, which a script skips otherwise", AskForConsent},
    {"signin [PROFILE]", "signs in with local profile 1 or 2, with cloud save on; takes a few frames", SignIn},
};

} // namespace
