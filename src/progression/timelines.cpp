/*
 * Creates the entity that carries the current timeline at start-up, marked with the TimeLine
 * feature and with the timeline id taken from the savegame, so the savegame record must be there
 * before Initialize runs.
 */
#include "progression/timelines.h"

#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

namespace {

class TimeLineInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit TimeLineInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& timeline = game_.CreateEntity();
        timeline.AddFeature(Features::TimeLine);
        timeline.AddCurrentTimeLine(game_.gameSavegame()->AgesSavegame.CurrentAge.TimelineId);
    }
    GameContext& game_;
};

} // namespace

TimeLineFeature::TimeLineFeature(Contexts& contexts) { Add<TimeLineInitializeSystem>(contexts); }
