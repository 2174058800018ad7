// The JSON library, for the few sources that look into documents without a record. Too large for headers.
#pragma once

#include "host/data/record.h"

#include <nlohmann/json.hpp>

namespace host {

using Json = nlohmann::ordered_json;

/// Throws a DataError with the name and the place of the first fault.
Json ParseJson(std::string_view text, std::string_view name);

enum class Reading {
    Asset,    ///< any member too many or too few is an error
    Settings, ///< members may be missing, unknown ones are an error
    Saved,    ///< tolerant
};

/// Reads records from a part of a document, which must outlive the reader. `place` begins its error messages.
std::unique_ptr<Fields> ReadJson(const Json& value, std::string place, Reading reading);

} // namespace host
