// Every page of the gallery draws something, without a complaint.
#include <gtest/gtest.h>

#include "core/log.h"
#include "manual/page.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "ui/screen.h"

TEST(Gallery, DrawsEveryPage) {
    // The context has to be there before the device is opened on it, and it outlives the renderer
    // because it is declared first.
    const auto gl = WindowlessGl::open(160, 90);
    ASSERT_TRUE(gl);
    Renderer renderer(Device::open_gl());
    for (const GalleryEntry& entry : gallery_pages()) {
        SCOPED_TRACE(entry.name);
        // Declared before the scene and so destroyed after it: warnings and errors raised while
        // the page is taken down still fail the test.
        const Log::Catch complaints([](Log::Level level, std::string_view text) {
            if (level != Log::Level::LINE) ADD_FAILURE() << text;
        });
        Scene scene;
        scene.set_drawer(&renderer);
        scene.root().set_size(160, 90);
        Screen screen(scene);
        screen.draw_with(renderer);
        auto page = entry.make();
        page->renderer = &renderer;
        scene.root().add(std::move(page));
        scene.frame(0.1);
        scene.frame(0.1);
        const Picture picture = scene.root().read();
        // A picture filled with its own corner colour is what an empty page would give, so one
        // differing pixel is enough.
        EXPECT_NE(picture, Picture(160, 90, picture.colour(0, 0)));
    }
}
