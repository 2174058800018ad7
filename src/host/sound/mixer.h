// Mixer: adds up all sounds that play.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace host {

constexpr int kSampleRate = 48'000;

struct SoundFrame {
    float left = 0;
    float right = 0;
};

struct Tape;

/// A file of Ogg Vorbis at our sample rate. Short ones are decoded when they are first heard, long ones while they
/// play.
struct Sound {
    Sound(std::string content, std::string_view name);

    std::string content;
    std::string kind; ///< "attack-bow" for "attack-bow-1" and all its variants
    int64_t length;   ///< in frames; 0 for a damaged file

private:
    friend struct Voice;
    mutable std::shared_ptr<const Tape> whole_; // of the decoder's thread
};

/// A sound that plays. The game sets its values, the mixer reads them.
struct Voice {
    Voice(const Sound& sound, bool loop, float fromSecond);
    ~Voice();

    std::atomic<float> volume = 1;
    std::atomic<float> pitch = 1;
    std::atomic<bool> stopping = false;
    std::atomic<bool> over = false; ///< set by the mixer

private:
    friend class Mixer;
    void Decode();
    void Mix(std::span<SoundFrame> out);
    void Skip(int64_t frames);

    const Sound& sound_;
    const bool loop_;
    std::atomic<double> position_;           // in frames of the sound; rounds of a loop add up
    std::unique_ptr<class TapeWriter> long_; // decodes what comes next
    std::atomic<const Tape*> tape_ = nullptr;
    std::chrono::steady_clock::time_point added_;
    int64_t began_ = 0; // on the mixer's clock
    float share_ = 1;   // the part of its volume that it keeps among equal sounds
    float heard_ = -1;  // the volume now, which follows the wanted one slowly; negative before the start
};

/// Voices are added on the game's thread, decoded on a thread of their own, and mixed on that of the sound device,
/// which never waits for the others.
class Mixer {
public:
    using Clock = std::chrono::steady_clock;

    void Add(std::shared_ptr<Voice> voice, Clock::time_point now = Clock::now());
    /// Starts or ends the decoding thread, which only a sound device needs.
    void DecodeAhead(bool on);
    /// Decodes what Mix needs next.
    void Decode();
    /// Mixes the next frames. Sounds start as far apart as they were added. Many equal ones are hardly louder than one;
    /// peaks are softened.
    void Mix(std::span<SoundFrame> out, Clock::time_point now = Clock::now());
    /// The same, without output.
    void Skip(int64_t frames);

private:
    using Voices = std::vector<std::shared_ptr<Voice>>;

    /// Starts the voices that were added, each at its place in the next frames.
    void Begin(int64_t frames, Clock::time_point now);
    void HushCrowd(Voice& voice) const;
    /// Moves the mixer's clock on, and drops the voices that are over.
    void End(int64_t frames);

    std::mutex mutex_;
    std::condition_variable_any hasAdded_;
    Voices added_;     // for the mixer
    Voices undecoded_; // for the decoder
    Voices decoding_;  // the decoder's
    Voices playing_;   // the mixer's
    int64_t now_ = 0;  // in frames
    std::jthread decoder_;
};

} // namespace host
