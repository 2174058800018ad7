// Format: texts with places for values: Format("{0}/{1}", count, 20).
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

namespace host {

/// A whole number, a fraction or a text.
class FormatValue {
public:
    FormatValue(std::integral auto number) : value_(int64_t(number)) {}
    FormatValue(float number) : value_(number) {}
    FormatValue(double number) : value_(number) {}
    FormatValue(std::string_view text) : value_(text) {}
    FormatValue(const std::string& text) : value_(std::string_view(text)) {}
    FormatValue(const char* text) : value_(std::string_view(text)) {}

    void AppendTo(std::string& out, char decimalPoint) const;

private:
    std::variant<int64_t, float, double, std::string_view> value_;
};

/// "{{" and "}}" are braces. A pattern with a broken place, or one without a value, stays as it is.
std::string FormatValues(std::string_view pattern, std::initializer_list<FormatValue> values, char decimalPoint = '.');

template <class... Values>
std::string Format(std::string_view pattern, const Values&... values)
{
    return FormatValues(pattern, {FormatValue(values)...});
}

} // namespace host
