/*
 * Ties a button to one product at a time and turns clicks into requests on the product's entity.
 * Begin sets product and listener, then each Init adds the subscriptions that repaint the button
 * when the entity changes. A click that passes the button's condition reaches the OnClick of the
 * kind of button, which marks the entity, opens a shop or refuses with a shake. Begin starts with
 * Dispose, so a button can be given a new product at any time.
 */
#include "currency/price_button.h"

#include "app/feature_names.h"
#include "app/prism_product.h"
#include "currency/currencies.h"
#include "currency/shortage.h"
#include "home/navigation.h"
#include "host/scene/input.h"
#include "ui/colors.h"
#include "unlocks/unlocks.h"

void PriceButton::Begin(Contexts& contexts, GameEntity& product)
{
    // Has to come before click_ is overwritten, as the old id is needed to remove the old
    // listener. Otherwise one click would count twice.
    Dispose();
    contexts_ = &contexts;
    product_ = product;
    click_ = button().AddClickListener([this] {
        if (GameEntity* sold = product_.get()) OnClick(*sold);
    });
}

void PriceButton::Dispose()
{
    subscriptions_.End();
    product_ = {};
    // Asks for the button itself, because button() would dereference a missing one.
    if (PrismButton* own = object().get<PrismButton>()) own->RemoveClickListener(click_);
}

void PriceButtonView::Init(GameEntity& price, Contexts& contexts, GameEntity* event)
{
    Begin(contexts, price);
    button().SetClickCondition([this] {
        const GameEntity* price = product();
        // Only a click that would spend gems is held back. One that can't be paid for passes,
        // since it spends nothing and may lead to the shop.
        if (!price || !price->hasCurrencyType(CurrencyType::Gems) || !price->isAffordable()) return true;
        if (settling_.isDone() && !host::input().isDoubleClick()) return true;
        ShakeHead();
        return false;
    });
    event_ = event;
    // Show dereferences this colour, so it must be set before the watch below. It is taken from
    // the face only once: at a later Init the face may already have the inactive colour.
    if (!activeColor_) activeColor_ = face_->color;
    subscriptions_.Watch<IPriceListener, IAffordableListener, IAffordableRemovedListener, IDisabledListener,
                         IDisabledRemovedListener>(price, [this, &price] { Show(price); });
}

void PriceButtonView::SetColors(host::Color active, host::Color inactive)
{
    activeColor_ = active;
    inactiveColor_ = inactive;
    if (const GameEntity* price = product()) Show(*price);
}

bool PriceButtonView::CanGetMore(const GameEntity& price, CurrencyType type) const
{
    return price.hasCurrencyType(type) && IsFeatureUnlocked(contexts().game, Features::Shop);
}

void PriceButtonView::Show(const GameEntity& price)
{
    const bool enabled = price.isAffordable() && !price.isDisabled();
    priceLabel_->color = enabled ? host::kWhite : DefaultColors::Red;
    face_->color = InCurrentColors(contexts().game, enabled ? *activeColor_ : inactiveColor_);
    // A gem price that is too high looks red and inactive, yet can be clicked once the shop is
    // unlocked, because the click leads there.
    button().SetInteractable(enabled || (CanGetMore(price, CurrencyType::Gems) && !price.isDisabled()) ||
                             CanGetMore(price, CurrencyType::Coins));
    if (price.hasPrice() && price.hasCurrencyType())
        priceLabel_->SetText(FormatCost(contexts().game, price.price(), price.currencyType(), true, event_.get()));
}

void PriceButtonView::OnFrame(float)
{
    // Other currencies need no settling, as the click condition never asks for it there.
    if (const GameEntity* price = product(); price && price->hasCurrencyType(CurrencyType::Gems))
        settling_.Watch(object());
}

void PriceButtonView::OnPointerRefused()
{
    if (!button().isInteractable()) return;
    button().Bounce();
    ShakeHead();
}

void PriceButtonView::OnClick(GameEntity& price)
{
    if (!price.isAffordable() && CanGetMore(price, CurrencyType::Gems)) return OpenGemShop(contexts().ui);
    if (!price.isAffordable() && CanGetMore(price, CurrencyType::Coins))
        return OpenCoinsShopPopup(contexts().ui, price);
    price.isTryBuy(true);
}

void PriceButtonView::ShakeHead()
{
    // Finishes the running shake first, so that the new one starts from the upright position and
    // taps don't add up to a tilt.
    refusal_.Complete();
    refusal_ = host::ShakeRotation(object(), 0.3f, {.strength = 4, .vibrato = 20});
}

void GemButtonView::OnClick(GameEntity& price)
{
    if (!price.isAffordable()) return ShakeHead();
    price.isTryBuy(true);
}

void IapButtonView::Init(GameEntity& product, Contexts& contexts)
{
    Begin(contexts, product);
    subscriptions_.Watch<IIapMetaDataListener>(product, [this, &product] {
        priceLabel_->SetText(product.hasIapMetaData() ? product.iapMetaData()->LocalizedPriceString : "-");
    });
    // Watches the whole game, not this product: while any purchase is processed, every button of
    // this kind is off.
    subscriptions_.Watch<IAnyIapPurchaseProcessingListener, IAnyIapPurchaseProcessingRemovedListener>(
        contexts, [this, &game = contexts.game] { button().SetInteractable(!game.isIapPurchaseProcessing()); });
}

void IapButtonView::OnClick(GameEntity& product)
{
    if (!product.isIapPurchasePossible()) return;
    product.isIapPurchase(true);
    // Blocks a second tap at once, before processing is reported. The watch in Init sets the state
    // again when processing starts or ends.
    button().SetInteractable(false);
}

HOST_BEHAVIOUR(PriceButtonView);
HOST_BEHAVIOUR(GemButtonView);
HOST_BEHAVIOUR(IapButtonView);
