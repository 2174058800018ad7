#include "pilot/faults.h"

#include <algorithm>
#include <utility>

namespace {

/// Lines that are logged as errors although neither the player nor the game did anything wrong.
constexpr std::string_view kErrorsOfOrdinaryPlay[]{
    "ALL MAXED",                  // a summon that finds its collection complete
    "AutoSelectSavegame failed.", // the player is asked which progress to keep
    "Could not sign up user!",    // an address that is taken or malformed, or no network
    "Could not delete user!",     // no network any more
    "account error",              // its reason
};

constexpr size_t kMostFaults = 10; // an error in every frame says nothing new

} // namespace

void Faults::Allow(std::string text)
{
    const std::lock_guard lock(mutex_);
    allowed_.push_back({std::move(text)});
}

bool Faults::WasSeen(std::string_view text)
{
    const std::lock_guard lock(mutex_);
    return std::ranges::any_of(allowed_,
                               [&](const Allowed& allowed) { return allowed.text == text && allowed.wasSeen; });
}

std::string Faults::Take()
{
    const std::lock_guard lock(mutex_);
    std::string lines;
    for (const std::string& line : std::exchange(found_, {})) lines += (lines.empty() ? "" : "\n") + line;
    return lines;
}

void Faults::OnFault(std::string_view text)
{
    const auto contains = [&](std::string_view part) { return text.find(part) != text.npos; };
    const std::lock_guard lock(mutex_);
    bool isAllowed = std::ranges::any_of(kErrorsOfOrdinaryPlay, contains);
    for (Allowed& allowed : allowed_)
        if (contains(allowed.text)) isAllowed = allowed.wasSeen = true;
    if (!isAllowed && found_.size() < kMostFaults) found_.emplace_back(text);
}
