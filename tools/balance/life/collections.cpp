// The collections of a free player, who saves nothing, spends all gems on cards, and equips the best items.

#include "free_player.h"

#include "app/feature_names.h"
#include "collections/companions/items.h"
#include "config/relic_collection_config.h"
#include "config/rune_types.h"
#include "gacha/gacha.h"
#include "gacha/packages.h"
#include "gacha/slots.h"
#include "home/navigation.h"
#include "relics/relics/relic_screen.h"
#include "unlocks/unlocks.h"

namespace {

// The order is a ranking: TendSkills sorts by the position in this list and gives the open slots
// to the front. Skills that aren't listed come after all of these.
constexpr ActiveSkill kFavouriteSkills[]{ActiveSkill::Champion, ActiveSkill::Meteorite, ActiveSkill::Morale,
                                         ActiveSkill::Freeze, ActiveSkill::Heal};

std::vector<GameEntity*> OfType(GameContext& game, const ecs::Matcher& matcher, GachaType type)
{
    std::vector<GameEntity*> found = game.GetGroup(matcher).entities();
    std::erase_if(found, [type](const GameEntity* entity) { return !entity->hasGachaType(type); });
    return found;
}

// Counts unlocked slots whether or not something is in them, so Equip can use the result as the
// number of items that should be worn.
size_t OpenSlots(GameContext& game, GachaType type)
{
    return OfType(game, ecs::AllOf(GameMatcher::GachaSlot()).NoneOf(GameMatcher::Locked()), type).size();
}

/// A step of rarity counts as much as two levels.
std::vector<GameEntity*> BestFirst(std::vector<GameEntity*> items)
{
    // Rarity 3 at level 1 gives 2 * 3 + 1 = 7, the same as rarity 2 at level 3. The sort is
    // stable, so such ties keep the order of the group and the choice doesn't flip between equal
    // items.
    std::ranges::stable_sort(items, std::greater(),
                             [](const GameEntity* item) { return 2 * int(item->rarity()) + item->level(); });
    return items;
}

/// The largest package that the player can pay.
GameEntity* FindPackage(GameContext& game, GachaType type)
{
    GameEntity* best = nullptr;
    for (GameEntity* package : PackagesOf(game, type)) {
        if (!package->isAffordable() || package->isLocked() || package->isDisabled() || package->isMaxed()) continue;
        // Of several packages with the same amount the first one stays, since only a larger amount
        // replaces it.
        if (!best || package->rewardAmount() > best->rewardAmount()) best = package;
    }
    return best;
}

} // namespace

// Each part opens its own screen, and only if its feature is unlocked. Whatever was visited, the
// player ends on the home screen.
void FreePlayer::TendCollections()
{
    if (IsFeatureUnlocked(game(), Features::Cards)) {
        OpenCardTab(ui(), CardTabType::Cards);
        Summon(GachaType::Cards);
        UpgradeAll(GachaType::Cards);
    }
    if (IsFeatureUnlocked(game(), Features::Skills)) TendSkills();
    if (IsFeatureUnlocked(game(), Features::Runes)) TendRunes();
    if (IsFeatureUnlocked(game(), Features::Companions)) TendCompanions();
    if (IsFeatureUnlocked(game(), Features::Relics)) TendRelics();
    GoHome();
}

void FreePlayer::Summon(GachaType type)
{
    Pause();
    // The package is chosen anew after each purchase, so a smaller one can follow once the largest
    // is out of reach. The loop ends when nothing is left that can be paid.
    while (GameEntity* package = FindPackage(game(), type)) {
        package->isTryBuy(true);
        Pause();
        DismissPopups();
    }
}

void FreePlayer::UpgradeAll(GachaType type)
{
    // All items are marked first and share a single pause.
    for (GameEntity* item : OfType(game(), GameMatcher::UpgradePossible(), type)) item->isUpgradeAll(true);
    Pause();
}

// Expects the best item in front and makes exactly the first `slots` items worn. With three items
// and one slot, the third and second are taken off if they are worn, then the first is put on. An
// empty list does nothing.
void FreePlayer::Equip(std::vector<GameEntity*> bestFirst, size_t slots)
{
    for (size_t i = bestFirst.size(); i-- > 0;) { // the weaker ones first: they leave their slots
        // ToggleEquip flips the state, so an item that is already as wanted has to be skipped.
        if (bestFirst[i]->isEquipped() == (i < slots)) continue;
        ToggleEquip(*bestFirst[i]);
        Pause();
    }
}

void FreePlayer::TendSkills()
{
    OpenCardTab(ui(), CardTabType::Skills);
    ecs::Group<GameEntity>& ascending = game().GetGroup(GameMatcher::AscensionPossible());
    for (GameEntity* skill : ascending.entities()) {
        if (!skill->isAffordable()) continue;
        skill->isTryBuy(true);
        Run(1);
    }
    // The group is a reference and is asked again after the loop. While an ascension is still
    // open, for instance because it can't be paid, no skills are summoned.
    if (ascending.isEmpty()) Summon(GachaType::Skills);
    UpgradeAll(GachaType::Skills);
    std::vector<GameEntity*> skills = game().GetGroup(GameMatcher::ActiveSkillProxy()).entities();
    // The projection yields a pointer into the list. For an unlisted skill that is the end
    // pointer, which is greater than all others.
    std::ranges::stable_sort(skills, {}, [](const GameEntity* skill) {
        return std::ranges::find(kFavouriteSkills, skill->activeSkillProxy());
    });
    Equip(skills, OpenSlots(game(), GachaType::Skills));
}

void FreePlayer::TendRelics()
{
    GoHome();
    for (GameEntity* chest : game().GetGroup(GameMatcher::RelicChest()).entities()) {
        chest->isClaim(true);
        Pause();
        DismissPopups();
    }
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Pause();
    OpenRelicTab(ui(), RelicTabType::Crafting);
    Summon(GachaType::Relics);
    UpgradeAll(GachaType::Relics);
    for (int32_t unit = 0; unit < kRelicSlots; ++unit) {
        std::vector<GameEntity*> relics = BestFirst(game().GetGroup(GameMatcher::Relic()).entities());
        std::erase_if(relics, [unit](const GameEntity* relic) { return relic->unitIdx() != unit; });
        // Nothing to do for a unit without relics, or when its best relic is already worn; its tab
        // isn't even opened.
        if (relics.empty() || relics.front()->isEquipped()) continue;
        // The index of the unit is used as the value of the tab, so the tabs of the units must
        // have the values from 0 in the same order.
        OpenRelicTab(ui(), RelicTabType(unit));
        Pause();
        Equip(relics, 1);
    }
}

/// From the root of the tree upwards; infinite runes get their levels in turn.
void FreePlayer::TendRunes()
{
    OpenCardTab(ui(), CardTabType::Runes);
    Pause();
    ecs::Group<GameEntity>& forSale = game().GetGroup(
        ecs::AllOf(GameMatcher::Rune(), GameMatcher::Price(), GameMatcher::Affordable()).NoneOf(GameMatcher::Locked()));
    while (!forSale.isEmpty()) {
        // The smallest pair wins. A finite rune with index 7 gives (0, 7) and goes before an
        // infinite one at level 3 with index 2, which gives (3, 2). Among infinite runes the
        // lowest level is next, then the lowest index.
        std::ranges::min(forSale.entities(), {}, [](const GameEntity* rune) {
            return std::pair(IsInfinite(rune->runeType()) ? rune->level() : 0, rune->runeIdx());
        })->isTryBuy(true);
        Run(0.5f);
    }
}

void FreePlayer::TendCompanions()
{
    OpenCardTab(ui(), CardTabType::Companions);
    Pause();
    GameEntity& summon = *game().GetEntityWithFeature(Features::CompanionSummon);
    while (summon.isAffordable() && !summon.isMaxed()) {
        summon.isTryBuy(true);
        Pause();
        DismissPopups();
    }
    for (const GachaType kind :
         {GachaType::Head, GachaType::Body, GachaType::Sword, GachaType::Necklace, GachaType::Ring}) {
        UpgradeAll(kind);
        Equip(BestFirst(ItemsOfKind(game(), kind)), OpenSlots(game(), kind));
    }
    // Companions aren't ranked: the first in the group that isn't on a mission is worn, and the
    // others are taken off.
    Equip(game().GetGroup(ecs::AllOf(GameMatcher::Companion()).NoneOf(GameMatcher::AssignedMission())).entities(), 1);
}
