// What the player sees of his savegame in the cloud.

#include "app/device.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

/// Its only way out is the way out of the game.
class RestartPopup final : public UiPrismView {
    void Setup() override { restartButton_->AddClickListener(CloseApplication); }
    host::Child<PrismButton> restartButton_{*this, "RestartButton"};
};

HOST_BEHAVIOUR(RestartPopup);

} // namespace
