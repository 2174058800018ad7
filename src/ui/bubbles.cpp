/*
 * Shows and hides two kinds of bubble with the shared bounce movements. The hint is driven by
 * calls and by losing the selection, the other bubble by a check in each frame of whether its
 * target is in sight.
 */
#include "ui/bubbles.h"

#include "host/scene/input.h"
#include "ui/animations.h"
#include "ui/scrolling.h"

namespace {

constexpr float kBounceSeconds = 0.25f;
constexpr float kHintFadeInSeconds = 0.1f;

} // namespace

HOST_BEHAVIOUR(HintBubbleUIView);
HOST_BEHAVIOUR(RectTransformBubble);

void HintBubbleUIView::Toggle()
{
    if (object().isActive())
        HideHint();
    else
        ShowHint();
}

void HintBubbleUIView::ShowHint()
{
    if (object().isActive() || ignoresTouches_) return;
    ignoresTouches_ = true;
    object().SetActive(true);
    // Selected so that a touch elsewhere deselects it, which calls HideHint.
    host::input().Select(&object());
    group_->alpha = 0;
    // Touches count again after 0.1 seconds, before the bounce of 0.25 seconds is over.
    bounce_ = host::Sequence(object())
                  .Append(BounceAppearSequence(object(), 0, 1, kBounceSeconds))
                  .Join(host::FadeTo(*group_, 1, kHintFadeInSeconds))
                  .CallAt(kHintFadeInSeconds, [this] { ignoresTouches_ = false; });
}

void HintBubbleUIView::HideHint()
{
    // Tests and sets the guard in one step, so a second call during the movement doesn't start it
    // again.
    if (std::exchange(ignoresTouches_, true)) return;
    bounce_ = host::Sequence(object())
                  .Append(BounceDisappearSequence(object(), 1, 0, kBounceSeconds))
                  .Join(host::FadeTo(*group_, 0, kBounceSeconds))
                  .Call([this] {
                      // The guard falls only after this, so a deselection caused by the
                      // deactivation is still ignored.
                      object().SetActive(false);
                      ignoresTouches_ = false;
                  });
}

void RectTransformBubble::Track(const host::Object& tracked, const host::Object& container)
{
    tracked_ = tracked;
    container_ = container;
}

void RectTransformBubble::Describe(host::Fields& fields)
{
    fields("ReactOnlyAboveTarget", onlyAbove_)("ReactOnlyBelowTarget", onlyBelow_);
    fields("ReactOnlyLeftTarget", onlyLeft_)("ReactOnlyRightTarget", onlyRight_);
}

void RectTransformBubble::OnFrame(float)
{
    if (!tracked_ || !container_) return;
    const bool isVisible = IsPartiallyInsideRectTransform(*tracked_, *container_);
    // Only a change of sight starts a movement; otherwise the bounce would restart in each frame.
    if (std::exchange(isVisible_, isVisible) == isVisible) return;
    if (isVisible) {
        // Starts from the present scale, which may be 0 if the bubble was held back, or in between
        // if it was still growing.
        bounce_ = BounceDisappearSequence(*bubble_, bubble_->scale().x, 0, kBounceSeconds);
        return;
    }
    const host::Vec2i side = PosRelativeToTarget(*tracked_, *container_);
    // Each flag blocks the opposite side, and 0 counts as positive: with onlyBelow_ set, y = 0
    // shows nothing and y = -1 does. A bubble held back here isn't tried again until the target
    // has been in sight once more.
    if ((side.y < 0 ? onlyAbove_ : onlyBelow_) || (side.x < 0 ? onlyRight_ : onlyLeft_)) return;
    bounce_ = BounceAppearSequence(*bubble_, 0, 1, kBounceSeconds);
}
