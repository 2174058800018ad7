// Records describe themselves once. Reading and writing JSON, defaults and error messages come from that list:
//
//     struct EvolveConfig {
//         std::vector<double> Costs;
//         int32_t SkillPotionsOnEvolve = 0;
//         void Describe(host::Fields& f) { f("Costs", Costs)("SkillPotionsOnEvolve", SkillPotionsOnEvolve); }
//     };
#pragma once

#include "host/data/enum_names.h"
#include "host/math.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace host {

class Fields;

/// The record in assets/config/<name>.json, read once and shared. Throws when it is missing or broken.
template <class T>
std::shared_ptr<const T> LoadConfig(std::string_view name);

template <class T>
concept Described = requires(T& record, Fields& fields)
{
    record.Describe(fields);
};

/// A value with a text or number form of its own: void DescribeValue(Fields&, T&) beside the type.
template <class T>
concept DescribedValue = requires(T& value, Fields& fields)
{
    DescribeValue(fields, value);
};

/// A record that may be one of several classes: {"$type": "ClassName", …}. The base class gives a list of them,
/// static std::span<const host::Variant<Base>> Variants(), with entries host::Variant<Base>::Of<Class>("ClassName").
template <class Base>
struct Variant {
    std::string_view name;
    const std::type_info* type;
    std::unique_ptr<Base> (*make)();

    template <class T>
    static constexpr Variant Of(std::string_view name)
    {
        return {name, &typeid(T), []() -> std::unique_ptr<Base> { return std::make_unique<T>(); }};
    }
};
template <class T>
concept Polymorphic = requires
{
    T::Variants();
};

/// One pass over the fields of a record, reading into them or writing them down.
class Fields {
public:
    virtual ~Fields() = default;

    template <class T>
    Fields& operator()(std::string_view name, T& value)
    {
        if (Enter(name, true)) {
            Value(value);
            Leave();
        }
        return *this;
    }
    /// A member that even an asset may leave out; written only when it differs from `absent`.
    template <class T>
    Fields& operator()(std::string_view name, T& value, const std::type_identity_t<T>& absent)
    {
        if (!isReading() && value == absent) return *this;
        if (Enter(name, false)) {
            Value(value);
            Leave();
        }
        return *this;
    }

    /// A record that may be null, even in an asset.
    template <class P>
    Fields& OrNull(std::string_view name, P& record)
    {
        if (!Enter(name, true)) return *this;
        if (Null(record == nullptr))
            record = nullptr;
        else
            Value(record);
        Leave();
        return *this;
    }

    /// A list with exactly one entry for each value of an enumeration:
    ///     f.OneOfEach("Quests", Quests, &QuestConfig::Type);
    template <class Entry, NamedEnum E>
    Fields& OneOfEach(std::string_view name, std::vector<Entry>& list, E Entry::*value)
    {
        (*this)(name, list);
        for (const EnumEntry& each : EnumEntries(E{}))
            if (std::ranges::count(list, E(each.value), value) != 1)
                Fail(std::string(name) + " needs exactly one entry for " + std::string(each.name));
        return *this;
    }

    /// A list from which the game always takes something.
    template <class List>
    Fields& NotEmpty(std::string_view name, List& list)
    {
        (*this)(name, list);
        if (list.empty()) Fail(std::string(name) + " is empty");
        return *this;
    }

    /// Members that the document keeps one level deeper:
    ///     f.In("Config", [&] { f("Tasks", Tasks); });
    template <class Call>
    Fields& In(std::string_view name, Call describe)
    {
        if (!Enter(name, true)) return *this;
        BeginRecord();
        describe();
        EndRecord();
        Leave();
        return *this;
    }
    /// The member "$type" of records that are all of one class: the name stands for a value, the first one for 0.
    template <class E>
    Fields& Kind(E& value, std::span<const std::string_view> names)
    {
        std::string name = isReading() ? std::string() : std::string(names[size_t(value)]);
        TypeName(name);
        const auto found = std::find(names.begin(), names.end(), name);
        if (found == names.end()) Fail("unknown $type \"" + name + "\"");
        value = E(found - names.begin());
        return *this;
    }

    virtual bool isReading() const = 0;
    /// Assets are read strictly; what was saved or sent may be older or newer than the record.
    virtual bool isStrict() const = 0;
    /// Ends the reading with a DataError that names the asset, the place and this reason.
    [[noreturn]] virtual void Fail(const std::string& reason) const = 0;

    // One value, for types that describe themselves with DescribeValue.
    virtual void Value(bool& value) = 0;
    virtual void Value(int64_t& value) = 0;
    virtual void Value(double& value) = 0;
    virtual void Value(float& value) = 0; // shortest text that reads back as the same float
    virtual void Value(std::string& value) = 0;
    void Value(Color& value); // as ParseColor reads it
    void Value(Vec2& value);  // [x, y]

    template <std::integral T>
    requires(!std::same_as<T, bool> && !std::same_as<T, int64_t>) void Value(T& value)
    {
        int64_t wide = int64_t(value);
        Value(wide);
        value = T(wide);
        if (isReading() && int64_t(value) != wide) Fail("out of range");
    }
    template <class E>
    requires std::is_enum_v<E>
    void Value(E& value)
    {
        int64_t number = int64_t(value);
        if constexpr (NamedEnum<E>)
            EnumValue(number, EnumEntries(value));
        else
            Value(number);
        value = E(number);
    }
    template <DescribedValue T>
    void Value(T& value)
    {
        DescribeValue(*this, value);
    }
    template <Described T>
    void Value(T& record)
    {
        BeginRecord();
        record.Describe(*this);
        EndRecord();
    }
    template <class T>
    void Value(std::optional<T>& value)
    {
        if (Null(!value.has_value()))
            value.reset();
        else
            Value(value ? *value : value.emplace());
    }
    /// Another asset: its name, or the whole record where no other place uses it.
    template <class T>
    void Value(std::shared_ptr<const T>& asset)
    {
        if (const std::optional<std::string> name = assetName())
            asset = LoadConfig<T>(*name);
        else
            Owned(asset);
    }
    template <class T>
    requires(!std::is_const_v<T>) void Value(std::shared_ptr<T>& value) { Owned(value); }
    template <class T>
    void Value(std::unique_ptr<T>& value)
    {
        Owned(value);
    }
    template <class T>
    void Value(std::vector<T>& list)
    {
        size_t size = list.size();
        BeginList(size);
        if (isReading()) {
            list.clear();
            list.resize(size);
        }
        for (size_t i = 0; i < size; ++i) {
            Item(i);
            if constexpr (std::same_as<T, bool>) {
                bool flag = list[i];
                Value(flag);
                list[i] = flag;
            } else {
                Value(list[i]);
            }
        }
        EndList();
        // Code that goes through a saved list of records expects one in each entry.
        if constexpr (requires { list.front()->Describe(*this); })
            if (isReading() && !isStrict()) std::erase(list, nullptr);
    }
    template <class T>
    void Value(std::set<T>& set)
    {
        std::vector<T> list(set.begin(), set.end());
        Value(list);
        if (isReading()) set = {list.begin(), list.end()};
    }
    template <class T, size_t N>
    void Value(T (&list)[N])
    {
        size_t size = N;
        BeginList(size);
        if (size != N && isStrict()) Fail("expected " + std::to_string(N) + " entries");
        for (size_t i = 0; i < std::min(size, N); ++i) {
            Item(i);
            Value(list[i]);
        }
        EndList();
    }
    template <class K, class V, class Order>
    void Value(std::map<K, V, Order>& map)
    {
        Entries(map);
    }
    /// A map that keeps the order in which its entries came.
    template <class K, class V>
    void Value(std::vector<std::pair<K, V>>& map)
    {
        Entries(map);
    }

protected:
    /// False when reading and the record has no such member: the field keeps its value.
    virtual bool Enter(std::string_view name, bool required) = 0;
    virtual void Leave() = 0;
    virtual void BeginRecord() = 0;
    virtual void EndRecord() = 0;
    virtual void BeginList(size_t& size) = 0;
    virtual void Item(size_t index) = 0;
    virtual void EndList() = 0;
    /// Writing: writes null when `isNull`. Returns whether the value is null.
    virtual bool Null(bool isNull) = 0;
    virtual void EnumValue(int64_t& value, std::span<const EnumEntry> entries) = 0;
    /// The member "$type" of a polymorphic record.
    virtual void TypeName(std::string& name) = 0;
    virtual std::vector<std::string> keys() const = 0;        // of the object that is read
    virtual std::optional<std::string> assetName() const = 0; // the text that stands where a record could

private:
    template <class P>
    void Owned(P& value)
    {
        using T = typename P::element_type;
        if (Null(value == nullptr)) {
            if (isStrict()) Fail("it can't be null");
            value = nullptr;
            return;
        }
        if constexpr (Polymorphic<T>) {
            BeginRecord();
            std::string name;
            if (!isReading())
                for (const auto& variant : T::Variants())
                    if (*variant.type == typeid(*value)) name = variant.name;
            TypeName(name);
            if (isReading()) {
                value = nullptr;
                for (const auto& variant : T::Variants())
                    if (variant.name == name) value = variant.make();
                if (!value) Fail("unknown $type \"" + name + "\"");
            }
            value->Describe(*this);
            EndRecord();
        } else {
            if (!value) value = P(new std::remove_const_t<T>());
            Value(const_cast<std::remove_const_t<T>&>(*value));
        }
    }
    template <class M>
    void Entries(M& map)
    {
        using K = std::remove_const_t<typename M::value_type::first_type>;
        BeginRecord();
        if (isReading()) {
            map.clear();
            for (const std::string& text : keys()) {
                typename M::value_type::second_type value{};
                (*this)(text, value);
                map.insert(map.end(), {KeyFromText<K>(text), std::move(value)});
            }
        } else {
            for (auto& [key, value] : map) (*this)(TextFromKey(key), value);
        }
        EndRecord();
    }
    template <class K>
    K KeyFromText(const std::string& text) const
    {
        if constexpr (std::same_as<K, std::string>) {
            return text;
        } else if constexpr (NamedEnum<K>) {
            for (const EnumEntry& entry : EnumEntries(K{}))
                if (entry.name == text) return K(entry.value);
            return K(IntegerKey(text));
        } else {
            return K(IntegerKey(text));
        }
    }
    template <class K>
    static std::string TextFromKey(const K& key)
    {
        if constexpr (std::same_as<K, std::string>)
            return key;
        else if constexpr (NamedEnum<K>)
            return std::string(EnumName(key));
        else
            return std::to_string(int64_t(key));
    }
    int64_t IntegerKey(const std::string& text) const; // fails on anything but a whole number
};

/// "#RRGGBB" or "#RRGGBBAA"
std::optional<Color> ParseColor(std::string_view text);

/// Saved documents write enumerations by number, all others by name; both read either.
enum class EnumStyle { Name, Number };

template <class T>
std::string ToJson(const T& record, EnumStyle style = EnumStyle::Name);
/// With the name of an asset, any member too many or too few is an error. Without one, members that the text lacks
/// keep their values, unknown ones are skipped, and null stands for the default of a number, flag or enumeration.
template <class T>
void FromJson(std::string_view text, T& record, std::string_view assetName = {});

std::unique_ptr<Fields> WriteJson(std::string& out, EnumStyle style);
std::unique_ptr<Fields> ReadJson(std::string_view text, std::string_view assetName); // see json.h too

/// Each asset is loaded once for each type, and stays loaded.
std::shared_ptr<const void> LoadedConfig(std::string_view name, const std::type_info& type,
                                         std::shared_ptr<void> (*read)(std::string_view text, std::string_view name));

template <class T>
std::shared_ptr<const T> LoadConfig(std::string_view name)
{
    return std::static_pointer_cast<const T>(
        LoadedConfig(name, typeid(T), [](std::string_view text, std::string_view assetName) {
            auto record = std::make_shared<T>();
            FromJson(text, *record, assetName);
            return std::shared_ptr<void>(record);
        }));
}

template <class T>
std::string ToJson(const T& record, EnumStyle style)
{
    std::string out;
    WriteJson(out, style)->Value(const_cast<T&>(record));
    return out;
}
template <class T>
void FromJson(std::string_view text, T& record, std::string_view assetName)
{
    ReadJson(text, assetName)->Value(record);
}

} // namespace host
