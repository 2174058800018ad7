// League hints: bubbles that grow out of the league's button. Each is an entity that is `Pending` until it is known
// whether it has something to say, `Active` when it has, and `Visible` while it is the one that shows.
#pragma once

#include "ecs/system.h"

class Contexts;

class VanguardLeaguesBubblesFeature final : public ecs::Feature {
public:
    explicit VanguardLeaguesBubblesFeature(Contexts& contexts);
};
