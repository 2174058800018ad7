// The program: a window with the game, or the pilot with a script.

#include "game/scene_root.h"
#include "pilot/pilot.h"

#include <SDL.h>

#include <charconv>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <pthread.h>
#include <sys/prctl.h>

namespace {

constexpr const char* kUsage = R"(usage: vanguards [OPTIONS]
  --language XX   such as de; counts until the player chooses a language in the settings
  --data DIR      the folder for savegames, preferences and logs
  --assets DIR    a folder of baked assets, instead of the program's own
  --size WxH      the size of the window or of screenshots, in pixels
  --seed N        the seed of all random numbers
  --debug         cheats, checks and a detailed log
  --script FILE   plays the game from a script ("-": standard input); the command "help" lists all commands
  --headless      no window and no sound; needs --script
  --help          this list
)";

// Both limits count for either side and are themselves allowed: 120x8192 is accepted, 119x8192
// isn't.
constexpr int kLeastSide = 120, kMostSide = 8192;

// An empty script means none was given, and "-" means standard input.
struct CommandLine {
    host::Options options;
    std::string script;
    bool wantsHelp = false;
};

template <class Number>
bool Read(std::string_view text, Number& number)
{
    // The whole text must be the number: "12x", " 12", "+12" and an empty text fail, and so does a
    // number too large for the type.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

void ReadSize(std::string_view text, host::Options& options)
{
    // Split at the first x: "1080x1920" gives 1080 and 1920, while in "1080x1920x2" the second
    // part is "1920x2", which Read refuses. A missing x is tested first, since the positions after
    // it depend on it.
    const size_t x = text.find('x');
    if (x == text.npos || !Read(text.substr(0, x), options.width) || !Read(text.substr(x + 1), options.height) ||
        std::min(options.width, options.height) < kLeastSide || std::max(options.width, options.height) > kMostSide)
        throw std::runtime_error(
            host::Format("write --size 1080x1920, with sides from {0} to {1}", kLeastSide, kMostSide));
}

CommandLine ReadCommandLine(std::span<char*> words)
{
    CommandLine line;
    host::Options& options = line.options;
    // Starts at 1, because word 0 is the program's own name.
    for (size_t i = 1; i < words.size(); ++i) {
        const std::string option = words[i];
        // Moves the loop's own index on, so the value isn't read as an option afterwards: for
        // "--size 1080x1920" at 1 and 2, the loop goes on at 3. The next word is taken whatever it
        // is, so "--seed --debug" fails for want of a number.
        const auto value = [&] {
            if (++i == words.size()) throw std::runtime_error(option + " needs a value");
            return words[i];
        };
        if (option == "--help")
            line.wantsHelp = true;
        else if (option == "--headless")
            options.headless = true;
        else if (option == "--debug")
            options.debugBuild = true;
        else if (option == "--data")
            options.data = value();
        else if (option == "--assets")
            options.assets = value();
        else if (option == "--language")
            options.language = value();
        else if (option == "--script")
            line.script = value();
        else if (option == "--size")
            ReadSize(value(), options);
        else if (option == "--seed") {
            if (!Read(value(), options.seed)) throw std::runtime_error("--seed needs a whole number");
        } else
            throw std::runtime_error("there is no option " + option + "; --help lists them");
    }
    // Tested after the loop, so that the two options may come in either order. A request for help
    // is answered without a script.
    if (options.headless && line.script.empty() && !line.wantsHelp)
        throw std::runtime_error("--headless needs --script");
    return line;
}

int PlayScript(const CommandLine& line)
{
    std::ifstream file(line.script);
    // For "-" the file isn't used, so it doesn't matter that it couldn't be opened.
    if (line.script != "-" && !file) throw std::runtime_error("can't read " + line.script);
    // The exit status is 0 or 1 by the pilot's result; errors that are thrown give 2 in main.
    return RunPilot(line.options, line.script == "-" ? std::cin : file, std::cout) ? 0 : 1;
}

/// Shows an error in a dialog, too: a game that was started from the desktop's menu has no terminal.
void PlayInWindow(const host::Options& options)
try {
    // SDL shows dialogs from another process, which must end with the program, however that ends.
    pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    SDL_SetHint(SDL_HINT_APP_NAME, "Vanguards"); // where the desktop lists what plays sound or keeps the screen awake
    // The root is declared after the engine and so is destroyed before it. Both are gone when the
    // handler below runs.
    host::Engine engine(options);
    SceneRoot root;
    engine.Start(root);
    engine.Run();
    // A failure that the engine has recorded doesn't leave Run as an exception. It is thrown here
    // to reach the dialog and the exit status.
    if (engine.failure()) throw std::runtime_error(*engine.failure());
} catch (const std::exception& error) {
    SDL_Quit(); // else SDL keeps catching the signals that ask the program to end
    if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY")) // else it would only complain that it has none
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Vanguards", error.what(), nullptr);
    // Passed on to main, which prints it and returns 2.
    throw;
}

} // namespace

int main(int argc, char** argv)
try {
    const CommandLine line = ReadCommandLine({argv, size_t(argc)});
    // Help goes first: together with --script it prints the list and plays nothing.
    if (line.wantsHelp)
        std::cout << kUsage;
    else if (!line.script.empty())
        return PlayScript(line);
    else
        PlayInWindow(line.options);
    return 0;
} catch (const std::exception& error) {
    std::cerr << "vanguards: " << error.what() << "\n";
    return 2;
}
