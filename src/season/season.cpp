/*
 * Looks up the running season's event and its saved record, mirrors that record into the past
 * events, and gives the reaction bases their filters. Callers get pointers into the savegame, so
 * what they write through them is saved progress. The bases turn a batch of entities into calls of
 * Start or End for each season, or into a single Count.
 */
#include "season/season.h"

#include "app/event_names.h"
#include "app/feature_names.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

const EventSlayerSeasonConfig& SeasonConfig(const GameContext& game)
{
    return game.eventConfigs()->EventSlayerSeasonConfig;
}

bool IsSlayerSeasonEventActive(const GameEntity& event) { return IsEventActive(event, EventNames::SlayerSeason); }

GameEntity* TryGetSlayerSeasonEventEntity(GameContext& game)
{
    return TryGetActiveEventEntity(game, EventNames::SlayerSeason);
}

EventSlayerSeasonSavegame* TryGetSlayerSeasonSavegame(const GameEntity& event)
{
    EventSavegame* record = GetEventSavegameUntilStopped(event);
    return record && record->EventSlayerSeasonSavegame ? &*record->EventSlayerSeasonSavegame : nullptr;
}

RunningSeason GetRunningSeason(GameContext& game)
{
    GameEntity* entity = TryGetSlayerSeasonEventEntity(game);
    EventSlayerSeasonSavegame* record = entity ? TryGetSlayerSeasonSavegame(*entity) : nullptr;
    // An event without a season record yields the empty pair, so testing the result covers both
    // pointers.
    return record ? RunningSeason{entity, record} : RunningSeason{};
}

void CopySlayerSeasonProgressToPastEvent(GameContext& game, const GameEntity& event)
{
    const EventSavegame* record = GetEventSavegameUntilStopped(event);
    if (!record) return;
    // Must come before the lookup, whose result is used at once. Later calls overwrite the season
    // part and the badge tier with the current state.
    AddToPastEvents(game, *record);
    PastEventSavegame* past = GetPastEventSavegame(game, *record);
    past->SlayerSeasonSavegame = CreatePastEventSlayerSeasonSavegame(game, *record);
    past->BadgeTier = record->BadgeTier;
}

void UpdateDisplayedSkullAmount(const GameEntity& event)
{
    if (EventSlayerSeasonSavegame* record = TryGetSlayerSeasonSavegame(event))
        record->DisplayedSkullAmount = GetCurrencyAmountOwned(GameOf(event), CurrencyType::Skulls);
}

bool TakeFirstSeasonInfo(GameContext& game, const GameEntity& event)
{
    EventSlayerSeasonSavegame* record = TryGetSlayerSeasonSavegame(event);
    if (!record) return false;
    for (const auto& past : game.gameSavegame()->EventsSavegame.PastEvents)
        if (past->SlayerSeasonSavegame && past->SlayerSeasonSavegame->InfoPanelSeen) return false;
    // Must be set before the copy: the loop above looks only at past records, and the copy makes
    // one from this record.
    record->InfoPanelSeen = true;
    CopySlayerSeasonProgressToPastEvent(game, event);
    return true;
}

void SeasonStartReaction::Execute(GameEntities seasons)
{
    for (GameEntity* season : seasons) Start(*season);
}

// ActiveEvent has just been removed when this is asked, so the event is matched without requiring
// it to be active.
bool SeasonEndReaction::Accepts(const GameEntity& event) const { return IsEvent(event, EventNames::SlayerSeason); }

void SeasonEndReaction::Execute(GameEntities seasons)
{
    for (GameEntity* season : seasons) End(*season);
}

bool SkullsReaction::Accepts(const GameEntity& currency) const
{
    return currency.hasCurrency(CurrencyType::Skulls) && IsFeatureUnlocked(game, Features::SlayerSeason);
}

void SkullsReaction::Execute(GameEntities)
{
    // The changed entities don't matter, since systems read the total from the record. Several
    // changes in one batch still give one Count.
    if (const RunningSeason season = GetRunningSeason(game)) Count(season);
}
