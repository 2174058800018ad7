/*
 * Reads a font file and serves it in two ways: Shape turns text into glyphs with HarfBuzz,
 * measured in parts of the font size, and Draw renders one of these glyphs with FreeType into a
 * picture of coverage values. Both libraries work on the same bytes, which Library keeps in
 * memory. Shape and Draw are const but change the shared buffer and face, so calls on one Typeface
 * must not overlap.
 */
#include "host/text/typeface.h"

#include "host/data/files.h"
#include "host/errors.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H
#include <hb-ot.h>
#include <hb.h>

#include <span>

namespace host {
namespace {

constexpr float kFixed = 64;   // FreeType counts in 64ths of a pixel
constexpr float kDrop = 0.35f; // how far the shadow lies below, as a part of the outline's width

/// Texts of other players may hold control characters, which no typeface has: they show as blanks.
bool IsControl(hb_codepoint_t character)
{
    return character < 0x20 || (character >= 0x7F && character < 0xA0) || character == 0x2028 || character == 0x2029;
}

/// Adds an outline to the picture; where it lies over what is there already, the higher value counts.
void Cover(FT_Library library, FT_Outline& outline, GlyphPicture& picture)
{
    FT_Raster_Params params{};
    // With the direct flag FreeType fills no bitmap but calls gray_spans; the clip box keeps the
    // spans inside the picture.
    params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
    params.clip_box = {0, 0, picture.width, picture.height};
    params.user = &picture;
    params.gray_spans = [](int y, int count, const FT_Span* spans, void* user) {
        auto& picture = *static_cast<GlyphPicture*>(user);
        // FreeType counts rows from the bottom, the picture from the top: at height 10, y = 0 is
        // row 9.
        uint8_t* row = &picture.coverage[size_t(picture.height - 1 - y) * picture.width];
        for (const FT_Span& span : std::span(spans, size_t(count)))
            for (int x = span.x, end = x + span.len; x < end; ++x) row[x] = std::max(row[x], span.coverage);
    };
    FT_Outline_Render(library, &outline, &params);
}

/// A glyph made thicker on all sides. Holes that close leave loops behind, which count as filled.
class ThickOutline {
public:
    ThickOutline(FT_Library library, FT_Outline& glyph, float radius) : library_(library)
    {
        FT_Stroker stroker;
        if (FT_Stroker_New(library, &stroker)) throw std::bad_alloc();
        FT_Stroker_Set(stroker, std::lround(radius * kFixed), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Stroker_ParseOutline(stroker, &glyph, false);
        const FT_StrokerBorder outside = FT_Outline_GetOutsideBorder(&glyph);
        FT_UInt points = 0, contours = 0;
        FT_Stroker_GetBorderCounts(stroker, outside, &points, &contours);
        FT_Outline_New(library, points, FT_Int(contours), &outline_);
        // FT_Outline_New sets the counts to what it has allotted, and the export appends behind
        // them, so they must be 0 first.
        outline_.n_points = 0;
        outline_.n_contours = 0;
        FT_Stroker_ExportBorder(stroker, outside, &outline_);
        FT_Stroker_Done(stroker);
    }
    ~ThickOutline() { FT_Outline_Done(library_, &outline_); }
    ThickOutline(const ThickOutline&) = delete;

    FT_Outline& get() { return outline_; }

private:
    FT_Library library_;
    FT_Outline outline_{};
};

} // namespace

struct Typeface::Library {
    std::string bytes; // both libraries read from here
    FT_Library freetype = nullptr;
    FT_Face face = nullptr;
    hb_font_t* font = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();

    // Also runs when the constructor of Typeface throws halfway, hence the checks; hb_font_destroy
    // accepts null itself. The face goes before its FreeType library, and the bytes go last, as a
    // member.
    ~Library()
    {
        hb_buffer_destroy(buffer);
        hb_font_destroy(font);
        if (face) FT_Done_Face(face);
        if (freetype) FT_Done_FreeType(freetype);
    }
};

Typeface::Typeface(const std::filesystem::path& file) : library_(std::make_unique<Library>())
{
    Library& l = *library_;
    std::optional<std::string> bytes = ReadFile(file);
    if (!bytes) throw DataError(file.string() + " is missing");
    // The bytes must be in their final place before either library gets a pointer to them, and
    // stay unchanged from then on.
    l.bytes = std::move(*bytes);
    if (FT_Init_FreeType(&l.freetype)) throw std::bad_alloc();
    const auto* data = reinterpret_cast<const FT_Byte*>(l.bytes.data());
    if (FT_New_Memory_Face(l.freetype, data, FT_Long(l.bytes.size()), 0, &l.face) || !FT_IS_SCALABLE(l.face))
        throw DataError(file.string() + " is damaged");

    hb_blob_t* blob =
        hb_blob_create(l.bytes.data(), unsigned(l.bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    l.font = hb_font_create(face);
    // The font holds its own reference to the face, and the face to the blob, so ours can go.
    hb_face_destroy(face);
    hb_blob_destroy(blob);

    const float em = l.face->units_per_EM;
    ascent_ = l.face->ascender / em;
    // The descender is negative below the base line; descent_ is kept positive.
    descent_ = -l.face->descender / em;
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(l.face, FT_SFNT_OS2));
    capHeight_ = os2 && os2->sCapHeight > 0 ? os2->sCapHeight / em : ascent_ * 0.75f;
}

Typeface::~Typeface() = default;

void Typeface::Shape(std::string_view text, std::vector<ShapedGlyph>& glyphs) const
{
    hb_buffer_t* buffer = library_->buffer;
    hb_buffer_clear_contents(buffer);
    // Clusters become byte offsets into the text, which is how a glyph later finds its character.
    hb_buffer_add_utf8(buffer, text.data(), int(text.size()), 0, int(text.size()));
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, HB_SCRIPT_LATIN);
    hb_buffer_set_language(buffer, HB_LANGUAGE_INVALID);
    unsigned count = 0;
    hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count); // still characters
    // Replaced in the buffer and not in the text, so the byte offsets stay right: U+2028 takes
    // three bytes, a blank only one. After hb_shape the same field holds glyph indices.
    for (hb_glyph_info_t& info : std::span(infos, count))
        if (IsControl(info.codepoint)) info.codepoint = ' ';
    hb_shape(library_->font, buffer, nullptr, 0);

    infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = library_->face->units_per_EM;
    // Appends, so the caller clears the list if it wants only these. A new font is scaled to its
    // units per em: an advance of 1024 at 2048 units gives 0.5.
    for (unsigned i = 0; i < count; ++i)
        glyphs.push_back({infos[i].codepoint, infos[i].cluster, places[i].x_advance / em,
                          Vec2{float(places[i].x_offset), float(places[i].y_offset)} / em});
}

void Typeface::Draw(uint32_t glyph, const GlyphLook& look, GlyphPicture& picture) const
{
    const float outline = look.outline;
    // Stays empty for a glyph without contours, such as a blank, or one that fails to load.
    picture = {};
    FT_Face face = library_->face;
    // At 72 dpi a point is a pixel, so the size counts in pixels.
    FT_Set_Char_Size(face, 0, FT_F26Dot6(std::lround(look.size * kFixed)), 72, 72);
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return;
    FT_Outline& shape = face->glyph->outline;
    if (shape.n_points == 0) return;
    FT_Outline_Translate(&shape, std::lround(look.shift * kFixed), 0);

    // Room for the outline and one more pixel for soft edges: an outline of 2 takes 3 around and 1
    // below for the shadow. A glyph from 0 to 10 then gets top 13 and height 17, and is moved up
    // by 4.
    const int around = int(std::ceil(outline)) + (outline > 0);
    const int below = int(std::ceil(outline * kDrop));
    FT_BBox box;
    FT_Outline_Get_CBox(&shape, &box);
    picture.left = int(std::floor(box.xMin / kFixed)) - around;
    picture.top = int(std::ceil(box.yMax / kFixed)) + around;
    picture.width = int(std::ceil(box.xMax / kFixed)) + around - picture.left;
    picture.height = picture.top - int(std::floor(box.yMin / kFixed)) + around + below;
    picture.coverage.assign(size_t(picture.width) * picture.height, 0);
    // The picture's lower left corner becomes 0: since FreeType 2.14.2, no span can begin left of that.
    FT_Outline_Translate(&shape, -std::lround(picture.left * kFixed),
                         std::lround((picture.height - picture.top) * kFixed));

    if (outline <= 0) {
        Cover(library_->freetype, shape, picture);
        return;
    }
    ThickOutline thick(library_->freetype, shape, outline);
    Cover(library_->freetype, thick.get(), picture);
    // The shadow is the same thick shape, moved down: 45/64 of a pixel for an outline of 2. Cover
    // keeps the higher value, so it adds only what sticks out below.
    FT_Outline_Translate(&thick.get(), 0, -std::lround(outline * kDrop * kFixed));
    Cover(library_->freetype, thick.get(), picture);
}

} // namespace host
