// Battle coins: what defeated enemies drop. It bounces on the ground, lies there for a moment and flies up into its
// counter.
#pragma once

#include "app/pool.h"
#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "host/scene/object_ref.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "host/world/figure.h"

class CurrencyParticleView final : public host::Behaviour, public IPoolable {
public:
    /// Rare ones are larger, and shine.
    void Setup(host::Sprite sprite, bool isRare);
    /// The shadow lies at this height in the world, whatever the coin's own. Without a height there is none.
    void CastShadow(std::optional<float> groundY);
    void OnPoolEnter() override { object().SetActive(false); }
    void OnPoolExit() override { object().SetActive(true); }
    void Destroy() override { object().Destroy(); }

private:
    host::Child<host::Figure> icon_{*this, "Icon"};
    host::Child<host::Object> shadow_{*this, "Shadow"};
    host::Child<host::Object> halo_{*this, "Halo"};
};

/// Shows the rewards that are claimed on the battlefield.
class CurrencyDropView : public host::Behaviour {
public:
    void Dispose();
    void OnDestroy() override { Dispose(); }

protected:
    struct Drop {
        host::Vec2 from; ///< in the world
        host::Vec2 way;  ///< to where it lands
        host::Sprite sprite;
        bool isRare = false;
        int drawOrder = 0;
        float restSeconds = 0;
        const host::Object* target = nullptr; ///< in the interface
        std::function<void()> onArrival = nullptr;
    };
    void Begin(Contexts& contexts, GameEntity& cache);
    void Fall(const Drop& drop);
    Contexts& contexts() const { return *contexts_; }
    GameEntity* cache() const { return cache_.get(); }

    Subscriptions subscriptions_;

private:
    virtual void OnReward(GameEntity& reward, int coins) = 0;

    Contexts* contexts_ = nullptr;
    GameEntityRef cache_;
    host::ObjectRef layer_;
    std::optional<Pool<CurrencyParticleView>> pool_;
};

/// Counts the coins of a battle as they arrive.
class CurrencyCacheWithParticlesView final : public CurrencyDropView {
public:
    /// Hides itself without a cache.
    void Init(GameEntity* cache, Contexts& contexts);

private:
    void OnReward(GameEntity& reward, int coins) override;
    void AddValue(double amount);
    void Show();

    host::Child<host::Text> coinLabel_{*this, "Label"};
    host::Child<host::Image> icon_{*this, "Icon", host::kOptional}; // if there is none, the icon stands in the text
    double shown_ = 0;
    CurrencyType type_{};
    host::Tween punch_;
};

/// The same for currencies without a counter.
class CurrencyWorldParticlesView final : public CurrencyDropView {
public:
    void Init(GameEntity& cache, Contexts& contexts);
    void Describe(host::Fields& fields) override;

private:
    void OnReward(GameEntity& reward, int coins) override;

    host::Child<host::Object> currencyTarget_{*this, "CurrencyTarget"};
    host::Sprite currencySprite_;
    bool fallDownwardsOnly_ = false;
    bool autoDestroy_ = false;
    int sortingOrder_ = 1;
};
