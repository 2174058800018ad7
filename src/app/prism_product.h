// Prism product: what the store says about its products.
#pragma once

#include <string>

struct IapMetadata {
    std::string LocalizedPriceString; ///< "4,99 €"
    std::string LocalizedTitle;
    std::string LocalizedDescription;
    std::string IsoCurrencyCode;
    double LocalizedPrice = 0;
};

/// A product that was bought.
struct PrismProduct {
    std::string StoreId;            ///< empty when the store doesn't know it
    bool IsRestoredByStore = false; ///< not paid for again
    IapMetadata Metadata;
};
