/*
 * Loads the world config from the test asset folder, expecting one timeline.
 */
#include "progression/world_config.h"
#include "host/files.h"
TEST(Config, World) { 
    host::SetAssetFolder(TEST_ASSETS);
auto w = host::loadConfig<WorldConfig>("WorldConfig");
    EXPECT_EQ(w->TimeLines.size(), 1u);
}
