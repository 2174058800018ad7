// Info messages: what the game has to tell, each a Ui entity with `InfoMessage`. It waits for its popup
// (inbox/message_popup.h).
#pragma once

#include <string>

class Contexts;

/// One without rewards, closed by "OK".
void ShowInfoMessage(Contexts& contexts, std::string title, std::string body);
