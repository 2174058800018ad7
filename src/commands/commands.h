// Set-up commands: short cuts to a state of the game, through the game's own functions. The pilot, tests, the monkey
// and the cheats share them. Each room has its table here.
#pragma once

#include "ecs/contexts.h"
#include "host/data/enum_names.h"

#include <limits>
#include <span>
#include <string>
#include <vector>

/// The words behind a command's name. Each reader throws when its word has the wrong form.
class Arguments {
public:
    static constexpr int32_t kNoLimit = std::numeric_limits<int32_t>::max();

    /// Splits a whole line.
    explicit Arguments(std::string_view line);

    const std::string& command() const { return command_; } ///< empty for an empty line
    size_t size() const { return words_.size(); }
    /// Throws unless they are as many as "name WORD [OPTIONAL] MANY…" asks for.
    void CheckCount(std::string_view usage) const;

    const std::string& Text(size_t index) const { return words_.at(index); }
    /// This word and all behind it.
    std::string Rest(size_t index) const;
    double Number(size_t index) const;
    /// "most" stands for the greatest number, where there is a limit.
    int32_t Integer(size_t index, int32_t least = 0, int32_t most = kNoLimit) const;
    /// Which of these it is.
    size_t Choice(size_t index, const std::vector<std::string_view>& choices) const;
    template <host::NamedEnum E>
    E Named(size_t index) const
    {
        return E(ValueOf(index, EnumEntries(E{})));
    }

private:
    int64_t ValueOf(size_t index, std::span<const host::EnumEntry> entries) const;

    std::string command_;
    std::vector<std::string> words_;
};

struct SetupCommand {
    std::string_view usage; ///< the name, then a word for each argument
    std::string_view help;
    void (*run)(Contexts& contexts, const Arguments& words);

    std::string_view name() const { return usage.substr(0, usage.find(' ')); }
};

/// A room's table. Its constructor adds it to allSetupCommands.
struct SetupCommands {
    SetupCommands(std::initializer_list<SetupCommand> commands);
};

/// In the order of their names.
std::span<const SetupCommand> allSetupCommands();
/// "currency Gems 5". Throws with the reason when the line is wrong.
void RunSetupCommand(Contexts& contexts, std::string_view line);
