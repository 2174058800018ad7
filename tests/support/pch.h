// Compiled once for all tests.
#include "game/pch.h"
#include "pilot/headless_game.h"
#include "support/faults.h"
#include "support/paths.h"

#include <gtest/gtest.h>
