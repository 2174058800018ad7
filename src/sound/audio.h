// Audio: what the player hears and feels: effects, ambience, music, and the device's vibration.
#pragma once

#include "ecs/enums.h"
#include "ecs/system.h"
#include "host/service.h"
#include "host/sound/audio.h"

#include <span>

class Contexts;
struct SfxConfig;

enum class ButtonSfx { Beveled, Toggle, Simple, Tab };

/// Every feature plays its sounds through this, with the clips of game.audioConfig(). Silent until there are any.
class AudioHelper : public host::Service<AudioHelper> {
public:
    explicit AudioHelper(Contexts& contexts) : contexts_(contexts) {}

    static void PlaySfx(host::AudioClip clip, float volume = 1, float pitch = 1, bool fadeIn = false);
    static void PlaySfx(host::AudioClip SfxConfig::*clip);
    /// One of the clips.
    static void PlaySfx(std::span<const host::AudioClip> clips, float volume = 1, float pitch = 1);
    static void PlayAttackSfx(AttackSfx kind);
    static void PlayImpact(ImpactSfx kind);
    static void PlayButtonDown(ButtonSfx kind);
    static void PlayButtonUp(ButtonSfx kind);

    static void PlayMusic(MusicType type);
    static void PlayAmbience(host::AudioClip clip, float volume);
    static void PlayAmbience(BiomeSfx biome);
    static void StopAmbience();

    static void PlayHaptic(HapticFeedback pattern);

private:
    static const SfxConfig* sfx(); // nullptr until the configuration is loaded
    Contexts& contexts_;
};

/// The player's switches, and the sound effects.
class AudioFeature final : public ecs::Feature {
public:
    explicit AudioFeature(Contexts& contexts);
};

class HapticFeedbackFeature final : public ecs::Feature {
public:
    explicit HapticFeedbackFeature(Contexts& contexts);
};

/// Until the app has started: the menu's music, and the buttons in the question of consent.
class InitAudioFeature final : public ecs::Feature {
public:
    explicit InitAudioFeature(Contexts& contexts);
};
