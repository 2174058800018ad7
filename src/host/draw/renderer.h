// Renderer: brings pictures into the window, a texture or a PNG.
#pragma once

#include "host/draw/raster.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

namespace host {

class Painter;
class RenderTexture;

/// The screen of the game. There is one at a time, or none in a run without pictures. Textures are lost with it.
class Renderer {
public:
    /// A window that can be resized. Throws when there is no display. Without a graphics card it is drawn slowly.
    static std::unique_ptr<Renderer> Window(const char* title, int width, int height);
    /// Draws into main memory. A software driver would need more memory than the whole game.
    static std::unique_ptr<Renderer> Offscreen(int width, int height);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    SDL_Window* window() const; ///< nullptr when nothing is shown
    SDL_Renderer* card() const; ///< nullptr when the game draws without one
    Vec2i size() const;         ///< in pixels
    /// Limits the picture's shape, width divided by height. In a window of another shape, bars fill the rest.
    void LimitShape(float slimmest, float widest);
    Rect picture() const; ///< in pixels, from the window's upper left corner

    /// Draws the next picture and shows it.
    void Frame(const std::function<void(Painter&)>& draw);
    /// The same into a PNG, whatever the size of the screen.
    void FrameToFile(Vec2i size, const std::filesystem::path& file, const std::function<void(Painter&)>& draw);
    int drawCalls() const; ///< of the last frame
    /// The number of the frame that is being drawn, or of the next one.
    uint32_t frame() const;
    /// How many of the pictures' pixels may stay loaded for later frames.
    int pixelsToKeep() const;

private:
    void FrameWithCard(const std::function<void(Painter&)>& draw);
    void FrameWithoutCard(const std::function<void(Painter&)>& draw);
    const RenderTexture& PictureOf(Vec2i size, const std::function<void(Painter&)>& draw);

    struct Parts;
    explicit Renderer(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> parts_;
};

/// nullptr in a run without pictures.
Renderer* renderer();

/// Pixels on the graphics card, or in main memory where there is none.
class GraphicsMemory {
public:
    ~GraphicsMemory();
    GraphicsMemory(const GraphicsMemory&) = delete;
    GraphicsMemory& operator=(const GraphicsMemory&) = delete;

    SDL_Texture* sdl() const { return texture_; }            ///< on the card
    Bitmap bitmap() const { return {pixels_.get(), size_}; } ///< in main memory
    Vec2i size() const { return size_; }
    bool isLost() const;                                        ///< its renderer is gone, or there was none
    const std::optional<Vec2>& white() const { return white_; } ///< where it is white, for plain colours

protected:
    GraphicsMemory(int sdlAccess, int width, int height);
    std::optional<Vec2> white_;

private:
    struct Free {
        void operator()(uint32_t* pixels) const { std::free(pixels); }
    };
    SDL_Texture* texture_ = nullptr;
    std::unique_ptr<uint32_t[], Free> pixels_;
    Vec2i size_;
    uint32_t renderer_;
};

/// Pixels that come from the game. Each is 0xAARRGGBB, its colour already multiplied with its alpha.
class Texture final : public GraphicsMemory {
public:
    enum class Content { Transparent, Unknown };

    /// Has some white pixels for drawing plain colours: leave the upper left square of kCorner pixels free.
    Texture(int width, int height, Content content = Content::Transparent);
    static constexpr int kCorner = 4;

    /// Rows lie `stride` pixels apart.
    void Update(int x, int y, int width, int height, const uint32_t* pixels, int stride);
};

/// A picture that the game draws itself: a unit for a button, a battlefield at rest, a screenshot.
class RenderTexture final : public GraphicsMemory {
public:
    RenderTexture(int width, int height);

    /// Starts with a transparent picture. May be called while the screen is being drawn. Returns the number of draw
    /// calls.
    int Paint(const std::function<void(Painter&)>& draw);
    void DrawTo(Painter& painter, const Rect& rect, Color color = kWhite) const;
    std::vector<uint32_t> pixels() const { return Rows(0, size().y); } ///< 0xAARRGGBB, not multiplied with their alpha
    void SavePng(const std::filesystem::path& file) const;

private:
    std::vector<uint32_t> Rows(int from, int count) const;
};

} // namespace host
