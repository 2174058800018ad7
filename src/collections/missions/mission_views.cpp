/*
 * Draws the missions on the hero's screen, on the board and in the details window, and turns taps
 * into flags on the mission entities. Views reach a mission through the references of their own
 * entity and redraw when its components change. Starting, aborting and claiming are requested by
 * setting a component, and the resulting change comes back through the listeners. A companion
 * entry refers to its companion and also to the mission it is shown for. Those references must be
 * in place before the prefab is added, because the views read them in Setup.
 */
#include "collections/missions/mission_views.h"

#include "ages/unit_picture.h"
#include "app/feature_names.h"
#include "app/numbers.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "backend/date_timers.h"
#include "collections/missions/missions.h"
#include "config/missions_config.h"
#include "currency/flying_coins.h"
#include "currency/price_button.h"
#include "currency/reward_texts.h"
#include "gacha/screens.h"
#include "host/widgets/image.h"
#include "host/widgets/layout.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/default_colors.h"
#include "ui/popup.h"
#include "ui/prefabs.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

host::Color GetColor(Difficulty difficulty)
{
    using namespace DefaultColors;
    constexpr host::Color kColors[] = {Green, LightGreen, Yellow, LightRed, Red};
    // Indexed by the enum's value, so the colours must stay in the order of Difficulty, with one
    // for each value.
    return kColors[int(difficulty)];
}

/// Between the colours of the two difficulties whose chances for one companion lie nearest below and above.
host::Color GetColor(const MissionsConfig& config, double chance)
{
    std::optional<std::pair<double, Difficulty>> lower, upper;
    for (const auto& [difficulty, mission] : config.MissionConfigs) {
        const double each = mission.SuccessChance;
        // Strict comparisons keep both bounds apart from the chance, so the division below cannot
        // be by zero.
        if (each < chance && (!lower || each > lower->first)) lower = {each, difficulty};
        if (each > chance && (!upper || each < upper->first)) upper = {each, difficulty};
    }
    // Without a smaller chance in the configuration the colour is that of Extreme, without a
    // larger one that of Easy.
    if (!lower) return GetColor(Difficulty::Extreme);
    if (!upper) return GetColor(Difficulty::Easy);
    // Example: for 0.5 between 0.4 and 0.8 the share is 0.1 / 0.4, a quarter of the way from the
    // lower to the upper colour.
    return host::Lerp(GetColor(lower->second), GetColor(upper->second),
                      float((chance - lower->first) / (upper->first - lower->first)));
}

// Makes an entry for every companion in the group, not just for those assigned; the entry views
// show or dim themselves as the assignment changes. The owner must refer to the mission, which
// each entry takes over as its MissionRef.
void AddCompanionEntries(UiEntity& owner, std::string_view templateId, std::string_view parentName)
{
    Contexts& contexts = owner.context().contexts();
    host::Object& parent = owner.gameObjectLink()->GetChild(parentName);
    for (GameEntity& companion :
         contexts.game.GetGroup(ecs::AllOf(GameMatcher::Companion(), GameMatcher::CompanionId()))) {
        UiEntity& entry = contexts.ui.CreateEntity();
        entry.AddGameEntityRef(companion);
        entry.AddMissionRef(owner.gameEntityRef());
        AddPrefab(entry, templateId, &parent).SetName(companion.companionId());
        AttachSubUi(owner, entry);
    }
}

void OpenMissionDetailsUiView(UiContext& ui, GameEntity& mission)
{
    const UiEntity& details = OpenDetails(ui, kMissionDetailsView, mission);
    // Who expected a mission that is offered taps on to choose companions, and would call back those who are away.
    if (IsMissionRunning(mission)) IgnoreFirstTaps(details, "MissionButton");
}

// Expects a mission that is complete. A lost one is marked destroyed right away; a won one is
// marked as claimed, and the coins burst from the button that was pressed.
void CollectOrDismiss(GameEntity& mission, const host::Object& button)
{
    if (!IsMissionWon(mission)) return mission.isDestroyed(true);
    mission.reward()->isParticlesSpawn(true);
    BurstFrom(*mission.reward().get(), button);
    AudioHelper::PlaySfx(&SfxConfig::RewardClaim);
    mission.isClaim(true);
}

// ---- On the hero's screen

class OpenMissionUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, kMissionBoardView); });
    }

    host::Child<PrismButton> button_{*this, "UnlockedElements"};
};

class MissionLockView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& feature = *contexts().game.GetEntityWithFeature(Features::Missions);
        unlockText_->SetText(Unlocks::GetTimeLineUnlockText(feature));
        locked_->AddClickListener([&] { OpenDetails(contexts().ui, "UnlockFeatureBannerUiView", feature); });
        // Runs for both gaining and losing the lock, so the two halves of the button swap without
        // the screen being opened again.
        Watch<ILockedListener, ILockedRemovedListener>(feature, [&] {
            unlocked_->SetActive(!feature.isLocked());
            locked_->object().SetActive(feature.isLocked());
        });
    }

    host::Child<host::Object> unlocked_{*this, "UnlockedElements"};
    host::Child<PrismButton> locked_{*this, "LockedElements"};
    host::Child<host::Text> unlockText_{*this, "TimeLineUnlockText"};
};

// ---- One fact of a mission

class MissionUiView : public UiPrismView {
protected:
    /// Only valid during Setup and in the mission's events. At a click, the mission may be gone: see OnClick.
    GameEntity& mission() const { return *entity().gameEntityRef().get(); }
    // Looks the mission up at each click and passes it on, or does nothing if the view has lost
    // its entity or the mission no longer exists. Handlers should use the argument instead of
    // holding a mission from Setup.
    void OnClick(PrismButton& button, std::function<void(GameEntity& mission)> act)
    {
        button.AddClickListener([this, act = std::move(act)] {
            if (GameEntity* mission = isLinked() ? entity().gameEntityRef().get() : nullptr) act(*mission);
        });
    }
    // Covers what a mission's display depends on: Apply gained or lost, a result, and a changed
    // chance. Completion has no listener of its own here, so the views learn of it through the
    // result.
    void WatchState(std::function<void()> show)
    {
        Watch<IApplyListener, IApplyRemovedListener, IResultListener, ISuccessChanceListener>(mission(),
                                                                                              std::move(show));
    }
};

class MissionTitleUiView final : public MissionUiView {
    void Setup() override { title_->SetText(Translate("MissionTexts", mission().missionType())); }

    host::Child<host::Text> title_{*this, "Title"};
};

class MissionDescriptionUiView final : public MissionUiView {
    void Setup() override { description_->SetText(Translate("MissionTexts", mission().missionType() + "Description")); }

    host::Child<host::Text> description_{*this, "Description"};
};

class MissionDifficultyUiView final : public MissionUiView {
    void Setup() override
    {
        text_->SetText(Translate("General", host::EnumName(mission().difficulty())));
        text_->color = GetColor(mission().difficulty());
    }

    host::Child<host::Text> text_{*this, "DifficultyText"};
};

class MissionRewardUiView final : public MissionUiView {
    void Setup() override { text_->SetText(FormatRewardString(*mission().reward().get())); }

    host::Child<host::Text> text_{*this, "RewardText"};
};

/// How long it takes, or how long it still runs.
class MissionDurationUiView final : public MissionUiView {
    void Setup() override
    {
        // Not IApplyListener: the time of a mission that starts comes a frame later.
        Watch<IRemainingSecondsListener, IApplyRemovedListener>(mission(), [this] {
            const bool isOffered = IsMissionOffered(mission());
            // An offered mission shows its full duration; otherwise the remaining seconds are
            // shown, or 0 while there are none.
            const double seconds = isOffered ? mission().duration() : double(mission().remainingSecondsOr(0));
            text_->SetText(Format(host::TimeSpan::Seconds(seconds), 2));
            caption_->SetActive(isOffered);
            hourglass_->SetActive(IsMissionRunning(mission()));
        });
    }

    host::Child<host::Object> caption_{*this, "DurationCaption"};
    host::Child<host::Object> hourglass_{*this, "Hourglass"};
    host::Child<host::Text> text_{*this, "DurationText"};
};

class MissionSuccessChanceUiView final : public MissionUiView {
    void Setup() override
    {
        // Set before watching, so that the first display of this value is not taken for a change.
        shown_ = mission().successChanceOr(0);
        Watch<ISuccessChanceListener>(mission(), [this] { Show(mission().successChanceOr(0)); });
    }
    void Show(double chance)
    {
        text_->SetText(FormatIncreaseFactorPercentage(chance, 2));
        text_->color = GetColor(*contexts().game.missionsConfig(), chance);
        if (std::exchange(shown_, chance) == chance) return;
        // Ends a punch that is still running, so that the next starts from the normal size.
        punch_.Complete();
        punch_ = host::PunchScale(text_->object(), 0.2f, 0.2f);
    }

    host::Child<host::Text> text_{*this, "SuccessChanceText"};
    double shown_ = 0;
    Motion punch_;
};

/// The row of the chosen companions. Where it gets too narrow for them, they overlap.
class MissionCompanionSelectedUiView final : public MissionUiView {
    void Setup() override
    {
        constexpr float kCellWidth = 124; // of "MissionCompanionSelectedEntry"
        // The gap is read once, before the first change, because later the row may hold a narrowed
        // one.
        WatchState([this, widestGap = row_->gap()] {
            const auto count = float(mission().hasAssignedCompanions() ? mission().assignedCompanions().size() : 0);
            const float room = row_->object().size().x - count * kCellWidth;
            // The room is shared among count - 1 gaps. In a row 600 wide, five companions leave
            // 600 - 620 = -20, so each gap is -5 and neighbours overlap by 5; three leave 228, or
            // 114 per gap, limited to the original. One companion or none would divide by 0 or -1,
            // so the original gap stays.
            row_->SetGap(count > 1 ? std::min(widestGap, room / (count - 1)) : widestGap);
        });
    }

    host::Child<host::Row> row_{*this, "SelectedCompanions"};
};

// ---- The board and its entries

class MissionFeatureUiView final : public UiPrismView {
    void Setup() override { countdown_->Init(*contexts().game.GetEntityWithFeature(Features::Missions)); }

    host::Child<RemainingSecondsView> countdown_{*this, "Countdown"};
};

// A mission on the board in its three states. Offered, it shows the difficulty and a button to
// open it; running, the info and skip buttons; complete, the result and a button to collect or
// dismiss. The chance and the companions appear once it is no longer offered.
class MissionEntryUiView final : public MissionUiView {
    void Setup() override
    {
        // Remembered before the first display, so an entry made for a mission that is already
        // complete gets no sound or stamp.
        wasRunning_ = IsMissionRunning(mission());
        WatchState([this] { Show(mission()); });
    }
    void Show(const GameEntity& mission)
    {
        const bool isOffered = IsMissionOffered(mission), isRunning = IsMissionRunning(mission);
        difficulty_->SetActive(isOffered);
        chance_->SetActive(!isOffered);
        companions_->SetActive(!isOffered);
        infoButton_->SetActive(isRunning);
        skipButton_->SetActive(isRunning);
        normalButton_->SetActive(!isRunning);
        timer_->SetActive(!mission.isComplete());
        result_->object().SetActive(mission.isComplete());
        // The result is read just for complete missions. Offered and running ones share the first
        // look, though the button it dresses is hidden while the mission runs.
        if (!mission.isComplete())
            Dress(DefaultColors::DarkGreyHighlight, kOpenColor, "General/Open");
        else if (mission.result())
            Dress(DefaultColors::LightGreenUi, kCollectColor, "General/Collect");
        else
            Dress(DefaultColors::LightRedUi, kDismissColor, "General/Dismiss");
        if (mission.isComplete()) ShowResult(mission.result());
        // Updated last, because ShowResult must still see whether the mission ran at the previous
        // display.
        wasRunning_ = isRunning;
    }
    void Dress(host::Color frame, host::Color button, const char* buttonKey)
    {
        background_->color = frame;
        buttonFace_->color = button;
        buttonText_->SetKey(buttonKey);
    }
    void ShowResult(bool isWon)
    {
        result_->SetText(ToUpper(Translate("General", isWon ? "Success" : "Fail")));
        result_->color = isWon ? DefaultColors::Green : DefaultColors::Red;
        if (!wasRunning_) return;
        // It has ended while the player was watching.
        const SfxConfig& sounds = contexts().game.audioConfig()->SfxConfig;
        AudioHelper::PlaySfx(isWon ? sounds.CardSummon : sounds.PushSkill);
        stamp_ = BounceAppearSequence(result_->object(), 2.2f, 1, 0.35f);
    }

    static constexpr host::Color kOpenColor = host::Color::Hex(0x3F7BFF);
    static constexpr host::Color kCollectColor = host::Color::Hex(0x37C750);
    static constexpr host::Color kDismissColor = host::Color::Hex(0x4A5596);
    host::Child<host::Image> background_{*this, "."};
    host::Child<host::Object> difficulty_{*this, "DifficultyText"};
    host::Child<host::Object> chance_{*this, "Chance"};
    host::Child<host::Object> companions_{*this, "SelectedCompanions"};
    host::Child<host::Object> timer_{*this, "Timer"};
    host::Child<host::Text> result_{*this, "MissionSuccessText"};
    host::Child<host::Object> infoButton_{*this, "InfoButton"};
    host::Child<host::Object> skipButton_{*this, "SkipButton"};
    host::Child<host::Object> normalButton_{*this, "NormalButton"};
    host::Child<host::Image> buttonFace_{*this, "NormalButton/Face"};
    host::Child<host::Text> buttonText_{*this, "NormalButton/Label"};
    bool wasRunning_ = false;
    Motion stamp_;
};

class MissionEntryButtonUiView final : public MissionUiView {
    void Setup() override
    {
        OnClick(*button_, [this](GameEntity& mission) {
            if (IsMissionOffered(mission)) OpenMissionDetailsUiView(contexts().ui, mission);
            if (mission.isComplete()) CollectOrDismiss(mission, button_->object());
        });
    }

    host::Child<PrismButton> button_{*this, "NormalButton"};
};

class OpenMissionDetailsButtonUiView final : public MissionUiView {
    void Setup() override
    {
        // The entry shows this button while the mission runs, so it leads to details that offer to
        // abort, where the first taps are ignored.
        OnClick(*button_, [this](GameEntity& mission) { OpenMissionDetailsUiView(contexts().ui, mission); });
    }

    host::Child<PrismButton> button_{*this, "InfoButton"};
};

/// A player without enough gems is led to the shop, and the board closes with the screen below it.
class MissionSkipButtonUiView final : public MissionUiView {
    void Setup() override { price_->Init(*mission().missionSkipRef().get(), contexts()); }

    host::Child<PriceButtonView> price_{*this, "SkipButton"};
};

// ---- The details

class MissionDetailsUiView final : public MissionUiView {
    void Setup() override
    {
        WatchState([this] { Show(mission()); });
        Watch<IGameDestroyedListener>(mission(), [this] {
            if (!mission().isDestroyed()) return;
            // Nothing more can be done with a destroyed mission, so the button goes. The window
            // closes here just for one that was still offered; otherwise it stays as it is.
            button_->object().SetActive(false);
            if (IsMissionOffered(mission())) entity().isOpen(false); // a new day has replaced it
        });
    }
    void Show(const GameEntity& mission)
    {
        // The first call passes in any case, as the window need not be open yet at that point.
        if (isShown_ && !entity().isOpen()) return; // while it closes, it stays as it was
        isShown_ = true;
        const bool isOffered = IsMissionOffered(mission);
        // Starting has a condition, a chance above 0; aborting, collecting and dismissing have
        // none.
        const bool canAct = !isOffered || mission.successChanceOr(0) > 0;
        companionSelect_->SetActive(isOffered);
        whoGoes_->SetActive(isOffered);
        result_->object().SetActive(mission.isComplete());
        button_->SetInteractable(canAct);
        buttonFace_->color = !canAct                     ? DefaultColors::DarkGrey
                             : IsMissionRunning(mission) ? DefaultColors::Red
                                                         : DefaultColors::Blue;
        if (!mission.isComplete()) return buttonText_->SetKey(isOffered ? "General/Start" : "General/Abort");
        buttonText_->SetKey(mission.result() ? "General/Collect" : "General/Dismiss");
        result_->SetKey(mission.result() ? "General/Success" : "General/Failed");
        result_->color = mission.result() ? DefaultColors::Green : DefaultColors::Red;
    }

    host::Child<host::Object> companionSelect_{*this, "CompanionSelect"};
    host::Child<host::Object> whoGoes_{*this, "WhoGoes"};
    host::Child<host::Text> result_{*this, "ResultText"};
    host::Child<PrismButton> button_{*this, "MissionButton"};
    host::Child<host::Image> buttonFace_{*this, "MissionButton/Face"};
    host::Child<host::Text> buttonText_{*this, "MissionButton/Label"};
    bool isShown_ = false;
};

class MissionDetailsButtonUiView final : public MissionUiView {
    void Setup() override
    {
        OnClick(*button_, [this](GameEntity& mission) {
            if (mission.isComplete()) return CollectOrDismiss(mission, button_->object());
            if (IsMissionRunning(mission))
                mission.isAbort(true);
            else if (mission.hasAssignedCompanions() && !mission.assignedCompanions().empty())
                mission.isApply(true);
            // Closing now also freezes the display: MissionDetailsUiView::Show ignores changes to
            // a window that is no longer open, so the button does not turn from Start to Abort
            // while it disappears.
            entity().isOpen(false);
        });
    }

    host::Child<PrismButton> button_{*this, "MissionButton"};
};

// ---- Companions

class MissionCompanionUiView : public UiPrismView {
protected:
    // Here the entity's own reference is the companion, and the mission it is shown for is in
    // MissionRef, unlike in MissionUiView.
    GameEntity& companion() const { return *entity().gameEntityRef().get(); }
    bool goesOnThisMission() const
    {
        return companion().hasAssignedMission() && companion().assignedMission() == entity().missionRef();
    }
    void WatchAssignment(std::function<void()> show)
    {
        Watch<IAssignedMissionListener, IAssignedMissionRemovedListener>(companion(), std::move(show));
    }
};

class MissionCompanionSelectEntryUiView final : public MissionCompanionUiView {
    void Setup() override
    {
        // Three looks: a free companion has the full alpha, one chosen for this mission half of
        // it, and one on another mission half of it and the extra mark.
        WatchAssignment([this] {
            overlay_->alpha = companion().hasAssignedMission() ? 0.5f : 1;
            otherMission_->SetActive(companion().hasAssignedMission() && !goesOnThisMission());
        });
        // Who leaves on a mission is missing in battle.
        Watch<IEquippedListener, IEquippedRemovedListener>(companion(),
                                                           [this] { equipped_->SetActive(companion().isEquipped()); });
        button_->AddClickListener([this] {
            // Looked up at the tap, since the mission may have gone while the entry is still
            // there. Taps count just as long as the details window is open, which keeps a closing
            // window from changing the team.
            GameEntity* mission = entity().missionRef().get();
            if (mission && FindOpenView(contexts().ui, kMissionDetailsView))
                ToggleMissionCompanion(*mission, companion());
        });
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::CanvasGroup> overlay_{*this, "Overlay"};
    host::Child<host::Object> otherMission_{*this, "OtherMission"};
    host::Child<host::Object> equipped_{*this, "EquippedLabel"};
};

/// The hand on each companion that can be chosen for the player's first mission.
class MissionHeroAssignTutorialUiView final : public MissionCompanionUiView {
    void Setup() override
    {
        // Watches this companion's assignment alone, so the hand goes once the companion is chosen
        // and can return if it is taken back. The records must show no completed mission and a
        // first one that has not been started.
        WatchAssignment([this] {
            const MissionsSavegame& missions = contexts().game.gameSavegame()->MissionsSavegame;
            tutorialIndicator_->SetActive(missions.CompletedMissionsCount == 0 && !missions.Missions.empty() &&
                                          !missions.Missions.front()->StartedMissionSavegame &&
                                          !companion().hasAssignedMission());
        });
    }

    host::Child<host::Object> tutorialIndicator_{*this, "TutorialIndicator"};
};

class MissionCompanionSelectedEntryUiView final : public MissionCompanionUiView {
    void Setup() override
    {
        // Set before watching: a companion that was already assigned is then active, and the test
        // below does not let it pop in.
        object().SetActive(goesOnThisMission());
        WatchAssignment([this] {
            if (goesOnThisMission() && !object().isActive()) {
                // A newly chosen companion goes to the end of the row, so those chosen earlier
                // keep their order.
                object().SetLastSibling();
                popIn_ = BounceAppearSequence(object(), 0, 1, 0.2f);
            }
            object().SetActive(goesOnThisMission());
        });
        GameEntity& mission = *entity().missionRef().get();
        Watch<IResultListener>(mission, [this, &mission] {
            if (IsMissionWon(mission)) picture_->ComeToLife().Rest("cheer");
        });
    }

    host::Child<UnitPicture> picture_{*this, "Picture"};
    Motion popIn_;
};

// Each final view class above has its line here; the two base classes MissionUiView and
// MissionCompanionUiView have none.
HOST_BEHAVIOUR(OpenMissionUiView);
HOST_BEHAVIOUR(MissionLockView);
HOST_BEHAVIOUR(MissionTitleUiView);
HOST_BEHAVIOUR(MissionDescriptionUiView);
HOST_BEHAVIOUR(MissionDifficultyUiView);
HOST_BEHAVIOUR(MissionRewardUiView);
HOST_BEHAVIOUR(MissionDurationUiView);
HOST_BEHAVIOUR(MissionSuccessChanceUiView);
HOST_BEHAVIOUR(MissionCompanionSelectedUiView);
HOST_BEHAVIOUR(MissionFeatureUiView);
HOST_BEHAVIOUR(MissionEntryUiView);
HOST_BEHAVIOUR(MissionEntryButtonUiView);
HOST_BEHAVIOUR(OpenMissionDetailsButtonUiView);
HOST_BEHAVIOUR(MissionSkipButtonUiView);
HOST_BEHAVIOUR(MissionDetailsUiView);
HOST_BEHAVIOUR(MissionDetailsButtonUiView);
HOST_BEHAVIOUR(MissionCompanionSelectEntryUiView);
HOST_BEHAVIOUR(MissionHeroAssignTutorialUiView);
HOST_BEHAVIOUR(MissionCompanionSelectedEntryUiView);

} // namespace

// Does nothing while there is no board. Otherwise entry and mission refer to each other; the
// mission's side is replaced, since it may still hold the entry of a board opened earlier.
void CreateMissionEntryUiView(UiContext& ui, GameEntity& mission)
{
    UiEntity* board = GetUniqueView(ui, kMissionBoardView);
    if (!board) return;
    UiEntity& entry = ui.CreateEntity();
    entry.AddGameEntityRef(mission);
    mission.ReplaceUiEntityRef(entry);
    AddPrefab(entry, "MissionEntryUiView", &board->gameObjectLink()->GetChild("MissionParent"));
    // Needs the entry's prefab, because the row for the companions is looked up inside its object.
    AddCompanionEntries(entry, "MissionCompanionSelectedEntry", "SelectedCompanions");
    AttachSubUi(*board, entry);
}

// Every companion gets two entries: one in the list to choose from, and one in the row of the
// chosen, which stays hidden until the companion is assigned to this mission.
void CreateMissionCompanionEntries(UiEntity& details)
{
    AddCompanionEntries(details, "MissionCompanionSelectEntry", "CompanionSelect");
    AddCompanionEntries(details, "MissionCompanionSelectedEntry", "SelectedCompanions");
}
