// Unlock views: they hide parts of the interface until their feature is unlocked.

#include "ui/view.h"

namespace {

class HideUntilFeatureIsUnlockedView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("FeatureName", featureName_)("GameObjects", gameObjects_); }

    void Setup() override
    {
        GameEntity* feature = contexts().game.GetEntityWithFeature(featureName_);
        if (feature) Watch<ILockedRemovedListener>(*feature, [this, feature] { Show(!feature->isLocked()); });
    }
    void Show(bool isShown)
    {
        if (gameObjects_.empty()) return object().SetActive(isShown);
        for (const std::string& name : gameObjects_) object().GetChild(name).SetActive(isShown);
    }

    std::string featureName_;
    std::vector<std::string> gameObjects_; ///< children to hide; none: the whole object
};

HOST_BEHAVIOUR(HideUntilFeatureIsUnlockedView);

} // namespace
