/*
 * Looks up rune texts under "Boosts": names by a key built from the enum's own name, so renaming a
 * value changes its key, and effects by fixed keys, with an empty string for all other types.
 */
#include "relics/runes/rune_texts.h"

#include "app/translate.h"
#include "battle/dungeons/levels.h"

std::string GetRuneNameText(RuneType type) { return Translate("Boosts", "Rune" + std::string(host::EnumName(type))); }

std::string GetRuneEffectText(RuneType type)
{
    switch (type) {
    case RuneType::NoBattleReset:
        return Translate("Boosts", "NoBattleReset");
    case RuneType::ZombieDungeonAutoBattle:
        return Translate("Boosts", "AutoBattle", GetDungeonSingularText(DungeonType::ZombieRush));
    case RuneType::BossDungeonAutoBattle:
        return Translate("Boosts", "AutoBattle", GetDungeonSingularText(DungeonType::Bosses));
    case RuneType::TimelineSkip:
        return Translate("Boosts", "TimelineSkipDescription");
    default:
        return {};
    }
}
