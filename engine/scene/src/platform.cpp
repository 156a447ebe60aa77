/*
 * Answers questions about the system the program runs on, through one current Platform. current()
 * gives the one that last made itself current, or else a plain one built on first use, so callers
 * get a valid reference either way.
 */
#include "scene/platform.h"

#include "scene/input.h"

namespace {
Platform* shown = nullptr;
}

Platform& Platform::current() {
    static Platform plain;
    return shown ? *shown : plain;
}

void Platform::_become_current() { shown = this; }
void Platform::_stop_being_current() {
    // Only the one in place may clear it, so an older platform that ends late does not push out
    // its successor.
    if (shown == this) shown = nullptr;
}

std::string Platform::system() const {
#if defined(__EMSCRIPTEN__)
    return "Web";
#elif defined(__ANDROID__)
    return "Android";
#elif defined(_WIN32)
    return "Windows";
#elif defined(__APPLE__)
    return "macOS";
#else
    return "Linux";
#endif
}

std::string Platform::device_model() const { return {}; }

Key Platform::letter_on(Key key) const { return key >= Key::A && key <= Key::Z ? key : Key::NONE; }

bool Platform::has_feature(std::string_view word) const {
    const std::string here = system();
    if (word == "web") return here == "Web";
    if (word == "android") return here == "Android";
    if (word == "ios") return here == "iOS";
    if (word == "mobile") return here == "Android" || here == "iOS";
    if (word == "windows") return here == "Windows";
    if (word == "macos") return here == "macOS";
    if (word == "linux") return here == "Linux";
    if (word == "debug") return debug_build();
    return false;
}

bool Platform::debug_build() const {
#ifdef QUILLHAVEN_DEV
    return true;
#else
    return false;
#endif
}
