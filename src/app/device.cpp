#include "app/device.h"

#include "ecs/contexts.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/engine.h"

namespace {

constexpr char kStorePage[] = "https://apps.example.com/vanguards";

class DeviceRunInBackgroundSystem final : public ecs::System, public ecs::InitializeSystem {
    void Initialize() override
    {
        host::engine().LetScreenSleep(false);
        host::engine().SetRunsInBackground(false);
    }
};

class DevicePerformanceSystem final : public ecs::System, public ecs::InitializeSystem {
    void Initialize() override { host::engine().SetFrameRate(60); }
};

class PlayerPrefsSaveSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit PlayerPrefsSaveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppPaused()))
    {}

private:
    bool Filter(const AppEntity& entity) const override { return entity.isAppPaused(); }
    void Execute(std::span<AppEntity* const>) override { host::preferences().Flush(); }
};

} // namespace

DeviceFeature::DeviceFeature(Contexts&)
{
    Add<DeviceRunInBackgroundSystem>();
    Add<DevicePerformanceSystem>();
}

PlayerPrefsFeature::PlayerPrefsFeature(Contexts& contexts) { Add<PlayerPrefsSaveSystem>(contexts); }

void Rate()
{
    const host::Device& device = host::device();
    host::device().OpenUrl(device.platform == host::Platform::Android ? "market://details?id=" + device.bundleId
                                                                      : kStorePage);
}

void CloseApplication() { host::engine().RequestQuit(); }
