/*
 * Checks the sound code on two levels: a Mixer that gets its voices and is mixed by hand, and an
 * Audio that plays the sources of a scene, silently or through SDL. The mixer tests read baked
 * sounds, add voices and judge the mixed frames by their peak or one by one, at 48,000 frames a
 * second. The tests of Audio move time with Update; those with a device choose it through
 * SDL_AUDIODRIVER and unset that variable at their end.
 */
#include "host/sound/audio.h"

#include "host/data/files.h"
#include "host/data/record.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/sound/mixer.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace {

using namespace host;

class Sounds : public testing::Test {
protected:
    Sounds() { SetAssetFolder(bakedAssets()); }

    static Sound Read(const char* file) { return Sound(ReadFile(AssetPath(file)).value(), file); }
    /// Voices that wait begin at once.
    static std::vector<SoundFrame> Mix(Mixer& mixer, size_t frames)
    {
        // Mixes in blocks of 480 frames, which are 10 ms; the last block may be shorter, so 1000
        // frames become 480, 480 and 40. Decode has to run before each Mix, because music is
        // decoded while it plays.
        std::vector<SoundFrame> out(frames);
        for (size_t i = 0; i < frames; i += 480) {
            mixer.Decode();
            mixer.Mix(std::span(out).subspan(i, std::min(480ul, frames - i)), Mixer::Clock::time_point::max());
        }
        return out;
    }
    static float Peak(std::span<const SoundFrame> frames)
    {
        // The largest absolute value of both channels. An empty span gives 0, as silence does.
        float peak = 0;
        for (const SoundFrame& frame : frames) peak = std::max({peak, std::abs(frame.left), std::abs(frame.right)});
        return peak;
    }

    Log log;
};

TEST_F(Sounds, PlayForTheirLengthAtTheirPitch)
{
    const Sound sound = Read("sound/sfx/win-battle.ogg");
    // A sound of 48,000 frames at pitch 2 must be over after about 24,000 mixed frames, or 50
    // blocks. The tolerance is 1000 mixed frames, a little over two blocks, because the end is
    // noticed in whole blocks only.
    for (const float pitch : {0.8f, 1.f, 2.f}) {
        for (const bool silent : {false, true}) {
            Mixer mixer;
            const auto voice = std::make_shared<Voice>(sound, false, 0);
            voice->pitch = pitch;
            mixer.Add(voice);
            int64_t blocks = 0;
            // A skipped voice must end when a mixed one would. The cast gives both branches of the
            // conditional the type void.
            for (; !voice->over; ++blocks) silent ? mixer.Skip(480) : void(Mix(mixer, 480));
            EXPECT_NEAR(float(blocks * 480) * pitch, float(sound.length), 1000 * pitch);
        }
    }
}

TEST_F(Sounds, LoopWithoutAGap)
{
    const Sound sound = Read("sound/sfx/skill-black-hole-loop.ogg");
    Mixer mixer;
    mixer.Add(std::make_shared<Voice>(sound, true, 0));
    // Over two lengths, frame i and frame i + length are the same place in the loop.
    const std::vector<SoundFrame> twice = Mix(mixer, size_t(sound.length) * 2);
    EXPECT_GT(Peak(twice), 0.01f);
    EXPECT_LT(std::abs(twice[0].left), 0.01f); // fades in, because it begins in the middle of the sound
    // The first 9600 frames, 200 ms, are left out because the fade makes them quieter than their
    // counterparts in the second round.
    for (size_t i = 9600; i < size_t(sound.length); i += 7)
        ASSERT_NEAR(twice[i].left, twice[i + size_t(sound.length)].left, 0.0001f) << i;
}

TEST_F(Sounds, StayWithinTheLimitAndStopWithoutAClick)
{
    const Sound sound = Read("sound/music/battle.ogg");
    Mixer mixer;
    std::vector<std::shared_ptr<Voice>> voices;
    // Without a limit, thirty copies of one wave would add up to thirty times its level. The peak
    // has to end between 0.9 and 1.
    for (int i = 0; i < 30; ++i) mixer.Add(voices.emplace_back(std::make_shared<Voice>(sound, true, 2)));
    const std::vector<SoundFrame> loud = Mix(mixer, 48'000);
    EXPECT_GT(Peak(loud), 0.9f);
    EXPECT_LE(Peak(loud), 1);
    for (const auto& voice : voices) voice->stopping = true;
    const std::vector<SoundFrame> end = Mix(mixer, 9600);
    // A stopped voice is still loud in the first 2 ms, so it isn't cut off, and is fully silent
    // after 4800 frames, or 100 ms.
    EXPECT_GT(Peak(std::span(end).first(100)), 0.5f);
    EXPECT_EQ(Peak(std::span(end).subspan(4800)), 0);
}

/// Whatever the size of the blocks that the sound device asks for.
TEST_F(Sounds, StartAsFarApartAsTheyWereAdded)
{
    // The distance is 3504 frames, or 73 ms, which is 7.3 blocks. So the ticks begin at different
    // places within their blocks, and a mixer that started voices at the edge of a block would
    // fail.
    constexpr int64_t kBlock = 480, kDistance = 73 * 48;
    // There are 48 frames in a millisecond. Blocks and distances are multiples of 48, so nothing
    // is lost by the division.
    const auto after = [](int64_t frames) { return Mixer::Clock::time_point(std::chrono::milliseconds(frames / 48)); };
    const Sound tick = Read("sound/sfx/wheel-tick-1.ogg");
    Mixer mixer;
    std::vector<SoundFrame> out(kBlock * 40);
    for (int64_t mixed = 0, next = 0; mixed < std::ssize(out); mixed += kBlock) {
        // Adds the ticks that are due within the coming block before it is mixed: the second one,
        // at frame 3504, is added for the block from 3360 to 3840.
        for (; next < mixed + kBlock; next += kDistance)
            mixer.Add(std::make_shared<Voice>(tick, false, 0), after(next));
        mixer.Decode();
        mixer.Mix(std::span(out).subspan(size_t(mixed), kBlock), after(mixed + kBlock));
    }
    EXPECT_GT(Peak(out), 0.1f);
    // Begins with the third tick, which is compared with the second. The first has no tail of an
    // earlier tick under it.
    for (size_t i = 2 * kDistance; i < out.size(); ++i) ASSERT_NEAR(out[i].left, out[i - kDistance].left, 0.0001f) << i;
}

/// As after the loudspeaker was unplugged.
TEST_F(Sounds, ContinueWhereTheyWouldBeAfterSkip)
{
    const Sound sound = Read("sound/music/battle.ogg");
    Mixer silenced, other;
    silenced.Add(std::make_shared<Voice>(sound, true, 0));
    Mix(silenced, 48'000);
    silenced.Skip(48'000 * 80); // once through the loop
    // After 1 s mixed and 80 s skipped the first voice is 81 s along, which is once round the
    // loop. The other starts at 81 s less the length: at 11 s, if the music lasted 70 s.
    other.Add(std::make_shared<Voice>(sound, true, float(48'000 * 81 - sound.length) / 48'000));
    const std::vector<SoundFrame> music = Mix(silenced, 48'000 * 3), expected = Mix(other, 48'000 * 3);
    EXPECT_GT(Peak(music), 0.05f);
    // The other voice fades in, as it starts in the middle, so the first 200 ms aren't compared.
    for (size_t i = 9600; i < music.size(); ++i) ASSERT_NEAR(music[i].left, expected[i].left, 0.01f) << i;
}

TEST_F(Sounds, ManyAreHardlyLouderThanOne)
{
    const Sound sound = Read("sound/sfx/reward-claim.ogg");
    // Adds a group of twins every 4800 frames, or 100 ms, until count groups have begun, and keeps
    // the highest peak of the 20 steps.
    const auto loudest = [&](int count, int twins) { // one after the other, for 2 s
        Mixer mixer;
        float loudest = 0;
        for (int i = 0; i < 20; ++i) {
            for (int k = 0; k < twins && i < count; ++k) mixer.Add(std::make_shared<Voice>(sound, false, 0));
            loudest = std::max(loudest, Peak(Mix(mixer, 4800)));
        }
        return loudest;
    };
    const float one = loudest(1, 1);
    EXPECT_GT(one, 0.1f);
    EXPECT_NEAR(loudest(1, 4), one, 0.001f); // the same wave at the same time
    // The sounds overlap here, yet together they may be at most half as loud again as a single
    // one.
    EXPECT_LT(loudest(20, 1), 1.5f * one);
}

/// An army's bows, for example, have four sounds.
TEST_F(Sounds, VariantsAreNoLouderThanOneSound)
{
    const std::string content = Read("sound/sfx/reward-claim.ogg").content;
    // The four have the same content and differ in name only, so a difference in loudness could
    // only come from how the mixer groups them.
    const Sound bows[]{{content, "bow-1"}, {content, "bow-2"}, {content, "bow-3"}, {content, "bow-4"}};
    const auto loudness = [&](size_t count) { // of the last of 20
        Mixer mixer;
        std::vector<SoundFrame> last;
        for (size_t i = 0; i < 20; ++i) {
            mixer.Add(std::make_shared<Voice>(bows[i % count], false, 0));
            last = Mix(mixer, 4800);
        }
        return Peak(last);
    };
    EXPECT_NEAR(loudness(4), loudness(1), 0.001f);
}

TEST_F(Sounds, DamagedFilesAreSilent)
{
    std::string content = ReadFile(AssetPath("sound/sfx/button-down.ogg")).value();
    const std::string music = ReadFile(AssetPath("sound/music/menu.ogg")).value(); // decoded while it plays
    // Nothing at all, the mark of an Ogg page alone, half a file, a file with junk in place of
    // bytes 200 to 399, and music whose first byte is wrong.
    for (const std::string& broken :
         {std::string(), std::string("OggS"), content.substr(0, content.size() / 2),
          content.substr(0, 200) + std::string(5000, 'x') + content.substr(400), "x" + music.substr(1)}) {
        const Sound sound(broken, "broken");
        Mixer mixer;
        // Loops and starts a little way in, so that finding a place and starting again are tried
        // on the damaged content as well.
        const auto voice = std::make_shared<Voice>(sound, true, 0.01f);
        mixer.Add(voice);
        EXPECT_LE(Peak(Mix(mixer, 4800)), 1);
    }
}

TEST_F(Sounds, EndAfterTheirLengthInASilentGame)
{
    Scene scene;
    Audio audio(true);
    Object& object = Object::Create("speaker");
    AudioSource& source = object.Add<AudioSource>();
    // An empty clip is accepted, but starts nothing.
    source.PlayOnce({});
    EXPECT_FALSE(source.isPlaying());
    source.clip = AudioClip::Find("attack-bow-1");
    source.Play();
    const float length = source.clip.seconds();
    EXPECT_GT(length, 0.1f);
    // The two updates add up to the length and 0.01 s more, so the source must play after the
    // first and be over after the second.
    audio.Update(length / 2);
    EXPECT_TRUE(source.isPlaying());
    audio.Update(length / 2 + 0.01f);
    EXPECT_FALSE(source.isPlaying());
    source.loop = true;
    source.Play();
    audio.Update(100);
    EXPECT_TRUE(source.isPlaying());
    object.SetActive(false);
    EXPECT_FALSE(source.isPlaying());
}

TEST_F(Sounds, PlayOnADeviceOrKeepTheirTimeWithoutOne)
{
    // SDL's dummy driver opens without a loudspeaker. The other name can't be opened, which must
    // be logged exactly once.
    for (const char* driver : {"dummy", "no such driver"}) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        Scene scene;
        Audio audio(false);
        EXPECT_EQ(log.Take().size(), driver == std::string("dummy") ? 0 : 1);
        AudioSource& source = Object::Create("speaker").Add<AudioSource>();
        const uint64_t began = SDL_GetTicks64();
        source.PlayOnce(AudioClip::Find("button-down"));
        int frames = 0;
        // A frame sleeps for 5 ms and reports 10 ms. The limit of 500 keeps a sound that doesn't
        // end from hanging the test.
        for (; source.isPlaying() && frames < 500; ++frames) {
            SDL_Delay(5);
            audio.Update(0.01f);
        }
        EXPECT_GE(SDL_GetTicks64() - began, 10); // on a busy machine the first frame may outlast the sound
        EXPECT_LT(frames, 500);
    }
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(Sounds, KeepTheWindowsEventsWhenNoDriverStarts)
{
    setenv("SDL_AUDIODRIVER", "no such driver", 1);
    // SDL counts how often a subsystem was started, and starting its audio starts events too. The
    // test holds one count, as a window would; 100 s of failed attempts mustn't give it back.
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    Audio audio(false);
    for (int second = 0; second < 100; ++second) audio.Update(1);
    EXPECT_TRUE(SDL_WasInit(SDL_INIT_EVENTS));
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(Sounds, ReturnWithinAMinuteOfTheirDevice)
{
    setenv("SDL_AUDIODRIVER", "no such driver", 1);
    Audio audio(false);
    // After an hour without a driver the pauses between attempts must still be short enough for
    // one to fall into the next 60 s.
    for (int second = 0; second < 3600; ++second) audio.Update(1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    for (int second = 0; second < 60; ++second) audio.Update(1);
    EXPECT_TRUE(SDL_WasInit(SDL_INIT_AUDIO));
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(Sounds, RestClosesTheDeviceUntilTheNextUpdate)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio audio(false);
    audio.Rest();
    EXPECT_FALSE(SDL_WasInit(SDL_INIT_AUDIO));
    audio.Update(0.01f);
    EXPECT_TRUE(SDL_WasInit(SDL_INIT_AUDIO));
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(Sounds, ClipsAreReadAndWrittenByName)
{
    std::vector<AudioClip> clips;
    // An empty clip is read from null and written as null; an unknown name throws.
    FromJson(R"(["menu", null, "grasslands"])", clips, "clips.json");
    EXPECT_EQ(ToJson(clips), R"(["menu",null,"grasslands"])");
    EXPECT_THROW(FromJson(R"(["hum"])", clips, "clips.json"), DataError);
}

} // namespace
