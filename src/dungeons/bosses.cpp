/*
 * Runs the boss dungeon from its reward to the return to the menu. A start request for this
 * dungeon creates the base, and once the battle is active the boss is spawned with strength taken
 * from the dungeon's level and the battle speed, together with a health bar that follows its hit
 * points. The treasure is prepared beforehand and rebuilt when the level, the age or the state of
 * companion summoning changes. After a win the treasure is revealed, and closing that reveal
 * brings the player back to the dungeon's panel.
 */
#include "dungeons/bosses.h"

#include "app/feature_names.h"
#include "app/translate.h"
#include "battle/dungeons/bosses_balancing.h"
#include "battle/dungeons/fight.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/companions_config.h"
#include "config/dungeons_config.h"
#include "dungeons/dungeons.h"
#include "dungeons/entry.h"
#include "gacha/reveal.h"
#include "home/navigation.h"
#include "host/log.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "host/world/rig.h"
#include "ui/popup.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

/// Companion potions are part of the treasure while there is use for them.
struct BossesRewardSystem final : GameReaction {
    explicit BossesRewardSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Level()), Added(GameMatcher::CurrentAge()), Added(GameMatcher::Maxed()),
                       Added(GameMatcher::PotentialToMax()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Level and Maxed are set on many kinds of entities, so this lets through only dungeons,
        // the holder of the current age and the feature for summoning companions.
        return entity.hasDungeonProxy() || entity.hasCurrentAge() || IsFeature(entity, Features::CompanionSummon);
    }
    // Builds the whole list anew from the current state and ignores what triggered it, so several
    // triggers in one run still give one list.
    void Execute(GameEntities) override
    {
        GameEntity& dungeon = *game.GetEntityWithDungeonProxy(DungeonType::Bosses);
        GameEntity& items = game.CreateEntity();
        items.AddRewardType(RewardType::CompanionItems);
        // The number of items comes from the summoning row for the dungeon's level. The level is
        // also put on the reward below.
        items.AddRewardAmount(
            RowOf(game.companionsConfig()->CompanionItemSummoningSheetConfig, dungeon.level()).DropCount);
        items.AddGachaType(GachaType::AnyItem);
        items.AddLevel(dungeon.level());
        std::vector<GameEntityRef> rewards{items};
        const GameEntity* summon = game.GetEntityWithFeature(Features::CompanionSummon);
        // Potions are added only while the summon feature exists and neither flag says that it has
        // reached its end; otherwise the items are the whole treasure.
        if (summon && !summon->isMaxed() && !summon->isPotentialToMax())
            rewards.emplace_back(CreateDungeonReward(game, CurrencyType::CompanionPotions, 1));
        ReplaceDungeonRewards(dungeon, std::move(rewards));
    }
};

struct BossesStartSystem final : GameReaction {
    explicit BossesStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.hasDungeonType(DungeonType::Bosses); }
    void Execute(GameEntities) override { CreateDungeonBase(game, DungeonType::Bosses); }
};

// Listens for two events, because the base may be there before the battle is active. A base that
// comes too early is turned down by Accepts, and the start of the battle then triggers the spawn.
struct BossesSpawnSystem final : GameReaction {
    explicit BossesSpawnSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::ActiveBattle()), Added(GameMatcher::Base()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A base that is only a map preview must not bring a boss with it.
        return !entity.isMapPreview() && game.isActiveBattle() && IsDungeonBattle(game, DungeonType::Bosses);
    }
    void Execute(GameEntities) override
    {
        constexpr host::Vec2 kPlace{7, 0};
        constexpr float kMoveSpeed = 0.3f, kMoveOffset = 0.3f;
        // Levels count from 1 but the balancing counts from 0, so level 1 is difficulty 0.
        const int32_t difficulty = game.GetEntityWithDungeonProxy(DungeonType::Bosses)->level() - 1;
        const BossConfig& config = *GetCurrentBossDungeonConfig(game).Boss;
        const auto speed = float(GetBattleSpeed(game));
        host::log().Info("--- SPAWN BOSS ---");

        UnitStrength strength;
        strength.Hp = config.Hp * BossesBalancing::GetBossHpMulti(game, difficulty);
        strength.Damage = config.Damage * BossesBalancing::GetBossDmgMulti(game, difficulty);
        // Movement has to keep pace with a faster battle: at speed 2 the boss moves at 0.6 instead
        // of 0.3.
        strength.MoveSpeed = kMoveSpeed * speed;
        strength.MoveOffset = kMoveOffset;
        GameEntity& boss = SpawnBoss(contexts, kPlace, config, strength, false);
        if (speed > 1) boss.AddAttackSpeedMultiplier(speed);

        // The bar gets the boss as its entity, which its Setup reads. The flag lets the view go
        // together with the battle session.
        GetOrCreateUniqueView(ui, "BossHpUiView", [&](UiEntity& view) {
            view.AddGameEntityRef(boss);
        }).isCleanupAfterBattleSession(true);
    }
};

/// Runs when the reveal of the treasure has closed.
struct BossesOpenDungeonViewsAfterItemRewards final : UiReaction {
    // The counterpart of EndDungeonBattleSession, which opens no panel after a boss has been
    // beaten and leaves that to this system.
    explicit BossesOpenDungeonViewsAfterItemRewards(Contexts& all) : UiReaction(all, Removed(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override
    {
        // AnyItem is the gacha type that BossesRewardSystem gives to the items, which tells this
        // reveal from those of other summons.
        return IsUniqueView(view, kSummonAnimation) && view.hasGachaType(GachaType::AnyItem);
    }
    void Execute(UiEntities) override
    {
        if (ui.hasMainScreenType() && ui.mainScreenType() != MainScreenType::Dungeons) return; // not a boss's items
        OpenMainScreen(ui, MainScreenType::Dungeons);
        AwaitTurn(OpenDungeonDetailsView(ui, *game.GetEntityWithDungeonProxy(DungeonType::Bosses)));
    }
};

/// Its life over the whole width of the screen. What it has just lost, or won back, is pale for a moment.
class BossHpUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& boss = *entity().gameEntityRef().get();
        const BossConfig& config = *boss.bossConfig();
        bossName_->SetText(Translate("Dungeons", "BossName" + config.BossName));
        portrait_->sprite = host::Sprite::Find("ui/parts/portrait-" + std::string(host::NameInRig(config.UnitPrefab)));
        // Both bars start empty, matching fill_, so the first call of Show counts as a gain and
        // the bar fills up.
        hpBar_->fillAmount = hpBarPrefill_->fillAmount = 0;
        Watch<IHpListener, IMaxHpListener>(boss, [this, &boss] { Show(boss); });

        // Everything else at the top moves down.
        constexpr float kOwnHpDown = 178, kButtonsDown = 86;
        if (host::Object* ownHp = object().parent()->FindChild("HpView")) MoveDown(*ownHp, kOwnHpDown);
        // The button areas belong to the screen and outlive this view, so their shift has to be
        // undone in Cleanup.
        for (host::Object* buttons : {GetTopLeftParent(contexts().ui), GetTopRightParent(contexts().ui)})
            if (buttons) MoveDown(*buttons, kButtonsDown);
    }
    void Cleanup() override
    {
        // The motion writes to a bar of this view, so it must stop before the view is gone.
        fillTween_.Kill();
        // Emptying the list while taking it means that a second Cleanup moves nothing twice.
        // Objects that have been destroyed in the meantime are skipped.
        for (const auto& [moved, way] : std::exchange(moved_, {}))
            if (moved) moved->SetAnchoredPosition(moved->anchoredPosition() + host::Vec2{0, way});
    }
    // Records the distance and not the old position, so a move made by someone else in between
    // isn't lost when the shift is taken back.
    void MoveDown(host::Object& object, float way)
    {
        object.SetAnchoredPosition(object.anchoredPosition() - host::Vec2{0, way});
        moved_.emplace_back(object, way);
    }

    // One bar jumps to the new share and the other follows within half a second; the stretch
    // between them is the pale part. After a hit from 1.0 to 0.7 the main bar jumps and the pale
    // one shrinks after it. After healing from 0.7 to 0.9 the pale one jumps ahead and the main
    // bar grows up to it.
    void Show(const GameEntity& boss)
    {
        constexpr float kSeconds = 0.5f;
        const auto fill = float(boss.hp() / boss.maxHp());
        const bool isHealed = fill > fill_;
        host::Image &quick = isHealed ? *hpBarPrefill_ : *hpBar_, &slow = isHealed ? *hpBar_ : *hpBarPrefill_;
        quick.fillAmount = fill;
        // Starts from where the slow bar is now, not from the last share, so a hit in the middle
        // of a slide causes no jump.
        fillTween_ = host::Change(object(), slow.fillAmount, fill, kSeconds,
                                  [&slow](float amount) { slow.fillAmount = amount; });
        fill_ = fill;
    }

    host::Child<host::Image> hpBar_{*this, "HpBar"};
    host::Child<host::Image> hpBarPrefill_{*this, "HpBarPrefill"};
    host::Child<host::Text> bossName_{*this, "BossName"};
    host::Child<host::Image> portrait_{*this, "Portrait"};
    Motion fillTween_;
    // The share shown last, from which Show tells a loss from a gain.
    float fill_ = 0;
    // What MoveDown has shifted and how far, for Cleanup.
    std::vector<std::pair<host::ObjectRef, float>> moved_;
};

HOST_BEHAVIOUR(BossHpUiView);

} // namespace

// The two systems shared between dungeons are told by kType which one they serve, and their own
// names tell them apart from the same systems of other dungeons.
BossesFeature::BossesFeature(Contexts& contexts)
{
    constexpr DungeonType kType = DungeonType::Bosses;
    AddNamed<DungeonEnterUiViewCreateSystem>("BossesEnterUiViewCreateSystem", contexts, kType);
    Add<BossesRewardSystem>(contexts);
    AddNamed<DungeonPlayerUnitSpawnSystem>("BossesPlayerUnitSpawnSystem", contexts, kType);
    Add<BossesStartSystem>(contexts);
    Add<BossesSpawnSystem>(contexts);
    Add<BossesOpenDungeonViewsAfterItemRewards>(contexts);
}
