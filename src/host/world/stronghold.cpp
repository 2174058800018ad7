/*
 * Shows a stronghold as two pairs of figures, one whole and one ruined, and leads from one to the
 * other. OnWake makes the figures; before it, SetPicture, SetState and SetFall do no more than
 * store their values, which OnWake then applies. SetFlash and SetPose use the figures unchecked,
 * so they must come after it. Show chooses sprites and scenery, while SetFall and SetPose are two
 * separate ways to place the layers.
 */
#include "host/world/stronghold.h"

#include "host/data/record.h"
#include "host/world/draw_order.h"
#include "host/world/figure.h"
#include "host/world/rig.h"
#include "host/world/scenery.h"

namespace host {
namespace {

constexpr float kDepth = 10;  // world units that it sinks: as far as it is high
constexpr float kFoot = 2.2f; // from its middle down to the front of its fence
constexpr float kTremble = 0.08f;

} // namespace

HOST_BEHAVIOUR(Stronghold);

void Stronghold::Describe(Fields& fields) { fields("Picture", picture_); }

void Stronghold::OnWake()
{
    const auto layers = [this](const char* name) {
        Layers made;
        for (const int order : {draw_order::kBehind, draw_order::kBefore}) {
            Object& layer = Object::Create(name, &object());
            layer.SetDrawOrder(order);
            // The comparison is the index: 0 for the back, 1 for the front, as Show expects.
            made[order == draw_order::kBefore] = &layer.Add<Figure>();
        }
        return made;
    };
    ruin_ = layers("Ruin");
    whole_ = layers("Whole");
    SetPicture(picture_, side_);
    SetFall(state_ == State::Destroyed ? 1 : 0);
}

/// Leaves it in its pose: it may be popping up already.
void Stronghold::SetPicture(std::string_view name, Side side)
{
    picture_ = name;
    side_ = side;
    Show(whole_, state_);
    // The ruin's picture is ready from the start, so a fall only has to reveal it.
    Show(ruin_, State::Destroyed);
}

void Stronghold::Show(const Layers& layers, State state)
{
    constexpr const char* kStates[] = {"-intact", "-damaged", "-destroyed"};
    if (!layers[0]) return;
    const std::string picture = picture_ + kStates[int(state)];
    const std::string painted = picture + (side_ == Side::Player ? "/player" : "/enemy");
    // A ruin may have no picture in the colours of its side.
    const std::string& path = Sprite::Find(painted + "/front") ? painted : picture;
    layers[0]->sprite = FindBareSprite(path + "/back");
    layers[1]->sprite = Sprite::Find(path + "/front");
    // SetPicture shows the ruin last; without this return, that would destroy the scenery just
    // made for the whole one.
    if (state == State::Destroyed) return;
    if (scenery_) scenery_->Destroy();
    scenery_ = AddScenery(picture, layers[0]->object(), side_);
}

void Stronghold::SetState(State state)
{
    state_ = state;
    // When destroyed, the whole layers keep their last picture, since that is what sinks in a
    // fall.
    if (state != State::Destroyed) Show(whole_, state);
    SetFall(state == State::Destroyed ? 1 : 0);
}

void Stronghold::SetFlash(float strength)
{
    for (const Layers& layers : {whole_, ruin_})
        for (Figure* layer : layers) layer->glow = strength;
}

void Stronghold::SetPose(const PartPose& pose)
{
    const Vec2 scale{pose.scaleX, pose.scaleY};
    for (Figure* layer : whole_) {
        // Keeps the foot in place while the layer turns and stretches about it: at half height
        // without a turn, y is -2.2 + 0.5 * 2.2 = -1.1.
        layer->object().SetPosition(Affine::Make({0, -kFoot}, pose.turn, scale)({0, kFoot}));
        layer->object().SetRotation(pose.turn);
        layer->object().SetScale(scale);
        layer->object().SetActive(pose.alpha > 0);
        layer->color.a = pose.alpha;
    }
    for (Figure* layer : ruin_) {
        layer->object().SetActive(pose.alpha < 1);
        layer->color.a = 1;
    }
}

void Stronghold::SetFall(float part)
{
    if (!whole_[0]) return;
    // No tremble at 0 and 1, so that it stands and ends exactly in place.
    const bool isFalling = part > 0 && part < 1;
    const Vec2 tremble = Vec2{std::sin(part * 190), std::cos(part * 230)} * (isFalling ? kTremble : 0);
    const float ground = object().worldPosition().y - kFoot;
    for (Figure* layer : whole_) {
        layer->object().SetPosition(tremble - Vec2{0, kDepth * part});
        layer->object().SetActive(part < 1);
        if (isFalling) layer->ground = ground;
    }
    // Comes after the layers have moved, because the pieces hang below the back one and sink with
    // it.
    if (scenery_) // a piece that trembles its way into the ground doesn't come back
        for (const Scenery* piece : scenery_->findAll<Scenery>())
            piece->object().SetActive(piece->object().worldPosition().y - tremble.y > ground);
    for (Figure* layer : ruin_) {
        layer->object().SetActive(part > 0);
        // Fully opaque from halfway on: 0.25 gives 0.5.
        layer->color.a = std::min(1.f, part * 2);
    }
}

} // namespace host
