// Notifications: the red badge on everything that has something for the player. A feature with a `NotificationSetting`
// shows it while there is something (`Affordable`) that the player hasn't seen (`Discovered`).
#pragma once

#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "ecs/system.h"
#include "host/data/record.h"
#include "host/scene/behaviour.h"
#include "ui/motion.h"

struct NotificationSetting {
    std::string Feature;
    bool ShowOnAffordable = true;
    bool ShowOnUnlock = true;
    bool RecheckAfterBattle = false; ///< after a battle the badge counts as unseen again
    void Describe(auto& f)
    {
        f("Feature", Feature)("ShowOnAffordable", ShowOnAffordable)("ShowOnUnlock", ShowOnUnlock)("RecheckAfterBattle",
                                                                                                  RecheckAfterBattle);
    }
};

struct NotificationFeatureConfig {
    struct {
        std::vector<NotificationSetting> NotificationSettings;
        void Describe(auto& f) { f("NotificationSettings", NotificationSettings); }
    } NotificationsConfig;
    void Describe(host::Fields& f);

    /// nullptr for a feature that raises its badge by rules of its own.
    const NotificationSetting* Find(std::string_view feature) const;
};

class NotificationsFeature final : public ecs::Feature {
public:
    explicit NotificationsFeature(Contexts& contexts);
};

/// The badge of feature entities: it shows while any of them has something.
class NotificationView final : public host::Behaviour {
public:
    void Init(GameEntity& entity) { Init(std::vector{GameEntityRef(entity)}); }
    void Init(std::vector<GameEntityRef> entities);
    /// Hides the badge on the tab that is open.
    void ForceInactive(bool inactive);

private:
    void OnWake() override { restScale_ = object().scale().x; }
    void OnEnable() override;
    void OnDisable() override { nod_.Kill(); }
    void Update();

    std::vector<GameEntityRef> entities_;
    Subscriptions subscriptions_;
    bool forceInactive_ = false;
    float restScale_ = 1;
    Motion bounce_, nod_;
};
