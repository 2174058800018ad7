// Support mail: a letter to the game's makers that already holds what they will ask for.
#pragma once

#include "host/scene/task.h"

class Contexts;

/// Opens the player's mail program, and leaves a copy in the outbox for a machine that has none.
host::Task<> WriteSupportMail(Contexts& contexts);
