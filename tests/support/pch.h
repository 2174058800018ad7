// Compiled once for every test of a room.
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>
