// Letters for the 3D world, where a text is seen at every size: each pixel of the sheet tells how far it is from the
// letter's edge, so that one picture serves all sizes and outlines.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "scene/texture.h"
#include "text/font.h"

class LetterField {
public:
    static LetterField& shared();

    static constexpr float EM = 40;        // pixels of the sheet
    static constexpr float ROOM = 8;       // around each letter
    static constexpr float EDGE = 0.75f;   // what the sheet holds there
    static constexpr float SLOPE = 0.09f;  // how much less it is a pixel further out

    // Where the outline of that reach ends, for a size of 1.
    static float edge_of(float reach);

    // Lengths are for a size of 1.
    struct Place {
        glm::vec2 offset{0};  // from the pen, y down
        glm::vec2 size{0};    // nothing to draw when it is 0
        glm::vec2 uv_from{0}, uv_to{0};
    };
    const Place& letter(const Font::Glyph& glyph);

    const std::shared_ptr<Texture>& texture() const { return _texture; }
    std::uint32_t version() const { return _version; }  // rises when the sheet was full and began anew

private:
    LetterField();
    void _begin(int side);

    std::shared_ptr<Texture> _texture;
    std::unordered_map<const Face*, std::unordered_map<std::uint32_t, Place>> _places;
    int _side = 0;
    int _x = 0, _y = 0, _row = 0;
    std::uint32_t _version = 0;
};
