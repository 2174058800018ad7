/*
 * Signs players in with fixed profiles. Each service passes its own profile number to ask_ and
 * turns the yes or no into its own kind of answer: SignInLibrary into flags, GamesService into the
 * end of a task, VendorSignIn into callbacks that wait for Update.
 */
#include "host/outside/profiles.h"

namespace host {
namespace {

constexpr int kLibraryProfile = 0, kGamesProfile = 1, kVendorProfile = 2;

std::string ProfileToken(int profile) { return "profile-" + std::to_string(profile); }

} // namespace

void SignInLibrary::SignIn()
{
    isLoading_ = true;
    ask_(kLibraryProfile, [this](bool isConfirmed) {
        isLoading_ = false;
        isSignedIn_ = isConfirmed;
    });
}

// Gives profile-0 once confirmed; a later refusal clears the flag and with it the token.
std::string SignInLibrary::userToken() const { return isSignedIn_ ? ProfileToken(kLibraryProfile) : ""; }

Task<GamesService::Status> GamesService::Authenticate()
{
    co_await NextFrame();
    co_return Status::Cancelled;
}

Task<GamesService::Status> GamesService::AuthenticateManually()
{
    const Completion<Status> status;
    ask_(kGamesProfile,
         [status](bool isConfirmed) { status.Complete(isConfirmed ? Status::Success : Status::Cancelled); });
    // Returned while the question may still be open; the callback's copy of `status` ends the
    // task.
    return status.task();
}

Task<std::string> GamesService::RequestServerAuthCode()
{
    co_await NextFrame();
    co_return ProfileToken(kGamesProfile);
}

void VendorSignIn::SignIn(const std::string& hashedNonce, std::function<void(const Answer&)> answered)
{
    ask_(kVendorProfile, [this, hashedNonce, answered = std::move(answered)](bool isConfirmed) {
        const Answer answer =
            isConfirmed ? Answer{{}, ProfileToken(kVendorProfile) + "." + hashedNonce} : Answer{Error::Canceled, {}};
        answers_.push_back([=] { answered(answer); });
    });
}

void VendorSignIn::Update()
{
    // Emptied before the calls: when a callback signs in again, the new answer waits for the next
    // Update.
    for (const auto& answer : std::exchange(answers_, {})) answer();
}

} // namespace host
