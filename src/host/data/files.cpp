/*
 * Finds assets, reads and replaces whole files, locks a folder and writes files in the background.
 * WriteFile fills a temporary file beside the target, flushes it and renames it over the target,
 * so a half-written file never bears the real name. FileWriter queues orders under a mutex, and
 * its one thread passes them to WriteFile in turn and reports each result to the order's callback.
 * Failed system calls become exceptions through Throw, which reads errno.
 */
#include "host/data/files.h"

#include <cerrno>
#include <fcntl.h>
#include <pthread.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace host {

namespace {

std::filesystem::path& assetFolder()
{
    static std::filesystem::path folder;
    return folder;
}

[[noreturn]] void Throw(const char* what, const std::filesystem::path& file)
{
    // Taken first, because building the message may change errno. For the same reason, callers
    // must not let other calls come between the failure and Throw.
    const int code = errno;
    throw std::system_error(code, std::generic_category(), std::string(what) + " " + file.string());
}

/// Closes its file, and removes it unless it was kept.
struct TemporaryFile {
    std::filesystem::path path;
    int handle;
    bool kept = false;

    ~TemporaryFile()
    {
        if (handle >= 0) close(handle);
        if (!kept) unlink(path.c_str());
    }
};

} // namespace

std::filesystem::path AssetPath(std::string_view file)
{
    // Looked up once and then kept. From /usr/bin/vanguards, two steps up lead to /usr, so
    // /usr/share/vanguards is tried before /usr/assets.
    if (assetFolder().empty()) {
        std::error_code error;
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
        // bin/vanguards and share/vanguards when installed, else build/<preset>/vanguards and build/assets.
        const std::filesystem::path above = program.parent_path().parent_path(), installed = above / "share/vanguards";
        assetFolder() = std::filesystem::exists(installed, error) ? installed : above / "assets";
    }
    return assetFolder() / file;
}

void SetAssetFolder(std::filesystem::path folder) { assetFolder() = std::move(folder); }

std::optional<std::string> ReadFile(const std::filesystem::path& file)
{
    const int handle = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) {
        if (errno == ENOENT || errno == ENOTDIR) return {};
        Throw("Can't open", file);
    }
    struct stat info {};
    fstat(handle, &info);
    // The size is only a first guess: the loop doubles a full buffer. For 100 bytes the buffer has
    // 101, so the second read still has room and its 0 can only mean the end.
    std::string content(size_t(std::max<off_t>(info.st_size, 0)) + 1, '\0'); // one more, so that reading finds the end
    size_t size = 0;
    for (;;) {
        const ssize_t count = read(handle, content.data() + size, content.size() - size);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) {
            const int code = errno;
            close(handle);
            errno = code;
            Throw("Can't read", file);
        }
        if (count == 0) break;
        size += size_t(count);
        if (size == content.size()) content.resize(size * 2);
    }
    close(handle);
    content.resize(size);
    return content;
}

void WriteFile(const std::filesystem::path& file, std::string_view content)
{
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    TemporaryFile temporary{file, -1};
    // The temporary file stays in the target's folder because rename can't cross file systems.
    temporary.path += ".tmp";
    temporary.handle = open(temporary.path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (temporary.handle < 0) Throw("Can't create", temporary.path);
    while (!content.empty()) {
        const ssize_t count = write(temporary.handle, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Throw("Can't write", temporary.path);
        content.remove_prefix(size_t(count));
    }
    // Must come before the rename, or a crash could leave the new name on content that never
    // reached the disk.
    if (fsync(temporary.handle) != 0) Throw("Can't write", temporary.path);
    const int closed = close(temporary.handle);
    temporary.handle = -1;
    if (closed != 0) Throw("Can't write", temporary.path);
    if (rename(temporary.path.c_str(), file.c_str()) != 0) Throw("Can't replace", file);
    temporary.kept = true;

    // The new name reaches the disk with its folder.
    const std::filesystem::path folder = file.has_parent_path() ? file.parent_path() : ".";
    if (const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
        fsync(handle);
        close(handle);
    }
}

bool IsDiskFull(const std::exception& error)
{
    const auto* system = dynamic_cast<const std::system_error*>(&error);
    return system && (system->code() == std::errc::no_space_on_device || system->code().value() == EDQUOT);
}

namespace {

int lockedFolder = -1;

/// SDL shows dialogs in a copy of the process, which would keep the lock for as long as they are open.
void LeaveLockToThisProcess(int handle)
{
    // A flock belongs to the open file, which a forked child shares, so it would last until the
    // child closed its handle too. O_CLOEXEC acts only on exec, hence the handler that runs in the
    // child.
    static const int registered = pthread_atfork(nullptr, nullptr, [] {
        if (lockedFolder >= 0) close(lockedFolder);
    });
    if (registered == 0) lockedFolder = handle;
}

} // namespace

FolderLock::FolderLock(const std::filesystem::path& folder)
    : handle_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    if (handle_ < 0) Throw("Can't open", folder);
    if (flock(handle_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) { // some file systems know no locks
        LeaveLockToThisProcess(handle_);
        return;
    }
    // A constructor that throws gets no destructor call, so the handle is closed here.
    close(handle_);
    throw std::runtime_error("The game is running already, with its data in " + folder.string());
}

FolderLock::~FolderLock()
{
    // Forgotten before closing, since the number may be reused and a later child would then close
    // some other file.
    if (lockedFolder == handle_) lockedFolder = -1;
    close(handle_);
}

// thread_ is the last member, so the mutex and the queue exist before Run starts.
FileWriter::FileWriter() : thread_([this] { Run(); }) {}

FileWriter::~FileWriter()
{
    {
        const std::lock_guard lock(mutex_);
        ending_ = true;
    }
    changed_.notify_all();
    thread_.join();
}

void FileWriter::Write(std::filesystem::path file, std::string content, Done done)
{
    {
        const std::lock_guard lock(mutex_);
        orders_.push_back({std::move(file), std::move(content), std::move(done)});
    }
    changed_.notify_all();
}

void FileWriter::Wait()
{
    // An order leaves the queue only after its callback has returned, so a callback that waits
    // here would block forever.
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return orders_.empty(); });
}

void FileWriter::Run()
{
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [this] { return ending_ || !orders_.empty(); });
        if (orders_.empty()) return;
        // The reference stays valid without the lock: only this thread removes orders, and adding
        // to the end of a deque moves none. Write can thus queue more during slow disk work.
        const Order& order = orders_.front();
        lock.unlock();
        std::exception_ptr error;
        try {
            WriteFile(order.file, order.content);
        } catch (...) {
            error = std::current_exception();
        }
        // The callback must not throw, as nothing on this thread would catch it.
        if (order.done) order.done(error);
        lock.lock();
        orders_.pop_front();
        changed_.notify_all();
    }
}

} // namespace host
