// Textures: pictures that surfaces and screens are painted with.
#pragma once

#include <memory>
#include <vector>

#include "scene/on_device.h"
#include "scene/picture.h"
#include "scene/space.h"

// It can be bound while it is still empty, and be filled or changed later: whatever uses it follows.
class Texture {
public:
    enum class Sampling { NEAREST, LINEAR, MIPMAPPED };
    enum class Edge { CLAMP, REPEAT };

    Texture() = default;
    explicit Texture(Picture picture, Sampling sampling = Sampling::LINEAR, Edge edge = Edge::CLAMP);
    static std::shared_ptr<Texture> make(Picture picture, Sampling sampling = Sampling::LINEAR,
                                         Edge edge = Edge::CLAMP) {
        return std::make_shared<Texture>(std::move(picture), sampling, edge);
    }
    // One of the game's files; nothing when there is none or it is no picture.
    static std::shared_ptr<Texture> load(std::string_view path, Sampling sampling = Sampling::MIPMAPPED,
                                         Edge edge = Edge::CLAMP);
    static const std::shared_ptr<Texture>& white();

    Sampling sampling = Sampling::LINEAR;
    Edge edge = Edge::CLAMP;

    const Picture& picture() const { return _picture; }  // empty for a view's
    void set_picture(Picture picture);
    void change(const Picture& part, int x, int y);  // that part alone goes to the device

    int width() const { return _width; }
    int height() const { return _height; }
    glm::vec2 size() const { return {_width, _height}; }
    bool empty() const { return _width == 0; }
    std::uint32_t edits() const { return _edits; }  // rises with every change of the picture

    // --- For the renderer ---
    std::uint32_t version() const { return _version; }
    PixelRect take_changed() const;
    bool premultiplied = false;  // its colours are multiplied by their alpha already
    bool drawn = false;          // by a view
    void set_drawn_size(int width, int height);
    mutable OnDevice::Slot device;

private:
    Picture _picture;
    int _width = 0;
    int _height = 0;
    std::uint32_t _version = 0;  // of the whole picture
    std::uint32_t _edits = 0;
    mutable PixelRect _changed;
};

// --- Pictures made at run time ---

struct ColourStop {
    float at;  // from 0 to 1
    Colour colour;
};
Colour colour_at(const std::vector<ColourStop>& stops, float at);
Picture linear_gradient(int width, int height, const std::vector<ColourStop>& stops, bool upright = false);
// From the centre to the middle of the edge; the corners have the last colour.
Picture radial_gradient(int width, int height, const std::vector<ColourStop>& stops);
// Soft grey noise that repeats without a seam.
Picture seamless_noise(int size, int cells, int octaves, std::uint64_t seed);
