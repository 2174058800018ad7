// Log: what happened, for developers.
#pragma once

#include "host/service.h"

#include <cstdio>
#include <deque>
#include <exception>
#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace host {

/// As it is written in the code, with its namespace.
std::string TypeName(const std::type_info& type);

struct LogLine {
    enum class Kind { Info, Warning, Error, Exception };
    Kind kind;
    std::string text;
};

/// Hears of every error and exception that is logged while it lives, on the thread that logs it. It must not log
/// anything itself: the log is locked meanwhile.
class LogWatcher : public Service<LogWatcher> {
public:
    virtual void OnFault(std::string_view text) = 0;

protected:
    ~LogWatcher() = default;
};

/// Any thread may write. The latest lines stay in memory, for tests and the pilot.
class Log : public Service<Log> {
public:
    /// With a file, the lines go there too; the file of the last run is kept beside it, ending in ".old". With `echo`,
    /// warnings and errors go to the terminal, too.
    explicit Log(const std::filesystem::path& file = {}, bool echo = false);
    ~Log();

    void Info(std::string_view text) { Write(LogLine::Kind::Info, text); }
    void Warning(std::string_view text) { Write(LogLine::Kind::Warning, text); }
    void Error(std::string_view text) { Write(LogLine::Kind::Error, text); }
    /// An exception that nobody caught.
    void Exception(const std::exception& error) { Write(LogLine::Kind::Exception, FullText(error)); }
    void Exception(const std::exception_ptr& error);

    /// The lines since the last call.
    std::vector<LogLine> Take();

    /// Type, message and, one by one, the errors that caused it.
    static std::string FullText(const std::exception& error);
    static std::string FullText(const std::exception_ptr& error);

private:
    void Write(LogLine::Kind kind, std::string_view text);

    std::mutex mutex_;
    std::deque<LogLine> lines_;
    std::FILE* file_ = nullptr;
    bool echo_;
};

/// Before the engine starts and after it ends, a log that only writes to the terminal.
Log& log();

} // namespace host
