/*
 * Turns marks on game entities into calls to the content tracker and keeps its state in the
 * savegame. At the start the tracker is created, filled from the savegame and rid of content that
 * can't go on. Later, `AutoTickContentExecuteSystem` marks running content for a tick, and
 * `TrackContentSystem` carries out the marks and clears them. Loading and tracking both set
 * `SaveContentTracking`, which makes the write system copy the tracker's state back.
 */
#include "analytics/content_tracking.h"

#include "analytics/content_tracker.h"
#include "app/barriers.h"
#include "app/game_mode.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"

namespace {

/// Short: reports have little room for names.
std::string KeyOf(AttachedParams param)
{
    // These two keep their names; another parameter with the value 7 becomes "p7". Renumbering the
    // enum would therefore change keys in reports and in saved content.
    if (param == AttachedParams::SeasonSkulls || param == AttachedParams::Skulls)
        return std::string(host::EnumName(param));
    return "p" + std::to_string(int(param));
}

struct ContentTrackingServiceInitializeSystem final : SetupSystem {
    explicit ContentTrackingServiceInitializeSystem(Contexts& all) : SetupSystem(all), service_(contexts.service) {}
    void Initialize() override
    {
        // The tracker keeps a reference to the tracking service, which must exist by now and
        // outlive it.
        service_.SetContentTrackingService(std::make_shared<ContentTracker>(*service_.trackingService()));
    }
    ServiceContext& service_;
};

/// Continues events that still run. Battles don't survive the end of the program.
struct ContentTrackingSavegameReadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        contexts.service.contentTrackingService()->Load(app.savegame()->Data.ContentTrackerSaveData,
                                                        [this](const ContentId& id) { Resolve(id); });
        // `Resolve` may have ended some content, so the saved copy has to be renewed.
        app.isSaveContentTracking(true);
    }

    // Battles are abandoned. A story event or season that no longer runs is completed if it
    // reached a badge tier above 0, and otherwise failed. Other types go on.
    void Resolve(const ContentId& id)
    {
        ContentTracker& tracker = *contexts.service.contentTrackingService();
        const std::string& type = id.type();
        // Has to come first: "Battle-Event-Story" also contains "Event-Story", and such a battle
        // would be taken for its event.
        if (type.find("Battle") != type.npos) {
            tracker.TryAbandonContent(id);
            return;
        }
        if (type.find(ContentTypes::StoryEvent) == type.npos && type.find(ContentTypes::SlayerSeason) == type.npos)
            return;

        // "Event-Main-SlayerSeason" gives "SlayerSeason". Since the last "-" counts, an event's
        // name must not contain one.
        const std::string eventName = type.substr(type.rfind('-') + 1);
        const auto& events = app.savegame()->Data.GameSavegame->EventsSavegame.ActiveEvents;
        // An earlier run of the same story may still be there.
        const auto isOfRunning = [&](const auto& event) {
            return event->EventName == eventName && IsEventActive(*event);
        };
        if (std::ranges::any_of(events, isOfRunning)) return;
        // Looks at the first event of that name, none of which is active at this point. If the
        // savegame has none, the content counts as failed.
        const auto event = std::ranges::find(events, eventName, &EventSavegame::EventName);
        if (event != events.end() && (*event)->BadgeTier > 0)
            tracker.TryCompleteContent(id);
        else
            tracker.TryFailContent(id);
    }
};

struct ContentTrackingSavegameWriteSystem final : AppReaction {
    explicit ContentTrackingSavegameWriteSystem(Contexts& all)
        : AppReaction(all, Added(AppMatcher::SaveContentTracking()))
    {}
    void Execute(AppEntities) override
    {
        app.savegame()->Data.ContentTrackerSaveData = contexts.service.contentTrackingService()->Save();
        // The system reacts when the flag is added, so it must be off before the next request can
        // count.
        app.isSaveContentTracking(false);
    }
};

struct AutoTickContentExecuteSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        for (GameEntity& entity : ticking_) entity.isTickContent(true);
    }
    // Needs both components: an entity without an id has nothing to tick.
    ecs::Group<GameEntity>& ticking_ =
        game.GetGroup(ecs::AllOf(GameMatcher::AutoTickContent(), GameMatcher::ContentId()));
};

/// Carries out the requests. Values come before the end, so that they are part of its report.
struct TrackContentSystem final : GameReaction {
    explicit TrackContentSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::StartContent()), Added(GameMatcher::AbandonContent()),
                       Added(GameMatcher::CompleteContent()), Added(GameMatcher::FailContent()),
                       Added(GameMatcher::UnlockContent()), Added(GameMatcher::TickContent()),
                       Added(GameMatcher::IncrementContentData()), Added(GameMatcher::ReplaceContentData()))
    {}
    // The component may hold an empty id, as `ConstructBattleContentId` can return one. `Track`
    // reads the id without asking again, so such entities must stop here.
    bool Accepts(const GameEntity& entity) const override { return entity.hasContentId() && entity.contentId(); }

    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) Track(*entity, *contexts.service.contentTrackingService());
        app.isSaveContentTracking(true);
    }

    // Works in a fixed order: time and values, then start or end, then clearing the marks. The
    // last frame's time is thus part of the final report, while a tick in the frame of the start
    // finds nothing running and is ignored.
    static void Track(GameEntity& entity, ContentTracker& tracker)
    {
        const ContentId id = *entity.contentId();
        if (entity.isUnlockContent()) tracker.UnlockContent(id);
        // Unscaled, so that slowing or pausing the game's time doesn't shorten what is reported.
        if (entity.isTickContent()) tracker.TryTickContentTime(id, host::clock().unscaledDelta());
        // Replacing comes before adding: with 5 to replace and 2 to add for the same parameter,
        // the result is 7.
        if (entity.hasReplaceContentData()) {
            for (const auto& [param, value] : entity.replaceContentData())
                tracker.TryReplaceAttachedValue(id, KeyOf(param), value);
            entity.RemoveReplaceContentData();
        }
        if (entity.hasIncrementContentData()) {
            for (const auto& [param, value] : entity.incrementContentData())
                tracker.TryAddAttachedValue(id, KeyOf(param), value);
            entity.RemoveIncrementContentData();
        }

        if (entity.isStartContent())
            tracker.TryStartContent(id);
        else if (entity.isCompleteContent())
            tracker.TryCompleteContent(id);
        else if (entity.isFailContent())
            tracker.TryFailContent(id);
        else if (entity.isAbandonContent())
            tracker.TryAbandonContent(id);

        // The entity lets go of ended content. It needs a new id, and `AutoTickContent` again, to
        // follow another.
        if (entity.isCompleteContent() || entity.isFailContent() || entity.isAbandonContent()) {
            entity.isAutoTickContent(false);
            entity.RemoveContentId();
        }
        // Marks last for one pass. Left on, they wouldn't count as added next time, and an old one
        // would be carried out again with the next mark.
        entity.isTickContent(false);
        entity.isUnlockContent(false);
        entity.isFailContent(false);
        entity.isCompleteContent(false);
        entity.isAbandonContent(false);
        entity.isStartContent(false);
    }
};

} // namespace

// `Resolve` relies on this form when it reads the name back from behind the last "-".
std::string ContentTypes::StoryEventContentType(std::string_view eventName)
{
    return std::string(StoryEvent) + "-" + std::string(eventName);
}

// `insert` leaves existing keys alone, so the new values win: 3 waiting and 5 given for the same
// parameter leave 5. Waiting values of other parameters are kept.
void ReplaceContentData(GameEntity& entity, const std::map<AttachedParams, double>& values)
{
    std::map<AttachedParams, double> merged = values;
    if (entity.hasReplaceContentData())
        merged.insert(entity.replaceContentData().begin(), entity.replaceContentData().end());
    entity.ReplaceReplaceContentData(std::move(merged));
}

// The checks go from dungeon to race to main battle, and what remains is taken for a story battle.
// Except for dungeons, the id holds timeline, battle and age, so the same battle in another age is
// different content.
std::optional<ContentId> ConstructBattleContentId(GameContext& game, const GameEntity& battleSession)
{
    const auto battle = [&](std::string_view type) {
        return ContentId::Create(type, uint32_t(game.currentTimeLine()), uint32_t(game.currentBattle()),
                                 uint32_t(game.currentAge()));
    };
    if (battleSession.hasDungeonType()) {
        const DungeonType dungeon = battleSession.dungeonType();
        const std::string type = std::string(ContentTypes::DungeonBattle) + "-" + std::string(host::EnumName(dungeon));
        const GameEntity* proxy = game.GetEntityWithDungeonProxy(dungeon);
        // A dungeon's id holds its level if the proxy has one, and otherwise only the type.
        return proxy && proxy->hasLevel() ? ContentId::Create(type, uint32_t(proxy->level())) : ContentId::Create(type);
    }
    if (battleSession.isEventRaceBattle()) return battle(ContentTypes::RaceBattle);
    // A session with both marks counts as a story battle.
    if (battleSession.isMainGameBattle() && !battleSession.isEventStoryBattle())
        return battle(ContentTypes::MainBattle);

    const GameEntity* event = TryGetStoryEventEntity(game);
    if (!event) return {};
    return battle(std::string(ContentTypes::StoryEventBattle) + "-" + event->eventName());
}

// The order matters: the tracker must exist before it is loaded, and ticks must be marked before
// `TrackContentSystem` runs, to count in the same frame. The last two are added to the barrier
// after the game, not to this feature.
ContentTrackingFeature::ContentTrackingFeature(Contexts& contexts)
{
    Add<ContentTrackingServiceInitializeSystem>(contexts);
    Add<ContentTrackingSavegameReadSystem>(contexts);
    Add<ContentTrackingSavegameWriteSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<AutoTickContentExecuteSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<TrackContentSystem>(contexts);
}
