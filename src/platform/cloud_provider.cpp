#include "platform/cloud_provider.h"

#include "app/logging.h"
#include "app/threads.h"
#include "ecs/bases.h"
#include "host/outside/outside.h"
#include "platform/sign_in.h"

namespace {

struct CloudProviderInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        Logger::Log("Firebase Initialized");
        app.mainThreadDispatcher()->Enqueue([&app = app] { app.isFirebaseInit(true); });
        if (HasUser()) host::outside().crashReporter.SetUserId(UserId());
    }
};

} // namespace

CloudProviderFeature::CloudProviderFeature(Contexts& contexts) { Add<CloudProviderInitializeSystem>(contexts); }
