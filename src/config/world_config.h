// World configuration: the ages that the player conquers, their battles, and the dungeons.
#pragma once

#include "config/coin_sprites.h"
#include "config/dungeons_config.h"

struct WorldConfig {
    std::vector<TimeLineConfig> TimeLines; ///< begin again after the last
    std::vector<std::shared_ptr<const WavesConfig>> Waves;
    std::shared_ptr<const WavesConfig> Wave3; ///< of the third battle, in every timeline
    CoinSpriteConfig DefaultCoinConfig;
    DungeonsConfig Dungeons;

    void Describe(auto& f)
    {
        f.NotEmpty("TimeLines", TimeLines).NotEmpty("Waves", Waves);
        f("Wave3", Wave3)("DefaultCoinConfig", DefaultCoinConfig)("Dungeons", Dungeons);
    }
};
