// Content records: battles and events that were running when the game was saved, for the reports about them.
#pragma once

#include "host/data/ordered_map.h"
#include "host/data/record.h"

struct ContentData {
    double ElapsedTime = 0; ///< seconds
    host::OrderedMap<std::string, double> AttachedData;

    void Describe(auto& f) { f("ElapsedTime", ElapsedTime)("AttachedData", AttachedData); }
};

struct ContentTrackerSaveData {
    host::OrderedMap<std::string, ContentData> SavedContentData; ///< by the text of a ContentId

    void Describe(auto& f) { f("SavedContentData", SavedContentData); }
};
