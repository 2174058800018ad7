#include "inbox/message_popup.h"

#include "app/threads.h"
#include "host/scene/template.h"
#include "host/widgets/layout.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"
#include "rewards/reward_box.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "season/reward_sums.h"
#include "ui/popup.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

std::vector<GameEntity*> RewardsOf(const GameEntity* owner)
{
    std::vector<GameEntity*> rewards;
    if (!owner || !owner->hasRewards()) return rewards;
    for (const GameEntityRef& reference : owner->rewards())
        if (GameEntity* reward = reference.get()) rewards.push_back(reward);
    return rewards;
}

/// What a product of the shop gives.
std::vector<GameEntity*> PartsOf(const GameEntity& product)
{
    std::vector<GameEntity*> parts = RewardsOf(&product);
    if (product.hasReward()) parts.push_back(product.reward().get());
    return parts;
}

GameEntity* OwnerOfRewards(const UiEntity& message) { return message.gameEntityRefOr(nullptr).get(); }

/// One after the other, and none over a battle. They don't wait for other popups: shown later, inside an event, a
/// message would pay the event's coins.
struct ShowNextInfoMessagePopupSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (game.isBattleSession()) return;
        UiEntity* next = nullptr;
        for (UiEntity& message : messages_) {
            if (message.isOpen()) return;
            if (message.hasPrefabId() || message.isDestroyed()) continue; // closed, and fading
            if (!next || message.creationIndex() < next->creationIndex()) next = &message;
        }
        if (!next) return;
        AddPrefab(*next, "MessagePopupUiView");
        next->isOpen(true);
        // Letters and rewards come by themselves; the others answer a touch.
        if (!next->infoMessage()->DateTime && !OwnerOfRewards(*next)) IgnoreFirstTaps(*next, 0);
    }
    ecs::Group<UiEntity>& messages_ = ui.GetGroup(UiMatcher::InfoMessage());
};

struct ClaimAndRemoveClosedInfoMessagesSystem final : UiReaction {
    explicit ClaimAndRemoveClosedInfoMessagesSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& entity) const override { return entity.hasInfoMessage(); }
    void Execute(UiEntities closed) override
    {
        for (UiEntity* message : closed) {
            GameEntity* owner = OwnerOfRewards(*message);
            for (GameEntity* reward : RewardsOf(owner)) {
                if (reward->isClaim()) GrantAgain(*reward);
                reward->isClaim(true);
            }
            if (owner) owner->isDestroyed(true);
            std::erase(game.gameSavegame()->MigrationsSaveGame.InfoMessagePopupData, message->infoMessage());
        }
        // Some rewards are granted only in the next frame: the message must not leave the disk without them.
        app.mainThreadDispatcher()->Enqueue([&app = app] { app.isSavegameWrite(true); });
    }
    /// A product that is listed several times is one entity, which can be claimed only once in a frame.
    void GrantAgain(const GameEntity& product)
    {
        for (const GameEntity* part : PartsOf(product)) {
            GameEntity& copy = CopyRewardEntity(game, *part);
            if (part->hasCurrencySource()) copy.AddCurrencySource(part->currencySource());
            copy.isClaim(true);
            EndReward(copy);
        }
    }
};

class MessagePopupUiView final : public UiPrismView {
    static constexpr float kHighestText = 620; // beyond that it scrolls
    static constexpr float kHighest = 960;     // text and rewards together

    void Setup() override
    {
        if (!entity().hasInfoMessage()) return void(entity().isDestroyed(true));
        const InfoMessagePopupData& info = *entity().infoMessage();
        title_->SetPlainText(info.Title);
        // Only messages from a server have a date, and a text from outside is never markup.
        info.DateTime ? message_->SetPlainText(info.Body) : message_->SetText(info.Body);
        date_->object().SetActive(info.DateTime.has_value());
        if (info.DateTime) date_->SetText(info.DateTime->clock().GetText("dd.MM.yyyy"));
        closeLabel_->SetText(info.ButtonText);

        const float width = page_->object().size().x;
        const float height = std::min(message_->PreferredSize(width).y, kHighestText);
        page_->object().SetSize({width, height});

        for (GameEntity* reward : RewardsOf(OwnerOfRewards(entity()))) {
            if (reward->hasRewardType()) Add(*reward);
            for (GameEntity* part : PartsOf(*reward))
                if (part->hasRewardType()) Add(*part);
        }
        rewards_->SetActive(!sums_.empty());
        if (!sums_.empty()) ShowSums(kHighest - height);
    }
    void Cleanup() override
    {
        for (const GameEntityRef& sum : sums_)
            if (sum) sum->isDestroyed(true);
    }

    void Add(GameEntity& reward)
    {
        if (reward.rewardType() == RewardType::Currency) reward.isParticlesSpawn(true);
        AddRewardEntityToList(contexts().game, sums_, reward);
    }
    /// One line for each. Where they are too many, half a line shows that there are more.
    void ShowSums(float highest)
    {
        for (const GameEntityRef& sum : sums_)
            host::Instantiate(*host::FindTemplate("RewardEntryUIView"), lines_.get())
                .get<RewardEntryUIView>()
                ->Show(*sum.get());
        host::Vec2 size = lines_->get<host::Column>()->PreferredSize(0);
        const float line = size.y / float(sums_.size());
        if (size.y > highest) size.y = line * (std::round(highest / line) - 0.5f);
        lines_->parent()->SetSize(size);
    }

    host::Child<host::Text> title_{*this, "Ribbon/Title"};
    host::Child<host::Text> date_{*this, "Date"};
    host::Child<host::ScrollView> page_{*this, "Page"};
    host::Child<host::Text> message_{*this, "Page/Content"};
    host::Child<host::Object> rewards_{*this, "Rewards"};
    host::Child<host::Object> lines_{*this, "RewardsParent/Content"};
    host::Child<host::Text> closeLabel_{*this, "CloseButton/Label"};
    std::vector<GameEntityRef> sums_; // what is shown; the rewards themselves are granted
};

HOST_BEHAVIOUR(MessagePopupUiView);

} // namespace

void ShowMessageWithRewards(Contexts& contexts, std::shared_ptr<InfoMessagePopupData> message,
                            std::vector<GameEntityRef> rewards)
{
    UiEntity& popup = contexts.ui.CreateEntity();
    if (!rewards.empty()) {
        GameEntity& owner = contexts.game.CreateEntity();
        owner.AddRewards(std::move(rewards));
        popup.AddGameEntityRef(owner);
    }
    popup.AddInfoMessage(std::move(message));
}

InfoMessageFeature::InfoMessageFeature(Contexts& contexts)
{
    Add<ShowNextInfoMessagePopupSystem>(contexts);
    Add<ClaimAndRemoveClosedInfoMessagesSystem>(contexts);
}

void ShowMigrationSaveGameInfoMessagesSystem::Initialize()
{
    if (!game.hasGameSavegame()) return;
    for (const auto& message : game.gameSavegame()->MigrationsSaveGame.InfoMessagePopupData)
        ShowMessageWithRewards(contexts, message, CreateRewards(contexts, message->Rewards));
}
