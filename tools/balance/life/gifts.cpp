// The gifts of a free player: everything that only needs a tap.

#include "free_player.h"

#include "app/feature_names.h"
#include "collections/missions/missions.h"
#include "home/navigation.h"
#include "quests/quests.h"
#include "rewards/reward_track.h"
#include "shop/wheel/fortune_wheel.h"
#include "unlocks/unlocks.h"

namespace {

/// As references: some entities may end during the loop.
std::vector<GameEntityRef> AllWith(GameContext& game, const ecs::Matcher& matcher)
{
    // The entities are copied out of the group first, because claiming changes which of them match
    // while the caller still loops. A reference whose entity has ended tests as false.
    const std::vector<GameEntity*> entities = game.GetGroup(matcher).entities();
    return {entities.begin(), entities.end()};
}

} // namespace

// The gems come first and the claims last, so that whatever the videos and spins complete can be
// claimed in the same visit.
void FreePlayer::TakeDailyGifts()
{
    GameEntity& gems = *game().GetEntityWithFeature(Features::FreeGemPack);
    if (IsFeatureUnlocked(game(), Features::Shop) && gems.count() > 0) {
        OpenMainScreen(ui(), MainScreenType::Shop);
        while (gems.count() > 0 && WatchVideo(gems)) Pause();
    }
    GoHome();
    SpinWheel();
    ClaimRewards();
}

void FreePlayer::SpinWheel()
{
    GameEntity* wheel = TryGetCurrentWheel(game());
    if (!wheel || !IsFeatureUnlocked(game(), Features::FortuneWheel)) return;
    // The spins are counted once, before the loop, so it ends after that many turns. DismissPopups
    // closes every open view that isn't a screen, which is why the wheel's view is opened again
    // each time.
    for (int32_t spins = SpinsLeft(*wheel); spins > 0; --spins) {
        OpenUniqueView(ui(), kFortuneWheelView);
        Run(1);
        wheel->isActivate(true);
        Pause();
        SitThroughVideo();
        RunUntil(10, [&] { return !wheel->isPending(); });
        DismissPopups();
    }
}

void FreePlayer::ClaimRewards()
{
    const auto look = [this] {
        Run(1);
        DismissPopups();
    };
    for (const GameEntityRef& task : AllWith(game(), ecs::AllOf(GameMatcher::Task(), GameMatcher::Complete()))) {
        GoHome();
        if (task) task->isClaim(true);
        look();
    }
    for (const GameEntityRef& quest : AllWith(game(), GameMatcher::SlayerSeasonQuest())) {
        if (!quest || !IsQuestClaimable(*quest.get())) continue;
        ClaimQuest(*quest.get());
        look();
    }
    for (const GameEntityRef& owner : AllWith(game(), GameMatcher::RewardTracks())) {
        // The tiers are searched again after each claim, as the owner may have ended, or been
        // locked or hidden, during look(). A claimed tier must stop being claimable by then, or
        // the loop would take it again.
        const auto nextTier = [&]() -> GameEntity* {
            if (!owner || owner->isLocked() || owner->isHidden()) return nullptr;
            for (GameEntity* tier : TiersOf(*owner.get()))
                if (IsTierClaimable(*tier)) return tier;
            return nullptr;
        };
        while (GameEntity* tier = nextTier()) {
            tier->isTryClaim(true);
            look();
        }
    }
}

void FreePlayer::CollectMissions()
{
    for (const GameEntityRef& mission : AllWith(game(), ecs::AllOf(GameMatcher::Mission(), GameMatcher::Complete()))) {
        // Only a won mission is claimed; a lost one is removed instead.
        IsMissionWon(*mission.get()) ? mission->isClaim(true) : mission->isDestroyed(true);
        Run(1);
        DismissPopups();
    }
}

/// Sends all companions away for the night, the easiest missions first.
void FreePlayer::SendMissions()
{
    if (!IsFeatureUnlocked(game(), Features::Missions)) return;
    std::vector<GameEntity*> missions = game().GetGroup(GameMatcher::Mission()).entities();
    std::ranges::stable_sort(missions, {}, &GameEntity::difficulty);
    for (GameEntity* mission : missions) {
        if (!IsMissionOffered(*mission)) continue;
        for (GameEntity* companion : game().GetGroup(GameMatcher::Companion()).entities()) {
            // Companions join until the chance reaches 1; the others stay free for harder
            // missions.
            if (companion->hasAssignedMission() || mission->successChance() >= 1) continue;
            ToggleMissionCompanion(*mission, *companion);
            Pause();
        }
        // Nobody joined, so the remaining missions, which are at least as difficult, are skipped
        // too.
        if (!mission->hasAssignedCompanions()) return;
        mission->isApply(true);
        Run(1);
    }
}
