// Scrolling: lists that move to an item by themselves, and which of their elements are in sight.
#pragma once

#include "host/widgets/scroll_view.h"

/// Where the view must stand to show the point of its content, from the lower left corner, in its middle. Content that
/// fits stays where it is.
host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, host::Vec2 point);
host::Vec2 CalculateFocusedScrollPosition(const host::ScrollView& view, const host::Object& item);

/// Moves there in 1 / `speed` seconds, also while the game's time stands still.
void LerpToScrollPosition(host::ScrollView& view, host::Vec2 position, float speed);
void FocusOnItem(host::ScrollView& view, const host::Object& item, float speed);

// Where an element lies, seen from the window of its list.
bool IsFullyInsideRectTransform(const host::Object& element, const host::Object& target);
bool IsPartiallyInsideRectTransform(const host::Object& element, const host::Object& target);
/// -1 where its lower left corner lies left of the target's, or below it; otherwise 1.
host::Vec2i PosRelativeToTarget(const host::Object& element, const host::Object& target);
/// How far from its parent's pivot it lies, from 0 to the target's height at 1.
float GetNormalizedYPositionInRect(const host::Object& element, const host::Object& target);
