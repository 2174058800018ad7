/*
 * Builds a stat's readable key; only layer All omits its index.
 */
#include "ecs/stat_id.h"

std::string StatId::text() const
{
    if (LayerType == StatLayerType::All) return std::string(host::EnumName(StatType));
    return std::string(host::EnumName(LayerType)) + "-" + std::to_string(LayerIdx);
}
