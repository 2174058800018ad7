// Account operations: what the account's popups ask for, from the sign-in to the cloud's copy of the savegame. They run
// to their end even when the popup closes first.
#pragma once

#include "account/providers.h"
#include "platform/sign_in.h"

enum class SignInResult {
    SignedIn,
    Refused,
    NoCloudSave,
    Cancelled, ///< a restart comes first, or the question about the former account's progress is open or was closed
};

/// The provider of the last platform sign-in on this device; logging out doesn't forget it.
std::optional<AuthProvider> lastAuthProvider();

// These turn the cloud's copy on. Where that fails, only a new account stays signed in.
host::Task<SignInResult> SignInWithProvider(Contexts& contexts, AuthProvider provider);
host::Task<SignInResult> SignInWithEmail(Contexts& contexts, std::string email, std::string password);
host::Task<SignInResult> SignUpWithEmail(Contexts& contexts, std::string email, std::string password);

/// Progress that has reached the cloud makes room for a new game; progress without a copy stays. When the last upload
/// fails, it returns false and changes nothing.
host::Task<bool> LogOut(Contexts& contexts);
/// With all progress. The cloud's copy stays off, whatever follows.
host::Task<DeleteAccountResult> DeleteAccount(Contexts& contexts);
