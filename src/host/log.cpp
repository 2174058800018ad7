#include "host/log.h"

#include "host/data/date_time.h"

#include <csignal>
#include <ctime>
#include <cxxabi.h>
#include <fcntl.h>

namespace host {

namespace {

constexpr size_t kLinesInMemory = 10'000;
constexpr long kFileSize = 16 << 20; // then the file takes no more: an error in each frame would fill the disk
constexpr const char* kMarks[] = {"", "Warning: ", "Error: ", "Exception: "};

} // namespace

std::string TypeName(const std::type_info& type)
{
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return name ? name.get() : type.name();
}

Log::Log(const std::filesystem::path& file, bool echo) : echo_(echo)
{
    if (echo) std::signal(SIGPIPE, [](int) {}); // the reader of the output may stop, as "| head" does
    if (file.empty()) return;
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    std::filesystem::rename(file, std::filesystem::path(file) += ".old", ignored);
    // Only the player may read it, as with the savegames: one that fails to load is written here.
    file_ = fdopen(open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600), "w");
    if (!file_) Warning("Can't write the log to " + file.string());
}

Log::~Log()
{
    if (file_) std::fclose(file_);
}

void Log::Exception(const std::exception_ptr& error) { Write(LogLine::Kind::Exception, FullText(error)); }

std::vector<LogLine> Log::Take()
{
    const std::lock_guard lock(mutex_);
    std::vector<LogLine> lines(std::make_move_iterator(lines_.begin()), std::make_move_iterator(lines_.end()));
    lines_.clear();
    return lines;
}

std::string Log::FullText(const std::exception& error)
{
    std::string text = TypeName(typeid(error)) + ": " + error.what();
    if (const auto* aggregate = dynamic_cast<const AggregateError*>(&error))
        for (const std::exception_ptr& inner : aggregate->inner) text += "\ncaused by " + FullText(inner);
    if (const auto* nested = dynamic_cast<const std::nested_exception*>(&error); nested && nested->nested_ptr())
        text += "\ncaused by " + FullText(nested->nested_ptr());
    return text;
}

std::string Log::FullText(const std::exception_ptr& error)
try {
    std::rethrow_exception(error);
} catch (const std::exception& known) {
    return FullText(known);
} catch (...) {
    return "something unknown";
}

void Log::Write(LogLine::Kind kind, std::string_view text)
{
    const std::lock_guard lock(mutex_);
    const auto write = [&](std::FILE* file) {
        const std::string time = DateTime::UnixSeconds(std::time(nullptr)).toLocal().GetText("HH:mm:ss");
        std::fprintf(file, "%s %s%.*s\n", time.c_str(), kMarks[int(kind)], int(text.size()), text.data());
        std::fflush(file); // a crash must not take the last lines with it
    };
    if (file_ && std::ftell(file_) < kFileSize) write(file_);
    if (echo_ && kind != LogLine::Kind::Info) write(stderr);
    if (kind >= LogLine::Kind::Error && LogWatcher::exists()) LogWatcher::current().OnFault(text);
    if (lines_.size() == kLinesInMemory) lines_.pop_front();
    lines_.push_back({kind, std::string(text)});
}

Log& log()
{
    if (!Log::exists()) static Log terminal({}, true); // from now on there is always one
    return Log::current();
}

} // namespace host
