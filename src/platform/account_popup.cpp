#include "platform/account_popup.h"

#include "ui/unique_views.h"

namespace {

/// One that is still fading out shows the account as it was.
void ReplaceAccountPopup(UiContext& ui, bool isRequired)
{
    if (const UiEntity* popup = GetUniqueView(ui, kAccountPopup); popup && !popup->isOpen())
        TryDestroyUniqueView(ui, kAccountPopup);
    OpenUniqueView(ui, kAccountPopup, [=](UiEntity& popup) { popup.isFeatureRequiresSignIn(isRequired); });
}

} // namespace

void OpenLoginPopup(UiContext& ui) { ReplaceAccountPopup(ui, false); }
void OpenSignInRequiredPopup(UiContext& ui) { ReplaceAccountPopup(ui, true); }
