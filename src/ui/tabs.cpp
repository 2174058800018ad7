/*
 * Shows one page of several and marks its tab. TabsView collects its tabs on first use and ties
 * each to its page and button; a tap or a call then activates the chosen tab and deactivates the
 * others.
 */
#include "ui/tabs.h"

HOST_BEHAVIOUR(TabView);
HOST_BEHAVIOUR(TabsView);

void PageTabView::ShowOpen(bool isOpen)
{
    selectedHighlight_->SetActive(isOpen);
    label_->SetMaxSize(isOpen ? 42 : 30);
    badge_->ForceInactive(isOpen);
}

void TabView::SetActive(bool isActive)
{
    isActive_ = isActive;
    if (content_) content_->SetActive(isActive);
    buttonImage_->color = isActive ? activeColor_ : inactiveColor_;
    // Decides anew about the dot, after isActive_ has changed: a notification held back on the
    // active tab appears once another is chosen.
    SetNotification(hasNotification_);
}

void TabView::SetNotification(bool hasNotification)
{
    hasNotification_ = hasNotification;
    if (notification_) notification_->SetActive(hasNotification && !isActive_);
}

void TabView::Describe(host::Fields& fields)
{
    fields("Content", contentName_)("ActiveColor", activeColor_)("InactiveColor", inactiveColor_);
}

void TabsView::EnableTab(const TabView& chosen)
{
    for (TabView* tab : tabs()) tab->SetActive(tab == &chosen);
}

/// Found when first needed: a popup's view is set up while its object is still inactive.
const std::vector<TabView*>& TabsView::tabs()
{
    // A filled list has its click listeners already, so they aren't added twice.
    if (!tabs_.empty()) return tabs_;
    tabs_ = object().findAll<TabView>();
    for (TabView* tab : tabs_) {
        tab->content_ = object().FindChild(tab->contentName_);
        PrismButton* button = tab->object().find<PrismButton>();
        if (!tab->content_ || !button) throw host::DataError(tab->object().path() + " needs a button and its Content");
        button->AddClickListener([this, tab] { EnableTab(*tab); });
    }
    return tabs_;
}
