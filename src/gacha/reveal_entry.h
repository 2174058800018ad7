// An entry of the reveal: a card's back, and the item that appears over it.
#pragma once

#include "ecs/contexts.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"

enum class Entrance { Normal, New, Special };

class SummonEntryAnimationView : public host::Behaviour {
public:
    /// Gets ready to show the item; nothing is seen yet.
    virtual void Init(const GameEntity& item, bool isNew);
    /// `landed` is called when the item stands at its full size.
    void Play(Entrance entrance, bool muted, std::function<void()> landed);
    static float SecondsOf(Entrance entrance);
    /// Shrinks into a cell that is smaller than its design.
    void FitInto(host::Vec2 cell);

    host::Color color() const { return color_; }
    Rarity rarity() const { return rarity_; }
    bool isNew() const { return isNew_; }
    void Describe(host::Fields& fields) override { fields("Color", color_)("Rarity", rarity_); }

protected:
    void OnWake() override;

private:
    void Shine(bool isSpecial, bool muted);

    host::Child<host::Object> body_{*this, "Body"};
    host::Child<host::CanvasGroup> slot_{*this, "Slot"};
    host::Child<host::Image> slotImage_{*this, "Slot"};
    host::Child<host::CanvasGroup> item_{*this, "Item"};
    host::Child<host::Object> newTag_{*this, "NewTag"};
    host::Child<host::Text> rarityText_{*this, "RarityText", host::kOptional};
    host::Child<host::Image> levelBackground_{*this, "LevelBackground", host::kOptional};
    // For an item without a rarity, such as a skill: the colour of its light, and the rarity as which it counts when it
    // is new. A copy counts as common.
    host::Color color_ = host::kWhite;
    Rarity rarity_ = Rarity::Common;
    bool isNew_ = false;
};

/// Gems in place of a copy.
class ConversionSummonAnimationEntryUiView final : public SummonEntryAnimationView {
public:
    void ShowGems(const GameContext& game, double amount);

private:
    host::Child<host::Text> amount_{*this, "Amount"};
};
