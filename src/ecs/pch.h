// Compiled once for every file of this room.
#include "ecs/contexts.h"
