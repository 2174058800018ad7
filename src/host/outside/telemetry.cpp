#include "host/outside/telemetry.h"

#include "host/data/crypto.h"
#include "host/data/date_time.h"
#include "host/device.h"
#include "host/log.h"

#include <charconv>
#include <ctime>
#include <fstream>

namespace host {

namespace {

constexpr size_t kLines = 64;
constexpr size_t kReports = 1000;        // that are told apart: errors may name another entity each time
constexpr uintmax_t kFileSize = 1 << 20; // then it begins anew

std::string textOf(const EventValue& value)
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

} // namespace

void CrashReporter::SetKey(const std::string& key, std::string value)
{
    const std::lock_guard lock(mutex_);
    keys_[key] = std::move(value);
}

void CrashReporter::Log(std::string_view line)
{
    const std::lock_guard lock(mutex_);
    if (lines_.size() == kLines) lines_.pop_front();
    lines_.emplace_back(line);
}

void CrashReporter::Report(const std::exception& error)
{
    if (file_.empty()) return;
    const std::lock_guard lock(mutex_);
    const std::string text = host::Log::fullText(error);
    const bool isNew = reported_.size() < kReports && reported_.insert(text).second;
    if (!isNew && lines_.empty()) return; // one in every frame would push out all others
    std::error_code none;
    const bool isFull = std::filesystem::file_size(file_, none) > kFileSize && !none;
    std::ofstream file(file_, isFull ? std::ios::trunc : std::ios::app);
    // For the player alone, like the log, which it quotes.
    std::filesystem::permissions(file_, std::filesystem::perms(0600), none);
    file << DateTime::UnixSeconds(std::time(nullptr)).text() << ' ' << text << '\n';
    for (const auto& [key, value] : keys_) file << "    " << key << ": " << value << '\n';
    for (const std::string& line : lines_) file << "    | " << line << '\n';
    lines_.clear();
}

void EventClient::LogEvent(std::string_view name, const EventParameters& parameters)
{
    if (!write_) return;
    std::string line(name);
    for (const auto& [key, value] : parameters) line += " " + key + "=" + textOf(value);
    write_(line);
}

void EventClient::SetUserProperty(std::string_view name, std::string_view value)
{
    if (write_) write_("user " + std::string(name) + "=\"" + std::string(value) + '"');
}

Task<std::string> AnalyticsClient::GetInstanceId()
{
    co_await nextFrame();
    co_return toHex(sha256("analytics " + device().uniqueId)).substr(0, 32);
}

} // namespace host
