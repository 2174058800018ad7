/*
 * Moves a tree of flat limbs through clips and draws the result. OnClipStep advances the resting,
 * playing and hurt clips and reports hits and ends. For a picture, played() samples the current
 * clip and blends it with before_, pose() adds flinch and aim, and stance() carries that down the
 * tree to one transform per limb. Draw, Corners and muzzle work from stance(). SetUnit has to come
 * first, because the other steps dereference unit_ and the resting clip.
 */
#include "host/world/puppet.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/errors.h"
#include "host/guard.h"
#include "host/random.h"
#include "host/world/draw_order.h"
#include "host/world/quads.h"

namespace host {
namespace {

constexpr float kShortestPass = 0.01f;
// Stance's arrays have this size and are indexed by part without a check, so SetUnit refuses a
// longer puppet.
constexpr size_t kMostLimbs = 16;

PartPose Blended(const PartPose& a, const PartPose& b, float t)
{
    return {Lerp(a.turn, b.turn, t),     Lerp(a.x, b.x, t),           Lerp(a.y, b.y, t),
            Lerp(a.scaleX, b.scaleX, t), Lerp(a.scaleY, b.scaleY, t), Lerp(a.alpha, b.alpha, t)};
}

/// Turned and stretched about its pivot.
Affine PlaceOf(const PartPose& pose, Vec2 pivot)
{
    // The rightmost factor acts first: pivot to the origin, then stretch and turn, then back to
    // the pivot plus the pose's offset. With pivot x 10, scaleX 2 and no turn or offset, x 12
    // becomes 2, 4 and then 14.
    return Affine::Make(pivot + Vec2{pose.x, pose.y}, pose.turn, {pose.scaleX, pose.scaleY}) *
           Affine{1, 0, 0, 1, -pivot.x, -pivot.y};
}

Affine Mirror(bool left) { return {left ? -1.f : 1.f, 0, 0, 1, 0, 0}; }

} // namespace

HOST_BEHAVIOUR(Puppet);

Puppet::Puppet() { catchesTouches = false; }

void Puppet::Describe(Fields& fields)
{
    std::string id = unit_ ? unit_->id : "";
    std::string rest = "idle";
    fields("Unit", id)("Side", side_)("Rest", rest)("FacesLeft", facesLeft);
    SetUnit(id, side_);
    Rest(rest);
}

void Puppet::SetUnit(std::string_view id, Side side)
{
    unit_ = &rig().Unit(id);
    side_ = side;
    parts_ = FindPuppet(id);
    if (parts_.size() > kMostLimbs) throw DataError(unit_->id + " has too many limbs");
    for (const std::string_view name : {"weapon", "ammo", "arm_front", "teeth"}) {
        // The first name that is found wins. Without a match weapon_ ends as parts_.size(), which
        // no index in Draw equals.
        weapon_ = size_t(std::ranges::find(parts_, name, &PuppetPart::name) - parts_.begin());
        if (weapon_ < parts_.size()) break;
    }
    limbs_.clear();
    AddLimbs(-1);
    // These point to clips of the previous unit. An elapsed blend time then keeps played() from
    // mixing in a before_ that belongs to that unit too.
    play_ = hurt_ = rest_ = {};
    isNew_ = true;
    sinceChange_ = kBlendSeconds;
    Rest("idle");
}

void Puppet::TakePose(const Puppet& other)
{
    // Call it after SetUnit, which would end the blend. A Play or Rest before the first OnClipStep
    // keeps this pose, since BlendFromHere does nothing while isNew_ is set.
    before_ = other.pose();
    sinceChange_ = 0;
    facesLeft = other.looksLeft();
}

void Puppet::AddLimbs(int holder)
{
    for (size_t i = 0; i < parts_.size(); ++i) {
        if (parts_[i].parent != holder) continue;
        limbs_.push_back({uint8_t(i), uint8_t(rig().Part(parts_[i].name))});
        // Depth first, so a holder stands in limbs_ before what hangs on it; stance() relies on
        // that order.
        AddLimbs(int(i));
    }
}

void Puppet::Rest(std::string_view name, float speed)
{
    const PuppetClip& clip = unit_->GetClip(name);
    if (rest_.clip != &clip) {
        // While another clip plays, the resting one isn't seen, so changing it must not start a
        // blend.
        if (!play_.clip) BlendFromHere();
        rest_ = {&clip, clip.loops ? looksRandom().Range(0.f, clip.length) : 0};
    }
    rest_.speed = speed;
}

void Puppet::Start(std::string_view name, float seconds, Then then)
{
    const PuppetClip& clip = unit_->GetClip(name);
    // Has to precede the change of play_, from which played() takes the pose to blend from.
    BlendFromHere();
    play_ = {&clip};
    if (seconds > 0) SetDuration(seconds);
    then_ = then;
    next_ = clip.hit ? Next::Hit : Next::End;
}

void Puppet::Finish(std::string_view name)
{
    Start(name, 0, Then::Stay);
    const size_t ammo = rig().Part("ammo");
    // Start has just stored the present pose in before_. If the ammo is mostly faded there, it has
    // been thrown, and its limb stays away until SetUnit builds the limbs again.
    if (before_[ammo].alpha < 0.5f) std::erase_if(limbs_, [=](const Limb& limb) { return limb.pose == ammo; });
}

void Puppet::Cancel()
{
    if (!play_.clip) return;
    BlendFromHere();
    play_ = {};
}

void Puppet::SetDuration(float seconds)
{
    // A clip of 0.6 seconds that is to take 0.3 gets speed 2. The lower bound avoids a division by
    // zero.
    if (play_.clip) play_.speed = play_.clip->length / std::max(seconds, kShortestPass);
}

/// A puppet that is hit again before it stands straight is thrown back from its present pose.
void Puppet::Flinch()
{
    const PuppetClip& clip = unit_->GetClip("hurt");
    // `back` is the share of the way back that still lies ahead. With length 0.4, the farthest
    // point at 0.1 and time 0.25 it is 0.5, so the clip restarts at 0.05, half way out. Before the
    // farthest point it exceeds 1, and min keeps the present time.
    const float farthest = clip.hit.value_or(0), back = (clip.length - hurt_.time) / (clip.length - farthest);
    hurt_ = {&clip, hurt_.clip ? std::min(hurt_.time, farthest * back) : 0};
}

/// Also while it still blends: a limb never jumps. Nobody has seen a new puppet stand anywhere yet.
void Puppet::BlendFromHere()
{
    if (!now().clip || isNew_) return;
    // Not pose(): that adds flinch and aim, which would then count twice during the blend.
    before_ = played();
    sinceChange_ = 0;
}

/// In a crowd, units push each other to and fro. Only one that has clearly passed another changes places with it.
void Puppet::OnLateFrame()
{
    constexpr int kSlack = 40; // thousandths of a world unit
    const int place = draw_order::StandingAt(object().worldPosition().y);
    // The old order stays while it is within the slack. An order of 470 holds at place 500, but at
    // place 520 it is raised to 480.
    const int order = std::clamp(object().drawOrder(), place - kSlack, place + kSlack);
    object().SetDrawOrder(look.lies ? draw_order::kLying : order);
}

void Puppet::OnClipStep(float seconds)
{
    // Between two targets, a fighter often faces the other way for up to three frames. That isn't drawn.
    constexpr float kTurnSeconds = 0.06f;
    turning_ = facesLeft == looksLeft_ ? 0 : turning_ + seconds;
    if (isNew_ || turning_ > kTurnSeconds) {
        looksLeft_ = facesLeft;
        turning_ = 0;
    }
    isNew_ = false;
    // Counted before speed_ is applied, so a blend takes equally long for slowed or stopped
    // puppets.
    sinceChange_ += seconds;
    seconds *= speed_;
    rest_.time = rest_.clip->TimeAt(rest_.time + seconds * rest_.speed);
    if (hurt_.clip && (hurt_.time += seconds) >= hurt_.clip->length) hurt_ = {};

    // Steps from event to event, so that none is lost or comes twice. An event may begin another clip, which gets what
    // is left of the time.
    while (play_.clip && next_ != Next::Nothing && seconds > 0 && isRunning()) {
        const PuppetClip& clip = *play_.clip;
        // With a hit at 0.2, an end at 0.5, speed 1 and time 0.1, a step of 0.3 reports the hit
        // after 0.1 and spends the other 0.2 to reach 0.4.
        const float time = next_ == Next::Hit ? *clip.hit : clip.length, wait = (time - play_.time) / play_.speed;
        if (wait > seconds) {
            play_.time += seconds * play_.speed;
            return;
        }
        seconds -= std::max(wait, 0.f);
        play_.time = time;
        if (next_ == Next::Hit) {
            // Set before the listeners are told, as EndPass runs before them below: a clip that a
            // listener starts must not have its state overwritten.
            next_ = Next::End;
            Tell(&IClipEvents::OnClipHit, clip);
        } else {
            EndPass();
            Tell(&IClipEvents::OnClipEnd, clip);
        }
    }
}

void Puppet::EndPass()
{
    if (then_ == Then::Stay) {
        // play_ keeps its clip and its end time, so the last pose remains. This comes before the
        // check of repeating_, which therefore can't restart a finished puppet.
        next_ = Next::Nothing;
    } else if (repeating_ || play_.clip->loops) {
        play_.time = 0;
        next_ = play_.clip->hit ? Next::Hit : Next::End;
    } else {
        Cancel();
    }
}

void Puppet::Tell(void (IClipEvents::*event)(const PuppetClip&), const PuppetClip& clip)
{
    for (IClipEvents* listener : object().getAll<IClipEvents>()) Guarded([&] { (listener->*event)(clip); });
}

bool Puppet::looksLeft() const { return isNew_ ? facesLeft : looksLeft_; }
Affine Puppet::mirror() const { return Mirror(looksLeft()); }
// Uses facesLeft, not looksLeft(): blows start on the new side at once, even while the picture has
// yet to turn.
Vec2 Puppet::ToWorld(Vec2 point) const { return object().toWorld()(Mirror(facesLeft)(point)); }

Pose Puppet::played() const
{
    Pose pose;
    now().clip->Apply(now().time, pose);
    // After 0.02 of the 0.08 seconds, a quarter comes from the clip and the rest from before_.
    if (sinceChange_ < kBlendSeconds)
        for (size_t i = 0; i < pose.size(); ++i) pose[i] = Blended(before_[i], pose[i], sinceChange_ / kBlendSeconds);
    return pose;
}

Pose Puppet::pose() const
{
    Pose pose = played();
    if (hurt_.clip) hurt_.clip->Add(hurt_.time, pose);
    if (unit_->aimPart) pose[unit_->aimPart].turn += aim;
    return pose;
}

/// Where each part stands, in the drawing's units from the point between the feet.
struct Puppet::Stance {
    std::array<Affine, kMostLimbs> places;
    std::array<float, kMostLimbs> alphas{};
    float alpha; // of the whole
    float ahead; // how far the whole leaves its place along the ground
};

Puppet::Stance Puppet::stance() const
{
    const Pose pose = this->pose();
    const PartPose& whole = pose[kRootPart];
    // Lift is applied after the unit's scale, so it stays in true world units. The mirror comes
    // last and flips the turns as well.
    const Affine root =
        mirror() * Affine::Make({0, look.lift * kUnitsPerWorld}, 0, {unit_->scale, unit_->scale}) * PlaceOf(whole, {});
    Stance stance;
    stance.alpha = color.a * whole.alpha;
    stance.ahead = whole.x * unit_->scale;
    for (const Limb& limb : limbs_) {
        const PuppetPart& part = parts_[limb.part];
        const PartPose& moved = pose[limb.pose];
        const Affine& holder = part.parent < 0 ? root : stance.places[size_t(part.parent)];
        stance.places[limb.part] = holder * PlaceOf(moved, part.pivot);
        // A limb fades with the whole, but not with the limb that holds it.
        stance.alphas[limb.part] = stance.alpha * moved.alpha;
    }
    return stance;
}

Vec2 Puppet::muzzle() const
{
    const auto aiming = std::ranges::find(limbs_, unit_->aimPart, &Limb::pose);
    if (aiming == limbs_.end()) return attackPoint();
    const Vec2 pivot = stance().places[aiming->part](parts_[aiming->part].pivot) / kUnitsPerWorld;
    // In a mirrored picture, raising the part means turning the other way, hence the sign.
    const Affine turn = Affine::Make(pivot, looksLeft() ? -aim : aim, {1, 1});
    return object().toWorld()(turn(mirror()(unit_->attackPoint) - pivot));
}

std::vector<Vec2> Puppet::Corners(float faintest, std::string_view part) const
{
    const Stance now = stance();
    std::vector<Vec2> points;
    for (size_t i = 0; i < parts_.size(); ++i) {
        const Sprite& picture = parts_[i].Look(side_);
        if (!picture || now.alphas[i] <= faintest || (!part.empty() && part != parts_[i].name)) continue;
        const Rect box = SeenPart(*picture.info(), picture.info()->copies.front().part);
        for (const Vec2 corner :
             {Vec2{box.x, box.y}, {box.x, box.top()}, {box.right(), box.top()}, {box.right(), box.y}})
            points.push_back(object().toWorld()(now.places[i](corner) / kUnitsPerWorld));
    }
    return points;
}

Rect Puppet::Bounds(std::string_view part) const
{
    const std::vector<Vec2> points = Corners(0, part);
    if (points.empty()) return {object().worldPosition().x, object().worldPosition().y, 0, 0};
    const auto [left, right] = std::ranges::minmax(points, {}, &Vec2::x);
    const auto [bottom, top] = std::ranges::minmax(points, {}, &Vec2::y);
    return {left.x, bottom.y, right.x - left.x, top.y - bottom.y};
}

void Puppet::Draw(Painter& painter)
{
    static const Sprite shadow = Sprite::Find("world/effects/shadow"), ice = Sprite::Find("world/effects/ice");
    constexpr Vec2 kShadowRadius{50, 13}, kIceSize{125, 195}; // in their drawings
    constexpr float kIceAlpha = 0.62f;                        // the face shows through

    auto [places, alphas, opacity, ahead] = stance();
    if (opacity <= 0) return;
    // Only the drawing hovers: stance() leaves this out, so Bounds, Corners and muzzle don't move
    // with it, nor does the shadow.
    if (look.hover != 0)
        for (Affine& place : places) place = Affine::Make({0, look.hover * kUnitsPerWorld}, 0, {1, 1}) * place;
    if (look.ground) painter.PushClip(AboveGround(object(), *look.ground));
    {
        // Its destructor draws what is still collected, so this block must end before PopClip.
        Quads quads(painter);
        if (look.shadow) {
            const float width = unit_->shadowRadius * kUnitsPerWorld, height = std::min(width / 4, 26 * unit_->scale);
            const Vec2 center{unit_->shadowCenter * kUnitsPerWorld + ahead, 0};
            quads.Add(shadow, mirror() * Affine::Make(center, 0, Vec2{width, height} / kShadowRadius),
                      kWhite.WithAlpha(opacity));
        }
        // Painted in the order of parts_, not of limbs_: later parts cover earlier ones. Parts
        // without a limb have alpha 0, and Quads skips them, like layers of zero strength.
        for (size_t i = 0; i < parts_.size(); ++i) {
            const PuppetPart& part = parts_[i];
            const Sprite& picture = part.Look(side_);
            const Color shade = i == weapon_ ? color * look.weapon : color;
            const float light = alphas[i] * look.flash;
            quads.Add(picture, places[i], shade.WithAlpha(alphas[i]));
            quads.Add(part.grey, places[i], kWhite.WithAlpha(alphas[i] * look.stone));
            quads.Add(part.white, places[i], look.tint.WithAlpha(alphas[i] * look.tintStrength));
            quads.Add(picture, places[i], shade.WithAlpha(light * (1 - look.stone)), Blend::Add);
            quads.Add(part.grey, places[i], kWhite.WithAlpha(light * look.stone), Blend::Add);
        }
        if (look.frozen) {
            const Vec2 size = unit_->box().size() * kUnitsPerWorld + Vec2{60, 40};
            quads.Add(ice, mirror() * Affine::Make({}, 0, size / kIceSize), kWhite.WithAlpha(opacity * kIceAlpha));
        }
    }
    if (look.ground) painter.PopClip();
}

} // namespace host
