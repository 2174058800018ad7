// Scene root: the game as the host sees it.
#pragma once

#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "ecs/system.h"
#include "host/engine.h"
#include "sound/audio.h"

/// Asks for consent first (init phase), then runs the app with the game in it. There is one for each run of the
/// program; a restart makes a new one and with it a new world.
class SceneRoot final : public host::Game, IAnyInitCompleteListener {
public:
    SceneRoot();
    ~SceneRoot() override;

    Contexts& contexts() { return contexts_; }
    /// All features of the present phase, for the pilot and the order test.
    const ecs::Feature* systems() const { return systems_.get(); }

    void Start() override;
    void Frame() override;
    void Pause(bool paused) override;
    void Quit() override;

private:
    void OnAnyInitComplete(InitEntity& entity) override;
    void RunLastFrames();
    void UploadLast();

    DateTimeProvider dateTimeProvider_;
    Contexts contexts_;
    Logger logger_{contexts_.app};
    AudioHelper audio_{contexts_};
    std::shared_ptr<ecs::Feature> systems_;
    bool isInitPhase_ = true;
};
