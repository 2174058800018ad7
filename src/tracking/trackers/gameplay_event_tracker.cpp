// Gameplay event tracker: tells the partner that chooses ads what players do, if they allow it.
#include "app/game_mode.h"
#include "app/prism_product.h"
#include "ecs/contexts.h"
#include "host/language/format.h"
#include "host/math.h"
#include "host/outside/outside.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

namespace {

// The partner's numbers for things
enum Status { Start = 0, Complete = 1 };
// RecordProgression casts these values to integers and sends them as they are, so a changed number
// changes what the partner is told.
enum Source { CoreContent = 1, OptionalContent = 2, SpecialEvent = 5 };
enum Category { SoftCurrency = 1, PremiumCurrency = 2 };
enum ReceiveMethod { Reward = 2, InAppPurchase = 5 };
enum SpendMethod { Boost = 1, Create = 3, Unlock = 4, Upgrade = 5, Shop = 6, Other = 7 };

using Methods = std::map<std::string_view, int64_t>;

// The keys must equal the reason strings letter for letter. A reason that is absent here isn't
// reported as received, so a new source of currency needs its own entry.
const Methods kReceiveMethods{
    {"tinygempack", InAppPurchase},
    {"smallgempack", InAppPurchase},
    {"mediumgempack", InAppPurchase},
    {"largegempack", InAppPurchase},
    {"hugegempack", InAppPurchase},
    {"massivegempack", InAppPurchase},
    {"instant_coins_small", InAppPurchase},
    {"instant_coins_medium", InAppPurchase},
    {"instant_coins_large", InAppPurchase},
    {"offer_purchase", InAppPurchase},
    {"battle_reward", Reward},
    {"dungeon_reward", Reward},
    {"task_reward", Reward},
    {"missions_reward", Reward},
    {"fortune_wheel", Reward},
    {"gem_package_free", Reward},
    {"age_evolution", Reward},
    {"timeline_evolution", Reward},
    {"event_reward_race", Reward},
    {"event_reward_story", Reward},
    {"event_reward_vanguard_leagues", Reward},
};

// The three instant_coins reasons stand in both lists: the coins that come in count as
// InAppPurchase, while what is paid under the same reason counts as Shop.
const Methods kSpendMethods{
    {"battle_reward_double", Boost}, {"mission_skip", Boost},           {"cards", Create},
    {"skill_summon", Create},        {"companion_unit_summon", Create}, {"unit_unlock", Unlock},
    {"upgrade_stat", Upgrade},       {"rune_upgrade", Upgrade},         {"evolution", Upgrade},
    {"instant_coins_small", Shop},   {"instant_coins_medium", Shop},    {"instant_coins_large", Shop},
    {"rune_reset", Other},
};

// `value` means something else for each name: won or lost for "Battle", a combined number for
// "Evolution", the task's number for "Task".
void RecordProgression(Status status, Source source, std::string name, int64_t value, std::string customText = {})
{
    host::EventParameters parameters{{"type", 1}, // a unit of gameplay
                                     {"status", int64_t(status)},
                                     {"source", int64_t(source)},
                                     {"name", std::move(name)},
                                     {"value", value}};
    // The "custom" parameter is left out altogether when there is no text, rather than sent empty.
    if (!customText.empty()) parameters.emplace_back("custom", std::move(customText));
    host::outside().gameplay.LogEvent("progression", parameters);
}

/// Reports a change of a currency, but only for the reasons in the list.
auto RecordCurrency(const char* event, const Methods& methods)
{
    // The listener lives on after this function and holds only the pointer and a reference. Pass a
    // string literal and one of the lists above, which last as long as the program.
    return [event, &methods](CurrencyType currency, double amount, std::string_view reason) {
        const auto method = methods.find(reason);
        if (method == methods.end()) return;
        // Each currency other than Coins goes out as PremiumCurrency; the name beside it still
        // tells which one it was.
        host::outside().gameplay.LogEvent(
            event, {{"category", currency == CurrencyType::Coins ? SoftCurrency : PremiumCurrency},
                    {"method", method->second},
                    {"name", NameOf(currency)},
                    {"quantity", host::ToInteger<int64_t>(amount)}});
    };
}

} // namespace

// The player's consent isn't asked here. The caller adds this tracker only when it is given, so
// another caller would have to ask first.
void AddGameplayEventTracker(TrackingService& tracking, Contexts& contexts)
{
    // A lost battle is reported too, also as Complete: the value is 1 for a win and 0 for a loss.
    tracking.TrackBattleEnd.Listen([](const BattlePlace& at, std::optional<DungeonType> dungeon, bool isWin) {
        // The mode is tested before the dungeon, so a dungeon outside Normal mode is still a
        // SpecialEvent. In Normal mode it is enough that a dungeon is present, whichever it is.
        const Source source = at.mode != GameMode::Normal ? SpecialEvent : dungeon ? OptionalContent : CoreContent;
        RecordProgression(Complete, source, "Battle", isWin,
                          host::Format("Timeline: {0}, Age: {1}, Enemy Age: {2}", at.timeline, at.age, at.battle));
    });
    tracking.TrackEvolve.Listen([&contexts](int32_t timeline, int32_t age) {
        const bool isEvent = !IsGameMode(contexts.game, GameMode::Normal);
        // Packs both numbers into one: timeline 3 and age 4 give 304. They can be told apart as
        // long as the age stays within 0 to 99. The cast comes before the multiplication, which is
        // thus done in 64 bits.
        RecordProgression(Start, isEvent ? SpecialEvent : CoreContent, "Evolution", int64_t(timeline) * 100 + age);
    });
    tracking.TrackDailyTaskComplete.Listen(
        [](int32_t task) { RecordProgression(Complete, CoreContent, "Task", task); });
    tracking.TrackCurrencyReceived.Listen(RecordCurrency("receive", kReceiveMethods));
    tracking.TrackCurrencySpent.Listen(RecordCurrency("spend", kSpendMethods));
    // The price goes out in the currency of the store, with its ISO code beside it. It isn't
    // converted to dollars, as the metric tracker does.
    tracking.TrackInAppPurchase.Listen([](const PrismProduct& product) {
        host::outside().gameplay.LogEvent("purchase", {{"product", product.StoreId},
                                                       {"price", product.Metadata.LocalizedPrice},
                                                       {"currency", product.Metadata.IsoCurrencyCode}});
    });
}
