/*
 * Renders pictures with librsvg and cairo, packs them onto sheets and writes the compressed pixels
 * to a file, while the matching lines of the index go back to the caller. An Artist parses its
 * picture once and then draws it at every size, cut down to what is visible. For each size all
 * cuttings are arranged anew, so a picture has a different place at each size, and its line in the
 * index grows by one set of numbers. The sheets of one call are compressed together, size by size.
 * The position in the lists ties each picture, artist, cutting, place and line together, so their
 * order must stay the same.
 */
#include "sheet.h"

#include "host/draw/packer.h"

#include <cairo.h>
#include <cmath>
#include <fstream>
#include <librsvg/rsvg.h>
#include <memory>
#include <numeric>
#include <zstd.h>

namespace {

struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> data; // 0xAARRGGBB, colours multiplied with their alpha

    // The vector starts with zeros, which is transparent, so whatever isn't painted later stays
    // empty.
    Pixels(int w, int h) : width(w), height(h), data(size_t(w) * size_t(h)) {}
    uint32_t& At(int x, int y) { return data[size_t(y) * size_t(width) + size_t(x)]; }
    uint32_t At(int x, int y) const { return data[size_t(y) * size_t(width) + size_t(x)]; }
};

/// A picture without its empty edges. There is a transparent line around it, which keeps the edges of turned pictures
/// smooth, and a second one that keeps neighbours from shining through.
struct Cutting {
    Pixels pixels;
    int x = 0, y = 0, width = 0, height = 0; // what is drawn of them
    double partX = 0, partY = 0;             // the start of that area in the drawing, in units of the game
};

// Colours are already multiplied with alpha, so white is the alpha value in every channel: half
// transparent white is 0x80808080. The weights of grey add up to 1, which keeps it from exceeding
// alpha. The factor 0x010101 copies one byte into all three channels.
uint32_t Toned(uint32_t pixel, Tone tone)
{
    if (tone == Tone::Drawn) return pixel;
    const uint32_t alpha = pixel >> 24;
    const double grey = (pixel >> 16 & 255) * .3 + (pixel >> 8 & 255) * .59 + (pixel & 255) * .11;
    return alpha << 24 | (tone == Tone::White ? alpha : uint32_t(grey)) * 0x010101;
}

// Keeps a reference to its picture, which must therefore live as long as the artist does.
class Artist {
public:
    explicit Artist(const Picture& picture) : picture_(picture)
    {
        const Box& region = picture.region;
        // The region becomes the viewBox, so rendering the document yields just that part of the
        // drawing.
        const std::string document = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"" + Spaced(region.x) +
                                     Spaced(region.y) + Spaced(region.w) + Spaced(region.h) + "\"><style>" +
                                     picture.style + "</style>" + picture.art + "</svg>";
        // The stream reads from `document` without copying it, which works because the whole text
        // is parsed before the constructor ends.
        GInputStream* stream = g_memory_input_stream_new_from_data(document.data(), gssize(document.size()), nullptr);
        GError* error = nullptr;
        drawing_.reset(rsvg_handle_new_from_stream_sync(stream, nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, &error));
        // Released before the check below can throw.
        g_object_unref(stream);
        ThrowIf(error);
    }

    /// Each `size` halves the pixels of a row. A picture that bleeds is repeated outside the frame where it touches it.
    Cutting Draw(int size, bool bleeds) const
    {
        // A scale of 80 becomes 40 for size 1 and 20 for size 2.
        const double scale = picture_.scale / (1 << size);
        const Pixels all = Render(scale);
        // The bounds start inside out, and right and bottom lie one behind the last visible pixel.
        // If right is still 0 afterwards, nothing was visible.
        int left = all.width, top = all.height, right = 0, bottom = 0;
        for (int y = 0; y < all.height; ++y)
            for (int x = 0; x < all.width; ++x) {
                if (all.At(x, y) == 0) continue;
                left = std::min(left, x);
                top = std::min(top, y);
                right = std::max(right, x + 1);
                bottom = std::max(bottom, y + 1);
            }
        // What remains is a small transparent cutting, so even an empty picture gets a place and
        // complete numbers in the index.
        if (right == 0) left = top = right = bottom = 0; // an empty picture

        constexpr int kEdge = 2;
        Cutting cutting{Pixels(right - left + 2 * kEdge, bottom - top + 2 * kEdge)};
        for (int y = 0; y < cutting.pixels.height; ++y)
            for (int x = 0; x < cutting.pixels.width; ++x) {
                const int fromX = x + left - kEdge, fromY = y + top - kEdge;
                // The nearest pixel inside the picture. A position that had to be moved lies
                // outside: it repeats that pixel if the picture bleeds, and otherwise stays
                // transparent.
                const int nearX = std::clamp(fromX, 0, all.width - 1), nearY = std::clamp(fromY, 0, all.height - 1);
                if (bleeds || (nearX == fromX && nearY == fromY)) cutting.pixels.At(x, y) = all.At(nearX, nearY);
            }
        // With 10 visible columns the cutting is 14 wide. Normally x is 1 and the width 12, so one
        // transparent line is drawn along. If the picture bleeds and touches both sides, x is 2
        // and the width 10, and the repeated pixels lie just outside the drawn area.
        cutting.x = bleeds && left == 0 ? kEdge : 1;
        cutting.y = bleeds && top == 0 ? kEdge : 1;
        cutting.width = cutting.pixels.width - cutting.x - (bleeds && right == all.width ? kEdge : 1);
        cutting.height = cutting.pixels.height - cutting.y - (bleeds && bottom == all.height ? kEdge : 1);
        // For example, with left 5, x 1 and a scale of 10, the area starts (5 + 1 - 2) / 10 = 0.4
        // units into the region, one pixel before what is visible.
        cutting.partX = (picture_.region.x - picture_.frame.x) * picture_.units + (left + cutting.x - kEdge) / scale;
        cutting.partY = (picture_.region.y - picture_.frame.y) * picture_.units + (top + cutting.y - kEdge) / scale;
        return cutting;
    }

private:
    Pixels Render(double scale) const
    {
        const double width = picture_.region.w * picture_.units * scale;
        const double height = picture_.region.h * picture_.units * scale;
        // Rounded up so that nothing is cut off: 102.4 pixels need 103. The place below keeps the
        // exact size, and so the exact scale.
        Pixels all(int(std::ceil(width)), int(std::ceil(height)));
        // Cairo paints straight into `all`, which must stay in place until the surface is
        // destroyed. Only after that are the pixels read.
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(all.data.data()), CAIRO_FORMAT_ARGB32,
                                                all.width, all.height, all.width * int(sizeof(uint32_t)));
        cairo_t* cairo = cairo_create(surface);
        const RsvgRectangle place{0, 0, width, height};
        GError* error = nullptr;
        rsvg_handle_render_document(drawing_.get(), cairo, &place, &error);
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
        // Checked last, so that a failure leaves no surface behind.
        ThrowIf(error);
        for (uint32_t& pixel : all.data) pixel = Toned(pixel, picture_.tone);
        return all;
    }

    void ThrowIf(GError* error) const
    {
        if (!error) return;
        // The message is copied before the error that owns it is freed.
        const std::string message = picture_.name + ": " + error->message;
        g_error_free(error);
        throw std::runtime_error(message);
    }

    struct Release {
        void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    };
    const Picture& picture_;
    std::unique_ptr<RsvgHandle, Release> drawing_;
};

struct Arrangement {
    int width = 0;
    int height = 0;
    std::vector<host::Packer::Place> places;

    // In 64 bits, as 2048 * (1 << 20) is already one more than an int can hold.
    int64_t area() const { return int64_t(width) * height; }
};

/// Finds a place for every picture, the tall ones first.
Arrangement Arranged(const std::vector<Cutting>& cuttings, int width)
{
    // Sorts positions and not the cuttings themselves, so that places[i] belongs to cuttings[i].
    // The sort is stable, so cuttings of equal height keep their order.
    std::vector<size_t> order(cuttings.size());
    std::iota(order.begin(), order.end(), size_t(0));
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return cuttings[i].pixels.height; });
    constexpr int kEndless = 1 << 20;
    host::Packer packer(width, kEndless);
    Arrangement made{width, 0, std::vector<host::Packer::Place>(cuttings.size())};
    // Counts on a place being found, so the width has to be at least that of the widest cutting.
    for (const size_t i : order) made.places[i] = *packer.Add(cuttings[i].pixels.width, cuttings[i].pixels.height);
    made.height = packer.usedHeight();
    return made;
}

/// The smallest sheet that isn't much higher than wide and that fits on a page of the game.
Arrangement Arranged(const std::vector<Cutting>& cuttings)
{
    constexpr int kMaxWidth = 2048, kMaxHeight = 2040, kTries = 16;
    const auto isHandy = [](const Arrangement& sheet) {
        return sheet.height <= kMaxHeight && sheet.height <= sheet.width * 3 / 2;
    };
    int widest = 0;
    for (const Cutting& cutting : cuttings) widest = std::max(widest, cutting.pixels.width);
    Arrangement best = Arranged(cuttings, std::max(kMaxWidth, widest));
    for (int i = 1; i <= kTries; ++i) {
        // Tries 16 widths in even steps down to the widest picture: if that is 448 wide, 1948,
        // 1848 and so on to 448.
        Arrangement next = Arranged(cuttings, std::max(widest, kMaxWidth - (kMaxWidth - widest) * i / kTries));
        // Only a smaller area can win, and a handy sheet is not given up for one that isn't.
        if (next.area() < best.area() && (isHandy(next) || !isHandy(best))) best = std::move(next);
    }
    return best;
}

/// With zstd. The window reaches from the enemy's look back to the player's, which differs only by its colours.
std::string Packed(const std::vector<uint32_t>& pixels)
{
    constexpr int kLevel = 10;  // higher ones take up to three times as long, and save a twentieth
    constexpr int kWindow = 23; // 8 MB, which the game needs for unpacking, too
    const std::unique_ptr<ZSTD_CCtx, decltype(&ZSTD_freeCCtx)> zstd(ZSTD_createCCtx(), ZSTD_freeCCtx);
    ZSTD_CCtx_setParameter(zstd.get(), ZSTD_c_compressionLevel, kLevel);
    ZSTD_CCtx_setParameter(zstd.get(), ZSTD_c_windowLog, kWindow);
    // The shortest match is one pixel, 4 bytes.
    ZSTD_CCtx_setParameter(zstd.get(), ZSTD_c_minMatch, sizeof pixels[0]);

    const size_t bytes = pixels.size() * sizeof pixels[0];
    // Room for the worst case, cut to the real length afterwards.
    std::string packed(ZSTD_compressBound(bytes), '\0');
    packed.resize(ZSTD_compress2(zstd.get(), packed.data(), packed.size(), pixels.data(), bytes));
    return packed;
}

} // namespace

std::string Piece::line() const
{
    std::string line;
    for (const double edge : slice) line += Spaced(edge);
    // The "-" for no gloss keeps the number of columns the same on every line.
    return line + " " + (gloss.empty() ? "-" : gloss) + Spaced(shadow);
}

std::string BakeSheets(const std::vector<std::vector<Picture>>& sheets, const SheetOptions& options,
                       const Pieces& pieces, const std::filesystem::path& file)
{
    struct Sheet {
        std::string head;
        std::vector<std::string> lines;
        std::vector<std::unique_ptr<Artist>> artists;
    };
    std::vector<Sheet> made;
    for (const std::vector<Picture>& pictures : sheets) {
        Sheet& sheet = made.emplace_back();
        sheet.head = "sheet " + file.stem().string();
        for (const Picture& picture : pictures) {
            sheet.artists.push_back(std::make_unique<Artist>(picture));
            // After the name come the size of the frame and the place of the drawing's origin in
            // it, in units of the game: a frame that starts at -50 with 0.01 units gives 0.5.
            std::string line = "picture " + picture.name + Spaced(picture.frame.w * picture.units) +
                               Spaced(picture.frame.h * picture.units) + Spaced(-picture.frame.x * picture.units) +
                               Spaced(-picture.frame.y * picture.units);
            const auto piece = pieces.find(picture.name);
            sheet.lines.push_back(line + (piece == pieces.end() ? Piece() : piece->second).line() +
                                  Spaced(picture.scale));
        }
    }

    std::string content;
    for (int size = 0; size < options.sizes; ++size) {
        std::vector<uint32_t> all;
        for (Sheet& sheet : made) {
            std::vector<Cutting> cuttings;
            for (const auto& artist : sheet.artists) cuttings.push_back(artist->Draw(size, options.bleeds));
            const Arrangement arrangement = Arranged(cuttings);
            Pixels pixels(arrangement.width, arrangement.height);
            for (size_t i = 0; i < cuttings.size(); ++i) {
                const Cutting& cutting = cuttings[i];
                const auto [x, y] = arrangement.places[i];
                // Row by row, because a row of the sheet is usually longer than one of the
                // cutting.
                for (int row = 0; row < cutting.pixels.height; ++row)
                    std::copy_n(&cutting.pixels.data[size_t(row * cutting.pixels.width)], cutting.pixels.width,
                                &pixels.At(x, y + row));
                sheet.lines[i] += Spaced(x + cutting.x) + Spaced(y + cutting.y) + Spaced(cutting.width) +
                                  Spaced(cutting.height) + Spaced(cutting.partX) + Spaced(cutting.partY);
            }
            // The third number is where this sheet starts among the unpacked pixels of its size,
            // counted in pixels. It must be taken before the sheet is appended: behind a first
            // sheet of 100 by 50, the second starts at 5000.
            sheet.head += Spaced(pixels.width) + Spaced(pixels.height) + " " + std::to_string(all.size());
            all.insert(all.end(), pixels.data.begin(), pixels.data.end());
        }
        const std::string packed = Packed(all);
        // All sheets share the packed block, so each head gets its length. The blocks follow each
        // other without gaps, so the lengths of the earlier ones tell where the next begins.
        for (Sheet& sheet : made) sheet.head += " " + std::to_string(packed.size());
        content += packed;
    }
    // Written before the lines are returned, so if this fails, the caller gets no lines that name
    // the file.
    WriteFile(file, content);

    std::string index;
    for (const Sheet& sheet : made) {
        index += sheet.head + "\n";
        for (const std::string& line : sheet.lines) index += line + "\n";
    }
    return index;
}

void WriteFile(const std::filesystem::path& file, std::string_view content)
{
    // Written under another name in the same folder and renamed at the end, so an interrupted run
    // leaves no half-written file under the real name.
    const std::filesystem::path part = file.string() + ".part";
    std::ofstream out(part, std::ios::binary);
    out.write(content.data(), std::streamsize(content.size()));
    // Closing writes out what is still buffered, so the check after it also notices a failure
    // there, as well as a file that couldn't be opened.
    out.close();
    if (!out) throw std::runtime_error("can't write " + part.string());
    std::filesystem::rename(part, file);
}
