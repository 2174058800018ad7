// Store: sells for money, and remembers what was bought.
#pragma once

#include "host/scene/task.h"

#include <filesystem>
#include <span>

namespace host {

class Connection;
class Fields;

/// The local store gives everything away, and remembers what the player took.
class Store {
public:
    struct Product {
        int32_t IapId = 0;
        std::string LocalizedTitle; ///< "Table/Key", like the description
        std::string LocalizedDescription;
        std::string Picture;
        std::string IsoCurrencyCode;
        double LocalizedPrice = 0;
        bool IsLasting = false; ///< owned for ever, and given back by Restore

        std::string title() const;
        std::string description() const;
        std::string priceText() const; ///< "$4.99"
        void Describe(Fields& fields);
    };
    struct Purchase {
        int64_t Number = 0; ///< never given twice, also not by two devices of one player
        int32_t ProductId = 0;
        void Describe(Fields& fields);
    };

    Store(std::filesystem::path file, const Connection& connection) : file_(std::move(file)), connection_(connection) {}

    /// `catalogue` is all that is for sale. Like Buy and Restore, it fails when the store does.
    Task<> Connect(std::vector<Product> catalogue);
    const Product& GetProduct(int32_t id) const; ///< throws for one that isn't sold

    /// False when the player cancels. Else the purchase is pending, in later runs too, until it is confirmed.
    Task<bool> Buy(int32_t productId);
    bool isAsking() const { return isAsking_; }
    std::span<const Purchase> pending() const { return ledger_.Pending; }
    /// Does nothing for a number that isn't pending. Throws when it can't be saved.
    void Confirm(int64_t number);
    /// The lasting products among those that were bought and confirmed.
    Task<std::vector<int32_t>> Restore();

    /// Asks the player whether to take the product. Without this the answer is always yes.
    std::function<Task<bool>(const Product&)> ask;

    // For tests
    bool isReachable = true;

private:
    struct Ledger {
        int64_t LastNumber = 0;
        std::vector<Purchase> Pending;
        std::vector<int32_t> Owned;
        void Describe(Fields& fields);
    };
    Task<> Reach();
    Ledger Read() const; ///< before each change: another device may have bought something meanwhile
    void Keep(Ledger ledger);

    std::filesystem::path file_;
    const Connection& connection_;
    std::vector<Product> catalogue_;
    Ledger ledger_;
    bool isAsking_ = false;
};

} // namespace host
