// Task views: the open task on the home screen.

#include "ages/unit_picture.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "host/data/enum_names.h"
#include "host/draw/icons.h"
#include "host/language/texts.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "progression/tasks/tasks.h"
#include "sound/audio.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/view.h"
#include "ui/view_proxy.h"

namespace {

/// Holds the rows. Hidden while there is none.
class TasksUiView final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyTaskEntryUiListener, IAnyTaskEntryUiRemovedListener>([this] { Update(); });
    }
    // Rows are entities of their own, so the panel takes them along when it goes. This covers rows
    // that have already lost their task and are fading out, too.
    void Cleanup() override
    {
        for (UiEntity& row : contexts().ui.GetGroup(UiMatcher::TaskEntryUi())) {
            if (row.isDestroyed()) continue;
            UnlinkView(row);
            row.isDestroyed(true);
        }
    }
    void Update() { panel_->SetActive(!contexts().ui.GetGroup(UiMatcher::TaskEntryUi()).isEmpty()); }

    host::Child<host::Object> panel_{*this, "DailyTasksParent"};
};

// One row, tied to two entities: its own UI entity and the task it shows. The row outlives its
// task by the time it needs to fade out.
class TaskEntryUiView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("HighlightColor", highlightColor_); }

    void Setup() override
    {
        // The reference must be on the entity before the view is set up; TryCreateTaskEntryUiViews
        // adds it before the prefab.
        GameEntity& task = *entity().gameEntityRef().get();
        task_ = task;
        // Kept before Refresh() can paint the frame in the highlight colour.
        normalColor_ = frame_->color;
        Listen<ICompleteListener>(task, [this] {
            Refresh();
            // While the row still pops in, the end of that motion starts the pulse instead. Two
            // motions would otherwise scale the same object at once.
            if (!appear_.isPlaying()) BeginPulse();
        });
        Listen<IGameDestroyedListener>(task, [this] { MakeRoom(); });
        claimButton_->AddClickListener([this] { Claim(); });
        // The language can change while the row fades out without a task, hence the test.
        host::texts().changed().Listen(object(), [this] {
            if (task_) Refresh();
        });
        icon_->sprite = host::FindIcon("task", host::EnumName(task.taskType()));
        rewardAmount_->SetText(int64_t(task.reward()->rewardAmount()));
        Watch<ITaskProgressListener>(task, [this] { Refresh(); });
        // The pulse comes back to the size at which it begins.
        appear_ = PopInSequence(object(), 0.7f, 1, 0.2f, host::Ease::OutQuad).Call([this] {
            if (task_ && task_->isComplete()) BeginPulse();
        });
    }

    /// For the next task.
    void MakeRoom()
    {
        // Without its reference the row no longer counts as showing a task, so it can't be taken
        // for the row of the next one.
        entity().RemoveGameEntityRef();
        // Both motions scale this object and would work against the shrinking below.
        appear_.Kill();
        pulse_.Kill();
        host::Sequence(object())
            .Append(host::ScaleTo(object(), 0.6f, 0.1f))
            .Call([this] { group_->alpha = 0; })
            .Wait(1)
            .Call([this] {
                // Fetched before the entity is flagged as destroyed, because the last call still
                // needs it.
                Contexts& world = contexts();
                entity().isDestroyed(true);
                TryCreateTaskEntryUiViews(world);
            });
    }

    // Fills the whole row from the task's present state, so it can run again after a change of
    // progress, completion or language. Both the task and the tasks feature must exist.
    void Refresh()
    {
        const GameEntity& task = *task_.get();
        const GameEntity& feature = *contexts().game.GetEntityWithFeature(Features::Tasks);
        description_->SetText(GetTaskDescription(task));
        const GameEntity* unit = task.hasUnitIdx() ? contexts().game.GetEntityWithUnitProxy(task.unitIdx()) : nullptr;
        icon_->object().SetActive(!unit);
        unit_->object().SetActive(unit);
        if (unit) unit_->Show(*unit->unitConfig(), true);
        progress_->SetText(FormatNumber(task.taskProgress()) + "/" + FormatNumber(task.taskMaxProgress()));
        // A fraction of the target: 3 of 12 fills a quarter of the bar.
        bar_->fillAmount = float(task.taskProgress() / task.taskMaxProgress());
        // The count rises only when a task is collected: with two collected, the open one is
        // number 3, and stays so while it is complete.
        dailyTaskProgress_->SetText(Translate("General", "DailyTask", feature.count() + 1, feature.maxCount()));
        frame_->color = task.isComplete() ? highlightColor_ : normalColor_;
        claim_->SetActive(task.isComplete());
        claimButton_->SetInteractable(task.isComplete());
    }
    void BeginPulse() { pulse_ = LoopingPulseWithDelaySequence(object(), 1.1f, 1, 3, 0.1f, host::kEndless); }

    void Claim()
    {
        if (!task_ || !task_->isComplete()) return;
        // The burst reads the reward from the task, so it comes before the claim, which leads to
        // the task's destruction.
        BurstFrom(*task_->reward().get(), *gem_);
        task_->isClaim(true);
        pulse_.Kill();
        // The pulse may have been stopped at any size up to 1.1.
        object().SetScale(1);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<PrismButton> claimButton_{*this, "."};
    host::Child<host::Graphic> frame_{*this, "Frame"};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<UnitPicture> unit_{*this, "Unit"}; // instead, when the task names it
    host::Child<host::Text> description_{*this, "Description"};
    host::Child<host::Text> dailyTaskProgress_{*this, "DailyTaskProgress"};
    host::Child<host::Image> bar_{*this, "Bar/Fill"};
    host::Child<host::Text> progress_{*this, "Bar/Label"};
    host::Child<host::Object> gem_{*this, "Gem"};
    host::Child<host::Text> rewardAmount_{*this, "RewardAmount"};
    host::Child<host::Object> claim_{*this, "Claim"};
    host::Color highlightColor_;
    host::Color normalColor_;
    // Tested before use wherever the task may be gone already.
    GameEntityRef task_;
    Motion appear_;
    Motion pulse_;
};

HOST_BEHAVIOUR(TasksUiView);
HOST_BEHAVIOUR(TaskEntryUiView);

} // namespace
