/*
 * Checks what a scene draws, in which order and where. Pictures append their names to a shared
 * list as they are drawn, and the painter only records rectangles, converted to pixels. A test
 * builds objects, draws them and compares the list or the last rectangle.
 */
#include "host/draw/painter.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/graphic.h"
#include "host/widgets/scroll_view.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

std::vector<std::string> drawn;

struct Picture final : Graphic {
    void Draw(Painter& painter) override
    {
        std::string name = object().name();
        if (painter.alpha < 1) name += " " + std::to_string(int(painter.alpha * 100));
        drawn.push_back(std::move(name));
        painter.Fill(object().rect(), color);
    }
};

/// Remembers where the last rectangle was drawn, in pixels.
struct Watcher final : Painter {
    Rect last;
    std::vector<Rect> clips{{0, 0, 1080, 1920}};
    void Triangles(const GraphicsMemory*, std::span<const Vertex> vertices, std::span<const uint16_t>) override
    {
        const Vec2 from = transform(vertices[0].position), to = transform(vertices[2].position);
        last = {from.x, from.y, to.x - from.x, to.y - from.y};
    }
    void PushClip(const Rect& rect) override
    {
        // Scene y grows upwards and pixel y downwards, so starting from the upper left corner
        // keeps width and height positive.
        const Vec2 from = transform({rect.x, rect.top()}), to = transform({rect.right(), rect.y});
        clips.push_back({from.x, from.y, to.x - from.x, to.y - from.y});
    }
    void PopClip() override { clips.pop_back(); }
    Rect clip() const override { return clips.back(); }
};

class ScreenTest : public testing::Test {
protected:
    Object& Add(const char* name, Object* parent = nullptr, int order = 0)
    {
        Object& object = Object::Create(name, parent);
        object.SetSize({100, 100});
        object.SetDrawOrder(order);
        object.Add<Picture>();
        return object;
    }
    std::vector<std::string> Draw()
    {
        drawn.clear();
        scene_.Draw(painter_);
        // Only the screen's own area may be left on the stack afterwards: each PushClip needs its
        // PopClip.
        EXPECT_EQ(painter_.clips.size(), 1u);
        return drawn;
    }
    using Names = std::vector<std::string>;

    Scene scene_;
    Watcher painter_;
};

TEST_F(ScreenTest, WorldIsDrawnInOrderAndBelowTheInterface)
{
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    Add("button", &canvas, -5);
    Object& base = Add("base");
    Add("back", &base, -10);
    Add("gate", &base);
    Add("front", &base, 10);
    Add("near unit", nullptr, 2);
    Object& far = Add("far unit", nullptr, 1);
    Add("sword", &far);
    Add("asleep", nullptr, 1).SetActive(false);
    EXPECT_EQ(Draw(), Names{"button"}) << "without a camera the world isn't drawn";
    Object::Create("camera").Add<Camera>();
    // Children are sorted among the other units by their order: "front" with 10 comes after "near
    // unit" with 2. "sword" has 0 and still follows its parent with 1, and the button comes last
    // in spite of its -5.
    EXPECT_EQ(Draw(), (Names{"back", "base", "gate", "far unit", "sword", "near unit", "front", "button"}));
}

TEST_F(ScreenTest, GroupsFadeAndClipsSkipEntriesOutside)
{
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    Object& popup = Add("popup", &canvas);
    Add("title", &popup).Add<CanvasGroup>().alpha = 0.5f;
    popup.Add<CanvasGroup>().alpha = 0.5f;
    EXPECT_EQ(Draw(), (Names{"popup 50", "title 25"}));
    popup.get<CanvasGroup>()->alpha = 0;
    EXPECT_EQ(Draw(), Names{});
    popup.SetActive(false);

    // Entries far outside a window aren't drawn at all.
    Object& window = Object::Create("window", &canvas);
    window.SetSize({400, 400});
    window.Add<Clip>();
    Object& content = Object::Create("Content", &window);
    for (int i = 0; i < 5; ++i) {
        Object& entry = Add(std::to_string(i).c_str(), &content);
        entry.SetPosition({0, -300 * float(i)});
        Add("icon", &entry);
    }
    // The entries stand 300 apart. The second is still near enough to be drawn; the third, at
    // -600, is skipped together with its icon.
    EXPECT_EQ(Draw(), (Names{"0", "icon", "1", "icon"}));
}

TEST_F(ScreenTest, PixelsCountFromTheUpperLeft)
{
    scene_.SetScreenSize({540, 960});
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    Object& corner = Add("corner", &canvas);
    corner.SetAnchors({0, 1}, {0, 1});
    // The screen is half of 1080 by 1920, so canvas units are halved: 20 from the left and 40 from
    // the top become 10 and 20, and a side of 100 becomes 50.
    corner.SetOffsets({20, -140}, {120, -40});
    Draw();
    EXPECT_EQ(painter_.last, (Rect{10, 20, 50, 50}));
}

} // namespace
