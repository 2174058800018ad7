// ComplaintOf: the error that a broken configuration causes.
#pragma once

#include "host/data/record.h"
#include "host/errors.h"

/// Replaces the first `before` in the JSON by `after` and reads it.
template <class Config>
std::string ComplaintOf(std::string json, std::string_view name, std::string_view before, std::string_view after)
{
    json.replace(json.find(before), before.size(), after);
    try {
        Config config;
        host::FromJson(json, config, name);
    } catch (const host::DataError& error) {
        return error.what();
    }
    return "nothing";
}
