// Preferences: small settings that belong to this device, not to the player's progress.
#pragma once

#include "host/data/files.h"
#include "host/data/record.h"
#include "host/service.h"

#include <atomic>
#include <map>
#include <memory>
#include <variant>

namespace host {

class Preferences : public Service<Preferences> {
public:
    /// Without a file they last as long as this object. A damaged file counts as missing. Throws when the file can't be
    /// read: the next change would replace it.
    explicit Preferences(std::filesystem::path file = {});
    ~Preferences() { Flush(); }

    bool Has(std::string_view key) const { return values_.find(key) != values_.end(); }
    int32_t GetInt(std::string_view key, int32_t absent = 0) const;
    std::string GetText(std::string_view key, std::string absent = {}) const;
    /// A record that is kept as JSON. One that can't be read counts as absent.
    template <class T>
    std::optional<T> GetRecord(std::string_view key) const
    {
        T record{};
        return Has(key) && Read(key, [&](const std::string& text) { FromJson(text, record); }) ? std::optional(record)
                                                                                               : std::nullopt;
    }
    void Set(std::string_view key, int32_t value) { Store(key, value); }
    void Set(std::string_view key, std::string value) { Store(key, std::move(value)); }
    void Set(std::string_view key, const char* value) { Store(key, std::string(value)); }
    void Remove(std::string_view key);
    /// Hands the changes to the file writer. What can't be written is tried again at the next call.
    void Flush();

private:
    using Value = std::variant<int32_t, std::string>;
    bool Read(std::string_view key, const std::function<void(const std::string&)>& read) const;
    void Store(std::string_view key, Value value);

    std::filesystem::path file_;
    std::map<std::string, Value, std::less<>> values_;
    /// Set again by the writer's thread when a write fails, perhaps after this object is gone.
    std::shared_ptr<std::atomic<bool>> changed_ = std::make_shared<std::atomic<bool>>(false);
};

inline Preferences& preferences() { return Preferences::current(); }

} // namespace host
