// Price buttons: they show what something costs, and ask to buy it.
#pragma once

#include "ecs/subscriptions.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/default_colors.h"
#include "ui/motion.h"
#include "ui/settling.h"

/// What all of them are made of: a button with the text "PriceLabel" on it. Its owner sets the product.
class PriceButton : public host::Behaviour {
public:
    void Dispose();

protected:
    /// To be called for each new product.
    void Begin(Contexts& contexts, GameEntity& product);
    GameEntity* product() const { return product_.get(); }
    Contexts& contexts() const { return *contexts_; }
    PrismButton& button() const { return *object().get<PrismButton>(); }

    host::Child<host::Text> priceLabel_{*this, "PriceLabel"};
    Subscriptions subscriptions_;

private:
    virtual void OnClick(GameEntity& product) = 0;

    Contexts* contexts_ = nullptr;
    GameEntityRef product_;
    PrismButton::ListenerId click_{};
};

/// For any currency. A player without enough gems or coins is led to the shop, once that is open. Gems are precious:
/// the button takes them only when it has settled, so that quick taps don't buy what has just appeared under the
/// finger, and only once for a double click. Otherwise it shakes, as it does while its group ignores touches.
class PriceButtonView : public PriceButton, public host::IFrame, public host::IPointerRefused {
public:
    /// `event`: takes the coins of this event.
    void Init(GameEntity& price, Contexts& contexts, GameEntity* event = nullptr);
    void SetColors(host::Color active, host::Color inactive);
    void Describe(host::Fields& fields) override { fields("DisabledButtonColor", inactiveColor_); }

protected:
    void ShakeHead();

private:
    void OnClick(GameEntity& price) override;
    void OnEnable() override { settling_.Restart(); }
    void OnFrame(float) override;
    void OnPointerRefused() override;

    void Show(const GameEntity& price);
    /// Whether the price is in this currency, and the shop sells more of it.
    bool CanGetMore(const GameEntity& price, CurrencyType type) const;

    host::Child<host::Image> face_{*this, "Face"};
    std::optional<host::Color> activeColor_;
    host::Color inactiveColor_ = DefaultColors::DarkGrey;
    GameEntityRef event_;
    Settling settling_;
    Motion refusal_;
};

/// For buttons right beside the shop's gems: without enough gems, it only shakes.
class GemButtonView final : public PriceButtonView {
    void OnClick(GameEntity& price) override;
};

/// For real money.
class IapButtonView final : public PriceButton {
public:
    void Init(GameEntity& product, Contexts& contexts);

private:
    void OnClick(GameEntity& product) override;
};
