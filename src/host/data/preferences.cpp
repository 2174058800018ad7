/*
 * Keeps whole numbers and texts by key in memory and backs them with one JSON file. The
 * constructor fills the map and the getters answer from it. `Store` and `Remove` raise a shared
 * flag when something really changes; `Flush` lowers it and hands the whole map to the file
 * writer, whose callback raises it again after a failure.
 */
#include "host/data/preferences.h"

#include "host/data/json.h"
#include "host/log.h"

namespace host {

Preferences::Preferences(std::filesystem::path file) : file_(std::move(file))
{
    if (file_.empty()) return;
    try {
        const std::optional<std::string> text = ReadFile(file_);
        if (!text) return;
        const Json saved = ParseJson(*text, file_.string());
        for (const auto& [key, value] : saved.items()) {
            // Values of other kinds, such as fractions or lists, are skipped, so the next write
            // drops them from the file.
            if (value.is_string())
                values_.emplace(key, value.get<std::string>());
            else if (value.is_number_integer())
                values_.emplace(key, value.get<int32_t>());
        }
    } catch (const DataError& error) {
        log().Exception(error);
    }
}

int32_t Preferences::GetInt(std::string_view key, int32_t absent) const
{
    const auto found = values_.find(key);
    // A text under this key gives null here, so it counts as absent.
    const int32_t* number = found == values_.end() ? nullptr : std::get_if<int32_t>(&found->second);
    return number ? *number : absent;
}

std::string Preferences::GetText(std::string_view key, std::string absent) const
{
    const auto found = values_.find(key);
    const std::string* text = found == values_.end() ? nullptr : std::get_if<std::string>(&found->second);
    return text ? *text : absent;
}

bool Preferences::Read(std::string_view key, const std::function<void(const std::string&)>& read) const
{
    try {
        read(GetText(key));
        return true;
    } catch (const DataError& error) {
        log().Warning("The preference " + std::string(key) + " can't be read: " + error.what());
        return false;
    }
}

void Preferences::Store(std::string_view key, Value value)
{
    const auto [entry, isNew] = values_.try_emplace(std::string(key));
    // A new entry starts as the number 0, so without `isNew` storing 0 under a new key would look
    // unchanged and not be written.
    if (!isNew && entry->second == value) return;
    entry->second = std::move(value);
    *changed_ = true;
}

void Preferences::Remove(std::string_view key)
{
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    *changed_ = true;
}

void Preferences::Flush()
{
    // Lowering the flag after the handover could wipe out a failure that the writer's thread has
    // just reported.
    if (!changed_->exchange(false) || file_.empty()) return;
    Json saved = Json::object();
    for (const auto& [key, value] : values_)
        std::visit([&, &key = key](const auto& plain) { saved[key] = plain; }, value);
    // Broken UTF-8 becomes U+FFFD instead of making `dump` throw.
    fileWriter().Write(file_, saved.dump(2, ' ', false, Json::error_handler_t::replace),
                       [changed = changed_](const std::exception_ptr& error) {
                           if (!error) return;
                           log().Exception(error);
                           *changed = true;
                       });
}

} // namespace host
