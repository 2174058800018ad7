// What a player can be given.
#pragma once

#include "ecs/enums.h"
#include "host/record.h"

// Describes rewards as plain records behind a common base, so that lists can mix them. type()
// gives the broad kind and Describe names the fields that are configured; a field left out of it,
// such as a selected card, is state that arises later. Several classes share one type: a specific
// card may be given or chosen by rarity, and skills may be named or random. Code that needs the
// fields must therefore tell the classes apart, not just the types. RewardsConfig holds the
// rewards, and RewardTracks pairs two such lists.
class RewardConfig {
public:
    // Virtual, as rewards are held through the base class and some own strings that must be freed.
    virtual ~RewardConfig() = default;
    virtual RewardType type() const = 0;
    virtual void Describe(host::Fields& f) = 0;

    // Every class below has to be in this list to be found by its name.
    static std::span<const host::Variant<RewardConfig>> Variants();
};

struct CurrencyRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    CurrencyType Type = CurrencyType::Coins;
    RewardType type() const override { return RewardType::Currency; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Type", Type); }
};

/// So many random cards.
struct CardsRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    RewardType type() const override { return RewardType::Cards; }
    void Describe(host::Fields& f) override { f("Amount", Amount); }
};

// The card is fixed by the configuration, so nothing has to be chosen before it is shown.
struct CardRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    ::CardType CardType{};
    RewardType type() const override { return RewardType::SpecificCard; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("CardType", CardType); }
};

/// So many copies of one card, which is chosen when the reward is shown for the first time.
struct CardOfRarityRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    ::Rarity Rarity = ::Rarity::Common;
    // Empty until the card is chosen. Describe leaves it out, so the choice isn't part of the
    // configuration. It has to be kept here, or the player could be shown one card and given
    // another.
    std::optional<CardType> SelectedCardType;
    // The same type as CardRewardConfig, though the card is in SelectedCardType here and may still
    // be missing.
    RewardType type() const override { return RewardType::SpecificCard; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Rarity", Rarity); }
};

/// Multiplies all coins from now on.
struct CoinsForeverRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    RewardType type() const override { return RewardType::CoinsForever; }
    void Describe(host::Fields& f) override { f("Amount", Amount); }
};

// Has no amount: one reward is one companion.
struct CompanionRewardConfig final : RewardConfig {
    std::string CompanionId;
    RewardType type() const override { return RewardType::Companion; }
    void Describe(host::Fields& f) override { f("CompanionId", CompanionId); }
};

struct DungeonKeyRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    ::DungeonType DungeonType = ::DungeonType::ZombieRush;
    RewardType type() const override { return RewardType::DungeonKey; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("DungeonType", DungeonType); }
};

struct EventCoinBoostRewardConfig final : RewardConfig {
    // A factor and not a count, hence a double where other rewards have whole numbers.
    double BoostIncreaseFactor = 0;
    RewardType type() const override { return RewardType::EventCoinBoost; }
    void Describe(host::Fields& f) override { f("BoostIncreaseFactor", BoostIncreaseFactor); }
};

struct EventFoodBoostRewardConfig final : RewardConfig {
    double BoostIncreaseFactor = 0;
    RewardType type() const override { return RewardType::EventFoodBoost; }
    void Describe(host::Fields& f) override { f("BoostIncreaseFactor", BoostIncreaseFactor); }
};

/// As many coins as the player earns by a number of kills.
struct InstantCoinsRewardConfig final : RewardConfig {
    // Counts kills, not coins: the same 50 is worth more to a player who earns more by each kill.
    int32_t Amount = 0;
    RewardType type() const override { return RewardType::InstantCoins; }
    void Describe(host::Fields& f) override { f("Amount", Amount); }
};

/// So many copies of one companion item, which is chosen when the reward is shown for the first time.
struct ItemOfRarityRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    ::Rarity Rarity = ::Rarity::Common;
    // Left out of Describe like SelectedCardType, but here an empty text, not an empty optional,
    // means that the choice is still open.
    std::string SelectedItemId; ///< empty: not chosen yet
    RewardType type() const override { return RewardType::SpecificCompanionItem; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("Rarity", Rarity); }
};

struct ItemRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    // The item's id as text, known from the start, unlike SelectedItemId above.
    std::string ItemConfig; ///< "fur_hood"
    RewardType type() const override { return RewardType::SpecificCompanionItem; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("ItemConfig", ItemConfig); }
};

struct RelicChestRewardConfig final : RewardConfig {
    ::RelicChestType RelicChestType = ::RelicChestType::BattleChest;
    int32_t Amount = 0;
    // Check this before RelicChestType, which holds a valid chest, BattleChest by default, even
    // when it doesn't count.
    bool UseEventName = false; ///< that of the running story event instead
    RewardType type() const override { return RewardType::RelicChest; }
    void Describe(host::Fields& f) override
    {
        f("RelicChestType", RelicChestType)("Amount", Amount)("UseEventName", UseEventName);
    }
};

struct SkillRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    ActiveSkill SkillType = ActiveSkill::Freeze;
    // Shared with SkillsRewardConfig, which has no SkillType, so the type alone doesn't tell
    // whether a skill is named.
    RewardType type() const override { return RewardType::Skills; }
    void Describe(host::Fields& f) override { f("Amount", Amount)("SkillType", SkillType); }
};

/// So many random skills.
struct SkillsRewardConfig final : RewardConfig {
    int32_t Amount = 0;
    RewardType type() const override { return RewardType::Skills; }
    void Describe(host::Fields& f) override { f("Amount", Amount); }
};

struct RewardsConfig {
    // Pointers, since the elements are of different classes. Copying the list copies only the
    // pointers: both copies then share each reward, with the card or item chosen for it.
    std::vector<std::shared_ptr<RewardConfig>> RewardConfigs;
    void Describe(host::Fields& f) { f("RewardConfigs", RewardConfigs); }
};

/// What a pass gives, one reward for each tier of either track.
struct RewardTracks {
    // The place in the list stands for the tier, so inserting a reward in the middle moves all
    // later ones of this track, but not those of the other.
    RewardsConfig FreeRewardConfig;
    RewardsConfig PaidRewardConfig;
    void Describe(host::Fields& f) { f("FreeRewardConfig", FreeRewardConfig)("PaidRewardConfig", PaidRewardConfig); }
};
