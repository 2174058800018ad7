// A battle without rules, to look at: puppets of both sides walk and fight in their clips.
#pragma once

#include "host/engine.h"

#include <string>

namespace host {

class WorldPlayground final : public Game {
public:
    explicit WorldPlayground(std::string age = "clay", std::string enemyAge = "bronze", int puppets = 200)
        : age_(std::move(age)),
          enemyAge_(std::move(enemyAge)),
          puppets_(puppets)
    {}

    void Start() override;
    void Frame() override {}
    void Pause(bool) override {}
    void Quit() override {}

private:
    const std::string age_;
    const std::string enemyAge_;
    const int puppets_;
};

} // namespace host
