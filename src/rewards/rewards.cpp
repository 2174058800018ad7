/*
 * Reads reward texts into entities and pays those entities out when they are claimed. CreateReward
 * either builds an entity with a type, an amount and what its kind needs, or carries the effect
 * out at once and returns nullptr. Setting the flag `Claim` starts the claim systems: owners hand
 * the flag on to what they list, and the systems added after them pick out by `Accepts` the kinds
 * they pay. Removal goes by the flag `Destroyed`, which EndReward sets only through the main
 * thread's queue, so that claims of the same frame are still served.
 */
#include "rewards/rewards.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "app/game_mode.h"
#include "app/strings.h"
#include "app/threads.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/main_battle.h"
#include "collections/collection_rewards.h"
#include "config/age_config.h"
#include "config/companions_config.h"
#include "currency/currencies.h"
#include "home/screens.h"
#include "host/data/enum_names.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/unique_views.h"

#include <charconv>

// ---- From texts

namespace {

/// Trimmed and in lower case; empty ones are left out.
std::vector<std::string> PartsOf(std::string_view text)
{
    // `end` is the text's size when no '-' is left, and `begin` then lies past it, which ends the
    // loop. "currency-Gems" gives "currency" and "gems". Since empty parts are dropped, a minus
    // sign is lost: "iapid--5" gives "iapid" and "5".
    std::vector<std::string> parts;
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find('-', begin), text.size());
        const std::string_view part = text.substr(begin, end - begin);
        if (const size_t first = part.find_first_not_of(' '); first != part.npos)
            parts.push_back(ToLower(part.substr(first, part.find_last_not_of(' ') - first + 1)));
        begin = end + 1;
    }
    return parts;
}

// The whole text has to be the number: "12" gives 12, while "12a", "+5", an empty text and a
// number too large for 32 bits give nullopt.
std::optional<int32_t> WholeNumber(std::string_view text)
{
    int32_t number = 0;
    const char* end = text.data() + text.size();
    const auto [last, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}

/// The value with this name or this number.
template <host::NamedEnum E>
std::optional<E> GetValue(const std::string& text)
{
    // A text that is a number is compared with the values alone, so a number without an entry
    // gives nullopt. Names match only if `text` is in lower case already, as PartsOf leaves it.
    const std::optional<int32_t> number = WholeNumber(text);
    for (const host::EnumEntry& entry : EnumEntries(E{}))
        if (number ? entry.value == *number : ToLower(entry.name) == text) return E(entry.value);
    return std::nullopt;
}

// Moves the player to another place in the game and takes his coins. The timeline has to change
// first, because the limit for age and battle is read from the config of the current one. With six
// ages in timeline 3, "progress-3-2-7" ends at age 2 and battle 5. The highest battle is only
// raised, so going back doesn't lower it.
void ChangeProgress(Contexts& contexts, int32_t timeline, int32_t age, int32_t battle)
{
    GameContext& game = contexts.game;
    ChangeCurrentTimeLine(contexts, std::max(0, timeline));
    const int32_t last = int32_t(GetCurrentTimeLineConfig(game).Ages.size()) - 1;
    game.ReplaceCurrentAge(std::clamp(age, 0, last));
    ReplaceCurrencyAmount(game, CurrencyType::Coins, 0);
    game.ReplaceCurrentBattle(std::clamp(battle, 0, last));
    if (game.maxBattle() < game.currentBattle()) game.ReplaceMaxBattle(game.currentBattle());
}

GameEntity& NewReward(GameContext& game, RewardType type, int32_t amount)
{
    GameEntity& reward = game.CreateEntity();
    reward.AddRewardType(type);
    reward.AddRewardAmount(amount);
    return reward;
}

} // namespace

GameEntity* CreateReward(Contexts& contexts, const Reward& text)
{
    GameContext& game = contexts.game;
    // Has to come before the split: this kind needs no argument, and a text with a single part is
    // turned down below.
    if (text.Type == "skills") return &NewReward(game, RewardType::Skills, text.Amount);
    const std::vector<std::string> parts = PartsOf(text.Type);
    if (parts.size() < 2) return nullptr;
    const std::string& kind = parts[0];
    const std::string& argument = parts[1];

    // The entity with this id is looked up, not made: the text's amount plays no part, and two
    // texts with the same id give the same entity.
    if (kind == "iapid") {
        const std::optional<int32_t> id = WholeNumber(argument);
        return id ? game.GetEntityWithIapId(*id) : nullptr;
    }
    // The argument isn't read here: the reward is the same as for "skills" alone.
    if (kind == "skills") return &NewReward(game, RewardType::Skills, text.Amount);
    if (kind == "card") {
        const auto card = GetValue<CardType>(argument);
        if (!card) return nullptr;
        GameEntity& reward = NewReward(game, RewardType::SpecificCard, text.Amount);
        reward.AddCardType(*card);
        return &reward;
    }
    // Takes effect without a claim: the assignment is made here, with the text's amount as its
    // second value. The caller gets nullptr whether or not the id could be read.
    if (kind == "experiment") {
        if (const auto id = WholeNumber(argument))
            contexts.app.CreateEntity().AddExperimentAssignment(*id, text.Amount);
        return nullptr;
    }
    if (kind == "dungeonkey") {
        const auto dungeon = GetValue<DungeonType>(argument);
        if (!dungeon) return nullptr;
        GameEntity& reward = NewReward(game, RewardType::DungeonKey, text.Amount);
        reward.AddDungeonType(*dungeon);
        return &reward;
    }
    // Has the same type as "skills"; only the added skill type tells the two apart.
    if (kind == "skill") {
        const auto skill = GetValue<ActiveSkill>(argument);
        if (!skill) return nullptr;
        GameEntity& reward = NewReward(game, RewardType::Skills, text.Amount);
        reward.AddSkillType(*skill);
        return &reward;
    }
    // All three numbers are read before anything changes, so one bad number leaves the progress as
    // it was. With more or fewer than four parts the text falls through to the warning.
    if (kind == "progress" && parts.size() == 4) {
        const auto timeline = WholeNumber(parts[1]), age = WholeNumber(parts[2]), battle = WholeNumber(parts[3]);
        if (timeline && age && battle) ChangeProgress(contexts, *timeline, *age, *battle);
        return nullptr;
    }
    // The particle flag is what FlyIn looks at when the reward is claimed; without it the amount
    // would grow with no coins flying in.
    if (kind == "currency") {
        const auto currency = GetValue<CurrencyType>(argument);
        if (!currency) return nullptr;
        GameEntity& reward = CreateCurrencyReward(game, *currency, text.Amount, CurrencySources::SharedSources::Inbox);
        reward.isParticlesSpawn(true);
        return &reward;
    }
    // The id is looked up as PartsOf left it, in lower case and without a '-'. Checking it now
    // means that no reward is made for an unknown item.
    if (kind == "companionitem") {
        if (!game.companionsConfig()->FindItem(argument)) return nullptr;
        GameEntity& reward = NewReward(game, RewardType::SpecificCompanionItem, text.Amount);
        reward.AddCompanionItemId(argument);
        return &reward;
    }
    // Only an unknown kind, or "progress" with the wrong number of parts, gets here. A known kind
    // with a bad argument has returned nullptr without a warning.
    host::log().Warning(kind + " is not a valid reward type.");
    return nullptr;
}

// The result can be shorter than the input, so the indices of the two don't match. Texts that take
// effect at once do so during this call, in the order of the list.
std::vector<GameEntityRef> CreateRewards(Contexts& contexts, std::span<const Reward> rewards)
{
    std::vector<GameEntityRef> created;
    for (const Reward& reward : rewards)
        if (GameEntity* entity = CreateReward(contexts, reward)) created.emplace_back(entity);
    return created;
}

void EndReward(GameEntity& reward)
{
    // The queue holds a reference that is tested when its turn comes, because the entity may be
    // gone by then.
    reward.context().contexts().app.mainThreadDispatcher()->Enqueue([ended = GameEntityRef(reward)] {
        if (ended) ended->isDestroyed(true);
    });
}

// Flags everything at once, unlike EndReward, so it must not be used for rewards whose claim is
// still to be served. References whose entity is gone are skipped.
void DestroyWithRewards(GameEntity& owner)
{
    if (owner.hasRewards())
        for (const GameEntityRef& reward : owner.rewards())
            if (reward) reward->isDestroyed(true);
    owner.isDestroyed(true);
}

// Counts one kill for each unit that the food production can pay for. Production 4 at a unit cost
// of 20 is 0.2 kills a second; with 3 coins a kill in timeline 2, 600 seconds give 3 * 0.2 *
// 1.0201 * 600 = 367.2, rounded up to 368. The result is a whole number and at least 1, even
// without any production.
double GetInstantCoins(const GameContext& game, double seconds)
{
    const int age = game.currentAge();
    const int timeline = game.currentTimeLine();
    const double foodProduction = GetStatValue(game, {StatType::FoodProduction});
    const double killsPerSecond = foodProduction / Balancing::UnitFoodCost(0, age, timeline);
    return std::ceil(
        std::max(1.0, Balancing::GetCoinsPerKill(0, age) * killsPerSecond * std::pow(1.01, timeline) * seconds));
}

// ---- Claiming

namespace {

/// Grants the claimed rewards of one kind, in the order in which they were claimed.
struct ClaimSystem : GameReaction {
    // Reacts when an entity gains the flag. Subclasses say in `Accepts` which entities are theirs
    // and in Grant what happens to one of them; nothing here takes the flag off again.
    explicit ClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    virtual void Grant(GameEntity& reward) = 0;

    void Execute(GameEntities rewards) final
    {
        for (GameEntity* reward : rewards) Grant(*reward);
    }
};

// Hands the claim on to the listed rewards that still exist, then marks the owner as `Claimed`. It
// pays nothing itself.
struct ClaimRewardsSystem final : ClaimSystem {
    explicit ClaimRewardsSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& owner) const override { return owner.hasRewards(); }
    void Grant(GameEntity& owner) override
    {
        for (const GameEntityRef& reward : owner.rewards())
            if (reward) reward->isClaim(true);
        owner.isClaimed(true);
    }
};

// The same for an owner with a single reward, except that the owner isn't marked as `Claimed`.
struct ClaimSingleRewardSystem final : ClaimSystem {
    explicit ClaimSingleRewardSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& owner) const override { return owner.hasReward(); }
    void Grant(GameEntity& owner) override
    {
        if (GameEntity* reward = owner.reward().get()) reward->isClaim(true);
    }
};

/// From now on the reward itself raises the stat, in the normal game only.
struct CoinsForeverRewardSystem final : ClaimSystem {
    explicit CoinsForeverRewardSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& reward) const override
    {
        return reward.hasRewardType(RewardType::CoinsForever) && reward.hasMultiplier() && reward.hasStatId();
    }
    void Grant(GameEntity& reward) override
    {
        // The game mode at the moment of the claim decides about `Apply`, whereas `Active` is set
        // in any mode.
        reward.isApply(IsGameMode(game, GameMode::Normal));
        reward.isActive(true);
    }
};

std::string SourceOf(const GameEntity& reward)
{
    return reward.hasCurrencySource() ? reward.currencySource() : std::string();
}

/// Lets the counters show the gain as coins that fly in from where the reward was.
void FlyIn(const GameEntity& reward, GameEntity& currency)
{
    // Position and delay are copied only if the reward has them; otherwise those of the currency
    // stay as they are.
    if (!reward.isParticlesSpawn()) return;
    currency.isParticlesSpawn(true);
    if (reward.hasScreenPosition()) currency.ReplaceScreenPosition(reward.screenPosition());
    if (reward.hasDelay()) currency.ReplaceDelay(reward.delay());
}

// The particle type is added last, so that whatever reacts to it finds count and position in
// place.
void RequestParticles(GameContext& game, ParticleType type, const GameEntity& reward)
{
    GameEntity& request = game.CreateEntity();
    request.AddCount(host::ToInteger<int32_t>(reward.rewardAmount()));
    if (reward.hasScreenPosition()) request.AddScreenPosition(reward.screenPosition());
    request.AddParticleSpawn(type);
}

// Pays a currency in one of two ways: straight to what the player owns, or, for the type
// BattleCurrencyCached, into the cache of the running battle.
struct CurrencyRewardSystem final : ClaimSystem {
    explicit CurrencyRewardSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& reward) const override
    {
        return (reward.hasRewardType(RewardType::Currency) || reward.hasRewardType(RewardType::BattleCurrencyCached)) &&
               reward.hasRewardAmount() && reward.hasCurrencyType();
    }
    void Grant(GameEntity& reward) override
    {
        const CurrencyType type = reward.currencyType();
        const double value = reward.rewardAmount();
        // A cached reward ends here: it neither changes the owned amount nor shows anything.
        if (reward.hasRewardType(RewardType::BattleCurrencyCached)) return AddToCache(type, value);
        FlyIn(reward, AddAmountOwned(game, type, value, SourceOf(reward)));
        // Skill potions claimed while the Skills screen is open get no particles of their own, as
        // its counter shows the gain; with the screen closed they do. Trophies get them in either
        // case, gems in neither.
        const std::optional<ParticleType> particles = ParticlesOf(type);
        if (particles && !ShowsCounter(type)) RequestParticles(game, *particles, reward);
    }
    void AddToCache(CurrencyType type, double value)
    {
        GameEntity* cache = FindBattleCache(game, type);
        // Without a cache, or with one that is disabled, the value is dropped and not paid
        // elsewhere.
        if (cache && !cache->isDisabled()) cache->ReplaceCurrencyCache(cache->currencyCache() + value);
    }
    static std::optional<ParticleType> ParticlesOf(CurrencyType type)
    {
        switch (type) {
        case CurrencyType::RunePotions:
            return ParticleType::RunePotion;
        case CurrencyType::SkillPotions:
            return ParticleType::SkillPotion;
        case CurrencyType::Trophy:
            return ParticleType::Trophy;
        case CurrencyType::Skulls:
            return ParticleType::Skull;
        case CurrencyType::CompanionPotions:
            return ParticleType::CompanionPotion;
        case CurrencyType::RelicShards:
            return ParticleType::RelicShards;
        // Named instead of a `default`, so that a compiler can warn when a new currency is missing
        // from this switch.
        case CurrencyType::Coins:
        case CurrencyType::Gems:
            break;
        }
        return std::nullopt;
    }
    /// Whether an open screen has a counter of its own for these potions.
    bool ShowsCounter(CurrencyType type) const
    {
        if (type == CurrencyType::SkillPotions) return GetUniqueView(ui, Screens::Skills);
        if (type == CurrencyType::CompanionPotions) return GetUniqueView(ui, Screens::Companions);
        return false;
    }
};

/// What is earned after the end of a battle doesn't count: a cache that is `Disabled` takes no more rewards.
struct DisableCurrencyRewardsOnBattleEndedSystem final : GameReaction {
    explicit DisableCurrencyRewardsOnBattleEndedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::BattleWon()), Gained(GameMatcher::BattleLost()))
    {}
    void Execute(GameEntities) override
    {
        // This closes the caches of all currencies at once, whether the battle was won or lost.
        for (GameEntity& cache : caches_) cache.isDisabled(true);
        ReportSkulls(game); // now that those of the last blow are in their cache
    }
    ecs::Group<GameEntity>& caches_ = game.GetGroup(
        ecs::AllOf(GameMatcher::CurrencyCache(), GameMatcher::ActiveBattleReward(), GameMatcher::CurrencyType()));
};

struct InstantCoinsRewardSystem final : ClaimSystem {
    explicit InstantCoinsRewardSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& reward) const override
    {
        return reward.hasRewardType(RewardType::InstantCoins) && reward.hasCurrencyType() && reward.hasRewardAmount();
    }
    void Grant(GameEntity& reward) override
    {
        // The amount of such a reward is in seconds, not coins: 3600 stands for an hour of
        // earnings. They are worked out at the claim, so a player who has reached a later age
        // since the reward was made is paid by that age.
        const double coins = GetInstantCoins(game, reward.rewardAmount());
        FlyIn(reward, AddAmountOwned(game, reward.currencyType(), coins, SourceOf(reward)));
    }
};

// Adds keys to the savegame of their dungeon and brings the count on the dungeon's entity up to
// date.
struct DungeonKeyRewardSystem final : ClaimSystem {
    explicit DungeonKeyRewardSystem(Contexts& all) : ClaimSystem(all) {}
    bool Accepts(const GameEntity& reward) const override
    {
        return reward.hasRewardType(RewardType::DungeonKey) && reward.hasRewardAmount() && reward.hasDungeonType();
    }
    void Grant(GameEntity& reward) override
    {
        const DungeonType type = reward.dungeonType();
        GameEntity* dungeon = game.GetEntityWithDungeonProxy(type);
        // The exception leaves the loop in Execute, so keys claimed after this one in the same
        // batch aren't granted either.
        if (!dungeon) throw host::InvalidOperationError("there is no dungeon for this key");
        DungeonSavegame& savegame = *dungeon->dungeonSavegame();
        // Gained keys are kept apart from `KeysCount`, and the entity's count is the sum. With 2
        // keys, 1 bonus key and a reward of 3, the bonus becomes 4 and the count 6. The savegame
        // has to change first, since the count is read from it.
        savegame.BonusKeysCount += host::ToInteger<int32_t>(reward.rewardAmount());
        dungeon->ReplaceDungeonEnterType(DungeonEnterType::Key);
        dungeon->ReplaceCount(savegame.KeysCount + savegame.BonusKeysCount);
        RequestParticles(game, KeyOf(type), reward);
    }
    static ParticleType KeyOf(DungeonType type)
    {
        if (type == DungeonType::ZombieRush) return ParticleType::DungeonKeyZombie;
        return type == DungeonType::Stories ? ParticleType::DungeonKeyStory : ParticleType::DungeonKey;
    }
};

// When an owner goes, its single reward goes a frame later. An owner with a list isn't covered
// here: DestroyWithRewards is for those.
struct RewardCleanupSystem final : GameReaction {
    explicit RewardCleanupSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& owner) const override { return owner.hasReward(); }
    void Execute(GameEntities owners) override
    {
        for (const GameEntity* owner : owners)
            if (GameEntity* reward = owner->reward().get()) EndReward(*reward);
    }
};

} // namespace

RewardFeature::RewardFeature(Contexts& contexts)
{
    // Owners first: what they list is granted in the same frame.
    Add<ClaimRewardsSystem>(contexts);
    Add<ClaimSingleRewardSystem>(contexts);
    Add<CoinsForeverRewardSystem>(contexts);
    Add<CurrencyRewardSystem>(contexts);
    // Stands after CurrencyRewardSystem so that rewards claimed in the frame of the last blow
    // still reach their caches before these close.
    Add<DisableCurrencyRewardsOnBattleEndedSystem>(contexts);
    Add<InstantCoinsRewardSystem>(contexts);
    Add<DungeonKeyRewardSystem>(contexts);
    AddCollectionRewardSystems(*this, contexts);
    // Last, so that an owner that is claimed and destroyed in one frame has its reward paid before
    // the removal is queued.
    Add<RewardCleanupSystem>(contexts);
}
