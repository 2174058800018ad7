// Relics, chests and runes in live events.
#include "app/feature_names.h"
#include "config/reward_config.h"
#include "config/shop_config.h"
#include "stats/stat_tree.h"
#include "support/event_game.h"

namespace {

// Starts live events by command and looks at which chests, prizes, stats and badges are left. An
// event's chest is tied to its own ultimate relic, so the tests raise relics before or between
// events.
class RelicsInEventsTest : public EventGame {
protected:
    // Goes through RewardsConfig instead of attaching rewards by hand, because the chest types
    // asked for can be exchanged on the way into the offer.
    GameEntity& CreateOffer(std::initializer_list<RelicChestType> chests)
    {
        RewardsConfig rewards;
        for (const RelicChestType type : chests) {
            auto chest = std::make_shared<RelicChestRewardConfig>();
            chest->RelicChestType = type;
            chest->Amount = 1;
            rewards.RewardConfigs.push_back(chest);
        }
        GameEntity& offer = game().CreateEntity();
        rewards.AddRewardsToEntity(game(), offer);
        return offer;
    }
    // Rewards without a chest type are skipped and the rest keep their order, so a comparison with
    // a list also checks the order.
    static std::vector<RelicChestType> ChestsOf(const GameEntity& offer)
    {
        std::vector<RelicChestType> types;
        for (const GameEntityRef& reward : offer.rewards())
            if (reward->hasRelicChestType()) types.push_back(reward->relicChestType());
        return types;
    }
    // The half second lets the event start and its panel open before the panel is closed.
    void Begin(const std::string& event)
    {
        Do("event " + event + " 24");
        Run(0.5f);
        TryCloseCurrentEventPanel(ui());
    }
};

TEST_F(RelicsInEventsTest, OffersHaveTheStorysChestUntilItsUltimateIsComplete)
{
    const GameEntity& offer = CreateOffer({RelicChestType::ChessChest, RelicChestType::BattleChest});
    Begin("Candy");
    // The offer asks for ChessChest, but during Candy it holds CandyChest in the same place.
    // BattleChest belongs to no story and stays.
    EXPECT_EQ(ChestsOf(offer), (std::vector{RelicChestType::CandyChest, RelicChestType::BattleChest}));
    // A relic at 10 that isn't Candy's ultimate changes nothing. Only lolly_sceptre at 10 takes
    // the chest out.
    Do("relic promoted_pawn 10");
    EXPECT_EQ(ChestsOf(offer).size(), 2u);
    Do("relic lolly_sceptre 10");
    EXPECT_EQ(ChestsOf(offer), std::vector{RelicChestType::BattleChest});
}

TEST_F(RelicsInEventsTest, TheNextStoryBringsItsChestBackIntoTheOffer)
{
    const GameEntity& offer = *game().GetEntityWithIapId(game().shopConfig()->EventOfferData.at(0).IapId);
    const size_t whole = offer.rewards().size();
    Begin("Candy");
    Do("relic lolly_sceptre 10");
    EXPECT_TRUE(ChestsOf(offer).empty());
    // Kept to show that the rewards are made anew for the next event: the old reference turns
    // false.
    const GameEntityRef former = offer.rewards().front();

    Begin("Chess");
    EXPECT_EQ(ChestsOf(offer), std::vector{RelicChestType::ChessChest});
    EXPECT_EQ(offer.rewards().size(), whole);
    EXPECT_EQ(offer.rewards().front()->currencySource(), "offer_purchase");
    EXPECT_FALSE(former);

    // lolly_sceptre is still complete, so the second Candy leaves the offer one reward short of
    // whole again.
    Begin("Candy");
    EXPECT_TRUE(ChestsOf(offer).empty());
    EXPECT_EQ(offer.rewards().size(), whole - 1);
}

TEST_F(RelicsInEventsTest, TheStorysWheelKeepsAPrizeForEachField)
{
    Begin("Candy");
    const GameEntity& wheel = *game().GetEntityWithFeature(Features::FortuneWheel)->wheels().EventWheels.at(0).get();
    // Counted before the ultimate is complete. An offer may shrink, but the wheel must keep as
    // many prizes as before.
    const size_t fields = wheel.rewards().size();
    Do("relic lolly_sceptre 10");
    EXPECT_EQ(wheel.rewards().size(), fields);
}

TEST_F(RelicsInEventsTest, RunesCountInARaceAndRelicsInNoEvent)
{
    // A multiplier of exactly 1 means that nothing contributes to the stat.
    const auto has = [this](StatType stat) { return GetTotalMultiplier(game(), {stat}) > 1; };
    const auto hasBadge = [this] { return game().GetEntityWithFeature(Features::Relics)->isNotification(); };
    Do("relic hasty_sandal 1"); // damage
    Do("rune 2 1");             // health
    Do("signin");
    // Each pair says whether runes count there: not in Candy, but in Race. Relics count in
    // neither.
    for (const auto& [event, runesCount] : {std::pair("Candy", false), {"Race", true}}) {
        Begin(event);
        Enter(event);
        EXPECT_FALSE(has(StatType::UnitDamageMultiplier)) << event;
        EXPECT_EQ(has(StatType::UnitHealthMultiplier), runesCount) << event;
        EXPECT_FALSE(hasBadge()) << event;
        Leave();
        EXPECT_TRUE(has(StatType::UnitDamageMultiplier) && has(StatType::UnitHealthMultiplier) && hasBadge()) << event;
    }
}

} // namespace
