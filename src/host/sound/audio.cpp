/*
 * Connects the game's objects to the mixer, and the mixer to the sound card. A source turns its
 * clip into a voice that it shares with the mixer: the source writes volume, pitch and stopping,
 * the mixer answers with over. While a device is open, SDL calls Mix on a thread of its own;
 * otherwise Update moves the mixer on with Skip. Only one of the two may happen at a time, and
 * device_ decides which.
 */
#include "host/sound/audio.h"

#include "host/data/files.h"
#include "host/data/record.h"
#include "host/log.h"
#include "host/sound/mixer.h"

#include <SDL.h>

namespace host {

namespace {

constexpr int kBlock = 768; // frames that are mixed at once: 16 ms; with 11 ms, a busy machine is often too late
constexpr size_t kMostRemembered = 200;
constexpr float kFirstPause = 2, kLongestPause = 60; // in seconds, between two tries to open a device

} // namespace

/// Known by name from the start, read when it is first played.
struct AudioClip::File {
    std::string name;
    std::filesystem::path path;
    std::optional<Sound> sound;
};

AudioClip AudioClip::Find(std::string_view name)
{
    // Assets never change, and configurations that name them outlive an engine.
    static std::map<std::filesystem::path, std::map<std::string, File, std::less<>>> folders;

    const auto [folder, isNew] = folders.try_emplace(AssetPath("sound"));
    std::error_code ignored; // a game without sounds is silent
    if (isNew)
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder->first, ignored))
            if (entry.path().extension() == ".ogg")
                folder->second[entry.path().stem()] = {entry.path().stem(), entry.path(), {}};

    AudioClip clip;
    // The clip keeps this address: entries of a std::map don't move, and none is erased.
    if (const auto file = folder->second.find(name); file != folder->second.end()) clip.file_ = &file->second;
    return clip;
}

const std::string& AudioClip::name() const { return file_->name; }

const Sound& AudioClip::sound() const
{
    // Filled once and then kept, since voices hold a reference to it. A damaged one is kept too,
    // with length 0, so it is reported once.
    if (!file_->sound) {
        file_->sound.emplace(ReadFile(file_->path).value_or(""), file_->name);
        if (file_->sound->length == 0) log().Warning("Damaged sound: " + file_->path.string());
    }
    return *file_->sound;
}

float AudioClip::seconds() const { return float(sound().length) / kSampleRate; }

void DescribeValue(Fields& fields, AudioClip& clip)
{
    std::optional<std::string> name;
    if (clip) name = clip.name();
    fields.Value(name);
    if (!fields.isReading()) return;
    clip = name ? AudioClip::Find(*name) : AudioClip();
    if (name && !clip) fields.Fail("no sound \"" + *name + "\"");
}

void AudioSource::SetVolume(float volume)
{
    volume_ = volume;
    // A clip begun with PlayOnce at 0.5 plays at 0.4 when the source goes to 0.8.
    for (const Playing& playing : playing_) playing.voice->volume = volume * playing.volume;
}

void AudioSource::SetPitch(float pitch)
{
    pitch_ = pitch;
    for (const Playing& playing : playing_) playing.voice->pitch = pitch;
}

void AudioSource::Play(float fromSecond)
{
    // Ends the sounds from PlayOnce as well.
    Stop();
    Start(clip, 1, loop, fromSecond);
}

void AudioSource::PlayOnce(AudioClip clip, float volume) { Start(clip, volume, false, 0); }

void AudioSource::Start(const AudioClip& clip, float volume, bool loop, float fromSecond)
{
    std::erase_if(playing_, [](const Playing& playing) { return playing.voice->over.load(); });
    if (!clip || !Audio::exists()) return;
    const auto voice = std::make_shared<Voice>(clip.sound(), loop, fromSecond);
    // Set before Add, after which another thread may read the voice.
    voice->volume = volume_ * volume;
    voice->pitch = pitch_;
    playing_.push_back({voice, volume});
    Audio& audio = Audio::current();
    audio.mixer_->Add(voice);
    if (audio.started_.size() == kMostRemembered) audio.started_.pop_front();
    audio.started_.push_back(clip.name());
}

void AudioSource::Stop()
{
    // The mixer still holds the voices and fades them out, while the source forgets them at once.
    for (const Playing& playing : playing_) playing.voice->stopping = true;
    playing_.clear();
}

bool AudioSource::isPlaying() const
{
    return std::ranges::any_of(playing_, [](const Playing& playing) { return !playing.voice->over; });
}

void AudioSource::Describe(Fields& fields) { fields("Clip", clip)("Volume", volume_)("Pitch", pitch_)("Loop", loop); }

HOST_BEHAVIOUR(AudioSource);

Audio::Audio(bool silent) : mixer_(std::make_unique<Mixer>()), wantsDevice_(!silent)
{
    nextTry_ = pause_ = kFirstPause;
    if (wantsDevice_) Open();
}

// The callback uses mixer_, so the device must be gone before the members are.
Audio::~Audio() { Close(); }

void Audio::Open()
{
    SDL_AudioSpec spec{};
    spec.freq = kSampleRate;
    // Two floats for each frame, as in SoundFrame, so that the callback can cast: 6144 bytes are
    // 768 frames.
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    spec.samples = kBlock;
    spec.userdata = mixer_.get();
    spec.callback = [](void* mixer, uint8_t* out, int size) {
        static_cast<Mixer*>(mixer)->Mix({reinterpret_cast<SoundFrame*>(out), size_t(size) / sizeof(SoundFrame)});
    };
    const bool hasDriver = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    // With no changes allowed, SDL itself converts for a card that wants another format.
    if (hasDriver) device_ = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (device_ == 0) {
        log().Warning(std::string("No sound: ") + SDL_GetError());
        if (hasDriver) SDL_QuitSubSystem(SDL_INIT_AUDIO); // one call too many would end the window's events, too
        return;
    }
    mixer_->DecodeAhead(true);
    SDL_PauseAudioDevice(device_, 0);
}

void Audio::Close()
{
    if (device_ == 0) return;
    // Returns when the callback runs no more; only then may the game's thread call Skip.
    SDL_CloseAudioDevice(std::exchange(device_, 0));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    mixer_->DecodeAhead(false);
}

void Audio::Update(float unscaledSeconds)
{
    if (device_ != 0 && SDL_GetAudioDeviceStatus(device_) == SDL_AUDIO_STOPPED) {
        Close();
        nextTry_ = pause_ = kFirstPause;
    }
    // The sound server restarts, or a loudspeaker is unplugged: each try may cost a frame, so the pauses get longer.
    if (wantsDevice_ && device_ == 0 && (nextTry_ -= unscaledSeconds) <= 0) {
        // After a failure at the start, the tries follow after 2, 4, 8, 16, 32 and then 60 seconds
        // each.
        nextTry_ = pause_ = std::min(pause_ * 2, kLongestPause);
        Open();
    }
    if (device_ == 0) mixer_->Skip(std::lround(unscaledSeconds * kSampleRate));
}

void Audio::Rest()
{
    Close(); // a device that plays silence keeps the sound card awake
    // The next Update then opens the device at once.
    nextTry_ = 0;
    pause_ = kFirstPause;
}

} // namespace host
