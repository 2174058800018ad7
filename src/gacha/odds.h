// Odds: how likely each rarity is, as rows of a popup.
#pragma once

#include "config/gacha_config.h"
#include "host/scene/object.h"

/// Fills the parent with a row for each rarity that has odds, from Common up. The row's template is gacha/odds_row, or
/// one that is made of it.
void ShowOdds(host::Object& parent, std::string_view rowTemplate, std::span<const RarityPercentage> odds);
