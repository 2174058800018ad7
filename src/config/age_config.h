// Age configuration: the name, the units and the pictures of an age.
#pragma once

#include "config/unit_config.h"
#include "host/draw/sprite.h"

/// Drawings of battlefields and strongholds have layers, some of them one for each side.
inline void CheckLayer(const host::Fields& f, const std::string& drawing, const std::string& layer)
{
    if (!host::Sprite::Find(drawing + "/player/" + layer) && !host::Sprite::Find(drawing + "/" + layer))
        f.Fail("there is no drawing \"" + drawing + "\" with a group \"" + layer + "\" in assets/art");
}

struct AgeConfig {
    TextKey Name;
    TextKey TimeText;
    TextKey Description;
    std::string Icon; ///< of a story: shown on its panels, the last one on its badge. Others are unused
    std::vector<std::shared_ptr<const UnitConfig>> Units; ///< three, by unit index
    // Unused: units are painted in the colours of assets/art/world/rig.json.
    host::Color PlayerUnitColor;
    host::Color EnemyUnitColor;
    host::Color EnemyWeaponColor{0.64f, 0.64f, 0.64f};

    std::string MapPrefab;  ///< "world/maps/clay"
    std::string BasePrefab; ///< the stronghold: "world/bases/clay"
    ::BiomeSfx BiomeSfx = ::BiomeSfx::None;

    void Describe(auto& f)
    {
        f("Name", Name)("TimeText", TimeText)("Description", Description)("Icon", Icon)("Units", Units);
        if (Units.size() != 3) f.Fail("an age needs three units");
        f("PlayerUnitColor", PlayerUnitColor)("EnemyUnitColor", EnemyUnitColor)("EnemyWeaponColor", EnemyWeaponColor);
        f("MapPrefab", MapPrefab)("BasePrefab", BasePrefab)("BiomeSfx", BiomeSfx);

        CheckLayer(f, MapPrefab, "ground");
        for (const char* state : {"-intact", "-damaged", "-destroyed"}) CheckLayer(f, BasePrefab + state, "front");
    }
};

struct TimeLineConfig {
    std::vector<std::shared_ptr<const AgeConfig>> Ages; ///< at least one; as many battles as ages
    void Describe(auto& f)
    {
        f("Ages", Ages);
        if (Ages.empty() || Ages.size() > 6) f.Fail("a timeline has one to six ages, as many as Balancing knows");
    }
};
