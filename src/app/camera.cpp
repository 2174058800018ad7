#include "app/camera.h"

#include "ecs/contexts.h"
#include "host/scene/screen.h"
#include "host/world/battlefield.h"

host::Tween CameraShake(GameContext& game, float intensity, float duration)
{
    host::Object& camera = game.mainCamera()->object();
    host::KillTweensOf(camera);
    camera.SetPosition(host::Battlefield::kViewCenter);
    return host::ShakePosition(camera, duration, {.strength = intensity});
}

CameraSizeSystem::CameraSizeSystem(Contexts& contexts)
    : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::DynamicScreenSize())),
      game_(contexts.game)
{}

void CameraSizeSystem::Fit()
{
    host::Camera& camera = *game_.mainCamera();
    camera.halfHeight = 10 / camera.aspect();
}
