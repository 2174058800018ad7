// Keys, levels and the battles of the three dungeons.

#include "dungeons/dungeons.h"

#include "app/feature_names.h"
#include "app/translate.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/hit_points.h"
#include "battle/dungeons/levels.h"
#include "battle/field/waves.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/boss.h"
#include "config/boss_config.h"
#include "config/dungeons_config.h"
#include "config/world_config.h"
#include "currency/currencies.h"
#include "home/info_messages.h"
#include "home/navigation.h"
#include "host/random.h"
#include "host/scene/screen.h"
#include "host/widgets/text.h"
#include "host/world/draw_order.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "skills/active/active_skills.h"
#include "support/running_game.h"

namespace {

// Enter also loops over these and builds each details panel's name from the enum name, as in
// "ZombieRush" + "DetailsUiView".
constexpr DungeonType kAll[]{DungeonType::ZombieRush, DungeonType::Stories, DungeonType::Bosses};

// Tests set flags and components on the dungeon entities and then let frames pass, so that the
// game's own systems do the work. A check made before a Step or Run would still see the old state.
class Dungeons : public RunningGame {
protected:
    GameEntity& Dungeon(DungeonType type) { return *game().GetEntityWithDungeonProxy(type); }
    // Only the saved half of a dungeon's state. Writing to it here doesn't touch components such
    // as count, so SetKeys writes both.
    static DungeonSavegame& Record(GameEntity& dungeon) { return *dungeon.dungeonSavegame(); }

    /// Sets the dungeon to this level, as if the player had reached it.
    GameEntity& Reach(DungeonType type, int32_t level)
    {
        GameEntity& reached = Dungeon(type);
        // The highest level goes first, so that on the way up the chosen level is never above it.
        // Both changes are in place before the Step, and the systems see them together.
        reached.ReplaceMaxLevel(level);
        reached.ReplaceLevel(level);
        Step();
        return reached;
    }
    // Leaves level 3 chosen while 7 is the highest, so the chosen level counts as beaten. With the
    // rune applied, a claim then wins at once instead of starting a battle. Level 7 itself would
    // still have to be fought.
    GameEntity& ChooseBeatenRushWithItsRune()
    {
        GameEntity& rush = Reach(DungeonType::ZombieRush, 7);
        GameEntity& rune = game().CreateEntity();
        rune.AddRuneType(RuneType::ZombieDungeonAutoBattle);
        rune.isApply(true);
        rush.ReplaceLevel(3);
        Step();
        return rush;
    }
    // Writes the saved numbers and the components that show them, then gives the game time to
    // settle how the dungeon is entered. The type is set to Key first. With 0 keys, 0 bonus keys
    // and 2 videos it has changed to Video by the time this returns.
    void SetKeys(GameEntity& dungeon, int32_t keys, int32_t bonus, int32_t videos)
    {
        Record(dungeon).KeysCount = keys;
        Record(dungeon).BonusKeysCount = bonus;
        Record(dungeon).VideosCount = videos;
        dungeon.ReplaceDungeonEnterType(DungeonEnterType::Key);
        dungeon.ReplaceCount(keys + bonus);
        Run(0.1f);
    }
    // Calls the handler of a win directly, with no battle before it. The key, the reward and the
    // next level can thus be checked without any fighting.
    void Win(GameEntity& dungeon)
    {
        HandleDungeonWin(dungeon);
        Run(0.1f);
    }
    /// Enters as the button does. Its panel closes, and no other one is open.
    void Enter(GameEntity& dungeon)
    {
        // The claim flag stands for the press of the button. It takes effect in the steps below,
        // not here.
        dungeon.isClaim(true);
        for (const DungeonType type : kAll)
            TryDestroyUniqueView(ui(), std::string(host::EnumName(type)) + "DetailsUiView");
        Step();
        Step();
        // A failed ASSERT leaves only this helper. The test that called it goes on, so its later
        // checks may fail as well.
        ASSERT_TRUE(IsDungeonBattle(game(), dungeon.dungeonProxy()));
    }

    // A live group: units join and leave as their flags change, so it can be read again after each
    // step. It is fetched while the fixture is being built, which needs game() to work as soon as
    // the base class exists.
    ecs::Group<GameEntity>& enemies_ =
        game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy()).NoneOf(GameMatcher::Dead()));
    void KillEnemies()
    {
        // The damage equals the hp that the enemy has left, so one hit is enough at any level.
        for (GameEntity& enemy : enemies_) HitEntity(enemy, enemy.hp(), nullptr);
        Step();
    }
    // Kills whatever has come, again and again, until the battle is over or the time is up. True
    // means just that the battle ended, not that it was won, so callers check isBattleWon
    // themselves.
    bool FightOn(float seconds)
    {
        return RunUntil(seconds, [this] {
            KillEnemies();
            return !game().isActiveBattle();
        });
    }
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
};

// A new game gives keys to dungeons that are still locked. Having two keys doesn't make a locked
// dungeon affordable.
TEST_F(Dungeons, StartWithTwoKeysEach)
{
    for (const DungeonType type : kAll) {
        GameEntity& each = Dungeon(type);
        EXPECT_EQ(each.count(), 2);
        EXPECT_EQ(each.maxCount(), 2);
        EXPECT_EQ(each.dungeonEnterType(), DungeonEnterType::Key);
        EXPECT_TRUE(each.isLocked());
        EXPECT_FALSE(each.isAffordable());
    }
    EXPECT_EQ(game().gameSavegame()->DungeonsSavegame.Dungeons.size(), 3u);
    EXPECT_TRUE(game().GetEntityWithFeature(Features::DungeonsTab)->isLocked());
    // Unlocking the feature is enough: the tab follows by itself within a step.
    game().GetEntityWithFeature(Features::Dungeons)->isLocked(false);
    Step();
    EXPECT_FALSE(game().GetEntityWithFeature(Features::DungeonsTab)->isLocked());
}

TEST_F(Dungeons, TakeBonusKeysFirstAndVideosLast)
{
    GameEntity& rush = Dungeon(DungeonType::ZombieRush);
    SetKeys(rush, 2, 3, 2);
    // The count is 2 + 3 = 5 at the start. Three wins use up the bonus keys, so it falls to 4, 3
    // and 2 while the saved ordinary keys stay at 2.
    for (const int32_t left : {4, 3, 2}) {
        Win(rush);
        EXPECT_EQ(rush.count(), left);
        EXPECT_EQ(Record(rush).KeysCount, 2);
    }
    Win(rush);
    EXPECT_EQ(Record(rush).KeysCount, 1);
    // This win takes the last ordinary key. The dungeon changes over to videos, and from here its
    // count means the videos left, which are still 2.
    Win(rush);
    EXPECT_EQ(rush.dungeonEnterType(), DungeonEnterType::Video);
    EXPECT_EQ(rush.count(), 2);
}

TEST_F(Dungeons, AVideoGivesAKeyThatOnlyAWinTakes)
{
    GameEntity& rush = Dungeon(DungeonType::ZombieRush);
    SetKeys(rush, 0, 0, 2);
    ASSERT_EQ(rush.dungeonEnterType(), DungeonEnterType::Video);
    // Entering by video swaps one video for one key: 2 videos become 1, and the type goes back to
    // Key with a count of 1.
    Enter(rush);
    EXPECT_EQ(rush.dungeonEnterType(), DungeonEnterType::Key);
    EXPECT_EQ(rush.count(), 1);
    EXPECT_EQ(Record(rush).VideosCount, 1);

    // The lost battle raises the number of fails but leaves the key, so the player can try again
    // without another video.
    Fell(true);
    GoHome();
    EXPECT_EQ(rush.count(), 1);
    EXPECT_EQ(Record(rush).FailsCount, 1);

    // The key from the video goes now, and the one video left is offered. The win after it uses
    // that up as well. With neither keys nor videos the type falls back to Key, with a count of 0.
    Win(rush);
    EXPECT_EQ(rush.dungeonEnterType(), DungeonEnterType::Video);
    EXPECT_EQ(rush.count(), 1);
    Win(rush);
    EXPECT_EQ(rush.dungeonEnterType(), DungeonEnterType::Key);
    EXPECT_EQ(rush.count(), 0);
}

// A message that arrives while a video plays must not be left behind by a battle that starts under
// it. The player keeps the key from the video and enters after closing the message.
TEST_F(Dungeons, MessageReceivedDuringTheVideoOpensBeforeTheBattle)
{
    GameEntity& rush = Dungeon(DungeonType::ZombieRush);
    SetKeys(rush, 0, 0, 2);
    OpenDungeonDetailsView(ui(), rush);
    Run(1);
    Tap("ZombieRushDetailsUiView/AdButton");
    ASSERT_TRUE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
    ShowInfoMessage(contexts(), "Hello", "");
    ASSERT_TRUE(RunUntil(5, [&] { return !game().isVideoAdPlaying(); }));
    // Half a second is left for a battle to begin by itself after the video. The message is still
    // open, so none may.
    Run(0.5f);
    EXPECT_FALSE(game().isBattleSession());
    Tap("MessagePopupUiView/CloseButton");
    ASSERT_EQ(rush.dungeonEnterType(), DungeonEnterType::Key);
    // Closing the message didn't start the battle, so it takes a new claim to use the key.
    rush.isClaim(true);
    Run(0.1f);
    EXPECT_TRUE(game().isBattleSession());
}

// A refill raises what is short but cuts nothing down. The rush goes from 0 to 2 keys and its
// videos are back at 2, while the stories keep their 5 + 1 = 6.
TEST_F(Dungeons, AreRefilledEveryDay)
{
    GameEntity &rush = Dungeon(DungeonType::ZombieRush), &stories = Dungeon(DungeonType::Stories);
    SetKeys(rush, 0, 0, 0);
    SetKeys(stories, 5, 1, 0);
    game().GetEntityWithFeature(Features::Dungeons)->isNewDay(true);
    Run(0.1f);
    EXPECT_EQ(rush.count(), 2);
    EXPECT_EQ(stories.count(), 6);
    EXPECT_EQ(Record(stories).BonusKeysCount, 1);
    EXPECT_EQ(Record(rush).VideosCount, 2);
    // The flag of the new day is used up by the refill. If it stayed set, the keys could be filled
    // up again on the same day.
    EXPECT_FALSE(game().GetEntityWithFeature(Features::Dungeons)->isNewDay());
}

TEST_F(Dungeons, OpenTheNextLevelWhenTheHighestIsWon)
{
    GameEntity& rush = Reach(DungeonType::ZombieRush, 5);
    const double before = gems();
    Win(rush);
    // The chosen level moves up along with the highest one, from 5 to 6, so the player can go
    // straight on.
    EXPECT_EQ(rush.level(), 6);
    EXPECT_EQ(gems(), before + 52) << "the reward of the level that was won";

    // Level 3 is below the highest, 6. Winning it pays its own reward, 51 gems instead of 52, and
    // moves neither the chosen nor the highest level.
    rush.ReplaceLevel(3);
    Step();
    Win(rush);
    EXPECT_EQ(rush.level(), 3);
    EXPECT_EQ(Record(rush).Level, 3);
    EXPECT_EQ(Record(rush).MaxLevel, 6);
    EXPECT_EQ(gems(), before + 52 + 51);
    Win(rush);
    EXPECT_EQ(gems(), before + 52 + 51 + 51) << "a level pays each time";

    // Levels end one below maxDungeonLevel, which is itself never reached. A win on that last
    // level still pays a potion but leaves the highest level where it is.
    GameEntity& bosses = Reach(DungeonType::Bosses, Dungeon(DungeonType::Bosses).maxDungeonLevel() - 1);
    const int32_t last = bosses.level();
    Win(bosses);
    EXPECT_EQ(bosses.maxLevel(), last);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::CompanionPotions), 1);
}

// The instant win pays 51 gems and takes one of the two keys, just as a fought battle on level 3
// would, and the player stays on the screen of the dungeons.
TEST_F(Dungeons, AreWonAtOnceWithTheRune)
{
    GameEntity& rush = ChooseBeatenRushWithItsRune();
    const double before = gems();
    rush.isClaim(true);
    Run(1);
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_EQ(gems(), before + 51);
    EXPECT_EQ(rush.count(), 1);
    EXPECT_TRUE(IsMainScreenTypeOpen(contexts().ui, MainScreenType::Dungeons));

    // Level 7 is the highest and not yet beaten, so the rune doesn't help. Enter checks that a
    // real battle starts.
    rush.ReplaceLevel(7);
    Enter(rush);
}

TEST_F(Dungeons, ExitButtonDoesntLieOverAnEnterButton)
{
    Do("dungeon Bosses 3");
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    Run(0.5f);
    // Measured before the battle and kept as a copy, because the check at the end needs the place
    // when the end window is showing.
    const host::Rect next = RectOnScreen(Object("BossesEnterUiView/EnterButton"));
    Enter(Reach(DungeonType::ZombieRush, 1));
    // These two flags end the battle as won without a fight. The end window then follows by
    // itself, which may take a few seconds.
    game().isBattleWon(true);
    game().isActiveBattle(false);
    ASSERT_TRUE(RunUntil(5, [this] { return IsVisible("DungeonEndUiView"); }));
    Run(0.5f);
    EXPECT_FALSE(RectOnScreen(Object("DungeonEndUiView/ExitButton")).Overlaps(next));
}

TEST_F(Dungeons, TapsThatCloseATreasureStartNoNextBoss)
{
    GameEntity& bosses = Reach(DungeonType::Bosses, 1);
    OpenDungeonDetailsView(ui(), bosses);
    Run(0.5f);
    // The place is noted while the panel is open. The taps below aim at it before the panel has
    // come back.
    const host::Vec2 next = PlaceOf("BossesDetailsUiView/EnterButton");
    Enter(bosses);
    game().isBattleWon(true);
    game().isActiveBattle(false);
    ASSERT_TRUE(RunUntil(5, [this] { return IsVisible("DungeonEndUiView"); }));
    Run(0.1f);
    const host::Vec2 collect = PlaceOf("DungeonEndUiView/ExitButton");
    // This tap comes about 0.1 s after the window is seen and must be ignored. The same tap
    // another 0.1 s later closes it, so the delay may be neither missing nor long.
    Touch(collect, 1, {});
    Run(0.1f);
    ASSERT_TRUE(IsOpen("DungeonEndUiView")) << "it had only just opened";
    EXPECT_GT(Object("DungeonEndUiView/CollectedCoinsText").scale().x, 0.9f) << "it is in sight before taps count";
    Touch(collect, 1, {});
    EXPECT_FALSE(IsOpen("DungeonEndUiView")) << "a quick player has seen it";
    // Impatient taps, 0.4 s apart, on the spot where the enter button will appear. The loop looks
    // for the panel before it waits, so the last tap can land on a panel that appeared during that
    // wait. Even that one must not start a battle.
    for (int taps = 0; taps < 9 && !IsVisible("BossesDetailsUiView"); ++taps) {
        Run(0.4f);
        Touch(next, 1, {});
    }
    Run(0.5f);
    EXPECT_FALSE(game().isBattleSession());
}

TEST_F(Dungeons, WhoTapsOnAfterATreasureStartsNoVideoUnseen)
{
    GameEntity& rush = Reach(DungeonType::ZombieRush, 1);
    // One key only: the win takes it, and the panel that comes back offers a video where there was
    // a key before.
    SetKeys(rush, 1, 0, 2);
    Enter(rush);
    game().isBattleWon(true);
    game().isActiveBattle(false);
    ASSERT_TRUE(RunUntil(5, [this] { return IsVisible("DungeonEndUiView"); }));
    Run(0.5f);
    Tap("DungeonEndUiView/ExitButton");
    ASSERT_TRUE(RunUntil(5, [this] { return IsVisible("ZombieRushDetailsUiView"); }));
    // Waits until the panel has come out of the black and 0.2 s more. A tap on the video is still
    // ignored then, but one about half a second later starts it.
    Run(kFromBlackSeconds + 0.2f);
    const host::Vec2 video = PlaceOf("ZombieRushDetailsUiView/AdButton");
    Touch(video, 1, {});
    Run(0.5f);
    EXPECT_FALSE(game().isVideoAdPlaying()) << "the panel had only just come out of the dark";
    Touch(video, 1, {});
    EXPECT_TRUE(RunUntil(1, [this] { return game().isVideoAdPlaying(); }));
}

// The counterpart of the delay before videos: on this panel, closing and entering work 0.05 s
// after it has come out of the black.
TEST_F(Dungeons, PanelAnswersAsSoonAsItIsSeenAfterABattle)
{
    GameEntity& story = Reach(DungeonType::Stories, 1);
    // The enter button comes last, because the check after the loop looks for the battle it
    // starts. A defeat costs no key, so the story can be entered each time.
    for (const char* button : {"StoriesDetailsUiView/CloseButton", "StoriesDetailsUiView/EnterButton"}) {
        Enter(story);
        game().isBattleLost(true);
        game().isActiveBattle(false);
        ASSERT_TRUE(RunUntil(5, [this] { return IsVisible("StoriesDetailsUiView"); }));
        Run(kFromBlackSeconds + 0.05f);
        Tap(button);
        EXPECT_FALSE(IsOpen("StoriesDetailsUiView")) << button;
        Run(0.5f);
    }
    EXPECT_TRUE(IsDungeonBattle(game(), DungeonType::Stories));
}

// The finger stays on one spot while the panel changes under it. Two taps spend the two keys on
// instant wins, and the third would hit the video that has replaced them. It is ignored, and a
// later tap on the same spot counts.
TEST_F(Dungeons, WhoWinsAtOnceWithTheLastKeyStartsNoVideoUnseen)
{
    GameEntity& rush = ChooseBeatenRushWithItsRune();
    SetKeys(rush, 2, 0, 2);
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    OpenDungeonDetailsView(ui(), rush);
    Run(0.5f);
    const host::Vec2 finger = PlaceOf("ZombieRushDetailsUiView/EnterButton");
    for (int wins = 0; wins < 2; ++wins) TapAt(finger, 1);
    ASSERT_EQ(rush.dungeonEnterType(), DungeonEnterType::Video) << "with keys, the next tap counts at once";
    TapAt(finger, 0.5f);
    EXPECT_FALSE(game().isVideoAdPlaying()) << "the video has only just taken the place of the keys";
    TapAt(finger, 0.1f);
    EXPECT_TRUE(RunUntil(1, [this] { return game().isVideoAdPlaying(); }));
}

TEST_F(Dungeons, AnInstantWinDoesntEndTheNextBattle)
{
    GameEntity& rush = ChooseBeatenRushWithItsRune();
    rush.isClaim(true);
    // A single step, so the end of the instant win is still close when the next dungeon is
    // claimed. Whatever that win does afterwards must neither end the new battle nor open the
    // screen of the dungeons over it.
    Step();
    Dungeon(DungeonType::Stories).isClaim(true);
    Run(1);
    EXPECT_TRUE(IsDungeonBattle(game(), DungeonType::Stories));
    EXPECT_FALSE(IsMainScreenTypeOpen(contexts().ui, MainScreenType::Dungeons));
}

TEST_F(Dungeons, ZombiesComeInWavesUntilAllAreDown)
{
    GameEntity& rush = Reach(DungeonType::ZombieRush, 11);
    Enter(rush);
    const WavesConfig& waves = *TryGetCurrentZombieRushWavesConfig(game());
    ASSERT_TRUE(RunUntil(20, [this] { return !enemies_.isEmpty(); }));
    // A wave comes all at once: as soon as the group has anyone in it, it has the full quantity of
    // the first wave.
    EXPECT_EQ(enemies_.size(), waves.Waves[0].Quantity);
    const GameEntity& zombie = *enemies_.begin();
    EXPECT_TRUE(zombie.isZombie());
    // On level 11 the hp from the config are multiplied by 1.2 to the power of 8, about 4.3.
    EXPECT_NEAR(zombie.hp(), std::pow(1.2, 8) * double(zombie.unitConfig()->Hp), 1e-6);

    KillEnemies();
    Step();
    EXPECT_TRUE(game().isActiveBattle()) << "more waves will come";
    ASSERT_TRUE(FightOn(120));
    EXPECT_TRUE(game().isBattleWon());
    // The kills add up to the units of all the waves, so the battle was not won before the last
    // wave had come.
    EXPECT_EQ(game().battleSessionEntity()->killCount(), waves.totalUnitCount());

    // The window with the reward stays until the player has seen it.
    ASSERT_TRUE(RunUntil(5, [this] { return GetUniqueView(contexts().ui, "DungeonEndUiView") != nullptr; }));
    // The level is still 11 while the window is open. Closing it ends the session, and by then the
    // level has gone up to 12 and one of the two keys is gone.
    EXPECT_EQ(rush.level(), 11);
    GetUniqueView(contexts().ui, "DungeonEndUiView")->isOpen(false);
    Run(1);
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_EQ(rush.level(), 12);
    EXPECT_EQ(rush.count(), 1);
    EXPECT_TRUE(GetUniqueView(contexts().ui, "ZombieRushDetailsUiView"));
}

/// From their line, soldiers can't see a zombie that stays where it rises.
TEST_F(Dungeons, SoldiersAttackPetrifiedZombiesButDecoysStay)
{
    Do("boost UnitDamageMultiplier 50");
    Enter(Reach(DungeonType::ZombieRush, 1));
    // This skill is created but not activated. The loop below petrifies the zombies by hand
    // instead.
    CreateBattleSkill(contexts(), ActiveSkill::Medusa, 1);
    CreateBattleSkill(contexts(), ActiveSkill::Decoy, 1).isActivate(true);
    game().GetEntityWithUnitSpawnProxy(0)->isSpawn(true);
    EXPECT_TRUE(RunUntil(25, [this] {
        // Done again on each check, so zombies that rise later are stopped as well and none can
        // walk up to the soldiers.
        for (GameEntity& zombie : enemies_) zombie.isPetrified(true);
        return game().battleSessionEntity()->killCountOr(0) > 0;
    }));
    // Decoys are the player's units too, but they must not set out for the petrified zombies as
    // the soldiers do.
    for (const GameEntity& straw : game().GetGroup(GameMatcher::Decoy())) EXPECT_LT(straw.rigidbody()->position().x, 5);
}

/// VANGUARDS_RUSHES=500 plays 500 of them.
TEST_F(Dungeons, ARushEndsWhateverSkillsAreCast)
{
    constexpr float kLongest = 150;
    const char* wanted = std::getenv("VANGUARDS_RUSHES");
    Do("boost UnitDamageMultiplier 20");
    Do("boost UnitHealthMultiplier 20");
    Do("boost StrongholdHealth 1000000");
    // Counts down, and the number also seeds the dice, so the same levels and cast times come up
    // on each run. A value that isn't a number gives 0 from atoi, and then no rush is played.
    for (int32_t rushes = wanted ? std::atoi(wanted) : 6; rushes > 0; --rushes) {
        host::Random dice(static_cast<uint64_t>(rushes));
        const int32_t level = dice.Range(1, 20);
        Enter(Reach(DungeonType::ZombieRush, level));
        // Each skill gets the frame from which it may be cast, counted from the start of this
        // rush. A rush that ends early may never see some of them.
        std::vector<std::pair<int64_t, GameEntity*>> casts;
        for (const ActiveSkill skill : {ActiveSkill::Possess, ActiveSkill::Medusa, ActiveSkill::Decoy})
            casts.emplace_back(host::clock().frame() + dice.Range(300, 3000),
                               &CreateBattleSkill(contexts(), skill, dice.Range(1, 10)));
        const bool ends = RunUntil(kLongest, [&] {
            // From its frame on, a skill's flag is raised on every check and not just once, so it
            // is cast again if it becomes ready again.
            for (const auto& [frame, skill] : casts)
                if (int64_t(host::clock().frame()) >= frame) skill->isActivate(true);
            if (GameEntity& offer = *game().GetEntityWithUnitSpawnProxy(dice.Range(0, 3)); offer.isEnoughFood())
                offer.isTrySpawn(true);
            return !game().isActiveBattle();
        });
        ASSERT_TRUE(ends) << "rush " << rushes;
        ASSERT_TRUE(RunUntil(10, [&] {
            // A won rush keeps its session until the window is closed. The window may appear at
            // any moment of these ten seconds, so closing it is tried on each check.
            TryCloseUniqueView(contexts().ui, "DungeonEndUiView");
            return !game().isBattleSession();
        }));
        Run(0.5f);
    }
}

TEST_F(Dungeons, UnitsCostTheSameWhateverTheirAge)
{
    Enter(Reach(DungeonType::ZombieRush, 1));
    for (const int32_t unit : {0, 1, 2}) {
        GameEntity& offer = *game().GetEntityWithUnitSpawnProxy(unit);
        // The costs are 3, 5 and 7 for the three units.
        EXPECT_EQ(offer.foodCost(), 3 + 2 * unit);
        // The player gets exactly the price, so an empty store afterwards shows that the whole of
        // it was taken.
        game().ReplaceFood(offer.foodCost());
        offer.isTrySpawn(true);
        Step();
        EXPECT_EQ(game().food(), 0);
    }
    EXPECT_EQ(game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player())).size(), 3);
}

TEST_F(Dungeons, NewAndOldUnitsShareANewBattleSpeed)
{
    Enter(Reach(DungeonType::ZombieRush, 1));
    // At a speed of 1, a unit that had missed the speed would look just like one that had it.
    ASSERT_GT(GetBattleSpeed(game()), 1);
    const auto recruit = [this]() -> GameEntity& {
        game().GetEntityWithUnitSpawnProxy(0)->isSpawn(true);
        Step();
        // Groups keep the order of joining, so the last entity is the unit that was just spawned.
        return *game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player())).entities().back();
    };
    const GameEntity& first = recruit();
    // The first unit was made before this change and the second is made after it. One has to be
    // updated and the other has to start with the new speed, and both must end up the same.
    StepToNextSpeed(game());
    Run(0.1f);
    const GameEntity& second = recruit();
    ASSERT_NE(&first, &second);
    EXPECT_FLOAT_EQ(first.moveSpeed(), second.moveSpeed());
    EXPECT_FLOAT_EQ(first.attackSpeedMultiplier(), second.attackSpeedMultiplier());
}

TEST_F(Dungeons, StoryUnitsHoldTheirLineUntilEnemiesCome)
{
    Enter(Reach(DungeonType::Stories, 1));
    EXPECT_EQ(game().storiesSpeechLines().size(), GetCurrentStoriesBracketConfig(game()).SpeechLines.size());
    game().ReplaceFood(3);
    game().GetEntityWithUnitSpawnProxy(0)->isTrySpawn(true);
    Step();
    GameEntity& unit = *game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player())).begin();
    // From here the unit's attack reaches exactly to 1. Half a unit further on it just stands, and
    // 2 further on it walks back.
    const float x = 1 - unit.attackRadius();
    unit.rigidbody()->SetPosition({x + 0.5f, 0});
    Step();
    EXPECT_FALSE(unit.isPatrolActive() || unit.isWalkBack());
    unit.rigidbody()->SetPosition({x + 2, 0});
    Step();
    EXPECT_TRUE(unit.isWalkBack());

    ASSERT_TRUE(RunUntil(20, [this] { return !enemies_.isEmpty(); }));
    GameEntity& enemy = *enemies_.begin();
    // The factor for the first level is 1.2 to the power of 3, or 1.728.
    EXPECT_NEAR(enemy.hp(), std::pow(1.2, 5 - 2) * double(enemy.unitConfig()->Hp), 1e-6);
    // The units set out for an enemy at 9 but not for one at 11, so the limit lies between the
    // two.
    enemy.rigidbody()->SetPosition({9, 0});
    Step();
    EXPECT_TRUE(unit.isPatrolActive());
    EXPECT_FALSE(unit.isWalkBack());
    enemy.rigidbody()->SetPosition({11, 0});
    Step();
    EXPECT_FALSE(unit.isPatrolActive());
    enemy.isTargetInAttackRange(true); // as when a statue stops the enemy there
    Step();
    EXPECT_TRUE(unit.isPatrolActive());

    // An enemy that was possessed must still be beaten.
    ASSERT_TRUE(RunUntil(120, [this] {
        // Kills go on only until the last wave has come. Some of that wave must be left alive for
        // the part below.
        if (!HaveAllWavesCome(game())) KillEnemies();
        return HaveAllWavesCome(game()) && !enemies_.isEmpty();
    }));
    GameEntity& last = *enemies_.begin();
    // The flags are switched by hand to make a possessed enemy. It leaves the group of enemies, so
    // KillEnemies passes it over and it is the last one standing. The battle is won only when it
    // dies too.
    last.isEnemy(false);
    last.isPlayer(true);
    last.isPossessed(true);
    KillEnemies();
    Step();
    EXPECT_TRUE(game().isActiveBattle());
    last.isDead(true);
    Step();
    EXPECT_TRUE(game().isBattleWon());
    EXPECT_FALSE(game().hasStoriesSpeechLines());
}

TEST_F(Dungeons, BossesRepeatTheirAttackSequence)
{
    GameEntity& bosses = Reach(DungeonType::Bosses, 11);
    Enter(bosses);
    Step();
    ASSERT_EQ(enemies_.size(), 1);
    GameEntity& boss = *enemies_.begin();
    const BossConfig& config = *boss.bossConfig();
    // Compares addresses: the boss must use this very entry of the config, not one with equal
    // values.
    EXPECT_EQ(&config, game().worldConfig()->Dungeons.BossesConfig.BossDungeons[1].Boss.get());
    // The factor is 1.2 to the power of 23, about 66, so the tolerance is wider than for the other
    // enemies.
    EXPECT_NEAR(boss.hp(), std::pow(1.2, 10 + 13) * double(config.Hp), 0.01);
    EXPECT_EQ(boss.mass(), 50);
    EXPECT_TRUE(GetUniqueView(contexts().ui, "BossHpUiView"));

    Step();
    // One round more than the sequence is long, to see it start again. With four entries, the
    // fifth round has i = 4 and expects entry 4 % 4 = 0.
    for (size_t i = 0; i < config.AttackSequence.size() + 1; ++i) {
        const int32_t expected = config.AttackSequence[i % config.AttackSequence.size()];
        const AttackContainer& attack = config.Attacks[size_t(expected)];
        EXPECT_EQ(boss.currentAttack().Attack, &attack) << i;
        EXPECT_EQ(boss.baseAttackCooldown(), GetAttackDuration(attack));
        // Cuts the wait short. The next attack begins within the run below instead of after the
        // whole duration of this one.
        boss.ReplaceTimer(0.01f);
        Run(0.05f);
    }

    // The boss's minions must fall, too.
    GameEntity& minion = SpawnUnit(contexts(), {5, 0}, *game().GetEntityWithUnitSpawnProxy(0)->unitConfig(), {}, false);
    boss.isDead(true);
    Run(1);
    EXPECT_TRUE(game().isActiveBattle());
    EXPECT_EQ(game().mainCamera()->object().toWorld().a, 1) << "the battle goes on";
    minion.isDead(true);
    Step();
    EXPECT_TRUE(game().isBattleWon());

    ASSERT_TRUE(RunUntil(5, [this] { return GetUniqueView(contexts().ui, "DungeonEndUiView") != nullptr; }));
    EXPECT_EQ(boss.gameObjectLink()->get<host::Puppet>()->color.a, 1) << "the dead boss stays visible";
    host::Text& prizes = *Object("CollectedCoinsText").get<host::Text>();
    // The height that the text needs must fit into its box, or part of the prizes would be cut
    // off.
    EXPECT_LE(prizes.PreferredSize().y, prizes.object().size().y) << prizes.text();
    GetUniqueView(contexts().ui, "DungeonEndUiView")->isOpen(false);
    Run(1);
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_EQ(bosses.level(), 12);
    // Closing the window may lead to either of these, and both are right.
    EXPECT_TRUE(GetUniqueView(contexts().ui, "SummonAnimationUiView") ||
                IsMainScreenTypeOpen(contexts().ui, MainScreenType::Dungeons));
}

TEST_F(Dungeons, ABossAttacksUnitsNearIt)
{
    Enter(Reach(DungeonType::Bosses, 1));
    Step();
    const GameEntity& boss = *enemies_.begin();
    // The victim stands 1.2 in front of the boss, with so many hp that it survives the hit and can
    // still be read afterwards.
    GameEntity& victim = SpawnUnit(contexts(), boss.rigidbody()->position() - host::Vec2{1.2f, 0},
                                   *game().GetEntityWithUnitSpawnProxy(0)->unitConfig(), {.Hp = 1e6}, true);
    EXPECT_TRUE(RunUntil(5, [&] { return victim.hp() < 1e6; }));
}

TEST_F(Dungeons, BroodMotherSpawnsThreeMinionsAtATime)
{
    Enter(Reach(DungeonType::Bosses, 21));
    Step();
    const GameEntity& boss = *enemies_.begin();
    // Gives the boss someone to fight. With 1e12 hp the unit lasts through the whole wait, so the
    // battle can't run out of targets.
    SpawnUnit(contexts(), boss.rigidbody()->position() - host::Vec2{1.2f, 0},
              *game().GetEntityWithUnitSpawnProxy(0)->unitConfig(), {.Hp = 1e12}, true);
    // Stops as soon as the boss isn't alone. All three minions must be there at that moment, so
    // they can't come one by one.
    ASSERT_TRUE(RunUntil(30, [&] { return enemies_.size() > 1; }));
    EXPECT_EQ(enemies_.size(), 1 + 3);
    EXPECT_EQ(game().GetGroup(GameMatcher::Minion()).size(), 3);
}

TEST_F(Dungeons, AFrozenBossStillFallsWhenItDies)
{
    Enter(Reach(DungeonType::Bosses, 1));
    Run(0.5f); // until it stands
    GameEntity& boss = *enemies_.begin();
    // Still read two seconds after the death, so the puppet has to outlast its boss's life.
    const host::Puppet& puppet = *boss.gameObjectLink()->get<host::Puppet>();
    boss.isFrozen(true);
    Step();
    ASSERT_TRUE(puppet.look.frozen);
    // The height of the head while frozen. After the death it must have sunk by more than 1, which
    // shows that the freeze didn't hold the fall back.
    const float face = puppet.Bounds("head").center().y;
    boss.isDead(true);
    Run(2);
    EXPECT_LT(puppet.Bounds("head").center().y, face - 1);
    EXPECT_EQ(puppet.object().drawOrder(), host::draw_order::kLying) << "its minions fight on in front of it";
    EXPECT_FALSE(puppet.look.frozen);
}

TEST_F(Dungeons, DamageNumbersDontCoverTheBossesFace)
{
    Enter(Reach(DungeonType::Bosses, 1));
    Step();
    const host::Rect face = (*enemies_.begin()).gameObjectLink()->get<host::Puppet>()->Bounds("head");
    CreateDamageNumber(game(), "51", face.center(), true, false, false);
    // The number was asked for at the middle of the face but has to appear to the left of it.
    EXPECT_LT(Object("DamageNumberText").worldPosition().x, face.x);
}

TEST_F(Dungeons, AfterDefeatsAnArrowPointsToLevelsThatCanBePlayed)
{
    for (const DungeonType type : kAll) {
        GameEntity& each = Reach(type, 3);
        Record(each).FailsCount = 2;
        OpenDungeonDetailsView(ui(), each);
        Step();
        const host::Object& arrow = *Object("PreviousButton").FindChild("Content");
        const host::Vec2 place = arrow.anchoredPosition();
        // The place is taken twice, 0.05 s apart: an arrow that points is moving, and one that
        // doesn't has stayed put. With two fails it points for the rush and the bosses, but not
        // for the stories.
        Run(0.05f);
        EXPECT_EQ(arrow.anchoredPosition() != place, type != DungeonType::Stories) << host::EnumName(type);
        // The next round looks up "PreviousButton" by that name alone, so this panel has to be
        // gone by then.
        TryDestroyUniqueView(ui(), std::string(host::EnumName(type)) + "DetailsUiView");
        Step();
    }
}

TEST_F(Dungeons, AnArrowThatPointsStaysOnItsButton)
{
    Do("dungeon Bosses 3");
    Record(Dungeon(DungeonType::Bosses)).FailsCount = 2;
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    Step();
    const host::Object& button = Object("BossesEnterUiView/PreviousButton");
    const host::Object& arrow = *button.FindChild("Icon");
    // How far the arrow is to the left of the middle of its button, in the button's own units. It
    // is 0 when the arrow rests.
    const auto way = [&] { return button.rect().center().x - button.ToLocal(arrow.worldPosition()).x; };
    float longest = 0;
    // The condition never comes true on purpose. The full second passes while the farthest point
    // of the swing is recorded.
    RunUntil(1, [&] {
        longest = std::max(longest, way());
        return false;
    });
    EXPECT_NEAR(longest, 20, 1);
    // Using the button ends the hint, and the arrow is back in the middle almost at once.
    Tap("BossesEnterUiView/PreviousButton");
    Run(0.05f);
    EXPECT_NEAR(way(), 0, 0.1f);
}

TEST_F(Dungeons, ABossesRewardsDontOverlapOrLeaveAGap)
{
    Do("dungeon Bosses 3");
    OpenMainScreen(ui(), MainScreenType::Dungeons);
    Run(0.5f);
    const auto place = [this](const char* name) { return RectOnScreen(Object(name)); };
    const host::Rect potion = place("BossesEnterUiView/RewardText");
    // The second reward begins more than 3 beyond the right edge of the first.
    EXPECT_GT(place("BossesEnterUiView/DropText").x, potion.x + potion.w + 3);
    game().GetEntityWithFeature(Features::CompanionSummon)->isMaxed(true); // needs no potions any more
    Run(0.2f);
    // With the potions gone, the other reward moves to where they stood. The old place is a copy,
    // so it can still be compared.
    EXPECT_NEAR(place("BossesEnterUiView/DropText").x, potion.x, 1);
}

TEST_F(Dungeons, AreLostWithTheStronghold)
{
    for (const DungeonType type : kAll) {
        GameEntity& each = Reach(type, 2);
        Enter(each);
        Fell(true);
        Step();
        EXPECT_TRUE(game().isBattleLost());
        // The defeat leads back to the screen of the dungeons without a tap.
        ASSERT_TRUE(RunUntil(8, [this] { return !game().isBattleSession(); }));
        Run(0.5f);
        EXPECT_TRUE(IsMainScreenTypeOpen(contexts().ui, MainScreenType::Dungeons));
        EXPECT_EQ(each.count(), 2) << "a defeat costs no key";
        EXPECT_EQ(each.level(), 2);
    }
}

// The hint replaces the panel's description once, right after the defeat. When the panel is closed
// and opened again, the usual text is back.
TEST_F(Dungeons, ADefeatRemindsThePlayerOfHisCompanion)
{
    Do("timeline 16");
    for (const DungeonType type : {DungeonType::ZombieRush, DungeonType::Bosses}) {
        const std::string panel = std::string(host::EnumName(type)) + "DetailsUiView";
        GameEntity& each = Reach(type, 2);
        Enter(each);
        Fell(true);
        ASSERT_TRUE(RunUntil(8, [this] { return !game().isBattleSession(); }));
        EXPECT_EQ(TextOf(panel + "/Description"), Translate("Companions", "NoCompanion"));
        TryDestroyUniqueView(ui(), panel);
        Step();
        OpenDungeonDetailsView(ui(), each);
        Step();
        EXPECT_NE(TextOf(panel + "/Description"), Translate("Companions", "NoCompanion")) << "it was for that battle";
    }
}

} // namespace
