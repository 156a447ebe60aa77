// Shows one body, as its makers want to see it: TEV_VIEWER_SET=braids body_viewer
// TEV_VIEWER_GLB=file.glb shows a model file in its place. All that can be chosen stands in `BodyViewer::Wishes`.
#include "client/stage/body_viewer.h"
#include "app/app.h"

int main() {
    const BodyViewer::Wishes wishes = BodyViewer::Wishes::read();
    static auto app = std::make_unique<App>(
        Window::Wishes{.title = "Quillhaven viewer — " + wishes.name(), .width = 1280, .height = 800});
    if (!app->has_window()) return 1;
    app->scene.root().make<BodyViewer>(wishes, [] { app->loop.quit(); });
    const int code = app->run();
    if (app->loop.quitting()) app.reset();
    return code;
}
