// CrowdView: a unit that isn't in close combat is drawn beside the friends that would hide it, so that an army shows
// its faces and not a column of hats. Only the drawing moves; no rule sees it.

#include "battle/units/units.h"
#include "host/world/physics.h"
#include "ui/view.h"

namespace {

ecs::Group<GameEntity>& CrowdOf(GameContext& game)
{
    return game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Rigidbody()).NoneOf(GameMatcher::Boss()));
}

class CrowdView final : public GamePrismView, public host::IFrame {
    struct Member {
        host::Body* body;
        host::Vec2 place; // as it is drawn
        bool mayStep;
    };

    void Setup() override { units_ = &CrowdOf(contexts().game); }

    void OnFrame(float seconds) override
    {
        if (!isLinked()) return;
        for (const bool isPlayer : {true, false}) {
            Gather(isPlayer);
            Spread(seconds);
        }
        DuckBars(seconds);
    }
    /// A bar that would cover the face of a unit behind it moves down onto its owner's hat.
    void DuckBars(float seconds)
    {
        constexpr host::Vec2 kHalfBar{0.55f, 0.13f};
        constexpr float kDrop = 0.3f;    // more would hide a rider's own face
        constexpr float kQuickness = 12; // a second
        FindFaces();
        for (const GameEntity& unit : *units_) {
            if (!unit.hasEffectPosition() || unit.hp() >= unit.maxHp()) continue;
            host::Object* bar = unit.gameObjectLink()->FindChild("HpBar");
            if (!bar) continue;
            const host::Vec2 usual = unit.effectPosition();
            const bool ducks = IsOnAFace(unit.gameObjectLink()->position() + usual, kHalfBar);
            const float wanted = usual.y - (ducks ? kDrop : 0);
            bar->SetPosition({usual.x, host::Lerp(bar->position().y, wanted, std::min(seconds * kQuickness, 1.f))});
        }
    }
    void FindFaces()
    {
        constexpr float kFaceHeight = 0.58f; // of the way from the feet to the bar
        faces_.clear();
        for (const GameEntity& unit : *units_) {
            if (!unit.hasEffectPosition()) continue;
            const host::Vec2 feet = unit.rigidbody()->position() + unit.rigidbody()->shownAside;
            faces_.push_back(feet + host::Vec2{0, kFaceHeight * unit.effectPosition().y});
        }
    }
    bool IsOnAFace(host::Vec2 place, host::Vec2 reach) const
    {
        constexpr host::Vec2 kHalfFace{0.45f, 0.35f};
        return std::ranges::any_of(faces_, [=](host::Vec2 face) {
            const host::Vec2 way = face - place;
            return std::abs(way.x) < reach.x + kHalfFace.x && std::abs(way.y) < reach.y + kHalfFace.y;
        });
    }
    void Spread(float seconds)
    {
        constexpr float kFarthest = 0.7f, kQuickness = 4; // world units, and a second
        for (const Member& member : members_) {
            float& aside = member.body->shownAside.x;
            const float wanted = member.mayStep ? std::clamp(PressureOn(member), -kFarthest, kFarthest) : 0;
            aside = host::Lerp(aside, wanted, std::min(seconds * kQuickness, 1.f));
        }
    }

    void Gather(bool isPlayer)
    {
        members_.clear();
        for (const GameEntity& unit : *units_) {
            if (unit.isPlayer() != isPlayer || IsHeld(unit) || unit.isIgnore()) continue;
            host::Body& body = *unit.rigidbody();
            members_.push_back({&body, body.position() + body.shownAside, !IsInCloseCombat(unit)});
        }
    }
    /// Units in close combat stay in place, so that their blows are seen to land.
    static bool IsInCloseCombat(const GameEntity& unit)
    {
        constexpr float kArmsLength = 3.2f;
        const GameEntity* target = unit.targetOr(nullptr).get();
        if (!target) return false;
        if (unit.unitType() != UnitType::Ranged && unit.isTargetInAttackRange()) return true;
        return host::Distance(unit.rigidbody()->position(), target->rigidbody()->position()) < kArmsLength;
    }

    /// Along the road, away from the friends that cover the unit or are covered by it.
    float PressureOn(const Member& member) const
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
    std::vector<host::Vec2> faces_;
};

HOST_BEHAVIOUR(CrowdView);

} // namespace
