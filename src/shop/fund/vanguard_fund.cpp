/*
 * Builds a free and a paid reward track on one feature entity and derives their flags from the
 * save record, the player's age and the clock. The initialize system creates the entities; after
 * that, claims and the bought pass change the record, and UpdateFund turns the record back into
 * flags. Keep to that order: write the record first, then update. When the fund becomes hidden
 * with free rewards still open, a popup offers them, and collecting it marks their tiers as
 * claimed. The entities must exist before the other systems run, because they find the fund by its
 * feature.
 */
#include "shop/fund/vanguard_fund.h"

#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/translate.h"
#include "backend/server_time.h"
#include "config/iap_ids.h"
#include "config/vanguard_fund_config.h"
#include "currency/products.h"
#include "currency/sources.h"
#include "rewards/reward_track.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

namespace {

// Dereferences the lookup directly, so it may only be called once the initialize system has added
// the feature to its entity.
GameEntity& FundOf(const GameContext& game) { return *game.GetEntityWithFeature(Features::VanguardFund); }

/// For players from before the fund, its time begins when the record is first needed.
VanguardFundSavegame& FundRecord(const GameContext& game)
{
    // Held by reference, so a record created here lands in the savegame itself and callers that
    // write to the result change the save.
    std::optional<VanguardFundSavegame>& record = game.gameSavegame()->VanguardFundSavegame;
    if (!record) record = CreateVanguardFundSavegame();
    return *record;
}

// Makes one tier entity for each reward config and pairs it by position with an entry of
// TierUnlocks. Both tracks use the same unlock list, so the free and the paid tier with the same
// index open at the same age. TierUnlocks needs at least as many entries as the longer track has
// rewards.
GameEntity& CreateFundTrack(GameContext& game, const VanguardFundConfig& config, const RewardsConfig& rewards)
{
    std::vector<GameEntityRef> tiers;
    for (const auto& rewardConfig : rewards.RewardConfigs) {
        GameEntity& reward = rewardConfig->CreateRewardEntity(game);
        reward.AddCurrencySource(CurrencySources::GemSources::VanguardFundRewardTrack);
        // The tier is appended at the end of the loop body, so the size is the index of the tier
        // being built: for the third reward it is 2, which picks the third unlock and becomes the
        // tier's index.
        const VanguardFundConfig::TierUnlock& unlock = config.TierUnlocks.at(tiers.size());
        GameEntity& tier = game.CreateEntity();
        tier.AddIndex(int32_t(tiers.size()));
        tier.AddRequiredTimeline(unlock.RequiredTimeline);
        tier.AddRequiredAge(unlock.RequiredAge);
        tier.AddReward(reward);
        tiers.emplace_back(tier);
    }
    GameEntity& track = game.CreateEntity();
    track.AddRewards(std::move(tiers));
    return track;
}

/// Updates all flags of the fund from its record, the player's age and the date.
void UpdateFund(GameContext& game)
{
    GameEntity& fund = FundOf(game);
    GameEntity& pass = ProductOf(game, IapIds::VanguardFundPass);
    // Hidden first, so that the early return below leaves the pass off sale; the end of the
    // function shows it again if the offer runs.
    pass.isHidden(true);
    // This has to come before FundRecord, which would otherwise create a record, and so start the
    // countdown, while the fund is still locked.
    if (fund.isLocked() || !IsGameMode(game, GameMode::Normal)) return;

    const VanguardFundSavegame& record = FundRecord(game);
    const auto update = [&](const GameEntityRef& track, const std::vector<int32_t>& claimed, bool isLocked) {
        for (const GameEntityRef& tier : track->rewards()) {
            // Pairs compare the timeline first and the age only when the timelines are equal. For
            // a tier that requires timeline 1 and age 5, a player at (2, 0) has reached it, while
            // a player at (1, 4) has not.
            tier->isAffordable(std::pair(game.currentTimeLine(), game.currentAge()) >=
                               std::pair(tier->requiredTimeline(), tier->requiredAge()));
            tier->isLocked(isLocked);
            // Claims are stored as tier indexes, which are positions in the reward config.
            // Reordering the config would move a player's existing claims to other rewards.
            tier->isClaimed(std::ranges::count(claimed, tier->index()) > 0);
        }
    };
    update(fund.rewardTracks().FreeTrackRewards, record.ClaimedFreeRewards, false);
    update(fund.rewardTracks().PaidTrackRewards, record.ClaimedPaidRewards, !record.PaidTrackUnlocked);

    // Read only after both tracks are updated, because the fund's own flags below are drawn from
    // the tiers' flags.
    const std::vector<GameEntity*> tiers = TiersOf(fund);
    // The end moment itself already counts as expired. A paid track never expires, whatever the
    // date.
    const bool isExpired = !record.PaidTrackUnlocked && record.EndDateUtc <= DateTimeProvider::UtcNow();
    fund.isPremium(record.PaidTrackUnlocked);
    fund.isHidden(isExpired || std::ranges::all_of(tiers, [](const GameEntity* tier) { return tier->isClaimed(); }));
    fund.isNotification(std::ranges::any_of(tiers, [](const GameEntity* tier) { return IsTierClaimable(*tier); }));
    pass.isHidden(isExpired || record.PaidTrackUnlocked);
    // The countdown is added only while the pass is on sale, and the hasEndDate check keeps
    // repeated updates from adding it twice.
    if (!pass.isHidden() && !fund.hasEndDate()) fund.AddEndDate(record.EndDateUtc);
}

/// Ages that are reached after the end give nothing.
void CloseFreeTrack(GameContext& game)
{
    const GameEntity& fund = FundOf(game);
    // Paid tiers are left alone, so a pass that is restored after the end can still give its
    // rewards.
    for (const GameEntityRef& tier : fund.rewardTracks().FreeTrackRewards->rewards())
        if (!tier->isClaimed()) MarkTierClaimed(fund, *tier.get(), FundRecord(game));
}

// Creates the fund, its two tracks and the reward behind the pass product, then sets the first
// flags.
struct VanguardFundInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& fund = game.CreateEntity();
        fund.AddFeature(Features::VanguardFund);
        fund.AddAgeReachedUnlock(0, AgeCountUnlocks::VanguardFund);
        // Set before UpdateFund runs below, which leaves the tracks and the record alone as long
        // as the fund is locked.
        fund.isLocked(!Unlocks::ShouldBeUnlocked(fund));
        fund.isShowRemainingSeconds(true);
        fund.AddVanguardFundConfig(config_.get());
        GameEntity& free = CreateFundTrack(game, *config_, config_->RewardTracks.FreeRewardConfig);
        GameEntity& paid = CreateFundTrack(game, *config_, config_->RewardTracks.PaidRewardConfig);
        fund.AddRewardTracks(free, paid);

        GameEntity& pass = game.CreateEntity();
        // The pass claim system recognises the purchase by this reward type, not by the product.
        pass.AddRewardType(RewardType::VanguardFundPass);
        ProductOf(game, IapIds::VanguardFundPass).AddReward(pass);
        // Comes last because it reads the tracks and the pass product prepared above.
        UpdateFund(game);
    }
    // The fund entity receives only a plain pointer to the config, so this member has to keep it
    // alive while the entity is in use.
    const std::shared_ptr<const VanguardFundConfig> config_ =
        host::LoadConfig<VanguardFundConfig>("VanguardFundConfig");
};

// Connects the fund to the shared reward track claiming: it hands over the record to use and
// refreshes the flags after a claim.
struct VanguardFundTierClaimSystem final : RewardTrackClaimSystem {
    explicit VanguardFundTierClaimSystem(Contexts& all) : RewardTrackClaimSystem(all) {}
    RewardTrackSavegame* TryGetSavegame(const GameEntity& owner) override
    {
        // Null for owners other than the fund and for a locked fund. The lock is checked first, so
        // asking about a locked fund doesn't create its record.
        return owner.hasVanguardFundConfig() && !owner.isLocked() ? &FundRecord(game) : nullptr;
    }
    void HandleRewardClaimed(GameEntity&) override { UpdateFund(game); }
};

struct VanguardFundPassClaimSystem final : GameReaction {
    explicit VanguardFundPassClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& reward) const override { return reward.hasRewardType(RewardType::VanguardFundPass); }
    void Execute(GameEntities) override
    {
        // Once this is set, the update below unlocks the paid tiers, takes the pass off sale and
        // lifts the expiry. A fund that had already ended is shown again if it still has unclaimed
        // tiers.
        FundRecord(game).PaidTrackUnlocked = true;
        UpdateFund(game);
    }
};

// Each trigger stands for an input of UpdateFund: progress, game mode, time, the lock and the end
// of the countdown. A lock lost by an unrelated entity can run it too, but the flags are
// calculated anew each time, so an extra run gives the same result.
struct VanguardFundUpdateSystem final : GameReaction {
    explicit VanguardFundUpdateSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CurrentAge()), Gained(GameMatcher::CurrentTimeLine()),
                       Gained(GameMatcher::GameMode()), Gained(GameMatcher::ServerTimeStatus()),
                       Lost(GameMatcher::Locked()), Lost(GameMatcher::EndDate()))
    {}
    void Execute(GameEntities) override { UpdateFund(game); }
};

/// When the offer has run out, a message brings the free rewards that the player hasn't taken.
struct VanguardFundEndedSystem final : GameReaction {
    // The server time is a trigger as well, because the fund may become hidden while the time
    // isn't reliable yet; the check is then repeated when its status changes.
    explicit VanguardFundEndedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Hidden()), Gained(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity& fund = FundOf(game);
        if (!fund.isHidden() || fund.isPending() || !IsServerTimeInSyncAndReliable(game)) return;
        fund.isPending(true); // at most once in a run
        std::vector<GameEntityRef> rewards;
        for (const GameEntity* tier : TiersOf(fund))
            if (IsTierClaimable(*tier)) rewards.push_back(tier->reward());
        // With nothing to collect, the free track is closed at once. Otherwise that waits until
        // the message is claimed, and this system leaves the record as it is.
        if (rewards.empty()) return CloseFreeTrack(game);

        const std::string name = Translate("Shop/VanguardFund");
        GameEntity& leftovers = game.CreateEntity();
        // These are the tiers' own reward entities, not copies; the leftovers claim system finds
        // the tiers again by comparing them.
        leftovers.AddRewards(std::move(rewards));
        UiEntity& popup = ui.CreateEntity();
        popup.AddGameEntityRef(leftovers);
        popup.AddInfoMessage(std::make_shared<InfoMessagePopupData>(InfoMessagePopupData{
            name, Translate("Timelines", "VanguardFundEnded", name), Translate("General/Collect"), {}, {}}));
    }
};

/// The message's rewards count as claimed, also when the pass was restored meanwhile and the fund continues.
struct VanguardFundLeftoversClaimSystem final : GameReaction {
    explicit VanguardFundLeftoversClaimSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& reward) const override { return reward.hasRewardType(); }
    void Execute(GameEntities rewards) override
    {
        const GameEntity& fund = FundOf(game);
        for (GameEntity* tier : TiersOf(fund)) {
            // Skips tiers already recorded and tiers whose reward isn't among the entities claimed
            // now.
            if (tier->isClaimed() || std::ranges::count(rewards, tier->reward().get()) == 0) continue;
            MarkTierClaimed(fund, *tier, FundRecord(game));
            // The remaining free tiers are closed only if the fund is still over. If a restored
            // pass has brought it back, they stay open and only the collected ones are marked.
            if (fund.isHidden()) CloseFreeTrack(game);
            UpdateFund(game);
        }
    }
};

} // namespace

VanguardFundFeature::VanguardFundFeature(Contexts& contexts)
{
    Add<VanguardFundInitializeSystem>(contexts);
    Add<VanguardFundPassClaimSystem>(contexts);
    Add<VanguardFundUpdateSystem>(contexts);
    Add<VanguardFundEndedSystem>(contexts);
    Add<VanguardFundLeftoversClaimSystem>(contexts);
    contexts.app.beforeGameBarrier()->Add<VanguardFundTierClaimSystem>(contexts);
}
