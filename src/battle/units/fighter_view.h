// Fighter view: how the puppet of a unit or a boss fights.
#pragma once

#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "ui/view.h"

/// Walks, strikes and cheers with its entity. When the blow lands in the clip of an attack, the attack lands.
class FighterView : public GamePrismView, public host::IFrame, public host::IClipEvents {
public:
    void OnFrame(float seconds) override;
    void OnClipHit(const host::PuppetClip& clip) override;

protected:
    void Setup() override;
    host::Puppet& puppet() const { return *puppet_; }

private:
    virtual std::string_view attackClip() const = 0; ///< empty: it has no attack yet
    virtual float attackSeconds() const = 0;
    virtual host::Vec2 attackPoint() const { return puppet_->attackPoint(); }

    bool IsAttack(const host::PuppetClip& clip) const;
    bool hasWon() const;
    void Thaw();
    void StandSteady(float seconds);

    host::Child<host::Puppet> puppet_{*this, "."};
    host::Child<host::Body> body_{*this, "."};
    host::Vec2 velocity_;            // smoothed
    std::optional<host::Vec2> seen_; // where it is drawn
};
