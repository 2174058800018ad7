// Links: the game's own pages, which open in the player's browser, and the support's mail address.
#pragma once

#include "host/data/record.h"

struct LinksConfig {
    std::string Forum;
    std::string Privacy;
    std::string Terms;
    std::string StorePage;
    std::string SupportAddress;

    void Describe(auto& f)
    {
        f("Forum", Forum)("Privacy", Privacy)("Terms", Terms)("StorePage", StorePage)("SupportAddress", SupportAddress);
    }
};

inline const LinksConfig& links() { return *host::LoadConfig<LinksConfig>("LinksConfig"); }
