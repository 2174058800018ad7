/*
 * Keeps one sorted list of all set-up commands and runs a line of text against it. Tables add
 * themselves through the SetupCommands constructor, usually before main starts. RunSetupCommand
 * splits the line into Arguments, finds the command by name and checks the number of words against
 * its usage text. The handler then reads each word through the typed readers, which throw a
 * readable reason when it doesn't fit.
 */
#include "commands/commands.h"

#include "host/language/format.h"

#include <charconv>
#include <cmath>
#include <iterator>
#include <sstream>

namespace {

// The list lives inside a function because the tables are globals of several source files, whose
// order of construction isn't fixed. This way it exists as soon as the first table asks for it.
std::vector<SetupCommand>& knownCommands()
{
    static std::vector<SetupCommand> commands;
    return commands;
}

template <class Number>
std::optional<Number> NumberIn(const std::string& word)
{
    Number value{};
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // The whole word has to be used up: "5x", "+5" and "5.0" are no whole numbers, and too large a
    // value fails as well.
    if (error != std::errc() || end != word.data() + word.size()) return {};
    return value;
}

} // namespace

Arguments::Arguments(std::string_view line)
{
    std::istringstream stream{std::string(line)};
    // Words are split at white space, and there are no quotes: a text with spaces arrives as
    // several words.
    stream >> command_;
    words_.assign(std::istream_iterator<std::string>(stream), {});
}

void Arguments::CheckCount(std::string_view usage) const
{
    // The usage text goes through the same splitter, so its words can be counted like those of a
    // real line. "servers well|deaf|mute|wrong [SECONDS]" has 2 behind the name, one of them in
    // brackets, so 1 or 2 are accepted. An ellipsis lifts the upper limit, as for the text of a
    // mail.
    const size_t most = Arguments(usage).size();
    const size_t least = most - size_t(std::ranges::count(usage, '['));
    if (size() < least || (size() > most && usage.find("…") == usage.npos))
        throw std::runtime_error("usage: " + std::string(usage));
}

std::string Arguments::Rest(size_t index) const
{
    std::string all;
    for (size_t i = index; i < size(); ++i) all += (i > index ? " " : "") + words_[i];
    return all;
}

double Arguments::Number(size_t index) const
{
    const std::optional<double> value = NumberIn<double>(Text(index));
    // The parser also accepts "inf" and "nan", which would spoil later sums, so only finite values
    // pass.
    if (!value || !std::isfinite(*value)) throw std::runtime_error('"' + Text(index) + "\" is not a number");
    return *value;
}

int32_t Arguments::Integer(size_t index, int32_t least, int32_t most) const
{
    // Where there is no limit, "most" falls through and is refused like any other word that isn't
    // a number.
    if (Text(index) == "most" && most != kNoLimit) return most;
    const std::optional<int32_t> value = NumberIn<int32_t>(Text(index));
    if (!value || *value < least || *value > most)
        throw std::runtime_error(
            host::Format("\"{0}\" is not a whole number from {1} to {2}", Text(index), least, most));
    return *value;
}

size_t Arguments::Choice(size_t index, const std::vector<std::string_view>& choices) const
{
    // The match is exact, capitals included, and the result is the position in the list, so
    // callers depend on the order they pass.
    const auto found = std::ranges::find(choices, Text(index));
    if (found != choices.end()) return size_t(found - choices.begin());
    std::string complaint = '"' + Text(index) + "\" is not one of:";
    for (const std::string_view name : choices) complaint += " " + std::string(name);
    throw std::runtime_error(complaint);
}

int64_t Arguments::ValueOf(size_t index, std::span<const host::EnumEntry> entries) const
{
    std::vector<std::string_view> names;
    for (const host::EnumEntry& entry : entries) names.push_back(entry.name);
    // The names were collected in the order of the entries, so the position of the name is also
    // that of its value.
    return entries[Choice(index, names)].value;
}

SetupCommands::SetupCommands(std::initializer_list<SetupCommand> commands)
{
    std::vector<SetupCommand>& all = knownCommands();
    all.insert(all.end(), commands);
    // Sorted again after each table, which also puts equal names side by side for the check below.
    // A duplicate throws while a global is being constructed, which ends the program at its start.
    std::ranges::sort(all, {}, &SetupCommand::name);
    if (const auto twice = std::ranges::adjacent_find(all, {}, &SetupCommand::name); twice != all.end())
        throw std::logic_error("two set-up commands are called " + std::string(twice->name()));
}

std::span<const SetupCommand> allSetupCommands() { return knownCommands(); }

void RunSetupCommand(Contexts& contexts, std::string_view line)
{
    const Arguments words(line);
    const auto command = std::ranges::find(knownCommands(), words.command(), &SetupCommand::name);
    if (command == knownCommands().end()) throw std::runtime_error("there is no command \"" + words.command() + '"');
    // An unknown name and a wrong number of words are reported before the state of the game
    // matters, and the handler may rely on its required words being there.
    words.CheckCount(command->usage);
    if (!contexts.app.isAppSystemsInitialized()) throw std::runtime_error("the game hasn't started yet");
    command->run(contexts, words);
}
