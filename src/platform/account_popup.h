// Account popup: the door to the player's account, for whoever leads there.
#pragma once

class UiContext;

inline constexpr char kAccountPopup[] = "AccountPopupUiView";

void OpenLoginPopup(UiContext& ui);
/// The same, saying that what the player wanted needs an account.
void OpenSignInRequiredPopup(UiContext& ui);
