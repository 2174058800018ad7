// A drawing and the pictures that the game needs of it.
#pragma once

#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

struct Box {
    double x = 0, y = 0, w = 0, h = 0;
};

enum class Tone { Drawn, White, Grey };

struct Picture {
    std::string name; // as the game asks for it
    std::string art;
    std::string style;
    Box region;       // of the drawing that is needed
    Box frame;        // the whole drawing
    double units = 1; // of the game for each length of the drawing
    double scale = 1; // pixels for a unit of the game
    Tone tone = Tone::Drawn;
};

/// The look of white and grey pictures, which only effects need.
inline constexpr const char* kTwins = "twins";

struct Pictures {
    /// By what they are needed for: "player", "enemy-undead", kTwins; "" when there is only one look.
    std::map<std::string, std::vector<Picture>> looks;
    /// How the parts of a puppet hang together, for the index.
    std::string parts;
};

/// `name` is that of the file below art/, without ending; `ages` has the colours of each age. `grey` asks for grey
/// twins; puppets have them always.
Pictures picturesOf(const std::string& name, const std::string& svg, const nlohmann::json& ages, bool grey);

/// With a space before it, as it stands in the index.
std::string text(double number);
