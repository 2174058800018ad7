/*
 * Covers companions and their items in a running game: summoning, loading damaged saves, equipping
 * items to slots, drawing copies and calling a companion into battle. Items strengthen the army by
 * being owned and the companion additionally by being equipped, which the tests read from two
 * different stat totals. Equipping goes through ToggleEquip and takes effect with the next Step.
 * Restart and changes of the game mode check that the entities are rebuilt correctly from what was
 * saved.
 */
#include "collections/companions/companions.h"

#include "collections/companions/item_draws.h"
#include "collections/companions/items.h"
#include "config/companions_config.h"
#include "config/reward_conversion_config.h"
#include "gacha/slots.h"
#include "rewards/reward_rules.h"
#include "support/collection_game.h"
#include "support/faults.h"

namespace {

class Companions : public CollectionGame {
protected:
    // The damage stat on the companions' own layer, as opposed to the plain UnitDamageMultiplier
    // that holds for the army.
    static constexpr StatId kHeroDamage{StatType::UnitDamageMultiplier, StatLayerType::Companions, 0};

    const CompanionsConfig& config() { return *game().companionsConfig(); }
    GameEntity& Item(std::string_view id) { return *GetItemEntity(game(), id); }
    // Equips or unequips, depending on the present state, and lets the systems update slots and
    // stats before the caller checks.
    void Toggle(GameEntity& equipped)
    {
        ToggleEquip(equipped);
        Step();
    }
};

TEST_F(Companions, AreSummonedInTheConfiguredOrder)
{
    EXPECT_TRUE(FindCompanion(game(), config().StartCompanionId));
    EXPECT_FALSE(TryGetEquippedCompanion(game()));
    Do("currency CompanionPotions 1000");
    // The first configured companion is skipped, because the player owns him from the beginning.
    // The potions given above have to last for all the others.
    for (const auto& next : std::span(config().CompanionUnitConfigs).subspan(1)) {
        EXPECT_FALSE(Feature(Features::CompanionSummon).isMaxed());
        Buy(Feature(Features::CompanionSummon));
        EXPECT_EQ(revealed().at(0)->GachaItem->companionId(), next->id());
        WatchReveal();
    }
    // That nothing is left to summon must also be found out from the saved game alone.
    Restart();
    EXPECT_TRUE(Feature(Features::CompanionSummon).isMaxed());
}

TEST_F(Companions, InvalidRecordsAreIgnoredAndKept)
{
    CompanionSavegame& saved = savegame().CompanionSavegame;
    saved.CompanionUnitSavegames.clear();
    // One unknown companion and two that both claim to be equipped. Only one can be, so Honk, the
    // first valid record, wins, and Fenn's record is corrected.
    for (const char* id : {"Nobody", "Honk", "Fenn"})
        saved.CompanionUnitSavegames.push_back(std::make_shared<CompanionUnitSavegame>(id, true));
    // Likewise an unknown item, then two swords that claim the same slot 0; the later one stays
    // unequipped.
    for (const char* id : {"paper_hat", "iron_blade", "flint_knife"}) {
        CompanionItemSavegame& record = *saved.CompanionItemSavegames.emplace_back(new CompanionItemSavegame);
        record.ItemId = id;
        record.Level = 99;
        record.Equipped = true;
        record.EquipSlot = 0;
    }
    // The errors appear while the save is loaded, so they have to be announced before the Restart.
    ExpectError("There is no companion Nobody");
    ExpectError("There is no companion item paper_hat");
    ExpectError("Slot not found or not empty");
    Restart();
    EXPECT_EQ(TryGetEquippedCompanion(game())->companionId(), "Honk");
    EXPECT_FALSE(savegame().CompanionSavegame.CompanionUnitSavegames[2]->IsEquipped);
    EXPECT_TRUE(Item("iron_blade").isEquipped());
    EXPECT_FALSE(Item("flint_knife").isEquipped());
    // The unknown item's record is skipped when entities are made, but it isn't removed from the
    // save.
    EXPECT_EQ(savegame().CompanionSavegame.CompanionItemSavegames.size(), 3u);
    EXPECT_EQ(savegame().CompanionSavegame.CompanionItemSavegames[1]->Level,
              99); // a later version may know the item again
}

TEST_F(Companions, AnEquippedItemAlsoBoostsTheCompanion)
{
    Do("item iron_blade 1 0");
    const double army = Total({StatType::UnitDamageMultiplier});
    EXPECT_GT(army, 1);
    // As long as the item is only owned, army and companion get the same bonus.
    EXPECT_EQ(Total(kHeroDamage), army);
    Toggle(Item("iron_blade"));
    EXPECT_EQ(Total({StatType::UnitDamageMultiplier}), army);
    // Equipping multiplies the companion's damage by another 1.25 and leaves the army as it was;
    // taking the item off removes exactly this factor.
    EXPECT_DOUBLE_EQ(Total(kHeroDamage), army * 1.25);
    Toggle(Item("iron_blade"));
    EXPECT_EQ(Total(kHeroDamage), army);
}

TEST_F(Companions, ItemsGoIntoUnlockedSlotsTheSelectedOneFirst)
{
    for (const char* id : {"iron_blade", "flint_knife", "wooden_sword", "copper_ring"})
        Do(host::Format("item {0} 1 0", id));
    // No slot for this kind is unlocked yet, so the toggle has no effect.
    Toggle(Item("copper_ring"));
    EXPECT_FALSE(Item("copper_ring").isEquipped());
    Toggle(Item("iron_blade"));
    // There is only one sword slot at this point, so the second sword takes the place of the
    // first.
    Toggle(Item("flint_knife"));
    EXPECT_FALSE(Item("iron_blade").isEquipped());

    Do("timeline 34");
    Step();
    // The later timeline has opened a second sword slot, and iron_blade goes there because
    // flint_knife holds slot 0.
    Toggle(Item("iron_blade"));
    // Both slots are full now. The selection decides which sword is replaced: slot 1 is chosen, so
    // iron_blade has to go and flint_knife stays.
    TryGetSlot(game(), GachaType::Sword, 1)->isCurrentSelectedCompanionItemSlot(true);
    Toggle(Item("wooden_sword"));
    Restart();
    EXPECT_EQ(Item("flint_knife").slotId(), 0);
    EXPECT_EQ(Item("wooden_sword").slotId(), 1);
    EXPECT_FALSE(Item("iron_blade").isEquipped());
}

TEST_F(Companions, DrawsGiveItemsOfUnlockedKindsUntilComplete)
{
    // The only kinds that have an unlocked slot at this stage of the game.
    const auto isOpenKind = [](GachaType kind) { return kind == GachaType::Body || kind == GachaType::Sword; };
    const auto reachable = std::ranges::count_if(config().ItemData, [&](const CompanionItemData& data) {
        return isOpenKind(data.GachaType) && data.Rarity != Rarity::Ultimate;
    });
    // Each item takes one copy to be owned plus those for all its upgrades. With 3 reachable items
    // and 20 copies for the upgrades, for example, this would be 3 * 21 = 63 draws.
    const auto copies = reachable * (1 + config().CompanionUpgradeConfig.GetCountForAllUpgrades());
    // Drawn one at a time, so a draw that comes back empty too early is noticed at its index.
    for (int i = 0; i < copies; ++i) {
        const SummonResults results = SummonItems(game(), 1, 1);
        ASSERT_EQ(results.size(), 1u) << i;
        ASSERT_TRUE(isOpenKind(results[0].GachaItem->gachaType()));
    }
    EXPECT_TRUE(SummonItems(game(), 5, 1).empty());
}

TEST_F(Companions, CopiesBeyondACompleteItemBecomeGems)
{
    // One copy short of all upgrades. Of the three copies in the reward, the first fills the gap
    // and the other two become gems.
    Do(host::Format("item iron_blade 1 {0}", config().CompanionUpgradeConfig.GetCountForAllUpgrades() - 1));
    Do("currency Gems 0");
    Do("reward companionitem-iron_blade 3");
    WatchReveal();
    // The item is still at level 1; it merely has all the copies it needs to reach the last one.
    EXPECT_TRUE(Item("iron_blade").isPotentialToMax());
    EXPECT_EQ(Owned(CurrencyType::Gems), 2 * GetItemRarityConversionAmount(game(), Rarity::Rare));
}

TEST_F(Companions, ItemsDontCountInAStoryButRewardsAreKept)
{
    Do("item iron_blade 3 1");
    Toggle(Item("iron_blade"));
    SwitchTo(GameMode::EventStory);
    Do("reward companionitem-iron_blade 2");
    Do("reward companionitem-hide_vest 2");
    // The item entities don't exist in this mode, so the rewards have to go into the save by
    // another way.
    EXPECT_TRUE(game().GetGroup(GameMatcher::CompanionItem()).isEmpty());
    EXPECT_EQ(Total(kHeroDamage), 1);
    // Each of the two rewards has its own reveal.
    WatchReveal();
    WatchReveal();

    SwitchTo(GameMode::Normal);
    // One copy from before plus the two from the story. Of the two vests, the first unlocks the
    // item, so only one counts as a spare copy.
    EXPECT_EQ(Item("iron_blade").count(), 3);
    EXPECT_EQ(ItemIn(*TryGetSlot(game(), GachaType::Sword, 0)), &Item("iron_blade"));
    EXPECT_EQ(Item("hide_vest").count(), 1);
    EXPECT_TRUE(Item("hide_vest").isFirstUnlocked());
}

TEST_F(Companions, AnItemsBadgeLastsUntilItIsOpened)
{
    Do("item iron_blade 1 0");
    // Going to another mode and back rebuilds the items, so the badge must come from the save.
    SwitchTo(GameMode::EventStory);
    SwitchTo(GameMode::Normal);
    OpenCardTab(ui(), CardTabType::Companions);
    Run(0.2f);
    EXPECT_TRUE(TryGetSlot(game(), GachaType::Sword, 1)->isNotification());
    EXPECT_FALSE(TryGetSlot(game(), GachaType::Body, 0)->isNotification());
    Tap("SwordSlot0");
    Run(0.3f);
    // Opening the details is what marks the item as seen; showing the list isn't enough.
    Tap("IronBlade");
    Run(0.3f);
    OpenMainScreen(ui(), MainScreenType::Home); // closes the list and the details, too
    Run(0.3f);
    EXPECT_FALSE(IsVisible("CompanionItemDetailsUiView"));
    // A slot that stayed selected would later be preferred when an item is equipped.
    EXPECT_FALSE(game().isCurrentSelectedCompanionItemSlot());
    // Rebuilds the items once more, now to show that the badge stays away.
    SwitchTo(GameMode::EventRace);
    SwitchTo(GameMode::Normal);
    EXPECT_FALSE(Feature(Features::Companions).isAffordable());
    // Enough copies for an upgrade are a new reason for a badge, even on an item already seen.
    Do("item iron_blade 1 9");
    EXPECT_TRUE(Item("iron_blade").isNotification());
}

TEST_F(Companions, TheCompanionComesOnceWithItsMultipliedStrength)
{
    GameEntity& fenn = *FindCompanion(game(), "Fenn");
    Toggle(fenn);
    Do("age 2");
    StartBattle();
    ASSERT_TRUE(RunUntil(3, [&] { return game().isActiveBattle(); }));
    Run(1);
    // The second tap must not call another companion.
    Tap("CompanionSpawnUiView/ActivateButton");
    Tap("CompanionSpawnUiView/ActivateButton");
    ecs::Group<GameEntity>& called = game().GetGroup(GameMatcher::CompanionUnit());
    ASSERT_EQ(called.size(), 1);
    // An ordinary unit spawned in the same battle serves as the measure, so the test holds
    // whatever the current base values are.
    const GameEntity& first = SpawnMainBattleUnit(contexts(), {-10, 0}, 0, true);
    EXPECT_DOUBLE_EQ(called.first()->maxHp(), first.maxHp() * fenn.companionConfig()->StartingUnitHealthMultiplier);
    EXPECT_DOUBLE_EQ(called.first()->baseDamage(),
                     first.baseDamage() * fenn.companionConfig()->StartingUnitDamageMultiplier);
}

} // namespace
