// Timeline views: the page of the next timeline, the offer to skip to it, and the journey.

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/unit_picture.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/translate.h"
#include "config/age_config.h"
#include "currency/currencies.h"
#include "host/clock.h"
#include "host/draw/painter.h"
#include "host/language/texts.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "progression/evolve/evolve.h"
#include "progression/timelines/timelines.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/popup.h"
#include "unlocks/unlocks.h"

namespace {

/// A hero of the timeline's first age and one of its last sit in the time machine.
void ShowRiders(host::Object& machine, const TimeLineConfig& timeline)
{
    // Each seat takes the first unit of its age. The timeline needs at least one age, and its
    // first and last age at least one unit, since front() and back() have nothing to return on an
    // empty list. With a single age both seats show the same unit.
    const auto& ages = timeline.Ages;
    machine.GetChild<UnitPicture>("FirstRider").Show(*ages.front()->Units.front(), true);
    machine.GetChild<UnitPicture>("LastRider").Show(*ages.back()->Units.front(), true);
}

/// Shows the condition for the journey, and its rewards.
class TimelineUiView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("ActiveColor", activeColor_)("InactiveColor", inactiveColor_); }

    void Setup() override
    {
        GameContext& game = contexts().game;
        GameEntity& timeline = *game.currentTimeLineEntity();
        finishBattleLabel_->SetText(Translate("Timelines", "WinBattleX", GetCurrentTimeLineConfig(game).Ages.size()));
        // The index counts from 0 and this names the timeline after the present one, hence + 2: at
        // index 0 the label speaks of timeline 2.
        travelToNextTimeLineLabel_->SetText(Translate("Timelines", "TravelToTimelineX", game.currentTimeLine() + 2));
        claimButton_->AddClickListener([this] { Claim(); });
        ShowRiders(object(), GetCurrentTimeLineConfig(game));
        ShowReward();
        Watch<ICompleteListener>(timeline, [this] { Refresh(); });
    }

    // The amounts come from the same functions that the claim systems use for paying, so a change
    // to the reward rules reaches both. The rune potion stays hidden until its feature is
    // unlocked.
    void ShowReward()
    {
        const GameContext& game = contexts().game;
        const bool showsRunes = IsFeatureUnlocked(game, Features::RedPotionEvolveReward);
        const double runePotions = showsRunes ? GetTimelineRedPotionAmount(game) : 0;
        const double skillPotions = GetTimelineBluePotionAmount(game);
        const double trophies = GetTimelineTrophyAmount(contexts());
        runeReward_->SetActive(runePotions > 0);
        Show(*gemRewardLabel_, InlineSprites::SkillPotion, skillPotions);
        Show(*trophyRewardLabel_, InlineSprites::Trophy, trophies);
        rewardParent_->SetActive(runePotions + skillPotions + trophies > 0 && IsGameMode(game, GameMode::Normal));
    }
    static void Show(host::Text& label, std::string_view icon, double amount)
    {
        label.object().SetActive(amount > 0);
        label.SetText(host::Format("{0}{1}", icon, amount));
    }

    // Complete can be gained and lost while the page is open, so the widgets are set in both
    // directions: the condition shows while it is unmet, and the button takes touches and its
    // active colour once it is met.
    void Refresh()
    {
        const bool isComplete = contexts().game.currentTimeLineEntity()->isComplete();
        finishBattleLabel_->object().SetActive(!isComplete);
        claimButtonImage_->color = isComplete ? activeColor_ : inactiveColor_;
        claimButton_->SetInteractable(isComplete);
    }
    // The claim sets a flag on the timeline entity; VanguardLeaguesTimelineClaimSystem and
    // TimeLineClaimSystem react to it, pay, and start the journey. The button is switched off at
    // once, so that a second tap does not claim again meanwhile.
    void Claim()
    {
        contexts().game.currentTimeLineEntity()->isClaim(true);
        claimButton_->SetInteractable(false);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
        if (!entity().hasUpgradeTabType()) entity().isOpen(false); // a popup closes then
    }

    host::Child<PrismButton> claimButton_{*this, "ClaimButton"};
    host::Child<host::Graphic> claimButtonImage_{*this, "ClaimButton/Face"};
    host::Child<host::Object> rewardParent_{*this, "RewardParent"};
    host::Child<host::Object> runeReward_{*this, "RewardParent/RuneReward"};
    host::Child<host::Text> gemRewardLabel_{*this, "RewardParent/GemRewardLabel"};
    host::Child<host::Text> trophyRewardLabel_{*this, "RewardParent/TrophyRewardLabel"};
    host::Child<host::Text> finishBattleLabel_{*this, "FinishBattleLabel"};
    host::Child<host::Text> travelToNextTimeLineLabel_{*this, "TravelToNextTimeLineLabel"};
    host::Color activeColor_;
    host::Color inactiveColor_;
};

/// Offered to players who win without having bought anything.
class TimeLineSkipUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const double runePotions = GetTimelineRedPotionAmount(game);
        const double skillPotions = GetTimelineBluePotionAmount(game);
        const double trophies = GetTimelineTrophyAmount(contexts());
        std::string reward = FormatRunePotions(runePotions) + " " + FormatSkillPotions(skillPotions);
        if (trophies > 0) reward += host::Format(" {0}{1}", InlineSprites::Trophy, trophies);
        rewardText_->SetText(reward);
        rewardParent_->SetActive(runePotions + skillPotions + trophies > 0 && IsGameMode(game, GameMode::Normal));
        ShowRiders(object(), GetCurrentTimeLineConfig(game));
        skipButton_->AddClickListener([this] { Answer(true); });
        stayButton_->AddClickListener([this] { Answer(false); });
    }
    void Answer(bool skip)
    {
        // Both answers leave a flag on the timeline entity. Skip is turned into a claim by
        // TimeLineSkipSystem; Disabled keeps TimeLineSkipViewOpenSystem from repeating the offer
        // after the next victory.
        GameEntity& timeline = *contexts().game.currentTimeLineEntity();
        if (skip)
            timeline.isSkip(true);
        else
            timeline.isDisabled(true); // until the next age or timeline
        entity().isOpen(false);
    }

    host::Child<PrismButton> stayButton_{*this, "StayButton"};
    host::Child<PrismButton> skipButton_{*this, "SkipButton"};
    host::Child<host::Object> rewardParent_{*this, "RewardParent"};
    host::Child<host::Text> rewardText_{*this, "RewardParent/RewardText"};
};

/// Run along the picture "time-road" towards its horizon, when that covers the same rectangle.
class TimeRoadChevrons final : public host::Graphic {
public:
    TimeRoadChevrons() { catchesTouches = false; }
    void Draw(host::Painter& painter) override
    {
        constexpr host::Vec2 kPicture{1080, 1920};
        constexpr float kHorizon = 640, kNearest = 1280;   // units from the top, and from there to full size
        constexpr float kFirstDepth = 0.6f, kStep = 0.24f; // at depth 1 it has its full size
        constexpr int kCount = 24, kFading = 10;
        constexpr double kStepsASecond = 2.5;
        const host::Rect rect = object().rect();
        // The larger ratio makes the picture fill the rectangle and overflow on the other side.
        // For 1080 by 2400 the ratios are 1 and 1.25, so cover is 1.25 and all lengths below are
        // scaled by that.
        const float cover = std::max(rect.w / kPicture.x, rect.h / kPicture.y);
        // The fraction runs from 0 to 1 in 0.4 seconds, while each chevron moves one step away.
        // When it falls back to 0, chevron i + 1 takes over the place that chevron i has reached,
        // so the loop shows no jump.
        const auto run = float(std::fmod(host::clock().time() * kStepsASecond, 1));
        for (int i = 0; i < kCount; ++i) {
            const float steps = float(i) + run, depth = kFirstDepth + kStep * steps;
            // Perspective: the size shrinks with 1 / depth. Depth starts at 0.6, so the division
            // is never by zero; at depth 2 the sprite has half its size.
            const host::Vec2 size = sprite_.size() * (cover / depth);
            // With cover 1 and measured from the centre, depth 1 gives 960 - 640 - 1280 = -960,
            // the lower edge of the picture. Depth 4 gives 320 - 320 = 0, and great depths
            // approach 320, the horizon. The first depth, 0.6, gives about -1813, so a new chevron
            // enters with its foot below the edge.
            const float foot = rect.center().y + (kPicture.y / 2 - kHorizon - kNearest / depth) * cover;
            // The farthest ones fade: full opacity up to 14 steps, half at 19, none at 24, where
            // the last one would otherwise vanish abruptly as the fraction starts again.
            painter.Draw(sprite_, {rect.center().x - size.x / 2, foot, size.x, size.y},
                         color.WithAlpha(std::min(1.f, (kCount - steps) / kFading)));
        }
    }
    void Describe(host::Fields& f) override { f("Sprite", sprite_); }

private:
    host::Sprite sprite_;
};

/// The time machine drops in, bounces, and disappears. It gets dark in the former timeline, and light in the new one.
class TimelineAnimationUiView final : public UiPrismView {
    void Setup() override
    {
        // The race ended during the journey: its timelines no longer exist.
        Listen<IOpenRemovedListener>([this] { entity().isDestroyed(true); });
        const GameContext& game = contexts().game;
        // TimeLineClaimSystem has already moved the index on when it opens this view, so the
        // present timeline is the destination and index - 1 the one being left. After leaving
        // index 0 the label names timeline 2 and the riders come from config 0.
        const int32_t timeline = game.currentTimeLine();
        travelToNextTimeLineLabel_->SetText(Translate("Timelines", "TravellingToTimelineX", timeline + 1));
        const TimeLineConfig& former = GetTimeLineConfig(game, timeline - 1);
        ShowRiders(object(), former);
        ShowStrongholds(former);
        // Keeps the original colour of each graphic, because SetLight multiplies it anew at each
        // step. Multiplying the current colour instead would lose it for good once the light
        // reaches 0.
        for (host::Graphic* graphic : background_->findAll<host::Graphic>())
            landscape_.emplace_back(graphic, graphic->color);
        object().SetLastSibling();
        Animate();
    }

    void Animate()
    {
        using enum host::Ease;
        constexpr host::Vec2 kStretched{0.95f, 1.05f};
        host::Object& machine = timeMachineImage_->object();
        overlay_->alpha = 0;
        machine.SetPosition({0, 2000});
        machine.SetScale(kStretched);
        // The shadow's own opacity is kept before it is cleared; the shadow fades in up to it on
        // landing and out from it with the machine.
        const float shade = std::exchange(shadow_->color.a, 0);
        AudioHelper::PlaySfx(&SfxConfig::Evolve); // its drums end as the machine lifts off
        const auto change = [this](float seconds, auto set) {
            return host::Change(object(), 0, 1, seconds, set).With(Linear);
        };
        // Append waits for what comes before, Join runs beside it. The machine falls, bounces up
        // 100 units and lands, then turns, shrinks and fades while the light goes. The strongholds
        // are exchanged at light 0, where the change cannot be seen, and after that the light
        // returns. The evolve map opens while the overlay is still opaque.
        journey_ = host::Sequence(object())
                       .Append(host::FadeTo(*overlay_, 1, 0.3f))
                       .Append(host::MoveYTo(machine, 0, 0.4f).With(InQuad))
                       .Join(host::ScaleTo(machine, 1, 0.2f))
                       .Join(host::FadeTo(*shadow_, shade, 0.4f).With(InQuad))
                       .Append(host::MoveYTo(machine, 100, 0.2f).With(OutQuad))
                       .Join(host::ScaleTo(machine, kStretched, 0.2f).With(OutQuad))
                       .Append(host::ScaleTo(machine, 1, 0.2f).With(InQuad))
                       .Join(host::MoveYTo(machine, 0, 0.2f).With(InQuad))
                       .Append(change(2,
                                      [this, &machine, shade](float t) {
                                          // Halfway, at t = 0.5, scale and opacity are both 0.75.
                                          // The square keeps the machine visible at first and lets
                                          // it vanish quickly towards the end; the shadow loses
                                          // the same share of its own opacity.
                                          machine.SetRotation(20 * t);
                                          machine.SetScale(1 - 0.5f * t);
                                          timeMachineImage_->alpha = 1 - t * t;
                                          shadow_->color.a = shade * timeMachineImage_->alpha;
                                      }))
                       .Join(change(1,
                                    [this](float t) {
                                        travelToNextTimeLineLabel_->color.a = 1 - t;
                                        SetLight(1 - t);
                                    }))
                       .Call([this] { ShowStrongholds(GetCurrentTimeLineConfig(contexts().game)); })
                       .Append(change(1, [this](float t) { SetLight(t); }))
                       .Wait(0.1f)
                       .Call([this] { content_->SetActive(false); })
                       .Wait(0.1f)
                       .Call([this] {
                           OpenEvolveMap(contexts(), 0, 0);
                           object().SetLastSibling(); // fades out over it
                       })
                       .Append(host::FadeTo(*overlay_, 0, 0.1f))
                       .Call([this] {
                           object().SetActive(false);
                           entity().isDestroyed(true);
                       });
    }
    /// Beside the road, the first age nearest.
    void ShowStrongholds(const TimeLineConfig& timeline)
    {
        // Places without an age are switched off, and ages beyond the last place are not shown.
        // Each place is set either way, since this runs for two timelines that may differ in
        // length.
        const auto& places = strongholds_->children();
        for (size_t i = 0; i < places.size(); ++i) {
            const bool isBuilt = i < timeline.Ages.size();
            places[i]->SetActive(isBuilt);
            if (!isBuilt) continue;
            const std::string picture = timeline.Ages[i]->BasePrefab + "-intact/player/";
            places[i]->GetChild<host::Image>("Back").sprite = host::Sprite::Find(picture + "back");
            places[i]->GetChild<host::Image>("Front").sprite = host::Sprite::Find(picture + "front");
        }
    }
    void SetLight(float light)
    {
        for (const auto& [graphic, color] : landscape_) graphic->color = color * host::Color{light, light, light, 1};
    }

    host::Child<host::CanvasGroup> overlay_{*this, "Overlay"};
    host::Child<host::Object> content_{*this, "Overlay/Content"};
    host::Child<host::Object> background_{*this, "Overlay/Background"};
    host::Child<host::Object> strongholds_{*this, "Overlay/Background/Strongholds"};
    host::Child<host::CanvasGroup> timeMachineImage_{*this, "Overlay/Content/TimeMachineImage"};
    host::Child<host::Text> travelToNextTimeLineLabel_{*this, "Overlay/Content/TravelToNextTimeLineLabel"};
    host::Child<host::Graphic> shadow_{*this, "Overlay/Content/Shadow"};
    std::vector<std::pair<host::Graphic*, host::Color>> landscape_;
    Motion journey_;
};

class CurrentTimeLineLabelUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const bool isShown = !IsGameMode(game, GameMode::EventStory);
        ribbon_->SetActive(isShown);
        // Hidden first, so that the early returns below leave no difficulty on show. The label is
        // optional and is therefore tested before each use.
        if (timeLineDifficultyLabel_) timeLineDifficultyLabel_->object().SetActive(false);
        if (!isShown) return;
        currentTimelineLabel_->SetText(Translate("Timelines", "TimelineX", game.currentTimeLine() + 1));
        const double difficulty = Balancing::TimeLineDifficultyMulti(game.currentTimeLine());
        // The small margin above 1 keeps a multiplier that differs from 1 just by rounding from
        // being shown.
        if (!timeLineDifficultyLabel_ || difficulty <= 1.0001) return;
        timeLineDifficultyLabel_->object().SetActive(true);
        timeLineDifficultyLabel_->SetText(Translate("General", "DifficultyX", FormatMultiplier(difficulty, 2)));
    }

    host::Child<host::Object> ribbon_{*this, "Ribbon"};
    host::Child<host::Text> currentTimelineLabel_{*this, "CurrentTimelineLabel"};
    host::Child<host::Text> timeLineDifficultyLabel_{*this, "TimeLineDifficultyLabel", host::kOptional};
};

HOST_BEHAVIOUR(TimelineUiView);
HOST_BEHAVIOUR(TimeLineSkipUiView);
HOST_BEHAVIOUR(TimeRoadChevrons);
HOST_BEHAVIOUR(TimelineAnimationUiView);
HOST_BEHAVIOUR(CurrentTimeLineLabelUiView);

} // namespace
