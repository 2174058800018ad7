// Device: the machine that the game runs on, as far as the game may know it. Tests and the pilot change it.
#pragma once

#include "host/data/date_time.h"
#include "host/scene/event.h"
#include "host/service.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace host {

/// "de" of "de-AT" or "de_AT.UTF-8".
inline std::string_view LanguageOf(std::string_view locale) { return locale.substr(0, locale.find_first_of("-_.")); }

enum class Platform { IPhone = 8, Android = 11 };
enum class Reachability { None, Carrier, Lan };

class Device : public Service<Device> {
public:
    /// Asks the system. `language` replaces the system's own, as "de" or "de-DE".
    explicit Device(std::filesystem::path dataFolder = {}, std::string language = {});

    std::filesystem::path dataFolder; ///< what the game keeps, while it is installed
    std::string version;              ///< of the game
    Platform platform = Platform::Android;
    std::string platformName = "Android"; ///< as servers know it

    std::string uniqueId; ///< the same at every start
    std::string name;     ///< given by its owner
    std::string model;
    std::string operatingSystem;
    std::string language; ///< "de-DE"
    Calendar calendar = Calendar::Gregorian;
    std::string languageName() const; ///< "German"

    /// Reachable unless it is set otherwise: the stand-ins need no network, and a request to a real server notices a
    /// missing one itself.
    Reachability reachability() const { return reachability_; }
    void SetReachability(Reachability value) { reachability_ = value; }

    /// Raised when the device runs short of memory.
    Event<>& lowMemory() { return lowMemory_; }

    /// Opens web and mail addresses in the system's program for them. Refuses others.
    void OpenUrl(const std::string& url);
    bool opensUrls = true;               ///< otherwise it only remembers them
    std::vector<std::string> openedUrls; ///< since the start

private:
    Reachability reachability_ = Reachability::Lan;
    Event<> lowMemory_;
};

inline Device& device() { return Device::current(); }

} // namespace host
