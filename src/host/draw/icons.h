// The icons of the interface by what they mean.
#pragma once

#include "host/draw/sprite.h"

namespace host {

/// An icon from assets/art/ui/icons.tsv, say the "coin" of the group "sprite". Empty when there is none.
Sprite FindIcon(std::string_view group, std::string_view name);

} // namespace host
