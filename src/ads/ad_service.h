// Ad service: keeps an ad of each kind in stock, shows it where the rules allow, and reports all of it to the trackers.
#pragma once

#include "ads/ad_info.h"
#include "host/outside/ads.h"

#include <array>

class Contexts;
class GameContext;

/// The value of `AdState`.
struct PlacementStates {
    std::vector<std::pair<std::string, bool>> States; ///< by the placement's name: an ad would show there now
    bool operator==(const PlacementStates&) const = default;
};

/// As `AdState` has it.
bool IsAdReady(const GameContext& game, std::string_view placement);

class AdService {
public:
    explicit AdService(Contexts& contexts) : contexts_(contexts) {}

    /// Once a frame: fetches the ads that are missing.
    void Update();
    PlacementStates GetPlacementStates() const;
    bool IsPlacementForced(std::string_view placement) const;
    bool IsReady(std::string_view placement) const;

    /// Shows an ad at a placement that is ready.
    void Show(const std::string& placement);
    bool isShowing() const { return showing_.has_value(); }
    bool isOver() const { return showing_->watched.isOver(); }
    /// Closes the ad, also before its end. True when it was watched to its end.
    bool Close();

private:
    using Kind = host::Ads::Kind;
    struct Stock {
        std::optional<AdInfo> ad;
        host::Task<double> loading;
        int32_t attempts = 0; // that failed in a row
        double retryTime = 0;
    };
    struct Showing {
        Kind kind;
        AdInfo ad;
        host::Task<bool> watched;
        double startTime;
    };
    Kind KindAt(std::string_view placement) const;
    void Restock(Kind kind);
    void Remember(const AdInfo& ad) const;

    Contexts& contexts_;
    std::array<Stock, 2> stocks_; // by kind
    std::optional<Showing> showing_;
    bool hasLoadedAny_ = false;
};
