/*
 * Looks up texts by table and key, reading a language's table from JSON when it is first needed.
 * The constructor picks the locale from the saved preference, then the device's language, then
 * English. Find tries the selected locale and then English; Entry falls back to the key itself.
 */
#include "host/language/texts.h"

#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/scene/scene.h"

namespace host {
namespace {

constexpr std::string_view kLocales = "text/locales.json";
constexpr std::string_view kPreference = "Language";
constexpr std::string_view kFallback = "en";

void LayOutAnew(Object& object)
{
    object.NeedLayout();
    for (const auto& child : object.children()) LayOutAnew(*child);
}

} // namespace

void Locale::Describe(Fields& fields)
{
    fields("Identifier", Identifier)("NativeName", NativeName)("DecimalPoint", DecimalPoint, ".");
}

Texts::Texts(std::string_view deviceLanguage)
{
    const std::optional<std::string> list = ReadFile(AssetPath(kLocales));
    if (!list) throw DataError(std::string(kLocales) + " is missing");
    FromJson(*list, locales_, kLocales);
    // Tables and locales share their index. The list must not change from here on, because
    // selected_ points into it.
    tables_.resize(locales_.size());
    // Find relies on this check: it uses the fallback without testing for nullptr.
    if (!FindLocale(kFallback)) throw DataError(std::string(kLocales) + ": there is no \"en\" to fall back to");
    if (Preferences::exists()) selected_ = FindLocale(preferences().GetText(kPreference));
    if (!selected_) selected_ = FindLocale(deviceLanguage);
    if (!selected_) selected_ = FindLocale(kFallback);
}

Texts::~Texts() = default;

const Locale* Texts::FindLocale(std::string_view identifier) const
{
    for (const Locale& locale : locales_)
        if (locale.Identifier == identifier || locale.Identifier == LanguageOf(identifier)) return &locale;
    return nullptr;
}

// The locale must be an element of this object's own list, as it is compared by address and its
// index is worked out from it. The selection changes before layout and listeners, so that they
// already read the new language.
void Texts::Select(const Locale& locale)
{
    if (&locale == selected_) return;
    selected_ = &locale;
    ++version_;
    if (Preferences::exists()) preferences().Set(kPreference, locale.Identifier);
    if (Scene::exists()) LayOutAnew(scene().root());
    changed_.Raise();
}

// For a missing text the result is the caller's own key and lives no longer than that. Each
// missing path is noted once.
std::string_view Texts::Entry(std::string_view table, std::string_view key)
{
    if (const std::optional<std::string_view> found = Find(table, key)) return *found;
    const std::string path = std::string(table) + "/" + std::string(key);
    if (!key.empty() && std::ranges::find(missing_, path) == missing_.end()) missing_.push_back(path);
    return key;
}

// Splits at the first slash: "menu/start/title" gives "menu" and "start/title". Without a slash
// the key is empty; the limits keep substr from throwing.
std::pair<std::string_view, std::string_view> Texts::Parts(std::string_view path)
{
    const size_t slash = std::min(path.find('/'), path.size());
    return {path.substr(0, slash), path.substr(std::min(slash + 1, path.size()))};
}

std::optional<std::string_view> Texts::Find(std::string_view tableName, std::string_view key)
{
    for (const Locale* locale : {selected_, FindLocale(kFallback)}) {
        const Table& entries = GetTable(size_t(locale - locales_.data()), tableName);
        if (const auto found = entries.find(key); found != entries.end()) return found->second;
    }
    return {};
}

const Texts::Table& Texts::GetTable(size_t locale, std::string_view name)
{
    auto& tables = tables_[locale];
    if (const auto known = tables.find(name); known != tables.end()) return known->second;
    // Stored before the file is read, so a missing file leaves an empty table and isn't looked for
    // again.
    Table& table = tables[std::string(name)];
    const std::string file = "text/" + locales_[locale].Identifier + "/" + std::string(name) + ".json";
    if (const std::optional<std::string> text = ReadFile(AssetPath(file))) FromJson(*text, table, file);
    return table;
}

} // namespace host
