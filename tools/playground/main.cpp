// Things to look at without playing: playground kit | battle [AGE [ENEMY]] [--shot FILE]
#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "playground/world_playground.h"

#include <cstdio>
#include <cstring>

namespace {

/// The pieces that the screens are made of, on one page.
class KitPlayground final : public host::Game {
public:
    void Start() override
    {
        host::Object& screen = host::Object::Create("Canvas");
        screen.Add<host::Canvas>().SetReferenceResolution({2700, 1920});
        host::Instantiate(*host::findTemplate("playground/kit"), &screen);
    }
    void Frame() override {}
    void Pause(bool) override {}
    void Quit() override {}
};

} // namespace

int main(int argc, char** argv)
{
    std::vector<std::string> words(argv + 1, argv + argc);
    std::string shot;
    if (words.size() >= 2 && words[words.size() - 2] == "--shot") {
        shot = words.back();
        words.resize(words.size() - 2);
    }
    if (words.empty()) words = {"kit"};

    host::Options options;
    options.headless = !shot.empty();
    options.assets = PLAYGROUND_ASSETS;
    options.data = std::filesystem::temp_directory_path() / "vanguards-playground";
    std::unique_ptr<host::Game> game;
    if (words[0] == "kit") {
        options.width = 2700;
        game = std::make_unique<KitPlayground>();
    } else if (words[0] == "battle") {
        const std::string age = words.size() > 1 ? words[1] : "clay";
        game = std::make_unique<host::WorldPlayground>(age);
    } else {
        std::fputs("usage: playground kit | battle [AGE] [--shot FILE]\n", stderr);
        return 2;
    }

    host::Engine engine(options);
    engine.Start(*game);
    if (shot.empty()) {
        engine.Run();
        return 0;
    }
    for (int frame = 0; frame < 300; ++frame) engine.StepFrame(1 / 60.f);
    engine.SaveScreenshot(shot);
    engine.Quit();
}
