/*
 * Records which templates have been visible at least once. The watcher set by the constructor
 * queues objects whose template is still unseen; Look() moves the paths of those that show to
 * seen_, and unseen() returns what remains for players. Look() also fetches the full list, so
 * before its first call unseen() is empty.
 */
#include "sightings.h"

#include "host/scene/template.h"
#include "host/scene/template_watch.h"
#include "host/widgets/graphic.h"

#include <algorithm>

namespace {

// Parts of their paths.
constexpr std::string_view kNotForPlayers[]{
    // for developers
    "playground/",
    "cheats/",
    "EventOverviewEntryView",
    "EventsOverviewUiView",
    "StatTypeDebugView",
    "RelicShardDropChanceView",
    "StatTypeEntryView",
    // kept for what the game doesn't do yet
    "battle/Bullet",
    "AppVersionNoticePopup",
    "OverrideProgressNoticePopup",
    "DefaultSwitchGameModeOverlayUiView",
};

/// An object without any picture counts as soon as it is active.
bool Shows(const host::Object& root)
{
    if (!root.isActiveInHierarchy()) return false;
    const std::vector<host::Graphic*> graphics = root.findAll<host::Graphic>();
    return graphics.empty() || std::ranges::any_of(graphics, [](host::Graphic* graphic) {
               return graphic->object().isActiveInHierarchy();
           });
}

} // namespace

Sightings::Sightings()
{
    host::WatchTemplates([this](const host::Object& root, const std::string& path) {
        if (!seen_.contains(path)) hidden_.push_back({root, path});
    });
}

// The watcher captures this, so it must not outlive the object.
Sightings::~Sightings() { host::WatchTemplates(nullptr); }

void Sightings::Look()
{
    if (all_.empty()) all_ = host::Templates::current().all();
    // Objects that were destroyed before they showed leave the queue without counting. So do
    // further copies of a template that has been seen.
    std::erase_if(hidden_, [this](const Made& made) {
        if (made.root && Shows(*made.root)) seen_.insert(made.path);
        return !made.root || seen_.contains(made.path);
    });
}

std::vector<std::string> Sightings::unseen() const
{
    std::vector<std::string> paths = all_;
    std::erase_if(paths, [this](const std::string& path) {
        return seen_.contains(path) ||
               std::ranges::any_of(kNotForPlayers, [&](std::string_view part) { return path.find(part) != path.npos; });
    });
    return paths;
}
