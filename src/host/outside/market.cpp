/*
 * Plays a store and ads whose outcome `answer` sets. Purchases are one JSON list of product
 * numbers: Buy reads, extends and rewrites it, and Restore returns it.
 */
#include "host/outside/market.h"

#include "host/data/files.h"
#include "host/data/record.h"

namespace host {

namespace {

std::vector<int> bought(const std::filesystem::path& file)
{
    std::vector<int> products;
    // Without a file, nothing has been bought yet.
    if (const std::optional<std::string> text = readFile(file)) FromJson(*text, products);
    return products;
}

} // namespace

Task<bool> Store::Buy(int productId)
{
    co_await nextFrame();
    if (answer == Answer::Fails) throw std::runtime_error("The store can't be reached");
    if (answer == Answer::Cancelled) co_return false;
    std::vector<int> products = bought(file_);
    // Repeats are kept: buying 4, 7 and 4 restores 4, 7, 4.
    products.push_back(productId);
    WriteFile(file_, toJson(products));
    co_return true;
}

Task<std::vector<int>> Store::Restore()
{
    co_await nextFrame();
    if (answer == Answer::Fails) throw std::runtime_error("The store can't be reached");
    co_return bought(file_);
}

Task<bool> Ads::Show(Kind kind)
{
    if (!isReady(kind) || answer == Answer::Fails) throw std::runtime_error("There is no ad to show");
    co_await delay(seconds);
    co_return answer == Answer::Watched;
}

} // namespace host
