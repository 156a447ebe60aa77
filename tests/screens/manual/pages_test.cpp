// Every page of the manual is drawn without a complaint.
#include <gtest/gtest.h>

#include "core/files.h"
#include "core/log.h"
#include "own_folder.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "screens/manual/page.h"

TEST(ScreenManual, DrawsEveryPage) {
    PlayerFiles::set_root(own_folder("screen-manual"));
    const auto gl = WindowlessGl::open(211, 98);
    ASSERT_TRUE(gl);
    Renderer renderer(Device::open_gl());
    for (const ScreenPage& page : screen_pages()) {
        SCOPED_TRACE(page.name);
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
        EXPECT_NE(picture, Picture(211, 98, picture.colour(0, 0)));
    }
}
