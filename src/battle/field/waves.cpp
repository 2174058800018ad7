/*
 * Sends the enemy's units in waves and announces them to the player. Two entities carry the state,
 * one for the waves and one for the indicator, and each works as a clock: when its Timer is lost,
 * a system acts and then sets the next Timer, until the list is at its end. Both are set up once
 * the battle is active and the enemy's stronghold stands. The two clocks run independently, on
 * different lists of the same config, so spawning doesn't wait for an announcement. Times in the
 * configs count from the start of the battle at normal speed and are divided by the battle speed
 * whenever a timer is set.
 */
#include "battle/field/waves.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/translate.h"
#include "battle/dungeons/fight.h"
#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "config/waves_config.h"
#include "host/language/texts.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "stats/stat_tree.h"
#include "ui/prefabs.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

// The config must hold at least one wave, because the first timer is read from the front of the
// list. Count starts at 0, the index of the wave being waited for.
void BeginWaves(GameContext& game, const WavesConfig& waves, host::Vec2 spawnPoint)
{
    GameEntity& entity = game.CreateEntity();
    entity.AddFeature(Features::Waves);
    entity.isCleanupAfterBattle(true);
    entity.AddSpawnPoint(spawnPoint);
    entity.AddCount(0);
    entity.AddMaxCount(int32_t(waves.Waves.size()));
    // At battle speed 2, a SpawnTime of 6 gives a timer of 3.
    entity.AddTimer(waves.Waves.front().SpawnTime / float(GetBattleSpeed(game)));
}

// Moves Count on and sets the timer to the gap between two spawn times. With spawn times 2, 7 and
// 15, the call after the first wave sets Count to 1 and waits 5, the next sets 2 and waits 8, and
// the third finds no more waves.
void AwaitNextWave(GameEntity& entity, const WavesConfig& waves)
{
    const auto next = size_t(entity.count()) + 1;
    // Count stays on the last wave and no timer is set. The missing timer is what HaveAllWavesCome
    // looks for, so this must be called after the old one has gone.
    if (next >= waves.Waves.size()) return;
    // Spawn times must not fall from one wave to the next, or the wait would be negative.
    const float wait = waves.Waves[next].SpawnTime - waves.Waves[next - 1].SpawnTime;
    entity.ReplaceCount(int32_t(next));
    entity.ReplaceMaxCount(int32_t(waves.Waves.size()));
    entity.ReplaceTimer(wait / float(GetBattleSpeed(GameOf(entity))));
}

// Goes round counterclockwise from the top. With a quantity of 4 and a radius of 0.1, index 0 lies
// at (0, 0.1) from the spawn point, index 1 at (-0.1, 0) and index 2 at (0, -0.1). The quantity
// must not be 0; the spawn loop never calls this for an empty wave.
host::Vec2 PlaceInWave(host::Vec2 spawnPoint, int32_t index, int32_t quantity, float radius)
{
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    const float angle = kTurn * float(index) / float(quantity);
    return spawnPoint + host::Vec2{-std::sin(angle), std::cos(angle)} * radius;
}

bool HaveAllWavesCome(const GameContext& game)
{
    // Before the waves are set up there is no such entity, and the answer is no rather than yes.
    const GameEntity* waves = game.GetEntityWithFeature(Features::Waves);
    return waves && !waves->hasTimer();
}

namespace {

// A running story event takes precedence over the number of the current battle. The config is
// looked up anew at each use, so Count fits as long as the battle stays the same.
const WavesConfig& WavesOfBattle(const GameContext& game)
{
    if (const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory))
        return *StoryConfigOf(*event).WaveConfig;
    return GetWaveConfig(game, game.currentBattle());
}

/// Waits until the enemy's stronghold stands, in the frame after the start.
struct WaveSetupSystem final : GameReaction {
    // Listens to both components because either may come last; Accepts then demands that both
    // conditions hold.
    WaveSetupSystem(Contexts& all, BattleKind kind)
        : GameReaction(all, Added(GameMatcher::ActiveBattle()), Added(GameMatcher::Base())),
          isKind_(kind)
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return !entity.isMapPreview() && game.isActiveBattle() && isKind_(game) && TryGetBase(game, false);
    }
    void Execute(GameEntities) override
    {
        // Accepts has made sure that the enemy's stronghold is there, so the pointer is used
        // without a test.
        BeginWaves(game, WavesOfBattle(game), TryGetBase(game, false)->spawnPoint());
    }
    const BattleKind isKind_;
};

/// Each fighter of a wave leaves coins when it is defeated.
struct WaveSpawnSystem final : GameReaction {
    WaveSpawnSystem(Contexts& all, BattleKind kind) : GameReaction(all, Lost(GameMatcher::Timer())), isKind_(kind) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Other entities lose timers too, so the feature is checked first. The kind of battle then
        // decides which of the systems sharing this class takes the wave.
        return IsFeature(entity, Features::Waves) && isKind_(game);
    }
    void Execute(GameEntities entities) override
    {
        GameEntity& entity = *entities.front();
        const WavesConfig& waves = WavesOfBattle(game);
        // A Count outside the list throws here instead of reading past its end.
        const WaveData& wave = waves.Waves.at(size_t(entity.count()));
        // A wave with a quantity of 0 brings nobody, but the next one is still awaited.
        for (int32_t i = 0; i < wave.Quantity; ++i) {
            const host::Vec2 place = PlaceInWave(entity.spawnPoint(), i, wave.Quantity);
            GameEntity& unit = SpawnMainBattleUnit(contexts, place, wave.UnitIdx, false);
            unit.AddReward(CreateKillReward(wave.UnitIdx));
        }
        // Comes last because Count names the present wave until this call moves it on.
        AwaitNextWave(entity, waves);
    }
    GameEntity& CreateKillReward(int32_t unitIdx)
    {
        GameEntity& reward = CreateBattleSessionEntity(game);
        reward.AddRewardType(RewardType::BattleCurrencyCached);
        reward.AddCurrencyType(CurrencyType::Coins);
        // The amount is worked out when the fighter appears, not when it falls. 4 coins per kill
        // and a multiplier of 1.5 make a reward of 6.
        reward.AddRewardAmount(Balancing::GetCoinsPerKill(unitIdx, game.currentBattle()) *
                               GetTotalMultiplier(game, {StatType::GoldGainedMultiplier}));
        return reward;
    }
    const BattleKind isKind_;
};

// ---- Announcements

struct SetupWaveIndicatorSetup final : GameReaction {
    explicit SetupWaveIndicatorSetup(Contexts& all)
        : GameReaction(all, Added(GameMatcher::ActiveBattle()), Added(GameMatcher::Base()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return !entity.isMapPreview() && game.isActiveBattle() && IsNumberedBattle(game) && TryGetBase(game, false);
    }
    void Execute(GameEntities) override
    {
        const std::vector<float>& times = WavesOfBattle(game).WaveIndicatorTimes;
        // Without indicator times the battle has no announcements: no entity is made, and the
        // other two systems find nothing to work on.
        if (times.empty()) return;
        GameEntity& indicator = CreateBattleSessionEntity(game);
        indicator.AddFeature(Features::WaveIndicator);
        indicator.isActive(true);
        indicator.AddTimer(times.front() / float(GetBattleSpeed(game)));
        indicator.AddCount(0);
        indicator.AddMaxCount(int32_t(times.size()));
    }
};

// Taking the timer away is itself a loss of Timer, to which WaveIndicatorSystem listens. The
// indicator is switched off as well, so that system refuses it and doesn't announce a wave after
// the end.
struct StopWaveIndicatorOnEndBattleSystem final : GameReaction {
    explicit StopWaveIndicatorOnEndBattleSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::BattleWon()), Added(GameMatcher::BattleLost()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity* indicator = game.GetEntityWithFeature(Features::WaveIndicator);
        if (!indicator) return;
        indicator->isActive(false);
        indicator->TryRemoveTimer();
    }
};

struct WaveIndicatorSystem final : GameReaction {
    explicit WaveIndicatorSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::WaveIndicator) && entity.isActive() && IsNumberedBattle(game);
    }
    void Execute(GameEntities entities) override
    {
        GameEntity& indicator = *entities.front();
        const std::vector<float>& times = WavesOfBattle(game).WaveIndicatorTimes;
        // Here Count is the number of waves announced, so it starts at 1 for the player, unlike
        // the index kept by the waves entity. With times 0, 20 and 45, the first run sets 1 and
        // waits 20, the second sets 2 and waits 25, and the third sets 3 and adds no timer.
        const int32_t next = indicator.count() + 1;
        indicator.ReplaceCount(next);
        if (size_t(next) < times.size()) {
            const float wait = times[size_t(next)] - times[size_t(next) - 1];
            indicator.AddTimer(wait / float(GetBattleSpeed(game)));
        }
        UiEntity& announcement = ui.CreateEntity();
        announcement.isCleanupAfterBattle(true);
        // The view reads the number of the wave through this reference, which is why Count is
        // moved on before the view is made.
        announcement.AddGameEntityRef(indicator);
        AddPrefab(announcement, "WaveIndicatorUiView");
        announcement.isOpen(true);
    }
};

/// "Wave 3" rises into sight for a while.
class WaveIndicatorUiView final : public UiPrismView {
    void Setup() override
    {
        const GameEntity& indicator = *entity().gameEntityRef().get();
        // The last wave has Count equal to MaxCount and gets its own text and background.
        if (indicator.count() < indicator.maxCount()) {
            waveText_->SetText(Translate("General", "WaveX", indicator.count()));
        } else {
            waveText_->SetKey("General/FinalWave");
            background_->color = finalColor_;
        }

        // One segment per announced wave. For wave 3 of 5, segments 1 and 2 get the past colour, 3
        // the present one, and 4 and 5 the future one.
        for (int32_t i = 1; i <= indicator.maxCount(); ++i) {
            const host::Color color = i < indicator.count()    ? pastColor_
                                      : i == indicator.count() ? presentColor_
                                                               : futureColor_;
            host::Instantiate(*host::FindTemplate("kit/wave_segment"), &*segments_).get<host::Image>()->color = color;
        }

        constexpr float kRise = 150, kSeconds = 0.5f, kShown = 5;
        // The resting place must be read before the element is moved 150 down, since the slide
        // ends there. Fading in, standing and fading out take 0.5 + 5 + 0.5 = 6 seconds; then the
        // entity is marked as destroyed.
        const host::Vec2 place = element_->anchoredPosition();
        element_->SetAnchoredPosition({place.x, place.y - kRise});
        group_->alpha = 0;
        sequence_ = host::Sequence(object());
        sequence_.Append(host::FadeTo(*group_, 1, kSeconds))
            .Join(host::SlideYTo(*element_, place.y, kSeconds))
            .Wait(kShown)
            .Append(host::FadeTo(*group_, 0, kSeconds))
            .Call([this] { entity().isDestroyed(true); });
    }
    void Describe(host::Fields& f) override
    {
        f("FinalColor", finalColor_)("PastColor", pastColor_)("PresentColor", presentColor_)("FutureColor",
                                                                                             futureColor_);
    }

    host::Child<host::Object> element_{*this, "Element"};
    host::Child<host::CanvasGroup> group_{*this, "Element"};
    host::Child<host::Graphic> background_{*this, "Background"};
    host::Child<host::Text> waveText_{*this, "WaveText"};
    host::Child<host::Object> segments_{*this, "Segments"};
    host::Color finalColor_;
    host::Color pastColor_;
    host::Color presentColor_;
    host::Color futureColor_;
    host::Sequence sequence_;
};

HOST_BEHAVIOUR(WaveIndicatorUiView);

} // namespace

// A kind of battle needs both a setup and a spawn system. With the setup alone, the first timer
// would run out and no unit would come.
WaveFeature::WaveFeature(Contexts& contexts)
{
    AddNamed<WaveSetupSystem>("MainBattleWaveSetupSystem", contexts, IsMainGameBattle);
    AddNamed<DungeonWaveSetupSystem>("ZombieRushWaveSetupSystem", contexts, DungeonType::ZombieRush);
    AddNamed<DungeonWaveSetupSystem>("StoriesWaveSetupSystem", contexts, DungeonType::Stories);
    AddNamed<WaveSetupSystem>("EventWaveSetupSystem", contexts, IsEventStoryBattle);
    AddNamed<WaveSpawnSystem>("WaveSpawnSystem", contexts, IsMainGameBattle);
    AddNamed<DungeonWaveSpawnSystem>("ZombieWaveSpawnSystem", contexts, DungeonType::ZombieRush);
    AddNamed<DungeonWaveSpawnSystem>("StoriesWaveSpawnSystem", contexts, DungeonType::Stories);
    AddNamed<WaveSpawnSystem>("EventWaveSpawnSystem", contexts, IsEventStoryBattle);
}

WaveIndicatorFeature::WaveIndicatorFeature(Contexts& contexts)
{
    Add<SetupWaveIndicatorSetup>(contexts);
    Add<StopWaveIndicatorOnEndBattleSystem>(contexts);
    Add<WaveIndicatorSystem>(contexts);
}
