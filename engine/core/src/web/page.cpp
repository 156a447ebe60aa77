/*
 * Carries calls between C++ and the page's script, with values as JSON text. Outward, ask has
 * ask_page prepare an answer and tell its length, then copies it with take_page_answer before
 * another ask can replace it. Inward, the page calls page_text for room in the shared string told,
 * fills it, and calls page_told with the number that bind gave to the listener.
 */
#include "core/page.h"

#include <emscripten.h>

#include <deque>

#include "core/json.h"

// The answer is JSON and waits on the page until it is taken; gives its length.
EM_JS(int, ask_page, (const char* object, const char* name, const char* arguments, int listener), {
    return Module.askPage(UTF8ToString(object), UTF8ToString(name), arguments ? UTF8ToString(arguments) : null,
                          listener);
});
EM_JS(void, take_page_answer, (char* place, int size), { stringToUTF8(Module.pageAnswer, place, size); });

namespace {

// Only ever added to, since the page knows a listener by its index. A deque leaves its elements in
// place as it grows, so a listener may bind another while it runs.
std::deque<Page::Listener> listeners;
std::string told;

// Null arguments ask for a member, while a list, even "[]", makes it a call. An answer that isn't
// readable JSON becomes a null value.
Value ask(const std::string& object, const std::string& name, const char* arguments, int listener = -1) {
    std::string answer(static_cast<std::size_t>(ask_page(object.c_str(), name.c_str(), arguments, listener)), '\0');
    // The size counts the closing zero too: an answer of 5 bytes passes 6, and the zero falls on
    // the string's own terminator.
    take_page_answer(answer.data(), static_cast<int>(answer.size()) + 1);
    return Json::read(answer).value_or(nullptr);
}

}  // namespace

extern "C" {
EMSCRIPTEN_KEEPALIVE char* page_text(int size) {
    // Here too the size includes the closing zero, so 6 gives a string of 5.
    told.resize(static_cast<std::size_t>(size) - 1);
    return told.data();
}
EMSCRIPTEN_KEEPALIVE void page_told(int listener) {
    if (const auto arguments = Json::read(told)) listeners[static_cast<std::size_t>(listener)](arguments->items());
}
}

bool Page::exists() { return true; }

Value Page::member(const std::string& object, const std::string& name) { return ask(object, name, nullptr); }

Value Page::call(const std::string& object, const std::string& method, const Value::Array& arguments) {
    return ask(object, method, Json::write(arguments).c_str());
}

void Page::bind(const std::string& object, const std::string& method, Listener listener) {
    listeners.push_back(std::move(listener));
    ask(object, method, "[]", static_cast<int>(listeners.size()) - 1);
}
