// What materials come to on the device: a program, its state and its textures.
#pragma once

#include <unordered_map>

#include "kept.h"
#include "scene/material.h"
#include "scene/shader_values.h"

// One material, as it is in this frame.
struct Look final : OnThisDevice {
    using OnThisDevice::OnThisDevice;

    std::uint64_t frame = 0;
    std::uint32_t id = 0;  // the same for what can go out in one call
    KeptProgram* program = nullptr;
    const ShaderMaterial* own = nullptr;  // whose values the program takes
    Device::State state;
    int flags = 0;                     // of the draw call
    Device::Id picture = 0, glow = 0;  // 0: it has none
    // Of each surface that wears it.
    glm::vec4 colour{1};
    glm::vec4 surface{1, 0, 0, 0};  // roughness, metallic, the alpha to cut below
    glm::vec4 emission{0};          // with how far it grows
    glm::vec4 uv_place{1, 1, 0, 0};
};

class Looks {
public:
    explicit Looks(Keeper& keeper);

    void begin_frame() {
        ++_frame;
        if (_known.size() > 4096) _known.clear();  // textures came and went
    }
    const Look& of(const Material& material);
    // Sets the program, which is ready, up for what wears this look: its own, or what comes from that.
    void put_on(const Look& look, KeptProgram& program, const ShaderValues* shared);

private:
    struct Key {
        std::uint32_t program, picture, glow, state;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const {
            std::uint64_t hash = key.program * 0x9e3779b97f4a7c15u ^ key.state;
            hash = (hash ^ key.picture) * 0xff51afd7ed558ccdu;
            return static_cast<std::size_t>((hash ^ (hash >> 29) ^ key.glow) * 0xc4ceb9fe1a85ec53u);
        }
    };

    void _read(const PlainMaterial& material, Look& look);
    void _read(const ShaderMaterial& material, Look& look);
    void _set_values(const Look& look, KeptProgram& program, const ShaderValues* shared);
    void _set(const Device::Uniform& uniform, const ShaderValue* value);

    Keeper& _keeper;
    std::shared_ptr<KeptProgram> _plain[ShaderSource::ALL_PARTS];
    std::unordered_map<Key, std::uint32_t, KeyHash> _known;
    std::uint64_t _frame = 0;
    std::uint32_t _next_id = 1;
    std::vector<float> _numbers;  // scratch
};
