// Sightings: the templates that the monkey has seen.
#pragma once

#include "host/scene/object_ref.h"

#include <set>
#include <string>

/// It must be made before the game.
class Sightings {
public:
    Sightings();
    ~Sightings();

    /// Notes everything that is visible at this moment.
    void Look();
    /// Paths of templates that a player can meet.
    std::vector<std::string> unseen() const;

private:
    struct Made {
        host::ObjectRef root;
        std::string path;
    };
    std::vector<std::string> all_;
    std::set<std::string> seen_;
    std::vector<Made> hidden_;
};
