#include "core/page.h"

#include "core/text.h"

std::string Page::query(const std::string& name) {
    // Another site's window around the game can't be read.
    for (const char* window : {"top.location", "location"}) {
        const std::string search = Text::replace(member(window, "search").as_text(), "+", " ");
        for (const std::string& part : Text::split(search.substr(search.empty() ? 0 : 1), "&")) {
            const std::size_t equals = part.find('=');
            if (equals == std::string::npos || Text::percent_decode(part.substr(0, equals)) != name) continue;
            if (equals + 1 < part.size()) return Text::percent_decode(part.substr(equals + 1));
            break;
        }
    }
    return "";
}

std::string Page::origin() { return member("location", "origin").as_text(); }

std::string Page::record(const std::string& key) { return call("localStorage", "getItem", {key}).as_text(); }

void Page::keep_record(const std::string& key, const std::string& text) {
    if (text.empty())
        call("localStorage", "removeItem", {key});
    else
        call("localStorage", "setItem", {key, text});
}
