// What defeated enemies drop: it bounces on the ground, lies there for a moment and flies up into its counter.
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
    /// What is rare is larger, and shines.
    void Setup(host::Sprite sprite, bool isRare);
    /// At this height in the world, whatever its own. Without one it has left the ground.
    void CastShadow(std::optional<float> groundY);
    void OnPoolEnter() override { object().SetActive(false); }
    void OnPoolExit() override { object().SetActive(true); }
    void Destroy() override { object().Destroy(); }

private:
    host::Child<host::Figure> icon_{*this, "Icon"};
    host::Child<host::Object> shadow_{*this, "Shadow"};
    host::Child<host::Object> halo_{*this, "Halo"};
};

/// Hears of rewards that are claimed somewhere on the battlefield.
class CurrencyDropView : public host::Behaviour, IAnyClaimListener {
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
    void OnAnyClaim(GameEntity& reward) final;
    virtual void OnReward(GameEntity& reward, int coins) = 0;

    Contexts* contexts_ = nullptr;
    GameEntityRef cache_;
    host::ObjectRef layer_;
    std::optional<Pool<CurrencyParticleView>> pool_;
};

/// Counts the coins of a battle as they arrive.
class CurrencyCacheWithParticlesView final : public CurrencyDropView {
public:
    /// Without a cache it hides.
    void Init(GameEntity* cache, Contexts& contexts);
    void AddValue(double amount);

private:
    void OnReward(GameEntity& reward, int coins) override;
    void Show();

    host::Child<host::Text> coinLabel_{*this, "Label"};
    host::Child<host::Image> icon_{*this, "Icon", host::kOptional}; // otherwise it stands in the text
    double shown_ = 0;
    CurrencyType type_{};
    host::Tween punch_;
};

/// The same for what isn't counted.
class CurrencyWorldParticlesView final : public CurrencyDropView, IAnyBattleSessionRemovedListener {
public:
    void Init(GameEntity& cache, Contexts& contexts);
    void Describe(host::Fields& fields) override;

private:
    void OnReward(GameEntity& reward, int coins) override;
    void OnAnyBattleSessionRemoved(GameEntity&) override;

    host::Child<host::Object> currencyTarget_{*this, "CurrencyTarget"};
    host::Sprite currencySprite_;
    bool fallDownwardsOnly_ = false;
    bool autoDestroy_ = false;
    int sortingOrder_ = 1;
};
