// The look of a box: its ground, border, corners and shadow, and the room that it keeps around what it holds.
#pragma once

#include "core/colour.h"
#include "ui/rect.h"

struct BoxStyle {
    Colour fill{0, 0, 0, 0};
    Colour border{0, 0, 0, 0};
    Sides border_width{};

    // Lengths of the four corners. What is too much for the box makes it round: 999 always does.
    struct Corners {
        float top_left = 0, top_right = 0, bottom_right = 0, bottom_left = 0;
        constexpr Corners() = default;
        constexpr Corners(float all) : top_left(all), top_right(all), bottom_right(all), bottom_left(all) {}
        constexpr Corners(float top_left, float top_right, float bottom_right, float bottom_left)
            : top_left(top_left), top_right(top_right), bottom_right(bottom_right), bottom_left(bottom_left) {}
        friend constexpr bool operator==(const Corners&, const Corners&) = default;
    };
    Corners radius{};

    static constexpr float AS_BORDER = -1;
    Sides margins = AS_BORDER;       // from the box's edge to what it holds
    bool margins_in_border = false;  // they are counted from the border's inner edge instead

    Colour shadow{0, 0, 0, 0};
    float shadow_size = 0;  // how far it fades out beyond the box
    glm::vec2 shadow_offset{0};

    Sides room() const {  // around what it holds, whichever way the margins are counted
        const auto side = [this](float margin, float border_side) {
            if (margin < 0) return border_side;
            return margins_in_border ? margin + border_side : margin;
        };
        return {side(margins.left, border_width.left), side(margins.top, border_width.top),
                side(margins.right, border_width.right), side(margins.bottom, border_width.bottom)};
    }
    friend bool operator==(const BoxStyle&, const BoxStyle&) = default;
};
