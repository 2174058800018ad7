// Accounts, hosted elsewhere, by which a player is known on all devices.
#pragma once

#include "host/data/date_time.h"
#include "host/scene/task.h"

#include <filesystem>

namespace host {

struct AccountError : std::runtime_error {
    enum Code {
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

class Fields;

struct AccountUser {
    std::string Id;
    std::optional<std::string> Email;
    bool IsAnonymous = false;
    void Describe(Fields& fields);
};

/// The local ones lie in a folder that several devices may share. The device remembers who is signed in.
class Accounts {
public:
    explicit Accounts(std::filesystem::path folder) : folder_(std::move(folder)) {}

    const std::optional<AccountUser>& currentUser();

    // Tasks fail with an AccountError.
    Task<> Create(std::string email, std::string password); ///< signs in too
    Task<> SignIn(std::string email, std::string password);
    /// As somebody whom a platform vouches for; his account begins with the first time.
    Task<> SignInWith(std::string provider, std::string userId);
    Task<> SendPasswordReset(std::string email);
    Task<> Reload();
    Task<> Delete(); ///< only soon after signing in
    void SignOut();

private:
    std::filesystem::path fileOf(std::string_view login) const;
    void Enter(AccountUser user);

    std::filesystem::path folder_;
    std::optional<AccountUser> user_;
    bool isKnown_ = false; // whether user_ was read
    DateTime signedInAt_;
};

} // namespace host
