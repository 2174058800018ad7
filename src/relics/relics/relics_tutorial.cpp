/*
 * Guides the player through the steps one at a time. Four small systems wait for the event that
 * ends their step: unlocking, opening the screen, claiming a package, equipping. Each calls
 * TryCompleteStep, which ignores events that come out of turn and otherwise raises and saves the
 * level of the tutorial entity. That change wakes RelicsTutorialSystem, which works out anew which
 * feature, slot, relic and package are marked. The views only watch the level and the marks to
 * show or hide their arrows.
 */
#include "relics/relics/relics_tutorial.h"

#include "app/feature_names.h"
#include "app/translate.h"
#include "ecs/bases.h"
#include "gacha/item_view.h"
#include "gacha/packages.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/language/format.h"
#include "host/log.h"
#include "relics/relics/relic_summoning.h"
#include "relics/relics/relics.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

using Step = RelicsTutorialSteps;
// Code elsewhere knows the crafting step by its number. The savegame holds steps as numbers too,
// so inserting or reordering one would change what existing saves mean.
static_assert(int32_t(Step::Craft) == kRelicCraftingStep);

/// Does nothing and returns false unless this is the present step.
bool TryCompleteStep(const GameContext& game, Step step)
{
    GameEntity& tutorial = *game.GetEntityWithFeature(Features::RelicsTutorial);
    // Keeps the steps in order and each to a single completion: a package claimed during Equip or
    // Open changes nothing.
    if (Step(tutorial.level()) != step) return false;
    // Replacing the component raises the event that RelicsTutorialSystem waits for; the new step
    // is then saved at once, so a restart continues from there.
    tutorial.ReplaceLevel(tutorial.level() + 1);
    GetRelicsSavegame(game).RelicTutorialStep = tutorial.level();
    return true;
}

struct RelicsTutorialInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& tutorial = game.CreateEntity();
        tutorial.AddFeature(Features::RelicsTutorial);
        // Adding the level counts as gaining it, so the marks are also set for a game that resumes
        // in the middle of the tutorial.
        tutorial.AddLevel(GetRelicsSavegame(game).RelicTutorialStep);
    }
};

struct RelicsTutorial0CompleteSystem final : GameReaction {
    // The first trigger covers a game that starts with relics already open, the second one an
    // unlock during play.
    explicit RelicsTutorial0CompleteSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Feature()), Lost(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Relics) && !entity.isLocked();
    }
    void Execute(GameEntities) override { TryCompleteStep(game, Step::Unlock); }
};

struct RelicsTutorial1CompleteSystem final : UiReaction {
    explicit RelicsTutorial1CompleteSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, Screens::Relics); }
    void Execute(UiEntities) override
    {
        // The screen opens many times, but only the first opening in this step gets past here, so
        // the explanation pops up once.
        if (!TryCompleteStep(game, Step::Open)) return;
        OpenUniqueView(ui, "RelicsInfoUiView",
                       [](UiEntity& info) { info.AddText(Translate("Relics", "RelicInfo4_FTUE")); });
    }
};

struct RelicsTutorial2CompleteSystem final : GameReaction {
    explicit RelicsTutorial2CompleteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // Either relic package ends the step, though only the large one is marked and enabled during
    // it.
    bool Accepts(const GameEntity& entity) const override { return IsRelicPackage(entity); }
    void Execute(GameEntities) override { TryCompleteStep(game, Step::Craft); }
};

struct RelicsTutorial3CompleteSystem final : GameReaction {
    explicit RelicsTutorial3CompleteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Equipped())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities) override
    {
        // At the start of the game, before anything is marked, this runs for relics that are already worn.
        if (game.GetEntityWithFeature(Features::Relics)->isTutorial()) TryCompleteStep(game, Step::Equip);
    }
};

struct RelicsTutorialSystem final : GameReaction {
    explicit RelicsTutorialSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::RelicsTutorial); }
    void Execute(GameEntities tutorials) override
    {
        const auto step = Step(tutorials.front()->level());
        // Only this step needs a suggestion. It stays null when the player owns no relic, and then
        // no relic or slot is marked.
        const GameEntity* suggested = step == Step::Equip ? suggestedRelic() : nullptr;
        std::optional<int32_t> markedSlot;
        // Slot 0 leads the player to the relic screen for these two steps; when equipping, the
        // suggested relic's unit decides instead.
        if (step == Step::Open || step == Step::Craft) markedSlot = 0;
        if (suggested) markedSlot = suggested->unitIdx();

        // True from Open to Equip. Every flag below is written on each change of step, true or
        // false, so nothing is left over from the step before.
        game.GetEntityWithFeature(Features::Relics)->isTutorial(step > Step::Unlock && step < Step::Completed);
        game.GetEntityWithFeature(Features::RelicSummoning)->isTutorial(step == Step::Craft);
        // An empty optional equals no number, so without a marked slot all slots lose their mark.
        for (GameEntity& slot : game.GetGroup(GameMatcher::RelicSlot())) slot.isTutorial(slot.slotId() == markedSlot);
        for (GameEntity& relic : game.GetGroup(GameMatcher::Relic())) relic.isTutorial(&relic == suggested);
        // During Craft the small package is disabled, which leaves the large one as the only
        // choice; any other step enables both again.
        for (GameEntity* package : PackagesOf(game, GachaType::Relics)) {
            package->isTutorial(step == Step::Craft && IsLargeRelicPackage(*package));
            package->isDisabled(step == Step::Craft && !IsLargeRelicPackage(*package));
        }
    }
    /// The rarest and newest of the first unit that has any. Units that already wear one, such as one from a chest,
    /// come last: the hand would lead to a worse one, or point at taking theirs off.
    const GameEntity* suggestedRelic() const
    {
        const std::vector<GameEntity*> relics = game.GetGroup(GameMatcher::Relic()).entities();
        // Taking the maximum of an empty range is undefined, so this has to be settled first.
        if (relics.empty()) return nullptr;
        return std::ranges::max(relics, {}, [this](const GameEntity* relic) {
            const bool isFree = !ItemIn(GetRelicSlotEntity(game, relic->unitIdx()));
            // Compared from left to right. The index is negated so that the lower unit wins: with
            // free slots 0 and 2, a common relic of unit 0 beats a rare one of unit 2. Rarity and
            // then the higher id decide only within one unit. If all slots are taken, relics that
            // aren't worn still go first.
            return std::tuple(isFree, !relic->isEquipped(), -relic->unitIdx(), relic->rarity(), relic->id());
        });
    }
};

// ---- The hand that points

/// Points at the entity of the interface while that is flagged `Tutorial`.
class TutorialUiView final : public GachaItemView {
    void Setup() override
    {
        Watch<ITutorialListener, ITutorialRemovedListener>(item(), [this] { arrow_->SetActive(item().isTutorial()); });
    }

    host::Child<host::Object> arrow_{*this, "TutorialArrow"};
};

/// Points while the tutorial is at this "Step"; with "UseLinkedEntityIsTutorial", only at an entity flagged `Tutorial`.
class TutorialStepUiView final : public GachaItemView {
    void Describe(host::Fields& f) override
    {
        f("Feature", feature_)("Step", step_)("UseLinkedEntityIsTutorial", needsFlag_);
    }
    void Setup() override
    {
        host::log().Info(host::Format("Updating TutorialStepUiView for feature: {0} and step: {1}", feature_, step_));
        // The named feature must already have its entity, because the result is dereferenced at
        // once.
        GameEntity& tour = *contexts().game.GetEntityWithFeature(feature_);
        const auto show = [this, &tour] {
            // The item is asked only when the flag is needed, so without that option the view
            // doesn't depend on a linked item here.
            indicator_->SetActive(!tour.isLocked() && tour.level() == step_ && (!needsFlag_ || item().isTutorial()));
        };
        Watch<ILevelListener, ILockedRemovedListener>(tour, show);
        if (needsFlag_) Watch<ITutorialListener, ITutorialRemovedListener>(item(), show);
    }

    host::Child<host::Object> indicator_{*this, "TutorialArrow"};
    std::string feature_;
    int32_t step_ = 0;
    bool needsFlag_ = false;
};

HOST_BEHAVIOUR(TutorialUiView);
HOST_BEHAVIOUR(TutorialStepUiView);

} // namespace

RelicsTutorialFeature::RelicsTutorialFeature(Contexts& contexts)
{
    // Added even after the tutorial is over, since the step views and TryCompleteStep look the
    // entity up and expect to find it.
    Add<RelicsTutorialInitSystem>(contexts);
    // A finished tutorial can't advance or mark anything, so its reactions aren't even registered.
    if (Step(GetRelicsSavegame(contexts.game).RelicTutorialStep) == Step::Completed) return;
    Add<RelicsTutorial0CompleteSystem>(contexts);
    Add<RelicsTutorial1CompleteSystem>(contexts);
    Add<RelicsTutorial2CompleteSystem>(contexts);
    Add<RelicsTutorial3CompleteSystem>(contexts);
    // Runs after the four that complete steps, so the marks follow a step that has just ended.
    Add<RelicsTutorialSystem>(contexts);
}
