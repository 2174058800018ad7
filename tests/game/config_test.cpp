/*
 * Loads the baked configurations as the game does and checks them in two ways. Some tests read the
 * loaded values, or the raw JSON, and compare them with texts and known numbers. Others load a
 * copy with one piece of text replaced and check that the complaint names the broken part. All of
 * them work on the real asset files, so editing a configuration can require a change here.
 */
#include "game/config.h"

#include "app/links.h"
#include "config/active_skills_config.h"
#include "config/battle_config.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/event_configs.h"
#include "config/fortune_wheel_config.h"
#include "config/quests_config.h"
#include "config/relic_collection_config.h"
#include "config/shop_config.h"
#include "config/unit_skills_config.h"
#include "config/vanguard_fund_config.h"
#include "config/world_config.h"
#include "ecs/contexts.h"
#include "host/data/files.h"
#include "host/data/json.h"
#include "host/scene/template.h"
#include "sound/audio_config.h"
#include "support/complaint.h"

#include <filesystem>

namespace {

class ConfigTest : public ::testing::Test {
protected:
    ConfigTest()
    {
        // Has to come before the load, which finds its files through this folder.
        host::SetAssetFolder(bakedAssets());
        ConfigInitializeSystem load(contexts_);
        static_cast<ecs::InitializeSystem&>(load).Initialize();
    }
    GameContext& game() { return contexts_.game; }

private:
    Contexts contexts_;
    host::Texts texts_{"en"};
    // Members are built before the constructor's body runs, so the asset folder isn't set yet and
    // the path is given in full. In return, the templates are there when the body loads the
    // configurations.
    host::Templates templates_{bakedAssets() / "templates"};
};

/// Checks every text that looks like "Table/Key", in any configuration.
void CheckTexts(const host::Json& value, const std::string& file)
{
    // Goes through arrays and objects alike. For an object the loop yields its values, so keys are
    // not checked.
    if (value.is_structured()) {
        for (const host::Json& part : value) CheckTexts(part, file);
    } else if (value.is_string()) {
        const std::string text = value;
        // Splits at the first slash only: "Table/Some/Key" would look for "Some/Key" in
        // Table.json.
        const size_t slash = text.find('/');
        const auto table = host::ReadFile(host::AssetPath("text/en/" + text.substr(0, slash) + ".json"));
        // A text without a slash, or whose first part names no table, is taken for something else,
        // such as the path of an image, and skipped. The price is that a misspelt table name goes
        // unnoticed.
        if (slash == text.npos || !table) return;
        EXPECT_TRUE(host::ParseJson(*table, text).contains(text.substr(slash + 1))) << text << " in " << file;
    }
}

TEST_F(ConfigTest, NamesTextsThatExist)
{
    // Doesn't descend into subfolders; only JSON files directly in the folder are checked.
    for (const auto& file : std::filesystem::directory_iterator(host::AssetPath("config")))
        if (file.path().extension() == ".json")
            CheckTexts(host::ParseJson(*host::ReadFile(file), file.path().string()), file.path().filename());
}

TEST_F(ConfigTest, LoadsConfigurationsThatFeaturesReadThemselves)
{
    // The results of these calls are dropped, because loading is itself the test. The fixture's
    // own load doesn't stand in for them.
    links();
    host::LoadConfig<QuestCollectionConfig>("QuestCollectionConfig");
    host::LoadConfig<SlayerSeasonQuestsConfig>("SlayerSeasonQuestsConfig");
    host::LoadConfig<VanguardFundConfig>("VanguardFundConfig");
    host::LoadConfig<UnitConfig>("ChampionUnitConfig");
    host::LoadConfig<UnitConfig>("Necromancy_Zombie");
    // Each companion has a configuration of its own, named by its ID, so an ID without a matching
    // one shows up here.
    for (const CompanionItemData& item : game().companionsConfig()->ItemData)
        EXPECT_FALSE(host::LoadConfig<CompanionItemConfig>(item.ID)->Name.Text().empty()) << item.ID;
}

/// Where a text says one of these numbers in words, it can't follow the configuration.
TEST_F(ConfigTest, RelicTextsSayTheNumbersOfTheirSkills)
{
    const std::string file = *host::ReadFile(host::AssetPath("config/UnitSkillsConfig.json"));
    // Uses the raw JSON, because the test needs the places of the numbers and the description to
    // name in its message.
    const host::Json skills = host::ParseJson(file, "UnitSkillsConfig")["UnitSkillsCollection"]["_unitSkills"];
    // The type of this first entry holds for all that follow. Writing 4. makes the number a
    // double; with a plain 4 the 1.5 of last_blast would be cut to 1.
    for (const auto& [id, place, said] : {std::tuple{"fire", "/_data/Ticks", 4.},
                                          {"last_blast", "/_data/ExplosionDamagePercent", 1.5},
                                          {"multi_attack", "/_data/MaxNumberOfSuccessiveAttacks", 3.},
                                          {"spawnlings", "/_data/Count", 2.},
                                          {"trophy", "/TriggerCount", 5.},
                                          {"venom", "/_data/Ticks", 4.}}) {
        // Finds the skill by its Id, as the skills are a list and their order doesn't matter. The
        // place is then resolved from that skill, not from the whole file.
        const auto skill = std::ranges::find(skills, id, [](const host::Json& each) { return each["Id"]; });
        EXPECT_EQ(skill->at(host::Json::json_pointer(place)), said)
            << "change " << (*skill)["_descriptionString"] << ", too, in all languages";
    }
}

template <class Config>
std::string Complaint(const std::string& name, std::string_view before, std::string_view after)
{
    // Takes the file as it is, so "before" has to match its spelling and spacing exactly. The
    // result is the complaint, or "nothing" if the changed configuration still loads.
    return ComplaintOf<Config>(*host::ReadFile(host::AssetPath("config/" + name + ".json")), name, before, after);
}

TEST_F(ConfigTest, NamesWhatIsMissing)
{
    // Pairs what the loader said with a piece that must occur in it, so the rest of the wording is
    // free to change. To empty a list, a case turns "Rewards": [ into "Rewards": [], "Former": [
    // and so keeps the JSON valid while the old entries move to another key. A complaint may name
    // a derived file: bases/mud is reported as bases/mud-intact.
    const std::pair<std::string, std::string> cases[]{
        {Complaint<ActiveSkillsConfig>("ActiveSkillsConfig", R"("AscensionLevel": 2)", R"("AscensionLevel": 4)"),
         "ascension 2, level 1"},
        {Complaint<ActiveSkillsConfig>("ActiveSkillsConfig", "FreezeSkillEffect", "FrostSkillEffect"), "Frost"},
        {Complaint<ActiveSkillsConfig>("ActiveSkillsConfig", R"("FreezeSkillEffect")", "null"), "template"},
        {Complaint<ActiveSkillsConfig>("ActiveSkillsConfig", "meteor_hit", "comet_hit"), "comet_hit"},
        {Complaint<AgeConfig>("clay", "maps/clay", "maps/mud"), "maps/mud"},
        {Complaint<AgeConfig>("clay", R"(bases/clay")", R"(bases/mud")"), "bases/mud-intact"},
        {Complaint<AudioConfig>("AudioConfig", R"(, "skill-necromancy-4")", ""), "NecromancySkill: expected 4 entries"},
        {Complaint<AudioConfig>("AudioConfig", R"("Bow")", R"("Spit")"), "one entry for Bow"},
        {Complaint<BattleSpeedConfig>("BattleSpeedConfig", "[1, ", "["), "SpeedMultipliers"},
        {Complaint<BossConfig>("boss", R"("AttackSequence": [)", R"("AttackSequence": [9, )"), "no attack 9"},
        {Complaint<BossConfig>("boss", R"("OverrideController": "belch")", R"("OverrideController": "burp")"), "burp"},
        {Complaint<BossConfig>("boss", "AoeDot", "Spawn"), "needs a UnitConfig"},
        {Complaint<CardCollectionConfig>("CardCollectionConfig", "cards/angry_goose", "cards/angry_moose"), "moose"},
        {Complaint<CardCollectionConfig>("CardCollectionConfig", R"("SummonCardsSheetConfig": [)",
                                         R"("SummonCardsSheetConfig": [], "Former": [)"),
         "no row for level 1"},
        {Complaint<EventConfigs>("EventConfigs", "event-candy", "event-chess"), "Candy"},
        {Complaint<EventConfigs>("EventConfigs", R"("Gold")", R"("Bronze")"), "Bronze"},
        {Complaint<EventConfigs>("EventConfigs", R"("SlayerSeason")", R"("SlayerSaison")"), "SlayerSaison"},
        {Complaint<FortuneWheelConfig>("FortuneWheelConfig", R"("Rewards": [)", R"("Rewards": [], "Former": [)"),
         "eight slots"},
        {Complaint<FortuneWheelConfig>("FortuneWheelConfig", R"("Candy")", R"("Candi")"), "Candi"},
        {Complaint<QuestCollectionConfig>("QuestCollectionConfig", "PlayBattles", "Evolve"), "PlayBattles"},
        {Complaint<RelicCollectionConfig>("RelicCollectionConfig", "multi_attack", "many_attacks"), "many_attacks"},
        {Complaint<RelicCollectionConfig>("RelicCollectionConfig", "RelicSummon", "RelicSumon"), "RelicSumon"},
        {Complaint<ShopConfig>("ShopConfig", R"("IapId": null)", R"("IapId": 1)"), "IapId"},
        {Complaint<UnitConfig>("clay-1", "projectiles/stone", "projectiles/stoen"), "stoen"},
        {Complaint<UnitSkillsConfig>("UnitSkillsConfig", "projectiles/arrow", "projectiles/arow"), "arow"},
        {Complaint<UnitSkillsConfig>("UnitSkillsConfig", R"("bang")", R"("bong")"), "bong"},
        {Complaint<UnitSkillsConfig>("UnitSkillsConfig", R"("BallisticProjectileData": {)",
                                     R"("BallisticProjectileData": null, "Former": {)"),
         "BallisticProjectileData: it can't be null"},
        {Complaint<UnitSkillsConfig>("UnitSkillsConfig", R"("broodling")", "null"), "UnitConfig: it can't be null"},
        {Complaint<VanguardFundConfig>("VanguardFundConfig", R"({ "RequiredTimeline": 0, "RequiredAge": 1 },)", ""),
         "tiers"},
        {ComplaintOf<WavesConfig>(R"({ "_waves": [], "_waveIndicatorTimes": [] })", "wave-3", "", ""),
         "_waves is empty"},
        {Complaint<WorldConfig>("WorldConfig", R"("UnitIdx": 2)", R"("UnitIdx": 3)"), "0, 1 or 2"},
        {Complaint<WorldConfig>("WorldConfig", R"(, "zombie-brute"])", "]"), "three EnemyUnits"},
        {Complaint<WorldConfig>("WorldConfig", R"("Stories": [)", R"("Stories": [], "Former": [)"), "Stories is empty"},
        {Complaint<WorldConfig>("WorldConfig", "world/maps/bronze", "world/maps/brass"), "maps/brass"}};
    // EXPECT rather than ASSERT, so one run reports all cases that fail, each with the full
    // complaint.
    for (const auto& [said, missing] : cases) EXPECT_NE(said.find(missing), said.npos) << missing << ": " << said;
}

TEST_F(ConfigTest, LetsAFighterHitFromAfarWithoutAProjectile)
{
    // Replaces the projectile and its ballistic flag together, as the two values stand side by
    // side in the file.
    const std::string said =
        Complaint<UnitConfig>("clay-1", R"("world/projectiles/stone", "IsBallisticProjectile": true)",
                              R"(null, "IsBallisticProjectile": false)");
    EXPECT_EQ(said, "nothing");
}

/// Each case replaces a reward of ten gems.
TEST_F(ConfigTest, RefusesARewardThatWouldGiveNothing)
{
    // Must match the entry in the season's file character by character, because it's searched for
    // as text.
    const std::string gems = R"({ "$type": "CurrencyRewardConfig", "Amount": 10, "Type": "Gems" })";
    const auto season = [&](const char* reward) {
        return Complaint<RewardTracksConfig>("season-fewer-rewards", gems, reward);
    };
    // The first two rewards are valid and expect "nothing". They show that the replacement itself
    // does no harm, and that the refusals below are due to the reward.
    const std::pair<std::string, std::string> cases[]{
        {season(R"({ "$type": "CardRewardConfig", "Amount": 3, "CardType": "LuckySock" })"), "nothing"},
        {season(R"({ "$type": "ItemRewardConfig", "Amount": 1, "ItemConfig": "Fur_Hood" })"), "nothing"},
        {season(R"({ "$type": "ItemRewardConfig", "Amount": 1, "ItemConfig": "fur_hat" })"), "fur_hat"},
        {season(R"({ "$type": "CardsRewardConfig", "Amount": 3 })"), "tier 0: a season can't give Cards"}};
    for (const auto& [said, expected] : cases) EXPECT_NE(said.find(expected), said.npos) << expected << ": " << said;
}

TEST_F(ConfigTest, DerivesTheNameAndTheBoundingBoxOfAUnit)
{
    // The first unit of the first age. at() throws if one of the lists is empty, where [] on a
    // vector would be undefined behaviour.
    const UnitConfig& crock = *game().worldConfig()->TimeLines.at(0).Ages.at(0)->Units.at(0);
    EXPECT_EQ(crock.UnitName.Key, "Crock");
    // Allows more than EXPECT_FLOAT_EQ in the next check, which accepts four float steps, about
    // 5e-7 at this size.
    EXPECT_NEAR(crock.BoundingBox.Size.y, 1.86f, 1e-5f);
    EXPECT_FLOAT_EQ(crock.BoundingBox.diameter(), 1.86f);
}

TEST_F(ConfigTest, ARelicGivesItsSkillStrength)
{
    const UnitSkillsConfig& skills = *game().unitSkillsConfig();
    GameEntity& entity = game().CreateEntity();
    // The one number given to CreateComponent ends up in a different field for each skill: the
    // value of rush, the damage increase of berserk, the projectile damage of extra_shot. For
    // weaken only a flag is checked.
    skills.GetUnitSkillConfig("rush").CreateComponent(0.5)->AddTo(entity);
    skills.GetUnitSkillConfig("berserk").CreateComponent(0.2)->AddTo(entity);
    skills.GetUnitSkillConfig("extra_shot").CreateComponent(7)->AddTo(entity);
    skills.GetUnitSkillConfig("weaken").CreateComponent(1)->AddTo(entity);
    EXPECT_EQ(entity.rush(), 0.5);
    EXPECT_EQ(entity.berserkUnitSkill().DamageIncrease, 0.2);
    // Not set by the relic's 0.2, so it must come from the skill's configuration.
    EXPECT_GT(entity.berserkUnitSkill().HpThreshold, 0);
    EXPECT_EQ(entity.fireProjectile()->ProjectileDamage, 7);
    EXPECT_TRUE(entity.isWeakenUnitSkill());
    EXPECT_GT(skills.GetUnitSkillConfig("mend").TargetSelector->Range, 0);
}

TEST_F(ConfigTest, KnowsCopiesAndFactorsOfEachLevel)
{
    const CardUpgradeConfig& cards = game().cardCollectionConfig()->CardUpgradeConfig;
    EXPECT_EQ(cards.GetMaxLevel(), 10);
    EXPECT_EQ(cards.GetCountForUpgrade(1), 2);
    // At the highest level there is nothing left to upgrade to, and -1 says so. Callers must not
    // take it for a number of copies.
    EXPECT_EQ(cards.GetCountForUpgrade(10), -1);
    EXPECT_EQ(cards.GetTotalCountForUpgrade(4), 10);
    EXPECT_EQ(cards.GetCountForAllUpgrades(), 104);
    EXPECT_DOUBLE_EQ(cards.GetFactor(StatType::UnitDamageMultiplier, Rarity::Common, 2), 1.08);
    // The gain is itself given as a factor: from 1.03 at level 1 to 1.08 at level 2 is 0.05, plus
    // 1 makes 1.05.
    EXPECT_DOUBLE_EQ(cards.GetNextFactorDelta(StatType::UnitDamageMultiplier, Rarity::Common, 1), 1.08 + 1 - 1.03);
}

} // namespace
