// FreePlayer: a player who never pays, and plays half an hour a day. It asks only for what a button would ask for, and
// its time runs while screens and videos are open.
#pragma once

#include "balance/player.h"

#include <map>

class FreePlayer final : public Player {
public:
    static constexpr double kMinutesADay = 30;

    explicit FreePlayer(uint64_t seed);

    // ---- day.cpp
    void LiveDay();
    /// Closes the game, and comes back the next day at the same hour.
    void Sleep();

    /// The sums of all days.
    struct Tally {
        double campaign = 0, dungeons = 0, events = 0; ///< minutes
        int32_t battles = 0, defeats = 0;              ///< in the campaign
    };
    const Tally& tally() const { return tally_; }

private:
    double minutesPlayed() const; ///< today
    bool hasTime() const { return minutesPlayed() < kMinutesADay - overdrawn_; }

    // ---- hands.cpp
    void OnBattleBegun() override;
    void LeaveBattlefield() override;
    /// The time that a tap takes.
    void Pause() { Run(0.25f); }
    /// False when the view has no such button, or it is hidden or off.
    bool Press(const UiEntity& view, std::string_view button);
    /// Takes what the popups give and declines what they offer, until none is left.
    void DismissPopups();
    void Dismiss(UiEntity& popup);
    void GoHome();
    /// False when there is no video.
    bool WatchVideo(GameEntity& placement);
    void SitThroughVideo();

    // ---- campaign.cpp, in the present game mode
    /// Plays one battle and spends the coins. Returns whether the player has come to another age.
    bool Advance();
    void ChooseBattle();
    bool MoveOn();
    void BuyHealthWithSmallChange();

    // ---- dungeons.cpp
    void VisitDungeons();
    void VisitDungeon(GameEntity& dungeon, double untilMinute);

    // ---- gifts.cpp
    void TakeDailyGifts();
    void SpinWheel();
    void ClaimRewards(); ///< of tasks, quests and tracks
    void CollectMissions();
    void SendMissions();

    // ---- collections.cpp
    void TendCollections();
    void Summon(GachaType type);
    void UpgradeAll(GachaType type);
    void Equip(std::vector<GameEntity*> bestFirst, size_t slots);
    void TendSkills();
    void TendRelics();
    void TendRunes();
    void TendCompanions();

    // ---- events.cpp
    void VisitLeague();
    void PlayRace();
    void PlayStory();
    void Enter(GameEntity& event);
    void Leave();

    host::DateTime morning_;
    double overdrawn_ = 0; // minutes beyond the limit: battles are played to their end, and the next day is shorter
    Tally tally_;
    int battles_ = 0;
    bool doublesEarnings_ = false;
    std::map<int32_t, double> earnings_;       // in this age, by battle: coins a second, the last time
    std::map<DungeonType, double> defeatedAt_; // the power at the last defeat on the highest level
};

/// How many times stronger the player's units are than at the start: the mean of the factors of health and damage.
double PowerOf(const GameContext& game);
