// Profiles: the three ways in which a platform proves who its user is. Here each is a profile on this computer, which
// the player confirms on a sheet.
#pragma once

#include "host/scene/task.h"

#include <functional>
#include <string>
#include <vector>

namespace host {

/// Draws the sheet for a profile, counted from 0, and calls back once with the player's answer.
using AskForProfile = std::function<void(int profile, std::function<void(bool isConfirmed)> answer)>;

/// Has no callbacks: the game asks for its state in each frame.
class SignInLibrary {
public:
    explicit SignInLibrary(const AskForProfile& ask) : ask_(ask) {}

    void SignIn();
    bool isLoading() const { return isLoading_; }
    bool isSignedIn() const { return isSignedIn_; }
    std::string userToken() const;

private:
    const AskForProfile& ask_;
    bool isLoading_ = false;
    bool isSignedIn_ = false;
};

class GamesService {
public:
    enum class Status { Success, InternalError, Cancelled };

    explicit GamesService(const AskForProfile& ask) : ask_(ask) {}

    Task<Status> Authenticate(); ///< without asking the player; the local one always refuses
    Task<Status> AuthenticateManually();
    Task<std::string> RequestServerAuthCode();

private:
    const AskForProfile& ask_;
};

/// Calls back only from within `Update`.
class VendorSignIn {
public:
    enum class Error { Unknown = 1000, Canceled, InvalidResponse, NotHandled, Failed };
    struct Answer {
        std::optional<Error> error;
        std::string identityToken; ///< bound to the nonce
    };

    explicit VendorSignIn(const AskForProfile& ask) : ask_(ask) {}

    void SignIn(const std::string& hashedNonce, std::function<void(const Answer&)> answered);
    void Update();

private:
    const AskForProfile& ask_;
    std::vector<std::function<void()>> answers_;
};

struct Profiles {
    /// Until somebody draws the sheet, every profile is refused.
    AskForProfile ask = [](int, const auto& answer) { answer(false); };

    SignInLibrary library{ask};
    GamesService games{ask};
    VendorSignIn vendor{ask};
};

} // namespace host
