/*
 * Computes where a scroll view must stand to center something, and how elements lie against a
 * window. To focus an item, its center becomes a point of the content, the point a normalized
 * position for each axis, and the view then rolls there. Two behaviours work in each frame: they
 * look for a scroll view among their ancestors until they have one, then set a shadow's alpha or
 * switch a child on and off.
 */
#include "ui/scrolling.h"

#include "host/widgets/graphic.h"

namespace {

// With a length of 1000 and a window of 400, point 500 gives (500 - 200) / 600 = 0.5, and point
// 100 gives a negative value that is clamped to 0. The comparison also keeps the divisor above
// zero.
float Focused(float now, float point, float length, float window)
{
    return length > window ? std::clamp((point - window / 2) / (length - window), 0.f, 1.f) : now;
}

/// The shadow at an end of a list, shown as long as more of the list lies there.
class ScrollShadowEffect final : public host::Behaviour, public host::IFrame {
public:
    void OnFrame(float) override
    {
        for (const host::Object* above = object().parent(); above && !view_; above = above->parent())
            view_ = above->find<host::ScrollView>();
        if (!view_) return;
        const float height = view_->content().size().y;
        const float scrolled = view_->normalizedPosition().y;
        // With useContentSize_, content 350 high shows no shadow under a minimum of 400, even in a
        // window of 300.
        const bool fits = height <= view_->object().size().y || (useContentSize_ && height < minContentHeight_);
        // The normalized position is 1 at the top: at 0.75 the top shadow gets 0.25 and the bottom
        // one 0.75, before the limits. Content that fits gets 0, even when minAlpha_ is higher.
        shadow_->color.a = fits ? 0 : std::clamp(isTopShadow_ ? 1 - scrolled : scrolled, minAlpha_, maxAlpha_);
    }
    void Describe(host::Fields& f) override
    {
        f("IsTopShadow", isTopShadow_)("MinAlpha", minAlpha_)("MaxAlpha", maxAlpha_);
        f("UseContentSize", useContentSize_)("MinContentHeightShowShadow", minContentHeight_);
    }

private:
    host::Child<host::Graphic> shadow_{*this, "."};
    host::ScrollView* view_ = nullptr; // the nearest
    bool isTopShadow_ = true;
    float minAlpha_ = 0;
    float maxAlpha_ = 1;
    bool useContentSize_ = false;
    float minContentHeight_ = 400;
};

/// Its child "HideTarget" is inactive while the object is scrolled out of sight: for what costs time even when it isn't
/// drawn, like a puppet.
class HideOnCullView final : public host::Behaviour, public host::IFrame {
    void OnFrame(float) override
    {
        for (const host::Object* above = object().parent(); above && !window_; above = above->parent())
            if (above->get<host::ScrollView>()) window_ = above;
        // Measures this object, not the child, and switches only the child off, so the check goes
        // on and can bring it back. Without a scroll view above, the child stays active.
        hideTarget_->SetActive(!window_ || IsPartiallyInsideRectTransform(object(), *window_));
    }

    host::Child<host::Object> hideTarget_{*this, "HideTarget"};
    host::ObjectRef window_;
};

HOST_BEHAVIOUR(ScrollShadowEffect);
HOST_BEHAVIOUR(HideOnCullView);

} // namespace

host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, host::Vec2 point)
{
    const host::Object& content = view.content();
    // Points come in the content's own units, so length and point are both scaled: at scale 0.5,
    // content of 2000 counts as 1000. The window is the content's parent, not the view's object.
    const host::Vec2 scale = content.scale(), length = content.size() * scale, window = content.parent()->size();
    host::Vec2 position = view.normalizedPosition();
    if (view.horizontal) position.x = Focused(position.x, point.x * scale.x, length.x, window.x);
    if (view.vertical) position.y = Focused(position.y, point.y * scale.y, length.y, window.y);
    return position;
}

host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, const host::Object& item)
{
    const host::Object& content = view.content();
    const host::Vec2 middle = content.ToLocal(item.toWorld()(item.rect().center()));
    // Local coordinates count from the pivot, but the point must count from the lower left corner.
    // With a height of 1000 and a pivot of 1, a middle at -200 becomes 800.
    return CalculateFocusedScrollPosition(view, middle + content.size() * content.pivot());
}

void LerpToScrollPosition(host::ScrollView& view, host::Vec2 position, float speed)
{
    view.Roll(view.normalizedPosition(), position, 1 / speed);
}

void FocusOnItem(host::ScrollView& view, const host::Object& item, float speed)
{
    // An inactive list is left where it stands, so show it before focusing.
    if (view.object().isActiveInHierarchy())
        LerpToScrollPosition(view, CalculateFocusedScrollPosition(view, item), speed);
}

bool IsFullyInsideRectTransform(const host::Object& element, const host::Object& target)
{
    const host::Rect a = element.worldRect(), b = target.worldRect();
    return a.x >= b.x && a.y >= b.y && a.right() <= b.right() && a.top() <= b.top();
}

/// Compares areas, not corners: a row that is as wide as its window has no corner inside.
bool IsPartiallyInsideRectTransform(const host::Object& element, const host::Object& target)
{
    return element.worldRect().Overlaps(target.worldRect());
}

host::Vec2i PosRelativeToTarget(const host::Object& element, const host::Object& target)
{
    const host::Rect a = element.worldRect(), b = target.worldRect();
    // Equal corners count as 1.
    return {a.x < b.x ? -1 : 1, a.y < b.y ? -1 : 1};
}

float GetNormalizedYPositionInRect(const host::Object& element, const host::Object& target)
{
    const float height = target.size().y;
    // Above and below the pivot count alike: -50 in a height of 200 gives 0.25.
    return height == 0 ? 0 : std::clamp(std::abs(element.position().y) / height, 0.f, 1.f);
}
