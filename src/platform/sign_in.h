// Sign-in: the only way to the hosted accounts, which make a player known on all devices. Failures are logged, and
// returned as false without a reason.
#pragma once

#include "host/outside/accounts.h"

#include <string>

class Contexts;

enum class DeleteAccountResult : int32_t { Success, RequiresRecentLogin, Failure };

bool HasUser();
std::string UserId(); ///< empty when nobody is signed in

/// Logs the new account in too.
host::Task<bool> SignUpAsync(Contexts& contexts, std::string email, std::string password);
host::Task<bool> LogInAsync(Contexts& contexts, std::string email, std::string password);
host::Task<bool> SignInWithCredentialAsync(Contexts& contexts, host::Credential credential);
host::Task<bool> SendPasswordResetEmailAsync(std::string email);
host::Task<DeleteAccountResult> DeleteCurrentUserAsync(Contexts& contexts);
bool LogOutCurrentUser(Contexts& contexts);

/// Asks whether the account still exists. Unlike the others it throws, also when nobody is signed in.
host::Task<> EnsureSignedInAsync();
