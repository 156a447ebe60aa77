// What the sky costs: each of them drawn, against a plain picture of the view's size, and the work beside the drawing.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>
#include <limits>

#include "allocations.h"
#include "client/sky/atmosphere.h"
#include "render/windowless.h"
#include "ui/images.h"

namespace {

constexpr int ROUNDS = 60;  // the fastest counts, since a machine has other work as well

// Of the processor's time, on all threads.
double least_ms(const std::function<void()>& work) {
    std::clock_t least = std::numeric_limits<std::clock_t>::max();
    for (int i = 0; i < ROUNDS; ++i) {
        const std::clock_t start = std::clock();
        work();
        least = std::min(least, std::clock() - start);
    }
    return static_cast<double>(least) * 1000 / CLOCKS_PER_SEC;
}

struct Window {
    Window() {
        scene.set_drawer(&renderer);
        scene.root().set_size(844, 390);
        screen.draw_with(renderer);
        camera.set_turn({glm::radians(-40.0f), 0, 0});
        SkyBackdrop::use_as_background(scene.root().surroundings);
    }
    double frame_ms() {
        return least_ms([this] {
            scene.frame(1.0 / 60);
            scene.root().read();
        });
    }

    std::unique_ptr<WindowlessGl> gl = WindowlessGl::open(844, 390);
    Renderer renderer{Device::open_gl()};
    Scene scene;
    Screen screen{scene};
    Camera& camera = scene.root().make<Camera>();
};

double empty_ms() { return Window().frame_ms(); }

double picture_ms() {
    Window window;
    Picture picture(844, 390, {0.3f, 0.5f, 0.7f, 1});
    const auto texture = Texture::make(std::move(picture), Texture::Sampling::LINEAR, Texture::Edge::REPEAT);
    constexpr int MANY = 5;
    for (int i = 0; i < MANY; ++i) window.scene.root().make<Layer>(-1).make<Image>(texture, Image::Fit::COVER).fill();
    return (window.frame_ms() - empty_ms()) / MANY;
}

double sky_ms(std::string_view painted, const std::optional<Atmosphere::Pose>& hour) {
    Window window;
    auto hung = std::make_unique<SkyBackdrop>();
    SkyBackdrop& backdrop = *hung;
    backdrop.set_painted(painted);
    window.scene.root().add(std::move(hung));
    Atmosphere& atmosphere = window.scene.root().make<Atmosphere>();
    atmosphere.setup(window.scene.root(), window.camera, &backdrop);
    if (hour) atmosphere.pose(hour);
    return window.frame_ms() - empty_ms();
}

// On a device that draws nothing: what it takes for one frame, and how often it asks for memory between two updates.
void beside_the_drawing() {
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    Screen screen(scene);
    screen.draw_with(renderer);
    SkyBackdrop::use_as_background(scene.root().surroundings);
    Camera& camera = scene.root().make<Camera>();
    SkyBackdrop& backdrop = scene.root().make<SkyBackdrop>();
    Atmosphere& atmosphere = scene.root().make<Atmosphere>();
    atmosphere.setup(scene.root(), camera, &backdrop);
    atmosphere.pose(Atmosphere::Pose{6.5, 7.5, 500});
    const auto frames = [&] {
        for (int i = 0; i < 1000; ++i) scene.frame(1.0 / 60);
    };
    frames();
    const double all_ms = least_ms(frames);
    atmosphere.tick();
    scene.frame(1.0 / 60);
    const std::size_t before = allocations;
    for (int i = 0; i < 10; ++i) scene.frame(1.0 / 60);
    std::printf("beside the drawing: %.4f ms a frame, %zu allocations between two updates\n", all_ms / 1000,
                allocations - before);
}

}  // namespace

int main() {
    const double plain = picture_ms();
    std::printf("a plain picture: %.2f ms\n", plain);
    const auto tell = [&](const char* name, double ms) {
        std::printf("%-14s %.2f ms, %.1f pictures\n", name, ms, ms / plain);
    };
    for (const std::string_view id : SkyPainted::ids()) tell(std::string(id).c_str(), sky_ms(id, {}));
    tell("still night", sky_ms("", {}));
    tell("noon", sky_ms("", Atmosphere::Pose{2.5, 3.5, 500}));
    tell("night", sky_ms("", Atmosphere::Pose{6.5, 7.5, 500}));
    tell("eclipse", sky_ms("", Atmosphere::Pose{2.5, 2.5, 500}));
    beside_the_drawing();
    return 0;
}
