// The paths of this checkout. Only paths.cpp contains them, so that all other files compile alike in every checkout.
#pragma once

#include <filesystem>

std::filesystem::path bakedAssets();
std::filesystem::path projectFolder();
std::filesystem::path bakerProgram();
