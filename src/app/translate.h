// Translate: a text of assets/text in the player's language.
#pragma once

#include "host/language/texts.h"

template <class... Values>
std::string Translate(std::string_view table, std::string_view key, const Values&... values)
{
    return host::texts().Translate(table, key, values...);
}

/// Named as in assets: "General/Collect".
inline std::string Translate(std::string_view path) { return host::texts().Translate(path); }
