// Colors: the interface has those of what is played: the normal game, the weekly race, or a story event.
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
    UiColorConfig Steampunk; ///< unused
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
/// The colours of a story; each story has some.
const UiColorConfig& GetStoryColorConfig(const GameEntity& story);
/// The colours of the event that is being played.
const UiColorConfig* TryGetCurrentEventColorConfig(const GameContext& game);
/// The colours of the present game mode.
const UiColorConfig& GetCurrentColorConfig(const GameContext& game);
/// The present game mode's version of a colour of the normal game; any other colour stays.
host::Color InCurrentColors(const GameContext& game, host::Color normal);

/// The colour of this rarity, for cards, items and so on.
host::Color GetColor(Rarity rarity);
