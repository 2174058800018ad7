/*
 * Wraps the texts in a popup record on a new Ui entity, so several messages can wait side by side.
 */
#include "home/info_messages.h"

#include "app/translate.h"
#include "ecs/contexts.h"
#include "savegame/records/messages.h"

void ShowInfoMessage(Contexts& contexts, std::string title, std::string body)
{
    contexts.ui.CreateEntity().AddInfoMessage(std::make_shared<InfoMessagePopupData>(
        InfoMessagePopupData{std::move(title), std::move(body), Translate("General/OK"), {}, {}}));
}
