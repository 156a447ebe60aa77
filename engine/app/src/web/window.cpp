// The window on a page: its canvas.
#include "app/window.h"

#include <emscripten.h>
#include <emscripten/html5.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <string_view>
#include <utility>
#include <vector>

#include "core/log.h"
#include "core/page.h"
#include "render/graphics_card.h"
#include "scene/scene.h"

#pragma clang diagnostic ignored "-Wdollar-in-identifier-extension"

namespace {

constexpr const char* CANVAS = "#canvas";

Key key_of(std::string_view code) {
    const auto nth = [](Key first, int i) { return static_cast<Key>(static_cast<int>(first) + i); };
    if (code.size() == 4 && code.substr(0, 3) == "Key") return nth(Key::A, code[3] - 'A');
    if (code.size() == 6 && code.substr(0, 5) == "Digit") return nth(Key::DIGIT_0, code[5] - '0');
    if (code.size() == 2 && code[0] == 'F' && code[1] >= '1' && code[1] <= '9') return nth(Key::F1, code[1] - '1');
    static constexpr std::pair<std::string_view, Key> OTHERS[] = {
        {"F10", Key::F10},
        {"F11", Key::F11},
        {"F12", Key::F12},
        {"Enter", Key::ENTER},
        {"NumpadEnter", Key::ENTER},
        {"Escape", Key::ESCAPE},
        {"Backspace", Key::BACKSPACE},
        {"Tab", Key::TAB},
        {"Space", Key::SPACE},
        {"Minus", Key::MINUS},
        {"Equal", Key::EQUALS},
        {"BracketLeft", Key::BRACKET_LEFT},
        {"BracketRight", Key::BRACKET_RIGHT},
        {"Backslash", Key::BACKSLASH},
        {"Semicolon", Key::SEMICOLON},
        {"Quote", Key::QUOTE},
        {"Backquote", Key::BACKQUOTE},
        {"Comma", Key::COMMA},
        {"Period", Key::PERIOD},
        {"Slash", Key::SLASH},
        {"CapsLock", Key::CAPS_LOCK},
        {"Insert", Key::INSERT},
        {"Home", Key::HOME},
        {"PageUp", Key::PAGE_UP},
        {"Delete", Key::DELETE},
        {"End", Key::END},
        {"PageDown", Key::PAGE_DOWN},
        {"ArrowRight", Key::RIGHT},
        {"ArrowLeft", Key::LEFT},
        {"ArrowDown", Key::DOWN},
        {"ArrowUp", Key::UP},
        {"ShiftLeft", Key::SHIFT_LEFT},
        {"ShiftRight", Key::SHIFT_RIGHT},
        {"ControlLeft", Key::CONTROL_LEFT},
        {"ControlRight", Key::CONTROL_RIGHT},
        {"AltLeft", Key::ALT_LEFT},
        {"AltRight", Key::ALT_RIGHT},
        {"MetaLeft", Key::META_LEFT},
        {"MetaRight", Key::META_RIGHT},
        {"BrowserBack", Key::BACK},
    };
    for (const auto& [name, key] : OTHERS)
        if (name == code) return key;
    return Key::NONE;
}

// The keypad's digits are typed only with Num Lock. Without it its keys are called like those that do the same.
Key key_of(const EmscriptenKeyboardEvent& event) {
    const std::string_view code = event.code, typed = event.key;
    if (code.substr(0, 6) != "Numpad" || code == "NumpadEnter") return key_of(code);
    if (typed.size() != 1) return key_of(typed);
    return typed[0] >= '0' && typed[0] <= '9' ? static_cast<Key>(static_cast<int>(Key::KEYPAD_0) + typed[0] - '0')
                                              : Key::NONE;
}

PointerButton button_of(unsigned short button) {
    constexpr PointerButton BUTTONS[] = {PointerButton::LEFT, PointerButton::MIDDLE, PointerButton::RIGHT};
    return button < std::size(BUTTONS) ? BUTTONS[button] : PointerButton::NONE;
}

class CanvasWindow final : public Window {
public:
    bool begin(const Wishes& wishes) {
        _fit();
        EmscriptenWebGLContextAttributes wanted;
        emscripten_webgl_init_context_attributes(&wanted);
        wanted.majorVersion = 2;
        wanted.alpha = false;
        wanted.stencil = true;
        // Else the world has a picture of its own, and its edges are smoothed there.
        wanted.antialias = wishes.smooth_edges && pixel_ratio() <= MOST_PIXELS && !draws_by_processor();
        wanted.powerPreference = EM_WEBGL_POWER_PREFERENCE_HIGH_PERFORMANCE;
        _context = emscripten_webgl_create_context(CANVAS, &wanted);
        if (_context <= 0 || emscripten_webgl_make_context_current(_context) != EMSCRIPTEN_RESULT_SUCCESS) {
            Log::error("no WebGL 2 in this browser");
            return false;
        }
        set_title(wishes.title);
        _hidden = Page::member("document", "hidden").as_bool();  // opened behind another page
        _listen();
        _become_current();
        return true;
    }

    ~CanvasWindow() override {
        take_back(false);
        _stop_being_current();
        emscripten_html5_remove_all_event_listeners();
        if (_context > 0) emscripten_webgl_destroy_context(_context);
    }

    void show() override {}  // the browser does, when the frame is over
    bool can_draw() const override { return !_hidden && !_lost; }
    void set_title(const std::string& title) override { emscripten_set_window_title(title.c_str()); }

    PixelRect window() const override { return {0, 0, _width, _height}; }
    PixelRect safe_area() const override { return _safe; }
    float pixel_ratio() const override { return static_cast<float>(emscripten_get_device_pixel_ratio()); }
    bool touch_screen() const override { return Page::call("window", "fingersFirst").as_bool(); }
    bool in_front() const override { return !_hidden && _focused; }
    std::string device_model() const override { return Page::member("navigator", "userAgent").as_text(); }

    void set_clipboard(std::string_view text) override { Page::call("navigator.clipboard", "writeText", {text}); }
    bool open_address(std::string_view address) override {
        Page::call("window", "open", {address, "_blank"});
        return true;
    }

    void take_back(bool yes) override {
        if (std::exchange(_takes_back, yes) != yes) Page::call("pageBack", "take", {yes});
    }

    Key letter_on(Key) const override { return Key::NONE; }  // not every browser tells

    int keyboard_height() const override {  // the page sees less of itself above it
        const double seen = Page::member("visualViewport", "height").as_real(),
                     all = Page::member("window", "innerHeight").as_real();
        return seen > 0 ? static_cast<int>(std::max(all - seen, 0.0) * pixel_ratio()) : 0;
    }

    void put_input_into(Scene& scene) override {
        if (_fit()) window_changed();
        for (InputEvent& event : _events) scene.put_in(std::move(event));
        _events.clear();
    }

private:
    // The canvas has as many pixels as the screen shows of it. Whether that or the safe area has changed.
    bool _fit() {
        double width = 0, height = 0;
        emscripten_get_element_css_size(CANVAS, &width, &height);
        const double ratio = emscripten_get_device_pixel_ratio();
        const int across = std::max(static_cast<int>(std::lround(width * ratio)), 1);
        const int down = std::max(static_cast<int>(std::lround(height * ratio)), 1);
        const bool is_sized = across != _width || down != _height;
        if (!is_sized && _frames_to_settle == 0) return false;
        _frames_to_settle = std::max(_frames_to_settle - 1, 0);
        _width = across;
        _height = down;
        if (is_sized) emscripten_set_canvas_element_size(CANVAS, across, down);
        const PixelRect before = _safe;
        _find_safe_area(ratio);
        return is_sized || _safe != before;
    }

    void _find_safe_area(double ratio) {
        const Value edges = Page::call("window", "coveredEdges");
        int covered[4] = {};
        for (std::size_t i = 0; i < std::min(edges.size(), std::size(covered)); ++i)
            covered[i] = static_cast<int>(std::ceil(edges[i].as_real() * ratio));
        _safe = {covered[0], covered[1], _width - covered[0] - covered[2], _height - covered[1] - covered[3]};
    }

    template <class From>
    InputEvent& _add(InputEvent::Type type, const From& from) {
        InputEvent& made = _events.emplace_back(InputEvent{type});
        made.shift = from.shiftKey;
        made.control = from.ctrlKey;
        made.alt = from.altKey;
        made.meta = from.metaKey;
        return made;
    }

    static CanvasWindow& _of(void* data) { return *static_cast<CanvasWindow*>(data); }

    void _listen() {
        const char* const PAGE = EMSCRIPTEN_EVENT_TARGET_WINDOW;
        const auto key = [](int type, const EmscriptenKeyboardEvent* event, void* data) -> EM_BOOL {
            return _of(data)._take(type, *event);
        };
        emscripten_set_keydown_callback(PAGE, this, false, key);
        emscripten_set_keyup_callback(PAGE, this, false, key);

        const auto mouse = [](int type, const EmscriptenMouseEvent* event, void* data) -> EM_BOOL {
            return _of(data)._take(type, *event);
        };
        emscripten_set_mousedown_callback(CANVAS, this, false, mouse);
        emscripten_set_mouseup_callback(PAGE, this, false, mouse);  // a release counts wherever it happens
        emscripten_set_mousemove_callback(PAGE, this, false, mouse);
        const auto wheel = [](int, const EmscriptenWheelEvent* event, void* data) -> EM_BOOL {
            return _of(data)._take(*event);
        };
        emscripten_set_wheel_callback(CANVAS, this, false, wheel);

        const auto touch = [](int type, const EmscriptenTouchEvent* event, void* data) -> EM_BOOL {
            return _of(data)._take(type, *event);
        };
        emscripten_set_touchstart_callback(CANVAS, this, false, touch);
        emscripten_set_touchmove_callback(CANVAS, this, false, touch);
        emscripten_set_touchend_callback(CANVAS, this, false, touch);
        emscripten_set_touchcancel_callback(CANVAS, this, false, touch);

        const auto focus = [](int type, const EmscriptenFocusEvent*, void* data) -> EM_BOOL {
            _of(data)._focused = type == EMSCRIPTEN_EVENT_FOCUS;
            _of(data)._let_go_of_all();
            _of(data).focused(_of(data)._focused);
            return false;
        };
        emscripten_set_focus_callback(PAGE, this, false, focus);
        emscripten_set_blur_callback(PAGE, this, false, focus);
        const auto seen = [](int, const EmscriptenVisibilityChangeEvent* event, void* data) -> EM_BOOL {
            _of(data)._hidden = event->hidden;
            event->hidden ? _of(data).paused() : _of(data).resumed();
            return false;
        };
        emscripten_set_visibilitychange_callback(this, false, seen);
        const auto context = [](int type, const void*, void* data) -> EM_BOOL {
            _of(data)._lost = type == EMSCRIPTEN_EVENT_WEBGLCONTEXTLOST;
            _of(data)._lost ? _of(data).context_lost() : _of(data).context_renewed();
            return true;  // else it never comes back
        };
        emscripten_set_webglcontextlost_callback(CANVAS, this, false, context);
        emscripten_set_webglcontextrestored_callback(CANVAS, this, false, context);
        // The notch may be on the other side now. Phones tell of the turn before they have laid the page out.
        Page::bind("window", "hearTurns", [this](const Value::Array&) { _frames_to_settle = 60; });
        Page::bind("pageBack", "hear", [this](const Value::Array&) { back_asked(); });
        EM_ASM(document.getElementById("canvas").oncontextmenu = function(event) { event.preventDefault(); });
    }

    // Each gives whether the browser is kept from doing something of its own.
    bool _take(int type, const EmscriptenKeyboardEvent& event) {
        const bool down = type == EMSCRIPTEN_EVENT_KEYDOWN;
        if (down && !_focused) return false;  // Safari repeats a held key once more
        Key& held = _held[event.code];
        if (held == Key::NONE || (down && !event.repeat)) held = key_of(event);
        const Key key = held;
        InputEvent& made = _add(down ? InputEvent::Type::KEY_DOWN : InputEvent::Type::KEY_UP, event);
        made.key = key;
        made.repeat = event.repeat;
        if (!down) _held.erase(event.code);
        // While Command is held, browsers on a Mac tell nobody that another key is let go.
        if (!down && (key == Key::META_LEFT || key == Key::META_RIGHT)) _let_go_of_all();
        // Keys that type nothing have long plain names, such as "Shift".
        const std::string_view typed = event.key;
        const bool types = typed.size() == 1 || (!typed.empty() && static_cast<unsigned char>(typed[0]) >= 0x80);
        if (down && types && !event.ctrlKey && !event.metaKey) _add(InputEvent::Type::TEXT, event).text = typed;
        if (event.ctrlKey || event.altKey || event.metaKey) return false;
        return key == Key::TAB || key == Key::SPACE || key == Key::BACKSPACE || (key >= Key::RIGHT && key <= Key::UP);
    }

    // Of keys whose end nobody tells: they may still wait to be heard themselves.
    void _let_go_of_all() {
        for (const auto& [code, key] : std::exchange(_held, {}))
            _events.emplace_back(InputEvent{InputEvent::Type::KEY_UP}).key = key;
    }

    bool _take(int type, const EmscriptenMouseEvent& event) {
        const auto what = type == EMSCRIPTEN_EVENT_MOUSEDOWN ? InputEvent::Type::POINTER_DOWN
                          : type == EMSCRIPTEN_EVENT_MOUSEUP ? InputEvent::Type::POINTER_UP
                                                             : InputEvent::Type::POINTER_MOVE;
        InputEvent& made = _add(what, event);
        if (what != InputEvent::Type::POINTER_MOVE) made.button = button_of(event.button);
        made.at = _at(event);
        made.by = glm::vec2(event.movementX, event.movementY) * pixel_ratio();
        return false;
    }

    bool _take(const EmscriptenWheelEvent& event) {
        // Two fingers that spread on a trackpad come as a wheel with Control, and in much smaller steps.
        const double notch = event.deltaMode != DOM_DELTA_PIXEL ? (event.deltaMode == DOM_DELTA_LINE ? 3 : 1)
                             : event.mouse.ctrlKey              ? 10
                                                                : 100;
        InputEvent& made = _add(InputEvent::Type::WHEEL, event.mouse);
        made.at = _at(event.mouse);
        made.by = {event.deltaX / notch, -event.deltaY / notch};
        return true;
    }

    bool _take(int type, const EmscriptenTouchEvent& event) {
        const auto what = type == EMSCRIPTEN_EVENT_TOUCHSTART  ? InputEvent::Type::TOUCH_DOWN
                          : type == EMSCRIPTEN_EVENT_TOUCHMOVE ? InputEvent::Type::TOUCH_MOVE
                          : type == EMSCRIPTEN_EVENT_TOUCHEND  ? InputEvent::Type::TOUCH_UP
                                                               : InputEvent::Type::TOUCH_CANCEL;
        for (int i = 0; i < event.numTouches; ++i) {
            const EmscriptenTouchPoint& point = event.touches[i];
            if (!point.isChanged) continue;
            // Each finger has the lowest number that no other has.
            auto* finger = std::find_if(std::begin(_fingers), std::end(_fingers), [&point](const Finger& known) {
                return known.down && known.id == point.identifier;
            });
            if (finger == std::end(_fingers))
                finger =
                    std::find_if(std::begin(_fingers), std::end(_fingers), [](const Finger& f) { return !f.down; });
            if (finger == std::end(_fingers)) continue;
            InputEvent& made = _add(what, event);
            made.finger = static_cast<int>(finger - std::begin(_fingers));
            made.at = _at(point);
            if (finger->down) made.by = made.at - finger->at;
            const bool stays = what == InputEvent::Type::TOUCH_DOWN || what == InputEvent::Type::TOUCH_MOVE;
            *finger = {point.identifier, made.at, stays};
        }
        return true;  // else the browser makes a pointer of it
    }

    // The canvas begins at the corner of the page.
    template <class From>
    glm::vec2 _at(const From& event) const {
        return glm::vec2(event.clientX, event.clientY) * pixel_ratio();
    }

    struct Finger {
        long id = 0;
        glm::vec2 at{0};
        bool down = false;
    };

    EMSCRIPTEN_WEBGL_CONTEXT_HANDLE _context = 0;
    std::vector<InputEvent> _events;
    Finger _fingers[16];
    std::map<std::string, Key> _held;  // keys by their place; each is let go as what it was pressed
    int _width = 0, _height = 0;
    int _frames_to_settle = 0;
    PixelRect _safe;
    bool _hidden = false;
    bool _lost = false;  // the graphics context
    bool _focused = true;
    bool _takes_back = false;
};

}  // namespace

std::unique_ptr<Window> Window::open(const Wishes& wishes) {
    auto made = std::make_unique<CanvasWindow>();
    if (!made->begin(wishes)) return nullptr;
    return made;
}
