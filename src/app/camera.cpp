#include "app/camera.h"

#include "ecs/bases.h"
#include "host/scene/screen.h"
#include "host/world/battlefield.h"

host::Tween CameraShake(GameContext& game, float intensity, float duration)
{
    host::Object& camera = game.mainCamera()->object();
    host::KillTweensOf(camera);
    camera.SetPosition(host::Battlefield::kViewCenter);
    return host::ShakePosition(camera, duration, {.strength = intensity});
}

CameraSizeSystem::CameraSizeSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::DynamicScreenSize())) {}

void CameraSizeSystem::Fit()
{
    host::Camera& camera = *game.mainCamera();
    camera.halfHeight = 10 / camera.aspect();
}
