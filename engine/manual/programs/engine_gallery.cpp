// Turns the pages of the gallery: left and right, or --page=name. --save=folder writes each as a picture and ends,
// 1280 × 720 or --size=widthxheight.
#include <cmath>

#include "app/app.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "manual/page.h"
#include "render/windowless.h"

namespace {

// Steps of a sixtieth, so that every picture comes out the same.
int save_pages(const std::string& folder, const std::string& only, int width, int height) {
    // Pages are drawn at twice the size each way and shrunk before saving: a picture of 1280 × 720
    // is drawn at 2560 × 1440.
    constexpr int FINER = 2;  // smooth edges, whatever this machine's graphics can do
    const auto gl = WindowlessGl::open(width * FINER, height * FINER);
    if (!gl) return 1;
    Renderer renderer(Device::open_gl());
    for (const GalleryEntry& entry : gallery_pages()) {
        if (!only.empty() && only != entry.name) continue;
        Scene scene;
        scene.set_drawer(&renderer);
        scene.root().set_size(width * FINER, height * FINER);
        scene.root().samples = 0;
        Screen screen(scene);
        screen.draw_with(renderer);
        auto page = entry.make();
        page->renderer = &renderer;
        scene.root().add(std::move(page));
        scene.draws = false;
        // Runs the page up to its moment and draws only the last step, as the earlier ones just
        // move things along. A shown_at of 1 gives 60 steps, with i from 60 down to 1, and the
        // drawing happens at 1.
        for (int i = static_cast<int>(std::lround(entry.shown_at * 60)); i > 0; --i) {
            scene.draws = i == 1;
            scene.frame(1.0 / 60);
        }
        const std::string file = folder + "/" + entry.name + ".png";
        if (!NativeFiles::write(file, scene.root().read().resized(width, height).to_png())) {
            Log::error("can't write %s", file);
            return 1;
        }
        Log::line("%s: %d calls for %d things", file, renderer.counts().draw_calls, renderer.counts().visuals);
    }
    return 0;
}

// Shows one page at a time in the app's scene and turns to the next or the one before on input.
// The listener keeps a pointer to this object, so it has to live as long as the app takes input.
class Pages {
public:
    // If no page has the name in first, _at stays 0 and the gallery opens at its first page.
    Pages(App& app, const std::string& first) : _app(app) {
        const auto& all = gallery_pages();
        for (std::size_t i = 0; i < all.size(); ++i)
            if (all[i].name == first) _at = i;
        app.screen.listen(app.scene.root(), [this](const ScreenEvent& event) {
            if (event.type != InputEvent::Type::KEY_DOWN && !event.presses()) return;
            if (event.key == Key::ESCAPE) return _app.loop.quit();
            if (event.presses() || event.key == Key::RIGHT) _turn(1);
            // One step back is made as a step forward by one less than the count, as an unsigned
            // index can't go below zero. With 5 pages, 0 goes to (0 + 4) % 5 = 4, the last.
            if (event.key == Key::LEFT) _turn(gallery_pages().size() - 1);
        });
        // A step of 0 builds the page at _at without moving on.
        _turn(0);
    }

private:
    void _turn(std::size_t by) {
        _at = (_at + by) % gallery_pages().size();
        // The old page goes before the next is made, so the two never stand in the scene together.
        // The scene owns the page; _page only points to it and is set anew below.
        if (_page) _page->free_now();
        auto page = gallery_pages()[_at].make();
        page->renderer = &_app.renderer();
        _app.window().set_title("Gallery: " + gallery_pages()[_at].name);
        _page = &_app.scene.root().add(std::move(page));
    }

    App& _app;
    Node* _page = nullptr;
    std::size_t _at = 0;
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string page = arguments.get("page");
    if (const std::string* folder = arguments.find("save")) {
        const std::vector<std::string> size = Text::split(arguments.get("size"), "x");
        // The size counts only if it splits into exactly two parts: "800x600" gives both sides,
        // while "800" alone leaves 1280 × 720. A part that gives no number falls back by itself.
        const auto side = [&size](std::size_t i, int otherwise) {
            return static_cast<int>(size.size() == 2 ? Text::to_int(size[i]).value_or(otherwise) : otherwise);
        };
        return save_pages(*folder, page, side(0, 1280), side(1, 720));
    }

    // Both are static because in a browser the loop's run returns at once while the frames go on,
    // so locals of main would be gone too early. Pages comes second as it refers to the app, and
    // so is also destroyed first.
    static App app({.title = "Gallery"});
    if (!app.has_window()) return 1;
    static Pages pages(app, page);
    return app.run();
}
