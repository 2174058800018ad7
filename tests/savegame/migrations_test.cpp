/*
 * Checks the steps that bring a savegame from one format to the next, mostly through a table in
 * which a row names a migration function and holds short JSON for its input and its result. Both
 * texts are unfolded to real member names, dates and translated texts. The input is then parsed,
 * migrated in place and written out again, and this result is compared with the expected one as
 * parsed JSON. Clock, random numbers, calendar and platform belong to shared host objects, so they
 * have to be set before a migration runs. Two more tests cover results that depend on the device.
 */
#include "savegame/migrations/migrations.h"

#include "app/translate.h"
#include "host/data/json.h"
#include "host/device.h"
#include "host/random.h"
#include "support/app_test.h"

namespace {

/// The data of a savegame before and after one change of its format. "G" stands for "GameSavegame", "X" for
/// "ExperimentsSavegame", "never" for the earliest date, "now" for the moment of the change and "@General/OK" for a
/// text in the player's language.
struct Case {
    // A plain function pointer, so a row runs exactly one step, and several rows may name the same
    // function to reach its different branches. Migrate_16 has three: with assignment "7" at 1 it
    // adds 650 gems for TimelineId 0 (300 to 950) and 1400 for TimelineId 2 (300 to 1700), and
    // with "7" at 0 it leaves the 300 as they are.
    Migration* migrate;
    // Holds just a fragment of a savegame, not a whole one. Some rows leave out a member or set it
    // to null on purpose: Migrate_02 has to accept a null AgesSavegame, keep it null and still add
    // RateUsSavegame, and Migrate_05 has to write a null EventStorySavegame when the event has no
    // AgeSavegame.
    const char* before;
    // Has to be the complete document, because the whole of it is compared: members the migration
    // leaves alone are repeated here, and one that should be gone but stays makes the row fail.
    // Line breaks in these raw strings are harmless between JSON tokens, but must not fall inside
    // a quoted JSON string, where a bare line break is invalid.
    const char* after;
};

// Handed to every migration by Migrated. The draws go to entries of Assignments: Migrate_30 gives
// "85" the 1 and "91", "92", "94" and "96" a 0 each. Migrate_53 expects the same 1 for "85", and
// Migrate_54 the same 0 for "91", "92" and "94", so an entry has to draw the same value whichever
// migration adds it. With another id these expected values may no longer hold.
constexpr const char* kId = "00112233-4455-6677-8899-aabbccddeeff"; // draws 1, 0, 0, 0, 0

// Turns the shorthand of a row into JSON that a migration can read, working on its own copy of the
// text. It first swaps the fixed words for their meanings and then resolves the "@" references.
// Rows go through it for both input and result, so a shorthand means the same on either side.
std::string Unfold(std::string text)
{
    // The quotes, and for the two keys also the colon, are part of the searched word. That keeps
    // "Gems" and the "x" among the daily keys of Migrate_29 untouched, but it also means a key
    // must be written without a space before its colon. No meaning contains another word of the
    // list, so the order of the pairs is free. "now" has to agree with the clock set in the
    // constructor of MigrationsTest. The row for Migrate_28 spells its date out, since it expects
    // an offset that "never" doesn't have.
    const std::pair<std::string_view, std::string_view> words[] = {
        {R"("G":)", R"("GameSavegame":)"},
        {R"("X":)", R"("ExperimentsSavegame":)"},
        {R"("never")", R"("0001-01-01T00:00:00")"},
        {R"("now")", R"("2026-01-05T10:00:00Z")"},
    };
    // Each word is searched from the start of the text again. After a replacement the search goes
    // on behind the inserted meaning, so inserted text is not looked at a second time for the same
    // word.
    for (const auto& [word, meaning] : words)
        for (size_t at = 0; (at = text.find(word, at)) != text.npos; at += meaning.size())
            text.replace(at, word.size(), meaning);
    // Any "@" left in the text counts as a reference, so a row can't use that character for
    // anything else. A reference needs a table, a slash and a key, and ends at the closing quote
    // of its JSON string. The loop doesn't step forward by itself: the next search begins at the
    // inserted translation, which therefore must not contain an "@".
    for (size_t at = 0; (at = text.find('@', at)) != text.npos;) {
        // The length runs from the "@" up to the closing quote without including it, so the quotes
        // of the JSON string survive the replacement. For "@General/OK" the length is 11 and the
        // slash stands 8 characters after the "@".
        const size_t length = text.find('"', at) - at, slash = text.find('/', at);
        // With those numbers the table is the 8 - 1 = 7 characters after the "@", "General", and
        // the key is the 11 - 8 - 1 = 2 characters after the slash, "OK".
        const std::string table = text.substr(at + 1, slash - at - 1),
                          key = text.substr(slash + 1, at + length - slash - 1);
        // Looking the text up at run time keeps the rows independent of the language the tests run
        // in, as long as the migrations take their texts from the same tables. The translation
        // goes in as it is, without JSON escaping, so a text used here has to be valid inside a
        // JSON string. Every reference gets the same third argument.
        text.replace(at, length, Translate(table, key, 2));
    }
    return text;
}

// Rows stand in the order of the migration numbers but don't build on each other. Some pin down
// limits: Migrate_13 raises card levels 29 to 31 and 30 to 33, while 97 and 98 both stop at 100.
// Others pin down positions: Migrate_32 moves rune indices from 4 up by one, so 4 and 5 become 5
// and 6, and puts a new rune 4 in fourth place, or at the end if the list is shorter. In
// Migrate_23 a past event gets the leaderboard only if its start date matches too, not just its
// name and end date.
const Case kCases[] = {
    {Migrate_02, R"({"G":{"AgesSavegame":{"MaxBattle":7,"AllBattlesWon":true,"CurrentAge":{"AgeId":1}}}})",
     R"({"G":{"AgesSavegame":{"MaxBattleInCurrentTimeline":7,
        "CurrentAge":{"AgeId":1,"MaxBattle":7,"AllBattlesWon":true}},"RateUsSavegame":{"HasRated":false}}})"},
    {Migrate_02, R"({"G":{"AgesSavegame":null}})",
     R"({"G":{"AgesSavegame":null,"RateUsSavegame":{"HasRated":false}}})"},
    {Migrate_03, R"({"G":{"CurrencySavegame":{"CoinsAmount":12.0,"GemsAmount":5},"AgesSavegame":{"CurrentAge":{}}}})",
     R"({"G":{"CurrencySavegame":{"GemsAmount":5},"AgesSavegame":{"CurrentAge":{"CoinsAmount":12}},"LastGameMode":0,
        "EventsSavegame":{"PastEvents":[],"CurrentEvent":null}}})"},
    {Migrate_03, R"({"G":{"CurrencySavegame":{"CoinsAmount":1.5e30},"AgesSavegame":{"CurrentAge":{}}}})",
     R"({"G":{"CurrencySavegame":{},"AgesSavegame":{"CurrentAge":{"CoinsAmount":1.5e30}},"LastGameMode":0,
        "EventsSavegame":{"PastEvents":[],"CurrentEvent":null}}})"},
    {Migrate_04, R"({"G":{}})", R"({"G":{"CompanionSavegame":{"CompanionItemSavegames":[]}}})"},
    {Migrate_05, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy","AgeSavegame":{"AgeId":2},
        "EventQuestSavegames":[{"Index":1}]}}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy","EventRaceSavegame":null,"EventStorySavegame":
        {"EventStoryCompletionSavegame":null,"AgeSavegame":{"AgeId":2},"EventQuestSavegames":[{"Index":1}]}}},
        "PlayerSavegame":{"PlayerName":"Player_5000"}}})"},
    {Migrate_05, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy"}}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy","EventRaceSavegame":null,
        "EventStorySavegame":null}},"PlayerSavegame":{"PlayerName":"Player_5000"}}})"},
    {Migrate_06, R"({"G":{"SkillCollectionSavegame":{"ActiveSkills":[{"Level":3},{}]}}})",
     R"({"G":{"SkillCollectionSavegame":{"ActiveSkills":[{"Level":3,"AscensionLevel":0},{"AscensionLevel":0}]}}})"},
    {Migrate_07, R"({"G":{"CurrencySavegame":{"PotionsAmount":40}}})",
     R"({"G":{"CurrencySavegame":{"RunePotionsAmount":40,"SkillPotionsAmount":0},
        "BattleSpeedSavegame":{"DurationLeft":0}}})"},
    {Migrate_07, R"({"G":{"CurrencySavegame":{}}})",
     R"({"G":{"CurrencySavegame":{"RunePotionsAmount":0,"SkillPotionsAmount":0},
        "BattleSpeedSavegame":{"DurationLeft":0}}})"},
    {Migrate_08, R"({"G":{},"AdSavegame":{"Old":1}})",
     R"({"G":{"ReminderSavegame":{"LoginForLeaderboardsReminderLastShownUtc":"never"}},"AdSavegame":{"LastAdInfo":null}})"},
    {Migrate_09, R"({"G":{"BattleSpeedSavegame":{"DurationLeft":0}}})",
     R"({"G":{"BattleSpeedSavegame":{"DurationLeft":0,"PermanentSpeedId":0,"IsNormalSpeedActive":false}}})"},
    {Migrate_10, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventRaceSavegame":{}}}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventRaceSavegame":{"StartedWithoutBots":false}}}}})"},
    {Migrate_10, R"({"G":{"EventsSavegame":{"CurrentEvent":null}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":null}}})"},
    {Migrate_11, R"({"G":{"CompanionSavegame":{"CompanionItemSavegames":[]}}})",
     R"({"G":{"CompanionSavegame":{"CompanionItemSavegames":[],"CompanionUnitSavegames":[]},
        "MissionsSavegame":{"Missions":[],"LastMissionDay":"never","CompletedMissionsCount":0}}})"},
    {Migrate_12, R"({"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":41},{"RuneIdx":42},{}]},
        "AgesSavegame":{"CurrentAge":{}},"EventsSavegame":{"CurrentEvent":{"EventStorySavegame":{"AgeSavegame":{"AgeId":1}},
        "EventRaceSavegame":{"AgesSavegame":{"CurrentAge":{"AgeId":2}}}}}}})",
     R"({"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":41},{"RuneIdx":43},{}]},
        "AgesSavegame":{"CurrentAge":{"WorldId":0}},"EventsSavegame":{"CurrentEvent":{"EventStorySavegame":
        {"AgeSavegame":{"AgeId":1,"WorldId":0}},"EventRaceSavegame":{"AgesSavegame":{"CurrentAge":{"AgeId":2,"WorldId":0}}}}}}})"},
    {Migrate_13, R"({"G":{"CardCollectionSavegame":{"CardSummoningLevel":9,
        "Cards":[{"Level":29},{"Level":30},{"Level":97},{"Level":98}]}}})",
     R"({"G":{"CardCollectionSavegame":{"CardSummoningLevel":18,
        "Cards":[{"Level":31},{"Level":33},{"Level":100},{"Level":100}]}}})"},
    {Migrate_13, R"({"G":{"CardCollectionSavegame":{"CardSummoningLevel":12,"Cards":[]}}})",
     R"({"G":{"CardCollectionSavegame":{"CardSummoningLevel":20,"Cards":[]}}})"},
    {Migrate_14, R"({"G":{"RunesSavegame":{}}})", R"({"G":{"RunesSavegame":{"MaxUnitDamage":1,"MaxUnitHealth":1}}})"},
    {Migrate_15, R"({})", R"({"X":{"Assignments":{}}})"},
    {Migrate_16, R"({"X":{"Assignments":{"7":1,"8":0}},"G":{"CurrencySavegame":{"GemsAmount":300},
        "AgesSavegame":{"CurrentAge":{"TimelineId":0}}}})",
     R"({"X":{"Assignments":{"8":0}},"G":{"CurrencySavegame":{"GemsAmount":950},
        "AgesSavegame":{"CurrentAge":{"TimelineId":0}}}})"},
    {Migrate_16, R"({"X":{"Assignments":{"7":1}},"G":{"CurrencySavegame":{"GemsAmount":300},
        "AgesSavegame":{"CurrentAge":{"TimelineId":2}}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{"GemsAmount":1700},
        "AgesSavegame":{"CurrentAge":{"TimelineId":2}}}})"},
    {Migrate_16, R"({"X":{"Assignments":{"7":0}},"G":{"CurrencySavegame":{"GemsAmount":300}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{"GemsAmount":300}}})"},
    {Migrate_18, R"({"G":{}})", R"({"G":{"TimeSavegame":{"LastServerTimeUtc":"never",
        "LocalFromServerTimeDriftSeconds":0,"LastTimeSyncErrorShownUtc":null}}})"},
    {Migrate_19, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventRaceSavegame":{"StartedWithoutBots":true,
        "BotSavegame":{"a":1},"b":2}}}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventRaceSavegame":{"b":2}}}}})"},
    {Migrate_20, R"({"G":{}})", R"({"G":{"OfflineErrorSavegame":{"LastPopupShownUtc":"never"}}})"},
    {Migrate_21, R"({"G":{}})", R"({"G":{"ResetDailySavegame":{"LastResetUtc":"never"}}})"},
    {Migrate_23, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Race","StartDateUtc":"2024-05-02T00:00:00Z",
        "EndDateUtc":"2024-05-05T00:00:00Z","LeaderboardId":"d1","EventRaceSavegame":{"RewardCollected":true}},
        "PastEvents":[{"EventName":"Race","StartDateUtc":"2024-04-02T00:00:00Z","EndDateUtc":"2024-05-05T00:00:00Z"},
        {"EventName":"Race","StartDateUtc":"2024-05-02T00:00:00Z","EndDateUtc":"2024-05-05T00:00:00Z"}]}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Race","StartDateUtc":"2024-05-02T00:00:00Z",
        "EndDateUtc":"2024-05-05T00:00:00Z","EventRaceSavegame":{},
        "LeaderBoardSavegame":{"LeaderboardId":"d1","RewardsClaimed":false}},
        "PastEvents":[{"EventName":"Race","StartDateUtc":"2024-04-02T00:00:00Z","EndDateUtc":"2024-05-05T00:00:00Z"},
        {"EventName":"Race","StartDateUtc":"2024-05-02T00:00:00Z","EndDateUtc":"2024-05-05T00:00:00Z",
        "LeaderBoardSavegame":{"LeaderboardId":"d1","RewardsClaimed":false}}]}}})"},
    {Migrate_23, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy","LeaderboardId":""}}}})",
     R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Candy"}}}})"},
    {Migrate_24, R"({"X":{"Assignments":{"13":1,"14":0,"15":1,"16":0,"17":1}},
        "G":{"AgesSavegame":{"CurrentAge":{"AgeId":6,"TimelineId":0}}}})",
     R"({"X":{"Assignments":{"17":1}},"G":{"AgesSavegame":{"CurrentAge":{"AgeId":0,"TimelineId":1}},
        "MigrationsSaveGame":{"InfoMessagePopupData":[{"Title":"@Timelines/TravelToTimelineX","Body":
        "@InfoMessages/TimelineIsShorter","ButtonText":"@Timelines/Travel",
        "DateTime":null,"Rewards":[]}],"NewBalancingTimeline":0,"Migration_42_SaveGame":{"SlayerWeekWasActive":false},
        "Migration_50_SaveGame":{"SlayerSeasonWasActive":false}}
}
})"},
    {Migrate_24, R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"AgeId":5,"TimelineId":0}}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"AgeId":5,"TimelineId":0}},
        "MigrationsSaveGame":{"InfoMessagePopupData":[],"NewBalancingTimeline":0,
        "Migration_42_SaveGame":{"SlayerWeekWasActive":false},"Migration_50_SaveGame":{"SlayerSeasonWasActive":false}}}})"},
    {Migrate_25, R"({"G":{"BattleSpeedSavegame":{"DurationLeft":3}}})", R"({"G":{"BattleSpeedSavegame":{}}})"},
    {Migrate_26, R"({"X":{"Assignments":{"21":1}}})", R"({"X":{"Assignments":{}}})"},
    {Migrate_27, R"({"G":{"LastGameMode":0,"EventsSavegame":{"CurrentEvent":null,
        "PastEvents":[{"EventName":"Candy","PurchasedEventOfferIapIds":[1],"CollectedRewardCount":2}]}}})",
     R"({"G":{"EventsSavegame":{"PastEvents":[{"EventName":"Candy"}],"ActiveEvents":[]}}})"},
    {Migrate_27, R"({"G":{"EventsSavegame":{"CurrentEvent":{"EventName":"Race","CollectedRewardCount":2,"BadgeTier":1,
        "StartDateUtc":"2024-05-02T00:00:00Z"},"PastEvents":[]}}})",
     R"({"G":{"EventsSavegame":{"PastEvents":[],"ActiveEvents":[{"EventName":"Race","Layer":0,
        "StartDateUtc":"2024-05-02T00:00:00Z","EndDateUtc":"never","ForcedEarlyEndDateUtc":null,"BadgeTier":1,
        "PurchasedEventOfferIapIds":[],"BattlesCompleted":null,"EventStorySavegame":null,"EventRaceSavegame":null,
        "EventVanguardLeaguesSavegame":null,"EventSlayerSeasonSavegame":null,"LeaderBoardSavegame":null,
        "FortuneWheelSavegame":null}]}}})"},
    {Migrate_28, R"({"G":{}})", R"({"G":{"InboxSavegame":{"LastReceivedMessageTime":"0001-01-01T00:00:00+00:00"}}})"},
    {Migrate_29, R"({"X":{"Assignments":{"7":0,"8":1,"22":1}},"MetricSaveGame":{"AdSaveData":{"ForcedAdCounts":
        {"SavedDailyData":{"240502":3,"240231":4,"x":5}}},"WalletSaveData":{"SavedCurrencySpent":{
        "Gems":{"SavedDailyData":{"230101":1.5}},"Shells":{"SavedDailyData":{"y":1}}},"SavedCurrencyGained":null}}})",
     R"({"X":{"Assignments":{"22":1}},"MetricSaveGame":{"AdSaveData":{"ForcedAdCounts":{"SavedDailyData":{"240502":3}}},
        "WalletSaveData":{"SavedCurrencySpent":{"Gems":{"SavedDailyData":{"230101":1.5}},
        "Shells":{"SavedDailyData":{"y":1}}},"SavedCurrencyGained":null}}})"},
    {Migrate_30, R"({"X":{"Assignments":{"22":1,"18":0}}})",
     R"({"X":{"Assignments":{"85":1,"91":0,"92":0,"94":0,"96":0}}})"},
    {Migrate_30, R"({"X":{"Assignments":{"22":1,"31":0}}})", R"({"X":{"Assignments":{"31":0}}})"},
    {Migrate_31, R"({"X":{"Assignments":{"20":2}},"G":{}})", R"({"X":{"Assignments":{}},"G":{}})"},
    {Migrate_31, R"({"X":{"Assignments":{"20":1}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[{"Title":"@InfoMessages/FeatureUnlockChangesTitle","Body":
        "@InfoMessages/FeatureUnlockChangesBody","ButtonText":"@General/Claim",
        "DateTime":null,"Rewards":[{"Type":"currency-Gems","Amount":2000}]}]}}})"},
    {Migrate_32, R"({"X":{"Assignments":{"23":1,"24":1}},"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":0},
        {"RuneIdx":1},{"RuneIdx":2},{"RuneIdx":3},{"RuneIdx":4},{"RuneIdx":5}]}}})",
     R"({"X":{"Assignments":{}},"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":0},{"RuneIdx":1},{"RuneIdx":2},
        {"RuneIdx":4,"Level":0},{"RuneIdx":3},{"RuneIdx":5},{"RuneIdx":6}]}}})"},
    {Migrate_32, R"({"X":{"Assignments":{"23":1}},"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":9}]}}})",
     R"({"X":{"Assignments":{}},"G":{"RunesSavegame":{"RuneSavegames":[{"RuneIdx":10},{"RuneIdx":4,"Level":0}]}}})"},
    {Migrate_33, R"({"X":{"Assignments":{"25":1,"26":1,"27":1}},"G":{"DungeonsSavegame":{"Dungeons":[{"Level":2}]}}})",
     R"({"X":{"Assignments":{}},"G":{"DungeonsSavegame":{"Dungeons":[{"Level":2,"BonusKeysCount":0}]}}})"},
    {Migrate_34, R"({"X":{"Assignments":{"19":1,"28":1,"29":1}},"G":{"ShopSavegame":{"LastFreeGemPackDay":"never"}},
        "MetricSaveGame":{"PurchaseSaveData":{},"AdSaveData":null}})",
     R"({"X":{"Assignments":{}},"G":{"ShopSavegame":{"AppStartsSinceLastCoinPopup":0}},
        "MetricSaveGame":{"AdSaveData":null}})"},
    {Migrate_35, R"({"X":{"Assignments":{"36":1,"40":1}}})", R"({"X":{"Assignments":{}}})"},
    {Migrate_36, R"({"X":{"Assignments":{"32":0,"33":1,"37":1}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[]},
        "BattleSpeedSavegame":{"IsNormalSpeedActive":true},"EventsSavegame":{
        "ActiveEvents":[{"EventName":"RaceSeason"},{"EventName":"Race","EventRaceSeasonSavegame":null},
        {"EventName":"RaceSeason"}],
        "PastEvents":[{"EventName":"RaceSeason","LeaderBoardSavegame":{"RewardsClaimed":false}},
        {"EventName":"RaceSeason","LeaderBoardSavegame":{"RewardsClaimed":true},"EventRaceSeasonSavegame":{"a":1}}]}}})",
     R"({"X":{"Assignments":{}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[{"Title":"@InfoMessages/BattleRaceSeason","Body":
        "@InfoMessages/RaceSeasonMigration","ButtonText":"@General/OK","DateTime":null,
        "Rewards":[]}]},"BattleSpeedSavegame":{"AppliedSpeedIndex":0},"EventsSavegame":{
        "ActiveEvents":[{"EventName":"Race"}],
        "PastEvents":[{"EventName":"RaceSeason","LeaderBoardSavegame":{"RewardsClaimed":true}}]}}})"},
    {Migrate_36, R"({"X":{"Assignments":{"32":1}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[]},
        "AgesSavegame":{"CurrentAge":{"TimelineId":1}},"BattleSpeedSavegame":{}}})",
     R"({"X":{"Assignments":{}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[{"Title":"@InfoMessages/EventsUnlockEarlyCompensationTitle","Body":
        "@InfoMessages/EventsUnlockEarlyCompensation","ButtonText":"@General/Claim",
        "DateTime":null,"Rewards":[{"Type":"currency-Gems","Amount":1000}]}]},
        "AgesSavegame":{"CurrentAge":{"TimelineId":1}},"BattleSpeedSavegame":{"AppliedSpeedIndex":0}}})"},
    {Migrate_36, R"({"X":{"Assignments":{"32":1}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":2}},
        "BattleSpeedSavegame":{}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":2}},
        "BattleSpeedSavegame":{"AppliedSpeedIndex":0}}})"},
    {Migrate_37, R"({"X":{"Assignments":{"35":1,"38":1}},"MetricSaveGame":{"PurchaseSaveData":
        {"PurchaseRevenueSaveData":{"LifetimeAggregatedValue":5}}}})",
     R"({"X":{"Assignments":{}},"MetricSaveGame":{"PurchaseSaveData":
        {"PurchaseRevenueSaveData":{"LifetimeAggregatedValue":5}}}})"},
    {Migrate_38, R"({"X":{"Assignments":{"31":1,"34":1,"44":1,"45":1,"46":1,"47":1,"48":1,"49":1,"50":1}},
        "G":{"AgesSavegame":{"CurrentAge":{"TimelineId":13}},"VanguardFundSavegame":{"PayedTrackUnlocked":true,
        "ClaimedPayedRewards":[1]},"EventsSavegame":{"ActiveEvents":[{"EventName":"RaceLeagues",
        "EventRaceLeaguesSavegame":{"Type":1}},{"EventName":"SlayerWeek","EventSlayerWeekSavegame":
        {"PayedTrackUnlocked":false,"ClaimedPayedRewards":[]}}],"PastEvents":[{"EventName":"RaceLeagues",
        "EventRaceLeaguesPastSavegame":null,"SlayerWeekSavegame":{"UnclaimedPayedRewards":[2]}}]}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":13}},"VanguardFundSavegame":
        {"PaidTrackUnlocked":true,"ClaimedPaidRewards":[1]},"EventsSavegame":{"ActiveEvents":[
        {"EventName":"VanguardLeagues","EventVanguardLeaguesSavegame":{"Type":1}},{"EventName":"SlayerWeek",
        "EventSlayerWeekSavegame":{"PaidTrackUnlocked":false,"ClaimedPaidRewards":[]}}],"PastEvents":[
        {"EventName":"VanguardLeagues","EventVanguardLeaguesPastSavegame":null,
        "SlayerWeekSavegame":{"UnclaimedPaidRewards":[2]}}]}}})"},
    {Migrate_38, R"({"X":{"Assignments":{}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[]},
        "AgesSavegame":{"CurrentAge":{"TimelineId":14}},"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"MigrationsSaveGame":{"InfoMessagePopupData":[{"Title":"@General/NewPotion",
        "Body":"@General/NewPotionText","ButtonText":"@General/OK","DateTime":null,"Rewards":[]}]},
        "AgesSavegame":{"CurrentAge":{"TimelineId":14}},"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]}}})"},
    {Migrate_40, R"({"X":{"Assignments":{"52":1}},"G":{"BattleSpeedSavegame":{}}})",
     R"({"X":{"Assignments":{}},"G":{"BattleSpeedSavegame":{"DurationLeft":0}}})"},
    {Migrate_42, R"({"X":{"Assignments":{"53":1,"54":1,"55":1}},"G":{"BattleSpeedSavegame":{"DurationLeft":5},
        "AgesSavegame":{"CurrentAge":{"TimelineId":0,"AgeId":1}}}})",
     R"({"X":{"Assignments":{}},"G":{"BattleSpeedSavegame":{"DurationLeft":0},
        "AgesSavegame":{"CurrentAge":{"TimelineId":0,"AgeId":1}}}})"},
    {Migrate_42, R"({"X":{"Assignments":{"54":1}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":1,"AgeId":0}},
        "MigrationsSaveGame":{"Migration_42_SaveGame":{"SlayerWeekWasActive":false}}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":1,"AgeId":0}},
        "MigrationsSaveGame":{"Migration_42_SaveGame":{"SlayerWeekWasActive":true}}}})"},
    {Migrate_43, R"({"X":{"Assignments":{"56":1,"57":1,"58":1,"59":1}},"G":{"AgesSavegame":{"CurrentAge":
        {"TimelineId":1,"AgeId":2}},"EventsSavegame":{"ActiveEvents":[{"EventName":"Candy","EventStorySavegame":
        {"EventStoryCompletionSavegame":null}},{"EventName":"Race"}],"PastEvents":[{"EventName":"Chess"}]}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":1,"AgeId":2}},"EventsSavegame":{
        "ActiveEvents":[{"EventName":"Candy","EventStorySavegame":{"EventStoryCompletionSavegame":
        {"EventFirstEnterDateUtc":null,"EventCompletionDateUtc":null,"Prestige":0}}},{"EventName":"Race"}],
        "PastEvents":[{"EventName":"Chess","EventStoryCompletionSavegame":
        {"EventFirstEnterDateUtc":null,"EventCompletionDateUtc":null,"Prestige":null}}],
        "PrestigeByEventName":{"Candy":0}}}})"},
    {Migrate_43, R"({"X":{"Assignments":{"56":1}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":1,"AgeId":2}},
        "SkillCollectionSavegame":{"ActiveSkills":[{}]},"MigrationsSaveGame":{"InfoMessagePopupData":[]}}})",
     R"({"X":{"Assignments":{"56":1}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":1,"AgeId":2}},
        "SkillCollectionSavegame":{"ActiveSkills":[{}]},"MigrationsSaveGame":{"InfoMessagePopupData":[
        {"Title":"@General/SkillBoostersEndSoonTitle","Body":"@General/SkillBoostersEndSoonText","ButtonText":"@General/OK","DateTime":null,"Rewards":[]}]}}})"},
    {Migrate_44, R"({"X":{"Assignments":{"60":1}}})", R"({"X":{"Assignments":{}}})"},
    {Migrate_45, R"({"X":{"Assignments":{"61":1,"68":1}}})", R"({"X":{"Assignments":{}}})"},
    {Migrate_46, R"({"X":{"Assignments":{"56":1,"39":1,"65":1,"66":1,"67":1,"41":1,"30":1,"42":1,"43":1,"51":1}},"G":{
        "BuyEvolutionSavegame":{"a":1},"CurrencySavegame":{"SkillShardsAmount":350.0,"GemsAmount":1},
        "MigrationsSaveGame":{"InfoMessagePopupData":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{"GemsAmount":1},"MigrationsSaveGame":{"InfoMessagePopupData":[
        {"Title":"@General/SkillBoostersEndSoonTitle","Body":"@General/SkillBoostersEndedText","ButtonText":"@General/Claim","DateTime":null,
        "Rewards":[{"Type":"currency-Gems","Amount":570}]}]}}})"},
    {Migrate_46,
     R"({"X":{"Assignments":{"56":0}},"G":{"SkillBoostersSavegame":{"SkillBoostersCount":{"Freeze":1,"3":1}},
        "CurrencySavegame":{"SkillShardsAmount":100},"MigrationsSaveGame":{"InfoMessagePopupData":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{},"MigrationsSaveGame":{"InfoMessagePopupData":[
        {"Title":"@General/SkillBoostersEndSoonTitle","Body":"@General/SkillBoostersEndedText","ButtonText":"@General/Claim","DateTime":null,
        "Rewards":[{"Type":"currency-Gems","Amount":423}]}]}}})"},
    {Migrate_46, R"({"X":{"Assignments":{}},"G":{"SkillBoostersSavegame":{"SkillBoostersCount":{"Freeze":1}},
        "CurrencySavegame":{"SkillShardsAmount":100},"EventsSavegame":{"PastEvents":[{"EventVanguardLeaguesPastSavegame":
        {"Type":2,"FinalRank":3,"TrophyAmount":40},"LeaderBoardSavegame":{"LeaderboardId":"d"}}]}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{},"EventsSavegame":{"PastEvents":[
        {"EventVanguardLeaguesPastSavegame":{"LeagueType":2},
        "LeaderBoardSavegame":{"LeaderboardId":"d","FinalRank":3,"FinalScores":[40]}}]}}})"},
    {Migrate_46, R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[{"EventName":"SlayerWeek"},
        {"EventName":"VanguardLeagues","Old":1,"EventVanguardLeaguesSavegame":{"LeagueType":1,"FinalRank":null,
        "TrophyAmount":12.0},"LeaderBoardSavegame":{"LeaderboardId":"d"}}]}}})",
     R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[{"EventName":"VanguardLeagues","Layer":0,
        "StartDateUtc":"never","EndDateUtc":"never","ForcedEarlyEndDateUtc":null,"BadgeTier":0,
        "PurchasedEventOfferIapIds":[],"BattlesCompleted":null,"EventStorySavegame":null,"EventRaceSavegame":null,
        "EventVanguardLeaguesSavegame":{"LeagueType":1,"EnableNotificationPanelShown":false},
        "EventSlayerSeasonSavegame":null,"LeaderBoardSavegame":{"LeaderboardId":"d","RewardsClaimed":false,
        "LastClaimedDailyRewardUtc":null,"FinalRank":0,"FinalScores":[12]},"FortuneWheelSavegame":null}]}}})"},
    {Migrate_47, R"({"X":{"Assignments":{"63":1}},"G":{"RunesSavegame":{"MaxUnitDamage":1}}})",
     R"({"X":{"Assignments":{}},"G":{"RunesSavegame":{"MaxUnitDamage":1,"TimelineSkipUsed":false}}})"},
    {Migrate_48,
     R"({"X":{"Assignments":{"69":1}},"G":{"CurrencySavegame":{"GemsAmount":1},"ZombieHordesSavegame":{}}})",
     R"({"X":{"Assignments":{}},"G":{"CurrencySavegame":{"GemsAmount":1,"RelicShardsAmount":0},
        "RelicCollectionSavegame":{"Relics":[]}}})"},
    {Migrate_49, R"({"X":{"Assignments":{"64":1}}})", R"({"X":{"Assignments":{}}})"},
    {Migrate_50, R"({"X":{"Assignments":{"72":1,"73":1,"74":1,"77":1}},"G":{"AgesSavegame":{"CurrentAge":
        {"TimelineId":0,"AgeId":2}},"MigrationsSaveGame":{"Migration_50_SaveGame":{"SlayerSeasonWasActive":false}}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":{"TimelineId":0,"AgeId":2}},
        "MigrationsSaveGame":{"Migration_50_SaveGame":{"SlayerSeasonWasActive":true}}}})"},
    {Migrate_51, R"({"X":{"Assignments":{"71":1}},"G":{"AgesSavegame":{"CurrentAge":{}}}})",
     R"({"X":{"Assignments":{}},"G":{"AgesSavegame":{"CurrentAge":
        {"BattlesPlayedInPlayerAge":0,"BattlesPlayedInEnemyAge":0}}}})"},
    {Migrate_52, R"({"G":{"CurrencySavegame":{"RelicShardsAmount":0}}})",
     R"({"G":{"CurrencySavegame":{"RelicShardsAmount":3500},"RelicCollectionSavegame":{"BoughtIaps":[],"BoughtChests":[],
        "TotalBattleRelicShardDrops":0,"TotalBattleRelicShardDropsWithAds":0,"RelicTutorialStep":0,
        "RelicSummoningLevel":1,"RelicSummoningProgressCount":0,"DailyShardDrops":0,"Relics":[],"RelicChests":[]}}})"},
    {Migrate_53, R"({"X":{"Assignments":{"70":1,"76":1,"78":1}},"G":{"EventsSavegame":{"ActiveEvents":[
        {"EventSlayerSeasonSavegame":{"SkullAmount":1}}]},"RelicCollectionSavegame":{"RelicSummoningLevel":1}}})",
     R"({"X":{"Assignments":{"85":1}},"G":{"EventsSavegame":{"ActiveEvents":[
        {"EventSlayerSeasonSavegame":{"SkullAmount":1,"DropChance":0.25}}]},
        "RelicCollectionSavegame":{"RelicSummoningLevel":1,"DropChance":0.35},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"now"}}})"},
    {Migrate_54, R"({"X":{"Assignments":{"75":1,"81":1,"82":1,"83":1,"84":1,"86":1}},"G":{"EventsSavegame":{
        "ActiveEvents":[{"EventSlayerSeasonSavegame":{"NoSkillSavegame":null}}],
        "PastEvents":[{"SlayerSeasonSavegame":{"NoSkillSavegame":{"a":1},"InfoPanelSeen":true}}]},
        "CompanionSavegame":{"CompanionItemSavegames":[{"ItemId":"IRON_Cap"},{}]}}})",
     R"({"X":{"Assignments":{"91":0,"92":0,"94":0}},"G":{"EventsSavegame":{"ActiveEvents":[
        {"EventSlayerSeasonSavegame":{}}],"PastEvents":[{"SlayerSeasonSavegame":{"InfoPanelSeen":true,
        "LastChance":null,"PaidTrackUnlocked":false,"SkullAmount":0}}]},
        "CompanionSavegame":{"CompanionItemSavegames":[{"ItemId":"iron_cap"},{}]}}})"},
    {Migrate_55, R"({"X":{"Assignments":{"85":1,"87":1,"88":1,"95":1,"96":0}},"G":{"EventsSavegame":{"ActiveEvents":[],
        "PastEvents":[{"SlayerSeasonSavegame":{"UnclaimedFreeRewards":[1],"UseNewRewards":true,"SkullAmount":0}}]},
        "RelicCollectionSavegame":{"BoughtIaps":[],"BoughtChests":[],"Relics":[]}}})",
     R"({"X":{"Assignments":{"96":0}},"G":{"EventsSavegame":{"ActiveEvents":[],
        "PastEvents":[{"SlayerSeasonSavegame":{"SkullAmount":0}}]},"RelicCollectionSavegame":{"Relics":[]},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"never"}}})"},
    {Migrate_55, R"({"X":{"Assignments":{"85":0}},"G":{"EventsSavegame":{"ActiveEvents":[{"EventName":"Race"},
        {"EventName":"SlayerSeason","EndDateUtc":"2026-02-01T00:00:00Z",
        "EventSlayerSeasonSavegame":{"UseNewRewards":true,"SkullAmount":0}}],"PastEvents":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[{"EventName":"Race"},{"EventName":"SlayerSeason",
        "EndDateUtc":"2026-02-01T00:00:00Z","EventSlayerSeasonSavegame":{"SkullAmount":0}}],"PastEvents":[]},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"2026-02-01T00:00:00Z"}}})"},
    {Migrate_55, R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]}}})",
     R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"now"}}})"},
    {Migrate_55, R"({"X":{"Assignments":{"85":1}},"G":{"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"now"}}})",
     R"({"X":{"Assignments":{}},"G":{"EventsSavegame":{"ActiveEvents":[],"PastEvents":[]},
        "SlayerLessRewardsSavegame":{"ActivatedDateTimeUtc":"now"}}})"},
};

// GoogleTest makes a new object of this class for every TEST_F, so the constructor runs again
// before each test body. The class adds a fixed time and a helper to AppTest and keeps no data of
// its own, which means that whatever a test changes in the host objects is not stored here.
class MigrationsTest : public AppTest {
protected:
    // Fixes the time to 10:00 UTC on 5 January 2026, the moment that Unfold writes for "now".
    // Migrate_53 and Migrate_55 store the current time in some rows, so both places have to be
    // changed together or those rows fail.
    MigrationsTest() { host::clock().SetUtcNow(host::DateTime::Utc(2026, 1, 5, 10)); }

    // Runs one migration on the JSON text in data and returns the resulting text. The text is
    // parsed anew on each call, so a caller can pass the same string several times and no change
    // carries over. Exceptions are passed on to the caller. The helper expects real member names,
    // as it doesn't call Unfold.
    static std::string Migrated(Migration* migrate, const std::string& data)
    {
        // The object is const although the migration changes the data: the changes are made
        // through it and show up in its text afterwards. It has to live until that text has been
        // taken.
        const JsonObject json = JsonObject::Parse(data);
        // The id is the same for all tests, so assignments that are drawn while migrating come out
        // the same on every run.
        migrate(json, kId);
        // The text is written without spaces between its tokens, and the two device tests rely on
        // this when they search it for pieces of JSON.
        return json.text();
    }
};

// Runs every row of kCases on its own. The result of one migration is not fed into the next, so a
// failure points to a single step, but the rows don't prove that the steps fit together as a
// chain.
TEST_F(MigrationsTest, TurnsEachVersionIntoTheNext)
{
    // A wrong result is reported with EXPECT_EQ and the loop goes on, so one run can show several
    // failing rows. An exception is different: ASSERT_NO_THROW leaves the test at once, and the
    // rows after it are not run.
    for (const Case& change : kCases) {
        // Kept in a variable because it serves both as input and as the label of the row. The
        // expected text is unfolded only for the comparison.
        const std::string before = Unfold(change.before);
        // Adds the input to any failure reported in this round of the loop, and is withdrawn when
        // the round ends. It tells the rows apart by their data, since a function pointer would
        // print as a bare address.
        SCOPED_TRACE(before);
        // Set again for each row, so a number used up by one migration can't change what the next
        // one gets. Both rows for Migrate_05 expect the name "Player_5000", which they could not
        // do with a number left to chance.
        host::random().Script({0.5f});
        // Declared outside the macro, because the statement inside ASSERT_NO_THROW has a scope of
        // its own and a variable declared there would be gone before the comparison.
        std::string after;
        // Both sides are parsed before they are compared. Numbers then compare by value, so 12.0
        // equals 12 and a row can't tell whether a migration writes a whole number or a fraction
        // with the same value. Lists still compare by position, so the order of runes, events and
        // messages is checked. The raw result is added to the message for a failing row.
        ASSERT_NO_THROW(after = Migrated(change.migrate, before));
        // The order of members doesn't matter.
        EXPECT_EQ(nlohmann::json::parse(after), nlohmann::json::parse(Unfold(change.after))) << after;
    }
}

// Checks how Migrate_29 treats the six-digit day keys of saved daily data when the device doesn't
// use the calendar of the table's rows. The row for Migrate_29 keeps "240502" but drops "240231",
// as February has no 31st, and "x". Here the same step has to convert the year of a key, or drop
// the key if the calendar is neither known nor convertible.
TEST_F(MigrationsTest, ReadsDaysOfAnotherCalendar)
{
    // Written with the full member names, because this text doesn't pass through Unfold. The key
    // is a day in the Thai Buddhist calendar, which is 543 years ahead: 67 stands for 2567, and
    // 2567 - 543 = 2024, so "670502" is "240502" with month and day unchanged.
    const std::string before = R"({"ExperimentsSavegame":{"Assignments":{}},"MetricSaveGame":{"PurchaseSaveData":
        {"PurchaseRevenueSaveData":{"SavedDailyData":{"670502":4.99}}}}})";
    // Has to come before the call, since the migration looks at the calendar while it runs.
    host::device().calendar = host::Calendar::ThaiBuddhist;
    // The braces are part of the searched text, so this also proves that the converted day is the
    // only entry: had the old key "670502" been kept beside it, the text would not be found. The
    // amount has to move to the new key unchanged.
    EXPECT_NE(Migrated(Migrate_29, before).find(R"({"240502":4.99})"), std::string::npos);
    // The second half uses the same input again, which works because Migrated parsed its own copy
    // and left the string alone.
    host::device().calendar = host::Calendar::Other;
    // Without a known way to convert the year the entry is dropped together with its amount, but
    // the object itself has to stay, empty, and must not be removed or set to null.
    EXPECT_NE(Migrated(Migrate_29, before).find(R"("SavedDailyData":{})"), std::string::npos);
}

// Covers the branch of Migrate_37 that depends on the platform. Nothing in the data names a
// currency: the input has the same total of 5 as the table's row for Migrate_37, which keeps it,
// and here the platform is set to iPhone and the total has to become 0.
TEST_F(MigrationsTest, ForgetsPurchasesInAWrongCurrency)
{
    // Set before the migration runs, because the result depends on it. The table's rows don't set
    // a platform and so run with the one the fixture starts with.
    host::device().platform = host::Platform::IPhone;
    // Assignments is empty here, as the removal of "35" and "38" by this migration is already
    // covered by the table. The member names are written in full, since Unfold isn't used.
    const std::string after = Migrated(Migrate_37, R"({"ExperimentsSavegame":{"Assignments":{}},"MetricSaveGame":
        {"PurchaseSaveData":{"PurchaseRevenueSaveData":{"LifetimeAggregatedValue":5}}}})");
    // The total is reset rather than removed, so the member must still be there. The searched text
    // ends right after the digit, so a total written as 0 or as 0.0 is accepted.
    EXPECT_NE(after.find(R"("LifetimeAggregatedValue":0)"), std::string::npos);
}

} // namespace
