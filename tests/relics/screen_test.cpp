#include "relics/relics/relic_screen.h"
#include "support/running_game.h"

namespace {

using RelicScreen = RunningGame;

TEST_F(RelicScreen, ATabThatOpensAsTheScreenClosesLeavesNothingBehind)
{
    Do("timeline 2");
    Run(1);
    OpenRelicTab(ui(), RelicTabType(0));
    Run(0.5f);
    OpenRelicTab(ui(), RelicTabType::Crafting);
    GetUniqueView(ui(), "RelicCollectionUiView")->isOpen(false);
    Step();
    EXPECT_TRUE(ui().GetGroup(UiMatcher::GachaUi()).isEmpty());
    Run(0.5f);
}

} // namespace
