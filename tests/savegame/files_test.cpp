/*
 * Checks how savegames get to the disk and back, with real files in the test's folder.
 * SavegameFiles writes signed documents to ten names in turn, each with a higher counter, and
 * loading goes from the highest counter down to the first sound file. A cloudsave.json comes
 * before them all until its progress has been written to the numbered files. Writing happens in
 * the host's file writer, so a test must wait for it before it looks at the folder. The later
 * tests add damage, later versions, a full disk, killed processes and denied access.
 */
#include "savegame/files.h"

#include "host/random.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "support/app_test.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>

namespace {

namespace fs = std::filesystem;

class SavegameFilesTest : public AppTest {
protected:
    // Waits for the writer, so that the file is finished, or writeError set, on return. A later
    // success doesn't clear writeError.
    void Write(SavegameFiles& files, Savegame& savegame)
    {
        files.WriteSavegame(savegame, [this](const auto& error) { writeError = error.message; });
        host::fileWriter().Wait();
    }
    /// What the next start finds.
    static std::shared_ptr<Savegame> Load() { return SavegameFiles().LoadSavegame(); }
    std::string Content(const char* name) const { return host::ReadFile(folder / name).value_or(""); }
    void SetContent(const char* name, std::string_view text) const { host::WriteFile(folder / name, text); }
    /// The files that the loader tries, in this order: "savegame2:53" for each name and counter.
    std::vector<std::string> candidates() const
    {
        std::vector<std::string> names;
        for (const SavegameFileInfo& file : GetMostRecentWrittenFiles())
            names.push_back(file.Path.stem().string() + ":" + std::to_string(file.Counter));
        return names;
    }

    std::string writeError;
};

using Names = std::vector<std::string>;

TEST_F(SavegameFilesTest, WritesTenFilesInTurnAndLoadsTheNewest)
{
    EXPECT_EQ(Load(), nullptr);
    EXPECT_FALSE(Logged("No Savegame files existing").empty());

    SavegameFiles files;
    const auto savegame = CreateSavegame();
    savegame->SerializationCounter = 41;
    for (int i = 0; i < 12; ++i) {
        savegame->Data.GameSavegame->CurrencySavegame.GemsAmount = i;
        Write(files, *savegame);
    }
    // The counters run from 42 to 53. The first write goes to savegame1 and the tenth to savegame,
    // so the last two replace the files with 42 and 43.
    EXPECT_EQ(savegame->SerializationCounter, 53);
    EXPECT_EQ(candidates(), (Names{"savegame2:53", "savegame1:52", "savegame:51", "savegame9:50", "savegame8:49",
                                   "savegame7:48", "savegame6:47", "savegame5:46", "savegame4:45", "savegame3:44"}));
    EXPECT_EQ(Content("savegame1.json").at(kChecksumLength), '{');

    const auto loaded = Load();
    ASSERT_NE(loaded, nullptr);
    EXPECT_EQ(loaded->Data.GameSavegame->CurrencySavegame.GemsAmount, 11);
    EXPECT_EQ(SerializeSavegame(*loaded), SerializeSavegame(*savegame));
}

TEST_F(SavegameFilesTest, TriesEqualCountersInTheOrderOfTheFiles)
{
    // The x's only fill the place of the checksum: listing the candidates reads the counter and
    // doesn't check the signature.
    const auto write = [&](const char* name, int counter) {
        SetContent(name, std::string(44, 'x') + R"({"Id":"","Version":55,"SerializationCounter":)" +
                             std::to_string(counter) + R"(,"Data":{}})");
    };
    write("savegame3.json", 7);
    write("savegame5.json", 9);
    write("savegame8.json", 9);
    // These three must not be listed: a negative counter, a document without a checksum in front,
    // and a temporary file.
    write("savegame6.json", -1);
    SetContent("savegame7.json", R"({"Data":{},"SerializationCounter":99})");
    SetContent("savegame4.json.tmp", Content("savegame8.json"));
    EXPECT_EQ(candidates(), (Names{"savegame5:9", "savegame8:9", "savegame3:7"}));
    write("cloudsave.json", 1);
    // Its own counter is 1, but it is listed with one more than the highest other, 9 + 1, and so
    // is tried first.
    EXPECT_EQ(candidates().front(), "cloudsave:10");
}

TEST_F(SavegameFilesTest, FallsBackToTheNewestUndamagedFile)
{
    ExpectError("[SAVEGAME LOAD ERROR]");
    SavegameFiles files;
    const auto savegame = CreateSavegame();
    for (int i = 0; i < 4; ++i) Write(files, *savegame);

    // Whatever happens to the newest file, the one before it is there.
    const std::string newest = Content("savegame4.json");
    std::string changed = newest;
    changed[changed.find("GemsAmount") + 13] = '9';
    std::string spoilt = newest;
    // Replaces the first digit of the version, which then looks like a later one. The checksum has
    // to be checked first, since a later version makes Load throw instead of falling back.
    spoilt[spoilt.find("\"Version\":") + 10] = '9';
    const struct {
        std::string content, reason;
    } cases[] = {
        {"", "Couldn't create a JsonObject of jsonstring"},
        {newest.substr(0, newest.size() / 2), "Couldn't create a JsonObject of jsonstring"},
        {changed, "checksum is wrong"},
        {spoilt, "checksum is wrong"}, // and not "from a later version"
        {newest.substr(kChecksumLength), "checksum is missing"},
        {std::string(newest.size(), '\0'), "Couldn't create a JsonObject of jsonstring"},
    };
    for (const auto& damage : cases) {
        SCOPED_TRACE(damage.reason);
        SetContent("savegame4.json", damage.content);
        SetContent("savegame.json", damage.content); // so that it is tried even without a counter
        const auto loaded = Load();
        ASSERT_NE(loaded, nullptr);
        // The four writes had the counters 1 to 4, and the damaged savegame4 was the last of them.
        EXPECT_EQ(loaded->SerializationCounter, 3);
        // A file in which the counter can't be found is passed over without a message, so the
        // reason is expected only for the others.
        const bool hasCounter = damage.content.find("SerializationCounter") != damage.content.npos;
        EXPECT_EQ(Logged(damage.reason).empty(), !hasCounter);
    }
}

/// A player who starts an older version by mistake can go on in the newer one.
TEST_F(SavegameFilesTest, ChangesNoFileBesideALaterVersionsSavegame)
{
    SavegameFiles files;
    const auto savegame = CreateSavegame();
    for (int i = 0; i < 3; ++i) Write(files, *savegame);
    SetContent("savegame7.json", "broken");
    const std::string document = SerializeSavegame(*savegame);
    // Exchanges everything from the version up to Data and signs the result again, so that nothing
    // but the header can stop the loading.
    const auto later = [&](const std::string& head) {
        std::string text = document;
        text.replace(text.find("\"Version\""), text.find("\"Data\"") - text.find("\"Version\""), head);
        return SignSavegame(text, savegame->Id);
    };
    // Includes subfolders, so that a file moved or copied elsewhere would be noticed too.
    const auto all = [&] {
        std::map<fs::path, std::string> contents;
        for (const auto& file : fs::recursive_directory_iterator(folder))
            if (file.path().extension() == ".json") contents[file.path()] = host::ReadFile(file.path()).value();
        return contents;
    };
    const std::string version = R"("Version":)" + std::to_string(kSavegameVersion + 1) + ',';
    // The version alone must decide, whatever the counter, the order of the members or the file's
    // name. The third case has no SerializationCounter at all.
    for (const auto& [name, head] : {
             std::pair("savegame4.json", version + R"("SerializationCounter":4,)"),
             {"savegame4.json", version + R"("SerializationCounter":1,)"}, // not the newest
             {"savegame4.json", version + R"("Writes":4,)"},
             {"savegame4.json", R"("SerializationCounter":4,)" + version},
             {"cloudsave.json", version + R"("SerializationCounter":0,)"},
         }) {
        SCOPED_TRACE(std::string(name) + ": " + head);
        SetContent(name, later(head));
        const auto before = all();
        // Falling back to an older file would let this run write on beside the later version's
        // progress.
        EXPECT_THROW(Load(), std::runtime_error);
        EXPECT_EQ(all(), before);
        fs::remove(folder / name);
    }
}

TEST_F(SavegameFilesTest, KeepsTheCloudSavegameUntilItIsInTheFiles)
{
    SavegameFiles oldRun;
    const auto old = CreateSavegame();
    old->Data.CloudSaveSavegame.emplace().CloudSaveEnabled = true;
    for (int i = 0; i < 3; ++i) Write(oldRun, *old);
    const auto chosen = CreateSavegame();
    auto written = WriteCloudSavegame(SignSavegame(SerializeSavegame(*chosen), chosen->Id));
    host::fileWriter().Wait();
    host::Tasks::current().Update();
    EXPECT_TRUE(written.isDone());

    // A run that dies before its first write changes nothing.
    EXPECT_EQ(Load()->Id, chosen->Id);
    SavegameFiles run;
    const auto loaded = run.LoadSavegame();
    EXPECT_EQ(loaded->Id, chosen->Id);
    // The old run left the counters 1 to 3. The cloud savegame gets 4 on loading, whatever it was
    // saved with, so its first write has 5 and is the newest file.
    EXPECT_EQ(loaded->SerializationCounter, 4);
    Write(run, *loaded);
    EXPECT_FALSE(fs::exists(folder / "cloudsave.json"));
    EXPECT_EQ(Load()->Id, chosen->Id);

    // Another cloud savegame that came meanwhile stays.
    SetContent("cloudsave.json", SignSavegame(SerializeSavegame(*old), old->Id));
    SavegameFiles next;
    const auto again = next.LoadSavegame();
    const auto newer = CreateSavegame();
    SetContent("cloudsave.json", SignSavegame(SerializeSavegame(*newer), newer->Id));
    Write(next, *again);
    EXPECT_EQ(Load()->Id, newer->Id);
}

// The first Load finds the broken choice, falls back to the local file, turns cloud save off in
// memory and removes cloudsave.json. The last Load finds only the local file, which was not
// rewritten, so cloud save is on again.
TEST_F(SavegameFilesTest, TurnsCloudSaveOffWhenTheChosenProgressIsLost)
{
    ExpectError("[SAVEGAME LOAD ERROR]");
    SavegameFiles files;
    const auto savegame = CreateSavegame();
    savegame->Data.CloudSaveSavegame.emplace().CloudSaveEnabled = true;
    Write(files, *savegame);
    SetContent("cloudsave.json", "broken");
    EXPECT_FALSE(Load()->Data.CloudSaveSavegame);
    EXPECT_FALSE(fs::exists(folder / "cloudsave.json"));
    EXPECT_TRUE(Load()->Data.CloudSaveSavegame);
}

TEST_F(SavegameFilesTest, AFileThatCannotBeReadIsNamedInTheLog)
{
    ExpectError("Savegame Read doesn't work");
    // A folder with the name of a savegame exists but can't be read as a file.
    fs::create_directories(folder / "savegame.json");
    EXPECT_EQ(Load(), nullptr);
}

TEST_F(SavegameFilesTest, AFullDiskKeepsWhatWasWritten)
{
    SavegameFiles files;
    const auto savegame = CreateSavegame();
    Write(files, *savegame);

    // The size limit of a process stands in for the disk's.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit old{};
    getrlimit(RLIMIT_FSIZE, &old);
    // Only the soft limit is lowered. The hard one stays, so the old limit can be set again below.
    const rlimit tiny{1000, old.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tiny);
    for (int i = 0; i < 12; ++i) Write(files, *savegame);
    setrlimit(RLIMIT_FSIZE, &old);
    // Counters 2 to 13 fail. Counter 11 was meant for savegame1, which holds the only good
    // savegame, so a failed write must leave the old file as it was. Counter 13 was meant for
    // savegame3.
    EXPECT_EQ(writeError, "Savegame file writing failed to path" + (folder / "savegame3.json").string());
    EXPECT_EQ(Load()->SerializationCounter, 1);
    Write(files, *savegame);
    // Failed writes use up their counters too: 1 + 12 + 1 is 14.
    EXPECT_EQ(Load()->SerializationCounter, 14);
}

TEST_F(SavegameFilesTest, AKilledProcessLosesNoFinishedWrite)
{
    // Each process goes on from the last one's savegame, reports each finished write, and is killed at a random moment.
    const auto first = CreateSavegame();
    // A hundred skills make the file longer, so that more of the kills hit a write under way.
    first->Data.GameSavegame->SkillCollectionSavegame.ActiveSkills.assign(100, std::make_shared<ActiveSkillSavegame>());
    SavegameFiles files;
    Write(files, *first);
    host::Random random(5);
    int finished = first->SerializationCounter;
    for (int life = 0; life < 60; ++life) {
        int report[2];
        ASSERT_EQ(pipe(report), 0);
        const pid_t child = fork();
        if (child == 0) {
            // Threads don't survive a fork: this process needs a writer of its own.
            host::FileWriter writer;
            SavegameFiles run;
            const auto savegame = run.LoadSavegame();
            // Reports a counter only after the writer has finished, so each reported one must
            // survive the kill.
            for (;;) {
                run.WriteSavegame(*savegame, [](const auto&) {});
                writer.Wait();
                if (write(report[1], &savegame->SerializationCounter, sizeof(int32_t)) < 0) _exit(1);
            }
        }
        // Otherwise the pipe would stay open after the child's death, and the loop that reads the
        // remaining reports would never end.
        close(report[1]);
        int32_t counter;
        // Waits for the first report, so each process has loaded and written at least once before
        // it is killed.
        ASSERT_EQ(read(report[0], &counter, sizeof counter), ssize_t(sizeof counter));
        finished = counter;
        usleep(useconds_t(random.Range(0, 10'000)));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        while (read(report[0], &counter, sizeof counter) == sizeof counter) finished = counter;
        close(report[0]);

        const auto loaded = Load();
        ASSERT_NE(loaded, nullptr);
        // The last write may have been finished without its report.
        ASSERT_GE(loaded->SerializationCounter, finished);
        // The child starts no write before it has reported the last one. After a report of 12, the
        // file can hold 12 or 13, but not 14.
        ASSERT_LE(loaded->SerializationCounter, finished + 1);
        finished = loaded->SerializationCounter;
    }
}

/// As after a copy of the data folder with sudo.
TEST_F(SavegameFilesTest, BeginsNoNewGameWhileASavegameMayNotBeRead)
{
    constexpr uid_t kNobody = 65534;
    const uid_t user = geteuid();
    host::fileWriter().Wait(); // the preferences, which this user may not write
    for (const char* name : {"savegame3.json", "cloudsave.json"}) {
        SetContent(name, "progress");
        fs::permissions(folder / name, fs::perms::none);
        if (user == 0 && seteuid(kNobody) != 0) GTEST_SKIP(); // root may read everything
        // It must throw rather than return nothing, which would look like a device without a
        // savegame. The content isn't even a savegame, so the denied access has to be noticed
        // first.
        EXPECT_THROW(Load(), std::system_error) << name;
        // Only the effective user was changed, so root can return to itself. For another user this
        // sets the id it already has.
        ASSERT_EQ(seteuid(user), 0);
        fs::permissions(folder / name, fs::perms::owner_all);
        EXPECT_EQ(Content(name), "progress");
        fs::remove(folder / name);
    }
}

} // namespace
