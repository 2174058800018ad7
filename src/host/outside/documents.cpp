/*
 * Keeps each document as a JSON file, behind the checks of a cloud database. Read and Write wait
 * for Reach, let FileOf check the path against the signed-in user, and call Return, which may
 * still lose the answer. Writing a savegame also depends on the device named in the user's
 * ActiveSyncs note.
 */
#include "host/outside/documents.h"

#include "host/data/files.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/engine.h"
#include "host/outside/accounts.h"
#include "host/outside/connection.h"

namespace host {

namespace {

struct ActiveSync {
    std::string DeviceId;
    void Describe(Fields& f) { f("DeviceId", DeviceId); }
};

/// Empty when the note is damaged: then any device may take over and write a new one.
std::string ActiveDevice(const std::string& note)
try {
    ActiveSync active;
    FromJson(note, active);
    return active.DeviceId;
} catch (const DataError&) {
    return {};
}

} // namespace

Task<> Documents::Reach() const
{
    auto reached = connection_.Reach();
    if (!co_await reached) throw DocumentError(DocumentError::Unavailable);
}

void Documents::Return() const
{
    if (!connection_.bringsAnswers()) throw DocumentError(DocumentError::Unavailable);
}

std::filesystem::path Documents::FileOf(const std::string& path)
{
    const size_t slash = path.find('/');
    const std::string collection = path.substr(0, slash);
    if (slash == path.npos || (collection != "SaveGames" && collection != "ActiveSyncs"))
        throw DocumentError(DocumentError::InvalidArgument);
    const std::optional<AccountUser>& user = accounts_.currentUser();
    // With user 42 signed in, SaveGames/42 leads to SaveGames/42.json in the folder, while
    // SaveGames/43 and SaveGames/42/x are denied.
    if (!user || path.substr(slash + 1) != user->Id) throw DocumentError(DocumentError::PermissionDenied);
    return folder_ / collection / (user->Id + ".json");
}

Task<std::optional<std::string>> Documents::Read(std::string path)
{
    auto reached = Reach();
    co_await reached;
    const std::filesystem::path file = FileOf(path);
    Return();
    co_return ReadFile(file);
}

Task<> Documents::Write(std::string path, std::string json)
{
    auto reached = Reach();
    co_await reached;
    const std::filesystem::path file = FileOf(path);
    if (path.starts_with("SaveGames/")) {
        // Without a note, any of the user's devices may save. A damaged note names no device, so
        // savegames are refused until a new note is written, which needs no such check.
        const std::optional<std::string> sync = ReadFile(folder_ / "ActiveSyncs" / file.filename());
        if (sync && ActiveDevice(*sync) != device().uniqueId) throw DocumentError(DocumentError::PermissionDenied);
    }
    const Completion<> written;
    fileWriter().Write(file, std::move(json), [written](const std::exception_ptr& error) {
        error ? written.Fail(error) : written.Complete();
    });
    if (Engine::exists() && engine().options().scripted) fileWriter().Wait(); // scripted frames don't wait for the disk
    auto done = written.task();
    co_await done;
    // Comes after the write: when answers are lost, the document is stored although the caller
    // sees Unavailable.
    Return();
}

// Builds the paths itself, since FileOf admits only the signed-in user. A document that doesn't
// exist is no error.
void Documents::Forget(const std::string& userId)
{
    fileWriter().Wait(); // an upload on its way would bring the savegame back
    for (const char* collection : {"SaveGames", "ActiveSyncs"})
        std::filesystem::remove(folder_ / collection / (userId + ".json"));
}

} // namespace host
