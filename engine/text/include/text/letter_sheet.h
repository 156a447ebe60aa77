// The sheet on which all letters in use are drawn once, so that a whole screen of texts takes a single texture.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "scene/texture.h"
#include "text/font.h"

class LetterSheet {
public:
    static LetterSheet& shared();

    // Lengths are pixels of the device.
    struct Place {
        glm::vec2 offset{0};  // from the pen, y down
        glm::vec2 size{0};    // nothing to draw when it is 0
        glm::vec2 uv_from{0}, uv_to{0};
    };
    // `shift` is the part of a pixel by which the pen stands to the right; an outline grows the letter by its reach.
    const Place& letter(const Font::Glyph& glyph, float size, float shift, float reach = 0);
    glm::vec2 white() const { return _white; }  // for what is plain

    const std::shared_ptr<Texture>& texture() const { return _texture; }
    // Rises when the sheet was full and began anew: then no place holds any more.
    std::uint32_t version() const { return _version; }

    LetterSheet();

private:
    struct Key {
        const Face* face;
        std::uint32_t index;
        std::uint16_t size, reach;
        std::uint8_t shift;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const;
    };

    void _begin(int side);
    bool _find_room(int width, int height, int& x, int& y);

    std::shared_ptr<Texture> _texture;
    std::unordered_map<Key, Place, KeyHash> _places;
    glm::vec2 _white{0};
    int _side = 0;
    int _row_x = 0, _row_y = 0, _row_height = 0;
    std::uint32_t _version = 0;
};
