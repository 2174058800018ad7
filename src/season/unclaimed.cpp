/*
 * Offers what was left untaken in ended seasons, and empties the record once it is claimed. On the
 * home screen, the system goes through `EndedSeasons` from the oldest, opens a popup for the first
 * season with something left and puts the record's place in the `Index` of the reward entity.
 * Through that index `PastSeasonOf` leads the popup and the claim back to the record. Since a
 * claim clears the lists that `HasUnclaimedRewards` tests, the next visit moves on to the next
 * season.
 */
#include "season/unclaimed.h"

#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "calendar/records.h"
#include "ecs/bases.h"
#include "home/home_screen.h"
#include "savegame/records/savegame.h"
#include "season/reward_sums.h"
#include "season/track_rolls.h"
#include "ui/popup.h"
#include "ui/unique_views.h"

// The limit counts past events of every kind, not just seasons: with 45 entries it looks at places
// 5 to 44, with fewer than 40 at all of them.
std::vector<int32_t> EndedSeasons(const GameContext& game)
{
    constexpr int32_t kLatestEvents = 40;
    const auto& past = game.gameSavegame()->EventsSavegame.PastEvents;
    std::vector<int32_t> places;
    for (int32_t i = std::max(int32_t(past.size()) - kLatestEvents, 0); size_t(i) < past.size(); ++i) {
        const PastEventSavegame* event = past[size_t(i)].get();
        // Entries can be null or belong to other events. A season whose end is exactly now counts
        // as ended.
        if (event && event->SlayerSeasonSavegame && event->EndDateUtc <= DateTimeProvider::UtcNow())
            places.push_back(i);
    }
    return places;
}

// Needs an entity whose `Index` was set from `EndedSeasons`. The index is right only as long as no
// earlier entry is removed from `PastEvents`; `at` throws if it is out of range.
PastEventSavegame& PastSeasonOf(const GameEntity& rewards)
{
    return *GameOf(rewards).gameSavegame()->EventsSavegame.PastEvents.at(size_t(rewards.index()));
}

bool IsSeasonOver(const GameEntity& rewards) { return PastSeasonOf(rewards).EndDateUtc <= DateTimeProvider::UtcNow(); }

namespace {

/// For a season that turned out to be still running.
void NoteInRunningRecord(const GameContext& game, const PastEventSavegame& event)
{
    const PastEventSlayerSeasonSavegame& season = *event.SlayerSeasonSavegame;
    for (const auto& running : game.gameSavegame()->EventsSavegame.ActiveEvents) {
        if (!running->EventSlayerSeasonSavegame || !AreTheSame(*running, event)) continue;
        EventSlayerSeasonSavegame& record = *running->EventSlayerSeasonSavegame;
        // Tiers are built from these lists, so a reward that was taken in the popup can't be taken
        // again from the track. Paid tiers are added only with the pass, as they weren't granted
        // without it.
        std::ranges::copy(season.UnclaimedFreeRewards, std::back_inserter(record.ClaimedFreeRewards));
        if (season.PaidTrackUnlocked)
            std::ranges::copy(season.UnclaimedPaidRewards, std::back_inserter(record.ClaimedPaidRewards));
    }
}

} // namespace

void ClaimUnclaimedRewards(GameEntity& rewards)
{
    // The time is checked again because the clock may have been corrected while the popup was
    // open. In that case the record keeps its rewards.
    if (rewards.isClaimed() || !IsSeasonOver(rewards)) return;
    rewards.isClaim(true);
    PastEventSavegame& event = PastSeasonOf(rewards);
    NoteInRunningRecord(GameOf(rewards), event);
    PastEventSlayerSeasonSavegame& season = *event.SlayerSeasonSavegame;
    season.FreeRewards.clear();
    // Without the pass, nothing of the paid list was granted. It stays, and `HasUnclaimedRewards`
    // doesn't count it.
    if (season.PaidTrackUnlocked) season.PaidRewards.clear();
}

namespace {

bool HasUnclaimedRewards(const PastEventSlayerSeasonSavegame& season)
{
    return !season.FreeRewards.empty() || (season.PaidTrackUnlocked && !season.PaidRewards.empty());
}

/// For a record that has only the numbers of the tiers.
std::vector<Reward> RewardsOfTiers(Contexts& contexts, const std::vector<Reward>& track, std::span<const int32_t> tiers,
                                   std::span<const int32_t> featureLocked)
{
    std::vector<Reward> rewards;
    for (const int32_t tier : tiers) {
        // The cast turns a negative number into a huge one, so this skips numbers below the track
        // as well as beyond it: in a track of 30, both -1 and 30.
        if (size_t(tier) >= track.size()) continue;
        const Reward& reward = track[size_t(tier)];
        rewards.push_back(std::ranges::count(featureLocked, tier) > 0 ? InGems(contexts, reward) : reward);
    }
    return rewards;
}

std::vector<Reward> UnclaimedRewards(Contexts& contexts, const PastEventSavegame& event)
{
    const PastEventSlayerSeasonSavegame& season = *event.SlayerSeasonSavegame;
    RolledTracks left{season.FreeRewards, season.PaidRewards};
    // An older record may lack the rewards themselves. The roll is seeded by the season's start,
    // so it can be repeated here to find what the unclaimed tier numbers stand for. Both lists are
    // then replaced.
    if (!season.UseNewRewards && (left.free.empty() || left.paid.empty())) {
        const RolledTracks all = RollSlayerRewards(contexts.game, event.StartDateUtc, RollOrder::SkillsFirst);
        left = {RewardsOfTiers(contexts, all.free, season.UnclaimedFreeRewards, season.FeatureLockedFreeTiers),
                RewardsOfTiers(contexts, all.paid, season.UnclaimedPaidRewards, season.FeatureLockedPaidTiers)};
    }
    if (season.PaidTrackUnlocked) left.free.insert(left.free.end(), left.paid.begin(), left.paid.end());
    return left.free;
}

struct SlayerSeasonEventUnclaimedRewardsSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        if (!IsGameMode(game, GameMode::Normal) || GetUniqueView(ui, kSeasonEndedView)) return;
        for (const int32_t place : EndedSeasons(game)) {
            const PastEventSavegame& event = *game.gameSavegame()->EventsSavegame.PastEvents[size_t(place)];
            if (!HasUnclaimedRewards(*event.SlayerSeasonSavegame)) continue;
            GameEntity& rewards = CreateLeftoverRewards(contexts, UnclaimedRewards(contexts, event));
            // Set before the view is opened, since the popup looks up its season by this index
            // during its setup.
            rewards.AddIndex(place);
            AwaitTurn(OpenUniqueView(ui, kSeasonEndedView, [&](UiEntity& view) { view.AddGameEntityRef(rewards); }));
            return;
        }
    }
};

} // namespace

void AddUnclaimedRewardsSystem(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SlayerSeasonEventUnclaimedRewardsSystem>(contexts);
}
