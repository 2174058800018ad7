/*
 * Reads a script line by line, carries out each command on a headless game and answers in lines of
 * JSON. RunPilot strips remarks and passes the line to Pilot::Do, which finds the handler in
 * kCommands or else hands the line to the game as a set-up command. Handlers leave their result in
 * answer_ and fail by throwing; a fault in the log fails the command too. The first failure ends
 * the script, with its line and command as the last answer. For a crash, that answer is prepared
 * in lastWords before each command.
 */
#include "pilot/pilot.h"

#include "commands/commands.h"
#include "host/scene/input.h"
#include "host/sound/audio.h"
#include "host/widgets/text.h"
#include "pilot/faults.h"
#include "pilot/headless_game.h"

#include <nlohmann/json.hpp>

#include <csignal>
#include <sstream>
#include <sys/resource.h>
#include <unistd.h>

namespace {

using Answer = nlohmann::ordered_json;

[[noreturn]] void Fail(const std::string& reason) { throw std::runtime_error(reason); }

/// The entities that have all the components in "Unit,Hp".
template <class C>
Answer DescribeEntities(C& context, const std::string& names)
{
    // Stays empty if no names are given; all_of is true for an empty list, so every entity is then
    // described.
    std::vector<ecs::ComponentId> wanted;
    std::stringstream list(names);
    for (std::string name; std::getline(list, name, ',');) {
        // Names must match exactly: in "Unit, Hp" the second one would be " Hp" with its space,
        // and fail.
        const auto found = std::ranges::find(context.components(), name, &ecs::ComponentInfo::name);
        if (found == context.components().end()) Fail("there is no component " + name);
        // A component's id is its position in the context's list.
        wanted.push_back(ecs::ComponentId(found - context.components().begin()));
    }
    // Describe returns JSON as text; it is parsed so that it nests as objects and not as quoted
    // strings.
    Answer answer = Answer::array();
    for (const auto* entity : context.entities())
        if (std::ranges::all_of(wanted, [&](ecs::ComponentId id) { return entity->Has(id); }))
            answer.push_back(Answer::parse(context.Describe(*entity)));
    return answer;
}

// Lists a feature before its members and puts its path before theirs: "Battle", then
// "Battle/Move".
void ListSystems(Answer& list, const ecs::Feature& feature, const std::string& path)
{
    for (const ecs::Feature::Member& member : feature.members()) {
        list.push_back(path + member.name);
        if (member.feature) ListSystems(list, *member.feature, path + member.name + "/");
    }
}

class Pilot {
public:
    explicit Pilot(const host::Options& options) : game_(options) {}

    Answer Do(const std::string& line)
    {
        const Arguments words(line);
        const auto command = std::ranges::find(kCommands, words.command(), &Command::name);
        // Also resets what the move at the end of the last call left, so a command without a
        // result answers {}.
        answer_ = Answer::object();
        if (command == kCommands.end()) {
            game_.Do(line);
        } else {
            // The usage line is also the rule for the number of words, and is applied before the
            // handler reads them.
            words.CheckCount(command->usage);
            (this->*command->run)(words);
        }
        // Taken after each command, so that a fault is reported with the command during which it
        // came.
        if (const std::string faults = faults_.Take(); !faults.empty()) Fail("the game logged: " + faults);
        return std::move(answer_);
    }

private:
    // Without a number the game comes back at once.
    static host::TimeSpan Away(const Arguments& words)
    {
        return host::TimeSpan::Hours(words.size() > 0 ? words.Number(0) : 0);
    }

    void Run(const Arguments& words) { game_.Run(float(words.Number(0))); }
    void Tap(const Arguments& words) { game_.Tap(words.Rest(0)); }
    void Hold(const Arguments& words) { game_.Hold(words.Text(0), float(words.Number(1))); }
    void Drag(const Arguments& words) { game_.Drag(words.Text(0), {float(words.Number(1)), float(words.Number(2))}); }
    void Scroll(const Arguments& words) { game_.Scroll(words.Rest(0)); }
    void Type(const Arguments& words)
    {
        if (!host::input().isTyping()) Fail("no text field is selected");
        host::input().Text(words.Rest(0));
        // One frame, so that the game has handled the input before the next command looks at the
        // result.
        game_.Step();
    }
    void Key(const Arguments& words)
    {
        host::input().KeyDown({words.Rest(0)});
        game_.Step();
    }
    // Doesn't fail on a missing object: that only answers "visible": false. A hidden one still
    // gets its text and place.
    void See(const Arguments& words)
    {
        const std::string name = words.Rest(0);
        answer_["visible"] = game_.IsVisible(name);
        const host::Object* object = game_.Find(name);
        if (!object) return;
        if (object->find<host::Text>()) answer_["text"] = game_.TextOf(name);
        const host::Rect rect = RectOnScreen(*object);
        answer_["rect"] = {std::lround(rect.x), std::lround(rect.y), std::lround(rect.w), std::lround(rect.h)};
    }
    // A missing object already throws in Object. The text must be equal as a whole; without one,
    // being visible is enough.
    void Expect(const Arguments& words)
    {
        const std::string& name = words.Text(0);
        if (!game_.Object(name).isActiveInHierarchy()) Fail(name + " is hidden");
        if (words.size() > 1 && game_.TextOf(name) != words.Rest(1))
            Fail(name + " shows \"" + game_.TextOf(name) + '"');
    }
    void Await(const Arguments& words)
    {
        if (!game_.RunUntil(float(words.Number(1)), [&] { return game_.IsVisible(words.Text(0)); }))
            Fail(words.Text(0) + " hasn't appeared");
    }
    void Gone(const Arguments& words)
    {
        // Passes for a hidden object as well as for one that doesn't exist.
        if (game_.IsVisible(words.Rest(0))) Fail(words.Rest(0) + " is visible");
    }
    void If(const Arguments& words)
    {
        if (game_.IsVisible(words.Text(0))) DoEach(words.Rest(1));
    }
    void While(const Arguments& words) { Repeat(words, true); }
    void Until(const Arguments& words) { Repeat(words, false); }
    // Looks before each round, so the commands may not run at all. No frame passes here by itself;
    // the commands must let the game go on, or the object can never change.
    void Repeat(const Arguments& words, bool whileVisible)
    {
        constexpr int kMostRounds = 1000;
        for (int round = 0; game_.IsVisible(words.Text(0)) == whileVisible; ++round) {
            // Rounds 0 to 999 run; if the object is still as it was after these 1000, the script
            // fails instead of hanging.
            if (round == kMostRounds) Fail(words.Text(0) + (whileVisible ? " is still visible" : " hasn't appeared"));
            DoEach(words.Rest(1));
        }
    }
    // Splits at each semicolon, also at those meant for a nested command: in "while A if B tap C;
    // tap D" the last tap belongs to the while.
    void DoEach(const std::string& commands)
    {
        std::istringstream list(commands);
        // Do moves its result out of answer_, and it is put back here, so the whole line answers
        // with its last command's result.
        for (std::string command; std::getline(list, command, ';');) answer_ = Do(command);
    }
    void Shot(const Arguments& words)
    {
        game_.engine().SaveScreenshot(words.Text(0));
        answer_["file"] = words.Text(0);
    }
    void Film(const Arguments& words)
    {
        const std::filesystem::path folder = words.Text(0);
        std::filesystem::create_directories(folder);
        int frames = 0;
        // Uses the condition as a hook for each frame; it is never true, so the full time passes.
        // As RunUntil asks once more at the end, one second at 60 frames gives 61 pictures, 0000
        // to 0060.
        game_.RunUntil(float(words.Number(1)), [&] {
            // Room for the longest int: ten digits, ".png" and the final zero make 15.
            char name[16];
            std::snprintf(name, sizeof name, "%04d.png", frames++);
            game_.engine().SaveScreenshot(folder / name);
            return false;
        });
        answer_["frames"] = frames;
    }
    void Memory([[maybe_unused]] const Arguments& words)
    {
        rusage used{};
        getrusage(RUSAGE_SELF, &used);
        // Linux counts this peak in kilobytes, and it never falls: 307200 gives 300. Memory freed
        // since then still counts.
        const long megabytes = used.ru_maxrss / 1024;
        answer_["megabytes"] = megabytes;
#ifndef __SANITIZE_ADDRESS__ // they need several times as much memory
        if (double(megabytes) > words.Number(0)) Fail("the program took " + std::to_string(megabytes) + " MB");
#endif
    }
    void Entities(const Arguments& words)
    {
        // The order must be that of the call to describe below, since only the position links the
        // two: "Game" is 2 and picks all.game.
        const size_t wanted = words.Choice(0, {"App", "Audio", "Game", "Init", "Service", "Ui"});
        // The contexts have different types, so they can't go into an array; the fold visits them
        // in turn and describes only the one whose index is wanted.
        const auto describe = [&](auto&... contexts) {
            size_t index = 0;
            ((index++ == wanted ? void(answer_ = DescribeEntities(contexts, words.Rest(1))) : void()), ...);
        };
        Contexts& all = game_.contexts();
        describe(all.app, all.audio, all.game, all.init, all.service, all.ui);
    }
    void Tree(const Arguments&)
    {
        answer_ = Answer::array();
        // There may be no systems, and then the list is empty.
        if (const ecs::Feature* systems = game_.root().systems()) ListSystems(answer_, *systems, "");
    }
    void Log(const Arguments&)
    {
        answer_ = Answer::array();
        for (const host::LogLine& line : host::log().Take()) answer_.push_back(line.text);
    }
    void Sounds(const Arguments&) { answer_ = host::Audio::current().TakeStarted(); }
    void Allow(const Arguments& words) { faults_.Allow(words.Rest(0)); }
    void Clock(const Arguments& words)
    {
        game_.SetClock(words.Text(0));
        game_.Step();
    }
    void Zone(const Arguments& words)
    {
        // The C library takes a name that it doesn't know for UTC.
        if (!is_regular_file(std::filesystem::path("/usr/share/zoneinfo") / words.Text(0)))
            Fail("there is no time zone " + words.Text(0));
        host::SetTimeZone(words.Text(0));
    }
    void Pause(const Arguments&) { game_.engine().Pause(true); }
    void Resume(const Arguments&) { game_.engine().Pause(false); }
    // Faults that the game logs while it ends still fail this command, as Do takes them
    // afterwards.
    void Quit(const Arguments&) { game_.Quit(); }
    void Restart(const Arguments& words) { game_.Restart(Away(words)); }
    void Kill(const Arguments& words) { game_.Kill(Away(words)); }
    void Help(const Arguments&)
    {
        // Ordered JSON keeps the order of insertion, so the help reads like the table, with the
        // set-up commands after it.
        for (const Command& command : kCommands) answer_[std::string(command.usage)] = command.help;
        for (const SetupCommand& command : allSetupCommands()) answer_[std::string(command.usage)] = command.help;
    }

    // The usage line serves three times: its first word is the name, its words set the allowed
    // count, and help shows it. For "tree", which has no space, find gives npos and the name is
    // the whole line. Both views must refer to text that lasts, such as literals.
    struct Command {
        std::string_view usage;
        std::string_view help;
        void (Pilot::*run)(const Arguments&);
        std::string_view name() const { return usage.substr(0, usage.find(' ')); }
    };
    static const std::vector<Command> kCommands;

    // Declared before game_, so that it watches from before the game's start until after its end;
    // faults of the start are reported with the first command.
    Faults faults_;
    HeadlessGame game_;
    Answer answer_;
};

// Searched before the set-up commands, so an entry here hides a set-up command of the same name.
const std::vector<Pilot::Command> Pilot::kCommands{
    {"run SECONDS", "lets the game run for so much game time", &Pilot::Run},
    {"tap NAME…", "taps the object as a finger would; fails if it is hidden, covered or off the screen", &Pilot::Tap},
    {"hold NAME SECONDS", "keeps the finger on the object", &Pilot::Hold},
    {"drag NAME DX DY", "drags the object by so many pixels to the right and down", &Pilot::Drag},
    {"scroll NAME…", "drags the list around the object until the object is in sight", &Pilot::Scroll},
    {"type TEXT…", "types into the selected field", &Pilot::Type},
    {"key NAME…", "presses a key: Return, Backspace, E, Keypad Enter", &Pilot::Key},
    {"see NAME…", "answers whether the object is visible, with its text and its place", &Pilot::See},
    {"expect NAME [TEXT…]", "fails unless the object is visible and shows this text", &Pilot::Expect},
    {"await NAME SECONDS", "runs until the object is visible; fails if that takes longer", &Pilot::Await},
    {"gone NAME…", "fails if the object is visible", &Pilot::Gone},
    {"if NAME COMMANDS…", "runs the commands if the object is visible; separate them by ;", &Pilot::If},
    {"while NAME COMMANDS…", "repeats the commands as long as the object is visible", &Pilot::While},
    {"until NAME COMMANDS…", "repeats the commands until the object is visible", &Pilot::Until},
    {"shot FILE", "saves the screen as a PNG", &Pilot::Shot},
    {"film FOLDER SECONDS", "saves each frame as a PNG, from now on", &Pilot::Film},
    {"memory MEGABYTES", "fails if the program has ever used more memory", &Pilot::Memory},
    {"entities CONTEXT [COMPONENTS]",
     "lists the entities that have all these components, with their values: Game Unit,Hp", &Pilot::Entities},
    {"tree", "lists features and systems in run order", &Pilot::Tree},
    {"log", "lists the log's lines since the last call", &Pilot::Log},
    {"sounds", "lists the sounds that began since the last call", &Pilot::Sounds},
    {"allow TEXT…", "from now on a logged error with this text doesn't end the run", &Pilot::Allow},
    {"clock UTC", "sets the clocks of device and servers: 2026-01-05T10:00:00Z", &Pilot::Clock},
    {"zone NAME", "sets the device's time zone: Asia/Tokyo", &Pilot::Zone},
    {"pause", "sends the game to the background", &Pilot::Pause},
    {"resume", "brings it back from the background", &Pilot::Resume},
    {"quit", "ends the run", &Pilot::Quit},
    {"restart [HOURS]", "closes the game and starts it again, so many hours later", &Pilot::Restart},
    {"kill [HOURS]", "like restart, but the game gets no time to save", &Pilot::Kill},
    {"help", "lists all commands", &Pilot::Help},
};

std::string Written(const Answer& answer)
{
    // Without indentation the answer stays on one line, as readers of the output need. Bytes that
    // aren't valid UTF-8 are replaced, since dump would otherwise throw.
    return answer.dump(-1, ' ', false, Answer::error_handler_t::replace) + '\n';
}

/// The answer if the next command crashes the game, as `open` does with a view that needs a battle when there is none.
std::string lastWords;

// A signal handler may neither allocate nor format, so the text is ready beforehand, and write and
// _exit are used, which it may call. The text goes to standard output, whatever stream RunPilot
// has.
void AnswerCrashes()
{
    struct sigaction known {};
    sigaction(SIGSEGV, nullptr, &known);
    if (known.sa_handler != SIG_DFL) return; // the sanitizers report more
    std::signal(SIGSEGV, [](int) {
        [[maybe_unused]] const ssize_t size = write(STDOUT_FILENO, lastWords.data(), lastWords.size());
        _exit(EXIT_FAILURE);
    });
}

} // namespace

bool RunPilot(const host::Options& options, std::istream& script, std::ostream& answers)
{
    const auto write = [&](const Answer& answer) { answers << Written(answer) << std::flush; };
    // Set before the pilot is built, because its constructor already starts the game.
    lastWords = Written({{"error", "the game crashed at its start"}});
    AnswerCrashes();
    Pilot pilot(options);
    int number = 0;
    std::string line;
    try {
        while (std::getline(script, line)) {
            ++number;
            // A text in a command can't contain #: "say 1 2 No #1" ends after "No ".
            line = line.substr(0, line.find('#'));
            const std::string command = Arguments(line).command();
            // Blank lines and remarks are skipped but have been counted, so the number fits the
            // script.
            if (command.empty()) continue;
            lastWords = Written({{"error", "the game crashed"}, {"line", number}, {"command", line}});
            write(pilot.Do(line));
            if (command == "quit") return true;
        }
        // A script without a quit gets one, whose answer isn't written. The assignment makes an
        // error at the end name "quit" and not the last line read.
        pilot.Do(line = "quit");
    } catch (const std::exception& error) {
        write({{"error", error.what()}, {"line", number}, {"command", line}});
        return false;
    }
    return true;
}
