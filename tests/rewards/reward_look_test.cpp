/*
 * Checks what the player sees of a reward: its picture, name and amount, and its place among
 * others in a reward box.
 */
#include "rewards/reward_look.h"

#include "host/scene/template.h"
#include "rewards/reward_box.h"
#include "rewards/rewards.h"
#include "support/running_game.h"

namespace {

using RewardLooks = RunningGame;

TEST_F(RewardLooks, EveryKindOfRewardHasAPictureAndAName)
{
    for (const host::EnumEntry& kind : EnumEntries(RewardType{})) {
        SCOPED_TRACE(kind.name);
        GameEntity& reward = game().CreateEntity();
        // The reward carries the data of all kinds at once, so one body serves each type and the
        // type alone decides which data LookOf uses.
        reward.AddRewardType(RewardType(kind.value));
        reward.AddRewardAmount(2);
        reward.AddCurrencyType(CurrencyType::Coins);
        reward.AddCardType(CardType::LuckySock);
        reward.AddCompanionId("Bruno");
        reward.AddCompanionItemId("fur_hood");
        reward.AddDungeonType(DungeonType::Bosses);
        reward.AddRelicChestType(RelicChestType::WarChest);
        const RewardLook look = LookOf(reward);
        EXPECT_TRUE(look.icon);
        EXPECT_FALSE(look.name.empty() || look.amount.empty());
    }
}

TEST_F(RewardLooks, ARewardBoxShowsGemsFirstAndThenTheRarest)
{
    // The amounts are the expected places, from gems with 1 to the dungeon key with 5, so the
    // texts joined in order must read 12345.
    const Reward rewards[] = {{"dungeonkey-Bosses", 5},
                              {"card-LuckySock", 3},
                              {"currency-SkillPotions", 4},
                              {"card-WorldTurtle", 2},
                              {"currency-Gems", 1}};
    host::Object& box = host::Instantiate(*host::FindTemplate("rewards/reward_box"), nullptr);
    // Filled twice on purpose: views left over from the first two rewards would show up as extra
    // digits.
    box.get<RewardBox>()->SetRewards(CreateRewards(contexts(), std::span(rewards).first(2)));
    box.get<RewardBox>()->SetRewards(CreateRewards(contexts(), rewards));
    Step();
    std::string amounts;
    for (host::Text* amount : box.findAll<host::Text>()) amounts += amount->text();
    EXPECT_EQ(amounts, "12345");
}

} // namespace
