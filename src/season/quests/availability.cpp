/*
 * Works out which quest types the player can still finish, and draws one of them by weight.
 * Candidates goes through a fixed list of tests: some types are tried at once, some need a
 * feature, a skill or a stat, and those with a limited supply compare it with their highest
 * target. Whatever passes ends in Try, which has the last word on group and difficulty.
 * SelectNextQuestType then walks the resulting list with a running sum of weights. Both steps
 * collect their reasoning in a Reasons object, which logs it when it is destroyed.
 */
#include "season/quests/availability.h"

#include "app/feature_names.h"
#include "collections/cards/card_draws.h"
#include "collections/cards/cards.h"
#include "config/active_skills_config.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/quests_config.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/random.h"
#include "savegame/records/savegame.h"
#include "skills/collection/skill_draws.h"
#include "stats/stat_tree.h"
#include "unlocks/unlocks.h"

namespace {

using host::EnumName;

/// The log entry that explains how a quest was chosen.
class Reasons {
public:
    explicit Reasons(std::string title) : text_(std::move(title)) {}
    // Logging on destruction gives one entry for each call, whichever return ends it.
    ~Reasons() { host::log().Info(text_); }

    void Append(std::string_view pattern, const auto&... values) { text_ += host::Format(pattern, values...); }
    void Line(std::string_view pattern, const auto&... values) { text_ += "\n  " + host::Format(pattern, values...); }
    void Paragraph(std::string_view pattern, const auto&... values)
    {
        text_ += "\n";
        Line(pattern, values...);
    }

private:
    std::string text_;
};

const char* TextOf(bool answer) { return answer ? "True" : "False"; }

class Candidates {
public:
    // Keeps references to the game and to the taken groups, so an instance must not outlive the
    // call that it was made for.
    Candidates(GameContext& game, int32_t daysLeft, QuestDifficulty difficulty, const QuestGroups& taken)
        : game_(game),
          daysLeft_(daysLeft),
          difficulty_(difficulty),
          taken_(taken),
          why_(host::Format("GetAvailableQuestTypes eventDaysLeft: {0}, target difficulty: {1}", daysLeft,
                            EnumName(difficulty)))
    {}

    std::vector<QuestType> List()
    {
        using enum QuestType;
        // Nothing limits these types here, so only their group or a lacking target can rule them
        // out.
        for (QuestType type :
             {Evolve, Timeline, PlayBattles, DefeatEnemies, EnemyWaves, UnlockUnits, GetGems, DailyTasks})
            Try(type);
        why_.Paragraph("BattlesDifferentDays daysLeft: {0}", daysLeft_);
        // At most one day counts for each day left: with 3 days left and a highest target of 4,
        // the type is left out.
        TryWithin(BattlesDifferentDays, daysLeft_);
        const int32_t cards = RemainingCardsToSummon(game_);
        why_.Paragraph("RemainingCardsToSummon: {0}", cards);
        TryWithin(GetCards, cards);
        TryDungeons();
        if (HasChance(StatType::CriticalChance)) Try(CriticalAttacks);
        if (HasChance(StatType::BlockChance)) Try(BlockAttacks);
        if (IsUnlocked(Features::Companions)) Try(UseCompanion);
        if (IsUnlocked(Features::Skills)) {
            Try(UseSkill);
            const int32_t skills = RemainingSkillsToSummon(game_, false);
            why_.Paragraph("RemainingSkillsToSummon: {0}", skills);
            TryWithin(GetSkills, skills);
        }
        if (IsUnlocked(Features::Missions)) Try(CompanionMission);
        TryCardLevels();
        TrySkillLevels();
        TryItemLevels();
        TryWith(UseSkillFreeze, ActiveSkill::Freeze);
        TryWith(UseSkillPush, ActiveSkill::Push);
        TryWith(UseSkillNecro, ActiveSkill::Necromancy);
        TryWith(UseSkillPossess, ActiveSkill::Possess);
        TryWith(UseSkillMissile, ActiveSkill::PredatorMissile);
        TryWith(UseSkillVengeance, ActiveSkill::Vengeance);
        TryWith(UseSkillMines, ActiveSkill::Mines);
        return types_;
    }

private:
    void Try(QuestType type)
    {
        const QuestConfig& config = GetQuestConfig(type);
        // Quests without a group can share a day, because QuestDraw does not put an empty group
        // into this set.
        if (taken_.contains(config.QuestGroupId))
            return why_.Line("Batch groups already contains a quest for group {0}, skipping {1}", config.QuestGroupId,
                             EnumName(type));
        if (!config.Find(difficulty_))
            return why_.Line("No quest targets for difficulty {0} found, skipping {1}", EnumName(difficulty_),
                             EnumName(type));
        why_.Line("Adding quest type: {0}", EnumName(type));
        types_.push_back(type);
    }

    const QuestTarget* Target(QuestType type)
    {
        // Null when the type has no target at this difficulty. The reason is appended to the line
        // of the log that was begun last.
        const QuestTarget* target = GetQuestConfig(type).Find(difficulty_);
        if (!target) why_.Append(", no {0} target for difficulty {1} found", EnumName(type), EnumName(difficulty_));
        return target;
    }
    /// Adds the type when even its highest target is `possible`.
    void TryWithin(QuestType type, int32_t possible)
    {
        const QuestTarget* target = Target(type);
        if (!target) return;
        why_.Append(", target max: {0}", target->TargetMax);
        // The target is drawn later and may turn out to be the highest, so the supply must cover
        // that one. With targets from 10 to 15 and 12 cards left, the type is dropped, although a
        // target of 10 would have been possible.
        if (possible >= target->TargetMax) Try(type);
    }

    void TryDungeons()
    {
        constexpr int32_t kEntriesADay = 4; // two keys and two videos
        int32_t entries = 0;
        // Two open dungeons and 3 days left make 2 * 4 * 3 = 24 entries. The third key of the pass
        // is not counted, which keeps the estimate on the low side for its owners. Without an open
        // dungeon the supply is 0.
        for (const char* dungeon : {Features::ZombieDungeon, Features::StoryDungeon, Features::BossDungeon})
            if (IsFeatureUnlocked(game_, dungeon)) entries += kEntriesADay;
        why_.Paragraph("PlayDungeons availableDungeonsPerDay: {0}, total til end of event: {1}", entries,
                       entries * daysLeft_);
        TryWithin(QuestType::PlayDungeons, entries * daysLeft_);
    }

    bool HasChance(StatType stat)
    {
        // For the comparison the float is widened to about 1.02999997, so a multiplier of exactly
        // 1.03 in double precision still passes.
        constexpr float kLeast = 1.03f;
        const double multiplier = GetTotalMultiplier(game_, {stat});
        why_.Paragraph("{0} is: {1}", EnumName(stat), multiplier);
        return multiplier >= kLeast;
    }

    bool IsUnlocked(const char* feature)
    {
        const bool isUnlocked = IsFeatureUnlocked(game_, feature);
        why_.Paragraph("{0} unlocked: {1}", feature, TextOf(isUnlocked));
        return isUnlocked;
    }

    void TryWith(QuestType type, ActiveSkill skill)
    {
        // Only a skill that the player has now counts. One that could still be drawn during the
        // season does not make the quest possible.
        const bool isOwned = game_.GetEntityWithActiveSkillProxy(skill);
        why_.Paragraph("Skill {0} owned: {1}", EnumName(skill), TextOf(isOwned));
        if (isOwned) Try(type);
    }

    /// Levels that can still be gained, and what the log calls them.
    struct Levels {
        int32_t count;
        std::string_view name;
    };
    // Adds up what can be gained on things yet to be found and on those already owned. With a
    // highest target of 50, 30 levels on the first and 25 on the second make 55, and the type is
    // tried. The owned part is only logged when the first does not suffice alone.
    void TryLevels(QuestType type, Levels notOwned, Levels owned)
    {
        const QuestTarget* target = Target(type);
        if (!target) return;
        why_.Paragraph("{0}: target max: {1}", EnumName(type), target->TargetMax);
        why_.Line("{0}: {1}", notOwned.name, notOwned.count);
        if (notOwned.count < target->TargetMax) why_.Line("{0}: {1}", owned.name, owned.count);
        if (notOwned.count + owned.count >= target->TargetMax) Try(type);
    }

    void TryCardLevels()
    {
        const CardCollectionConfig& config = *game_.cardCollectionConfig();
        const int32_t maxLevel = config.CardUpgradeConfig.GetMaxLevel();
        int32_t missing = 0, levels = 0;
        for (const CardData& data : config.CardDataList) {
            // Ultimate cards count neither as missing nor as levels to gain, so they cannot make a
            // target look reachable.
            if (data.Rarity == Rarity::Ultimate) continue;
            const GameEntity* card = GetCardEntity(game_, data.Type);
            if (card)
                levels += maxLevel - card->level();
            else
                ++missing;
        }
        // A missing card counts with all its levels. With a maximum of 10, three missing cards and
        // one at level 7 give 30 and 3.
        TryLevels(QuestType::LevelCards, {missing * maxLevel, "RemainingCardLevel by not owning cards"},
                  {levels, "RemainingCardLevel by maxLevel-cardLevel"});
    }

    void TrySkillLevels()
    {
        if (!IsFeatureUnlocked(game_, Features::Skills)) return why_.Paragraph("LevelSkills: Feature locked!");
        const ActiveSkillsConfig& config = *game_.activeSkillsConfig();
        const int32_t maxLevel = config.SkillUpgradeConfig.GetMaxLevel();
        const auto ascensions = int32_t(config.SkillUpgradeConfig.AscensionCosts.size());
        // Starts with every configured skill and takes one off for each that is owned, so what
        // remains after the loop is the number of missing ones.
        int32_t missing = int32_t(config.ActiveSkills.size()), levels = 0;
        for (const GameEntity& skill : game_.GetGroup(GameMatcher::ActiveSkillProxy())) {
            --missing;
            // Each ascension still to come brings a full run of levels. With a maximum of 20 and 3
            // ascensions, a skill at level 5 that has ascended once gives 15 + 2 * 20 = 55.
            levels += maxLevel - skill.level() + (ascensions - skill.ascensionLevelOr(0)) * maxLevel;
        }
        TryLevels(QuestType::LevelSkills, {ascensions * maxLevel * missing, "RemainingSkillLevel by not owning skills"},
                  {levels, "RemainingSkillLevel by 'maxLevel - x.level.Value + "
                           "(ascensionCount - x.ascensionLevel.Value) * maxLevel'"});
    }

    void TryItemLevels()
    {
        if (!IsFeatureUnlocked(game_, Features::Companions))
            return why_.Paragraph("LevelItems: Companions feature locked!");
        const CompanionsConfig& config = *game_.companionsConfig();
        const int32_t maxLevel = config.CompanionUpgradeConfig.GetMaxLevel();
        int32_t missing = int32_t(config.ItemData.size()), levels = 0;
        // In a story there are only their records.
        for (const auto& item : game_.gameSavegame()->CompanionSavegame.CompanionItemSavegames) {
            // A record of an item that the config does not know must not lower the number of
            // missing ones, which was counted from the config.
            if (!config.FindItem(item->ItemId)) continue;
            --missing;
            // A level above the maximum adds 0, as a negative number would eat into the levels of
            // other items.
            levels += std::max(maxLevel - item->Level, 0);
        }
        TryLevels(QuestType::LevelItems, {maxLevel * missing, "RemainingItemLevel by not owning items"},
                  {levels, "RemainingCardLevel by maxLevel-itemLevel"});
    }

    GameContext& game_;
    const int32_t daysLeft_;
    const QuestDifficulty difficulty_;
    const QuestGroups& taken_;
    Reasons why_;
    std::vector<QuestType> types_;
};

} // namespace

std::vector<QuestType> GetAvailableQuestTypes(GameContext& game, int32_t daysLeft, QuestDifficulty difficulty,
                                              const QuestGroups& taken)
{
    return Candidates(game, daysLeft, difficulty, taken).List();
}

QuestType SelectNextQuestType(std::span<const QuestType> available)
{
    Reasons why("SelectNextQuestType! All available quest types:");
    if (available.empty()) {
        why.Line("No available quest types, defaulting to PlayBattles");
        return QuestType::PlayBattles;
    }
    int32_t total = 0;
    for (QuestType type : available) {
        why.Line("- {0}", EnumName(type));
        total += GetQuestConfig(type).Weight;
    }
    // The upper bound is not drawn. Weights of 5, 3 and 2 give a total of 10 and draws from 0 to
    // 9: the first type gets 0 to 4, the second 5 to 7 and the third 8 and 9.
    const int32_t draw = host::random().Range(0, total);
    why.Line("total wright: {0}, selected Value: {1}", total, draw);
    int32_t sum = 0;
    for (size_t i = 0; i < available.size(); ++i) {
        sum += GetQuestConfig(available[i]).Weight;
        // On a draw of 5 the first sum, 5, is passed over and the second, 8, is taken. A type of
        // weight 0 does not raise the sum and so cannot be chosen.
        if (sum <= draw) continue;
        why.Line("quest index: {0}, current Value: {1}, selected type: {2}", i, sum, EnumName(available[i]));
        return available[i];
    }
    why.Line("No quest type selected, defaulting to PlayBattles. This should not happen!");
    return QuestType::PlayBattles;
}
