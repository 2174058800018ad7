/*
 * Exercises the entity framework through a real set of contexts: entities and their components,
 * groups, indices, reactive systems, listeners and the cleanup after a frame. The small systems
 * and listeners defined here write what they see into a string or a vector, and the tests compare
 * that with the expected order. Changes to entities are collected first and reach systems and
 * listeners when Execute runs, so most of the later tests make changes, execute and then look.
 * Several tests change things in the middle of a loop or a callback, because the framework has to
 * bear that.
 */
#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "ecs/systems.h"
#include "support/faults.h"

#include <gtest/gtest.h>

namespace {

struct World : testing::Test {
    World() { contexts.AddEntityIdEventHandlers(); }
    Contexts contexts;
    // Must stay below contexts, which it refers into, as members are built in the order of their
    // declaration.
    GameContext& game = contexts.game;
};

/// By name, except for some with a place of their own. A new component doesn't change the order of the others.
TEST_F(World, ComponentsKeepTheirOrder)
{
    // A sample, not the full list: each name must come before the next one here. Plain sorting
    // wouldn't give this order, as "ActiveBattleReward" stands before "Active".
    const char* const order[] = {"AbandonContent",
                                 "ActiveBattleReward",
                                 "Active",
                                 "ActiveSkillsConfig",
                                 "ActiveSkillSlotIdx",
                                 "BaseAttackCooldown",
                                 "CurrencySink",
                                 "Id",
                                 "GameAnyDestroyedListener",
                                 "UnitType",
                                 "GameObjectLink",
                                 "PrefabId",
                                 "UnlockContent",
                                 "WalkBack",
                                 "VanguardFundConfig",
                                 "Weakened",
                                 "ZombieUnitSpawnRequest"};
    // The position of a component in the context's list, found by its name.
    const auto placeOf = [this](std::string_view name) {
        return std::ranges::find(game.components(), name, &ecs::ComponentInfo::name) - game.components().begin();
    };
    for (size_t i = 1; i < std::size(order); ++i) EXPECT_LT(placeOf(order[i - 1]), placeOf(order[i])) << order[i];
}

TEST_F(World, MisuseFailsAndChangesNothing)
{
    GameEntity& entity = game.CreateEntity();
    EXPECT_THROW(entity.hp(), ecs::EcsError);
    EXPECT_THROW(entity.RemoveHp(), ecs::EcsError);
    entity.AddHp(5);
    // Adding is for a component that isn't there yet. The second Add fails and the first value, 5,
    // stays, whereas Replace accepts a value that is there.
    EXPECT_THROW(entity.AddHp(6), ecs::EcsError);
    EXPECT_EQ(entity.hp(), 5);
    entity.ReplaceHp(7);
    EXPECT_EQ(entity.hp(), 7);

    game.Destroy(entity);
    // The entity's object can still be asked after Destroy, but it has lost its components and
    // refuses each of the changes tried here, a second Destroy included.
    EXPECT_FALSE(entity.hasHp());
    EXPECT_THROW(entity.ReplaceHp(1), ecs::EcsError);
    EXPECT_THROW(entity.isDead(true), ecs::EcsError);
    EXPECT_THROW(game.Destroy(entity), ecs::EcsError);
}

TEST_F(World, AValueCanBeReplacedByItself)
{
    GameEntity& entity = game.CreateEntity();
    entity.AddFeature("a name long enough to live on the heap");
    const std::string& old = entity.feature();
    // The argument refers to the very value that is being replaced. It must be read before the old
    // value is given up, or the new one would be made from freed memory. A long string shows this,
    // since a short one may need no heap at all.
    entity.ReplaceFeature(entity.feature());
    EXPECT_EQ(entity.feature(), "a name long enough to live on the heap");
    EXPECT_EQ(old, entity.feature()) << "a reference that was kept reads the old value";
}

TEST_F(World, ReferenceIsEmptyOnceItsEntityIsDestroyed)
{
    GameEntity& first = game.CreateEntity();
    const GameEntityRef ref = first;
    EXPECT_EQ(ref.get(), &first);
    EXPECT_TRUE(ref == first);
    EXPECT_EQ(ref, GameEntityRef(first));

    // A destroyed entity's object is used again for the next one, so its address can't tell the
    // two apart. The old reference must still come out empty and must not match the newcomer.
    game.Destroy(first);
    GameEntity& second = game.CreateEntity();
    EXPECT_EQ(&second, &first) << "the object is reused";
    EXPECT_EQ(ref.get(), nullptr);
    EXPECT_FALSE(ref == second);
    EXPECT_FALSE(GameEntityRef() == GameEntityRef()) << "two empty references aren't equal";
}

TEST_F(World, GroupsKeepTheOrderOfJoiningWhileTheyChange)
{
    auto& units = game.GetGroup(ecs::AllOf(GameMatcher::Unit()).NoneOf(GameMatcher::Dead()));
    // Asking again with an equal matcher gives the same group, not a second one.
    EXPECT_EQ(&units, &game.GetGroup(ecs::AllOf(GameMatcher::Unit()).NoneOf(GameMatcher::Dead())));
    std::vector<GameEntity*> made;
    for (int i = 0; i < 100; ++i) {
        made.push_back(&game.CreateEntity());
        made.back()->isUnit(true);
    }
    std::vector<int> visited;
    for (GameEntity& unit : units) {
        const int i = int(&unit == made[0] ? 0 : unit.id());
        visited.push_back(i);
        // Each even unit takes out its next neighbour before the loop gets there, so the visits
        // are 0, 2, 4 and so on up to 98, which makes 50.
        if (i % 2 == 0 && i + 1 < 100) made[size_t(i) + 1]->isDead(true); // skipped
        if (i == 10) game.CreateEntity().isUnit(true);                    // not visited yet
    }
    ASSERT_EQ(visited.size(), 50u);
    for (int i = 0; i < 50; ++i) EXPECT_EQ(visited[size_t(i)], i * 2);
    // A unit that comes back joins at the end and doesn't regain its old place. The size is 50
    // even units, the one created during the loop and this one: 52.
    made[1]->isDead(false);
    EXPECT_EQ(units.entities().back(), made[1]);
    EXPECT_EQ(units.size(), 52);
}

TEST_F(World, UniqueComponentsAreReachedThroughTheirContext)
{
    EXPECT_FALSE(game.hasFood());
    EXPECT_THROW(game.food(), ecs::EcsError);
    game.SetFood(3);
    try {
        // Set refuses when there is a value already, and the message names the way out. Replace is
        // the call that may overwrite.
        game.SetFood(4);
        FAIL();
    } catch (const ecs::EcsError& error) {
        EXPECT_EQ(
            std::string(error.what()),
            "Could not set Food!\nGame already has an entity with FoodComponent!\nYou should check if the context "
            "already has a foodEntity before setting it or use context.ReplaceFood().");
    }
    game.ReplaceFood(5);
    EXPECT_EQ(game.food(), 5);

    game.isActiveBattle(true);
    // Raising the flag twice still leaves one entity that holds it.
    game.isActiveBattle(true);
    EXPECT_EQ(game.GetGroup(GameMatcher::ActiveBattle()).size(), 1);
    game.activeBattleEntity()->AddEventName("goes with it");
    // Lowering a unique flag destroys the entity that carries it, so the other component on that
    // entity goes too.
    game.isActiveBattle(false);
    EXPECT_EQ(game.GetGroup(GameMatcher::EventName()).size(), 0);

    // Adding the component directly to an entity isn't stopped. It is the access through the
    // context that fails, since it can't tell which of the two is meant.
    game.CreateEntity().AddFood(1);
    EXPECT_THROW(game.food(), ecs::EcsError) << "two entities have it";
}

TEST_F(World, IndicesFollowTheirKeys)
{
    GameEntity& upgrades = game.CreateEntity();
    upgrades.AddFeature("Upgrades");
    // The index moves with the value: the old key finds nothing from here on.
    upgrades.ReplaceFeature("Cards");
    EXPECT_EQ(game.GetEntityWithFeature("Upgrades"), nullptr);
    EXPECT_EQ(game.GetEntityWithFeature("Cards"), &upgrades);
    // A key belongs to one entity. The second one is refused, and the index still leads to the
    // first.
    EXPECT_THROW(game.CreateEntity().AddFeature("Cards"), ecs::EcsError);
    EXPECT_EQ(game.GetEntityWithFeature("Cards"), &upgrades);

    // Fetched while nobody has this key, yet the reference stays good and shows entities as they
    // come and go.
    const auto& division = game.GetEntitiesWithDivisionId("b");
    EXPECT_TRUE(division.empty());
    upgrades.AddDivisionId("b");
    EXPECT_EQ(division.size(), 1u);
    game.Destroy(upgrades);
    EXPECT_TRUE(division.empty());
    EXPECT_EQ(game.GetEntityWithFeature("Cards"), nullptr);

    UiEntity& view = contexts.ui.CreateEntity();
    view.AddPrefabId("ShopUiView");
    EXPECT_EQ(contexts.UniqueViewsByPrefabId.Find("ShopUiView"), nullptr);
    // This index takes two conditions. A view is found by its prefab only while it is also marked
    // as unique.
    view.isUniqueView(true);
    EXPECT_EQ(contexts.UniqueViewsByPrefabId.Find("ShopUiView"), &view);
    view.isUniqueView(false);
    EXPECT_EQ(contexts.UniqueViewsByPrefabId.Find("ShopUiView"), nullptr);
}

// Systems

class Recorder : public ecs::ReactiveSystem<GameEntity> {
public:
    // The vector is kept by reference and has to outlive the system.
    Recorder(GameContext& game, ecs::Trigger trigger, std::vector<size_t>& runs)
        : ReactiveSystem(game, trigger),
          runs_(runs)
    {}

private:
    // Entities that have no hp by the time the system runs are left out, and so are destroyed
    // ones.
    bool Accepts(const GameEntity& entity) const override { return entity.hasHp(); }
    // One entry for each run, holding the number of entities in it. A run with nothing to handle
    // isn't made, so it adds no entry.
    void Execute(std::span<GameEntity* const> entities) override { runs_.push_back(entities.size()); }
    std::vector<size_t>& runs_;
};

TEST_F(World, ReactiveSystemsSeeEachChangedEntityOnce)
{
    std::vector<size_t> added, removed;
    ecs::Feature feature;
    feature.Add<Recorder>(game, ecs::Added(GameMatcher::Hp()), added);
    feature.Add<Recorder>(game, ecs::Removed(GameMatcher::Hp()), removed);

    GameEntity& a = game.CreateEntity();
    GameEntity& b = game.CreateEntity();
    a.AddHp(1);
    b.AddHp(1);
    b.ReplaceHp(2);
    feature.Execute();
    // Entity b was changed twice but counts once, which makes two with a. Only b had a value
    // replaced, so the other recorder has one.
    EXPECT_EQ(added, (std::vector<size_t>{2}));
    EXPECT_EQ(removed, (std::vector<size_t>{1})) << "a replacement counts as removed and added";

    a.ReplaceHp(1); // equal values count too
    a.EditHp() = 9; // in place: triggers nothing
    b.ReplaceHp(3);
    game.Destroy(b);
    feature.Execute();
    // Entity b was destroyed before the run, so a is the only one left, even though its new value
    // equals the old.
    EXPECT_EQ(added, (std::vector<size_t>{2, 1}));
    feature.Execute();
    EXPECT_EQ(added.size(), 2u);
    // The systems have let go of the destroyed entity, so nothing holds it any longer.
    EXPECT_EQ(b.ownerCount(), 0);
}

// Logs its letter in upper case when executed and in lower case when cleaned up, so one string
// shows the order of both passes.
class Step : public ecs::System, public ecs::ExecuteSystem, public ecs::CleanupSystem {
public:
    Step(std::string& log, char name, std::function<void()> extra = nullptr)
        : log_(log),
          name_(name),
          extra_(std::move(extra))
    {}

private:
    void Execute() override
    {
        // The letter goes in before the extra work, which can therefore find its own letter in the
        // log.
        log_ += name_;
        if (extra_) extra_();
    }
    void Cleanup() override { log_ += char(std::tolower(name_)); }

    std::string& log_;
    char name_;
    std::function<void()> extra_;
};

TEST_F(World, FeaturesRunDepthFirstIncludingNewSystems)
{
    std::string log;
    ecs::Feature outer;
    auto inner = std::make_shared<ecs::Feature>();
    outer.Add<Step>(log, 'A');
    outer.Add(inner);
    outer.Add<Step>(log, 'C');
    inner->Add<Step>(log, 'B', [&] {
        // Adds a system to a feature that is being run at that moment. X must still get its turn
        // in this pass, after B and before C. The condition holds just once, so X isn't added
        // again.
        if (log == "AB") inner->Add<Step>(log, 'X');
    });
    outer.Execute();
    outer.Cleanup();
    EXPECT_EQ(log, "ABXCabxc");
}

TEST_F(World, SystemsAfterAFailureRunInTheNextFrame)
{
    std::vector<size_t> runs;
    std::string log;
    bool fails = true;
    ecs::Feature root;
    auto inner = std::make_shared<ecs::Feature>();
    inner->Add<Step>(log, 'A', [&] {
        // The exchange turns the flag off before throwing, so the second frame gets past this
        // point.
        if (std::exchange(fails, false)) throw std::runtime_error("once");
    });
    inner->Add<Recorder>(game, ecs::Added(GameMatcher::Hp()), runs);
    root.Add(inner);
    game.CreateEntity().AddHp(1);
    // The recorder comes after the failure and doesn't run in this frame. What it has collected
    // isn't lost, and the next frame hands it the entity.
    EXPECT_THROW(root.Execute(), std::runtime_error);
    root.Execute();
    EXPECT_EQ(runs, (std::vector<size_t>{1}));
}

// Writes each event it hears into one string, so that both the order and the number of calls can
// be compared.
struct Hearer : IHpListener, IAnyFoodListener, IActiveRemovedListener, IAnyActiveListener {
    std::string heard;
    std::function<void(GameEntity&)> then;
    void OnHp(GameEntity& entity, decltype(std::declval<GameEntity>().hp()) value) override
    {
        heard += "hp" + std::to_string(int(value)) + " ";
        // Runs after the event has been written down, and lets a test change entities in the
        // middle of a notification.
        if (then) then(entity);
    }
    void OnAnyFood(GameEntity&, int32_t value) override { heard += "food" + std::to_string(value) + " "; }
    void OnActiveRemoved(GameEntity&) override { heard += "sleeps "; }
    void OnAnyActive(GameEntity&) override { heard += "wakes "; }
};

TEST_F(World, ListenersHearTheLastValueOnceAFrame)
{
    GameEventSystems events(contexts);
    Hearer hearer;
    GameEntity& unit = game.CreateEntity();
    GameEntity& listening = game.CreateEntity();
    unit.AddHpListener(hearer);
    unit.AddActiveRemovedListener(hearer);
    listening.AddAnyFoodListener(hearer);
    listening.AddAnyActiveListener(hearer);

    unit.AddHp(1);
    unit.ReplaceHp(2);
    unit.isActive(true);
    unit.isActive(false); // added and removed: only the removal is heard
    game.SetFood(7);
    events.Execute();
    // The order is that of the events and not of the changes, as the hp changed first and are
    // heard last. The value 1 was replaced before the events ran and is never heard.
    EXPECT_EQ(hearer.heard, "sleeps food7 hp2 ");
}

TEST_F(World, AListenerMayDestroyAnotherListenersEntity)
{
    GameEventSystems events(contexts);
    Hearer first, second;
    GameEntity& a = game.CreateEntity();
    GameEntity& b = game.CreateEntity();
    for (GameEntity* unit : {&a, &b}) {
        unit->AddHpListener(first);
        unit->AddHpListener(second);
        unit->AddHp(1);
    }
    first.then = [&](GameEntity& entity) {
        if (&entity == &a) {
            // The second listener of this entity still hears of the change, though the list was
            // altered during its call.
            a.RemoveHpListener(first); // the list that is being called is a copy
            game.Destroy(b);
        }
    };
    events.Execute();
    // Each hears a single event, the one of the first entity. The other entity was destroyed
    // before its turn, so nobody is told of it.
    EXPECT_EQ(first.heard, "hp1 ");
    EXPECT_EQ(second.heard, "hp1 ");
}

/// As views do that close, or show another entity, when they hear of a change.
TEST_F(World, SubscriptionsMayEndWhileTheirEventIsTold)
{
    GameEventSystems events(contexts);
    std::string heard;
    GameEntity& unit = game.CreateEntity();
    GameEntity& next = game.CreateEntity();
    Subscriptions closing, moving;
    closing.Listen<IHpListener>(unit, [&, last = std::string("closed ")](const GameEntity& hurt) {
        heard += "hp" + std::to_string(int(hurt.hp())) + " ";
        // Ends the subscription whose function is running right now. The function and what it
        // captured must live on until it returns, as the last line still reads its own string.
        closing.End();
        moving.End();
        // Subscribes anew during the event. The former function is not called any more for this
        // change, and the new one isn't called for it either.
        moving.Listen<IHpListener, IAnyFoodListener>(next, [&] { heard += "next "; });
        heard += last;
    });
    moving.Listen<IHpListener>(unit, [&] { heard += "former "; });
    unit.AddHp(1);
    events.Execute();
    EXPECT_EQ(heard, "hp1 closed ");

    heard.clear();
    unit.ReplaceHp(2);
    next.AddHp(3);
    game.SetFood(7);
    events.Execute();
    // One call comes from the hp of the entity it now follows and one from the food of the whole
    // context. The closed subscription is silent, though its unit's hp changed too.
    EXPECT_EQ(heard, "next next ");
}

TEST_F(World, OneFrameSignalsEndWithTheFrame)
{
    GameCleanupSystems cleanup(contexts);
    GameEntity& button = game.CreateEntity();
    button.isTryBuy(true);
    button.AddRewardedAdResult(true);
    game.isStartBattle(true);
    cleanup.Cleanup();
    // Only the signals are taken off. The button itself lives on, and so would its other
    // components.
    EXPECT_TRUE(button.isEnabled());
    EXPECT_FALSE(button.isTryBuy());
    EXPECT_FALSE(button.hasRewardedAdResult());
    EXPECT_FALSE(game.isStartBattle());
}

// Plays a button that is pressed in the middle of a frame, and changes its hp each time as well.
struct PressSystem final : ecs::System, ecs::ExecuteSystem {
    explicit PressSystem(GameEntity& button) : button(button) {}
    void Execute() override
    {
        button.ReplaceHp(button.hp() + 1);
        button.isTryBuy(true);
    }
    GameEntity& button;
};

TEST_F(World, ASystemThatRunsTooEarlyForASignalIsNamed)
{
    std::vector<size_t> early, late;
    GameEntity &button = game.CreateEntity(), &touched = game.CreateEntity();
    button.AddHp(1);
    touched.AddHp(1);
    ecs::Feature frame;
    frame.AddNamed<Recorder>("EarlySystem", game, ecs::Gained(GameMatcher::TryBuy()), early);
    frame.Add<PressSystem>(button);
    frame.AddNamed<Recorder>("LateSystem", game, ecs::Gained(ecs::AllOf(GameMatcher::TryBuy(), GameMatcher::Hp())),
                             late);
    frame.Add<PressSystem>(button); // changes what LateSystem has seen
    frame.Add<GameCleanupSystems>(contexts);
    // Raised before the frame starts, so both recorders see this one.
    touched.isTryBuy(true);
    frame.Execute();
    ExpectError("EarlySystem never sees this TryBuy");
    frame.Cleanup();
    // The early system ran before the press and saw only the signal raised beforehand. The late
    // one saw both entities. The second press comes after it but adds no new signal, so there is
    // no complaint about that system.
    EXPECT_EQ(early, std::vector<size_t>{1});
    EXPECT_EQ(late, std::vector<size_t>{2});
}

TEST_F(World, AnEntityDescribesItself)
{
    GameEntity& entity = game.CreateEntity();
    entity.AddCurrency(CurrencyType::Gems);
    entity.AddBurn(0.5, 3, 1, BurnType::Poison);
    entity.isDead(true);
    // Components come in the order of the context and not in that of adding. One with a single
    // value is written as that value, one with several as an object, and a flag as true.
    EXPECT_EQ(game.Describe(entity),
              R"({"entity":0,"Burn":{"DamagePercent":0.5,"Ticks":3,"TickInterval":1,"BurnType":"Poison"},)"
              R"("Currency":"Gems","Dead":true,"Id":0})");
}

} // namespace
