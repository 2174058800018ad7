// Migration steps: those that several changes of the format share.
#pragma once

#include "ecs/enums.h"
#include "savegame/migrations/json_object.h"

#include <initializer_list>

/// Ends experiments: the savegame no longer says that the player was part of them.
void RemoveExperiments(JsonObject data, std::initializer_list<Experiment> experiments);
/// Nothing when the player isn't part of it.
std::optional<int32_t> ExperimentVariant(JsonObject data, Experiment experiment);
/// Gives the player the variants that a new game with this id would have.
void AssignDrawnExperiments(JsonObject data, const std::string& savegameId,
                            std::initializer_list<Experiment> experiments);

/// A popup that waits for the player, with texts in the present language and perhaps gems.
void QueueInfoPopup(JsonObject data, std::string title, std::string body, std::string buttonText, int32_t gems = 0);

/// The record in which migrations leave data for the running game; made when it is missing.
JsonObject MigrationsRecord(JsonObject data);
/// The part of that record that a migration left; empty in a file from before it.
JsonObject MigrationSnapshot(JsonObject data, std::string_view name);

/// The player's timeline and age, if the savegame has them.
std::optional<int32_t> CurrentTimeline(JsonObject data);
std::optional<int32_t> CurrentAge(JsonObject data);
/// Some players had the slayer events from the third age on.
bool HasReachedThirdAge(JsonObject data);
