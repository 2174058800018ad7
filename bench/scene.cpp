// How fast the interface is: making a popup of 60 objects, and a frame of a screen with 600. Aims: 0.3 ms and 0.5 ms.

#include "host/scene/scene.h"
#include "host/draw/painter.h"
#include "host/engine.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "pilot/temp_folder.h"
#include "timing.h"

#include <cstdio>
#include <fstream>

using namespace host;

namespace {

// Prints milliseconds per call, from the fastest of five rounds of `times` calls.
template <class Work>
void Measure(const char* what, int times, Work work)
{
    const double seconds = QuickestOf(5, [&] {
        for (int i = 0; i < times; ++i) work();
    });
    std::printf("%-40s %8.4f ms\n", what, seconds * 1000 / times);
}

/// Draws nothing, so that only the walk through the tree is measured.
struct BlindPainter final : Painter {
    void Triangles(const GraphicsMemory*, std::span<const Vertex>, std::span<const uint16_t>) override {}
    void PushClip(const Rect&) override {}
    void PopClip() override {}
    // Stays the whole screen whatever PushClip was given, so clips don't narrow the walk.
    Rect clip() const override { return {0, 0, 1080, 1920}; }
};

// One entry makes six objects: itself, Icon, Texts, Title, Note and Badge. Ten of them and the
// popup's root give the 61 objects of the first measurement, and ten popups the 610 of the others.
constexpr const char* kEntry = R"({
    "size": [900, 120],
    "Image": {"Sprite": "ui/parts/panel-row", "Color": "#4A5596"},
    "Row": {"Gap": 24, "Padding": [24, 0, 24, 10]},
    "children": [
        {"name": "Icon", "size": [90, 90], "Image": {"Sprite": "ui/parts/icon-coin"}},
        {"name": "Texts", "grow": 1, "Column": {"Align": "Start"}, "children": [
            {"name": "Title", "Text": {"Role": "number", "Text": "Food production"}},
            {"name": "Note", "Text": {"Role": "note", "Text": "Level 28"}}]},
        {"name": "Badge", "box": [872, -20, 58, 58], "pin": "top right", "active": false, "Image": {"Sprite": "ui/parts/badge"}}]
})";

} // namespace

int main()
{
    const TempFolder folder;
    std::filesystem::create_directories(folder.path / "data");
    std::ofstream(folder.path / "entry.json") << kEntry;
    std::ofstream popup(folder.path / "popup.json");
    popup << R"({"Column": {"Gap": 10}, "children": [)";
    // Each round writes one child that uses `entry.json`, named Entry0 to Entry9, with a comma
    // before all but the first.
    for (int i = 0; i < 10; ++i) popup << (i ? "," : "") << R"({"use": "entry", "name": "Entry)" << i << "\"}";
    popup << "]}";
    // Without this the end of the text could still be in the stream's buffer when the template is
    // read. The stream for `entry.json` is a temporary and closes with its own statement.
    popup.close();

    Engine engine({.headless = true, .assets = {}, .data = folder.path / "data", .seed = 1, .language = "en"});
    Canvas& canvas = Object::Create("canvas").Add<Canvas>();
    Templates templates(folder.path);
    const Template& made = *templates.Find("popup");

    Measure("make and destroy a popup of 61 objects", 200, [&] {
        Instantiate(made, &canvas.object()).Destroy();
        // Within the measured work, so that each call pays for the removal of its own popup.
        scene().EndDestroyed();
    });
    for (int i = 0; i < 10; ++i) Instantiate(made, &canvas.object());
    Measure("lay out 610 objects anew", 20, [&] {
        // Switched off and on before each Layout, so that the places are worked out anew and not
        // kept from the last call.
        canvas.object().SetActive(false);
        canvas.object().SetActive(true);
        scene().Layout();
    });
    Measure("frame of 610 objects", 500, [&] { engine.StepFrame(1 / 60.f); });
    BlindPainter painter;
    Measure("walk through 610 objects, with drawing", 500, [&] { scene().Draw(painter); });
}
