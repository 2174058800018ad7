#include "ui/scrolling.h"

#include "host/widgets/graphic.h"

namespace {

float Focused(float now, float point, float length, float window)
{
    return length > window ? std::clamp((point - window / 2) / (length - window), 0.f, 1.f) : now;
}

/// The darkness at an end of a list, as long as more of it lies there.
class ScrollShadowEffect final : public host::Behaviour, public host::IFrame {
public:
    void OnFrame(float) override
    {
        if (!view_) view_ = object().parent()->find<host::ScrollView>();
        if (!view_) return;
        const float height = view_->content().size().y;
        const float scrolled = view_->normalizedPosition().y;
        const bool fits = height <= view_->object().size().y;
        shadow_->color.a = fits ? 0 : std::clamp(isTopShadow_ ? 1 - scrolled : scrolled, minAlpha_, maxAlpha_);
    }
    void Describe(host::Fields& f) override
    {
        f("IsTopShadow", isTopShadow_)("MinAlpha", minAlpha_)("MaxAlpha", maxAlpha_);
    }

private:
    host::Child<host::Graphic> shadow_{*this, "."};
    host::ScrollView* view_ = nullptr; // beside it
    bool isTopShadow_ = true;
    float minAlpha_ = 0;
    float maxAlpha_ = 1;
};

HOST_BEHAVIOUR(ScrollShadowEffect);

} // namespace

host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, host::Vec2 point)
{
    const host::Object& content = view.content();
    const host::Vec2 scale = content.scale(), length = content.size() * scale, window = content.parent()->size();
    host::Vec2 position = view.normalizedPosition();
    if (view.horizontal) position.x = Focused(position.x, point.x * scale.x, length.x, window.x);
    if (view.vertical) position.y = Focused(position.y, point.y * scale.y, length.y, window.y);
    return position;
}

host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, const host::Object& item)
{
    const host::Object& content = view.content();
    const host::Vec2 middle = content.toLocal(item.toWorld()(item.rect().center()));
    return CalculateFocusedScrollPosition(view, middle + content.size() * content.pivot());
}

host::Tween LerpToScrollPosition(host::ScrollView& view, host::Vec2 position, float speed)
{
    const host::Vec2 start = view.normalizedPosition();
    return host::Change(
               view.object(), 0, 1, 1 / speed,
               [&view, start, position](float part) { view.SetNormalizedPosition(start + (position - start) * part); })
        .With(host::Ease::OutQuad)
        .IgnoreTimeScale();
}

host::Tween FocusOnItem(host::ScrollView& view, const host::Object& item, float speed)
{
    if (!view.object().isActiveInHierarchy()) return {};
    return LerpToScrollPosition(view, CalculateFocusedScrollPosition(view, item), speed);
}
