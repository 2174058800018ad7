/*
 * Looks up texts by table and key in the selected locale first and then in the fallback one. The
 * constructor reads the list of locales and settles the selection; the tables are read from their
 * files on first use and kept. Selecting another locale changes the version, asks for a new layout
 * and then tells the listeners.
 */
#include "host/texts.h"

#include "host/files.h"
#include "host/record.h"
#include "host/scene.h"

namespace host {
namespace {

constexpr std::string_view kLocales = "text/locales.json";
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

Texts::Texts(std::initializer_list<std::string_view> wanted)
{
    const std::optional<std::string> list = readFile(assetPath(kLocales));
    if (!list) throw DataError(std::string(kLocales) + " is missing");
    // Has to come before the search, since selected_ points into this list.
    FromJson(*list, locales_, kLocales);
    for (const std::string_view identifier : wanted)
        if (!selected_) selected_ = find(identifier);
    if (!selected_) selected_ = find(kFallback);
}

Texts::~Texts() = default;

const Locale* Texts::find(std::string_view identifier) const
{
    // "pt_BR.UTF-8" gives "pt"; without a separator the whole identifier remains.
    const std::string_view language = identifier.substr(0, identifier.find_first_of("-_."));
    for (const Locale& locale : locales_)
        if (locale.Identifier == identifier || locale.Identifier == language) return &locale;
    return nullptr;
}

void Texts::Select(const Locale& locale)
{
    if (&locale == selected_) return;
    selected_ = &locale;
    ++version_;
    if (Scene::exists()) LayOutAnew(scene().root());
    // Raised last, so that listeners already find the new selection and version.
    changed_.Raise();
}

std::string_view Texts::entry(std::string_view tableName, std::string_view key)
{
    for (const Locale* locale : {selected_, find(kFallback)}) {
        const Table& entries = table(*locale, tableName);
        if (const auto found = entries.find(key); found != entries.end()) return found->second;
    }
    // A key without an entry stands for itself, so this result lives only as long as the caller's
    // key.
    return key;
}

const Texts::Table& Texts::table(const Locale& locale, std::string_view name)
{
    std::string file = locale.Identifier + "/" + std::string(name);
    if (const auto known = tables_.find(file); known != tables_.end()) return known->second;
    // Entered before the file is read: a missing file leaves an empty table and isn't looked for
    // again.
    Table& table = tables_[file];
    if (const std::optional<std::string> text = readFile(assetPath("text/" + file + ".json")))
        FromJson(*text, table, "text/" + file + ".json");
    return table;
}

} // namespace host
