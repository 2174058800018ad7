// Layout: how screens use the room of a phone or a tablet.

#include "host/widgets/layout.h"
#include "host/scene/tween.h"
#include "ui/view.h"

namespace {

/// A grid whose last line stands in the middle when it isn't full.
class CenteredGridLayoutGroup final : public host::Grid {
    int LineLength(int cells, int) const override { return cells; }
};

HOST_BEHAVIOUR(CenteredGridLayoutGroup);

/// Keeps as many columns as fit in the middle of the parent.
class CenterGridLayout final : public host::Behaviour {
    void OnEnable() override
    {
        const float room = object().parent()->size().x, cell = grid_->cell().x, gap = grid_->gap().x;
        const float padding = grid_->padding().left + grid_->padding().right;
        const float columns = std::floor((room + gap) / (cell + gap + padding));
        if (columns <= 1) return;
        const float margin = (room - (cell * columns + gap * (columns - 1) + padding)) / 2;
        object().SetOffsets({margin, object().offsetMin().y}, {-margin, object().offsetMax().y});
    }
    host::Child<host::Grid> grid_{*this, "."};
};

HOST_BEHAVIOUR(CenterGridLayout);

/// For a scroll view: it grows with its "Content", and scrolls only beyond "MaxHeight".
class AsTallAsContent final : public host::Behaviour, public host::IContent {
    void Describe(host::Fields& f) override { f("MaxHeight", maxHeight_); }
    host::Vec2 PreferredSize(float width) override
    {
        const host::Vec2 wanted = content_->PreferredSize(width);
        return {wanted.x, std::min(wanted.y, maxHeight_)};
    }
    host::Child<host::LayoutGroup> content_{*this, "Content"};
    float maxHeight_ = 0;
};

HOST_BEHAVIOUR(AsTallAsContent);

/// Has its group place the children at once, for code that needs their places before the first picture.
class ForceUpdateLayoutGroup final : public host::Behaviour {
    void OnWake() override
    {
        host::LayoutGroup* group = object().get<host::LayoutGroup>();
        if (!group) return;
        group->Arrange();
        object().Remove(*this);
    }
};

HOST_BEHAVIOUR(ForceUpdateLayoutGroup);

/// For objects that different features put into one parent: the higher "Order" stands later, whichever came first.
class UiOrder final : public host::Behaviour {
    void Describe(host::Fields& f) override { f("Order", order_); }
    void OnEnable() override
    {
        const auto& siblings = object().parent()->children();
        for (int i = 0, own = object().siblingIndex(); i < own; ++i) {
            const UiOrder* earlier = siblings[size_t(i)]->get<UiOrder>();
            if (earlier && earlier->order_ > order_) return object().SetSiblingIndex(i);
        }
    }
    int32_t order_ = 0;
};

HOST_BEHAVIOUR(UiOrder);

float GetAspect(const DynamicScreenSizeComponent& screen) { return screen.ScreenWidth / screen.ScreenHeight; }

/// Has another width on screens that are narrower than the limit.
class AdjustSizingBasedOnAspectRatio final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyDynamicScreenSizeListener>([this] { Adjust(GetAspect(contexts().app.dynamicScreenSize())); });
    }
    void Describe(host::Fields& f) override
    {
        f("MinAspectRatio", minAspectRatio_)("PreferredWidth", preferredWidth_)("OriginalWidth", originalWidth_);
    }
    void Adjust(float ratio)
    {
        const bool isNarrow = ratio < minAspectRatio_.x / minAspectRatio_.y;
        if (isNarrow || adjusted_)
            object().SetSizeDelta({isNarrow ? preferredWidth_ : originalWidth_, object().sizeDelta().y});
        adjusted_ |= isNarrow;
    }
    host::Vec2 minAspectRatio_{9, 16};
    float preferredWidth_ = 0;
    float originalWidth_ = 0;
    bool adjusted_ = false;
};

HOST_BEHAVIOUR(AdjustSizingBasedOnAspectRatio);

/// On tablets, moves closer to the field while a battle is fought.
class MoveElementsToCenterOnWideScreensComponent final : public UiPrismView {
    void Setup() override
    {
        Listen<IAnyActiveBattleListener, IAnyActiveBattleRemovedListener, IAnyDynamicScreenSizeListener>(
            [this] { Adjust(contexts().game.isActiveBattle()); });
    }
    void Describe(host::Fields& f) override { f("OriginalPositionX", originalPositionX_)("Direction", direction_); }

    void Adjust(bool inBattle)
    {
        constexpr float kWide = 0.75f, kStep = 175;
        const bool isWide = GetAspect(contexts().app.dynamicScreenSize()) >= kWide;
        const float x = originalPositionX_ + (isWide && inBattle ? float(direction_) * kStep : 0);
        if (!isWide && std::abs(object().anchoredPosition().x - x) < 0.01f) return;
        move_ = host::SlideXTo(object(), x, 0.5f);
    }
    float originalPositionX_ = 0;
    int32_t direction_ = 1;
    Motion move_;
};

HOST_BEHAVIOUR(MoveElementsToCenterOnWideScreensComponent);

} // namespace
