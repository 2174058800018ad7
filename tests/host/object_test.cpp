/*
 * Checks the life cycle of objects and their behaviours, the search and order of children, and the
 * geometry of rectangles and positions. For the life cycle, Witness writes each callback as
 * "object.call" into the global list calls, and Taken hands over that list and empties it, so each
 * expectation covers just what happened since the previous one. Tests drive the scene by hand
 * through PhysicsStep, Frame, LateFrame and EndDestroyed; their order is part of what is tested.
 */
#include "host/scene/scene.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

/// What was called on every Witness.
std::vector<std::string> calls;

struct Witness : Behaviour, IFrame, ILateFrame, IPhysicsStep {
    void Note(const char* call) { calls.push_back(object().name() + "." + call); }
    void OnWake() override { Note("wake"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnFrame(float) override { Note("frame"); }
    void OnLateFrame() override { Note("late"); }
    void OnPhysicsStep(float) override { Note("physics"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
};

// The exchange leaves an empty list behind, so no call is counted in two expectations.
std::vector<std::string> Taken() { return std::exchange(calls, {}); }
using Calls = std::vector<std::string>;

class ObjectTest : public testing::Test {
protected:
    // The list is global and outlives a test, so leftovers of an earlier one must go.
    ObjectTest() { calls.clear(); }
    Scene scene_;
};

void ExpectNear(Rect a, Rect b)
{
    EXPECT_NEAR(a.x, b.x, 1e-3f);
    EXPECT_NEAR(a.y, b.y, 1e-3f);
    EXPECT_NEAR(a.w, b.w, 1e-3f);
    EXPECT_NEAR(a.h, b.h, 1e-3f);
}

TEST_F(ObjectTest, WholeTreeWakesBeforeAnythingIsEnabled)
{
    auto popup = std::make_unique<Object>("popup");
    popup->Add<Witness>();
    Object& button = popup->AddChild(std::make_unique<Object>("button"));
    button.Add<Witness>();
    Object& hint = popup->AddChild(std::make_unique<Object>("hint"));
    hint.SetActive(false);
    hint.Add<Witness>();
    // The tree is not part of a scene yet, so adding behaviours calls nothing.
    EXPECT_EQ(Taken(), Calls{});

    Object& added = scene_.root().AddChild(std::move(popup));
    // Waking the whole tree first lets OnEnable of one object rely on the others being awake. The
    // inactive hint gets neither call.
    EXPECT_EQ(Taken(), (Calls{"popup.wake", "button.wake", "popup.enable", "button.enable"}));

    scene_.PhysicsStep(1 / 60.f);
    scene_.LateFrame();
    EXPECT_EQ(Taken(), Calls{}) << "nothing runs before OnStart";

    scene_.Frame(1 / 60.f);
    // Starting is done for both objects before the first of them gets its frame.
    EXPECT_EQ(Taken(), (Calls{"popup.start", "button.start", "popup.frame", "button.frame"}));

    hint.SetActive(true);
    // OnWake was put off until the object became active for the first time. OnStart would follow
    // in the next frame.
    EXPECT_EQ(Taken(), (Calls{"hint.wake", "hint.enable"}));

    added.SetActive(false);
    // The hint is disabled although it has never been started: OnDisable answers OnEnable, not
    // OnStart.
    EXPECT_EQ(Taken(), (Calls{"popup.disable", "button.disable", "hint.disable"}));
    scene_.Frame(1 / 60.f);
    EXPECT_EQ(Taken(), Calls{});
    // Switching off a behaviour of an inactive object calls nothing by itself, but keeps it out
    // when the tree comes back. Nobody wakes a second time.
    button.get<Witness>()->SetEnabled(false);
    added.SetActive(true);
    EXPECT_EQ(Taken(), (Calls{"popup.enable", "hint.enable"}));
}

TEST_F(ObjectTest, DestroyedObjectStaysWholeUntilTheEndOfTheFrame)
{
    Object& army = Object::Create("army");
    army.Add<Witness>();
    Object& unit = Object::Create("unit", &army);
    unit.Add<Witness>();
    // Gets OnStart out of the way; without it OnLateFrame below would not be called.
    scene_.Frame(0);
    calls.clear();

    const ObjectRef ref = unit;
    army.Destroy();
    // A second Destroy must change nothing: OnDisable and OnDestroy are expected once for each
    // object.
    army.Destroy();
    EXPECT_TRUE(unit.isDestroyed());
    EXPECT_EQ(ref.get(), &unit);
    scene_.LateFrame();
    EXPECT_EQ(Taken(), (Calls{"army.late", "unit.late"}));

    bool dropped = false;
    // Runs inside EndDestroyed while the reference still finds the unit; the value is kept to be
    // checked afterwards.
    scene_.BeforeEnd([&] { dropped = bool(ref); });
    scene_.EndDestroyed();
    // As with waking, the whole tree finishes one step before the next begins: both objects are
    // disabled before the first is destroyed.
    EXPECT_EQ(Taken(), (Calls{"army.disable", "unit.disable", "army.destroy", "unit.destroy"}));
    EXPECT_TRUE(dropped) << "what the object owns must end before it";
    EXPECT_FALSE(ref);
    EXPECT_TRUE(scene_.root().children().empty());
}

TEST_F(ObjectTest, ChildTakenOutOfDestroyedParentLivesOn)
{
    Object& popup = Object::Create("popup");
    Object& entry = Object::Create("entry", &popup);
    popup.Destroy();
    // A null parent moves the entry directly below the root. It counted as destroyed through its
    // parent, so leaving in time saves it.
    entry.SetParent(nullptr);
    EXPECT_FALSE(entry.isDestroyed());
    scene_.EndDestroyed();
    ASSERT_EQ(scene_.root().children().size(), 1u);
    EXPECT_EQ(scene_.root().children()[0].get(), &entry);
}

struct Converter : Behaviour {
    void OnWake() override
    {
        calls.push_back("convert");
        // Removes the behaviour during its own first callback; the caller must neither touch it
        // afterwards nor go on to OnEnable.
        object().Remove(*this);
    }
    void OnEnable() override { calls.push_back("never"); }
};
struct Quitter : Behaviour, IFrame {
    // The object becomes inactive while it is still being enabled, so OnFrame must not follow.
    void OnEnable() override { object().SetActive(false); }
    void OnFrame(float) override { calls.push_back("never"); }
};
struct Breeder : Behaviour, IFrame {
    // Created while behaviours are being started, the egg is still started and updated in the same
    // frame.
    void OnStart() override { Object::Create("egg").Add<Witness>(); }
    void OnFrame(float) override
    {
        // Created while frames are being handed out, the chick wakes at once but has to wait for
        // OnStart, and so for its first OnFrame, until the next frame.
        Object::Create("chick").Add<Witness>();
        object().Destroy();
    }
};

TEST_F(ObjectTest, CallbacksMayChangeTheTree)
{
    Object& converted = Object::Create("converted");
    converted.Add<Converter>();
    EXPECT_TRUE(converted.behaviours().empty());
    EXPECT_EQ(Taken(), Calls{"convert"});

    Object& quitter = Object::Create("quitter");
    quitter.Add<Quitter>();
    EXPECT_FALSE(quitter.isActiveInHierarchy());

    Object::Create("hen").Add<Breeder>();
    scene_.Frame(0);
    EXPECT_EQ(Taken(), (Calls{"egg.wake", "egg.enable", "egg.start", "chick.wake", "chick.enable", "egg.frame"}));
    // Ends the hen; if it stayed, its next OnFrame would create another chick.
    scene_.EndDestroyed();
    scene_.Frame(0);
    EXPECT_EQ(Taken(), (Calls{"chick.start", "egg.frame", "chick.frame"}));
}

struct Thrower : Behaviour, IFrame {
    void OnWake() override { throw std::runtime_error("wake"); }
    void OnFrame(float) override { throw std::runtime_error("frame"); }
};

TEST_F(ObjectTest, FailureEndsOnlyItsOwnCall)
{
    // The expected errors are announced first, because Add below already runs OnWake.
    ExpectError("runtime_error: wake");
    ExpectError("runtime_error: frame");
    Object::Create("broken").Add<Thrower>();
    Object::Create("sound").Add<Witness>();
    // Drops the wake and enable calls of the sound object, which are not the point here.
    calls.clear();
    scene_.Frame(0);
    scene_.Frame(0);
    EXPECT_EQ(Taken(), (Calls{"sound.start", "sound.frame", "sound.frame"}));
}

TEST_F(ObjectTest, SiblingsCanBeReorderedAndFoundByPath)
{
    Object& list = Object::Create("list");
    for (const char* name : {"a", "b", "c", "d"}) Object::Create(name, &list);
    const auto order = [&] {
        std::string names;
        for (const auto& child : list.children()) names += child->name();
        return names;
    };
    // The index is the place after the move: taking "a" out of "abcd" leaves "bcd", and "a" at 2
    // gives "bcad".
    list.FindChild("a")->SetSiblingIndex(2);
    EXPECT_EQ(order(), "bcad");
    list.FindChild("d")->SetSiblingIndex(0);
    EXPECT_EQ(order(), "dbca");
    list.FindChild("b")->SetLastSibling();
    EXPECT_EQ(order(), "dcab");
    EXPECT_EQ(list.FindChild("a")->siblingIndex(), 2);

    // FindChild takes the nearest object, not the first in depth; a path may continue below any of that name.
    Object::Create("Icon", list.children()[0].get());
    Object& icon = Object::Create("Icon", &list);
    Object& label = Object::Create("Label", &icon);
    EXPECT_EQ(list.FindChild("Icon"), &icon);
    // The Icon below "d" has no Label, so the search has to go on to the other Icon.
    EXPECT_EQ(list.FindChild("Icon/Label"), &label);
    EXPECT_EQ(list.FindChild("Label/Icon"), nullptr);
    EXPECT_THROW(list.GetChild("Label/Icon"), ArgumentError);
    EXPECT_EQ(label.path(), "list/Icon/Label");
    // The label lies below the list, so this move would close the tree into a ring.
    EXPECT_THROW(list.SetParent(&label), std::invalid_argument);
}

TEST_F(ObjectTest, RectanglesFollowAnchorsPivotAndSize)
{
    Object& screen = Object::Create("screen");
    screen.SetPivot({0, 0});
    screen.SetSizeDelta({1080, 1920});

    struct Case {
        Vec2 anchorMin, anchorMax, pivot, anchored, delta;
        Rect world;
    };
    // World y points up. In the third case the top edge lies 28 below 1920, at 1892, and the
    // height of 76 puts y at 1816. In the last, the height follows the screen: 1920 - 20 = 1900,
    // centred at 960, so y is 10.
    const Case cases[] = {
        {{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {0, 0}, {0, 0, 1080, 1920}},
        {{0, 0}, {1, 1}, {0, 0}, {10, 20}, {-30, -40}, {10, 20, 1050, 1880}},
        {{0, 1}, {0, 1}, {0, 1}, {34, -28}, {330, 76}, {34, 1816, 330, 76}},
        {{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {0, 100}, {200, 50}, {440, 100, 200, 50}},
        {{1, 0}, {1, 1}, {1, 0.5f}, {-5, 0}, {100, -20}, {975, 10, 100, 1900}},
    };
    Object& box = Object::Create("box", &screen);
    for (const Case& c : cases) {
        box.SetAnchors(c.anchorMin, c.anchorMax);
        box.SetPivot(c.pivot);
        box.SetAnchoredPosition(c.anchored);
        box.SetSizeDelta(c.delta);
        ExpectNear(box.worldRect(), c.world);
        // Offsets describe the same rectangle as position and size.
        const Vec2 min = box.offsetMin(), max = box.offsetMax();
        // Clears the rectangle first, so that the next call has to restore it from the two offsets
        // alone.
        box.SetOffsets({}, {});
        box.SetOffsets(min, max);
        ExpectNear(box.worldRect(), c.world);
        box.SetPosition(box.position());
        ExpectNear(box.worldRect(), c.world);
    }

    screen.SetSizeDelta({1000, 1000});
    // The box still has the settings of the last case: its right edge is at 1000 - 5 = 995 and its
    // height is 1000 - 20 = 980.
    ExpectNear(box.worldRect(), {895, 10, 100, 980});
    Object& inner = Object::Create("inner", &box);
    inner.SetAnchors({0, 0}, {1, 1});
    ExpectNear(inner.worldRect(), {895, 10, 100, 980});
    screen.SetSizeDelta({1000, 500});
    // A change of the screen has to reach the grandchild as well, through the box between them.
    ExpectNear(inner.worldRect(), {895, 10, 100, 480});
}

TEST_F(ObjectTest, WorldPositionFollowsRotationAndScale)
{
    Object& tower = Object::Create("tower");
    tower.SetPosition({10, 0});
    tower.SetRotation(90);
    tower.SetScale(2);
    Object& flag = Object::Create("flag", &tower);
    flag.SetPosition({3, 0});
    // Scale turns (3, 0) into (6, 0), rotation by 90 degrees into (0, 6), and the position of the
    // tower adds (10, 0).
    EXPECT_NEAR(flag.worldPosition().x, 10, 1e-4f);
    EXPECT_NEAR(flag.worldPosition().y, 6, 1e-4f);

    flag.SetWorldPosition({4, 2});
    EXPECT_NEAR(flag.worldPosition().x, 4, 1e-4f);
    EXPECT_NEAR(flag.worldPosition().y, 2, 1e-4f);
    // The way back: (4, 2) - (10, 0) is (-6, 2), halved (-3, 1), and turned back by 90 degrees (1,
    // 3).
    EXPECT_NEAR(flag.position().x, 1, 1e-4f);
    EXPECT_NEAR(flag.position().y, 3, 1e-4f);

    tower.SetPosition({0, 0});
    EXPECT_NEAR(flag.worldPosition().x, -6, 1e-4f);
    const Vec2 local = flag.position();
    flag.SetParent(nullptr);
    // A change of parent keeps the local position, not the place in the world: the flag jumps from
    // (-6, 2) to (1, 3).
    EXPECT_EQ(flag.position(), local);
    EXPECT_EQ(flag.worldPosition(), local);
}

} // namespace
