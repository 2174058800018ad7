/*
 * Lets coins drop into the world when a reward is claimed and flies them to a counter on the
 * screen. CurrencyDropView::Begin listens for claims and passes those of its cache's currency to
 * OnReward, where the two derived views choose the sprite, direction and target and call Fall for
 * each coin. Fall takes a coin from the pool, plays its whole way as one sequence and gives it
 * back at the end. The label of CurrencyCacheWithParticlesView grows as coins arrive, not when the
 * reward is claimed.
 */
#include "currency/battle_coins.h"

#include "config/coin_sprites.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "host/random.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/world/draw_order.h"
#include "host/world/quads.h"
#include "host/world/rig.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

void CurrencyParticleView::Setup(host::Sprite sprite, bool isRare)
{
    const float height = isRare ? 1.4f : 0.62f; // in the world, however much of the drawing it fills
    halo_->SetActive(isRare);
    icon_->sprite = sprite;
    if (!sprite) return;
    const host::Rect seen = host::SeenPart(*sprite.info(), sprite.info()->copies.front().part);
    // Scales by the visible part, not by the whole image. If that part is 62 high, a common coin
    // gets 0.62 / 62 = 0.01 times kUnitsPerWorld.
    icon_->object().SetScale(height * host::kUnitsPerWorld / seen.h);
    // Moves the icon against the centre of its visible part, so that this centre lies on the
    // coin's own position.
    icon_->object().SetPosition(seen.center() * (-height / seen.h));
}

void CurrencyParticleView::CastShadow(std::optional<float> groundY)
{
    shadow_->SetActive(groundY.has_value());
    // Fall starts a coin at scale 0; until it has grown a little, the shadow isn't placed.
    if (groundY && object().scale().y > 0) shadow_->SetWorldPosition({object().worldPosition().x, *groundY});
}

void CurrencyDropView::Begin(Contexts& contexts, GameEntity& cache)
{
    // A second Begin first ends the old listeners and coins; otherwise a claim would be answered
    // twice.
    Dispose();
    contexts_ = &contexts;
    cache_ = cache;
    subscriptions_.Listen<IAnyClaimListener>(contexts, [this](GameEntity& reward) {
        const GameEntity* shown = cache_.get();
        // The cache may be gone by the time a reward is claimed, and the listener hears claims of
        // other currencies as well.
        if (!shown || !reward.hasPosition() || !reward.hasCurrencyType() || !reward.hasRewardAmount()) return;
        if (reward.currencyType() == shown->currencyType()) OnReward(reward, reward.isMultiGoldOnDeath() ? 2 : 1);
    });
    host::Object& layer = host::Object::Create("Coins");
    layer_ = layer;
    // `layer` is itself a reference, so the lambda refers to the object and not to a local
    // variable that ends with this call. Dispose gives up the layer and the pool together.
    pool_.emplace([&layer] {
        return host::Instantiate(*host::FindTemplate("CurrencyParticle"), &layer).get<CurrencyParticleView>();
    });
}

void CurrencyDropView::Dispose()
{
    // Ends the listeners first, so that no claim can reach Fall once the pool is gone.
    subscriptions_.End();
    if (host::Object* layer = layer_.get()) layer->Destroy();
    layer_ = {};
    pool_.reset();
}

void CurrencyDropView::Fall(const Drop& drop)
{
    const SfxConfig& sounds = contexts_->game.audioConfig()->SfxConfig;
    const host::Vec2 counter = PlaceOnScreen(*drop.target);

    CurrencyParticleView& coin = pool_->Pull();
    host::Object& object = coin.object();
    coin.Setup(drop.sprite, drop.isRare);
    object.SetPosition(drop.from);
    object.SetScale(0);
    object.SetDrawOrder(host::draw_order::kAbove + drop.drawOrder);

    // The coin lands at `hit`, then hops on in the same direction to `end`. From (3, -1) with a
    // way of (-2, -2.5), it lands at (1, -3.5) and comes to rest at (0.4, -4.25).
    const host::Vec2 hit = drop.from + drop.way;
    const host::Vec2 end = drop.from + drop.way * 1.3f;
    const host::Vec2 bounce = (hit + end) / 2 + host::Vec2{0, 1.2f};
    const host::Vec2 top = (drop.from + hit) / 2 + host::Vec2{0, 4};
    // The shadow of what lands beyond the road lies at its far edge.
    constexpr float kFarEdge = 2.3f, kBelow = 0.33f;
    // Runs for 0.68 seconds, which is the fall of 0.4 and the hop of 0.28 together. At a y of 1
    // the shadow lies at 0.67; from 2.63 upwards it stays at 2.3.
    const auto followOnGround = [=, &coin](float y) { coin.CastShadow(std::min(y - kBelow, kFarEdge)); };
    const auto flyToCounter = [this, &object, end, counter](float part) { // follows the camera
        // The counter is a place on the screen, so it is converted anew at each step while the
        // camera may move.
        object.SetPosition(host::Lerp(end, contexts_->game.mainCamera()->ToWorld(counter), part));
    };
    host::Sequence(object)
        .Call([&sounds] { AudioHelper::PlaySfx(sounds.CoinDrop, 0.4f); })
        .Append(host::MoveAlong(object, drop.from, top, hit, 0.4f).With(host::Ease::Linear))
        .Join(host::ScaleTo(object, 1, 0.4f).With(host::Ease::Linear))
        .Append(host::MoveAlong(object, hit, bounce, end, 0.28f).With(host::Ease::Linear))
        .Wait(drop.restSeconds)
        .Call([&coin, &object] {
            // The rest is over: the shadow goes before the coin takes off, as the flight has no
            // ground beneath it.
            coin.CastShadow({});
            object.SetDrawOrder(host::draw_order::kAbove);
        })
        .Append(host::Change(object, 0, 1, 0.5f, flyToCounter).With(host::Ease::InOutSine))
        .Call([this, &coin, &sounds, arrive = drop.onArrival] {
            AudioHelper::PlaySfx(sounds.CoinCollected, 0.8f);
            if (arrive) arrive();
            // Last of all, since a coin in the pool may be pulled for another drop at once.
            pool_->Push(coin);
        })
        .Insert(0, host::Change(object, drop.from.y, end.y, 0.68f, followOnGround).With(host::Ease::Linear));
}

void CurrencyCacheWithParticlesView::Init(GameEntity* cache, Contexts& contexts)
{
    object().SetActive(cache != nullptr);
    if (!cache) return;
    Begin(contexts, *cache);
    type_ = cache->currencyType();
    // Counts what arrives from now on, not what the cache already holds.
    shown_ = 0;
    if (icon_) icon_->sprite = GetCurrentCoinSpriteConfig(contexts.game).Coin;
    Show();
}

void CurrencyCacheWithParticlesView::OnReward(GameEntity& reward, int coins)
{
    host::Random& random = host::looksRandom();
    const host::Vec2 from = reward.position();
    // Split so that the coins add up to the reward: 10 on two coins gives 5 on each arrival.
    const double share = reward.rewardAmount() / coins;
    for (int i = 0; i < coins; ++i) {
        // Sideways a coin goes towards the middle of the world, up or down away from it.
        const host::Vec2 way{(from.x > 0 ? -2.f : 2.f) + random.Range(-0.5f, 0.5f),
                             (from.y > 0 ? 2.5f : -2.5f) + random.Range(-0.3f, 0.3f)};
        Fall({.from = from,
              .way = way,
              .sprite = GetCurrentCoinSpriteConfig(contexts().game).WorldCoin,
              .restSeconds = 2,
              .target = icon_ ? &icon_->object() : &coinLabel_->object(),
              .onArrival = [this, share] { AddValue(share); }});
    }
}

void CurrencyCacheWithParticlesView::AddValue(double amount)
{
    shown_ += amount;
    Show();
    // A punch may still be running if coins arrive close together. It is stopped and the scale set
    // back to 1, so that the new one doesn't start from a label that is half grown.
    punch_.Kill();
    coinLabel_->object().SetScale(1);
    punch_ = host::PunchScale(coinLabel_->object(), 0.1f, 0.1f, 10, 1);
}

void CurrencyCacheWithParticlesView::Show()
{
    coinLabel_->SetText(FormatValue(contexts().game, shown_, type_, !icon_));
}

void CurrencyWorldParticlesView::Describe(host::Fields& fields)
{
    fields("CurrencySprite", currencySprite_)("FallDownwardsOnly", fallDownwardsOnly_)("AutoDestroy", autoDestroy_);
    fields("SortingOrder", sortingOrder_);
}

void CurrencyWorldParticlesView::Init(GameEntity& cache, Contexts& contexts)
{
    // The same cache again changes nothing, so coins on their way go on.
    if (this->cache() == &cache) return;
    Begin(contexts, cache);
    if (!autoDestroy_) return;
    // Has to come after Begin, whose Dispose would end this subscription too.
    subscriptions_.Listen<IAnyBattleSessionRemovedListener>(contexts, [this] {
        // The layer with the coins was created without a parent, so destroying this view's object
        // alone would leave it behind.
        Dispose();
        object().Destroy();
    });
}

void CurrencyWorldParticlesView::OnReward(GameEntity& reward, int coins)
{
    host::Random& random = host::looksRandom();
    const host::Vec2 from = reward.position();
    for (int i = 0; i < coins; ++i) {
        const host::Vec2 way{(from.x > 0 ? -2.f : 2.f) + random.Range(-1.f, 1.f),
                             (from.y > 0 && !fallDownwardsOnly_ ? 2.5f : -2.5f) + random.Range(-0.3f, 0.3f)};
        Fall({.from = from,
              .way = way,
              .sprite = currencySprite_,
              .isRare = true,
              .drawOrder = sortingOrder_,
              .restSeconds = 4,
              .target = currencyTarget_.get()});
    }
}

namespace {

HOST_BEHAVIOUR(CurrencyParticleView);
HOST_BEHAVIOUR(CurrencyCacheWithParticlesView);
HOST_BEHAVIOUR(CurrencyWorldParticlesView);

} // namespace
