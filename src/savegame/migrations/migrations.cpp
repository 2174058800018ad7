/*
 * Lifts an older savegame to the current version, one migration per step, all on the same shared
 * tree. The caller's handle therefore shows the result.
 */
#include "savegame/migrations/migrations.h"

#include "host/errors.h"
#include "host/log.h"

namespace {

void NothingToDo(JsonObject, const std::string&) {}

constexpr int32_t kFirstMigration = 2;
// The position decides: the entry at index i leads to version i + 2. A version without changes
// needs NothingToDo, or all later entries would shift.
constexpr Migration* kMigrations[] = {
    Migrate_02, Migrate_03,  Migrate_04,  Migrate_05,  Migrate_06, Migrate_07, Migrate_08,  Migrate_09, Migrate_10,
    Migrate_11, Migrate_12,  Migrate_13,  Migrate_14,  Migrate_15, Migrate_16, NothingToDo, Migrate_18, Migrate_19,
    Migrate_20, Migrate_21,  NothingToDo, Migrate_23,  Migrate_24, Migrate_25, Migrate_26,  Migrate_27, Migrate_28,
    Migrate_29, Migrate_30,  Migrate_31,  Migrate_32,  Migrate_33, Migrate_34, Migrate_35,  Migrate_36, Migrate_37,
    Migrate_38, NothingToDo, Migrate_40,  NothingToDo, Migrate_42, Migrate_43, Migrate_44,  Migrate_45, Migrate_46,
    Migrate_47, Migrate_48,  Migrate_49,  Migrate_50,  Migrate_51, Migrate_52, Migrate_53,  Migrate_54, Migrate_55,
};
static_assert(std::size(kMigrations) == kSavegameVersion - kFirstMigration + 1, "a version without its migration");

} // namespace

void Migrate(JsonObject savegame, int32_t version, const std::string& savegameId)
{
    const JsonObject data = savegame["Data"];
    while (version < kSavegameVersion) {
        const std::string next = std::to_string(version + 1);
        host::log().Info("Running Migration " + next + "...");
        try {
            // From version 16 this takes index 15, the step to version 17.
            kMigrations[version + 1 - kFirstMigration](data, savegameId);
        } catch (...) {
            // Changes aren't rolled back, so the text shows the savegame as the broken migration
            // left it, still with the version reached before.
            std::throw_with_nested(
                host::DataError("Migration: " + next + " broken \n --SAVEGAME-- " + savegame.text()));
        }
        savegame.Set("Version", ++version);
        host::log().Info("Successfully finished Migration " + next);
    }
}
