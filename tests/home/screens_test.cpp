// The popups of the app, as a player finds them.

#include "support/pilot_script.h"

namespace {

TEST(Screens, TheLanguageChangesAtOnceAndStays)
{
    // The last expect comes after the restart, so it passes only if the choice was stored and not
    // merely shown.
    PlayScript(R"(
        run 1
        open LanguageSelectionUiView
        run 0.5
        tap List/de
        run 0.5
        gone LanguageSelectionUiView
        expect StartMatchButton KAMPF
        restart
        run 1
        expect StartMatchButton KAMPF
    )");
}

TEST(Screens, ConsentCanBeChangedLater)
{
    // The layer must be gone before the other view is opened, so that the later expect finds a
    // layer that OpenButton brought back.
    PlayScript(R"(
        run 1
        consent first
        run 0.5
        tap ChooseButton
        tap Services/Toggle
        tap SaveButton
        run 0.1
        gone ConsentLayerView
        open GDPROpenUiView
        run 0.5
        tap GDPROpenUiView/OpenButton
        run 0.5
        expect ConsentLayerView/SaveButton
        tap ConsentLayerView/CloseButton
    )");
}

} // namespace
