// CrowdView: who isn't at arm's length with an opponent steps out from behind his friends, so that an army shows its
// faces and not a column of hats. Only what is drawn moves; no rule sees it.

#include "battle/units/units.h"
#include "host/world/physics.h"
#include "ui/view.h"

namespace {

class CrowdView final : public GamePrismView, public host::IFrame {
    struct Member {
        host::Body* body;
        host::Vec2 place; // as it is drawn
        bool mayStep;
    };

    void Setup() override
    {
        units_ = &contexts().game.GetGroup(
            ecs::AllOf(GameMatcher::Unit(), GameMatcher::Rigidbody()).NoneOf(GameMatcher::Boss()));
    }

    void OnFrame(float seconds) override
    {
        if (!isLinked()) return;
        for (const bool isPlayer : {true, false}) {
            Gather(isPlayer);
            Spread(seconds);
        }
    }
    void Spread(float seconds)
    {
        constexpr float kFarthest = 0.7f, kQuickness = 4; // world units, and a second
        for (const Member& member : members_) {
            float& aside = member.body->shownAside.x;
            const float wanted = member.mayStep ? std::clamp(pressureOn(member), -kFarthest, kFarthest) : 0;
            aside = host::lerp(aside, wanted, std::min(seconds * kQuickness, 1.f));
        }
    }

    void Gather(bool isPlayer)
    {
        members_.clear();
        for (const GameEntity& unit : *units_) {
            if (unit.isPlayer() != isPlayer || isHeld(unit) || unit.isIgnore()) continue;
            host::Body& body = *unit.rigidbody();
            members_.push_back({&body, body.position() + body.shownAside, !isInCloseCombat(unit)});
        }
    }
    /// Blows must be seen to land.
    static bool isInCloseCombat(const GameEntity& unit)
    {
        constexpr float kArmsLength = 3.2f;
        const GameEntity* target = unit.hasTarget() ? unit.target().get() : nullptr;
        if (!target) return false;
        if (unit.unitType() != UnitType::Ranged && unit.isTargetInAttackRange()) return true;
        return host::distance(unit.rigidbody()->position(), target->rigidbody()->position()) < kArmsLength;
    }

    /// Along the road, away from the friends that he covers or that cover him.
    float pressureOn(const Member& member) const
    {
        constexpr host::Vec2 kFigure{1.3f, 2.1f};
        constexpr float kStrength = 2.5f, kBlur = 0.25f;
        float pressure = 0;
        for (const Member& other : members_) {
            const host::Vec2 way = member.place - other.place;
            if (std::abs(way.x) >= kFigure.x || std::abs(way.y) >= kFigure.y) continue;
            const float across = 1 - std::abs(way.x) / kFigure.x, along = 1 - std::abs(way.y) / kFigure.y;
            pressure += std::clamp(way.x / kBlur, -1.f, 1.f) * across * std::sqrt(along);
        }
        return pressure * kStrength;
    }

    ecs::Group<GameEntity>* units_ = nullptr;
    std::vector<Member> members_; // of one side
};

HOST_BEHAVIOUR(CrowdView);

} // namespace
