// Sightings: which templates the monkey has had before its eyes.
#pragma once

#include "host/scene/object_ref.h"

#include <set>
#include <string>

/// It must be there before the game is.
class Sightings {
public:
    Sightings();
    ~Sightings();

    /// Takes note of all that shows at this moment.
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
