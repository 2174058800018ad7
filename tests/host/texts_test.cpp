/*
 * Checks how texts are formatted, which language is chosen and how missing entries are replaced.
 * The fixture writes a small set of language files and points the global asset folder at it, so
 * the tests don't depend on the real translations. Selecting a language is remembered through the
 * preferences and announced to listeners. The last test leaves the fixture aside and compares the
 * program's own language files with the English ones.
 */
#include "host/language/texts.h"

#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/log.h"
#include "host/scene/scene.h"

#include <gtest/gtest.h>
#include <set>

namespace host {
namespace {

TEST(Format, PutsValuesInTheirPlaces)
{
    EXPECT_EQ(Format("{0}/{1}", 3, 20), "3/20");
    EXPECT_EQ(Format("{1} {0} {1}", "a", std::string("b")), "b a b");
    EXPECT_EQ(Format("{{{0}}}", int64_t(-7'000'000'000)), "{-7000000000}");
    EXPECT_EQ(Format("{0} {1} {2}", 100000.0, 0.1f, 2.5), "100000 0.1 2.5");
    // A text with one faulty place comes back whole, without filling the good ones: "a {0} {"
    // stays as it is. "{1}" is faulty here because there is just one value.
    for (const std::string_view broken : {"{0", "0}", "{x}", "{1}", "{-1}", "{0:P0}", "{", "a {0} {"})
        EXPECT_EQ(Format(broken, 5), broken);
}

struct TextsTest : testing::Test {
    TextsTest()
    {
        const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "texts_test";
        std::filesystem::create_directories(folder / "text/en");
        std::filesystem::create_directories(folder / "text/de");
        WriteFile(folder / "text/locales.json", R"([{"Identifier": "en", "NativeName": "English"},
            {"Identifier": "de", "NativeName": "Deutsch", "DecimalPoint": ","}])");
        WriteFile(folder / "text/en/General.json", R"({"BattleX": "Battle {0}", "Only": "Only here"})");
        WriteFile(folder / "text/de/General.json", R"({"BattleX": "Kampf {0}"})");
        SetAssetFolder(folder);
    }
    // The asset folder outlives the test, so it must be set back; the test of the real language
    // files further down reads from it.
    ~TextsTest() override { SetAssetFolder(bakedAssets()); }

    Log log;
    Scene scene;
};

TEST_F(TextsTest, TakesTheDevicesLanguageUntilOneIsSelected)
{
    Preferences preferences;
    EXPECT_EQ(Texts("fr").selected().Identifier, "en");
    EXPECT_EQ(Texts("").FindLocale("fr"), nullptr);
    Texts texts("de_AT");
    EXPECT_EQ(texts.selected().NativeName, "Deutsch");
    texts.Select(*texts.FindLocale("en"));
    // The earlier selection is kept in the preferences and wins over the device's language, even
    // in a newly made Texts.
    EXPECT_EQ(Texts("de").selected().Identifier, "en");
}

TEST_F(TextsTest, SpeaksTheDesktopsLanguageWhateverTheCountry)
{
    WriteFile(AssetPath("text/locales.json"), R"([{"Identifier": "en", "NativeName": "English"},
        {"Identifier": "es", "NativeName": "Español"}, {"Identifier": "fr", "NativeName": "Français"},
        {"Identifier": "pl", "NativeName": "Polski"}, {"Identifier": "pt", "NativeName": "Português"}])");
    Preferences preferences;
    const std::pair<const char*, const char*> desktops[] = {
        {"es_MX", "es"},      {"fr_CA.UTF-8", "fr"}, {"pl_PL.UTF-8", "pl"},
        {"pt_PT@euro", "pt"}, {"pt_BR.utf8", "pt"},  {"fil_PH", "en"},
        {"C.UTF-8", "en"},    {"POSIX", "en"},       {"", "en"}};
    unsetenv("LANGUAGE");
    for (const auto& [desktop, spoken] : desktops) {
        setenv("LANG", desktop, 1);
        EXPECT_EQ(Texts(Device().language).selected().Identifier, spoken) << desktop;
    }
}

TEST_F(TextsTest, FallsBackToEnglishThenToTheKey)
{
    Texts texts("de");
    EXPECT_EQ(texts.Translate("General", "BattleX", 3), "Kampf 3");
    // The decimal point comes from the locale's entry in locales.json, where German has a comma.
    EXPECT_EQ(texts.Translate("General", "BattleX", 1.5), "Kampf 1,5");
    EXPECT_EQ(texts.Translate("General", "Only"), "Only here");
    EXPECT_EQ(texts.Translate("General", "Missing"), "Missing");
    EXPECT_EQ(texts.Translate("Missing", "Key"), "Key");
    WriteFile(AssetPath("text/locales.json"), R"([{"Identifier": "de", "NativeName": "Deutsch"}])");
    EXPECT_THROW(Texts{"de"}, DataError) << "English must be there, also for a German player";
}

TEST_F(TextsTest, CallsListenersUntilTheyAreDestroyed)
{
    Texts texts("de");
    Object& view = Object::Create("View");
    std::string title;
    texts.changed().Listen(view, [&] { title = texts.Translate("General", "BattleX", 3); });
    texts.Select(*texts.FindLocale("en"));
    EXPECT_EQ(title, "Battle 3");
    view.Destroy();
    // With its object destroyed the listener is gone, so the title isn't changed to "Kampf 3".
    texts.Select(*texts.FindLocale("de"));
    EXPECT_EQ(title, "Battle 3");
}

using Table = std::map<std::string, std::string>;

Table ReadTable(const std::filesystem::path& file)
{
    Table table;
    FromJson(*ReadFile(file), table, file.string());
    return table;
}

/// "{0}", "{1}" …
std::set<std::string> PlacesOf(const std::string& text)
{
    std::set<std::string> places;
    // Takes three characters from each brace, enough for places with one digit. As a set, the
    // result ignores order and repetition, so a translation may turn "{0} of {1}" around.
    for (size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1)) places.insert(text.substr(at, 3));
    return places;
}

TEST(TextAssets, HaveThePlaceholdersOfTheEnglishTextInAllLanguages)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(AssetPath("text"))) {
        // Skips what lies directly in the text folder: the list of locales and the language
        // folders themselves, which the iterator also visits.
        if (entry.path().parent_path() == AssetPath("text")) continue;
        const std::string file = entry.path().filename(), name = entry.path().parent_path().filename() / file;
        const Table english = ReadTable(AssetPath("text/en/" + file)), table = ReadTable(entry.path());
        // German must be complete: with equal counts and each key found in English below, both
        // have the same keys. Other languages may lack entries.
        if (name.starts_with("de/")) {
            EXPECT_EQ(english.size(), table.size()) << name;
        }
        for (const auto& [key, text] : table) {
            const auto original = english.find(key);
            // Must stop the test here, since the next line would read through the end iterator.
            ASSERT_NE(original, english.end()) << name << ": " << key;
            EXPECT_EQ(PlacesOf(original->second), PlacesOf(text)) << name << ": " << key;
        }
    }
}

} // namespace
} // namespace host
