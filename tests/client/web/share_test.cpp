// Sharing where the browser has no sheet for it, and copies the link.
#include "client/site/share.h"

#include <emscripten.h>
#include <gtest/gtest.h>

#include "core/page.h"

TEST(Share, SaysThatItCopiedOnceTheBrowserHas) {
    // clang-format off
    EM_ASM({
        const clipboard = {};
        clipboard.writeText = function() { return clipboard; };
        clipboard.then = function(done, refused) {
            window.answerCopy = function(yes) { (yes ? done : refused)(); };
        };
        Object.defineProperty(navigator, "clipboard", {value: clipboard});
    });
    // clang-format on
    for (const bool copies : {true, false}) {
        const auto sharing = Share::share_app("Web");
        Tasks::run_frame();
        EXPECT_TRUE(sharing.busy());
        Page::call("window", "answerCopy", {copies});
        Tasks::run_frame();
        ASSERT_TRUE(sharing.done());
        EXPECT_EQ(sharing.result(), copies ? Share::COPIED : "");
    }
}
