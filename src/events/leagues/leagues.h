// Vanguard leagues: each week fifty players collect trophies in the main game; the best move up, the last move down.
// The event's entity is `Disabled` while nobody is signed in.
#pragma once

#include "ecs/system.h"

class Contexts;

/// On the home screen, top right; the hints hang on it.
inline constexpr char kLeagueButtonView[] = "VanguardLeaguesEventBubble Variant";

/// What a touch on the league's button does: a day's reward if one waits, or else the table.
void OpenMostRelevantEventPopup(Contexts& contexts);

class VanguardLeaguesFeature final : public ecs::Feature {
public:
    explicit VanguardLeaguesFeature(Contexts& contexts);
};
