/*
 * Checks how relics are drawn, worn and saved, and how shards drop, on a whole running game. A
 * test sets up its state with text commands or by writing to the savegame, then calls the relic
 * functions or sets a flag on an entity. Such a flag is a request, which is met when Step or Run
 * lets frames pass. Rolls are scripted just before the draw or frame that uses them. Restart and
 * Kill show what is left when the game is loaded again, so entities are looked up anew after them.
 */
#include "app/feature_names.h"
#include "config/relic_collection_config.h"
#include "config/shop_config.h"
#include "config/unit_skills_config.h"
#include "currency/currencies.h"
#include "currency/inline_sprites.h"
#include "gacha/packages.h"
#include "gacha/slots.h"
#include "host/draw/icons.h"
#include "host/random.h"
#include "relics/chests/relic_chests.h"
#include "relics/relics/relic_draws.h"
#include "relics/relics/relic_screen.h"
#include "relics/relics/relics.h"
#include "stats/stat_tree.h"
#include "support/running_game.h"

namespace {

class RelicsTest : public RunningGame {
protected:
    RelicsTest()
    {
        Do("timeline 2");
        Run(0.5f);
    }
    const RelicCollectionConfig& config() { return *game().relicCollectionConfig(); }
    RelicCollectionSavegame& saved() { return GetRelicsSavegame(game()); }
    // The result is dereferenced unchecked, so the id must be one that has an entity.
    GameEntity& Relic(std::string_view id) { return *GetRelicEntity(game(), id); }
    GameEntity& Feature(const char* name) { return *game().GetEntityWithFeature(name); }
    const RelicChestConfig& Chest(RelicChestType type) { return *FindRelicChestConfig(game(), type); }
    // Toggles, so a second call takes the relic off again. The tab of the relic's own unit is
    // selected first, and Crafting last, so that no unit's slot stays selected for the next call.
    void Equip(std::string_view id)
    {
        SelectRelicSlot(game(), RelicTabType(Relic(id).unitIdx()));
        ToggleEquip(Relic(id));
        SelectRelicSlot(game(), RelicTabType::Crafting);
        Step();
    }
    // Takes the expected value from the configuration, so tests survive rebalancing. The index is
    // the effect's place in the relic's list, counted from 0.
    double EffectOf(std::string_view id, size_t index)
    {
        return std::ranges::find(config().RelicDataList, id, &RelicData::Id)->Effects.at(index).Value;
    }
    /// Kills an enemy, with this roll for the drop.
    void KillEnemy(float roll)
    {
        GameEntity& enemy = game().CreateEntity();
        enemy.isEnemy(true);
        enemy.isDead(true);
        enemy.isDestroyed(true);
        // The roll has to be in place before the frame, since the drop is decided within Step.
        host::random().Script({roll});
        Step();
    }
};

TEST_F(RelicsTest, FirstSummonsAreConfiguredAndRaiseTheLevel)
{
    // Thirteen summons must cover at least all configured seeds, because the loop below reads one
    // result for each seed.
    const SummonResults results = SummonRelics(game(), 13);
    std::set<std::string> seen;
    for (size_t i = 0; i < config().RelicSeeds.size(); ++i) {
        EXPECT_EQ(results[i].GachaItem->relicId(), config().RelicSeeds[i]);
        // insert().second is true only for the first sight of an id, so a seed that is listed
        // twice must count as new once.
        EXPECT_EQ(results[i].IsNew, seen.insert(config().RelicSeeds[i]).second);
    }
    // Summons from a chest count too: 13 and 10 make 23, of which 20 go into reaching level 2 and
    // 3 remain as progress.
    SummonRelics(game(), 10, &Chest(RelicChestType::WarChest));
    EXPECT_EQ(saved().RelicSummoningLevel, 2);
    EXPECT_EQ(saved().RelicSummoningProgressCount, 3);
}

TEST_F(RelicsTest, ADrawPrefersAnOwnedRelicThatCanTakeACopy)
{
    const auto drawCommon = [this](float roll) {
        // Two rolls are used for a draw. The first stays at 0.99 throughout, so only the second
        // decides between the relics compared here.
        host::random().Script({0.99f, roll});
        return SummonRelics(game(), 1, &Chest(RelicChestType::BattleChest)).front();
    };
    Do("relic hasty_sandal 1");
    EXPECT_EQ(drawCommon(0.07f).GachaItem->relicId(), "hasty_sandal");
    // At 10 the relic can take no more copies, so the roll that gave it before now gives a new
    // one.
    Do("relic hasty_sandal 10");
    Step();
    EXPECT_TRUE(drawCommon(0.07f).IsNew);
    EXPECT_TRUE(drawCommon(0.05f).IsNew);
    // By now two other relics are owned and can take a copy, so the same roll gives an owned one
    // again.
    EXPECT_FALSE(drawCommon(0.07f).IsNew);
}

TEST_F(RelicsTest, RollsMeetTheShownOdds)
{
    constexpr int kRolls = 100'000;
    std::vector<std::vector<RarityPercentage>> tables;
    // Both sources of odds are tested alike: the chests sold in the shop and the rows of the
    // summoning sheet.
    for (const RelicChestConfig& each : game().shopConfig()->RelicPackData) tables.push_back(each.odds());
    for (const SummonRowData& row : config().SummonRelicsSheetConfig.Rows) tables.push_back(row.Percentages);
    for (const auto& odds : tables) {
        std::map<Rarity, int> counts;
        for (int i = 0; i < kRolls; ++i) ++counts[RollRarity(odds)];
        // With 100,000 rolls the standard deviation of a share is at most about 0.0016, so 0.005
        // leaves room for more than three of them. A rarity that was never rolled counts as 0.
        for (const RarityPercentage& share : odds)
            EXPECT_NEAR(double(counts[share.Rarity]) / kRolls, share.Value, 0.005);
    }
}

TEST_F(RelicsTest, EverySummonGivesSomethingUntilAllIsComplete)
{
    const std::vector<GameEntity*> packages = PackagesOf(game(), GachaType::Relics);
    // The count is taken once and lowered by one for each summon, so it also proves that no summon
    // is wasted and that RemainingRelicsToSummon is exact.
    for (int32_t left = RemainingRelicsToSummon(game()); left > 0; --left) {
        // Only the last eleven rounds look at the packages, which keeps the loop short. The second
        // package is still on sale with 10 left and maxed with 9, while the first lasts until
        // nothing is left.
        if (left <= 11) {
            Step();
            EXPECT_FALSE(packages[0]->isMaxed());
            EXPECT_EQ(packages[1]->isMaxed(), left < 10) << left;
        }
        const SummonResults results = SummonRelics(game(), 1);
        ASSERT_EQ(results.size(), 1u);
        // Ordinary summons don't give ultimates, so these are still missing when everything else
        // is complete.
        ASSERT_NE(results[0].GachaItem->rarity(), Rarity::Ultimate);
    }
    Step();
    EXPECT_TRUE(packages[0]->isMaxed());
    EXPECT_TRUE(Feature(Features::RelicDrops).isMaxed());

    // Only an event's chest has anything left, and only its own ultimate.
    const RelicChestConfig& candy = Chest(RelicChestType::CandyChest);
    while (!AreUltimateRelicsMaxed(game(), candy))
        ASSERT_EQ(SummonRelics(game(), 1, &candy).at(0).GachaItem->relicId(), candy.UltimateRelics.at(0));
    EXPECT_TRUE(SummonRelics(game(), 1, &candy).empty());

    StartBattle();
    // A roll of 0 would win against any chance above 0, so the missing drop is due to the complete
    // collection and not to luck.
    KillEnemy(0);
    EXPECT_EQ(saved().BattleShardDrops, 0) << "shards aren't needed any more";
}

TEST_F(RelicsTest, EffectsNeedTheirLevelAndASlot)
{
    const auto damage = [this](int32_t unit) {
        return GetTotalMultiplier(game(), OfUnit(StatType::UnitDamageMultiplier, unit, true));
    };
    // The effect at index 1 needs level 3, so at level 2 the worn relic leaves the multiplier at
    // 1.
    Do("relic tally_bone 2");
    Equip("tally_bone");
    EXPECT_EQ(damage(0), 1);
    Do("relic tally_bone 3");
    // The relic isn't equipped again after the restart, so the slot must have come from the
    // savegame.
    Restart();
    EXPECT_DOUBLE_EQ(damage(0), 1 + EffectOf("tally_bone", 1));
    EXPECT_EQ(damage(1), 1);
    // This takes the relic off. Its damage goes back to 1, but the gold bonus for owning it at
    // level 3 doesn't depend on a slot.
    Equip("tally_bone");
    EXPECT_EQ(damage(0), 1);
    EXPECT_DOUBLE_EQ(GetTotalMultiplier(game(), {StatType::GoldGainedMultiplier}),
                     config().RelicUpgradeConfig.GetFactor(StatType::GoldGainedMultiplier, Rarity::Common, 3));
}

TEST_F(RelicsTest, TwoEffectsOfOneRelicHaveDifferentIcons)
{
    // An effect is either a stat or a skill, and each kind has its icon in another place.
    const auto icon = [this](const RelicEffectData& effect) {
        if (effect.Stat) return InlineSprites::GetSprite(game(), *effect.Stat);
        const UnitSkillConfig& skill = game().unitSkillsConfig()->GetUnitSkillConfig(effect.SkillId);
        return host::FindIcon("relic-skill", skill.InlineSprite);
    };
    // Every effect is also compared with itself, so the check works both ways: equal effects share
    // an icon and different ones don't.
    for (const RelicData& relic : config().RelicDataList)
        for (const RelicEffectData& one : relic.Effects)
            for (const RelicEffectData& other : relic.Effects)
                EXPECT_EQ(icon(one) == icon(other), one.Stat == other.Stat && one.SkillId == other.SkillId) << relic.Id;
}

TEST_F(RelicsTest, OnlyPlayerUnitsOfItsSlotGetTheSkill)
{
    Do("relic tally_bone 5");
    // Owned but never equipped, so it must add no skill.
    Do("relic vague_arrow 5");
    Equip("tally_bone");
    StartBattle();
    // Two units in the relic's slot, one in another slot and one enemy. Only the first two may get
    // a skill.
    for (const char* units : {"units player 0 2", "units player 1 1", "units enemy 0 1"}) Do(units);
    Step();
    const auto skills = game().GetGroup(GameMatcher::BattleUnitSkill()).entities();
    ASSERT_EQ(skills.size(), 2u);
    // Effects 0 and 2 add up to one chance on one skill, which is why there are two skills for two
    // units and not four.
    EXPECT_DOUBLE_EQ(skills[0]->successChance(), EffectOf("tally_bone", 0) + EffectOf("tally_bone", 2));
    EXPECT_TRUE(skills[0]->attackingUnitRef()->isPlayer());
}

TEST_F(RelicsTest, TheDropChanceRefillsWithTimeAndFallsWithADrop)
{
    const double shardsBefore = GetCurrencyAmountOwned(game(), CurrencyType::RelicShards);
    StartBattle();
    // Writing the duration stands in for waiting. The chance refills by 0.01 for each unit of it,
    // as long as few shards have dropped that day.
    Feature(Features::Relics).EditDuration() = 10;
    // The roll must be below the chance to win: 0.46 misses 0.45, while 0.44 hits and costs 0.25,
    // which leaves 0.2.
    KillEnemy(0.46f);
    EXPECT_NEAR(saved().DropChance, 0.45, 0.001);
    EXPECT_EQ(saved().BattleShardDrops, 0);
    KillEnemy(0.44f);
    EXPECT_NEAR(saved().DropChance, 0.2, 0.001);

    saved().DailyShardDrops = 901; // half as fast
    Feature(Features::Relics).EditDuration() = 30;
    // A roll of 0.99 can't win here, so only the refill changes the chance: 20 × 0.01 / 2 adds 0.1
    // and makes it 0.3.
    KillEnemy(0.99f);
    EXPECT_NEAR(saved().DropChance, 0.2 + (30 - 10) * 0.01 / 2, 0.001);
    saved().DailyShardDrops = 1801; // a fifth
    Feature(Features::Relics).EditDuration() = 50;
    // Now 20 × 0.01 / 5 adds 0.04, from 0.3 to 0.34.
    KillEnemy(0.99f);
    EXPECT_NEAR(saved().DropChance, 0.3 + (50 - 30) * 0.01 / 5, 0.001);

    Fell(true);
    GoHome();
    Run(2);
    // One kill out of four gave a drop, so all 15 shards come from that one.
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::RelicShards), shardsBefore + 15);
    EXPECT_TRUE(game().GetGroup(GameMatcher::ParticleSpawn()).isEmpty());
    SetClock("2026-01-06T10:00:00Z");
    Restart();
    Run(1);
    EXPECT_EQ(saved().DailyShardDrops, 0);
}

TEST_F(RelicsTest, AnUnknownRelicStaysInTheSavegame)
{
    saved().Relics.emplace_back(std::make_shared<RelicSavegame>())->RelicId = "forgotten";
    // Announced before the restart, because the error is raised while the savegame is loaded.
    ExpectError("unknown relic");
    Restart();
    EXPECT_EQ(saved().Relics.size(), 1u);
    EXPECT_TRUE(game().GetGroup(GameMatcher::Relic()).isEmpty());
}

TEST_F(RelicsTest, AChestOfTheShopOpensAtOnceAndStaysForSale)
{
    Do("currency Gems 1000");
    Step();
    GameEntity& pack = *game().GetGroup(GameMatcher::RelicChestPack()).first();
    const int32_t before = RemainingRelicsToSummon(game());
    // The purchase happens in the frames that follow, so the remaining count has to be taken
    // before.
    pack.isTryBuy(true);
    Run(0.2f);
    EXPECT_EQ(RemainingRelicsToSummon(game()), before - pack.relicChestData()->RelicCount);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), 1000 - pack.price());
    EXPECT_TRUE(IsOpen("SummonAnimationUiView"));
    // The chest was opened on purchase, so none may wait in the savegame to be opened a second
    // time.
    EXPECT_TRUE(saved().RelicChests.empty());
}

TEST_F(RelicsTest, AfterAKillTheChestOrItsRelicsAreThere)
{
    RelicChestRewardConfig gift;
    gift.RelicChestType = RelicChestType::WarChest;
    gift.Amount = 2;
    gift.CreateRewardEntity(game()).isClaim(true);
    Run(0.2f);
    Kill();
    // Counted after the first kill, when both chests must be back and still unopened.
    const int32_t before = RemainingRelicsToSummon(game());
    ASSERT_EQ(game().GetGroup(GameMatcher::RelicChest()).size(), 2);

    GameEntity& chest = *game().GetGroup(GameMatcher::RelicChest()).first();
    const int32_t relics = chest.relicChestData()->RelicCount;
    chest.isClaim(true);
    // Requested together with the claim, so that what is written holds both sides of the exchange:
    // one chest fewer and its relics added. Otherwise a kill could lose the relics or give them
    // twice.
    contexts().app.isSavegameWrite(true);
    Run(0.2f);
    Kill();
    EXPECT_EQ(saved().RelicChests, std::vector{RelicChestType::WarChest});
    EXPECT_EQ(RemainingRelicsToSummon(game()), before - relics);
}

} // namespace
