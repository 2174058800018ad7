/*
 * Returns paths that the build passes in as macros.
 */
#include "support/paths.h"

std::filesystem::path bakedAssets() { return ASSETS; }
std::filesystem::path projectFolder() { return SOURCES; }
std::filesystem::path bakerProgram() { return BAKER; }
