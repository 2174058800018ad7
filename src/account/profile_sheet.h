// Profile sheet: the replacement for a platform's own sign-in dialog. It says clearly what a local profile is.
#pragma once

#include "account/providers.h"

class UiContext;

/// `answer` is called once, with false however else the sheet ends.
void OpenProfileSheet(UiContext& ui, AuthProvider provider, std::function<void(bool isConfirmed)> answer);

/// The picture of the profile that replaces this provider.
std::string ProfilePicture(AuthProvider provider);
