// Flying coins, gems and potions: they burst out of one place and fly into a counter, each with its sounds.
#pragma once

#include "app/pool.h"
#include "ecs/contexts.h"
#include "host/scene/object_ref.h"
#include "host/widgets/image.h"

class CurrencyUiParticleView final : public host::Behaviour, public IPoolable {
public:
    void Setup(host::Sprite sprite) { icon_->sprite = sprite; }
    void OnPoolEnter() override { object().SetActive(false); }
    void OnPoolExit() override { object().SetActive(true); }
    void Destroy() override { object().Destroy(); }

private:
    host::Child<host::Image> icon_{*this, "."};
};

/// The middle of this part of the interface, in pixels of the screen.
host::Vec2 PlaceOnScreen(const host::Object& part);

/// When the reward is given, its coins will start from the present place of this part of the interface.
void BurstFrom(GameEntity& reward, const host::Object& place);

/// They fly in front of everything: what a panel gives would be hidden behind it.
class CoinFlights {
public:
    struct Flight {
        int count = 0;
        host::Sprite icon;
        std::optional<host::Vec2> from; ///< in pixels of the screen; else from its middle
        const host::Object* target = nullptr;
        float delay = 0;
        std::function<void()> onArrival = nullptr; ///< of each
    };
    /// Not before the last reveal is closed, which hides the counters.
    void Fly(Contexts& contexts, const Flight& flight);
    /// Ends the flying ones, too. To be called when the owner ends.
    void Clear();

private:
    host::Object& Layer(const Contexts& contexts);

    host::ObjectRef layer_;
    std::optional<Pool<CurrencyUiParticleView>> pool_;
};
