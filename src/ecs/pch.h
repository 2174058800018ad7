// Compiled once for every file of the entity framework.
#include "ecs/contexts.h"
