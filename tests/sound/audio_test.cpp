/*
 * Requests sounds, music and haptics and checks what is really played. The fixture sets up only
 * the config, game mode, audio and event systems, and AudioHelper requests become entities that
 * one Run(0) turns into playing sources. Haptics end up in a list instead of a device. The last
 * two tests use the plain AppTest with InitAudioFeature alone, and read the names of started
 * sounds from the host.
 */
#include "sound/audio.h"

#include "app/barriers.h"
#include "app/game_mode.h"
#include "battle/flow/ambience.h"
#include "ecs/subscriptions.h"
#include "ecs/systems.h"
#include "game/config.h"
#include "host/scene/scene.h"
#include "sound/audio_config.h"
#include "support/app_test.h"
#include "ui/button.h"

namespace {

class GameAudioTest : public AppTest {
protected:
    // The order of the systems matters. Listeners are called by the event systems, after the audio
    // features have run, yet a sound that they request has to play in the same frame; so the final
    // barrier comes behind the event systems, and the cleanup of requests behind the barrier. The
    // barrier must be set before it can be added here.
    GameAudioTest()
    {
        host::outside().haptics.play = [this](int preset) { felt.push_back(preset); };
        contexts.app.SetFinalBarrier(std::make_shared<Barrier>());
        systems.Add<ConfigInitializeSystem>(contexts);
        systems.Add<GameModeFeature>(contexts);
        systems.Add<GameAudioFeature>(contexts);
        systems.Add<AudioFeature>(contexts);
        systems.Add<HapticFeedbackFeature>(contexts);
        systems.Add<GameEventSystems>(contexts);
        systems.Add<AudioEventSystems>(contexts);
        systems.Add(contexts.app.finalBarrier());
        systems.Add<AudioCleanupSystems>(contexts);
        systems.Initialize();
        contexts.game.SetCurrentTimeLine(0);
        contexts.game.SetCurrentBattle(0);
    }
    // Counts the whole scene, music included, so the tests compare with a count taken beforehand
    // instead of with zero.
    size_t playing()
    {
        size_t count = 0;
        for (const host::AudioSource* source : host::scene().root().findAll<host::AudioSource>())
            if (source->isPlaying()) ++count;
        return count;
    }

    std::vector<int> felt;
};

TEST_F(GameAudioTest, PlaysAllRequestedSoundsOnOneSource)
{
    const size_t before = playing();
    AudioHelper::PlayButtonDown(ButtonSfx::Toggle);
    AudioHelper::PlayButtonUp(ButtonSfx::Toggle); // has no sound of its own
    AudioHelper::PlayAttackSfx(AttackSfx::Bow);
    AudioHelper::PlayImpact(ImpactSfx::None);
    // Only the button press and the bow have a clip: the release has no sound, and None asks for
    // nothing.
    EXPECT_EQ(contexts.audio.GetGroup(AudioMatcher::AudioClip()).size(), 2u);
    Run(0);
    // Both clips share one source, so the count goes up by one and not by two.
    EXPECT_EQ(playing(), before + 1);
    EXPECT_TRUE(contexts.audio.GetGroup(AudioMatcher::AudioClip()).isEmpty());
    Run(5);
    EXPECT_EQ(playing(), before);

    // A source stays in the scene after its sound has ended, and the next request has to reuse it
    // instead of adding another.
    const size_t sources = host::scene().root().findAll<host::AudioSource>().size();
    AudioHelper::PlayAttackSfx(AttackSfx::Bow);
    Run(0);
    EXPECT_EQ(playing(), before + 1);
    EXPECT_EQ(host::scene().root().findAll<host::AudioSource>().size(), sources) << "the next sound takes the free one";
}

TEST_F(GameAudioTest, BlowsMayBeSilent)
{
    // Empties the lists in a copy, so the config that was loaded keeps its clips. Choosing from an
    // empty list has to end in silence.
    AudioConfig config = *contexts.game.audioConfig();
    for (HitSfxContainer& blow : config.SfxConfig.HitSfxContainers) blow.Clips.clear();
    for (ImpactSfxContainer& impact : config.SfxConfig.ImpactSfxContainers) impact.Clips.clear();
    contexts.game.ReplaceAudioConfig(&config);
    const size_t before = playing();
    AudioHelper::PlayAttackSfx(AttackSfx::Bow);
    AudioHelper::PlayImpact(ImpactSfx::Glass);
    Run(0);
    EXPECT_EQ(playing(), before);
}

/// Views hear of a change after the game's systems, and many answer it with a sound.
TEST_F(GameAudioTest, PlaysASoundRequestedByAListener)
{
    GameEntity& unit = contexts.game.CreateEntity();
    Subscriptions subscriptions;
    subscriptions.Watch<IDeadListener>(unit, [&] {
        // Answers only the death, not a call made while the unit is alive.
        if (!unit.isDead()) return;
        AudioHelper::PlayAttackSfx(AttackSfx::Bow);
        AudioHelper::PlayHaptic(HapticFeedback::HeavyImpact);
    });
    const size_t before = playing();
    unit.isDead(true);
    // One frame has to carry the whole chain: the flag, the listener, its request and the sound.
    Run(0);
    EXPECT_EQ(playing(), before + 1);
    EXPECT_EQ(felt, std::vector<int>{6});
}

TEST_F(GameAudioTest, MuteSwitchesWorkAndAreSaved)
{
    contexts.audio.isMuteAudio(true);
    contexts.audio.isMuteHaptics(true);
    // The switches take effect in this frame, so the count below is taken when everything is
    // already muted.
    Run(0);
    const size_t before = playing();
    AudioHelper::PlayButtonDown(ButtonSfx::Beveled);
    AudioHelper::PlayHaptic(HapticFeedback::Success);
    Run(0);
    EXPECT_EQ(playing(), before);
    EXPECT_TRUE(felt.empty());
    EXPECT_EQ(host::preferences().GetInt("AudioMute"), 1);

    contexts.audio.isMuteHaptics(false);
    Run(0);
    // The muted Success isn't made up for later, and None is never felt, so HeavyImpact with its
    // preset 6 is the only entry.
    AudioHelper::PlayHaptic(HapticFeedback::HeavyImpact);
    AudioHelper::PlayHaptic(HapticFeedback::None);
    Run(0);
    EXPECT_EQ(felt, std::vector<int>{6});
    EXPECT_EQ(host::preferences().GetInt("HapticsMute"), 0);
}

TEST_F(GameAudioTest, ABattleHasAmbienceUntilItsSessionEnds)
{
    const auto ambience = [this] { return contexts.game.GetGroup(GameMatcher::AmbienceSfx()).size(); };
    contexts.game.isBattleSession(true);
    contexts.game.isStartBattle(true);
    Run(0);
    EXPECT_EQ(ambience(), 1u);
    contexts.game.isBattleSession(false);
    Run(0);
    // Destroyed entities may still be in the group at this point, so the mark is checked and not
    // the number.
    for (const GameEntity& entity : contexts.game.GetGroup(GameMatcher::AmbienceSfx()))
        EXPECT_TRUE(entity.isDestroyed());
}

/// It plays while the player looks at the earnings, and goes on at home.
TEST_F(GameAudioTest, MenuMusicBeginsWithTheEarnings)
{
    using enum MusicType;
    GameContext& game = contexts.game;
    std::vector<MusicType> heard;
    Subscriptions subscriptions;
    // Notes the music at each change; None stands for no music at all.
    subscriptions.Watch<IAnyPlayMusicListener>(contexts,
                                               [&] { heard.push_back(contexts.audio.playMusicOr(MusicType::None)); });
    Run(0);
    game.isActiveBattle(true);
    game.isBattleSession(true);
    Run(0.1f);
    game.isActiveBattle(false);
    // While the timer runs after the fight there is silence, and its removal brings the menu
    // music. The end of the session then changes nothing, so Menu isn't heard a second time.
    game.battleSessionEntity()->AddTimer(3);
    Run(0.1f);
    game.battleSessionEntity()->RemoveTimer();
    Run(0.1f);
    game.isBattleSession(false);
    Run(0.1f);
    EXPECT_EQ(heard, (std::vector{None, Menu, Battle, None, Menu}));
}

TEST_F(AppTest, ConsentPagesHaveMusicAndButtonSounds)
{
    systems.Add<InitAudioFeature>(contexts);
    systems.Add<AudioEventSystems>(contexts);
    systems.Initialize();
    Run(0.1f);
    // Muting and unmuting early must neither swallow the music nor start it twice: exactly one
    // start is expected.
    for (const bool mute : {true, false}) { // before the music has begun
        contexts.audio.isMuteMusic(mute);
        Run(0.1f);
    }
    Run(1);
    EXPECT_EQ(host::Audio::current().TakeStarted(), std::deque<std::string>{"menu"});
    AudioHelper::PlayButtonDown(ButtonSfx::Beveled);
    Run(0);
    // TakeStarted also empties the list, so the menu music doesn't appear again.
    EXPECT_EQ(host::Audio::current().TakeStarted(), std::deque<std::string>{"button-down"});
}

TEST_F(AppTest, MusicFollowsAVictoryWithoutAFanfare)
{
    systems.Add<InitAudioFeature>(contexts);
    systems.Add<AudioEventSystems>(contexts);
    systems.Initialize();
    AudioConfig config = *contexts.game.audioConfig();
    // Without a fanfare there is no sound whose end the music could wait for, and it must start
    // all the same.
    config.SfxConfig.WinBattle = {};
    contexts.game.ReplaceAudioConfig(&config);
    contexts.game.isBattleWon(true);
    contexts.audio.ReplacePlayMusic(MusicType::Menu);
    Run(1);
    EXPECT_EQ(host::Audio::current().TakeStarted(), std::deque<std::string>{"menu"});
}

} // namespace
