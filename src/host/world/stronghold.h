// A stronghold of paper: whole, damaged, falling, in ruins.
#pragma once

#include "host/draw/atlas.h"
#include "host/scene/behaviour.h"
#include "host/scene/object_ref.h"

#include <array>

namespace host {

class Figure;
struct PartPose;

/// Its back stands behind all units and its front before them, so that they march out of its gate. Both are objects
/// below its own.
class Stronghold final : public Behaviour {
public:
    enum class State : uint8_t { Intact, Damaged, Destroyed };

    void Describe(Fields& fields) override;
    /// "world/bases/clay"
    void SetPicture(std::string_view name, Side side);
    void SetState(State state);

    /// Lights up when hit, from 0 to 1.
    void SetFlash(float strength);
    /// From 0, when it stands, to 1, when only its ruin is left.
    void SetFall(float part);
    /// Another way to fall: it turns, stretches and fades about its foot as a puppet would, and leaves its ruin.
    void SetPose(const PartPose& pose);

    void OnWake() override;

private:
    using Layers = std::array<Figure*, 2>; // back and front
    void Show(const Layers& layers, State state);

    std::string picture_;
    Side side_ = Side::Player;
    State state_ = State::Intact;
    Layers whole_{};
    Layers ruin_{};
    ObjectRef scenery_;
};

} // namespace host
