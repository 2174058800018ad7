// Badge looks: the name, picture and colour of a badge.
#pragma once

#include "host/draw/sprite.h"

class GameContext;
class GameEntity;
struct PastEventSavegame;

struct BadgeLook {
    std::string title;
    host::Sprite icon;
    host::Color color = host::kWhite;
};

/// "Top 10", "Top 3", "1st place"; empty for any other tier.
std::string GetLeaderboardPlacementTitle(int32_t tier);
/// The look of one result: a story's has the name and colour of its difficulty, a league's those of its league.
BadgeLook GetBadgeLook(const GameContext& game, const PastEventSavegame& result);
/// The look of the badge that a board's result is about to give.
BadgeLook GetResultBadgeLook(const GameContext& game, const GameEntity& result, int32_t tier);
/// The look of a kind of badge, by the best result that earned it.
BadgeLook GetBadgeData(const GameContext& game, const GameEntity& badge);

/// "July 21st 2026", as the player's language has it.
std::string FormatBadgeDate(const PastEventSavegame& result);
