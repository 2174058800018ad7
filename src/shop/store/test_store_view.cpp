/*
 * Shows a product's picture, title and price in a dialog and turns the player's choice into a
 * task. ShowTestStore makes the view from its template and calls Show; either button then leads to
 * Close, which removes the dialog and completes the task with true or false.
 */
#include "shop/store/test_store_view.h"

#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "ui/animations.h"
#include "ui/button.h"

namespace {

class TestStoreView final : public host::Behaviour {
public:
    host::Task<bool> Show(const host::Store::Product& product)
    {
        picture_->sprite = host::Sprite::Find(product.Picture);
        title_->SetText(product.title());
        price_->SetText(product.priceText());
        take_->AddClickListener([this] { Close(true); });
        cancel_->AddClickListener([this] { Close(false); });
        PopInSequence(*container_, 0.5f, 1, 0.1f, host::Ease::OutQuad);
        // The task completes only through Close, so the caller waits for as long as the player
        // clicks neither button.
        return answer_.task();
    }

private:
    void Close(bool isTaken)
    {
        object().Destroy();
        answer_.Complete(isTaken);
    }

    host::Child<host::Object> container_{*this, "Container"};
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<host::Text> title_{*this, "Product"};
    host::Child<host::Text> price_{*this, "Price"};
    host::Child<PrismButton> take_{*this, "Take"};
    host::Child<PrismButton> cancel_{*this, "Cancel"};
    host::Completion<bool> answer_;
};

HOST_BEHAVIOUR(TestStoreView);

} // namespace

host::Task<bool> ShowTestStore(const host::Store::Product& product)
{
    return host::Instantiate(*host::FindTemplate("TestStoreView"), nullptr).get<TestStoreView>()->Show(product);
}
