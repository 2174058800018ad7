// Where pictures end up: the window, a place in memory, a texture, a PNG.
#pragma once

#include "host/math.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <vector>

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

namespace host {

class Painter;

/// The screen of the game. There is one at a time, or none in a run without pictures. Textures are lost with it.
class Renderer {
public:
    /// A window that can be resized. Throws when there is no display.
    static std::unique_ptr<Renderer> Window(const char* title, int width, int height);
    /// Draws into memory, without a display.
    static std::unique_ptr<Renderer> Offscreen(int width, int height);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    SDL_Window* window() const;
    SDL_Renderer* sdl() const;
    Vec2i size() const; ///< in pixels
    /// Pictures keep to shapes between these two, in width by height, and stand between bars in a window of another.
    void LimitShape(float slimmest, float widest);
    Rect picture() const; ///< in pixels, from the window's upper left corner

    /// Draws the next picture and shows it.
    void Frame(const std::function<void(Painter&)>& draw);
    /// The same into a PNG, whatever the size of the screen.
    void FrameToFile(Vec2i size, const std::filesystem::path& file, const std::function<void(Painter&)>& draw);
    int drawCalls() const; ///< of the last frame
    /// Of the frame that is being drawn, or of the next one.
    uint32_t frame() const;
    /// How many of the pictures' pixels may stay loaded for later frames.
    int pixelsToKeep() const;

private:
    struct Parts;
    explicit Renderer(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> parts_;
};

/// nullptr in a run without pictures.
Renderer* renderer();
/// Whether colours can be blended that are already multiplied with their alpha. SDL's software renderer can't.
bool isPremultiplied();

/// Memory of the graphics card.
class GraphicsMemory {
public:
    ~GraphicsMemory();
    GraphicsMemory(const GraphicsMemory&) = delete;
    GraphicsMemory& operator=(const GraphicsMemory&) = delete;

    SDL_Texture* sdl() const { return texture_; }
    Vec2i size() const { return size_; }
    bool isLost() const; ///< its renderer is gone, or there was none

protected:
    GraphicsMemory(int sdlAccess, int width, int height);

private:
    SDL_Texture* texture_ = nullptr;
    Vec2i size_;
    uint32_t renderer_;
};

/// Pixels that come from the game. Each is 0xAARRGGBB, its colour already multiplied with its alpha.
class Texture final : public GraphicsMemory {
public:
    enum class Content { Transparent, Unknown };

    /// Has some white pixels that plain colours are drawn with: leave the square of kCorner free.
    Texture(int width, int height, Content content = Content::Transparent);
    static constexpr int kCorner = 4;

    /// Rows lie `stride` pixels apart.
    void Update(int x, int y, int width, int height, const uint32_t* pixels, int stride);
};

/// A picture that the game draws itself: a unit for a button, a battlefield at rest, a screenshot.
class RenderTexture final : public GraphicsMemory {
public:
    RenderTexture(int width, int height);

    /// From a transparent picture. May be called while the screen is being drawn.
    void Paint(const std::function<void(Painter&)>& draw);
    void DrawTo(Painter& painter, const Rect& rect, Color color = kWhite) const;
    std::vector<uint32_t> pixels() const { return rows(0, size().y); } ///< 0xAARRGGBB, not multiplied with their alpha
    void SavePng(const std::filesystem::path& file) const;

private:
    std::vector<uint32_t> rows(int from, int count) const;
};

} // namespace host
