/*
 * Shows an age's units in turn, with a spawn clip and then a hop, by one timed sequence for each
 * unit that takes part.
 */
#include "ages/parade.h"

#include "config/age_config.h"
#include "host/scene/tween.h"
#include "host/world/puppet.h"

HOST_BEHAVIOUR(Parade);

void Parade::March(const AgeConfig& age, float delay, const std::function<bool(int32_t)>& takesPart)
{
    constexpr float kBetweenUnits = 0.1f, kSpawnSeconds = 0.25f, kHopSeconds = 0.35f, kHopHeight = 90;
    for (size_t i = 0; i < pictures_.size(); ++i) {
        UnitPicture& picture = *pictures_[i];
        // Hidden before the check, so that a unit left out doesn't stay from an earlier parade.
        picture.object().SetActive(false);
        if (takesPart && !takesPart(int32_t(i))) continue;
        picture.Show(*age.Units[i], true);
        // The wait follows the index: after a delay of 1, unit 2 appears at 1.2 seconds and hops
        // at 1.45, even if unit 1 is left out.
        host::Sequence(object())
            .Wait(delay + kBetweenUnits * float(i))
            .Call([&picture] {
                picture.object().SetActive(true);
                picture.ComeToLife().Play("spawn", kSpawnSeconds);
            })
            .Wait(kSpawnSeconds)
            .Call([&stage = picture.object()] { host::Hop(stage, kHopHeight, kHopSeconds); });
    }
}
