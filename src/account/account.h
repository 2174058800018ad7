// Account: keeps the app's flag `LoggedIn` and the cloud's copy of the savegame in step with who is signed in, and
// reminds players who aren't.
#pragma once

#include "ecs/system.h"

class Contexts;
class UiContext;

void OpenSignUpPopup(UiContext& ui);

class AuthFeature final : public ecs::Feature {
public:
    explicit AuthFeature(Contexts& contexts);
};
