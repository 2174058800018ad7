/*
 * Brings old savegames up to version 9, one version per function, by changing the JSON tree in
 * place. The steps build on each other, so their order matters: Migrate_05 reshapes the running
 * event in the EventsSavegame that Migrate_03 creates, and Migrate_09 extends the
 * BattleSpeedSavegame from Migrate_07. New records start with neutral values such as 0, null, an
 * empty list or a date in the year 1.
 */
#include "host/random.h"
#include "savegame/migrations/migrations.h"

namespace {

/// Amounts were whole numbers then; one that is too large for that stays as it is.
void MoveWholeAmount(const JsonObject& from, std::string_view name, const JsonObject& to, std::string_view newName)
{
    const JsonObject amount = from[name];
    // With the default rounding mode, halves go to the even neighbour: 2.5 becomes 2 and 3.5
    // becomes 4.
    const double whole = std::nearbyint(amount.as<double>());
    // 3,000,000,000 doesn't fit and is copied unchanged. NaN fails this comparison too and takes
    // the same way.
    if (std::abs(whole) <= INT32_MAX)
        to.Set(newName, int32_t(whole));
    else
        to.Set(newName, amount);
    // Comes after the write, as the value is read from the old place. Migrate_07 passes the same
    // object twice, which works because the two names differ.
    from.Remove(name);
}

} // namespace

void Migrate_02(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    const JsonObject ages = game.Find("AgesSavegame");
    if (const JsonObject age = ages.Find("CurrentAge")) {
        // Has to happen before the move below, which takes MaxBattle away from this record.
        ages.Set("MaxBattleInCurrentTimeline", ages["MaxBattle"]);
        ages.Move("MaxBattle", age);
        ages.Move("AllBattlesWon", age);
    }
    game.SetJson("RateUsSavegame", R"({"HasRated": false})");
}

void Migrate_03(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    game.Set("LastGameMode", 0);
    MoveWholeAmount(game["CurrencySavegame"], "CoinsAmount", game["AgesSavegame"]["CurrentAge"], "CoinsAmount");
    game.SetJson("EventsSavegame", R"({"PastEvents": [], "CurrentEvent": null})");
}

void Migrate_04(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("CompanionSavegame", R"({"CompanionItemSavegames": []})");
}

void Migrate_05(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    if (const JsonObject event = game.Find("EventsSavegame").Find("CurrentEvent")) {
        // The values of a story event moved into a record of their own.
        const JsonObject story;
        // All three names get a default first, so the record is complete even if the event holds
        // just one of the values.
        story.SetJson("EventStoryCompletionSavegame", "null");
        story.SetJson("AgeSavegame", "null");
        story.SetJson("EventQuestSavegames", "[]");
        const JsonObject age = event.Find("AgeSavegame");
        const JsonObject quests = event.Find("EventQuestSavegames");
        if (age) story.Set("AgeSavegame", age);
        if (quests) story.Set("EventQuestSavegames", quests);
        event.Remove("AgeSavegame");
        event.Remove("EventQuestSavegames");
        // An event with neither value isn't a story event and gets null.
        if (age || quests)
            event.Set("EventStorySavegame", story);
        else
            event.SetJson("EventStorySavegame", "null");
        event.SetJson("EventRaceSavegame", "null");
    }
    const std::string name = "Player_" + std::to_string(host::random().Range(0, 10'000));
    game.SetJson("PlayerSavegame", "{}");
    game["PlayerSavegame"].Set("PlayerName", name);
}

void Migrate_06(JsonObject data, const std::string&)
{
    for (const JsonObject& skill : data["GameSavegame"]["SkillCollectionSavegame"]["ActiveSkills"].ToList())
        skill.Set("AscensionLevel", 0);
}

void Migrate_07(JsonObject data, const std::string&)
{
    const JsonObject game = data["GameSavegame"];
    game.SetJson("BattleSpeedSavegame", R"({"DurationLeft": 0})");
    const JsonObject currencies = game["CurrencySavegame"];
    // An amount that is missing or can't be read as a number becomes 0.
    if (currencies.TryGet<double>("PotionsAmount"))
        MoveWholeAmount(currencies, "PotionsAmount", currencies, "RunePotionsAmount");
    else
        currencies.Set("RunePotionsAmount", 0);
    // After the first branch the name is already gone; this is for the other one, where an
    // unreadable entry may still stand.
    currencies.Remove("PotionsAmount");
    currencies.Set("SkillPotionsAmount", 0);
}

void Migrate_08(JsonObject data, const std::string&)
{
    data["GameSavegame"].SetJson("ReminderSavegame",
                                 R"({"LoginForLeaderboardsReminderLastShownUtc": "0001-01-01T00:00:00"})");
    // Goes to the top level, beside GameSavegame, not into it.
    data.SetJson("AdSavegame", R"({"LastAdInfo": null})");
}

void Migrate_09(JsonObject data, const std::string&)
{
    const JsonObject speed = data["GameSavegame"]["BattleSpeedSavegame"];
    speed.Set("PermanentSpeedId", 0);
    speed.Set("IsNormalSpeedActive", false);
}
