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

/// A platform's word for its user (see profiles.h).
struct Credential {
    std::string provider;
    std::string token;
    std::string rawNonce = {}; ///< where the token is bound to its hash
};

struct AccountUser {
    std::string Id;
    std::optional<std::string> Email;
    bool IsAnonymous = false;
    std::string IdToken = {}; ///< proves him to the backend: a secret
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
    /// As somebody whom a platform vouches for; his account begins with the first time.
    Task<> SignInWith(Credential credential);
    /// Posts the letter, with a password that is valid once in place of its "{0}". The old one stays valid: anybody may
    /// ask for a reset.
    Task<> SendPasswordReset(std::string email, std::string letter);
    Task<> Reload();
    Task<> Delete(); ///< only soon after signing in
    void SignOut();

    std::function<void()> beforeLeaving; ///< for the game to call while the user's token still counts
    std::function<void(const std::string& userId)> onDeleted;

private:
    Task<> Reach() const;
    std::filesystem::path fileOf(std::string_view login) const;
    /// Capital letters make no other address. Accounts that were once filed with them are still found as typed.
    std::filesystem::path fileOfAddress(const std::string& email) const;
    void Enter(AccountUser user);

    std::filesystem::path folder_;
    const Outbox& outbox_;
    const Connection& connection_;
    std::optional<AccountUser> user_;
    bool isKnown_ = false; // whether user_ was read
    DateTime signedInAt_;
};

} // namespace host
