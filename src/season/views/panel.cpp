// Season panel: the tier that comes next, and below it the tabs of the tracks and the quests.

#include "analytics/content_tracking.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "calendar/season_look.h"
#include "config/event_configs.h"
#include "currency/inline_sprites.h"
#include "events/views/event_view.h"
#include "rewards/reward_track_views.h"
#include "season/pass.h"
#include "season/season.h"
#include "season/views/skull_counter.h"
#include "ui/notifications.h"
#include "ui/unique_views.h"

namespace {

// One tab of the panel. Its badge follows the notification of the feature given to `Init`, and the
// panel tells it through `Select` whether its page is the one shown.
class SlayerSeasonTabButton final : public host::Behaviour {
public:
    // To be called once for each button, because every call adds a further click listener.
    void Init(GameEntity& feature, std::function<void()> open)
    {
        notification_->Init(feature);
        button_->AddClickListener(std::move(open));
    }
    void Select(bool selected)
    {
        // The badge of the open tab is held back, as the player is already looking at its page.
        // Deselecting lets it follow the feature again.
        notification_->ForceInactive(selected);
        selectedHighlight_->SetActive(selected);
        unselected_->SetActive(!selected); // its lower edge would be seen between the tab and the page
    }

private:
    host::Child<PrismButton> button_{*this, "."};
    host::Child<NotificationView> notification_{*this, "Badge"};
    host::Child<host::Object> selectedHighlight_{*this, "SelectedHighlight"};
    host::Child<host::Object> unselected_{*this, "Unselected"};
};

// The panel itself holds just the message, the buttons and the tabs. The page of a tab is a
// separate view entity inside `tabContainer_`, replaced on each switch, and `tab_` refers to the
// present one.
class SlayerSeasonEventPanelUiView final : public EventUiView {
    void Setup() override
    {
        GameEntity* season = event();
        // The panel can't work without tracks or a record, for example when the season runs but
        // its feature is still locked. It then removes itself before a page is opened or content
        // tracking begins.
        if (!season || !season->hasRewardTracks() || !TryGetSlayerSeasonSavegame(*season)) {
            entity().isDestroyed(true);
            return;
        }
        message_->SetText(Translate("Events", "SlayerSeasonMessage", InlineSprites::GetSkullSprite(contexts().game)));
        infoButton_->AddClickListener([this] { OpenUniqueView(contexts().ui, "SlayerSeasonInfoUiView"); });
        passButton_->AddClickListener([this] {
            // The event is asked for again at the click, since the season may have ended after the
            // panel was set up.
            if (GameEntity* shown = event()) OpenSlayerPassOffer(contexts().ui, *shown);
        });
        // The first paid tier stands for the whole track: paid tiers are locked alike when they
        // are built, so its lock tells whether the pass is still for sale. This needs at least one
        // paid tier.
        GameEntity& paidTier = *season->rewardTracks().PaidTrackRewards->rewards().front().get();
        Watch<ILockedRemovedListener>(paidTier,
                                      [this, &paidTier] { passButton_->object().SetActive(paidTier.isLocked()); });
        SetUpTabs();
        // The id is put on before the start flag, so that a reaction to the flag finds which
        // content has started.
        season->ReplaceContentId(ContentId::Create(ContentTypes::SlayerSeason));
        season->isStartContent(true);
    }

    void SetUpTabs()
    {
        // The rewards badge is the notification flag that the track systems set on this same
        // feature entity. Both entities have to exist before the panel is opened, as they are used
        // without a check.
        GameEntity& rewards = *contexts().game.GetEntityWithFeature(Features::SlayerSeason);
        GameEntity& quests = *contexts().game.GetEntityWithFeature(Features::SlayerSeasonQuests);
        rewardsTab_->Init(rewards, [this] { OpenSlayerSeasonTab(SlayerSeasonTabType::Rewards); });
        questsTab_->Init(quests, [this] { OpenSlayerSeasonTab(SlayerSeasonTabType::Quests); });
        OpenSlayerSeasonTab(SlayerSeasonTabType::Rewards);
    }
    // Replaces the page by one of the given type. A click on the tab that is already open does
    // nothing, so its page keeps its state; at the first call `tab_` is empty, so the page is
    // built.
    void OpenSlayerSeasonTab(SlayerSeasonTabType type)
    {
        if (!event() || (tab_ && tab_->hasSlayerSeasonTabType(type))) return;
        // Also the type of a panel that is destroyed in this frame: each type may exist only once.
        for (UiEntity& open : contexts().ui.GetGroup(UiMatcher::SlayerSeasonTabType())) {
            // Taken off at once, as the marked entity still exists for the rest of the frame and
            // the new page is about to get a type.
            open.RemoveSlayerSeasonTabType();
            open.isDestroyed(true);
        }
        const bool isRewards = type == SlayerSeasonTabType::Rewards;
        rewardsTab_->Select(isRewards);
        questsTab_->Select(!isRewards);

        UiEntity& tab = contexts().ui.CreateEntity();
        // Type, event and parent are set before the prefab is added, so that the page's view can
        // rely on them in its setup.
        tab.AddSlayerSeasonTabType(type);
        tab.AddEventRef(event());
        AttachSubUi(entity(), tab);
        AddPrefab(tab, isRewards ? "SlayerSeasonTracksUIView" : "SlayerSeasonQuestsUiView", &*tabContainer_);
        // Remembered for the check at the top, which compares the type of this page with the one
        // asked for.
        tab_ = tab;
    }

    host::Child<host::Text> message_{*this, "SlayerSeasonMessage"};
    host::Child<PrismButton> infoButton_{*this, "InfoButton"};
    host::Child<PrismButton> passButton_{*this, "ActivatePassButton"};
    host::Child<SlayerSeasonTabButton> rewardsTab_{*this, "RewardsTab"};
    host::Child<SlayerSeasonTabButton> questsTab_{*this, "QuestsTab"};
    host::Child<host::Object> tabContainer_{*this, "TabPanelContainer"};
    UiEntityRef tab_;
};

/// The bar shows the progress to the next tier; after the last one a tick.
class SlayerSeasonSkullCounterUiView final : public EventUiView {
    void Setup() override
    {
        // Follows the displayed amount and not the owned one, so the bar moves as the counter
        // does. Without a season it stays as it is.
        Watch<IAnyAmountDisplayedListener>([this] {
            if (GameEntity* season = event()) skulls_.Update(object(), *season);
        });
    }

    void Show(const TierProgress& progress)
    {
        // Tiers are counted from 0 but shown from 1: progress towards tier 4 shows a 5. After the
        // last tier the number is replaced by the tick, so 0 is passed.
        levelBubble_->Setup(progress.isLast ? 0 : progress.tier + 1, progress.isLast);
        // 30 of 40 skulls fill the bar to 0.75; the clamp keeps 50 of 40 at a full bar.
        fill_->fillAmount = float(std::clamp(progress.current / progress.required, 0.0, 1.0));
        progressText_->SetText(FormatTierProgress(progress));
    }
    void Celebrate() { host::PunchScale(levelBubble_->object(), 0.35f, SkullCounter::kTierSeconds, 4); }

    host::Child<RewardTrackLevelBubble> levelBubble_{*this, "TierProgressBar/LevelBubble"};
    host::Child<host::Image> fill_{*this, "TierProgressBar/Fill"};
    host::Child<host::Text> progressText_{*this, "TierProgressBar/Label"};
    SkullCounter skulls_{{0.65f, [this](const TierProgress& progress) { Show(progress); }, [this] { Celebrate(); }}};
};

/// The gems of a tier fly into a counter, which takes the title's place meanwhile.
class SlayerSeasonGemsUiView final : public UiPrismView {
    void Setup() override
    {
        // The listener hears of changes in other currencies too, such as skulls, which must not
        // hide the title.
        Listen<IAnyAmountDisplayedListener>([this](const GameEntity& currency) {
            if (currency.hasCurrency(CurrencyType::Gems)) Show();
        });
    }
    // Gems and title cross-fade in 0.15 seconds, stay for 2 and fade back in 0.15, which makes 2.3
    // seconds in all.
    void Show()
    {
        constexpr float kFade = 0.15f, kUntilAllHaveLanded = 2;
        showing_ = host::Sequence(object())
                       .Append(host::FadeTo(*gems_, 1, kFade))
                       .Join(host::FadeTo(*title_, 0, kFade))
                       .Wait(kUntilAllHaveLanded)
                       .Append(host::FadeTo(*gems_, 0, kFade))
                       .Join(host::FadeTo(*title_, 1, kFade));
    }

    host::Child<host::CanvasGroup> title_{*this, "Title"};
    host::Child<host::CanvasGroup> gems_{*this, "Gems"};
    Motion showing_;
};

/// Gives these images the look of the season.
class SlayerSeasonSeasonalUiView final : public UiPrismView {
    void Setup() override
    {
        const SeasonalSlayerSeasonConfig& look = GetSeasonalSlayerSeasonConfig(contexts().game);
        // Images are found by the names of their objects. If one is renamed in the prefab, it
        // keeps the prefab's sprite without any error.
        for (host::Image* image : object().findAll<host::Image>()) {
            if (image->object().name() == "EventIcon") image->sprite = look.EventIcon;
            if (image->object().name() == "CollectIcon") image->sprite = look.CollectIcon;
        }
    }
};

class SlayerSeasonInfoUiView final : public UiPrismView {
    void Setup() override
    {
        // The rows pop up one after another and overlap: they start at 0.2, 0.32, 0.44 seconds and
        // so on, and each takes 0.3.
        float delay = 0.2f;
        for (const auto& row : rows_->children()) {
            // Hidden right away, otherwise the row would be seen at full size until its delay is
            // over.
            row->SetScale(0);
            host::ScaleTo(*row, 1, 0.3f).With(host::Ease::OutBack).After(delay);
            delay += 0.12f;
        }
    }
    host::Child<host::Object> rows_{*this, "InfoAnimationTargets"};
};

HOST_BEHAVIOUR(SlayerSeasonTabButton);
HOST_BEHAVIOUR(SlayerSeasonEventPanelUiView);
HOST_BEHAVIOUR(SlayerSeasonSkullCounterUiView);
HOST_BEHAVIOUR(SlayerSeasonGemsUiView);
HOST_BEHAVIOUR(SlayerSeasonSeasonalUiView);
HOST_BEHAVIOUR(SlayerSeasonInfoUiView);

} // namespace
