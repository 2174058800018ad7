// One seed gives one battle, however it is looked at.

#include "currency/currencies.h"
#include "host/random.h"
#include "host/world/physics.h"
#include "running_game.h"

namespace {

struct Look {
    const char* name;
    bool isDrawn;
    bool showsDamage;
};

/// A game outside of a test of its own, so that one can play several.
class Replay final : RunningGame {
public:
    /// Every frame of a battle between two small armies, up to the end.
    std::vector<std::string> Play(const Look& look)
    {
        // The limit of 3600 frames keeps a battle without an end from hanging the test. A drawn
        // replay saves a picture before frames 0, 120, 240 and so on.
        constexpr int kFrames = 60 * 60, kFramesPerPicture = 120;
        engine.SetScreenSize(270, 480);
        game.isShowDamageNumbers(look.showsDamage);
        StartBattle();
        for (const int32_t unit : {0, 1, 2, 0, 1})
            for (const bool isPlayer : {true, false})
                SpawnMainBattleUnit(contexts, {isPlayer ? -2.f : 2.f, 0}, unit, isPlayer);
        std::vector<std::string> frames;
        while (game.isActiveBattle() && int(frames.size()) < kFrames) {
            if (look.isDrawn && frames.size() % kFramesPerPicture == 0) engine.SaveScreenshot(folder.path / "shot.png");
            Step();
            frames.push_back(state());
        }
        // A battle cut off at the limit also counts as "lost". The coins are read only after the
        // return home.
        frames.push_back(game.isBattleWon() ? "won" : "lost");
        GoHome();
        frames.push_back(std::to_string(GetCurrencyAmountOwned(game, CurrencyType::Coins)) + " coins");
        return frames;
    }

private:
    // GoogleTest leaves this pure virtual; the empty body lets a Replay be created as a plain
    // object.
    void TestBody() override {}
    std::string state()
    {
        std::ostringstream text;
        // The random state comes first, so one extra draw shows even if no unit has moved yet.
        // Hexadecimal floats keep every bit, where rounded decimals could hide a small drift.
        text << host::random().state() << std::hexfloat;
        for (const GameEntity& unit : game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Rigidbody()))) {
            const host::Vec2 place = unit.rigidbody()->position();
            text << ' ' << unit.unitIdx() << ' ' << place.x << ' ' << place.y << ' ' << unit.hp();
        }
        return text.str();
    }
};

TEST(Seed, GivesOneBattle)
{
    std::vector<std::string> first;
    for (const Look& look : {Look{"plain", false, false}, Look{"plain again", false, false},
                             Look{"with damage numbers", false, true}, Look{"drawn", true, true}}) {
        SCOPED_TRACE(look.name);
        const std::vector<std::string> frames = Replay().Play(look);
        ASSERT_GT(frames.size(), 300u);
        if (first.empty()) first = frames;
        // The search stops at the end of the shorter list, so both iterators must have reached
        // their ends; otherwise a replay that merely stopped early would pass.
        const auto [mine, theirs] = std::ranges::mismatch(frames, first);
        ASSERT_TRUE(mine == frames.end() && theirs == first.end()) << "differs from frame " << mine - frames.begin();
    }
}

} // namespace
