// Earnings views: what the player sees of the earnings: counters in battle, labels where an enemy fell, and the popup
// after the fight.

#include "ages/ages.h"
#include "app/game_mode.h"
#include "app/pool.h"
#include "app/translate.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/outcome.h"
#include "battle/food/food.h"
#include "config/age_config.h"
#include "config/event_configs.h"
#include "currency/battle_coins.h"
#include "currency/currencies.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "host/world/stronghold.h"
#include "stats/stat_tree.h"
#include "ui/button.h"
#include "ui/popup.h"
#include "ui/view.h"

namespace {

/// "Stardust earned" in an event that has money of its own, otherwise the text of this key.
std::string CollectedTitle(const GameContext& game, const GameEntity* event, std::string_view key)
{
    // Without an event the key decides. With one the key is ignored, and the event's own currency
    // name is put into a common sentence.
    if (!event) return Translate("General", key);
    return Translate("General", "XCollected",
                     game.eventConfigs()->GetInstanced(event->eventName()).EventCurrencyName.Text());
}

/// The coins, the gems and the relic shards of a battle.
class BattleCurrencyCacheUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        // Coins and gems hand over the pointer as it is, even null. The shards' view takes a
        // reference, so it is set up only when there is a cache.
        coins_->Init(FindBattleCache(game, CurrencyType::Coins), contexts());
        gems_->Init(FindBattleCache(game, CurrencyType::Gems), contexts());
        if (GameEntity* shards = FindBattleCache(game, CurrencyType::RelicShards))
            relicShards_->Init(*shards, contexts());

        // The title says what is counted, and then fades, so that the sky is free for the fight.
        constexpr float kTitleSeconds = 3, kFadeSeconds = 0.5f;
        title_->SetText(CollectedTitle(game, TryGetGameModeEventEntity(game, GameMode::EventStory), "CoinsCollected"));
        // The title is gone after 3.5 seconds: 3 at full strength and half a second of fading.
        host::FadeTo(*title_, 0, kFadeSeconds).After(kTitleSeconds);
    }
    host::Child<host::Text> title_{*this, "Title"};
    host::Child<CurrencyCacheWithParticlesView> coins_{*this, "CurrencyCacheView"};
    host::Child<CurrencyCacheWithParticlesView> gems_{*this, "GemCacheView"};
    host::Child<CurrencyWorldParticlesView> relicShards_{*this, "RelicShardsView"};
};

class DungeonCurrencyCacheUiView final : public UiPrismView {
    void Setup() override
    {
        // Dereferences without a check, because this view is created in reaction to a shard cache
        // joining the battle's caches.
        relicShards_->Init(*FindBattleCache(contexts().game, CurrencyType::RelicShards), contexts());
    }
    host::Child<CurrencyWorldParticlesView> relicShards_{*this, "RelicShardsView"};
};

/// Victory or defeat, what was earned, and the choice between taking it and doubling it with a video.
class BattleRewardsUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        // Asks for an event of any mode, whereas the counter in battle asks for the story event
        // alone.
        titleText_->SetText(CollectedTitle(game, TryGetGameModeEventEntity(game), "Collected"));
        // Read once, when the popup opens. The consolation has been added by then, so it is part
        // of the text.
        collectedCoinsText_->SetText(earnings());
        // Shows two digits, the same precision to which the payout rounds its factor, so that the
        // label and the paid amount agree.
        videoLabel_->SetText(
            Translate("General", "CollectX", FormatMultiplier(GetStatValue(game, {StatType::AdBoostMultiplier}), 2)));
        // Only requests the video. Nothing is multiplied or paid until the cache is claimed, and
        // the popup stays open here. The cache is looked up at the click, as it may be gone by
        // then.
        rewardedAdUiButton_->AddClickListener([&game] {
            if (GameEntity* coins = FindBattleCache(game, CurrencyType::Coins)) coins->isTryGetReward(true);
        });
        // Takes the amounts as they stand, without the video's factor.
        exitButton_->AddClickListener([this, &game] {
            entity().isDestroyed(true);
            CollectBattleRewards(game);
        });

        // Victory and defeat share one template, so each part is switched explicitly, and before
        // the animations below start on them.
        const bool won = game.isBattleWon();
        victory_->object().SetActive(won);
        rays_->SetActive(won);
        defeat_->SetActive(!won);
        ruin_->SetActive(!won);
        tip_->SetActive(!won);
        tipText_->SetText(Translate("General", "DefeatTip", InlineSprites::GetFoodInlineSprite(game)));
        if (won)
            Celebrate();
        else
            Mourn();
        constexpr float kFadeSeconds = 0.1f;
        group_->alpha = 0;
        host::FadeTo(*group_, 1, kFadeSeconds);
        // Who taps on VICTORY to go on hasn't seen the buttons yet. A video by mistake would cost him the most time.
        IgnoreFirstTaps(*group_, kBlinkSeconds);
        IgnoreFirstTaps(*video_, kGlanceSeconds);
    }

    std::string earnings() const
    {
        GameContext& game = contexts().game;
        std::string lines;
        for (const CurrencyType type : {CurrencyType::Coins, CurrencyType::RelicShards, CurrencyType::Skulls}) {
            const GameEntity* cache = FindBattleCache(game, type);
            // Skips what wasn't earned, and the break is added only between lines: 120 coins, no
            // shards and 3 skulls give two lines. Gems aren't in the list.
            if (!cache || cache->currencyCache() == 0) continue;
            if (!lines.empty()) lines += '\n';
            lines += FormatValue(game, cache->currencyCache(), type);
        }
        return lines;
    }

    void Celebrate()
    {
        const GameContext& game = contexts().game;
        // An index without a unit gets the same answer as a locked unit. The callback may outlive
        // this call, since it refers to the context's game and not to a local copy.
        victory_->Celebrate(GetCurrentPlayerAgeConfig(game), [&game](int32_t index) {
            const GameEntity* unit = game.GetEntityWithUnitProxy(index);
            return unit && !unit->isLocked();
        });
    }
    void Mourn()
    {
        constexpr float kSeconds = 0.5f;
        // Takes the picture from the player's current age, so the ruin looks like the stronghold
        // that was just lost.
        stronghold_->SetPicture(GetCurrentPlayerAgeConfig(contexts().game).BasePrefab, host::Side::Player);
        stronghold_->SetState(host::Stronghold::State::Destroyed);
        DropRibbon(*defeatRibbon_, kSeconds);
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Text> titleText_{*this, "TitleText"};
    host::Child<host::Text> collectedCoinsText_{*this, "CollectedCoinsText"};
    host::Child<host::Text> videoLabel_{*this, "RewardedAdUiButton/Label"};
    host::Child<PrismButton> rewardedAdUiButton_{*this, "RewardedAdUiButton"};
    // The same object as the button above, taken as a group so that its taps can be held back for
    // a time of its own, apart from the rest of the popup.
    host::Child<host::CanvasGroup> video_{*this, "RewardedAdUiButton"};
    host::Child<PrismButton> exitButton_{*this, "ExitButton"};
    host::Child<VictoryHead> victory_{*this, "Victory"};
    host::Child<host::Object> rays_{*this, "Rays"};
    host::Child<host::Object> defeat_{*this, "Defeat"};
    host::Child<host::Object> defeatRibbon_{*this, "Defeat/Ribbon"};
    host::Child<host::Object> ruin_{*this, "Ruin"};
    host::Child<host::Stronghold> stronghold_{*this, "Ruin/Stronghold"};
    host::Child<host::Object> tip_{*this, "Tip"};
    host::Child<host::Text> tipText_{*this, "Tip/Text"};
};

/// A line over the battlefield.
class RewardLabelView final : public host::Behaviour, public IPoolable {
public:
    // Pooling only switches the object on and off. A label returns with the scale and alpha of its
    // last use, so each movement must set both before it starts.
    void OnPoolEnter() override { object().SetActive(false); }
    void OnPoolExit() override { object().SetActive(true); }
    void Destroy() override { object().Destroy(); }

    host::Child<host::Text> label{*this, "Label"};
    host::Child<host::CanvasGroup> group{*this, "."};
};

/// Shows, where an enemy fell, what it left besides its coins.
class BattleRewardsView final : public GamePrismView {
    void Setup() override
    {
        // Hears the claim of any entity, caches and units included. Show sorts out those that have
        // no place or nothing to display.
        Listen<IAnyClaimListener>([this](const GameEntity& reward) { Show(reward); });
        // Built here and not with the view, because new labels become children of this view's
        // object.
        pool_.emplace(
            [this] { return host::Instantiate(*host::FindTemplate("RewardLabel"), &object()).get<RewardLabelView>(); });
    }
    void Cleanup() override
    {
        pool_->Cleanup();
        pool_.reset();
    }

    void Show(const GameEntity& reward)
    {
        // The place is where the unit fell, written to the reward when its death was handled.
        if (!reward.hasPosition()) return;
        const GameContext& game = contexts().game;
        host::Vec2 place = reward.position();
        // The movement is passed as a member function, so that placing and stacking are written
        // once. The lambda refers to locals of Show and must not be kept beyond it.
        const auto show = [&](const std::string& text, void (BattleRewardsView::*move)(RewardLabelView&)) {
            constexpr float kLineHeight = 0.6f;
            RewardLabelView& label = pool_->Pull();
            label.label->SetText(text);
            label.object().SetWorldPosition(place);
            (this->*move)(label);
            // Stacks the labels of one reward: with food and a skull, the food stands at the place
            // of the fall and the skull 0.6 above it.
            place.y += kLineHeight;
        };
        const auto showIcon = [&](CurrencyType type) {
            // A reward without a count stands for one piece.
            const int32_t count = reward.countOr(1);
            show(FormatValue(game, count, type), &BattleRewardsView::FlyUp);
        };
        // The tests don't exclude each other; one reward may bring several labels.
        if (reward.hasFoodReward()) show(FormatFood(game, reward.foodReward()), &BattleRewardsView::Pulse);
        if (reward.isMultiGoldOnDeath())
            show(InlineSprites::GetCoinInlineSprite(game) + "x2", &BattleRewardsView::Pulse);
        if (reward.isSkull()) showIcon(CurrencyType::Skulls);
        if (reward.isRelicShards()) showIcon(CurrencyType::RelicShards);
        // Gems headed for the battle's cache get no label, and neither do gems without a reward
        // type.
        if (reward.hasCurrencyType(CurrencyType::Gems) && reward.hasRewardType() &&
            reward.rewardType() != RewardType::BattleCurrencyCached)
            showIcon(CurrencyType::Gems);
    }

    // Swells to 1.2 and back in 0.4 seconds. With the pause and the fading in FadeOut, the label
    // is busy for 1.4 seconds.
    void Pulse(RewardLabelView& label)
    {
        constexpr float kText = 0.0155f, kLarge = 1.2f, kSeconds = 0.2f;
        label.label->object().SetScale(kText);
        label.object().SetScale(1);
        label.group->alpha = 1;
        FadeOut(label, host::Sequence(label.object())
                           .Append(host::ScaleTo(label.object(), kLarge, kSeconds))
                           .Append(host::ScaleTo(label.object(), 1, kSeconds)));
    }
    void FlyUp(RewardLabelView& label)
    {
        constexpr float kText = 0.011f, kLarge = 1.9f, kAppears = 0.3f, kRise = 3.25f, kRises = 0.5f, kShakes = 1;
        host::Object& object = label.object();
        label.label->object().SetScale(kText); // like the numbers of the blows, and not over the next fighter
        object.SetScale(0);
        label.group->alpha = 0;
        // Growing, appearing and rising run alongside the shaking: full size after 0.3 seconds,
        // top after 0.5. The target is reckoned from the current height, so the label must be
        // placed first; from a height of 2 it rises to 5.25.
        FadeOut(label, host::Sequence(object)
                           .Append(host::ShakeRotation(object, kShakes, {.strength = 90}))
                           .Join(host::ScaleTo(object, kLarge, kAppears))
                           .Join(host::FadeTo(*label.group, 1, kAppears))
                           .Join(host::MoveYTo(object, object.position().y + kRise, kRises)));
    }
    void FadeOut(RewardLabelView& label, host::Sequence shown)
    {
        constexpr float kHeld = 0.5f, kFades = 0.5f;
        // The label goes back to the pool only at the end, when it is invisible. Returned earlier,
        // it could be pulled for another reward while this sequence still moves it.
        shown.Wait(kHeld).Append(host::FadeTo(*label.group, 0, kFades)).Call([this, &label] { pool_->Push(label); });
    }

    // Empty outside the time between Setup and Cleanup, so nothing may be shown before or after.
    std::optional<Pool<RewardLabelView>> pool_;
};

HOST_BEHAVIOUR(BattleCurrencyCacheUiView);
HOST_BEHAVIOUR(DungeonCurrencyCacheUiView);
HOST_BEHAVIOUR(BattleRewardsUiView);
HOST_BEHAVIOUR(RewardLabelView);
HOST_BEHAVIOUR(BattleRewardsView);

} // namespace
