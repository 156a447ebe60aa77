/*
 * Packs letters and small pictures into one shared texture. Letters are single channels, so four
 * of them can lie over each other; pictures take whole pixels. Each kind fills its own open shelf
 * from left to right, and a new shelf starts below everything else. When there is no room the
 * sheet doubles, and at its largest it is emptied. Both raise the version, because texture
 * coordinates taken earlier are then wrong. Changed pictures are drawn again only when
 * follow_pictures is called.
 */
#include "text/letter_sheet.h"

#include <algorithm>
#include <cmath>

#include "face.h"
#include "grown.h"

namespace {

constexpr int FIRST_SIDE = 1024;
constexpr int LARGEST_SIDE = 4096;   // a large screen full of texts fills half of it
constexpr float LARGEST_SIZE = 400;  // beyond it letters are stretched

}  // namespace

// All steps are multiples of 1/32, so the key in letter() holds such sizes exactly.
float LetterSheet::step(float size) { return size < 24 ? 0.25f : size < 48 ? 0.5f : 1.0f; }

LetterSheet& LetterSheet::shared() {
    static LetterSheet sheet;
    return sheet;
}

LetterSheet::LetterSheet() : _texture(std::make_shared<Texture>()) {
    _texture->premultiplied = true;
    _begin(FIRST_SIDE);
}

void LetterSheet::_begin(int side) {
    _side = side;
    _places.clear();
    _copies.clear();
    ++_version;
    Picture picture(side, side);
    picture.fill({1, 1, 1, 1}, {0, 0, 4, 4});
    _texture->set_picture(std::move(picture));
    // The middle of the white block, two pixels from its borders, so that smoothing meets nothing
    // but white.
    _white = glm::vec2(2.0f / static_cast<float>(side));
    // Pictures start to the right of the white block and letters below it, each with a free pixel
    // between. Channel 0 means whole pixels, 1 to 4 a single channel. _end is the first row below
    // all shelves.
    _pictures = {5, 0, 5, 0};
    _letters = {0, 5, 0, 1};
    _end = 5;
}

// What lies there stays.
void LetterSheet::_grow(int side) {
    // Pixels keep their places while the side grows, so coordinates shrink: pixel 512 is 0.5 of
    // 1024 and 0.25 of 2048.
    const float share = static_cast<float>(_side) / static_cast<float>(side);
    const auto shrink = [share](Place& place) {
        place.uv_from *= share;
        place.uv_to *= share;
    };
    for (auto& [key, place] : _places) shrink(place);
    for (const auto& copy : _copies) shrink(copy->place);
    _white *= share;
    Picture larger(side, side);
    larger.copy(_texture->picture(), 0, 0);
    _texture->set_picture(std::move(larger));
    _side = side;
    ++_version;
}

std::size_t LetterSheet::KeyHash::operator()(const Key& key) const {
    const auto face = reinterpret_cast<std::uintptr_t>(key.face);
    // The low bits of an address are much the same for all faces, so they are dropped.
    std::uint64_t hash = (face >> 4) * 0x9e3779b97f4a7c15u ^ (std::uint64_t{key.index} << 34);
    hash ^= std::uint64_t{key.size} << 18 ^ std::uint64_t{key.reach} << 4 ^ key.shift;
    hash *= 0xff51afd7ed558ccdu;
    // Multiplying carries bits upwards only; this brings the high ones back down.
    return static_cast<std::size_t>(hash ^ (hash >> 31));
}

const LetterSheet::Place& LetterSheet::letter(const Font::Glyph& glyph, float size, float shift, float reach) {
    // Sixteen bits in steps of 1/32 hold lengths below 2048.
    const auto in_steps = [](float length) { return static_cast<std::uint16_t>(std::lround(length * 32)); };
    // The shift counts in quarters, cut off: 0.25 and 0.3 share a picture, drawn with the shift
    // that came first.
    const Key key{glyph.face, glyph.index, in_steps(size), in_steps(reach), static_cast<std::uint8_t>(shift * 4)};
    if (const auto found = _places.find(key); found != _places.end()) return found->second;

    Place place;
    // At size 800 the letter is drawn at 400, with half the reach, and its place is doubled.
    const float stretched = std::max(size / LARGEST_SIZE, 1.0f);
    Shade shade = glyph.face->shade(glyph.index, size / stretched, shift);
    if (reach > 0) shade = grown(shade, reach / stretched);
    if (shade.width > 0 && shade.height > 0) {
        if (!_make_room(_letters, shade.width, shade.height)) return _places[key] = place;
        // Read only after _make_room, which may move the shelf and change the side.
        const int x = _letters.x, y = _letters.y;
        place.channel = _letters.channel;
        _letters.x += shade.width + 1;
        // The pixels are read back because the other three channels may hold other letters. In
        // channel 3 the shade of pixel 5 goes to byte 22.
        Picture part = _texture->picture().part({x, y, shade.width, shade.height});
        for (std::size_t i = 0; i < shade.bytes.size(); ++i)
            part.bytes()[i * 4 + static_cast<std::size_t>(place.channel) - 1] = shade.bytes[i];
        _texture->change(part, x, y);
        place.offset = glm::vec2(shade.left, shade.top) * stretched;
        place.size = glm::vec2(shade.width, shade.height) * stretched;
        place.uv_from = glm::vec2(x, y) / static_cast<float>(_side);
        place.uv_to = glm::vec2(x + shade.width, y + shade.height) / static_cast<float>(_side);
    }
    return _places[key] = place;
}

// Where the shelf then stands. The sheet grows for it, or begins anew. False for what is larger than all of it.
bool LetterSheet::_make_room(Shelf& shelf, int width, int height) {
    if (width >= LARGEST_SIDE || height >= LARGEST_SIDE) return false;
    // The shelf is one of the sheet's own, so a fresh beginning resets it as well. If even the
    // empty sheet at its largest has no room, the loop ends with false.
    while (!_find_room(shelf, width, height)) {
        if (_side < LARGEST_SIDE)
            _grow(_side * 2);
        else if (_places.empty() && _copies.empty())
            return false;
        else
            _begin(LARGEST_SIDE);
    }
    return true;
}

// --- Pictures ---

const LetterSheet::Place* LetterSheet::picture(const std::shared_ptr<Texture>& texture, const glm::vec2& size) {
    constexpr int LARGEST_PICTURE = 160;
    const Picture& picture = texture->picture();
    // The whole sheet has one way of sampling, and a copy can't repeat at its edges. Colours that
    // are already multiplied by alpha are left out because _draw multiplies them itself.
    const bool is_fit = !picture.empty() && texture->sampling != Texture::Sampling::NEAREST &&
                        texture->edge == Texture::Edge::CLAMP && !texture->premultiplied;
    // No larger than it is: the device does that as well.
    const int width = std::min(static_cast<int>(std::lround(size.x)), picture.width());
    const int height = std::min(static_cast<int>(std::lround(size.y)), picture.height());
    if (!is_fit || width <= 0 || height <= 0 || std::max(width, height) > LARGEST_PICTURE) return nullptr;
    // A new texture may stand at the address of one that is gone, so an address counts only while
    // its owner lives.
    for (const auto& copy : _copies)
        if (copy->texture == texture.get() && copy->width == width && copy->height == height && !copy->of.expired())
            return &copy->place;

    Copy copy{texture, texture.get(), texture->edits(), 0, 0, width, height, {}};
    // Two more each way for the rim. The coordinates wait until after this call, as the side may
    // change in it.
    if (!_make_room(_pictures, width + 2, height + 2)) return nullptr;
    copy.x = _pictures.x;
    copy.y = _pictures.y;
    _pictures.x += width + 3;
    const glm::vec2 from(copy.x + 1, copy.y + 1);
    copy.place.uv_from = from / static_cast<float>(_side);
    copy.place.uv_to = (from + glm::vec2(width, height)) / static_cast<float>(_side);
    copy.place.size = {width, height};
    _draw(copy, *texture);
    // Each copy has its own allocation, so the returned place stays put while the list grows. It
    // ends when the sheet begins anew or the texture is gone.
    return &_copies.emplace_back(std::make_unique<Copy>(copy))->place;
}

// With a rim of its own edge, so that its neighbours never shine in.
void LetterSheet::_draw(const Copy& copy, const Texture& texture) {
    const bool is_whole = texture.width() == copy.width && texture.height() == copy.height;
    const Picture small = is_whole ? texture.picture() : texture.picture().resized(copy.width, copy.height);
    Picture rimmed(copy.width + 2, copy.height + 2);
    // The order matters: the corners are laid first, then the sides, and the middle last, over all
    // that should show only at the rim.
    for (const auto& [x, y] : {std::pair{0, 0}, {2, 0}, {0, 2}, {2, 2}, {0, 1}, {2, 1}, {1, 0}, {1, 2}, {1, 1}})
        rimmed.copy(small, x, y);
    std::vector<std::uint8_t>& bytes = rimmed.bytes();
    for (std::size_t i = 0; i < bytes.size(); i += 4)
        for (std::size_t c = i; c < i + 3; ++c)
            bytes[c] = static_cast<std::uint8_t>((bytes[c] * bytes[i + 3] + 127) / 255);
    // The colours were multiplied by alpha and rounded to the nearest: 100 at an alpha of 130
    // becomes 51, not 50.
    _texture->change(rimmed, copy.x, copy.y);
}

void LetterSheet::follow_pictures() {
    // Must come first, since the loop below follows plain pointers to the textures. The room of a
    // dropped copy is not used again until the sheet begins anew.
    std::erase_if(_copies, [](const auto& copy) { return copy->of.expired(); });
    for (const auto& copy : _copies) {
        if (copy->texture->edits() == copy->edits) continue;
        copy->edits = copy->texture->edits();
        if (!copy->texture->empty()) _draw(*copy, *copy->texture);
    }
}

bool LetterSheet::_find_room(Shelf& shelf, int width, int height) {
    constexpr int CHANNELS = 4;
    // A full row of letters goes on from the left in the next channel, over the same rows.
    // Pictures have channel 0 and never do this.
    if (shelf.x + width + 1 > _side && shelf.channel > 0 && shelf.channel < CHANNELS) {
        ++shelf.channel;
        shelf.x = 0;
    }
    const bool is_last = shelf.y + shelf.height == _end;  // so it may become higher
    // Strictly less, because one row stays free below each entry: a shelf of 20 takes heights up
    // to 19. Only the lowest shelf can grow, as nothing lies under it.
    const bool is_high_enough = height < shelf.height || (is_last && shelf.y + height < _side);
    if (shelf.x + width + 1 > _side || !is_high_enough) {
        if (width + 1 > _side || _end + height + 1 > _side) return false;
        // The rest of the old shelf is given up. Letters start again in channel 1, while pictures
        // keep their 0.
        shelf = {0, _end, 0, std::min(shelf.channel, 1)};
    }
    shelf.height = std::max(shelf.height, height + 1);
    _end = std::max(_end, shelf.y + shelf.height);
    return true;
}
