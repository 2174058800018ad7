// Lets monkeys play, one game for each seed and each in a process of its own, so that a crash is reported like any
// fault.
//
//     monkey FIRST_SEED GAMES MINUTES [JOBS] [FOLDER] [DAYS]
//
// Minutes are those of the game. Even seeds begin with a new game, odd ones with a late one; or all with a copy of a
// data folder that is so many days old. At the end it lists the templates that no game has shown.

#include "commands/commands.h"
#include "monkey.h"

#include <cstring>
#include <deque>
#include <fstream>
#include <iostream>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr size_t kLastActions = 8;

using Paths = std::set<std::string>;

std::filesystem::path UnseenFileOf(std::filesystem::path diaryFile) { return diaryFile += ".unseen"; }
std::filesystem::path ErrorFileOf(std::filesystem::path diaryFile) { return diaryFile += ".errors"; }

int PlayOne(uint64_t seed, double minutes, const Inheritance& inheritance, const std::filesystem::path& diaryFile)
{
    std::freopen(ErrorFileOf(diaryFile).c_str(), "w", stderr);
    std::ofstream diary(diaryFile);
    Sightings sightings;
    int status = 0;
    try {
        Monkey monkey(seed, diary, sightings);
        if (!inheritance.folder.empty())
            monkey.Inherit(inheritance);
        else if (seed % 2 == 1)
            monkey.SkipToLateGame(seed / 2);
        monkey.Play(minutes * 60);
    } catch (const std::exception& fault) {
        diary << "FAULT " << fault.what() << std::endl;
        status = 1;
    }
    std::ofstream unseen(UnseenFileOf(diaryFile));
    for (const std::string& path : sightings.unseen()) unseen << path << "\n";
    return status;
}

/// A game that crashed has written no list.
void KeepUnseen(std::optional<Paths>& unseen, const std::filesystem::path& diaryFile)
{
    std::ifstream file(UnseenFileOf(diaryFile));
    if (!file) return;
    Paths still;
    for (std::string path; std::getline(file, path);)
        if (!unseen || unseen->contains(path)) still.insert(path);
    unseen = std::move(still);
}

void ReportUnseen(const Paths& unseen)
{
    std::cout << unseen.size() << " templates appeared in none of the games\n";
    for (const std::string& path : unseen) std::cout << "    " << path << "\n";
}

/// The report of a sanitizer, with only the first frames of each stack.
void ReportErrors(const std::filesystem::path& file)
{
    constexpr int kFrames = 8;
    std::ifstream errors(file);
    for (std::string line; std::getline(errors, line) && !line.starts_with("Shadow bytes");) {
        int frame = 0;
        if (std::sscanf(line.c_str(), " #%d", &frame) != 1 || frame < kFrames) std::cout << "    " << line << "\n";
    }
}

void Report(int seed, int status, const std::filesystem::path& diaryFile, size_t actions)
{
    std::deque<std::string> last;
    std::ifstream diary(diaryFile);
    for (std::string line; std::getline(diary, line);) {
        last.push_back(line);
        if (last.size() > actions) last.pop_front();
    }
    if (WIFSIGNALED(status)) last.push_back(std::string("FAULT ") + strsignal(WTERMSIG(status)));
    std::cout << "monkey: seed " << seed << "\n";
    for (const std::string& line : last) std::cout << "    " << line << "\n";
    ReportErrors(ErrorFileOf(diaryFile));
    std::cout.flush();
}

/// Returns the number of games with a fault.
int PlayAll(const Arguments& words)
{
    words.CheckCount("monkey FIRST_SEED GAMES MINUTES [JOBS] [FOLDER] [DAYS]");
    const int first = words.Integer(0, 1), end = first + words.Integer(1, 1);
    const double minutes = words.Number(2);
    const size_t jobs = words.size() > 3 ? size_t(words.Integer(3, 1)) : 1;
    const Inheritance inheritance{words.size() > 4 ? words.Text(4) : "",
                                  host::TimeSpan::Days(words.size() > 5 ? words.Number(5) : 0)};
    const TempFolder diaries;
    std::filesystem::create_directories(diaries.path);
    const auto diaryOf = [&](int seed) { return diaries.path / std::to_string(seed); };

    std::map<pid_t, int> playing;
    std::optional<Paths> unseen;
    int faults = 0;
    for (int seed = first; seed < end || !playing.empty();) {
        if (seed < end && playing.size() < jobs) {
            const pid_t child = fork();
            if (child < 0) throw std::system_error(errno, std::generic_category(), "no new process");
            if (child == 0) std::_Exit(PlayOne(uint64_t(seed), minutes, inheritance, diaryOf(seed)));
            playing[child] = seed++;
            continue;
        }
        int status = 0;
        const int ended = playing.extract(wait(&status)).mapped();
        KeepUnseen(unseen, diaryOf(ended));
        if (status == 0) continue;
        ++faults;
        Report(ended, status, diaryOf(ended), end - first == 1 ? SIZE_MAX : kLastActions);
    }
    if (unseen) ReportUnseen(*unseen);
    std::cout << end - first << " games of " << minutes << " minutes, " << faults << " with a fault\n";
    return faults;
}

} // namespace

int main(int argc, char** argv)
try {
    std::string line = "monkey";
    for (int i = 1; i < argc; ++i) line += std::string(" ") + argv[i];
    return PlayAll(Arguments(line)) == 0 ? 0 : 1;
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 2;
}
