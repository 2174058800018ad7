/*
 * Changes how the world outside the game behaves: network, device clock, servers and inbox. The
 * handlers write into the host's state instead of calling game features. Those for the network and
 * the clock then flag the server time as reset, while the inbox is changed through its file.
 */
#include "backend/messages.h"
#include "commands/commands.h"
#include "host/clock.h"
#include "host/data/files.h"
#include "host/device.h"
#include "host/outside/outside.h"

namespace {

void AskForServerTime(Contexts& contexts) { contexts.game.serverTimeFeatureEntity()->isReset(true); }

template <host::Reachability kReachability>
void SetNetwork(Contexts& contexts, const Arguments&)
{
    // The network changes before the reset is flagged, so the new request for the time already
    // meets the new state.
    host::device().SetReachability(kReachability);
    AskForServerTime(contexts);
}

void SetClockError(Contexts& contexts, const Arguments& words)
{
    // A negative number puts the clock behind the servers, and fractions work: -0.5 is half a
    // minute.
    host::outside().deviceClockError = host::TimeSpan::Minutes(words.Number(0));
    AskForServerTime(contexts);
}

void SetServers(Contexts&, const Arguments& words)
{
    host::Connection& connection = host::outside().connection;
    connection.trouble = host::Connection::Trouble(words.Choice(0, {"well", "deaf", "mute", "wrong"}));
    // Without SECONDS the delay becomes 0, so "servers well" also clears a delay set earlier.
    connection.secondsToAnswer = words.size() > 1 ? float(words.Number(1)) : 0;
}

void PostMessage(Contexts&, const Arguments& words)
{
    const std::filesystem::path file = host::outside().cloudFolder() / "inbox.json";
    GetInboxResponse inbox;
    // Without a file, the inbox starts from an empty object; otherwise its messages stay and the
    // new one goes behind them.
    host::FromJson(host::ReadFile(file).value_or("{}"), inbox);
    // The text starts at word 2, behind reward and amount, and its words are joined by single
    // spaces.
    inbox.Messages.push_back({"For you", words.Rest(2), {{words.Text(0), words.Integer(1)}}, host::clock().utcNow()});
    host::WriteFile(file, host::ToJson(inbox));
}

const SetupCommands kBackendCommands{
    {"offline", "cuts the network until the next start; the game notices at once",
     SetNetwork<host::Reachability::None>},
    {"online", "brings the network back", SetNetwork<host::Reachability::Lan>},
    {"drift MINUTES", "sets how far the device's clock is ahead of the servers'", SetClockError},
    {"servers well|deaf|mute|wrong [SECONDS]",
     "how the servers answer until the next start, and how late; deaf ones get no requests, mute ones obey but don't "
     "answer",
     SetServers},
    {"mail REWARD AMOUNT TEXT…", "puts a message into the inbox for the next start: currency-Gems 50 Hello",
     PostMessage},
};

} // namespace
