// Faces: where the fighters' faces are drawn, so that bars and numbers can keep off them.
#pragma once

#include "ecs/contexts.h"

#include <vector>

class Faces {
public:
    /// Of this moment. Bosses keep their own faces clear.
    void Gather(GameContext& game);

    /// Whether something that reaches so far from its `place` lies on one.
    bool isAnyUnder(host::Vec2 place, host::Vec2 reach) const;
    /// The first place from there upwards at which it doesn't.
    host::Vec2 clearPlace(host::Vec2 place, host::Vec2 reach) const;

private:
    struct Face {
        host::Vec2 middle;
        float overHead; // the height of its owner's bar
        bool isUnder(host::Vec2 place, host::Vec2 reach) const;
    };
    std::vector<Face> faces_; // from the lowest up
};
