// Info messages: popups with a text and perhaps rewards, shown one at a time, the oldest first. Each is a Ui entity
// with `InfoMessage`; closing it claims the `Rewards` of the entity that its `GameEntityRef` names.
#pragma once

#include "ecs/system.h"

#include <string>

class Contexts;

/// One without rewards, closed by "OK".
void ShowInfoMessage(Contexts& contexts, std::string title, std::string body);

class InfoMessageFeature final : public ecs::Feature {
public:
    explicit InfoMessageFeature(Contexts& contexts);
};
