/*
 * Tests what reaches the disk and comes back: whole-file writes, a folder lock, the log,
 * background writing, preferences and the device's id; hashing, Base64 and gzip follow. Each disk
 * test works in a temporary folder. Where a process has to die, hit a limit or linger, the test
 * forks a child and judges the result from the parent.
 */
#include "host/data/crypto.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/log.h"
#include "host/random.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

namespace {

using namespace host;
namespace fs = std::filesystem;

class Storage : public testing::Test {
protected:
    Storage() { fs::create_directories(folder); }

    const TempFolder temporary;
    // This refers into the member above, which therefore has to be declared first.
    const fs::path& folder = temporary.path;
    Log log;
};

// A missing file gives nullopt and an empty one an empty string, while a folder in its place
// throws. The single entry counted in between means that no helper file stays beside the target.
TEST_F(Storage, ReplacesAFileAsAWhole)
{
    const fs::path file = folder / "deep" / "file";
    EXPECT_EQ(ReadFile(file), std::nullopt);
    WriteFile(file, "first");
    WriteFile(file, std::string(100'000, 'x'));
    EXPECT_EQ(ReadFile(file), std::string(100'000, 'x'));
    WriteFile(file, "");
    EXPECT_EQ(ReadFile(file), "");
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1);
    EXPECT_THROW(WriteFile(folder, "a folder"), std::system_error);
    EXPECT_THROW(ReadFile(folder), std::system_error);
}

TEST_F(Storage, AKilledWriterLeavesTheOldFileOrTheNewOne)
{
    const fs::path file = folder / "file";
    WriteFile(file, std::string(1'000'000, 'a'));
    Random random(3);
    for (int i = 0; i < 20; ++i) {
        const pid_t child = fork();
        if (child == 0) {
            // The child writes until it is killed, at some moment within about 12 milliseconds,
            // and fills each file with a single letter. A mixture of letters or a shorter file
            // would show a torn write.
            for (char c = 'a';; c = c == 'z' ? 'a' : char(c + 1)) WriteFile(file, std::string(1'000'000, c));
        }
        usleep(useconds_t(random.Range(0, 12'000)));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string content = ReadFile(file).value();
        ASSERT_EQ(content, std::string(1'000'000, content.at(0)));
    }
}

TEST_F(Storage, AFullDiskKeepsTheOldFile)
{
    const fs::path file = folder / "file";
    WriteFile(file, "old");
    EXPECT_TRUE(IsDiskFull(std::system_error(ENOSPC, std::generic_category())));
    EXPECT_FALSE(IsDiskFull(std::runtime_error("other")));
    const pid_t child = fork();
    if (child == 0) {
        // A write beyond the limit would end the process with SIGXFSZ; with the signal ignored,
        // the write fails instead. This happens in a child because the limit applies to a whole
        // process.
        signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{1000, 1000};
        setrlimit(RLIMIT_FSIZE, &limit);
        try {
            WriteFile(file, std::string(5000, 'x'));
        } catch (const std::system_error&) {
            _exit(0);
        }
        _exit(1);
    }
    int state = 0;
    waitpid(child, &state, 0);
    EXPECT_EQ(state, 0);
    EXPECT_EQ(ReadFile(file), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST_F(Storage, ALogDoesNotFillTheDisk)
{
    constexpr size_t kMegabyte = 1 << 20;
    const Log full(folder / "log.txt");
    // The qualifier is needed because the fixture's member hides the function. 20 megabytes go in,
    // and fewer than 18 may be on the disk.
    for (int i = 0; i < 20; ++i) host::log().Info(std::string(kMegabyte, 'x'));
    EXPECT_LT(fs::file_size(folder / "log.txt"), 18 * kMegabyte);
}

TEST_F(Storage, LeftOverChildProcessDoesntKeepTheFolderLocked)
{
    std::optional<FolderLock> lock(folder);
    EXPECT_THROW(FolderLock{folder}, std::runtime_error);
    // The child inherits the open file descriptors and is stopped while it has them. The folder
    // must become free all the same when the parent gives up its lock.
    const pid_t dialog = fork();
    if (dialog == 0) {
        raise(SIGSTOP);
        _exit(0);
    }
    waitpid(dialog, nullptr, WUNTRACED); // until it is stopped
    lock.reset();
    EXPECT_NO_THROW(FolderLock{folder});
    kill(dialog, SIGKILL);
    waitpid(dialog, nullptr, 0);
}

TEST_F(Storage, WritesInOrderInTheBackground)
{
    std::string order;
    {
        FileWriter writer;
        // The callbacks build the string, which is read after Wait. Writing to a folder fails and
        // adds "!" in its turn, after the five letters.
        for (char c = 'a'; c <= 'e'; ++c)
            writer.Write(folder / "file", std::string(1, c), [&order, c](auto error) { order += error ? '!' : c; });
        writer.Write(folder, "", [&order](auto error) { order += error ? '!' : '?'; });
        writer.Wait();
        EXPECT_EQ(order, "abcde!");
        // No Wait follows, so the writer's destructor has to finish what is queued.
        writer.Write(folder / "file", "last");
    }
    EXPECT_EQ(ReadFile(folder / "file"), "last");
}

TEST_F(Storage, PreferencesLastAndADamagedFileCountsAsMissing)
{
    ExpectError("preferences.json: parse error");
    const fs::path file = folder / "preferences.json";
    // The first round starts without a file; the second must find what the first one set. The
    // preferences are destroyed before the writer and nobody calls Flush, so their end has to hand
    // over the changes.
    for (const bool again : {false, true}) {
        FileWriter writer;
        Preferences preferences(file);
        EXPECT_EQ(preferences.Has("AudioMute"), again);
        EXPECT_EQ(preferences.GetInt("AudioMute", 7), again ? 1 : 7);
        EXPECT_EQ(preferences.GetText("AuthProvider"), again ? "e\"mail" : "");
        EXPECT_EQ(preferences.GetText("AudioMute", "no text"), "no text");
        preferences.Set("AudioMute", 1);
        preferences.Set("AuthProvider", "e\"mail");
        preferences.Set("Gone", 1);
        preferences.Remove("Gone");
    }
    WriteFile(file, R"({"AudioMute": 1, "Auth)");
    FileWriter writer;
    EXPECT_FALSE(Preferences(file).Has("AudioMute"));
    EXPECT_EQ(log.Take().size(), 1);
    EXPECT_THROW(Preferences{folder}, std::system_error) << "a file that can't be read may still be whole";
}

TEST_F(Storage, PreferencesThatCannotBeWrittenAreTriedAgain)
{
    ExpectError("preferences.json");
    const fs::path file = folder / "preferences.json";
    FileWriter writer;
    Preferences preferences(file);
    fs::create_directory(file); // a folder in the file's place
    preferences.Set("AudioMute", 1);
    preferences.Flush();
    writer.Wait();
    EXPECT_EQ(log.Take().size(), 1);
    fs::remove(file);
    // Nothing is set in between, so the change that failed must still be pending for this Flush to
    // write it.
    preferences.Flush();
    writer.Wait();
    EXPECT_EQ(Preferences(file).GetInt("AudioMute"), 1);
}

TEST_F(Storage, DeviceKeepsItsIdAndOpensOnlyWebAddresses)
{
    FileWriter writer;
    Preferences preferences;
    Device first(folder, "de-DE");
    EXPECT_EQ(first.uniqueId.size(), 36);
    EXPECT_EQ(Device(folder).uniqueId, first.uniqueId);
    usleep(20'000); // file dates are no finer than this
    fs::create_directory(folder / "renewed");
    fs::rename(folder / "device", folder / "renewed/device");
    EXPECT_EQ(Device(folder / "renewed").uniqueId, first.uniqueId)
        << "on some USB sticks a folder's date changes with each file";
    fs::create_directory(folder / "copy");
    // This folder has no device file, so it gets an id of its own.
    EXPECT_NE(Device(folder / "copy").uniqueId, first.uniqueId);
    EXPECT_EQ(first.languageName(), "German");
    // The whole language code counts, up to the hyphen or underscore, so "fil" must not match
    // "fi".
    EXPECT_EQ(Device(folder, "fil-PH").languageName(), "Unknown") << "Filipino isn't Finnish";
    EXPECT_EQ(Device(folder, "de_AT").languageName(), "German") << "with an underscore, too";
    EXPECT_EQ(Device(folder, "th-TH").calendar, Calendar::ThaiBuddhist);
    EXPECT_EQ(Device(folder, "the-NP").calendar, Calendar::Gregorian) << "Tharu isn't Thai";
    first.opensUrls = false;
    first.OpenUrl("file:///etc/passwd");
    first.OpenUrl("https://example.org");
    EXPECT_EQ(first.openedUrls, std::vector<std::string>{"https://example.org"});
}

TEST(Crypto, MatchesKnownAnswers)
{
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    // The last string contains a zero byte and needs its length given. Its code has both special
    // characters, "/" and "+".
    const struct {
        std::string_view bytes, text;
    } cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {{"\0\xff\xfe", 3}, "AP/+"}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(ToBase64(bytes), text);
        EXPECT_EQ(FromBase64(text), bytes);
    }
    // In turn: missing padding, too much of it, a line break, padding in the middle, a foreign
    // character and padding alone.
    for (const std::string_view broken : {"Zg=", "Z===", "Zm9v\n", "Zm=v", "Zm9*", "===="})
        EXPECT_FALSE(FromBase64(broken));
    EXPECT_EQ(ToBase64(Sha256("")).size(), 44);
}

TEST(Crypto, PacksAndUnpacks)
{
    std::string text;
    for (int i = 0; i < 20'000; ++i) text += std::to_string(i * i);
    std::string packed = Gzip(text);
    EXPECT_LT(packed.size(), text.size() / 2);
    EXPECT_EQ(Gunzip(packed), text);
    EXPECT_EQ(Gunzip(Gzip("")), "");
    EXPECT_EQ(Gunzip(packed.substr(0, packed.size() / 2)), std::nullopt);
    // A single changed bit must be enough to refuse the text; gzip stores a checksum of the
    // content.
    packed[packed.size() / 2] ^= 1;
    EXPECT_EQ(Gunzip(packed), std::nullopt);
    EXPECT_EQ(Gunzip("nothing"), std::nullopt);
}

} // namespace
