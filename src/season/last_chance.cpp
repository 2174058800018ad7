/*
 * Offers the pass of an ended season once more, for the paid rewards that were reached. When the
 * home screen appears or the season's end view closes, the past seasons are searched, and the
 * first that qualifies gets an offer entity and a view. The entity's index leads back to the past
 * record, where the offer is marked as seen. A separate check looks at the season whose entity
 * still exists and only answers and logs.
 */
#include "season/last_chance.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "calendar/events.h"
#include "ecs/bases.h"
#include "home/home_screen.h"
#include "host/language/format.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "season/pass.h"
#include "season/reward_sums.h"
#include "season/season.h"
#include "season/tiers.h"
#include "season/unclaimed.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

constexpr int32_t kLastChanceTier = 11; ///< at least
constexpr double kLastChanceDays = 14;  ///< after the season's end

} // namespace

GameEntity* FindLastChanceOffer(GameContext& game)
{
    // Destroyed entities can still be in the group, so they are skipped.
    for (GameEntity& offer : game.GetGroup(GameMatcher::LastChance()))
        if (!offer.isDestroyed()) return &offer;
    return nullptr;
}

// The past season must have a `LastChance` record, which `DeservesLastChance` has checked before
// an offer is made.
void MarkLastChanceSeen(const GameEntity& offer)
{
    PastEventSlayerSeasonSavegame& season = *PastSeasonOf(offer).SlayerSeasonSavegame;
    season.LastChance->LastChanceSeen = true;
    // With the offer gone for good, nothing can claim these rewards any more.
    season.PaidRewards.clear();
}

GameEntity* CheckSlayerSeasonPassLastChancePopup(Contexts& contexts)
{
    // Without a season the answer is null, so each refusal logs its reason and returns in one
    // step.
    const auto answer = [](std::string_view reason, GameEntity* season = nullptr) {
        host::log().Info(host::Format("SlayerSeasonPassLastChancePopup: {0}", reason));
        return season;
    };
    GameContext& game = contexts.game;
    const auto [season, record] = GetRunningSeason(game);
    if (!IsExperimentActive(contexts.app, Experiment::SlayerSeasonLastChance))
        return answer("Experiment is not active");
    // Must come before the lines below, which use `season` and `record` without a check.
    if (!record || record->PaidTrackUnlocked) return answer("No event entity or savegame or paid track unlocked");
    if (!HasEventEnded(*season)) return answer("Event not ended");
    // Exactly 14 days still pass here, 14 days and an hour don't.
    if ((DateTimeProvider::UtcNow() - season->endTimeRef().EndTimeUtc).totalDays() > kLastChanceDays)
        return answer("Days since event end is not between 0 and 14");
    if (GetCurrentTier(game, record->SkullAmount) < kLastChanceTier) return answer("Event tier is less than 11");
    // The battle may be 2 or higher, but the timeline must be exactly 2.
    if (game.currentBattle() < 2 || game.currentTimeLine() != 2)
        return answer("Current battle is less than 2 or current time line is not 2");
    return answer("All conditions met", season);
}

namespace {

/// The offer comes only after a restart of the game, and after the season's free rewards were given.
bool DeservesLastChance(const GameContext& game, const PastEventSavegame& event)
{
    const PastEventSlayerSeasonSavegame& season = *event.SlayerSeasonSavegame;
    // `LastChance` is tested before it is read, so the order counts. `EndedThisSession` isn't
    // saved and is false again after a restart, which is what holds the offer back until then. At
    // tier 10 there is no offer, at tier 11 there is.
    return !season.PaidTrackUnlocked && season.FreeRewards.empty() && season.LastChance &&
           !season.LastChance->LastChanceSeen && !season.LastChance->EndedThisSession &&
           (DateTimeProvider::UtcNow() - event.EndDateUtc).totalDays() < kLastChanceDays &&
           GetCurrentTier(game, season.SkullAmount) >= kLastChanceTier;
}

void CheckLastChances(Contexts& contexts)
{
    // With an offer for the running season open, the player could pay for one and get the other.
    for (const char* offer : {kPassView, kPassPromptView, kLastChanceView})
        if (GetUniqueView(contexts.ui, offer)) return;

    GameContext& game = contexts.game;
    // One call makes at most one offer; a second season that qualifies has to wait for a later
    // call.
    for (const int32_t place : EndedSeasons(game)) {
        const PastEventSavegame& event = *game.gameSavegame()->EventsSavegame.PastEvents[size_t(place)];
        if (!DeservesLastChance(game, event)) continue;
        GameEntity& offer = CreateLeftoverRewards(contexts, event.SlayerSeasonSavegame->PaidRewards);
        // The place in `PastEvents` ties the offer to its season, so that list must not be
        // reordered while the offer exists.
        offer.AddIndex(place);
        offer.AddCount(GetCurrentTier(game, event.SlayerSeasonSavegame->SkullAmount));
        offer.isLastChance(true);
        AwaitTurn(OpenUniqueView(contexts.ui, kLastChanceView, [&](UiEntity& view) { view.AddGameEntityRef(offer); }));
        return;
    }
}

/// Also reports players who keep the unchanged game.
struct SlayerSeasonPassLastChanceActivationSystem final : GameReaction {
    // Two triggers are needed: a feature that is created unlocked never loses `Locked`, and one
    // that is created locked is turned away by `Accepts` until it does.
    explicit SlayerSeasonPassLastChanceActivationSystem(Contexts& all)
        : GameReaction(all, Lost(GameMatcher::Locked()), Gained(GameMatcher::Feature()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::SlayerSeason) && !entity.isLocked();
    }
    void Execute(GameEntities) override
    {
        if (TryGetExperimentVariant(app, Experiment::SlayerSeasonLastChance))
            contexts.service.trackingService()->TrackExperimentActivation(Experiment::SlayerSeasonLastChance, 1);
    }
};

struct SlayerSeasonPassLastChanceSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        // While the season's end is still on screen, the check is left to the system below, which
        // runs when that view closes.
        if (!GetUniqueView(ui, kSeasonEndedView)) CheckLastChances(contexts);
    }
};

struct SlayerLastChanceOnUnclaimedPopupClosedSystem final : UiReaction {
    explicit SlayerLastChanceOnUnclaimedPopupClosedSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kSeasonEndedView); }
    void Execute(UiEntities) override { CheckLastChances(contexts); }
};

} // namespace

SlayerLastChanceFeature::SlayerLastChanceFeature(Contexts& contexts)
{
    Add<SlayerSeasonPassLastChanceActivationSystem>(contexts);
    // The activation report is added before this test, so that it also runs for players without
    // the offer.
    if (!IsExperimentActive(contexts.app, Experiment::SlayerSeasonLastChance)) return;
    Add<SlayerSeasonPassLastChanceSystem>(contexts);
    Add<SlayerLastChanceOnUnclaimedPopupClosedSystem>(contexts);
}
