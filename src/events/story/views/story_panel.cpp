// Story panel: a scene from the story, and its quests.

#include "app/translate.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "events/story/story.h"
#include "events/story/story_quests.h"
#include "events/story/views/quest_row.h"
#include "events/views/event_view.h"
#include "host/log.h"
#include "host/widgets/scroll_view.h"
#include "host/world/puppet.h"
#include "savegame/records/events.h"
#include "stats/stat_toasts.h"
#include "ui/default_colors.h"
#include "ui/landscape.h"

namespace {

/// The first and the heaviest unit of one of its ages strike in turn.
class StoryHeaderUiView final : public EventUiView {
    void Describe(host::Fields& f) override { f("Ages", ages_); }
    void Setup() override
    {
        // The index operator adds a missing event name with 0, which gives the first age. An index
        // beyond the story's ages makes at() throw.
        const AgeConfig& age = *StoryConfigOf(*event()).TimeLineConfig.Ages.at(ages_[event()->eventName()]);
        landscape_->SetMap(age.MapPrefab);
        blue_->SetUnit(host::NameInRig(age.Units.front()->UnitPrefab), host::Side::Player);
        red_->SetUnit(host::NameInRig(age.Units.back()->UnitPrefab), host::Side::Enemy);
        // One round lasts 4 s: blue strikes after 1 s, red after 3 s, and the last second makes
        // the pause before blue's next strike equal, so that there are 2 s between any two.
        duel_ = host::Sequence(object())
                    .Wait(1)
                    .Call([this] { blue_->Play("attack"); })
                    .Wait(2)
                    .Call([this] { red_->Play("attack"); })
                    .Wait(1)
                    .Repeat(host::kEndless);
    }

    host::Child<Landscape> landscape_{*this, "Landscape"};
    host::Child<host::Puppet> blue_{*this, "Blue"};
    host::Child<host::Puppet> red_{*this, "Red"};
    std::map<std::string, size_t> ages_; // by the event's name; the first unless given
    Motion duel_;
};

// The text is visible only for an active event with a known completion time. It is set again on
// completion, so a panel that is open at that moment shows the time too.
class EventStoryCompletionTimeUiView final : public EventUiView {
    void Setup() override
    {
        const EventStorySavegame* story = event()->isActiveEvent() ? TryGetStoryEventSavegame(*event()) : nullptr;
        if (story && !story->EventStoryCompletionSavegame)
            host::log().Error("EventStoryCompletionSavegame is null, this should never happen");
        Watch<ICompleteListener>(*event(), [this] {
            // The event must be active before its time is looked up; otherwise the empty value
            // hides the text.
            const auto time = event()->isActiveEvent() ? TryGetStoryEventCompletionTime(*event()) : std::nullopt;
            text_->object().SetActive(time.has_value());
            if (time)
                text_->SetText(Translate("Events", "EventCompletedIn", FormatRunTime(*time, DefaultColors::Green)));
        });
    }
    host::Child<host::Text> text_{*this, "EventCompletionTimeText"};
};

// Setup makes one row for each quest, and each row then follows its own quest. The view itself
// keeps only the title and the count up to date.
class EventPanelRewardsUiView final : public EventUiView {
    void Setup() override
    {
        // Comes before the early return, as Cleanup lets the toasts play again in every case. The
        // two calls have to stay a pair.
        LetToastsPlay(contexts().ui, false); // those of a badge would cover the title
        GameEntity& story = *event();
        if (!story.isActiveEvent()) return;
        for (GameEntity* quest : StoryQuestsOf(story)) AddQuestRow(list_->content()).Follow(story, *quest);
        Watch<ICountListener, ICompleteListener>(story, [this, &story] {
            bannerText_->SetKey(story.isComplete() ? "Events/EventCompletedVariation" : "General/Rewards");
            // Missing values read as 0, so a story without a count shows "0/" and its maximum
            // instead of failing.
            rewardCount_->SetText(host::Format("{0}/{1}", story.countOr(0), story.maxCountOr(0)));
        });
    }
    /// Only now the panel is in sight: it may have waited for its turn.
    void OnStart() override
    {
        const GameEntity* story = event();
        // The roll is for a run without any collected quest. It is left out when a change of
        // difficulty is due, because ShowPrestigeChangeUiView then scrolls the list, and the two
        // would pull against each other.
        if (story && !story->isTryShowPrestigeChange() && story->countOr(0) == 0)
            list_->Roll({0, 0.4f}, {0, 1}, 0.8f); // so that the player sees how much there is to win
    }
    void Cleanup() override { LetToastsPlayAgain(contexts().ui); }

    host::Child<host::ScrollView> list_{*this, "EventRewardsOverview"};
    host::Child<host::Text> bannerText_{*this, "BannerText/Label"};
    host::Child<host::Text> rewardCount_{*this, "RewardCount/Label"};
};

HOST_BEHAVIOUR(StoryHeaderUiView);
HOST_BEHAVIOUR(EventStoryCompletionTimeUiView);
HOST_BEHAVIOUR(EventPanelRewardsUiView);

} // namespace
