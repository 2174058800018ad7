#include "currency/counters.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/scene/scene.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

constexpr float kGainScale = 1.15f; // of the icon, which shrinks when something is spent

} // namespace

void CurrencyView::Init(Contexts& contexts, GameEntity* event)
{
    Dispose();
    contexts_ = &contexts;
    event_ = event;
    GameEntity& currency = *contexts.game.GetEntityWithCurrency(type_);
    currency.isParticlesSpawn(false);
    displayed_ = currency.amountDisplayed();
    if (icon_) icon_->sprite = IconOf(contexts.game, type_);
    subscriptions_.Listen<IAnyAmountDisplayedListener>(contexts, [this](GameEntity& changed) {
        if (changed.hasCurrency(type_)) Follow(changed);
    });
    subscriptions_.Listen<IAnyActiveEventRemovedListener>(contexts, [this](const GameEntity& ended) {
        if (event_ == ended) event_ = {};
    });
    ShowAll();
}

void CurrencyView::Dispose()
{
    subscriptions_.End();
    OnDisable();
    contexts_ = nullptr;
}

/// Over a battle that begins, its coins would fly into something else.
void CurrencyView::OnDisable()
{
    flights_.Clear();
    inFlight_ = 0;
    if (std::exchange(coins_, 0) > 0) ShowAll(); // the other counters waited for these coins
}

void CurrencyView::Follow(GameEntity& currency)
{
    const double value = currency.amountDisplayed(), change = value - std::exchange(displayed_, value);
    if (currency.isParticlesSpawn() && &front() == this) return FlyIn(currency, change);
    ShowAll();
    if (change != 0) Punch(change < 0 ? 0.8f : kGainScale);
}

std::vector<CurrencyView*> CurrencyView::alike() const
{
    std::vector<CurrencyView*> counters = host::Scene::current().root().findAll<CurrencyView>();
    std::erase_if(counters, [this](auto* other) { return other->type_ != type_ || !other->contexts_; });
    return counters;
}

/// The counter that lies over the others, as on a popup, which would hide their coins.
CurrencyView& CurrencyView::front()
{
    CurrencyView* front = this;
    for (CurrencyView* counter : alike())
        if (counter->isRunning()) front = counter;
    return *front;
}

void CurrencyView::FlyIn(GameEntity& currency, double amount)
{
    CoinFlights::Flight flight;
    if (currency.hasScreenPosition()) {
        flight.from = currency.screenPosition();
        currency.RemoveScreenPosition();
    }
    if (currency.hasDelay()) {
        flight.delay = currency.delay();
        currency.RemoveDelay();
    }
    currency.isParticlesSpawn(false);

    constexpr double kFewest = 5, kMost = 20;
    const double count = std::clamp(std::floor(std::sqrt(std::max(amount, 0.0))), kFewest, kMost);
    flight.count = host::ToInteger<int>(std::min(count, amount));
    if (flight.count < 1) return ShowAll();
    coins_ += flight.count;
    inFlight_ += amount;
    ShowAll();
    flight.icon = IconOf(contexts_->game, type_);
    flight.target = icon_ ? &icon_->object() : &coinLabel_->object();
    flight.onArrival = [this, share = amount / flight.count] { Land(share); };
    flights_.Fly(*contexts_, flight);
}

void CurrencyView::Land(double amount)
{
    inFlight_ = --coins_ > 0 ? inFlight_ - amount : 0; // the last coin also brings what the shares lost by rounding
    ShowAll();
    front().Punch(kGainScale);
}

void CurrencyView::Punch(float scale)
{
    if (!icon_) return;
    icon_->object().SetScale(scale);
    punch_ = host::ScaleTo(icon_->object(), 1, 0.15f);
}

/// No counter shows what still flies to any of them.
void CurrencyView::ShowAll() const
{
    const GameEntity* currency = contexts_->game.GetEntityWithCurrency(type_);
    if (!currency) return;
    const std::vector<CurrencyView*> counters = alike();
    double amount = currency->amountDisplayed();
    for (const CurrencyView* counter : counters) amount -= counter->inFlight_;
    for (CurrencyView* counter : counters)
        counter->coinLabel_->SetText(
            FormatValue(contexts_->game, std::max(amount, 0.0), type_, !counter->icon_, counter->event_.get()));
}

void CurrencyCacheView::Init(GameEntity& cache)
{
    subscriptions_.End();
    subscriptions_.Watch<ICurrencyCacheListener>(cache, [this, &cache] {
        coinLabel_->SetText(FormatValue(GameOf(cache), cache.currencyCache(), cache.currencyType()));
    });
}

namespace {

/// A counter that is a view by itself.
class CurrencyViewWrapper final : public UiPrismView {
    void Setup() override { currencyView_->Init(contexts(), entity().eventRefOr(nullptr).get()); }
    void Cleanup() override { currencyView_->Dispose(); }

    host::Child<CurrencyView> currencyView_{*this, "."};
};

/// The button to the shop beside a counter, shown once the shop is open. Coins of an event have none.
class BuyCurrencyView final : public UiPrismView {
    void Setup() override
    {
        buy_->AddClickListener([this] { isForCoins_ ? OpenCoinShop(contexts().ui) : OpenGemShop(contexts().ui); });
        GameEntity& shop = *contexts().game.GetEntityWithFeature(Features::Shop);
        Watch<ILockedListener, ILockedRemovedListener>(shop, [this] { Show(); });
    }
    void Describe(host::Fields& fields) override { fields("IsForCoins", isForCoins_); }
    void Show()
    {
        const GameContext& game = contexts().game;
        buy_->object().SetActive(IsFeatureUnlocked(game, Features::Shop) &&
                                 (!isForCoins_ || IsGameMode(game, GameMode::Normal)));
    }

    host::Child<PrismButton> buy_{*this, "Buy"};
    bool isForCoins_ = false;
};

/// The top bar has room for one counter beside coins and gems: rune potions while the player looks at the runes, relic
/// shards in the shop, else skill potions. Hidden while the player has never had any of them.
class ThirdCounterView final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyOpenListener, IAnyAmountDisplayedListener>([this] { Show(); });
    }
    void Describe(host::Fields& fields) override { fields("CurrencyType", currency_); }
    void OnEnable() override { popIn_ = BounceAppearSequence(object(), 0.8f, 1, 0.15f); }
    void Show() { object().SetActive(ShownCurrency(contexts().game, contexts().ui) == currency_); }
    static std::optional<CurrencyType> ShownCurrency(const GameContext& game, const UiContext& ui)
    {
        const bool looksAtCollections = IsMainScreenTypeOpen(ui, MainScreenType::CardTab);
        if (looksAtCollections && ui.hasCardTabType(CardTabType::Runes)) return CurrencyType::RunePotions;
        if (IsMainScreenTypeOpen(ui, MainScreenType::Shop) && IsFeatureUnlocked(game, Features::Relics))
            return CurrencyType::RelicShards;
        const bool isKnown =
            IsFeatureUnlocked(game, Features::Skills) || GetCurrencyAmountOwned(game, CurrencyType::SkillPotions) > 0;
        // An event has no use for potions, except on the page that sells skills.
        if (isKnown && (IsGameMode(game, GameMode::Normal) || looksAtCollections)) return CurrencyType::SkillPotions;
        return std::nullopt;
    }

    CurrencyType currency_ = CurrencyType::SkillPotions;
    Motion popIn_;
};

/// Where rewards of one kind fly to: potions into the button of their collection, keys into that of the dungeons.
class ParticleUiView final : public UiPrismView {
    void Setup() override
    {
        Listen<IAnyParticleSpawnListener, IAnyDelayedParticlesSpawnRemovedListener>([this](GameEntity& request) {
            if (request.hasParticleSpawn()) Spawn(request);
        });
    }
    void Cleanup() override { flights_.Clear(); }
    void Describe(host::Fields& fields) override { fields("ParticleType", type_)("ParticleSprite", sprite_); }

    void Spawn(GameEntity& request)
    {
        constexpr int kMost = 20;
        if (!object().isActive() || request.particleSpawn() != type_ || !request.hasCount() || request.hasDelay())
            return;
        CoinFlights::Flight flight;
        flight.count = std::min(request.count(), kMost);
        flight.icon = type_ == ParticleType::Skull ? IconOf(contexts().game, CurrencyType::Skulls) : sprite_;
        if (request.hasScreenPosition()) flight.from = request.screenPosition();
        flight.target = target_ ? target_.get() : &object();
        flights_.Fly(contexts(), flight);
        request.isParticlesSpawn(false);
    }

    host::Child<host::Object> target_{*this, "Target", host::kOptional};
    ParticleType type_{};
    host::Sprite sprite_;
    CoinFlights flights_;
};

HOST_BEHAVIOUR(CurrencyUiParticleView);
HOST_BEHAVIOUR(CurrencyView);
HOST_BEHAVIOUR(CurrencyCacheView);
HOST_BEHAVIOUR(CurrencyViewWrapper);
HOST_BEHAVIOUR(BuyCurrencyView);
HOST_BEHAVIOUR(ThirdCounterView);
HOST_BEHAVIOUR(ParticleUiView);

} // namespace
