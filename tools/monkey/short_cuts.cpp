/*
 * Draws short scripts of commands from tables, and carries out some of these commands.
 * DrawShortCut picks a table by the place, LateGame a single row by its number; both hand it to
 * Draw, which splits a row at its semicolons and settles its choices. Nothing happens to the game
 * at that point, as the caller gets plain strings. The functions in kMonkeyCommands work later,
 * when such a string is run, and change either the game's entities or the disk, device and cloud
 * around it. The dice come from the caller's generator, so new or moved rows change what a given
 * state of it yields.
 */
#include "short_cuts.h"

#include "app/event_names.h"
#include "battle/field/map.h"
#include "calendar/events.h"
#include "commands/commands.h"
#include "events/entering.h"
#include "events/leagues/league_board.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "savegame/migrations/migrations.h"

#include <sstream>

namespace {

// A ; stands between two commands. One of the words with a | between them is chosen, for SKILL one of all skills.
constexpr std::string_view kAtHome[]{
    "currency Coins 500|90000|1e9|1e15",
    "currency Gems|RunePotions|SkillPotions|RelicShards|CompanionPotions 0|40|3000|90000",
    "timeline 1|2|4|9|15|20|36",
    "age 0|1|2|3|4|5 ; currency Coins 0", // a real evolution takes the coins, too
    "battle 1|2|3|4|5|6",
    "age 5 ; currency Coins 0 ; battle 6",
    "dungeon ZombieRush|Stories|Bosses 1|4|12",
    "task 100000",
    "fight enemy ; fight enemy",
    "fight",
    "recruit ; food-level 40|100|200 ; fight ; tap ToggleAutoBattleButton",
    // A stuck player
    "age 3 ; battle 0 ; currency Coins 0 ; food-level 30 ; fight player ; fight player ; fight player",
    "timeline 9|20 ; run 1 ; rune 18 1 ; fight enemy",

    "companions 1|4|9",
    "timeline 15|36 ; run 1 ; companion Fenn|Honk",
    "cards 1|9|10",
    "item iron_blade|sun_sabre|copper_ring 1|9 0|200",
    "reward skill-freeze|card-angrygoose|companionitem-hide_vest 1|48|2000",
    "skill Freeze|Meteorite|Heal|Clone|Mines|Champion|Possess 1|5|10",
    "cards 10 ; reward card-angrygoose 2000 ; run 2 ; reward card-angrygoose 5", // what is too much is converted
    "timeline 20|36 ; companions 2 ; item iron_blade 1 5 ; item hide_vest 1 5 ; home ; tap BottomUiView/CardTab ; "
    "run 1 ; tap CardTabUiView/Hero ; run 1 ; tap BodySlot0 ; run 1 ; "
    "tap CompanionItemsCollectionUiView/Parent/OpenButton ; run 1 ; tap EquipButton",
    "relic all|spare_coffin 1|5",
    "rune 0|1|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16|17|18|19|20 1",
    "chest BattleChest|CandyChest",

    "quest 0|1|2 1",
    "timeline 2|9 ; run 1 ; currency Skulls 20|200|900",
    "timeline 2|9 ; run 1 ; currency Skulls 600 ; run 2 ; restart 340",
    "trophies 5|40|120",
    "timeline 2|9 ; signin ; run 3 ; trophies 5|60 ; run 6 ; restart 1|30|100|170 ; run 1 ; trophies 7|80 ; check",
    "event VanguardLeagues 0.02|5|30",
    "event Candy|Chess|DeepSpace|UnderWater|Race 0.05|1|30",
    "event Candy|Chess|DeepSpace|UnderWater 0.1|30 ; run 1 ; join",
    "event Candy|Chess|DeepSpace|UnderWater 30 ; run 1 ; join ; run 2 ; age 0|1|2 ; currency Coins 0 ; battle 0|1|2 ; "
    "fight enemy",
    "event Candy|Chess 30 ; run 1 ; join ; run 2 ; age 1 ; battle 0 ; currency Coins 0 ; food-level 20 ; "
    "fight player ; fight player ; fight player",
    "event Candy|DeepSpace 30 ; run 1 ; join ; run 2 ; story-quests ; run 6 ; home ; tap EventStrip/Button ; run 1 ; "
    "tap PrestigeButton ; run 1 ; tap StoryEventPrestigePreviewPanelUiView/PrestigeButton ; run 6 ; join ; run 2 ; "
    "pause 1|31 ; check",
    "event Candy|Chess 30 ; run 1 ; join ; run 2 ; offline ; run 185",
    "signin ; run 3 ; event Race 0.03|1 ; run 1 ; join",

    "signin 1|2",
    "offline|online|online",
    "mail currency-Gems|skills|card-angrygoose 3 A gift ; restart 1",
    "consent first|second",
};
// Drawn at home only, and less often than kAtHome. A row that breaks something lasting has to mend
// it itself: without "jam off" at its end, the folders would go on blocking the savegames of all
// later actions.
constexpr std::string_view kMishaps[]{
    "outdated",
    "move ; battle 4 ; run 1 ; upgrades ; run 1", // a new player just before the relics open
    "timeline 2 ; outdated ; run 1 ; home ; tap VanguardLeaguesEventBubble Variant/Button",
    "remote NewestGameVersion \"0.1.0\" ; move ; run 3 ; fight enemy ; fight enemy",
    "remote BattleBannersEnabled true ; move ; timeline 4 ; run 3 ; fight enemy ; fight enemy",
    "signin ; run 3 ; open DeleteAccountPopupUiView ; run 6 ; tap DeleteAccountPopupUiView/DeleteButton ; run 2",
    "open SavegameDiskFullPopup", // no command fills the real disk
    "low-memory",
    "timeline 2 ; signin ; run 3 ; deny-notifications ; home ; tap VanguardLeaguesEventBubble Variant/Button",
    "allow SAVEGAME SAVE ERROR ; jam on ; run 25 ; jam off",
    "allow avegame ; spoil",
    // The player starts again on another device, and may get further there.
    "signin 1 ; run 70 ; move ; timeline 0|2|9|36 ; age 0|5 ; currency Coins 0 ; signin 1",
    "signin 1 ; run 70 ; move ; newer-cloud ; signin 1",
};
// As at home, a new age comes with an empty purse. The row that buys an upgrade first gets the
// coins for it, and the "run 1" after "upgrades" leaves time before the button is pressed.
constexpr std::string_view kInEvent[]{
    "currency Coins 500|1e9",
    "story-quests",
    "age 0|1|2 ; currency Coins 0",
    "battle 1|2|3",
    "offline ; run 5|185",
    "leave",
    "currency Coins 1e9 ; upgrades ; run 1 ; press FoodProduction/PriceButton ; run 1 ; leave ; run 2",
    "fight",
};
// Where a literal ends in the middle of a choice, as after "venom|", no space may follow, since
// the whole choice must stay one word. Between two commands the space is needed, or their words
// would grow together.
constexpr std::string_view kInBattle[]{
    "fell enemy|enemy|player",
    "hurt player ; hurt enemy",
    "units player|enemy 0|1|2 3|12",
    "suffer player|enemy fire|poison|ice",
    "units player 0|1 3 ; units enemy 0 3 ; run 1 ; cast SKILL 1|5",
    "units player 0|1|2 3 ; teach rush|trophy|multi_attack|berserk|execute|undead|extra_shot|weaken|fire|venom|"
    "frostbite|crit_combo|push|recoil|mend|battle_cry|spawnlings|last_blast 0.5|1",
};
// Unlike in the other tables, the position of a row matters, because LateGame finds it by number.
// A row put in between changes the start that a number stands for.
constexpr std::string_view kLateGames[]{
    // Rich, but without any items.
    "timeline 36 ; currency Gems 200000 ; currency SkillPotions 5000 ; currency RunePotions 300 ; "
    "currency RelicShards 90000 ; companion Honk",
    // After some weeks.
    "timeline 9|20|36 ; run 1 ; currency Gems 20000 ; cards 3 ; companions 4 ; relic all 2 ; item iron_blade 2 40 ; "
    "skill Freeze|Heal|Mines 3 ; currency CompanionPotions 100 ; signin",
    // Everything at its last level. The enemies are about as strong.
    "timeline 280 ; run 1 ; age 5 ; battle 5 ; recruit ; food-level 200 ; currency Coins 1e15 ; currency Gems 90000 ; "
    "cards most ; skills most most ; item all most 0 ; companions most ; relic all most ; rune all most ; run 1 ; "
    "fight ; tap ToggleAutoBattleButton",
    // Day 108 of a free player, after the diary of `balance life`.
    "restart 2580 ; timeline 165 ; run 1 ; age 5 ; battle 5 ; recruit ; food-level 141 ; currency Coins 6e10 ; "
    "cards 5 ; skills 5 1 ; item all 7 0 ; companions most ; relic all 4 ; rune all 76 ; "
    "dungeon ZombieRush|Stories 148 ; dungeon Bosses 99 ; signin ; run 1 ; fight ; tap ToggleAutoBattleButton",
};

// The names are separated by spaces, as Draw's choices are once their bars are gone. So the result
// can take the place of a written list.
std::string AllSkills()
{
    std::string names;
    for (const host::EnumEntry& skill : EnumEntries(ActiveSkill{})) names += std::string(skill.name) + " ";
    return names;
}

// Each word is drawn on its own: "timeline 9|20 ; run 1" becomes {"timeline 20", "run 1"} or
// {"timeline 9", "run 1"}. Repeating an alternative makes it likelier, so "offline|online|online"
// goes online in two of three cases. Semicolons need a space on both sides, since only whitespace
// splits the row.
ShortCut Draw(std::span<const std::string_view> table, host::Random& whims)
{
    const auto below = [&](size_t count) { return size_t(whims.Range(0, int32_t(count))); };
    std::istringstream words{std::string(table[below(table.size())])};
    // Starts with one empty command, so that back() is valid for the first word. For the same
    // reason a row must not end with a semicolon, which would leave an empty command behind.
    ShortCut commands(1);
    for (std::string word; words >> word;) {
        if (word == ";") {
            commands.emplace_back();
            continue;
        }
        // Must come before the split into choices. Only a word that is exactly SKILL is replaced,
        // so it can't be combined with other alternatives.
        if (word == "SKILL") word = AllSkills();
        std::ranges::replace(word, '|', ' ');
        // "of" stands where a command has its name, so the alternatives count from 0. A word
        // without a bar is a choice of one, and passes unchanged.
        const Arguments choices("of " + word);
        commands.back() += (commands.back().empty() ? "" : " ") + choices.Text(below(choices.size()));
    }
    return commands;
}

// ---- Commands that only the monkey has

void Outdate(Contexts& contexts, const Arguments&)
{
    contexts.game.isClientOutdated(true);
    contexts.game.isClientUpdatedRequiredForLeaderboards(true);
}

void DenyNotifications(Contexts&, const Arguments&)
{
    host::outside().notifications.permission = host::Notifications::Permission::Denied;
}

/// Puts folders in the place of the temporary files of savegames.
void JamDisk(Contexts&, const Arguments& words)
{
    const bool jams = words.Choice(0, {"off", "on"}) == 1;
    // A write that is still under way may be using one of these paths, which must be free before a
    // folder can take it.
    host::fileWriter().Wait();
    for (const std::string digit : {"", "1", "2", "3", "4", "5", "6", "7", "8", "9"}) {
        const std::filesystem::path folder = host::device().dataFolder / ("savegame" + digit + ".json.tmp");
        // A file can't be opened for writing where a folder stands. Neither call fails when its
        // work is already done, so "on" or "off" may come twice in a row.
        jams ? std::filesystem::create_directory(folder) : std::filesystem::remove(folder);
    }
}

// The version becomes one more than this build writes, which makes the files look newer than it
// can know. The cloud's folder must exist already, since the iterator throws without it; the row
// in kMishaps therefore signs in and runs for a while first.
void RaiseCloudVersions(Contexts&, const Arguments&)
{
    for (const auto& file : std::filesystem::directory_iterator(host::outside().cloudFolder() / "SaveGames")) {
        host::Json document = host::Json::parse(host::ReadFile(file.path()).value());
        document["Metadata"]["SavegameVersion"] = kSavegameVersion + 1;
        host::WriteFile(file.path(), document.dump());
    }
}

// Sets 40% of the full hit points, whatever was left before, so a repetition changes nothing. Any
// word but "player" means the enemy, and without a base on that side nothing happens.
void HurtStronghold(Contexts& contexts, const Arguments& words)
{
    if (GameEntity* base = TryGetBase(contexts.game, words.Text(0) == "player")) base->ReplaceHp(base->maxHp() * 0.4);
}

// Only marks the units, and leaves the consequences to the game. The mark is not among the
// components that the group asks for, so the loop doesn't change its own group.
void SlayEnemies(Contexts& contexts, const Arguments&)
{
    for (GameEntity& unit : contexts.game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy())))
        unit.isDead(true);
}

void SetFoodLevel(Contexts& contexts, const Arguments& words)
{
    contexts.game.GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(words.Integer(0));
}

void RecruitUnits(Contexts& contexts, const Arguments&)
{
    for (GameEntity& unit : contexts.game.GetGroup(GameMatcher::UnitProxy())) unit.isClaim(true);
}

// Replaces the whole file, so an earlier value is lost. The second word goes in as it is and must
// be valid JSON: "remote BattleBannersEnabled true" writes {"BattleBannersEnabled": true}, while a
// text has to bring its own quotes.
void SetRemoteValue(Contexts&, const Arguments& words)
{
    host::WriteFile(host::outside().cloudFolder() / "remote_config.json",
                    "{\"" + words.Text(0) + "\": " + words.Text(1) + "}");
}

void EarnTrophies(Contexts& contexts, const Arguments& words)
{
    if (CanEarnTrophies(contexts)) AddTrophiesToVanguardLeagues(contexts.game, words.Integer(0));
}

// The loop goes on after a match, so the last one in the group's order wins. That is the newest
// only while the group keeps the order in which events began. With no story or race it does
// nothing.
void JoinEvent(Contexts& contexts, const Arguments&)
{
    GameEntity* newest = nullptr;
    for (GameEntity& event : contexts.game.GetGroup(GameMatcher::ActiveEvent()))
        if (!EventNames::IsMainGameEvent(event.eventName())) newest = &event;
    if (newest) EnterEvent(contexts, *newest);
}

// No other code can name this object, so constructing it has to be enough to make the commands
// known. The first word of an entry is the command's name, the rest shows its arguments.
const SetupCommands kMonkeyCommands{
    {"outdated", "the servers want a newer game, until the next start", Outdate},
    {"low-memory", "the device warns that its memory is nearly full",
     [](Contexts&, const Arguments&) { host::device().lowMemory().Raise(); }},
    {"deny-notifications", "the player refuses notifications, until the next start", DenyNotifications},
    {"jam on|off", "no savegame can be written while this is on", JamDisk},
    {"newer-cloud", "marks the savegames in the cloud as those of a newer game", RaiseCloudVersions},
    {"hurt SIDE", "damages the stronghold of a side", HurtStronghold},
    {"slay", "kills all enemy units", SlayEnemies},
    {"food-level LEVEL", "sets the level of food production", SetFoodLevel},
    {"recruit", "unlocks all units of the age", RecruitUnits},
    {"remote KEY JSON", "sets the only value of remote configuration, from the next fetch on", SetRemoteValue},
    {"trophies COUNT", "earned in the league, if the player can earn any", EarnTrophies},
    {"join", "enters the story or race that began last", JoinEvent},
};

} // namespace

ShortCut DrawShortCut(Place place, host::Random& whims)
{
    constexpr float kMishapShare = 0.15f;
    if (place == Place::Battle) return Draw(kInBattle, whims);
    if (place == Place::Event) return Draw(kInEvent, whims);
    // On average 3 of 20 short cuts at home are mishaps. In a story or a battle there are none.
    return whims.Uniform01() < kMishapShare ? Draw(kMishaps, whims) : Draw(kAtHome, whims);
}

ShortCut LateGame(uint64_t number, host::Random& whims)
{
    // Draw gets a table of one row, so only the choices inside that row are left to chance. With
    // four rows, number 6 leads to index 2, the third one.
    return Draw(std::span(kLateGames).subspan(number % std::size(kLateGames), 1), whims);
}
