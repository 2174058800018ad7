/*
 * Runs the whole game frame by frame in this process, and finds and touches its objects as a
 * finger would. A Session is one run of engine and scene root; options_ outlives it and carries
 * the start time and the data folder into the next run. Run, Touch, Scroll and Do all advance the
 * game through Step. After Quit there is no session, so engine() and root() may be used again only
 * after a Restart.
 */
#include "pilot/headless_game.h"

#include "commands/commands.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/data/files.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"

#include <chrono>
#include <ctime>

namespace {

/// The processor time of this thread.
double threadSeconds()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

// Never returns, so callers may use a pointer right after the check that refuses null.
[[noreturn]] void Refuse(std::string_view name, const std::string& reason)
{
    throw std::runtime_error(std::string(name) + " " + reason);
}

// Matches from the end: the last part must be the object's own name, the rest must fit some
// ancestor, with any number of levels between. "Screen/Button" fits a Button in a Panel in a
// Screen.
bool IsNamed(const host::Object& object, std::string_view path)
{
    const size_t slash = path.rfind('/');
    if (slash == path.npos) return object.name() == path;
    if (object.name() != path.substr(slash + 1)) return false;
    for (const host::Object* parent = object.parent(); parent; parent = parent->parent())
        if (IsNamed(*parent, path.substr(0, slash))) return true;
    return false;
}

} // namespace

/// One run of the program, from its start to its end, with a watch on its systems.
struct HeadlessGame::Session final : host::Game {
    // The engine may call back into root from here, since all members exist before the
    // constructor's body runs.
    explicit Session(const host::Options& options) : engine(options) { engine.Start(*this); }
    // Runs before the members are destroyed, so root is still there for the engine's last calls.
    ~Session() override { engine.Quit(); }

    void Start() override { root.Start(); }
    void Frame() override
    {
        const auto start = std::chrono::steady_clock::now();
        root.Frame();
        systemTime = std::chrono::steady_clock::now() - start;
    }
    void Pause(bool paused) override { root.Pause(paused); }
    void Quit() override { root.Quit(); }

    // Declared before root, so that it is built first and destroyed last.
    host::Engine engine;
    SceneRoot root;
    std::chrono::duration<double> systemTime{};
};

host::Options HeadlessGame::Seeded(uint64_t seed)
{
    host::Options options;
    options.headless = true;
    options.seed = seed;
    options.language = "en";
    return options;
}

HeadlessGame::HeadlessGame(host::Options options) : options_(std::move(options))
{
    options_.scripted = true;
    if (options_.data.empty()) options_.data = ownFolder_.path;
    Begin({});
    options_.timeZone.clear(); // a zone that is set later stays across restarts
}

HeadlessGame::~HeadlessGame() = default;

host::Engine& HeadlessGame::engine() { return session_->engine; }
SceneRoot& HeadlessGame::root() { return session_->root; }
double HeadlessGame::systemSeconds() const { return session_->systemTime.count(); }

void HeadlessGame::Step(float seconds)
{
    const double start = threadSeconds();
    engine().StepFrame(seconds);
    processorSeconds_ = threadSeconds() - start;
    // The engine keeps a failure of the frame; thrown here, it reaches whoever asked for the step.
    if (engine().failure()) throw std::runtime_error(*engine().failure());
}

void HeadlessGame::Run(float seconds)
{
    RunUntil(seconds, [&] { return engine().isQuitting(); });
}

// Asks the condition before each frame and once more at the end, so one that holds already costs
// no frame. With frames of 1/60 s, 0.1 s takes 6 steps: the end is set at 0.0917 s, which the
// fifth frame (0.0833) misses and the sixth (0.1) passes.
bool HeadlessGame::RunUntil(float seconds, const std::function<bool()>& condition)
{
    const double end = host::clock().unscaledTime() + seconds - kFrameSeconds / 2; // ends at the nearest frame
    while (host::clock().unscaledTime() < end && !condition()) Step();
    return condition();
}

void HeadlessGame::RunToHomeScreen()
{
    constexpr float kLongestStart = 15;
    if (!RunUntil(kLongestStart, [&] { return IsMainScreenTypeOpen(ui(), MainScreenType::Home); }))
        Refuse("The home screen", "hasn't appeared");
}

void HeadlessGame::SetClock(std::string_view utc)
{
    const auto time = host::DateTime::Parse(utc);
    if (!time) Refuse(utc, "is not a time");
    host::clock().SetUtcNow(*time);
}

void HeadlessGame::Begin(host::TimeSpan away)
{
    options_.start = options_.start + away;
    // An old session must be gone by now: make_unique builds the new one before the assignment
    // would destroy the old.
    session_ = std::make_unique<Session>(options_);
}

void HeadlessGame::Quit()
{
    // The time has to be read before the session goes. Begin adds the time away to it: quit at
    // 10:00 and away for two hours starts at 12:00. A second Quit leaves it alone.
    if (session_) options_.start = host::clock().utcNow();
    session_.reset();
}

void HeadlessGame::Restart(host::TimeSpan away)
{
    Quit();
    Begin(away);
}

void HeadlessGame::Kill(host::TimeSpan away)
{
    namespace fs = std::filesystem;
    constexpr auto kWhole = fs::copy_options::recursive | fs::copy_options::copy_symlinks;
    // The game ends normally, and then the files that it wrote at the end are undone.
    const TempFolder before;
    // Files still being written must be complete before they are copied.
    host::fileWriter().Wait();
    fs::copy(options_.data, before.path, kWhole);
    Quit();
    for (const fs::directory_entry& entry : fs::directory_iterator(options_.data))
        if (entry.path().filename() != "device") fs::remove_all(entry.path()); // a new one would make it another device
    fs::copy(before.path, options_.data, kWhole);
    Begin(away);
}

void HeadlessGame::Touch(host::Vec2 pixel, int frames, host::Vec2 way)
{
    host::input().PointerDown(pixel);
    for (int i = 1; i <= frames; ++i) {
        Step();
        // A drag over 24 frames is halfway after 6, complete after 12 and then rests; a shorter
        // one spreads over the frames it has.
        const float part = std::min(1.f, float(i) / float(std::min(frames, kDragFrames)));
        if (way != host::Vec2()) host::input().PointerMove(pixel + way * part);
    }
    // Goes up where the move ended, and the last Step lets the game handle it before the caller
    // looks.
    host::input().PointerUp(pixel + way);
    Step();
}

void HeadlessGame::Scroll(std::string_view name)
{
    // Starts at the parent, so a list is scrolled by the list around it and not by itself.
    const host::Object* list = Object(name).parent();
    while (list && !list->get<host::ScrollView>()) list = list->parent();
    if (!list) Refuse(name, "is in no list");
    const host::ScrollView& view = *list->get<host::ScrollView>();
    const host::Rect window = RectOnScreen(*list);
    // Measured anew at each call, because every drag moves the object; only directions in which
    // the list scrolls count.
    const auto way = [&] {
        const host::Vec2 way = window.center() - PlaceOf(name);
        return host::Vec2{view.horizontal ? way.x : 0, view.vertical ? way.y : 0};
    };
    // Ends within a quarter of the window's height from its middle (200 pixels of 800), or when
    // the last drag gained no more than a pixel, as at the end of a list. The infinite start lets
    // the first round through.
    for (float last = INFINITY; GetLength(way()) > window.h / 4 && GetLength(way()) < last - 1;) {
        last = GetLength(way());
        Touch(window.center(), 2 * kDragFrames, way());
        Run(1); // until it stands still, and a price has been seen
    }
}

void HeadlessGame::TapBoth(host::Vec2 first, host::Vec2 second)
{
    host::input().PointerDown(first);
    host::input().PointerUp(first);
    Touch(second, 1, {});
}

host::Vec2 HeadlessGame::TouchPoint(std::string_view name)
{
    const host::Object& target = Object(name);
    if (!target.isActiveInHierarchy()) Refuse(name, "is hidden");
    const host::Vec2 point = RectOnScreen(target).center();
    const host::Vec2i size = engine().screenSize();
    if (!host::Rect{0, 0, float(size.x), float(size.y)}.Contains(point)) Refuse(name, "is off the screen");
    const host::Object* button = host::input().ButtonAt(point);
    if (!button) Refuse(name, "can't be touched");
    // The button hit may be the target, lie inside it or surround it, so a label can be tapped by
    // its own name. A button elsewhere in the tree covers it.
    if (button != &target && !button->IsChildOf(target) && !target.IsChildOf(*button))
        Refuse(name, "is covered by " + button->path());
    return point;
}

// Searches level by level, so the match nearest to the root wins. The queue grows during the loop,
// hence the index: push_back may move the elements.
host::Object* HeadlessGame::Find(std::string_view name) const
{
    host::Object* sleeping = nullptr;
    std::vector<host::Object*> queue{&host::scene().root()};
    for (size_t i = 0; i < queue.size(); ++i)
        for (const auto& child : queue[i]->children()) {
            queue.push_back(child.get());
            if (!IsNamed(*child, name)) continue;
            if (child->isActiveInHierarchy()) return child.get();
            // Only the first inactive match is kept, for when no active one turns up.
            if (!sleeping) sleeping = child.get();
        }
    return sleeping;
}

host::Object& HeadlessGame::Object(std::string_view name) const
{
    host::Object* found = Find(name);
    if (!found) Refuse(name, "doesn't exist");
    return *found;
}

bool HeadlessGame::IsVisible(std::string_view name) const
{
    const host::Object* found = Find(name);
    return found && found->isActiveInHierarchy();
}

host::Vec2 HeadlessGame::PlaceOf(std::string_view name) const { return RectOnScreen(Object(name)).center(); }

std::string HeadlessGame::TextOf(std::string_view name) const
{
    host::Text* text = Object(name).find<host::Text>();
    // An object without a text and one with an empty text give the same answer.
    return text ? text->text() : "";
}

void HeadlessGame::Do(std::string_view command)
{
    RunSetupCommand(contexts(), command);
    Step();
}

host::Rect RectOnScreen(const host::Object& object)
{
    const host::Canvas* canvas = host::CanvasOf(object);
    if (!canvas) Refuse(object.name(), "is not part of the interface");
    const host::Rect rect = object.worldRect();
    // Upper left and lower right corner. Y grows upwards in the world and downwards on the screen,
    // so this choice keeps width and height positive: (100, 50) and (300, 90) give 200 by 40.
    const host::Vec2 a = canvas->ToScreen({rect.x, rect.top()}), b = canvas->ToScreen({rect.right(), rect.y});
    return {a.x, a.y, b.x - a.x, b.y - a.y};
}
