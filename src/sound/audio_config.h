// Audio configuration: which sound is heard when.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"
#include "host/sound/audio.h"

/// The sounds of one kind of attack; one of them is heard.
struct HitSfxContainer {
    ::AttackSfx AttackSfx = ::AttackSfx::Punch;
    // One factor for the whole entry. The clips below carry no volume of their own, so they can't
    // be balanced against each other here.
    float Volume = 1;
    std::vector<host::AudioClip> Clips;
    // Works with whatever visitor is passed in: f receives a name and a reference to the field,
    // and must return something that can be called again, because the calls are chained.
    void Describe(auto& f) { f("AttackSfx", AttackSfx)("Volume", Volume)("Clips", Clips); }
};

// Same form as HitSfxContainer, but chosen by another enum. The enum is written with a leading ::
// because the member has the same name and would hide it inside the struct.
struct ImpactSfxContainer {
    ::ImpactSfx ImpactSfx = ::ImpactSfx::None;
    float Volume = 1;
    std::vector<host::AudioClip> Clips;
    void Describe(auto& f) { f("ImpactSfx", ImpactSfx)("Volume", Volume)("Clips", Clips); }
};

/// Of a list, one clip is picked at random. The clips of an array have a task each.
struct SfxConfig {
    float BattleSfxMasterVolume = 1; ///< multiplies those of the two lists
    std::vector<HitSfxContainer> HitSfxContainers;
    std::vector<ImpactSfxContainer> ImpactSfxContainers;
    std::vector<host::AudioClip> BaseDestroyedClips;
    host::AudioClip StartBattle;
    host::AudioClip WinBattle;
    host::AudioClip Evolve;
    host::AudioClip BeveledButtonDown;
    host::AudioClip BeveledButtonUp;
    host::AudioClip TabButtonDown;
    host::AudioClip TabButtonUp;
    std::vector<host::AudioClip> CoinSpawn;
    std::vector<host::AudioClip> CoinDrop;
    std::vector<host::AudioClip> CoinFly;
    std::vector<host::AudioClip> CoinCollected;
    host::AudioClip CardUpgrade;
    host::AudioClip CardSummon;
    host::AudioClip Purchase;
    host::AudioClip RewardClaim;
    std::vector<host::AudioClip> WheelTick;
    host::AudioClip WheelWin;
    host::AudioClip WheelJackpot;
    host::AudioClip MeteoritesUse;
    std::vector<host::AudioClip> MeteoriteImpact;
    host::AudioClip ExplodeSkill;
    host::AudioClip PushSkill;
    host::AudioClip RecoverSkill;
    host::AudioClip FreezeSkill;
    host::AudioClip BuffUseSkill;
    host::AudioClip BuffEffectSkill;
    host::AudioClip MoraleSkill;
    host::AudioClip DecoySkill;
    host::AudioClip PredatorMissileSkill;
    // In the arrays from here on the index carries the meaning, so swapping or inserting clips
    // gives them another task. Describe passes an array whole, so its length is part of the type
    // that the visitor sees.
    host::AudioClip PossessSkill[2];
    host::AudioClip MinesSkill[3];
    host::AudioClip HealSkill;
    host::AudioClip ChampionSkill[2];
    host::AudioClip MedusaSkill;
    host::AudioClip CloneSkill;
    host::AudioClip VengeanceSkill;
    host::AudioClip BlackHoleSkill[3];
    host::AudioClip NecromancySkill[4];

    // The fields reach a visitor through this list alone. A member that is added above but not
    // named here keeps its default value whatever the visitor does, so both places have to change
    // together.
    void Describe(auto& f)
    {
        f("BattleSfxMasterVolume", BattleSfxMasterVolume);
        // The member pointer tells the visitor which field identifies an entry, here the kind of
        // attack. The next list is keyed by its ImpactSfx in the same way.
        f.OneOfEach("HitSfxContainers", HitSfxContainers, &HitSfxContainer::AttackSfx);
        f.OneOfEach("ImpactSfxContainers", ImpactSfxContainers, &ImpactSfxContainer::ImpactSfx);
        f("BaseDestroyedClips", BaseDestroyedClips)("StartBattle", StartBattle)("WinBattle", WinBattle);
        f("Evolve", Evolve)("BeveledButtonDown", BeveledButtonDown)("BeveledButtonUp", BeveledButtonUp);
        f("TabButtonDown", TabButtonDown)("TabButtonUp", TabButtonUp)("CoinSpawn", CoinSpawn);
        f("CoinDrop", CoinDrop)("CoinFly", CoinFly)("CoinCollected", CoinCollected)("CardUpgrade", CardUpgrade);
        f("CardSummon", CardSummon)("Purchase", Purchase)("RewardClaim", RewardClaim);
        // WheelTick and MeteoriteImpact go through NotEmpty, while the coin lists and
        // BaseDestroyedClips take the plain call. Keep the distinction when moving fields between
        // these chains.
        f.NotEmpty("WheelTick", WheelTick)("WheelWin", WheelWin)("WheelJackpot", WheelJackpot);
        f("MeteoritesUse", MeteoritesUse).NotEmpty("MeteoriteImpact", MeteoriteImpact);
        f("ExplodeSkill", ExplodeSkill)("PushSkill", PushSkill)("RecoverSkill", RecoverSkill);
        f("FreezeSkill", FreezeSkill)("BuffUseSkill", BuffUseSkill)("BuffEffectSkill", BuffEffectSkill);
        f("MoraleSkill", MoraleSkill)("DecoySkill", DecoySkill)("PredatorMissileSkill", PredatorMissileSkill);
        f("PossessSkill", PossessSkill)("MinesSkill", MinesSkill)("HealSkill", HealSkill);
        f("ChampionSkill", ChampionSkill)("MedusaSkill", MedusaSkill)("CloneSkill", CloneSkill);
        f("VengeanceSkill", VengeanceSkill)("BlackHoleSkill", BlackHoleSkill);
        f("NecromancySkill", NecromancySkill);
    }
};

// Holds a single clip where the attack and impact containers hold a list, so there is nothing to
// pick from for a biome.
struct BiomeSfxContainer {
    BiomeSfx Biome = BiomeSfx::None;
    host::AudioClip Clip;
    float Volume = 1;
    void Describe(auto& f) { f("Biome", Biome)("Clip", Clip)("Volume", Volume); }
};

struct AudioConfig {
    ::SfxConfig SfxConfig;
    std::vector<BiomeSfxContainer> BiomeSfxContainers;
    void Describe(auto& f)
    {
        // The biome list sits directly in this struct but is described one level deeper, inside
        // "BiomeSfxConfig". That level has no C++ type of its own; the lambda describes its
        // content.
        f("SfxConfig", SfxConfig).In("BiomeSfxConfig", [&] {
            f.OneOfEach("BiomeSfxContainers", BiomeSfxContainers, &BiomeSfxContainer::Biome);
        });
    }
};
