// Account popup: where the player signs in or manages the account. Any room may open it; its views are in account/.
#pragma once

class UiContext;

inline constexpr char kAccountPopup[] = "AccountPopupUiView";

void OpenLoginPopup(UiContext& ui);
/// The same, saying that what the player wanted needs an account.
void OpenSignInRequiredPopup(UiContext& ui);
