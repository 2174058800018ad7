/*
 * Grants the paid half of a season, prompts the player to buy it, and hands out the dungeon keys
 * that come with it. At setup, one reward entity is tied to the store's product; a `Claim` on that
 * reward goes either to an open last-chance offer or to the running season, whose record then
 * keeps the unlocked flag that the key systems read. Two systems can show the prompt: both go
 * through one tier check, which writes to the record, and then through one opener, which decides
 * whether the view may appear.
 */
#include "season/pass.h"

#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "config/iap_ids.h"
#include "currency/products.h"
#include "home/home_screen.h"
#include "savegame/records/savegame.h"
#include "season/last_chance.h"
#include "season/season.h"
#include "season/tiers.h"
#include "ui/motion.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

GameEntity& SlayerPassProduct(const GameContext& game) { return ProductOf(game, IapIds::SlayerWeekPass0); }

bool IsSlayerPass(const GameEntity& reward) { return reward.hasRewardType(RewardType::SlayerSeasonPass); }

bool CanGrantSlayerPass(GameContext& game)
{
    // A last-chance offer is enough by itself, even between seasons. Without one, the season must
    // have its reward tracks and must not have the pass yet.
    const RunningSeason season = GetRunningSeason(game);
    return FindLastChanceOffer(game) ||
           (season && season.entity->hasRewardTracks() && !season.record->PaidTrackUnlocked);
}

void OpenSlayerPassOffer(UiContext& ui, GameEntity& season)
{
    OpenUniqueView(ui, kPassView, [&](UiEntity& view) { view.AddEventRef(season); });
}

namespace {

constexpr int32_t kKeysWithoutPass = 2;
constexpr int32_t kKeysWithPass = 3;

bool OwnsPass(GameContext& game)
{
    const RunningSeason season = GetRunningSeason(game);
    return season && season.record->PaidTrackUnlocked;
}

void AddDungeonKey(GameContext& game)
{
    // The cap holds for the stored keys alone, and bonus keys go on top of the shown count: 3
    // stored and 2 bonus keys stay 3 in the record and show as 5.
    for (GameEntity& dungeon : game.GetGroup(GameMatcher::DungeonProxy())) {
        DungeonSavegame& record = *dungeon.dungeonSavegame();
        record.KeysCount = std::min(record.KeysCount + 1, kKeysWithPass);
        dungeon.ReplaceMaxCount(kKeysWithPass);
        dungeon.ReplaceCount(record.KeysCount + record.BonusKeysCount);
        dungeon.ReplaceDungeonEnterType(DungeonEnterType::Key);
    }
}

struct SlayerSeasonPassInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // One entity serves every season, because the season that gets the pass is only chosen
        // when the reward is claimed.
        GameEntity& pass = game.CreateEntity();
        pass.AddRewardType(RewardType::SlayerSeasonPass);
        SlayerPassProduct(game).ReplaceReward(pass);
    }
};

/// Rewards are claimed later in the frame than this runs: it sees the pass in the next frame, when its `Claim` is gone.
struct SlayerSeasonPassClaimSystem final : GameReaction {
    explicit SlayerSeasonPassClaimSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& reward) const override { return IsSlayerPass(reward); }
    void Execute(GameEntities) override
    {
        // The offer goes first: while it is open, a paid pass belongs to the past season, and the
        // running season's record stays as it is.
        if (GameEntity* offer = FindLastChanceOffer(game)) {
            offer->isClaim(true);
            offer->isLastChance(false);
            MarkLastChanceSeen(*offer);
        } else if (const RunningSeason season = GetRunningSeason(game)) {
            Unlock(season);
        }
    }
    void Unlock(const RunningSeason& season)
    {
        // Written before the other steps, so that whatever reads the record from here on already
        // finds the pass.
        season.record->PaidTrackUnlocked = true;
        contexts.service.trackingService()->TrackPaidRewardTrackUnlocked(
            Features::SlayerSeason, GetCurrentTier(game, season.record->SkullAmount));
        // All paid tiers lose their lock at once, whether the player has reached them or not.
        if (season.entity->hasRewardTracks())
            for (const GameEntityRef& tier : season.entity->rewardTracks().PaidTrackRewards->rewards())
                tier->isLocked(false);
        AddDungeonKey(game);
        CopySlayerSeasonProgressToPastEvent(game, *season.entity);
        ReplaceContentData(*season.entity, {{AttachedParams::BoughtPass, 1}});
    }
};

// ---- The prompt

/// True once at every second tier, whether the prompt is then shown or not: it notes the tier.
bool CheckSlayerSeasonPassCallForActionPopup(Contexts& contexts)
{
    const RunningSeason season = GetRunningSeason(contexts.game);
    if (!season) return false;
    const int32_t tier = GetCurrentTier(contexts.game, season.record->SkullAmount);
    // With 4 as the noted tier, 5 fails because it is odd, and 6 passes and is noted. A jump from
    // 4 to 7 brings nothing until tier 8.
    if (tier % 2 != 0 || tier <= season.record->LastPassCallToActionTier) return false;
    season.record->LastPassCallToActionTier = tier;
    return true;
}

/// Never beside the offer for a past season: the player could pay for one and get the other.
UiEntity* OpenPassPrompt(Contexts& contexts)
{
    const RunningSeason season = GetRunningSeason(contexts.game);
    if (!season || !CanGrantSlayerPass(contexts.game) || GetUniqueView(contexts.ui, kLastChanceView)) return nullptr;
    return &OpenUniqueView(contexts.ui, kPassPromptView, [&](UiEntity& view) { view.AddEventRef(season.entity); });
}

struct SlayerSeasonPassCallToActionOnHomeScreenSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        if (!CheckSlayerSeasonPassCallForActionPopup(contexts)) return;
        // Without a prompt the tier stays noted all the same, so the next chance comes two tiers
        // later.
        if (UiEntity* prompt = OpenPassPrompt(contexts)) AwaitTurn(*prompt);
    }
};

/// Skulls that come with a battle's rewards or with the savegame are left to the home screen: here, the prompt would
/// open under the fade, or over popups that wait for their turn.
struct SlayerSeasonPassCallToActionOnQuestCompleteSystem final : SkullsReaction {
    using SkullsReaction::SkullsReaction;
    void Count(const RunningSeason&) override
    {
        // This test has to come before the tier check. The check would note the tier, and the home
        // screen would then find nothing left to show after the battle.
        if (game.isBattleSession() || !ui.hasMainScreenType()) return;
        if (!CheckSlayerSeasonPassCallForActionPopup(contexts)) return;
        opening_ = host::DelayedCall(0.5f, [this] {
                       // The battle may have begun during the half second of delay, so it is
                       // tested again. OpenPassPrompt likewise looks at the season and the offers
                       // as they are now.
                       if (game.isBattleSession()) return; // after quick taps
                       // Its price may lie over the next quest that the player wants to claim.
                       if (UiEntity* prompt = OpenPassPrompt(contexts)) IgnoreFirstTaps(*prompt);
                   }).IgnoreTimeScale();
    }
    Motion opening_;
};

// ---- Keys

struct SlayerSeasonDailyPerkSystem final : GameReaction {
    explicit SlayerSeasonDailyPerkSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::SlayerSeason); }
    void Execute(GameEntities features) override
    {
        // Cleared with or without the pass, so that the next day is a gain again and wakes this
        // system.
        features.front()->isNewDay(false);
        if (OwnsPass(game)) AddDungeonKey(game);
    }
};

struct DungeonKeyCountSystem final : GameReaction {
    explicit DungeonKeyCountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::DungeonEnterType())) {}
    void Execute(GameEntities dungeons) override
    {
        for (GameEntity* dungeon : dungeons) {
            // Only dungeons that are entered by key get the third one. With any other way of
            // entering, the maximum is two even for an owner of the pass.
            const bool hasThird = dungeon->dungeonEnterType() == DungeonEnterType::Key && OwnsPass(game);
            dungeon->ReplaceMaxCount(hasThird ? kKeysWithPass : kKeysWithoutPass);
        }
    }
};

} // namespace

void AddSeasonPassSystems(ecs::Feature& season, Contexts& contexts)
{
    season.Add<SlayerSeasonPassInitializeSystem>(contexts);
    season.Add<SlayerSeasonPassClaimSystem>(contexts);
    season.Add<SlayerSeasonPassCallToActionOnHomeScreenSystem>(contexts);
    season.Add<SlayerSeasonPassCallToActionOnQuestCompleteSystem>(contexts);
    season.Add<SlayerSeasonDailyPerkSystem>(contexts);
    season.Add<DungeonKeyCountSystem>(contexts);
}
