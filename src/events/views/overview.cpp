/*
 * Draws a row with a bar for each event, on a scale of hours that begins at the present moment.
 * Setup fills the list in one go: first the recorded events whose start still lies ahead, then the
 * active and upcoming ones by start time. The key behaviour that opens the view is created only
 * when the engine has its debug option.
 */
#include "events/views/overview.h"

#include "app/date_time_provider.h"
#include "host/engine.h"
#include "host/language/format.h"
#include "host/scene/template.h"
#include "host/widgets/image.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

class EventsOverviewUiView final : public UiPrismView {
    // Width of an hour on the bars: a day takes 24 * 4.46 = 107.04 units.
    static constexpr float kUnitsAnHour = 4.46f;

    void Setup() override
    {
        constexpr host::Color kPast{0.5f, 0.5f, 0.5f}, kRunning{0.7f, 1, 0.7f}, kComing{0.7f, 0.7f, 1};
        GameContext& game = contexts().game;
        const host::DateTime now = DateTimeProvider::UtcNow();
        // Played with a clock that was ahead: these won't come again.
        for (const auto& past : game.gameSavegame()->EventsSavegame.PastEvents)
            if (past->StartDateUtc > now) AddRow(past->EventName, past->StartDateUtc, past->EndDateUtc, kPast);

        auto events = game.GetGroup(ecs::AnyOf(GameMatcher::ActiveEvent(), GameMatcher::UpcomingEvent())).entities();
        // Events with the same start keep the order that the group gave them.
        std::ranges::stable_sort(events, {},
                                 [](const GameEntity* event) { return event->startTimeRef().StartTimeUtc; });
        for (const GameEntity* event : events)
            AddRow(event->eventName(), event->startTimeRef().StartTimeUtc, event->endTimeRef().EndTimeUtc,
                   event->isActiveEvent() ? kRunning : kComing);
    }
    void AddRow(const std::string& name, host::DateTime start, host::DateTime end, host::Color color)
    {
        constexpr char kPattern[] = "dd/MM/yyyy HH:mm";
        const auto placeOf = [](host::DateTime time) {
            // A time that has passed gives 0, so the bar of a running event begins where the scale
            // does. 10.5 hours ahead gives trunc(46.83) = 46.
            return std::trunc(std::max(0.f, float((time - DateTimeProvider::UtcNow()).totalHours())) * kUnitsAnHour);
        };
        host::Object& content = scroll_->content();
        host::Object& row = host::Instantiate(*host::FindTemplate("EventOverviewEntryView"), &content);
        row.find<host::Text>()->SetPlainText(
            host::Format("{0}  {1} - {2}", name, start.GetText(kPattern), end.GetText(kPattern)));
        host::Object& bar = row.GetChild("Bar");
        bar.get<host::Image>()->color = color;
        bar.SetOffsets({placeOf(start), bar.offsetMin().y}, {placeOf(end), bar.offsetMax().y});
        // The width only grows: an event that starts early can end last, and later rows mustn't
        // cut its bar off.
        content.SetSizeDelta({std::max(content.sizeDelta().x, placeOf(end)), content.sizeDelta().y});
    }
    host::Child<host::ScrollView> scroll_{*this, "Scroll"};
};

HOST_BEHAVIOUR(EventsOverviewUiView);

class EventOverviewKey final : public host::Behaviour, public host::IShortcuts {
public:
    explicit EventOverviewKey(UiContext& ui) : ui_(ui) {}

private:
    void OnShortcut(const host::Key& key) override
    {
        if (key.name == "F2") OpenUniqueView(ui_, "EventsOverviewUiView");
    }
    UiContext& ui_;
};

} // namespace

void EventOverviewCheatViewSystem::Initialize()
{
    if (host::engine().options().debugBuild) host::Object::Create("EventOverviewKey").Add<EventOverviewKey>(ui);
}
