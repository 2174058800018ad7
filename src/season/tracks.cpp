/*
 * Gives the running season its free and paid reward tracks and keeps them up to date until it
 * ends. A season start and the unlocking of the feature both lead to `SetupSlayerSeasonRewards`,
 * which rolls the rewards into the savegame record if they aren't stored there yet and then builds
 * the tier entities from that record. So a restart gives the same tiers, with the same ones
 * claimed. While the season runs, claims are written to that record and copied to the past event,
 * and the feature's badge follows the state of the tiers. At the end the tiers and tracks are
 * destroyed and the skulls are set for whatever season runs next.
 */
#include "season/tracks.h"

#include "app/feature_names.h"
#include "currency/sources.h"
#include "rewards/reward_rules.h"
#include "rewards/reward_track.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "season/reward_sums.h"
#include "season/season.h"
#include "season/tiers.h"
#include "season/track_rolls.h"
#include "unlocks/unlocks.h"

namespace {

struct SlayerLessRewardsInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.CreateEntity().AddFeature(Features::SlayerLessRewards); }
};

// Switches the feature on at a season start if the savegame has no activation record, or if the
// season began after the recorded moment.
struct SlayerLessRewardsOnActiveEventSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        const auto& since = game.gameSavegame()->SlayerLessRewardsSavegame;
        // The comparison is strict: a season that began exactly at the recorded moment still
        // counts as one from before the change.
        if (!since || season.startTimeRef().StartTimeUtc > since->ActivatedDateTimeUtc)
            game.GetEntityWithFeature(Features::SlayerLessRewards)->isActive(true);
    }
};

// ---- Building the tracks

/// What the player can't use yet becomes its worth in gems, for the whole season.
std::vector<Reward> Usable(Contexts& contexts, std::vector<Reward> rewards)
{
    // Works on its own copy of the list and replaces entries in place, so places, and with them
    // tier numbers, stay the same.
    for (Reward& text : rewards) {
        // The entity exists just for the unlock check, which needs an entity and not the plain
        // `Reward`. It is marked destroyed at once so that none is left over.
        GameEntity& reward = *CreateReward(contexts, text);
        if (!IsRewardTypeUnlocked(reward)) text = InGems(contexts, text);
        reward.isDestroyed(true);
    }
    return rewards;
}

// The references point into the season's savegame record, so what `CreateTrack` writes to
// `featureLocked` is saved with it. The struct is meant to live no longer than the call.
struct TrackRecord {
    const std::vector<Reward>& rewards;
    const std::vector<int32_t>& claimed;
    /// Tiers whose reward the player couldn't use yet when the track was first built.
    std::optional<std::vector<int32_t>>& featureLocked;
    bool isLocked;
};

// Builds the tier entities of one track. The first build notes which rewards the player can't use
// yet; later builds go by that note and not by the present unlocks, so a tier doesn't change from
// gems to an item in the middle of a season.
GameEntity& CreateTrack(Contexts& contexts, GameEntity& season, const TrackRecord& record)
{
    // A missing list means that the track was never built, an empty one that it was built and
    // nothing was locked. Hence the `emplace` even if no tier is added later.
    const bool isFirst = !record.featureLocked;
    if (isFirst) record.featureLocked.emplace();
    const std::span<const double> prices = TierThresholds(contexts.game);

    std::vector<GameEntityRef> tiers;
    // The shorter list sets the number of tiers: 30 rewards with 25 prices give 25 tiers, and the
    // last five rewards get none.
    for (int32_t i = 0; size_t(i) < std::min(record.rewards.size(), prices.size()); ++i) {
        GameEntity* reward = CreateReward(contexts, record.rewards[size_t(i)]);
        // Only a savegame of another version can have an unreadable reward. The tier stays, so that the others keep
        // their places.
        if (!reward) reward = CreateReward(contexts, {"currency-Gems", 0});
        if (isFirst && !IsRewardTypeUnlocked(*reward)) record.featureLocked->push_back(i);
        // Looks in the saved list, not at the unlock state. If tier 4 was noted in the first
        // build, it still becomes gems after its feature has been unlocked. Rewards that are gems
        // already need no conversion.
        if (std::ranges::count(*record.featureLocked, i) > 0 && !reward->hasCurrencyType(CurrencyType::Gems))
            TryConvertRewardToGems(*reward);
        // Comes after the conversion, so that gems made from a locked reward get this source too.
        if (reward->hasCurrencyType())
            reward->ReplaceCurrencySource(CurrencySources::GemSources::EventSlayerSeasonRewardTrack);
        // The claimed state comes from the saved tier numbers. The tier copies it from the reward
        // below, so the two agree from the start.
        reward->isClaimed(std::ranges::count(record.claimed, i) > 0);

        GameEntity& tier = contexts.game.CreateEntity();
        tier.AddIndex(i);
        tier.AddCurrencyType(CurrencyType::Skulls);
        tier.AddPrice(prices[size_t(i)]);
        tier.AddEventRef(season);
        tier.AddReward(*reward);
        tier.isLocked(record.isLocked);
        tier.isClaimed(reward->isClaimed());
        tiers.emplace_back(tier);
    }
    GameEntity& track = contexts.game.CreateEntity();
    track.AddRewards(std::move(tiers));
    return track;
}

// Can be called at a season start and at the unlock, in either order: it does nothing until there
// is a running season and an unlocked feature, and nothing again once the tracks stand.
void SetupSlayerSeasonRewards(Contexts& contexts)
{
    const auto [season, record] = GetRunningSeason(contexts.game);
    // `record` is tested first, because without a running season there is no `season` to read.
    if (!record || season->hasRewardTracks() || !IsFeatureUnlocked(contexts.game, Features::SlayerSeason)) return;
    const auto isStored = [](const std::optional<std::vector<Reward>>& track) { return track && !track->empty(); };
    // If one of the two lists is missing or empty, both are rolled again and overwritten together.
    // A record without the flag is rolled even if it has lists.
    if (!record->UseNewRewards || !isStored(record->FreeRewards) || !isStored(record->PaidRewards)) {
        // Has to be read before the flag is set below: a record without it gets the older order,
        // and from then on its stored lists are used.
        const RollOrder order = record->UseNewRewards ? RollOrder::ByTrack : RollOrder::SkillsFirst;
        const RolledTracks rolled = RollSlayerRewards(contexts.game, season->startTimeRef().StartTimeUtc, order);
        record->FreeRewards = Usable(contexts, rolled.free);
        record->PaidRewards = Usable(contexts, rolled.paid);
        record->UseNewRewards = true;
    }
    GameEntity& free = CreateTrack(
        contexts, *season, {*record->FreeRewards, record->ClaimedFreeRewards, record->FeatureLockedFreeTiers, false});
    // The free track is open from the start. The paid one has its tiers locked, all alike, unless
    // the record says that the pass was bought.
    GameEntity& paid = CreateTrack(
        contexts, *season,
        {*record->PaidRewards, record->ClaimedPaidRewards, record->FeatureLockedPaidTiers, !record->PaidTrackUnlocked});
    // Added last, when both tracks are complete, because others react to this component. It also
    // stops a second setup.
    season->AddRewardTracks(free, paid);
}

struct SlayerSeasonRewardTracksSetupOnActiveEventSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity&) override { SetupSlayerSeasonRewards(contexts); }
};

// For a season that was already running when its feature was unlocked: the setup at its start
// returned early, so it is made up for here.
struct SlayerSeasonRewardTracksSetupOnEventUnlockSystem final : GameReaction {
    explicit SlayerSeasonRewardTracksSetupOnEventUnlockSystem(Contexts& all)
        : GameReaction(all, Lost(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::SlayerSeason); }
    void Execute(GameEntities) override
    {
        // The setup may have just written new reward lists to the record, so the copy to the past
        // event comes after it.
        SetupSlayerSeasonRewards(contexts);
        if (const RunningSeason season = GetRunningSeason(game))
            CopySlayerSeasonProgressToPastEvent(game, *season.entity);
    }
};

// ---- While they stand

struct SlayerSeasonTierClaimSystem final : RewardTrackClaimSystem {
    explicit SlayerSeasonTierClaimSystem(Contexts& all) : RewardTrackClaimSystem(all) {}
    RewardTrackSavegame* TryGetSavegame(const GameEntity& owner) override
    {
        return IsSlayerSeasonEventActive(owner) ? TryGetSlayerSeasonSavegame(owner) : nullptr;
    }
    void HandleRewardClaimed(GameEntity& season) override { CopySlayerSeasonProgressToPastEvent(game, season); }
};

// Clears up after a season. The skulls are reset even if the season had no tracks, as when its
// feature stayed locked to the end.
struct SkullAndRewardsResetOnEndedSystem final : SeasonEndReaction {
    using SeasonEndReaction::SeasonEndReaction;
    void End(GameEntity& season) override
    {
        // Without calling any listener, so that no record takes it for the season's result. Another season may have
        // begun in this frame.
        const RunningSeason next = GetRunningSeason(game);
        GameEntity& skulls = *game.GetEntityWithCurrency(CurrencyType::Skulls);
        // Owned and displayed amounts are set together, so that no counter runs from the old sum
        // to the new one. A season that has already begun brings the amount of its own record;
        // otherwise it is 0.
        skulls.EditAmountOwned() = skulls.EditAmountDisplayed() = next ? next.record->SkullAmount : 0;
        if (!season.hasRewardTracks()) return;
        for (GameEntity* tier : TiersOf(season)) tier->isDestroyed(true);
        season.rewardTracks().FreeTrackRewards->isDestroyed(true);
        season.rewardTracks().PaidTrackRewards->isDestroyed(true);
    }
};

// Sets the season's badge. Which tier changed doesn't matter: the flag is worked out anew from the
// whole of both tracks, so it also goes off when the last waiting reward is taken.
struct SlayerSeasonNotificationSystem final : GameReaction {
    explicit SlayerSeasonNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Affordable()), Gained(GameMatcher::Claimed()),
                       Lost(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& tier) const override
    {
        return tier.hasPrice() && tier.hasReward() && tier.hasCurrencyType(CurrencyType::Skulls);
    }
    void Execute(GameEntities) override
    {
        const GameEntity* season = TryGetSlayerSeasonEventEntity(game);
        if (!season || !season->hasRewardTracks()) return;
        // A paid tier that was reached without the pass is affordable but locked, so it doesn't
        // light the badge until the pass is bought.
        const auto isWaiting = [](const GameEntity* tier) {
            return tier->isAffordable() && !tier->isClaimed() && !tier->isLocked();
        };
        game.GetEntityWithFeature(Features::SlayerSeason)
            ->isNotification(std::ranges::any_of(TiersOf(*season), isWaiting));
    }
};

} // namespace

void AddTrackSetupSystems(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SlayerSeasonRewardTracksSetupOnActiveEventSystem>(contexts);
    season.Add<SlayerSeasonRewardTracksSetupOnEventUnlockSystem>(contexts);
}

void AddTrackUpkeepSystems(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SlayerSeasonTierClaimSystem>(contexts);
    season.Add<SkullAndRewardsResetOnEndedSystem>(contexts);
    season.Add<SlayerSeasonNotificationSystem>(contexts);
}

SlayerLessRewardsFeature::SlayerLessRewardsFeature(Contexts& contexts)
{
    // Has to run before the start system, which fetches this entity and uses it without a check.
    Add<SlayerLessRewardsInitSystem>(contexts);
    Add<SlayerLessRewardsOnActiveEventSystem>(contexts);
}
