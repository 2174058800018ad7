#include "host/scene/screen.h"
#include "ui/view.h"

namespace {

class MainCameraView final : public GamePrismView {
    void Setup() override { entity().AddMainCamera(camera_.get()); }
    host::Child<host::Camera> camera_{*this, "Camera"};
};

HOST_BEHAVIOUR(MainCameraView);

} // namespace
