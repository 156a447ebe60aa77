// The running application: one window, one scene, and the loop that moves them on.
#pragma once

#include <memory>

#include "app/window.h"
#include "core/main_loop.h"
#include "render/renderer.h"
#include "scene/scene.h"
#include "ui/screen.h"

// On the web it must be static, since the browser goes on after `run` has returned. Elsewhere it goes before `main`
// ends: until then its last work reads what is static.
class App {
public:
    explicit App(const Window::Wishes& wishes);
    ~App();

    bool has_window() const { return _window != nullptr; }
    Window& window() { return *_window; }
    Renderer& renderer() { return *_renderer; }

    // Until somebody quits. Closing the window quits, unless `asks_before_closing`.
    int run();
    bool asks_before_closing = false;  // then `Platform::back_asked` is all that happens

private:
    void _keep_pace();
    void _frame(double seconds);

    // The scene goes first, the window last.
    std::unique_ptr<Window> _window;
    std::unique_ptr<Renderer> _renderer;

public:
    MainLoop loop;
    Scene scene;
    Screen screen{scene};
};
