/*
 * Draws a frame in two stages: first the world through the first running camera, then each running
 * canvas over it. Both use Walk, which goes down the tree with a transform to pixels and an alpha
 * that shrinks on the way. For the world it first gathers the objects with a draw order as layers;
 * below a canvas the order of the tree is enough. Camera and Canvas supply the scales, and both
 * depend on the scene's screen size.
 */
#include "host/scene/screen.h"

#include "host/draw/painter.h"
#include "host/guard.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/widgets/graphic.h"

#include <cmath>

namespace host {
namespace {

/// Shows a point of the scene at a pixel. Pixels count downwards, the scene upwards.
Affine Upright(Vec2 point, Vec2 pixel, float scale)
{
    // Point (2, 3) at pixel (540, 960) with scale 100 gives the offsets 340 and 1260: x = 340 +
    // 200 = 540, y = 1260 - 300 = 960.
    return {scale, 0, 0, -scale, pixel.x - point.x * scale, pixel.y + point.y * scale};
}

/// Shadows and outlines may extend beyond their rectangles by so many pixels.
constexpr float kOverhang = 120;

/// Draws the visible part of a tree.
class Walk {
public:
    Walk(Painter& painter, const Affine& toPicture) : painter_(painter), toPicture_(toPicture) {}

    /// `depth` counts the levels below the clip that cuts the object; an entry of a scroll view is on the second one.
    void Draw(const Object& object, float alpha, int depth = 0)
    {
        if (!object.isActive()) return;
        // Directly below a clip the depth is 1, one level further 2. Only there is the test made,
        // and it skips the whole branch; deeper objects are not tested one by one. Without a clip
        // above, the depth stays 0.
        if (depth == 2 && !IsInSight(object)) return;
        const Behaviour* clip = nullptr;
        // A pass of its own before anything is drawn, since a group may stand behind the graphic
        // in the list and still has to fade it.
        for (const auto& behaviour : object.behaviours()) {
            if (!behaviour->isRunning()) continue;
            if (behaviour->kind() == Behaviour::Kind::CanvasGroup)
                alpha *= static_cast<const CanvasGroup&>(*behaviour).alpha;
            if (behaviour->kind() == Behaviour::Kind::Clip) clip = behaviour.get();
        }
        if (alpha <= 0) return;
        for (const auto& behaviour : object.behaviours()) {
            if (!behaviour->isRunning() || behaviour->kind() != Behaviour::Kind::Graphic) continue;
            // Set again for every graphic, because the one before may have changed the painter.
            painter_.transform = toPicture_ * object.toWorld();
            painter_.alpha = alpha;
            painter_.blend = Blend::Normal;
            Guarded([&] { static_cast<Graphic&>(*behaviour).Draw(painter_); });
        }
        if (object.children().empty()) return;
        if (clip) {
            // The clip is pushed after the object's own graphics, so it cuts only the children.
            // The transform is set anew, as there may have been no graphic to set it.
            painter_.transform = toPicture_ * object.toWorld();
            painter_.PushClip(object.rect());
            depth = 0;
        }
        for (const auto& child : object.children())
            if (!IsOnItsOwn(*child)) Draw(*child, alpha, clip || depth ? depth + 1 : 0);
        if (clip) painter_.PopClip();
    }

    /// The world with its draw orders, without the interface.
    void DrawWorld(const Object& root)
    {
        // The root is a layer of order 0, so negative orders come before it. With children of
        // orders 5, -1 and 5, the sequence is -1, the root, the first 5, the second 5; the stable
        // sort keeps equal ones in tree order.
        layers_ = {{0, &root, 1}};
        FindLayers(root, 1);
        std::ranges::stable_sort(layers_, {}, &Layer::order);
        for (const Layer& layer : layers_) Draw(*layer.object, layer.alpha);
    }

private:
    struct Layer {
        int order;
        const Object* object;
        float alpha; // of its ancestors
    };

    bool IsOnItsOwn(const Object& object) const
    {
        // Such a child is left out of its parent's walk: a layer gets its own turn in DrawWorld, a
        // canvas in Scene::Draw.
        return !layers_.empty() && (object.drawOrder() != 0 || HasCanvas(object));
    }
    // Counts a canvas that isn't running, too, so its interface doesn't turn up in the world.
    static bool HasCanvas(const Object& object)
    {
        return std::ranges::any_of(object.behaviours(),
                                   [](const auto& b) { return b->kind() == Behaviour::Kind::Canvas; });
    }

    void FindLayers(const Object& object, float alpha)
    {
        for (const auto& behaviour : object.behaviours())
            if (behaviour->kind() == Behaviour::Kind::CanvasGroup && behaviour->isRunning())
                alpha *= static_cast<const CanvasGroup&>(*behaviour).alpha;
        for (const auto& child : object.children()) {
            if (!child->isActive() || HasCanvas(*child)) continue;
            // The alpha leaves out the child's own group, which Draw multiplies in later. With 0.5
            // on the parent and 0.5 on the child, the layer holds 0.5 and is drawn with 0.25.
            if (child->drawOrder() != 0) layers_.push_back({child->drawOrder(), child.get(), alpha});
            FindLayers(*child, alpha);
        }
    }

    bool IsInSight(const Object& object) const
    {
        const Rect rect = object.worldRect();
        // A mere point says nothing about the extent of its children, so it counts as visible.
        if (rect.w == 0 || rect.h == 0) return true;
        // The top edge of the scene's rectangle has the smaller pixel y, so it gives the upper
        // left corner and a positive size.
        const Vec2 corner = toPicture_({rect.x, rect.top()}), size = toPicture_({rect.right(), rect.y}) - corner;
        return painter_.clip().Overlaps(
            {corner.x - kOverhang, corner.y - kOverhang, size.x + 2 * kOverhang, size.y + 2 * kOverhang});
    }

    Painter& painter_;
    const Affine toPicture_;
    std::vector<Layer> layers_; // empty when the order of the tree counts alone
};

} // namespace

void DrawTree(const Object& object, Painter& painter, const Affine& toPicture)
{
    // No layers are gathered, so draw orders have no effect here. The alpha starts at 1, whatever
    // groups lie above the object.
    Walk(painter, toPicture).Draw(object, 1);
}

void Scene::Draw(Painter& painter)
{
    // Closed screens hang at the top of the scene, where their pixels would be units of the world.
    for (const ObjectRef& ending : ending_)
        if (const Object* object = ending.get(); object && object->isActiveInHierarchy())
            log().Error(object->path() + " is drawn after it was destroyed");
    for (Behaviour* behaviour : views_) {
        if (!behaviour->isRunning() || behaviour->kind() != Behaviour::Kind::Camera) continue;
        Walk(painter, static_cast<Camera&>(*behaviour).ToPicture(screenSize_)).DrawWorld(root_);
        break;
    }
    for (const Canvas* canvas : canvases())
        DrawTree(canvas->object(), painter, Upright({}, {0, screenSize_.y}, canvas->scale()));
}

std::vector<Canvas*> Scene::canvases() const
{
    std::vector<Canvas*> running;
    for (Behaviour* behaviour : views_)
        if (behaviour->kind() == Behaviour::Kind::Canvas && behaviour->isRunning())
            running.push_back(static_cast<Canvas*>(behaviour));
    // Canvases with equal orders stay in the order of views_.
    std::ranges::stable_sort(running, {}, [](const Canvas* canvas) { return canvas->object().drawOrder(); });
    return running;
}

void Scene::SetScreenSize(Vec2 pixels)
{
    // The new size has to be stored before the canvases are fitted, since Fit reads it from the
    // scene.
    if (pixels == screenSize_) return;
    screenSize_ = pixels;
    for (Behaviour* behaviour : views_)
        if (behaviour->kind() == Behaviour::Kind::Canvas) static_cast<Canvas&>(*behaviour).Fit();
}

HOST_BEHAVIOUR(Camera);
HOST_BEHAVIOUR(Canvas);

void Camera::Describe(Fields& fields) { fields("HalfHeight", halfHeight); }

float Camera::aspect() const
{
    const Vec2 screen = scene().screenSize();
    return screen.x / screen.y;
}

Affine Camera::ToPicture(Vec2 size) const
{
    const Affine& place = object().toWorld();
    // Only the length of the object's x axis counts, so a turned camera still gives an upright
    // picture. At a height of 1920 and halfHeight 10, a unit is 960 / 10 = 96 pixels; with the
    // object scaled to 0.5 it is 192.
    return Upright(object().worldPosition(), size / 2, size.y / 2 / (halfHeight * GetLength({place.a, place.b})));
}

Vec2 Camera::ToScreen(Vec2 worldPoint) const { return ToPicture(scene().screenSize())(worldPoint); }

Vec2 Camera::ToWorld(Vec2 pixel) const { return ToPicture(scene().screenSize()).inverse()(pixel); }

void Canvas::Describe(Fields& fields) { fields("ReferenceResolution", reference_)("Match", match_); }

void Canvas::SetReferenceResolution(Vec2 resolution)
{
    reference_ = resolution;
    Fit();
}

void Canvas::SetMatch(float match)
{
    // Stored as given; scale() limits it to 0 to 1.
    match_ = match;
    Fit();
}

float Canvas::scale() const
{
    const Vec2 screen = scene().screenSize();
    const float byWidth = screen.x / reference_.x, byHeight = screen.y / reference_.y;
    // The exponents are blended, so that half way between twice and half as large is the same size.
    const float blended = byWidth * std::pow(byHeight / byWidth, std::clamp(match_, 0.f, 1.f));
    // The smaller one keeps the full width in view. For a reference of 1080 x 1920, a screen of
    // 1080 x 2400 blends to about 1.12 at match 0.5, but 1 is used. A screen of 2160 x 1920 has 2
    // by width and 1 by height, and gets about 1.41.
    return std::min(byWidth, blended);
}

Vec2 Canvas::ToScreen(Vec2 point) const { return {point.x * scale(), scene().screenSize().y - point.y * scale()}; }

Vec2 Canvas::ToCanvas(Vec2 pixel) const { return Vec2{pixel.x, scene().screenSize().y - pixel.y} / scale(); }

void Canvas::Fit()
{
    // With both anchors at one point, the size delta is the whole size. The pivot in the lower
    // left corner makes that corner the origin of the canvas's units.
    object().SetAnchors({0, 0}, {0, 0});
    object().SetPivot({0, 0});
    object().SetSizeDelta(scene().screenSize() / scale());
}

const Canvas* CanvasOf(const Object& object)
{
    // Starts with the object itself, so a canvas's own object belongs to that canvas, and the
    // nearest one wins.
    for (const Object* above = &object; above; above = above->parent())
        if (const Canvas* canvas = above->get<Canvas>()) return canvas;
    return nullptr;
}

} // namespace host
