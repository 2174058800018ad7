/*
 * Sells products from a catalogue and keeps a ledger of purchases in a JSON file. Connect loads
 * both, Buy adds a pending purchase, Confirm removes it and notes a lasting product as owned, and
 * Restore returns the owned ones. Buy and Confirm read the file anew, change a copy and hand it to
 * Keep.
 */
#include "host/outside/store.h"

#include "host/clock.h"
#include "host/data/files.h"
#include "host/data/record.h"
#include "host/errors.h"
#include "host/language/texts.h"
#include "host/log.h"
#include "host/outside/connection.h"

#include <cstdio>

namespace host {

std::string Store::Product::title() const { return texts().Translate(LocalizedTitle); }
std::string Store::Product::description() const { return texts().Translate(LocalizedDescription); }

std::string Store::Product::priceText() const
{
    char amount[32];
    std::snprintf(amount, sizeof amount, "%.2f", LocalizedPrice);
    // 4.99 gives "$4.99" in USD, but "4.99 EUR" in EUR.
    return IsoCurrencyCode == "USD" ? "$" + std::string(amount) : std::string(amount) + " " + IsoCurrencyCode;
}

void Store::Product::Describe(Fields& f)
{
    f("IapId", IapId)("LocalizedTitle", LocalizedTitle)("LocalizedDescription", LocalizedDescription);
    f("Picture", Picture)("IsoCurrencyCode", IsoCurrencyCode)("LocalizedPrice", LocalizedPrice);
    f("IsLasting", IsLasting, false);
}

void Store::Purchase::Describe(Fields& f) { f("Number", Number)("ProductId", ProductId); }
void Store::Ledger::Describe(Fields& f) { f("LastNumber", LastNumber)("Pending", Pending)("Owned", Owned); }

Task<> Store::Reach()
{
    auto reached = connection_.Reach();
    if (!co_await reached || !isReachable) throw std::runtime_error("The store can't be reached");
}

Store::Ledger Store::Read() const
{
    Ledger ledger;
    try {
        // A missing file gives an empty ledger. A damaged one gives the ledger in memory, which
        // the next Keep writes over it.
        if (const std::optional<std::string> text = ReadFile(file_)) FromJson(*text, ledger);
    } catch (const DataError& error) { // an old list, or an empty one, is better than no store
        log().Warning(file_.string() + " is damaged: " + error.what());
        return ledger_;
    }
    return ledger;
}

void Store::Keep(Ledger ledger)
{
    // Written first: if this throws, the ledger in memory stays as it was.
    WriteFile(file_, ToJson(ledger));
    ledger_ = std::move(ledger);
}

Task<> Store::Connect(std::vector<Product> catalogue)
{
    Task<> reached = Reach();
    co_await reached;
    ledger_ = Read();
    catalogue_ = std::move(catalogue);
}

const Store::Product& Store::GetProduct(int32_t id) const
{
    const auto found = std::ranges::find(catalogue_, id, &Product::IapId);
    if (found == catalogue_.end()) throw ArgumentError("The store doesn't sell product " + std::to_string(id));
    return *found;
}

Task<bool> Store::Buy(int32_t productId)
{
    Task<> reached = Reach();
    co_await reached;
    const Product& wanted = GetProduct(productId);
    if (ask) {
        isAsking_ = true;
        Task<bool> answer = ask(wanted);
        const bool isTaken = co_await answer;
        isAsking_ = false;
        if (!isTaken) co_return false;
    }
    // Read only after the answer, as the file may have changed while the player was thinking.
    Ledger ledger = Read();
    // Numbers grow even when the clock was set back: after 500, a clock at 400 gives 501, one at
    // 900 gives 900.
    ledger.LastNumber = std::max(ledger.LastNumber + 1, clock().utcNow().ticks()); // differs from any other device's
    ledger.Pending.push_back({ledger.LastNumber, productId});
    Keep(std::move(ledger));
    // The purchase is already kept here, so a caller that sees this failure still finds it among
    // the pending ones.
    if (!connection_.bringsAnswers()) throw std::runtime_error("The store has fallen silent");
    co_return true;
}

void Store::Confirm(int64_t number)
{
    Ledger ledger = Read();
    const auto purchase = std::ranges::find(ledger.Pending, number, &Purchase::Number);
    if (purchase == ledger.Pending.end()) return void(ledger_ = std::move(ledger));
    // Must come before the erase, which invalidates `purchase`. If the catalogue lacks the
    // product, this throws and the purchase stays pending.
    if (GetProduct(purchase->ProductId).IsLasting) ledger.Owned.push_back(purchase->ProductId);
    ledger.Pending.erase(purchase);
    Keep(std::move(ledger));
}

Task<std::vector<int32_t>> Store::Restore()
{
    Task<> reached = Reach();
    co_await reached;
    co_return ledger_.Owned;
}

} // namespace host
