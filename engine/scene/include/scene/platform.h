// What the platform answers and does. Without a window, plain answers.
#pragma once

#include <string>
#include <string_view>

#include "core/signal.h"
#include "scene/picture.h"

enum class Key : std::uint16_t;

class Platform {
public:
    virtual ~Platform() = default;
    static Platform& current();  // the window's, while there is one

    virtual std::string system() const;                     // "Linux", "Windows", "macOS", "Android", "iOS" or "Web"
    virtual std::string device_model() const;               // "" when it isn't told
    virtual bool has_feature(std::string_view word) const;  // "mobile", "web", "debug", "linux" …
    bool debug_build() const;

    virtual PixelRect window() const { return {}; }  // its size in pixels
    virtual PixelRect safe_area() const { return window(); }
    virtual float pixel_ratio() const { return 1; }  // device pixels for each of the platform's own
    virtual bool touch_screen() const { return false; }
    virtual bool in_front() const { return true; }  // neither paused nor without focus

    virtual std::string clipboard() const { return {}; }
    virtual void set_clipboard(std::string_view text) { (void)text; }
    virtual bool open_address(std::string_view address) { return (void)address, false; }

    enum class Keyboard { TEXT, NUMBER, EMAIL, PASSWORD };
    virtual void show_keyboard(Keyboard type) { (void)type; }
    virtual void hide_keyboard() {}
    virtual int keyboard_height() const { return 0; }               // in pixels, of the one on the screen
    virtual void write_at(const PixelRect& caret) { (void)caret; }  // where an input method shows what it offers
    // The Latin letter on a key: Z for W in France. NONE when there is another sign, or nobody knows.
    virtual Key letter_on(Key key) const;

    Signal<> paused;  // gone to the background
    Signal<> resumed;
    Signal<bool> focused;  // or no longer
    // Whether `back_asked` is answered now. Where it isn't, a browser's back leaves the page.
    virtual void take_back(bool yes) { (void)yes; }
    Signal<> back_asked;      // the phone's back, the page's, or the window's closing
    Signal<> window_changed;  // its size or safe area

protected:
    void _become_current();
    void _stop_being_current();
};
