/*
 * Takes savegames up to version 29. Small steps add or drop single records; the larger ones give
 * events a leaderboard record, move players out of an age that no longer exists, turn the one
 * running event into a list and rewrite the days of the metrics. Migrate_23 still works on
 * CurrentEvent, so it has to run before Migrate_27, which replaces that entry with ActiveEvents.
 * Changes to list elements reach the savegame directly, because the elements are handles into it.
 */
#include "host/device.h"
#include "host/language/texts.h"
#include "savegame/migrations/migrations.h"
#include "savegame/migrations/steps.h"
#include "savegame/records/events.h"

using enum Experiment;

namespace {

// Name, start and end must all agree, so two runs of an event with different dates stay apart. A
// value that is missing on both sides counts as equal.
bool IsSameEvent(const JsonObject& a, const JsonObject& b)
{
    return a.TryGet<std::string>("EventName") == b.TryGet<std::string>("EventName") &&
           a.TryGet<host::DateTime>("StartDateUtc") == b.TryGet<host::DateTime>("StartDateUtc") &&
           a.TryGet<host::DateTime>("EndDateUtc") == b.TryGet<host::DateTime>("EndDateUtc");
}

/// Days were once written in the calendar of the device. Texts that aren't days are dropped.
void WriteDaysInOneCalendar(const JsonObject& metric)
{
    // Callers pass the result of Find unchecked, so a metric that the file lacks ends here.
    if (!metric) return;
    const JsonObject days;
    // The old text is read with the device's calendar and written as year, month and day with two
    // digits each: 5 November 2023 becomes 231105.
    for (const auto& [text, value] : metric["SavedDailyData"].members())
        if (const auto day = host::DateTime::ParseDay(text, host::device().calendar))
            days.Set(day->GetText("yyMMdd"), value);
    // The days are collected in a new object and swapped in at the end, so the members aren't
    // changed while the loop walks over them.
    metric.Set("SavedDailyData", days);
}

} // namespace

void Migrate_20(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("OfflineErrorSavegame", R"({"LastPopupShownUtc": "0001-01-01T00:00:00"})");
}

void Migrate_21(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("ResetDailySavegame", R"({"LastResetUtc": "0001-01-01T00:00:00"})");
}

void Migrate_23(JsonObject data, const std::string&)
{
    const JsonObject events = data["GameSavegame"]["EventsSavegame"];
    if (events.isNull()) return;
    const JsonObject event = events["CurrentEvent"];
    if (event.isNull()) return;
    if (event.Get<std::string>("EventName") == "Race")
        if (const JsonObject race = event["EventRaceSavegame"]; !race.isNull()) race.Remove("RewardCollected");

    const std::string leaderboardId = event.TryGet<std::string>("LeaderboardId").value_or("");
    event.Remove("LeaderboardId");
    // Without an id there is no leaderboard to describe; the old entry is gone either way.
    if (leaderboardId.empty()) return;
    const auto addLeaderboard = [&](const JsonObject& to) {
        to.SetJson("LeaderBoardSavegame", R"({"LeaderboardId": null, "RewardsClaimed": false})");
        to["LeaderBoardSavegame"].Set("LeaderboardId", leaderboardId);
    };
    addLeaderboard(event);
    // The running event may also stand in the list of past ones. That entry then gets the same
    // leaderboard, with its rewards unclaimed.
    const std::vector<JsonObject> past = events.TryGetList("PastEvents");
    const auto same = std::ranges::find_if(past, [&](const JsonObject& one) { return IsSameEvent(one, event); });
    if (same != past.end()) addLeaderboard(*same);
}

void Migrate_24(JsonObject data, const std::string&)
{
    // The first timeline lost its last age.
    const JsonObject age = data["GameSavegame"]["AgesSavegame"]["CurrentAge"];
    // AgeId 5 is now the highest in TimelineId 0. A player at 6 or above goes on to the start of
    // the next timeline, as if the last age had been won.
    if (age.Get<int32_t>("AgeId") >= 6 && age.Get<int32_t>("TimelineId") == 0) {
        age.Set("AgeId", 0);
        age.Set("TimelineId", 1);
        // The texts show timelines counted from 1, so TimelineId 1 appears as 2.
        host::Texts& texts = host::texts();
        QueueInfoPopup(data, texts.Translate("Timelines", "TravelToTimelineX", 2),
                       texts.Translate("InfoMessages", "TimelineIsShorter", 2), texts.Translate("Timelines", "Travel"));
    }
    RemoveExperiments(data, {LongTimeLineOne, FortuneWheel, HigherStartingUnitCost, CoinPackages});
    MigrationsRecord(data);
}

void Migrate_25(JsonObject data, const std::string&)
{
    const JsonObject speed = data["GameSavegame"]["BattleSpeedSavegame"];
    if (!speed.isNull()) speed.Remove("DurationLeft");
}

void Migrate_26(JsonObject data, const std::string&) { RemoveExperiments(data, {ForcedInterstitials}); }

void Migrate_27(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    // Drops the entry that Migrate_03 added.
    game.Remove("LastGameMode");
    const JsonObject events = game["EventsSavegame"];
    if (events.isNull()) return;
    for (const JsonObject& past : events["PastEvents"].ToList()) {
        past.Remove("PurchasedEventOfferIapIds");
        past.Remove("CollectedRewardCount");
    }
    // One running event became a list of several.
    std::vector<JsonObject> active;
    // The detour through EventSavegame writes the event anew from that record type, so entries the
    // type doesn't know are lost.
    if (events.Find("CurrentEvent")) active.push_back(JsonObject::From(events.Get<EventSavegame>("CurrentEvent")));
    // Written even when no event runs, so that later steps find a list, if an empty one.
    events.Set("ActiveEvents", active);
    events.Remove("CurrentEvent");
}

void Migrate_28(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("InboxSavegame", R"({"LastReceivedMessageTime": "0001-01-01T00:00:00+00:00"})");
}

void Migrate_29(JsonObject data, const std::string&)
{
    // Each Find may come up empty; the gap is passed on down the chain until
    // WriteDaysInOneCalendar returns at once.
    const JsonObject metrics = data.Find("MetricSaveGame");
    const JsonObject ads = metrics.Find("AdSaveData");
    for (const char* name :
         {"VoluntaryAdRevenues", "ForcedAdRevenues", "VoluntaryAdCounts", "ForcedAdCounts", "OfferedAdRevenues"})
        WriteDaysInOneCalendar(ads.Find(name));
    WriteDaysInOneCalendar(metrics.Find("PurchaseSaveData").Find("PurchaseRevenueSaveData"));
    const JsonObject wallet = metrics.Find("WalletSaveData");
    for (const JsonObject& amounts : {wallet.Find("SavedCurrencySpent"), wallet.Find("SavedCurrencyGained")})
        for (const char* currency : {"Gems", "Coins", "RaceSeasonTrophy", "SkillPotions", "RunePotions"})
            WriteDaysInOneCalendar(amounts.Find(currency));
    // Migrate_16, Migrate_24 and Migrate_26 already ended several of these, so for files that went
    // through them just the rest is new.
    RemoveExperiments(data, {SkillsFirst, DoubleCardsOffer, CoinPackages, HigherStartingUnitCost, FortuneWheel,
                             LongTimeLineOne, ForcedInterstitials, RepeatRaceEventOffers});
}
