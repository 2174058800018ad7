// Migration steps: what several changes of the format do.
#pragma once

#include "ecs/enums.h"
#include "savegame/migrations/json_object.h"

#include <initializer_list>

/// Ends experiments: the savegame no longer says that the player was part of them.
void RemoveExperiments(JsonObject data, std::initializer_list<Experiment> experiments);
/// None when the player isn't part of it.
std::optional<int32_t> ExperimentVariant(JsonObject data, Experiment experiment);
/// Gives the player the variants that a new game with this id would have.
void AssignDrawnExperiments(JsonObject data, const std::string& savegameId,
                            std::initializer_list<Experiment> experiments);

/// A popup that waits for the player, with texts in his present language and perhaps gems.
void QueueInfoPopup(JsonObject data, std::string title, std::string body, std::string buttonText, int32_t gems = 0);

/// What changes leave for the running game; made when it is missing.
JsonObject MigrationsRecord(JsonObject data);
/// What a migration remembers in that record; a file from before it has no such member yet.
JsonObject MigrationSnapshot(JsonObject data, std::string_view name);

/// Where the player stands, if the savegame tells.
std::optional<int32_t> CurrentTimeline(JsonObject data);
std::optional<int32_t> CurrentAge(JsonObject data);
/// Not before then did the slayer events open to some players.
bool HasReachedThirdAge(JsonObject data);
