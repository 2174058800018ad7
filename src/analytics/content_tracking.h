// Content tracking: tells how long players spend in battles and events and how they leave them. Features only mark an
// entity:
//     session.ReplaceContentId(ConstructBattleContentId(contexts.game, session));
//     session.isStartContent(true);
//     session.isAutoTickContent(true);
// and in the end set one of `CompleteContent`, `FailContent` and `AbandonContent`. All that happens in the same frame.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

#include <map>

namespace ContentTypes {

inline constexpr char MainBattle[] = "Battle-Main";
inline constexpr char DungeonBattle[] = "Battle-Dungeon"; ///< "-" and the dungeon's type
inline constexpr char RaceBattle[] = "Battle-Event-Race";
inline constexpr char StoryEventBattle[] = "Battle-Event-Story"; ///< "-" and the event's name
inline constexpr char StoryEvent[] = "Event-Story";              ///< "-" and the event's name
inline constexpr char SlayerSeason[] = "Event-Main-SlayerSeason";

std::string StoryEventContentType(std::string_view eventName);

} // namespace ContentTypes

/// Attaches values to the entity's content, beside those that others attach in this frame.
void ReplaceContentData(GameEntity& entity, const std::map<AttachedParams, double>& values);

/// Nothing for a story battle without its event.
std::optional<ContentId> ConstructBattleContentId(GameContext& game, const GameEntity& battleSession);

class ContentTrackingFeature final : public ecs::Feature {
public:
    explicit ContentTrackingFeature(Contexts& contexts);
};
