// Set-up commands of skills.

#include "app/lists.h"
#include "commands/commands.h"
#include "config/active_skills_config.h"
#include "config/unit_skills_config.h"
#include "gacha/gacha.h"
#include "gacha/slots.h"
#include "savegame/records/savegame.h"
#include "skills/active/active_skills.h"
#include "skills/unit/unit_skills.h"

#include <stdexcept>

namespace {

// Takes the limit from the config shared by all active skills, so a level can be checked before
// the player owns the skill.
int32_t SkillLevel(const GameContext& game, const Arguments& words)
{
    return words.Integer(1, 1, game.activeSkillsConfig()->SkillUpgradeConfig.GetMaxLevel());
}

GameEntity& GetOrCreateSkill(GameContext& game, ActiveSkill id)
{
    // A skill the player owns keeps its record, level and slot; only a missing one gets a new
    // record.
    if (GameEntity* owned = game.GetEntityWithActiveSkillProxy(id)) return *owned;
    auto record = std::make_shared<ActiveSkillSavegame>();
    record->ActiveSkill = id;
    // No slot yet: a new skill starts unequipped, which EquipSkill relies on when it toggles.
    record->EquipSlot = -1;
    // The savegame gets the record before the entity is created from it, and both calls are handed
    // the same shared object, not two copies.
    game.gameSavegame()->SkillCollectionSavegame.ActiveSkills.push_back(record);
    return CreateActiveSkillProxy(game, record);
}

void EquipSkill(Contexts& contexts, const Arguments& words)
{
    // Read before the skill is created, so a wrong level leaves the savegame untouched.
    const int32_t level = SkillLevel(contexts.game, words);
    GameEntity& skill = GetOrCreateSkill(contexts.game, words.Named<ActiveSkill>(0));
    SetGachaLevel(skill, level);
    // ToggleEquip works both ways, so a skill already in a slot must be skipped or it would be
    // taken out.
    if (!skill.isEquipped()) ToggleEquip(skill);
}

void GiveAllSkills(Contexts& contexts, const Arguments& words)
{
    for (const ActiveSkill id : enumValues<ActiveSkill>()) {
        GameEntity& skill = GetOrCreateSkill(contexts.game, id);
        // The limit is that of each skill, so "most" brings all of them to their own top level.
        SetGachaLevel(skill, words.Integer(0, 1, skill.maxLevel()));
        // Ascensions may be 0, which takes back earlier ones, and end at the skill's own maximum.
        skill.ReplaceAscensionLevel(words.Integer(1, 0, skill.ascensionMaxLevel()));
    }
}

// Makes a skill ready in the current battle and returns it, so that "cast" can go on to activate
// it while "arm" stops there. The player need not own the skill, and nothing here writes to the
// savegame.
GameEntity& ArmedSkill(Contexts& contexts, const Arguments& words)
{
    if (!contexts.game.isActiveBattle()) throw std::runtime_error("there is no battle");
    const auto id = words.Named<ActiveSkill>(0);
    const int32_t level = SkillLevel(contexts.game, words);
    // This looks for the skill on the battle's bar, which is a different entity from the proxy of
    // an owned skill.
    GameEntity* skill = contexts.game.GetEntityWithActiveSkill(id);
    if (!skill) return CreateBattleSkill(contexts, id, level);
    skill->ReplaceLevel(level);
    // A skill used before in this battle becomes ready again, at the new level.
    skill->isUsed(false);
    return *skill;
}

void TeachUnits(Contexts& contexts, const Arguments& words)
{
    const UnitSkillConfig& config = contexts.game.unitSkillsConfig()->GetUnitSkillConfig(words.Text(0));
    // Only the player's units that are on the field now are taught; those that arrive later don't
    // get the skill from this command.
    for (GameEntity& unit :
         contexts.game.GetGroup(ecs::AllOf(GameMatcher::UnitConfig(), GameMatcher::Unit(), GameMatcher::Player())))
        GiveUnitSkill(unit, config, words.Number(1));
}

const SetupCommands kSkillCommands{
    {"skill SKILL LEVEL", "gives the player an active skill, and equips it", EquipSkill},
    {"skills LEVEL ASCENSIONS", "gives all active skills, at this level and ascended so many times", GiveAllSkills},
    {"arm SKILL LEVEL", "puts a skill on the bar of the running battle, or makes it ready again",
     [](Contexts& contexts, const Arguments& words) { ArmedSkill(contexts, words); }},
    {"cast SKILL LEVEL", "arms a skill and casts it",
     [](Contexts& contexts, const Arguments& words) { ArmedSkill(contexts, words).isActivate(true); }},
    {"teach UNIT_SKILL VALUE", "gives the player's units on the field a unit skill, as a relic of this value would",
     TeachUnits}};

} // namespace
