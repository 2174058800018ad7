// SkillFeature: the base of the active skills. The bubble sets `Activate` for a frame. A skill that finds a target is
// `Used` from then on, and `Active` while it acts; one that lasts has a `Timer`.
#pragma once

#include "battle/flow/battle.h"
#include "ecs/bases.h"
#include "host/world/physics.h"
#include "skills/active/active_skills.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

class SkillFeature : public ecs::Feature {
protected:
    using Step = void (*)(GameContext& game, GameEntity& skill);
    SkillFeature(Contexts& contexts, ActiveSkill skill) : contexts_(contexts), skill_(skill) {}

    // Each of these adds a system with this name.
    /// The skill was asked for during the fight, and is neither spent nor acting.
    void OnActivate(std::string name, Step step);
    /// It has begun to act.
    void OnActive(std::string name, Step step);
    /// Its timer has run out. It is no longer `Active` when the step runs.
    void OnTimeUp(std::string name, Step step = nullptr);

private:
    Contexts& contexts_;
    const ActiveSkill skill_;
};

/// Sets `Used` and `Active`.
void Spend(GameEntity& skill);
/// GetCurrentSkillValue of a skill's entity.
double ValueOf(const GameEntity& skill);
/// Whether the skill is in this battle, and acts.
bool IsActing(const GameContext& game, ActiveSkill skill);

inline const SfxConfig& SkillSounds(const GameContext& game) { return game.audioConfig()->SfxConfig; }
inline host::Vec2 PlaceOf(const GameEntity& unit) { return unit.rigidbody()->position(); }

/// The living units of a side, `Player` or `Enemy`, that have none of these flags.
ecs::Group<GameEntity>& UnitsOf(GameContext& game, const ecs::Matcher& side,
                                std::initializer_list<ecs::Matcher> without = {});
/// The player's own soldiers, without the hero, possessed units and decoys.
ecs::Group<GameEntity>& GetSoldiers(GameContext& game);

void MultiplyHp(GameEntity& unit, double factor);
/// Its damage and its hit points.
void MultiplyStrength(GameEntity& unit, double factor);

/// Hits the enemy's units in a circle, in this frame. `effect` is how it looks, or nothing.
void StrikeArea(GameContext& game, host::Vec2 position, float radius, double damage, std::string_view effect = {});
/// The skill's value times the damage of the player's first unit.
double DamageOf(GameContext& game, ActiveSkill skill);
/// The effect named by the skill's config: a template, or for a strike the recipe of its blast.
const std::string& GetEffect(const GameContext& game, ActiveSkill skill);
