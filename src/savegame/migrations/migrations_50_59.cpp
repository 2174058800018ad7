/*
 * Takes savegames up to version 55. Relics and the reduced slayer rewards get their start values,
 * Migrate_53 and Migrate_54 draw new experiments for the savegame id, and entries that are no
 * longer used leave running and past seasons. Running events keep their season under
 * EventSlayerSeasonSavegame and past ones under SlayerSeasonSavegame, so each list is cleaned with
 * its own name. Migrate_55 fills in a SlayerLessRewardsSavegame where Migrate_53 or later play
 * hasn't left one.
 */
#include "app/date_time_provider.h"
#include "app/strings.h"
#include "savegame/migrations/migrations.h"
#include "savegame/migrations/steps.h"

using enum Experiment;

namespace {

// Accepts an empty record, so callers can pass the result of Find without a check.
void RemoveAll(const JsonObject& record, std::initializer_list<std::string_view> names)
{
    if (!record) return;
    for (const std::string_view name : names) record.Remove(name);
}

} // namespace

void Migrate_50(JsonObject data, const std::string&)
{
    // The season then opens as early as it did for these players.
    if (data.Find("GameSavegame") && ExperimentVariant(data, SlayerSeasonUnlockEarlier).value_or(0) != 0 &&
        HasReachedThirdAge(data))
        MigrationSnapshot(data, "Migration_50_SaveGame").Set("SlayerSeasonWasActive", true);
    // Must stay behind the test above, which reads the variant that this deletes.
    RemoveExperiments(data, {SlayerSeasonUnlockEarlier, MoreSkullDrops, AdPartnerBackToBack, BattleAdBanner});
}

void Migrate_51(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {CheaperGems});
    const JsonObject age = data["GameSavegame"]["AgesSavegame"]["CurrentAge"];
    age.Set("BattlesPlayedInPlayerAge", 0);
    age.Set("BattlesPlayedInEnemyAge", 0);
}

void Migrate_52(JsonObject data, const std::string&)
{
    const JsonObject game = data.Find("GameSavegame");
    if (!game) return;
    // Sets the amount instead of adding to it, so each player starts with 3500, whatever was
    // there.
    if (const JsonObject currencies = game.Find("CurrencySavegame")) currencies.Set("RelicShardsAmount", 3500);
    // Replaces the whole collection, including any relics in it. BoughtIaps and BoughtChests go
    // again in Migrate_55.
    game.SetJson("RelicCollectionSavegame", R"({"BoughtIaps": [], "BoughtChests": [], "TotalBattleRelicShardDrops": 0,
        "TotalBattleRelicShardDropsWithAds": 0, "RelicTutorialStep": 0, "RelicSummoningLevel": 1,
        "RelicSummoningProgressCount": 0, "DailyShardDrops": 0, "Relics": [], "RelicChests": []})");
}

void Migrate_53(JsonObject data, const std::string& savegameId)
{
    RemoveExperiments(data, {FiftyCardsSummon, VanguardLeaguesUpdateBubbles, AdPartnerBackToBackV2});
    AssignDrawnExperiments(data, savegameId, {SlayerLessRewards});
    const JsonObject game = data.Find("GameSavegame");
    if (!game) return;
    game.SetJson("SlayerLessRewardsSavegame", "{}");
    // The current time can't be part of the fixed JSON, so the record is created empty and filled
    // afterwards.
    game["SlayerLessRewardsSavegame"].Set("ActivatedDateTimeUtc", DateTimeProvider::UtcNow());
    // Only a season that is already running needs the value written in; other events lack the
    // record and are passed over.
    for (const JsonObject& event : game.Find("EventsSavegame").TryGetList("ActiveEvents"))
        if (const JsonObject season = event.Find("EventSlayerSeasonSavegame")) season.Set("DropChance", 0.25f);
    if (const JsonObject relics = game.Find("RelicCollectionSavegame")) relics.Set("DropChance", 0.35f);
}

void Migrate_54(JsonObject data, const std::string& savegameId)
{
    RemoveExperiments(data, {PityGoldAllAges, LowerCostsOnTimelineOne, SlayerNoNewSKillRewards, SingleEnemySpawn,
                             NewStuckPopup, Relics});
    AssignDrawnExperiments(data, savegameId, {ShopIconReplacer, SlayerSeasonLastChance, RelicShardsInRaceOffers});

    const JsonObject game = data["GameSavegame"];
    const JsonObject events = game["EventsSavegame"];
    for (const JsonObject& event : events["ActiveEvents"].ToList())
        RemoveAll(event.Find("EventSlayerSeasonSavegame"), {"NoSkillSavegame"});
    for (const JsonObject& event : events["PastEvents"].ToList()) {
        const JsonObject season = event.Find("SlayerSeasonSavegame");
        // Past events of other kinds have no such record and stay untouched.
        if (!season) continue;
        season.Remove("NoSkillSavegame");
        season.SetJson("LastChance", "null");
        season.Set("PaidTrackUnlocked", false);
        season.Set("SkullAmount", 0);
    }
    // Ids are compared or stored in lower case from here on, so "AbC" becomes "abc". Items without
    // a readable id are skipped.
    for (const JsonObject& item : game.Find("CompanionSavegame").TryGetList("CompanionItemSavegames"))
        if (const auto id = item.TryGet<std::string>("ItemId")) item.Set("ItemId", ToLower(*id));
}

void Migrate_55(JsonObject data, const std::string&)
{
    // Read before the removal in the next line, and used at the end to choose the start date.
    const bool hasLessRewards = ExperimentVariant(data, SlayerLessRewards) == 1;
    RemoveExperiments(data, {EvolveOnHome, BaseHealthUpgradeUnlockLater, PostBidding, SlayerLessRewards});

    const JsonObject game = data["GameSavegame"];
    const JsonObject events = game["EventsSavegame"];
    // Kept in a variable because it serves twice: for the clean-up here and for the search for a
    // running season below.
    const std::vector<JsonObject> active = events["ActiveEvents"].ToList();
    for (const JsonObject& event : active)
        RemoveAll(event.Find("EventSlayerSeasonSavegame"),
                  {"FeatureLockedFreeTiers", "FeatureLockedPaidTiers", "UseNewRewards"});
    // Past seasons also lose their lists of unclaimed rewards, which running ones don't have
    // removed.
    for (const JsonObject& event : events["PastEvents"].ToList())
        RemoveAll(event.Find("SlayerSeasonSavegame"),
                  {"UnclaimedFreeRewards", "UnclaimedPaidRewards", "FeatureLockedFreeTiers", "FeatureLockedPaidTiers",
                   "UseNewRewards"});

    // Fewer rewards begin after the season that runs, or have begun already.
    if (!game.Find("SlayerLessRewardsSavegame")) {
        // The current time is the fallback for a player without a running season. The assignments
        // below override it in this order, so the last one that applies wins.
        host::DateTime begin = DateTimeProvider::UtcNow();
        const auto season = std::ranges::find_if(
            active, [](const JsonObject& event) { return event.TryGet<std::string>("EventName") == "SlayerSeason"; });
        // A season that ends on the 20th gives the 20th; if its end can't be read, the default
        // date is used.
        if (season != active.end()) begin = season->TryGet<host::DateTime>("EndDateUtc").value_or(host::DateTime());
        // Players of variant 1 had fewer rewards already, so the default date replaces even the
        // end of a running season.
        if (hasLessRewards) begin = {};
        game.SetJson("SlayerLessRewardsSavegame", "{}");
        game["SlayerLessRewardsSavegame"].Set("ActivatedDateTimeUtc", begin);
    }
    RemoveAll(game.Find("RelicCollectionSavegame"), {"BoughtIaps", "BoughtChests"});
}
