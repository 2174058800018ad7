/*
 * Each feature entity carries its condition as a component, and ShouldBeUnlocked tests that
 * against the savegame. CreateFeature does so once, for the starting state; later,
 * ProgressUnlocksSystem tests the locked ones again whenever progress is made. What opens that way
 * is marked `FirstUnlocked`, which in turn triggers the tracking of the shop. Nothing here locks a
 * feature again once it is open.
 */
#include "unlocks/unlocks.h"

#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "app/version.h"
#include "savegame/records/savegame.h"

namespace {

/// Before this version, relics opened earlier.
constexpr Version kLaterRelics{1, 57, 0};

} // namespace

bool MaxBattleUnlocks::IsOldUserForRelics(const Contexts& contexts)
{
    const auto installed = Version::Parse(contexts.app.savegame()->Data.InstallSavegame->InstallVersion);
    // Strictly below: 1.56.0 is old, 1.57.0 isn't. A version that can't be parsed counts as new,
    // so relics then open at the later battle.
    return installed && *installed < kLaterRelics;
}

int32_t MaxBattleUnlocks::GetRelicsUnlock(const Contexts& contexts) { return IsOldUserForRelics(contexts) ? 2 : 5; }
// One battle ahead of GetRelicsUnlock in either case: 1 before 2, or 4 before 5.
int32_t MaxBattleUnlocks::GetRelicsRevealUnlock(const Contexts& contexts)
{
    return IsOldUserForRelics(contexts) ? 1 : 4;
}

// The first kind of condition found decides, in the order below, and any others are ignored. An
// entity without a condition counts as open.
bool Unlocks::ShouldBeUnlocked(const GameEntity& entity)
{
    const VanguardsSavegame& savegame = *GameOf(entity).gameSavegame();
    const int32_t timeline = savegame.AgesSavegame.CurrentAge.TimelineId;
    if (entity.hasTimeLineUnlock()) return timeline >= entity.timeLineUnlock();
    // The battle number belongs to the current timeline and starts low in the next one, so a later
    // timeline has to pass by itself.
    if (entity.hasMaxBattleUnlock())
        return timeline > 0 || savegame.AgesSavegame.MaxBattleInCurrentTimeline >= entity.maxBattleUnlock();
    if (entity.hasAgeReachedUnlock()) {
        const AgeReachedUnlockComponent& reached = entity.ageReachedUnlock();
        // Pairs compare the timeline first and the age only on a tie: with (0, 5) required, (1, 0)
        // passes and (0, 4) doesn't.
        return std::pair(timeline, savegame.AgesSavegame.CurrentAge.AgeId) >= std::pair(reached.Timeline, reached.Age);
    }
    if (entity.hasBattleCountUnlock())
        return timeline > 0 || savegame.BattleStatisticsSavegame.BattlesCompleted >= entity.battleCountUnlock();
    return true;
}

std::string Unlocks::GetTimeLineUnlockText(const GameEntity& entity)
{
    if (!entity.hasTimeLineUnlock()) return {};
    // Stored from 0 but shown from 1, so a stored 6 reads as 7.
    return Translate("Timelines", "TimelineX", entity.timeLineUnlock() + 1);
}

std::string Unlocks::GetBattleUnlockText(const GameEntity& entity)
{
    if (!entity.hasMaxBattleUnlock()) return {};
    return Translate("General", "BattleX", entity.maxBattleUnlock() + 1);
}

GameEntity& CreateFeature(GameContext& game, const char* name, AddUnlock condition, int32_t at)
{
    GameEntity& feature = game.CreateEntity();
    feature.AddFeature(name);
    (feature.*condition)(at);
    // The condition must be added before this test; without one, the feature would start open.
    // `FirstUnlocked` isn't set here, so what is open at creation doesn't count as newly opened.
    feature.isLocked(!Unlocks::ShouldBeUnlocked(feature));
    return feature;
}

FeatureInitializeSystem::FeatureInitializeSystem(Contexts& all, const char* name, AddUnlock condition, int32_t at)
    : SetupSystem(all),
      name_(name),
      condition_(condition),
      at_(at)
{}

void FeatureInitializeSystem::Initialize() { CreateFeature(game, name_, condition_, at_); }

bool IsFeature(const GameEntity& entity, std::string_view feature)
{
    return entity.hasFeature() && entity.feature() == feature;
}

bool IsFeatureUnlocked(const GameContext& game, std::string_view feature)
{
    const GameEntity* entity = game.GetEntityWithFeature(std::string(feature));
    return entity && !entity->isLocked();
}

bool IsRuneApplied(GameContext& game, RuneType type)
{
    for (const GameEntity& rune : game.GetGroup(ecs::AllOf(GameMatcher::RuneType(), GameMatcher::Apply())))
        if (rune.runeType() == type) return true;
    return false;
}

namespace {

// Tests again what is still locked after each step of progress. The group asks for one of the four
// conditions, which keeps out entities that are locked without any, such as tabs: ShouldBeUnlocked
// would return true for them and open them at once.
struct ProgressUnlocksSystem final : GameReaction {
    explicit ProgressUnlocksSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::BattlesCompletedCount()),
                       Added(GameMatcher::CurrentTimeLine()), Added(GameMatcher::MaxBattle())),
          locked_(game.GetGroup(ecs::AllOf(GameMatcher::Locked())
                                    .WithAny({GameMatcher::TimeLineUnlock(), GameMatcher::MaxBattleUnlock(),
                                              GameMatcher::AgeReachedUnlock(), GameMatcher::BattleCountUnlock()})))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& entity : locked_) {
            if (!Unlocks::ShouldBeUnlocked(entity)) continue;
            // Set before `Locked` is cleared, so that whatever answers to the unlocking already
            // finds it.
            entity.isFirstUnlocked(true);
            entity.isLocked(false);
        }
    }
    ecs::Group<GameEntity>& locked_;
};

// Follows `FirstUnlocked` rather than the loss of `Locked`, so a shop that is already open when
// its entity is made isn't tracked again.
struct ShopUnlockTrackingSystem final : GameReaction {
    explicit ShopUnlockTrackingSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::FirstUnlocked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Shop); }
    void Execute(GameEntities) override { contexts.service.trackingService()->TrackShopUnlock(); }
};

} // namespace

UnlocksFeature::UnlocksFeature(Contexts& contexts)
{
    Add<ProgressUnlocksSystem>(contexts);
    AddNamed<ShopUnlockTrackingSystem>("ShopUnlockTrackingSystemSystem", contexts);
}
