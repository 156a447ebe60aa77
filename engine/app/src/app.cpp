#include "app/app.h"

#include <algorithm>

#include "core/memory.h"

App::App(const Window::Wishes& wishes) : _window(Window::open(wishes)) {
    if (!_window) return;
    keep_freed_memory();
    _renderer = std::make_unique<Renderer>(Device::open_gl());
    scene.set_drawer(_renderer.get());
    if (!wishes.smooth_edges) scene.root().samples = 0;
    screen.draw_with(*_renderer);
    scene.input_due.connect([this] { _window->put_input_into(scene); });
    const auto fit = [this] {
        const PixelRect size = _window->window();
        View& root = scene.root();
        if (root.width() == size.width && root.height() == size.height)
            return root.size_changed();  // its safe area has
        root.set_size(size.width, size.height);
    };
    fit();
    _window->window_changed.connect(fit);
    _window->back_asked.connect([this] {
        if (!asks_before_closing) loop.quit();
    });
    // What lay there is let go of while nobody minds that it belongs to no context.
    _window->context_lost.connect([this] { _renderer->begin_anew(Device::open_nothing()); });
    _window->context_renewed.connect([this] { _renderer->begin_anew(Device::open_gl()); });
    // At once: a browser runs no more frames for a page that it hides.
    _window->paused.connect([this] { _keep_pace(); });
    _window->resumed.connect([this] { _keep_pace(); });
    _keep_pace();
    loop.set_frame([this](double seconds) { _frame(seconds); });
}

App::~App() = default;

int App::run() { return _window ? loop.run() : 1; }

void App::_keep_pace() {
    scene.draws = _window->can_draw();
    loop.set_frame_rate(!scene.draws ? 30 : _window->waits_for_screen() ? 0 : 60);
}

void App::_frame(double seconds) {
    _keep_pace();
    scene.root().sharpness = std::min(Window::MOST_PIXELS / _window->pixel_ratio(), 1.0f);
    scene.frame(std::min(seconds, 0.25));  // after a standstill nothing leaps
    if (scene.draws) _window->show();
}
