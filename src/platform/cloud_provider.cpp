#include "platform/cloud_provider.h"

#include "app/logging.h"
#include "app/threads.h"
#include "ecs/contexts.h"
#include "host/outside/outside.h"
#include "platform/sign_in.h"

namespace {

class CloudProviderInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit CloudProviderInitializeSystem(Contexts& contexts) : app_(contexts.app) {}

private:
    void Initialize() override
    {
        Logger::Log("Firebase Initialized");
        app_.mainThreadDispatcher()->Enqueue([&app = app_] { app.isFirebaseInit(true); });
        if (HasUser()) host::outside().crashReporter.SetUserId(UserId());
    }
    AppContext& app_;
};

} // namespace

CloudProviderFeature::CloudProviderFeature(Contexts& contexts) { Add<CloudProviderInitializeSystem>(contexts); }
