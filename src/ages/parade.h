// Parade: the units of an age come on stage and hop, one after the other.
#pragma once

#include "ages/unit_picture.h"

#include <array>

struct AgeConfig;

/// Its pictures are "Fighter", "Shooter" and "Heavy".
class Parade final : public host::Behaviour {
public:
    /// After so many seconds. `takesPart` gets the index of each unit; without it all take part.
    void March(const AgeConfig& age, float delay, const std::function<bool(int32_t)>& takesPart = nullptr);

private:
    std::array<host::Child<UnitPicture>, 3> pictures_{{{*this, "Fighter"}, {*this, "Shooter"}, {*this, "Heavy"}}};
};
