/*
 * Reads the index of the pictures at the first request, and fetches pixels later, when RegionOf is
 * asked for a picture to be drawn. RegionOf picks a resolution; if its sheet isn't on a page, Load
 * finds room with FindRoom, and Unpack decompresses the rows from disk into the texture. When room
 * runs short, the pages unused for longest go first. The page pointer in each sheet size ties the
 * two together: it tells whether the sheet is loaded, and Forget clears it.
 */
#include "host/draw/atlas.h"

#include "host/data/enum_names.h"
#include "host/data/files.h"
#include "host/draw/packer.h"
#include "host/draw/renderer.h"
#include "host/errors.h"
#include "host/log.h"

#include <charconv>
#include <fstream>
#include <list>
#include <zstd.h>

namespace host {

namespace {

constexpr int kPageWidth = 2048;
constexpr int kPageHeight = 2048;
constexpr int kMostSharedPixels = kPageWidth * kPageHeight / 3;

/// A texture that holds loaded sheets. A large sheet has a texture of its own.
struct Page {
    Texture texture;
    Packer free;
    uint32_t lastUse = 0;

    Page(int width, int height) : texture(width, height, Texture::Content::Unknown), free(width, height)
    {
        // Takes the corner out of the packer before a sheet can be placed there; FindRoom allows
        // for it in the height of a texture with a single sheet.
        free.Add(Texture::kCorner + 1, Texture::kCorner + 1);
    }
    int pixels() const { return texture.size().x * texture.size().y; }
};

} // namespace

/// Pictures that are needed together, at several resolutions.
class Sheet {
public:
    struct Size {
        int width = 0, height = 0;
        size_t before = 0;            // pixels of other sheets that are packed before it
        size_t bytes = 0, offset = 0; // of the packed pixels in the file
        Page* page = nullptr;         // nullptr: not loaded
        Packer::Place place{};
    };
    std::string name;
    std::vector<Size> sizes;
};

namespace {

/// Reads the numbers and names of a line, one after the other.
class Words {
public:
    explicit Words(std::string_view line) : rest_(line) {}
    // Cuts off the text up to the next space, and that one space with it. Past the end of the line
    // it returns empty words.
    std::string_view word()
    {
        const size_t end = std::min(rest_.find(' '), rest_.size());
        const std::string_view found = rest_.substr(0, end);
        rest_.remove_prefix(std::min(end + 1, rest_.size()));
        return found;
    }
    template <class T>
    T number()
    {
        // Stays as it is when the word is missing or isn't a number, which then reads as 0.
        T value{};
        const std::string_view text = word();
        std::from_chars(text.data(), text.data() + text.size(), value);
        return value;
    }
    Vec2 point()
    {
        const float x = number<float>();
        return {x, number<float>()};
    }
    bool done() const { return rest_.empty(); }

private:
    std::string_view rest_;
};

class Art {
public:
    Art();
    const SpriteInfo* Find(std::string_view name) const;
    std::span<const PuppetPart> Puppet(const std::string& unit) const;
    Region RegionOf(const SpriteInfo& sprite, float pixelsPerUnit);
    /// Unloads the pages that were unused for longest, until the rest has at most `pixels` or is all needed in this
    /// frame.
    void ForgetDownTo(int pixels);

private:
    void ReadSheet(Words line);
    void ReadPicture(Words line);
    void ReadPart(Words line);
    /// A sheet that can't be read stays empty, so that its pictures cost one line in the log and not one a frame.
    void Load(const Sheet& sheet, Sheet::Size& size);
    static void Unpack(const Sheet& sheet, const Sheet::Size& size);
    /// Room for a sheet on a page, perhaps after others are forgotten.
    void FindRoom(Sheet::Size& size);
    void Forget(Page& page);

    // Lists keep their elements in place while they grow, and others rely on it: copies point to
    // sheets, byName_ to sprites and sheet sizes to pages.
    std::list<Sheet> sheets_;
    std::list<SpriteInfo> sprites_;
    // The keys are views of the names inside sprites_, so a name must not change once it is
    // entered here.
    std::unordered_map<std::string_view, SpriteInfo*> byName_;
    std::unordered_map<std::string, std::vector<PuppetPart>> puppets_;
    std::list<Page> pages_;
    std::vector<std::pair<SpriteInfo*, std::string>> glosses_; // by name, until all pictures are known
    std::vector<const SpriteInfo*> greys_;                     // likewise
};

// The order of the lines matters: a picture belongs to the last sheet before it, and a part finds
// only pictures that are listed before it.
Art::Art()
{
    const std::filesystem::path path = AssetPath("art/index");
    const std::optional<std::string> text = ReadFile(path);
    if (!text) throw DataError(path.string() + " is missing");
    for (size_t start = 0; start < text->size();) {
        const size_t end = std::min(text->find('\n', start), text->size());
        Words line(std::string_view(*text).substr(start, end - start));
        const std::string_view kind = line.word();
        if (kind == "sheet") ReadSheet(line);
        if (kind == "picture") ReadPicture(line);
        if (kind == "part") ReadPart(line);
        start = end + 1;
    }
    for (const auto& [sprite, gloss] : glosses_) sprite->gloss = Find(gloss);
    for (const SpriteInfo* grey : greys_) {
        // "icons/sword/grey" is cut at its last slash and becomes the grey of "icons/sword".
        // Without a picture of that name it is linked to nothing.
        const auto coloured = byName_.find(std::string_view(grey->name).substr(0, grey->name.rfind('/')));
        if (coloured != byName_.end()) coloured->second->grey = grey;
    }
    glosses_.clear();
    greys_.clear();
}

void Art::ReadSheet(Words line)
{
    Sheet& sheet = sheets_.emplace_back();
    sheet.name = line.word();
    // Four numbers for each size, until the line ends. The sizes lie one behind the other in the
    // file: with 100 and 80 bytes, their offsets are 0 and 100.
    for (size_t offset = 0; !line.done(); offset += sheet.sizes.back().bytes) {
        Sheet::Size& size = sheet.sizes.emplace_back();
        size.width = line.number<int>();
        size.height = line.number<int>();
        size.before = line.number<size_t>();
        size.bytes = line.number<size_t>();
        size.offset = offset;
    }
}

void Art::ReadPicture(Words line)
{
    SpriteInfo& sprite = sprites_.emplace_back();
    sprite.name = line.word();
    sprite.size = line.point();
    sprite.origin = line.point();
    sprite.slice.left = line.number<float>();
    sprite.slice.top = line.number<float>();
    sprite.slice.right = line.number<float>();
    sprite.slice.bottom = line.number<float>();
    if (const std::string_view gloss = line.word(); gloss != "-") glosses_.emplace_back(&sprite, gloss);
    sprite.shadow = line.number<float>();
    // The scale is in pixels per unit: 200 pixels at scale 2 and 100 pixels at scale 1 both show
    // 100 units. Copies must come in the order of the sheet's sizes, because RegionOf uses one
    // index for both.
    for (float scale = line.number<float>(); !line.done(); scale /= 2) {
        SpriteInfo::Copy& copy = sprite.copies.emplace_back();
        copy.sheet = &sheets_.back();
        copy.x = line.number<int>();
        copy.y = line.number<int>();
        copy.width = line.number<int>();
        copy.height = line.number<int>();
        const Vec2 corner = line.point();
        copy.part = {corner.x, corner.y, float(copy.width) / scale, float(copy.height) / scale};
    }
    byName_.emplace(sprite.name, &sprite);
    if (sprite.name.ends_with("/grey")) greys_.push_back(&sprite);
}

void Art::ReadPart(Words line)
{
    const std::string unit(line.word());
    PuppetPart& part = puppets_[unit].emplace_back();
    part.name = line.word();
    part.parent = line.number<int>();
    part.pivot = line.point();
    const std::string picture = "world/units/" + unit + "/" + part.name;
    const auto look = [&](const char* name) { return Sprite(Find(picture + name)); };
    part.looks[0] = look("/player");
    part.looks[1] = look("/enemy");
    part.white = look("/white");
    part.grey = look("/grey");
}

const SpriteInfo* Art::Find(std::string_view name) const
{
    const auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
}

std::span<const PuppetPart> Art::Puppet(const std::string& unit) const
{
    const auto found = puppets_.find(unit);
    if (found == puppets_.end()) return {};
    return found->second;
}

/// The coarsest copy that still looks sharp. Turned and moving pictures need more pixels than they cover; more than
/// twice as many would flicker.
size_t CopyFor(const SpriteInfo& sprite, float pixelsPerUnit)
{
    constexpr float kEnough = 1.1f;
    size_t best = 0;
    // A part 100 units wide at 1 pixel per unit needs 110 pixels: of copies with 400, 200 and 100
    // pixels, the second is taken. If even the first is too small, it is used all the same.
    for (size_t i = 1; i < sprite.copies.size(); ++i)
        if (float(sprite.copies[i].width) >= sprite.copies[i].part.w * pixelsPerUnit * kEnough) best = i;
    return best;
}

// The sprite needs at least one copy. The texture in the result lasts until its page is forgotten,
// which ForgetDownTo doesn't do in the frame of its last use.
Region Art::RegionOf(const SpriteInfo& sprite, float pixelsPerUnit)
{
    const size_t index = CopyFor(sprite, pixelsPerUnit);
    const SpriteInfo::Copy& copy = sprite.copies[index];
    if (!renderer()) return {nullptr, copy.part, {}};
    // One lost texture counts for all: every page goes, and its sheets are loaded again on demand.
    if (!pages_.empty() && pages_.front().texture.isLost())
        while (!pages_.empty()) Forget(pages_.front());

    Sheet::Size& size = copy.sheet->sizes[index];
    if (!size.page) Load(*copy.sheet, size);
    size.page->lastUse = renderer()->frame();
    const Vec2i page = size.page->texture.size();
    const float w = float(page.x), h = float(page.y);
    return {&size.page->texture,
            copy.part,
            {float(size.place.x + copy.x) / w, float(size.place.y + copy.y) / h, float(copy.width) / w,
             float(copy.height) / h}};
}

void Art::Load(const Sheet& sheet, Sheet::Size& size)
{
    // Unpack writes to the page and place that are set here. They stay set when it fails, so
    // RegionOf doesn't try again until the page is forgotten.
    FindRoom(size);
    try {
        Unpack(sheet, size);
    } catch (const DataError& error) {
        log().Exception(error);
        const std::vector<uint32_t> empty(size_t(size.width));
        for (int y = 0; y < size.height; ++y)
            size.page->texture.Update(size.place.x, size.place.y + y, size.width, 1, empty.data(), size.width);
    }
}

void Art::Unpack(const Sheet& sheet, const Sheet::Size& size)
{
    const std::filesystem::path path = AssetPath("art/" + sheet.name + ".pixels");
    std::ifstream file(path, std::ios::binary);
    std::vector<char> packed(size.bytes);
    file.seekg(std::streamoff(size.offset));
    file.read(packed.data(), std::streamsize(packed.size()));
    if (!file) throw DataError(path.string() + " is missing or damaged");

    // A few rows at a time, so that large pictures don't need their memory twice.
    constexpr int kRows = 64;
    const std::unique_ptr<ZSTD_DCtx, decltype(&ZSTD_freeDCtx)> unpacker(ZSTD_createDCtx(), ZSTD_freeDCtx);
    std::vector<uint32_t> rows(size_t(size.width) * kRows);
    ZSTD_inBuffer input{packed.data(), packed.size(), 0};
    // Fills the start of rows, so `pixels` must not exceed its size. The input keeps its position,
    // and each call goes on where the last one stopped.
    const auto unpack = [&](size_t pixels) {
        ZSTD_outBuffer output{rows.data(), pixels * sizeof rows[0], 0};
        while (output.pos < output.size) {
            // When neither position moves, the data has ended too early; without this check the
            // loop would go on forever.
            const size_t before = output.pos + input.pos;
            if (ZSTD_isError(ZSTD_decompressStream(unpacker.get(), &output, &input)) ||
                output.pos + input.pos == before)
                throw DataError(path.string() + " is damaged");
        }
    };
    // The pixels in front of this sheet must be unpacked to get past them, and are then
    // overwritten. At width 100, rows holds 6400 pixels, so 15000 are passed in steps of 6400,
    // 6400 and 2200.
    for (size_t done = 0; done < size.before; done += rows.size()) unpack(std::min(rows.size(), size.before - done));
    for (int y = 0; y < size.height; y += kRows) {
        const int count = std::min(kRows, size.height - y);
        unpack(size_t(size.width) * size_t(count));
        size.page->texture.Update(size.place.x, size.place.y + y, size.width, count, rows.data(), size.width);
    }
}

void Art::FindRoom(Sheet::Size& size)
{
    const auto place = [&](Page& page) {
        const std::optional<Packer::Place> found = page.free.Add(size.width, size.height);
        if (found) {
            size.page = &page;
            size.place = *found;
        }
        return found.has_value();
    };
    for (Page& page : pages_)
        if (place(page)) return;

    const Vec2i alone{size.width, size.height + Texture::kCorner + 1};
    // A sheet may take a third of a shared page, 1398101 pixels. One of 2048 by 1024 has 2097152
    // and gets its own texture. Testing the sides first also keeps the product from overflowing.
    const bool shares = alone.x <= kPageWidth && alone.y <= kPageHeight && alone.x * alone.y <= kMostSharedPixels;
    const Vec2i page = shares ? Vec2i{kPageWidth, kPageHeight} : alone;
    // This must come before the new page is added, whose lastUse of 0 would make it the first to
    // go. The target may be negative; then all pages go, unless the frame needs them.
    ForgetDownTo(renderer()->pixelsToKeep() - page.x * page.y);
    place(pages_.emplace_back(page.x, page.y));
}

void Art::ForgetDownTo(int pixels)
{
    int held = 0;
    for (const Page& page : pages_) held += page.pixels();
    while (held > pixels && !pages_.empty()) {
        Page& oldest = *std::ranges::min_element(pages_, {}, &Page::lastUse);
        // If the oldest page was used in this frame, so were all the others. The total may then
        // stay above `pixels`.
        if (oldest.lastUse == renderer()->frame()) return;
        held -= oldest.pixels();
        Forget(oldest);
    }
}

void Art::Forget(Page& page)
{
    // The pointers go before the page: a size that kept its pointer would make RegionOf use a
    // destroyed texture.
    for (Sheet& sheet : sheets_)
        for (Sheet::Size& size : sheet.sizes)
            if (size.page == &page) size.page = nullptr;
    pages_.remove_if([&](const Page& other) { return &other == &page; });
}

Art& art()
{
    static Art instance;
    return instance;
}

} // namespace

Region RegionOf(const SpriteInfo& sprite, float pixelsPerUnit) { return art().RegionOf(sprite, pixelsPerUnit); }

void ForgetPictures()
{
    if (renderer()) art().ForgetDownTo(0);
}

std::span<const PuppetPart> FindPuppet(std::string_view unit) { return art().Puppet(std::string(unit)); }

std::span<const EnumEntry> EnumEntries(Side)
{
    static constexpr EnumEntry kNames[] = {{"Player", 0}, {"Enemy", 1}};
    return kNames;
}

Sprite FindSprite(std::string_view name, Side side)
{
    const char* colours = side == Side::Player ? "/player" : "/enemy";
    // For "castle" and the player, "castle/player" is tried first, then "castle".
    const Sprite painted = Sprite::Find(std::string(name) + colours);
    return painted ? painted : Sprite::Find(name);
}

Sprite Sprite::Find(std::string_view name) { return Sprite(art().Find(name)); }

const std::string& Sprite::name() const
{
    static const std::string none;
    return info_ ? info_->name : none;
}

Vec2 Sprite::size() const { return info_ ? info_->size : Vec2{}; }

void DescribeValue(Fields& fields, Sprite& sprite)
{
    std::string name = sprite.name();
    fields.Value(name);
    if (!fields.isReading()) return;
    // An empty name means no picture and is no error; an unknown one leaves the sprite empty and
    // fails.
    sprite = name.empty() ? Sprite() : Sprite::Find(name);
    if (!sprite && !name.empty()) fields.Fail("there is no picture \"" + name + "\" in assets/art");
}

} // namespace host
