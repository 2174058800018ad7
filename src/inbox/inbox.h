// Inbox: messages from the game's makers, fetched once in a run and shown as info messages.
#pragma once

#include "ecs/system.h"

class Contexts;

class InboxFeature final : public ecs::Feature {
public:
    explicit InboxFeature(Contexts& contexts);
};
