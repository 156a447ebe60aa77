// The page's own bar, into which phones type.
#include <emscripten.h>

#include "engine/ui/screen_fixture.h"
#include "screens/forms/tev_forms.h"

// Fingers and typing reach the browser's page by script, and log holds what the fields told: ~ for
// changed, = for entered, and sent once the last field of the chain is entered. Typing quill as
// the password and sending it gives "~quill =quill sent ".
struct WebKeyboardTest : ScreenTest {
    WebKeyboardTest() {
        // tevTextInput belongs to the page and outlives a test, so this is set anew for each one;
        // another may have left it off.
        pose_as_phone(true);
        Column& form = layer.make<Column>(8);
        form.set_rect({{32, 100}, {300, 0}});
        std::vector<Handle<FormField>> group;
        for (const char* title : {"invite code", "password"}) {
            FormField& field = form.add(TevForms::line_edit());
            field.set_placeholder(title);
            field.changed.connect([this](const std::string& text) { log += '~' + text + ' '; });
            field.entered.connect([this](const std::string& text) { log += '=' + text + ' '; });
            group.emplace_back(field);
        }
        code = group[0].get();
        password = group[1].get();
        password->set_secret(true);
        TevForms::chain(group, [this] { log += "sent "; });
        frame();
        frame();
    }

    // configurable lets the property be defined again; without it, a second call with another
    // value would throw.
    static void pose_as_phone(bool on) {
        run(Text::format("Object.defineProperty(tevTextInput, 'touch', {value: %s, configurable: true})", on));
    }
    static void run(const std::string& script) { emscripten_run_script(script.c_str()); }
    // The string is copied at once, as the runtime may use its buffer again at the next call.
    static std::string ask(const char* script) { return emscripten_run_script_string(script); }
    static std::string bar() {
        return ask("document.querySelector('form')?.innerText.replace(/\\s+/g, ' ') ?? 'closed'");
    }
    // Setting value from a script fires no event, so input is sent by hand. The text stands
    // between single quotes in the script and must hold none itself.
    static void write(const std::string& text) {
        run("document.activeElement.value = '" + text + "'; document.activeElement.dispatchEvent(new Event('input'))");
    }
    // Unlike submit(), requestSubmit() fires the submit event, as a press of the form's button
    // does.
    static void go() { run("document.querySelector('form').requestSubmit()"); }
    // The point becomes a share of the game's screen and then a place on the canvas, whatever its
    // size on the page. At x 150 of 600 the share is 0.25; on a canvas 300 wide that starts at 10,
    // the touch is at 85.
    void tap_page(const glm::vec2& at) {
        const glm::vec2 share = at / screen.size();
        run(Text::format(R"(
            for (const type of ["touchstart", "touchend"]) {
                const {left, top, width, height} = Module.canvas.getBoundingClientRect();
                const touch = new Touch({identifier: 1, target: Module.canvas, clientX: left + width * %f,
                                         clientY: top + height * %f});
                document.dispatchEvent(new TouchEvent(type, {changedTouches: [touch]}));
            })",
                         share.x, share.y));
    }
    std::string heard() { return std::exchange(log, {}); }

    FormField* code = nullptr;
    FormField* password = nullptr;
    std::string log;
};

TEST_F(WebKeyboardTest, TypesThroughTheWholeFormAndSendsItOnce) {
    EXPECT_FALSE(code->is_focusable());  // or two fields of the page would answer one finger
    tap_page(code->screen_rect().centre());
    EXPECT_EQ(ask("document.activeElement.tagName"), "INPUT");
    EXPECT_EQ(ask("document.querySelector('label').textContent"), "invite code");
    EXPECT_EQ(ask("document.querySelector('button').textContent"), "Next");

    // What the game makes of it comes back.
    code->changed.connect([this](const std::string& text) {
        // The log below has no ~TREE-Z: text set by the game is not told as changed, so this
        // handler does not set itself off.
        if (text == "treez") code->set_text("TREE-Z");
    });
    write("treez");
    frame();
    EXPECT_EQ(ask("document.activeElement.value"), "TREE-Z");
    go();
    EXPECT_EQ(heard(), "~treez =TREE-Z ");
    EXPECT_EQ(ask("document.activeElement.type"), "password");
    EXPECT_EQ(ask("document.querySelector('button').textContent"), "Done");
    write("quill");
    go();
    EXPECT_EQ(heard(), "~quill =quill sent ");
    EXPECT_EQ(bar(), "closed");
}

TEST_F(WebKeyboardTest, LeavesTapsToWhatLiesOverAField) {
    const Rect field = code->screen_rect();
    Panel& over = layer.make<Panel>();
    over.set_pointer(Control::Pointer::STOPS);
    // The panel starts 20 left of the field's middle and runs past its right end. The first tap
    // falls on the covered part, the second on the bare left end.
    over.set_rect({{field.centre().x - 20, field.at.y - 10}, {400, 60}});
    frame();
    frame();
    tap_page(field.end() - 8.0f);
    EXPECT_EQ(bar(), "closed");
    tap_page(field.at + 8.0f);
    EXPECT_EQ(ask("document.querySelector('label').textContent"), "invite code");
}

TEST_F(WebKeyboardTest, EndsTypingByATapElsewhere) {
    tap_page(password->screen_rect().centre());
    write("quill");
    tap_page({700, 300});
    // The text is told as entered, but nothing is sent: a tap elsewhere ends the typing without
    // submitting the form.
    EXPECT_EQ(heard(), "~quill =quill ");
    EXPECT_EQ(bar(), "closed");

    tap_page(password->screen_rect().centre());
    TevForms::confirm(layer, "Leave?", "Leave", "Stay", nullptr);
    frame();
    frame();
    EXPECT_EQ(bar(), "closed");
    tap_page(password->screen_rect().centre());  // where the answer stands now
    EXPECT_EQ(bar(), "closed");
}

TEST_F(WebKeyboardTest, LeavesTheFieldsToAKeyboardThatIsPluggedIn) {
    tap_page(code->screen_rect().centre());
    write("tree");
    pose_as_phone(false);
    frame();
    frame();
    EXPECT_EQ(bar(), "closed");
    click(code->screen_rect().centre());
    // The z joins what was typed through the page's bar, so the field has to keep tree when the
    // bar goes away.
    type("z");
    key(Key::ENTER);
    EXPECT_TRUE(password->is_editing());
    EXPECT_EQ(heard(), "~tree =tree ~treez =treez ");
}

TEST_F(WebKeyboardTest, TakesWhatAPasswordKeeperFillsIn) {
    code->set_keyboard(Platform::Keyboard::EMAIL);
    frame();
    frame();
    tap_page(code->screen_rect().centre());
    // Both inputs are filled at once, though only one has the focus; each text must reach its own
    // field.
    run(R"(for (const [name, text] of [["username", "oba@tev.example"], ["password", "quill"]]) {
        const input = document.querySelector(`form input[name=${name}]`);
        input.value = text;
        input.dispatchEvent(new Event("input"));
    })");
    frame();
    EXPECT_EQ(code->text(), "oba@tev.example");
    EXPECT_EQ(password->text(), "quill");
    EXPECT_EQ(ask("document.activeElement.name"), "username");
    go();
    EXPECT_EQ(ask("document.activeElement.value"), "quill");
    go();
    EXPECT_TRUE(heard().ends_with("=quill sent "));
}
