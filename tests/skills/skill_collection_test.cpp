/*
 * Drives the skill collection of a running game: copies are summoned or given as rewards, upgraded
 * and ascended, and the outcome is read from the skill entities, currencies, stats and the reveal
 * screen. Freeze is the sample wherever a single skill must be at its maximum. A flag such as
 * isUpgradeAll is a request, so frames are run before its result is read. Where something has to
 * last, the game is restarted and read again.
 */
#include "skills/collection/skill_draws.h"

#include "config/active_skills_config.h"
#include "config/reward_conversion_config.h"
#include "gacha/slots.h"
#include "rewards/reward_rules.h"
#include "rewards/rewards.h"
#include "savegame/records/messages.h"
#include "support/collection_game.h"

namespace {

class SkillCollection : public CollectionGame {
protected:
    const ActiveSkillsConfig& config() { return *game().activeSkillsConfig(); }
    GameEntity& freeze() { return *game().GetEntityWithActiveSkillProxy(ActiveSkill::Freeze); }
    void MaxFreeze()
    {
        // One copy to own the skill and the others to pay for its upgrades; the flag then asks for
        // all of them together.
        SummonSkillType(game(), ActiveSkill::Freeze, 1 + config().SkillUpgradeConfig.GetCountForAllUpgrades());
        freeze().isUpgradeAll(true);
        Run(0.1f);
    }
};

TEST_F(SkillCollection, NewSkillsComeInOrderAfterEnoughCopies)
{
    std::vector<ActiveSkill> discovered;
    // copies counts the summons made before this one. If the entry for the next skill is 3, the
    // fourth summon of the loop has to bring it and the third must not.
    for (int32_t copies = 0; discovered.size() < 4; ++copies) {
        host::random().Script({0.5f}); // never by chance
        const SummonAnimationData result = SummonSkills(game(), 1).at(0);
        EXPECT_EQ(result.IsNew, copies >= config().SkillNetUnlocks[discovered.size()]);
        if (result.IsNew) discovered.push_back(result.GachaItem->activeSkillProxy());
    }
    EXPECT_TRUE(std::ranges::equal(discovered, std::span(config().SkillUpgradeConfig.SeededSkills).first(4)));
}

TEST_F(SkillCollection, PackagesAreSoldUntilCompleteAndAfterAscension)
{
    // Drawing the whole remaining pool leaves nothing to sell once the upgrades are through. The
    // restart makes the finished state come from the savegame.
    const int32_t pool = RemainingSkillsToSummon(game(), true);
    EXPECT_EQ(SummonSkills(game(), pool).size(), size_t(pool));
    for (GameEntity& skill : game().GetGroup(GameMatcher::ActiveSkillProxy())) skill.isUpgradeAll(true);
    Step();
    Restart();
    OpenCardTab(ui(), CardTabType::Skills);
    Run(1.5f);
    EXPECT_TRUE(Feature(Features::SkillSummoning).isPotentialToMax());
    EXPECT_FALSE(IsVisible("TotalSummonArea"));

    // Ascending makes room for copies of Freeze again, which brings the package back. All ten
    // copies go to Freeze.
    Do("currency SkillPotions 1000");
    Buy(freeze());
    Run(0.1f);
    EXPECT_TRUE(IsVisible("Package10/PriceButton"));
    Tap("Package10/PriceButton");
    EXPECT_EQ(freeze().count(), 10);
}

TEST_F(SkillCollection, EachAscensionIsPaidAndRaisesAStat)
{
    double health = 1;
    for (const int32_t cost : config().SkillUpgradeConfig.AscensionCosts) {
        // An ascension puts the skill back to level 1, so each pass has to max it again before the
        // next cost can be tried.
        MaxFreeze();
        health = Total({StatType::UnitHealthMultiplier});
        // The command sets the amount and doesn't add to it: with one potion too few nothing
        // happens, and with the exact cost none is left.
        Do(host::Format("currency SkillPotions {0}", cost - 1));
        Buy(freeze());
        EXPECT_TRUE(freeze().isMaxed());
        Do(host::Format("currency SkillPotions {0}", cost));
        Buy(freeze());
        EXPECT_EQ(freeze().level(), 1);
        EXPECT_EQ(Owned(CurrencyType::SkillPotions), 0);
        EXPECT_GT(Total({StatType::UnitHealthMultiplier}), health);
    }
    MaxFreeze();
    health = Total({StatType::UnitHealthMultiplier});
    Restart();
    EXPECT_EQ(freeze().ascensionLevel(), 3);
    EXPECT_FALSE(freeze().isAscensionPossible());
    EXPECT_EQ(Total({StatType::UnitHealthMultiplier}), health);
}

TEST_F(SkillCollection, RewardsOfOneFrameShareARevealAndArePaidOnce)
{
    // With Freeze maxed, its 3 copies turn into gems while the 2 other skills are kept. The reveal
    // shows all 5, but only 3 are paid for.
    MaxFreeze();
    Do("currency Gems 0");
    GameEntity& copies = *CreateReward(contexts(), {"skill-freeze", 3});
    EXPECT_TRUE(IsRewardMaxed(copies));
    copies.isClaim(true);
    Do("reward skills 2");
    EXPECT_EQ(revealed().size(), 5u);
    WatchReveal();
    EXPECT_FALSE(IsOpen(kSummonAnimation));
    EXPECT_EQ(Owned(CurrencyType::Gems), 3 * game().rewardConversionConfig()->SkillConversionValue);
}

TEST_F(SkillCollection, SkillsBecomeGemsWhenAllAreMaxed)
{
    Do("skills most most");
    Do("currency Gems 0");
    Do("reward skills 150");
    // A single entry stands for all 150 converted skills, and it carries the whole sum.
    EXPECT_EQ(revealed().size(), 1u);
    const int32_t gems = 150 * game().rewardConversionConfig()->SkillConversionValue;
    EXPECT_EQ(TextOf("SummonAnimationUiView/Amount"), std::to_string(gems)) << "the number that the counter will show";
    WatchReveal();
    EXPECT_EQ(Owned(CurrencyType::Gems), gems);
}

TEST_F(SkillCollection, RevealsFitOnTheScreen)
{
    for (const char* count : {"10", "50"}) {
        Do(std::string("reward skills ") + count);
        Step();
        const host::Rect screen = Object("SummonAnimationUiView").worldRect();
        for (const auto& entry : Object("SummonAnimationUiView/Entries").children()) {
            const host::Rect place = entry->worldRect();
            // Two opposite corners inside the screen mean that the whole entry is inside.
            ASSERT_TRUE(screen.Contains({place.x, place.y}) && screen.Contains({place.right(), place.top()})) << count;
        }
        WatchReveal();
    }
}

TEST_F(SkillCollection, ANewRevealOpensAfterOneWasClosed)
{
    Do("reward skills 1");
    // Closes the view directly instead of watching the reveal to its end.
    GetUniqueView(ui(), kSummonAnimation)->isOpen(false);
    Do("reward skills 2");
    EXPECT_TRUE(IsOpen(kSummonAnimation));
}

TEST_F(SkillCollection, AFourthSkillTakesTheFirstSlot)
{
    std::vector<GameEntity*> skills;
    for (const ActiveSkill skill : {ActiveSkill::Push, ActiveSkill::Heal, ActiveSkill::Mines, ActiveSkill::Clone}) {
        skills.push_back(SummonSkillType(game(), skill, 1).at(0).GachaItem.get());
        ToggleEquip(*skills.back());
    }
    Step();
    // There are three slots, listed in order: Clone pushes Push out of the first, while Heal and
    // Mines stay where they are. A slot of -1 means not equipped.
    EXPECT_EQ(GetEquippedSkillProxies(game()), (std::vector{skills[3], skills[1], skills[2]}));
    EXPECT_EQ(skills[0]->gachaSavegame()->EquipSlot, -1);
}

} // namespace
