/*
 * Shows a reward as a burst of icons that scatter from one place and then curve into a counter.
 * The icons are pooled children of one overlay object, which the first flight makes and Clear
 * destroys. Fly turns start and target into local coordinates of that object, pulls one icon for
 * each coin and puts all their moves, sounds and callbacks into a single sequence. On landing, an
 * icon goes back to the pool before the caller is told. The callbacks hold a bare `this`, so Clear
 * has to run before the owner goes.
 */
#include "currency/flying_coins.h"

#include "host/engine.h"
#include "host/random.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

const host::Canvas& GetCanvas(const host::Object& object)
{
    if (const host::Canvas* canvas = host::CanvasOf(object)) return *canvas;
    throw host::InvalidOperationError(object.path() + " is no part of the interface");
}

bool IsOutside(float place, float length) { return place < 0 || place > length; }

bool IsRevealDue(UiContext& ui)
{
    return std::ranges::any_of(ui.GetGroup(UiMatcher::SummonAnimationData()).entities(),
                               [](const UiEntity* reveal) { return !reveal->isDestroyed(); });
}

} // namespace

host::Vec2 PlaceOnScreen(const host::Object& part) { return GetCanvas(part).ToScreen(part.worldRect().center()); }

void BurstFrom(GameEntity& reward, const host::Object& place) { reward.ReplaceScreenPosition(PlaceOnScreen(place)); }

// Layer and pool are made together, since the pool's factory refers to this very layer. If the
// layer is gone, the next call builds both anew.
host::Object& CoinFlights::Layer(const Contexts& contexts)
{
    if (host::Object* layer = layer_.get()) return *layer;
    host::Object& layer = host::Object::Create("Coins", contexts.ui.overlayAreaParent().get());
    layer.SetSizing({.free = true});
    layer_ = layer;
    pool_.emplace([&layer] {
        return host::Instantiate(*host::FindTemplate("CurrencyUiParticle"), &layer).get<CurrencyUiParticleView>();
    });
    return layer;
}

void CoinFlights::Clear()
{
    if (host::Object* layer = layer_.get()) layer->Destroy();
    layer_ = {};
    pool_.reset();
}

void CoinFlights::Fly(Contexts& contexts, const Flight& flight)
{
    if (flight.count < 1) return;
    host::Object& place = Layer(contexts);
    if (IsRevealDue(contexts.ui)) {
        // The flight is copied into the call, because the caller's reference won't last that long.
        // Fly then checks again, every 0.1 seconds until no reveal is left.
        host::DelayedCall(place, 0.1f, [this, &contexts, flight] { Fly(contexts, flight); });
        return;
    }
    const SfxConfig& sounds = contexts.game.audioConfig()->SfxConfig;
    const host::Canvas& canvas = GetCanvas(place);
    const host::Vec2i screen = host::engine().screenSize();
    const host::Vec2 from = canvas.ToCanvas(flight.from.value_or(host::Vec2{float(screen.x), float(screen.y)} / 2));
    const host::Vec2 start = place.ToLocal(from);
    const host::Vec2 target = place.ToLocal(flight.target->worldRect().center());
    const host::Vec2 room = canvas.object().size();

    host::Sequence all(place);
    all.CallAt(0, [&sounds] { AudioHelper::PlaySfx(sounds.CoinSpawn, 0.8f); });
    for (int i = 0; i < flight.count; ++i) {
        CurrencyUiParticleView& coin = pool_->Pull();
        coin.Setup(flight.icon);
        coin.object().SetPosition(start);
        // Coins are pulled before the delay and before their turn, so they wait at scale zero,
        // unseen.
        coin.object().SetScale(0);

        const float distance = host::looksRandom().Range(0.6f, 1.f) * room.x * 0.3f;
        host::Vec2 way = host::looksRandom().InUnitCircle() * distance;
        // Mirrored, not clamped: on a canvas 1000 wide, a coin from 950 with a way of 120 would
        // end at 1070, so it goes to 830.
        if (IsOutside(from.x + way.x, room.x)) way.x = -way.x; // it would leave the screen
        if (IsOutside(from.y + way.y, room.y)) way.y = -way.y;
        const host::Vec2 spread = start + way;
        // Bends the path towards the side of the burst: with start 0, way 100 and target 500, the
        // spread is 100 and the bend 0 + 200 + 200 = 400.
        const host::Vec2 bend = start + (target - spread) * 0.5f + host::Vec2{2 * way.x, 0};

        constexpr float kFlightSeconds = 0.6f;
        // The take-off is exactly the end of the burst, or two moves would pull at one coin. Coin
        // 5 starts at 0.1, bursts for 0.35 and takes off at 0.45.
        const float takesOff = 0.15f + 0.06f * float(i);
        const float burst = 0.15f + 0.04f * float(i);
        all.Insert(0.02f * float(i), host::MoveTo(coin.object(), spread, burst).With(host::Ease::OutQuad));
        all.Insert(0.02f * float(i), host::ScaleTo(coin.object(), 1, burst).With(host::Ease::OutQuad));
        all.CallAt(takesOff, [&sounds] { AudioHelper::PlaySfx(sounds.CoinFly, 0.1f); });
        all.Insert(takesOff,
                   host::MoveAlong(coin.object(), spread, bend, target, kFlightSeconds).With(host::Ease::InQuad));
        all.Insert(takesOff, host::ScaleTo(coin.object(), 0.7f, kFlightSeconds).With(host::Ease::InQuad));
        all.CallAt(takesOff + kFlightSeconds, [this, &coin, &sounds, arrive = flight.onArrival] {
            pool_->Push(coin);
            AudioHelper::PlaySfx(sounds.CoinCollected, 0.8f);
            if (arrive) arrive();
        });
    }
    all.After(flight.delay);
}
