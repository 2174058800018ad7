/*
 * Writes described structs to JSON and reads them back. A type lists its members once in Describe,
 * and that list serves both directions. Reading is tolerant for saved documents and strict when an
 * asset name is passed, and then errors begin with that name. The sample types combine enums,
 * lists, an optional, a polymorphic pointer, a map and an array to exercise this.
 */
#include "host/data/record.h"

#include "host/data/json.h"
#include "host/errors.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using host::Fields;

enum class Metal { Iron = 2, Gold = 7 };
// The unnamed argument only picks the overload for this enum. The table is static, so the returned
// span stays valid after the call.
std::span<const host::EnumEntry> EnumEntries(Metal)
{
    static constexpr host::EnumEntry kEntries[] = {{"Iron", 2}, {"Gold", 7}};
    return kEntries;
}

struct Coin {
    Metal Kind = Metal::Iron;
    double Value = 1;
    void Describe(Fields& f) { f("Kind", Kind)("Value", Value); }
};

// The virtual destructor is needed because a chest deletes its prize through a pointer to this
// base.
struct Reward {
    virtual ~Reward() = default;
    virtual void Describe(Fields&) = 0;
    static std::span<const host::Variant<Reward>> Variants();
};
struct GemReward : Reward {
    int32_t Amount = 0;
    void Describe(Fields& f) override { f("Amount", Amount); }
};
struct CardReward : Reward {
    std::string Card;
    void Describe(Fields& f) override { f("Card", Card); }
};
// The names given here are the ones that "$type" holds in the JSON. The table names both
// subclasses and so has to follow them.
std::span<const host::Variant<Reward>> Reward::Variants()
{
    using Kind = host::Variant<Reward>;
    static constexpr Kind kVariants[] = {Kind::Of<GemReward>("GemReward"), Kind::Of<CardReward>("CardReward")};
    return kVariants;
}

struct Chest {
    std::string Name = "chest";
    bool Open = false;
    int32_t Count = 3;
    std::vector<Coin> Coins;
    std::optional<float> Weight;
    std::unique_ptr<Reward> Prize;
    std::map<Metal, int64_t> Seen;
    host::Vec2 Place;
    int32_t Six[2] = {};
    host::Color Tint;
    std::string Note;
    void Describe(Fields& f)
    {
        // The third argument of Note is its default: a value equal to it isn't written, and even a
        // strict document may leave the member out.
        f("Name", Name)("Open", Open)("Count", Count)("Coins", Coins)("Weight", Weight)("Prize", Prize)("Seen", Seen)(
            "Place", Place)("Six", Six)("Tint", Tint)("Note", Note, "");
    }
};

// Returns the error text, or an empty string if reading succeeds. Without an asset name the
// tolerant reading applies, with one the strict reading.
std::string ErrorOf(std::string_view text, std::string_view asset = {})
{
    try {
        Chest chest;
        host::FromJson(text, chest, asset);
    } catch (const host::DataError& error) {
        return error.what();
    }
    return {};
}

TEST(Record, SurvivesWritingAndReading)
{
    Chest chest;
    chest.Name = "a \"b\"\\\n\x01 ü";
    chest.Coins = {{Metal::Gold, 0.1}, {Metal::Iron, 1e300}};
    chest.Weight = 0.1f;
    auto gems = std::make_unique<GemReward>();
    gems->Amount = -5;
    chest.Prize = std::move(gems);
    chest.Seen = {{Metal::Gold, INT64_MIN}};
    chest.Place = {1.5f, -2};
    chest.Six[1] = 9;
    // The alpha becomes a fourth byte in the text: 0.2 * 255 = 51, which is 33 in hexadecimal.
    chest.Tint = host::Color::Hex(0x102030, 0.2f);
    const std::string text = host::ToJson(chest);
    EXPECT_EQ(text, R"({"Name":"a \"b\"\\\n\u0001 ü","Open":false,"Count":3,"Coins":[{"Kind":"Gold","Value":0.1},)"
                    R"({"Kind":"Iron","Value":1e+300}],"Weight":0.1,"Prize":{"$type":"GemReward","Amount":-5},)"
                    R"("Seen":{"Gold":-9223372036854775808},"Place":[1.5,-2],"Six":[0,9],"Tint":"#10203033"})");
    Chest copy;
    host::FromJson(text, copy, "chest.json");
    EXPECT_EQ(host::ToJson(copy), text);
    EXPECT_NE(host::ToJson(chest, host::EnumStyle::Number).find(R"([{"Kind":7,)"), std::string::npos);
    // The copy already holds two coins, so equal text also shows that a list is replaced and not
    // appended to.
    host::FromJson(host::ToJson(chest, host::EnumStyle::Number), copy);
    EXPECT_EQ(host::ToJson(copy), text);
}

TEST(Record, KeepsNumbersThatJsonLacks)
{
    std::vector<double> numbers{HUGE_VAL, -HUGE_VAL, NAN, -0.0, 4.990000237012282, 5e-324};
    const std::string text = host::ToJson(numbers);
    EXPECT_EQ(text, R"(["Infinity","-Infinity","NaN",-0.0,4.990000237012282,5e-324])");
    std::vector<double> copy;
    host::FromJson(text, copy);
    // Texts are compared because NaN is unequal to itself, while -0.0 equals 0.0 and would hide a
    // lost sign.
    EXPECT_EQ(host::ToJson(copy), text);
}

TEST(Record, ReplacesInvalidCharacters)
{
    // In turn: a byte that UTF-8 never uses, a cut two-byte sequence, a surrogate, a cut four-byte
    // sequence, an overlong slash and a lone continuation byte.
    for (const std::string_view broken : {"a\xff", "a\xc3", "a\xed\xa0\x80", "a\xf0\x9f", "\xc0\xaf", "\x80"}) {
        std::string text(broken), copy;
        host::FromJson(host::ToJson(text), copy);
        EXPECT_NE(copy.find("\uFFFD"), std::string::npos);
    }
}

TEST(Record, ReadsSavedDocumentsWithTolerance)
{
    Chest chest;
    chest.Prize = std::make_unique<GemReward>();
    // An unknown member is skipped, "count" matches Count, 12.0 passes as a whole number and a
    // short array is accepted. A null empties a member and doesn't bring back its default: Name
    // becomes "" and not "chest".
    host::FromJson(R"({"Later": {"x": []}, "count": 12.0, "Open": null, "Six": [4], "Coins": null, "Name": null,
                       "Prize": null, "Place": null, "Seen": null})",
                   chest);
    EXPECT_EQ(chest.Count, 12);
    EXPECT_EQ(chest.Six[0], 4);
    EXPECT_EQ(chest.Name, "");
    EXPECT_EQ(chest.Prize, nullptr);
    EXPECT_EQ(ErrorOf(R"({"Coins": [{}, {"Value": true}]})"), "Coins[1].Value: expected a number");
    EXPECT_EQ(ErrorOf(R"({"Count": 3000000000})"), "Count: out of range");
    EXPECT_EQ(ErrorOf(R"({"Count": 1e30})"), "Count: expected a whole number");
    EXPECT_EQ(ErrorOf(R"({"Count": 18446744073709551615})"), "Count: out of range");
    EXPECT_EQ(ErrorOf("[1"), "parse error at line 1, column 3: syntax error while parsing array - unexpected end of "
                             "input; expected ']'");
}

TEST(Record, NamesThePlaceOfAFaultInAnAsset)
{
    const std::string good = R"({"Name":"","Open":false,"Count":3,"Coins":[{"Kind":"Gold","Value":1}],"Weight":null,)"
                             R"("Prize":{"$type":"CardReward","Card":"x"},"Seen":{"Gold":1},"Place":[1,2],"Six":[1,2],)"
                             R"("Tint":"#ffffff"})";
    EXPECT_EQ(ErrorOf(good, "a.json"), "");
    const struct {
        std::string_view from, to, error;
    } cases[] = {
        {R"("Open":false,)", "", R"(a.json: "Open" is missing)"},
        {R"("Value":1)", R"("Value":1,"Colour":2)", R"(a.json: Coins[0]: unknown member "Colour")"},
        {R"("Kind":"Gold")", R"("Kind":"Tin")", R"(a.json: Coins[0].Kind: unknown value "Tin")"},
        {"CardReward", "Cake", R"(a.json: Prize: unknown $type "Cake")"},
        {R"("Six":[1,2])", R"("Six":[1,2,3])", "a.json: Six: expected 2 entries"},
        {R"("Count":3)", R"("Count":null)", "a.json: Count: expected a whole number"},
        {R"({"Gold":1})", R"({"Silver":1})", R"(a.json: Seen: unknown key "Silver")"},
        {"#ffffff", "#fffffg", R"(a.json: Tint: expected a colour like "#RRGGBB")"},
    };
    // Each case changes one place in a document that is accepted as it stands. If the pattern
    // isn't found, replace throws, so a case can't go untested.
    for (const auto& [from, to, error] : cases) {
        std::string text = good;
        text.replace(text.find(from), from.size(), to);
        EXPECT_EQ(ErrorOf(text, "a.json"), error);
    }
}

// Settings may leave members out, as Kind is here, but an unknown name such as "Worth" is still an
// error.
TEST(Record, ReadsSettingsFromAPartOfADocument)
{
    const host::Json document = host::ParseJson(R"({"Coin": {"Value": 5}, "Bad": {"Worth": 5}})", "t.json");
    Coin coin;
    host::ReadJson(document["Coin"], "t.json: Coin", host::Reading::Settings)->Value(coin);
    EXPECT_EQ(coin.Value, 5);
    EXPECT_THROW(host::ReadJson(document["Bad"], "t.json: Bad", host::Reading::Settings)->Value(coin), host::DataError);
}

} // namespace
