/*
 * Loads the typefaces and draws their glyphs into shared textures as texts ask for them. Fonts
 * hands out the current page, and Find returns a glyph's patch in it, drawn at the first request.
 * When Find returns nullptr, the page is full; TurnPage then lets page() start an empty one.
 */
#include "host/text/fonts.h"

#include "host/data/files.h"
#include "host/draw/renderer.h"
#include "host/log.h"
#include "host/text/typeface.h"

namespace host {
namespace {

constexpr Vec2i kGlyphPage{2048, 1024};
constexpr int kGap = 1; // pixels between glyphs, so that smoothing never reads a neighbour

// Typeface from bit 56, glyph from 40, size from 20, outline from 4, shift below. Each value must
// fit its bits, so shift must be less than a pixel, or two looks could share a picture. Sizes are
// cut to sixteenths: 20.03 becomes 320, as 20 does.
constexpr uint64_t GlyphKey(TypefaceId typeface, uint32_t glyph, const GlyphLook& look)
{
    const auto sixteenths = [](float pixels) { return uint64_t(pixels * 16); };
    return uint64_t(typeface) << 56 | uint64_t(glyph) << 40 | sixteenths(look.size) << 20 |
           sixteenths(look.outline) << 4 | sixteenths(look.shift);
}

} // namespace

GlyphPage::GlyphPage()
    : texture_(std::make_unique<Texture>(kGlyphPage.x, kGlyphPage.y)),
      packer_(kGlyphPage.x, kGlyphPage.y)
{
    packer_.Add(Texture::kCorner + kGap, Texture::kCorner + kGap);
}

GlyphPage::~GlyphPage() = default;

const GlyphPatch* GlyphPage::Find(TypefaceId id, uint32_t glyph, const GlyphLook& look)
{
    const uint64_t key = GlyphKey(id, glyph, look);
    if (const auto known = patches_.find(key); known != patches_.end()) return &known->second;

    GetTypeface(id).Draw(glyph, look, picture_);
    const Vec2i size{picture_.width, picture_.height};
    GlyphPatch patch;
    // An empty picture takes no room on the page, but its patch is remembered like the others.
    if (size.x > 0) {
        const std::optional<Packer::Place> place = packer_.Add(size.x + kGap, size.y + kGap);
        if (!place) return nullptr;
        pixels_.clear();
        for (const uint8_t coverage : picture_.coverage) pixels_.push_back(coverage * 0x01010101u);
        texture_->Update(place->x, place->y, size.x, size.y, pixels_.data(), size.x);
        constexpr Vec2 kTexel{1.f / kGlyphPage.x, 1.f / kGlyphPage.y};
        patch.uv = {place->x * kTexel.x, place->y * kTexel.y, size.x * kTexel.x, size.y * kTexel.y};
        patch.pixels = {float(picture_.left), float(-picture_.top), float(size.x), float(size.y)};
    }
    return &patches_.emplace(key, patch).first->second;
}

Fonts::Fonts()
{
    std::string faults;
    for (const TypefaceId id : {TypefaceId::Display, TypefaceId::Text}) {
        const std::string file = "fonts/Vanguard" + std::string(EnumName(id)) + ".ttf";
        try {
            typefaces_[size_t(id)] = std::make_shared<Typeface>(AssetPath(file));
        } catch (const std::runtime_error& error) {
            faults += (faults.empty() ? "" : "; ") + std::string(error.what());
        }
    }
    if (faults.empty()) return;
    // The first if it was loaded, otherwise the second, which may be missing too.
    const auto& readable = typefaces_[typefaces_[0] ? 0 : 1];
    if (!readable) throw DataError(faults);
    log().Error(faults);
    for (auto& typeface : typefaces_)
        if (!typeface) typeface = readable;
}

Fonts::~Fonts() = default;

const std::shared_ptr<GlyphPage>& Fonts::page()
{
    if (!page_) page_ = std::make_shared<GlyphPage>();
    return page_;
}

// Releases the page before the last one, unless a text still holds it.
void Fonts::TurnPage() { lastPage_ = std::exchange(page_, nullptr); }

} // namespace host
