#include "app/camera.h"

#include "ecs/bases.h"
#include "host/scene/screen.h"
#include "host/world/battlefield.h"

namespace {

constexpr float kHalfWidth = 10; // of what it sees, in world units

} // namespace

host::Tween CameraShake(GameContext& game, float intensity, float duration)
{
    host::Object& camera = game.mainCamera()->object();
    host::KillTweensOf(camera);
    camera.SetPosition({});
    return host::ShakePosition(camera, duration, {.strength = intensity});
}

float InterfaceSize(const GameContext& game)
{
    constexpr float kPhoneAspect = 9 / 16.f;
    return std::min(1.f, kPhoneAspect / game.mainCamera()->aspect());
}

void WatchFall(GameContext& game, float x, float height)
{
    constexpr float kSeconds = 0.7f;
    constexpr float kFullHeight = 8.5f; // what is smaller is seen from nearer
    constexpr float kRibbon = 5.4f;     // its lower edge, above the middle of a phone's picture as seen from afar
    constexpr float kEdge = 11.7f;      // beyond it a shake would show where the drawings end
    constexpr float kFoot = 2.6f;       // a wide picture still shows the foot of a stronghold, so far below the road
    const float part = std::min(height / kFullHeight, 1.f), farthest = kEdge - kHalfWidth * part;
    const float highest = game.mainCamera()->halfHeight * part - kFoot;
    const float y = std::min(height - kRibbon * InterfaceSize(game) * part, highest);
    host::Object& stand = *game.mainCamera()->object().parent();
    host::MoveTo(stand, {std::clamp(x, -farthest, farthest), y}, kSeconds);
    host::ScaleTo(stand, part, kSeconds);
}

void WatchField(GameContext& game)
{
    host::Object& stand = *game.mainCamera()->object().parent();
    host::KillTweensOf(stand);
    stand.SetPosition(host::Battlefield::kViewCenter);
    stand.SetScale(1);
}

CameraSizeSystem::CameraSizeSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::DynamicScreenSize())) {}

void CameraSizeSystem::Fit()
{
    host::Camera& camera = *game.mainCamera();
    camera.halfHeight = kHalfWidth / camera.aspect();
}
