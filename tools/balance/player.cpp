/*
 * Plays the game without a screen in the place of a person: it fights battles, sends units, casts
 * skills and spends coins. Fight requests a battle and hands over to FightOn, which waits for the
 * field, plays frame by frame, and leads back home or to a summon animation. Most actions only set
 * a flag on an entity, and the game acts on it in a later step, so a step has to follow before the
 * result is read. Upgrades are bought between battles.
 */
#include "player.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "battle/earnings/earnings.h"
#include "battle/field/map.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "config/event_quest_config.h"
#include "currency/currencies.h"
#include "events/story/story_quests.h"
#include "gacha/reveal.h"
#include "home/navigation.h"
#include "ui/popup.h"
#include "unlocks/unlocks.h"

#include <stdexcept>

namespace {

// Looks only at the first unit that is still locked. If unit 1 is owned and unit 2 costs too much,
// food is the answer, and so it is when both are owned. Null means that nothing can be bought now.
GameEntity* AffordableUpgrade(const GameContext& game)
{
    if (!IsFeatureUnlocked(game, Features::Upgrade)) return nullptr;
    for (const int32_t unit : {1, 2}) {
        GameEntity* proxy = game.GetEntityWithUnitProxy(unit);
        if (!proxy->isLocked()) continue;
        if (proxy->isAffordable()) return proxy;
        break;
    }
    GameEntity* food = game.GetEntityWithUpgradeStat(StatType::FoodProduction);
    return food->isAffordable() ? food : nullptr;
}

} // namespace

Player::Player(uint64_t seed, Pace pace) : HeadlessGame(Seeded(seed)), whims_(seed)
{
    RunToHomeScreen();
    while (pace == Pace::Normal && IsBattleSpeedApplied(game())) StepToNextSpeed(game());
    Step();
}

// Leaves the battle speed as the savegame has it, unlike the other constructor, which turns it
// down by default.
Player::Player(host::Options options) : HeadlessGame(options), whims_(options.seed) { RunToHomeScreen(); }

void Player::Step() { HeadlessGame::Step(frameSeconds); }

Battle Player::Fight(std::optional<DungeonType> dungeon)
{
    for (UiEntity& view : ui().GetGroup(UiMatcher::Open()))
        if (IsPopup(view)) view.isOpen(false); // it reads no popups
    if (!TryStartABattle(contexts(), game().gameMode(), dungeon)) throw std::logic_error("the last battle isn't over");
    return FightOn();
}

Battle Player::FightOn()
{
    constexpr float kLongestWay = 30; // seconds to the field, or back
    GameContext& game = this->game();
    // Noted before the fight, because a victory can change both.
    Battle battle{.Age = game.currentAge(), .Number = game.currentBattle()};
    if (!RunUntil(kLongestWay, [&] { return game.isActiveBattle(); })) throw std::logic_error("no battle has begun");
    OnBattleBegun();
    constexpr float kBetweenSkills = 5; // seconds of the battle's own time
    // A faster battle needs fewer frames for the same time of its own: with 60 frames a second at
    // x2, 5 · 60 / 2 = 150 frames.
    const int framesBetweenSkills = int(std::lround(kBetweenSkills / frameSeconds / float(GetBattleSpeed(game))));
    int frames = 0;
    // The player sticks to its wish until the food suffices, rather than turning to a cheaper
    // unit, and only then draws the next one. At most one unit is bought in a frame.
    for (int32_t next = wish(); game.isActiveBattle(); ++frames) {
        if (GameEntity& offer = *game.GetEntityWithUnitSpawnProxy(next); offer.isEnoughFood()) {
            offer.isTrySpawn(true);
            ++battle.Bought;
            next = wish();
        }
        if (frames % framesBetweenSkills == 0) CastSkill();
        Step();
        if (float(frames) * frameSeconds > patience)
            if (GameEntity* base = TryGetBase(game, true)) base->isDead(true);
    }
    // These are seconds of the player, not of the battle: at x2, the battle has gone through twice
    // as many.
    battle.Seconds = float(frames) * frameSeconds;
    battle.IsWon = game.isBattleWon();
    // Has to be read here, because the way back below ends the session.
    const GameEntity& session = *game.battleSessionEntity();
    battle.Kills = session.killCountOr(0);

    // The condition is also the action: each check closes whatever end view has appeared by then.
    const bool isBack = RunUntil(kLongestWay, [&] {
        LeaveBattlefield();
        return !game.isBattleSession() && (ui().hasMainScreenType() || GetUniqueView(ui(), kSummonAnimation));
    });
    if (!isBack) throw std::logic_error("no way leads back from the battle");
    Step(); // everything that belonged to the battle ends
    battle.Coins = GetCurrencyAmountOwned(game, CurrencyType::Coins);
    return battle;
}

void Player::BuyUpgrades()
{
    // The step carries out the purchase and lowers the coins; without it, the same upgrade would
    // stay affordable and the loop wouldn't end.
    while (GameEntity* upgrade = AffordableUpgrade(game())) {
        upgrade->isTryBuy(true);
        Step();
    }
}

// The two sources of health and damage are made once, and later calls replace their value. So the
// factor doesn't pile up: 2 and then 3 gives 3, not 6.
void Player::SetStrength(double factor)
{
    if (strength_.empty())
        for (const StatType stat : {StatType::UnitHealthMultiplier, StatType::UnitDamageMultiplier}) {
            GameEntity& source = game().CreateEntity();
            source.AddStatId({stat});
            source.AddMultiplier(1);
            source.isApply(true);
            strength_.emplace_back(source);
        }
    for (const GameEntityRef& source : strength_) source->ReplaceMultiplier(factor);
    Step();
}

void Player::BuyHealthForQuests(const GameEntity& story)
{
    const auto asksForIt = [](const GameEntity* quest) {
        return !quest->isComplete() && quest->eventQuestConfig()->StatType == StatType::StrongholdHealth;
    };
    GameEntity& health = *game().GetEntityWithUpgradeStat(StatType::StrongholdHealth);
    // Asks anew after each purchase, since it may have completed the quest or used up the coins.
    while (!HasNextAge(game()) && health.isAffordable() && std::ranges::any_of(StoryQuestsOf(story), asksForIt)) {
        health.isTryBuy(true);
        Run(0.1f);
    }
}

// Considers one skill in each call, the first that is unused, and holds it back if the moment
// isn't right. With 3 enemies against 3 units it waits; with 4 against 3 it casts.
void Player::CastSkill()
{
    const auto fighters = [&](const ecs::Matcher& side) {
        int count = 0;
        // Dead units can still be in the group, so they are left out of the count.
        for (const GameEntity& unit : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::UnitConfig(), side)))
            count += !unit.isDead();
        return count;
    };
    for (GameEntity& skill : game().GetGroup(GameMatcher::ActiveSkill())) {
        if (skill.isUsed()) continue;
        if (fighters(GameMatcher::Enemy()) > fighters(GameMatcher::Player()) || HaveAllWavesCome(game()))
            skill.isActivate(true);
        return;
    }
}

void Player::LeaveBattlefield()
{
    UiContext& ui = contexts().ui;
    if (GetUniqueView(ui, "BattleRewardUiView")) {
        TryDestroyUniqueView(ui, "BattleRewardUiView");
        CollectBattleRewards(game());
    }
    TryCloseUniqueView(ui, "DungeonEndUiView");
}

// Draws among the units of the army that the battle offers. If unit 2 is locked, the choice is
// between 0 and 1. An index that stands twice in the army is drawn twice as often.
int32_t Player::wish()
{
    std::vector<int32_t> offered;
    for (const int32_t unit : army)
        if (game().GetEntityWithUnitSpawnProxy(unit)) offered.push_back(unit);
    if (offered.empty()) throw std::logic_error("nobody of this army is unlocked");
    return offered[size_t(whims_.Range(0, int32_t(offered.size())))];
}
