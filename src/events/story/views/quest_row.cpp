/*
 * Fills the row of a story quest and plays the banners for quests that were just collected.
 * AddQuestRow makes a row from a template; the caller then either calls Show for a fixed picture
 * or Follow, which also watches the quest and fades the row once it has Apply.
 * RewardBannerParentView uses the same rows with Show alone, and runs their slide, the reward
 * burst and its own end on separate timed sequences that have to agree with each other.
 */
#include "events/story/views/quest_row.h"

#include "app/strings.h"
#include "app/time_text.h"
#include "currency/flying_coins.h"
#include "events/story/story.h"
#include "events/story/story_quests.h"
#include "host/scene/template.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/colors.h"
#include "ui/default_colors.h"
#include "ui/view.h"

void EventRewardVisual::Show(const GameEntity& event, const GameEntity& quest)
{
    background_->color = GetStoryColorConfig(event).UiBackgroundHighlight;
    tierText_->SetText(GetDescription(event, quest));
    rewardBox_->SetRewards(quest, &event);
}

void EventRewardVisual::Follow(GameEntity& event, GameEntity& quest)
{
    Show(event, quest);
    // The story is held as a reference that can turn empty, since it is a different entity from
    // the one watched here. The quest is the source of the event and is captured directly.
    subscriptions_.Watch<IApplyListener>(quest, [this, story = GameEntityRef(event), &quest] {
        if (story && quest.isApply()) ShowCollected(*story.get(), quest);
    });
}

void EventRewardVisual::ShowCollected(const GameEntity& event, const GameEntity& quest)
{
    background_->color = DefaultColors::Faded;
    content_->alpha = 0.3f;
    tick_->SetActive(true);
    const auto time = TryGetStoryEventCompletionTime(event);
    // The run's time belongs to the quest for completing all the others, so only that row shows
    // it, and only if a time is known.
    if (time && quest.eventQuestType() == EventQuestType::CompleteAllQuests)
        timeText_->SetText(FormatRunTime(*time, DefaultColors::Green));
}

// The template must exist and have an EventRewardVisual on it, as both are dereferenced at once.
// The row becomes a child of the list.
EventRewardVisual& AddQuestRow(host::Object& list, std::string_view templateId)
{
    return *host::Instantiate(*host::FindTemplate(templateId), &list).get<EventRewardVisual>();
}

std::string FormatRunTime(host::TimeSpan time, host::Color color)
{
    // Anything below a second is raised to one, so a run of 0.4 s does not read as zero. The 2
    // limits the text to two units, as in "24m 10s".
    const std::string text = Format(std::max(time, host::TimeSpan::Seconds(1)), 2);
    return Materialize(Colorize(NoBreaking(text), color), FontMaterials::BalooOutline);
}

namespace {

/// A banner for each quest that was just collected slides through the screen: first with its reward, then with a tick.
class RewardBannerParentView final : public UiPrismView {
    void Setup() override
    {
        // The place is found before any banner is added, as it depends on the parents that are
        // already on the screen.
        FindPlace();
        float top = 0;
        for (const GameEntityRef& quest : entity().gameEntityRefs()) {
            EventRewardVisual& banner = AddQuestRow(*banners_, "events/story/quest_banner");
            banner.Show(*entity().eventRef().get(), *quest.get());
            Slide(banner, top);
            // They are granted later in this frame, and leave the banner once it is here.
            for (const GameEntityRef& reward : quest->rewards()) {
                BurstFrom(*reward.get(), *banners_);
                // The delay equals the time of the slide, so the rewards set off when their banner
                // has arrived.
                reward->ReplaceDelay(kArrival);
            }
            top += kApart;
        }
        // Each banner takes 130 and the rim adds 30, so three of them give a height of 420. A
        // later parent reads the lower edge of this area in FindPlace, so the size has to be
        // right.
        banners_->SetSize({banners_->size().x, top + kRim});
        AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.RewardClaim);
        // These steps add up to 3.5 s, while a banner in Slide needs 3.4 s to come, change and
        // leave. Whoever lengthens one has to lengthen the other, or the banners vanish on their
        // way out.
        host::Sequence(object())
            .Wait(0.3f)
            .Append(host::FadeTo(*background_, 0.5f, 0.3f))
            .Wait(2.4f)
            .Append(host::FadeTo(*background_, 0, 0.3f))
            .Wait(0.2f)
            .Call([this] { entity().isDestroyed(true); });
        Listen<IAnyGameModeListener>([this] { entity().isDestroyed(true); }); // the main game has no such quest
    }

    /// Below the banners that came a moment ago. After a battle, there is room for a single one above VICTORY.
    void FindPlace()
    {
        host::Vec2 place = banners_->anchoredPosition();
        bool isSingle = entity().gameEntityRefs().size() == 1;
        for (const RewardBannerParentView* earlier : object().parent()->findAll<RewardBannerParentView>()) {
            if (earlier == this) continue;
            // Heights grow upwards, so the minimum is the lowest edge of all earlier parents,
            // whatever order they are found in.
            place.y = std::min(place.y, earlier->banners_->offsetMin().y);
            isSingle = false;
        }
        const GameContext& game = contexts().game;
        const bool isOutcomeShown = game.isBattleSession() && !game.isActiveBattle();
        // Measured from the upper edge, 270 above the middle is 270 minus half the height: -690 on
        // a screen 1920 high. The minimum keeps a place that is already lower.
        if (isOutcomeShown && !isSingle) place.y = std::min(place.y, kBelowOutcome - object().size().y / 2);
        banners_->SetAnchoredPosition(place);
    }

    void Slide(EventRewardVisual& banner, float top)
    {
        host::Object& row = banner.object();
        const host::Vec2 place = row.anchoredPosition() - host::Vec2{0, top};
        // Half the screen plus a full row width puts the banner out of sight on either side: 540 +
        // 900 = 1440 for a row of 900 on a screen of 1080. It enters from the left and leaves to
        // the right.
        const float outside = object().size().x / 2 + row.size().x;
        row.SetAnchoredPosition({place.x - outside, place.y});
        host::Sequence(row)
            .Append(host::SlideXTo(row, place.x, kArrival).With(host::Ease::OutBack))
            .Wait(1)
            .Call([&banner] {
                // The tick takes the place of the rewards, which by now have flown off.
                banner.rewards().SetScale(0);
                banner.tick().SetActive(true);
            })
            .Append(host::ScaleTo(banner.tick(), 1.5f, 0.2f))
            .Append(host::ScaleTo(banner.tick(), 1, 0.2f))
            .Wait(1)
            .Append(host::SlideXTo(row, place.x + outside, 0.5f).With(host::Ease::InBack));
    }

    static constexpr float kApart = 130, kRim = 30, kArrival = 0.5f;
    static constexpr float kBelowOutcome = 270; // above the middle of the screen
    host::Child<host::Object> banners_{*this, "BannerParent"};
    host::Child<host::Image> background_{*this, "BannerParent"};
};

HOST_BEHAVIOUR(RewardBannerParentView);

} // namespace

HOST_BEHAVIOUR(EventRewardVisual);
