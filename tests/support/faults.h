// A test fails when the game logs an error or an exception that the test doesn't expect.
#pragma once

#include <string>

/// An error with this text must be logged before the test ends.
void ExpectError(std::string text);
/// Errors with this text may be logged.
void AllowError(std::string text);
