/*
 * Finds a sprite by joining a group and a name into one key of a map. The first call of FindIcon
 * fills that map from a tab-separated table, and later calls share it.
 */
#include "host/draw/icons.h"

#include "host/data/files.h"
#include "host/errors.h"

#include <sstream>

namespace host {
namespace {

using Icons = std::map<std::string, std::string, std::less<>>; // the picture of "group/name"

Icons ReadIcons()
{
    const std::optional<std::string> table = ReadFile(AssetPath("art/ui/icons.tsv"));
    if (!table) throw DataError("art/ui/icons.tsv is missing");
    Icons icons;
    std::istringstream lines(*table);
    std::string line;
    std::getline(lines, line); // the heading
    while (std::getline(lines, line)) {
        std::istringstream cells(line);
        std::string group, name, use, file;
        std::getline(cells, group, '\t');
        std::getline(cells, name, '\t');
        std::getline(cells, use, '\t');
        std::getline(cells, file, '\t');
        // "coin.png" becomes "ui/coin"; a name without a dot stays whole, because substr then gets
        // npos.
        const std::string picture = "ui/" + file.substr(0, file.rfind('.'));
        if (!Sprite::Find(picture)) throw DataError("art/ui/icons.tsv: there is no picture " + picture);
        // When two rows share a group and a name, the later one wins.
        icons[group + '/' + name] = picture;
    }
    return icons;
}

} // namespace

Sprite FindIcon(std::string_view group, std::string_view name)
{
    static const Icons icons = ReadIcons();
    const auto found = icons.find(std::string(group) + '/' + std::string(name));
    return found != icons.end() ? Sprite::Find(found->second) : Sprite();
}

} // namespace host
