// How precious elements look: the frame and the plate of their cards, the edge and the glow of their tiles.
#pragma once

#include "client/theme/tev_ui.h"
#include "rules/world/ground_types.h"

struct RarityLook {
    std::string_view tier;

    // The card's frame, as wide as `pad`, in three colours. Some move, within a period of seconds.
    float pad = 5;
    int mode = 0;
    Colour c0, c1, c2;
    float period = 0;
    Colour glow{0, 0, 0, 0};
    float glow_size = 0;
    struct Line {
        Colour colour{};
        float inset = 0, width = 0;
    };
    std::array<Line, 2> lines{};  // over the frame; those without a width are none

    struct Plate {
        Colour fill, edge, ink;
    } plate;

    Colour tile_border;
    Colour tile_glow{0, 0, 0, 0};
    float tile_glow_size = 0;
    bool has_rainbow = false;

    static constexpr float TILE_BORDER_WIDTH = 3;

    static const std::array<RarityLook, 6> ALL;          // from the lowest tier to the highest
    static const RarityLook& of(std::string_view tier);  // any other word looks common
    static const RarityLook& of(const Element& element) { return of(element.rarity); }
};

// All colours of the rainbow, once around a box.
class RainbowRing final : public Control {
public:
    explicit RainbowRing(float radius = 8, float width = 2);

    struct Path {
        Pen::Points points;
        std::vector<Colour> colours;
    };
    static Path path(const Rect& box, float radius, float width);

protected:
    void paint(Pen& pen) override;

private:
    float _radius, _width;
};
