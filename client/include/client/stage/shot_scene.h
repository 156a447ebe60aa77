// A world that is drawn for pictures alone, off any screen. Its time goes by hand: a second of it is a second, however
// long that takes to draw.
#pragma once

#include <memory>

#include "core/clock.h"
#include "core/jobs_at_once.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"
#include "ui/screen.h"

// What draws, once for a run.
class ShotDevice {
public:
    ShotDevice(int width, int height, int samples = 4);  // ends the run where nothing can be drawn

    const int width, height, samples;

private:
    std::unique_ptr<WindowlessGl> _gl;

public:
    Renderer renderer;
};

class ShotScene {
public:
    static constexpr double FRAME = 1.0 / 60;

    explicit ShotScene(ShotDevice& device);

private:
    Clock::ByHand _clock;
    JobsAtOnce _jobs;

public:
    Scene scene;
    Screen screen;
    View& world;

    void frame(double seconds, bool drawn);
    void pass(double seconds, double frame_seconds = FRAME);  // unseen
    Picture shoot(double seconds = 0);                        // what the world's camera sees, so much later
};
