/*
 * Steps tweens by hand against a live scene, so no test waits for a real clock. A test starts
 * tweens on the shared object, advances them in fixed steps, then compares the object's state or
 * the string of letters its callbacks appended, whose order is the order of the calls.
 */
#include "host/scene/tween.h"

#include "host/log.h"
#include "host/random.h"
#include "host/scene/scene.h"
#include "host/widgets/graphic.h"

#include <gtest/gtest.h>

namespace {

using namespace host;

class Tweening : public testing::Test {
protected:
    // Rounds to a whole number of steps, so 0.5 s at 1/60 gives 30 updates and float error drops
    // none. Destroyed objects are ended after each update, so tweens meet their loss between two
    // updates.
    void Run(float seconds, float step = 1 / 60.f)
    {
        for (int frames = int(std::lround(seconds / step)); frames > 0; --frames) {
            tweens.Update(step, step);
            scene.EndDestroyed();
        }
    }
    std::function<void()> Note(std::string text)
    {
        return [this, text] { notes += text; };
    }

    Log log;
    Chance chance{1};
    Tweens tweens;
    Scene scene;
    Object& object = Object::Create("object");
    std::string notes;
};

TEST_F(Tweening, EasesRunSmoothlyFromZeroToOne)
{
    for (int i = 0; i <= int(Ease::InOutBounce); ++i) {
        EXPECT_EQ(ApplyEase(Ease(i), 0), 0);
        EXPECT_EQ(ApplyEase(Ease(i), 1), 1);
        EXPECT_NEAR(ApplyEase(Ease(i), 0.0001f), 0, 0.02f) << i;
        EXPECT_NEAR(ApplyEase(Ease(i), 0.9999f), 1, 0.02f) << i;
        for (float t = 0; t < 1; t += 0.001f)
            EXPECT_NEAR(ApplyEase(Ease(i), t), ApplyEase(Ease(i), t + 0.001f), 0.05f) << i;
    }
    EXPECT_FLOAT_EQ(ApplyEase(Ease::OutQuad, 0.5f), 0.75f);
    EXPECT_GT(ApplyEase(Ease::OutBack, 0.6f), 1.05f);
    EXPECT_LT(ApplyEase(Ease::InBack, 0.4f), -0.05f);
    EXPECT_FLOAT_EQ(ApplyEase(Ease::OutBounce, 1 / 2.75f), 1);
}

TEST_F(Tweening, StartsWhereTheObjectIsAfterTheDelay)
{
    MoveTo(object, {10, 20}, 1).With(Ease::Linear).After(1);
    Run(0.5f);
    // Moved during the delay, so the tween must read its start only at 1 s. At 1.5 s it is halfway
    // from (0, 10) to (10, 20), which is (5, 15).
    object.SetPosition({0, 10});
    Run(1);
    EXPECT_NEAR(object.position().x, 5, 0.01f);
    EXPECT_NEAR(object.position().y, 15, 0.01f);
    Run(1);
    EXPECT_FLOAT_EQ(object.position().x, 10);
    EXPECT_FLOAT_EQ(object.position().y, 20);
    EXPECT_EQ(tweens.count(), 0);
}

TEST_F(Tweening, RunsASequenceInOrderEvenInOneLargeStep)
{
    for (const float step : {1 / 60.f, 10.f}) {
        notes.clear();
        object.SetPosition({});
        // The joined moves end at 1 and 0.5, the wait at 2 and the last move at 3. The change
        // without a duration must report 1 and nothing else, or a "?" gets into the notes.
        Tween sequence = Sequence(object)
                             .Call(Note("a"))
                             .Append(MoveXTo(object, 4, 1).OnStart(Note("b")).OnComplete(Note("c")))
                             .Join(MoveYTo(object, 2, 0.5f).OnComplete(Note("d")))
                             .Wait(1)
                             .Call(Note("e"))
                             .Append(Change(object, 0, 1, 0, [&](float t) { notes += t == 1 ? "f" : "?"; }))
                             .Append(MoveXTo(object, 8, 1))
                             .CallAt(0.25f, Note("g"))
                             .OnComplete(Note("h"));
        EXPECT_FLOAT_EQ(sequence.duration(), 3);
        Run(10, step);
        // Small steps call in order of time: g at 0.25, d at 0.5, c at 1. One large step finishes
        // each part in order of its start, so c and d come before g.
        EXPECT_EQ(notes, step < 1 ? "abgdcefh" : "abcdgefh");
        EXPECT_EQ(object.position(), (Vec2{8, 2}));
        EXPECT_TRUE(sequence.isComplete());
    }
}

TEST_F(Tweening, RepeatsFromTheStartOrBackAndForth)
{
    Tween pulse = Sequence(object)
                      .Append(ScaleTo(object, 2, 0.1f).With(Ease::Linear))
                      .Append(ScaleTo(object, 3, 0.1f).With(Ease::Linear))
                      .Call(Note("x"))
                      .Repeat(3);
    Run(0.25f, 0.05f);
    EXPECT_NEAR(object.scale().x, 1.5f, 0.01f);
    Run(1, 0.05f);
    EXPECT_EQ(notes, "xxx");
    EXPECT_EQ(object.scale().x, 3);

    notes.clear();
    Sequence(object)
        .Append(MoveXTo(object, 1, 1).With(Ease::Linear))
        .Call(Note("y"))
        .Append(MoveXTo(object, 3, 1).With(Ease::Linear))
        .Repeat(kEndless, Loop::BackAndForth);
    Run(0.5f, 0.125f);
    // Sampled at 0.5 s, 1.5 s and so on. A round goes from 0 over 1 to 3 in two seconds, and the
    // next one back. The call between the moves is passed at 1, 3 and 5 s, hence three notes.
    for (const float x : {0.5f, 2.f, 2.f, 0.5f, 0.5f, 2.f}) {
        EXPECT_NEAR(object.position().x, x, 0.01f);
        Run(1, 0.125f);
    }
    EXPECT_EQ(notes, "yyy");

    Tween swing = TurnTo(object, 720, 1).With(Ease::Linear).Repeat(2, Loop::BackAndForth);
    Run(0.75f, 0.125f);
    EXPECT_FLOAT_EQ(object.rotation(), 540);
    Run(2);
    EXPECT_EQ(object.rotation(), 0);
    EXPECT_TRUE(swing.isComplete());
}

TEST_F(Tweening, EndsWithItsObjectWithoutACall)
{
    Object& child = Object::Create("child", &object);
    DelayedCall(child, 1, Note("never"));
    Sequence(object).Wait(1).Call(Note("never"));
    // This sequence belongs to no object, so it goes on when the child ends. Only the child's own
    // part loses its call.
    Sequence().Append(MoveXTo(child, 5, 1).OnComplete(Note("never"))).Call(Note("after"));
    Run(0.5f);
    object.Destroy();
    Run(1);
    EXPECT_EQ(notes, "after");
    EXPECT_EQ(tweens.count(), 0);
}

TEST_F(Tweening, SurvivesWhatItsCallbacksDo)
{
    ExpectError("runtime_error: oh");
    Tween first, second;
    first = Sequence(object).Wait(0.1f).Call([&] {
        // The callback ends its own tween and drops the handle, then still reaches the notes
        // through its captures. The running function must therefore outlive the kill.
        first.Kill();
        first = {};
        notes += "1";
    });
    first.OnComplete(Note("never"));
    second = DelayedCall(0.2f, [&] {
        // So many new tweens may make their storage grow in the middle of an update. The kill
        // takes these, the destroyed object takes "2" before its turn, and only "3", which has no
        // object, still runs.
        for (int i = 0; i < 100; ++i) DelayedCall(object, 0, Note("."));
        KillTweensOf(object);
        DelayedCall(object, 0, Note("2"));
        second.Complete();
        object.Destroy();
        DelayedCall(0, Note("3"));
    });
    Tween third = DelayedCall(1, [] { throw std::runtime_error("oh"); });
    Run(2);
    EXPECT_EQ(notes, "13");
    EXPECT_TRUE(third.isComplete());
    EXPECT_EQ(log.Take().at(0).text, "std::runtime_error: oh");
    EXPECT_EQ(tweens.count(), 0);
}

TEST_F(Tweening, PausesCompletesAndIgnoresTheTimeScale)
{
    Tween tween = MoveXTo(object, 8, 1).With(Ease::Linear).Speed(2);
    Run(0.25f, 0.125f);
    EXPECT_FLOAT_EQ(object.position().x, 4);
    tween.Pause();
    Run(1);
    EXPECT_FLOAT_EQ(object.position().x, 4);
    EXPECT_FALSE(tween.isPlaying());
    tween.Play();
    tween.Complete();
    EXPECT_EQ(object.position().x, 8);
    EXPECT_TRUE(tween.isComplete());

    DelayedCall(1, Note("scaled"));
    DelayedCall(1, Note("real ")).IgnoreTimeScale();
    // The first argument is the scaled time, the second the real one. One update is enough for the
    // real second, while the scaled one needs four.
    for (int i = 0; i < 3; ++i) tweens.Update(0.25f, 1);
    EXPECT_EQ(notes, "real ");
    tweens.Update(0.25f, 1);
    EXPECT_EQ(notes, "real scaled");
    EXPECT_THROW(Sequence().Append(tween), InvalidOperationError);
}

TEST_F(Tweening, ShakesAndPunchesEndWhereTheyBegan)
{
    object.SetPosition({3, 4});
    ShakePosition(object, 1, {.strength = 2});
    ShakeRotation(object, 1, {.strength = 90});
    PunchScale(object, 0.1f, 0.1f);
    float furthest = 0, widest = 0;
    for (int i = 0; i < 59; ++i) {
        Run(1 / 60.f);
        furthest = std::max(furthest, Distance(object.position(), {3, 4}));
        widest = std::max(widest, object.scale().x);
    }
    EXPECT_GT(furthest, 1);
    EXPECT_LE(furthest, 2.001f);
    EXPECT_NEAR(widest, 1.08f, 0.02f);
    Run(0.1f);
    EXPECT_EQ(object.position(), (Vec2{3, 4}));
    EXPECT_EQ(object.scale(), (Vec2{1, 1}));
    EXPECT_EQ(object.rotation(), 0);
}

TEST_F(Tweening, EndsWhenItsBehaviourIsRemoved)
{
    CanvasGroup& group = object.Add<CanvasGroup>();
    FadeTo(group, 0, 1).With(Ease::Linear);
    Run(0.5f, 0.125f);
    EXPECT_FLOAT_EQ(group.alpha, 0.5f);
    // The object lives on, but the tween must not write to the alpha of a behaviour that is gone.
    object.Remove(group);
    Run(1);
    EXPECT_EQ(tweens.count(), 0);
}

} // namespace
