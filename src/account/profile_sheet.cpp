/*
 * Asks the player to confirm a local profile and passes the yes or no to a callback.
 * OpenProfileSheet creates the sheet, fills it through Ask and only then opens it. The buttons and
 * Cleanup share one stored callback, which is emptied as it is called, so the first answer is the
 * one that counts.
 */
#include "account/profile_sheet.h"

#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

class ProfileSheetUiView final : public UiPrismView {
public:
    void Ask(AuthProvider provider, std::function<void(bool)> answer)
    {
        title_->SetText(DisplayName(provider));
        picture_->sprite = host::Sprite::Find(ProfilePicture(provider));
        answer_ = std::move(answer);
    }

private:
    void Setup() override
    {
        continueButton_->AddClickListener([this] { Answer(true); });
        cancelButton_->AddClickListener([this] { Answer(false); });
    }
    void Cleanup() override
    {
        if (answer_) std::exchange(answer_, nullptr)(false);
    }
    void Answer(bool isConfirmed)
    {
        // Relies on Cleanup running after this method; run from within this call, it would already
        // have answered false.
        entity().isOpen(false);
        std::exchange(answer_, nullptr)(isConfirmed);
    }

    host::Child<host::Text> title_{*this, "Ribbon/Title"};
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<PrismButton> continueButton_{*this, "ContinueButton"};
    host::Child<PrismButton> cancelButton_{*this, "CancelButton"};
    std::function<void(bool)> answer_;
};

HOST_BEHAVIOUR(ProfileSheetUiView);

} // namespace

void OpenProfileSheet(UiContext& ui, AuthProvider provider, std::function<void(bool)> answer)
{
    UiEntity& sheet = ui.CreateEntity();
    AddPrefab(sheet, "ProfileSheetUiView").get<ProfileSheetUiView>()->Ask(provider, std::move(answer));
    sheet.isOpen(true);
}

std::string ProfilePicture(AuthProvider provider)
{
    // Library and Vendor share a picture; the two aren't offered together.
    return provider == AuthProvider::Games ? "ui/parts/icon-profile-1" : "ui/parts/icon-profile-0";
}
