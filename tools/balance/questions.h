// Questions: what all of them need for playing many games and judging them.
#pragma once

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <functional>
#include <numeric>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

struct Settings {
    int seeds = 100;
    int jobs = 2;
    int days = 90;         ///< of a life
    std::string plot;      ///< the file for the picture of the lives
    std::string savegames; ///< a folder that keeps their data folders
};

/// Calls `play` with 0 … count - 1, each in a process of its own, since a process can hold only one game.
template <class Result>
std::vector<std::vector<Result>> PlayAll(const Settings& settings, int count,
                                         const std::function<std::vector<Result>(int)>& play)
{
    void* shared = mmap(nullptr, sizeof(std::atomic_int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
    auto& next = *new (shared) std::atomic_int{0};

    std::vector<std::FILE*> answers;
    std::vector<pid_t> workers;
    for (int i = 0; i < settings.jobs; ++i) {
        std::FILE* answer = answers.emplace_back(std::tmpfile());
        const pid_t worker = fork();
        if (worker != 0) {
            workers.push_back(worker);
            continue;
        }
        try {
            for (int task = next++; task < count; task = next++) {
                const std::vector<Result> results = play(task);
                const int header[]{task, int(results.size())};
                std::fwrite(header, sizeof header, 1, answer);
                std::fwrite(results.data(), sizeof(Result), results.size(), answer);
            }
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            _exit(1);
        }
        std::fflush(answer);
        _exit(0);
    }

    bool isComplete = true;
    for (const pid_t worker : workers) {
        int status = 0;
        waitpid(worker, &status, 0);
        isComplete &= status == 0;
    }
    std::vector<std::vector<Result>> all{size_t(count)};
    for (std::FILE* answer : answers) {
        std::rewind(answer);
        for (int header[2]; std::fread(header, sizeof header, 1, answer) == 1;) {
            std::vector<Result>& results = all[size_t(header[0])];
            results.resize(size_t(header[1]));
            isComplete &= std::fread(results.data(), sizeof(Result), results.size(), answer) == results.size();
        }
        std::fclose(answer);
    }
    munmap(shared, sizeof(std::atomic_int));
    if (!isComplete) throw std::runtime_error("a game broke off");
    return all;
}

/// The lines below a table: the rules that it breaks, or none.
class Verdict {
public:
    void Expect(bool holds, const std::string& fault)
    {
        if (!holds) faults_.insert(fault);
    }
    bool isGood() const { return faults_.empty(); }
    void Print() const
    {
        std::puts(faults_.empty() ? "\nAll as it should be." : "\n**Not as it should be:**");
        for (const std::string& fault : faults_) std::printf("- %s\n", fault.c_str());
        std::puts("");
    }

private:
    std::set<std::string> faults_;
};

inline double Mean(const std::vector<double>& values)
{
    return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
}

void AnswerStories(const Settings& settings);
/// Throws, after its table is written, when a life breaks a rule.
void AnswerLife(const Settings& settings);
void AnswerPace(const Settings& settings);
