#include "host/world/stronghold.h"

#include "host/data/record.h"
#include "host/world/draw_order.h"
#include "host/world/figure.h"

namespace host {
namespace {

constexpr float kDepth = 6;   // world units that it sinks: more than it is high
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
            made[order == draw_order::kBefore] = &layer.Add<Figure>();
        }
        return made;
    };
    ruin_ = layers("Ruin");
    whole_ = layers("Whole");
    SetPicture(picture_, side_);
}

void Stronghold::SetPicture(std::string_view name, Side side)
{
    picture_ = name;
    side_ = side;
    Show(whole_, state_);
    Show(ruin_, State::Destroyed);
    SetFall(state_ == State::Destroyed ? 1 : 0);
}

void Stronghold::Show(const Layers& layers, State state)
{
    constexpr const char* kStates[] = {"-intact", "-damaged", "-destroyed"};
    const std::string path = picture_ + kStates[int(state)] + (side_ == Side::Player ? "/player" : "/enemy");
    if (!layers[0]) return;
    layers[0]->sprite = Sprite::find(path + "/back");
    layers[1]->sprite = Sprite::find(path + "/front");
}

void Stronghold::SetState(State state)
{
    state_ = state;
    if (state != State::Destroyed) Show(whole_, state);
    SetFall(state == State::Destroyed ? 1 : 0);
}

void Stronghold::SetFlash(float strength)
{
    for (const Layers& layers : {whole_, ruin_})
        for (Figure* layer : layers) layer->glow = strength;
}

void Stronghold::SetFall(float part)
{
    if (!whole_[0]) return;
    const float shake = part > 0 && part < 1 ? kTremble : 0;
    const Vec2 offset{shake * std::sin(part * 190), shake * std::cos(part * 230) - kDepth * part * part};
    for (Figure* layer : whole_) {
        layer->object().SetPosition(offset);
        layer->object().SetActive(part < 1);
        if (shake > 0) layer->ground = object().worldPosition().y - kFoot;
    }
    for (Figure* layer : ruin_) {
        layer->object().SetActive(part > 0);
        layer->color.a = std::min(1.f, part * 2);
    }
}

} // namespace host
