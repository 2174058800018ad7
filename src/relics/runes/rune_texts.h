// Rune texts: what a rune is called, and what it does.
#pragma once

#include "ecs/enums.h"

#include <string>

std::string GetRuneNameText(RuneType type);
/// What a rune does that changes a rule of the game; empty for those that raise a stat.
std::string GetRuneEffectText(RuneType type);
