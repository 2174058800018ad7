// Graphic: the base of everything visible.
#pragma once

#include "host/scene/behaviour.h"

namespace host {

class Painter;

/// Drawn with its object: parents before children, siblings in order.
class Graphic : public Behaviour {
public:
    Graphic() : Behaviour(Kind::Graphic) {}

    Color color = kWhite;
    bool catchesTouches = true; ///< whether a finger on it stops here

    /// In the local points of the object, whose rectangle is object().rect().
    virtual void Draw(Painter& painter) = 0;
    void Describe(Fields& fields) override;
};

/// Fades and switches everything below its object.
class CanvasGroup final : public Behaviour {
public:
    CanvasGroup() : Behaviour(Kind::CanvasGroup) {}

    float alpha = 1;
    bool interactable = true; ///< buttons below react
    bool blocksTouches = true;
    void Describe(Fields& fields) override;
};

} // namespace host
