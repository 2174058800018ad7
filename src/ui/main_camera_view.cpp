#include "host/scene/screen.h"
#include "ui/view.h"

namespace {

class MainCameraView final : public GamePrismView {
    void Setup() override { entity().AddMainCamera(object().get<host::Camera>()); }
};

HOST_BEHAVIOUR(MainCameraView);

} // namespace
