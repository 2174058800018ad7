// What money is worth.
#pragma once

#include "host/scene/task.h"

#include <string>

class CurrencyExchangeService {
public:
    virtual ~CurrencyExchangeService() = default;
    /// US dollars for one unit of the currency with this ISO code, or 0 when nobody knows. Never fails.
    virtual host::Task<float> GetExchangeRate(std::string currencyCode) = 0;
};
