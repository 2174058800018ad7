/*
 * Compares the texts that describe stats, markup included, with the exact strings expected. The
 * fixture builds the tree of stat nodes; some tests write a total straight into a node, while
 * others create source entities and let the text functions collect them. Multipliers appear as
 * factors such as x1.5, chances as percentages.
 */
#include "stats/stat_texts.h"

#include "app/barriers.h"
#include "support/app_test.h"

namespace {

class StatTexts : public AppTest {
protected:
    StatTexts()
    {
        contexts.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        game.SetGameMode(GameMode::Normal);
        systems.Add<StatTreeFeature>(contexts);
        systems.Add<StatsCalculateFeature>(contexts);
        systems.Initialize();
        Run(0);
    }
    // A source is an entity with a stat, a multiplier and the apply flag; tests add marks such as
    // isRune to put it into a group.
    GameEntity& Source(StatType stat, double multiplier)
    {
        GameEntity& source = game.CreateEntity();
        source.AddStatId({stat});
        source.AddMultiplier(multiplier);
        source.isApply(true);
        return source;
    }
    // Overwrites the node's total, so the text can be checked for any number without sources that
    // produce it.
    std::string Total(StatType stat, double multiplier)
    {
        GameEntity& node = *GetStatNode(game, {stat});
        node.ReplaceTotalMultiplier(multiplier);
        return GetTotalMultiplierText(node);
    }
    GameContext& game = contexts.game;
};

TEST_F(StatTexts, ShowTotals)
{
    EXPECT_EQ(Total(StatType::UnitDamageMultiplier, 1), "x1");
    // For a chance only the part above 1 is shown: 1.125 becomes +12.5%.
    EXPECT_EQ(Total(StatType::BlockChance, 1.125), "+12.5%");
    Total(StatType::GoldGainedMultiplier, 1.0004);
    Total(StatType::BattleSpeed, 2); // chosen by the player: not listed
    const std::string all = GetTotalMultiplierTextForAllStats(game, 0);
    // Each listed stat ends with a line break, so the breaks give the number of stats shown.
    EXPECT_EQ(std::ranges::count(all, '\n'), 3) << all;
}

TEST_F(StatTexts, BreakLongNamesAroundTheirIcon)
{
    EXPECT_EQ(FormattedTotalMultiplierText("<sprite name=heart> Unit health", "x2"),
              "<align=\"left\"><pos=10%><width=73%><sprite name=heart> Unit health</width><color=#FFC144><pos=75%>x2"
              "</color></voffset>");
    // The long name goes onto two lines, with the icon placed halfway between them. The hyphen
    // keeps "Critical-hits" together at the break and is shown as a space.
    EXPECT_EQ(FormattedTotalMultiplierText("<sprite name=heart> Critical-hits against strongholds", "x2"),
              "<align=\"left\"><pos=10%><width=73%><voffset=-0.5em><sprite name=heart></voffset> Critical "
              "hits<voffset=-1em><pos=15.5%> against strongholds</voffset><voffset=-0.5em></width><color=#FFC144>"
              "<pos=75%>x2</color></voffset>");
}

TEST_F(StatTexts, ListTheSourcesOfAStat)
{
    // Sources without a mark count as cards and are multiplied into one line: 1.2 * 1.1 = 1.32.
    // The groups come out in another order than they were created, and the damage source must not
    // appear.
    Source(StatType::UnitHealthMultiplier, 1.2);
    Source(StatType::UnitHealthMultiplier, 1.5).isRune(true);
    Source(StatType::UnitHealthMultiplier, 1.1);
    Source(StatType::UnitHealthMultiplier, 1.25).isRelic(true);
    Source(StatType::UnitHealthMultiplier, 1.05).isBadge(true);
    Source(StatType::UnitDamageMultiplier, 9);
    EXPECT_EQ(GetStatBoostBreakdownText(game, {StatType::UnitHealthMultiplier}),
              "<align=\"left\"><pos=2.5%>Runes<color=#FFC144><pos=85%>x1.5</color>\n"
              "<align=\"left\"><pos=2.5%>Cards<color=#FFC144><pos=85%>x1.32</color>\n"
              "<align=\"left\"><pos=2.5%>Relics<color=#FFC144><pos=85%>x1.25</color>\n"
              "<align=\"left\"><pos=2.5%>Badges<color=#FFC144><pos=85%>x1.05</color>\n");

    // Increase factors are added and not multiplied: two of 0.05 make 10%.
    for (int i = 0; i < 2; ++i) {
        GameEntity& item = game.CreateEntity();
        item.AddStatId({StatType::CriticalChance});
        item.AddIncreaseFactor(0.05);
        item.isApply(true);
    }
    EXPECT_EQ(GetStatBoostBreakdownText(game, {StatType::CriticalChance}),
              "<align=\"left\"><pos=2.5%>Hero items<color=#FFC144><pos=85%>10%</color>\n");
}

TEST_F(StatTexts, SumTheMultipliersOfACollection)
{
    GameEntity& worn = game.CreateEntity();
    worn.isCompanionItem(true);
    // The item's multiplier sits in a child, and it counts only while the item is equipped: first
    // 2 from the card alone, then 2 * 1.5 = 3.
    worn.AddChildRefs({Source(StatType::UnitDamageMultiplier, 1.5)});
    const GameEntity& card = Source(StatType::UnitDamageMultiplier, 2);
    const StatSources sources{&worn, &card};
    EXPECT_EQ(GetTotalMultipliers(sources, false).GetMultiplier(StatType::UnitDamageMultiplier), 2);
    worn.isEquipped(true);
    EXPECT_EQ(GetTotalMultipliers(sources, false).GetMultiplier(StatType::UnitDamageMultiplier), 3);

    const std::string text = GetTotalMultipliersString(
        game, sources, false, {StatType::UnitDamageMultiplier, StatType::UnitHealthMultiplier});
    EXPECT_NE(text.find("x3"), text.npos);
    // The bracket after x1 belongs to the markup; it keeps a text such as x1.5 from matching.
    EXPECT_NE(text.find("x1<"), text.npos) << "health always shows";
}

} // namespace
