#include "host/device.h"

#include "host/data/crypto.h"
#include "host/data/preferences.h"
#include "host/log.h"

#include <SDL.h>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <sys/utsname.h>

namespace host {

namespace {

constexpr const char *kUniqueIdKey = "UniqueDeviceId", *kBirthKey = "DeviceFolderBirth";

constexpr std::pair<std::string_view, const char*> kLanguages[] = {
    {"ar", "Arabic"},     {"cs", "Czech"},   {"da", "Danish"},     {"de", "German"},    {"el", "Greek"},
    {"en", "English"},    {"es", "Spanish"}, {"fi", "Finnish"},    {"fr", "French"},    {"hu", "Hungarian"},
    {"id", "Indonesian"}, {"it", "Italian"}, {"ja", "Japanese"},   {"ko", "Korean"},    {"nb", "Norwegian"},
    {"nl", "Dutch"},      {"pl", "Polish"},  {"pt", "Portuguese"}, {"ro", "Romanian"},  {"ru", "Russian"},
    {"sv", "Swedish"},    {"th", "Thai"},    {"tr", "Turkish"},    {"uk", "Ukrainian"}, {"vi", "Vietnamese"},
    {"zh", "Chinese"},
};

std::string systemLanguage()
{
    SDL_Locale* locales = SDL_GetPreferredLocales();
    if (!locales || !locales->language) return "en";
    std::string language = locales->language;
    if (locales->country) (language += '-') += locales->country;
    SDL_free(locales);
    return language;
}

/// The value behind a name in /etc/os-release, or the first line of a file of the kernel. Some systems hide them.
std::string SystemText(const char* file, std::string_view name = {})
{
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with(name)) continue;
        line.erase(0, name.size());
        std::erase(line, '"');
        return line;
    }
    return {};
}

/// When the data folder was made: a copy has another date. It is read from an empty folder inside: on memory sticks,
/// the date of the data folder changes whenever a file in it is replaced, and its number whenever the stick is plugged
/// in.
std::string BirthOf(const std::filesystem::path& dataFolder)
{
    if (dataFolder.empty()) return {}; // a test or a bench leaves no files behind
    const std::filesystem::path folder = dataFolder / "device";
    std::error_code ignored;
    std::filesystem::create_directory(folder, ignored);
    struct statx file {};
    if (statx(AT_FDCWD, folder.c_str(), 0, STATX_BTIME, &file) != 0 || !(file.stx_mask & STATX_BTIME)) return {};
    return std::to_string(file.stx_btime.tv_sec) + "." + std::to_string(file.stx_btime.tv_nsec);
}

} // namespace

Device::Device(std::filesystem::path dataFolder, std::string language)
    : dataFolder(std::move(dataFolder)),
      version(GAME_VERSION),
      language(language.empty() ? systemLanguage() : std::move(language))
{
    if (LanguageOf(this->language) == "th") calendar = Calendar::ThaiBuddhist;
    if (LanguageOf(this->language) == "fa" || this->language == "ar-SA") calendar = Calendar::Other;

    utsname system{};
    uname(&system);
    name = system.nodename;
    operatingSystem = SystemText("/etc/os-release", "PRETTY_NAME=");
    if (operatingSystem.empty()) operatingSystem = std::string(system.sysname) + " " + system.release;
    model = SystemText("/sys/devices/virtual/dmi/id/product_name");
    if (model.empty()) model = system.machine;

    // A copy of the data folder counts as another device: with one id, the two would overwrite each other's progress in
    // the cloud.
    uniqueId = preferences().GetText(kUniqueIdKey);
    const std::string birth = BirthOf(this->dataFolder), known = preferences().GetText(kBirthKey, birth);
    if (uniqueId.empty() || known != birth) uniqueId = newGuid();
    preferences().Set(kUniqueIdKey, uniqueId);
    preferences().Set(kBirthKey, birth);
    preferences().Flush();
}

std::string Device::languageName() const
{
    for (const auto& [code, name] : kLanguages)
        if (code == LanguageOf(language)) return name;
    return "Unknown";
}

void Device::OpenUrl(const std::string& url)
{
    if (!url.starts_with("https://") && !url.starts_with("http://") && !url.starts_with("mailto:")) {
        log().Warning("Not opened: " + url);
        return;
    }
    openedUrls.push_back(url);
    if (opensUrls && SDL_OpenURL(url.c_str()) != 0) log().Warning("Can't open " + url + ": " + SDL_GetError());
}

} // namespace host
