// Text key: a text that a designer chose.
#pragma once

#include "app/translate.h"

/// An entry of one of the tables in assets/text: "Units/Crock" in an asset. Without a table it is a name that all
/// languages share.
struct TextKey {
    std::string Table;
    std::string Key;

    /// In the player's language.
    template <class... Values>
    std::string Text(const Values&... values) const
    {
        return Table.empty() ? Key : Translate(Table, Key, values...);
    }
    bool operator==(const TextKey&) const = default;
};

void DescribeValue(host::Fields& fields, TextKey& text);
