// Unique views: interfaces that exist at most once, found by the id of their template.
#pragma once

#include "ecs/contexts.h"
#include "ui/prefabs.h"

#include <functional>

/// Ignores views that are flagged `Destroyed`.
UiEntity* GetUniqueView(UiContext& ui, std::string_view templateId);
/// nullptr unless it is open.
UiEntity* FindOpenView(UiContext& ui, std::string_view templateId);
bool IsUniqueView(const UiEntity& entity, std::string_view templateId);
/// True also for one that has closed and was replaced by another.
bool IsView(const UiEntity& entity, std::string_view templateId);
/// Makes it when there is none; `setUp` gives a new one the components that its views read. Its caller sets `Open`.
UiEntity& GetOrCreateUniqueView(UiContext& ui, std::string_view templateId,
                                const std::function<void(UiEntity&)>& setUp = nullptr);
/// Ends it at the end of this frame; another one may be made at once.
void TryDestroyUniqueView(UiContext& ui, std::string_view templateId);
/// GetOrCreateUniqueView and `Open`. One that is there keeps what it shows: `setUp` isn't called.
UiEntity& OpenUniqueView(UiContext& ui, std::string_view templateId,
                         const std::function<void(UiEntity&)>& setUp = nullptr);
/// The same, drawn over everything that is open.
UiEntity& OpenUniqueViewInFront(UiContext& ui, std::string_view templateId);
/// Clears `Open`, so that a popup fades out and ends.
void TryCloseUniqueView(UiContext& ui, std::string_view templateId);

/// A main screen or one of its pages, not what opens over them.
bool IsScreen(const UiEntity& view);
