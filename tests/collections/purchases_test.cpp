// Whenever the game ends during a purchase, the player has either the price or the goods.
#include "collections/cards/card_draws.h"
#include "relics/relics/relic_draws.h"
#include "skills/collection/skill_draws.h"
#include "support/collection_game.h"

namespace {

// Each kind of goods is bought several times, and each time the game ends at a different moment of
// the purchase.
class CollectionPurchases : public CollectionGame {
protected:
    struct Goods {
        // A function, not a reference, since the entity is looked up again after the game has been
        // ended and loaded.
        std::function<GameEntity&()> product;
        std::function<int32_t()> count; ///< changes when the goods have come
    };

    /// Ends the game `frames` after the tap: it is quit, or saved and killed.
    void BuyAndEnd(const Goods& goods, int frames, bool quits)
    {
        const CurrencyType currency = goods.product().currencyType();
        const double price = goods.product().price();
        // The player owns exactly the price, so afterwards the full price or 0 are the only right
        // balances.
        Do(host::Format("currency {0} {1}", host::EnumName(currency), price));
        Run(0.1f);
        const int32_t before = goods.count();
        goods.product().isTryBuy(true);
        for (int frame = 0; frame < frames; ++frame) Step();
        if (quits) {
            Restart();
        } else {
            // The save is written in one further frame, so `frames` 0, 1 and 2 save in the first,
            // second and third frame after the request.
            contexts().app.isSavegameWrite(true);
            Step();
            Kill();
        }
        Run(0.1f);
        // An unchanged count demands the whole price back in the purse, a changed one demands 0.
        // The direction doesn't matter: packages lower their count of what remains, while a rune
        // raises its level.
        EXPECT_EQ(Owned(currency), goods.count() == before ? price : 0)
            << host::EnumName(currency) << ", frame " << frames << (quits ? ", quit" : ", killed");
        bought_ += goods.count() != before;
    }
    ecs::Group<GameEntity>& ascendable() { return game().GetGroup(GameMatcher::AscensionPossible()); }
    int bought_ = 0;
};

TEST_F(CollectionPurchases, AnEndInAnyFrameLeavesThePriceOrTheGoods)
{
    Do("card AngryGoose 1 0");
    for (const char* skill : {"Freeze", "Heal", "Push", "Mines"}) Do(host::Format("skill {0} 10", skill));
    const auto ten = [this](GachaType type) { return [=, this]() -> GameEntity& { return Package(type, 10); }; };
    const auto relicsLeft = [this] { return RemainingRelicsToSummon(game()); };
    const auto rune = [this]() -> GameEntity& { return *game().GetEntityWithRuneIdx(0); };
    const Goods all[]{
        {ten(GachaType::Cards), [this] { return RemainingCardsToSummon(game()); }},
        {ten(GachaType::Skills), [this] { return RemainingSkillsToSummon(game(), true); }},
        {ten(GachaType::Relics), relicsLeft},
        {[this]() -> GameEntity& { return *game().GetGroup(GameMatcher::RelicChestPack()).first(); }, relicsLeft},
        {[this]() -> GameEntity& { return Feature(Features::CompanionSummon); },
         [this] { return game().GetGroup(GameMatcher::Companion()).size(); }},
        {rune, [&] { return rune().level(); }},
        {[this]() -> GameEntity& { return *ascendable().first(); }, [this] { return ascendable().size(); }}};
    for (const Goods& goods : all) {
        bought_ = 0;
        BuyAndEnd(goods, 0, true);
        for (int frames = 0; frames < 3; ++frames) BuyAndEnd(goods, frames, false);
        // Of the four runs, one quit and three killed, at least two must bring the goods.
        // Otherwise the check above could pass although nothing is ever bought.
        EXPECT_GT(bought_, 1);
    }
}

} // namespace
