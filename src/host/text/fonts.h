// Fonts: the typefaces of the interface, and the pictures of their glyphs on the graphics card.
#pragma once

#include "host/draw/packer.h"
#include "host/service.h"
#include "host/text/styles.h"
#include "host/text/typeface.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace host {

class Texture;

/// A glyph's part of its page, and its rectangle on the screen: in pixels from its place on the base line, y downwards.
struct GlyphPatch {
    Rect uv;
    Rect pixels;
};

/// One texture full of glyphs. A text takes all of its glyphs from one page, so that a screen of texts is one batch.
class GlyphPage {
public:
    GlyphPage();
    ~GlyphPage();

    const Texture& texture() const { return *texture_; }
    /// Drawn when first asked for. nullptr when the page is full.
    const GlyphPatch* Find(TypefaceId typeface, uint32_t glyph, const GlyphLook& look);

private:
    std::unique_ptr<Texture> texture_;
    std::unordered_map<uint64_t, GlyphPatch> patches_;
    Packer packer_;
    GlyphPicture picture_;
    std::vector<uint32_t> pixels_;
};

class Fonts : public Service<Fonts> {
public:
    /// One typeface stands in for the other when its file is damaged. Throws when both are damaged.
    Fonts();
    ~Fonts();

    const Typeface& GetTypeface(TypefaceId id) const { return *typefaces_[size_t(id)]; }

    /// Where new texts find their glyphs. Older pages live as long as a text shows them.
    const std::shared_ptr<GlyphPage>& page();
    void TurnPage();

private:
    std::shared_ptr<const Typeface> typefaces_[2];
    std::shared_ptr<GlyphPage> page_;
    std::shared_ptr<GlyphPage> lastPage_; // may still be in the picture that is being drawn
};

inline Fonts& fonts() { return Fonts::current(); }
inline const Typeface& GetTypeface(TypefaceId id) { return fonts().GetTypeface(id); }

} // namespace host
