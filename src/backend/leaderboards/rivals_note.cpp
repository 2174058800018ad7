// Rivals note: the caption of every board that says when the others on it are computer players.

#include "backend/backend_config.h"
#include "host/scene/behaviour.h"

namespace {

/// Hidden once a real server is configured.
class RivalsNoteView final : public host::Behaviour {
    void OnWake() override
    {
        if (!host::LoadConfig<BackendsConfig>("BackendsConfig")->leaderboardsServerUrl().empty())
            for (const auto& child : object().children()) child->SetActive(false);
    }
};

HOST_BEHAVIOUR(RivalsNoteView);

} // namespace
