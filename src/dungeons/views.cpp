// Dungeon views: the cards of the dungeon screen, and the windows with more about each dungeon. All show the dungeon
// that their interface entity refers to.

#include "ages/age_picture.h"
#include "app/text_key.h"
#include "app/translate.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle.h"
#include "battle/flow/outcome.h"
#include "collections/companions/companions.h"
#include "config/companions_config.h"
#include "config/dungeons_config.h"
#include "currency/currencies.h"
#include "currency/inline_sprites.h"
#include "dungeons/dungeons.h"
#include "gacha/odds.h"
#include "host/errors.h"
#include "host/language/texts.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "savegame/records/battle.h"
#include "ui/button.h"
#include "ui/step_button.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

constexpr host::Color kCanEnter = host::Color::Hex(0x3F7BFF);
constexpr host::Color kCantEnter = host::Color::Hex(0x42495B);

// The base of the views that belong to one dungeon. The interface entity must already hold its
// `GameEntityRef` when a view is set up, since `dungeon()` follows it without a check.
class DungeonView : public UiPrismView {
protected:
    GameEntity& dungeon() const { return *entity().gameEntityRef().get(); }
    DungeonType type() const { return dungeon().dungeonProxy(); }
};

std::string LevelText(int32_t level)
{
    // Levels start at 1, so one is taken off before dividing and added back after. Level 1 gives
    // "1 - 1", level `kLevelsPerAge` is the last of the first age, and the level after it gives "2
    // - 1".
    return host::Format("{0} - {1}", (level - 1) / kLevelsPerAge + 1, (level - 1) % kLevelsPerAge + 1);
}

// ---- Entering

/// The icon of what pays the entry.
std::string GetInlineText(DungeonEnterType type, DungeonType dungeon)
{
    switch (type) {
    case DungeonEnterType::Key:
        return InlineSprites::GetDungeonKeyIcon(dungeon);
    case DungeonEnterType::Video:
        return InlineSprites::Video;
    }
    // Reached only by a value that is neither of the two enumerators. A new enter type needs a
    // case above.
    throw host::ArgumentOutOfRangeError("type");
}

// Holds both ways in, of which one is visible at a time. The key button claims the entry directly,
// while the video button only asks for the reward and leaves `Claim` to be set elsewhere.
class DungeonEnterButtonUiView final : public DungeonView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            dungeon().isClaim(true);
            // Closes the view that holds the button, whether or not a battle follows.
            entity().isOpen(false);
        });
        adButton_->AddClickListener([this] {
            dungeon().isTryGetReward(true);
            entity().isOpen(false);
        });
        Watch<ICountListener>(dungeon(), [this] { Update(); });
    }
    void Update()
    {
        // The listener is on `Count` alone, so a new enter type is picked up together with the
        // next count.
        const bool byVideo = dungeon().dungeonEnterType() == DungeonEnterType::Video;
        // With no keys left the button stays in view but can't be pressed.
        button_->SetInteractable(dungeon().count() > 0);
        button_->object().SetActive(!byVideo);
        adButton_->object().SetActive(byVideo);
    }
    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<PrismButton> adButton_{*this, "AdButton"};
};

/// The key or the video with what is left of them: "2/2".
class DungeonEnterCostUiView final : public DungeonView {
    // Fills the labels of both buttons with the same texts, so it needn't know which one
    // `DungeonEnterButtonUiView` is showing.
    void Setup() override
    {
        Watch<ICountListener>(dungeon(), [this] { Update(); });
    }
    void Update()
    {
        const std::string icon = GetInlineText(dungeon().dungeonEnterType(), type());
        const std::string count = host::Format("{0}/{1}", dungeon().count(), dungeon().maxCount());
        for (host::Text* text : {icon_.get(), adIcon_.get()}) text->SetText(icon);
        for (host::Text* text : {count_.get(), adCount_.get()}) text->SetText(count);
        // The colour follows the same count that decides whether the key button can be pressed.
        buttonImage_->color = dungeon().count() != 0 ? kCanEnter : kCantEnter;
    }
    host::Child<host::Text> icon_{*this, "Button/Icon"};
    host::Child<host::Text> count_{*this, "Button/Count"};
    host::Child<host::Text> adIcon_{*this, "AdButton/Icon"};
    host::Child<host::Text> adCount_{*this, "AdButton/Count"};
    host::Child<host::Graphic> buttonImage_{*this, "Button/Face"};
};

/// Lets the player choose a level that was won before.
class DungeonSelectorUiView final : public DungeonView {
    void Setup() override
    {
        previous_->AddClickListener([this] { Select(-1); });
        next_->AddClickListener([this] { Select(1); });
        Watch<ILevelListener>(dungeon(), [this] { Update(); });
    }

    // The clamp keeps the choice between 1 and the highest level: a step forward at level 3 of 3
    // gives 3 again. The new `Level` is then saved by the systems that react to it, which also set
    // the count of defeats back to zero.
    void Select(int32_t step) { dungeon().ReplaceLevel(std::clamp(dungeon().level() + step, 1, dungeon().maxLevel())); }
    void Update()
    {
        const int32_t level = dungeon().level(), max = dungeon().maxLevel();
        // With a single level there is nothing to choose, so both arrows disappear. Otherwise they
        // stay, and the one at its end becomes unusable.
        previous_->object().SetActive(max != 1);
        next_->object().SetActive(max != 1);
        previous_.SetUsable(level > 1);
        next_.SetUsable(level < max);
        // Tells the player beforehand which way `DungeonEnterSystem` will take: a win at once or a
        // fight. It can differ between levels, so it is asked anew on each change.
        const std::string_view key = IsWonAtOnce(dungeon()) ? "Boosts/AutoComplete" : "General/Enter";
        for (host::Text* text : {buttonText_.get(), adButtonText_.get()}) text->SetKey(std::string(key));
    }

    StepButton previous_{*this, "PreviousButton"};
    StepButton next_{*this, "NextButton"};
    host::Child<host::Text> buttonText_{*this, "Button/Label"};
    host::Child<host::Text> adButtonText_{*this, "AdButton/Label"};
};

/// Points to the easier levels after some defeats. Those of a story can't be played again.
class DungeonButtonLoseAnimUiView final : public DungeonView {
    void Setup() override
    {
        constexpr float kWay = 20, kSeconds = 0.1f;
        // The first defeat shows nothing; the second one on the same level starts the hint. This
        // is checked only when the view is set up.
        if (type() == DungeonType::Stories || dungeon().dungeonSavegame()->FailsCount <= 1) return;
        // The same button also steps the level down in `DungeonSelectorUiView`, so the hint ends
        // once it has been followed.
        button_->AddClickListener([this] { swing_.Kill(); });
        // The target is reckoned from the arrow's place at setup: it swings 20 units to the left
        // and back, a tenth of a second each way, without end.
        swing_ = host::SlideXTo(*arrow_, arrow_->anchoredPosition().x - kWay, kSeconds)
                     .Repeat(host::kEndless, host::Loop::BackAndForth);
    }

    host::Child<host::Object> arrow_{*this, "PreviousButton/Content"}; // its icon gets a place only with the layout
    host::Child<PrismButton> button_{*this, "PreviousButton"};
    Motion swing_;
};

/// In the panel that opens after a defeat, the tip about the companion takes the place of the description. The battle's
/// session still lasts until the end of that frame.
class DungeonDefeatTipUiView final : public DungeonView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        // Opened from the home screen, the panel has no dungeon battle behind it and keeps its
        // usual description, as it does after a win.
        if (!IsDungeonBattle(game) || game.isBattleWon()) return;
        // Without a tip, the description stays as well.
        if (const CompanionTip tip = GetCompanionTip(game); !tip.text.empty()) description_->SetText(tip.text);
    }
    host::Child<host::Text> description_{*this, "Description"};
};

// ---- What it is

class DungeonLevelView final : public DungeonView {
    void Setup() override
    {
        // Some layouts have no such label, so the optional child is tested first.
        if (levelNameLabel_) levelNameLabel_->SetText(GetLevelText(type()));
        // The number and the mark of the last level change together whenever another level is
        // chosen.
        Watch<ILevelListener>(dungeon(), [this] {
            levelLabel_->SetText(LevelText(dungeon().level()));
            lastLevel_->SetActive(IsLastLevel(dungeon()));
        });
    }

    host::Child<host::Text> levelNameLabel_{*this, "LevelNameLabel", host::kOptional};
    host::Child<host::Text> levelLabel_{*this, "LevelLabel"};
    host::Child<host::Object> lastLevel_{*this, "LastLevel"};
};

class DungeonTypeTextUiView final : public DungeonView {
    void Setup() override { dungeonTypeText_->SetText(GetDungeonText(type())); }
    host::Child<host::Text> dungeonTypeText_{*this, "DungeonTypeText"};
};

class DungeonEntryLockView final : public DungeonView {
    void Setup() override
    {
        // Read once at setup; a dungeon that is unlocked while the view is open shows it only when
        // the view is set up again.
        const bool isLocked = dungeon().isLocked();
        lockedObjects_->SetActive(isLocked);
        unlockedObjects_->SetActive(!isLocked);
        // Ages are counted from 0 but shown from 1: an `Age` of 2 reads as 3. A dungeon without an
        // age condition is explained by its timeline instead.
        unlockText_->SetText(dungeon().hasAgeReachedUnlock()
                                 ? Translate("Timelines", "AgeX", dungeon().ageReachedUnlock().Age + 1)
                                 : Unlocks::GetTimeLineUnlockText(dungeon()));
    }
    host::Child<host::Object> lockedObjects_{*this, "LockedObjects"};
    host::Child<host::Object> unlockedObjects_{*this, "UnlockedObjects"};
    host::Child<host::Text> unlockText_{*this, "UnlockText"};
};

class OpenDungeonDetailsUiView final : public DungeonView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenDungeonDetailsView(contexts().ui, dungeon()); });
    }
    host::Child<PrismButton> button_{*this, "DetailsButton"};
};

// ---- What it pays

/// "Reward" after the icons of all that there is.
class DungeonEntryTitleUiView final : public DungeonView {
    void Setup() override
    {
        Watch<IDungeonRewardsListener>(dungeon(), [this] { Update(); });
    }
    void Update()
    {
        std::string title;
        for (const GameEntityRef& reward : dungeon().dungeonRewards()) {
            // References can be empty once a reward is destroyed, and a reward without a type has
            // no icon to show.
            if (!reward || !reward->hasRewardType()) continue;
            // A currency decides the icon first; the chest is only for companion items without
            // one.
            if (reward->hasCurrencyType())
                title += InlineSprites::GetDefaultInlineSprite(reward->currencyType());
            else if (reward->rewardType() == RewardType::CompanionItems)
                title += InlineSprites::Inline("bosses_chest");
        }
        titleText_->SetText(title + " " + localizedTitle_.Text());
    }
    // Binds the title's text under this name in the view's data, so the name must match what is
    // stored there.
    void Describe(host::Fields& fields) override { fields("LocalizedTitle", localizedTitle_); }

    host::Child<host::Text> titleText_{*this, "RewardTitle"};
    TextKey localizedTitle_;
};

class DungeonCurrencyRewardUiView final : public DungeonView {
    void Setup() override
    {
        Watch<IDungeonRewardsListener>(dungeon(), [this] { Update(); });
    }
    void Update()
    {
        const GameContext& game = contexts().game;
        std::string text;
        // Joins all currency rewards into one text, each as its icon followed by a smaller amount.
        // Companion items are passed over here.
        for (const GameEntityRef& reward : dungeon().dungeonRewards())
            if (reward && reward->rewardType() == RewardType::Currency)
                text += InlineSprites::GetInlineSprite(game, reward->currencyType()) + "<size=80%>" +
                        FormatValue(game, reward->rewardAmount(), reward->currencyType(), false);
        rewardText_->SetText(text);
        rewardText_->object().SetActive(!text.empty()); // a boss's loot stands beside it, or alone
    }
    host::Child<host::Text> rewardText_{*this, "RewardText"};
};

class BossDropCountUiView final : public DungeonView {
    void Setup() override
    {
        Watch<ILevelListener>(dungeon(), [this] {
            // The number of items comes from the row of the chosen level, so it is looked up again
            // whenever the level changes.
            const auto& sheet = contexts().game.companionsConfig()->CompanionItemSummoningSheetConfig;
            rewardText_->SetText(Translate("Dungeons", "DropsItems", RowOf(sheet, dungeon().level()).DropCount));
        });
    }
    host::Child<host::Text> rewardText_{*this, "DropText"};
};

// ---- Stories

/// Each story is won once, step by step: only the last one can be played.
class StoryDungeonSelectionUiView final : public DungeonView {
    void Setup() override
    {
        Watch<ILevelListener>(dungeon(), [this] { Update(); });
    }
    void Update()
    {
        // Takes no level as an argument: the current story is worked out from the game's state.
        const StoriesContainer& story = GetCurrentStoriesBracketConfig(contexts().game);
        // The same class serves layouts with and without the name, description and picture, hence
        // the tests.
        if (storyName_) storyName_->SetText(story.Name.Text());
        if (description_) description_->SetText(story.Description.Text());
        if (icon_) icon_->Show(*story.PlayerAge);
        // At level 2 with 3 as the highest, the story counts as complete: the button and the
        // rewards give way to the text. At level 3 it is the other way round.
        const bool isNew = dungeon().level() == dungeon().maxLevel();
        enterButton_->SetActive(isNew);
        rewards_->SetActive(isNew);
        completeText_->SetActive(!isNew);
    }
    host::Child<host::Text> storyName_{*this, "StoryName", host::kOptional};
    host::Child<host::Text> description_{*this, "Description", host::kOptional};
    host::Child<AgePicture> icon_{*this, "StoryIcon", host::kOptional};
    host::Child<host::Object> enterButton_{*this, "EnterButton"};
    host::Child<host::Object> completeText_{*this, "CompleteText"};
    host::Child<host::Object> rewards_{*this, "Rewards"};
};

// ---- The treasure of a boss

class BossSummonLevelInfoOpenUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, "BossSummonLevelInfoUiView"); });
    }
    host::Child<PrismButton> button_{*this, "InfoButton"};
};

/// How likely each rarity is at the chosen level.
class BossSummonLevelInfoUiView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        // This view has no dungeon of its own to refer to, so it looks the bosses up and shows the
        // level chosen there.
        const int32_t level = game.GetEntityWithDungeonProxy(DungeonType::Bosses)->level();
        level_->SetText(Translate("General", "Level", level));
        // Splits the level as `LevelText` does, into the age and the place within it, both counted
        // from 1.
        title_->SetText(
            Translate("Dungeons", "DropsRates", (level - 1) / kLevelsPerAge + 1, (level - 1) % kLevelsPerAge + 1));
        // A copy, because rows are added below and the config has to stay as it is.
        auto odds = RowOf(game.companionsConfig()->CompanionItemSummoningSheetConfig, level).Percentages;
        // The config may leave out rarities that can't drop. If it lists only Common and Rare,
        // Epic and Legendary are added with 0, so that all four always have a row.
        for (const Rarity rarity : {Rarity::Common, Rarity::Rare, Rarity::Epic, Rarity::Legendary})
            if (std::ranges::count(odds, rarity, &RarityPercentage::Rarity) == 0) odds.push_back({rarity, 0});
        ShowOdds(*parent_, "dungeons/odds_row", odds);
    }
    host::Child<host::Text> level_{*this, "Level"};
    host::Child<host::Text> title_{*this, "Title"};
    host::Child<host::Object> parent_{*this, "Parent"};
};

// ---- The end

class DungeonEndUiView final : public UiPrismView {
    void Setup() override
    {
        // The type comes from the session, which therefore has to last while this view is being
        // set up.
        const DungeonType type = contexts().game.battleSessionEntity()->dungeonType();
        titleText_->SetText(GetDungeonText(type));
        // Shows the rewards that are still attached to the dungeon. The win is paid only after the
        // view has closed.
        ShowPrizes(Collected(*contexts().game.GetEntityWithDungeonProxy(type)));
        Celebrate(type);
        // Closing is what ends the battle: `DungeonBattleSessionEndSystem` reacts to it and ends
        // the session.
        exitButton_->AddClickListener([this] { entity().isOpen(false); });
    }
    void Celebrate(DungeonType type)
    {
        constexpr float kBounceSeconds = 0.4f;
        // The child is found by the enumerator's name, so each dungeon type needs a child called
        // the same, such as "Stories".
        host::Object& treasure = object().GetChild(host::EnumName(type));
        treasure.SetActive(true);
        victory_->Celebrate(GetDungeonPlayerAgeConfig(contexts().game, type));
        host::Object& prizes = collectedCoinsText_->object();
        // Starts from nothing so that the prizes spring up; the easing goes a little beyond full
        // size before it settles.
        prizes.SetScale(0);
        host::ScaleTo(prizes, 1, kBounceSeconds).With(host::Ease::OutBack);
    }
    /// A single prize is large; several are shown in pairs.
    void ShowPrizes(const std::vector<std::string>& prizes)
    {
        constexpr float kSizeInPairs = 94;
        std::string lines = "<line-height=115%>"; // else the icons of two lines would touch
        for (size_t i = 0; i < prizes.size(); ++i) {
            // Nothing comes before the first prize, a gap before each second one of a pair and a
            // line break before each new pair. Five prizes give lines of two, two and one.
            if (i > 0) lines += i % 2 == 0 ? "\n" : "   ";
            lines += prizes[i];
        }
        // Only lowers the limit for several prizes; a single one keeps the size of the layout.
        if (prizes.size() > 1) collectedCoinsText_->SetMaxSize(kSizeInPairs);
        collectedCoinsText_->SetText(lines);
    }
    // Puts together what the dungeon pays for the win and what was gathered in the battle itself,
    // one text for each prize and in that order.
    std::vector<std::string> Collected(const GameEntity& dungeon) const
    {
        GameContext& game = contexts().game;
        std::vector<std::string> prizes;
        for (const GameEntityRef& reward : dungeon.dungeonRewards()) {
            if (reward && reward->rewardType() == RewardType::Currency)
                prizes.push_back(FormatValue(game, reward->rewardAmount(), reward->currencyType()));
            if (reward && reward->rewardType() == RewardType::CompanionItems)
                prizes.push_back(host::Format("<sprite name=bosses_chest> {0}", reward->rewardAmount()));
        }
        for (const GameEntity& cache :
             game.GetGroup(ecs::AllOf(GameMatcher::ActiveBattleReward(), GameMatcher::CurrencyCache()))) {
            // A currency of which nothing was gathered would otherwise show up as a prize of zero.
            if (cache.currencyCache() != 0)
                prizes.push_back(FormatValue(game, cache.currencyCache(), cache.currencyType()));
        }
        return prizes;
    }
    host::Child<host::Text> titleText_{*this, "TitleText"};
    host::Child<VictoryHead> victory_{*this, "Victory"};
    host::Child<host::Text> collectedCoinsText_{*this, "CollectedCoinsText"};
    host::Child<PrismButton> exitButton_{*this, "ExitButton"};
};

// Each view that can stand on a prefab has its line here; `DungeonView` has none, as it is only a
// base.
HOST_BEHAVIOUR(DungeonEnterButtonUiView);
HOST_BEHAVIOUR(DungeonEnterCostUiView);
HOST_BEHAVIOUR(DungeonSelectorUiView);
HOST_BEHAVIOUR(DungeonButtonLoseAnimUiView);
HOST_BEHAVIOUR(DungeonDefeatTipUiView);
HOST_BEHAVIOUR(DungeonLevelView);
HOST_BEHAVIOUR(DungeonTypeTextUiView);
HOST_BEHAVIOUR(DungeonEntryLockView);
HOST_BEHAVIOUR(OpenDungeonDetailsUiView);
HOST_BEHAVIOUR(DungeonEntryTitleUiView);
HOST_BEHAVIOUR(DungeonCurrencyRewardUiView);
HOST_BEHAVIOUR(BossDropCountUiView);
HOST_BEHAVIOUR(StoryDungeonSelectionUiView);
HOST_BEHAVIOUR(BossSummonLevelInfoOpenUiView);
HOST_BEHAVIOUR(BossSummonLevelInfoUiView);
HOST_BEHAVIOUR(DungeonEndUiView);

} // namespace
