/*
 * Turns an ad's description into one line of text, with the main fields in a fixed order and then
 * the extra parameters, sorted by name.
 */
#include "ads/ad_info.h"

#include "host/language/format.h"

std::string AdInfo::text() const
{
    std::string text =
        host::Format("AdUnitId: {0}, AdFormat: {1}, NetworkName: {2}, NetworkPlacement: {3}, "
                     "Placement: {4}, CreativeIdentifier: {5}, Revenue: {6}",
                     AdUnitId, AdFormat, NetworkName, NetworkPlacement, Placement, CreativeIdentifier, Revenue);
    for (const auto& [name, value] : ExtraParameters) text += host::Format(", {0}: {1}", name, value);
    return text;
}
