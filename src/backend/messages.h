// Backend messages: the bodies of requests and answers, apart from those of the leaderboards. See docs/backend.md.
#pragma once

#include "backend/errors.h"
#include "savegame/records/messages.h"

/// Success with nothing to say: the body isn't read.
struct OkResponse {};

std::span<const host::EnumEntry> EnumEntries(BadRequestType);

struct BadRequestResponse {
    BadRequestType Type = BadRequestType::Unspecified;
    std::string Message;
    std::optional<std::string> AppSpecificError;

    void Describe(auto& f) { f("Type", Type)("Message", Message)("AppSpecificError", AppSpecificError); }
};

struct GetNewMessagesRequest {
    host::DateTimeOffset SearchStartDate; ///< only later messages are wanted: the game remembers no ids

    void Describe(auto& f) { f("SearchStartDate", SearchStartDate); }
};

/// The server decides who gets a message, in which versions and until when.
struct InboxMessage {
    std::string Title;
    std::string Content;
    std::vector<Reward> Rewards;
    host::DateTimeOffset CreatedAt;

    void Describe(auto& f) { f("Title", Title)("Content", Content)("Rewards", Rewards)("CreatedAt", CreatedAt); }
};

struct GetInboxResponse {
    std::vector<InboxMessage> Messages;

    void Describe(auto& f) { f("Messages", Messages); }
};

struct AdditionalInfo {
    std::string SavegameId;
    std::optional<std::string> UserId;
    std::optional<std::string> AnalyticsId;
    std::string AppVersion;
    std::string Platform;
    std::string DeviceModel;
    std::string DeviceOsVersion;
    std::string DeviceLocale;
    std::string InstallVersion;
    std::string InstallDate;

    void Describe(auto& f)
    {
        f("SavegameId", SavegameId)("UserId", UserId, std::nullopt)("FirebaseAnalyticsId", AnalyticsId, std::nullopt);
        f("AppVersion", AppVersion)("Platform", Platform)("DeviceModel", DeviceModel);
        f("DeviceOsVersion", DeviceOsVersion)("DeviceLocale", DeviceLocale);
        f("InstallVersion", InstallVersion)("InstallDate", InstallDate);
    }
};

struct FeedbackRequest {
    std::string Feedback;
    ::AdditionalInfo AdditionalInfo;

    void Describe(auto& f) { f("Feedback", Feedback)("AdditionalInfo", AdditionalInfo); }
};
