/*
 * Edits and reads a savegame that is still a JSON tree, on behalf of several migrations. Typed
 * records are taken out as copies, changed and set back under the same key, while popups and
 * snapshots go into one record under "GameSavegame" that is made on first use. Parameters arrive
 * by value and most edits return nothing, so the functions rely on JsonObject being a handle to
 * the shared tree.
 */
#include "savegame/migrations/steps.h"

#include "host/language/format.h"
#include "savegame/experiment_draws.h"
#include "savegame/records/experiments.h"
#include "savegame/records/messages.h"

namespace {

// The steps are chained without checks, so this relies on Find being callable on the empty result
// of a missing key.
JsonObject CurrentAgeRecord(const JsonObject& data)
{
    return data.Find("GameSavegame").Find("AgesSavegame").Find("CurrentAge");
}

} // namespace

void RemoveExperiments(JsonObject data, std::initializer_list<Experiment> experiments)
{
    auto savegame = data.Get<ExperimentsSavegame>("ExperimentsSavegame");
    for (const Experiment experiment : experiments) savegame.Assignments.erase(int32_t(experiment));
    // The erasures above touched only the typed copy; without this Set the tree would keep the old
    // assignments.
    data.Set("ExperimentsSavegame", savegame);
}

// Variant 0 is a real assignment, the control group, so callers must tell it from an empty result:
// a stored 0 gives optional(0), a missing key gives nullopt.
std::optional<int32_t> ExperimentVariant(JsonObject data, Experiment experiment)
{
    const auto savegame = data.Get<ExperimentsSavegame>("ExperimentsSavegame");
    const int32_t* variant = savegame.Assignments.find(int32_t(experiment));
    return variant ? std::optional(*variant) : std::nullopt;
}

// Uses the same draw from the id as CreateSavegame, and overwrites a variant that is already
// assigned.
void AssignDrawnExperiments(JsonObject data, const std::string& savegameId,
                            std::initializer_list<Experiment> experiments)
{
    auto savegame = data.Get<ExperimentsSavegame>("ExperimentsSavegame");
    const auto variants = GetPossibleAssignments(GetStableHashCode(savegameId));
    for (const Experiment experiment : experiments) savegame.Assignments[int32_t(experiment)] = variants.at(experiment);
    data.Set("ExperimentsSavegame", savegame);
}

void QueueInfoPopup(JsonObject data, std::string title, std::string body, std::string buttonText, int32_t gems)
{
    InfoMessagePopupData message;
    message.Title = host::Format(title);
    message.Body = host::Format(body);
    message.ButtonText = std::move(buttonText);
    // Zero or negative gems add no reward entry, so the popup then carries text only.
    if (gems > 0) message.Rewards.push_back({"currency-Gems", gems});

    // The whole list is read, extended and written back, so popups queued by earlier migrations
    // stay in front of this one.
    const JsonObject migrations = MigrationsRecord(data);
    std::vector<JsonObject> messages = migrations.TryGetList("InfoMessagePopupData");
    messages.push_back(JsonObject::From(message));
    migrations.Set("InfoMessagePopupData", messages);
}

JsonObject MigrationsRecord(JsonObject data)
{
    JsonObject game = data["GameSavegame"];
    if (const JsonObject known = game.Find("MigrationsSaveGame")) return known;
    game.Set("MigrationsSaveGame", MigrationsSaveGame());
    // Read back from the tree, so that callers change the stored record and not the temporary that
    // was passed to Set.
    return game["MigrationsSaveGame"];
}

JsonObject MigrationSnapshot(JsonObject data, std::string_view name)
{
    const JsonObject record = MigrationsRecord(data);
    // Even a caller that only wants to read leaves an empty object behind in the savegame.
    if (!record.Find(name)) record.Set(name, JsonObject());
    return record[name];
}

std::optional<int32_t> CurrentTimeline(JsonObject data) { return CurrentAgeRecord(data).TryGet<int32_t>("TimelineId"); }
std::optional<int32_t> CurrentAge(JsonObject data) { return CurrentAgeRecord(data).TryGet<int32_t>("AgeId"); }

bool HasReachedThirdAge(JsonObject data)
{
    const std::optional<int32_t> timeline = CurrentTimeline(data), age = CurrentAge(data);
    // Ids count from 0, so the third age is 2. Timeline 0 with age 1 gives false, timeline 0 with
    // age 2 gives true, and timeline 1 with age 0 gives true because the later timeline alone is
    // enough. If either value is missing the answer is false.
    return timeline && age && (*timeline > 0 || *age >= 2);
}
