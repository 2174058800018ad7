/*
 * Opens the window or an offscreen picture, runs the drawing callback of each frame and owns the
 * memory of textures. With an accelerated SDL renderer, triangles go to the card; otherwise they
 * are drawn in main memory and copied to the window's surface. The callback only fills a Batches
 * object, and Submit draws it afterwards. The current renderer and its number are shared by all
 * textures here: one made under another renderer counts as lost, and its methods then do nothing
 * or fail. Saving reads a picture back in strips and writes it as PNG.
 */
#include "host/draw/renderer.h"

#include "host/draw/batches.h"
#include "host/log.h"

#include <SDL.h>
#include <fstream>
#include <malloc.h>
#include <png.h>
#include <stdexcept>

#ifdef __SANITIZE_ADDRESS__
/// After a graphics driver is unloaded, nobody can tell its leaks from ours.
extern "C" int dlclose(void*) { return 0; }
#endif

namespace host {

namespace {

// The same layout as in a Bitmap, so pixels pass to and from SDL without conversion.
constexpr uint32_t kPixelFormat = SDL_PIXELFORMAT_ARGB8888;
constexpr int kStrip = 64; // rows that are written or read at once, so that no picture needs its memory twice

Renderer* current = nullptr;
uint32_t currentId = 0; // counts the renderers: a new one may get the address of an old one

[[noreturn]] void Fail(const std::string& what) { throw std::runtime_error(what + ": " + SDL_GetError()); }

/// Makes the card draw into a texture while this object lives.
class Target {
public:
    // Remembers the target before it changes it, so that these objects can be nested.
    explicit Target(SDL_Texture* texture) : before_(SDL_GetRenderTarget(current->card()))
    {
        SDL_SetRenderTarget(current->card(), texture);
    }
    ~Target() { SDL_SetRenderTarget(current->card(), before_); }
    // A copy would restore the old target a second time, perhaps in the middle of other drawing.
    Target(const Target&) = delete;

private:
    SDL_Texture* before_;
};

/// Writes a picture into a file, a few rows at a time.
class PngFile {
public:
    // The stream and the PNG structures are members initialized before this body runs. libpng
    // keeps the address of file_, so the object must stay where it is.
    PngFile(const std::filesystem::path& path, Vec2i size) : path_(path), file_(path, std::ios::binary), size_(size)
    {
        png_set_write_fn(
            png_, &file_,
            [](png_struct* png, png_byte* bytes, size_t count) {
                // A failed write isn't noticed here, but the stream remembers it until Finish.
                static_cast<std::ofstream*>(png_get_io_ptr(png))->write(reinterpret_cast<char*>(bytes), long(count));
            },
            [](png_struct*) {});
        png_set_IHDR(png_, info_, uint32_t(size.x), uint32_t(size.y), 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_set_filter(png_, PNG_FILTER_TYPE_BASE, PNG_FILTER_NONE); // quick rather than small
        png_set_compression_level(png_, 3);
        png_write_info(png_, info_);
        // The pixels lie in memory as blue, green, red and alpha on a little-endian machine, and
        // PNG wants red first.
        png_set_bgr(png_);
    }
    ~PngFile() { png_destroy_write_struct(&png_, &info_); }
    PngFile(const PngFile&) = delete;

    // Takes whole rows only: the size must be a multiple of the width. Before Finish, all calls
    // together must have brought as many rows as the header promised.
    void Write(const std::vector<uint32_t>& rows)
    {
        for (size_t at = 0; at < rows.size(); at += size_t(size_.x))
            png_write_row(png_, reinterpret_cast<const png_byte*>(&rows[at]));
    }
    // The destructor only frees memory, so without this call the file lacks its end and errors go
    // unreported.
    void Finish()
    {
        png_write_end(png_, nullptr);
        if (!file_.flush()) throw std::runtime_error(path_.string() + " can't be written");
    }

private:
    std::filesystem::path path_;
    std::ofstream file_;
    Vec2i size_;
    png_struct* png_ = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_info* info_ = png_create_info_struct(png_);
};

/// The colour of a pixel before it was multiplied with its alpha.
uint32_t Straight(uint32_t pixel)
{
    const uint32_t a = pixel >> 24;
    // Alpha 0 would divide by zero, and 255 changes nothing.
    if (a == 0 || a == 255) return pixel;
    // Half of alpha is added to round: 64 with alpha 128 becomes (16320 + 64) / 128 = 128. The
    // limit keeps a channel larger than its alpha from spilling into the next one.
    const auto channel = [&](int shift) { return std::min(255u, ((pixel >> shift & 255) * 255 + a / 2) / a) << shift; };
    return a << 24 | channel(16) | channel(8) | channel(0);
}

/// Without a card, textures lie in main memory: one that is freed goes back to the system, the smaller buffers of each
/// frame don't.
void ReturnFreedTextures()
{
    // Blocks from 4 MiB on get a mapping of their own, which free returns at once. A texture of
    // 1024 x 1024 pixels is just large enough. Setting the threshold also stops glibc from raising
    // it by itself.
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    // Up to 8 MiB at the top of the heap stay with the process, so frames don't ask for the same
    // memory again and again.
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
}

/// A software driver is slow, and only its name shows that it is one.
std::string CardName(const SDL_Renderer* card)
{
    constexpr unsigned kRendererName = 0x1F01;
    const auto getText = reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
    const char* name = card && getText ? getText(kRendererName) : nullptr;
    return name ? name : "the game itself";
}

} // namespace

struct Renderer::Parts {
    SDL_Window* window = nullptr;
    SDL_Renderer* card = nullptr;
    std::unique_ptr<RenderTexture> picture; // the last one that wasn't drawn into the window itself
    Vec2i size;                             // without a window
    Batches painter;
    int drawCalls = 0;
    uint32_t frame = 1;
    // The defaults are so extreme that they limit nothing until LimitShape is called.
    float slimmest = 1e-9f, widest = 1e9f;

    // Runs before the members are destroyed, so `picture` outlives the card. That works because
    // ~Renderer has cleared `current` by then: the texture counts as lost and isn't destroyed
    // twice.
    ~Parts()
    {
        if (card) SDL_DestroyRenderer(card);
        if (!window) return;
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
};

std::unique_ptr<Renderer> Renderer::Window(const char* title, int width, int height)
{
    // Hints come first, because SDL reads them when it creates the renderer and its textures.
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the click that brings the window forward counts, too
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // else some desktops lose their effects meanwhile
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("No display");
    auto parts = std::make_unique<Parts>();
    // Hidden until the first frame is ready to be shown.
    parts->window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                     SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
    if (!parts->window) Fail("No window");
    // A software driver counts as a card, too: it draws on all cores, but needs 30 MB more.
    parts->card = SDL_CreateRenderer(parts->window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC);
    SDL_RendererInfo info{};
    // If no renderer could be made, info stays zero, and the check below chooses drawing without a
    // card.
    SDL_GetRendererInfo(parts->card, &info);
    // Without a card the game draws by itself: SDL's software renderer can't blend its colours.
    if (!(info.flags & SDL_RENDERER_ACCELERATED)) SDL_DestroyRenderer(std::exchange(parts->card, nullptr));
    if (!parts->card) {
        ReturnFreedTextures();
        // Asked for only after the renderer is gone, since SDL doesn't allow both for one window.
        // A failure shows up now and not in the first frame.
        if (!SDL_GetWindowSurface(parts->window)) Fail("No window");
    }
    log().Info("Drawn by " + CardName(parts->card));
    return std::unique_ptr<Renderer>(new Renderer(std::move(parts)));
}

std::unique_ptr<Renderer> Renderer::Offscreen(int width, int height)
{
    ReturnFreedTextures();
    auto parts = std::make_unique<Parts>();
    parts->size = {width, height};
    return std::unique_ptr<Renderer>(new Renderer(std::move(parts)));
}

// The new number makes all textures of earlier renderers lost, even if this one has the address of
// an old one.
Renderer::Renderer(std::unique_ptr<Parts> parts) : parts_(std::move(parts))
{
    current = this;
    ++currentId;
}

// Must happen before parts_ is destroyed, see ~Parts. Renderers mustn't overlap: the end of the
// older would leave the newer one without `current`.
Renderer::~Renderer() { current = nullptr; }

Renderer* renderer() { return current; }

SDL_Window* Renderer::window() const { return parts_->window; }
SDL_Renderer* Renderer::card() const { return parts_->card; }
int Renderer::drawCalls() const { return parts_->drawCalls; }
uint32_t Renderer::frame() const { return parts_->frame; }

int Renderer::pixelsToKeep() const
{
    // Without a window, a frame may wait until pictures are loaded again.
    return window() ? 48'000'000 : 16'000'000;
}

// In pixels, which can be more than the window's nominal size on a dense display.
Vec2i Renderer::size() const
{
    if (!window()) return parts_->size;
    Vec2i size;
    if (card())
        SDL_GetRendererOutputSize(card(), &size.x, &size.y);
    else if (const SDL_Surface* surface = SDL_GetWindowSurface(window()))
        size = {surface->w, surface->h};
    return size;
}

void Renderer::LimitShape(float slimmest, float widest)
{
    parts_->slimmest = slimmest;
    parts_->widest = widest;
}

// The limits are width divided by height. A window of 2000 x 1000 with a widest shape of 1.5 shows
// 1500 x 1000, beginning at x = 250. Rounding gives whole pixels, so the callers' conversions to
// int lose nothing.
Rect Renderer::picture() const
{
    const Vec2 all{float(size().x), float(size().y)};
    const Vec2 shown{std::min(all.x, std::ceil(all.y * parts_->widest)),
                     std::min(all.y, std::ceil(all.x / parts_->slimmest))};
    return {std::floor((all.x - shown.x) / 2), std::floor((all.y - shown.y) / 2), shown.x, shown.y};
}

void Renderer::Frame(const std::function<void(Painter&)>& draw)
{
    if (card())
        FrameWithCard(draw);
    else
        FrameWithoutCard(draw);
    // Counted after drawing, so the callback sees the number of the frame it draws.
    ++parts_->frame;
}

void Renderer::FrameWithCard(const std::function<void(Painter&)>& draw)
{
    Batches& painter = parts_->painter;
    const Rect place = picture();
    const SDL_Rect viewport{int(place.x), int(place.y), int(place.w), int(place.h)};
    painter.Begin({viewport.w, viewport.h});
    // Runs before the window is touched: the callback may paint render textures, which switch the
    // card's target and clear it.
    draw(painter);
    SDL_SetRenderDrawColor(card(), 0, 0, 0, 255);
    // Ignores the viewport and so blackens the bars beside the picture, too.
    SDL_RenderClear(card());
    SDL_RenderSetViewport(card(), &viewport);
    parts_->drawCalls = painter.Submit(card());
    if (parts_->frame == 1) SDL_ShowWindow(window()); // with its first picture, else it would be black until then
    SDL_RenderPresent(card());
}

void Renderer::FrameWithoutCard(const std::function<void(Painter&)>& draw)
{
    const Rect place = picture();
    const Vec2i size{int(place.w), int(place.h)};
    // The Bitmap only points to memory that parts_->picture owns; it holds until PictureOf makes
    // another picture.
    const Bitmap pixels = PictureOf(size, draw).bitmap();
    if (!window()) return;

    if (parts_->frame == 1) SDL_ShowWindow(window()); // as above
    // Wraps the pixels without a copy, so SDL_FreeSurface leaves them alone.
    SDL_Surface* const drawn = SDL_CreateRGBSurfaceWithFormatFrom(pixels.pixels, size.x, size.y, 32,
                                                                  size.x * int(sizeof(uint32_t)), kPixelFormat);
    // Surfaces with alpha blend by default; here the pixels must simply be copied.
    SDL_SetSurfaceBlendMode(drawn, SDL_BLENDMODE_NONE);
    // Fetched anew for each frame, because resizing the window invalidates the old surface.
    SDL_Surface* const surface = SDL_GetWindowSurface(window());
    SDL_Rect corner{int(place.x), int(place.y), 0, 0};
    SDL_FillRect(surface, nullptr, 0);
    SDL_BlitSurface(drawn, nullptr, surface, &corner);
    SDL_FreeSurface(drawn);
    SDL_UpdateWindowSurface(window());
}

// Draws at the given size whatever the window's is, and counts as a frame.
void Renderer::FrameToFile(Vec2i size, const std::filesystem::path& file, const std::function<void(Painter&)>& draw)
{
    PictureOf(size, draw).SavePng(file);
    ++parts_->frame;
}

const RenderTexture& Renderer::PictureOf(Vec2i size, const std::function<void(Painter&)>& draw)
{
    std::unique_ptr<RenderTexture>& picture = parts_->picture;
    // Reused while the size stays the same. The returned reference is valid until a call with
    // another size.
    if (!picture || picture->size() != size) picture = std::make_unique<RenderTexture>(size.x, size.y);
    parts_->drawCalls = picture->Paint(draw);
    return *picture;
}

GraphicsMemory::GraphicsMemory(int sdlAccess, int width, int height) : size_{width, height}, renderer_(currentId)
{
    // Without a renderer the object stays empty and lost, and drawing with it is skipped.
    if (!current) return;
    // In main memory, blending reads one pixel to the right and one row below. A texture of 2 x 2
    // gets 2 * 3 + 1 = 7 pixels: its last pixel has index 3, the one below it 5, and that one's
    // neighbour 6.
    if (current->card())
        texture_ = SDL_CreateTexture(current->card(), kPixelFormat, sdlAccess, width, height);
    else // calloc: transparent, and rows that nobody writes take no memory
        pixels_.reset(static_cast<uint32_t*>(std::calloc(size_t(width) * size_t(height + 1) + 1, sizeof(uint32_t))));
    if (isLost()) Fail("No texture of " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
}

GraphicsMemory::~GraphicsMemory()
{
    // A lost SDL texture was already destroyed together with its renderer.
    if (!isLost() && texture_) SDL_DestroyTexture(texture_);
}

bool GraphicsMemory::isLost() const { return (!texture_ && !pixels_) || !current || renderer_ != currentId; }

Texture::Texture(int width, int height, Content content) : GraphicsMemory(SDL_TEXTUREACCESS_STATIC, width, height)
{
    // The middle of the white corner in texture coordinates, as far as possible from the pixels
    // around it.
    white_ = Vec2{kCorner / 2.f / float(width), kCorner / 2.f / float(height)};
    // Only a card needs this, as calloc has cleared main memory. It goes in strips: a height of
    // 150 takes 64, 64 and 22 rows.
    if (content == Content::Transparent && sdl()) {
        const std::vector<uint32_t> clear(size_t(width) * kStrip);
        for (int y = 0; y < height; y += kStrip) Update(0, y, width, std::min(kStrip, height - y), clear.data(), width);
    }
    const std::vector<uint32_t> white(kCorner * kCorner, ~0u);
    // Must follow the clearing, which would wipe the white corner out.
    Update(0, 0, kCorner, kCorner, white.data(), kCorner);
}

// The stride counts pixels, while SDL wants bytes. The area must lie within the texture: the copy
// in main memory doesn't check it.
void Texture::Update(int x, int y, int width, int height, const uint32_t* pixels, int stride)
{
    if (isLost()) return;
    const SDL_Rect area{x, y, width, height};
    if (sdl())
        SDL_UpdateTexture(sdl(), &area, pixels, stride * int(sizeof *pixels));
    else
        for (int row = 0; row < height; ++row)
            std::copy_n(pixels + row * stride, width, bitmap().pixels + (y + row) * size().x + x);
}

RenderTexture::RenderTexture(int width, int height) : GraphicsMemory(SDL_TEXTUREACCESS_TARGET, width, height) {}

int RenderTexture::Paint(const std::function<void(Painter&)>& draw)
{
    if (isLost()) return 0;
    // Has its own batches, because it can run inside a frame's callback while the renderer's
    // painter is still collecting.
    Batches painter;
    painter.Begin(size());
    draw(painter);
    if (!sdl()) {
        std::fill_n(bitmap().pixels, size().x * size().y, 0);
        return painter.Submit(bitmap());
    }
    // Set only after the callback, so textures painted in there have given the target back.
    const Target target(sdl());
    SDL_SetRenderDrawColor(current->card(), 0, 0, 0, 0);
    SDL_RenderClear(current->card());
    return painter.Submit(current->card());
}

void RenderTexture::DrawTo(Painter& painter, const Rect& rect, Color color) const
{
    if (isLost()) return;
    // Batches keep this pointer until they are submitted, so the texture must live that long.
    painter.DrawQuad(this, {rect.x, rect.top()}, {rect.right(), rect.y}, {0, 0, 1, 1}, color, color);
}

std::vector<uint32_t> RenderTexture::Rows(int from, int count) const
{
    std::vector<uint32_t> pixels(size_t(size().x) * size_t(count));
    if (sdl()) {
        // SDL reads from the present target, so the texture has to become it for a moment.
        const Target target(sdl());
        const SDL_Rect area{0, from, size().x, count};
        if (SDL_RenderReadPixels(current->card(), &area, kPixelFormat, pixels.data(),
                                 size().x * int(sizeof pixels[0])) != 0)
            Fail("A picture can't be read");
    } else {
        std::copy_n(bitmap().pixels + from * size().x, pixels.size(), pixels.data());
    }
    // PNG stores colours that aren't multiplied with alpha.
    std::transform(pixels.begin(), pixels.end(), pixels.begin(), Straight);
    return pixels;
}

void RenderTexture::SavePng(const std::filesystem::path& file) const
{
    if (isLost()) throw std::runtime_error("No picture for " + file.string() + ": nothing is drawn in this run");
    PngFile png(file, size());
    for (int y = 0; y < size().y; y += kStrip) png.Write(Rows(y, std::min(kStrip, size().y - y)));
    png.Finish();
}

} // namespace host
