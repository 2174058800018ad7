/*
 * Checks that each info message in the migration data of a savegame becomes a popup entity when
 * the system is initialized, in the stored order, and that only a message with rewards refers to a
 * game entity holding them.
 */
#include "inbox/message_popup.h"

#include "savegame/records/savegame.h"
#include "support/app_test.h"

namespace {

using Messages = AppTest;

TEST_F(Messages, TellWhatANewVersionChanged)
{
    const auto savegame = std::make_shared<VanguardsSavegame>();
    auto& messages = savegame->MigrationsSaveGame.InfoMessagePopupData;
    for (const char* title : {"gift", "news"}) {
        messages.push_back(std::make_shared<InfoMessagePopupData>());
        messages.back()->Title = title;
    }
    messages[0]->Rewards = {{"currency-Gems", 1000}};
    // The savegame has to be in place before Initialize, because the popups are expected right
    // after it, without a step.
    contexts.game.SetGameSavegame(savegame);
    systems.Add<ShowMigrationSaveGameInfoMessagesSystem>(contexts);
    systems.Initialize();

    const std::vector<UiEntity*> popups = contexts.ui.entities();
    ASSERT_EQ(popups.size(), 2u);
    EXPECT_EQ(popups[0]->infoMessage(), messages[0]);
    ASSERT_TRUE(popups[0]->hasGameEntityRef());
    EXPECT_EQ(popups[0]->gameEntityRef()->rewards().at(0)->rewardAmount(), 1000);
    EXPECT_EQ(popups[1]->infoMessage(), messages[1]);
    EXPECT_FALSE(popups[1]->hasGameEntityRef());
}

} // namespace
