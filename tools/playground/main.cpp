// Things to look at without playing: playground kit | battle [AGE] | outline UNIT [--shot FILE]
#include "app/geometry.h"
#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/world/draw_order.h"
#include "host/world/puppet.h"
#include "host/world/ribbon.h"
#include "pilot/temp_folder.h"
#include "playground/world_playground.h"

#include <cstdio>

namespace {

/// The pieces that the screens are made of, on one page. A window shows half of it, and scrolls.
class KitPlayground final : public host::Game {
public:
    // main() uses the same sizes for the image and the window, so one unit of the canvas starts
    // out as one pixel.
    static constexpr host::Vec2 kPage{2700, 1920}, kWindow{1440, 1920};

    explicit KitPlayground(bool inWindow) : inWindow_(inWindow) {}
    void Start() override
    {
        host::Object& screen = host::Object::Create("Canvas");
        screen.Add<host::Canvas>().SetReferenceResolution(inWindow_ ? kWindow : kPage);
        host::Instantiate(*host::FindTemplate(inWindow_ ? "playground/window" : "playground/kit"), &screen);
    }
    void Frame() override {}
    void Pause(bool) override {}
    void Quit() override {}

private:
    const bool inWindow_;
};

/// A puppet with the convex hull of its parts. Prints that as a path for a PolygonCollider.
class HullTest final : public host::Game {
public:
    explicit HullTest(std::string unit) : unit_(std::move(unit)) {}
    void Start() override
    {
        constexpr float kOpaque = 0.8f; // glows and clouds are no part of a body
        auto& puppet = host::Object::Create("Puppet").Add<host::Puppet>();
        puppet.SetUnit(unit_, host::Side::Player);
        // Standing still keeps the puppet in the pose whose corners are measured below, so the
        // lines still fit it in later frames.
        puppet.SetSpeed(0);
        host::Object& eye = host::Object::Create("Camera");
        eye.SetPosition(puppet.Bounds().center());
        auto& camera = eye.Add<host::Camera>();
        // Makes the view as wide as the diagonal of the bounds. For bounds of 3 by 4 that is 5, so
        // with an aspect of 1.25 the half height is 5 / 2 / 1.25 = 2.
        camera.halfHeight = host::GetLength(puppet.Bounds().size()) / 2 / camera.aspect();

        const std::vector<host::Vec2> corners = puppet.Corners(kOpaque);
        std::vector<host::Vec2> hull = ComputeConvexHull(corners);
        // The first point also opens the outer bracket, which gives a form like [[0.10, 0.00],
        // [0.50, 1.20]].
        for (size_t i = 0; i < hull.size(); ++i) std::printf("%s[%.2f, %.2f]", i ? ", " : "[", hull[i].x, hull[i].y);
        std::puts("]");
        // Marks each corner with a dash of 0.04, as long as it is thick.
        for (const host::Vec2 corner : corners)
            Draw({corner - host::Vec2{kLine, 0}, corner + host::Vec2{kLine, 0}}, host::Color::Hex(0x00A3FF));
        // Closes the red line. This comes after printing, because the printed path doesn't repeat
        // its first point. at() throws if no corner was opaque enough.
        hull.push_back(hull.at(0));
        Draw(hull, host::Color::Hex(0xFF0000));
    }
    void Frame() override {}
    void Pause(bool) override {}
    void Quit() override {}

private:
    static constexpr float kLine = 0.02f;
    static void Draw(std::vector<host::Vec2> points, host::Color color)
    {
        host::Object& object = host::Object::Create("Line");
        object.SetDrawOrder(host::draw_order::kAbove);
        auto& line = object.Add<host::Ribbon>();
        line.points = std::move(points);
        line.stroke = {2 * kLine, 2 * kLine, color, color};
    }
    const std::string unit_;
};

} // namespace

int main(int argc, char** argv)
try {
    std::vector<std::string> words(argv + 1, argv + argc);
    std::string shot;
    // The option counts only as the last two words. It is cut off before the rest is looked at, so
    // "outline UNIT --shot FILE" still has the two words that the check below wants, and "--shot
    // FILE" alone shows the kit.
    if (words.size() >= 2 && words[words.size() - 2] == "--shot") {
        shot = words.back();
        words.resize(words.size() - 2);
    }
    if (words.empty()) words = {"kit"};

    // Made before the engine, and so removed after it, as the engine keeps its data here. The game
    // below outlives the engine for the same reason: the engine only gets a reference.
    const TempFolder folder;
    host::Options options;
    options.headless = !shot.empty();
    options.data = folder.path;
    std::unique_ptr<host::Game> game;
    if (words[0] == "kit") {
        const host::Vec2 page = shot.empty() ? KitPlayground::kWindow : KitPlayground::kPage;
        options.width = int(page.x);
        options.height = int(page.y);
        game = std::make_unique<KitPlayground>(shot.empty());
    } else if (words[0] == "battle") {
        const std::string age = words.size() > 1 ? words[1] : "clay";
        game = std::make_unique<host::WorldPlayground>(age);
    } else if (words[0] == "outline" && words.size() == 2) {
        game = std::make_unique<HullTest>(words[1]);
    } else {
        std::fputs("usage: playground [kit | battle [AGE] | outline UNIT] [--shot FILE]\n", stderr);
        return 2;
    }

    host::Engine engine(options);
    engine.Start(*game);
    // A failed start ends in the handler below with exit code 1, while wrong words give 2.
    if (engine.failure()) throw std::runtime_error(*engine.failure());
    if (shot.empty()) {
        engine.Run();
        return 0;
    }
    // 300 frames of 1/60 make five seconds of game time, however long they really take. So the
    // picture shows a battle that is under way.
    for (int frame = 0; frame < 300; ++frame) engine.StepFrame(1 / 60.f);
    engine.SaveScreenshot(shot);
    engine.Quit();
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "playground: %s\n", error.what());
    return 1;
}
