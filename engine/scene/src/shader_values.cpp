/*
 * Keeps named values in a list searched from the start; setting an existing name replaces its
 * value, and each set() raises the version, even for an equal value.
 */
#include "scene/shader_values.h"

void ShaderValues::set(std::string_view name, ShaderValue value) {
    ++_version;
    for (Entry& entry : _entries) {
        if (entry.name != name) continue;
        entry.value = std::move(value);
        return;
    }
    _entries.push_back({std::string(name), std::move(value)});
}

const ShaderValue* ShaderValues::find(std::string_view name) const {
    for (const Entry& entry : _entries)
        if (entry.name == name) return &entry.value;
    return nullptr;
}
