// Drawing: turns an SVG into the pictures that the game needs.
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
    std::string name; // the name that the game uses
    std::string art;
    std::string style;
    Box region;       // the part of the drawing that is needed
    Box frame;        // the whole drawing
    double units = 1; // units of the game in one unit of the drawing
    double scale = 1; // pixels for a unit of the game
    Tone tone = Tone::Drawn;
};

/// The look with white and grey pictures, which only effects need.
inline constexpr const char* kTwins = "twins";
/// The ending of looks that no battle needs.
inline constexpr const char* kForMenus = "-menus";

struct Pictures {
    /// By their look: "player", "enemy", kTwins; "" when there is only one.
    std::map<std::string, std::vector<Picture>> looks;
    /// How the parts of a puppet hang together, for the index.
    std::string parts;
};

/// `name` is that of the file below art/, without ending; `ages` has the colours of each age. `grey` asks for grey
/// twins; puppets have them always.
Pictures PicturesOf(const std::string& name, const std::string& svg, const nlohmann::json& ages, bool grey);

/// With a space before it, for the index.
std::string Spaced(double number);
