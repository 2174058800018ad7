/*
 * Asks the game's server what a currency is worth in US dollars and puts the service that does so
 * into the service context. Each call sends its own request and keeps no answer. Whatever goes
 * wrong while waiting or reading ends as a warning in the log and a rate of 0, so callers need no
 * error handling for it.
 */
#include "backend/currency_exchange.h"

#include "backend/service_helper.h"
#include "ecs/bases.h"

#include <charconv>

namespace {

constexpr float kExchangeTimeoutSeconds = 15;

// The whole text must be one number: "1.2 USD" is refused, and so is a leading blank. from_chars
// also reads "inf" and "nan", hence the check for a finite value.
float ParseRate(std::string_view text)
{
    float rate = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), rate);
    if (error != std::errc() || end != text.end() || !std::isfinite(rate) || rate < 0)
        throw host::DataError("The answer is no rate");
    return rate;
}

/// Asks without the game's headers: the answer is the same for everybody.
class BackendExchangeService final : public CurrencyExchangeService {
public:
    explicit BackendExchangeService(Contexts& contexts) : contexts_(contexts) {}

    host::Task<float> GetExchangeRate(std::string currencyCode) override
    {
        const ModuleLogger logger = GetCurrencyExchangeLogger(contexts_.service);
        host::HttpRequest request;
        request.url =
            ServiceHelper::BackendBaseUrl(contexts_) + "/CurrencyConversion/GetExchangeRateToUSD/" + currencyCode;
        request.timeoutSeconds = kExchangeTimeoutSeconds;
        auto sent = ServiceHelper::Send(std::move(request));
        try {
            // Waiting and parsing both stand inside the try, so an exception from either becomes 0
            // rather than a failed task.
            const std::string text = ServiceHelper::PlainText(co_await sent);
            logger.Trace("Exchange rate result: {0}", text);
            co_return ParseRate(text);
        } catch (...) {
            logger.Warning(std::current_exception(), "Failed to get Exchange Rate, Returning 0");
            co_return 0;
        }
    }

private:
    // Only a reference: the contexts must outlive the service and its running requests.
    Contexts& contexts_;
};

struct CurrencyExchangeServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GetCurrencyExchangeLogger(contexts.service).Trace("Setting up currency exchange service");
        contexts.service.ReplaceCurrencyExchangeService(std::make_shared<BackendExchangeService>(contexts));
    }
};

} // namespace

CurrencyExchangeFeature::CurrencyExchangeFeature(Contexts& contexts)
{
    Add<CurrencyExchangeServiceInitializeSystem>(contexts);
}
