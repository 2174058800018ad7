// Accounts, hosted elsewhere, by which a player is known on all devices.
#pragma once

#include "host/data/date_time.h"
#include "host/scene/task.h"

#include <filesystem>

namespace host {

struct AccountError : std::runtime_error {
    enum Code {
        InvalidCredential = 4,
        Disabled = 5,
        AddressTaken = 8,
        RecentLoginNeeded = 9,
        InvalidAddress = 11,
        WrongPassword = 12,
        NoSuchUser = 14,
        Network = 19,
    };
    explicit AccountError(Code code) : runtime_error("account error " + std::to_string(code)), code(code) {}
    Code code;
};

class Connection;
class Fields;
class Outbox;

/// A platform's proof of who its user is (see profiles.h).
struct Credential {
    std::string provider;
    std::string token;
    std::string rawNonce = {}; ///< for a token that contains its hash
};

struct AccountUser {
    std::string Id;
    std::optional<std::string> Email;
    bool IsAnonymous = false;
    std::string IdToken = {}; ///< proves to the backend who the player is: a secret
    void Describe(Fields& fields);
};

/// The local ones lie in a folder that several devices may share. The device remembers who is signed in.
class Accounts {
public:
    Accounts(std::filesystem::path folder, const Outbox& outbox, const Connection& connection)
        : folder_(std::move(folder)),
          outbox_(outbox),
          connection_(connection)
    {}

    const std::optional<AccountUser>& currentUser();

    // Tasks fail with an AccountError.
    Task<> Create(std::string email, std::string password); ///< signs in too
    Task<> SignIn(std::string email, std::string password);
    /// Signs in the user of a platform; the first time creates the account.
    Task<> SignInWith(Credential credential);
    /// Sends the letter, with a password that is valid once in place of its "{0}". The old password stays valid:
    /// anybody may ask for a reset.
    Task<> SendPasswordReset(std::string email, std::string letter);
    Task<> Reload();
    Task<> Delete(); ///< allowed only soon after signing in
    void SignOut();

    std::function<void()> beforeLeaving; ///< the game calls it while the user's token is still valid
    std::function<void(const std::string& userId)> onDeleted;

private:
    Task<> Reach() const;
    std::filesystem::path FileOf(std::string_view login) const;
    /// Addresses in capital letters are the same. Old accounts that were saved with capitals are still found as typed.
    std::filesystem::path FileOfAddress(const std::string& email) const;
    void Enter(AccountUser user);

    std::filesystem::path folder_;
    const Outbox& outbox_;
    const Connection& connection_;
    std::optional<AccountUser> user_;
    bool isKnown_ = false; // whether user_ was read
    DateTime signedInAt_;
};

} // namespace host
