/*
 * Decides which features have a badge, and shows it. NotificationsSystem turns a feature's state
 * into its notification flag, and each NotificationView listens for that flag on the entities it
 * was given. A discovered feature no longer raises the badge for being affordable; that mark is
 * cleared after a battle, where the setting asks for it, and at the start of each local day, by a
 * timer that restarts itself. The other views connect templates to badges, or show and clear the
 * "new" tag.
 */
#include "ui/notifications.h"

#include "app/feature_names.h"
#include "app/time_text.h"
#include "host/clock.h"
#include "ui/animations.h"
#include "ui/view.h"

namespace {

// Works out the flag afresh from the whole state at each change, so it doesn't matter which of the
// changes came first.
struct NotificationsSystem final : GameReaction {
    explicit NotificationsSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Feature()), AddedOrRemoved(GameMatcher::Affordable()),
                       AddedOrRemoved(GameMatcher::FirstUnlocked()), AddedOrRemoved(GameMatcher::Discovered()),
                       AddedOrRemoved(GameMatcher::Visible()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasFeature(); }
    void Execute(GameEntities features) override
    {
        for (GameEntity* feature : features) {
            const NotificationSetting* setting = game.notificationFeatureConfig()->Find(feature->feature());
            // Without a setting the flag is left alone, so that whatever else sets it keeps
            // control.
            if (!setting) continue;
            const bool canPay = setting->ShowOnAffordable && feature->isAffordable() && !feature->isDiscovered() &&
                                !feature->isLocked();
            // Unlike canPay, this ignores the discovered mark: a fresh unlock shows even on a
            // feature already seen.
            const bool isNew = setting->ShowOnUnlock && feature->isFirstUnlocked();
            // Being visible uses up the first unlock, so it can't bring the badge back once the
            // feature is closed.
            if (feature->isVisible()) feature->isFirstUnlocked(false);
            // An affordable, undiscovered feature loses its badge while it is visible. Closing it
            // runs this again, and the badge returns unless the feature was marked as discovered
            // meanwhile.
            feature->isNotification(!feature->isVisible() && (canPay || isNew));
        }
    }
};

struct NotificationDiscoveredRemoveSystem final : GameReaction {
    explicit NotificationDiscoveredRemoveSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CleanupAfterBattle()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& feature : discovered_) {
            const NotificationSetting* setting = game.notificationFeatureConfig()->Find(feature.feature());
            // Losing the mark triggers NotificationsSystem, which raises the badge again if the
            // feature is still affordable.
            if (setting && setting->RecheckAfterBattle) feature.isDiscovered(false);
        }
    }
    ecs::Group<GameEntity>& discovered_ = game.GetGroup(ecs::AllOf(GameMatcher::Feature(), GameMatcher::Discovered()));
};

// Serves the first day and each later one, hence Replace for the end date.
void StartDay(GameEntity& timer)
{
    timer.ReplaceEndDate(GetStartOfNextDayLocal());
    timer.isLocalTime(true);
    timer.isShowRemainingSeconds(true);
}

struct NotificationFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& timer = game.CreateEntity();
        // NotificationNextDaySystem recognizes the timer by this feature name among all entities
        // that lose a timer.
        timer.AddFeature(Features::Notifications);
        StartDay(timer);
    }
};

struct NotificationNextDaySystem final : GameReaction {
    explicit NotificationNextDaySystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.hasFeature() && entity.feature() == Features::Notifications;
    }
    void Execute(GameEntities timers) override
    {
        StartDay(*timers.front());
        // A feature that is open at midnight keeps its mark, since the player is looking at it;
        // the others count as unseen again.
        for (GameEntity& feature : discovered_) feature.isDiscovered(feature.isVisible());
    }
    ecs::Group<GameEntity>& discovered_ = game.GetGroup(ecs::AllOf(GameMatcher::Feature(), GameMatcher::Discovered()));
};

/// Shows the badge of the entity that its interface refers to.
class LinkedEntityNotificationUiView final : public UiPrismView {
    void Setup() override
    {
        if (GameEntity* shown = entity().gameEntityRef().get()) view_->Init(*shown);
    }
    host::Child<NotificationView> view_{*this, "View"};
};

/// Shows its badge while any of the features that its template names has something.
class MultiFeatureNotificationUiView : public UiPrismView {
protected:
    std::vector<std::string> features_;

private:
    void Describe(host::Fields& fields) override { fields("Features", features_); }
    void Setup() override
    {
        // Names are looked up once, here. A feature that has no entity yet is left out and doesn't
        // join later; if none is found, the list is empty and the badge stays hidden.
        std::vector<GameEntityRef> known;
        for (const std::string& feature : features_)
            if (GameEntity* entity = contexts().game.GetEntityWithFeature(feature)) known.emplace_back(entity);
        view_->Init(std::move(known));
    }
    host::Child<NotificationView> view_{*this, "Badge"};
};

class NotificationUiView final : public MultiFeatureNotificationUiView {
    void Describe(host::Fields& fields) override
    {
        // The single name becomes the only element of the inherited list, so the base's Setup
        // works unchanged. The element must exist before front() can refer to it.
        features_.resize(1);
        fields("Feature", features_.front());
    }
};

/// The "new" tag of what was unlocked and not looked at yet.
class FirstUnlockedUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity* shown = entity().gameEntityRefOr(nullptr).get();
        if (!shown) return;
        Watch<IFirstUnlockedListener, IFirstUnlockedRemovedListener>(
            *shown, [this, shown] { newTag_->SetActive(shown->isFirstUnlocked()); });
    }
    host::Child<host::Object> newTag_{*this, "NewTag"};
};

/// On a screen: opening it counts as having looked.
class FirstUnlockedViewedUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity* shown = entity().gameEntityRefOr(nullptr).get();
        // This also hides the tag of FirstUnlockedUiView and makes NotificationsSystem work out
        // the badge again.
        if (shown) shown->isFirstUnlocked(false);
    }
};

class NotificationAnimation final : public host::Behaviour {
    void OnStart() override
    {
        // A round takes 0.7 seconds and ends at scale 1, where the next one begins, so the repeat
        // doesn't jump.
        host::Sequence(object())
            .Wait(0.3f)
            .Append(host::ScaleTo(object(), 0.7f, 0.2f))
            .Append(host::ScaleTo(object(), 1, 0.2f))
            .Repeat(host::kEndless);
    }
};

HOST_BEHAVIOUR(LinkedEntityNotificationUiView);
HOST_BEHAVIOUR(MultiFeatureNotificationUiView);
HOST_BEHAVIOUR(NotificationUiView);
HOST_BEHAVIOUR(FirstUnlockedUiView);
HOST_BEHAVIOUR(FirstUnlockedViewedUiView);
HOST_BEHAVIOUR(NotificationAnimation);

} // namespace

HOST_BEHAVIOUR(NotificationView);

void NotificationFeatureConfig::Describe(host::Fields& f)
{
    f("NotificationsConfig", NotificationsConfig);
    const auto& settings = NotificationsConfig.NotificationSettings;
    for (const NotificationSetting& setting : settings)
        if (Find(setting.Feature) != &setting) f.Fail("a second setting for " + setting.Feature);
}

const NotificationSetting* NotificationFeatureConfig::Find(std::string_view feature) const
{
    const auto& settings = NotificationsConfig.NotificationSettings;
    // The result points into the configuration's own list, so it holds only as long as that list
    // isn't changed.
    const auto found = std::ranges::find(settings, feature, &NotificationSetting::Feature);
    return found == settings.end() ? nullptr : &*found;
}

NotificationsFeature::NotificationsFeature(Contexts& contexts)
{
    Add<NotificationsSystem>(contexts);
    Add<NotificationDiscoveredRemoveSystem>(contexts);
    Add<NotificationFeatureInitializeSystem>(contexts);
    Add<NotificationNextDaySystem>(contexts);
}

void NotificationView::Init(std::vector<GameEntityRef> entities)
{
    // Init may be called again for other entities; the old ones must no longer update this badge.
    subscriptions_.End();
    entities_ = std::move(entities);
    for (const GameEntityRef& entity : entities_)
        subscriptions_.Listen<INotificationListener, INotificationRemovedListener>(*entity.get(), [this] { Update(); });
    // Listeners report changes only, so the present state has to be read once.
    Update();
}

void NotificationView::ForceInactive(bool inactive)
{
    // Kept apart from the news itself, so the badge comes back by itself when the tab closes.
    forceInactive_ = inactive;
    Update();
}

/// It bounces in, and nods now and then, together with all others.
void NotificationView::OnEnable()
{
    constexpr float kBounceSeconds = 0.25f, kNodDegrees = 8, kNodSeconds = 0.1f, kRestSeconds = 3.6f;
    // The turns take 0.1, 0.2 and 0.1 seconds; with the rest of 3.6 a round is 4 seconds.
    constexpr float kRoundSeconds = 4 * kNodSeconds + kRestSeconds;
    bounce_ = BounceAppearSequence(object(), 0.4f * restScale_, restScale_, kBounceSeconds);
    // OnDisable may have stopped a nod halfway and left the badge tilted.
    object().SetRotation(0);
    // The first nod waits for the next multiple of 4 seconds on the shared clock, which keeps all
    // badges in step: one enabled at 10.5 waits 1.5 and starts at 12.
    nod_ = host::Sequence(object())
               .Append(host::TurnTo(object(), kNodDegrees, kNodSeconds))
               .Append(host::TurnTo(object(), -kNodDegrees, 2 * kNodSeconds))
               .Append(host::TurnTo(object(), 0, kNodSeconds))
               .Wait(kRestSeconds)
               .After(kRoundSeconds - float(std::fmod(host::clock().time(), kRoundSeconds)))
               .Repeat(host::kEndless);
}

void NotificationView::Update()
{
    // A reference that has become empty counts as no news.
    const auto hasNews = [](const GameEntityRef& entity) { return entity && entity->isNotification(); };
    // The subscriptions outlive OnDisable, so a hidden badge still hears of news and can switch
    // itself on.
    object().SetActive(!forceInactive_ && std::ranges::any_of(entities_, hasNews));
}
