/*
 * Plays sounds, music, ambience and haptics, and remembers which of them the player has muted. The
 * static helpers can be called from anywhere: sounds and haptics become request entities and music
 * becomes a single component, which the systems and the music player pick up later, while ambience
 * is started directly on its own source. When the app doesn't exist, the helpers do nothing. The
 * features at the end decide which systems run and when, since a request must be played before the
 * end of its frame.
 */
#include "sound/audio.h"

#include "app/barriers.h"
#include "ecs/bases.h"
#include "ecs/subscriptions.h"
#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/errors.h"
#include "host/outside/outside.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "sound/audio_config.h"

namespace {

constexpr float kFadeSeconds = 0.5f;

// Finds the first entry whose `member` equals `kind`, and throws if the configuration has none.
// The result refers into `containers`, so it mustn't outlive them.
template <class Containers, class Kind, class Member>
const auto& ContainerOf(const Containers& containers, Kind kind, Member member)
{
    const auto found = std::ranges::find(containers, kind, member);
    if (found == containers.end())
        throw host::ArgumentOutOfRangeError("There is no sound for " + std::string(host::EnumName(kind)));
    return *found;
}

} // namespace

void AudioHelper::PlaySfx(host::AudioClip clip, float volume, float pitch, bool fadeIn)
{
    // A missing clip is simply silent, so callers may pass on clips that the configuration leaves
    // empty.
    if (!clip || !exists()) return;
    AudioEntity& request = current().contexts_.audio.CreateEntity();
    request.AddAudioClip(clip);
    request.AddVolume(volume);
    request.AddPitch(pitch);
    request.isFade(fadeIn);
}

void AudioHelper::PlaySfx(std::span<const host::AudioClip> clips, float volume, float pitch)
{
    if (clips.empty()) return;
    // Draws from `looksRandom`, whereas unit skills draw their chances and targets from `random`.
    PlaySfx(clips[size_t(host::looksRandom().Range(0, int32_t(clips.size())))], volume, pitch);
}

const SfxConfig* AudioHelper::sfx()
{
    // Gives nullptr as long as the configuration isn't loaded, too. Callers must check for it and
    // then stay silent.
    if (!exists() || !current().contexts_.game.hasAudioConfig()) return nullptr;
    return &current().contexts_.game.audioConfig()->SfxConfig;
}

void AudioHelper::PlaySfx(host::AudioClip SfxConfig::*clip)
{
    if (const SfxConfig* clips = sfx()) PlaySfx(clips->*clip);
}

void AudioHelper::PlayAttackSfx(AttackSfx kind)
{
    const SfxConfig* sfx = AudioHelper::sfx();
    if (!sfx) return;
    const HitSfxContainer& sounds = ContainerOf(sfx->HitSfxContainers, kind, &HitSfxContainer::AttackSfx);
    // The master volume scales each container's own: 0.5 and 0.8 give 0.4.
    PlaySfx(sounds.Clips, sfx->BattleSfxMasterVolume * sounds.Volume);
}

void AudioHelper::PlayImpact(ImpactSfx kind)
{
    const SfxConfig* sfx = AudioHelper::sfx();
    if (!sfx) return;
    const ImpactSfxContainer& sounds = ContainerOf(sfx->ImpactSfxContainers, kind, &ImpactSfxContainer::ImpactSfx);
    PlaySfx(sounds.Clips, sfx->BattleSfxMasterVolume * sounds.Volume);
}

void AudioHelper::PlayButtonDown(ButtonSfx kind)
{
    // Kinds other than `Tab` sound like a beveled button when pressed, while PlayButtonUp names
    // both kinds and leaves others silent.
    if (const SfxConfig* sfx = AudioHelper::sfx())
        PlaySfx(kind == ButtonSfx::Tab ? sfx->TabButtonDown : sfx->BeveledButtonDown);
}

void AudioHelper::PlayButtonUp(ButtonSfx kind)
{
    const SfxConfig* sfx = AudioHelper::sfx();
    if (sfx && kind == ButtonSfx::Beveled) PlaySfx(sfx->BeveledButtonUp);
    if (sfx && kind == ButtonSfx::Tab) PlaySfx(sfx->TabButtonUp);
}

void AudioHelper::PlayMusic(MusicType type)
{
    // There is one wish for music at a time: a later one replaces the earlier, and the music
    // player listens for the change.
    if (exists()) current().contexts_.audio.ReplacePlayMusic(type);
}

void AudioHelper::PlayAmbience(host::AudioClip clip, float volume)
{
    if (!exists()) return;
    GameContext& game = current().contexts_.game;
    // One ambience entity is kept and used again, so a new clip takes the place of the old one
    // instead of sounding on top of it.
    GameEntity* entity = game.GetGroup(GameMatcher::AmbienceSfx()).first();
    if (!entity) {
        entity = &game.CreateEntity();
        entity->isAmbienceSfx(true);
        entity->AddGameObjectLink(host::Instantiate(*host::FindTemplate("AmbienceAudioSource"), nullptr));
    }
    host::AudioSource& source = *entity->gameObjectLink()->get<host::AudioSource>();
    source.clip = clip;
    source.SetVolume(volume);
    source.Play();
}

void AudioHelper::PlayAmbience(BiomeSfx biome)
{
    if (!exists()) return;
    // Unlike the sounds above, this reads the configuration without a check, so it must be loaded
    // before a biome is asked for. A biome without an entry throws.
    const BiomeSfxContainer& sound =
        ContainerOf(current().contexts_.game.audioConfig()->BiomeSfxContainers, biome, &BiomeSfxContainer::Biome);
    PlayAmbience(sound.Clip, sound.Volume);
}

void AudioHelper::StopAmbience()
{
    if (!exists()) return;
    for (GameEntity& entity : current().contexts_.game.GetGroup(GameMatcher::AmbienceSfx())) {
        // The scene object may be gone already, but the entity is destroyed either way. The next
        // PlayAmbience then builds both anew.
        if (host::Object* source = entity.gameObjectLink().get()) source->Destroy();
        entity.isDestroyed(true);
    }
}

void AudioHelper::PlayHaptic(HapticFeedback pattern)
{
    if (exists()) current().contexts_.audio.CreateEntity().AddHapticFeedback(pattern);
}

namespace {

/// One of the player's switches, and where the device keeps it.
struct MuteSwitch {
    const char* key;
    ecs::Single flag;
    // Getter and setter share one name in `AudioContext`. The types of these two pointers choose
    // the right overload when a switch is defined.
    bool (AudioContext::*isMuted)() const;
    void (AudioContext::*mute)(bool);
};
constexpr MuteSwitch kSound{"AudioMute", AudioMatcher::MuteAudio, &AudioContext::isMuteAudio,
                            &AudioContext::isMuteAudio};
constexpr MuteSwitch kMusic{"MusicMute", AudioMatcher::MuteMusic, &AudioContext::isMuteMusic,
                            &AudioContext::isMuteMusic};
constexpr MuteSwitch kAmbience{"AmbienceMute", AudioMatcher::MuteAmbience, &AudioContext::isMuteAmbience,
                               &AudioContext::isMuteAmbience};
constexpr MuteSwitch kHaptics{"HapticsMute", AudioMatcher::MuteHaptics, &AudioContext::isMuteHaptics,
                              &AudioContext::isMuteHaptics};

// Keeps one switch in step with the device: reads it at the start and writes it on each change.
// Muting adds the flag and unmuting removes it, so the system has to react to both.
struct MuteSaveSystem final : AudioReaction, ecs::InitializeSystem {
    MuteSaveSystem(Contexts& all, const MuteSwitch& mute)
        : AudioReaction(all, AddedOrRemoved(mute.flag())),
          audio_(contexts.audio),
          switch_(mute)
    {}
    // Only a stored 1 mutes; other numbers leave the switch off.
    void Initialize() override { (audio_.*switch_.mute)(host::preferences().GetInt(switch_.key) == 1); }
    void Execute(AudioEntities) override
    {
        // Writes the state as it is now, so several changes within a frame end in one correct
        // value. The flush follows at once instead of waiting for a later save.
        host::preferences().Set(switch_.key, (audio_.*switch_.isMuted)() ? 1 : 0);
        host::preferences().Flush();
    }

    AudioContext& audio_;
    // Held by reference: the switch must live as long as the system, as the constants above do.
    const MuteSwitch& switch_;
};

/// Plays what was asked for in this frame on one free source; when all are playing, it makes another one.
struct PlayAudioClipSystem final : AudioReaction {
    explicit PlayAudioClipSystem(Contexts& all)
        : AudioReaction(all, Gained(AudioMatcher::AudioClip())),
          audio_(contexts.audio)
    {}
    // Requests made while muted are dropped, not kept for later, so unmuting doesn't release a
    // burst of old sounds.
    bool Accepts(const AudioEntity&) const override { return !audio_.isMuteAudio(); }
    void Execute(AudioEntities requests) override
    {
        host::AudioSource& source = FreeSource();
        for (const AudioEntity* request : requests) {
            const float volume = request->volumeOr(1);
            source.SetPitch(request->pitchOr(1));
            source.PlayOnce(request->audioClip(), volume);
            if (!request->isFade()) continue;
            host::Change(source.object(), source.volume(), volume, kFadeSeconds,
                         [&source](float present) { source.SetVolume(present); });
        }
    }

    host::AudioSource& FreeSource()
    {
        // Sources are never given back. Their number grows to the most that were needed at once,
        // and idle ones are used again.
        for (const AudioEntity& entity : sources_)
            if (!entity.audioSource()->isPlaying()) return *entity.audioSource();
        host::AudioSource& source = host::Object::Create("AudioSource").Add<host::AudioSource>();
        AudioEntity& entity = audio_.CreateEntity();
        entity.AddAudioSource(&source);
        // Without this mark the new source wouldn't be in `sources_`, and every busy frame would
        // create another one.
        entity.isAvailable(true);
        return source;
    }

    AudioContext& audio_;
    ecs::Group<AudioEntity>& sources_ =
        contexts.audio.GetGroup(ecs::AllOf(AudioMatcher::AudioSource(), AudioMatcher::Available()));
};

struct HapticFeedbackSystem final : AudioReaction {
    explicit HapticFeedbackSystem(Contexts& all)
        : AudioReaction(all, Gained(AudioMatcher::HapticFeedback())),
          audio_(contexts.audio)
    {}
    bool Accepts(const AudioEntity&) const override { return !audio_.isMuteHaptics(); }
    void Execute(AudioEntities requests) override
    {
        for (const AudioEntity* request : requests) {
            const HapticFeedback pattern = request->hapticFeedback();
            // A number without a name in the enum is refused before it reaches the device. `None`
            // is valid and is passed on as -1.
            if (host::EnumName(pattern).empty()) throw host::ArgumentOutOfRangeError("hapticFeedbackValue");
            host::outside().haptics.Play(pattern == HapticFeedback::None ? -1 : int(pattern));
        }
    }

    AudioContext& audio_;
};

/// Fades from one piece to the other. Muted, it plays on without sound.
class MusicPlayerView final : public host::Behaviour {
public:
    void Initialize(Contexts& contexts)
    {
        contexts_ = &contexts;
        // The volume set in the template is the level to which the music returns when it is
        // unmuted.
        defaultVolume_ = source_->volume();
        subscriptions_.Listen<IAnyPlayMusicListener>(contexts, [this, &contexts] { Play(contexts.audio.playMusic()); });
        subscriptions_.Watch<IAnyMuteMusicListener, IAnyMuteMusicRemovedListener>(contexts, [this] { ApplyMute(); });
        contexts.audio.ReplacePlayMusic(MusicType::Menu);
        ChangeTo(menuMusic_); // the listeners are called only when the app has started
    }

private:
    void Describe(host::Fields& f) override { f("MenuMusic", menuMusic_)("CombatMusic", combatMusic_); }
    void Play(MusicType type)
    {
        switch (type) {
        case MusicType::None:
            // An empty clip fades the present piece out and leaves silence.
            return ChangeTo({});
        case MusicType::Battle:
            return ChangeTo(combatMusic_);
        case MusicType::Menu:
            return ChangeTo(menuMusic_, fanfareSeconds());
        }
        throw host::ArgumentOutOfRangeError("musicType");
    }

    /// The length of the fanfare of a victory that has just begun: the menu's piece waits for its end.
    float fanfareSeconds() const
    {
        const GameContext& game = contexts_->game;
        const host::AudioClip fanfare = game.audioConfig()->SfxConfig.WinBattle;
        // The fade-out in ChangeTo comes before the wait and takes up part of the fanfare. For a
        // fanfare of 4 seconds the wait is 3.5, and with the fade of 0.5 the menu's piece starts
        // just as the fanfare ends.
        return game.isBattleWon() && fanfare ? fanfare.seconds() - kFadeSeconds : 0;
    }

    void ApplyMute()
    {
        // A running fade would go on overwriting the volume set below, so it has to end first.
        // Muting therefore acts at once, without a fade.
        transition_.Kill();
        volume_ = contexts_->audio.isMuteMusic() ? 0 : defaultVolume_;
        source_->SetVolume(volume_);
        if (!source_->clip && coming_) ChangeTo(coming_); // the killed transition hadn't started its clip yet
    }

    // Fades out, waits, swaps the clip and fades in, as one sequence. A new call may come at any
    // moment: it ends the old sequence and starts from the volume reached so far, so the sound
    // doesn't jump.
    void ChangeTo(host::AudioClip clip, float afterSeconds = 0)
    {
        transition_.Kill();
        coming_ = clip;
        const auto fade = [this](float from, float to) {
            return host::Change(object(), from, to, kFadeSeconds, [this](float volume) { source_->SetVolume(volume); });
        };
        host::Sequence sequence(object());
        sequence.Append(fade(source_->volume(), 0)).Wait(afterSeconds);
        sequence.Call([this, clip] {
            const double now = host::clock().unscaledTime();
            // This must come before the clip is replaced, since it asks which piece is ending.
            // Only time spent on the menu's piece is added up: after 130 seconds of a piece that
            // lasts 60, it resumes at second 10.
            if (source_->clip == menuMusic_) menuHeard_ += now - began_;
            began_ = now;
            source_->clip = clip;
            // Visits to the home screen are short: its piece continues, or the player would only ever hear the first
            // bars.
            source_->Play(clip && clip == menuMusic_ ? float(std::fmod(menuHeard_, clip.seconds())) : 0);
        });
        // The level to reach is read here, while the sequence is being built, and not when the
        // fade begins. A change of the mute switch therefore can't be left to a running sequence.
        sequence.Append(fade(0, volume_));
        transition_ = sequence;
    }

    host::AudioClip menuMusic_;
    host::AudioClip combatMusic_;
    host::Child<host::AudioSource> source_{*this, "."};
    host::AudioClip coming_; // or playing already
    host::Tween transition_;
    Contexts* contexts_ = nullptr;
    // The level that fades lead to: zero while muted, otherwise `defaultVolume_`.
    float volume_ = 0;
    float defaultVolume_ = 0;
    double began_ = 0;     // when the present piece began
    double menuHeard_ = 0; // seconds so far
    Subscriptions subscriptions_;
};
HOST_BEHAVIOUR(MusicPlayerView);

struct AudioConfigSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.SetAudioConfig(host::LoadConfig<AudioConfig>("AudioConfig").get()); }
};

struct MusicPlayerCreateSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::Instantiate(*host::FindTemplate("MusicPlayer"), nullptr).get<MusicPlayerView>()->Initialize(contexts);
    }
};

} // namespace

AudioFeature::AudioFeature(Contexts& contexts)
{
    AddNamed<MuteSaveSystem>("AudioMuteSaveSystem", contexts, kSound);
    AddNamed<MuteSaveSystem>("MusicMuteSaveSystem", contexts, kMusic);
    AddNamed<MuteSaveSystem>("AmbienceMuteSaveSystem", contexts, kAmbience);
    // Runs after the views, which react to changes late in a frame: requests are deleted at its end.
    contexts.app.finalBarrier()->Add<PlayAudioClipSystem>(contexts);
}

InitAudioFeature::InitAudioFeature(Contexts& contexts)
{
    // The configuration comes first because the music player reads it for the length of the
    // fanfare. The switches are restored before the player is made, so that it meets the player's
    // own settings.
    Add<AudioConfigSystem>(contexts);
    AddNamed<MuteSaveSystem>("AudioMuteSaveSystem", contexts, kSound);
    AddNamed<MuteSaveSystem>("MusicMuteSaveSystem", contexts, kMusic);
    Add<MusicPlayerCreateSystem>(contexts);
    Add<PlayAudioClipSystem>(contexts);
}

HapticFeedbackFeature::HapticFeedbackFeature(Contexts& contexts)
{
    AddNamed<MuteSaveSystem>("HapticsMuteSaveSystem", contexts, kHaptics);
    // Haptic requests are entities of the same context as sounds, and are likewise handled late in
    // the frame, after those who make them.
    contexts.app.finalBarrier()->Add<HapticFeedbackSystem>(contexts);
}
