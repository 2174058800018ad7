// Currency exchange: what money is worth, so that purchases can be counted in one currency.
#pragma once

#include "ecs/system.h"
#include "host/scene/task.h"

#include <string>

class Contexts;

/// contexts.service.currencyExchangeService()
class CurrencyExchangeService {
public:
    virtual ~CurrencyExchangeService() = default;
    /// US dollars for one unit of the currency with this ISO code, or 0 when nobody knows. Never fails.
    virtual host::Task<float> GetExchangeRate(std::string currencyCode) = 0;
};

class CurrencyExchangeFeature final : public ecs::Feature {
public:
    explicit CurrencyExchangeFeature(Contexts& contexts);
};
