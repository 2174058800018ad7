/*
 * Takes savegames up to version 38, mostly by ending experiments. Where a variant decides about a
 * popup, gems or a new rune, it is read first, since RemoveExperiments deletes the assignment it
 * comes from. The helpers end race seasons for Migrate_36 and rename league and paid track entries
 * for Migrate_38. Lists of events or runes that gain or lose elements are changed as a copy and
 * must be set again, while changes inside an element take effect at once.
 */
#include "app/translate.h"
#include "host/device.h"
#include "savegame/migrations/migrations.h"
#include "savegame/migrations/steps.h"
#include "savegame/records/experiments.h"

using enum Experiment;

namespace {

// An event without a readable name matches nothing.
bool IsNamed(const JsonObject& event, std::string_view name) { return event.TryGet<std::string>("EventName") == name; }

// Ends race seasons in both event lists and strips their record from the events that stay. The
// player gets a popup if a season was running.
void RemoveRaceSeasons(const JsonObject& data)
{
    const JsonObject events = data["GameSavegame"].Find("EventsSavegame");
    std::vector<JsonObject> active = events.TryGetList("ActiveEvents");
    // This shortens just the local list, hence the Set further down. Without a match the stored
    // list is already right and isn't written.
    const bool hadOne = std::erase_if(active, [](const JsonObject& event) { return IsNamed(event, "RaceSeason"); }) > 0;
    for (const JsonObject& event : active) event.Remove("EventRaceSeasonSavegame");
    if (hadOne) {
        events.Set("ActiveEvents", active);
        QueueInfoPopup(data, Translate("InfoMessages", "BattleRaceSeason"),
                       Translate("InfoMessages", "RaceSeasonMigration"), Translate("General", "OK"));
    }

    std::vector<JsonObject> past = events.TryGetList("PastEvents");
    if (past.empty()) return;
    // Drops past seasons whose rewards are still unclaimed. The flag must be present and false: a
    // season without a leaderboard record or without the flag stays in the list.
    std::erase_if(past, [](const JsonObject& event) {
        return IsNamed(event, "RaceSeason") &&
               event.Find("LeaderBoardSavegame").TryGet<bool>("RewardsClaimed") == false;
    });
    for (const JsonObject& event : past) event.Remove("EventRaceSeasonSavegame");
    events.Set("PastEvents", past);
}

// Name and record are handled apart, so an old record is renamed even if the event goes by another
// name. Running and past events use different record names, which is why the caller passes them
// in.
void RenameLeague(const JsonObject& event, std::string_view oldRecord, std::string_view newRecord)
{
    if (IsNamed(event, "RaceLeagues")) event.Set("EventName", std::string("VanguardLeagues"));
    if (event.Exists(oldRecord)) event.Rename(oldRecord, newRecord);
}

void RenamePaidTrack(const JsonObject& track)
{
    if (!track) return;
    track.Rename("PayedTrackUnlocked", "PaidTrackUnlocked");
    track.Rename("ClaimedPayedRewards", "ClaimedPaidRewards");
}

} // namespace

void Migrate_30(JsonObject data, const std::string& savegameId)
{
    RemoveExperiments(data, {EvenHigherStartingUnitCost, IncreasedCoinCosts});
    // New experiments go just to players who have none left. Someone whose only assignments were
    // the two removed above counts as such a player; all others keep what they have.
    if (data.Get<ExperimentsSavegame>("ExperimentsSavegame").Assignments.empty())
        AssignDrawnExperiments(
            data, savegameId,
            {SlayerLessRewards, ShopIconReplacer, SlayerSeasonLastChance, RelicShardsInRaceOffers, EvolveOnHomeV2});
}

void Migrate_31(JsonObject data, const std::string&)
{
    // Variant 1 had features unlocked earlier and is paid 2000 gems through the popup.
    if (ExperimentVariant(data, EarlyFeatureUnlock) == 1)
        QueueInfoPopup(data, Translate("InfoMessages", "FeatureUnlockChangesTitle"),
                       Translate("InfoMessages", "FeatureUnlockChangesBody"), Translate("General", "Claim"), 2000);
    RemoveExperiments(data, {EarlyFeatureUnlock});
}

void Migrate_32(JsonObject data, const std::string&)
{
    const bool hasNewRune = ExperimentVariant(data, BattlesDoNotReset) == 1;
    RemoveExperiments(data, {ForcedInterstitialsV2, BattlesDoNotReset});
    if (!hasNewRune) return;

    const JsonObject runes = data["GameSavegame"]["RunesSavegame"];
    std::vector<JsonObject> list = runes["RuneSavegames"].ToList();
    // Frees index 4 for the new rune: 3 stays, 4 becomes 5. This must precede the insertion, or
    // the new rune would be shifted too.
    for (const JsonObject& rune : list)
        if (const int32_t index = rune.TryGet<int32_t>("RuneIdx").value_or(0); index > 3)
            rune.Set("RuneIdx", int64_t(index) + 1);
    // The new rune becomes the fourth entry, or the last one if the list has fewer than three:
    // with two runes it goes to position 2, counted from 0.
    list.insert(list.begin() + std::min<ptrdiff_t>(3, std::ssize(list)),
                JsonObject::Parse(R"({"RuneIdx": 4, "Level": 0})"));
    runes.Set("RuneSavegames", list);
}

void Migrate_33(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {GameSpeed, EventFortuneWheel, FoodCostV3});
    for (const JsonObject& dungeon : data["GameSavegame"]["DungeonsSavegame"]["Dungeons"].ToList())
        dungeon.Set("BonusKeysCount", 0);
}

void Migrate_34(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {DifficultyLabeling, CoinBoosts, RaceSeason});
    const JsonObject shop = data["GameSavegame"]["ShopSavegame"];
    shop.Remove("LastFreeGemPackDay");
    shop.Set("AppStartsSinceLastCoinPopup", 0);
    // Drops the whole purchase history; files without metrics are left alone.
    if (const JsonObject metrics = data.Find("MetricSaveGame")) metrics.Remove("PurchaseSaveData");
}

void Migrate_35(JsonObject data, const std::string&) { RemoveExperiments(data, {FoodAd50x, NewCoinsForeverOffer}); }

void Migrate_36(JsonObject data, const std::string&)
{
    // A timeline that can't be read counts as 0, so in doubt the player is paid. TimelineId 0 and
    // 1 qualify, 2 no longer does.
    if (CurrentTimeline(data).value_or(0) < 2 && ExperimentVariant(data, EarlyEventsUnlock) == 1)
        QueueInfoPopup(data, Translate("InfoMessages", "EventsUnlockEarlyCompensationTitle"),
                       Translate("InfoMessages", "EventsUnlockEarlyCompensation"), Translate("General", "Claim"), 1000);
    RemoveExperiments(data, {EarlyEventsUnlock, EventsNoCoinPacks, UnlockFortuneWheelLater});

    const JsonObject speed = data["GameSavegame"]["BattleSpeedSavegame"];
    // The yes or no from Migrate_09 gives way to an index, which starts at 0 whatever the flag
    // said.
    speed.Remove("IsNormalSpeedActive");
    speed.Set("AppliedSpeedIndex", 0);
    RemoveRaceSeasons(data);
}

void Migrate_37(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {EventBundlesNoExpiryTimer, EventOfferPopup});
    if (host::device().platform != host::Platform::IPhone) return;
    const JsonObject purchases = data.Find("MetricSaveGame").Find("PurchaseSaveData");
    // Migrate_34 deletes PurchaseSaveData, so this reset concerns files that were saved after that
    // step, with new purchases in them.
    if (!purchases.Find("PurchaseRevenueSaveData")) return;
    purchases.SetJson("PurchaseRevenueSaveData", R"({"SavedDailyData": {}, "LifetimeAggregatedValue": 0,
        "LifetimeAggregatedCount": 0, "HighestLifetimeEntry": 0, "LowestLifetimeEntry": 0})");
    // The argument is JSON, so the date needs its own quotation marks inside the raw string.
    purchases.SetJson("SavedLastPurchaseDate", R"("0001-01-01T00:00:00+00:00")");
}

void Migrate_38(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    const JsonObject events = game["EventsSavegame"];
    RenamePaidTrack(game.Find("VanguardFundSavegame"));
    for (const JsonObject& event : events["ActiveEvents"].ToList()) {
        RenameLeague(event, "EventRaceLeaguesSavegame", "EventVanguardLeaguesSavegame");
        RenamePaidTrack(event.Find("EventSlayerWeekSavegame"));
    }
    // Past events keep their results under other names than running ones, so they need a loop of
    // their own.
    for (const JsonObject& event : events["PastEvents"].ToList()) {
        RenameLeague(event, "EventRaceLeaguesPastSavegame", "EventVanguardLeaguesPastSavegame");
        if (const JsonObject week = event.Find("SlayerWeekSavegame"))
            week.Rename("UnclaimedPayedRewards", "UnclaimedPaidRewards");
    }
    // Here an unreadable timeline counts as very high, the reverse of Migrate_36, so in doubt the
    // popup is shown. TimelineId 13 gets none, 14 does.
    if (CurrentTimeline(data).value_or(INT32_MAX) >= 14)
        QueueInfoPopup(data, Translate("General", "NewPotion"), Translate("General", "NewPotionText"),
                       Translate("General", "OK"));
    RemoveExperiments(data, {CoinPacksV2, RaceLeagues, HighRewardedAdUnit, LowRewardedAdUnit, ShorterWaveConfig,
                             BiggerGemBundles, DamageNumbers, VanguardFund, SeasonalSlayerWeek});
}
