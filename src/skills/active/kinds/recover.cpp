// Recover: the units that were bought leave the field, and a part of their food comes back.

#include "app/numbers.h"
#include "host/world/draw_order.h"
#include "host/world/particles.h"
#include "skills/active/kinds/kinds.h"

namespace {

// The result is a separate list. RecoverUnits marks these units as dead, which takes them out of
// the group behind GetSoldiers, so it must not walk that group itself.
std::vector<GameEntity*> BoughtUnits(GameContext& game)
{
    std::vector<GameEntity*> units = GetSoldiers(game).entities();
    std::erase_if(units, [](const GameEntity* unit) { return !unit->hasFoodCost(); });
    return units;
}

void CastRecover(GameContext& game, GameEntity& skill)
{
    if (BoughtUnits(game).empty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).RecoverSkill, 0.7f);
    Spend(skill);
}

/// Only shows the amount; RecoverUnits pays it.
void ShowRefund(GameContext& game, host::Vec2 place, int32_t food)
{
    GameEntity& marker = CreateBattleSessionEntity(game);
    marker.AddFoodReward(food);
    marker.AddPosition(place);
    marker.isClaim(true);
    host::PlayEffect("refund", place).object().SetDrawOrder(host::draw_order::kAbove - 1);
}

void RecoverUnits(GameContext& game, GameEntity& skill)
{
    skill.isActive(false);
    int32_t total = 0;
    for (GameEntity* unit : BoughtUnits(game)) {
        // Each unit gives back at least 1: with a value of 0.3, a cost of 10 returns 3, and a cost
        // of 1 would round to 0 but returns 1.
        const int32_t refund = std::max(RoundToInt(ValueOf(skill) * unit->foodCost()), 1);
        total += refund;
        // The unit counts as fallen, so Necromancy collects its place too.
        unit->isDead(true);
        ShowRefund(game, PlaceOf(*unit), refund);
    }
    // Paid in one sum after the loop, so the food changes once.
    game.ReplaceFood(game.food() + total);
}

} // namespace

RecoverActiveSkillFeature::RecoverActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Recover)
{
    OnActivate("RecoverActivateSystem", CastRecover);
    OnActive("RecoverEffectSystem", RecoverUnits);
}
