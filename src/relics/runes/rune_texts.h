// Rune texts: what a rune is called, and what it does.
#pragma once

#include "ecs/enums.h"

#include <string>

std::string GetRuneNameText(RuneType type);
/// What a feature rune does; empty for all others.
std::string GetRuneEffectText(RuneType type);
