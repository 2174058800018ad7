/*
 * Gets proof of identity from a provider and signs its user in. LogInWithProviderAsync signs out
 * the present user, chooses one of three asking functions by the enum's value and hands the
 * resulting credential to the accounts. An empty credential means a refusal and an exception an
 * unexpected failure; both end as false.
 */
#include "account/providers.h"

#include "app/logging.h"
#include "app/strings.h"
#include "app/translate.h"
#include "host/data/crypto.h"
#include "host/outside/outside.h"
#include "platform/sign_in.h"

namespace {

constexpr double kPollSeconds = 0.1;
constexpr size_t kNonceLength = 32;

/// Nothing when the player refuses.
using Vouching = host::Task<std::optional<host::Credential>>;

Vouching AskLibrary()
{
    host::SignInLibrary& library = host::outside().profiles.library;
    // Only starts the sign-in. Its end is found by polling ten times a second, and whether it
    // succeeded is asked afterwards.
    library.SignIn();
    while (library.isLoading()) co_await host::Delay(kPollSeconds);
    if (!library.isSignedIn()) co_return std::nullopt;
    co_return host::Credential{std::string(StoredName(AuthProvider::Library)), library.userToken()};
}

Vouching AskGamesService()
{
    host::GamesService& games = host::outside().profiles.games;
    Logger::Log("Google Play Games user login was requested!");
    auto status = games.Authenticate();
    // Any result but success leads to a second, manual attempt, and only its failure counts as a
    // refusal.
    if (co_await status != host::GamesService::Status::Success) {
        Logger::Log("Google Play Games user login retry!");
        status = games.AuthenticateManually();
        if (co_await status != host::GamesService::Status::Success) co_return std::nullopt;
    }
    auto asked = games.RequestServerAuthCode();
    const std::string& code = co_await asked;
    // A success without a code is no proof for the accounts, so it is treated like a refusal.
    if (code.empty()) co_return std::nullopt;
    co_return host::Credential{std::string(StoredName(AuthProvider::Games)), code};
}

std::string GenerateRandomString(size_t length)
{
    constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    std::string text = host::SecretBytes(length);
    for (char& c : text) c = kAlphabet[uint8_t(c) % kAlphabet.size()]; // 64 divides 256: all letters are equally likely
    return text;
}

std::string NameOf(host::VendorSignIn::Error error)
{
    constexpr const char* kNames[] = {"Unknown", "Canceled", "InvalidResponse", "NotHandled", "Failed"};
    // The names follow the enum from Unknown on, without gaps: Unknown + 1 gives "Canceled". A new
    // error needs its name at the same place.
    return kNames[int(error) - int(host::VendorSignIn::Error::Unknown)];
}

/// The vendor sees only the nonce's hash, so that nobody else can use a stolen token.
Vouching AskVendor()
{
    Logger::Log("Apple user login was requested!");
    const std::string nonce = GenerateRandomString(kNonceLength);
    const host::Completion<std::optional<host::Credential>> vouched;
    // The callback holds copies of the nonce and the completion, because it may run after this
    // function has returned.
    host::outside().profiles.vendor.SignIn(host::ToHex(host::Sha256(nonce)), [=](const auto& answer) {
        Logger::Log(answer.error ? "Apple Login failed " + NameOf(*answer.error)
                                 : "Apple user signed in successfully!");
        std::optional<host::Credential> credential;
        // The nonce itself travels with the token, so that whoever checks the token can compare
        // its hash.
        if (!answer.error) credential = {std::string(StoredName(AuthProvider::Vendor)), answer.identityToken, nonce};
        vouched.Complete(credential);
    });
    return vouched.task();
}

} // namespace

std::string_view StoredName(AuthProvider provider)
{
    // In the enum's order. These names are also stored in the preferences, where lastAuthProvider
    // wouldn't recognise a renamed one.
    constexpr std::string_view kNames[] = {"Google", "GooglePlayGames", "Apple"};
    return kNames[size_t(provider)];
}

std::string DisplayName(AuthProvider provider) { return Translate("Settings", "LocalProfileX", int(provider) + 1); }

host::Task<bool> LogInWithProviderAsync(Contexts& contexts, AuthProvider provider)
{
    // Indexed by the enum's value, so the order must match AuthProvider.
    constexpr Vouching (*kAsk[])() = {AskLibrary, AskGamesService, AskVendor};
    // Happens before the provider is asked, so a refusal doesn't bring the former user back.
    LogOutCurrentUser(contexts);
    auto vouched = kAsk[size_t(provider)]();
    try {
        co_await vouched;
    } catch (...) {
        Logger::LogError(host::Format("Could not log in {0} user for unknown reason!", ToLower(StoredName(provider))));
        Logger::LogException(std::current_exception());
        co_return false;
    }
    if (!vouched.result()) co_return false;
    auto signedIn = SignInWithCredentialAsync(contexts, *vouched.result());
    co_return co_await signedIn;
}
