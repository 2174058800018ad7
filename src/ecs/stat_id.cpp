#include "ecs/stat_id.h"

std::string StatId::text() const
{
    if (LayerType == StatLayerType::All) return std::string(host::enumName(StatType));
    return std::string(host::enumName(LayerType)) + "-" + std::to_string(LayerIdx);
}
