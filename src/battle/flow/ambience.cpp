/*
 * Chooses the sound behind the game: ambience by reacting to events, music by comparing once per
 * frame. A normal battle starts its ambience with StartBattle and loses it when the session or the
 * game mode ends, while a story event starts it with the game mode and keeps it between battles.
 * The reactions to the game's state do nothing while ambience is muted, so a separate system
 * answers the mute switch itself.
 */
#include "battle/flow/ambience.h"

#include "ages/ages.h"
#include "app/game_mode.h"
#include "battle/dungeons/levels.h"
#include "config/dungeons_config.h"
#include "ecs/bases.h"
#include "host/errors.h"
#include "sound/audio.h"

namespace {

/// Plays the ambience of the story event's present battle.
void PlayEventAmbience(GameContext& game)
{
    const BiomeSfx biome = GetCurrentBattleAgeConfig(game).BiomeSfx;
    // An age without a biome makes no call, so whatever is playing goes on.
    if (biome != BiomeSfx::None) AudioHelper::PlayAmbience(biome);
}

struct BattleAmbienceSfxSystem final : GameReaction {
    explicit BattleAmbienceSfxSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity&) const override { return !contexts.audio.isMuteAmbience(); }
    void Execute(GameEntities starts) override
    {
        // A story event has its own ambience all the time.
        if (!IsGameMode(game, GameMode::EventStory)) AudioHelper::PlayAmbience(Biome(*starts.front()));
    }

    // A start without a dungeon type sounds like the age of the current battle. The boss dungeon
    // takes the player's age, the stories dungeon the enemy's, and the zombie rush has a fixed
    // biome.
    BiomeSfx Biome(const GameEntity& start) const
    {
        if (!start.hasDungeonType()) return GetCurrentBattleAgeConfig(game).BiomeSfx;
        switch (start.dungeonType()) {
        case DungeonType::Bosses:
            return GetCurrentBossDungeonConfig(game).PlayerAge->BiomeSfx;
        case DungeonType::Stories:
            return GetCurrentStoriesBracketConfig(game).EnemyAge->BiomeSfx;
        case DungeonType::ZombieRush:
            return BiomeSfx::PostApocalypse;
        }
        throw host::ArgumentOutOfRangeError("dungeonType");
    }
};

struct EventAmbienceSfxSystem final : GameReaction {
    explicit EventAmbienceSfxSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::GameMode())) {}
    bool Accepts(const GameEntity&) const override { return !contexts.audio.isMuteAmbience(); }
    void Execute(GameEntities) override
    {
        if (IsGameMode(game, GameMode::EventStory)) PlayEventAmbience(game);
    }
};

struct StopAmbienceSfxSystem final : GameReaction {
    explicit StopAmbienceSfxSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::GameMode()), Removed(GameMatcher::BattleSession()))
    {}
    bool Accepts(const GameEntity&) const override { return !contexts.audio.isMuteAmbience(); }
    void Execute(GameEntities) override
    {
        // The end of a battle session inside a story event lands here as well, and must not
        // silence the event.
        if (!IsGameMode(game, GameMode::EventStory)) AudioHelper::StopAmbience();
    }
};

// Muting stops the sound in any mode. Unmuting brings it back for a story event, whose start has
// already passed; elsewhere, ambience begins with a StartBattle.
struct AmbienceSfxMutedSystem final : AudioReaction {
    explicit AmbienceSfxMutedSystem(Contexts& all) : AudioReaction(all, AddedOrRemoved(AudioMatcher::MuteAmbience())) {}
    void Execute(AudioEntities) override
    {
        if (contexts.audio.isMuteAmbience())
            AudioHelper::StopAmbience();
        else if (IsGameMode(game, GameMode::EventStory))
            PlayEventAmbience(game);
    }
};

/// After a battle the menu's piece begins with the popup of the earnings, and continues on the home screen.
struct MusicSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        // Asks for music just when the wanted piece differs from the recorded one, so a piece
        // isn't requested anew in every frame. A missing record counts as None.
        if (const MusicType music = wanted(); music != contexts.audio.playMusicOr(MusicType::None))
            AudioHelper::PlayMusic(music);
    }
    MusicType wanted() const
    {
        const GameEntity* session = game.battleSessionEntity();
        if (!session) return MusicType::Menu;
        if (game.isActiveBattle()) return MusicType::Battle;
        // The session is there but no battle is active: silence while the session has a timer, the
        // menu's piece once it has none.
        return session->hasTimer() ? MusicType::None : MusicType::Menu;
    }
};

} // namespace

GameAudioFeature::GameAudioFeature(Contexts& contexts)
{
    Add<BattleAmbienceSfxSystem>(contexts);
    Add<EventAmbienceSfxSystem>(contexts);
    Add<StopAmbienceSfxSystem>(contexts);
    Add<AmbienceSfxMutedSystem>(contexts);
    Add<MusicSystem>(contexts);
}
