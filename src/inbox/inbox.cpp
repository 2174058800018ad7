#include "inbox/inbox.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/strings.h"
#include "app/translate.h"
#include "backend/service_helper.h"
#include "ecs/bases.h"
#include "host/log.h"
#include "inbox/message_popup.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"

namespace {

// Whatever a server sends must still fit on a screen, and into the savegame.
constexpr size_t kMostMessages = 20;   // the rest comes with the next start
constexpr size_t kMostOfOneTime = 100; // with the same time: the next request can't tell them apart
constexpr size_t kMostRewards = 12;
constexpr int32_t kMostPieces = 1000; // of a reward that is drawn and revealed piece by piece
constexpr size_t kLongestTitle = 60;
constexpr size_t kLongestContent = 4000;

/// The message waits in the savegame until it is closed, so that its rewards outlive an end of the game before that.
void Deliver(Contexts& contexts, InboxMessage message)
{
    const auto info = std::make_shared<InfoMessagePopupData>();
    info->Title = TruncateToLine(message.Title, kLongestTitle);
    info->Body = Truncate(message.Content, kLongestContent);
    info->ButtonText = Translate(message.Rewards.empty() ? "General/OK" : "General/Collect");
    info->DateTime = message.CreatedAt;

    std::vector<GameEntityRef> rewards;
    for (Reward& sent : message.Rewards) {
        const bool isExperiment = sent.Type.starts_with("experiment-"); // a negative variant takes the player out of it
        if ((sent.Amount < 0 && !isExperiment) || rewards.size() == kMostRewards) continue;
        if (!sent.Type.starts_with("currency-")) sent.Amount = std::min(sent.Amount, kMostPieces);
        GameEntity* reward = CreateReward(contexts, sent);
        if (!reward) continue; // unreadable, or granted at once, which must not happen again
        rewards.emplace_back(reward);
        info->Rewards.push_back(sent);
    }
    ShowMessageWithRewards(contexts, info, std::move(rewards));

    VanguardsSavegame& savegame = *contexts.game.gameSavegame();
    savegame.MigrationsSaveGame.InfoMessagePopupData.push_back(info);
    host::DateTimeOffset& last = savegame.InboxSavegame.LastReceivedMessageTime;
    last = std::max(last, message.CreatedAt);
    contexts.app.isSavegameWrite(true);
}

/// Drops messages that were received before, and those without a date, which would pay at every start. A message with a
/// later date than now waits for its time: once received, it would hide all that are sent until then.
void KeepNew(std::vector<InboxMessage>& messages, const host::DateTimeOffset& last)
{
    const host::DateTimeOffset now = DateTimeProvider::UtcNow();
    std::erase_if(messages, [&](const auto& message) { return message.CreatedAt <= last || message.CreatedAt > now; });
    if (messages.size() <= kMostMessages) return;
    std::ranges::stable_sort(messages, {}, &InboxMessage::CreatedAt);
    const host::DateTimeOffset latest = messages[kMostMessages - 1].CreatedAt; // the next request is for later ones
    std::erase_if(messages, [&](const auto& message) { return message.CreatedAt > latest; });
    messages.resize(std::min(messages.size(), kMostOfOneTime));
}

host::Task<> FetchInbox(Contexts& contexts)
{
    GameEntity& feature = contexts.game.CreateEntity();
    feature.AddFeature(Features::Inbox);
    feature.isPending(true);
    host::log().Info("Requesting new messages from inbox backend...");
    const host::DateTimeOffset last = contexts.game.gameSavegame()->InboxSavegame.LastReceivedMessageTime;
    auto answer =
        ServiceHelper::PostToBackend<GetInboxResponse>(contexts, "Inbox/GetNewMessages", GetNewMessagesRequest{last});
    std::vector<InboxMessage> messages;
    try {
        messages = std::move((co_await answer).Messages);
        host::log().Info(host::Format("Received {0} new messages from inbox backend.", messages.size()));
    } catch (const std::exception& error) {
        host::log().Warning("Failed to get new messages: " + host::Log::FullText(error));
    }
    // A message mustn't cover a battle, nor advance the player in a story event instead of the main game. While an
    // event begins, it would be collected there.
    auto rightMoment = host::WaitUntil([&game = contexts.game] {
        return !game.serverTimeFeatureEntity()->isPending() && !game.isBattleSession() &&
               IsGameMode(game, GameMode::Normal) && !game.isEnterEvent() && !game.gameModeEntity()->isPending();
    });
    co_await rightMoment;
    feature.isPending(false);
    KeepNew(messages, last);
    for (InboxMessage& message : messages) Deliver(contexts, std::move(message));
}

/// The provider may have started before the game's features were made.
struct InboxFeatureInitializeSystem final : AppReaction, ecs::InitializeSystem {
    explicit InboxFeatureInitializeSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::CloudProviderInit())) {}
    void Initialize() override { Execute({}); }
    void Execute(AppEntities) override
    {
        if (app.isCloudProviderInit() && !game.GetEntityWithFeature(Features::Inbox)) FetchInbox(contexts);
    }
};

} // namespace

InboxFeature::InboxFeature(Contexts& contexts) { Add<InboxFeatureInitializeSystem>(contexts); }
