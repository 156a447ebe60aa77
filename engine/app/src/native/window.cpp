// The window by SDL2.
#include "app/window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <iterator>
#include <string_view>

#include "core/log.h"
#include "render/graphics_card.h"
#include "scene/scene.h"

namespace {

// What is printed there below the digits.
constexpr Key KEYPAD[] = {Key::INSERT, Key::END,   Key::DOWN, Key::PAGE_DOWN, Key::LEFT,
                          Key::NONE,   Key::RIGHT, Key::HOME, Key::UP,        Key::PAGE_UP};

// Goes by where a key lies, not by what the layout prints on it; `letter_on` asks for that. Runs
// of keys are shifted as a whole, which holds only while `Key` lists them in SDL's order.
// `num_lock` matters to the keypad alone.
Key key_of(SDL_Scancode code, bool num_lock = false) {
    const auto from = [code](SDL_Scancode first, Key key) {
        // For example, the scancode of C is two after that of A, so it becomes the key two after
        // `Key::A`.
        return static_cast<Key>(static_cast<int>(key) + static_cast<int>(code) - static_cast<int>(first));
    };
    if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) return from(SDL_SCANCODE_A, Key::A);
    // Without 0, which SDL puts after 9; the switch below has it.
    if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_9) return from(SDL_SCANCODE_1, Key::DIGIT_1);
    // The index is the digit itself: keypad 7 gives KEYPAD[7], which is HOME.
    if (code >= SDL_SCANCODE_KP_1 && code <= SDL_SCANCODE_KP_9)
        return num_lock ? from(SDL_SCANCODE_KP_1, Key::KEYPAD_1) : KEYPAD[code - SDL_SCANCODE_KP_1 + 1];
    if (code >= SDL_SCANCODE_F1 && code <= SDL_SCANCODE_F12) return from(SDL_SCANCODE_F1, Key::F1);
    // This run holds Insert, Home, Page Up, Delete, End, Page Down and then the arrows right,
    // left, down and up. `Key` must keep that order.
    if (code >= SDL_SCANCODE_INSERT && code <= SDL_SCANCODE_UP) return from(SDL_SCANCODE_INSERT, Key::INSERT);
    switch (code) {
        case SDL_SCANCODE_0:
            return Key::DIGIT_0;
        case SDL_SCANCODE_KP_0:
            return num_lock ? Key::KEYPAD_0 : KEYPAD[0];
        case SDL_SCANCODE_KP_PERIOD:
            // With Num Lock it is no key of ours, and its sign comes only as text, while text
            // input is on.
            return num_lock ? Key::NONE : Key::DELETE;
        case SDL_SCANCODE_RETURN:
        case SDL_SCANCODE_KP_ENTER:
            return Key::ENTER;
        case SDL_SCANCODE_ESCAPE:
            return Key::ESCAPE;
        case SDL_SCANCODE_BACKSPACE:
            return Key::BACKSPACE;
        case SDL_SCANCODE_TAB:
            return Key::TAB;
        case SDL_SCANCODE_SPACE:
            return Key::SPACE;
        case SDL_SCANCODE_MINUS:
            return Key::MINUS;
        case SDL_SCANCODE_EQUALS:
            return Key::EQUALS;
        case SDL_SCANCODE_LEFTBRACKET:
            return Key::BRACKET_LEFT;
        case SDL_SCANCODE_RIGHTBRACKET:
            return Key::BRACKET_RIGHT;
        case SDL_SCANCODE_BACKSLASH:
            return Key::BACKSLASH;
        case SDL_SCANCODE_SEMICOLON:
            return Key::SEMICOLON;
        case SDL_SCANCODE_APOSTROPHE:
            return Key::QUOTE;
        case SDL_SCANCODE_GRAVE:
            return Key::BACKQUOTE;
        case SDL_SCANCODE_COMMA:
            return Key::COMMA;
        case SDL_SCANCODE_PERIOD:
            return Key::PERIOD;
        case SDL_SCANCODE_SLASH:
            return Key::SLASH;
        case SDL_SCANCODE_CAPSLOCK:
            return Key::CAPS_LOCK;
        case SDL_SCANCODE_LSHIFT:
            return Key::SHIFT_LEFT;
        case SDL_SCANCODE_RSHIFT:
            return Key::SHIFT_RIGHT;
        case SDL_SCANCODE_LCTRL:
            return Key::CONTROL_LEFT;
        case SDL_SCANCODE_RCTRL:
            return Key::CONTROL_RIGHT;
        case SDL_SCANCODE_LALT:
            return Key::ALT_LEFT;
        case SDL_SCANCODE_RALT:
            return Key::ALT_RIGHT;
        case SDL_SCANCODE_LGUI:
            return Key::META_LEFT;
        case SDL_SCANCODE_RGUI:
            return Key::META_RIGHT;
        // Android's back button comes as this one, as `begin` asks for it to be trapped.
        case SDL_SCANCODE_AC_BACK:
            return Key::BACK;
        default:
            return Key::NONE;
    }
}

// Further buttons, such as those on a mouse's side, become NONE, yet their presses still reach the
// scene.
PointerButton button_of(std::uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT:
            return PointerButton::LEFT;
        case SDL_BUTTON_RIGHT:
            return PointerButton::RIGHT;
        case SDL_BUTTON_MIDDLE:
            return PointerButton::MIDDLE;
        default:
            return PointerButton::NONE;
    }
}

// Keys know by themselves what was held with them: in a slow frame it may be up again by now.
InputEvent made(InputEvent::Type type, int held = SDL_GetModState()) {
    InputEvent event{type};
    // Each mask covers the left and the right key, so either one is enough.
    event.shift = held & KMOD_SHIFT;
    event.control = held & KMOD_CTRL;
    event.alt = held & KMOD_ALT;
    event.meta = held & KMOD_GUI;
    return event;
}

// X11 ends a program whose display has gone, by an exit in order. Our window would be closed by it, and wait for that
// display for good.
void end_with_display() {
    using Handler = int (*)(void* display);
    // Looked up at run time, so that the program also starts where there is no X11. The library is
    // never unloaded, since the handler stays set in it.
    void* const x11 = SDL_LoadObject("libX11.so.6");
    const auto set =
        x11 ? reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(x11, "XSetIOErrorHandler")) : nullptr;
    // `_Exit` runs neither exit handlers nor the destructors of statics, so nothing is left that
    // could wait for the display.
    if (set) set([](void*) -> int { std::_Exit(EXIT_FAILURE); });
}

// `begin` must have succeeded before anything else is called, as the other methods take `_window`
// for granted. From then on `put_input_into` empties SDL's queue, and `_take` turns each event
// into one of the platform's signals, an input event for the scene, or both.
class SdlWindow final : public Window {
public:
    // Tries up to three windows, each in place of the last: with smooth edges, without, and drawn
    // by the processor. On failure it logs the reason and returns false, and the destructor clears
    // away what was made.
    bool begin(const Wishes& wishes) {
        // Touches and the pointer stay apart: whoever wants one to follow the other makes it so.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        // Else Android itself would act on the button and leave the program.
        SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
        // OpenGL ES is asked for below, and EGL is its usual way in on X11.
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
        // SDL keeps the screensaver off unless told otherwise.
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
        // Long compositions then come whole, as SDL_TEXTEDITING_EXT, instead of in short pieces.
        // `_take` has to free their text.
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that chooses one of two windows counts there
        // Else X11 takes no title with an accent in it.
        std::setlocale(LC_CTYPE, "C.UTF-8");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return _fail(NO_SCREEN);
        // Only after the start of the video system is there a driver to name.
        if (SDL_GetCurrentVideoDriver() == std::string_view("x11")) end_with_display();
        // SDL has no error of its own here, so one is set for `_fail` to print.
        if (_draws_unseen()) return SDL_SetError("nobody would see the window"), _fail(NO_SCREEN);
        // These attributes count for windows and contexts made afterwards, so they come before the
        // first `_open`.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        _open(wishes, wishes.smooth_edges ? 4 : 0);
        if (!_context) _open(wishes, 0);  // not every card smooths edges
        // The processor can draw what a card from before 2011 can't.
        if (!_context) SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        // Also when the first tries did give a context, but one that the processor draws: it is
        // opened again without smoothing and, where a share of the screen was wished for, no
        // larger than the plain size.
        if (!_context || draws_by_processor()) _open(wishes, 0, true);
        if (!_context) return _fail("There is no OpenGL ES 3.0 here (%s). Update the graphics driver.");
        // Asked again, since the last `_open` may have changed the answer.
        _finishes_first = draws_by_processor();
        // When this is false, `App` sets a pace of 60 frames a second itself instead of leaving it
        // to `show`.
        _waits = SDL_GL_SetSwapInterval(1) == 0 && !_finishes_first;  // which would only say that it waits
        SDL_StopTextInput();  // else an input method composes words while the player walks
        _become_current();
        return true;
    }

    // Goes against the order of making: the context before its window, both before SDL's video.
    // Either may be null when `begin` has failed halfway.
    ~SdlWindow() override {
        _stop_being_current();
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void show() override {
        // The slow drawing is waited for first, and then the display is heard, so that little time
        // passes between that and the swap. The events pumped here stay queued for the next
        // `put_input_into`.
        if (_finishes_first) {
            glFinish();
            SDL_PumpEvents();
        }
        SDL_GL_SwapWindow(_window);
    }
    bool waits_for_screen() const override { return _waits; }
    void set_title(const std::string& title) override { SDL_SetWindowTitle(_window, title.c_str()); }
    bool can_draw() const override {
        return !(SDL_GetWindowFlags(_window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
    }

    // In real pixels, which on a dense screen are more than the units that SDL sizes windows in.
    PixelRect window() const override {
        PixelRect size;
        SDL_GL_GetDrawableSize(_window, &size.width, &size.height);
        return size;
    }
    // A window 1280 units wide with 2560 pixels gives 2. One without width gives 1, so that
    // nothing is divided by zero.
    float pixel_ratio() const override {
        int width = 0, height = 0;
        SDL_GetWindowSize(_window, &width, &height);
        return width > 0 ? static_cast<float>(window().width) / static_cast<float>(width) : 1;
    }
    bool touch_screen() const override { return has_feature("mobile"); }  // laptops with one have a mouse, too
    bool in_front() const override { return can_draw() && (SDL_GetWindowFlags(_window) & SDL_WINDOW_INPUT_FOCUS); }

    std::string clipboard() const override {
        // SDL hands over a text of its own making, which must go back by SDL_free once it is
        // copied. Null becomes an empty string.
        char* const text = SDL_GetClipboardText();
        std::string held = text ? text : "";
        SDL_free(text);
        return held;
    }
    void set_clipboard(std::string_view text) override { SDL_SetClipboardText(std::string(text).c_str()); }
    bool open_address(std::string_view address) override { return SDL_OpenURL(std::string(address).c_str()) == 0; }
    // `begin` has stopped text input, so typed text comes only from here until `hide_keyboard`.
    // Which keyboard was asked for makes no difference here.
    void show_keyboard(Keyboard) override { SDL_StartTextInput(); }
    void hide_keyboard() override { SDL_StopTextInput(); }
    // The caret comes in pixels, while SDL wants the window's units: at a ratio of 2, pixel 300
    // becomes 150. An input method puts its list of words beside it.
    void write_at(const PixelRect& caret) override {
        const auto own = [ratio = pixel_ratio()](int pixels) {
            return static_cast<int>(static_cast<float>(pixels) / ratio);
        };
        const SDL_Rect place{own(caret.x), own(caret.y), own(caret.width), own(caret.height)};
        SDL_SetTextInputRect(&place);
    }

    // Turns `key_of` round by trying every scancode until one gives `key`, then asks SDL what the
    // present layout has there. On a French keyboard `Key::Q` gives `Key::A`.
    Key letter_on(Key key) const override {
        int place = 0;
        while (place < SDL_NUM_SCANCODES && key_of(static_cast<SDL_Scancode>(place)) != key) ++place;
        // When no place was found, `place` is out of range: SDL answers 0, which ends as NONE
        // below.
        const SDL_Keycode sign = SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(place));
        if (sign >= SDLK_a && sign <= SDLK_z)
            return static_cast<Key>(static_cast<int>(Key::A) + static_cast<int>(sign) - SDLK_a);
        // Beside other scripts' letters stand those of a US keyboard.
        return sign >= 0x80 ? Platform::letter_on(key) : Key::NONE;
    }

    // Takes all that waits, in the order it happened, so nothing is left over for the next frame.
    void put_input_into(Scene& scene) override {
        SDL_Event event;
        while (SDL_PollEvent(&event)) _take(event, scene);
    }

private:
    static constexpr int TITLE_HEIGHT = 32;  // of a window's frame, on most desktops
    static constexpr const char* NO_SCREEN = "There is no screen to open a window on (%s). Start it from a desktop.";

    // SDL's last resort, which only tests wish for.
    static bool _draws_unseen() {
        // Without a hint, which may also come from the environment, nobody chose the driver: SDL
        // fell back on it by itself.
        return !SDL_GetHint(SDL_HINT_VIDEODRIVER) && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    }
    // `words` needs one %s, for SDL's own reason. It returns false so that `begin` can fail in one
    // statement.
    static bool _fail(const char* words) {
        Log::error(words, SDL_GetError());
        return false;
    }

    // Smoothing is settled when a window is made, so another number of samples needs a new window
    // as well as a new context. `is_slow` limits the size only where `of_screen` is used.
    void _open(const Wishes& wishes, int samples, bool is_slow = false) {
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
        SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
        const Uint32 resizable = wishes.resizable ? SDL_WINDOW_RESIZABLE : 0;
        glm::ivec2 size(wishes.width, wishes.height);
        // The usable bounds leave out taskbars and the like. If SDL can't tell them, the plain
        // width and height stand.
        if (SDL_Rect free; wishes.of_screen > 0 && SDL_GetDisplayUsableBounds(0, &free) == 0) {
            const glm::ivec2 share(glm::vec2(free.w, free.h) * wishes.of_screen);
            // With 0.75 of a free 1920 by 1040 the window is 1440 by 780, but when slow, with 1280
            // by 720 wished for, it stays at the latter.
            size = is_slow ? glm::min(share, size) : share;
        }
        _window = SDL_CreateWindow(wishes.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                                   SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | resizable);
        if (wishes.others > 0) {
            glm::ivec2 at(0);
            SDL_GetWindowPosition(_window, &at.x, &at.y);
            // Each window already there moves it one title bar right and down: with two others, by
            // 64 both ways.
            at += TITLE_HEIGHT * wishes.others;
            SDL_SetWindowPosition(_window, at.x, at.y);
        }
        // Null also when there is no window, so `begin` need only look at the context.
        _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
    }

    void _take(const SDL_Event& event, Scene& scene) {
        using Type = InputEvent::Type;
        // SDL gives the mouse in the window's units, and the scene gets pixels, as `window` counts
        // them.
        const float ratio = pixel_ratio();
        switch (event.type) {
            case SDL_QUIT:
                // Only asks: `App` decides whether the loop ends. The back key below takes the
                // same way.
                return back_asked();
            case SDL_APP_DIDENTERBACKGROUND:
                return paused();
            case SDL_APP_DIDENTERFOREGROUND:
                return resumed();
            case SDL_WINDOWEVENT:
                // Comes whether the user or the program changed the size.
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) window_changed();
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) focused(true);
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) focused(false);
                return;
            case SDL_KEYDOWN:
            case SDL_KEYUP: {
                InputEvent key = made(event.type == SDL_KEYDOWN ? Type::KEY_DOWN : Type::KEY_UP, event.key.keysym.mod);
                Key& pressed = _pressed[event.key.keysym.scancode];
                // Settled only at the first press, so repeats and the release keep its meaning.
                // Keypad 7 pressed as HOME is let go as HOME, even if Num Lock was switched on
                // meanwhile.
                if (pressed == Key::NONE) pressed = key_of(event.key.keysym.scancode, event.key.keysym.mod & KMOD_NUM);
                key.key = pressed;
                // Only now, after `key.key` has it, so that the next press is looked up afresh.
                if (event.type == SDL_KEYUP) pressed = Key::NONE;
                key.repeat = event.key.repeat != 0;
                // The press gives the signal and still goes on to the scene. The release gives
                // none, else one press would ask twice.
                if (key.key == Key::BACK && event.type == SDL_KEYDOWN) back_asked();
                return scene.put_in(key);
            }
            case SDL_TEXTINPUT: {
                InputEvent text = made(Type::TEXT);
                text.text = event.text.text;
                return scene.put_in(text);
            }
            case SDL_TEXTEDITING: {
                InputEvent text = made(Type::COMPOSED);
                text.text = event.edit.text;
                return scene.put_in(text);
            }
            case SDL_TEXTEDITING_EXT: {  // a long one
                InputEvent text = made(Type::COMPOSED);
                text.text = event.editExt.text;
                // SDL leaves this text to whoever receives the event.
                SDL_free(event.editExt.text);
                return scene.put_in(text);
            }
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP: {
                InputEvent press = made(event.type == SDL_MOUSEBUTTONDOWN ? Type::POINTER_DOWN : Type::POINTER_UP);
                press.button = button_of(event.button.button);
                press.at = glm::vec2(event.button.x, event.button.y) * ratio;
                return scene.put_in(press);
            }
            case SDL_MOUSEMOTION: {
                InputEvent move = made(Type::POINTER_MOVE);
                move.at = glm::vec2(event.motion.x, event.motion.y) * ratio;
                move.by = glm::vec2(event.motion.xrel, event.motion.yrel) * ratio;
                return scene.put_in(move);
            }
            case SDL_MOUSEWHEEL: {
                InputEvent wheel = made(Type::WHEEL);
                // Turns of the wheel, with fractions from fine wheels and touchpads. They are no
                // distance on the screen, so `ratio` isn't applied.
                wheel.by = {event.wheel.preciseX, event.wheel.preciseY};
                wheel.at = glm::vec2(event.wheel.mouseX, event.wheel.mouseY) * ratio;
                return scene.put_in(wheel);
            }
            case SDL_FINGERDOWN:
                return _take(event.tfinger, Type::TOUCH_DOWN, scene);
            case SDL_FINGERUP:
                return _take(event.tfinger, Type::TOUCH_UP, scene);
            case SDL_FINGERMOTION:
                return _take(event.tfinger, Type::TOUCH_MOVE, scene);
            default:
                return;
        }
    }

    void _take(const SDL_TouchFingerEvent& event, InputEvent::Type type, Scene& scene) {
        // Each finger has the lowest number that no other has.
        auto* at = std::find_if(std::begin(_fingers), std::end(_fingers),
                                [&event](const Finger& known) { return known.down && known.id == event.fingerId; });
        // A finger not known yet takes the first free place. If 0 and 1 are down and 0 is lifted,
        // the next finger becomes 0, and 1 stays 1.
        if (at == std::end(_fingers))
            at =
                std::find_if(std::begin(_fingers), std::end(_fingers), [](const Finger& known) { return !known.down; });
        // With all places taken, a further finger is left out.
        if (at == std::end(_fingers)) return;
        *at = {event.fingerId, type != InputEvent::Type::TOUCH_UP};

        // SDL gives touches as shares of the window, from 0 to 1, so they are scaled by its whole
        // size and not by `ratio`: 0.5 of 1280 pixels is 640.
        const glm::vec2 size(window().width, window().height);
        InputEvent touch = made(type);
        touch.finger = static_cast<int>(at - std::begin(_fingers));
        touch.at = glm::vec2(event.x, event.y) * size;
        touch.by = glm::vec2(event.dx, event.dy) * size;
        scene.put_in(touch);
    }

    // `id` counts only while `down` is true. After that the place is free, whatever id it still
    // holds.
    struct Finger {
        SDL_FingerID id = 0;
        bool down = false;
    };

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    // The index is the number that the scene knows the finger by.
    Finger _fingers[16];
    Key _pressed[SDL_NUM_SCANCODES] = {};  // each is let go as what it was pressed, whatever Num Lock says by then
    bool _waits = false;
    bool _finishes_first = false;  // else a display that goes in a long frame holds the processor's picture for good
};

}  // namespace

// When `begin` fails, the half-made window is destroyed here and the caller gets null, upon which
// `App::run` returns 1.
std::unique_ptr<Window> Window::open(const Wishes& wishes) {
    auto made_now = std::make_unique<SdlWindow>();
    if (!made_now->begin(wishes)) return nullptr;
    return made_now;
}
