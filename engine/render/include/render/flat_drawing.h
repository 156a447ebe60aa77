// What is flat: triangles with colours mixed as stored, recorded once and drawn as long as they hold.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "scene/material.h"
#include "scene/texture.h"

struct FlatCorner {
    glm::vec2 at;  // in the drawing's own units, y down
    glm::vec2 uv{0};
    std::array<std::uint8_t, 4> colour{255, 255, 255, 255};  // straight alpha; multiplies the texture
    glm::vec4 extra{0};                                      // for shaders of our own: EXTRA
};

// Neighbours that share texture, shader and clip go out in one call.
class FlatDrawing {
public:
    // All that share these three. Without a texture it is white; without a material, colour × texture.
    struct Run {
        std::shared_ptr<Texture> texture;
        std::shared_ptr<ShaderMaterial> material;  // of a flat shader
        PixelRect clip;                            // in pixels of the device, from the top left; empty: none
        std::uint32_t first = 0;                   // of the indices
        std::uint32_t count = 0;
    };

    glm::vec2 size{844, 390};  // what spans the whole target

    void clear();
    // For what is added from here on.
    void use(const std::shared_ptr<Texture>& texture, const std::shared_ptr<ShaderMaterial>& material = nullptr);
    void clip(const PixelRect& to);

    // Corners to fill in, and triangles between them: indices count from the first of these corners.
    FlatCorner* add(std::size_t corners, const std::uint32_t* indices, std::size_t index_count);
    FlatCorner* add_quad();  // top left, top right, bottom right, bottom left
    void add_quad(const glm::vec2& from, const glm::vec2& to, const Colour& colour, const glm::vec2& uv_from = {0, 0},
                  const glm::vec2& uv_to = {1, 1});

    const std::vector<FlatCorner>& corners() const { return _corners; }
    const std::vector<std::uint32_t>& indices() const { return _indices; }
    const std::vector<Run>& runs() const { return _runs; }
    std::uint32_t version() const { return _version; }
    mutable OnDevice::Slot device;

private:
    Run& _run();

    std::vector<FlatCorner> _corners;
    std::vector<std::uint32_t> _indices;
    std::vector<Run> _runs;
    std::shared_ptr<Texture> _texture;
    std::shared_ptr<ShaderMaterial> _material;
    PixelRect _clip;
    std::uint32_t _version = 1;
};

std::array<std::uint8_t, 4> to_bytes(const Colour& colour);
