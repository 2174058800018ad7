/*
 * Loads the newest readable savegame from a ring of files and writes to the next file in turn, so
 * that a failed write leaves the older copies alone. Loading first refuses progress of a later
 * version, then ranks the files by the counter in their heads, with a cloud save in front, and
 * takes the first that can be read. Broken files are moved away before the ring can write over
 * them. A loaded cloud file is deleted only after its progress has been written to the ring.
 */
#include "savegame/files.h"

#include "app/logging.h"
#include "host/data/crypto.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/device.h"
#include "host/log.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "savegame/records/savegame.h"

#include <cerrno>
#include <chrono>
#include <fstream>
#include <system_error>

namespace {

// Files beyond this count are neither read nor written, so a smaller number could leave the newest
// progress behind.
constexpr int32_t kFileCount = 10;

std::filesystem::path SavegamePath(int32_t index)
{
    return host::device().dataFolder / ("savegame" + (index > 0 ? std::to_string(index) : "") + ".json");
}

std::filesystem::path cloudSavegamePath() { return host::device().dataFolder / "cloudsave.json"; }

// Stays at the largest number, since an overflow could put the newest file behind all others.
int32_t Next(int32_t counter) { return counter == INT32_MAX ? counter : counter + 1; }

/// Reads a whole number that stands in a document before the data.
class HeadReader final : public nlohmann::json_sax<host::Json> {
public:
    explicit HeadReader(std::string_view name) : name_(name) {}
    std::optional<int32_t> number;

    // Keys and texts take the same way: when the name comes by, the next event is its value.
    // Returning false ends the parsing.
    bool key(string_t& name) override { return string(name); }
    bool string(string_t& text) override
    {
        // Stops before the data, so that only the head of a large file is parsed. A text in the
        // place of the number ends the search without a result.
        if (isNext_ || text == "Data") return false;
        isNext_ = text == name_;
        return true;
    }
    bool number_integer(number_integer_t value) override
    {
        // -1 is refused because GetMostRecentWrittenFiles uses it for an unknown counter. The
        // comparison with the cast refuses what doesn't fit: 4294967297 would otherwise pass as 1.
        if (isNext_ && value != -1 && value == int32_t(value)) number = int32_t(value);
        return !isNext_;
    }
    bool number_unsigned(number_unsigned_t value) override { return number_integer(number_integer_t(value)); }
    bool number_float(number_float_t, const string_t&) override { return !isNext_; }
    bool null() override { return !isNext_; }
    bool boolean(bool) override { return !isNext_; }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return !isNext_; }
    bool end_object() override { return true; }
    bool start_array(size_t) override { return !isNext_; }
    bool end_array() override { return true; }
    // Damage behind the number doesn't matter, as reading has stopped by then; damage before it
    // leaves the number empty.
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

private:
    const std::string_view name_;
    bool isNext_ = false;
};

/// The file isn't open when it doesn't exist. Throws when there is one that can't be opened: that says nothing about
/// the savegame, and no new game may take its place.
std::ifstream OpenSavegame(const std::filesystem::path& path)
{
    // A successful call needn't reset errno, so an old error could be taken for one of this file.
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    if (!file && errno != ENOENT && errno != ENOTDIR)
        throw std::system_error(errno, std::generic_category(), "Can't open " + path.string());
    return file;
}

std::optional<int32_t> NumberInHead(const std::filesystem::path& path, std::string_view name)
{
    std::ifstream file = OpenSavegame(path);
    // A signed file has a checksum before the document, an unsigned one starts with the brace. If
    // the file isn't open, both this and the parsing come to nothing and the result is empty.
    if (file.peek() != '{') file.ignore(kChecksumLength);
    HeadReader reader(name);
    if (file) host::Json::sax_parse(file, &reader, nlohmann::detail::input_format_t::json, false);
    return reader.number;
}

void DeleteFile(const std::filesystem::path& path)
{
    std::error_code error;
    std::filesystem::remove(path, error);
    if (error) host::log().Error("Could not delete file " + path.string() + ": " + error.message());
}

/// Moves a file to a folder of its own under a new name, where later writes can't replace it.
void SetAside(const std::filesystem::path& path)
{
    std::error_code error;
    std::filesystem::create_directory(setAsideFolder(), error);
    // Takes the first free number: "1-savegame3.json", then "2-savegame3.json", so that files set
    // aside earlier are kept, too.
    const auto place = [&](int number) {
        return setAsideFolder() / (std::to_string(number) + "-" + path.filename().string());
    };
    int number = 1;
    while (std::filesystem::exists(place(number), error)) ++number;
    std::filesystem::rename(path, place(number), error);
    if (error) host::log().Error("Could not set aside " + path.string() + ": " + error.message());
}

std::string ReadSavegameFile(const std::filesystem::path& path)
try {
    // A missing file reads as an empty text; only a failure to read throws, with its cause nested
    // inside.
    return host::ReadFile(path).value_or("");
} catch (...) {
    std::throw_with_nested(host::DataError("Savegame Read doesn't work"));
}

/// A damaged file may name any version: only a whole one counts.
bool IsFromLaterVersion(const std::filesystem::path& path)
{
    // The head is a quick test that spares most files a full read. A file without a readable
    // version counts as the largest number here and so gets the full read, which alone can say
    // yes.
    if (!OpenSavegame(path) || NumberInHead(path, "Version").value_or(INT32_MAX) <= kSavegameVersion) return false;
    try {
        ReadSavegame(ReadSavegameFile(path));
    } catch (const NewerSavegameError&) {
        return true;
    } catch (const std::exception&) { // reported when this file is tried
    }
    return false;
}

/// An older or a new game would replace a later version's progress for ever.
void RefuseLaterVersions()
{
    // `|=` asks the remaining files even after a hit, so one that can't be opened throws here in
    // any case.
    bool isAny = IsFromLaterVersion(cloudSavegamePath());
    for (int32_t index = 0; index < kFileCount; ++index) isAny |= IsFromLaterVersion(SavegamePath(index));
    if (isAny) throw std::runtime_error("your progress comes from a newer version of the game. Please start that one.");
}

/// Logs the file's content, too, so that a lost savegame can be mended by hand.
void LogSavegameFailure(const std::exception& error, const std::string& content, const std::filesystem::path& path)
{
    constexpr size_t kLongestKey = 512;

    Logger::Log(error.what());
    if (!content.empty()) {
        // Each key is named after the offset of its piece: a packed text of 1000 characters gives
        // Savegame_0 and Savegame_512. To get the savegame back, join the pieces by rising offset,
        // decode the Base64 and unpack the result.
        const std::string packed = host::ToBase64(host::Gzip(content));
        for (size_t i = 0; i < packed.size(); i += kLongestKey)
            Logger::SetCustomKey("Savegame_" + std::to_string(i), packed.substr(i, kLongestKey));
        Logger::Log("Savegame:" + packed);
    }
    Logger::LogError("[SAVEGAME LOAD ERROR] - File: " + path.string() + "\n" + host::Log::FullText(error));
}

} // namespace

std::filesystem::path setAsideFolder() { return host::device().dataFolder / "unreadable-savegames"; }

std::vector<SavegameFileInfo> GetMostRecentWrittenFiles()
{
    const auto start = std::chrono::steady_clock::now();
    std::vector<SavegameFileInfo> files;
    for (int32_t index = 0; index < kFileCount; ++index)
        if (const auto counter = NumberInHead(SavegamePath(index), "SerializationCounter"))
            files.push_back({SavegamePath(index), *counter});
    // If no counter can be read at all, the first file still gets a try.
    if (files.empty() && std::filesystem::exists(SavegamePath(0))) files.push_back({SavegamePath(0), -1});
    std::ranges::stable_sort(files, std::greater(), &SavegameFileInfo::Counter);
    // The cloud save is tried first and ranks one above the best local file: with counters 7, 12
    // and 9 it gets 13. The next write then carries 14 and outranks them all.
    if (OpenSavegame(cloudSavegamePath()))
        files.insert(files.begin(), {cloudSavegamePath(), files.empty() ? 0 : Next(files.front().Counter), true});

    const auto taken = std::chrono::steady_clock::now() - start;
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(taken).count();
    Logger::Log("Loading savegames took " + std::to_string(milliseconds) + "ms");
    return files;
}

std::shared_ptr<Savegame> SavegameFiles::LoadSavegame()
{
    // Before anything is moved: when this throws, all files are still in their places.
    RefuseLaterVersions();
    const std::vector<SavegameFileInfo> files = GetMostRecentWrittenFiles();
    for (int32_t index = 0; index < kFileCount; ++index) {
        const std::filesystem::path path = SavegamePath(index);
        // What is on the disk but not in the list had no readable counter. It is moved now, before
        // a later write reaches its place in the ring.
        if (!std::filesystem::is_regular_file(path) || std::ranges::count(files, path, &SavegameFileInfo::Path) > 0)
            continue;
        host::log().Warning("The counter of " + path.string() + " can't be read");
        SetAside(path);
        hasSetAside_ = true;
    }

    bool isCloudSaveLost = false;
    for (const SavegameFileInfo& file : files) {
        std::string content;
        try {
            content = ReadSavegameFile(file.Path);
            std::shared_ptr<Savegame> savegame = ReadSavegame(content);
            // The counter comes from the list and not from the document, because a cloud copy's
            // own may be lower than those of the local files.
            savegame->SerializationCounter = file.Counter;
            // WriteSavegame later knows the file by this beginning.
            if (file.IsCloudSave) *loadedCloudSave_ = content.substr(0, kChecksumLength);
            // This is the progress that the player gave up for the lost one: it must not replace the lost one in the
            // cloud.
            if (isCloudSaveLost) savegame->Data.CloudSaveSavegame.reset();
            Logger::Log("Loading success for savegame " + file.Path.string());
            return savegame;
        } catch (const std::exception& error) {
            LogSavegameFailure(error, content, file.Path);
        }
        isCloudSaveLost |= file.IsCloudSave;
        SetAside(file.Path);
        hasSetAside_ = true;
    }
    // Both cases return nullptr; hasSetAside_ tells a lost game from a first start.
    Logger::Log(files.empty() ? "No Savegame files existing" : "All Savegames broken");
    return nullptr;
}

void SavegameFiles::WriteSavegame(Savegame& savegame, std::function<void(const WriteError&)> failed)
{
    Logger::Log("Writing Savegame");
    // Raised before serializing, so that the new file ranks above the one that was loaded. After
    // the last file the ring goes on with savegame.json.
    savegame.SerializationCounter = Next(savegame.SerializationCounter);
    fileCounter_ = (fileCounter_ + 1) % kFileCount;

    const std::filesystem::path path = SavegamePath(fileCounter_);
    // Runs when the write has ended. It holds copies and the shared beginning of the cloud file,
    // not this object. Until the write has succeeded, the cloud file may be the only copy of its
    // progress, so a failure must leave it there.
    const auto done = [path, failed, cloudSave = loadedCloudSave_,
                       cloudPath = cloudSavegamePath()](const std::exception_ptr& failure) {
        try {
            // Thrown again so that a failed write and a failure below are reported in the same
            // place.
            if (failure) std::rethrow_exception(failure);
            if (cloudSave->empty()) return;
            // By now, the file may hold another savegame.
            if (host::ReadFile(cloudPath).value_or("").starts_with(*cloudSave)) DeleteFile(cloudPath);
            cloudSave->clear();
        } catch (const std::exception& error) {
            const bool isDiskFull = host::IsDiskFull(error);
            failed({(isDiskFull ? "Disk Full" : "Savegame file writing failed to path") + path.string(),
                    host::Log::FullText(error), isDiskFull});
        }
    };
    try {
        host::fileWriter().Write(path, SignSavegame(SerializeSavegame(savegame), savegame.Id), done);
    } catch (const std::exception& error) {
        // If serializing or signing threw, nothing has reached the writer and the older files are
        // as they were.
        failed({"Serializing failed", host::Log::FullText(error), false});
    }
}

// The text must be signed already, as it is written unchanged. The next LoadSavegame tries this
// file before the local ones.
host::Task<> WriteCloudSavegame(std::string signedSavegame)
{
    Logger::Log("Writing cloud save to " + cloudSavegamePath().string() + "...");
    const host::Completion<> written;
    host::fileWriter().Write(cloudSavegamePath(), std::move(signedSavegame), [written](std::exception_ptr failure) {
        if (failure)
            written.Fail(failure);
        else
            written.Complete();
    });
    host::fileWriter().Wait(); // a restart comes next, and so a seed gives the same game with any disk
    return written.task();
}

// Without this file the next start goes by the local savegames alone.
void DropCloudSavegame() { DeleteFile(cloudSavegamePath()); }
