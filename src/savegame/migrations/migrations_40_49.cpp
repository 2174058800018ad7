/*
 * Takes savegames up to version 49. Skill boosters end in two stages: Migrate_43 announces it and
 * keeps the experiment for players concerned, then Migrate_46 turns what they hold into gems and
 * removes it. Other steps introduce prestige for story events, move league results to the
 * leaderboard record and prepare relics. Many use Find and skip what a savegame lacks, where
 * operator[] would count on the record being there.
 */
#include "app/translate.h"
#include "savegame/migrations/migrations.h"
#include "savegame/migrations/steps.h"
#include "savegame/records/events.h"

using enum Experiment;

namespace {

/// Skill boosters end: only players who could have some are told, and stay in the experiment for the refund.
void AnnounceEndOfSkillBoosters(const JsonObject& data)
{
    // Players without an assignment and those with variant 0 both leave here, and their assignment
    // stays as it is.
    if (ExperimentVariant(data, SkillBoosters).value_or(0) == 0) return;
    const JsonObject game = data.Find("GameSavegame");
    if (!game) return;
    const std::optional<int32_t> timeline = CurrentTimeline(data), age = CurrentAge(data);
    // True from AgeId 3 of TimelineId 1 onwards: 1 with age 2 is too early, 1 with age 3 and 2
    // with age 0 are enough. If either number is missing, it is false.
    const bool wasUnlocked = timeline && age && (*timeline >= 2 || (*timeline == 1 && *age > 2));
    // A record of active skills counts as well, even if the progress says otherwise. Whoever fails
    // both tests leaves the experiment, and without the assignment RefundSkillBoosters pays
    // nothing.
    if (wasUnlocked || game.Find("SkillCollectionSavegame").Find("ActiveSkills"))
        QueueInfoPopup(data, Translate("General", "SkillBoostersEndSoonTitle"),
                       Translate("General", "SkillBoostersEndSoonText"), Translate("General", "OK"));
    else
        RemoveExperiments(data, {SkillBoosters});
}

void BeginStoryPrestige(const JsonObject& events)
{
    static constexpr const char* kNewCompletion =
        R"({"EventFirstEnterDateUtc": null, "EventCompletionDateUtc": null, "Prestige": null})";

    // Prestige is kept per event name, so runs of an event with the same name share one entry.
    if (!events.Find("PrestigeByEventName")) events.SetJson("PrestigeByEventName", "{}");
    const JsonObject prestiges = events["PrestigeByEventName"];
    for (const JsonObject& event : events.TryGetList("ActiveEvents")) {
        const JsonObject story = event.Find("EventStorySavegame");
        if (!story) continue;
        // An existing completion keeps its dates; the line further down then sets the prestige in
        // old and new ones alike.
        if (!story.Find("EventStoryCompletionSavegame")) story.SetJson("EventStoryCompletionSavegame", kNewCompletion);
        const auto name = event.Get<std::string>("EventName");
        // A prestige already stored under this name isn't reset.
        if (!prestiges.Exists(name)) prestiges.Set(name, Prestige::Normal);
        story["EventStoryCompletionSavegame"].Set("Prestige", Prestige::Normal);
    }
    // Past events get the record directly, whether they were story events or not, and their
    // prestige stays null.
    for (const JsonObject& event : events.TryGetList("PastEvents"))
        if (!event.Find("EventStoryCompletionSavegame")) event.SetJson("EventStoryCompletionSavegame", kNewCompletion);
}

void RefundSkillBoosters(const JsonObject& data)
{
    constexpr double kGemsForShard = 1.63, kGemsForBooster = 130;

    const JsonObject game = data.Find("GameSavegame");
    double boosters = 0, shards = 0;
    if (const JsonObject counts = game.Find("SkillBoostersSavegame").Find("SkillBoostersCount"))
        for (const auto& [skill, count] : counts.members()) boosters += count.as<int32_t>();
    // Boosters and, below, shards are deleted even if no refund follows, so both must be counted
    // before.
    game.Remove("SkillBoostersSavegame");
    if (const JsonObject currencies = game.Find("CurrencySavegame")) {
        shards = currencies.TryGet<double>("SkillShardsAmount").value_or(0);
        currencies.Remove("SkillShardsAmount");
    }
    // Needs something to refund and an assignment of any variant, so this has to run before the
    // experiment is removed.
    if ((shards <= 0 && boosters < 1) || !ExperimentVariant(data, SkillBoosters)) return;
    // 100 shards and 2 boosters give 163 + 260 = 423 gems.
    const double gems = std::nearbyint(shards * kGemsForShard + boosters * kGemsForBooster);
    // Limited before the cast, because converting a double outside the range of int32_t is
    // undefined.
    QueueInfoPopup(data, Translate("General", "SkillBoostersEndSoonTitle"),
                   Translate("General", "SkillBoostersEndedText"), Translate("General", "Claim"),
                   int32_t(std::clamp(gems, 0., double(INT32_MAX))));
}

/// Rank and trophies move from the league's own record to that of its leaderboard.
void MoveLeagueResult(const JsonObject& event, const JsonObject& league)
{
    // Without a leaderboard record there is nowhere to put the result, and it is dropped with the
    // old entries.
    if (const JsonObject leaderboard = event.Find("LeaderBoardSavegame")) {
        leaderboard.Set("FinalRank", league["FinalRank"]);
        // The leaderboard holds a list of scores, so the single trophy count becomes a list of
        // one.
        leaderboard.Set("FinalScores", std::vector<int32_t>{league.Get<int32_t>("TrophyAmount")});
    }
    league.Remove("FinalRank");
    league.Remove("TrophyAmount");
}

} // namespace

void Migrate_40(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {NewSkills});
    // Brings back the entry that Migrate_25 removed, starting from 0.
    data["GameSavegame"]["BattleSpeedSavegame"].Set("DurationLeft", 0);
}

void Migrate_42(JsonObject data, const std::string&)
{
    if (const JsonObject game = data.Find("GameSavegame")) {
        if (const JsonObject speed = game.Find("BattleSpeedSavegame")) speed.Set("DurationLeft", 0);
        // Notes in a snapshot that the week was already open to this player, since the removal
        // below deletes the variant that shows it.
        if (ExperimentVariant(data, SlayerWeekUnlockEarlier).value_or(0) != 0 && HasReachedThirdAge(data))
            MigrationSnapshot(data, "Migration_42_SaveGame").Set("SlayerWeekWasActive", true);
    }
    RemoveExperiments(data, {PotsForGems, SlayerWeekUnlockEarlier, GameSpeedV3});
}

void Migrate_43(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {VanguardLeaguesMatchmaking, NewFeedbackPanel, FourFoodAdsPerDay});
    // Comes after the removal of other experiments but reads SkillBoosters, which therefore
    // mustn't be in the list above.
    AnnounceEndOfSkillBoosters(data);
    if (const JsonObject events = data.Find("GameSavegame").Find("EventsSavegame")) BeginStoryPrestige(events);
}

void Migrate_44(JsonObject data, const std::string&) { RemoveExperiments(data, {SlayerSeason}); }

void Migrate_45(JsonObject data, const std::string&) { RemoveExperiments(data, {EasierFTUE, AdPartnerRewardedAds}); }

void Migrate_46(JsonObject data, const std::string&)
{
    if (const JsonObject game = data.Find("GameSavegame")) {
        game.Remove("BuyEvolutionSavegame");
        // Must come before the removal at the end, which includes SkillBoosters.
        RefundSkillBoosters(data);

        const JsonObject events = game.Find("EventsSavegame");
        std::vector<JsonObject> active;
        for (const JsonObject& event : events.TryGetList("ActiveEvents")) {
            // The result is moved before the event is rewritten below; otherwise entries that
            // EventSavegame doesn't know would be lost first.
            if (const JsonObject league = event.Find("EventVanguardLeaguesSavegame")) MoveLeagueResult(event, league);
            // The weekly event from before the season ends; the others lose what they no longer know.
            if (event.TryGet<std::string>("EventName") != "SlayerWeek")
                active.push_back(JsonObject::From(event.as<EventSavegame>()));
        }
        // Set just where a list existed, so that a savegame without one doesn't gain it.
        if (events.Find("ActiveEvents")) events.Set("ActiveEvents", active);
        for (const JsonObject& event : events.TryGetList("PastEvents")) {
            const JsonObject league = event.Find("EventVanguardLeaguesPastSavegame");
            if (!league) continue;
            MoveLeagueResult(event, league);
            // Older past leagues may lack the type, so the rename is conditional.
            if (league.Exists("Type")) league.Rename("Type", "LeagueType");
        }
    }
    RemoveExperiments(data, {GlobalLeaderboard, BuyEvolution, CheaperCoins_Game, CheaperCoins_UA, FoodCostV4,
                             SkillBoosters, SlayerWeek, CoinBundlePopup, GameSpeedV2, NormalRace});
}

void Migrate_47(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {VanguardLeaguePushNotifications});
    if (const JsonObject runes = data.Find("GameSavegame").Find("RunesSavegame")) runes.Set("TimelineSkipUsed", false);
}

void Migrate_48(JsonObject data, const std::string&)
{
    RemoveExperiments(data, {ZombieHordes});
    const JsonObject game = data.Find("GameSavegame");
    if (!game) return;
    // Both the amount and the collection below are provisional for older files, as Migrate_52
    // overwrites them.
    if (const JsonObject currencies = game.Find("CurrencySavegame")) currencies.Set("RelicShardsAmount", 0);
    game.SetJson("RelicCollectionSavegame", R"({"Relics": []})");
    game.Remove("ZombieHordesSavegame");
}

void Migrate_49(JsonObject data, const std::string&) { RemoveExperiments(data, {HugeGems}); }
