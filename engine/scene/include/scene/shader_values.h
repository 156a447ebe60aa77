// Named values for shaders: numbers, vectors, colours, small arrays and textures.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "core/colour.h"
#include "scene/space.h"

class Texture;

// A `Colour` reaches the shader in linear light, a vector as it is.
using ShaderValue =
    std::variant<float, glm::vec2, glm::vec3, glm::vec4, Colour, glm::mat4, std::vector<float>, std::vector<glm::vec2>,
                 std::vector<glm::vec3>, std::vector<glm::vec4>, std::vector<Colour>, std::shared_ptr<Texture>>;

class ShaderValues {
public:
    struct Entry {
        std::string name;
        ShaderValue value;
    };

    void set(std::string_view name, ShaderValue value);
    void set(std::string_view name, double value) { set(name, ShaderValue(static_cast<float>(value))); }
    void set(std::string_view name, int value) { set(name, ShaderValue(static_cast<float>(value))); }

    bool has(std::string_view name) const { return find(name) != nullptr; }
    const ShaderValue* find(std::string_view name) const;  // nothing when it was never set
    template <class T>
    T get(std::string_view name, T otherwise = {}) const {
        const ShaderValue* value = find(name);
        const T* typed = value ? std::get_if<T>(value) : nullptr;
        return typed ? *typed : otherwise;
    }

    const std::vector<Entry>& all() const { return _entries; }
    std::uint32_t version() const { return _version; }

private:
    std::vector<Entry> _entries;
    std::uint32_t _version = 1;
};
