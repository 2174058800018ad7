/*
 * Builds the savegame records of events, condenses them into past records, and picks the best past
 * win of a story or the league. CreateEventSavegame only returns its record and leaves adding it
 * to the caller, while AddToPastEvents appends to the savegame itself. The kind of an event shows
 * in which optional part its record has, and the later steps go by that part. Both searches for a
 * best win share BestWin and differ in what counts and how two wins compare.
 */
#include "calendar/records.h"

#include "app/event_names.h"
#include "calendar/schedule.h"
#include "config/event_configs.h"
#include "savegame/records/savegame.h"

namespace {

// The reference can be written through although the game is const, which AddToPastEvents relies
// on.
EventsSavegame& EventsOf(const GameContext& game) { return game.gameSavegame()->EventsSavegame; }

AgeSavegame firstAge() { return CreateAgeSavegame(1, 0, 0); }

/// The one that no other beats; the earliest of equals.
const PastEventSavegame* BestWin(const GameContext& game, std::string_view eventName, auto counts, auto merit)
{
    const PastEventSavegame* best = nullptr;
    // A past event without a badge is no win. `merit` is called only after `counts` has agreed, so
    // it may open the optional part that `counts` tests for.
    for (const PastEventSavegame* past : GetAllPastSavegamesForEvent(game, eventName))
        if (past->BadgeTier > 0 && counts(*past) && (!best || merit(*past) > merit(*best))) best = past;
    return best;
}

} // namespace

std::shared_ptr<EventSavegame> CreateEventSavegame(const GameContext& game, const EventInfo& event)
{
    EventsSavegame& events = EventsOf(game);
    const std::string& name = event.EventName;
    auto record = std::make_shared<EventSavegame>();
    record->EventName = name;
    record->Layer = event.Layer;
    record->StartDateUtc = event.StartDateUtc;
    record->EndDateUtc = event.EndDateUtc;

    // At most one part is created; an event of another name keeps just the common fields above.
    if (EventNames::IsEventStory(name)) {
        EventStorySavegame& story = record->EventStorySavegame.emplace();
        story.AgeSavegame = firstAge();
        // Prestige is stored by event name outside the record, so a new run of a story takes up
        // the value kept for it.
        story.EventStoryCompletionSavegame.emplace().Prestige = events.PrestigeByEventName[name];
    } else if (name == EventNames::Race) {
        record->EventRaceSavegame.emplace().AgesSavegame.CurrentAge = firstAge();
    } else if (name == EventNames::VanguardLeagues) {
        // The league goes on from the one the savegame holds, not from the lowest.
        record->EventVanguardLeaguesSavegame.emplace().LeagueType = events.ActiveLeagueType;
    } else if (name == EventNames::SlayerSeason) {
        EventSlayerSeasonSavegame& season = record->EventSlayerSeasonSavegame.emplace();
        season.UseNewRewards = true;
        season.DropChance = game.eventConfigs()->EventSlayerSeasonConfig.StartDynamicChance;
    }
    return record;
}

void AddToPastEvents(const GameContext& game, const EventSavegame& event)
{
    // Makes a second call for the same event harmless: no duplicate is added, and the existing
    // entry isn't updated.
    if (GetPastEventSavegame(game, event)) return;
    auto past = std::make_shared<PastEventSavegame>();
    past->EventName = event.EventName;
    past->Layer = event.Layer;
    past->StartDateUtc = event.StartDateUtc;
    past->EndDateUtc = event.EndDateUtc;
    past->ForcedEarlyEndDateUtc = event.ForcedEarlyEndDateUtc;
    past->BadgeTier = event.BadgeTier;
    // Only the completion is kept of a story; its age isn't carried over.
    if (event.EventStorySavegame)
        past->EventStoryCompletionSavegame = event.EventStorySavegame->EventStoryCompletionSavegame;
    if (const auto& board = event.LeaderBoardSavegame) // rank and scores come with the result
        past->LeaderBoardSavegame = std::make_shared<LeaderBoardSavegame>(
            LeaderBoardSavegame{board->LeaderboardId, board->RewardsClaimed, board->LastClaimedDailyRewardUtc, 0, {}});
    past->EventVanguardLeaguesPastSavegame = event.EventVanguardLeaguesSavegame;
    past->SlayerSeasonSavegame = CreatePastEventSlayerSeasonSavegame(game, event);
    EventsOf(game).PastEvents.push_back(std::move(past));
}

PastEventSavegame* GetPastEventSavegame(const GameContext& game, const EventSavegame& event)
{
    for (const auto& past : EventsOf(game).PastEvents)
        if (AreTheSame(*past, event)) return past.get();
    return nullptr;
}

// Keeps the order of the savegame, to which new entries are appended; BestWin's choice among
// equals depends on it.
std::vector<const PastEventSavegame*> GetAllPastSavegamesForEvent(const GameContext& game, std::string_view eventName)
{
    std::vector<const PastEventSavegame*> found;
    for (const auto& past : EventsOf(game).PastEvents)
        if (past->EventName == eventName) found.push_back(past.get());
    return found;
}

std::optional<PastEventSlayerSeasonSavegame> CreatePastEventSlayerSeasonSavegame(const GameContext& game,
                                                                                 const EventSavegame& event)
{
    if (!event.EventSlayerSeasonSavegame) return std::nullopt;
    const EventSlayerSeasonSavegame& season = *event.EventSlayerSeasonSavegame;
    const auto& thresholds = game.eventConfigs()->EventSlayerSeasonConfig.RewardTracksConfig->TierTotalSkullCount;
    // Collects the tiers that were reached but not claimed. With thresholds 10, 30 and 60, 35
    // skulls and tier 0 claimed, only tier 1 is kept: 0 is claimed and 2 isn't reached. `tiers`
    // and `rewards` grow together, so equal positions belong to the same tier.
    const auto keepUnclaimed = [&](const std::optional<std::vector<Reward>>& track, const std::vector<int32_t>& claimed,
                                   std::vector<int32_t>& tiers, std::vector<Reward>& rewards) {
        // A season without this track adds nothing, and the shorter of the two lists sets the
        // limit, so neither is read past its end.
        for (size_t tier = 0; track && tier < std::min(track->size(), thresholds.size()); ++tier) {
            if (season.SkullAmount < thresholds[tier] || std::ranges::count(claimed, int32_t(tier))) continue;
            tiers.push_back(int32_t(tier));
            rewards.push_back((*track)[tier]);
        }
    };

    PastEventSlayerSeasonSavegame past;
    keepUnclaimed(season.FreeRewards, season.ClaimedFreeRewards, past.UnclaimedFreeRewards, past.FreeRewards);
    // Paid tiers are listed even if the track was never unlocked; PaidTrackUnlocked is copied
    // below to tell the cases apart.
    keepUnclaimed(season.PaidRewards, season.ClaimedPaidRewards, past.UnclaimedPaidRewards, past.PaidRewards);
    past.InfoPanelSeen = season.InfoPanelSeen;
    past.FeatureLockedFreeTiers = season.FeatureLockedFreeTiers.value_or(std::vector<int32_t>());
    past.FeatureLockedPaidTiers = season.FeatureLockedPaidTiers.value_or(std::vector<int32_t>());
    past.UseNewRewards = true;
    past.PaidTrackUnlocked = season.PaidTrackUnlocked;
    past.SkullAmount = season.SkullAmount;
    past.LastChance.emplace().EndedThisSession = true;
    return past;
}

std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const std::optional<EventStoryCompletionSavegame>& run)
{
    if (!run || !run->EventFirstEnterDateUtc || !run->EventCompletionDateUtc) return std::nullopt;
    const host::TimeSpan time = *run->EventCompletionDateUtc - *run->EventFirstEnterDateUtc;
    // A completion before the first entry, as after a change of the clock, counts as no time at
    // all; zero is still valid.
    return time < host::TimeSpan() ? std::nullopt : std::optional(time);
}

const PastEventSavegame* GetBestStoryEventWin(const GameContext& game, std::string_view eventName)
{
    return BestWin(
        game, eventName, [](const PastEventSavegame& past) { return past.EventStoryCompletionSavegame.has_value(); },
        [](const PastEventSavegame& past) {
            // Pairs compare prestige first, so a slow win at a higher prestige beats a fast one at
            // a lower. Within a prestige the time is negated to make shorter greater: -2 hours
            // beats -3. A win without a valid time gets the smallest number and loses to any timed
            // one.
            const auto time = TryGetStoryEventCompletionTime(past.EventStoryCompletionSavegame);
            return std::pair(past.EventStoryCompletionSavegame->Prestige.value_or(Prestige::Normal),
                             time ? -time->ticks() : std::numeric_limits<int64_t>::min());
        });
}

const PastEventSavegame* GetBestLeagueWin(const GameContext& game)
{
    return BestWin(
        game, EventNames::VanguardLeagues,
        [](const PastEventSavegame& past) { return past.EventVanguardLeaguesPastSavegame.has_value(); },
        [](const PastEventSavegame& past) {
            // The league decides first and the badge only within the same league. This relies on
            // better leagues having greater enum values.
            return std::pair(past.EventVanguardLeaguesPastSavegame->LeagueType, past.BadgeTier);
        });
}
