// Whatever a signed savegame or the preferences hold, the game starts and can be played.
//
// A sample runs with all tests. Every value with each kind of damage takes half an hour of one core in the dev build:
//     VANGUARDS_DAMAGES=1/1 savegame_tests --gtest_filter='Damage.Each*'
// With 2/4 it plays the second of four shares; with a name such as PaidRewards, only the damages there.

#include "battle/flow/battle.h"
#include "host/clock.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/random.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "pilot/faults.h"
#include "savegame/format.h"
#include "savegame/mending.h"
#include "savegame/records/savegame.h"
#include "ui/button.h"

#include <unistd.h>

namespace {

namespace fs = std::filesystem;
using host::Json;

/// Few and long frames: these tests check what is read, not what moves.
void Wait(HeadlessGame& game, float seconds)
{
    // Whole frames only, so the time is rounded up: 1.5 seconds are six steps, and 0.6 seconds
    // would be three steps or 0.75 seconds.
    constexpr float kFrame = 0.25f;
    for (float waited = 0; waited < seconds; waited += kFrame) game.Step(kFrame);
}

// ---- A player who has seen everything

void PlayThroughAllFeatures(HeadlessGame& game)
{
    // Commands in one list run one after the other, and the six seconds pass only after the last.
    // What needs time before the next command gets a call of its own, as each enter and leave
    // below.
    const auto play = [&](std::initializer_list<const char*> commands) {
        for (const char* command : commands) game.Do(command);
        Wait(game, 6);
    };
    game.RunToHomeScreen();
    play({"rated", "timeline 36"});
    play({"signin"});
    play({"currency Trophy 120", "currency Skulls 300"});
    game.Restart(host::TimeSpan::Days(14)); // a season and a league have ended, and their rewards wait
    Wait(game, 4);
    play({"event Race 30", "event Chess 30"});
    for (const char* command : {"enter Race", "leave", "enter Chess", "leave"}) play({command});
    play({"card AngryGoose 3 2", "skill Freeze 2", "companions 2", "item iron_blade 2 1", "relic spare_coffin 2",
          "chest WarChest", "rune 0 2", "dungeon Stories 3", "task 1000", "quest 0 1", "currency Coins 5000",
          "currency SkillPotions 100"});
}

/// Fills the records that no set-up command fills.
void FillTheRest(SavegameData& data, host::DateTime now)
{
    // ListHarms can only go down into what is there: a null or an empty list has no members to
    // damage. So these records get at least one entry each. The calls of at() and value() throw if
    // the play-through stops providing a record, rather than leave it out unnoticed.
    VanguardsSavegame& game = *data.GameSavegame;
    for (GachaSavegame* item :
         std::initializer_list<GachaSavegame*>{game.CompanionSavegame.CompanionItemSavegames.at(0).get(),
                                               game.RelicCollectionSavegame.Relics.at(0).get()}) {
        item->Equipped = true;
        item->EquipSlot = 0;
    }
    game.CompanionSavegame.CompanionUnitSavegames.at(0)->IsEquipped = true;
    // The first companion unit was just equipped, so the second one goes on the mission. The
    // play-through must therefore yield at least two.
    game.MissionsSavegame.Missions.at(0)->StartedMissionSavegame = {
        now, {game.CompanionSavegame.CompanionUnitSavegames.at(1)->CompanionId}};
    game.TasksSavegame.DailyTasksSavegame.value().CompletedTasks = {1};
    game.ShopSavegame.ActiveCoinBoostsRemainingTimeById = {{1, 60}};
    game.VanguardFundSavegame = {{true, {0}, {0}}, now + host::TimeSpan::Days(9)};
    game.LeaderboardsHistorySavegame = {{{"lost", now, now}}};
    game.SlayerLessRewardsSavegame = {now};
    game.TimeSavegame.LastTimeSyncErrorShownUtc = now;
    game.TimeSavegame.NoticeDisplayedTodayCount = game.OfflineErrorSavegame.NoticeDisplayedTodayCount = 1;
    game.MigrationsSaveGame.InfoMessagePopupData = {std::make_shared<InfoMessagePopupData>(
        InfoMessagePopupData{"Hello", "A gift", "OK", now, {{"currency-Gems", 5}}})};
    for (const auto& event : game.EventsSavegame.ActiveEvents) {
        if (auto& season = event->EventSlayerSeasonSavegame) season->ClaimedFreeRewards = {0};
        if (event->EventStorySavegame) event->PurchasedEventOfferIapIds = {101};
    }
    for (const auto& event : game.EventsSavegame.PastEvents) {
        if (!event->SlayerSeasonSavegame) event->BadgeTier = 1;
        if (event->LeaderBoardSavegame) event->LeaderBoardSavegame->FinalScores = {9, -1};
    }
    data.IapSavegame->BoughtIapIds = {200};
    data.IapSavegame->GrantedPurchases = {7};
    data.AdSavegame.LastAdInfo.emplace();
}

/// This player's data folder, and the two documents in it: {"Savegame": …, "Preferences": …}.
struct Veteran {
    // Plays once in a folder of its own, then keeps both documents: the savegame from memory,
    // filled up after quitting, and the preferences from the file. What remains in the folder is
    // the template that every Visit copies.
    Veteran()
    {
        options.data = folder.path;
        HeadlessGame game(options);
        PlayThroughAllFeatures(game);
        // Set here so that these keys stand in preferences.json, where ListHarms finds them.
        for (const char* key : {"AudioMute", "WindowWidth", "TimeCheatOffsetMinutes"}) host::preferences().Set(key, 0);
        host::preferences().Set("Language", "en");
        // This pointer keeps the record alive after Quit, when it is filled and serialized.
        const std::shared_ptr<Savegame> savegame = game.contexts().app.savegame();
        // Visits start at the moment this game ends, and FillTheRest counts from the same one. Its
        // date nine days ahead is thus still to come when a visit begins, and past after the
        // visit's jump of 15 days.
        options.start = host::clock().utcNow();
        game.Quit();
        FillTheRest(savegame->Data, options.start);
        documents["Savegame"] = Json::parse(SerializeSavegame(*savegame));
        documents["Preferences"] = Json::parse(*host::ReadFile(folder.path / "preferences.json"));
        id = savegame->Id;
        // The numbered files such as savegame4.json go as well. They hold undamaged progress,
        // which a visit could load instead of the savegame.json that it writes.
        for (const fs::directory_entry& file : fs::directory_iterator(folder.path))
            if (file.path().filename().string().starts_with("savegame")) fs::remove(file.path());
    }

    // Signed after the damage, so that the checksum fits and the loader gets as far as the damaged
    // values.
    std::string SignedSavegame(const Json& damaged) const { return SignSavegame(damaged["Savegame"].dump(), id); }

    const TempFolder folder;
    host::Options options = HeadlessGame::Seeded(5);
    Json documents;
    std::string id;
};

// ---- The player's next visit

/// Rows of taps. After each row, everything that is open is closed.
const std::vector<std::vector<const char*>> kWays{
    {"TaskEntryUiView"},
    {"LeftStack/Fund", "Tier3/Free"},
    {"LeftStack/Wheel", "FortuneWheelUiView/Spin"},
    {"Badges"},
    {"RelicChestBubble", "RelicChestPurchaseUiView/LabeledButton"},
    {"SlayerSeasonEventBubble"},
    {"SlayerSeasonEventBubble", "QuestsTab", "SlayerSeasonQuestUiView"},
    {"BottomUiView/Dungeons"},
    {"BottomUiView/Shop"},
    {"BottomUiView/UpgradeTab", "UpgradeTabUiView/Upgrades", "FoodProduction/PriceButton", "RelicButton"},
    {"RelicButton", "RelicGridParent/SpareCoffin"},
    {"BottomUiView/CardTab", "AngryGoose", "CardDetailsUiView/UpgradeButton"},
    {"Package10/PriceButton"},
    {"CardTabUiView/Skills/Button", "SkillsParent/Freeze"},
    {"Package10/PriceButton"},
    {"CardTabUiView/Runes", "Rune1"},
    {"CardTabUiView/Hero", "MissionsButton/UnlockedElements", "MissionEntryUiView/InfoButton"},
    {"BottomUiView/Home"},
};

/// Opens every screen that shows a record, claims what is there, fights, and comes back after two weeks.
class Visit {
public:
    // The whole visit happens in here; afterwards a caller only reads the results. An exception
    // ends the visit early and its text comes first in faults, before whatever faults_ collected.
    Visit(const Veteran& veteran, const Json& documents, const fs::path& folder)
    {
        // Messages with these texts may come up during a visit without failing the test.
        for (const char* handled :
             {"Slot not found or not empty", "There is no companion", "unknown relic", "RemoteConfig.Cache"})
            faults_.Allow(handled);
        // The copy comes first, because the damaged preferences must replace the copied ones.
        fs::copy(veteran.folder.path, folder, fs::copy_options::recursive);
        host::WriteFile(folder / "savegame.json", veteran.SignedSavegame(documents));
        host::WriteFile(folder / "preferences.json", documents["Preferences"].dump());
        host::Options options = veteran.options;
        // Without this line the visit would play in the veteran's folder and change the template
        // for all later visits.
        options.data = folder;
        try {
            game_.emplace(options);
            Play();
        } catch (const std::exception& error) {
            faults = host::Log::FullText(error) + "\n";
        }
        // The game ends before Take, so that faults while it shuts down count too.
        game_.reset();
        faults += faults_.Take();
    }

    std::string faults;
    std::vector<std::string> missed; ///< steps for which the game had no button or event

private:
    // A step that can't be done is noted in missed and the visit goes on, since damage may take
    // away a button or an event. Only the visit without damage demands that nothing was missed.
    void Play()
    {
        game_->RunToHomeScreen();
        Wait(*game_, 2);
        CloseAll();
        for (const std::vector<const char*>& taps : kWays) {
            for (const char* name : taps) Tap(name);
            CloseAll();
        }
        for (const char* event : {"Race", "Chess"}) {
            // Where entering failed, the tap and the leaving are skipped, so one absent event is
            // noted once.
            if (!TryTo(std::string("enter ") + event)) continue;
            Tap("BottomUiView/UpgradeTab");
            TryTo("leave");
        }
        if (TryStartABattle(game_->contexts(), GameMode::Normal)) {
            Wait(*game_, 1);
            TryTo("units player 0 1");
            TryTo("fell enemy");
        }
        // The clock moves while the game is paused, as on a device that was put away. The game
        // meets the 15 days when it resumes.
        game_->engine().Pause(true);
        host::clock().SetUtcNow(host::clock().utcNow() + host::TimeSpan::Days(15));
        game_->engine().Pause(false);
        Wait(*game_, 3);
        CloseAll();
    }

    // An ArgumentError means that the command can't be done in this game and is only noted. Other
    // exceptions pass on to the constructor and count as faults.
    bool TryTo(const std::string& command)
    {
        try {
            game_->Do(command);
        } catch (const host::ArgumentError&) {
            missed.push_back(command);
            return false;
        }
        Wait(*game_, 1.5f);
        CloseAll();
        return true;
    }
    void Tap(const char* name)
    {
        const host::Object* target = game_->Find(name);
        if (!target || !TryTap(*target)) missed.push_back(name);
    }
    // Asks the input which button lies at the target's centre, and taps only if that is the target
    // itself, its parent or its child at some depth. If a popup covers the target, this gives
    // false instead of pressing a button of the popup.
    bool TryTap(const host::Object& target)
    {
        if (!target.isActiveInHierarchy()) return false;
        const host::Vec2 pixel = RectOnScreen(target).center();
        const host::Object* button = host::input().ButtonAt(pixel);
        if (!button || !(button == &target || button->IsChildOf(target) || target.IsChildOf(*button))) return false;
        game_->Touch(pixel, 0, {});
        Wait(*game_, 1.5f); // until the next popup takes taps
        return true;
    }
    // Popups can lie on each other, and closing one can open the next, so it taps until no way out
    // is left. The limit ends this when a button never goes away: 16 taps of 1.5 seconds are at
    // most 24 seconds of game time.
    void CloseAll()
    {
        constexpr int kMostTaps = 16;
        for (int taps = 0; taps < kMostTaps && TapAWayOut(); ++taps) {
        }
    }
    // The names are in order of preference: rewards are claimed before anything is just closed,
    // and the background comes last. It returns after one tap, because that tap may destroy the
    // other buttons in the list; the next call searches again.
    bool TapAWayOut()
    {
        const std::vector<PrismButton*> buttons = host::scene().root().findAll<PrismButton>();
        for (const std::string_view name : {"ClaimButton", "ClickButton", "CloseButton", "BackgroundButton"})
            for (const PrismButton* button : buttons)
                if (button->object().name() == name && button->isInteractable() && TryTap(button->object()))
                    return true;
        return false;
    }

    // Declared before game_, so that it exists before the game starts and is destroyed after it.
    Faults faults_;
    std::optional<HeadlessGame> game_;
};

// ---- Damage

struct Harm {
    // Counted from the root above both documents, as in /Preferences/Language, so that it fits
    // veteran.documents and its copies.
    Json::json_pointer place;
    Json value;

    // Long values are cut to 40 characters. EachOneIsSurvived looks for the requested name in this
    // text, so it can match the place or the value.
    std::string text() const { return place.to_string() + " = " + value.dump().substr(0, 40) + "\n"; }
};

// Picks replacements by the kind of value: true gives false, and [1,2] gives null, [], [1] and
// [1,2,1,2]. NaN and Infinity are strings because JSON has no such numbers; the savegame itself
// writes "-Infinity" like that.
std::vector<Json> BadValuesFor(const Json& value)
{
    if (value.is_null()) return {Json::object()};
    if (value.is_boolean()) return {!value.get<bool>()};
    if (value.is_number()) return {-1, 99, INT32_MAX, "NaN", "Infinity"};
    if (value.is_object()) return {nullptr, Json::object()};
    if (value.is_array()) {
        Json doubled = value;
        doubled.insert(doubled.end(), value.begin(), value.end());
        // An empty array has no front(), so it stands in for itself here. Games that come out the
        // same are dropped later by the set of known ones.
        return {nullptr, Json::array(), value.empty() ? value : Json::array({value.front()}), doubled};
    }
    // Must come before the plain strings, as dates are strings too. Near both ends of the
    // calendar, adding or subtracting a few days can leave the range of dates.
    if (host::DateTime::Parse(value.get<std::string>())) return {"0001-01-01T00:00:00Z", "9999-12-31T23:59:59Z"};
    return {"", "{<x", "[7]"};
}

/// Of the list entries that have the same members filled, only the first is damaged.
void ListHarms(const Json& value, const Json::json_pointer& place, std::vector<Harm>& harms)
{
    // The value itself comes before its members, so whole records are replaced too, up to all of
    // Data at once.
    for (Json& bad : BadValuesFor(value)) harms.push_back({place, std::move(bad)});
    if (!value.is_structured()) return;
    std::set<std::string> shapes;
    for (const auto& [key, member] : value.items()) {
        // In an object the key makes each shape different, so every member is visited. In a list,
        // {"Id":1,"Slot":null} and {"Id":2,"Slot":null} are both "+-" and only the first is taken,
        // while {"Id":3,"Slot":0} is "++" and is taken as well. Plain entries all have the empty
        // shape, so one of them is enough.
        std::string shape = value.is_object() ? key : "";
        if (member.is_object())
            for (const Json& field : member) shape += field.is_null() ? '-' : '+';
        if (shapes.insert(shape).second) ListHarms(member, place / key, harms);
    }
}

// The fixture is built anew for each test, so each test first plays the veteran's game. The fixed
// seed gives all of them the same start.
class Damage : public testing::Test {
protected:
    Damage()
    {
        // The id, version and counter beside Data stay whole, since the savegame is signed with
        // the veteran's id.
        for (const char* root : {"/Savegame/Data", "/Preferences"}) {
            const Json::json_pointer place(root);
            ListHarms(veteran.documents[place], place, harms);
        }
    }

    /// The two documents after the game has read and mended them; nothing when it refuses the savegame.
    std::optional<Json> Mended(Json documents) const
    try {
        // Only the savegame is read, mended and written again; the preferences come back as they
        // were given. Only a DataError counts as a refusal, and any other exception fails the
        // test.
        const std::shared_ptr<Savegame> savegame = ReadSavegame(veteran.SignedSavegame(documents));
        MendSavegame(*savegame);
        documents["Savegame"] = Json::parse(SerializeSavegame(*savegame));
        return documents;
    } catch (const host::DataError&) {
        return {};
    }

    // Mended works without a running game, so the fixture brings a log, preferences and a device
    // of its own. They are declared before veteran and so exist before it plays.
    const host::Log quiet;
    const host::Preferences preferences;
    const host::Device device;
    const Veteran veteran;
    std::vector<Harm> harms;
};

TEST(Mending, KeepsANewPlayersEmptyHistories)
{
    HeadlessGame game(HeadlessGame::Seeded(1));
    game.RunToHomeScreen();
    game.Restart(); // quitting fills the records
    game.RunToHomeScreen();
    Savegame& savegame = *game.contexts().app.savegame();
    const std::string before = SerializeSavegame(savegame);
    // An empty history has -Infinity as its maximum, which mending must not take for damage.
    // Without such a value in the text, the comparison below would prove nothing.
    ASSERT_NE(before.find("\"Max\":\"-Infinity\""), std::string::npos);
    MendSavegame(savegame);
    EXPECT_EQ(SerializeSavegame(savegame), before);
}

// The other tests rest on this one. If mending changed sound records, or a button in kWays got
// another name, they could pass without having looked at much.
TEST_F(Damage, WithoutDamageTheVisitReachesEverything)
{
    EXPECT_EQ(Json::diff(veteran.documents, Mended(veteran.documents).value()).dump(), "[]");
    const TempFolder folder;
    const Visit visit(veteran, veteran.documents, folder.path);
    EXPECT_EQ(visit.faults, "");
    EXPECT_EQ(visit.missed, std::vector<std::string>());
}

// A copy of the first record is put at the end of a list. Mending must give back exactly the
// undamaged document, so the copy goes and the other records keep their content and order.
TEST_F(Damage, OfRecordsWithTheSameIdTheFirstStays)
{
    for (const char* list :
         {"CardCollectionSavegame/Cards", "SkillCollectionSavegame/ActiveSkills",
          "CompanionSavegame/CompanionItemSavegames", "CompanionSavegame/CompanionUnitSavegames",
          "RelicCollectionSavegame/Relics", "DungeonsSavegame/Dungeons", "EventsSavegame/ActiveEvents"}) {
        Json documents = veteran.documents;
        Json& records = documents[Json::json_pointer("/Savegame/Data/GameSavegame/" + std::string(list))];
        // Also catches a wrong path, for which the lookup above adds a null, and that counts as
        // empty. front() needs at least one record.
        ASSERT_FALSE(records.empty()) << list;
        records.push_back(records.front());
        EXPECT_EQ(Json::diff(veteran.documents, Mended(documents).value()).dump(), "[]") << list;
    }
}

TEST_F(Damage, ManyAtOnceAreSurvived)
{
    constexpr int kGames = 3, kHarmsInAGame = 60;
    host::Random random(17);
    for (int game = 0; game < kGames; ++game) {
        Json documents = veteran.documents;
        std::string done;
        // Only accepted damages count. One whose place is gone through an earlier damage, or which
        // makes the game refuse the whole savegame, is drawn again. It is tried on a copy, so that
        // a refused one leaves no trace.
        for (int count = 0; count < kHarmsInAGame;) {
            const Harm& harm = harms[size_t(random.Range(0, int32_t(harms.size())))];
            // Whole records stay, or little would be left to damage.
            if (!documents.contains(harm.place) || documents[harm.place].is_object()) continue;
            Json damaged = documents;
            damaged[harm.place] = harm.value;
            if (!Mended(damaged)) continue;
            documents = std::move(damaged);
            done += harm.text();
            ++count;
        }
        const TempFolder folder;
        EXPECT_EQ(Visit(veteran, documents, folder.path).faults, "") << done;
    }
}

TEST_F(Damage, EachOneIsSurvived)
{
    constexpr unsigned kLongestVisit = 120; // seconds
    const char* asked = std::getenv("VANGUARDS_DAMAGES");
    if (!asked) GTEST_SKIP() << "see the head of this file";
    size_t share = 1, shares = 1;
    // "2/4" sets both numbers. A name sets neither, so share and shares stay 1 and every damage
    // whose text contains the name is played.
    if (std::sscanf(asked, "%zu/%zu", &share, &shares) == 0)
        std::erase_if(harms, [&](const Harm& harm) { return harm.text().find(asked) == std::string::npos; });

    // Starts with the undamaged game, so a damage that mending undoes completely is not played.
    std::set<std::string> known{veteran.documents.dump()};
    size_t visits = 0;
    for (const Harm& harm : harms) {
        Json documents = veteran.documents;
        documents[harm.place] = harm.value;
        // The mended result only tells whether two damages lead to the same game. The visit gets
        // the unmended documents and has to mend them itself.
        const std::optional<Json> game = Mended(documents);
        // A new game is added before the share is checked, so all shares count alike and together
        // play each game once. For 2/4, those that bring the set to 5, 9, 13 and so on are played,
        // as 5 % 4 is 1; for 1/1 the remainder is always 0.
        if (!game || !known.insert(game->dump()).second || known.size() % shares != share - 1) continue;
        ++visits;
        // In a process of its own, so that one crash doesn't hide the next.
        const TempFolder folder;
        const auto visit = [&] {
            // The alarm ends the process if the visit hangs, and the exit check then fails for
            // this damage alone.
            alarm(kLongestVisit);
            const std::string faults = Visit(veteran, documents, folder.path).faults;
            std::cerr << faults;
            // Leaves at once, without returning into the test. The folder belongs to the parent
            // process, which removes it.
            std::_Exit(faults.empty() ? 0 : 1);
        };
        EXPECT_EXIT(visit(), testing::ExitedWithCode(0), "") << harm.text();
    }
    std::cout << harms.size() << " damages, " << known.size() - 1 << " different games, " << visits << " played\n";
}

} // namespace
