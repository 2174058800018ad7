// Quest views: the season's tab of quests. Open ones come first, then the days to come, then those that are done.

#include "app/countdown.h"
#include "app/feature_names.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "config/quests_config.h"
#include "currency/flying_coins.h"
#include "currency/reward_texts.h"
#include "host/scene/template.h"
#include "host/widgets/image.h"
#include "host/widgets/layout.h"
#include "quests/quests.h"
#include "season/pass.h"
#include "season/quests/season_quests.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/default_colors.h"
#include "ui/separator.h"
#include "ui/view.h"

namespace {

/// The whole row is the button: it claims, or leads to the pass.
class SlayerSeasonQuestUiView final : public host::Behaviour {
public:
    // Sets the texts that stay the same for the life of the row. What depends on progress,
    // completion, claim or lock is left to Update, which the subscriptions run on each of these
    // changes.
    void Init(GameEntity& quest)
    {
        quest_ = quest;
        const QuestConfig& config = GetQuestConfig(quest.questType());
        const std::string name =
            Translate(config.LocalizationKey.Table, config.LocalizationKey.Key, int32_t(quest.questMaxProgress()));
        questText_->SetText(name);
        doneText_->SetText(name);
        rewardText_->SetText(FormatRewardString(*quest.reward().get()));
        button_->AddClickListener([this] { Tap(); });
        subscriptions_.Watch<IQuestProgressListener, ICompleteListener, IClaimedListener, ILockedRemovedListener>(
            quest, [this] { Update(); });
    }

private:
    void Describe(host::Fields& f) override
    {
        f("ActiveColor", activeColor_)("PremiumColor", premiumColor_);
        f("CompletedColor", completedColor_)("ClaimedColor", claimedColor_);
    }

    void Update()
    {
        const GameEntity& quest = *quest_.get();
        // A pass quest can be complete while it is still locked. Its row then keeps the progress
        // bar and does not look done, since the reward is out of reach without the pass.
        const bool isDone = quest.isComplete() && !quest.isLocked(), isClaimed = IsQuestClaimed(quest);
        // The order matters, because a claimed quest can also be complete, and a complete one
        // premium: the latest state decides the colour.
        background_->color = isClaimed           ? claimedColor_
                             : isDone            ? completedColor_
                             : quest.isPremium() ? premiumColor_
                                                 : activeColor_;
        // A locked row stays open to taps because they lead to the offer of the pass. An unlocked
        // one only reacts while it has something to claim.
        button_->SetInteractable(quest.isLocked() || IsQuestClaimable(quest));
        lockIcon_->SetActive(quest.isLocked());
        progress_->SetActive(!isDone);
        doneText_->object().SetActive(isDone);
        claimChip_->SetActive(IsQuestClaimable(quest));
        tick_->SetActive(isClaimed);
        doneText_->color.a = reward_->alpha = isClaimed ? 0.3f : 1;
        progressText_->SetText(int64_t(quest.questProgress()));
        progressBar_->fillAmount = float(quest.questProgress() / quest.questMaxProgress());

        // An earlier pulse may have been cut off while the background was enlarged, so the scale
        // is reset before the row pulses again or comes to rest.
        background_->object().SetScale(1);
        pulse_ = IsQuestClaimable(quest)
                     ? LoopingPulseWithDelaySequence(background_->object(), 1.025f, 1, 3, 0.1f, host::kEndless)
                     : host::Tween();
    }

    void Tap()
    {
        GameEntity* quest = quest_.get();
        // The quest can be destroyed at the end of the season while its row is still on screen, so
        // both the quest and its season are tested at the moment of the tap.
        if (!quest || !quest->eventRef()) return;
        Contexts& contexts = quest->context().contexts();
        // Comes before the test for a claim, so that a locked quest leads to the offer, finished
        // or not.
        if (quest->isLocked()) return OpenSlayerPassOffer(contexts.ui, *quest->eventRef().get());
        if (!IsQuestClaimable(*quest)) return;
        BurstFrom(*quest->reward().get(), reward_->object());
        ClaimQuest(*quest);
        BounceAppearSequence(*tick_, 0, 1, 0.3f);
        AudioHelper::PlaySfx(contexts.game.audioConfig()->SfxConfig.RewardClaim);
    }

    // The path is that of the row's own object, which makes the whole row the button.
    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Image> background_{*this, "Background"};
    host::Child<host::Object> lockIcon_{*this, "LockIcon"};
    host::Child<host::Object> progress_{*this, "Progress"};
    host::Child<host::Text> questText_{*this, "QuestText"};
    host::Child<host::Image> progressBar_{*this, "ProgressBar/Fill"};
    host::Child<host::Text> progressText_{*this, "ProgressBar/Label"};
    host::Child<host::Text> doneText_{*this, "DoneText"};
    host::Child<host::Object> claimChip_{*this, "Claim"};
    host::Child<host::Object> tick_{*this, "Tick"};
    host::Child<host::CanvasGroup> reward_{*this, "Reward"};
    host::Child<host::Text> rewardText_{*this, "RewardText"};
    host::Color activeColor_, premiumColor_, completedColor_, claimedColor_;

    GameEntityRef quest_;
    Subscriptions subscriptions_;
    Motion pulse_;
};

class SlayerSeasonsQuestsUiView final : public UiPrismView {
    void Setup() override
    {
        // The tab relies on this entity, which SlayerSeasonQuestSetupSystem makes when a season
        // starts.
        GameEntity& feature = *contexts().game.GetEntityWithFeature(Features::SlayerSeasonQuests);
        Listen<IRefreshListener>(feature, [this, &feature] {
            // Cleared first, so that the next request for a refresh is a change again and reaches
            // this listener.
            feature.isRefresh(false);
            Build();
        });
        // Claims of every kind arrive here, and Leave passes over those that have no row in this
        // tab.
        Listen<IAnyClaimListener>([this](const GameEntity& quest) { Leave(quest); });
        Listen<IAnyCompleteListener>([this](const GameEntity& quest) {
            if (const auto row = rows_.find(&quest); row != rows_.end() && !IsQuestClaimed(quest))
                row->second->SetSiblingIndex(0);
        });
        Build();
    }

    /// The row shows its tick. It leaves when nothing is left to claim: until then, no row moves under the finger of a
    /// player who claims one after the other.
    void Leave(const GameEntity& quest)
    {
        const auto row = rows_.find(&quest);
        if (row == rows_.end()) return;
        leaving_.push_back(row->second);
        // With three rewards waiting, the first two claims only add their rows to the list. The
        // third finds nothing claimable and sends all three rows off together.
        if (std::ranges::any_of(quests().entities(), [](const GameEntity* one) { return IsQuestClaimable(*one); }))
            return;
        // The list is emptied as it is read, so the next claim starts a new one and no row is
        // moved twice.
        for (host::Object* done : std::exchange(leaving_, {})) MoveToEnd(*done);
    }
    /// The row fades, and the others close the gap.
    void MoveToEnd(host::Object& done)
    {
        // The wait is a little longer than the 0.3 seconds in which Tap lets the tick appear, so
        // the tick is complete before the row fades.
        constexpr float kTickSeconds = 0.35f, kFadeSeconds = 0.1f, kCloseSeconds = 0.2f;
        auto& look = *done.get<host::CanvasGroup>();
        const host::Vec2 size = done.size();
        const float gap = content_->get<host::Column>()->gap();
        host::Sequence(done)
            .Wait(kTickSeconds)
            .Append(host::FadeTo(look, 0, kFadeSeconds))
            .Append(host::Change(done, size.y, -gap, kCloseSeconds,
                                 [&done, size](float height) {
                                     done.SetSize({size.x, height});
                                 }))
            .Call([this, &done, &look, size] {
                // The row is used again below the separator, so it needs its former size and
                // opacity back. The separator may have been hidden until now, when this is the
                // first claimed quest.
                done.SetSize(size);
                look.alpha = 1;
                doneSeparator_->SetActive(true);
                done.SetLastSibling();
            });
    }

    void Build()
    {
        for (const auto& former : content_->children())
            former->SetActive(false); // they would keep their room for a frame
        content_->DestroyChildren();
        // The rows and the timers' callbacks point to objects that were just destroyed, so all of
        // these lists are emptied along with the children.
        rows_.clear();
        leaving_.clear();
        countdowns_.clear();

        AddQuests(IsQuestClaimable);
        AddQuests([](const GameEntity& quest) { return !IsQuestClaimable(quest) && !IsQuestClaimed(quest); });
        for (const QuestBatch& batch : HowManyQuestBatchesAreUpcomingWhen(contexts().game)) AddUpcoming(batch);
        // Upcoming quests have no entry in the map, so growth after this point can only come from
        // claimed quests. With 5 rows here and 7 at the end, two are done and the separator is
        // shown.
        const size_t open = rows_.size();
        doneSeparator_ = &Add("season/quests/separator");
        doneSeparator_->get<LabeledSeparator>()->SetText(Translate("Events/CompletedQuests"));
        AddQuests(IsQuestClaimed);
        doneSeparator_->SetActive(rows_.size() > open);
    }
    host::Object& Add(std::string_view templateId)
    {
        return host::Instantiate(*host::FindTemplate(templateId), &*content_);
    }
    ecs::Group<GameEntity>& quests()
    {
        // Init reads the reward of each quest, so a quest is left out until
        // SlayerSeasonQuestRewardSetupSystem has given it one.
        return contexts().game.GetGroup(ecs::AllOf(GameMatcher::SlayerSeasonQuest(), GameMatcher::Reward()));
    }
    void AddQuests(bool (*isMeant)(const GameEntity&))
    {
        for (GameEntity& quest : quests()) {
            if (!isMeant(quest)) continue;
            rows_[&quest] = &Add("SlayerSeasonQuestUiView");
            rows_[&quest]->get<SlayerSeasonQuestUiView>()->Init(quest);
        }
    }
    void AddUpcoming(const QuestBatch& batch)
    {
        // The callbacks below keep a reference to this timer. It stays valid when more batches are
        // added, because a deque does not move its elements when it grows at the end; a vector
        // would.
        Timer& countdown = countdowns_.emplace_back(batch.dateUtc, 1000, true);
        const auto show = [&countdown, separator = Add("season/quests/separator").get<LabeledSeparator>()](auto...) {
            // Never below one second, so that the text does not show zero or a negative time in
            // the moment before the new quests appear.
            const std::string left = Format(std::max(countdown.remainingTime(), host::TimeSpan::Seconds(1)), 2);
            separator->SetText(Translate("Events", "NewQuestsIn", Colorize(left, DefaultColors::Green)));
        };
        countdown.OnStarted = show;
        countdown.OnElapsed = show;
        countdown.StartTimerAsync();
        // Pass quests come first within a day. The rows name no quest, because the type is not
        // drawn before the day has come.
        for (const bool isPass : {true, false})
            for (const SlayerSeasonQuestSeed& seed : QuestSlayerQuestsConfig().QuestSeeds)
                if (seed.Day == batch.day && seed.IsPassQuest == isPass)
                    Add(isPass ? "season/quests/upcoming_pass_quest" : "season/quests/upcoming_quest");
    }

    host::Child<host::Object> content_{*this, "Content"};
    std::map<const GameEntity*, host::Object*> rows_; // the keys are only used for finding a row
    std::vector<host::Object*> leaving_;              // claimed, and still at their places
    std::deque<Timer> countdowns_;
    host::Object* doneSeparator_ = nullptr;
};

HOST_BEHAVIOUR(SlayerSeasonQuestUiView);
HOST_BEHAVIOUR(SlayerSeasonsQuestsUiView);

} // namespace
