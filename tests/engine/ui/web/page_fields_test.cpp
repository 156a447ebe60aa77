// The browser's own text field over ours.
#include <emscripten.h>

#include "engine/ui/screen_fixture.h"

namespace {

std::string ask(const char* script) { return emscripten_run_script_string(script); }

}  // namespace

TEST_F(ScreenTest, WritesWithThePagesOwnField) {
    Field& field = layer.make<Field>("", counting());
    field.set_rect({{100, 50}, {200, 30}});
    field.set_text("Óba");
    field.set_longest(8);
    std::string told;
    field.changed.connect([&told](const std::string& text) { told = text; });
    frame();
    EXPECT_EQ(ask("document.activeElement.tagName"), "BODY");

    field.edit();
    field.set_caret(1);
    frame();
    EXPECT_EQ(ask("document.activeElement.value"), "Óba");
    EXPECT_EQ(ask("String(document.activeElement.selectionStart)"), "1");
    EXPECT_EQ(ask("document.activeElement.style.left"), "100px");
    emscripten_run_script(R"(
        document.activeElement.setRangeText("𝕏y", 1, 1, "end");
        document.activeElement.dispatchEvent(new Event("input", {bubbles: true}));
    )");
    EXPECT_EQ(field.text(), "Ó𝕏yba");  // one letter, two units of the page
    EXPECT_EQ(told, field.text());
    EXPECT_EQ(field.caret(), 3u);
    frame();
    EXPECT_EQ(ask("String(document.activeElement.selectionStart)"), "4");

    emscripten_run_script("document.activeElement.blur()");  // the phone's keyboard was put away
    EXPECT_FALSE(field.is_editing());
    EXPECT_EQ(ask("String(document.querySelectorAll('input').length)"), "0");
}

TEST_F(ScreenTest, OpensThePagesFieldForTapsAlone) {
    layer.make<Field>("", counting()).set_rect({{100, 50}, {200, 30}});
    Control& panel = layer.make<Control>();
    panel.set_rect({{250, 0}, {100, 100}});
    panel.set_pointer(Control::Pointer::STOPS);
    frame();
    const struct {
        const char* story;
        int from, to;
        const char* focused;
    } cases[] = {
        {"a tap", 120, 122, "INPUT"},
        {"a thumb that steered, and is lifted over it", 20, 120, "BODY"},
        {"a thumb that goes elsewhere", 120, 20, "BODY"},
        {"a tap on what covers it", 270, 270, "BODY"},
    };
    for (const auto& c : cases) {
        emscripten_run_script(Text::format(R"(
            for (const [type, x] of [["touchstart", %d], ["touchend", %d]]) {
                const touch = new Touch({identifier: 7, target: document.body, clientX: x, clientY: 60});
                document.dispatchEvent(new TouchEvent(type, {changedTouches: [touch]}));
            })",
                                           c.from, c.to)
                                  .c_str());
        EXPECT_EQ(ask("document.activeElement.tagName"), c.focused) << c.story;
        emscripten_run_script("document.activeElement.blur()");
    }
}
