// The stories: how long a run takes at each difficulty, and which skills it needs.

#include "player.h"
#include "questions.h"

#include "app/feature_names.h"
#include "battle/flow/battle_speed.h"
#include "events/entering.h"
#include "events/events.h"
#include "events/panels.h"
#include "events/story/event_quest_config.h"
#include "events/story/story_quests.h"
#include "host/clock.h"
#include "progression/ages/ages.h"
#include "savegame/records/savegame.h"

namespace {

/// What the player owns. He has three slots, and casts each skill once in a battle.
struct Skills {
    const char* text;
    int32_t level; ///< 0: he has none
    int32_t ascension;
};
constexpr Skills kSkills[]{{"none", 0, 0},
                           {"level 1", 1, 0},
                           {"level 5", 5, 0},
                           {"level 10", 10, 0},
                           {"ascended once, level 2", 2, 1},
                           {"ascended once, level 4", 4, 1},
                           {"ascended once, level 6", 6, 1},
                           {"ascended once, level 8", 8, 1},
                           {"ascended once, level 10", 10, 1},
                           {"ascended twice, level 3", 3, 2},
                           {"ascended twice, level 6", 6, 2},
                           {"ascended twice, level 10", 10, 2}};
constexpr ActiveSkill kEquipped[]{ActiveSkill::Champion, ActiveSkill::Meteorite, ActiveSkill::Morale};

constexpr float kSecondsAtHome = 5;  ///< between two battles
constexpr double kGivesUpAfter = 90; ///< minutes
constexpr double kPrestigeMinutes = 30;

void GiveSkills(VanguardsSavegame& savegame, const Skills& skills)
{
    if (skills.level == 0) return;
    for (const host::EnumEntry& entry : enumEntries(ActiveSkill{})) {
        const auto record = std::make_shared<ActiveSkillSavegame>();
        record->ActiveSkill = ActiveSkill(entry.value);
        record->Level = skills.level;
        record->AscensionLevel = skills.ascension;
        const auto slot = std::ranges::find(kEquipped, record->ActiveSkill);
        record->EquipSlot = slot == std::end(kEquipped) ? -1 : int32_t(slot - std::begin(kEquipped));
        savegame.SkillCollectionSavegame.ActiveSkills.push_back(record);
    }
}

GameEntity& EnterStory(Player& player, int week, Prestige prestige, const Skills& skills)
{
    player.Do("timeline 9");
    VanguardsSavegame& savegame = *player.game().gameSavegame();
    GiveSkills(savegame, skills);
    savegame.EventsSavegame.PrestigeByEventName[std::string(EventNames::EventStories[week])] = prestige;
    player.Restart(host::TimeSpan::Days(5 + 7 * week)); // on its Saturday
    player.RunToHomeScreen();
    player.Run(1);
    while (IsBattleSpeedApplied(player.game())) StepToNextSpeed(player.game());
    GameEntity& story = *TryGetStoryEventEntity(player.game());
    EnterEvent(player.contexts(), story);
    player.Run(1.5f);
    return story;
}

/// In the last age, where it stays, and only as far as a quest asks.
void BuyStrongholdHealth(Player& player, const GameEntity& story)
{
    const auto asksForIt = [](const GameEntity* quest) {
        return !quest->isComplete() && quest->eventQuestConfig()->StatType == StatType::StrongholdHealth;
    };
    GameEntity& health = *player.game().GetEntityWithUpgradeStat(StatType::StrongholdHealth);
    while (!HasNextAge(player.game()) && health.isAffordable() &&
           std::ranges::any_of(storyQuestsOf(story), asksForIt)) {
        health.isTryBuy(true);
        player.Run(0.1f);
    }
}

/// The minutes until the badge.
double PlayStory(int week, Prestige prestige, const Skills& skills, uint64_t seed)
{
    Player player(seed);
    const GameEntity& story = EnterStory(player, week, prestige, skills);
    GameContext& game = player.game();
    const double start = host::clock().time();
    const auto minutes = [&] { return (host::clock().time() - start) / 60; };
    while (!story.isComplete() && minutes() < kGivesUpAfter) {
        const Battle battle = player.Fight();
        if (getenv("TRACE")) std::fprintf(stderr, "%5.1f age %d battle %d %s %3.0f s, %6.0f coins, %2d bought, %d kills, food %d\n", minutes(), battle.Age, battle.Number, battle.IsWon ? "won " : "lost", battle.Seconds, battle.Coins, battle.Bought, battle.Kills, game.GetEntityWithUpgradeStat(StatType::FoodProduction)->level());
        BuyStrongholdHealth(player, story);
        player.BuyUpgrades();
        if (HasNextAge(game) && game.currentAge() < game.maxBattle())
            game.GetEntityWithFeature(Features::Evolve)->isClaim(true);
        player.Run(kSecondsAtHome);
    }
    return minutes();
}

/// Weaker skills are tried first; stronger ones than those that do it in time aren't.
std::vector<double> MinutesBySkills(int week, Prestige prestige, int runs)
{
    std::vector<double> means;
    for (const Skills& skills : kSkills) {
        std::vector<double> minutes;
        do minutes.push_back(PlayStory(week, prestige, skills, minutes.size() + 1));
        while (minutes.size() < size_t(runs) && minutes.front() < kGivesUpAfter);
        means.push_back(mean(minutes));
        if (means.back() <= kPrestigeMinutes) break;
    }
    return means;
}

} // namespace

void AnswerStories(const Settings& settings)
{
    constexpr int kStories = std::size(EventNames::EventStories);
    const auto levels = enumEntries(Prestige{});
    if (const char* t = getenv("STORY")) { // week prestige skills runs
        int w, p, s, n; sscanf(t, "%d %d %d %d", &w, &p, &s, &n);
        for (int i = 1; i <= n; ++i) std::printf("%.0f ", PlayStory(w, Prestige(p), kSkills[s], i));
        std::puts(""); return;
    }
    const int runs = std::max(settings.seeds / 10, 1);
    const auto found = PlayAll<double>(settings, int(levels.size()) * kStories, [&](int task) {
        return MinutesBySkills(task % kStories, Prestige(task / kStories), runs);
    });

    std::printf(
        "## The stories\n\n"
        "Minutes from the first entry to the badge; the next difficulty opens within %.0f. The player buys as in "
        "the campaign, watches no videos and spends %.0f seconds between two battles. He owns all skills at one "
        "level and casts Champion, Meteorite and Morale. Each number is the mean of %d runs; after %.0f minutes "
        "he gives up (–).\n\n| Difficulty | Skills |",
        kPrestigeMinutes, double(kSecondsAtHome), runs, kGivesUpAfter);
    for (const std::string_view story : EventNames::EventStories) std::printf(" %s |", std::string(story).c_str());
    std::puts("\n|-|-|-|-|-|-|");

    Verdict verdict;
    for (const host::EnumEntry& level : levels) {
        const auto stories = std::span(found).subspan(size_t(level.value) * kStories, kStories);
        for (size_t row = 0; row < std::ranges::max(stories, {}, &std::vector<double>::size).size(); ++row) {
            std::printf("| %s | %s |", std::string(level.name).c_str(), kSkills[row].text);
            for (const std::vector<double>& minutes : stories) {
                if (row >= minutes.size())
                    std::printf(" |");
                else
                    std::printf(minutes[row] < kGivesUpAfter ? " %.0f |" : " – |", minutes[row]);
            }
            std::puts("");
        }
        for (size_t i = 0; i < stories.size(); ++i) {
            const std::string name = std::string(EventNames::EventStories[i]) + " on " + std::string(level.name);
            const double unskilled = stories[i].front(), best = stories[i].back();
            if (Prestige(level.value) == Prestige::Normal)
                verdict.Expect(unskilled >= 18 && unskilled <= 28, name + " should take 18 to 28 minutes.");
            else if (Prestige(level.value) == Prestige::Nightmare)
                verdict.Expect(best < kGivesUpAfter, name + " can't be finished.");
            else
                verdict.Expect(best <= kPrestigeMinutes, name + " can't be finished in time.");
        }
    }
    verdict.Print();
}
