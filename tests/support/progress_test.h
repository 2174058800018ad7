// The whole game without a window, from the first frame on.
#pragma once

#include "app/feature_names.h"
#include "game/scene_root.h"
#include "home/navigation.h"
#include "host/data/crypto.h"
#include "host/engine.h"
#include "progression/ages/ages.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

#include <filesystem>

class ProgressTest : public testing::Test {
protected:
    ProgressTest() { Begin(); }
    ~ProgressTest() override
    {
        End();
        std::filesystem::remove_all(folder_);
    }

    /// The player closes the game and comes back.
    void Restart()
    {
        End();
        Begin();
    }
    void Run(float seconds)
    {
        for (int frames = std::max(1, int(std::lround(seconds * 60))); frames > 0; --frames)
            engine_->StepFrame(1 / 60.f);
    }
    void Frame() { Run(0); }

    Contexts& contexts() { return root_->contexts(); }
    GameContext& game() { return contexts().game; }
    VanguardsSavegame& savegame() { return *game().gameSavegame(); }
    AgeSavegame& ageRecord() { return savegame().AgesSavegame.CurrentAge; }

    /// Opens or closes it, whatever the player has reached.
    GameEntity& Feature(const char* name, bool isUnlocked = true)
    {
        GameEntity* known = game().GetEntityWithFeature(name);
        GameEntity& feature = known ? *known : game().CreateEntity();
        if (!known) feature.AddFeature(name);
        feature.isLocked(!isUnlocked);
        return feature;
    }
    void ApplyRune(RuneType type)
    {
        GameEntity& rune = game().CreateEntity();
        rune.AddRuneType(type);
        rune.isRune(true);
        rune.isApply(true);
    }
    void GoTo(int32_t age, int32_t battle)
    {
        game().ReplaceCurrentAge(age);
        game().ReplaceCurrentBattle(battle);
        game().ReplaceMaxBattle(battle);
        Frame();
    }
    bool isOpen(const char* view)
    {
        const UiEntity* entity = GetUniqueView(contexts().ui, view);
        return entity && entity->isOpen();
    }

private:
    void Begin()
    {
        engine_ = std::make_unique<host::Engine>(
            host::Options{.headless = true, .assets = bakedAssets(), .data = folder_, .seed = 7, .language = "en"});
        root_ = std::make_unique<SceneRoot>();
        engine_->Start(*root_);
        while (!contexts().app.isAppSystemsInitialized()) Frame();
        Run(0.1f);
    }
    void End()
    {
        engine_->Quit();
        engine_ = nullptr;
        root_ = nullptr;
    }

    const std::filesystem::path folder_ = std::filesystem::temp_directory_path() / ("vanguards-" + host::newGuid());
    std::unique_ptr<host::Engine> engine_;
    std::unique_ptr<SceneRoot> root_;
};
