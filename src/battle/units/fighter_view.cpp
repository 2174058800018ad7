#include "battle/units/fighter_view.h"

#include "battle/units/units.h"

void FighterView::Setup()
{
    Listen<IWindingUpAttackListener>([this] { puppet_->Play(attackClip(), attackSeconds()); });
    Listen<ICancelAttackListener>([this] { puppet_->Cancel(); });
    Listen<ITargetInAttackRangeListener, ITargetInAttackRangeRemovedListener>([this] {
        if (entity().hasLoopedAttack()) puppet_->SetRepeating(entity().isTargetInAttackRange());
    });
    Listen<IAttackSpeedMultiplierListener>([this] {
        if (IsAttack(puppet_->clip())) puppet_->SetDuration(attackSeconds());
    });
    Listen<IFrozenListener>([this] { puppet_->SetSpeed(0); });
    Listen<IFrozenRemovedListener>([this] { Thaw(); });
    puppet_->SetSpeed(1);
    puppet_->SetRepeating(false);
}

void FighterView::OnFrame(float seconds)
{
    constexpr float kWalking = 0.1f; // world units in a second: slower ones stand
    constexpr float kQuickness = 12; // a second: the legs of a unit that is only pushed by its friends stand still
    if (!isLinked()) return;
    StandSteady(seconds);
    if (IsHeld(entity())) return; // its legs stay as they were
    velocity_ = host::Lerp(velocity_, body_->velocity(), std::min(seconds * kQuickness, 1.f));
    const float speed = host::GetLength(velocity_);
    if (speed > kWalking)
        puppet_->Rest("walk", speed / puppet_->unit().pace());
    else
        puppet_->Rest(hasWon() ? "cheer" : "idle");
}

/// Bodies in a crowd tremble. The puppet doesn't.
void FighterView::StandSteady(float seconds)
{
    constexpr float kQuickness = 4;   // a second
    constexpr float kFarthest = 0.1f; // world units: a unit that walks or is thrown is drawn close to its place
    const host::Vec2 place = object().worldPosition();
    const host::Vec2 lag = host::Lerp(seen_.value_or(place), place, std::min(seconds * kQuickness, 1.f)) - place;
    seen_ = place + lag * std::min(kFarthest / host::GetLength(lag), 1.f);
    body_->ShowAt(*seen_);
}

void FighterView::OnClipHit(const host::PuppetClip& clip)
{
    if (!isLinked()) return;
    GameEntity& fighter = entity();
    if (fighter.isDead() || !fighter.isWindingUpAttack() || !IsAttack(clip)) return;
    fighter.isExecuteAttack(true);
    fighter.isWindingUpAttack(false);
    fighter.ReplaceAttackExecutePosition(attackPoint() - body_->shownAside);
    fighter.ReplaceAttackExecuteRotation(puppet_->facesLeft ? 180 : 0);
}

void FighterView::Thaw()
{
    if (entity().isPetrified()) return;
    puppet_->SetSpeed(1);
    if (!entity().isDead()) puppet_->Cancel();
}

bool FighterView::IsAttack(const host::PuppetClip& clip) const
{
    const std::string_view attack = attackClip();
    return !attack.empty() && &clip == &puppet_->unit().GetClip(attack);
}

bool FighterView::hasWon() const
{
    const GameContext& game = contexts().game;
    return entity().isPlayer() ? game.isBattleWon() : game.isBattleLost();
}
