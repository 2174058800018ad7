#include "ads/ad_feature.h"

#include "ecs/contexts.h"

namespace {

class AdInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit AdInitializeSystem(Contexts& contexts) : app_(contexts.app) {}

private:
    /// The game waits for this before it shows its home screen.
    void Initialize() override { app_.isAdFeatureInitialized(true); }
    AppContext& app_;
};

} // namespace

AdFeature::AdFeature(Contexts& contexts) { Add<AdInitializeSystem>(contexts); }
