/*
 * Checks the bookkeeping of currencies: owned and displayed amounts, their copy in the savegame,
 * payment for offers, the reports of income and spending, and the text shown for amounts. Tests
 * change entities directly or through the currency functions, and then call Run(0) so that the
 * systems react once without time passing. Results are read from the entities, from the savegame
 * and from the list that TakeReports returns. Play adds a live event for the cases in which the
 * game mode decides where an amount is kept or how it looks.
 */
#include "support/economy.h"

#include "app/event_names.h"
#include "config/companions_config.h"

namespace {

constexpr CurrencyType kCoins = CurrencyType::Coins;
constexpr CurrencyType kGems = CurrencyType::Gems;

class Currencies : public Economy {
protected:
    /// Begins a live event and plays it.
    EventSavegame& Play(std::string_view name, GameMode mode)
    {
        auto record = std::make_shared<EventSavegame>();
        record->EventName = name;
        // The event began a day ago and ends in a day, so the present lies well inside it.
        record->StartDateUtc = DateTimeProvider::UtcNow() - host::TimeSpan::Days(1);
        record->EndDateUtc = DateTimeProvider::UtcNow() + host::TimeSpan::Days(1);
        savegame->EventsSavegame.ActiveEvents.push_back(record);
        GameEntity& event = game.CreateEntity();
        event.AddEventName(std::string(name));
        event.isActiveEvent(true);
        // The event is referenced before the mode changes, so whatever reacts to the new mode can
        // already find its event.
        game.gameModeEntity()->ReplaceEventRef(event);
        game.ReplaceGameMode(mode);
        // The reference stays valid after the return, because the savegame shares ownership of the
        // record.
        return *record;
    }
};

TEST_F(Currencies, OwnedAndDisplayedAmountsChangeAlike)
{
    GameEntity& coins = Currency(kCoins);
    coins.ReplaceAmountOwned(100);
    // The two amounts differ by 30, as when coins are still flying. A change must keep that gap:
    // +50 gives 150 and 120, and -30 later gives 70 and 40.
    coins.ReplaceAmountDisplayed(70);
    AddAmountOwned(game, kCoins, 50, "cheats");
    EXPECT_EQ(coins.amountOwned(), 150);
    EXPECT_EQ(coins.amountDisplayed(), 120);

    coins.ReplaceAmountOwned(100);
    coins.ReplaceAmountDisplayed(70);
    AddAmountOwned(game, kCoins, -30, "cheats");
    EXPECT_EQ(coins.amountOwned(), 70);
    EXPECT_EQ(coins.amountDisplayed(), 40);

    AddAmountOwned(game, kCoins, 5, "");
    AddAmountOwned(game, kCoins, 0, "cheats");
    // Only the gain of 50 is reported. The loss of 30 and the changes by 5 and by 0 leave no line.
    EXPECT_EQ(TakeReports(), Lines{"+50 Coins cheats"});
}

TEST_F(Currencies, AreSaved)
{
    // Each currency gets its enum value plus 1, so no two amounts are alike and a mix-up of two
    // fields in the savegame would be noticed.
    for (const host::EnumEntry& entry : EnumEntries(kCoins))
        AddAmountOwned(game, CurrencyType(entry.value), double(entry.value) + 1, "");
    Run(0);
    const CurrencySavegame& purse = savegame->CurrencySavegame;
    EXPECT_EQ(savegame->AgesSavegame.CurrentAge.CoinsAmount, 1);
    EXPECT_EQ(purse.GemsAmount, 2);
    EXPECT_EQ(purse.RunePotionsAmount, 3);
    EXPECT_EQ(purse.SkillPotionsAmount, 4);
    EXPECT_EQ(purse.CompanionPotionsAmount, 7);
    EXPECT_EQ(purse.RelicShardsAmount, 8);
}

TEST_F(Currencies, CoinsAreSeparateInEachGameMode)
{
    ReplaceCurrencyAmount(game, kCoins, 100);
    Run(0);
    // The race needs its own savegame before the next frame runs, as the coins of the race are
    // kept there and not with the normal ones.
    Play(EventNames::Race, GameMode::EventRace).EventRaceSavegame.emplace();
    Run(0);
    EXPECT_EQ(Owned(kCoins), 0);
    AddAmountOwned(game, kCoins, 7, "");
    // The third argument is the amount that remains and the fourth is what was spent. Gems stay at
    // 0 after a cost of 3, and the 7 coins of the race go down to 5 after a cost of 2.
    SpendCurrencyAmountOwned(game, kGems, 0, 3, CurrencySinks::GemSinks::InstantCoinsM);
    SpendCurrencyAmountOwned(game, kCoins, 5, 2, CurrencySinks::GemSinks::InstantCoinsM);
    Run(0);
    game.ReplaceGameMode(GameMode::Normal);
    Run(0);
    // Back in normal mode the old 100 coins return, untouched by what was earned and spent in the
    // race.
    EXPECT_EQ(Owned(kCoins), 100);
    EXPECT_EQ(savegame->EventsSavegame.ActiveEvents.front()->EventRaceSavegame->AgesSavegame.CurrentAge.CoinsAmount, 5);
    SpendCurrencyAmountOwned(game, kGems, 0, 3, CurrencySinks::GemSinks::InstantCoinsM);
    // Gems spent during the event are reported with the prefix event_, but coins are not, and
    // neither are gems after the return to normal mode.
    EXPECT_EQ(TakeReports(), (Lines{"-3 Gems event_instant_coins_medium", "-2 Coins instant_coins_medium",
                                    "-3 Gems instant_coins_medium"}));
}

TEST_F(Currencies, TrophiesAreSavedInTheLeague)
{
    ReplaceCurrencyAmount(game, CurrencyType::Trophy, 3);
    Run(0); // there is no league to save them in
    EventSavegame& league = Play(EventNames::VanguardLeagues, GameMode::Normal);
    league.LeaderBoardSavegame = std::make_shared<LeaderBoardSavegame>();
    ReplaceCurrencyAmount(game, CurrencyType::Trophy, 12.5);
    Run(0);
    // The score is stored as a whole number, so 12.5 becomes 12. It is the sole entry, which also
    // shows that the 3 trophies from before the league left none.
    EXPECT_EQ(league.LeaderBoardSavegame->FinalScores, std::vector<int32_t>{12});
}

TEST_F(Currencies, PurchasesOfOneFrameArePaidOneByOne)
{
    ReplaceCurrencyAmount(game, kCoins, 100);
    GameEntity& first = Offer(60, kCoins, "upgrade_stat");
    GameEntity& second = Offer(60, kCoins, "evolution");
    GameEntity& dear = Offer(500, kCoins, "evolution");
    Run(0);
    // Affordability looks at each offer alone: 60 fits into 100 for both, although the two
    // together don't.
    EXPECT_TRUE(first.isAffordable() && second.isAffordable() && !dear.isAffordable());

    for (GameEntity* wanted : {&first, &second, &dear}) wanted->isTryBuy(true);
    // The first purchase leaves 100 - 60 = 40, so the second must be refused in the same frame in
    // spite of its mark as affordable.
    Run(0);
    EXPECT_EQ(Owned(kCoins), 40);
    EXPECT_EQ(TakeReports(), Lines{"-60 Coins upgrade_stat"});
    // A paid offer loses its price, while a refused one keeps it and stays on sale.
    EXPECT_FALSE(first.hasPrice());
    EXPECT_TRUE(second.hasPrice());
    EXPECT_FALSE(second.isAffordable());

    // The money would now suffice for both refused offers. That it stays at 1000 shows that their
    // requests were dropped with the refusal.
    ReplaceCurrencyAmount(game, kCoins, 1000);
    Run(0); // requests don't wait for money
    EXPECT_EQ(Owned(kCoins), 1000);
    EXPECT_TRUE(dear.isAffordable());
}

TEST_F(Currencies, MultiPurchasableOffersStayOnSale)
{
    ReplaceCurrencyAmount(game, kGems, 100);
    GameEntity& cards = Offer(50, kGems, "cards");
    cards.isMultiPurchasable(true);
    // A free offer goes through the same payment and is reported too, with an amount of -0.
    GameEntity& gift = Offer(0, kGems, "cards");
    Run(0);
    cards.isTryBuy(true);
    gift.isTryBuy(true);
    Run(0);
    EXPECT_EQ(TakeReports(), (Lines{"-50 Gems cards", "-0 Gems cards"}));
    EXPECT_TRUE(cards.hasPrice() && cards.isAffordable());
}

TEST_F(Currencies, TellWhenPotionsSufficeForAllCompanions)
{
    GameEntity& summoning = game.CreateEntity();
    summoning.AddFeature("CompanionSummon");
    game.CreateEntity().isCompanion(true);
    const CompanionsConfig& config = *game.companionsConfig();
    // One companion is already owned, so potions are needed for all but one of the configured
    // units. A single potion less must clear the mark again.
    const double needed = config.CompanionSummoningCost * double(config.CompanionUnitConfigs.size() - 1);
    ReplaceCurrencyAmount(game, CurrencyType::CompanionPotions, needed);
    Run(0);
    EXPECT_TRUE(summoning.isPotentialToMax());
    ReplaceCurrencyAmount(game, CurrencyType::CompanionPotions, needed - 1);
    Run(0);
    EXPECT_FALSE(summoning.isPotentialToMax());
}

TEST_F(Currencies, AreWrittenWithTheirIcons)
{
    // Owned amounts are rounded down, so nobody seems to have more than he has. Coins are
    // shortened from thousands on, whereas gems are written out at 12345 and shortened in the
    // millions.
    EXPECT_EQ(FormatValue(game, 12345.9, kCoins), "<sprite name=coin> 12.3k");
    EXPECT_EQ(FormatValue(game, 12345.9, kGems), "<sprite name=gem> 12345");
    EXPECT_EQ(FormatValue(game, 1234567, kGems), "<sprite name=gem> 1.23m");
    // Costs are rounded up instead, so 999.5 shows as 1000 gems or 1k coins and never looks
    // cheaper than it is.
    EXPECT_EQ(FormatCost(game, 999.5, kGems, false), "1000");
    EXPECT_EQ(FormatCost(game, 999.5, kCoins, false), "1k");
    EXPECT_EQ(FormatRunePotions(12.2), "<sprite name=potion>13");
    // In this event the same coin currency and the food take the icons of the event.
    Play(EventNames::Candy, GameMode::EventStory);
    EXPECT_EQ(FormatValue(game, 5, kCoins), "<sprite name=Candy> 5");
    EXPECT_EQ(InlineSprites::GetFoodInlineSprite(game), "<size=120%><sprite name=CandyFood><size=100%>");
}

} // namespace
