// The popups of the app, as a player finds them.

#include "support/pilot_script.h"

namespace {

TEST(Screens, TheLanguageChangesAtOnceAndStays)
{
    const std::vector<std::string> answers = PlayScript(R"(
        run 1
        open LanguageSelectionUiView
        run 0.5
        tap List/de
        run 0.5
        see LanguageSelectionUiView
        see StartMatchButton
        restart
        run 1
        see StartMatchButton
    )");
    EXPECT_EQ(answers[5], R"({"visible":false})");
    EXPECT_NE(answers[6].find("KAMPF"), std::string::npos) << answers[6];
    EXPECT_NE(answers[9].find("KAMPF"), std::string::npos) << answers[9];
}

TEST(Screens, ConsentCanBeChangedLater)
{
    const std::vector<std::string> answers = PlayScript(R"(
        run 1
        consent first
        run 0.5
        tap ChooseButton
        tap Services/Toggle
        tap SaveButton
        run 0.1
        see ConsentLayerView
        open GDPROpenUiView
        run 0.5
        tap GDPROpenUiView/OpenButton
        run 0.5
        see ConsentLayerView/SaveButton
        tap ConsentLayerView/CloseButton
    )");
    EXPECT_EQ(answers[7], R"({"visible":false})");
    EXPECT_NE(answers[12].find("true"), std::string::npos) << answers[12];
}

} // namespace
