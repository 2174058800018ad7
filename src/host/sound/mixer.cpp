#include "host/sound/mixer.h"

#include <cstring>
#include <vorbis/vorbisfile.h>

namespace host {

namespace {

constexpr float kMixVolume = 0.9f;
constexpr float kSoftFrom = 0.8f; // what goes over is rounded off
constexpr int64_t kTwinFrames = kSampleRate * 6 / 100;

float softened(float x)
{
    const float over = std::abs(x) - kSoftFrom;
    if (over <= 0) return x;
    return std::copysign(kSoftFrom + (1 - kSoftFrom) * std::tanh(over / (1 - kSoftFrom)), x);
}

} // namespace

Sound::Sound(std::string file) : content(std::move(file)), length(0)
{
    // The last page tells how many frames there were until its end.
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
    /// The next samples of all channels in turn; none at the end.
    std::span<const int16_t> Next()
    {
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
    int16_t samples_[4096];
};

} // namespace

/// Gives a sound frame by frame.
class SoundReader {
public:
    SoundReader(const Sound& sound, bool loop, int64_t from) : loop_(loop)
    {
        if (sound.length > kLong) {
            decoder_ = std::make_unique<Decoder>(sound.content);
            channels_ = decoder_->channels();
            decoder_->SeekTo(from);
            return;
        }
        if (sound.channels_ == 0) {
            Decoder decoder(sound.content);
            sound.channels_ = std::max(decoder.channels(), 1);
            for (auto part = decoder.Next(); !part.empty(); part = decoder.Next())
                sound.decoded_.insert(sound.decoded_.end(), part.begin(), part.end());
        }
        channels_ = sound.channels_;
        samples_ = sound.decoded_;
        at_ = std::min(size_t(from * channels_), samples_.size());
    }

    /// False at the end.
    bool Next(SoundFrame& frame)
    {
        if (at_ + size_t(channels_) > samples_.size() && !Continue()) return false;
        frame = {float(samples_[at_]) / 32768, float(samples_[at_ + size_t(channels_ > 1)]) / 32768};
        at_ += size_t(channels_);
        return true;
    }

private:
    static constexpr int64_t kLong = 5 * kSampleRate;

    bool Continue()
    {
        at_ = 0;
        if (decoder_) samples_ = decoder_->Next();
        if (decoder_ && samples_.empty() && loop_ && decoder_->SeekTo(0)) samples_ = decoder_->Next();
        return samples_.size() >= size_t(channels_) && (decoder_ || loop_);
    }

    const bool loop_;
    int channels_ = 1;
    std::unique_ptr<Decoder> decoder_; // of a long sound
    std::span<const int16_t> samples_;
    size_t at_ = 0;
};

Voice::Voice(const Sound& sound, bool loop, float fromSecond)
    : sound_(sound),
      loop_(loop),
      position_(std::clamp<double>(fromSecond * kSampleRate, 0, double(sound.length)))
{}
Voice::~Voice() = default;

void Voice::Mix(std::span<SoundFrame> out)
{
    const float wanted = stopping ? 0 : volume * share_;
    if (heard_ < 0) heard_ = loop_ ? 0 : wanted;              // a loop's first sample is amid its sound
    const float step = (wanted - heard_) / float(out.size()); // a jump would click
    const float speed = pitch;
    age_ += int64_t(out.size());
    if (!reader_) {
        reader_ = std::make_unique<SoundReader>(sound_, loop_, int64_t(position_));
        position_ = 1;
    }
    for (SoundFrame& frame : out) {
        for (; position_ >= 1; --position_) {
            from_ = to_;
            if (!reader_->Next(to_)) {
                over = true;
                return;
            }
        }
        const float t = float(position_);
        heard_ += step;
        frame.left += heard_ * (from_.left + (to_.left - from_.left) * t);
        frame.right += heard_ * (from_.right + (to_.right - from_.right) * t);
        position_ += speed;
    }
    if (stopping) over = true;
}

void Voice::Skip(int64_t frames)
{
    position_ += double(frames) * pitch;
    if (stopping || sound_.length == 0 || (!loop_ && position_ >= double(sound_.length))) over = true;
}

void Mixer::Add(std::shared_ptr<Voice> voice)
{
    const std::lock_guard lock(mutex_);
    added_.push_back(std::move(voice));
}

void Mixer::Begin()
{
    const std::lock_guard lock(mutex_);
    playing_.insert(playing_.end(), std::make_move_iterator(added_.begin()), std::make_move_iterator(added_.end()));
    added_.clear();
}

/// A shower of coins would drown the fanfare, and the same wave twice at once is only louder.
void Mixer::HushCrowds()
{
    for (size_t i = 0; i < playing_.size(); ++i) {
        Voice& voice = *playing_[i];
        if (voice.age_ > 0 || voice.loop_) continue;
        int equals = 1;
        bool isTwin = false;
        for (size_t k = 0; k < i; ++k) {
            const Voice& other = *playing_[k];
            if (&other.sound_ != &voice.sound_ || other.share_ == 0) continue;
            ++equals;
            isTwin |= other.age_ < kTwinFrames;
        }
        voice.share_ = isTwin ? 0 : 1 / std::sqrt(float(equals));
    }
}

void Mixer::End()
{
    std::erase_if(playing_, [](const std::shared_ptr<Voice>& voice) { return voice->over.load(); });
}

void Mixer::Mix(std::span<SoundFrame> out)
{
    std::ranges::fill(out, SoundFrame());
    Begin();
    HushCrowds();
    for (const auto& voice : playing_) voice->Mix(out);
    End();
    for (SoundFrame& frame : out) frame = {softened(frame.left * kMixVolume), softened(frame.right * kMixVolume)};
}

void Mixer::Skip(int64_t frames)
{
    Begin();
    for (const auto& voice : playing_) voice->Skip(frames);
    End();
}

} // namespace host
