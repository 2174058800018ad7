/*
 * Decodes Ogg Vorbis and adds up the voices that play. Add puts a voice on two lists under the
 * mutex, one for the decoder and one for the mixer. Decode gives the voice a tape; Mix begins the
 * waiting voices, lets each add its frames to the output, softens the sum and drops those that are
 * over. Skip replaces Mix when there is no device: both use playing_ and now_ without a lock, so
 * they must not run at the same time.
 */
#include "host/sound/mixer.h"

#include "host/math.h"

#include <cstring>
#include <vorbis/vorbisfile.h>

namespace host {

namespace {

constexpr float kMixVolume = 0.9f;
constexpr float kSoftFrom = 0.8f; // louder samples are softened
constexpr int64_t kTwinFrames = kSampleRate * 6 / 100;
constexpr int64_t kShort = 5 * kSampleRate; // a longer sound is decoded while it plays
constexpr int64_t kAhead = kSampleRate;     // so far ahead
constexpr std::chrono::milliseconds kDecodeEvery(200);
// About 0.2% of the gap closes in each frame, so a voice at full volume sinks below kSilent in
// about 70 ms.
constexpr float kEasing = 100.f / kSampleRate; // of a change of volume in each frame: a jump would click
constexpr float kSilent = 0.001f;

// Bends what is above 0.8 towards 1: an input of 1 becomes 0.95, and none gets beyond 1. The slope
// at 0.8 is 1, so there is no kink.
float Softened(float x)
{
    const float over = std::abs(x) - kSoftFrom;
    if (over <= 0) return x;
    return std::copysign(kSoftFrom + (1 - kSoftFrom) * std::tanh(over / (1 - kSoftFrom)), x);
}

} // namespace

Sound::Sound(std::string file, std::string_view name)
    : content(std::move(file)),
      kind(name.substr(0, name.find_last_not_of("-0123456789") + 1)),
      length(0)
{
    // The last page contains the number of frames up to its end.
    constexpr size_t kPlace = 6;
    const size_t page = content.rfind("OggS");
    if (page == content.npos || page + kPlace + sizeof length > content.size()) return;
    std::memcpy(&length, content.data() + page + kPlace, sizeof length);
    length = std::max<int64_t>(length, 0);
}

namespace {

/// Decodes a file that lies in memory.
class Decoder {
public:
    static constexpr int64_t kMostFrames = 4096; // in one result of Next

    // The content must outlive the decoder, which only views it.
    explicit Decoder(std::string_view content) : all_(content), rest_(content)
    {
        isOpen_ = ov_open_callbacks(this, &file_, nullptr, 0, {Read, Seek, nullptr, Tell}) == 0;
    }
    ~Decoder()
    {
        if (isOpen_) ov_clear(&file_);
    }
    Decoder(const Decoder&) = delete;

    bool SeekTo(int64_t frame) { return isOpen_ && ov_pcm_seek(&file_, frame) == 0; }
    /// The next samples, the channels in turn. Empty at the end.
    std::span<const int16_t> Next()
    {
        // A hole is a gap in the data: reading goes on behind it. Other errors count as the end.
        long bytes = OV_HOLE;
        while (isOpen_ && bytes == OV_HOLE)
            bytes = ov_read(&file_, reinterpret_cast<char*>(samples_), sizeof samples_, 0, 2, 1, nullptr);
        return {samples_, bytes > 0 ? size_t(bytes) / 2 : 0};
    }
    int channels() { return isOpen_ ? ov_info(&file_, -1)->channels : 0; }

private:
    static size_t Read(void* to, size_t size, size_t count, void* self)
    {
        std::string_view& rest = static_cast<Decoder*>(self)->rest_;
        const size_t read = std::min(size * count, rest.size());
        std::memcpy(to, rest.data(), read);
        rest.remove_prefix(read);
        return read / size;
    }
    static int Seek(void* self, ogg_int64_t offset, int whence)
    {
        auto& decoder = *static_cast<Decoder*>(self);
        if (whence == SEEK_CUR) offset += Tell(self);
        if (whence == SEEK_END) offset += long(decoder.all_.size());
        if (offset < 0 || size_t(offset) > decoder.all_.size()) return -1;
        decoder.rest_ = decoder.all_.substr(size_t(offset));
        return 0;
    }
    static long Tell(void* self)
    {
        const auto& decoder = *static_cast<Decoder*>(self);
        return long(decoder.all_.size() - decoder.rest_.size());
    }

    const std::string_view all_;
    std::string_view rest_;
    bool isOpen_;
    OggVorbis_File file_{};
    int16_t samples_[kMostFrames];
};

} // namespace

/// The decoded samples of a sound. For a long sound, a ring buffer with the next moment.
struct Tape {
    std::vector<int16_t> samples;
    int channels = 1;
    int64_t frames = 0;
    std::atomic<int64_t> end = std::numeric_limits<int64_t>::max(); // the frames before this one may be read

    /// Between two frames; after the last one comes the first.
    SoundFrame At(double place) const
    {
        // For one channel, right is 0, and both sides get the same sample. Place 10.25 in stereo
        // mixes samples 20 and 22 on the left, with a quarter of the latter.
        const auto width = size_t(channels), right = size_t(channels > 1), here = size_t(place);
        const int16_t* const from = &samples[here * width];
        const int16_t* const to = &samples[(here + 1 == size_t(frames) ? 0 : here + 1) * width];
        const float t = float(place - double(here));
        return {Lerp(float(from[0]), float(to[0]), t), Lerp(float(from[right]), float(to[right]), t)};
    }
};

/// Keeps the tape of a long sound filled.
class TapeWriter {
public:
    explicit TapeWriter(const Sound& sound) : length_(sound.length), decoder_(sound.content)
    {
        tape_.channels = std::max(decoder_.channels(), 1);
        tape_.frames = kAhead;
        tape_.samples.resize(size_t(kAhead * tape_.channels));
        tape_.end = 0;
    }
    const Tape& tape() const { return tape_; }

    // Tops the ring up to about a second beyond position. Mix may read at the same time, so end
    // moves only after the samples are written, and the loop stops before it would overwrite a
    // frame from position on: at position 0, once end exceeds 43 904.
    void Fill(int64_t position)
    {
        int64_t end = tape_.end;
        if (position > end) { // at the start, or after playing without a device
            decoder_.SeekTo(position % length_);
            end = position;
        }
        for (; end + Decoder::kMostFrames <= position + kAhead; tape_.end = end) {
            std::span<const int16_t> part = decoder_.Next();
            if (part.empty() && decoder_.SeekTo(0)) part = decoder_.Next();
            // Without it, end would stay where it is and the loop would not finish.
            if (part.empty()) part = silence_; // a damaged file
            for (size_t i = 0, at = size_t(end % kAhead) * size_t(tape_.channels); i < part.size(); ++i) {
                tape_.samples[at] = part[i];
                if (++at == tape_.samples.size()) at = 0;
            }
            end += int64_t(part.size()) / tape_.channels;
        }
    }

private:
    const int64_t length_;
    Decoder decoder_;
    Tape tape_;
    const std::vector<int16_t> silence_ = std::vector<int16_t>(1024);
};

Voice::Voice(const Sound& sound, bool loop, float fromSecond)
    : sound_(sound),
      loop_(loop),
      position_(std::clamp<double>(fromSecond * kSampleRate, 0, double(sound.length)))
{}
Voice::~Voice() = default;

// Gives Mix a tape to read. A long sound gets a ring for each voice, refilled at each call; a
// short one is decoded whole, once for all its voices, and its tape is shown to Mix only when
// complete.
void Voice::Decode()
{
    if (sound_.length > kShort) {
        if (!long_) long_ = std::make_unique<TapeWriter>(sound_);
        tape_ = &long_->tape();
        return long_->Fill(int64_t(position_));
    }
    if (!sound_.whole_) {
        const auto whole = std::make_shared<Tape>();
        Decoder decoder(sound_.content);
        whole->channels = std::max(decoder.channels(), 1);
        whole->frames = sound_.length;
        for (auto part = decoder.Next(); !part.empty(); part = decoder.Next())
            whole->samples.insert(whole->samples.end(), part.begin(), part.end());
        whole->samples.resize(size_t(whole->frames * whole->channels)); // a damaged file may end early
        sound_.whole_ = whole;
    }
    tape_ = sound_.whole_.get();
}

void Voice::Mix(std::span<SoundFrame> out)
{
    const Tape* tape = tape_;
    if (!tape || sound_.length == 0) { // not decoded yet, or damaged
        // A voice without a tape waits at its position, so it begins late but complete.
        over = stopping || sound_.length == 0;
        return;
    }
    const float wanted = stopping ? 0 : volume * share_;
    if (heard_ < 0) heard_ = loop_ ? 0 : wanted; // a loop may start in the middle of its sound: it is faded in
    const double speed = pitch;
    // At also reads the following frame: with 1000 frames ready, the position must stay below 999.
    const double end = double((loop_ ? tape->end.load() : std::min<int64_t>(tape->end, sound_.length)) - 1);
    const auto frames = double(tape->frames);
    // position counts on through the rounds of a loop, at stays within the tape: 100 000 in a ring
    // of 48 000 is 4000.
    double position = position_, at = std::fmod(position, frames);
    for (SoundFrame& frame : out) {
        // The sound ends here, or the decoder is late; then the voice goes on from this place in a
        // later block.
        if (position >= end) break;
        const SoundFrame sample = tape->At(at);
        frame.left += heard_ / 32768 * sample.left;
        frame.right += heard_ / 32768 * sample.right;
        heard_ += (wanted - heard_) * kEasing;
        position += speed;
        at += speed;
        if (at >= frames) at -= frames;
    }
    // Stored after the block, so that Fill keeps the frames that the block reads.
    position_ = position;
    over = (stopping && heard_ < kSilent) || (!loop_ && position >= double(sound_.length - 1));
}

void Voice::Skip(int64_t frames)
{
    position_ = position_ + double(frames) * pitch;
    over = stopping || sound_.length == 0 || (!loop_ && position_ >= double(sound_.length));
}

void Mixer::Add(std::shared_ptr<Voice> voice, Clock::time_point now)
{
    voice->added_ = now;
    {
        const std::lock_guard lock(mutex_);
        undecoded_.push_back(voice);
        added_.push_back(std::move(voice));
    }
    hasAdded_.notify_one();
}

void Mixer::DecodeAhead(bool on)
{
    // Asks the former thread to stop and waits for it, so two never decode at once.
    decoder_ = {};
    if (!on) return;
    decoder_ = std::jthread([this](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            Decode();
            std::unique_lock lock(mutex_);
            hasAdded_.wait_for(lock, stop, kDecodeEvery, [this] { return !undecoded_.empty(); });
        }
    });
}

void Mixer::Decode()
{
    {
        const std::lock_guard lock(mutex_);
        decoding_.insert(decoding_.end(), undecoded_.begin(), undecoded_.end());
        undecoded_.clear();
    }
    // Decoded outside the lock, or Begin would fail to get it for that long. Short sounds leave
    // after one round, long ones when they are over.
    std::erase_if(decoding_, [](const std::shared_ptr<Voice>& voice) {
        if (!voice->over) voice->Decode();
        return voice->over || !voice->long_;
    });
}

void Mixer::Begin(int64_t frames, Clock::time_point now)
{
    const std::unique_lock lock(mutex_, std::try_to_lock);
    if (!lock) return; // they begin with the next frames
    for (std::shared_ptr<Voice>& voice : added_) {
        const double ago = std::chrono::duration<double>(now - voice->added_).count() * kSampleRate;
        // In a block of 768 frames, a sound added 5 ms (240 frames) ago starts at 528, one added
        // 10 ms ago at 288. What was added longer ago than the block lasts starts at 0. Skip
        // passes 0 frames, so its voices start at now_.
        voice->began_ = now_ + std::llround(std::clamp(double(frames) - ago, 0., double(frames)));
        HushCrowd(*voice);
        if (!voice->over) playing_.push_back(std::move(voice));
    }
    added_.clear();
}

/// Many equal sounds become quieter: a shower of coins would drown the fanfare. The same wave twice at once is only
/// louder, so one of them ends.
void Mixer::HushCrowd(Voice& voice) const
{
    if (voice.loop_) return;
    int equals = 1;
    for (const auto& other : playing_) {
        if (other->loop_ || other->sound_.kind != voice.sound_.kind) continue;
        ++equals;
        // Twins begin less than 60 ms, or 2880 frames, apart.
        if (&other->sound_ == &voice.sound_ && voice.began_ - other->began_ < kTwinFrames) voice.over = true;
    }
    // The fourth equal sound plays at 1/2; the earlier ones keep the shares they began with.
    voice.share_ = 1 / std::sqrt(float(equals));
}

void Mixer::End(int64_t frames)
{
    now_ += frames;
    std::erase_if(playing_, [](const std::shared_ptr<Voice>& voice) { return voice->over.load(); });
}

void Mixer::Mix(std::span<SoundFrame> out, Clock::time_point now)
{
    std::ranges::fill(out, SoundFrame());
    Begin(std::ssize(out), now);
    // A voice that starts at 528 gets only the last 240 of 768 frames. For one that began in an
    // earlier block the difference is negative, and it gets them all.
    for (const auto& voice : playing_) voice->Mix(out.subspan(size_t(std::max<int64_t>(voice->began_ - now_, 0))));
    End(std::ssize(out));
    for (SoundFrame& frame : out) frame = {Softened(frame.left * kMixVolume), Softened(frame.right * kMixVolume)};
}

void Mixer::Skip(int64_t frames)
{
    Begin(0, {});
    for (const auto& voice : playing_) voice->Skip(frames);
    End(frames);
    const std::lock_guard lock(mutex_);
    // Without a device, no thread empties this list. Voices that still play stay in it, so that a
    // device opened later can play them from where they are.
    std::erase_if(undecoded_, [](const std::shared_ptr<Voice>& voice) { return voice->over.load(); });
}

} // namespace host
