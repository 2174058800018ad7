// Plays the game from a list of commands: for tests, balance runs and screenshots. docs/pilot.md lists them.
#pragma once

#include <filesystem>
#include <functional>
#include <istream>
#include <ostream>
#include <string>
#include <vector>

class Contexts;

namespace host {
struct Options;
} // namespace host

/// A command that sets something up through the game's own functions. One line beside the feature:
///     const PilotCommand coins{"coins AMOUNT", [](Contexts& contexts, const PilotCommand::Words& words) { … }};
class PilotCommand {
public:
    using Words = std::vector<std::string>; ///< what stands behind the name
    using Run = std::function<void(Contexts& contexts, const Words& words)>;

    /// `usage`: the name, then a word for each argument. Throws what goes wrong.
    PilotCommand(std::string usage, Run run);
};

/// Answers each command with a line of JSON. False when one could not be done: nothing after it runs.
bool RunPilot(const host::Options& options, std::istream& script, std::ostream& answers);
