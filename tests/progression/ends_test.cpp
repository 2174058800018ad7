// A kill leaves the player with what was owned in the last frame that was saved.

#include "currency/currencies.h"
#include "support/progress_test.h"

namespace {

class ProgressEnds : public ProgressTest {
protected:
    // A deed costs or gives something. The thing is a function because its entity is looked up
    // only at the moment of the deed, after setUp has run in the current game, and not when the
    // table is built.
    struct Deed {
        const char* name;
        std::vector<const char*> setUp;
        std::function<GameEntity&()> thing;
        // Chooses the flag that sets the deed off: isTryBuy when true, isClaim when false.
        bool isPaid;
    };

    /// Everything that a deed takes or gives.
    std::vector<double> owned()
    {
        // Numbers, counts and locks all become doubles, so a single vector comparison shows
        // whether price and goods moved together. A lock is 1 or 0.
        std::vector<double> all{double(game().currentTimeLine()), double(game().currentAge()),
                                double(savegame().TasksSavegame.TotalCompletedTasks),
                                double(game().GetEntityWithUnitProxy(1)->isLocked())};
        for (const CurrencyType type :
             {CurrencyType::Coins, CurrencyType::Gems, CurrencyType::RunePotions, CurrencyType::SkillPotions})
            all.push_back(GetCurrencyAmountOwned(game(), type));
        for (const StatType stat : {StatType::FoodProduction, StatType::StrongholdHealth})
            all.push_back(game().GetEntityWithUpgradeStat(stat)->level());
        return all;
    }
};

TEST_F(ProgressEnds, AKillInAnyFrameKeepsThePriceOrTheGoods)
{
    const auto upgrade = [this](StatType stat) {
        // Captures stat by value, since the returned function is called long after upgrade has
        // returned.
        return [=, this]() -> GameEntity& { return *game().GetEntityWithUpgradeStat(stat); };
    };
    const auto feature = [this](const char* name) {
        return [=, this]() -> GameEntity& { return *game().GetEntityWithFeature(name); };
    };
    const auto unit = [this]() -> GameEntity& { return *game().GetEntityWithUnitProxy(1); };
    const auto task = [this]() -> GameEntity& { return *game().GetGroup(GameMatcher::Task()).first(); };
    const auto coins = [this]() -> GameEntity& { return *game().GetGroup(GameMatcher::CoinPack()).first(); };
    const Deed deeds[]{{"food", {"currency Coins 5000"}, upgrade(StatType::FoodProduction), true},
                       {"health", {"currency Coins 5000"}, upgrade(StatType::StrongholdHealth), true},
                       {"unit", {"currency Coins 5000"}, unit, true},
                       {"age", {"currency Coins 5000"}, feature(Features::Evolve), true},
                       {"timeline", {"age 5", "battle 6", "currency Coins 5000"}, feature(Features::TimeLine), false},
                       {"task", {"task 100000"}, task, false},
                       {"coins", {"currency Gems 5000"}, coins, true}};
    for (const Deed& deed : deeds)
        for (int frames = 0; frames < 3; ++frames) {
            Do("timeline " + std::to_string(1 + frames)); // another timeline, where nothing is bought yet
            for (const char* command : deed.setUp) Do(command);
            Run(0.1f);
            const std::vector<double> before = owned();
            deed.isPaid ? deed.thing().isTryBuy(true) : deed.thing().isClaim(true);
            // With frames at 0, 1 and 2 the save is asked for before the first, second or third
            // Step after the deed, so a purchase that takes several frames is cut at different
            // points.
            for (int frame = 0; frame < frames; ++frame) Step();
            contexts().app.isSavegameWrite(true);
            Step();
            const std::vector<double> written = owned();
            // Without a visible change by now, the comparison after the kill would prove nothing.
            EXPECT_NE(written, before);
            Kill();
            Run(0.1f);
            // The comparison is exact: if the lower coin count had reached the savegame but the
            // new level had not, one entry would differ.
            EXPECT_EQ(owned(), written) << deed.name << ", frame " << frames;
        }
}

} // namespace
