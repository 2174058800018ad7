/*
 * Builds the complete savegame of a new player in memory and returns it with shared ownership. The
 * id and version come first, then starting values, install data and the experiment variants. The
 * variants are drawn from the id, so the id has to be set before them.
 */
#include "savegame/new_game.h"

#include "app/date_time_provider.h"
#include "host/device.h"
#include "host/random.h"
#include "savegame/changes.h"
#include "savegame/experiment_draws.h"
#include "savegame/migrations/migrations.h"
#include "savegame/records/savegame.h"

namespace {

// Sets only what differs from the records' own initial values; RelicSummoningLevel, for one,
// already starts at 1 there, while CardSummoningLevel starts at 0 and needs its line here.
void FillGameSavegame(VanguardsSavegame& game)
{
    game.AgesSavegame.CurrentAge = CreateAgeSavegame(1, 0, 0);
    // The number isn't padded and nothing checks for duplicates: 7 gives "Player_7", and two
    // players can get the same name.
    game.PlayerSavegame.PlayerName = "Player_" + std::to_string(host::random().Range(0, 10'000));
    game.CurrencySavegame.GemsAmount = 1000;
    game.CurrencySavegame.RelicShardsAmount = 3500;
    game.ShopSavegame.FreeGemPackCount = 2;
    game.BattleSpeedSavegame.AppliedSpeedIndex = 1;
    game.CardCollectionSavegame.CardSummoningLevel = 1;
    // These are multipliers, so 1 means no bonus; the record's own 0 would not be neutral.
    game.RunesSavegame.MaxUnitDamage = 1;
    game.RunesSavegame.MaxUnitHealth = 1;
    game.RelicCollectionSavegame.DropChance = 0.35f;
    game.VanguardFundSavegame = CreateVanguardFundSavegame();
}

} // namespace

VanguardFundSavegame CreateVanguardFundSavegame()
{
    VanguardFundSavegame fund;
    // The 50 days count from this call, so a player who gets the fund later still has the full
    // term.
    fund.EndDateUtc = DateTimeProvider::UtcNow() + host::TimeSpan::Days(50);
    return fund;
}

std::shared_ptr<Savegame> CreateSavegame()
{
    auto savegame = std::make_shared<Savegame>();
    savegame->Id = host::newId();
    savegame->Version = kSavegameVersion;
    SavegameData& data = savegame->Data;
    FillGameSavegame(*data.GameSavegame);
    data.InstallSavegame->InstallVersion = host::device().version;
    data.InstallSavegame->FirstOpenUtc = DateTimeProvider::UtcNow();
    data.LastChanges[ChangesKey(*savegame)] = {}; // a new game has nothing to lose yet

    const auto variants = GetPossibleAssignments(GetStableHashCode(savegame->Id));
    // Only the listed experiments are stored. For the others ExperimentVariant finds nothing, even
    // if the draw has a variant for them.
    for (const Experiment experiment :
         {Experiment::SlayerLessRewards, Experiment::RelicShardsInRaceOffers, Experiment::SlayerSeasonLastChance,
          Experiment::ShopIconReplacer, Experiment::EvolveOnHomeV2})
        data.ExperimentsSavegame.Assignments[int32_t(experiment)] = variants.at(experiment);
    return savegame;
}
