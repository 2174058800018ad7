// Message records: popups with a text and rewards, from the inbox and from changes of the savegame's format.
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

/// A reward as text, "currency-Gems" or "card-" with a card's name, as savegames and the backend carry it.
struct Reward {
    std::string Type;
    int32_t Amount = 0;

    void Describe(auto& f) { f("Type", Type)("Amount", Amount); }
};

struct InfoMessagePopupData {
    std::string Title;
    std::string Body;
    std::string ButtonText;
    std::optional<host::DateTimeOffset> DateTime;
    std::vector<Reward> Rewards;

    void Describe(auto& f)
    {
        f("Title", Title)("Body", Body)("ButtonText", ButtonText)("DateTime", DateTime)("Rewards", Rewards);
    }
};

struct InboxSavegame {
    host::DateTimeOffset LastReceivedMessageTime;

    void Describe(auto& f) { f("LastReceivedMessageTime", LastReceivedMessageTime); }
};

// What the changes to these two versions found out about the player.
struct Migration_42_SaveGame {
    bool SlayerWeekWasActive = false; ///< unused

    void Describe(auto& f) { f("SlayerWeekWasActive", SlayerWeekWasActive); }
};
struct Migration_50_SaveGame {
    bool SlayerSeasonWasActive = false; ///< then the season stays open

    void Describe(auto& f) { f("SlayerSeasonWasActive", SlayerSeasonWasActive); }
};

/// Data that changes of the format have left for the running game.
struct MigrationsSaveGame {
    std::vector<std::shared_ptr<::InfoMessagePopupData>> InfoMessagePopupData; ///< until the player closes them
    int32_t NewBalancingTimeline = 0;                                          ///< unused
    ::Migration_42_SaveGame Migration_42_SaveGame;
    ::Migration_50_SaveGame Migration_50_SaveGame;

    void Describe(auto& f)
    {
        f("InfoMessagePopupData", InfoMessagePopupData)("NewBalancingTimeline", NewBalancingTimeline);
        f("Migration_42_SaveGame", Migration_42_SaveGame)("Migration_50_SaveGame", Migration_50_SaveGame);
    }
};
