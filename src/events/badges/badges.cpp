/*
 * Counts the event results a player has earned and turns the counts into a bonus on three stats.
 * At start, one system makes the stat sources and another the badges, which it fills from the past
 * events of the savegame. Later claims of the last story quest or of a badge reward pass through
 * `CountBadge`, which raises the matching counts. A changed count has the multiplier of the
 * sources worked out anew, and the game mode decides whether they apply.
 */
#include "events/badges/badges.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "ecs/bases.h"
#include "savegame/records/savegame.h"

namespace {

constexpr int32_t kBoardTiers = 3;

/// The badges, without the rewards, which have `EventBadge` as well.
ecs::Group<GameEntity>& AllBadges(GameContext& game)
{
    return game.GetGroup(ecs::AllOf(GameMatcher::EventBadge()).NoneOf(GameMatcher::RewardType()));
}

/// One result of this tier.
void CountBadge(GameContext& game, std::string_view eventName, int32_t tier)
{
    if (EventNames::IsRaceEvent(eventName)) eventName = EventNames::Race; // old savegames have badges of RaceSeason
    // Levels up to the tier go up by one: tier 3 of a board raises levels 1, 2 and 3, tier 1 only
    // the first. A badge without `Level` passes as level 1, and tier 0 counts nothing.
    for (GameEntity& badge : AllBadges(game))
        if (badge.eventBadge() == eventName && badge.levelOr(1) <= tier) badge.ReplaceCount(badge.countOr(0) + 1);
}

struct BadgeFeatureSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        std::vector<GameEntityRef> sources;
        for (StatType stat :
             {StatType::UnitHealthMultiplier, StatType::UnitDamageMultiplier, StatType::StrongholdHealth}) {
            GameEntity& source = game.CreateEntity();
            source.AddStatId({stat});
            source.isBadge(true);
            sources.emplace_back(source);
        }
        GameEntity& feature = game.CreateEntity();
        feature.AddFeature(Features::Badges);
        feature.AddChildRefs(std::move(sources));
    }
};

struct BadgeCreateSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const std::string_view story : EventNames::EventStories) {
            GameEntity& badge = Create(story);
            const PastEventSavegame* best = GetBestStoryEventWin(game, story);
            const auto run = best ? best->EventStoryCompletionSavegame : std::nullopt;
            // Without a win the badge starts at Normal, so that a later win has a prestige to be
            // compared with. `TimeSpan` stays absent until a time is known.
            badge.AddPrestige(run ? run->Prestige.value_or(Prestige::Normal) : Prestige::Normal);
            if (const auto time = TryGetStoryEventCompletionTime(run)) badge.AddTimeSpan(*time);
        }
        Create(EventNames::SlayerSeason);
        for (const char* board : {EventNames::Race, EventNames::VanguardLeagues})
            for (int32_t tier = 1; tier <= kBoardTiers; ++tier) Create(board).AddLevel(tier);
        // Must come after the `Create` calls: `CountBadge` only raises badges that exist and drops
        // a result without a matching one.
        for (const auto& past : game.gameSavegame()->EventsSavegame.PastEvents)
            CountBadge(game, past->EventName, past->BadgeTier);
    }
    GameEntity& Create(std::string_view eventName)
    {
        GameEntity& badge = game.CreateEntity();
        badge.AddEventBadge(std::string(eventName));
        return badge;
    }
};

/// Reacts to the last quest. Its reward is claimed later in the frame, and in the next one the story may be over.
struct EventStoryBadgeRewardClaimSystem final : GameReaction {
    explicit EventStoryBadgeRewardClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& quest) const override
    {
        return quest.hasEventQuestType(EventQuestType::CompleteAllQuests);
    }
    // The quests themselves are not looked at: the record of the story tells which badge is meant,
    // and one run counts one result.
    void Execute(GameEntities) override
    {
        const GameEntity* story = TryGetStoryEventEntity(game);
        const EventSavegame* record = story ? GetEventSavegameUntilStopped(*story) : nullptr;
        if (!record || !record->EventStorySavegame) return;

        const auto& run = record->EventStorySavegame->EventStoryCompletionSavegame;
        const auto time = TryGetStoryEventCompletionTime(run);
        // Counted before the time is checked, so a win without a known time still adds to the
        // badge.
        CountBadge(game, record->EventName, 1);
        if (!time) return Logger::Log("No EventStorySavegame or EventStoryCompletionSavegame found!");
        for (GameEntity& badge : AllBadges(game)) {
            if (badge.eventBadge() != record->EventName) continue;
            // An empty optional compares below any value, so a run without a prestige is never
            // harder and the dereference below is reached only with one. A harder win brings its
            // time along even if it was slower: 50 minutes on a higher prestige replace 40 on a
            // lower one.
            const bool isHarder = run->Prestige > badge.prestige();
            if (isHarder) badge.ReplacePrestige(*run->Prestige);
            if (isHarder || !badge.hasTimeSpan() || *time < badge.timeSpan()) badge.ReplaceTimeSpan(*time);
        }
    }
};

/// The tier of the badge is in the records already. Rewards are claimed later in the frame than this system runs, so it
/// reacts in the next frame, when `Claim` is gone.
struct BadgeRewardClaimSystem final : GameReaction {
    using IsEventOfKind = bool (*)(std::string_view);
    BadgeRewardClaimSystem(Contexts& all, IsEventOfKind isOfKind)
        : GameReaction(all, Added(GameMatcher::Claim())),
          isOfKind_(isOfKind)
    {}
    bool Accepts(const GameEntity& reward) const override
    {
        return reward.hasRewardType(RewardType::Badge) && reward.hasEventBadge() && isOfKind_(reward.eventBadge());
    }
    void Execute(GameEntities rewards) override
    {
        for (GameEntity* reward : rewards) {
            CountBadge(game, reward->eventBadge(), reward->levelOr(1));
            reward->isClaimed(true);
            reward->isDestroyed(true);
        }
    }
    // The same type is added three times, each with a test of its own. The tests must not overlap,
    // or one reward could be counted twice.
    const IsEventOfKind isOfKind_;
};

struct BadgeMultipliersSystem final : GameReaction {
    explicit BadgeMultipliersSystem(Contexts& all)
        : GameReaction(all, Gained(ecs::AllOf(GameMatcher::Count(), GameMatcher::EventBadge())))
    {}
    void Execute(GameEntities) override
    {
        // Summed from all counts again, so the result does not depend on which badge changed.
        // Levels add up: if a first race result of tier 3 is all there is, three counts of 1 give
        // 1 + 0.05 * 3 = 1.15.
        int32_t badges = 0;
        for (const GameEntity& badge : AllBadges(game)) badges += badge.countOr(0);
        for (GameEntity& source : game.GetGroup(GameMatcher::Badge()))
            source.ReplaceMultiplier(1 + kBadgePower * badges);
    }
};

struct BadgeApplySystem final : GameReaction {
    explicit BadgeApplySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override
    {
        // In other modes the multipliers are kept but switched off.
        for (GameEntity& source : game.GetGroup(GameMatcher::Badge()))
            source.isApply(IsGameMode(game, GameMode::Normal));
    }
};

} // namespace

BadgeFeature::BadgeFeature(Contexts& contexts)
{
    Add<BadgeFeatureSystem>(contexts);
    Add<BadgeCreateSystem>(contexts);
    Add<EventStoryBadgeRewardClaimSystem>(contexts);
    AddNamed<BadgeRewardClaimSystem>("EventRaceBadgeRewardClaimSystem", contexts, EventNames::IsRaceEvent);
    AddNamed<BadgeRewardClaimSystem>("EventVanguardLeaguesBadgeRewardClaimSystem", contexts,
                                     EventNames::IsLeaguesEvent);
    AddNamed<BadgeRewardClaimSystem>("EventSlayerSeasonBadgeRewardClaimSystem", contexts, EventNames::IsSlayerEvent);
    Add<BadgeMultipliersSystem>(contexts);
    Add<BadgeApplySystem>(contexts);
}
