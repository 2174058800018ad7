// The pilot plays the game from a list of commands: for tests, tours and screenshots. See docs/pilot.md.
#pragma once

#include <istream>
#include <ostream>

namespace host {
struct Options;
} // namespace host

/// Answers each command with a line of JSON. False when one could not be done, or made the game log an error: nothing
/// after it runs.
bool RunPilot(const host::Options& options, std::istream& script, std::ostream& answers);
