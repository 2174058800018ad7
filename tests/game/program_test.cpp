// The program as a shell starts it.

#include "host/data/files.h"
#include "pilot/temp_folder.h"
#include "savegame/format.h"

#include <gtest/gtest.h>

#include <sys/wait.h>

namespace {

TEST(Program, SaysInOneLineWhyItCannotStart)
{
    const TempFolder folder;
    for (const char* part : {"newer", "changed"}) std::filesystem::create_directories(folder.path / part);
    const std::string id = "3f0d7e0a-0000-4000-8000-000000000001";
    // Signed with its own id below, so that the version is what the program objects to.
    const std::string later = R"({"Id":")" + id + R"(","Version":999,"SerializationCounter":1,"Data":{}})";
    host::WriteFile(folder.path / "newer/savegame.json", SignSavegame(later, id));
    host::WriteFile(folder.path / "run.txt", "run 3");
    // A real copy, because one of its files is overwritten below. Through a link, as for the other
    // folders, that would change the assets of all tests.
    std::filesystem::copy(bakedAssets() / "config", folder.path / "changed/config");
    for (const char* part : {"art", "fonts", "sound", "templates", "text"})
        std::filesystem::create_symlink(bakedAssets() / part, folder.path / "changed" / part);
    host::WriteFile(folder.path / "changed/config/RivalsConfig.json", "{}"); // needed only on a leaderboard
    // The program is expected in the same folder as the running test.
    const std::filesystem::path program = std::filesystem::canonical("/proc/self/exe").replace_filename("vanguards");
    const std::filesystem::path said = folder.path / "said.txt";
    struct Case {
        const char* options;
        int code;
        const char* text;
    };
    // Relative names such as newer or run.txt are found because the command first changes into the
    // folder. In this table 2 stands for options or surroundings that don't fit, and 1 for a
    // savegame or config that can't be used.
    for (const Case& c : {
             Case{"--help", 0, "--script FILE"},
             Case{"--headless", 2, "--headless needs --script"},
             Case{"--fast", 2, "there is no option --fast"},
             Case{"--seed x", 2, "--seed needs a whole number"},
             Case{"--size 0x0", 2, "write --size 1080x1920"},
             Case{"--headless --script - --assets /nowhere", 2, "/nowhere"},
             Case{"--headless --script - --data /dev/null/saves", 2, "/dev/null/saves"},
             Case{"--headless --script run.txt --data newer", 1, "comes from a newer version of the game"},
             Case{"--headless --script run.txt --assets changed", 1, "RivalsConfig.json"},
             Case{"--data saves", 2, "there is no display"},
             Case{"", 2, "there is no home folder"},
         }) {
        SCOPED_TRACE(c.options);
        // Without the display variables and HOME, the last two cases fail alike on a desktop and
        // on a server. The timeout ends a program that starts after all and keeps running; its
        // code 124 then fits no case.
        const std::string command =
            host::Format("cd '{0}' && XDG_RUNTIME_DIR=$PWD SDL_AUDIODRIVER=dummy env -u "
                         "DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER -u SDL_VIDEO_DRIVER -u HOME -u XDG_DATA_HOME "
                         "timeout 60 \"{1}\" {2} </dev/null >'{3}' 2>&1",
                         folder.path.string(), program.string(), c.options, said.string());
        const int status = std::system(command.c_str());
        const std::string text = host::ReadFile(said).value();
        EXPECT_EQ(WEXITSTATUS(status), c.code);
        EXPECT_NE(text.find(c.text), text.npos) << text;
        // Only the help may be longer than one line.
        EXPECT_TRUE(c.code == 0 || std::ranges::count(text, '\n') == 1) << text;
    }
}

#ifndef __SANITIZE_ADDRESS__ // which reports the crash itself
TEST(Program, AnswersACommandThatCrashesTheGame)
{
    const TempFolder folder;
    std::filesystem::create_directory(folder.path);
    const std::filesystem::path program = std::filesystem::canonical("/proc/self/exe").replace_filename("vanguards");
    const std::filesystem::path said = folder.path / "said.txt";
    // The shell's printf turns the \n into a line break, so the script has two commands. The
    // status is that of the last program in the pipe, the game.
    const int status =
        std::system(host::Format("printf 'run 2\\nopen BattleUiView' | '{0}' --headless --data '{1}' --script - >'{2}'",
                                 program.string(), folder.path.string(), said.string())
                        .c_str());
    // A process killed by a signal would give 128 and more here, such as 139 for a segmentation
    // fault. So the game has to catch the crash and leave by itself.
    EXPECT_EQ(WEXITSTATUS(status), 1);
    // One answer for each command: the empty one for the run, then the error with the line that
    // caused it.
    EXPECT_EQ(host::ReadFile(said),
              "{}\n{\"error\":\"the game crashed\",\"line\":2,\"command\":\"open BattleUiView\"}\n");
}
#endif

} // namespace
