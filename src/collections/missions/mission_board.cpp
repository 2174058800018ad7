/*
 * Draws missions by chance as records and turns records into entities. A record stores its text
 * and reward as indices; CreateMissionFromSavegame looks these up in the configuration, adds a
 * reward entity and a skip entity and, if the mission was started, restores its companions and its
 * timer or result. The mission keeps the record it was made from.
 */
#include "collections/missions/mission_board.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/lists.h"
#include "collections/cards/card_draws.h"
#include "collections/companions/companions.h"
#include "config/missions_config.h"
#include "currency/sources.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

namespace {

// Cards drop out when none are left to summon, potions when the companion summon is marked as
// having its potential at the maximum. Without that feature's entity, potions stay wanted.
bool IsStillWanted(GameContext& game, MissionRewardType type)
{
    if (type == MissionRewardType::Cards) return RemainingCardsToSummon(game) >= 1;
    if (type != MissionRewardType::CompanionPotion) return true;
    const GameEntity* summon = game.GetEntityWithFeature(Features::CompanionSummon);
    return !summon || !summon->isPotentialToMax();
}

int32_t GetPossibleRewardIndex(GameContext& game, const MissionConfig& config)
{
    const auto count = int32_t(config.PossibleRewards.size());
    std::vector<int32_t> wanted;
    for (int32_t i = 0; i < count; ++i)
        if (IsStillWanted(game, config.PossibleRewards[size_t(i)].first)) wanted.push_back(i);
    // Gives an index into PossibleRewards, not into the filtered list: if reward 1 of three is
    // unwanted, the draw yields either 0 or 2. When nothing is wanted, all of them are candidates
    // again.
    return wanted.empty() ? host::random().Range(0, count) : GetRandomElement(wanted);
}

/// Only those that the player still owns.
std::vector<GameEntityRef> AssignCompanions(GameContext& game, GameEntity& mission, const std::vector<std::string>& ids)
{
    std::vector<GameEntityRef> assigned;
    for (const std::string& id : ids) {
        GameEntity* companion = FindCompanion(game, id);
        // A companion is on one mission at a time; one already taken is skipped, also when the
        // saved list names it twice.
        if (!companion || companion->hasAssignedMission()) continue;
        companion->AddAssignedMission(mission);
        assigned.emplace_back(companion);
    }
    return assigned;
}

void Resume(GameContext& game, GameEntity& mission, const MissionSavegame& record)
{
    constexpr double kSecondsToRollWhenOverdue = 1;
    const StartedMissionSavegame& started = *record.StartedMissionSavegame;
    const host::DateTime end = started.MissionStartTime.utc() + host::TimeSpan::Seconds(mission.duration());
    const host::DateTime now = DateTimeProvider::UtcNow();
    mission.isActive(true);
    mission.isApply(true);
    mission.AddAssignedCompanions(AssignCompanions(game, mission, started.AssignedCompanions));
    // The outcome was decided before and is restored as saved, not rolled again.
    if (record.IsCompleted) {
        mission.AddResult(record.IsSuccess);
        mission.isComplete(true);
    } else if (now >= end) {
        // With a duration of 600 seconds, a mission started 700 seconds ago gets this short timer,
        // one started 200 seconds ago a timer of 400.
        mission.AddTimer(kSecondsToRollWhenOverdue);
    } else {
        mission.AddEndDate(end);
        mission.AddTimer((end - now).totalSeconds()); // the end may have passed before the date timers look
        mission.isShowRemainingSeconds(true);
    }
}

} // namespace

std::shared_ptr<MissionSavegame> CreateNewMissionSavegame(GameContext& game)
{
    const MissionsSavegame& saved = game.gameSavegame()->MissionsSavegame;
    const std::vector<Difficulty>& seeded = game.missionsConfig()->SeededDifficulties;
    const std::vector<Difficulty> all = enumValues<Difficulty>();
    // Missions on the board count as well: with three seeded difficulties, one mission completed
    // and one on the board, the third is used. The caller has to store the new record, or the next
    // call picks the same seeded entry.
    const size_t seen = size_t(saved.CompletedMissionsCount) + saved.Missions.size();

    auto record = std::make_shared<MissionSavegame>();
    record->Difficulty = seen < seeded.size() ? seeded[seen] : GetRandomElement(all);
    const MissionConfig& config = game.missionsConfig()->MissionConfigs.at(record->Difficulty);
    record->RandomText = host::random().Range(0, int32_t(config.Texts.size()));
    record->RandomReward = GetPossibleRewardIndex(game, config);
    return record;
}

GameEntity& CreateMissionFromSavegame(GameContext& game, const std::shared_ptr<MissionSavegame>& record)
{
    // The record may be older than the configuration.
    if (!game.missionsConfig()->MissionConfigs.contains(record->Difficulty)) record->Difficulty = Difficulty::Easy;
    const MissionConfig& config = game.missionsConfig()->MissionConfigs.at(record->Difficulty);
    // Saved indices are clamped, since the lists may be shorter than when they were drawn.
    const TextKey& title = GetAtIndexClamped(config.Texts, record->RandomText);
    RewardConfig& offered = *GetAtIndexClamped(config.PossibleRewards, record->RandomReward).second;

    GameEntity& mission = game.CreateEntity();
    mission.isMission(true);
    mission.AddMissionSavegame(record);
    mission.AddDifficulty(record->Difficulty);
    mission.AddDuration(float(config.DurationInSeconds));
    mission.AddMissionType(title.Key);

    GameEntity& reward = offered.CreateRewardEntity(game);
    reward.ReplaceCurrencySource(CurrencySources::SharedSources::MissionsReward);
    mission.AddReward(reward);

    GameEntity& skip = game.CreateEntity();
    skip.AddRewardType(RewardType::MissionSkip);
    skip.AddAssignedMission(mission);
    skip.AddCurrencySink(CurrencySinks::GemSinks::MissionSkip);
    mission.AddMissionSkipRef(skip);

    // Last, because Resume needs the duration set above.
    if (record->StartedMissionSavegame) Resume(game, mission, *record);
    return mission;
}
