#include "platform/account_popup.h"

#include "ui/unique_views.h"

namespace {

/// Replaces it, since one that is still fading out shows the old state of the account.
void ReplaceAccountPopup(UiContext& ui, bool isRequired)
{
    if (const UiEntity* popup = GetUniqueView(ui, kAccountPopup); popup && !popup->isOpen())
        TryDestroyUniqueView(ui, kAccountPopup);
    OpenUniqueView(ui, kAccountPopup, [=](UiEntity& popup) { popup.isFeatureRequiresSignIn(isRequired); });
}

} // namespace

void OpenLoginPopup(UiContext& ui) { ReplaceAccountPopup(ui, false); }
void OpenSignInRequiredPopup(UiContext& ui) { ReplaceAccountPopup(ui, true); }
