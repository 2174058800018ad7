// Test store: the dialog of the local store, which says that nothing is charged.
#pragma once

#include "host/outside/store.h"

/// Opens over everything else. True when the player takes the product.
host::Task<bool> ShowTestStore(const host::Store::Product& product);
