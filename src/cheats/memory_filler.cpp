/*
 * Adds a texture at each turn until the device warns. The textures are in a static list that
 * outlives the test, so a second test goes on from what the first has taken.
 */
#include "cheats/memory_filler.h"

#include "host/device.h"
#include "host/draw/renderer.h"
#include "host/engine.h"
#include "host/log.h"

namespace {

constexpr int kTextureSize = 1024;
constexpr size_t kEnough = 256; ///< a gigabyte: a desktop never warns by itself

/// Kept by all tests of this run.
std::vector<std::unique_ptr<host::Texture>>& textures()
{
    static std::vector<std::unique_ptr<host::Texture>> all;
    return all;
}

} // namespace

void AllocateMemoryTest::OnStart()
{
    host::device().lowMemory().Listen(object(), [this] {
        // Set before the object goes, so that a frame that still arrives takes no more memory.
        loops_ = 0;
        object().Destroy();
    });
}

void AllocateMemoryTest::OnFrame(float)
{
    if (loops_ > 0 && isTurn()) {
        --loops_;
        textures().push_back(std::make_unique<host::Texture>(kTextureSize, kTextureSize));
        host::log().Info("Allocated textures: " + std::to_string(textures().size()));
        if (textures().size() % kEnough == 0) host::engine().FreeMemory();
    }
    ++frame_;
}
