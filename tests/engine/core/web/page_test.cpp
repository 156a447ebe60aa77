/*
 * Runs inside a browser page and checks the bridge between C++ and JavaScript: the query in the
 * address, records in localStorage, and calls and values going both ways. Scripts first set up the
 * page's side, and the C++ side then reads it.
 */
#include "core/page.h"

#include <emscripten.h>
#include <gtest/gtest.h>

TEST(Page, ReadsItsAddress) {
    // Changes the address without loading the page anew. The plus stands for a blank, and of a
    // repeated name the first counts.
    emscripten_run_script(R"(history.replaceState(null, "", "?area=%C3%A9+a&empty=&tier=simple&tier=full#x"))");
    EXPECT_EQ(Page::query("area"), "é a");
    EXPECT_EQ(Page::query("tier"), "simple");
    EXPECT_EQ(Page::query("empty"), "");
    EXPECT_EQ(Page::query("none"), "");
    // Cut before the port, which is left open.
    EXPECT_EQ(Page::origin().substr(0, 17), "http://127.0.0.1:");
}

TEST(Page, KeepsRecords) {
    EXPECT_EQ(Page::record("tev_test"), "");
    Page::keep_record("tev_test", "é \"quoted\"");
    EXPECT_EQ(Page::record("tev_test"), "é \"quoted\"");
    Page::keep_record("tev_test", "");
    // Keeping an empty text removes the record instead of storing an empty one.
    EXPECT_EQ(emscripten_run_script_int("localStorage.length"), 0);
}

TEST(Page, TalksWithItsObjects) {
    emscripten_run_script(R"(
        window.teller = {
            touch: true,
            deep: {list: [1, "two"]},
            bind(callback) { this.callback = callback; },
            tell(...words) { this.callback(...words); },
            fail() { throw new Error("no"); },
        };
    )");
    EXPECT_EQ(Page::member("teller", "touch"), true);
    EXPECT_EQ(Page::member("teller.deep", "list"), Value::array({1, "two"}));

    std::vector<Value::Array> heard;
    Page::bind("teller", "bind", [&](const Value::Array& arguments) {
        heard.push_back(arguments);
        // Calls back into the page from within its own call. The size is 1 only the first time, so
        // this goes one level deep and stops.
        if (heard.size() == 1) Page::call("teller", "tell", {"within"});
    });
    Page::call("teller", "tell", {"é", 1.5, nullptr});
    EXPECT_EQ(heard, (std::vector<Value::Array>{{"é", 1.5, nullptr}, {"within"}}));

    // A thrown error, a missing method and a missing object all come back as null.
    EXPECT_TRUE(Page::call("teller", "fail").is_null());
    EXPECT_TRUE(Page::call("teller", "none").is_null());
    EXPECT_TRUE(Page::call("nobody.there", "at").is_null());
    EXPECT_TRUE(Page::member("window", "window").is_null());  // goes in circles
}
