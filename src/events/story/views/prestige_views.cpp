// Prestige views: the difficulty of a run, the way to the next one, and what that will bring.

#include "app/lists.h"
#include "app/numbers.h"
#include "app/strings.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "currency/inline_sprites.h"
#include "events/story/prestige.h"
#include "events/story/story.h"
#include "events/story/story_quests.h"
#include "events/story/views/quest_row.h"
#include "events/views/event_view.h"
#include "host/scene/template.h"
#include "host/widgets/scroll_view.h"
#include "host/world/particles.h"
#include "host/world/puppet.h"
#include "relics/chests/relic_chests.h"
#include "rewards/rewards.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_texts.h"
#include "ui/animations.h"
#include "ui/bubbles.h"
#include "ui/colors.h"
#include "ui/default_colors.h"
#include "ui/popup.h"
#include "ui/scrolling.h"
#include "ui/unique_views.h"

namespace {

// An event without a prestige of its own counts as Normal, so the views here need no test for a
// first run.
Prestige PrestigeOf(const GameEntity& event) { return event.prestigeOr(Prestige::Normal); }
// The step has no upper check here. The preview button hides itself at Nightmare before it asks
// for the next difficulty.
Prestige NextPrestigeOf(const GameEntity& event) { return StepEnum(PrestigeOf(event), 1); }
std::string NameOf(Prestige prestige) { return Translate("Events", host::EnumName(prestige)); }

// The sprite's path is built from the enum name in lower case: Nightmare gives
// "ui/parts/icon-prestige-nightmare". A new difficulty therefore needs a sprite that follows this
// pattern.
host::Sprite IconOf(Prestige prestige)
{
    return host::Sprite::Find("ui/parts/icon-prestige-" + ToLower(host::EnumName(prestige)));
}

// Stats that are a chance are written as a percentage without decimals, all others as a factor
// behind an "x", with 2 passed for the decimals.
std::string FormatModifier(StatType stat, double multiplier)
{
    return IsChance(stat) ? FormatMultiplierPercentage(multiplier, 0) : "x" + FormatMultiplier(multiplier, 2);
}

/// "Enemies: x1.5 Unit damage"
std::string EnemyModifier(StatType stat, double multiplier)
{
    return Translate("General", "EnemiesHave",
                     FormatModifier(stat, multiplier) + " " + Translate("Boosts", host::EnumName(stat)));
}

/// A ribbon with the name and in the colour of a difficulty.
class PrestigeBanner final : public host::Behaviour {
public:
    void Show(Prestige prestige)
    {
        ribbon_->color = DefaultColors::Of(prestige);
        label_->SetText(NameOf(prestige));
    }

private:
    host::Child<host::Image> ribbon_{*this, "."};
    host::Child<host::Text> label_{*this, "Title"};
};

/// A new difficulty is a surprise: until its ribbon falls onto it, the old one stays.
class EventPrestigeLabelUiView final : public EventUiView {
    void Setup() override
    {
        // Only the unlocking is watched. When isTryShowPrestigeChange is cleared later, Update
        // does not run for it, so whoever clears the flag has to show the new difficulty itself,
        // as ShowPrestigeChangeUiView::Promote does with its own banner.
        Watch<IPrestigeUnlockedListener>(*event(), [this] { Update(*event()); });
    }
    void Update(const GameEntity& story)
    {
        banner_->object().SetActive(story.isPrestigeUnlocked());
        // While the change is still to be shown, the event already has the new difficulty, so one
        // step back gives the one the player knows. The flag must not be set on a run at the
        // lowest difficulty, which has nothing below it.
        banner_->Show(StepEnum(PrestigeOf(story), story.isTryShowPrestigeChange() ? -1 : 0));
    }
    host::Child<PrestigeBanner> banner_{*this, "PrestigeBanner"};
};

/// Grey until the run is finished in time; until then it shows the condition.
class StoryEventPrestigePreviewButtonUiView final : public EventUiView {
    void Setup() override
    {
        button_->AddClickListener([this] { Tap(); });
        // Unlocking, reaching the condition and completing the story each change the button's
        // visibility, its colour or its hint, so all three lead to the same full Update.
        Watch<IPrestigeUnlockedListener, IPrestigePossibleListener, ICompleteListener>(*event(),
                                                                                       [this] { Update(*event()); });
    }

    void Update(const GameEntity& story)
    {
        // Two later steps lean on this test. Below Nightmare there is a next difficulty for the
        // icon, and a complete story is let through only with a completion time, which Hint then
        // dereferences without asking again.
        const bool isShown = story.isPrestigeUnlocked() && PrestigeOf(story) < Prestige::Nightmare &&
                             (!story.isComplete() || TryGetStoryEventCompletionTime(story));
        button_->object().SetActive(isShown);
        if (!isShown) return;
        // Reached only when the button is really shown, so a hidden button does not count as seen.
        // It runs again with each later Update.
        NotePrestigeSeen(contexts(), story);
        icon_->sprite = IconOf(NextPrestigeOf(story));
        face_->color = story.isPrestigePossible() ? GetStoryColorConfig(story).ButtonActive : DefaultColors::DarkGrey;
        // The two states exclude each other: the button either pulses and opens the preview, or
        // has a hint for Tap to toggle. The hint text is filled in only for the second.
        if (story.isPrestigePossible())
            pulse_ = LoopingPulseWithDelaySequence(button_->object(), 1.05f, 1, 2, 0.12f, host::kEndless);
        else
            hint_->text().SetText(Hint(story));
    }

    // The task always comes first. A complete story adds the time of this run, an open one adds
    // the best earlier time, if there is one for the same difficulty.
    std::string Hint(const GameEntity& story) const
    {
        const auto paragraph = [](const char* key, host::TimeSpan time) {
            // The limit itself counts as in time. So the required time, which also passes through
            // here, comes out green, and so does a run that took exactly that long; anything
            // longer is red.
            const bool isInTime = time <= kRequiredTimeToPrestige;
            return Translate("Events", key,
                             FormatRunTime(time, isInTime ? DefaultColors::Green : DefaultColors::PaleRed));
        };
        const std::string task = paragraph("BeatEventTimeToPrestige", kRequiredTimeToPrestige);
        // The dereference holds because Update calls this for a complete story only when it has a
        // completion time.
        if (story.isComplete())
            return task + "\n\n" + paragraph("EventCompletedIn", *TryGetStoryEventCompletionTime(story));
        const PastEventSavegame* best = GetBestStoryEventWin(contexts().game, story.eventName());
        // A win on another difficulty cannot be compared with this run, so the hint then stays
        // with the task alone.
        if (!best || best->EventStoryCompletionSavegame->Prestige != PrestigeOf(story)) return task;
        const auto time = TryGetStoryEventCompletionTime(best->EventStoryCompletionSavegame);
        return time ? task + "\n\n" + paragraph("YourBestTime", *time) : task;
    }

    // The state is read anew at the tap, and the event may be gone by then. Without an event, or
    // before the condition is met, the tap only toggles the hint.
    void Tap()
    {
        GameEntity* story = event();
        if (story && story->isPrestigePossible()) {
            // Its button lies under the finger, and there is no way back.
            IgnoreFirstTaps(OpenUniqueView(contexts().ui, "StoryEventPrestigePreviewPanelUiView",
                                           [&](UiEntity& view) { view.AddEventRef(story); }));
            return;
        }
        hint_->Toggle();
    }

    host::Child<PrismButton> button_{*this, "PrestigeButton"};
    host::Child<host::Image> face_{*this, "PrestigeButton/Face"};
    host::Child<host::Image> icon_{*this, "PrestigeButton/Icon"};
    host::Child<HintBubbleUIView> hint_{*this, "HintBubble"};
    Motion pulse_;
};

/// What makes the enemy stronger, in one line; a tap unfolds a line for each.
class StoryPrestigeModifiersUiView final : public EventUiView {
    // Lets a template choose between the present difficulty and the next one. The field is read
    // once, in Setup, so changing it later has no effect on the lines already made.
    void Describe(host::Fields& f) override { f("ShowNextPrestige", showNextPrestige_); }
    void Setup() override
    {
        // The loop below fills the summary and the unfolding lines together, so both list the same
        // stats in the order of the enum.
        const Prestige prestige = showNextPrestige_ ? NextPrestigeOf(*event()) : PrestigeOf(*event());
        std::string summary;
        for (const StatType stat : enumValues<StatType>()) {
            const double multiplier = GetPrestigeStatMultiplier(prestige, stat);
            // A factor of 1 changes nothing and a smaller one does not make the enemy stronger, so
            // neither is listed. Critical damage is left out whatever its factor.
            if (multiplier <= 1 || stat == StatType::CriticalDamage) continue;
            const std::string icon = InlineSprites::GetInlineSprite(contexts().game, stat);
            // The three spaces go before each entry but the first, so that the summary neither
            // begins nor ends with a gap.
            summary += (summary.empty() ? "" : "   ") + icon + FormatModifier(stat, multiplier);
            host::Instantiate(*host::FindTemplate("events/story/modifier_entry"), &*details_)
                .get<host::Text>()
                ->SetText(icon + " " + EnemyModifier(stat, multiplier));
        }
        summary_->SetText(summary);
        // With no stat raised there is nothing to unfold, so the whole button goes, and its
        // summary and chevron with it.
        toggleButton_->object().SetActive(!summary.empty());
        toggleButton_->AddClickListener([this] { Toggle(); });
    }
    void Toggle()
    {
        isUnfolded_ = !isUnfolded_;
        chevron_->SetRotation(isUnfolded_ ? 180 : 0);
        // Only the height is scaled; the width stays at 1. Unfolding takes 0.25 s and folding half
        // of that. Setup does not scale the details, so the template has to bring them folded, to
        // match isUnfolded_ being false at first.
        unfolding_ = host::ScaleTo(*details_, {1, isUnfolded_ ? 1.f : 0.f}, isUnfolded_ ? 0.25f : 0.125f);
    }

    host::Child<PrismButton> toggleButton_{*this, "Modifiers"};
    host::Child<host::Text> summary_{*this, "Modifiers/Summary"};
    host::Child<host::Object> chevron_{*this, "Modifiers/Chevron"};
    host::Child<host::Object> details_{*this, "ModifierDetails"};
    bool showNextPrestige_ = false;
    bool isUnfolded_ = false;
    Motion unfolding_;
};

/// The next run as it would begin: its quests are made for this view alone.
class StoryEventPrestigePreviewPanelUiView final : public EventUiView {
    // The panel only reads the story. The difficulty it shows is passed on to the banner, the
    // picture and the quest rewards, and is never written to the event.
    void Setup() override
    {
        GameEntity& story = *event();
        const Prestige next = NextPrestigeOf(story);
        ShowPicture(StoryConfigOf(story), next);
        banner_->Show(next);
        rewardsText_->SetText(Translate("Events", "PrestigeRewards", NameOf(next)));
        ShowQuests(story, next);
        // The removal of any active event is reported here, so the panel first checks whether its
        // own is the one that is gone or no longer active, and closes only then.
        Watch<IAnyActiveEventRemovedListener>([this] {
            if (!event() || !event()->isActiveEvent()) entity().isOpen(false);
        });
    }
    void Cleanup() override
    {
        // The quests are entities in the game context and outlive the view unless they are
        // destroyed here, along with their rewards. A reference may be empty by now if its quest
        // went first.
        for (const GameEntityRef& quest : quests_)
            if (quest) DestroyWithRewards(*quest.get());
    }

    void ShowPicture(const EventStoryConfig& config, Prestige next)
    {
        // The last unit in an age's list stands for that age. Both the list of ages and the list
        // of units must have at least one entry.
        const auto heavyOf = [](const auto& age) { return host::NameInRig(age->Units.back()->UnitPrefab); };
        left_->SetUnit(heavyOf(config.TimeLineConfig.Ages.back()), host::Side::Enemy);
        right_->SetUnit(heavyOf(config.TimeLineConfig.Ages.front()), host::Side::Enemy);
        rays_->color = DefaultColors::Of(next);
        // The alpha comes after the colour, because assigning the colour replaces all of its
        // channels.
        rays_->color.a = 0.7f;
    }
    // The rewards carry the multiplier of the next difficulty, not of the running one. The quests
    // get no EventRef here, so they do not count towards the story that is still being played.
    void ShowQuests(GameEntity& story, Prestige next)
    {
        for (const EventQuestConfig& config : StoryConfigOf(story).Quests)
            quests_.emplace_back(CreateQuest(contexts().game, config, story, GetPrestigeRewardMultiplier(next)));
        // This stands between the two loops on purpose: all quests and their rewards exist by now,
        // and no row has read them yet. A row made earlier would show its rewards as they were
        // before this check.
        CheckChestRewards(contexts().game);
        for (const GameEntityRef& quest : quests_) AddQuestRow(list_->content()).Show(story, *quest.get());
    }

    host::Child<PrestigeBanner> banner_{*this, "Ribbon"};
    host::Child<host::Image> rays_{*this, "Rays"};
    host::Child<host::Puppet> left_{*this, "Left"};
    host::Child<host::Puppet> right_{*this, "Right"};
    host::Child<host::Text> rewardsText_{*this, "RewardsText/Label"};
    host::Child<host::ScrollView> list_{*this, "RewardsContainer"};
    // Held as references rather than pointers, so that Cleanup can tell whether a quest still
    // exists.
    std::vector<GameEntityRef> quests_;
};

/// The story's badge, with the skull of the next difficulty.
class StoryEventPrestigeIconUiView final : public EventUiView {
    void Setup() override
    {
        badge_->sprite = StoryConfigOf(*event()).InstancedEventConfig.EventPrestigeIcon;
        skull_->sprite = IconOf(NextPrestigeOf(*event()));
    }
    host::Child<host::Image> badge_{*this, "PrestigeIcon"};
    host::Child<host::Image> skull_{*this, "Skull"};
};

// Fills the title of the event into the disclaimer and takes the text colour from the story's
// config, so that it can differ from story to story.
class StoryEventPrestigeDisclaimerUiView final : public EventUiView {
    void Setup() override
    {
        const EventStoryConfig& config = StoryConfigOf(*event());
        text_->SetText(Translate("Events", "PrestigeDisclaimer", config.EventConfig.EventTitle.Text()));
        text_->color = config.PrestigeDisclaimerColor;
    }
    host::Child<host::Text> text_{*this, "DisclaimerText"};
};

// The tap only leaves a request on the story, isTryPrestige; the new run is not begun in this
// view. The view's entity is marked for destruction even if the event has gone meanwhile, so the
// button cannot stay behind without a story.
class StoryEventPrestigeButtonUiView final : public EventUiView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            if (GameEntity* story = event()) story->isTryPrestige(true);
            entity().isDestroyed(true);
        });
    }
    host::Child<PrismButton> button_{*this, "PrestigeButton"};
};

/// The panel of a new run: the new ribbon falls onto the old one, and the list scrolls down along the greater rewards,
/// which appear one by one.
class ShowPrestigeChangeUiView final : public EventUiView, public host::IFrame {
    static constexpr float kOldSeconds = 0.7f; ///< the overlay of the way home fades meanwhile
    static constexpr float kRowSeconds = 0.25f;

    // Without a change to show, nothing is hidden or scaled, and the panel stays as its template
    // and the other views have made it. Otherwise everything new is hidden first and brought back
    // step by step by one sequence.
    void Setup() override
    {
        GameEntity& story = *event();
        if (!story.isTryShowPrestigeChange()) return;
        const Prestige prestige = PrestigeOf(story);
        // Taken before the animation touches the banner, as the ribbon has to land at the
        // template's own scale. With a scale of 1 it jumps to 3 and falls back to 1 within 0.5 s.
        const float size = banner_->object().scale().x;
        modifiers_->SetScale(0);
        // The rows are collected once, so they must already be in the list when this runs. A row
        // added later would be neither hidden nor revealed.
        const std::vector<EventRewardVisual*> rows = list_->content().findAll<EventRewardVisual>();
        for (EventRewardVisual* row : rows) row->rewards().SetScale(0);

        host::Sequence show(object());
        show.Wait(kOldSeconds)
            .Call([this, prestige, size] {
                Promote(prestige);
                banner_->object().SetScale(3 * size);
            })
            .Append(host::ScaleTo(banner_->object(), size, 0.5f).With(host::Ease::OutBounce))
            .Join(host::ScaleTo(*modifiers_, 1, 1).With(host::Ease::OutBack));
        // Each row is revealed and followed by a wait of 0.25 s, so 12 rows take 3 s. The number
        // of quests thus sets the length of the whole show.
        for (EventRewardVisual* row : rows) show.Call([this, row] { Reveal(*row); }).Wait(kRowSeconds);
        // After the last row the list rests for a second, then returns to the first row in 0.6 s,
        // unless the player has taken over.
        show_ = show.Wait(1).Call([this, first = rows.front()] { ScrollTo(first->object(), 0.6f); });
        isLeading_ = true;
    }
    // Runs under the ribbon at the moment it becomes three times as large, so the exchange of name
    // and colour is covered by the fall. Clearing the flag here also means that a panel closed
    // during the first 0.7 s shows the change again next time.
    void Promote(Prestige prestige)
    {
        banner_->Show(prestige);
        AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.RewardClaim);
        // Only now: on the way out of the story, the panel is opened more than once.
        if (event()) event()->isTryShowPrestigeChange(false);
    }
    void Reveal(EventRewardVisual& row)
    {
        // Grows the rewards from the scale of 0 that Setup gave them. The scroll below takes as
        // long as the wait between two rows, so it ends as the next row begins.
        BounceAppearSequence(row.rewards(), 0, 1, 0.35f);
        host::Instantiate(*host::FindTemplate("events/story/puff"), &row.object()).get<host::Particles>()->Play();
        ScrollTo(row.object(), kRowSeconds);
    }
    void ScrollTo(const host::Object& row, float seconds)
    {
        // FocusOnItem gets a speed, not a duration, hence the reciprocal: 0.25 s becomes 4, and
        // 0.6 s about 1.67.
        if (isLeading_) FocusOnItem(*list_, row, 1 / seconds);
    }
    /// Once a finger has moved the list, it no longer scrolls by itself.
    void OnFrame(float) override
    {
        // The flag is not raised again after a drag, so the later calls of ScrollTo do nothing,
        // while the rows go on appearing.
        if (list_->isDragged()) isLeading_ = false;
    }

    host::Child<PrestigeBanner> banner_{*this, "PrestigeBanner"};
    host::Child<host::Object> modifiers_{*this, "Modifiers"};
    host::Child<host::ScrollView> list_{*this, "EventRewardsOverview"};
    Motion show_;
    bool isLeading_ = false;
};

HOST_BEHAVIOUR(PrestigeBanner);
HOST_BEHAVIOUR(EventPrestigeLabelUiView);
HOST_BEHAVIOUR(StoryEventPrestigePreviewButtonUiView);
HOST_BEHAVIOUR(StoryPrestigeModifiersUiView);
HOST_BEHAVIOUR(StoryEventPrestigePreviewPanelUiView);
HOST_BEHAVIOUR(StoryEventPrestigeIconUiView);
HOST_BEHAVIOUR(StoryEventPrestigeDisclaimerUiView);
HOST_BEHAVIOUR(StoryEventPrestigeButtonUiView);
HOST_BEHAVIOUR(ShowPrestigeChangeUiView);

} // namespace
