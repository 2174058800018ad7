// Cheats: the list of them. What a set-up command can do is done by that command.
#include "cheats/cheats.h"

#include "analytics/experiments.h"
#include "analytics/metrics/metric_service.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "cheats/memory_filler.h"
#include "cheats/time_cheat.h"
#include "commands/commands.h"
#include "home/info_messages.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/remote_config.h"
#include "platform/watchdog.h"
#include "savegame/records/savegame.h"
#include "savegame/saving.h"
#include "ui/unique_views.h"

namespace {

using enum Cheat::Kind;

void LogConsent(Contexts& contexts)
{
    for (const auto& [service, isGranted] : contexts.app.consentData()->Entries)
        host::log().Info(service + (isGranted ? ": granted" : ": refused"));
    host::log().Info("[Consent] " + host::outside().consent.tcString());
}

void ShowMetrics(Contexts& contexts)
{
    MetricService& metrics = *contexts.service.metricService();
    // One moment for all collectors, so that the figures belong together.
    const host::DateTime now = DateTimeProvider::Now();
    const AdHistory& ads = metrics.AdRawDataCollector.GetHistory(now);
    const PurchaseHistory& purchases = metrics.PurchaseRawDataCollector.GetHistory(now);
    const SessionHistory& sessions = metrics.SessionRawDataCollector.GetHistory(now);
    std::string text =
        host::Format("Ads: {0}, {1} forced, ${2}\n", ads.AllAdWatchedCount.LifetimeTotal,
                     ads.ForcedAdWatchedCount.LifetimeTotal, TruncateDoubleTo3Decimals(ads.AllAdRevenue.LifetimeTotal));
    text += host::Format("Purchases: {0}, ${1}\n", purchases.LifetimePurchaseCount,
                         TruncateDoubleTo3Decimals(purchases.Purchases.LifetimeTotal));
    // Has no line break at its end. The lines below bring their own in front, so empty lists leave
    // no blank line behind.
    text +=
        host::Format("Sessions: {0}, {1} s played", sessions.SessionCount, int64_t(sessions.TotalTimePlayedSeconds));
    const WalletHistory& wallet = metrics.WalletRawDataCollector.GetHistory(now);
    for (const auto& [currency, gained] : wallet.CurrencyGained)
        text += host::Format("\n{0} gained: {1}", currency, gained.LifetimeTotal);
    for (const auto& [currency, spent] : wallet.CurrencySpent)
        text += host::Format("\n{0} spent: {1}", currency, spent.LifetimeTotal);
    for (const auto& [name, value] : metrics.GameProgressRawDataCollector.GetHistory(now).RecordedProgress)
        text += host::Format("\n{0}: {1}", name, value);
    ShowInfoMessage(contexts, "Metrics", text);
}

void DeleteMetrics(Contexts& contexts)
{
    // The saved record and the running service both hold figures, so both are emptied. The service
    // is overwritten in place: whoever holds a pointer to it sees the empty one.
    contexts.app.savegame()->Data.MetricSaveGame.reset();
    *contexts.service.metricService() = {};
    host::log().Info("Deleted tracking data.");
}

// The entity has to exist, as the pointer isn't checked. Its active flag is the state of the
// switch, read by the panel and changed by SwitchDropChance.
GameEntity& DebugRelics(Contexts& contexts) { return *contexts.game.GetEntityWithFeature(Features::DebugRelics); }

void SwitchDropChance(Contexts& contexts)
{
    constexpr char kView[] = "RelicShardDropChanceView";
    GameEntity& debug = DebugRelics(contexts);
    // The flag changes first, and the view then follows the new value.
    debug.isActive(!debug.isActive());
    if (!debug.isActive()) return TryDestroyUniqueView(contexts.ui, kView);
    OpenUniqueView(contexts.ui, kView);
}

// Reads the same data that SwitchBanners changes, so the switch shows what is in force, wherever
// it came from.
bool AreBannersOn(Contexts& contexts) { return contexts.service.remoteConfigService()->data().BattleBannersEnabled; }

void SwitchBanners(Contexts& contexts)
{
    IRemoteConfigService& remote = *contexts.service.remoteConfigService();
    // A copy of the whole configuration: one value is changed and all of it handed back, so the
    // other values stay as they are.
    RemoteConfigData data = remote.data();
    data.BattleBannersEnabled = !data.BattleBannersEnabled;
    remote.SimulateUpdate(data);
}

// A reference into the savegame, not a copy, so that assigning to it clears the player's
// experiments in place.
auto& GetAssignments(Contexts& contexts) { return contexts.app.savegame()->Data.ExperimentsSavegame.Assignments; }

void LogExperiments(Contexts& contexts)
{
    for (const auto& [id, variant] : GetAssignments(contexts)) {
        const auto names = EnumEntries(Experiment{});
        // The savegame holds bare numbers. One that the enum doesn't have is still logged, as
        // Unknown.
        const auto known = std::ranges::find(names, id, &host::EnumEntry::value);
        host::log().Info(host::Format("{0} {1}: {2}", id, known == names.end() ? "Unknown" : known->name, variant));
    }
}

CheatSection experimentCheats()
{
    using enum Experiment;
    CheatSection section{"Experiments (restart afterwards)", {}};
    // A new experiment gets a switch by being added here; the list isn't taken from the enum.
    for (const Experiment experiment :
         {DoubleCardsOffer, ForcedInterstitialsV2, CoinBoosts, SlayerLessRewards, BaseHealthUpgradeUnlockLater,
          ShopIconReplacer, SlayerSeasonLastChance, NoRelicGemChests, RelicShardsInRaceOffers, EvolveOnHomeV2}) {
        // Captures by value: the function is kept in the list of cheats long after the loop has
        // ended.
        const auto isOn = [=](Contexts& contexts) { return IsExperimentActive(contexts.app, experiment); };
        // Title of the row and argument of the command at once, so it has to be the name in the
        // enum.
        const std::string name(host::EnumName(experiment));
        // The state is read at the click, not when the list is built. With CoinBoosts on, the
        // command is "experiment CoinBoosts 0", otherwise "experiment CoinBoosts 1".
        const auto change = [=](Contexts& contexts) {
            RunSetupCommand(contexts, "experiment " + name + (isOn(contexts) ? " 0" : " 1"));
        };
        section.cheats.push_back({Switches, name, "Experiment " + std::to_string(int32_t(experiment)), change, isOn});
    }
    // Drops the assignments themselves, while a switch above sends a command for one experiment.
    section.cheats.push_back({Acts, "Leave them all", "", [](Contexts& contexts) { GetAssignments(contexts) = {}; }});
    return section;
}

// The line is both the command and the note below the title, so the panel shows exactly what will
// be run.
Cheat CommandCheat(std::string title, std::string line)
{
    return {Acts, std::move(title), line, [=](Contexts& contexts) { RunSetupCommand(contexts, line); }};
}

// For a cheat of the kind Opens, the panel closes itself once `run` has returned, so nothing here
// has to close it.
Cheat ViewCheat(std::string title, std::string note, std::string templateId)
{
    return {Opens, std::move(title), std::move(note),
            [=](Contexts& contexts) { OpenUniqueViewInFront(contexts.ui, templateId); }};
}

// Adds to the offset in force at the click, so that steps add up: a day twice and an hour once
// make 49 hours. `SetTimeCheat` with an empty offset leads back.
Cheat TimeCheat(std::string title, host::TimeSpan step)
{
    return {Acts, std::move(title), "The game's calendar; it stays ahead after a restart",
            [=](Contexts& contexts) { SetTimeCheat(contexts.game, timeCheatOffset() + step); }};
}

// Takes a function that finds the flag, not the flag itself, so it is looked up anew at each use.
// A plain function pointer means that the lambdas passed here can't capture anything.
Cheat FlagCheat(std::string title, std::string note, bool& (*flag)())
{
    return {Switches, std::move(title), std::move(note), [=](Contexts&) { flag() = !flag(); },
            [=](Contexts&) { return flag(); }};
}

} // namespace

// Sections and rows appear on the panel in this order. The entries hold no state of the game: the
// contexts are passed in when a cheat runs, so one list can serve for as long as the game does.
std::vector<CheatSection> allCheats()
{
    // A row is kind, title, note, action and, for a switch, the function that reads its state;
    // without that function the toggle would never be set. Timelines are counted from 0 in the
    // command and from 1 in the title: "Timeline 16" sends 15.
    return {
        {"Show",
         {ViewCheat("Events overview", "The schedule of all events; also F2", "EventsOverviewUiView"),
          ViewCheat("Stats", "Every stat and where it comes from", "StatTypeDebugView"),
          {Switches, "Relic shard drop chance", "Shown during the battle", SwitchDropChance,
           [](Contexts& contexts) { return DebugRelics(contexts).isActive(); }},
          {Opens, "Metrics", "What the ad rules know of the player", ShowMetrics}}},
        {"Give",
         {CommandCheat("Gems", "reward currency-Gems 10000"), CommandCheat("Coins", "currency Coins 1e12"),
          CommandCheat("Skill potions", "reward currency-SkillPotions 1000"),
          CommandCheat("Rune potions", "reward currency-RunePotions 1000"),
          CommandCheat("Hero potions", "reward currency-CompanionPotions 1000"),
          CommandCheat("Relic shards", "reward currency-RelicShards 10000"), CommandCheat("All cards", "cards 1"),
          CommandCheat("All relics", "relic all 1"), CommandCheat("Timeline 2", "timeline 1"),
          CommandCheat("Timeline 16", "timeline 15")}},
        {"Time",
         {TimeCheat("An hour on", host::TimeSpan::Hours(1)),
          TimeCheat("A day on", host::TimeSpan::Days(1)),
          {Acts, "Back to now", "Events that ended on the way don't come again",
           [](Contexts& contexts) { SetTimeCheat(contexts.game, {}); }}}},
        {"Write to the log",
         {{Acts, "Consent", "Every choice, then the consent string", LogConsent},
          CommandCheat("Season quests, a dry run", "quest-draws 13"),
          {Acts, "Experiments", "Each with the player's variant", LogExperiments}}},
        {"Try out",
         {FlagCheat("The store answers", "Off: purchases and restoring fail",
                    []() -> bool& { return host::outside().store.isReachable; }),
          FlagCheat("There are ads", "Off: none come after those in stock",
                    []() -> bool& { return host::outside().ads.hasAds; }),
          {Switches, "Battle banners", "As if remote configuration asked for them", SwitchBanners, AreBannersOn},
          {Acts, "Freeze the main thread", "The watchdog should report it", [](Contexts&) { ForceANR(); }},
          {Acts, "Fill the memory", "Until the device warns",
           [](Contexts&) { host::Object::Create("AllocateMemoryTest").Add<AllocateMemoryTest>(); }},
          {Acts, "Delete the metrics", "", DeleteMetrics},
          {Acts, "Delete the savegame", "The next start begins a new game",
           [](Contexts& contexts) { ClearSavegame(contexts); }}}},
        experimentCheats(),
    };
}
