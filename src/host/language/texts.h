// Texts: everything that the player reads, in each language: assets/text/<language>/<Table>.json.
#pragma once

#include "host/language/format.h"
#include "host/scene/event.h"
#include "host/service.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host {

class Fields;

struct Locale {
    std::string Identifier;         ///< "en"
    std::string NativeName;         ///< as its speakers call the language; empty when the game doesn't know
    std::string DecimalPoint = "."; ///< in numbers that a text receives
    void Describe(Fields& fields);
};

class Texts : public Service<Texts> {
public:
    /// Begins with the language that the player chose last, else with the device's, else with English.
    explicit Texts(std::string_view deviceLanguage);
    ~Texts();

    /// In the order of assets/text/locales.json.
    std::span<const Locale> locales() const { return locales_; }
    const Locale& selected() const { return *selected_; }
    /// nullptr when the game doesn't speak this language. "de_AT" is "de".
    const Locale* FindLocale(std::string_view identifier) const;
    void Select(const Locale& locale); ///< for later runs, too: the preferences keep it
    Event<>& changed() { return changed_; }
    /// Another number after each change of the language.
    uint32_t version() const { return version_; }

    /// What the selected language lacks is read in English, what English lacks is the key itself.
    template <class... Values>
    std::string Translate(std::string_view table, std::string_view key, const Values&... values)
    {
        return FormatValues(Entry(table, key), {FormatValue(values)...}, selected_->DecimalPoint.front());
    }
    /// A text named as in assets: "General/Collect".
    std::string Translate(std::string_view path)
    {
        const auto [table, key] = Parts(path);
        return Translate(table, key);
    }
    /// The text as the translator wrote it.
    std::string_view Entry(std::string_view table, std::string_view key);
    /// "Table/Key" of the texts that were asked for but don't exist.
    const std::vector<std::string>& missing() const { return missing_; }
    bool Has(std::string_view path)
    {
        const auto [table, key] = Parts(path);
        return Find(table, key).has_value();
    }

private:
    using Table = std::map<std::string, std::string, std::less<>>;
    static std::pair<std::string_view, std::string_view> Parts(std::string_view path);
    std::optional<std::string_view> Find(std::string_view table, std::string_view key);
    const Table& GetTable(size_t locale, std::string_view name);

    std::vector<Locale> locales_;
    const Locale* selected_ = nullptr;
    std::vector<std::map<std::string, Table, std::less<>>> tables_; // of each locale; read when first asked for
    std::vector<std::string> missing_;
    Event<> changed_;
    uint32_t version_ = 1;
};

inline Texts& texts() { return Texts::current(); }

} // namespace host
