/*
 * Runs each account operation as a coroutine around the host's accounts, and turns its outcome
 * into log lines, analytics events and a plain result. Both ways of logging in first drop an
 * anonymous user and then share `FinishLogIn`; signing up ends by logging in with the same address
 * and password. Leaving, by logout or deletion, first calls the host's `beforeLeaving` listener.
 * Failures pass through `LogAccountFailure`, which must run while the exception is still being
 * handled.
 */
#include "platform/sign_in.h"

#include "analytics/tracking_service.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "host/language/texts.h"
#include "host/log.h"
#include "host/outside/outside.h"

namespace {

using host::AccountError;

/// To be called in a catch block. A failure that players often cause is only a warning.
void LogAccountFailure(const char* otherwise, std::initializer_list<AccountError::Code> known = {})
{
    // A code needs an entry here and must also be in the caller's `known` list to become a
    // warning. With the code `WrongPassword`, a login gives a warning, but a password reset, which
    // does not list it, gives an error.
    constexpr std::pair<AccountError::Code, const char*> kWarnings[] = {
        {AccountError::Disabled, "User disabled!"},         {AccountError::InvalidAddress, "Invalid email!"},
        {AccountError::WrongPassword, "Wrong password!"},   {AccountError::NoSuchUser, "User not found!"},
        {AccountError::Network, "Network request failed!"},
    };
    // Rethrowing the caller's exception lets its type be examined here without passing it in.
    // Outside a catch block this `throw` would end the program.
    try {
        throw;
    } catch (const AccountError& error) {
        for (const auto& [code, warning] : kWarnings)
            if (code == error.code && std::ranges::count(known, code)) return host::log().Warning(warning);
    } catch (...) {
    }
    // Reached by foreign exceptions and by account errors that were not expected. The inner
    // handlers have ended by now, so `current_exception` is again the one that the caller is
    // handling.
    Logger::LogError(otherwise);
    Logger::LogException(std::current_exception());
}

// Called before an account is created or a login begins, so that an anonymous session does not
// stay the current one. A user with a real account is left signed in.
void SignOutAnonymousUser()
{
    host::Accounts& accounts = host::outside().accounts;
    if (accounts.currentUser() && accounts.currentUser()->IsAnonymous) accounts.SignOut();
}

// The common end of both logins: waits for a sign-in that the caller has already requested.
// `contexts` is held by reference across the wait and must outlive the task; `failure` is kept as
// a bare pointer, which suits the literals passed in.
host::Task<bool> FinishLogIn(Contexts& contexts, host::Task<> signedIn, AuthenticationMethod method,
                             const char* failure)
{
    Logger::Log("User login was requested!");
    try {
        co_await signedIn;
    } catch (...) {
        LogAccountFailure(failure, {AccountError::Disabled, AccountError::InvalidAddress, AccountError::WrongPassword,
                                    AccountError::NoSuchUser, AccountError::Network});
        co_return false;
    }
    // Only after the wait does `UserId` give the id of the new user, so analytics is told here and
    // before the login is tracked.
    host::outside().analytics.SetUserId(UserId());
    contexts.service.trackingService()->TrackLogin(method);
    Logger::Log("User signed in successfully!");
    co_return true;
}

// Must come before the sign-out or deletion, while the listener can still find the user signed in.
// An unset listener is skipped.
void AnnounceLeaving()
{
    if (const auto& listener = host::outside().accounts.beforeLeaving) listener();
}

} // namespace

// An email or a non-empty id is enough. A user object that has neither counts as nobody.
bool HasUser()
{
    const auto& user = host::outside().accounts.currentUser();
    return user && (user->Email || !user->Id.empty());
}

std::string UserId()
{
    const auto& user = host::outside().accounts.currentUser();
    return user ? user->Id : "";
}

// The result is that of the login at the end, so false can also mean that the account was created
// but the login failed.
host::Task<bool> SignUpAsync(Contexts& contexts, std::string email, std::string password)
{
    SignOutAnonymousUser();
    Logger::Log("User account creation was requested!");
    // Address and password are passed on unmoved, because the login below needs them again.
    auto created = host::outside().accounts.Create(email, password);
    try {
        co_await created;
    } catch (...) {
        // No codes are listed as known, so every failure to create an account is logged as an
        // error.
        LogAccountFailure("Could not sign up user!");
        co_return false;
    }
    contexts.service.trackingService()->TrackAccountCreated(AuthenticationMethod::Email);
    host::outside().analytics.MeasureConversionOnDevice(email);
    Logger::Log("User account created successfully!");
    auto loggedIn = LogInAsync(contexts, std::move(email), std::move(password));
    co_return co_await loggedIn;
}

// Not a coroutine itself: the anonymous user is signed out and the sign-in requested before the
// task is returned to the caller.
host::Task<bool> LogInAsync(Contexts& contexts, std::string email, std::string password)
{
    SignOutAnonymousUser();
    return FinishLogIn(contexts, host::outside().accounts.SignIn(std::move(email), std::move(password)),
                       AuthenticationMethod::Email, "Could not log in user for unknow reason!");
}

host::Task<bool> SignInWithCredentialAsync(Contexts& contexts, host::Credential credential)
{
    SignOutAnonymousUser();
    // The reports have always listed every platform under this method.
    return FinishLogIn(contexts, host::outside().accounts.SignInWith(std::move(credential)),
                       AuthenticationMethod::Apple, "Could not log in user for unknown reason!");
}

host::Task<bool> SendPasswordResetEmailAsync(std::string email)
{
    Logger::Log("Password reset email requested!");
    const std::string letter(host::texts().Entry("Settings", "PasswordResetLetter"));
    auto sent = host::outside().accounts.SendPasswordReset(std::move(email), letter);
    try {
        co_await sent;
    } catch (...) {
        // A wrong or disabled account is not expected for a reset, so those codes would be logged
        // as errors.
        LogAccountFailure("Could not send password reset email!",
                          {AccountError::InvalidAddress, AccountError::NoSuchUser, AccountError::Network});
        co_return false;
    }
    Logger::Log("Password reset email was sent!");
    co_return true;
}

// A refusal for want of a recent login has its own result and is not logged as a failure, so that
// the caller can ask the player to log in and try again.
host::Task<DeleteAccountResult> DeleteCurrentUserAsync(Contexts& contexts)
{
    Logger::Log("User account deletion was requested!");
    // The listener runs before the outcome is known, hence also when the deletion is then refused.
    AnnounceLeaving();
    auto deleted = host::outside().accounts.Delete();
    try {
        co_await deleted;
    } catch (const std::exception& error) {
        // The cast gives nullptr for any other kind of exception, which then counts as an ordinary
        // failure.
        const auto* refusal = dynamic_cast<const AccountError*>(&error);
        if (refusal && refusal->code == AccountError::RecentLoginNeeded)
            co_return DeleteAccountResult::RequiresRecentLogin;
        LogAccountFailure("Could not delete user!");
        co_return DeleteAccountResult::Failure;
    }
    contexts.service.trackingService()->TrackAccountDeleted();
    Logger::Log("User account deleted successfully!");
    co_return DeleteAccountResult::Success;
}

bool LogOutCurrentUser(Contexts& contexts)
{
    Logger::Log("User logout was requested!");
    try {
        AnnounceLeaving();
        // Tracked while the user is still signed in; after `SignOut` the event would have no
        // current user. If anything in this block throws, the result is false.
        contexts.service.trackingService()->TrackLogout();
        host::outside().accounts.SignOut();
        Logger::Log("User logged out successfully!");
        return true;
    } catch (...) {
        LogAccountFailure("Could not log out user!");
        return false;
    }
}

host::Task<> EnsureSignedInAsync()
{
    // Checked first, so that the reload is requested only when there is a user. Neither this error
    // nor one from the reload is caught here.
    if (!HasUser()) throw std::runtime_error("No user registered");
    auto reloaded = host::outside().accounts.Reload();
    co_await reloaded;
}
