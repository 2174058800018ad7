// Coins, gems and potions that burst out of one place and fly into a counter, each with its sounds.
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

/// When the reward is given, its coins will burst out of this part of the interface, where it is now.
void BurstFrom(GameEntity& reward, const host::Object& place);

class CoinFlights {
public:
    /// `owner`: the part of the interface in front of which they fly, and with which they end.
    explicit CoinFlights(const host::Behaviour& owner) : owner_(owner) {}

    struct Flight {
        int count = 0;
        host::Sprite icon;
        std::optional<host::Vec2> from; ///< in pixels of the screen; else from its middle
        const host::Object* target = nullptr;
        float delay = 0;
        std::function<void()> onArrival = nullptr; ///< of each
    };
    void Fly(const Contexts& contexts, const Flight& flight);
    /// Ends those in the air, too.
    void Clear();

private:
    host::Object& layer();

    const host::Behaviour& owner_;
    host::ObjectRef layer_;
    std::optional<Pool<CurrencyUiParticleView>> pool_;
};
