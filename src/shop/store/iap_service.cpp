/*
 * Passes the game's store calls on to the host's store. One wrapper object implements all four
 * interfaces, and InstallIapServices enters it in the service context under each of them, so they
 * share one product list from the config. That list can be read before Initialize has connected.
 * Purchases then go through Purchase, pending and Confirm, while OnPurchaseSuccess only reports to
 * tracking, with the texts and price from MetadataOf.
 */
#include "shop/store/iap_service.h"

#include "analytics/tracking_service.h"
#include "app/prism_product.h"
#include "ecs/contexts.h"
#include "host/data/record.h"
#include "host/outside/outside.h"
#include "shop/store/test_store_view.h"

namespace {

struct IapProducts {
    std::vector<host::Store::Product> Products;
    void Describe(host::Fields& f) { f("Products", Products); }
};

class PrismStoreWrapper final : public IIapIdService,
                                public IIapService,
                                public IIapPurchaseService,
                                public IIapRestorePurchasesService {
public:
    // Gives the store the dialog with which it asks the player, so it is in place before a
    // purchase can go through this object.
    explicit PrismStoreWrapper(const ServiceContext& services) : services_(services) { store().ask = ShowTestStore; }

private:
    static host::Store& store() { return host::outside().store; }

    // The overrides are private here, so callers reach them only through the interfaces.
    std::span<const host::Store::Product> products() const override { return config_->Products; }

    host::Task<> Initialize() override { return store().Connect(config_->Products); }

    host::Task<bool> Purchase(int32_t iapId) override { return store().Buy(iapId); }
    bool isAskingPlayer() const override { return store().isAsking(); }
    std::span<const host::Store::Purchase> pending() const override { return store().pending(); }
    void OnPurchaseSuccess(int32_t iapId) override
    {
        const host::Store::Product& product = store().GetProduct(iapId);
        services_.trackingService()->TrackInAppPurchase({std::to_string(iapId), false, MetadataOf(product)});
    }
    void Confirm(int64_t number) override { store().Confirm(number); }

    host::Task<std::vector<int32_t>> Restore() override { return store().Restore(); }

    // Held by reference: the context must outlive this object.
    const ServiceContext& services_;
    // Loaded once, with the object. The span from products() points into it and is valid only as
    // long as the config lives.
    const std::shared_ptr<const IapProducts> config_ = host::LoadConfig<IapProducts>("IapProducts");
};

} // namespace

IapMetadata MetadataOf(const host::Store::Product& product)
{
    return {product.priceText(), product.title(), product.description(), product.IsoCurrencyCode,
            product.LocalizedPrice};
}

void InstallIapServices(ServiceContext& services)
{
    const auto store = std::make_shared<PrismStoreWrapper>(services);
    services.SetIapIdService(store);
    services.SetIapPurchaseService(store);
    services.SetIapRestorePurchasesService(store);
    services.SetIapService(store);
}
