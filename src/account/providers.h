// Sign-in providers: platforms that prove who their user is, without a password.
#pragma once

#include "host/scene/task.h"

#include <string>

class Contexts;

/// A sign-in library, a games service and the vendor of the device, in the order of the local profiles that replace
/// them. The vendor's is offered only where the others aren't.
enum class AuthProvider { Library, Games, Vendor };

/// The preference with the stored name of the provider that was used last.
inline constexpr char kAuthProviderKey[] = "AuthProvider";

/// As the preferences and the savegame keep it.
std::string_view StoredName(AuthProvider provider);
/// As the player reads it.
std::string DisplayName(AuthProvider provider);

/// Signs the present user out first. False when the platform, or the player, refuses. Popups call SignInWithProvider
/// instead, which also turns the cloud's copy on.
host::Task<bool> LogInWithProviderAsync(Contexts& contexts, AuthProvider provider);
