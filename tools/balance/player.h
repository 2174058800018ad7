// The whole game without a screen, and somebody who plays it: in battle he sends at random whom he can pay.
#pragma once

#include "host/random.h"
#include "host/world/physics.h"
#include "pilot/headless_game.h"

#include <vector>

inline constexpr float kStuckSeconds = 400; ///< a battle that takes longer would never end

struct Battle {
    int32_t Age = 0;
    int32_t Number = 0; ///< from 0: the age of the enemy
    bool IsWon = false;
    float Seconds = 0;
    double Coins = 0; ///< that the player owns afterwards
    int32_t Bought = 0;
    int32_t Kills = 0;
};

class Player : public HeadlessGame {
public:
    enum class Pace { Normal, AsInstalled };

    /// Begins a new game, and leads it to the home screen.
    explicit Player(uint64_t seed, Pace pace = Pace::Normal);
    /// Goes on with what lies in the data folder.
    explicit Player(host::Options options);
    virtual ~Player() = default;

    void Step();
    /// The next battle of the main game or the story that he is in, or one in a dungeon, until he is back or sees a
    /// boss's treasure.
    Battle Fight(std::optional<DungeonType> dungeon = {});
    /// The same for one that he has asked for already.
    Battle FightOn();
    /// The next unit when he can pay it, otherwise food, until his coins are spent.
    void BuyUpgrades();
    /// That of his stronghold: in the last age, where it stays, and only as far as a quest asks.
    void BuyHealthForQuests(const GameEntity& story);

    /// How many times stronger than by themselves his units are, in health and damage.
    void SetStrength(double factor);

    std::vector<int32_t> army{0, 1, 2}; ///< whom he sends, if they are unlocked
    float frameSeconds = host::Physics::kStep;
    float patience = kStuckSeconds; ///< after which he gives a battle up

protected:
    virtual void OnBattleBegun() {}
    /// Each frame after a fight, until he is back.
    virtual void LeaveBattlefield();

private:
    void CastSkill(); ///< when he is outnumbered, or the last wave has come
    int32_t wish();

    host::Random whims_; // his own, so that the game's chances don't depend on them
    std::vector<GameEntityRef> strength_;
};
