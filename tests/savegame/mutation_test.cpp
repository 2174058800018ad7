/*
 * Reads savegames of old versions, randomly damaged ones and absurdly nested ones, and checks that
 * each gives either a valid savegame or an exception. Texts are signed on their way into
 * ReadSavegame, so the signature fits and the parser and the migrations get to work. Two tests
 * compare single fields with what the old documents contain. The random test instead writes each
 * accepted savegame, reads it again and demands the same text. Its random numbers have a fixed
 * seed, so a failure can be repeated.
 */
#include "host/data/json.h"
#include "host/random.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "support/app_test.h"

namespace {

using host::Json;

// Both documents below contain this Id literally, and Read signs with it. Whoever changes it has
// to change it in all three places.
constexpr const char* kId = "00112233-4455-6677-8899-aabbccddeeff";

/// A savegame of the first version.
constexpr const char* kFirstVersion = R"({"Id":"00112233-4455-6677-8899-aabbccddeeff","Version":1,
"SerializationCounter":812,"Data":{"GameSavegame":{"$type":"VanguardsSavegame, Game","BattleStatisticsSavegame":
{"BattlesCompleted":40},"AgesSavegame":{"MaxBattle":3,"AllBattlesWon":false,"CurrentAge":{"TimelineId":1,"AgeId":2,
"UpgradeSavegame":{"UnlockedUnits":[1],"Upgrades":[{"Type":3,"Level":5}]}}},"CurrencySavegame":{"GemsAmount":750.0,
"CoinsAmount":123456,"PotionsAmount":12},"TasksSavegame":{"TotalCompletedTasks":4,"DailyTasksSavegame":null},
"ShopSavegame":{"LastFreeGemPackDay":"2023-05-02T00:00:00Z","FreeGemPackCount":1},"CardCollectionSavegame":
{"CardSummoningLevel":4,"Cards":[{"Level":12,"Count":3,"CardType":5},{"Level":30,"Count":0,"CardType":2}]},
"SkillCollectionSavegame":{"ActiveSkills":[{"Level":2,"Count":1,"Equipped":true,"EquipSlot":0,"ActiveSkill":3}]},
"DungeonsSavegame":{"Dungeons":[{"DungeonType":1,"Level":3,"MaxLevel":4,"KeysCount":2}],
"LastDungeonDay":"2023-05-02T10:00:00+02:00"},"RunesSavegame":{"RuneSavegames":[{"RuneIdx":3,"Level":2},{"RuneIdx":42,
"Level":1}]}},"IapSavegame":{"BoughtIapIds":[5]},"InstallSavegame":{"FirstOpenUtc":"2023-04-01T08:00:00Z",
"InstallVersion":"1.2.0"},"AdSavegame":{},"CloudSaveSavegame":null}})";

/// A savegame of version 28, with all events of that time.
constexpr const char* kMiddleVersion = R"({"Id":"00112233-4455-6677-8899-aabbccddeeff","Version":28,
"SerializationCounter":3,"Data":{"GameSavegame":{"AgesSavegame":{"CurrentAge":{"CoinsAmount":1e40,"WorldId":0,
"TimelineId":15,"AgeId":1,"MaxBattle":2},"MaxBattleInCurrentTimeline":2},"CurrencySavegame":{"GemsAmount":1,
"SkillShardsAmount":10},"ShopSavegame":{},"BattleSpeedSavegame":{"IsNormalSpeedActive":true},"CardCollectionSavegame":
{"Cards":[]},"DungeonsSavegame":{"Dungeons":[{}]},"RunesSavegame":{"RuneSavegames":[{"RuneIdx":4,"Level":1}]},
"SkillBoostersSavegame":{"SkillBoostersCount":{"Freeze":2}},"CompanionSavegame":{"CompanionItemSavegames":[{"ItemId":
"IRON_cap","Level":1}],"CompanionUnitSavegames":[{"CompanionId":"Fenn","IsEquipped":true}]},"VanguardFundSavegame":
{"PayedTrackUnlocked":true,"ClaimedPayedRewards":[1,2]},"EventsSavegame":{"ActiveEvents":[{"EventName":"Candy",
"StartDateUtc":"2024-05-02T00:00:00Z","EndDateUtc":"2024-05-09T00:00:00Z","EventStorySavegame":{"AgeSavegame":{"AgeId":1},
"EventQuestSavegames":[{"Index":1,"ProgressOnTask":2.5}]}},{"EventName":"RaceLeagues","EventRaceLeaguesSavegame":
{"FinalRank":null,"TrophyAmount":31.0},"LeaderBoardSavegame":{"LeaderboardId":"d","RewardsClaimed":false}},{"EventName":
"SlayerWeek","EventSlayerWeekSavegame":{"PayedTrackUnlocked":false,"ClaimedPayedRewards":[]}},{"EventName":"RaceSeason"}],
"PastEvents":[{"EventName":"RaceLeagues","EventRaceLeaguesPastSavegame":{"Type":2,"FinalRank":3,"TrophyAmount":9},
"LeaderBoardSavegame":{"LeaderboardId":"c","RewardsClaimed":true}},{"EventName":"SlayerWeek","SlayerWeekSavegame":
{"SkullAmount":4.5,"UnclaimedPayedRewards":[3]}}]}},"IapSavegame":{"BoughtIapIds":[]},"InstallSavegame":{},
"ExperimentsSavegame":{"Assignments":{"20":1,"23":1,"32":1,"54":1,"56":1,"72":1}},"MetricSaveGame":{"AdSaveData":{
"ForcedAdCounts":{"SavedDailyData":{"240502":3}}},"WalletSaveData":{"SavedCurrencySpent":{"Gems":{"SavedDailyData":
{"240502":3.5},"HighestLifetimeEntry":"-Infinity"}}}}}})";

class MutationTest : public AppTest {
protected:
    // Signs with kId even if a mutation has changed the Id inside the document.
    static std::shared_ptr<Savegame> Read(const std::string& json) { return ReadSavegame(SignSavegame(json, kId)); }

    // Walks down from the root, taking a random child at each level. It ends at a plain value or
    // an empty container, or with a chance of one in eight at any level before, so whole branches
    // and even the root can be chosen. The pointer holds only until a container above it changes.
    Json* AnyPlace(Json& document)
    {
        Json* place = &document;
        while (place->is_structured() && !place->empty() && random.Range(0, 8) > 0)
            place = &std::next(place->begin(), random.Range(0, int32_t(place->size()))).value();
        return place;
    }

    // Makes one random change. Of the four equally likely draws, 0 removes a child, 1 copies
    // another part of the document here, and 2 and 3 put in one of the fixed values.
    void Mutate(Json& document)
    {
        // The values sit at the edges of what a field can take: numbers too big for int32_t,
        // int64_t or float, a date that doesn't exist, the last possible moment, null inside a
        // list, and lists nested 200 deep.
        static const Json kValues[] = {
            nullptr,
            true,
            0,
            -1,
            INT32_MAX,
            INT64_MIN,
            UINT64_MAX,
            0.5,
            -1e308,
            1e40,
            "",
            "NaN",
            "2024-02-31T00:00:00Z",
            "9999-12-31T23:59:59.9999999Z",
            std::string(3000, 'x'),
            Json::array(),
            Json::object(),
            Json::array({nullptr}),
            Json::object({{"RuneIdx", INT32_MAX}}),
            Json::parse(std::string(200, '[') + std::string(200, ']')),
        };
        Json& place = *AnyPlace(document);
        switch (random.Range(0, 4)) {
        case 0:
            // A plain value or an empty container has no child to remove, so it gets a copy, as in
            // case 1.
            if (place.is_structured() && !place.empty()) {
                place.erase(std::next(place.begin(), random.Range(0, int32_t(place.size()))));
                break;
            }
            [[fallthrough]];
        case 1:
            // The source may contain the place itself. That works because the assignment takes its
            // argument by value: the copy is complete before the place is overwritten. The
            // document can grow this way.
            place = *AnyPlace(document);
            break;
        default:
            place = kValues[random.Range(0, int32_t(std::size(kValues)))];
        }
    }

    // Each test gets a new fixture, so its sequence starts from this seed whichever tests ran
    // before.
    host::Random random{11};
};

TEST_F(MutationTest, TheOldestSavegameMigratesThroughAllVersions)
{
    const auto savegame = Read(kFirstVersion);
    const VanguardsSavegame& game = *savegame->Data.GameSavegame;
    EXPECT_EQ(savegame->Version, kSavegameVersion);
    // Coins and MaxBattle have moved: the first version keeps them in CurrencySavegame and
    // AgesSavegame, now they belong to the current age. The 12 PotionsAmount likewise return as
    // RunePotionsAmount.
    EXPECT_EQ(game.AgesSavegame.CurrentAge.CoinsAmount, 123456);
    EXPECT_EQ(game.AgesSavegame.CurrentAge.MaxBattle, 3);
    EXPECT_EQ(game.AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades.at(0).Level, 5);
    EXPECT_EQ(game.CurrencySavegame.RunePotionsAmount, 12);
    EXPECT_EQ(game.CurrencySavegame.RelicShardsAmount, 3500);
    // Some values change on the way: the card stored with level 30 arrives with 33, and rune 42
    // becomes 43.
    EXPECT_EQ(game.CardCollectionSavegame.Cards.at(1)->Level, 33);
    EXPECT_EQ(game.RunesSavegame.RuneSavegames.at(1).RuneIdx, 43);
    EXPECT_EQ(game.VanguardFundSavegame, std::nullopt);
    // The old document has no experiments at all, yet the player ends up with these four, each in
    // group 0.
    EXPECT_EQ(savegame->Data.ExperimentsSavegame.Assignments,
              (host::OrderedMap<int32_t, int32_t>{{91, 0}, {92, 0}, {94, 0}, {96, 0}}));
    EXPECT_TRUE(savegame->Data.IapSavegame->BoughtIapIds.contains(5));
}

TEST_F(MutationTest, MigrationsKeepEvents)
{
    const auto savegame = Read(kMiddleVersion);
    const EventsSavegame& events = savegame->Data.GameSavegame->EventsSavegame;
    // Four events are active in the document, and two remain: Candy with its quest progress of
    // 2.5, then RaceLeagues, whose 31 trophies have become the final score. The ASSERT protects
    // the indexing that follows.
    ASSERT_EQ(events.ActiveEvents.size(), 2u);
    EXPECT_EQ(events.ActiveEvents[0]->EventStorySavegame->EventQuestSavegames.at(0).ProgressOnTask, 2.5);
    EXPECT_EQ(events.ActiveEvents[1]->LeaderBoardSavegame->FinalScores, std::vector<int32_t>{31});
    EXPECT_EQ(events.PastEvents.at(0)->EventVanguardLeaguesPastSavegame->LeagueType, LeagueType::Gold);
    // The old documents spell these members "Payed", so equal lists show that the values were
    // carried over to the new names.
    EXPECT_EQ(events.PastEvents.at(1)->SlayerWeekSavegame->UnclaimedPaidRewards, std::vector<int32_t>{3});
    EXPECT_EQ(savegame->Data.GameSavegame->VanguardFundSavegame->ClaimedPaidRewards, (std::vector<int32_t>{1, 2}));
    // JSON has no infinite numbers, so the document has the text "-Infinity", which must be read
    // as a number.
    EXPECT_EQ(savegame->Data.MetricSaveGame->WalletSaveData->SavedCurrencySpent.at("Gems").HighestLifetimeEntry,
              -HUGE_VAL);
    // Messages about ended experiments, the potion and the boosters.
    EXPECT_EQ(savegame->Data.GameSavegame->MigrationsSaveGame.InfoMessagePopupData.size(), 5u);
}

TEST_F(MutationTest, BrokenDocumentIsAnErrorOrAValidSavegame)
{
    // The third document has the current version but the rich content of the middle one. It needs
    // no migration, so its damage meets the reader directly. It takes over kId because Read signs
    // with that.
    const auto rich = CreateSavegame();
    rich->Id = kId;
    Read(kMiddleVersion)->Data.GameSavegame.swap(rich->Data.GameSavegame);
    const Json documents[] = {Json::parse(kFirstVersion), Json::parse(kMiddleVersion),
                              Json::parse(SerializeSavegame(*rich))};
    int sound = 0, errors = 0;
    for (int i = 0; i < 2000; ++i) {
        Json document = documents[i % 3];
        // One to three changes go into Data, as the upper bound of Range is exclusive. Only in
        // every fiftieth round, 40 times in all, may the outer members such as Version and Id be
        // hit too.
        for (int n = random.Range(1, 4); n > 0; --n) Mutate(document["Data"]);
        if (i % 50 == 0) Mutate(document);
        const std::string text = document.dump();
        std::shared_ptr<Savegame> savegame;
        try {
            // Any standard exception counts as a proper refusal. A crash, or an exception of
            // another kind, fails the test.
            savegame = Read(text);
        } catch (const std::exception&) {
            ++errors;
            continue;
        }
        ++sound;
        // The damaged text itself is no measure, since reading may mend or drop things. What was
        // written after that must be stable, though: read and written again, it has to give the
        // same text.
        const std::string written = SerializeSavegame(*savegame);
        std::shared_ptr<Savegame> again;
        ASSERT_NO_THROW(again = Read(written)) << text;
        ASSERT_EQ(SerializeSavegame(*again), written) << text;
    }
    // These limits keep the test meaningful. If nearly all documents were refused, or nearly all
    // accepted, the loop would pass while trying only one of the two outcomes.
    EXPECT_GT(sound, 300);
    EXPECT_GT(errors, 300);
}

TEST_F(MutationTest, RefusesDeeplyNestedDocuments)
{
    // These texts are never closed and so are invalid anyway. What counts is that the parser
    // throws and doesn't use up the stack by recursing 100,000 levels, for lists as for objects.
    for (const char* bracket : {"[", R"({"a":)"}) {
        std::string deep;
        for (int i = 0; i < 100'000; ++i) deep += bracket;
        EXPECT_THROW(Read(R"({"Id":")" + std::string(kId) + R"(","Version":1,"Data":)" + deep), std::exception);
    }
    // This one is well-formed, so only its depth can be the reason to refuse it.
    const std::string closed = std::string(100'000, '[') + std::string(100'000, ']');
    EXPECT_THROW(Read(R"({"Id":")" + std::string(kId) + R"(","Version":1,"Data":{"a":)" + closed + "}}"),
                 std::exception);
}

} // namespace
