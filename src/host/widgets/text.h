// Text: the widget for everything that is written.
//
//     "Text": {"Role": "button", "Key": "General/Collect"}
//     "Text": {"Role": "body", "Text": "<sprite name=coin> 150", "Align": "top left"}
//
// The roles are in assets/config/TextStyles.json, the tags in text/markup.cpp.
#pragma once

#include "host/draw/painter.h"
#include "host/text/layout.h"
#include "host/widgets/graphic.h"

#include <concepts>

namespace host {

class GlyphPage;

class Text final : public Graphic, public IContent {
public:
    Text();
    ~Text() override;

    void SetText(std::string_view text);
    void SetText(std::integral auto number) { SetNumber(int64_t(number)); }
    /// Without tags: what a player wrote.
    void SetPlainText(std::string_view text);
    const std::string& text(); ///< with its tags
    /// "Table/Key": the text in the player's language, also after a change of language.
    void SetKey(std::string key);

    void SetRole(std::string_view role);
    /// Where the text stands in its box: "left", "top right". Centred where no edge is named.
    void SetAlign(std::string_view edges);
    /// A text that doesn't fit gets smaller.
    void SetMaxSize(float size);
    float fittedSize();

    /// The size at full scale; with a width, in lines no longer than that.
    Vec2 PreferredSize(float width = 0) override;
    /// The address of the link at a point of the scene, or nothing.
    std::string_view LinkAt(Vec2 worldPoint);
    /// Before the character at this byte of a text without tags, on the base line, in local points.
    Vec2 CursorAt(size_t byte);

    void Draw(Painter& painter) override;
    void Describe(Fields& fields) override;

private:
    void SetNumber(int64_t number);
    void Write(std::string_view text, bool hasTags);
    void Changed();
    void Read();
    void Fit();
    void PlaceGlyphs(float scale);
    bool PlaceLayer(bool outlines);

    // What is written, and how
    std::string text_;
    bool hasTags_ = true;
    std::string key_;
    uint32_t language_ = 0; // in which the key was read last
    TextStyle style_;
    TextBox box_;

    // What follows from that, as far as it is known
    bool read_ = false;
    bool fitted_ = false;
    bool placed_ = false;
    TextLayout layout_;

    // Its picture
    float scale_ = 0; // of the glyphs: pixels for a unit
    Color placedColor_;
    Affine lastTransform_;
    std::shared_ptr<GlyphPage> page_;
    std::vector<Vertex> vertices_;
    size_t outlineVertices_ = 0; // they come first: outlines lie under all letters
    std::vector<std::pair<Sprite, Rect>> icons_;
};

} // namespace host
