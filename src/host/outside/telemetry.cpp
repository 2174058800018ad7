#include "host/outside/telemetry.h"

#include "host/data/crypto.h"
#include "host/data/date_time.h"
#include "host/device.h"
#include "host/language/format.h"

#include <charconv>
#include <csignal>
#include <ctime>
#include <execinfo.h>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace host {

namespace {

constexpr size_t kLines = 64;
constexpr size_t kReports = 1000;        // that are remembered: errors may name another entity each time
constexpr uintmax_t kFileSize = 1 << 20; // then the next report starts a new file

std::string TextOf(const EventValue& value)
{
    if (const auto* text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    if (const auto* truth = std::get_if<bool>(&value)) return *truth ? "true" : "false";
    char buffer[32];
    const auto write = [&](auto number) {
        return std::string(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr);
    };
    if (const auto* whole = std::get_if<int64_t>(&value)) return write(*whole);
    return write(std::get<double>(value));
}

/// Prepared early: after a crash, the program can do little more than write.
struct CrashNote {
    std::string file;
    std::string title;
};
CrashNote& crashNote = *new CrashNote; // never freed: a driver may crash when all else is gone

void ReportSignal(int signal)
{
    alarm(5); // ends the program even if this function hangs
    void* calls[64];
    const int file = open(crashNote.file.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    if (write(file, crashNote.title.data(), crashNote.title.size()) > 0)
        backtrace_symbols_fd(calls, backtrace(calls, int(std::size(calls))), file);
    std::raise(signal); // which now ends the program, as it would have without us
}

} // namespace

void CrashReporter::SetKey(const std::string& key, std::string value)
{
    const std::lock_guard lock(mutex_);
    keys_[key] = std::move(value);
}

void CrashReporter::Log(std::string_view line)
{
    const std::lock_guard lock(mutex_);
    if (!lines_.empty() && lines_.back() == line) return; // a button that is held would push out all others
    if (lines_.size() == kLines) lines_.pop_front();
    lines_.emplace_back(line);
}

void CrashReporter::Report(const std::string& failure)
{
    if (file_.empty()) return;
    const std::lock_guard lock(mutex_);
    const bool isNew = reported_.size() < kReports && reported_.insert(failure).second;
    if (!isNew && lines_.empty()) return; // an error in every frame would push out all others
    std::error_code none;
    const bool isFull = std::filesystem::file_size(file_, none) > kFileSize && !none;
    std::ofstream file(file_, isFull ? std::ios::trunc : std::ios::app);
    // Only the player may read it, as with the log, which it quotes.
    std::filesystem::permissions(file_, std::filesystem::perms(0600), none);
    file << DateTime::UnixSeconds(std::time(nullptr)).text() << ' ' << failure << '\n';
    for (const auto& [key, value] : keys_) file << "    " << key << ": " << value << '\n';
    for (const std::string& line : lines_) file << "    | " << line << '\n';
    lines_.clear();
}

void CrashReporter::ReportSignals() const
{
    const std::string start = DateTime::UnixSeconds(std::time(nullptr)).text();
    crashNote = {file_, Format("The game of {0} (version {1}) crashed in\n", start, device().version)};
    void* call;
    backtrace(&call, 1);        // the first call loads a library
    static char stack[1 << 16]; // the program's own may be full
    const stack_t spare{stack, 0, sizeof stack};
    sigaltstack(&spare, nullptr);
    struct sigaction action {};
    action.sa_handler = ReportSignal;
    action.sa_flags = SA_ONSTACK | int(SA_RESETHAND);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
}

void EventClient::LogEvent(std::string_view name, const EventParameters& parameters)
{
    if (!write_) return;
    std::string line(name);
    for (const auto& [key, value] : parameters) line += " " + key + "=" + TextOf(value);
    write_(line);
}

void EventClient::SetUserProperty(std::string_view name, std::string_view value)
{
    if (write_) write_("user " + std::string(name) + "=\"" + std::string(value) + '"');
}

Task<std::string> AnalyticsClient::GetInstanceId()
{
    co_await NextFrame();
    co_return ToHex(Sha256("analytics " + device().uniqueId)).substr(0, 32);
}

} // namespace host
