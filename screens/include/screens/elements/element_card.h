// The large card of one element, and the figure of its six lines.
#pragma once

#include "screens/elements/rarity_look.h"

class HexagramFigure final : public Control {
public:
    static constexpr float LINE_W = 26, LINE_H = 4, GAP = 3;

    HexagramFigure(const std::array<int, 6>& rows, const Colour& colour = TevUI::CINNABAR, float scale = 1);

protected:
    void paint(Pen& pen) override;

private:
    std::array<int, 6> _rows;  // from the top
    Colour _colour;
    float _scale;
};

// Whoever shows it finds its place and its scale, and hears its taps.
class ElementCard final : public Panel {
public:
    static constexpr glm::vec2 CARD_SIZE{300, 425};
    static constexpr float SHOWN_MAX_SCALE = 1, SHOWN_MIN_SCALE = 0.5f;
    static constexpr float TEXT_PX = 20, FIT_FLOOR_PX = 18;
    static constexpr float ART_H = 168, ART_MIN_H = 120;

    ElementCard(const Element& element, bool owned);
    static float shown_scale(float room_height);

    // A long text gives up a little of its size first, then it takes room from the picture. What still is too long is
    // cut off.
    struct TextFit {
        float px = TEXT_PX;
        float art = ART_H;  // the picture's height
    };
    static TextFit fit_text(const std::function<float(float)>& height_at, float room);
    const TextFit& text_fit() const { return _fit; }

private:
    void _add_frame(const RarityLook& look);
    void _add_plain_frame();
    void _add_banner(Column& parts, const Element& element, bool owned);
    Panel& _add_art(Column& parts, const Element& element, bool owned);

    TextFit _fit;
};
