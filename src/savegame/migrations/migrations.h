// Migrations: the savegame's format changes from time to time; each change has a function here that converts older
// ones.
#pragma once

#include "savegame/migrations/json_object.h"

/// The version that the game writes. Each new version needs a function here.
constexpr int32_t kSavegameVersion = 55;

/// Turns the data of the version before into that of the version in its name. When it throws, the file counts as
/// damaged.
using Migration = void(JsonObject data, const std::string& savegameId);

Migration Migrate_02, Migrate_03, Migrate_04, Migrate_05, Migrate_06, Migrate_07, Migrate_08, Migrate_09;
Migration Migrate_10, Migrate_11, Migrate_12, Migrate_13, Migrate_14, Migrate_15, Migrate_16, Migrate_18, Migrate_19;
Migration Migrate_20, Migrate_21, Migrate_23, Migrate_24, Migrate_25, Migrate_26, Migrate_27, Migrate_28, Migrate_29;
Migration Migrate_30, Migrate_31, Migrate_32, Migrate_33, Migrate_34, Migrate_35, Migrate_36, Migrate_37, Migrate_38;
Migration Migrate_40, Migrate_42, Migrate_43, Migrate_44, Migrate_45, Migrate_46, Migrate_47, Migrate_48, Migrate_49;
Migration Migrate_50, Migrate_51, Migrate_52, Migrate_53, Migrate_54, Migrate_55;

/// Converts a whole savegame to the newest version. Throws a DataError with the name of the step that failed.
void Migrate(JsonObject savegame, int32_t version, const std::string& savegameId);
