/*
 * Plays the life of a free player day by day and writes down an Evening of plain numbers after
 * each day. Live drives it: it lets the player sleep and play, gives up when the game has logged
 * an error, reads the progress from the entities and the savegame, and prints a line to stderr.
 * After the last day it also times the writing and reading of the savegame, and may keep a copy of
 * the data folder.
 */
#include "diary.h"

#include "ages/balancing.h"
#include "config/relic_collection_config.h"
#include "currency/currencies.h"
#include "pilot/faults.h"
#include "relics/relics/relics.h"
#include "savegame/format.h"
#include "savegame/records/savegame.h"
#include "season/tiers.h"

#include <cstdio>
#include <ctime>

namespace {

Collection CollectionOf(GameContext& game, const ecs::Matcher& items)
{
    Collection collection;
    for (const GameEntity& item : game.GetGroup(ecs::AllOf(items, GameMatcher::GachaItem()))) {
        ++collection.owned;
        // An item at level 3 after two ascensions, with a maximum of 10, counts 3 + 2 * 10 = 23.
        // Without the second term an ascension that resets the level would look like a step back.
        collection.levels += item.level() + item.ascensionLevelOr(0) * item.maxLevel();
    }
    return collection;
}

void NoteWornRelics(GameContext& game, Evening& evening)
{
    for (const RelicData& data : game.relicCollectionConfig()->RelicDataList) {
        const GameEntity* relic = GetRelicEntity(game, data.Id);
        if (!relic || !relic->isEquipped()) continue;
        ++evening.unitsWithRelic;
        // One worn relic is enough to set it, and later ones can't clear it. The size is tested
        // first because a relic may have a single effect.
        evening.hasSecondEffect |= data.Effects.size() > 1 && relic->level() >= data.Effects[1].UnlockLevel;
    }
}

Evening EveningOf(FreePlayer& player)
{
    GameContext& game = player.game();
    Evening evening;
    evening.timeline = game.currentTimeLine();
    evening.age = game.currentAge();
    evening.power = PowerOf(game);
    evening.enemyPower = Balancing::UnitHpMultiplier(game, 0, evening.timeline, false, 0);
    evening.cards = CollectionOf(game, GameMatcher::Card());
    evening.skills = CollectionOf(game, GameMatcher::ActiveSkillProxy());
    evening.relics = CollectionOf(game, GameMatcher::Relic());
    evening.items = CollectionOf(game, GameMatcher::CompanionItem());
    for (const GameEntity& rune : game.GetGroup(GameMatcher::Rune())) evening.runeLevels += rune.level();
    evening.companions = game.GetGroup(GameMatcher::Companion()).size();
    NoteWornRelics(game, evening);
    // The maximum is the level that the player tries next when climbing, so the highest one won is
    // one below it: a maximum of 5 is noted as 4.
    for (const GameEntity& dungeon : game.GetGroup(GameMatcher::DungeonProxy()))
        evening.dungeonLevels[size_t(dungeon.dungeonProxy())] = dungeon.maxLevel() - 1;
    evening.tasks = game.gameSavegame()->TasksSavegame.TotalCompletedTasks;
    evening.seasonTier = GetCurrentTier(game, GetCurrencyAmountOwned(game, CurrencyType::Skulls));
    const EventsSavegame& events = game.gameSavegame()->EventsSavegame;
    for (const auto& event : events.PastEvents) evening.badges += event->BadgeTier > 0;
    evening.league = int32_t(events.ActiveLeagueType);
    evening.tally = player.tally();
    return evening;
}

/// The shortest of some tries, in milliseconds of this thread.
double TimeOf(const auto& work)
{
    // The shortest try is the one least disturbed by other work. The clock counts processor time
    // of this thread, so waiting for a turn doesn't count.
    constexpr int kTries = 9;
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    double best = std::numeric_limits<double>::infinity();
    for (int i = 0; i < kTries; ++i) {
        const double start = now();
        work();
        best = std::min(best, now() - start);
    }
    return best;
}

void TimeSavegameOf(FreePlayer& player, Evening& evening)
{
    const Savegame& savegame = *player.contexts().app.savegame();
    std::string file;
    // Serializing is part of the measured time. The work also leaves its result in `file`, which
    // the next two lines need, so this has to come first.
    evening.signTime = TimeOf([&] { file = SignSavegame(SerializeSavegame(savegame), savegame.Id); });
    evening.loadTime = TimeOf([&] { ReadSavegame(file); });
    evening.savegameBytes = file.size();
}

void Tell(uint64_t seed, int day, const Evening& e)
{
    std::fprintf(stderr,
                 "seed %d day %2d timeline %d age %d, power %.2f against %.2f, levels: cards %d skills %d relics %d "
                 "items %d runes %d, dungeons %d %d %d, tier %d, badges %d, minutes %.0f %.0f %.0f\n",
                 int(seed), day, e.timeline + 1, e.age + 1, e.power, e.enemyPower, e.cards.levels, e.skills.levels,
                 e.relics.levels, e.items.levels, e.runeLevels, e.dungeonLevels[0], e.dungeonLevels[1],
                 e.dungeonLevels[2], e.seasonTier, e.badges, e.tally.campaign, e.tally.dungeons, e.tally.events);
}

} // namespace

bool Evening::IsAheadOf(const Evening& before) const
{
    const auto levels = [](const Evening& e) {
        return e.cards.levels + e.skills.levels + e.relics.levels + e.items.levels + e.runeLevels + e.companions;
    };
    // Pairs compare the timeline first, so timeline 1 with age 0 is ahead of timeline 0 with age
    // 5. Otherwise the sum over all collections decides, not each one by itself.
    return std::pair(timeline, age) > std::pair(before.timeline, before.age) || levels(*this) > levels(before);
}

// Needs at least one day, because the last evening is completed after the loop.
Diary Live(uint64_t seed, int days, const std::string& keptIn)
{
    // Declared before the player, so it exists during the player's construction and outlives it.
    Faults faults;
    FreePlayer player(seed);
    Diary diary;
    for (int day = 1; day <= days; ++day) {
        try {
            if (day > 1) player.Sleep();
            player.LiveDay();
            if (const std::string logged = faults.Take(); !logged.empty()) throw std::runtime_error(logged);
        } catch (const std::exception& error) {
            // Seed and day are added so that the failing life can be found among many. What was
            // logged before an exception is appended, as it may explain it.
            throw std::runtime_error("seed " + std::to_string(seed) + ", day " + std::to_string(day) + ": " +
                                     error.what() + "\n" + faults.Take());
        }
        Tell(seed, day, diary.emplace_back(EveningOf(player)));
    }
    // Fills in the last entry in place, while the player's savegame is still at hand.
    TimeSavegameOf(player, diary.back());
    // Comes before the copy, so that the folder is taken as the player leaves it.
    player.Quit();
    if (!keptIn.empty()) {
        namespace fs = std::filesystem;
        const fs::path folder = fs::path(keptIn) / ("seed-" + std::to_string(seed));
        fs::create_directories(folder);
        // A second run with the same seed replaces files of the same name; others from the earlier
        // run stay in the folder.
        fs::copy(player.dataFolder(), folder, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
    return diary;
}
