// A device without a window, and a world without features: a test adds the features that it needs.
#pragma once

#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "ecs/system.h"
#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/engine.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "sound/audio.h"

#include "pilot/temp_folder.h"

#include <gtest/gtest.h>

// The fixture is itself the game that a headless engine steps: Run steps frames of 1/60 second,
// and Frame runs the systems that a test has added. Nothing is added or initialised here, so a
// derived test does both before its first Run. The members stand in order of need: the folder
// before the engine that keeps its data there, the contexts before the logger and the audio
// helper.
class AppTest : public testing::Test, protected host::Game {
protected:
    AppTest()
    {
        contexts.AddEntityIdEventHandlers();
        engine.Start(*this);
        // Drops the lines from the engine's start, so that Logged finds only what the test causes.
        host::log().Take();
    }
    ~AppTest() override { engine.Quit(); }

    void Run(float seconds)
    {
        // Rounds to whole frames but steps at least one: Run(0) is a single frame, Run(0.1f) is
        // six.
        for (int frames = std::max(1, int(std::lround(seconds * 60))); frames > 0; --frames) engine.StepFrame(1 / 60.f);
    }
    /// The lines since the last call that have this text.
    std::vector<std::string> Logged(std::string_view text)
    {
        std::vector<std::string> lines;
        // Take empties the log, so lines without this text are gone as well. Two texts can't be
        // looked up one after the other for the same frames.
        for (const host::LogLine& line : host::log().Take())
            if (line.text.find(text) != line.text.npos) lines.push_back(line.text);
        return lines;
    }

    const TempFolder tempFolder;
    const std::filesystem::path& folder = tempFolder.path;
    host::Engine engine{{.headless = true, .assets = bakedAssets(), .data = folder, .seed = 7, .language = "en"}};
    DateTimeProvider dateTimeProvider;
    Contexts contexts;
    Logger logger{contexts.app};
    AudioHelper audio{contexts};
    ecs::Feature systems;

private:
    void Start() override {}
    void Frame() override
    {
        systems.Execute();
        systems.Cleanup();
    }
    void Pause(bool) override {}
    void Quit() override {}
};
