// Iap service: the store as the game sees it. One object with four interfaces, each of them held by the Service
// context.
#pragma once

#include "host/outside/store.h"

class ServiceContext;
struct IapMetadata;

class IIapIdService {
public:
    virtual ~IIapIdService() = default;
    /// All that the game sells, known before the store has answered.
    virtual std::span<const host::Store::Product> products() const = 0;
};

class IIapService {
public:
    virtual ~IIapService() = default;
    /// Fails when the store can't be reached.
    virtual host::Task<> Initialize() = 0;
};

class IIapPurchaseService {
public:
    virtual ~IIapPurchaseService() = default;
    /// True when the player has paid: the purchase is pending from then on.
    virtual host::Task<bool> Purchase(int32_t iapId) = 0;
    /// The store's own dialog is open.
    virtual bool isAskingPlayer() const = 0;
    /// Purchases that are paid and not confirmed, also from earlier runs.
    virtual std::span<const host::Store::Purchase> pending() const = 0;
    /// To be called when the player has the goods.
    virtual void OnPurchaseSuccess(int32_t iapId) = 0;
    /// To be called when the goods are on the disk, too: the store needn't deliver them again.
    virtual void Confirm(int64_t number) = 0;
};

class IIapRestorePurchasesService {
public:
    virtual ~IIapRestorePurchasesService() = default;
    /// The lasting products that the player has ever bought.
    virtual host::Task<std::vector<int32_t>> Restore() = 0;
};

/// In the present language.
IapMetadata MetadataOf(const host::Store::Product& product);

void InstallIapServices(ServiceContext& services);
