// Compiled once for all tests.
#include "game/pch.h"
#include "game/scene_root.h"
#include "support/paths.h"

#include <gtest/gtest.h>
