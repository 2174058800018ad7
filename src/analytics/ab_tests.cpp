/*
 * Applies changes to the player's experiment variants, reports the variants and shows or hides
 * objects by them. Requests come as entities, and their result goes into the savegame's
 * assignments, the same map that the report reads. The views ask for their experiment once, in
 * `Setup`, so one that is already set up doesn't follow a later change.
 */
#include "analytics/ab_tests.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "host/format.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "ui/view.h"

namespace {

/// Most of what an experiment changes follows at the next start.
class UpdateExperimentAssignmentsSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit UpdateExperimentAssignmentsSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::ExperimentAssignment())),
          app_(contexts.app)
    {}

private:
    // A negative variant removes the player from the experiment, while 0 is a variant like others.
    // If one batch names an experiment twice, the later request wins. The savegame must be there
    // already.
    void Execute(std::span<AppEntity* const> requests) override
    {
        auto& assignments = app_.savegame()->Data.ExperimentsSavegame.Assignments;
        for (AppEntity* request : requests) {
            const auto& [experiment, variant] = request->experimentAssignment();
            if (variant < 0) {
                host::log().Info(host::format("Removing user from experiment: {0}", experiment));
                assignments.erase(experiment);
            } else {
                host::log().Info(host::format("Assigning user to experiment: {0}, variant: {1}.", experiment, variant));
                assignments[experiment] = variant;
            }
            // A request counts once; its entity has no further use.
            request->isDestroyed(true);
        }
        // Asked for after the loop, so that a batch needs one request to write.
        app_.isSavegameWrite(true);
    }
    AppContext& app_;
};

/// Shows an object only to players inside an experiment, or only to the others.
class ToggleOnLocalExperiment final : public UiPrismView {
public:
    void Describe(host::Fields& f) override
    {
        f("Experiment", experiment_)("ShowInExperiment", showInExperiment_)("ShowInBaseGame", showInBaseGame_);
    }

private:
    // Switches the child "Target". With the defaults it is seen only inside the experiment;
    // setting both flags alike makes the experiment irrelevant.
    void Setup() override
    {
        target_->SetActive(IsExperimentActive(contexts().app, experiment_) ? showInExperiment_ : showInBaseGame_);
    }

    host::Child<host::Object> target_{*this, "Target"};
    Experiment experiment_{};
    bool showInExperiment_ = true;
    bool showInBaseGame_ = false;
};

HOST_BEHAVIOUR(ToggleOnLocalExperiment);

} // namespace

TrackActiveExperimentsSystem::TrackActiveExperimentsSystem(Contexts& contexts)
    : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::FirebaseInit())),
      contexts_(contexts)
{}

// The entities only tell when to report; what is reported comes from the savegame. `Filter` has
// made sure that there is one.
void TrackActiveExperimentsSystem::Execute(std::span<AppEntity* const>)
{
    contexts_.service.trackingService()->TrackExperimentAssignments(
        contexts_.app.savegame()->Data.ExperimentsSavegame.Assignments);
}

ABTestsFeature::ABTestsFeature(Contexts& contexts) { Add<UpdateExperimentAssignmentsSystem>(contexts); }
