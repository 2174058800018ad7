/*
 * Carries out requests that change the player's experiments, reports assignments and activations,
 * and switches parts of the game by experiment. A request entity ends up as an entry in the
 * savegame's assignments. The features and views here ask whether their experiment is active while
 * they are set up, so they don't follow a later change by themselves.
 */
#include "tracking/ab_tests.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/widgets/image.h"
#include "progression/evolve/evolve_on_home.h"
#include "savegame/records/savegame.h"
#include "season/last_chance.h"
#include "shop/packs/packs.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

/// Most changes of an experiment take effect at the next start.
struct UpdateExperimentAssignmentsSystem final : AppReaction {
    explicit UpdateExperimentAssignmentsSystem(Contexts& all)
        : AppReaction(all, Added(AppMatcher::ExperimentAssignment()))
    {}
    // Several requests for one experiment are carried out in order, so the last one wins. The
    // savegame is marked for writing once for the whole batch.
    void Execute(AppEntities requests) override
    {
        auto& assignments = app.savegame()->Data.ExperimentsSavegame.Assignments;
        for (AppEntity* request : requests) {
            const auto& [experiment, variant] = request->experimentAssignment();
            // A negative variant asks for removal. Variant 0 is a real assignment and is stored.
            if (variant < 0) {
                host::log().Info(host::Format("Removing user from experiment: {0}", experiment));
                assignments.erase(experiment);
            } else {
                host::log().Info(host::Format("Assigning user to experiment: {0}, variant: {1}.", experiment, variant));
                assignments[experiment] = variant;
            }
            // A request is used up here, or it would stay behind as an entity.
            request->isDestroyed(true);
        }
        app.isSavegameWrite(true);
    }
};

/// Reports when a feature that an experiment changes is open to a player who takes part, each time that it starts.
struct ExperimentActivationSystem final : GameReaction {
    // Two triggers cover both ways to be open: a feature that loses its lock, and one that appears
    // without it. Accepts drops other features and those still locked.
    ExperimentActivationSystem(Contexts& all, std::string_view feature, Experiment experiment)
        : GameReaction(all, Removed(GameMatcher::Locked()), Added(GameMatcher::Feature())),
          feature_(feature),
          experiment_(experiment)
    {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, feature_) && !entity.isLocked(); }
    void Execute(GameEntities) override
    {
        // Players outside the experiment have no variant and send nothing.
        if (const auto variant = TryGetExperimentVariant(app, experiment_))
            contexts.service.trackingService()->TrackExperimentActivation(experiment_, *variant);
    }
    // Doesn't own its text: the name must outlive the system.
    const std::string_view feature_;
    const Experiment experiment_;
};

class NoRelicGemChestsFeature final : public ecs::Feature {
public:
    // The activation system is added in either case and checks for a variant itself. The removal
    // of the gem chests is decided once, while this is built.
    explicit NoRelicGemChestsFeature(Contexts& contexts)
    {
        AddNamed<ExperimentActivationSystem>("NoRelicGemChestsActivationSystem", contexts, Features::Relics,
                                             Experiment::NoRelicGemChests);
        if (IsExperimentActive(contexts.app, Experiment::NoRelicGemChests)) AddGemChestRemovalSystem(*this, contexts);
    }
};

class RelicShardsInRaceOffersFeature final : public ecs::Feature {
public:
    // Adds the report alone; nothing here changes the offers.
    explicit RelicShardsInRaceOffersFeature(Contexts& contexts)
    {
        AddNamed<ExperimentActivationSystem>("RelicShardsInRaceOffersActivationSystem", contexts, Features::Race,
                                             Experiment::RelicShardsInRaceOffers);
    }
};

/// Shows an object only to players inside an experiment, or only to the others.
class ToggleOnLocalExperiment final : public UiPrismView {
public:
    void Describe(host::Fields& f) override
    {
        f("Experiment", experiment_)("ShowInExperiment", showInExperiment_)("ShowInBaseGame", showInBaseGame_);
    }

private:
    void Setup() override
    {
        // Decided once in Setup. With both flags set the object shows for everyone, with neither
        // for no one.
        target_->SetActive(IsExperimentActive(contexts().app, experiment_) ? showInExperiment_ : showInBaseGame_);
    }

    host::Child<host::Object> target_{*this, "Target"};
    Experiment experiment_{};
    bool showInExperiment_ = true;
    bool showInBaseGame_ = false;
};

class ShopIconReplacer final : public UiPrismView {
    void Describe(host::Fields& f) override { f("NewShopIcon", newShopIcon_); }
    void Setup() override
    {
        // Outside the experiment the icon keeps the sprite of the template.
        if (IsExperimentActive(contexts().app, Experiment::ShopIconReplacer)) icon_->sprite = newShopIcon_;
    }
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Sprite newShopIcon_;
};

HOST_BEHAVIOUR(ToggleOnLocalExperiment);
HOST_BEHAVIOUR(ShopIconReplacer);

} // namespace

TrackActiveExperimentsSystem::TrackActiveExperimentsSystem(Contexts& all)
    : AppReaction(all, Added(AppMatcher::CloudProviderInit()))
{}

// Hands over the whole map; AnalyticsTracker splits it into events. Accepts in the header makes
// sure that the savegame is there to read.
void TrackActiveExperimentsSystem::Execute(AppEntities)
{
    contexts.service.trackingService()->TrackExperimentAssignments(
        app.savegame()->Data.ExperimentsSavegame.Assignments);
}

ABTestsFeature::ABTestsFeature(Contexts& contexts)
{
    Add<UpdateExperimentAssignmentsSystem>(contexts);
    Add<EvolveOnHomeV2Feature>(contexts);
    Add<NoRelicGemChestsFeature>(contexts);
    Add<RelicShardsInRaceOffersFeature>(contexts);
    Add<SlayerLastChanceFeature>(contexts);
}
