// Every page of the manual is drawn without a complaint, and leads on.
#include <gtest/gtest.h>

#include <algorithm>

#include "core/files.h"
#include "core/log.h"
#include "own_folder.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "screens/manual/page.h"
#include "ui/button.h"
#include "ui/scroller.h"

// Builds the pages listed by screen_pages() in two ways, each in a Scene made anew. The first test
// draws every page through a windowless GL context, reports what is logged meanwhile as a failure,
// and reads the picture back. The second draws nothing: it lays some of the pages out in several
// window sizes and compares the buttons' rectangles with the screen's.
TEST(ScreenManual, DrawsEveryPage) {
    PlayerFiles::set_root(own_folder("screen-manual"));
    const auto gl = WindowlessGl::open(211, 98);
    ASSERT_TRUE(gl);
    Renderer renderer(Device::open_gl());
    for (const ScreenPage& page : screen_pages()) {
        SCOPED_TRACE(page.name);
        // Declared before the scene and so destroyed after it: complaints made while the page is
        // torn down count too.
        const Log::Catch complaints([](Log::Level level, std::string_view text) {
            if (level != Log::Level::LINE) ADD_FAILURE() << text;
        });
        Scene scene;
        scene.set_drawer(&renderer);
        scene.root().set_size(211, 98);
        Screen screen(scene);
        screen.draw_with(renderer);
        Panel& ground = scene.root().make<Layer>(10).make<Panel>();
        ground.fill();
        page.build(ground, "Óba");
        scene.frame(0.1);
        scene.frame(0.1);
        const Picture picture = scene.root().read();
        // Compared with a picture filled with its own top left colour, so a page of one flat
        // colour fails whatever that colour is.
        EXPECT_NE(picture, Picture(211, 98, picture.colour(0, 0)));
    }
}

// Nothing scrolls there: what lies beyond the edge is out of reach.
TEST(ScreenManual, KeepsEveryButtonInTheWindow) {
    PlayerFiles::set_root(own_folder("screen-manual"));
    constexpr const char* SCREENS[] = {"sign_", "welcome", "age", "title", "runner", "question"};
    const glm::ivec2 windows[] = {{1280, 720}, {844, 390}, {667, 375}, {640, 400}, {390, 844}, {390, 420}, {500, 480}};
    for (const ScreenPage& page : screen_pages()) {
        // These are prefixes: "sign_" takes in every page whose name begins with it.
        if (std::none_of(std::begin(SCREENS), std::end(SCREENS), [&](auto* one) { return page.name.starts_with(one); }))
            continue;
        for (const glm::ivec2& window : windows) {
            const Manual::NotchedPhone glass(window.x, window.y, 0);
            Scene scene;
            scene.draws = false;
            scene.root().set_size(window.x, window.y);
            const Screen screen(scene);
            Panel& ground = scene.root().make<Layer>(10).make<Panel>();
            ground.fill();
            page.build(ground, "ほしぞらをわたるまほうつかいのこどもたち");
            for (int i = 0; i < 5; ++i) scene.frame(0.1);
            // Half a unit of slack for rounding: on a screen 844 wide, a button may end at 844.4
            // but not at 845.
            const Rect whole = Rect{{0, 0}, screen.size()}.grown(0.5f);
            ground.walk([&](Node& node) {
                const auto* const button = dynamic_cast<const Button*>(&node);
                // Whatever is no button, or is hidden, gets an empty rectangle and passes. The
                // message below may therefore use the button: it is only put together for a
                // rectangle that isn't empty.
                const Rect rect = button && button->shown() ? button->screen_rect() : Rect();
                EXPECT_TRUE(rect.empty() || (whole.holds(rect.at) && whole.holds(rect.end())))
                    << page.name << " on " << window.x << " × " << window.y << ": " << button->text();
                return !dynamic_cast<const Scroller*>(&node);
            });
        }
    }
}
