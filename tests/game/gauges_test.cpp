// Gauges: bars with an icon or a level on one of their ends.

#include "host/data/files.h"
#include "host/engine.h"
#include "host/widgets/image.h"
#include "support/running_game.h"

namespace {

class Gauges : public RunningGame {
protected:
    Gauges()
    {
        host::engine().SetScreenSize(540, 960);
        Do("timeline 14");
        Run(1);
    }

    std::string PictureWith(host::Image& fill, float amount)
    {
        const std::filesystem::path file = dataFolder() / "gauge.png";
        fill.fillAmount = amount;
        host::engine().SaveScreenshot(file);
        return host::ReadFile(file).value();
    }
    /// It neither looks empty while a little is left, nor full while as much is missing.
    void ExpectClear(host::Object& bar, float little = 0.04f)
    {
        host::Image& fill = *bar.get<host::Image>();
        PictureWith(fill, 0); // texts that have just moved get sharp with the next one
        EXPECT_TRUE(PictureWith(fill, 0) != PictureWith(fill, little)) << bar.path();
        EXPECT_TRUE(PictureWith(fill, 1 - little) != PictureWith(fill, 1)) << bar.path();
    }
};

TEST_F(Gauges, AreNeverHiddenByTheirIcons)
{
    for (const auto& [screen, bar] : {std::pair{"RelicCraftingUiView", "SummonProgress/Fill"},
                                      {"SlayerSeasonEventPanel", "TierProgressBar/Fill"}}) {
        Do(std::string("open ") + screen);
        Run(1);
        ExpectClear(Object(bar));
    }
}

TEST_F(Gauges, InABattleAreNeverHiddenByTheirIcons)
{
    StartBattle(DungeonType::Bosses);
    Run(3);
    ExpectClear(Object("BossHpUiView/HpBar"), 0.02f);
    ExpectClear(Object("HpView/Fill"));
}

} // namespace
