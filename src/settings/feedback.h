// Feedback: what a player has to say, sent with the facts that help to understand it.
#pragma once

#include "host/scene/task.h"

class Contexts;

/// Fails with the transport's exception; it isn't sent again.
host::Task<> SubmitFeedbackAsync(Contexts& contexts, std::string feedback);
