/*
 * Screen sleep, background running and the frame rate are set once, at initialization. Preferences
 * are flushed each time the app gains its paused state, and two free functions pass requests to
 * the host.
 */
#include "app/device.h"

#include "app/links.h"
#include "ecs/bases.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/engine.h"

namespace {

struct DeviceRunInBackgroundSystem final : ecs::System, ecs::InitializeSystem {
    void Initialize() override
    {
        host::engine().LetScreenSleep(false);
        host::engine().SetRunsInBackground(false);
    }
};

struct DevicePerformanceSystem final : ecs::System, ecs::InitializeSystem {
    void Initialize() override { host::engine().SetFrameRate(60); }
};

struct PlayerPrefsSaveSystem final : AppReaction {
    explicit PlayerPrefsSaveSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    // A mobile system can end a paused app without another frame, so writing can't be left until
    // quitting.
    void Execute(AppEntities) override { host::preferences().Flush(); }
};

} // namespace

DeviceFeature::DeviceFeature(Contexts&)
{
    Add<DeviceRunInBackgroundSystem>();
    Add<DevicePerformanceSystem>();
}

// Takes the contexts because its system reacts to the app's state, unlike those of DeviceFeature,
// which only run at the start.
PlayerPrefsFeature::PlayerPrefsFeature(Contexts& contexts) { Add<PlayerPrefsSaveSystem>(contexts); }

void Rate() { host::device().OpenUrl(links().StorePage); }

void CloseApplication() { host::engine().RequestQuit(); }
