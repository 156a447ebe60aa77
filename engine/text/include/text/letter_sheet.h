// The sheet on which all letters in use are drawn once, and small pictures too, so that a whole screen takes a single
// texture.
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
        int channel = 0;  // letters lie one upon the other: from 1 to 4, and 0 for what has colours
    };
    // Letters keep an even distance when the pen stands within pixels too: at whole steps, which large ones don't need.
    static float step(float size);
    // `shift` is the part of a pixel by which the pen stands to the right; an outline grows the letter by its reach.
    const Place& letter(const Font::Glyph& glyph, float size, float shift, float reach = 0);
    glm::vec2 white() const { return _white; }  // for what is plain

    // A copy of a small picture, made for the size at which it shows. Nothing when it is better shown by itself.
    const Place* picture(const std::shared_ptr<Texture>& texture, const glm::vec2& size);
    void follow_pictures();  // once a frame: the copies change with their pictures

    // Its colours are weighted by their alpha, so that clear pixels lend none to their neighbours.
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    // Rises when the sheet was full and grew or began anew: then no place holds any more.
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

    struct Copy {
        std::weak_ptr<Texture> of;
        const Texture* texture;
        std::uint32_t edits;
        int x, y, width, height;
        Place place;
    };

    // A row across the sheet, filled from the left: by letters four times, in one channel after the other.
    struct Shelf {
        int x = 0, y = 0, height = 0, channel = 0;
    };

    void _begin(int side);
    void _grow(int side);
    void _draw(const Copy& copy, const Texture& texture);
    bool _make_room(Shelf& shelf, int width, int height);
    bool _find_room(Shelf& shelf, int width, int height);

    std::shared_ptr<Texture> _texture;
    std::unordered_map<Key, Place, KeyHash> _places;
    std::vector<std::unique_ptr<Copy>> _copies;
    glm::vec2 _white{0};
    int _side = 0;
    Shelf _letters, _pictures;  // those that are being filled
    int _end = 0;               // nothing lies below
    std::uint32_t _version = 0;
};
