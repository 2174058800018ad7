/*
 * Draws the random rewards of both tracks from a generator seeded with the season's start, so that
 * the same season repeats the same sequence of draws. The choices are written into the shared
 * configuration objects, partly copied from the free track to the paid one, and then read out as
 * plain rewards. The roll order decides which reward takes which draw, so changing it changes the
 * rewards of a season.
 */
#include "season/track_rolls.h"

#include "app/feature_names.h"
#include "config/event_configs.h"
#include "host/random.h"
#include "season/season.h"

namespace {

using Track = std::vector<std::shared_ptr<RewardConfig>>;

const RewardTracks& GetRewardTracksConfig(const GameContext& game)
{
    const EventSlayerSeasonConfig& config = SeasonConfig(game);
    const bool isLess = game.GetEntityWithFeature(Features::SlayerLessRewards)->isActive();
    return (isLess ? config.LessFreeRewardsConfig : config.RewardTracksConfig)->RewardTracks;
}

template <class Kind>
Kind* As(const std::shared_ptr<RewardConfig>& reward)
{
    // Gives nullptr for a reward of another kind, which makes it the test for the kind as well.
    return dynamic_cast<Kind*>(reward.get());
}

/// The configuration keeps the choices of the last roll.
void ClearSelections(const Track& track)
{
    for (const auto& reward : track) {
        // A card that kept its old choice would not count as open in RollSkillsFirst and would
        // never be rolled again.
        if (auto* card = As<CardOfRarityRewardConfig>(reward)) card->SelectedCardType.reset();
        if (auto* item = As<ItemOfRarityRewardConfig>(reward)) item->SelectedItemId.clear();
    }
}

/// A paid tier gives more of the free one's reward, when both are of the same kind and rarity.
void CopySelectedRewardTypes(const Track& free, const Track& paid)
{
    // Tiers are paired by index, so the paid track needs at least as many entries as the free one.
    for (size_t i = 0; i < free.size(); ++i) {
        auto *freeCard = As<CardOfRarityRewardConfig>(free[i]), *paidCard = As<CardOfRarityRewardConfig>(paid[i]);
        if (freeCard && paidCard && freeCard->Rarity == paidCard->Rarity)
            paidCard->SelectedCardType = freeCard->SelectedCardType;
        auto *freeItem = As<ItemOfRarityRewardConfig>(free[i]), *paidItem = As<ItemOfRarityRewardConfig>(paid[i]);
        if (freeItem && paidItem && freeItem->Rarity == paidItem->Rarity)
            paidItem->SelectedItemId = freeItem->SelectedItemId;
        auto *freeSkill = As<SkillRewardConfig>(free[i]), *paidSkill = As<SkillRewardConfig>(paid[i]);
        if (freeSkill && paidSkill) paidSkill->SkillType = freeSkill->SkillType;
    }
}

void Roll(const GameContext& game, const Track& track, std::predicate<std::shared_ptr<RewardConfig>> auto isDue)
{
    for (const auto& reward : track)
        if (isDue(reward)) reward->RollRandomReward(game);
}

void RollByTrack(const GameContext& game, const Track& free, const Track& paid)
{
    // The paid track is rolled in full, even where the copy then replaces the result. Those rolls
    // still use up draws, so leaving them out would shift the later ones.
    for (const Track* track : {&free, &paid}) Roll(game, *track, [](const auto&) { return true; });
    CopySelectedRewardTypes(free, paid);
}

void RollSkillsFirst(const GameContext& game, const Track& free, const Track& paid)
{
    const auto isSkill = [](const auto& reward) { return As<SkillRewardConfig>(reward) != nullptr; };
    // A card is open only while it has no choice. Skills are not open, as they have been rolled by
    // then.
    const auto isOpen = [](const auto& reward) {
        const auto* card = As<CardOfRarityRewardConfig>(reward);
        return card ? !card->SelectedCardType : As<ItemOfRarityRewardConfig>(reward) != nullptr;
    };
    for (const Track* track : {&free, &paid}) Roll(game, *track, isSkill);
    Roll(game, free, isOpen);
    // Has to stand between the two rolls: paid cards that take over a free choice are no longer
    // open and use no draw.
    CopySelectedRewardTypes(free, paid);
    Roll(game, paid, isOpen);
}

std::vector<Reward> SelectedRewards(const Track& track)
{
    std::vector<Reward> rewards;
    // Read out right after the roll, because the next one overwrites the choices in the
    // configuration.
    for (const auto& reward : track) rewards.push_back(reward->ToReward());
    return rewards;
}

} // namespace

RolledTracks RollSlayerRewards(const GameContext& game, host::DateTime seasonStartUtc, RollOrder order)
{
    const RewardTracks& tracks = GetRewardTracksConfig(game);
    const Track& free = tracks.FreeRewardConfig.RewardConfigs;
    const Track& paid = tracks.PaidRewardConfig.RewardConfigs;
    ClearSelections(free);
    ClearSelections(paid);

    const auto ticks = uint64_t(seasonStartUtc.ticks());
    // Folds the upper half of the ticks into the lower: 0x0000000200000005 gives 5 ^ 2 = 7. The
    // whole generator is set aside and put back after the roll, so the fixed seed does not reach
    // the rest of the game's random numbers.
    const host::Random before = std::exchange(host::random(), host::Random(uint32_t(ticks ^ ticks >> 32)));
    (order == RollOrder::ByTrack ? RollByTrack : RollSkillsFirst)(game, free, paid);
    host::random() = before;
    return {SelectedRewards(free), SelectedRewards(paid)};
}
