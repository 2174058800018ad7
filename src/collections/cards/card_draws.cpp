/*
 * Draws cards against a private copy of the collection and then hands them to the game as a
 * separate step. An Album is filled from the current cards and summoning progress, and each draw
 * updates it, so later draws of a batch take the earlier ones into account. SummonCards draws and
 * gives at once, while PrepareSummonCards stops after drawing and returns the order for
 * SummonPreparedCards to give later. Both ways of giving end in GiveCards, which changes the real
 * cards and records a conversion amount for copies of maxed ones.
 */
#include "collections/cards/card_draws.h"

#include "app/feature_names.h"
#include "collections/cards/cards.h"
#include "config/reward_conversion_config.h"
#include "currency/currencies.h"
#include "gacha/gacha.h"
#include "host/log.h"
#include "quests/quests.h"
#include "savegame/records/savegame.h"

namespace {

// One draw in ten asks for an unowned card even if the player already has cards of the rolled
// rarity.
constexpr float kNewCardChance = 0.1f;
constexpr double kLopsided = 6; // times more damage than health, or the other way round

/// A card as the draws see it.
struct CardSummonData {
    // Points into the configuration, so copying an Album leaves it valid.
    const CardData* data;
    int32_t level = 1;
    // Copies available for the next level; the first copy, which unlocks the card, isn't among
    // them.
    int32_t spare = 0;
    int32_t copies = 0; ///< gained in all; 0: not owned
};

Rarity RarityOf(const CardSummonData& card) { return card.data->Rarity; }

/// A copy of the collection's numbers. Draws change only this, so drawing ahead has nothing to undo.
class Album {
public:
    explicit Album(GameContext& game) : config_(*game.cardCollectionConfig()), upgrades_(config_.CardUpgradeConfig)
    {
        const GameEntity& summoning = *game.GetEntityWithFeature(Features::CardSummoning);
        // Copied, because draws advance the level and count without touching the summoning
        // feature.
        summoningLevel_ = summoning.level();
        summoningCount_ = summoning.count();
        for (const CardData& data : config_.CardDataList) {
            // Cards that aren't owned get an entry too, at level 1 with no copies, so they can be
            // drawn.
            CardSummonData& card = cards_.emplace_back(CardSummonData{&data});
            const GameEntity* owned = GetCardEntity(game, data.Type);
            if (!owned) continue;
            card.level = owned->level();
            card.spare = owned->isMaxed() ? 0 : owned->count();
            card.copies = GainedCopies(*owned);
        }
    }

    /// Draws a card and adds the copy. nullptr: there is nothing left.
    CardSummonData* Draw()
    {
        CardSummonData* card = GetRandomCard();
        if (!card) {
            host::log().Error(" ALL MAXED ");
            return nullptr;
        }
        // The first copy only unlocks: copies go from 0 to 1 and spare stays 0. The next one makes
        // them 2 and 1.
        if (card->copies++ > 0) ++card->spare;
        // Progress moves with each draw, so the next one rolls with the odds of the level reached
        // by then.
        config_.SummonCardsSheetConfig.CountSummon(summoningLevel_, summoningCount_);
        return card;
    }

    /// One level, as soon as the copies allow.
    void Upgrade(CardSummonData& card) const
    {
        // The last level is tested first, so no upgrade count is requested for a level that has no
        // successor.
        if (card.level == upgrades_.GetMaxLevel() || card.spare < upgrades_.GetCountForUpgrade(card.level)) return;
        ++card.level;
        card.spare = 0;
    }

    /// Nothing when no card raises the stat.
    std::optional<double> Multiplier(StatType stat) const
    {
        // Factors multiply: owned cards with 1.5 and 2 give 3. Staying empty differs from a total
        // of 1, because GetForcedCardStatType treats a missing stat as one to fill.
        std::optional<double> total;
        for (const CardSummonData& card : cards_)
            if (card.copies > 0 && card.data->Raises(stat))
                total = total.value_or(1) * upgrades_.GetFactor(stat, RarityOf(card), card.level);
        return total;
    }
    int32_t summoned() const
    {
        // Counts copies and not different cards, as the result is also the position in the seeds.
        // Ultimate cards are left out, so gaining one doesn't skip a seed.
        int32_t sum = 0;
        for (const CardSummonData& card : cards_)
            if (RarityOf(card) != Rarity::Ultimate) sum += card.copies;
        return sum;
    }
    int32_t remaining() const
    {
        int32_t sum = 0;
        for (const CardSummonData& card : cards_)
            if (RarityOf(card) != Rarity::Ultimate) sum += Missing(card);
        return sum;
    }

private:
    using Cards = std::vector<CardSummonData*>;

    int32_t Missing(const CardSummonData& card) const
    {
        // A complete card takes one copy to own plus those for all levels. If the levels need 10
        // and 4 copies were gained, 7 are missing; surplus copies count as 0.
        return std::max(0, 1 + upgrades_.GetCountForAllUpgrades() - card.copies);
    }
    Cards Where(auto condition)
    {
        Cards found;
        for (CardSummonData& card : cards_)
            if (condition(card)) found.push_back(&card);
        // The pointers lead into cards_, which keeps its size after construction.
        return found;
    }

    std::optional<StatType> GetForcedCardStatType() const
    {
        const auto damage = Multiplier(StatType::UnitDamageMultiplier);
        const auto health = Multiplier(StatType::UnitHealthMultiplier);
        // Damage 12 against health 2 is a ratio of 6 and forces health; 9 against 2 forces
        // nothing. If only one of the stats is raised at all, the other is forced, and with
        // neither there is no preference.
        if (damage && (!health || *damage / *health >= kLopsided)) return StatType::UnitHealthMultiplier;
        if (health && (!damage || *health / *damage >= kLopsided)) return StatType::UnitDamageMultiplier;
        return std::nullopt;
    }
    /// In each rarity that has cards of the weaker stat, keeps only those.
    void Favour(Cards& cards) const
    {
        const std::optional<StatType> stat = GetForcedCardStatType();
        if (!stat) return;
        host::log().Warning("Forcing card with stat type: " + std::string(host::EnumName(*stat)));
        // Rarities without a card of the weaker stat keep all their cards. Leaning therefore never
        // empties a rarity and leaves the rolled odds alone.
        std::set<Rarity> served;
        for (const CardSummonData* card : cards)
            if (card->data->EffectType == stat) served.insert(RarityOf(*card));
        std::erase_if(cards, [&](const CardSummonData* card) {
            return card->data->EffectType != stat && served.contains(RarityOf(*card));
        });
    }

    CardSummonData* GetRandomCard()
    {
        const Rarity rarity = RollRarity(config_.SummonCardsSheetConfig.GetPercentages(summoningLevel_));
        const bool wantsNew = host::random().Uniform01() < kNewCardChance;
        // With two copies gained, the next card is CardSeeds[2]. The two rolls above are made
        // anyway, but a seeded draw ignores them.
        if (const auto seed = size_t(summoned()); seed < config_.CardSeeds.size())
            return Where([&](const CardSummonData& card) { return card.data->Type == config_.CardSeeds[seed]; })[0];

        Cards unowned = Where([](const CardSummonData& card) { return card.copies == 0; });
        Cards wanting = Where([&](const CardSummonData& card) { return card.copies > 0 && Missing(card) > 0; });
        const auto isRolled = [&](const CardSummonData* card) { return RarityOf(*card) == rarity; };
        // Complete cards count as owned here, although they are missing from the wanting list.
        const bool ownsNone =
            Where([&](const CardSummonData& card) { return card.copies > 0 && isRolled(&card); }).empty();
        // A new card also needs an unowned one of the rolled rarity; otherwise the draw turns to
        // owned cards that still lack copies.
        const bool isNew = (wantsNew || ownsNone) && std::ranges::any_of(unowned, isRolled);
        // When all owned cards are complete, a new card is better than none.
        for (Cards* candidates : {isNew ? &unowned : &wanting, &unowned}) {
            Favour(*candidates);
            if (CardSummonData* card = PickFromRarityOn(rarity, *candidates, RarityOf)) return card;
        }
        return nullptr;
    }

    const CardCollectionConfig& config_;
    const CardUpgradeConfig& upgrades_;
    std::vector<CardSummonData> cards_;
    int32_t summoningLevel_ = 1;
    int32_t summoningCount_ = 0;
};

void LevelUpCardSummoning(GameContext& game)
{
    CardCollectionSavegame& saved = game.gameSavegame()->CardCollectionSavegame;
    CountSummon(*game.GetEntityWithFeature(Features::CardSummoning),
                game.cardCollectionConfig()->SummonCardsSheetConfig, saved.CardSummoningLevel,
                saved.CardSummoningProgressCount);
}

SummonResults GiveCards(GameContext& game, const std::vector<CardType>& types)
{
    // Read before anything is given, so cards of this batch don't raise the bar for each other.
    const Rarity highest = HighestRarity(game.GetGroup(GameMatcher::Card()));
    SummonResults results;
    for (const CardType type : types) {
        GameEntity* owned = GetCardEntity(game, type);
        // A maxed card gets no copy and doesn't advance the summoning level; the result carries
        // the conversion amount instead.
        if (owned && owned->isMaxed()) {
            results.push_back(
                {owned, false, owned->rarity() >= highest, GetCardRarityConversionAmount(game, owned->rarity())});
            continue;
        }
        GameEntity& card = GetOrCreateCard(game, type);
        results.push_back({card, !owned, card.rarity() >= highest});
        LevelUpCardSummoning(game);
    }
    FixHighestRarityInAnimationData(results);
    return results;
}

} // namespace

SummonResults SummonCards(GameContext& game, int32_t amount)
{
    AddProgressToQuests(game, QuestType::GetCards, amount);
    Album album(game);
    std::vector<CardType> types;
    // The album's levels stay as the player has them, since no upgrade is assumed here. A draw
    // that finds nothing is skipped, so the result can be shorter than the amount.
    for (int32_t i = 0; i < amount; ++i)
        if (const CardSummonData* card = album.Draw()) types.push_back(card->data->Type);
    return GiveCards(game, types);
}

SummonResults SummonCardType(GameContext& game, CardType type, int32_t amount)
{
    // A negative amount becomes an empty order. Going through the prepared path also counts the
    // cards for quests.
    return SummonPreparedCards(game,
                               {.SummonOrder = std::vector(size_t(std::max(0, amount)), type), .NewCardTypes = {}});
}

PreparedCardsData PrepareSummonCards(GameContext& game, int32_t amount)
{
    const Album before(game);
    Album after = before;
    PreparedCardsData prepared;
    // Checked before each draw, because the result of Draw is dereferenced directly. The order
    // ends early once all but the ultimate cards are complete.
    for (int32_t i = 0; i < amount && after.remaining() > 0; ++i) {
        CardSummonData& card = *after.Draw();
        prepared.SummonOrder.push_back(card.data->Type);
        // Exactly one copy right after the draw means that this draw unlocked the card.
        if (card.copies == 1) prepared.NewCardTypes.push_back(card.data->Type);
        after.Upgrade(card);
    }
    const auto increase = [&](StatType stat) {
        // A stat that no card raises counts as 1. Going from 2 to 3 gives an increase of 1.5.
        return after.Multiplier(stat).value_or(1) / before.Multiplier(stat).value_or(1);
    };
    prepared.DamageMultiplierIncrease = increase(StatType::UnitDamageMultiplier);
    prepared.HealthMultiplierIncrease = increase(StatType::UnitHealthMultiplier);
    return prepared;
}

SummonResults SummonPreparedCards(GameContext& game, const PreparedCardsData& prepared)
{
    AddProgressToQuests(game, QuestType::GetCards, double(prepared.SummonOrder.size()));
    return GiveCards(game, prepared.SummonOrder);
}

int32_t RemainingCardsToSummon(GameContext& game) { return Album(game).remaining(); }

void CreateGemCompensation(GameContext& game, double amount)
{
    constexpr float kDelaySeconds = 0.7f;
    GameEntity& reward = CreateCurrencyReward(game, CurrencyType::Gems, amount,
                                              CurrencySources::GemSources::EventSlayerSeasonRewardTrack);
    reward.isParticlesSpawn(true);
    reward.AddDelay(kDelaySeconds);
    reward.isClaim(true);
    reward.isDestroyed(true);
}
