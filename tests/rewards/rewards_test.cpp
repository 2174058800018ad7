/*
 * Checks the way of a reward from a text or a configuration to what the player owns. Both sources
 * produce a reward entity, and setting its claim flag asks for it to be granted. Nothing is paid
 * until Run lets the game work, even with a time of 0. The rest covers rewards that can't be used,
 * which are exchanged for gems where they have a value, and the features that unlock them. Each
 * test builds just the entities it needs.
 */
#include "support/economy.h"

#include "ages/balancing.h"
#include "app/feature_names.h"
#include "config/reward_conversion_config.h"
#include "currency/inline_sprites.h"
#include "currency/reward_texts.h"
#include "rewards/reward_rules.h"

namespace {

class Rewards : public Economy {
protected:
    // Replaces the source instead of adding it, because a reward that was read from a text already
    // has one. The payment itself waits for the next Run.
    GameEntity& Give(GameEntity& reward)
    {
        reward.ReplaceCurrencySource("");
        reward.isClaim(true);
        return reward;
    }
    // Returns null for a text that gives no reward, so only valid texts may be dereferenced.
    GameEntity* Read(const char* text, int32_t amount = 1) { return CreateReward(contexts, {text, amount}); }
    // The savegame is attached because keys are counted there.
    GameEntity& Dungeon(DungeonType type)
    {
        GameEntity& dungeon = game.CreateEntity();
        dungeon.AddDungeonProxy(type);
        dungeon.AddDungeonSavegame(std::make_shared<DungeonSavegame>());
        return dungeon;
    }
    // Adds up the counts, so a single request for 25 particles gives 25 and not 1.
    int Requests(ParticleType type)
    {
        int count = 0;
        for (const GameEntity& request : game.GetGroup(GameMatcher::ParticleSpawn()))
            if (request.particleSpawn() == type) count += request.count();
        return count;
    }
};

TEST_F(Rewards, AreReadFromTexts)
{
    // Spaces and case don't matter, and the number of a currency works as well as its name: 1 is
    // Gems.
    for (const char* text : {" Currency - Gems ", "currency-1", "CURRENCY-gems"}) {
        const GameEntity* reward = Read(text, 50);
        ASSERT_TRUE(reward) << text;
        EXPECT_EQ(reward->rewardType(), RewardType::Currency);
        EXPECT_EQ(reward->currencyType(), CurrencyType::Gems);
        EXPECT_EQ(reward->rewardAmount(), 50);
        EXPECT_EQ(reward->currencySource(), "inbox");
    }
    EXPECT_EQ(Read("card-LuckySock")->cardType(), CardType::LuckySock);
    EXPECT_EQ(Read("dungeonkey-Bosses")->dungeonType(), DungeonType::Bosses);
    EXPECT_EQ(Read("skill-Freeze")->skillType(), ActiveSkill::Freeze);
    EXPECT_EQ(Read("companionitem-Fur_Hood")->companionItemId(), "fur_hood");
    // The plural is a type of its own, which leaves open which skill it will be.
    EXPECT_FALSE(Read("skills", 3)->hasSkillType());

    // Empties the log, so that the check after the loop sees only what these texts write.
    host::log().Take();
    for (const char* text : {"currency", "currency-", "currency-Pebbles", "currency-99", "iapid-77", ""})
        EXPECT_FALSE(Read(text)) << text;
    EXPECT_TRUE(host::log().Take().empty());
    // An unknown type is an error in the log, unlike a known type with a value that can't be used,
    // which is dropped quietly.
    EXPECT_FALSE(Read("gold-5"));
    EXPECT_EQ(Logged("gold is not a valid reward type.").size(), 1u);

    // Acts while it is read: there is no reward to claim, but the player is assigned to the
    // experiment.
    EXPECT_FALSE(Read("experiment-92-5", 1));
    const auto assignments = contexts.app.GetGroup(AppMatcher::ExperimentAssignment()).entities();
    ASSERT_EQ(assignments.size(), 1u);
    EXPECT_EQ(assignments.front()->experimentAssignment().ExperimentId, 92);
}

TEST_F(Rewards, AProgressRewardMovesThePlayer)
{
    game.SetMaxBattle(1);
    game.SetBattlesCompletedCount(0);
    // Coins belong to the present progress, so the jump below has to clear them.
    AddAmountOwned(game, CurrencyType::Coins, 50, "");
    // The numbers are timeline, age and battle. Battle 9 is beyond the age and is held at the last
    // index, 5.
    EXPECT_FALSE(Read("progress-3-2-9"));
    EXPECT_EQ(game.currentTimeLine(), 3);
    EXPECT_EQ(game.currentAge(), 2);
    EXPECT_EQ(game.currentBattle(), 5); // the last of six
    EXPECT_EQ(game.maxBattle(), 5);
    EXPECT_EQ(Owned(CurrencyType::Coins), 0);
    // Without the battle the text isn't taken as a progress reward at all, and the error is
    // logged.
    EXPECT_FALSE(Read("progress-3-2"));
    EXPECT_EQ(Logged("progress is not a valid reward type.").size(), 1u);
}

TEST_F(Rewards, ConfigurationsAreWrittenAsTexts)
{
    CurrencyRewardConfig gems;
    gems.Amount = 25;
    gems.Type = CurrencyType::Gems;
    EXPECT_EQ(gems.ToReward().Type, "currency-Gems");
    EXPECT_EQ(gems.ToReward().Amount, 25);
    CardRewardConfig card;
    card.CardType = CardType::LuckySock;
    // Written and read again, so both directions must agree on the format.
    EXPECT_EQ(Read(card.ToReward().Type.c_str())->cardType(), card.CardType);
    ItemRewardConfig item;
    item.ItemConfig = "Fur_Hood";
    EXPECT_EQ(Read(item.ToReward().Type.c_str())->companionItemId(), "fur_hood");
    // The two kinds without a text fail differently, so callers can't rely on one exception for
    // both.
    EXPECT_THROW(CardsRewardConfig().ToReward(), host::NotImplementedError);
    EXPECT_THROW(ItemOfRarityRewardConfig().ToReward(), host::InvalidOperationError);
}

TEST_F(Rewards, ARandomCardStaysTheSameOnceChosen)
{
    CardOfRarityRewardConfig card;
    card.Amount = 2;
    card.Rarity = Rarity::Epic;
    // The configuration picks its card on the first call and keeps it, so an offer can't show one
    // card and give another.
    const CardType first = card.CreateRewardEntity(game).cardType();
    for (int i = 0; i < 10; ++i) EXPECT_EQ(card.CreateRewardEntity(game).cardType(), first);

    GameEntity& reward = card.CreateRewardEntity(game);
    // Adding the same configuration raises the amount from 2 to 4 instead of making a second
    // reward.
    EXPECT_TRUE(card.TryAddRewardToEntity(reward));
    EXPECT_EQ(reward.rewardAmount(), 4);
    // A different kind of reward can't be merged and is refused.
    EXPECT_FALSE(CurrencyRewardConfig().TryAddRewardToEntity(reward));
}

TEST_F(Rewards, AreGrantedWithTheirOwner)
{
    auto gems = std::make_shared<CurrencyRewardConfig>();
    gems->Amount = 500;
    gems->Type = CurrencyType::Gems;
    // No dungeon is set, so the default applies, which is the ZombieRush dungeon created below.
    auto key = std::make_shared<DungeonKeyRewardConfig>();
    key->Amount = 1;
    GameEntity& dungeon = Dungeon(DungeonType::ZombieRush);
    dungeon.dungeonSavegame()->BonusKeysCount = 1;
    GameEntity& offer = game.CreateEntity();
    RewardsConfig{{gems, key}}.AddRewardsToEntity(game, offer);
    // Each reward needs the source itself, since the report of the gems names it.
    for (const GameEntityRef& reward : offer.rewards()) reward->AddCurrencySource("offer_purchase");

    // Only the offer is claimed. Its rewards must follow without a flag of their own.
    offer.isClaim(true);
    Run(0);
    EXPECT_TRUE(offer.isClaimed());
    EXPECT_EQ(TakeReports(), Lines{"+500 Gems offer_purchase"});
    EXPECT_EQ(dungeon.dungeonSavegame()->BonusKeysCount, 2);
    // The key went to the bonus keys, from 1 to 2, and the shown count is those plus the regular
    // ones.
    EXPECT_EQ(dungeon.count(), dungeon.dungeonSavegame()->KeysCount + 2);
    EXPECT_EQ(Requests(ParticleType::DungeonKeyZombie), 1);
}

TEST_F(Rewards, CountersGetTheirRewardsScreenPosition)
{
    GameEntity& reward = *Read("currency-Gems", 10);
    // Position and delay belong to the reward, but the counter needs them to start its particles
    // there, so they must be handed on.
    reward.AddScreenPosition({100, 200});
    reward.AddDelay(0.5f);
    Give(reward);
    // With the flag off, the potions still appear as a request, one particle for each of the 25.
    Give(*Read("currency-RunePotions", 25)).isParticlesSpawn(false);
    Run(0);
    const GameEntity& gems = Currency(CurrencyType::Gems);
    EXPECT_EQ(gems.amountOwned(), 10);
    EXPECT_TRUE(gems.isParticlesSpawn());
    EXPECT_EQ(gems.screenPosition(), host::Vec2(100, 200));
    EXPECT_EQ(gems.delay(), 0.5f);
    EXPECT_EQ(Requests(ParticleType::RunePotion), 25);
}

TEST_F(Rewards, BattleRewardsStopOnceTheBattleIsLost)
{
    GameEntity& cache = CreateCurrencyCache(game, CurrencyType::Coins, 0);
    // Marks the cache that collects the coins of the running battle.
    cache.isActiveBattleReward(true);
    // Makes a new reward each time, as a claimed one can't stand for a second kill.
    const auto kill = [&] {
        GameEntity& reward = game.CreateEntity();
        reward.AddRewardType(RewardType::BattleCurrencyCached);
        reward.AddRewardAmount(12);
        reward.AddCurrencyType(CurrencyType::Coins);
        reward.isClaim(true);
        Run(0);
    };
    kill();
    EXPECT_EQ(cache.currencyCache(), 12);
    game.CreateEntity().isBattleLost(true);
    Run(0);
    // Would bring the cache to 24 if rewards still counted after the defeat.
    kill();
    EXPECT_EQ(cache.currencyCache(), 12);
    // Coins in the cache aren't owned yet.
    EXPECT_EQ(Owned(CurrencyType::Coins), 0);
}

TEST_F(Rewards, InstantCoinsFollowFoodProduction)
{
    AllowError("NO STATVALUE FOUND FOR: FoodProduction"); // not calculated in this test
    // However short the time, at least one coin is given, because the result is rounded up.
    EXPECT_EQ(GetInstantCoins(game, 0.001), 1);
    GetStatNode(game, {StatType::FoodProduction})->ReplaceStatValue(2.5);
    // Food per second divided by the cost of a unit gives units per second, and each is worth the
    // coins of one kill.
    const double perSecond = Balancing::GetCoinsPerKill(0, 0) * (2.5 / Balancing::UnitFoodCost(0, 0, 0));
    EXPECT_EQ(GetInstantCoins(game, 60), std::ceil(perSecond * 60));
}

TEST_F(Rewards, RewardsThatCantBeUsedBecomeGems)
{
    CardsRewardConfig cards;
    cards.Amount = 3;
    GameEntity& reward = cards.CreateRewardEntity(game);
    // Changes the reward in place, so the same entity now holds gems: three cards at the
    // configured value each.
    EXPECT_TRUE(TryConvertRewardToGems(reward));
    EXPECT_EQ(reward.currencyType(), CurrencyType::Gems);
    EXPECT_EQ(reward.rewardAmount(), 3 * double(game.rewardConversionConfig()->CardsConversionValue));
    EXPECT_TRUE(reward.isParticlesSpawn());
    EXPECT_FALSE(TryConvertRewardToGems(*Read("dungeonkey-Stories")));

    EXPECT_TRUE(IsRewardMaxed(cards.CreateRewardEntity(game))); // no owned card can be upgraded
    EXPECT_FALSE(IsRewardMaxed(*Read("skills")));
    EXPECT_FALSE(IsRewardTypeUnlocked(*Read("skills")));
    EXPECT_EQ(FormatRewardString(*Read("currency-Gems", 50)), "<sprite name=gem> 50");
    EXPECT_EQ(FormatRewardString(*Read("dungeonkey-Bosses", 2)), "<sprite name=boss_key> 2");
}

TEST_F(Rewards, EachIsUnlockedWithItsFeature)
{
    for (const auto& [text, feature] : {std::pair{"dungeonkey-ZombieRush", Features::ZombieDungeon},
                                        {"dungeonkey-Stories", Features::StoryDungeon},
                                        {"dungeonkey-Bosses", Features::BossDungeon},
                                        {"currency-SkillPotions", Features::Skills},
                                        {"currency-RunePotions", Features::Runes},
                                        {"currency-CompanionPotions", Features::Companions}}) {
        const GameEntity& reward = *Read(text);
        EXPECT_FALSE(IsRewardTypeUnlocked(reward)) << text;
        // The features stay in the game from round to round, so the check before this line also
        // shows that an earlier feature doesn't unlock a later reward.
        game.CreateEntity().AddFeature(feature);
        EXPECT_TRUE(IsRewardTypeUnlocked(reward)) << text;
    }
}

TEST_F(Rewards, RewardsWithoutAGemValueStayAsTheyAre)
{
    CoinsForeverRewardConfig pass;
    RelicChestRewardConfig chest;
    // False tells the caller that nothing was exchanged and the reward has to be handled as it is.
    for (GameEntity* reward : {Read("currency-Coins"), &pass.CreateRewardEntity(game), &chest.CreateRewardEntity(game)})
        EXPECT_FALSE(TryConvertRewardToGems(*reward));
}

TEST_F(Rewards, ARewardOfZeroStillHasAnAmount)
{
    CurrencyRewardConfig nothing;
    nothing.Amount = 0;
    // The amount must be present even at 0, so that it can be read without asking first.
    EXPECT_TRUE(nothing.CreateRewardEntity(game).hasRewardAmount());
}

TEST_F(Rewards, PlainChestsHaveAnIconWithoutAName)
{
    // Both chests still give a sprite tag, only with nothing after the equals sign.
    for (const RelicChestType chest : {RelicChestType::BattleChest, RelicChestType::WarChest})
        EXPECT_EQ(InlineSprites::GetRelicChestIcon(chest), "<sprite name=>");
}

} // namespace
