// Makes the assets ready for the game: bake SOURCE OUT. Copies files and turns the drawings of art/ into sheets of
// pixels with one index, which src/host/draw/atlas.cpp reads. Does only what changed.
//
// art/atlases.json says how, in a list of rules; a drawing follows the first one that is for it:
//   "files"   how the names begin that it is for
//   "sheet"   all drawings together on one sheet of this name; otherwise each drawing and each of its looks has its own
//   "scale"   pixels for each unit of the game
//   "sizes"   how many copies, each half as fine as the one before
//   "bleeds"  whether pictures continue beyond their frame
//   "grey"    whether there is a grey twin of each, NAME/grey
//   "crop"    left edge and width of what the game needs of the drawing
// Its "pieces" tell how parts of the interface stretch, shine and cast shadows (see Piece in sheet.h).
#include "drawing.h"
#include "sheet.h"

#include <atomic>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <mutex>
#include <nlohmann/json.hpp>
#include <ranges>
#include <set>
#include <thread>

namespace fs = std::filesystem;
using Json = nlohmann::json;

namespace {

std::string ReadFile(const fs::path& file)
{
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("can't read " + file.string());
    return {std::istreambuf_iterator<char>(in), {}};
}

Json ReadJson(const fs::path& file)
{
    try {
        return Json::parse(ReadFile(file));
    } catch (const Json::exception& error) {
        throw std::runtime_error(file.string() + ": " + error.what());
    }
}

struct Source {
    std::string svg;
    Json rule;
};

/// Drawings that are baked together, and only when one of them or its rule has changed.
struct Group {
    std::string name;
    std::map<std::string, Source> drawings; // by name

    const Json& rule() const { return drawings.begin()->second.rule; } // of the sheet as a whole
};

std::string Fingerprint(const std::vector<std::string_view>& texts)
{
    uint64_t hash = 14695981039346656037u;
    for (const std::string_view text : texts)
        for (const char c : text) hash = (hash ^ uint8_t(c)) * 1099511628211u;
    char buffer[17];
    std::snprintf(buffer, sizeof buffer, "%016llx", static_cast<unsigned long long>(hash));
    return buffer;
}

Pieces PiecesOf(const Json& list)
{
    Pieces pieces;
    for (const auto& [name, piece] : list.items())
        pieces[name] = {piece.value("slice", std::array<double, 4>{}), piece.value("gloss", ""),
                        piece.value("shadow", 0.)};
    return pieces;
}

class ArtBaker {
public:
    ArtBaker(const fs::path& source, const fs::path& out)
        : art_(source / "art"),
          out_(out / "art"),
          rules_(ReadJson(art_ / "atlases.json")),
          ages_(ReadJson(art_ / "world/rig.json").at("ages")),
          pieces_(PiecesOf(rules_.at("pieces")))
    {
        std::set<fs::path> sources;
        for (const fs::directory_entry& file : fs::directory_iterator(BAKER_SOURCES)) sources.insert(file.path());
        for (const fs::path& file : sources) baker_ += ReadFile(file);
    }

    void Run()
    {
        fs::create_directories(out_);
        ReadIndex();
        const std::vector<Group> groups = FindGroups();
        std::vector<std::string> blocks(groups.size());
        std::atomic<size_t> next = 0;
        std::mutex mutex;
        std::exception_ptr failure;
        const auto work = [&] {
            for (size_t i; (i = next++) < groups.size();) try {
                    blocks[i] = BlockOf(groups[i]);
                } catch (...) {
                    const std::lock_guard lock(mutex);
                    failure = std::current_exception();
                }
        };
        {
            std::vector<std::jthread> threads;
            for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) threads.emplace_back(work);
            work();
        }
        if (failure) std::rethrow_exception(failure);

        std::string index;
        for (const std::string& block : blocks) index += block;
        if (index == index_) return;
        WriteFile(out_ / "index", index);
        for (const fs::directory_entry& file : fs::directory_iterator(out_))
            if (file.path().extension() == ".pixels" &&
                index.find("\nsheet " + file.path().stem().string() + " ") == std::string::npos)
                fs::remove(file);
    }

private:
    /// Splits the last index into the lines of each group.
    void ReadIndex()
    {
        if (!fs::exists(out_ / "index")) return;
        index_ = ReadFile(out_ / "index");
        for (size_t start = 0; start < index_.size();) {
            const size_t end = std::min(index_.find("\ngroup ", start), index_.size() - 1) + 1;
            blocks_[index_.substr(start, index_.find('\n', start) - start)] = index_.substr(start, end - start);
            start = end;
        }
    }

    std::vector<Group> FindGroups() const
    {
        std::map<std::string, Group> groups;
        for (const fs::directory_entry& file : fs::recursive_directory_iterator(art_)) {
            if (file.path().extension() != ".svg") continue;
            const std::string name = fs::relative(file.path(), art_).replace_extension().string();
            const Json& rules = rules_.at("rules");
            const auto isMeant = [&](const Json& start) { return name.starts_with(start.get<std::string>()); };
            const auto rule =
                std::ranges::find_if(rules, [&](const Json& r) { return std::ranges::any_of(r.at("files"), isMeant); });
            if (rule == rules.end()) throw std::runtime_error("no rule of atlases.json is for " + name);
            groups[rule->value("sheet", name)].drawings[name] = {ReadFile(file.path()), *rule};
        }
        std::vector<Group> list;
        for (auto& [name, group] : groups) {
            group.name = name;
            list.push_back(std::move(group));
        }
        // The large ones first, so that no thread has to finish a large one alone.
        std::ranges::stable_sort(list, std::greater(), [](const Group& group) {
            return group.drawings.size() + 20 * group.rule().contains("crop");
        });
        return list;
    }

    std::string BlockOf(const Group& group) const
    {
        std::string settings = baker_;
        std::vector<std::string_view> texts;
        bool hasSides = false;
        for (const auto& [name, source] : group.drawings) {
            texts.push_back(source.svg);
            settings += name + source.rule.dump();
            if (const auto piece = pieces_.find(name); piece != pieces_.end()) settings += piece->second.line();
            hasSides |= name.starts_with("world/");
        }
        if (hasSides) settings += ages_.dump();
        texts.push_back(settings);
        const std::string content = Fingerprint(texts), head = "group " + group.name + " " + content;
        const auto old = blocks_.find(head);
        return old != blocks_.end() && HasFiles(old->second) ? old->second : head + "\n" + Bake(group, content);
    }

    bool HasFiles(const std::string& block) const
    {
        for (size_t at = 0; (at = block.find("\nsheet ", at)) != std::string::npos;) {
            at += 7;
            if (!fs::exists(out_ / (block.substr(at, block.find(' ', at) - at) + ".pixels"))) return false;
        }
        return true;
    }

    std::string Bake(const Group& group, const std::string& content) const
    {
        std::map<std::string, std::vector<Picture>> sheets;
        std::string lines;
        for (const auto& [name, source] : group.drawings) {
            Pictures made;
            try {
                made = PicturesOf(name, source.svg, ages_, source.rule.value("grey", false));
            } catch (const std::exception& error) {
                throw std::runtime_error(name + ".svg: " + error.what());
            }
            for (auto& [look, pictures] : made.looks)
                for (Picture& picture : pictures) {
                    // A flash lasts a moment, and stone has no fine detail.
                    const int coarser = picture.tone == Tone::White ? 4 : picture.tone == Tone::Grey ? 2 : 1;
                    picture.scale = source.rule.at("scale").get<double>() / coarser;
                    if (const auto crop = source.rule.find("crop"); crop != source.rule.end()) {
                        picture.region.x = crop->at(0);
                        picture.region.w = crop->at(1);
                    }
                    const bool isShared = source.rule.contains("sheet") && look != kTwins;
                    sheets[isShared ? "" : look].push_back(std::move(picture));
                }
            lines += made.parts;
        }

        // Both sides share a file. The player's look comes first, since the game unpacks what lies before a sheet, too.
        std::map<std::string, std::vector<std::vector<Picture>>> files;
        for (auto& [look, pictures] : sheets | std::views::reverse) {
            if (look.ends_with(kForMenus)) continue;
            auto& file = files[look == "player" || look == "enemy" ? "" : look];
            file.push_back(std::move(pictures));
            const auto forMenus = sheets.find(look + kForMenus);
            if (forMenus != sheets.end()) file.push_back(std::move(forMenus->second));
        }

        std::string block;
        for (const auto& [look, together] : files) {
            const int sizes = group.rule().at("sizes");
            const SheetOptions options{look == kTwins ? std::max(1, sizes - 1) : sizes,
                                       group.rule().value("bleeds", false)};
            std::string file = group.name + (look.empty() ? "" : "-" + look) + "." + content;
            std::ranges::replace(file, '/', '-');
            block += BakeSheets(together, options, pieces_, out_ / (file + ".pixels"));
        }
        return block + lines;
    }

    fs::path art_;
    fs::path out_;
    Json rules_;
    Json ages_;
    Pieces pieces_;
    std::string baker_; // the baker's own source files: when they change, everything is baked again
    std::string index_;
    std::map<std::string, std::string> blocks_; // the lines of the last index, by the first one of each group
};

/// Makes `out` equal to `source`, except for drawings and notes. What was baked is left alone.
void CopyFiles(const fs::path& source, const fs::path& out)
{
    const auto isWanted = [](const fs::path& file) {
        return file.extension() != ".svg" && file.extension() != ".md" && file.filename() != "atlases.json";
    };
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(source)) {
        const fs::path to = out / fs::relative(entry.path(), source);
        if (entry.is_directory()) {
            fs::create_directories(to);
        } else if (isWanted(entry.path()) && (!fs::exists(to) || fs::last_write_time(to) != entry.last_write_time())) {
            if (to.extension() == ".json") ReadJson(entry.path()); // the game reads many only later, or in one language
            fs::copy_file(entry.path(), to, fs::copy_options::overwrite_existing);
            fs::last_write_time(to, entry.last_write_time());
        }
    }
    // Only with an index, the files there are certainly ours.
    if (!fs::exists(out / "art/index")) return;
    std::vector<fs::path> old;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(out)) {
        const fs::path name = fs::relative(entry.path(), out);
        const bool isBaked = name == "art/index" || name.extension() == ".pixels";
        if (entry.is_regular_file() && !isBaked && !(isWanted(name) && fs::exists(source / name)))
            old.push_back(entry.path());
    }
    for (const fs::path& file : old) fs::remove(file);
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fputs("usage: bake ASSET_FOLDER OUTPUT_FOLDER\n", stderr);
        return 2;
    }
    try {
        CopyFiles(argv[1], argv[2]);
        ArtBaker(argv[1], argv[2]).Run();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "bake: %s\n", error.what());
        return 1;
    }
}
