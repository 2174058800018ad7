// Colors: the interface wears those of what is played: the normal game, the weekly race, or a story event.
#pragma once

#include "ecs/contexts.h"
#include "host/data/record.h"

struct UiColorConfig {
    host::Color ButtonActive;
    host::Color UiBackground;
    host::Color UiBackgroundHighlight;
    void Describe(auto& f)
    {
        f("ButtonActive", ButtonActive)("UiBackground", UiBackground)("UiBackgroundHighlight", UiBackgroundHighlight);
    }
};

struct UiColorConfigs {
    UiColorConfig Default;
    UiColorConfig Teal;
    UiColorConfig Candy;
    UiColorConfig Steampunk;
    UiColorConfig DeepSea;
    UiColorConfig DeepSpace;
    UiColorConfig Chess;
    void Describe(auto& f)
    {
        f("Default", Default)("Teal", Teal)("Candy", Candy)("Steampunk", Steampunk)("DeepSea", DeepSea)(
            "DeepSpace", DeepSpace)("Chess", Chess);
    }
};

/// nullptr for an event without colours of its own.
const UiColorConfig* TryGetEventColorConfig(const GameContext& game, std::string_view eventName);
const UiColorConfig* TryGetEventColorConfig(const GameContext& game, const GameEntity& event);
/// Of a story, which has its own.
const UiColorConfig& GetStoryColorConfig(const GameEntity& story);
/// Of the event that is being played.
const UiColorConfig* TryGetCurrentEventColorConfig(const GameContext& game);
/// Of the present game mode.
const UiColorConfig& GetCurrentColorConfig(const GameContext& game);
/// What the present game mode has in place of a colour of the normal game; any other stays.
host::Color inCurrentColors(const GameContext& game, host::Color normal);

/// Of cards, items and all else that is more or less rare.
host::Color GetColor(Rarity rarity);
