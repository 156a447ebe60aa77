#include "core/arguments.h"

#include <cstdlib>

Arguments::Arguments(int count, const char* const* texts) {
    for (int i = 1; i < count; ++i) _read(texts[i]);
}

Arguments::Arguments(const std::vector<std::string>& texts) {
    for (const std::string& text : texts) _read(text);
}

void Arguments::_read(std::string_view text) {
    if (!text.starts_with("--") || text == "--") return;
    const std::size_t equals = text.find('=');
    if (equals == text.npos) return set(text.substr(2), "true");
    set(text.substr(2, equals - 2), text.substr(equals + 1));
}

const std::string* Arguments::find(std::string_view key) const {
    const auto found = _values.find(key);
    return found == _values.end() ? nullptr : &found->second;
}

std::string Arguments::get(std::string_view key, std::string_view otherwise) const {
    const std::string* value = find(key);
    return value ? *value : std::string(otherwise);
}

void Arguments::set(std::string_view key, std::string_view value) {
    _values.insert_or_assign(std::string(key), std::string(value));
}

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}
