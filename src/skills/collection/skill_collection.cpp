/*
 * Ties skills to their page, their summon packages and their passive stats, mostly by reactions to
 * components that entities gain or lose. A claimed package draws skills and reveals them. A new
 * ActiveSkillProxy or a new AscensionLevel then changes which packages are shown, and an ascension
 * also goes to the savegame and renews the passive stat. The systems don't call each other: what
 * they share is the entities of the game context, and SkillCollectionFeature registers them.
 */
#include "skills/collection/skill_collection.h"

#include "app/feature_names.h"
#include "config/active_skills_config.h"
#include "currency/sources.h"
#include "gacha/gacha.h"
#include "gacha/packages.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "home/navigation.h"
#include "savegame/records/collections.h"
#include "skills/active/active_skills.h"
#include "skills/collection/skill_draws.h"
#include "unlocks/unlocks.h"

namespace {

constexpr CollectionPage kSkillPage{GachaType::Skills, Features::Skills, Screens::Skills};

struct SkillSummoningFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    // Summoning has a feature entity of its own, beside that of Features::Skills. The constructor
    // below hands both names to SummoningMaxedSystem.
    void Initialize() override { game.CreateEntity().AddFeature(Features::SkillSummoning); }
};

struct SkillSummonRewardSystem final : GameReaction {
    explicit SkillSummonRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& package) const override
    {
        // The reaction listens for Claim alone, so whatever else is claimed has to be turned away
        // here, packages of other collections included.
        return package.isSummonPackage() && IsGachaType(package, GachaType::Skills);
    }
    void Execute(GameEntities packages) override
    {
        // The draws are an argument of Reveal, so the skills are already booked when the reveal
        // begins. The cast cuts the reward to a whole number of draws.
        for (const GameEntity* package : packages)
            Reveal(*package, SummonSkills(game, int32_t(package->rewardAmount())), GachaType::Skills);
    }
};

void CreateSkillViews(UiEntity& screen)
{
    for (GameEntity& skill : GameOf(screen).GetGroup(GameMatcher::ActiveSkillProxy()))
        CreateSkillProxyView(screen, skill);
}

struct SkillSummonPackagesCreateSystem final : GameReaction, ecs::InitializeSystem {
    explicit SkillSummonPackagesCreateSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Tutorial()))
    {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Skills); }
    // A change of the tutorial runs the same code as the start. This relies on GetOrCreatePackage
    // finding the two packages again, so that only the tutorial flag is renewed.
    void Execute(GameEntities) override { Initialize(); }
    void Initialize() override
    {
        Package(1, 8);
        // Ten skills for 76 potions cost 7.6 each, against 8 for a single one. Only this package
        // takes over the tutorial flag of the feature.
        Package(10, 76).isTutorial(game.GetEntityWithFeature(Features::Skills)->isTutorial());
    }
    GameEntity& Package(int32_t skills, double potions)
    {
        return GetOrCreatePackage(game, {GachaType::Skills, skills, potions, CurrencyType::SkillPotions,
                                         CurrencySinks::SkillPotionSinks::SkillSummon});
    }
};

/// Packages with more draws than are left aren't shown. An ascension brings them back.
struct SkillPackagesUpdateSystem final : GameReaction {
    // Registered twice, once for each trigger, hence the parameter. A new skill lowers the number
    // of draws that are left; an ascension raises it, because the skill's level starts again.
    SkillPackagesUpdateSystem(Contexts& all, const ecs::Matcher& change) : GameReaction(all, Gained(change)) {}
    void Execute(GameEntities) override
    {
        // With `true` the later ascensions don't count: what is left is what the skills can still
        // take in their present round.
        UpdatePackagesMaxed(game, GachaType::Skills, RemainingSkillsToSummon(game, true));
        // Has to follow the update above, since it copies the isMaxed flag of each package into
        // isHidden.
        for (GameEntity* package : PackagesOf(game, GachaType::Skills)) package->isHidden(package->isMaxed());
    }
};

struct SkillsAffordableAndDiscoverSystem final : GameReaction {
    explicit SkillsAffordableAndDiscoverSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()), AddedOrRemoved(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Skills) || IsGachaType(entity, GachaType::Skills);
    }
    void Execute(GameEntities) override
    {
        const std::vector<GameEntity*> owned = game.GetGroup(GameMatcher::ActiveSkillProxy()).entities();
        // all_of is true for an empty list. Without the first test a player who owns no skill
        // would count as having completed them all, and the feature could not become affordable.
        const bool allMaxed =
            !owned.empty() && std::ranges::all_of(owned, [](const GameEntity* skill) { return skill->isMaxed(); });
        const bool hasNews = HasPackageWithNews(game, GachaType::Skills);
        GameEntity& skills = *game.GetEntityWithFeature(Features::Skills);
        skills.isAffordable(hasNews && !skills.isLocked() && !allMaxed);
        // Depends on the packages alone, so unlike isAffordable it also changes while the feature
        // is locked or all skills are maxed.
        skills.isDiscovered(!hasNews);
    }
};

struct SkillCountSystem final : GameReaction {
    explicit SkillCountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveSkillProxy())) {}
    void Execute(GameEntities) override { SetSkillCountUi(ui); }
};

struct SkillAscensionSavegameWriteSystem final : GameReaction {
    explicit SkillAscensionSavegameWriteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::AscensionLevel()))
    {}
    bool Accepts(const GameEntity& skill) const override { return skill.hasActiveSkillProxy(); }
    void Execute(GameEntities skills) override
    {
        // The cast is unchecked. It relies on Accepts, which lets only entities with an
        // ActiveSkillProxy through; their record is an ActiveSkillSavegame.
        for (const GameEntity* skill : skills)
            static_cast<ActiveSkillSavegame&>(*skill->gachaSavegame()).AscensionLevel = skill->ascensionLevel();
    }
};

struct SkillAscensionPassiveSystem final : GameReaction {
    // The level is a trigger too, because the passive multiplier depends on it: each upgrade after
    // an ascension needs a new value.
    explicit SkillAscensionPassiveSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::AscensionLevel()), Gained(GameMatcher::Level()))
    {}
    bool Accepts(const GameEntity& skill) const override { return skill.hasActiveSkillProxy(); }
    void Execute(GameEntities skills) override
    {
        for (GameEntity* skill : skills) UpdatePassive(*skill);
    }
};

} // namespace

void CreateSkillProxyView(UiEntity& screen, GameEntity& skill)
{
    // An entry that exists already isn't returned, so only a new one is flagged.
    // SkillUiCleanupSystem finds the entries by this flag; an entry without it would be missed by
    // the cleanup.
    if (UiEntity* entry = AddMissingEntry(screen, "SkillsParent", "SkillEntryUiView", skill))
        entry->isSkillCollectionUi(true);
}

void UpdatePassive(GameEntity& skill)
{
    const GameContext& game = GameOf(skill);
    const StatType stat = GetActiveSkillConfig(game, skill.activeSkillProxy()).PassiveStatType;
    const PassiveSkillUpgradeConfig& passives = game.activeSkillsConfig()->PassiveSkillUpgradeConfig;
    const int32_t ascension = skill.ascensionLevel();
    skill.ReplaceStatId({stat});
    // Before the first ascension the multiplier is 1, which changes nothing in a product, and
    // isApply stays off. At ascension 1 and level 1 it is GetPassiveMultiplier(stat, 1, 1), the
    // same call with which SkillAscendStatDetailsUiView previews the first ascension.
    skill.ReplaceMultiplier(ascension > 0 ? passives.GetPassiveMultiplier(stat, ascension, skill.level()) : 1);
    skill.isApply(ascension > 0);
}

SkillCollectionFeature::SkillCollectionFeature(Contexts& contexts)
{
    Add<SkillSummoningFeatureInitializeSystem>(contexts);
    // AddNamed registers classes that serve several features or triggers under a name of their
    // own, such as the two SkillPackagesUpdateSystem below.
    AddNamed<SummoningMaxedSystem>("SkillSummoningFeatureMaxedSystem", contexts, GameMatcher::ActiveSkillProxy(),
                                   Features::Skills, Features::SkillSummoning);
    Add<SkillSummonRewardSystem>(contexts);
    AddNamed<ScreenOpenSystem>("SkillEntryUiCreateSystem", contexts, Screens::Skills, CreateSkillViews);
    AddNamed<ScreenCleanupSystem>("SkillUiCleanupSystem", contexts, UiMatcher::SkillCollectionUi(),
                                  ScreenIds{Screens::Skills});
    Add<SkillSummonPackagesCreateSystem>(contexts);
    AddNamed<ScreenOpenSystem>("SkillSummonPackagesUiCreateSystem", contexts, Screens::Skills,
                               [](UiEntity& screen) { CreatePackageViews(screen, GachaType::Skills); });
    AddNamed<SkillPackagesUpdateSystem>("SkillsSummonPackageUpdateOnAscendSystem", contexts,
                                        GameMatcher::AscensionLevel());
    AddNamed<SkillPackagesUpdateSystem>("SkillsSummonPackageUpdateOnSkillCreatedSystem", contexts,
                                        GameMatcher::ActiveSkillProxy());
    AddNamed<ScreenVisibleSystem>("SkillFeatureVisibleSystem", contexts, Screens::Skills, Features::Skills);
    AddNamed<PackagesDiscoveredRemoveSystem>("SkillPackagesDiscoveredRemoveSystem", contexts, kSkillPage);
    AddNamed<PackageDiscoveredOnAffordableRemoveSystem>("SkillSummonPackageDiscoveredRemoveOnAffordableRemoveSystem",
                                                        contexts, kSkillPage);
    AddNamed<PackageDiscoveredOnPanelCloseSystem>("SkillSummonPackageDiscoveredRemoveOnPanelCloseSystem", contexts,
                                                  kSkillPage);
    Add<SkillsAffordableAndDiscoverSystem>(contexts);
    Add<SkillCountSystem>(contexts);
    Add<SkillAscensionSavegameWriteSystem>(contexts);
    Add<SkillAscensionPassiveSystem>(contexts);
}
