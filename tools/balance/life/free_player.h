// FreePlayer: somebody who never pays, and plays half an hour a day. He asks only for what a button would ask for, and
// his time runs while he looks at screens and videos.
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

    /// Of all his days.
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
    /// What the tap that he just made takes.
    void Pause() { Run(0.25f); }
    /// False when the view has no such button, or it is hidden or off.
    bool Press(const UiEntity& view, std::string_view button);
    /// Takes what they give and declines what they offer, until none is left.
    void DismissPopups();
    void Dismiss(UiEntity& popup);
    void GoHome();
    /// False when there is none to watch.
    bool WatchVideo(GameEntity& placement);
    void SitThroughVideo();

    // ---- campaign.cpp, in whatever game mode is on
    /// One battle, and what he buys with it. Whether he has moved on to another age.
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
    double overdrawn_ = 0; // minutes: he ends no battle for the clock, and stops earlier the next day
    Tally tally_;
    int battles_ = 0;
    bool doublesEarnings_ = false;
    std::map<int32_t, double> earnings_;       // in this age, by battle: coins a second when he last fought it
    std::map<DungeonType, double> defeatedAt_; // his power when he last lost the highest level
};

/// How many times stronger than at the start his units are: the mean of the factors of health and damage.
double powerOf(const GameContext& game);
