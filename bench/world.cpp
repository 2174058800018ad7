// How fast the battlefield is: two armies that walk and fight, in a run without pictures and drawn. The aims stand in
// docs/architecture.md.

#include "host/draw/renderer.h"
#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "pilot/temp_folder.h"
#include "playground/world_playground.h"
#include "timing.h"

#include <SDL.h>

#include <cstdio>

namespace {

using namespace host;

constexpr int kFrames = 300;

/// Milliseconds of one run.
template <class Run>
void Measure(const char* name, Run run)
{
    // Splits the 300 frames into 20 rounds of 15 runs; the fastest round gives the result.
    constexpr int kRounds = 20, kRuns = kFrames / kRounds;
    const double seconds = QuickestOf(kRounds, [&] {
        for (int i = 0; i < kRuns; ++i) run();
    });
    std::printf("%-44s %8.3f ms\n", name, seconds * 1000 / kRuns);
}

void Fight(int puppets, bool drawn)
{
    const TempFolder folder;
    Options options;
    options.headless = true;
    options.data = folder.path;
    options.seed = 1;
    Engine engine(options);
    WorldPlayground game("clay", "bronze", puppets);
    engine.Start(game);
    // Lets the armies go on for 300 steps first, so that what follows measures them under way and
    // not at the start.
    for (int i = 0; i < kFrames; ++i) engine.StepFrame(Physics::kStep);

    std::printf("%d puppets\n", puppets);
    Measure("  whole frame without pictures", [&] { engine.StepFrame(Physics::kStep); });
    Measure("  physics", [] { physics().Advance(Physics::kStep, [](float) {}); });
    if (!drawn) return;

    // No frame is stepped from here on, so the list stays valid and each drawing shows the same
    // moment.
    const std::vector<Puppet*> all = scene().root().findAll<Puppet>();
    // Volatile, so that the compiler can't leave out poses whose result nobody uses.
    volatile float sink = 0;
    Measure("  poses", [&] {
        for (const Puppet* puppet : all) sink = sink + puppet->pose()[kRootPart].y;
    });
    // Has to be set before the window is made, since SDL reads this hint when it starts its video
    // part.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen"); // a window like the player's, but invisible
    std::unique_ptr<Renderer> screen = Renderer::Window("", 1080, 1920);
    const auto draw = [&] {
        screen->Frame([](Painter& painter) { scene().Draw(painter); });
        if (!screen->card()) return;
        const SDL_Rect corner{0, 0, 1, 1}; // reading it waits until everything is drawn
        uint32_t pixel;
        SDL_RenderReadPixels(screen->card(), &corner, SDL_PIXELFORMAT_ARGB8888, &pixel, sizeof pixel);
    };
    // Measures all puppets twice, plain and flashing. The number of draw calls is read last, so it
    // belongs to a flashing frame. `flash` stays at 0.5 until the next call sets it back.
    const auto measureDrawing = [&](const char* name, const char* nameWhenStruck) {
        for (Puppet* puppet : all) puppet->look.flash = 0;
        Measure(name, draw);
        for (Puppet* puppet : all) puppet->look.flash = 0.5f;
        Measure(nameWhenStruck, draw);
        std::printf("  in %d draw calls\n", screen->drawCalls());
    };
    measureDrawing(screen->card() ? "  drawing" : "  drawing (there is no graphics driver)", "  while all are struck");
    // Frees the window's renderer before the next is made; a direct assignment would have both
    // alive for a moment. `draw` holds `screen` by reference, so it uses the new one.
    screen = nullptr;
    screen = Renderer::Offscreen(1080, 1920);
    measureDrawing("  drawing for a screenshot", "  while all are struck");
}

} // namespace

int main()
{
    Fight(20, false);
    Fight(200, true);
}
