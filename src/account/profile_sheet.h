// Profile sheet: what stands in for a platform's own sign-in dialog. It says plainly what a local profile is.
#pragma once

#include "account/providers.h"

class UiContext;

/// `answer` is called once, with false however else the sheet ends.
void OpenProfileSheet(UiContext& ui, AuthProvider provider, std::function<void(bool isConfirmed)> answer);

/// Of the profile that stands in for this provider.
std::string profilePicture(AuthProvider provider);
