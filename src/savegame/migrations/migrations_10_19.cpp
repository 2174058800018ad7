/*
 * Takes savegames up to version 19 by adding records with start values, renumbering runes,
 * rescaling card levels and paying players for an experiment that ends. Steps that touch the
 * running event check for null first, because CurrentEvent and the race or story record inside it
 * may be empty. Where a step depends on an experiment, it reads the variant before it removes the
 * assignment.
 */
#include "savegame/migrations/migrations.h"
#include "savegame/migrations/steps.h"

using enum Experiment;

void Migrate_10(JsonObject data, const std::string&)
{
    const JsonObject event = data["GameSavegame"]["EventsSavegame"]["CurrentEvent"];
    if (event.isNull()) return;
    const JsonObject race = event["EventRaceSavegame"];
    // The race record is null for events of another kind.
    if (!race.isNull()) race.Set("StartedWithoutBots", false);
}

void Migrate_11(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    game["CompanionSavegame"].SetJson("CompanionUnitSavegames", "[]");
    game.SetJson("MissionsSavegame",
                 R"({"Missions": [], "LastMissionDay": "0001-01-01T00:00:00", "CompletedMissionsCount": 0})");
}

void Migrate_12(JsonObject data, const std::string&)
{
    constexpr int32_t kNewRune = 42;

    const JsonObject game = data["GameSavegame"];
    // Makes room for a new rune at 42: index 41 stays, 42 becomes 43. The sum is made in 64 bits
    // so that the largest index can't overflow, and a missing index counts as 0 and stays as it
    // is.
    for (const JsonObject& rune : game["RunesSavegame"]["RuneSavegames"].ToList())
        if (const int32_t index = rune.TryGet<int32_t>("RuneIdx").value_or(0); index >= kNewRune)
            rune.Set("RuneIdx", int64_t(index) + 1);

    game["AgesSavegame"]["CurrentAge"].Set("WorldId", 0);
    const JsonObject event = game["EventsSavegame"]["CurrentEvent"];
    // The player's own age is done by now; what follows concerns the separate ages that a story or
    // race event keeps.
    if (event.isNull()) return;
    if (const JsonObject story = event["EventStorySavegame"]; !story.isNull())
        if (const JsonObject age = story.Find("AgeSavegame")) age.Set("WorldId", 0);
    if (const JsonObject race = event["EventRaceSavegame"]; !race.isNull())
        if (const JsonObject age = race.Find("AgesSavegame").Find("CurrentAge")) age.Set("WorldId", 0);
}

void Migrate_13(JsonObject data, const std::string&)
{
    const JsonObject collection = data["GameSavegame"]["CardCollectionSavegame"];
    const auto summoningLevel = collection.Get<int32_t>("CardSummoningLevel");
    // Limits the level before doubling it, so the result lies between 0 and 20: 7 becomes 14, 15
    // becomes 20.
    collection.Set("CardSummoningLevel", 2 * std::clamp(summoningLevel, 0, 10));
    for (const JsonObject& card : collection["Cards"].ToList()) {
        const auto level = card.Get<int32_t>("Level");
        // Levels below 30 gain 2, the others 3, with 100 as the end: 29 becomes 31, 30 becomes 33,
        // and 97, 98 and 120 all become 100.
        card.Set("Level", level >= 98 ? 100 : level + (level >= 30 ? 3 : 2));
    }
}

void Migrate_14(JsonObject data, const std::string&)
{
    const JsonObject runes = data["GameSavegame"]["RunesSavegame"];
    runes.Set("MaxUnitDamage", 1);
    runes.Set("MaxUnitHealth", 1);
}

void Migrate_15(JsonObject data, const std::string&) { data.SetJson("ExperimentsSavegame", R"({"Assignments": {}})"); }

void Migrate_16(JsonObject data, const std::string&)
{
    const std::optional<int32_t> variant = ExperimentVariant(data, SkillsFirst);
    if (!variant) return;
    RemoveExperiments(data, {SkillsFirst});
    // Variant 0 loses its assignment as well but gets no gems.
    if (*variant <= 0) return;
    const JsonObject game = data["GameSavegame"];
    const JsonObject currencies = game["CurrencySavegame"];
    const double compensation = 700.0 * game["AgesSavegame"]["CurrentAge"].Get<int32_t>("TimelineId");
    const double gems = currencies.TryGet<double>("GemsAmount").value_or(0);
    // Pays 700 gems per TimelineId and lifts the total to at least 950: with 100 gems, TimelineId
    // 2 gives 1500, while TimelineId 0 gives 950.
    currencies.Set("GemsAmount", std::max(gems + compensation, 950.0));
}

void Migrate_18(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("TimeSavegame", R"({"LastServerTimeUtc": "0001-01-01T00:00:00",
        "LocalFromServerTimeDriftSeconds": 0, "LastTimeSyncErrorShownUtc": null})");
}

void Migrate_19(JsonObject data, const std::string&)
{
    const JsonObject event = data["GameSavegame"]["EventsSavegame"]["CurrentEvent"];
    if (event.isNull()) return;
    const JsonObject race = event["EventRaceSavegame"];
    if (race.isNull()) return;
    // Takes back the flag that Migrate_10 added.
    race.Remove("StartedWithoutBots");
    race.Remove("BotSavegame");
}
