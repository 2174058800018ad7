// Badge views: the banners on their rods, and the history behind each.

#include "app/feature_names.h"
#include "app/numbers.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "events/badges/badge_looks.h"
#include "events/badges/badges.h"
#include "events/boards/results.h"
#include "events/leagues/league_rewards.h"
#include "events/views/event_view.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"
#include "stats/stat_texts.h"
#include "stats/total_boosts.h"
#include "ui/colors.h"
#include "ui/default_colors.h"
#include "ui/popup.h"
#include "ui/scrolling.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

// The lookup's result is dereferenced, so templateId must name an existing template.
host::Object& AddPiece(std::string_view templateId, host::Object& parent)
{
    return host::Instantiate(*host::FindTemplate(templateId), &parent);
}

std::string GreenTime(host::TimeSpan time) { return Colorize(NoBreaking(Format(time, 2)), DefaultColors::Green); }
std::string RankText(int32_t rank) { return Translate("Events", "RankX", rank); }

/// What a result has to say beside its badge: a time, a rank, or nothing.
std::string GetAchievement(const PastEventSavegame& result)
{
    if (EventNames::IsLeaguesEvent(result.EventName)) return RankText(GetFinalLeaguesRank(result));
    // A race's text comes from its tier: 3 is first place and reads as rank 1, 2 and 1 give their
    // placement titles, and 0 gives nothing.
    if (EventNames::IsRaceEvent(result.EventName))
        return result.BadgeTier == 3 ? RankText(1) : GetLeaderboardPlacementTitle(result.BadgeTier);
    // Reached by events that are neither leagues nor races; without a completion time the text
    // stays empty.
    const auto time = TryGetStoryEventCompletionTime(result.EventStoryCompletionSavegame);
    return time ? GreenTime(*time) : "";
}

/// A banner. Its template shows one that isn't earned.
class BadgeVisual final : public host::Behaviour {
public:
    void SetBadgeData(const BadgeLook& look, bool isEarned)
    {
        constexpr float kSway = 2, kSwaySeconds = 1.5f;
        icon_->sprite = look.icon;
        name_->SetText(look.title);
        // Everything below marks a banner as earned. Without it the template's colours stay and
        // nothing sways.
        if (!isEarned) return;
        icon_->color = host::kWhite;
        banner_->color = look.color;
        name_->color = activeTextColor_;
        // A random side here and a random delay of up to one swing below keep a row of banners
        // from moving in step.
        const float side = host::looksRandom().Uniform01() < 0.5f ? -1 : 1;
        // Starts at one end of the swing and turns to the other: with side 1 from -2 to 2, then
        // back, without end.
        object().SetRotation(-kSway * side);
        sway_ = host::TurnTo(object(), kSway * side, kSwaySeconds)
                    .With(host::Ease::InOutSine)
                    .After(host::looksRandom().Uniform01() * kSwaySeconds)
                    .Repeat(host::kEndless, host::Loop::BackAndForth);
    }

private:
    void Describe(host::Fields& fields) override { fields("EventNameTextActiveColor", activeTextColor_); }

    host::Child<host::Image> banner_{*this, "BadgeBG"};
    host::Child<host::Image> icon_{*this, "BadgeIcon"};
    host::Child<host::Text> name_{*this, "EventNameText"};
    host::Color activeTextColor_;
    Motion sway_;
};

/// A banner with its count and best time; an earned one opens its history.
class BadgeDetailsButtonUiView final : public host::Behaviour {
public:
    void Setup(Contexts& contexts, GameEntity& badge)
    {
        // A badge without a count is taken as 0, which hides the chip, disables the button and
        // leaves the banner in its unearned look.
        const int32_t count = badge.countOr(0);
        visual_->SetBadgeData(GetBadgeData(contexts.game, badge), count > 0);
        countChip_->SetActive(count > 0);
        count_->SetText(host::Format("x{0}", count));
        // Without a time the label keeps what the template holds.
        if (badge.hasTimeSpan()) time_->SetText(Translate("Events", "BestTime", GreenTime(badge.timeSpan())));
        button_->SetInteractable(count > 0);
        // The closure keeps references to the UI context and the badge, so both must outlive this
        // listener. The badge is handed to the opened view through that view's own entity.
        button_->AddClickListener([&ui = contexts.ui, &badge] {
            OpenUniqueView(ui, "BadgeDetailsUiView", [&](UiEntity& details) { details.AddGameEntityRef(badge); });
        });
    }

private:
    host::Child<PrismButton> button_{*this, "."};
    host::Child<BadgeVisual> visual_{*this, "Banner"};
    host::Child<host::Object> countChip_{*this, "BadgeCount"};
    host::Child<host::Text> count_{*this, "BadgeCount/Label"};
    host::Child<host::Text> time_{*this, "EventTimeText"};
};

/// The badge that a board's result gives drops in where the event's emblem stood.
class BoardResultBadgeUiView final : public EventUiView {
    void Setup() override
    {
        const GameEntity& result = *event();
        const int32_t tier = GetResultBadgeTier(result);
        // Tier 0 means that the result gives no badge, so the emblem keeps its place and the prize
        // is hidden.
        emblem_->SetActive(tier == 0);
        prize_->SetActive(tier > 0);
        if (tier == 0) return;
        banner_->SetBadgeData(GetResultBadgeLook(contexts().game, result, tier), true);
        // Hidden by its scale, not switched off, until the sequence in OnStart lets it drop in.
        prize_->SetScale(0);
    }
    /// Only now the panel is in sight: it may have waited for its turn.
    void OnStart() override
    {
        constexpr float kWait = 0.6f; // after the game's start, the loading screen still fades
        constexpr float kFromScale = 3, kSeconds = 0.35f;
        // After the wait the prize jumps from scale 0 to 3, then shrinks to 1 in 0.35 seconds;
        // OutBack goes slightly past the target before it settles. With tier 0 the prize is
        // inactive, so none of this shows.
        entrance_ = host::Sequence(object())
                        .Wait(kWait)
                        .Call([this] { prize_->SetScale(kFromScale); })
                        .Append(host::ScaleTo(*prize_, 1, kSeconds).With(host::Ease::OutBack));
    }
    host::Child<host::Object> emblem_{*this, "Crest"};
    host::Child<host::Object> prize_{*this, "Prize"};
    host::Child<BadgeVisual> banner_{*this, "Prize/Banner"};
    Motion entrance_;
};

// Fills a scroll view with up to three rods: stories first, then slayer and race badges together,
// then leagues.
class BadgeUiView final : public UiPrismView {
    using Badges = std::vector<GameEntity*>;

    void Setup() override
    {
        AddSection(Shown(EventNames::IsEventStory, Features::Event));
        Badges second = Shown(EventNames::IsSlayerEvent, Features::SlayerSeason);
        // The two kinds share a rod, but each is tested against its own feature, so one can show
        // without the other.
        std::ranges::copy(Shown(EventNames::IsRaceEvent, Features::Race), std::back_inserter(second));
        AddSection(second);
        AddSection(Shown(EventNames::IsLeaguesEvent, Features::VanguardLeagues));
    }
    /// The badges of a kind, once it is unlocked or one of them was earned.
    Badges Shown(bool (*isOfKind)(std::string_view), const char* feature) const
    {
        GameContext& game = contexts().game;
        Badges badges;
        for (GameEntity& badge : game.GetGroup(GameMatcher::EventBadge()))
            if (!badge.hasRewardType() && isOfKind(badge.eventBadge())) badges.push_back(&badge);
        // One badge with a count is enough to show the whole kind, unearned ones included, even
        // while the feature is locked.
        return IsFeatureUnlocked(game, feature) || std::ranges::any_of(badges, &GameEntity::hasCount) ? badges
                                                                                                      : Badges();
    }
    void AddSection(const Badges& badges)
    {
        // Returns before the section is made, so that no bare rod hangs in the list.
        if (badges.empty()) return;
        host::Object& rod = AddPiece("BadgeSection", scroll_->content()).GetChild("Banners");
        for (GameEntity* badge : badges)
            AddPiece("BadgeVisual", rod).get<BadgeDetailsButtonUiView>()->Setup(contexts(), *badge);
    }
    host::Child<host::ScrollView> scroll_{*this, "Scroll"};
};

// Shows what the badge feature's entity adds in total to unit damage, unit health and stronghold
// health.
class BadgePassivesUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const std::string lines = GetTotalMultipliersString(
            game, {game.GetEntityWithFeature(Features::Badges)}, true,
            {StatType::UnitDamageMultiplier, StatType::UnitHealthMultiplier, StatType::StrongholdHealth});
        ShowBoostsSection(*passives_, lines);
    }
    host::Child<host::Object> passives_{*this, "Passives"};
};

// Explains badge power in a speech bubble. The figure is formatted from kBadgePower, so the text
// follows the constant.
class OpenBadgeInfoUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            const std::string text = Translate("Events/BadgePower") + "\n\n" +
                                     Translate("Events", "BadgePowerForEvery", FormatMultiplier3(kBadgePower)) +
                                     "\n\n" + Translate("Events/BadgePowerNotInEvent");
            // The position is read at the click, so the bubble appears where the button is by
            // then.
            OpenSpeechBubble(contexts(), text, button_->object().worldPosition());
        });
    }
    host::Child<PrismButton> button_{*this, "InfoButton"};
};

/// On the home screen, from the first event in which a badge can be earned.
class OpenBadgeUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, "BadgeUiView"); });
        // The lock of the leagues feature decides whether the button shows. Its entity is
        // dereferenced, so it must exist by now.
        GameEntity& league = *contexts().game.GetEntityWithFeature(Features::VanguardLeagues);
        // One function serves both events, because it reads the present state of the lock and not
        // which event came.
        Watch<ILockedListener, ILockedRemovedListener>(league,
                                                       [this, &league] { object().SetActive(!league.isLocked()); });
    }
    host::Child<PrismButton> button_{*this, "."};
};

// One line of a badge's history: its date, its achievement and a row of small banners.
class EventBadgeEntry final : public host::Behaviour {
public:
    void Setup(const GameContext& game, const PastEventSavegame& result, host::Color background)
    {
        background_->color = background;
        date_->SetText(FormatBadgeDate(result));
        secondary_->SetText(GetAchievement(result));
        const BadgeLook look = GetBadgeLook(game, result);
        // One small banner for each tier reached: tier 2 gives two, anything above 3 is cut to
        // three, and 0 adds none.
        for (int32_t tier = 0; tier < std::min(result.BadgeTier, 3); ++tier) {
            host::Object& cell = AddPiece("BadgeMiniVisual", *badges_);
            cell.get<host::Image>()->color = look.color;
            cell.GetChild<host::Image>("Icon").sprite = look.icon;
        }
    }

private:
    host::Child<host::Image> background_{*this, "."};
    host::Child<host::Text> date_{*this, "DateText"};
    host::Child<host::Text> secondary_{*this, "SecondaryText"};
    host::Child<host::Object> badges_{*this, "BadgeVisualParent"};
};

// The history of one badge: its best result on top, then an entry for each past result that earned
// a tier. The badge is read from the view's own entity, so the reference must be set before Setup
// runs and still point at a living badge.
class EventBadgeDetailsUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const GameEntity& badge = *entity().gameEntityRef().get();
        const std::string& name = badge.eventBadge();
        // An event without colours of its own takes Teal.
        const UiColorConfig* own = TryGetEventColorConfig(game, name);
        const host::Color background = (own ? *own : game.uiColorConfigs()->Teal).UiBackground;
        background_->color = background;
        title_->SetText(Translate("Events", "XBadges", game.eventConfigs()->GetBase(name).EventTitle.Text()));
        ShowHeaders(name);

        // Whatever isn't a league goes through GetBestStoryEventWin, slayer and race events
        // included.
        const PastEventSavegame* best =
            EventNames::IsLeaguesEvent(name) ? GetBestLeagueWin(game) : GetBestStoryEventWin(game, name);
        // Without a best result the banner has just the badge's icon, no title and the default
        // white, but it still sways as an earned one.
        mainBadge_->SetBadgeData(best ? GetBadgeLook(game, *best) : BadgeLook{"", GetBadgeData(game, badge).icon},
                                 true);
        if (best) best_->SetText(GetAchievement(*best));

        // A result of tier 0 would give an entry without banners, so it is left out.
        for (const PastEventSavegame* result : GetAllPastSavegamesForEvent(game, name))
            if (result->BadgeTier > 0)
                AddPiece("EventBadgeEntry", history_->content())
                    .get<EventBadgeEntry>()
                    ->Setup(game, *result, background);
        LerpToScrollPosition(*history_, {0, 0}, 2);
    }
    void ShowHeaders(std::string_view name)
    {
        const bool isStory = EventNames::IsEventStory(name);
        // Names what GetAchievement returns for the entries: a time for stories, a rank for
        // leagues and races. For slayer events the header keeps the template's text.
        if (!EventNames::IsSlayerEvent(name)) secondHeader_->SetKey(isStory ? "Events/CompletionTime" : "Events/Rank");
        // Small banners of a story are coloured by difficulty and those of a league by league; the
        // others look alike within one event, so their header is just the badges.
        thirdHeader_->SetKey(isStory                            ? "Events/Difficulty"
                             : EventNames::IsLeaguesEvent(name) ? "Events/League"
                                                                : "Events/Badges");
    }

    host::Child<host::Image> background_{*this, "Frame"};
    host::Child<host::Text> title_{*this, "Ribbon/Title"};
    host::Child<BadgeVisual> mainBadge_{*this, "MainBadgeVisual"};
    host::Child<host::Text> best_{*this, "Best"};
    host::Child<host::Text> secondHeader_{*this, "SecondHeaderText"};
    host::Child<host::Text> thirdHeader_{*this, "ThirdHeaderText"};
    host::Child<host::ScrollView> history_{*this, "History"};
};

HOST_BEHAVIOUR(BadgeVisual);
HOST_BEHAVIOUR(BadgeDetailsButtonUiView);
HOST_BEHAVIOUR(BoardResultBadgeUiView);
HOST_BEHAVIOUR(BadgeUiView);
HOST_BEHAVIOUR(BadgePassivesUiView);
HOST_BEHAVIOUR(OpenBadgeInfoUiView);
HOST_BEHAVIOUR(OpenBadgeUiView);
HOST_BEHAVIOUR(EventBadgeEntry);
HOST_BEHAVIOUR(EventBadgeDetailsUiView);

} // namespace
