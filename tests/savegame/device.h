// A device with an empty data folder, on which savegames can lie.
#pragma once

#include "app/date_time_provider.h"
#include "host/clock.h"
#include "host/crypto.h"
#include "host/device.h"
#include "host/files.h"
#include "host/log.h"
#include "host/preferences.h"
#include "host/random.h"
#include "host/task.h"
#include "host/texts.h"

#include <gtest/gtest.h>

struct Assets {
    Assets() { host::SetAssetFolder(TEST_ASSETS); }
};

class DeviceTest : Assets, public testing::Test {
protected:
    ~DeviceTest() override
    {
        fileWriter.Wait();
        std::filesystem::remove_all(folder);
    }

    /// Nothing when no line that has this text was written since the last call.
    bool wasLogged(std::string_view text)
    {
        for (const host::LogLine& line : log.Take())
            if (line.text.find(text) != line.text.npos) return true;
        return false;
    }

    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vanguards-" + host::newGuid());
    host::Log log;
    host::Clock clock{host::DateTime::Utc(2026, 1, 5, 10)};
    host::Chance chance{7};
    host::Preferences preferences;
    host::Device device{folder, "en"};
    host::Tasks tasks;
    host::FileWriter fileWriter;
    host::Texts texts{"en"};
    DateTimeProvider dateTimeProvider;
};
