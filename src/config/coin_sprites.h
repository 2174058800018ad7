// Coin sprites: what coins and food look like; each live event has its own.
#pragma once

#include "host/data/record.h"
#include "host/draw/sprite.h"

struct CoinSpriteConfig {
    host::Sprite WorldCoin; ///< flies over the battlefield
    host::Sprite Coin;      ///< all others belong to the interface
    host::Sprite CoinS;     ///< piles, from small to huge
    host::Sprite CoinM;
    host::Sprite CoinL;
    host::Sprite CoinXL; ///< unused, like the next two
    host::Sprite CoinXXL;
    host::Sprite Coin3XL;
    host::Sprite Food;

    void Describe(auto& f)
    {
        f("WorldCoin", WorldCoin)("Coin", Coin)("CoinS", CoinS)("CoinM", CoinM)("CoinL", CoinL)("CoinXL", CoinXL);
        f("CoinXXL", CoinXXL)("Coin3XL", Coin3XL)("Food", Food);
    }
};
