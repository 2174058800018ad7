// The reveal: every summon ends on this screen. The player owns the results before it opens, and also the gems for
// useless copies, but the counter shows these only after it has closed.
#pragma once

#include "ecs/bases.h"
#include "gacha/draws.h"

inline constexpr std::string_view kSummonAnimation = "SummonAnimationUiView";
/// The step of the relics' tutorial in which the player first summons some. Until it is over, their reveal can't be
/// skipped.
inline constexpr int32_t kRelicCraftingStep = 2;

/// Also grants the gems of the results. While another summon is being revealed, this one waits its turn. What arrives
/// in a battle, such as a late purchase, is revealed after it.
void PlaySummonAnimation(UiContext& ui, const SummonResults& results, GachaType type);
/// The same, unless the claimed package or reward is flagged `SkipAnimation`: then only the gems are shown.
void Reveal(const GameEntity& claimed, const SummonResults& results, GachaType type);

/// Does nothing while one is open, nor in a battle.
void OpenNextReveal(Contexts& contexts);

/// Lets the gems of a reveal that has closed fly in, and opens the next one.
class SummonAnimationCloseSystem final : public UiReaction {
public:
    explicit SummonAnimationCloseSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Destroyed())) {}

private:
    bool Accepts(const UiEntity& view) const override { return view.hasSummonAnimationData(); }
    void Execute(UiEntities reveals) override;
};
