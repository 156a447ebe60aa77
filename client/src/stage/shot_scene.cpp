/*
 * Draws a scene without a window and steps its time by hand. A ShotDevice must outlive the scenes
 * that use its renderer; pass() moves time on undrawn, and shoot() draws one frame and reads it.
 */
#include "client/stage/shot_scene.h"

#include <cmath>

#include "client/ground/area_view.h"
#include "client/stage/shot_run.h"

// The renderer's initializer reads _gl, so _gl must stay declared before it in the class.
ShotDevice::ShotDevice(int w, int h, int of_each)
    : width(w), height(h), samples(of_each), _gl(WindowlessGl::open(w, h, of_each)), renderer([this] {
          if (!_gl) ShotRun::give_up("nothing can be drawn here");
          return Device::open_gl();
      }()) {
    AreaView::threads_override = false;  // pictures show what is there, not what is still on its way
}

ShotScene::ShotScene(ShotDevice& device) : screen(scene), world(scene.root()) {
    scene.set_drawer(&device.renderer);
    screen.draw_with(device.renderer);
    world.set_size(device.width, device.height);
    world.samples = device.samples;
}

void ShotScene::frame(double seconds, bool drawn) {
    _clock.advance_us(std::llround(seconds * 1e6));
    scene.draws = drawn;
    scene.frame(seconds);
}

void ShotScene::pass(double seconds, double frame_seconds) {
    // Time passes in whole frames: 1 second at 0.3 a frame is 3 frames, or 0.9 seconds.
    for (auto left = std::lround(seconds / frame_seconds); left > 0; --left) frame(frame_seconds, false);
}

Picture ShotScene::shoot(double seconds) {
    frame(seconds, true);
    return world.read();
}
