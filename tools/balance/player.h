// Player: the whole game without a screen, and a simple player: in battle it sends random units that it can pay.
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
    /// Continues the game in the data folder.
    explicit Player(host::Options options);
    virtual ~Player() = default;

    /// Takes `frameSeconds`. Run and RunUntil, which pass the time between battles, keep to the usual frames.
    void Step();
    /// Plays the next battle of the present game mode, or one in a dungeon, until the home screen or a boss's treasure
    /// shows.
    Battle Fight(std::optional<DungeonType> dungeon = {});
    /// The same for a battle that was already requested.
    Battle FightOn();
    /// Buys the next unit when there are enough coins, otherwise food, until the coins are spent.
    void BuyUpgrades();
    /// Buys health for the stronghold, only in the last age, where it stays, and only as far as a quest needs it.
    void BuyHealthForQuests(const GameEntity& story);

    /// How many times stronger the player's units become, in health and damage.
    void SetStrength(double factor);

    std::vector<int32_t> army{0, 1, 2}; ///< the indices of the units to send, if they are unlocked
    float frameSeconds = host::Physics::kStep;
    float patience = kStuckSeconds; ///< seconds after which a battle is given up

protected:
    virtual void OnBattleBegun() {}
    /// Called in each frame after a fight, until the home screen is back.
    virtual void LeaveBattlefield();

private:
    void CastSkill(); ///< when the enemies are more, or the last wave has come
    int32_t wish();

    host::Random whims_; // random numbers of its own, so that the game's don't depend on them
    std::vector<GameEntityRef> strength_;
};
