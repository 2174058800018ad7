// Only currencies and rewards, without the rest of the game.
#pragma once

#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "currency/currencies.h"
#include "ecs/systems.h"
#include "game/config.h"
#include "host/data/enum_names.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "support/app_test.h"
#include "ui/destroy.h"

// Runs the currency and reward systems on a new savegame and keeps a line of text for each amount
// that is tracked as received or spent. The constructor fills the contexts, adds the systems in
// the order in which a frame runs them, initialises them and steps one frame, so a test starts
// after the first frame's work is done. A test then changes currencies or offers, runs frames and
// compares TakeReports with the lines it expects.
class Economy : public AppTest {
protected:
    Economy()
    {
        auto tracking = std::make_shared<TrackingService>();
        // A line is the sign, the amount, the currency's name and the source, parted by spaces.
        // Spending has a minus and the sink instead.
        tracking->TrackCurrencyReceived.Listen([this](CurrencyType type, double amount, std::string_view source) {
            reports.push_back(host::Format("+{0} {1} {2}", amount, host::EnumName(type), source));
        });
        tracking->TrackCurrencySpent.Listen([this](CurrencyType type, double amount, std::string_view sink) {
            reports.push_back(host::Format("-{0} {1} {2}", amount, host::EnumName(type), sink));
        });
        contexts.service.SetTrackingService(tracking);
        // Both barriers must be in the context before they are added as systems below, since they
        // are read back from there.
        contexts.app.SetBeforeGameBarrier(std::make_shared<Barrier>());
        contexts.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        // The context and this fixture share one record, so a test can read or change it through
        // the savegame member.
        game.SetGameSavegame(savegame);
        game.SetGameMode(GameMode::Normal);
        game.SetCurrentTimeLine(0);
        game.SetCurrentAge(0);
        game.SetCurrentBattle(0);

        systems.Add<ConfigInitializeSystem>(contexts);
        systems.Add<LoggingFeature>(contexts);
        // The barriers enclose stats, currencies and rewards: one runs before them, the other
        // after them but ahead of cleanup and destruction.
        systems.Add(contexts.app.beforeGameBarrier());
        systems.Add<StatTreeFeature>(contexts);
        systems.Add<CurrencyFeature>(contexts);
        systems.Add<RewardFeature>(contexts);
        systems.Add(contexts.app.afterGameBarrier());
        systems.Add<GameCleanupSystems>(contexts);
        systems.Add<DestroyFeature>(contexts);
        systems.Initialize();
        Run(0);
    }

    GameEntity& Currency(CurrencyType type) { return *game.GetEntityWithCurrency(type); }
    double Owned(CurrencyType type) { return GetCurrencyAmountOwned(game, type); }
    // Leaves the list empty, so each call returns only the reports since the call before.
    std::vector<std::string> TakeReports() { return std::exchange(reports, {}); }

    GameEntity& Offer(double price, CurrencyType type, const char* sink)
    {
        // Only describes the purchase: price, currency and sink. Nothing is spent until the test
        // asks for it on the returned entity.
        GameEntity& offer = game.CreateEntity();
        offer.AddPrice(price);
        offer.AddCurrencyType(type);
        offer.AddCurrencySink(sink);
        return offer;
    }

    GameContext& game = contexts.game;
    std::shared_ptr<VanguardsSavegame> savegame = std::make_shared<VanguardsSavegame>();
    std::vector<std::string> reports;
};

using Lines = std::vector<std::string>;
