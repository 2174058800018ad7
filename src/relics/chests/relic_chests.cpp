#include "relics/chests/relic_chests.h"

#include "events/event_names.h"
#include "host/errors.h"

RelicChestType GetRelicChestTypeForEvent(std::string_view eventName)
{
    if (eventName == EventNames::Candy) return RelicChestType::CandyChest;
    if (eventName == EventNames::UnderWater) return RelicChestType::UnderwaterChest;
    if (eventName == EventNames::Chess) return RelicChestType::ChessChest;
    if (eventName == EventNames::DeepSpace) return RelicChestType::SpaceChest;
    throw host::ArgumentError("No relic chest type mapped for event: " + std::string(eventName));
}
