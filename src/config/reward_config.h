// Reward configuration: what a player can be given, as configurations describe it. Rewards themselves are entities: see
// rewards/rewards.h.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"

class GameContext;
class GameEntity;
struct Reward;

class RewardConfig {
public:
    virtual ~RewardConfig() = default;
    virtual RewardType type() const = 0;
    virtual void Describe(host::Fields& f) = 0;

    /// A new entity that gives the reward once it is flagged `Claim`.
    GameEntity& CreateRewardEntity(GameContext& game);
    /// Makes a reward of the same thing larger instead; false when it is another one.
    bool TryAddRewardToEntity(GameEntity& reward) const;
    /// In the form for savegames and the backend; not every kind has one.
    Reward ToReward() const;
    bool hasText() const { return !isChosen() || !text().empty(); } // a reward that isn't chosen yet will have one
    /// Chooses a card, a skill or an item at random, and keeps it in this configuration. A chosen item stays until it
    /// is cleared; the others are chosen again at each call.
    virtual void RollRandomReward(const GameContext&) {}

    static std::span<const host::Variant<RewardConfig>> Variants();

protected:
    virtual double amount() const = 0; ///< 0: there can only be one
    /// False when something must still be chosen at random before the reward can be given.
    virtual bool isChosen() const { return true; }
    /// What the kind needs besides its type and amount.
    virtual void AddDetails(GameEntity&) const {}
    /// Whether a reward of the same kind gives the same thing, and so can grow.
    virtual bool IsSame(const GameEntity& reward) const;
    virtual std::string text() const { return {}; }
};

/// So many of something.
struct CountedRewardConfig : RewardConfig {
    int32_t Amount = 0;
    void Describe(host::Fields& f) override { f("Amount", Amount); }

private:
    double amount() const final { return Amount; }
};

struct CurrencyRewardConfig final : CountedRewardConfig {
    CurrencyType Type = CurrencyType::Coins;
    RewardType type() const override { return RewardType::Currency; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Type", Type); }

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

/// So many random cards.
struct CardsRewardConfig final : CountedRewardConfig {
    RewardType type() const override { return RewardType::Cards; }

private:
    bool IsSame(const GameEntity&) const override { return true; }
};

struct CardRewardConfig final : CountedRewardConfig {
    ::CardType CardType{};
    RewardType type() const override { return RewardType::SpecificCard; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("CardType", CardType); }

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

/// So many copies of one card, which is chosen when the reward is shown for the first time.
struct CardOfRarityRewardConfig final : CountedRewardConfig {
    ::Rarity Rarity = ::Rarity::Common;
    std::optional<CardType> SelectedCardType;
    RewardType type() const override { return RewardType::SpecificCard; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Rarity", Rarity); }
    void RollRandomReward(const GameContext& game) override;

private:
    bool isChosen() const override { return SelectedCardType.has_value(); }
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

/// Multiplies all coins from now on.
struct CoinsForeverRewardConfig final : CountedRewardConfig {
    RewardType type() const override { return RewardType::CoinsForever; }

private:
    void AddDetails(GameEntity& reward) const override;
};

struct CompanionRewardConfig final : RewardConfig {
    std::string CompanionId;
    RewardType type() const override { return RewardType::Companion; }
    void Describe(host::Fields& f) override { f("CompanionId", CompanionId); }

private:
    double amount() const override { return 0; }
    void AddDetails(GameEntity& reward) const override;
};

struct DungeonKeyRewardConfig final : CountedRewardConfig {
    ::DungeonType DungeonType = ::DungeonType::ZombieRush;
    RewardType type() const override { return RewardType::DungeonKey; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("DungeonType", DungeonType); }

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

struct EventCoinBoostRewardConfig final : RewardConfig {
    double BoostIncreaseFactor = 0;
    RewardType type() const override { return RewardType::EventCoinBoost; }
    void Describe(host::Fields& f) override { f("BoostIncreaseFactor", BoostIncreaseFactor); }

private:
    double amount() const override { return BoostIncreaseFactor; }
    void AddDetails(GameEntity& reward) const override;
};

struct EventFoodBoostRewardConfig final : RewardConfig {
    double BoostIncreaseFactor = 0;
    RewardType type() const override { return RewardType::EventFoodBoost; }
    void Describe(host::Fields& f) override { f("BoostIncreaseFactor", BoostIncreaseFactor); }

private:
    double amount() const override { return BoostIncreaseFactor; }
    void AddDetails(GameEntity& reward) const override;
};

/// As many coins as the player earns with a number of kills.
struct InstantCoinsRewardConfig final : CountedRewardConfig {
    RewardType type() const override { return RewardType::InstantCoins; }

private:
    void AddDetails(GameEntity& reward) const override;
};

/// So many copies of one companion item, which is chosen when the reward is shown for the first time.
struct ItemOfRarityRewardConfig final : CountedRewardConfig {
    ::Rarity Rarity = ::Rarity::Common;
    std::string SelectedItemId; ///< empty: not chosen yet
    RewardType type() const override { return RewardType::SpecificCompanionItem; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Rarity", Rarity); }
    void RollRandomReward(const GameContext& game) override;

private:
    bool isChosen() const override { return !SelectedItemId.empty(); }
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

struct ItemRewardConfig final : CountedRewardConfig {
    std::string ItemConfig; ///< "fur_hood"
    RewardType type() const override { return RewardType::SpecificCompanionItem; }
    void Describe(host::Fields& f) override;

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

struct RelicChestRewardConfig final : CountedRewardConfig {
    ::RelicChestType RelicChestType = ::RelicChestType::BattleChest;
    bool UseEventName = false; ///< that of the running story event instead
    RewardType type() const override { return RewardType::RelicChest; }
    void Describe(host::Fields& f) override
    {
        f("RelicChestType", RelicChestType)("Amount", Amount)("UseEventName", UseEventName);
    }

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
};

struct SkillRewardConfig final : CountedRewardConfig {
    ActiveSkill SkillType = ActiveSkill::Freeze; ///< a season replaces it by a random one
    RewardType type() const override { return RewardType::Skills; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("SkillType", SkillType); }
    void RollRandomReward(const GameContext& game) override;

private:
    void AddDetails(GameEntity& reward) const override;
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override;
};

/// So many random skills.
struct SkillsRewardConfig final : CountedRewardConfig {
    RewardType type() const override { return RewardType::Skills; }

private:
    bool IsSame(const GameEntity& reward) const override;
    std::string text() const override { return "skills"; }
};

struct RewardsConfig {
    std::vector<std::shared_ptr<RewardConfig>> RewardConfigs;

    /// One entity for each, as the owner's `Rewards`.
    void AddRewardsToEntity(GameContext& game, GameEntity& owner) const;
    void Describe(auto& f) { f("RewardConfigs", RewardConfigs); }
};

/// What a pass gives, one reward for each tier of either track.
struct RewardTracks {
    RewardsConfig FreeRewardConfig;
    RewardsConfig PaidRewardConfig;
    void Describe(auto& f) { f("FreeRewardConfig", FreeRewardConfig)("PaidRewardConfig", PaidRewardConfig); }
    void CheckTiers(const host::Fields& f, size_t tiers) const
    {
        const size_t free = FreeRewardConfig.RewardConfigs.size(), paid = PaidRewardConfig.RewardConfigs.size();
        if (free > paid || paid > tiers) f.Fail("the tracks and their tiers don't fit together");
    }
};
