/*
 * Chooses the title, icon and colour of a badge, for a past result, a board's result or a badge
 * entity. The event's name, or the league type of a board's result, selects one of three looks: a
 * story's by prestige, a league's by its config, or a plain one with just the event's icon. For
 * board results and badge entities the title is then replaced, while icon and colour stay.
 */
#include "events/badges/badge_looks.h"

#include "app/translate.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "ecs/contexts.h"
#include "ui/default_colors.h"

#include <sstream>

namespace {

BadgeLook StoryLook(const GameContext& game, std::string_view story, Prestige prestige)
{
    // The icon is that of the timeline's last age, so the story's config needs at least one.
    return {Translate("Events", host::EnumName(prestige)),
            host::Sprite::Find(game.eventConfigs()->GetStory(story).TimeLineConfig.Ages.back()->Icon),
            DefaultColors::Of(prestige)};
}

BadgeLook LeagueLook(const GameContext& game, LeagueType type)
{
    const LeagueConfig& league = GetLeagueConfig(game, type);
    return {league.LeagueDisplayName.Text(), league.LeagueBadgeIcon, league.LeagueBadgeColor};
}

BadgeLook PlainLook(const GameContext& game, std::string_view eventName)
{
    return {"", game.eventConfigs()->GetBase(eventName).Icon};
}

LeagueType LeagueOf(const PastEventSavegame& week)
{
    // A result without league data counts as Bronze.
    return week.EventVanguardLeaguesPastSavegame ? week.EventVanguardLeaguesPastSavegame->LeagueType
                                                 : LeagueType::Bronze;
}

LeagueType GetHighestLeagueInBadgeLevel(const GameContext& game, int32_t level)
{
    LeagueType highest = LeagueType::Bronze;
    // For level 2, a week that reached only tier 1 is passed over, however high its league. Bronze
    // is the answer if no week reached the level.
    for (const PastEventSavegame* week : GetAllPastSavegamesForEvent(game, EventNames::VanguardLeagues))
        if (week->BadgeTier >= level) highest = std::max(highest, LeagueOf(*week));
    return highest;
}

/// Counted from 1, of a text such as "January,February,March".
std::string WordOf(std::string_view text, int number)
{
    std::istringstream words(Translate(text));
    std::string word;
    // Each pass overwrites the word, so number 3 ends on "March".
    for (int i = 0; i < number; ++i) std::getline(words, word, ',');
    return word;
}

} // namespace

std::string GetLeaderboardPlacementTitle(int32_t tier)
{
    constexpr const char* kTitles[] = {"Events/Top10", "Events/Top3", "Events/FirstPlace"};
    // Tier 1 takes index 0, the top ten; the bounds are tested before the array is read.
    return tier >= 1 && tier <= std::ssize(kTitles) ? Translate(kTitles[tier - 1]) : "";
}

BadgeLook GetBadgeLook(const GameContext& game, const PastEventSavegame& result)
{
    if (EventNames::IsLeaguesEvent(result.EventName)) return LeagueLook(game, LeagueOf(result));
    if (!EventNames::IsEventStory(result.EventName)) return PlainLook(game, result.EventName);
    const auto& run = result.EventStoryCompletionSavegame;
    // Without a completion record, or a prestige in it, the difficulty is Normal.
    return StoryLook(game, result.EventName, run ? run->Prestige.value_or(Prestige::Normal) : Prestige::Normal);
}

BadgeLook GetResultBadgeLook(const GameContext& game, const GameEntity& result, int32_t tier)
{
    BadgeLook look =
        result.hasLeagueType() ? LeagueLook(game, result.leagueType()) : PlainLook(game, result.eventName());
    look.title = GetLeaderboardPlacementTitle(tier);
    return look;
}

BadgeLook GetBadgeData(const GameContext& game, const GameEntity& badge)
{
    const std::string& name = badge.eventBadge();
    BadgeLook look = EventNames::IsEventStory(name) ? StoryLook(game, name, badge.prestige())
                     : EventNames::IsLeaguesEvent(name)
                         ? LeagueLook(game, GetHighestLeagueInBadgeLevel(game, badge.level()))
                         : PlainLook(game, name);
    // A badge with a level is named for its placement, one without for its event.
    look.title = badge.hasLevel() ? GetLeaderboardPlacementTitle(badge.level())
                                  : game.eventConfigs()->GetBase(name).EventTitle.Text();
    return look;
}

std::string FormatBadgeDate(const PastEventSavegame& result)
{
    // An event that was ended early is dated by that end.
    const host::DateTime date = result.ForcedEarlyEndDateUtc.value_or(result.EndDateUtc);
    return Translate("Events", "BadgeDate", WordOf("Events/Months", date.month()), WordOf("Events/Days", date.day()),
                     date.year());
}
