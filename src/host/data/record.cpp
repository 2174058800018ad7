/*
 * Turns records into JSON text and back through one interface, `Fields`, so that a record's
 * `Describe` serves both directions. The writer appends to a string as the calls come. The reader
 * walks a parsed document with a stack of levels, so it needs its calls in matching pairs: what is
 * entered or begun must be left or ended. Text is checked for depth and parsed before a reader
 * gets it. Configs take the same way once for each path and type, then come from a shared cache.
 */
#include "host/data/record.h"

#include "host/data/files.h"
#include "host/data/json.h"
#include "host/errors.h"

#include <charconv>
#include <typeindex>

namespace host {

namespace {

/// The length of the UTF-8 character beyond ASCII at the start of `text`, or 0 when there is none.
size_t CharacterLength(std::string_view text)
{
    // Past the end a byte reads as 0, which is no continuation byte, so a character that is cut
    // off gives 0.
    const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
    const auto follows = [&](size_t i) { return (byte(i) & 0xC0) == 0x80; };
    const uint8_t first = byte(0);
    if (first >= 0xC2 && first < 0xE0) return follows(1) ? 2 : 0;
    if (first >= 0xE0 && first < 0xF0) {
        // The second byte rules out overlong forms after 0xE0 and the surrogates U+D800 to U+DFFF
        // after 0xED.
        if ((first == 0xE0 && byte(1) < 0xA0) || (first == 0xED && byte(1) >= 0xA0)) return 0;
        return follows(1) && follows(2) ? 3 : 0;
    }
    if (first >= 0xF0 && first < 0xF5) {
        // After 0xF0 this rules out overlong forms, after 0xF4 everything above U+10FFFF.
        if ((first == 0xF0 && byte(1) < 0x90) || (first == 0xF4 && byte(1) >= 0x90)) return 0;
        return follows(1) && follows(2) && follows(3) ? 4 : 0;
    }
    return 0;
}

/// The length of the part at the start of `text` that can stand in JSON as it is.
size_t PlainLength(std::string_view text)
{
    const auto isPlain = [](uint8_t c) { return c >= 0x20 && c < 0x80 && c != '"' && c != '\\'; };
    size_t length = 0;
    // Runs of ASCII and single longer characters take turns until neither fits: at a quote, a
    // backslash, a control character, a broken byte or the end.
    for (;;) {
        while (length < text.size() && isPlain(text[length])) ++length;
        const size_t character = CharacterLength(text.substr(length));
        if (character == 0) return length;
        length += character;
    }
}

// Appends straight to the caller's string, which must outlive the writer. Commas follow from the
// last character written or from the item's index.
class JsonWriter final : public Fields {
public:
    JsonWriter(std::string& out, EnumStyle style) : out_(out), style_(style) {}

    bool isReading() const override { return false; }
    bool isStrict() const override { return false; }
    void Fail(const std::string& reason) const override { throw DataError(reason); }

    using Fields::Value;
    void Value(bool& value) override { out_ += value ? "true" : "false"; }
    void Value(int64_t& value) override { Number(value); }
    void Value(double& value) override { Real(value); }
    void Value(float& value) override { Real(value); }
    void Value(std::string& value) override { Text(value); }

protected:
    bool Enter(std::string_view name, bool) override
    {
        // Only a record that has just begun ends in '{', since a text value ends in its quote.
        // After `{"a":1` the next member gets a comma.
        if (out_.back() != '{') out_ += ',';
        Text(name);
        out_ += ':';
        return true;
    }
    void Leave() override {}
    void BeginRecord() override { out_ += '{'; }
    void EndRecord() override { out_ += '}'; }
    void BeginList(size_t&) override { out_ += '['; }
    void Item(size_t index) override
    {
        if (index > 0) out_ += ',';
    }
    void EndList() override { out_ += ']'; }
    bool Null(bool isNull) override
    {
        if (isNull) out_ += "null";
        return isNull;
    }
    void EnumValue(int64_t& value, std::span<const EnumEntry> entries) override
    {
        if (style_ == EnumStyle::Name)
            for (const EnumEntry& entry : entries)
                if (entry.value == value) return Text(entry.name);
        Number(value);
    }
    void TypeName(std::string& name) override
    {
        Enter("$type", true);
        Text(name);
    }
    std::vector<std::string> keys() const override { return {}; }
    std::optional<std::string> assetName() const override { return {}; }

private:
    template <class T>
    void Number(T value)
    {
        // Room for the longest results: 20 characters for an `int64_t`, 24 for a `double` in its
        // shortest exact form.
        char text[32];
        out_.append(text, std::to_chars(text, text + sizeof text, value).ptr);
    }
    // JSON has no infinities or NaN, so they become the texts that `JsonReader` accepts as
    // numbers. A `float` keeps its type down to `Number`: 0.1f gives 0.1, not the longer digits of
    // its `double`.
    template <class T>
    void Real(T value)
    {
        if (value == 0 && std::signbit(value))
            out_ += "-0.0"; // "-0" would be read as a whole number
        else if (std::isfinite(value))
            Number(value);
        else
            out_ += std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
    }
    void Text(std::string_view text)
    {
        out_ += '"';
        // Each round copies a plain run, perhaps an empty one, and escapes one byte, so the loop
        // always advances. A three-byte character cut after two bytes becomes two U+FFFD.
        while (!text.empty()) {
            const size_t plain = PlainLength(text);
            out_ += text.substr(0, plain);
            text.remove_prefix(plain);
            if (text.empty()) break;
            Escape(uint8_t(text[0]));
            text.remove_prefix(1);
        }
        out_ += '"';
    }
    void Escape(uint8_t c)
    {
        if (c >= 0x80) {
            out_ += "\uFFFD"; // no reader would accept a document with a broken character
        } else if (c == '"' || c == '\\') {
            out_ += '\\';
            out_ += char(c);
        } else if (c == '\n') {
            out_ += "\\n";
        } else {
            out_ += "\\u00";
            out_ += char('0' + (c >> 4));
            out_ += "0123456789abcdef"[c & 15];
        }
    }

    std::string& out_;
    EnumStyle style_;
};

bool EqualIgnoringCase(std::string_view a, std::string_view b)
{
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

// `path_` leads from the root to the current value. Its levels only point into the document and at
// the callers' names, so both must stay alive while a level is in use.
class JsonReader final : public Fields {
public:
    JsonReader(const Json& value, std::string place, Reading reading) : place_(std::move(place)), reading_(reading)
    {
        path_.push_back({&value, {}});
    }
    JsonReader(std::unique_ptr<const Json> document, std::string place, Reading reading)
        : JsonReader(*document, std::move(place), reading)
    {
        // Moving the `unique_ptr` leaves the `Json` where it is, so the pointer that the first
        // constructor took stays valid.
        document_ = std::move(document);
    }

    bool isReading() const override { return true; }
    bool isStrict() const override { return reading_ == Reading::Asset; }
    void Fail(const std::string& reason) const override
    {
        std::string text = place_;
        std::string member;
        // The root has no name and adds nothing. The third entry of `Costs` gives "place:
        // Costs[2]: reason".
        for (const Level& level : path_) {
            if (!level.name.empty()) {
                if (!member.empty()) member += '.';
                member += level.name;
            }
            if (level.item) ((member += '[') += std::to_string(level.index)) += ']';
        }
        if (!text.empty()) text += ": ";
        if (!member.empty()) text += member + ": ";
        throw DataError(text + reason);
    }

    using Fields::Value;
    void Value(bool& value) override
    {
        if (isDefault()) return;
        if (!at().is_boolean()) Fail("expected true or false");
        value = at().get<bool>();
    }
    void Value(int64_t& value) override
    {
        if (isDefault()) return;
        if (at().is_number_float()) {
            const double number = at().get<double>();
            // 3.0 counts as 3, while 2.5 fails. The bound must come before the cast, which is
            // undefined for a `double` of 2^63 or more.
            if (number != std::floor(number) || std::abs(number) >= 0x1p63) Fail("expected a whole number");
            value = int64_t(number);
            return;
        }
        if (!at().is_number_integer()) Fail("expected a whole number");
        // From 2^63 up, `get<int64_t>` would wrap to a negative number.
        if (at().is_number_unsigned() && at().get<uint64_t>() > uint64_t(INT64_MAX)) Fail("out of range");
        value = at().get<int64_t>();
    }
    void Value(double& value) override
    {
        if (isDefault()) return;
        if (at().is_number())
            value = at().get<double>();
        else if (at() == "Infinity")
            value = HUGE_VAL;
        else if (at() == "-Infinity")
            value = -HUGE_VAL;
        else if (at() == "NaN")
            value = NAN;
        else
            Fail("expected a number");
    }
    void Value(float& value) override
    {
        // Null in a saved document leaves `wide` alone, so it must start from the present value
        // for the field to keep it.
        double wide = value;
        Value(wide);
        value = float(wide);
    }
    void Value(std::string& value) override
    {
        if (at().is_string())
            value = at().get_ref<const std::string&>();
        else if (at().is_null())
            value.clear();
        else
            Fail("expected a text");
    }

protected:
    bool Enter(std::string_view name, bool required) override
    {
        Level& record = path_.back();
        if (record.value->is_null()) return false;
        const auto& members = record.value->get_ref<const Json::object_t&>();
        // `next` and `seen` are set before `push_back`, which may move the levels and leave
        // `record` dangling.
        const auto enter = [&](size_t i) {
            record.next = i + 1;
            if (!record.seen.empty()) record.seen[i] = true;
            path_.push_back({&members.begin()[i].second, name});
            return true;
        };
        // Members mostly come in the order of the record.
        for (size_t n = 0, i = record.next; n < members.size(); ++n, ++i) {
            // The search wraps round: with three members and `next` at 2 it tries 2, 0, 1.
            if (i >= members.size()) i = 0;
            if (members.begin()[i].first == name) return enter(i);
        }
        // Runs only when no exact name fits, so of `name` and `Name` the exact one wins.
        if (reading_ == Reading::Saved) {
            for (size_t i = 0; i < members.size(); ++i)
                if (EqualIgnoringCase(members.begin()[i].first, name)) return enter(i);
        }
        if (required && isStrict()) Fail("\"" + std::string(name) + "\" is missing");
        return false;
    }
    void Leave() override { path_.pop_back(); }
    void BeginRecord() override
    {
        if (isDefault()) return;
        if (!at().is_object()) Fail("expected an object");
        // Saved documents leave `seen` empty, which turns off the check for unknown members in
        // `EndRecord`.
        if (reading_ != Reading::Saved) path_.back().seen.assign(at().size(), false);
    }
    void EndRecord() override
    {
        const std::vector<bool>& seen = path_.back().seen;
        const auto unknown = std::ranges::find(seen, false);
        if (unknown == seen.end()) return;
        const auto& members = at().get_ref<const Json::object_t&>();
        Fail("unknown member \"" + members.begin()[unknown - seen.begin()].first + "\"");
    }
    void BeginList(size_t& size) override
    {
        if (!isDefault() && !at().is_array()) Fail("expected a list");
        // Taken before the push, after which `at` has no value until `Item` sets one. Null has
        // size 0, so a saved null reads as an empty list.
        size = at().size();
        path_.push_back({nullptr, {}});
    }
    void Item(size_t index) override
    {
        // The list lies one level below the top. Replacing the whole top level also clears `next`
        // and `seen` of the previous item.
        const Json& list = *path_[path_.size() - 2].value;
        path_.back() = {&list[index], {}, true, index};
    }
    void EndList() override { path_.pop_back(); }
    bool Null(bool) override { return at().is_null(); }
    void EnumValue(int64_t& value, std::span<const EnumEntry> entries) override
    {
        // Numbers aren't checked against the entries; names must match exactly, case included.
        if (!at().is_string()) return Value(value);
        const std::string& name = at().get_ref<const std::string&>();
        for (const EnumEntry& entry : entries)
            if (entry.name == name) {
                value = entry.value;
                return;
            }
        Fail("unknown value \"" + name + "\"");
    }
    void TypeName(std::string& name) override
    {
        // `Enter` throws by itself only in strict reading, so other kinds need this check.
        // Entering also marks the member as seen, or `EndRecord` would call it unknown.
        if (!Enter("$type", true)) Fail("\"$type\" is missing");
        Value(name);
        Leave();
    }
    std::vector<std::string> keys() const override
    {
        std::vector<std::string> keys;
        if (at().is_object())
            for (const auto& [key, value] : at().get_ref<const Json::object_t&>()) keys.push_back(key);
        return keys;
    }
    std::optional<std::string> assetName() const override
    {
        if (!at().is_string()) return {};
        return at().get<std::string>();
    }

private:
    struct Level {
        const Json* value;
        std::string_view name;
        bool item = false;
        size_t index = 0;
        size_t next = 0;             // where to look for the next member
        std::vector<bool> seen = {}; // which members the record has read; empty when it needn't know all
    };

    const Json& at() const { return *path_.back().value; }
    bool isDefault() const { return reading_ == Reading::Saved && at().is_null(); }

    std::unique_ptr<const Json> document_;
    std::string place_;
    Reading reading_;
    std::vector<Level> path_;
};

} // namespace

std::optional<Color> ParseColor(std::string_view text)
{
    uint32_t rgba = 0;
    const char* end = text.data() + text.size();
    // The length comes first, so `text[0]` exists. `from_chars` stops at the first character that
    // isn't a hex digit, so reaching `end` proves that all were read.
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
        std::from_chars(text.data() + 1, end, rgba, 16).ptr != end)
        return {};
    // "#FF800080" gives 0xFF800080: the upper 24 bits are the colour FF8000, the low byte is alpha
    // 128/255, about 0.5.
    return text.size() == 7 ? Color::Hex(rgba) : Color::Hex(rgba >> 8, float(rgba & 255) / 255);
}

void Fields::Value(Color& value)
{
    // Clamping keeps each channel to two digits, so nine characters and the final zero fit
    // `buffer`. 0.5 gives 127.5, rounded to 128 and written as 80.
    const auto channel = [](float c) { return int(std::lround(std::clamp(c, 0.f, 1.f) * 255)); };
    char buffer[10];
    const int alpha = channel(value.a);
    std::snprintf(buffer, sizeof buffer, alpha == 255 ? "#%02X%02X%02X" : "#%02X%02X%02X%02X", channel(value.r),
                  channel(value.g), channel(value.b), alpha);
    std::string text = buffer;
    Value(text);
    if (!isReading()) return;
    const std::optional<Color> parsed = ParseColor(text);
    if (!parsed) Fail("expected a colour like \"#RRGGBB\"");
    value = *parsed;
}

void Fields::Value(Vec2& value)
{
    // Starting from the present values lets a saved list with one number change `x` and keep `y`.
    // An asset must give exactly two.
    float pair[] = {value.x, value.y};
    Value(pair);
    value = {pair[0], pair[1]};
}

int64_t Fields::IntegerKey(const std::string& text) const
{
    int64_t value = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // "12a" stops early; an empty text or a number beyond 64 bits sets `error`.
    if (error != std::errc() || stop != end) Fail("unknown key \"" + text + "\"");
    return value;
}

namespace {

/// Documents are read recursively: a deeper one could overflow the stack.
constexpr int kDeepest = 200;

bool IsTooDeep(std::string_view text)
{
    int depth = 0;
    bool isText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') isText = !isText;
        if (isText) {
            // Skips the character after a backslash, so an escaped quote doesn't end the text.
            // Brackets inside texts don't count.
            i += c == '\\';
            continue;
        }
        if ((c == '[' || c == '{') && ++depth > kDeepest) return true;
        if (c == ']' || c == '}') --depth;
    }
    return false;
}

} // namespace

Json ParseJson(std::string_view text, std::string_view name)
{
    if (IsTooDeep(text)) throw DataError((name.empty() ? "" : std::string(name) + ": ") + "nested too deeply");
    try {
        return Json::parse(text);
    } catch (const Json::exception& error) {
        std::string_view reason = error.what();
        // The library's messages start with a kind, as in "[json.exception.parse_error.101] ";
        // only what follows is kept.
        if (const size_t kind = reason.find("] "); kind != reason.npos) reason.remove_prefix(kind + 2);
        throw DataError((name.empty() ? std::string() : std::string(name) + ": ") + std::string(reason));
    }
}

std::unique_ptr<Fields> WriteJson(std::string& out, EnumStyle style)
{
    return std::make_unique<JsonWriter>(out, style);
}

std::unique_ptr<Fields> ReadJson(std::string_view text, std::string_view assetName)
{
    return std::make_unique<JsonReader>(std::make_unique<const Json>(ParseJson(text, assetName)),
                                        std::string(assetName), assetName.empty() ? Reading::Saved : Reading::Asset);
}

std::unique_ptr<Fields> ReadJson(const Json& value, std::string place, Reading reading)
{
    // The reader only points to `value`, which must outlive it.
    return std::make_unique<JsonReader>(value, std::move(place), reading);
}

std::shared_ptr<const void> LoadedConfig(std::string_view name, const std::type_info& type,
                                         std::shared_ptr<void> (*read)(std::string_view text, std::string_view name))
{
    // Assets never change, and their users may outlive an engine.
    static std::map<std::pair<std::filesystem::path, std::type_index>, std::shared_ptr<const void>> loaded;

    const std::string assetName = "assets/config/" + std::string(name) + ".json";
    // The entry goes in empty before the reading, because `read` may load further configs through
    // this function. A chain that comes back to the same path and type finds the empty entry and
    // fails instead of recursing without end. Map iterators survive those insertions, so `entry`
    // stays valid.
    const auto [entry, isNew] = loaded.try_emplace({AssetPath("config/" + std::string(name) + ".json"), type});
    if (!isNew) {
        if (!entry->second) throw DataError(assetName + ": contains itself");
        return entry->second;
    }
    try {
        const std::optional<std::string> text = ReadFile(entry->first.first);
        if (!text) throw DataError(assetName + ": no such file");
        return entry->second = read(*text, assetName);
    } catch (...) {
        // An empty entry left behind would make the next call report that the config contains
        // itself. Once it is erased, that call tries the file again.
        loaded.erase(entry);
        throw;
    }
}

} // namespace host
