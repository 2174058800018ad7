// Where things lie in this checkout. Only one small file knows, so that all others compile alike in every checkout.
#pragma once

#include <filesystem>

std::filesystem::path bakedAssets();
std::filesystem::path projectFolder();
std::filesystem::path bakerProgram();
