// The program: a window with the game, or a run without one.
//
//     vanguards [--headless] [--data DIR] [--assets DIR] [--seed N] [--size WxH] [--language XX] [--script FILE]
//
// A script ("-": standard input) is played by the pilot; see docs/pilot.md.

#include "game/scene_root.h"
#include "pilot/pilot.h"

#include <fstream>
#include <iostream>

namespace {

int Complain(const std::string& reason)
{
    std::cerr << reason << "\n";
    return 2;
}

} // namespace

int main(int argc, char** argv)
{
    host::Options options;
#ifndef NDEBUG
    options.debugBuild = true;
#endif
    std::string script;
    for (int i = 1; i < argc; ++i) {
        const std::string option = argv[i];
        if (option == "--headless") {
            options.headless = true;
            continue;
        }
        if (i + 1 == argc) return Complain(option + " needs a value, or is unknown");
        const std::string value = argv[++i];
        if (option == "--data") {
            options.data = value;
        } else if (option == "--assets") {
            options.assets = value;
        } else if (option == "--seed") {
            options.seed = std::strtoull(value.c_str(), nullptr, 10);
        } else if (option == "--language") {
            options.language = value;
        } else if (option == "--script") {
            script = value;
        } else if (option == "--size") {
            if (std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height) != 2)
                return Complain("write --size 1080x1920");
        } else {
            return Complain("unknown option " + option);
        }
    }

    if (!script.empty()) {
        std::ifstream file(script);
        if (script != "-" && !file) return Complain("can't read " + script);
        return RunPilot(options, script == "-" ? std::cin : file, std::cout) ? 0 : 1;
    }
    host::Engine engine(options);
    SceneRoot root;
    engine.Start(root);
    engine.Run();
    engine.Quit();
}
