// Outcome: shows the player a victory or a defeat.
#pragma once

#include "ages/parade.h"
#include "ecs/contexts.h"
#include "ui/confetti.h"

/// A ribbon over the field, for as long as the session lingers after the fight.
void ShowBattleOutcome(Contexts& contexts);

/// It starts large and shrinks to its size, as if it fell onto the screen.
void DropRibbon(host::Object& ribbon, float seconds);

/// What stands above the panel of a victory: the ribbon drops in, the army hops, and then comes the confetti.
class VictoryHead final : public host::Behaviour {
public:
    /// See Parade::March.
    void Celebrate(const AgeConfig& age, const std::function<bool(int32_t)>& takesPart = nullptr);

private:
    host::Child<Parade> parade_{*this, "."};
    host::Child<host::Object> ribbon_{*this, "Ribbon"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
};
