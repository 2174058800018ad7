// Errors: what the rooms throw. The text of an argument's error is the argument's name.
#pragma once

#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

namespace host {

struct ArgumentError : std::invalid_argument {
    using invalid_argument::invalid_argument;
};
struct ArgumentNullError : ArgumentError {
    using ArgumentError::ArgumentError;
};
struct ArgumentOutOfRangeError : ArgumentError {
    using ArgumentError::ArgumentError;
};
struct InvalidOperationError : std::logic_error {
    using logic_error::logic_error;
};
struct NotImplementedError : std::logic_error {
    using logic_error::logic_error;
};
/// Several things that went wrong together.
struct AggregateError : std::runtime_error {
    AggregateError(const std::string& message, std::vector<std::exception_ptr> errors)
        : runtime_error(message),
          inner(std::move(errors))
    {}
    std::vector<std::exception_ptr> inner;
};
/// A file or message that isn't what it should be.
struct DataError : std::runtime_error {
    using runtime_error::runtime_error;
};

} // namespace host
