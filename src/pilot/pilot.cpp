#include "pilot/pilot.h"

#include "game/scene_root.h"
#include "host/clock.h"
#include "host/data/json.h"
#include "host/errors.h"
#include "host/log.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/text.h"

#include <nlohmann/json.hpp>

#include <sstream>

namespace {

using Json = nlohmann::ordered_json;
using Words = PilotCommand::Words;

constexpr float kFrameSeconds = 1 / 60.f;

struct SetupCommand {
    std::string usage;
    size_t arguments;
    PilotCommand::Run run;
};

std::map<std::string, SetupCommand>& setupCommands()
{
    static std::map<std::string, SetupCommand> commands;
    return commands;
}

[[noreturn]] void Fail(const std::string& reason) { throw std::runtime_error(reason); }

double number(const std::string& word)
{
    size_t end = 0;
    const double value = word.empty() ? 0 : std::stod(word, &end);
    if (word.empty() || end != word.size()) Fail("\"" + word + "\" is no number");
    return value;
}

/// One run of the program, from its start to its end.
struct Session {
    explicit Session(const host::Options& options) : engine(options) { engine.Start(root); }
    ~Session() { engine.Quit(); }
    host::Engine engine;
    SceneRoot root;
};

class Pilot {
public:
    explicit Pilot(const host::Options& options) : options_(options) { Restart(); }

    Json Do(const Words& words)
    {
        const auto found = kCommands.find(words.front());
        if (found != kCommands.end()) {
            if (words.size() - 1 < found->second.arguments) Fail(words.front() + " needs more words");
            return (this->*found->second.run)({words.begin() + 1, words.end()});
        }
        const auto setup = setupCommands().find(words.front());
        if (setup == setupCommands().end()) Fail("there is no command \"" + words.front() + "\"");
        if (words.size() - 1 != setup->second.arguments) Fail("write: " + setup->second.usage);
        setup->second.run(contexts(), {words.begin() + 1, words.end()});
        Step();
        return Json::object();
    }

private:
    Contexts& contexts() { return session_->root.contexts(); }
    void Step() { session_->engine.StepFrame(kFrameSeconds); }

    void Restart()
    {
        if (session_) options_.start = host::clock().utcNow();
        session_.reset();
        session_ = std::make_unique<Session>(options_);
    }

    // Finding things on the screen

    /// The nearest active object with this name or path, or else a sleeping one.
    static host::Object& find(const std::string& path)
    {
        host::Object* sleeping = nullptr;
        for (host::Object* object : allWith(path)) {
            if (object->isActiveInHierarchy()) return *object;
            if (!sleeping) sleeping = object;
        }
        if (!sleeping) Fail("there is no " + path);
        return *sleeping;
    }
    static std::vector<host::Object*> allWith(const std::string& path)
    {
        const size_t slash = path.rfind('/');
        const std::string name = path.substr(slash == path.npos ? 0 : slash + 1);
        std::vector<host::Object*> queue{&host::scene().root()}, found;
        for (size_t i = 0; i < queue.size(); ++i)
            for (const auto& child : queue[i]->children()) {
                queue.push_back(child.get());
                if (child->name() == name && (slash == path.npos || isBelow(*child, path.substr(0, slash))))
                    found.push_back(child.get());
            }
        return found;
    }
    static bool isBelow(const host::Object& object, const std::string& path)
    {
        const size_t slash = path.rfind('/');
        const std::string name = path.substr(slash == path.npos ? 0 : slash + 1);
        for (const host::Object* parent = object.parent(); parent; parent = parent->parent())
            if (parent->name() == name && (slash == path.npos || isBelow(*parent, path.substr(0, slash)))) return true;
        return false;
    }
    static host::Rect onScreen(const host::Object& object)
    {
        const host::Rect rect = object.worldRect();
        for (const host::Object* parent = &object; parent; parent = parent->parent())
            if (const host::Canvas* canvas = parent->get<host::Canvas>()) {
                const host::Vec2 a = canvas->toScreen({rect.x, rect.top()}),
                                 b = canvas->toScreen({rect.right(), rect.y});
                return {a.x, a.y, b.x - a.x, b.y - a.y};
            }
        Fail(object.name() + " is no part of the interface");
    }
    host::Vec2 touchPoint(const std::string& path)
    {
        host::Object& object = find(path);
        if (!object.isActiveInHierarchy()) Fail(path + " is hidden");
        const host::Vec2 point = onScreen(object).center();
        const host::Vec2i size = session_->engine.screenSize();
        if (!host::Rect{0, 0, float(size.x), float(size.y)}.contains(point)) Fail(path + " is off the screen");
        const host::Object* button = host::input().buttonAt(point);
        if (!button) Fail(path + " can't be touched");
        if (button != &object && !button->isChildOf(object) && !object.isChildOf(*button))
            Fail(path + " is covered by " + button->name());
        return point;
    }

    // Commands

    Json Run(const Words& words)
    {
        const int frames = int(std::lround(number(words[0]) / kFrameSeconds));
        for (int i = 0; i < frames && !session_->engine.isQuitting(); ++i) Step();
        return Json::object();
    }
    Json Tap(const Words& words) { return Touch(touchPoint(words[0]), 1, {}); }
    Json Hold(const Words& words) { return Touch(touchPoint(words[0]), int(number(words[1]) / kFrameSeconds), {}); }
    Json Drag(const Words& words)
    {
        return Touch(touchPoint(words[0]), 12, {float(number(words[1])), float(number(words[2]))});
    }
    Json Touch(host::Vec2 point, int frames, host::Vec2 way)
    {
        host::input().PointerDown(point);
        for (int i = 1; i <= frames; ++i) {
            Step();
            if (way != host::Vec2()) host::input().PointerMove(point + way * (float(i) / float(frames)));
        }
        host::input().PointerUp(point + way);
        Step();
        return Json::object();
    }
    Json See(const Words& words)
    {
        const std::vector<host::Object*> all = allWith(words[0]);
        if (all.empty()) return {{"visible", false}};
        host::Object& object = find(words[0]);
        Json answer{{"visible", object.isActiveInHierarchy()}};
        if (host::Text* text = object.find<host::Text>()) answer["text"] = text->text();
        const host::Rect rect = onScreen(object);
        answer["rect"] = {std::lround(rect.x), std::lround(rect.y), std::lround(rect.w), std::lround(rect.h)};
        return answer;
    }
    Json Expect(const Words& words)
    {
        host::Object& object = find(words[0]);
        if (!object.isActiveInHierarchy()) Fail(words[0] + " is hidden");
        if (words.size() == 1) return Json::object();
        std::string expected = words[1];
        for (size_t i = 2; i < words.size(); ++i) expected += " " + words[i];
        host::Text* text = object.find<host::Text>();
        if (!text || text->text() != expected) Fail(words[0] + " says \"" + (text ? text->text() : "") + "\"");
        return Json::object();
    }
    Json Await(const Words& words)
    {
        const auto isSeen = [&] { return std::ranges::any_of(allWith(words[0]), &host::Object::isActiveInHierarchy); };
        for (int frames = int(std::lround(number(words[1]) / kFrameSeconds)); frames > 0 && !isSeen(); --frames) Step();
        if (!isSeen()) Fail(words[0] + " hasn't come");
        return Json::object();
    }
    Json Gone(const Words& words)
    {
        for (const host::Object* object : allWith(words[0]))
            if (object->isActiveInHierarchy()) Fail(words[0] + " is still there");
        return Json::object();
    }
    Json Shot(const Words& words)
    {
        session_->engine.SaveScreenshot(words[0]);
        return {{"file", words[0]}};
    }
    Json Entities(const Words& words)
    {
        Contexts& all = contexts();
        const std::map<std::string, std::function<Json(const std::string&)>> known{
            {"App", [&](const auto& names) { return Describe(all.app, names); }},
            {"Audio", [&](const auto& names) { return Describe(all.audio, names); }},
            {"Game", [&](const auto& names) { return Describe(all.game, names); }},
            {"Init", [&](const auto& names) { return Describe(all.init, names); }},
            {"Service", [&](const auto& names) { return Describe(all.service, names); }},
            {"Ui", [&](const auto& names) { return Describe(all.ui, names); }}};
        const auto context = known.find(words[0]);
        if (context == known.end()) Fail("there is no context " + words[0]);
        return context->second(words.size() > 1 ? words[1] : "");
    }
    template <class C>
    static Json Describe(C& context, const std::string& names)
    {
        std::vector<ecs::ComponentId> wanted;
        std::stringstream list(names);
        for (std::string name; std::getline(list, name, ',');) {
            const auto found = std::ranges::find(context.components(), name, &ecs::ComponentInfo::name);
            if (found == context.components().end()) Fail("there is no component " + name);
            wanted.push_back(ecs::ComponentId(found - context.components().begin()));
        }
        Json answer = Json::array();
        for (const auto* entity : context.entities())
            if (std::ranges::all_of(wanted, [&](ecs::ComponentId id) { return entity->has(id); }))
                answer.push_back(Json::parse(context.describe(*entity)));
        return answer;
    }
    Json Tree(const Words&)
    {
        Json list = Json::array();
        if (session_->root.systems()) AddTo(list, *session_->root.systems(), "");
        return list;
    }
    static void AddTo(Json& list, const ecs::Feature& feature, const std::string& path)
    {
        for (const ecs::Feature::Member& member : feature.members()) {
            list.push_back(path + member.name);
            if (member.feature) AddTo(list, *member.feature, path + member.name + "/");
        }
    }
    Json Log(const Words&)
    {
        Json lines = Json::array();
        for (const host::LogLine& line : host::log().Take()) lines.push_back(line.text);
        return lines;
    }
    Json MoveClock(const Words& words)
    {
        const auto time = host::DateTime::parse(words[0]);
        if (!time) Fail("\"" + words[0] + "\" is no time");
        host::clock().SetUtcNow(*time);
        Step();
        return Json::object();
    }
    Json Pause(const Words&)
    {
        session_->engine.Pause(true);
        return Json::object();
    }
    Json Resume(const Words&)
    {
        session_->engine.Pause(false);
        return Json::object();
    }
    Json Quit(const Words&)
    {
        session_.reset();
        return Json::object();
    }
    Json RestartGame(const Words&)
    {
        Restart();
        return Json::object();
    }

    struct Command {
        size_t arguments;
        Json (Pilot::*run)(const Words&);
    };
    static const std::map<std::string, Command> kCommands;

    host::Options options_;
    std::unique_ptr<Session> session_;
};

const std::map<std::string, Pilot::Command> Pilot::kCommands{
    {"run", {1, &Pilot::Run}},
    {"tap", {1, &Pilot::Tap}},
    {"hold", {2, &Pilot::Hold}},
    {"drag", {3, &Pilot::Drag}},
    {"see", {1, &Pilot::See}},
    {"expect", {1, &Pilot::Expect}},
    {"await", {2, &Pilot::Await}},
    {"gone", {1, &Pilot::Gone}},
    {"shot", {1, &Pilot::Shot}},
    {"entities", {1, &Pilot::Entities}},
    {"tree", {0, &Pilot::Tree}},
    {"log", {0, &Pilot::Log}},
    {"clock", {1, &Pilot::MoveClock}},
    {"pause", {0, &Pilot::Pause}},
    {"resume", {0, &Pilot::Resume}},
    {"quit", {0, &Pilot::Quit}},
    {"restart", {0, &Pilot::RestartGame}},
};

Words wordsOf(const std::string& line)
{
    std::istringstream stream(line);
    return {std::istream_iterator<std::string>(stream), {}};
}

} // namespace

PilotCommand::PilotCommand(std::string usage, Run run)
{
    const Words words = wordsOf(usage);
    setupCommands()[words.front()] = {std::move(usage), words.size() - 1, std::move(run)};
}

bool RunPilot(const host::Options& options, std::istream& script, std::ostream& answers)
{
    Pilot pilot(options);
    int number = 0;
    for (std::string line; std::getline(script, line);) {
        ++number;
        const Words words = wordsOf(line.substr(0, line.find('#')));
        if (words.empty()) continue;
        try {
            answers << pilot.Do(words).dump() << std::endl;
        } catch (const std::exception& error) {
            answers << Json{{"error", error.what()}, {"line", number}, {"command", line}}.dump() << std::endl;
            return false;
        }
        if (words.front() == "quit") break;
    }
    return true;
}
