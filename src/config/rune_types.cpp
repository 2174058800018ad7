/*
 * Ties each infinite rune to its finite base through GetBaseRuneType, which both IsInfinite and
 * TryGetRuneStatType build on, so a new infinite rune has to be entered there to be recognised at
 * all.
 */
#include "config/rune_types.h"

bool IsInfinite(RuneType type) { return GetBaseRuneType(type) != type; }

RuneType GetBaseRuneType(RuneType type)
{
    if (type == RuneType::InfiniteUnitDamageMultiplier) return RuneType::UnitDamageMultiplier;
    if (type == RuneType::InfiniteUnitHealthMultiplier) return RuneType::UnitHealthMultiplier;
    if (type == RuneType::InfiniteStrongholdHealth) return RuneType::StrongholdHealth;
    return type;
}

std::optional<StatType> TryGetRuneStatType(RuneType type)
{
    // Holds finite runes only. An infinite rune is looked up through its base:
    // InfiniteStrongholdHealth finds the row of StrongholdHealth.
    static constexpr std::pair<RuneType, StatType> kStats[] = {
        {RuneType::StrongholdHealth, StatType::StrongholdHealth},
        {RuneType::GoldGainedMultiplier, StatType::GoldGainedMultiplier},
        {RuneType::FoodProductionMultiplier, StatType::FoodProduction},
        {RuneType::CriticalChance, StatType::CriticalChance},
        {RuneType::CriticalDamage, StatType::CriticalDamage},
        {RuneType::BlockChance, StatType::BlockChance},
        {RuneType::UnitDamageMultiplier, StatType::UnitDamageMultiplier},
        {RuneType::UnitHealthMultiplier, StatType::UnitHealthMultiplier},
        {RuneType::AdBoostMultiplier, StatType::AdBoostMultiplier},
        {RuneType::ExtraGoldChance, StatType::ExtraGoldChance},
        {RuneType::FoodOnDeathChance, StatType::FoodOnDeathChance},
    };
    for (const auto& [rune, stat] : kStats)
        if (rune == GetBaseRuneType(type)) return stat;
    // A rune without a row counts as a feature rune, so a stat rune left out of the table loses
    // its stat without an error.
    return std::nullopt;
}
