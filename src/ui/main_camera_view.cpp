// Main camera view: hands the camera of its template to the game, which moves it (app/camera.h).

#include "host/scene/screen.h"
#include "ui/view.h"

namespace {

class MainCameraView final : public GamePrismView {
    void Setup() override { entity().AddMainCamera(camera_.get()); }
    host::Child<host::Camera> camera_{*this, "Camera"};
};

HOST_BEHAVIOUR(MainCameraView);

} // namespace
