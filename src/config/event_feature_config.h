// Event notifications: what a player is told when a live event begins.
#pragma once

#include "app/text_key.h"
#include "host/data/record.h"

struct EventFeatureConfig {
    int32_t UnlockLevel = 0; ///< unused
    TextKey PushNoteTitle;
    TextKey PushNoteText; ///< unused
    void Describe(auto& f)
    {
        f("UnlockLevel", UnlockLevel)("PushNoteTitle", PushNoteTitle)("PushNoteText", PushNoteText);
    }
};
