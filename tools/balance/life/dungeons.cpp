// The dungeons of a free player, who climbs until the first defeat, and uses the other keys on lower levels.

#include "battle/dungeons/levels.h"
#include "free_player.h"

#include "home/navigation.h"

void FreePlayer::VisitDungeons()
{
    constexpr double kMostMinutes = 12; // for all open dungeons together
    std::vector<GameEntity*> open =
        game().GetGroup(ecs::AllOf(GameMatcher::DungeonProxy()).NoneOf(GameMatcher::Locked())).entities();
    std::ranges::sort(open, std::greater(), &GameEntity::dungeonProxy);
    const double start = minutesPlayed();
    for (size_t i = 0; i < open.size(); ++i)
        VisitDungeon(*open[i], start + kMostMinutes * double(i + 1) / double(open.size()));
}

void FreePlayer::VisitDungeon(GameEntity& dungeon, double untilMinute)
{
    constexpr double kWorthAnotherTry = 1.1; // times the power at the last defeat
    double& defeatedAt = defeatedAt_[dungeon.dungeonProxy()];
    while (dungeon.count() > 0) {
        const bool climbs = PowerOf(game()) >= kWorthAnotherTry * defeatedAt;
        const int32_t level = climbs ? dungeon.maxLevel() : std::min(dungeon.level(), dungeon.maxLevel() - 1);
        if (level < 1 || (!climbs && dungeon.dungeonProxy() == DungeonType::Stories)) break; // each story is won once
        OpenMainScreen(ui(), MainScreenType::Dungeons);
        dungeon.ReplaceLevel(level);
        Run(1);
        const bool isFought = !IsWonAtOnce(dungeon);
        if (isFought && (minutesPlayed() >= untilMinute || !hasTime())) break;

        if (dungeon.dungeonEnterType() == DungeonEnterType::Key)
            dungeon.isClaim(true);
        else if (!WatchVideo(dungeon))
            break;
        if (isFought && !FightOn().IsWon) {
            if (climbs) defeatedAt = PowerOf(game());
            dungeon.ReplaceLevel(std::max(level - 1, 1));
        }
        Run(1);
        DismissPopups();
    }
}
