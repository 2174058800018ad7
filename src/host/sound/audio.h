// Audio: clips by name, and sources that play them.
#pragma once

#include "host/scene/behaviour.h"
#include "host/service.h"

#include <deque>
#include <memory>
#include <utility>

namespace host {

class Mixer;
struct Sound;
struct Voice;

/// A sound by the name of its file below assets/sound, without folder and ending: "attack-bow-1". Cheap to copy.
class AudioClip {
public:
    AudioClip() = default;
    /// Empty when there is no such sound.
    static AudioClip Find(std::string_view name);

    explicit operator bool() const { return file_ != nullptr; }
    bool operator==(const AudioClip&) const = default;
    const std::string& name() const;
    float seconds() const;

private:
    friend class AudioSource;
    struct File;
    const Sound& sound() const;
    File* file_ = nullptr;
};
void DescribeValue(Fields& fields, AudioClip& clip); // its name; null: none

/// Plays one clip, which can be changed, started and stopped, and any number of others once, all at its volume and
/// pitch. Falls silent with its object.
class AudioSource final : public Behaviour {
public:
    AudioClip clip;
    bool loop = false;

    float volume() const { return volume_; }
    void SetVolume(float volume);
    void SetPitch(float pitch); ///< 2: twice as fast, an octave higher

    void Play(float fromSecond = 0);
    void PlayOnce(AudioClip clip, float volume = 1);
    void Stop();
    /// True while a sound plays; without a sound device, as long as it would play.
    bool isPlaying() const;

    void Describe(Fields& fields) override;
    void OnDisable() override { Stop(); }

private:
    void Start(const AudioClip& clip, float volume, bool loop, float fromSecond);

    float volume_ = 1;
    float pitch_ = 1;
    struct Playing {
        std::shared_ptr<Voice> voice;
        float volume; // relative to that of the source
    };
    std::vector<Playing> playing_;
};

/// Mixes what the sources play. Without a sound device, only their time passes.
class Audio : public Service<Audio> {
public:
    explicit Audio(bool silent);
    ~Audio();

    void Update(float unscaledSeconds);
    void Rest(); ///< closes the device until the next update
    /// The names of the clips that began since the last call; the oldest are forgotten.
    std::deque<std::string> TakeStarted() { return std::exchange(started_, {}); }

private:
    friend class AudioSource;
    void Open();
    void Close();

    std::unique_ptr<Mixer> mixer_;
    std::deque<std::string> started_;
    uint32_t device_ = 0;
    bool wantsDevice_ = false;
    float nextTry_ = 0, pause_ = 0; // in seconds
};

} // namespace host
