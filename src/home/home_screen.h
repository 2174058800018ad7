// Home screen reaction: for systems that act when the player comes to the home screen.
#pragma once

#include "ecs/bases.h"

struct HomeScreenReaction : UiReaction {
    explicit HomeScreenReaction(Contexts& all) : UiReaction(all, Gained(UiMatcher::MainScreenType())) {}
    bool Accepts(const UiEntity& screen) const override { return screen.mainScreenType() == MainScreenType::Home; }
};
