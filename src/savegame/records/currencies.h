// Currency records: what the player owns; coins belong to their age, trophies and skulls to their events.
#pragma once

#include "host/data/record.h"

struct CurrencySavegame {
    double GemsAmount = 0;
    double RunePotionsAmount = 0;
    double SkillPotionsAmount = 0;
    double CompanionPotionsAmount = 0;
    double RelicShardsAmount = 0;

    bool operator==(const CurrencySavegame&) const = default;
    void Describe(auto& f)
    {
        f("GemsAmount", GemsAmount)("RunePotionsAmount", RunePotionsAmount)("SkillPotionsAmount", SkillPotionsAmount);
        f("CompanionPotionsAmount", CompanionPotionsAmount)("RelicShardsAmount", RelicShardsAmount);
    }
};
