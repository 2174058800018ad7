/*
 * Keeps the rune tree as game entities and mirrors their levels into the savegame. At the start
 * the records become entities; a claimed purchase then raises a rune's Level, and the systems that
 * react to Level store it, work out locks and stat values, keep the best totals and decide whether
 * the rune applies. A reset, paid through an entity of its own, sets the levels to 0 and refunds
 * the potions, and an outdated tree is reset and built anew. The last systems drive the badge from
 * the potions and the Runes screen.
 */
#include "relics/runes/runes.h"

#include "app/feature_names.h"
#include "config/rune_config.h"
#include "config/rune_types.h"
#include "currency/currencies.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "gacha/screens.h"
#include "home/navigation.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_texts.h"
#include "stats/stat_tree.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

// Price and refund share this, so a reset returns what the levels cost.
constexpr double kPotionsPerLevel = 1;

ecs::Group<GameEntity>& GetRunes(GameContext& game) { return game.GetGroup(GameMatcher::Rune()); }
RunesSavegame& GetRunesSavegame(const GameContext& game) { return game.gameSavegame()->RunesSavegame; }
GameEntity& GetRunesFeature(const GameContext& game) { return *game.GetEntityWithFeature(Features::Runes); }
bool HasRunePotions(const GameContext& game) { return GetCurrencyAmountOwned(game, CurrencyType::RunePotions) > 0; }

/// Adds a record for a rune that the savegame doesn't know yet.
RuneSavegame& GetOrAddRecord(const GameContext& game, int32_t runeIdx)
{
    // The reference points into the vector, and a later call that adds a record may move it, so
    // use it at once.
    std::vector<RuneSavegame>& records = GetRunesSavegame(game).RuneSavegames;
    const auto found = std::ranges::find(records, runeIdx, &RuneSavegame::RuneIdx);
    return found != records.end() ? *found : records.emplace_back(RuneSavegame{.RuneIdx = runeIdx});
}

GameEntity& Refund(GameContext& game, int64_t levels)
{
    return AddAmountOwned(game, CurrencyType::RunePotions, double(levels) * kPotionsPerLevel,
                          CurrencySources::RunePotionSources::ResetRunes);
}

/// A level that the tables don't have means that they have changed: all runes are reset and refunded.
void CheckAndResetRuneSavegame(GameContext& game)
{
    const RuneConfig& config = *game.runeConfig();
    int64_t levels = 0;
    bool fits = true;
    // Walks the tree, not the records, so each node has a record afterwards. The sum goes on after
    // a mismatch, because the refund covers all nodes: levels 3, 5 and 12 with a maximum of 10
    // give back 20 potions.
    for (const RuneTreeData& node : config.RuneTreeDataSheetConfig.RuneDataList) {
        const int32_t level = GetOrAddRecord(game, node.RuneIdx).Level;
        levels += level;
        if (level <= config.RuneDataSheetConfig.MaxLevel(node.RuneType)) continue;
        host::log().Warning("Detected Rune level mismatch. Resetting the runes");
        fits = false;
    }
    if (fits) return;
    for (RuneSavegame& record : GetRunesSavegame(game).RuneSavegames) record.Level = 0;
    Refund(game, levels);
}

void CreateRunes(GameContext& game)
{
    // Has to come first: it may set the levels to 0 that are read below.
    CheckAndResetRuneSavegame(game);
    const RuneConfig& config = *game.runeConfig();
    for (const RuneTreeData& node : config.RuneTreeDataSheetConfig.RuneDataList) {
        GameEntity& rune = game.CreateEntity();
        rune.AddRuneType(node.RuneType);
        rune.isRune(true);
        rune.AddGridPosition({node.RowIdx, node.ColumnIdx}); // rows and columns are swapped in the sheet
        // RuneUnlockSystem opens what may be open, once the level added below sets it off.
        rune.isLocked(true);
        rune.AddLevel(GetOrAddRecord(game, node.RuneIdx).Level);
        rune.AddMaxLevel(config.RuneDataSheetConfig.MaxLevel(node.RuneType));
        rune.AddRuneIdx(node.RuneIdx);
        rune.AddRuneDependencies(node.RuneDependencies);
        if (const std::optional<StatType> stat = TryGetRuneStatType(node.RuneType)) {
            rune.AddStatId({*stat});
            // These are neutral start values, until RuneStatSystem puts in the value for the
            // level.
            IsIncreaseFactor(*stat) ? rune.AddIncreaseFactor(0) : rune.AddMultiplier(1);
        }
        rune.AddCurrencyType(CurrencyType::RunePotions);
        // A maxed rune gets no price, just as RuneUpgradeSystem takes it away at the last level.
        if (rune.level() < rune.maxLevel()) rune.AddPrice(kPotionsPerLevel);
        rune.AddCurrencySink(CurrencySinks::RunePotionSinks::RuneUpgrade);
        rune.isMultiPurchasable(true);
    }
}

void ResetRunes(GameContext& game)
{
    int64_t levels = 0;
    for (GameEntity& rune : GetRunes(game)) {
        // Counted before the level is cleared, or there would be nothing to refund.
        levels += rune.level();
        rune.ReplaceLevel(0);
        // A maxed rune has lost its price and needs it again.
        rune.ReplacePrice(kPotionsPerLevel);
        GetOrAddRecord(game, rune.runeIdx()).Level = 0; // now: the refund may be saved in this frame
    }
    if (levels > 0) Refund(game, levels).isParticlesSpawn(true);
}

void RecreateRunes(GameContext& game)
{
    // The refund needs the old runes' levels, and the records it leaves at 0 are what CreateRunes
    // then reads.
    ResetRunes(game);
    for (GameEntity& rune : GetRunes(game)) game.Destroy(rune); // at once: the new ones take their indices
    CreateRunes(game);
}

// A rune counts only from level 1 and in the two modes named here, so changes of level and of mode
// both have to lead here.
void UpdateRuneApply(GameEntity& rune, GameMode mode)
{
    rune.isApply(rune.level() > 0 && (mode == GameMode::Normal || mode == GameMode::EventRace));
}

bool IsAnyRuneApplied(GameContext& game)
{
    return !game.GetGroup(ecs::AllOf(GameMatcher::Rune(), GameMatcher::Apply())).isEmpty();
}

// The base for systems that follow the level of a rune. Creating a rune adds its level, so they
// run after loading as well as after upgrades and resets.
struct RuneLevelReaction : GameReaction {
    explicit RuneLevelReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRune(); }
};

struct RuneScreenReaction : UiReaction {
    using UiReaction::UiReaction;
    bool Accepts(const UiEntity& view) const override { return IsView(view, Screens::Runes); }
};

// ---- The tree

struct RuneApplyOnGameModeChangeSystem final : GameReaction {
    explicit RuneApplyOnGameModeChangeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override
    {
        for (GameEntity& rune : GetRunes(game)) UpdateRuneApply(rune, game.gameMode());
    }
};

struct RuneSavegameReadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { CreateRunes(game); }
};

struct RuneSavegameWriteSystem final : RuneLevelReaction {
    using RuneLevelReaction::RuneLevelReaction;
    void Execute(GameEntities changed) override
    {
        for (const GameEntity* rune : changed) GetOrAddRecord(game, rune->runeIdx()).Level = rune->level();
    }
};

struct RuneUnlockSystem final : GameReaction {
    explicit RuneUnlockSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Level()), AddedOrRemoved(GameMatcher::Maxed()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRune(); }
    void Execute(GameEntities) override
    {
        const auto isMaxed = [&](int32_t runeIdx) { return game.GetEntityWithRuneIdx(runeIdx)->isMaxed(); };
        // One change can open or close other runes, so all are worked out anew.
        for (GameEntity& rune : GetRunes(game)) {
            const std::vector<int32_t>& below = rune.runeDependencies();
            // One maxed dependency is enough: with runes 3 and 4 below, maxing 3 opens this one.
            // Level 1 or no dependencies also keep it open. After a reset to level 0 it locks
            // again unless a dependency is still maxed.
            rune.isLocked(rune.level() < 1 && !below.empty() && std::ranges::none_of(below, isMaxed));
        }
    }
};

struct RuneUpgradeSystem final : GameReaction {
    explicit RuneUpgradeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRune(); }
    void Execute(GameEntities bought) override
    {
        for (GameEntity* rune : bought) {
            rune->ReplaceLevel(rune->level() + 1);
            GetOrAddRecord(game, rune->runeIdx()).Level = rune->level(); // now: the price may be saved in this frame
            // With a maximum of 10, going from 9 to 10 removes the price. The sound is chosen by
            // that price, so this must come first: CardSummon marks the last level, CardUpgrade
            // the others.
            if (rune->level() == rune->maxLevel()) rune->RemovePrice();
            const SfxConfig& sounds = game.audioConfig()->SfxConfig;
            AudioHelper::PlaySfx(rune->hasPrice() ? sounds.CardUpgrade : sounds.CardSummon);
        }
    }
};

struct RuneStatSystem final : RuneLevelReaction {
    using RuneLevelReaction::RuneLevelReaction;
    void Execute(GameEntities changed) override
    {
        for (GameEntity* rune : changed) {
            if (!rune->hasStatId()) continue;
            // Level 0 isn't looked up in the table; the neutral 0 or 1 is used, which also clears
            // the boost after a reset.
            const auto valueOr = [&](double none) -> double {
                if (rune->level() < 1) return none;
                return game.runeConfig()->RuneDataSheetConfig.GetRuneValue(rune->runeType(), rune->level());
            };
            rune->hasIncreaseFactor() ? rune->ReplaceIncreaseFactor(valueOr(0)) : rune->ReplaceMultiplier(valueOr(1));
        }
    }
};

/// Races group players by the highest values that their runes ever had, so that a reset can't hide it.
struct RuneMaxValueSaveSystem final : RuneLevelReaction {
    using RuneLevelReaction::RuneLevelReaction;
    bool Accepts(const GameEntity& entity) const override { return entity.isRune() && entity.hasStatId(); }
    void Execute(GameEntities) override
    {
        // The totals span all runes, not just the changed ones, and read the values that
        // RuneStatSystem has set, so it has to run before this one.
        const std::vector<GameEntity*> all = GetRunes(game).entities();
        const Multipliers totals = GetTotalMultipliers({all.begin(), all.end()}, false);
        RunesSavegame& saved = GetRunesSavegame(game);
        // A saved 2.5 stays when a reset brings the total down to 1.
        saved.MaxUnitDamage = std::max(saved.MaxUnitDamage, totals.GetMultiplier(StatType::UnitDamageMultiplier));
        saved.MaxUnitHealth = std::max(saved.MaxUnitHealth, totals.GetMultiplier(StatType::UnitHealthMultiplier));
    }
};

struct RuneTimelineSkipUsedSystem final : RuneLevelReaction {
    using RuneLevelReaction::RuneLevelReaction;
    bool Accepts(const GameEntity& entity) const override
    {
        // Level 0 is filtered out, so once set, the flag survives a reset.
        return entity.isRune() && entity.runeType() == RuneType::TimelineSkip && entity.level() > 0;
    }
    void Execute(GameEntities) override { GetRunesSavegame(game).TimelineSkipUsed = true; }
};

struct RuneApplySystem final : RuneLevelReaction {
    using RuneLevelReaction::RuneLevelReaction;
    void Execute(GameEntities changed) override
    {
        for (GameEntity* rune : changed) UpdateRuneApply(*rune, game.gameMode());
    }
};

void CreateRuneNodeViews(UiEntity& screen)
{
    // The RuneUi mark is how the cleanup system added below finds these entries.
    for (GameEntity& rune : GetRunes(GameOf(screen)))
        AddEntry(screen, "NodeParent", "RuneNodeEntry", rune).isRuneUi(true);
}

// ---- Starting over

struct RuneResetInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // The reset is sold like a rune's level: a claim on this entity sets off RuneResetSystem,
        // and the price in gems comes from the config.
        GameEntity& reset = game.CreateEntity();
        reset.AddFeature(Features::RuneReset);
        reset.AddPrice(game.runeConfig()->RuneDataSheetConfig.RunesResetGemPrice);
        reset.AddCurrencyType(CurrencyType::Gems);
        reset.isMultiPurchasable(true);
        reset.AddCurrencySink(CurrencySinks::GemSinks::RuneReset);
    }
};

struct RuneResetActiveSystem final : GameReaction {
    explicit RuneResetActiveSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Apply())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRune(); }
    void Execute(GameEntities) override
    {
        // The reset is on offer while a rune applies, so a mode that applies none turns it off
        // too, whatever the levels.
        game.GetEntityWithFeature(Features::RuneReset)->isActive(IsAnyRuneApplied(game));
    }
};

struct RuneResetSystem final : GameReaction {
    explicit RuneResetSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::RuneReset); }
    void Execute(GameEntities) override { ResetRunes(game); }
};

/// A tree from before the video rune is replaced by the present one.
struct RuneUpdateOnRemoteConfigSystem final : GameReaction {
    explicit RuneUpdateOnRemoteConfigSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::RemoteConfigActivated()), Gained(GameMatcher::Rune()))
    {}
    void Execute(GameEntities) override
    {
        for (const GameEntity& rune : GetRunes(game))
            if (rune.runeType() == RuneType::AdBoostMultiplier) return;
        RecreateRunes(game);
        // The open screen's entries refer to runes that have just been destroyed, so it is left.
        if (GetUniqueView(ui, Screens::Runes)) OpenMainScreen(ui, MainScreenType::Home);
    }
};

// ---- The badge: there are potions to spend that the player hasn't seen

struct RuneVisibleRemoveSystem final : RuneScreenReaction {
    explicit RuneVisibleRemoveSystem(Contexts& all) : RuneScreenReaction(all, Lost(UiMatcher::Open())) {}
    void Execute(UiEntities) override
    {
        // Potions left over have been seen and stay discovered; with none left, the next ones
        // count as new.
        GetRunesFeature(game).isDiscovered(HasRunePotions(game));
        GetRunesFeature(game).isVisible(false);
    }
};

struct RuneDiscoverSystem final : RuneScreenReaction {
    explicit RuneDiscoverSystem(Contexts& all) : RuneScreenReaction(all, Gained(UiMatcher::Open())) {}
    void Execute(UiEntities) override
    {
        GetRunesFeature(game).isDiscovered(true);
        // Visible remembers that the screen is open, for potions that arrive meanwhile.
        GetRunesFeature(game).isVisible(true);
    }
};

struct RuneDiscoverRemoveOnPotionsSystem final : GameReaction {
    explicit RuneDiscoverRemoveOnPotionsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::AmountOwned())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasCurrency(CurrencyType::RunePotions); }
    // Potions gained while the screen is open count as seen. With it closed, Visible is false, so
    // Discovered is taken away and they are new.
    void Execute(GameEntities) override { GetRunesFeature(game).isDiscovered(GetRunesFeature(game).isVisible()); }
};

struct RuneNotificationSystem final : GameReaction {
    explicit RuneNotificationSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::AmountOwned()), AddedOrRemoved(GameMatcher::Discovered()),
                       AddedOrRemoved(GameMatcher::Visible()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.hasCurrency(CurrencyType::RunePotions) || IsFeature(entity, Features::Runes);
    }
    void Execute(GameEntities) override
    {
        // Locked runes count here too, as they can still grow. With all runes maxed, potions have
        // no use and Affordable stays off.
        const bool canGrow = !game.GetGroup(GameMatcher::Rune().NoneOf(GameMatcher::Maxed())).isEmpty();
        GetRunesFeature(game).isAffordable(HasRunePotions(game) && canGrow && !GetRunesFeature(game).isLocked());
    }
};

} // namespace

// The order matters: RuneStatSystem goes before RuneMaxValueSaveSystem, which reads its values.
// RuneUpgradeSystem comes after the systems that store levels and unlock runes, so these see a
// bought level only in the next pass, and the upgrade writes its record itself.
RunesFeature::RunesFeature(Contexts& contexts)
{
    AddNamed<FeatureInitializeSystem>("RunesFeatureInitializeSystem", contexts, Features::Runes,
                                      &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::Runes);
    AddNamed<FeatureInitializeSystem>("RedPotionEvolveRewardFeatureInitializeSystem", contexts,
                                      Features::RedPotionEvolveReward, &GameEntity::AddTimeLineUnlock,
                                      TimeLineCountUnlocks::RedPotionsEvolveReward);
    Add<RuneApplyOnGameModeChangeSystem>(contexts);
    Add<RuneSavegameReadSystem>(contexts);
    Add<RuneSavegameWriteSystem>(contexts);
    Add<RuneUnlockSystem>(contexts);
    Add<RuneUpgradeSystem>(contexts);
    Add<RuneStatSystem>(contexts);
    Add<RuneMaxValueSaveSystem>(contexts);
    Add<RuneTimelineSkipUsedSystem>(contexts);
    Add<RuneApplySystem>(contexts);
    AddNamed<ScreenOpenSystem>("RuneNodeEntryUiCreateSystem", contexts, Screens::Runes, CreateRuneNodeViews);
    Add<RuneResetInitializeSystem>(contexts);
    Add<RuneResetActiveSystem>(contexts);
    Add<RuneResetSystem>(contexts);
    Add<RuneUpdateOnRemoteConfigSystem>(contexts);
    AddNamed<ScreenCleanupSystem>("RuneUiCleanupSystem", contexts, UiMatcher::RuneUi(), ScreenIds{Screens::Runes});
    Add<RuneVisibleRemoveSystem>(contexts);
    Add<RuneDiscoverSystem>(contexts);
    Add<RuneDiscoverRemoveOnPotionsSystem>(contexts);
    Add<RuneNotificationSystem>(contexts);
}
