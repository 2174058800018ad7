// Adds up all sounds that play.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

namespace host {

constexpr int kSampleRate = 48'000;

struct SoundFrame {
    float left = 0;
    float right = 0;
};

/// A file of Ogg Vorbis at our sample rate. Short ones are decoded when they are first heard, long ones while they
/// play.
struct Sound {
    explicit Sound(std::string content);

    std::string content;
    int64_t length; ///< in frames; 0 for a damaged file

private:
    friend class SoundReader;
    mutable std::vector<int16_t> decoded_; // of the mixer's thread
    mutable int channels_ = 0;
};

class SoundReader;

/// A sound that plays. The game sets, the mixer listens.
struct Voice {
    Voice(const Sound& sound, bool loop, float fromSecond);
    ~Voice();

    std::atomic<float> volume = 1;
    std::atomic<float> pitch = 1;
    std::atomic<bool> stopping = false;
    std::atomic<bool> over = false; ///< set by the mixer

private:
    friend class Mixer;
    void Mix(std::span<SoundFrame> out);
    void Skip(int64_t frames);

    const Sound& sound_;
    const bool loop_;
    double position_;                     // in frames of the sound
    std::unique_ptr<SoundReader> reader_; // made when the first frames are needed
    SoundFrame from_, to_;                // the sound is between these two
    float heard_ = -1;                    // the volume so far
    float share_ = 1;                     // of its volume that is left to it among equals
    int64_t age_ = 0;                     // in frames that were heard
};

/// Voices are added on the game's thread and mixed on that of the sound device.
class Mixer {
public:
    void Add(std::shared_ptr<Voice> voice);
    /// The next frames. Many equal sounds are hardly louder than one; loud moments are rounded off.
    void Mix(std::span<SoundFrame> out);
    /// The same, for nobody to hear.
    void Skip(int64_t frames);

private:
    void Begin();
    void HushCrowds();
    void End();

    std::mutex mutex_;
    std::vector<std::shared_ptr<Voice>> added_;
    std::vector<std::shared_ptr<Voice>> playing_;
};

} // namespace host
