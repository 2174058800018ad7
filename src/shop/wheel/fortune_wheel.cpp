/*
 * Runs the wheel's rules as systems that react to flags and dates on entities. Activate on a wheel
 * uses up a free spin or, without one, asks for a video through the feature entity, whose Claim
 * then brings the ad spin. StartSpin marks the drawn slot and gives it a timer; whatever removes
 * that timer, FortuneWheelSpinEndSystem answers with the slot's Claim, clears Pending and saves.
 * The spins left live on the wheel and are copied to the savegame by SaveWheel. The systems rely
 * on the feature entity that FortuneWheelInitializeSystem creates, which holds the wheels.
 */
#include "shop/wheel/fortune_wheel.h"

#include "ads/ad_info.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "backend/server_time.h"
#include "calendar/events.h"
#include "collections/cards/card_draws.h"
#include "config/fortune_wheel_config.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "host/random.h"
#include "rewards/reward_rules.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

constexpr double kSpinSeconds = 4;

GameEntity& GetWheelFeature(const GameContext& game) { return *game.GetEntityWithFeature(Features::FortuneWheel); }

const WheelConfig* FindWheelConfig(const GameContext& game, std::string_view eventName)
{
    const std::vector<WheelConfig>& all = game.fortuneWheelConfig()->EventWheelsConfigs;
    const auto found = std::ranges::find(all, eventName, &WheelConfig::EventName);
    return found == all.end() ? nullptr : &*found;
}

/// nullptr when its event is over.
std::optional<FortuneWheelSavegame>* WheelRecordOf(const GameEntity& wheel)
{
    // There are two kinds of nothing here: a null pointer means there is no place to save to, an
    // empty optional that nothing has been saved there yet. A wheel without an EventRef is the
    // main one.
    if (!wheel.hasEventRef()) return &GameOf(wheel).gameSavegame()->FortuneWheelSavegame;
    EventSavegame* event = wheel.eventRef() ? GetEventSavegameUntilStopped(*wheel.eventRef().get()) : nullptr;
    return event ? &event->FortuneWheelSavegame : nullptr;
}

/// A spin is saved together with its prize: if the game is killed while the wheel turns, the spin isn't lost.
void SaveWheel(const GameEntity& wheel)
{
    std::optional<FortuneWheelSavegame>* record = WheelRecordOf(wheel);
    if (record && !wheel.isPending()) *record = {wheel.freeSpinsLeft(), wheel.adSpinsLeft(), wheel.nextAdSpinDate()};
}

/// Gives back the ad spins that are due, and sets the timer for the next one.
void RegainAdSpins(const GameContext& game, GameEntity& wheel)
{
    const WheelConfig& config = WheelConfigOf(wheel);
    // Without a reliable server time no spin comes back; FortuneWheelAdSpinRegainSystem tries
    // again when the time's status is set.
    if (wheel.adSpinsLeft() >= config.DailyAdSpins || !IsServerTimeInSyncAndReliable(game)) return;
    const host::TimeSpan cooldown = host::TimeSpan::Minutes(config.AdSpinCooldownMinutes);
    // The timer may have run out a moment before the date, and a past date gives no other.
    const host::DateTime now = DateTimeProvider::UtcNow() + host::TimeSpan::Seconds(1);
    host::DateTime next = std::min(wheel.nextAdSpinDate(), now + cooldown);
    int32_t spins = wheel.adSpinsLeft();
    // With 4 daily spins, 1 left, a cooldown of an hour and a date of 10:00, a call at 11:30 adds
    // the spins of 10:00 and 11:00: 3 are left, and the next is due at 12:00. Counting on from the
    // old date keeps the half hour already waited.
    for (; spins < config.DailyAdSpins && next <= now; ++spins) next = next + cooldown;
    wheel.ReplaceAdSpinsLeft(spins);
    wheel.ReplaceNextAdSpinDate(next);
    // When this date runs out, the loss of EndDate starts FortuneWheelAdSpinRegainSystem again. A
    // full wheel needs no further date.
    if (spins < config.DailyAdSpins) wheel.ReplaceEndDate(next);
    SaveWheel(wheel);
}

/// A prize of no more use to the player is paid in gems.
void ExchangeMaxedSlots(GameContext& game, const GameEntity& wheel)
{
    if (RemainingCardsToSummon(game) > 0) return; // cards count as maxed when all owned ones are, also without any
    for (const GameEntityRef& slot : wheel.rewards())
        if (IsRewardMaxed(*slot.get())) TryConvertRewardToGems(*slot.get());
}

GameEntity& CreateWheel(GameContext& game, const WheelConfig& config, GameEntity* event)
{
    GameEntity& wheel = game.CreateEntity();
    wheel.isFortuneWheel(true);
    // Must come before WheelRecordOf, which tells by the EventRef whose record to read.
    if (event) wheel.AddEventRef(*event);
    std::vector<GameEntityRef> slots;
    for (const FortuneWheelReward& data : config.Rewards) {
        GameEntity& slot = data.Reward->CreateRewardEntity(game);
        // Points into the config itself, which must therefore outlive the slot. WheelConfigOf also
        // recognises the wheel's config by this address, so a copied config wouldn't do.
        slot.AddFortuneWheelRewardData(&data);
        slot.AddIndex(int32_t(slots.size()));
        slot.AddCurrencySource(CurrencySources::SharedSources::FortuneWheel);
        slots.emplace_back(slot);
    }
    wheel.AddRewards(std::move(slots));

    const std::optional<FortuneWheelSavegame>* record = WheelRecordOf(wheel);
    const FortuneWheelSavegame saved =
        record && *record ? **record : FortuneWheelSavegame{config.DailyFreeSpins, config.DailyAdSpins, {}};
    // A saved count can be above what the config now allows: 5 with a daily limit of 3 becomes 3.
    wheel.AddFreeSpinsLeft(std::clamp(saved.FreeSpinsRemaining, 0, config.DailyFreeSpins));
    wheel.AddAdSpinsLeft(std::clamp(saved.AdSpinsRemaining, 0, config.DailyAdSpins));
    wheel.AddNextAdSpinDate(saved.NextAdSpinTimeUtc);
    wheel.isShowRemainingSeconds(true);
    return wheel;
}

void StartSpin(GameEntity& wheel)
{
    int32_t weights = 0;
    for (const GameEntityRef& slot : wheel.rewards()) weights += slot->fortuneWheelRewardData()->Weight;
    // With weights 50, 30 and 20 and a draw of 60, the first slot leaves 10 and the second brings
    // it to -20, so the second wins. A slot of weight 0 can't be the one that crosses zero.
    int32_t draw = host::random().Range(0, weights);
    for (const GameEntityRef& slot : wheel.rewards()) {
        draw -= slot->fortuneWheelRewardData()->Weight;
        if (draw >= 0) continue;
        slot->isChosenReward(true);
        slot->ReplaceTimer(kSpinSeconds);
        wheel.isPending(true);
        return;
    }
}

struct FortuneWheelInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature = CreateFeature(game, Features::FortuneWheel, &GameEntity::AddMaxBattleUnlock,
                                            MaxBattleUnlocks::FortuneWheel);
        feature.isResetDaily(true);
        feature.AddAdPlacement(AdPlacements::FortuneWheel); // a `Claim` on a wheel itself would give all its slots
        feature.AddWheels(CreateWheel(game, game.fortuneWheelConfig()->MainWheelConfig, nullptr),
                          std::vector<GameEntityRef>());
    }
};

/// An event's wheel lives as long as the event runs. A spin that has begun by then still gives its prize.
struct FortuneWheelEventSystem final : GameReaction {
    explicit FortuneWheelEventSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::ActiveEvent())) {}
    void Execute(GameEntities) override
    {
        // Ended wheels go first, then running events that have a config but no wheel get one. The
        // system also runs when some other event starts or ends, so wheels already there must stay
        // as they are.
        std::vector<GameEntityRef>& wheels = GetWheelFeature(game).EditWheels().EventWheels;
        std::erase_if(wheels, [](const GameEntityRef& wheel) {
            if (wheel->eventRef() && wheel->eventRef()->isActiveEvent()) return false;
            for (const GameEntityRef& slot : wheel->rewards()) {
                slot->TryRemoveTimer(); // ends its spin, which claims it in this frame
                EndReward(*slot.get());
            }
            wheel->isDestroyed(true);
            return true;
        });
        for (GameEntity& event : running_) {
            const WheelConfig* config = FindWheelConfig(game, event.eventName());
            const bool hasWheel =
                std::ranges::any_of(wheels, [&](const GameEntityRef& wheel) { return wheel->eventRef() == event; });
            if (config && !hasWheel) wheels.emplace_back(CreateWheel(game, *config, &event));
        }
    }
    ecs::Group<GameEntity>& running_ = game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName()));
};

/// For systems that act on all wheels that still have a record.
struct WheelReaction : GameReaction {
    using GameReaction::GameReaction;
    ecs::Group<GameEntity>& wheels_ =
        game.GetGroup(ecs::AllOf(GameMatcher::FortuneWheel()).NoneOf(GameMatcher::Destroyed()));
};

struct FortuneWheelNewDaySystem final : WheelReaction {
    explicit FortuneWheelNewDaySystem(Contexts& all) : WheelReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasWheels(); }
    void Execute(GameEntities features) override
    {
        features.front()->isNewDay(false);
        for (GameEntity& wheel : wheels_) {
            // Free spins are set, not added, so unused ones don't pile up. Ad spins aren't touched
            // here; they come back by their cooldown.
            wheel.ReplaceFreeSpinsLeft(WheelConfigOf(wheel).DailyFreeSpins);
            SaveWheel(wheel);
        }
    }
};

struct FortuneWheelAdSpinRegainSystem final : WheelReaction {
    explicit FortuneWheelAdSpinRegainSystem(Contexts& all)
        : WheelReaction(all, Gained(GameMatcher::ServerTimeStatus()), Gained(GameMatcher::FortuneWheel()),
                        Lost(GameMatcher::EndDate()))
    {}
    void Execute(GameEntities) override
    {
        // The loss of an EndDate on some other entity leads here too. That adds no spins, as
        // RegainAdSpins gives back just what is due.
        for (GameEntity& wheel : wheels_) RegainAdSpins(game, wheel);
    }
};

/// Free spins go first; after them, a spin needs a video.
struct FortuneWheelSpinSystem final : GameReaction {
    explicit FortuneWheelSpinSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Activate())) {}
    bool Accepts(const GameEntity& wheel) const override
    {
        return wheel.isFortuneWheel() && !wheel.isPending() && IsFeatureUnlocked(game, Features::FortuneWheel);
    }
    void Execute(GameEntities wheels) override
    {
        GameEntity& wheel = *wheels.front();
        if (wheel.freeSpinsLeft() > 0) {
            wheel.ReplaceFreeSpinsLeft(wheel.freeSpinsLeft() - 1);
            StartSpin(wheel);
        } else if (wheel.adSpinsLeft() > 0) {
            // No ad spin is spent here. The request goes to the feature, which has the ad
            // placement, and FortuneWheelAdSpinSystem takes the spin when the feature gets its
            // Claim.
            GetWheelFeature(game).isTryGetReward(true);
        }
    }
};

struct FortuneWheelAdSpinSystem final : GameReaction {
    explicit FortuneWheelAdSpinSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasWheels(); }
    void Execute(GameEntities) override
    {
        GameEntity* wheel = TryGetCurrentWheel(game);
        // Things can change while a video plays: the wheel is looked up again, and the claim is
        // dropped if it is gone, turning or out of ad spins.
        if (!wheel || wheel->isPending() || wheel->adSpinsLeft() <= 0) return;
        const WheelConfig& config = WheelConfigOf(*wheel);
        // The cooldown starts with the first spin taken from a full count. With 30 minutes, a spin
        // at 10:00 sets 10:30, and another at 10:10 leaves that date.
        if (wheel->adSpinsLeft() == config.DailyAdSpins)
            wheel->ReplaceNextAdSpinDate(DateTimeProvider::UtcNow() +
                                         host::TimeSpan::Minutes(config.AdSpinCooldownMinutes));
        wheel->ReplaceAdSpinsLeft(wheel->adSpinsLeft() - 1);
        StartSpin(*wheel);
        // Comes after the count has gone down, as RegainAdSpins returns at once for a full wheel
        // without setting the timer. Its save is skipped, as the wheel is Pending by now.
        RegainAdSpins(game, *wheel);
    }
};

struct FortuneWheelScreenSystem final : UiReaction {
    explicit FortuneWheelScreenSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kFortuneWheelView); }
    void Execute(UiEntities views) override
    {
        const GameEntity* wheel = TryGetCurrentWheel(game);
        if (!wheel) return;
        if (views.front()->isOpen()) return ExchangeMaxedSlots(game, *wheel);
        EndSpins(game);
    }
};

struct FortuneWheelSpinEndSystem final : WheelReaction {
    explicit FortuneWheelSpinEndSystem(Contexts& all) : WheelReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& slot) const override { return slot.isChosenReward(); }
    void Execute(GameEntities slots) override
    {
        for (GameEntity* slot : slots) {
            slot->isChosenReward(false);
            slot->isClaim(true);
        }
        for (GameEntity& wheel : wheels_) {
            // Pending is cleared before the save, because SaveWheel skips a Pending wheel. Each
            // wheel asks its own slots, so one that still turns stays Pending.
            wheel.isPending(std::ranges::any_of(wheel.rewards(), [](auto& slot) { return slot->isChosenReward(); }));
            SaveWheel(wheel);
        }
    }
};

struct FortuneWheelNotificationSystem final : WheelReaction {
    explicit FortuneWheelNotificationSystem(Contexts& all) : WheelReaction(all, Gained(GameMatcher::FreeSpinsLeft())) {}
    void Execute(GameEntities) override
    {
        for (GameEntity& wheel : wheels_) wheel.isNotification(wheel.freeSpinsLeft() > 0);
    }
};

} // namespace

GameEntity* TryGetCurrentWheel(const GameContext& game)
{
    const WheelsComponent& wheels = GetWheelFeature(game).wheels();
    if (IsGameMode(game, GameMode::Normal)) return wheels.MainWheel.get();
    const GameEntity* event = TryGetGameModeEventEntity(game);
    for (const GameEntityRef& wheel : wheels.EventWheels)
        if (event && wheel->eventRef() == *event) return wheel.get();
    return nullptr;
}

const WheelConfig& WheelConfigOf(const GameEntity& wheel)
{
    const FortuneWheelConfig& all = *GameOf(wheel).fortuneWheelConfig();
    // The slots decide: the event may be gone.
    const FortuneWheelReward* first = wheel.rewards().front()->fortuneWheelRewardData();
    // Compares addresses: CreateWheel stored pointers into the config's own Rewards. No match
    // among the events' wheels means the main wheel.
    for (const WheelConfig& config : all.EventWheelsConfigs)
        if (config.Rewards.data() == first) return config;
    return all.MainWheelConfig;
}

void EndSpins(GameContext& game)
{
    // Removing the timer is all it takes, since FortuneWheelSpinEndSystem then claims the prize.
    // ChosenReward stays on the slot, as that system accepts no other.
    for (GameEntity& slot : game.GetGroup(GameMatcher::ChosenReward())) slot.TryRemoveTimer();
}

int32_t SpinsLeft(const GameEntity& wheel) { return wheel.freeSpinsLeft() + wheel.adSpinsLeft(); }

FortuneWheelFeature::FortuneWheelFeature(Contexts& contexts)
{
    // The systems that remove timers stand before FortuneWheelSpinEndSystem, so that a spin they
    // end is claimed in the same frame.
    Add<FortuneWheelInitializeSystem>(contexts);
    Add<FortuneWheelEventSystem>(contexts);
    Add<FortuneWheelNewDaySystem>(contexts);
    Add<FortuneWheelAdSpinRegainSystem>(contexts);
    Add<FortuneWheelSpinSystem>(contexts);
    Add<FortuneWheelAdSpinSystem>(contexts);
    Add<FortuneWheelScreenSystem>(contexts);
    Add<FortuneWheelSpinEndSystem>(contexts);
    Add<FortuneWheelNotificationSystem>(contexts);
}
