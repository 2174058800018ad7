// Tabs: buttons, each with its page.
#pragma once

#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/notifications.h"
#include "ui/view.h"

/// Its page is an interface of its own. While that is open, the tab shines, with larger letters and no badge.
class PageTabView : public UiPrismView {
protected:
    void ShowOpen(bool isOpen);

    host::Child<host::Text> label_{*this, "Label"};
    host::Child<NotificationView> badge_{*this, "Badge"};

private:
    host::Child<host::Object> selectedHighlight_{*this, "SelectedHighlight"};
};

/// Stands on a tab's button, or around it. "Content" names its page, somewhere below the TabsView.
class TabView final : public host::Behaviour {
public:
    void SetActive(bool isActive);
    /// The dot never shows on the active tab.
    void SetNotification(bool hasNotification);
    void Describe(host::Fields& fields) override;

private:
    friend class TabsView;

    host::Child<host::Graphic> buttonImage_{*this, "ButtonImage"};
    host::Child<host::Object> notification_{*this, "Notification", host::kOptional};
    std::string contentName_;
    host::Object* content_ = nullptr;
    host::Color activeColor_, inactiveColor_;
    bool isActive_ = false;
    bool hasNotification_ = false;
};

/// Stands around the tabs and their pages; one of them is shown.
class TabsView final : public host::Behaviour {
public:
    void SetActive(size_t index) { EnableTab(Tab(index)); }
    void EnableTab(const TabView& chosen);
    TabView& Tab(size_t index) { return *tabs().at(index); }

private:
    const std::vector<TabView*>& tabs();
    std::vector<TabView*> tabs_;
};
