/*
 * Shows the two fighters before a fight: their slabs slide in from opposite sides and the word
 * between them lands a moment later. Each side keeps a resting and a starting place, which
 * _lay_out works out from the view and _pose blends between. Over each portrait lie a shade at the
 * eyes and a haze at the foot, both placed by the picture's size and so laid out again when the
 * picture comes.
 */
#include "screens/arena/versus_card.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"

using namespace TevUI;

namespace {

constexpr double VERSUS_AT = 0.3, VERSUS_SEC = 0.26;
constexpr float FOOT = 30;  // below the slab, for the name

// Soft at its ends, too, which lie on hair.
void paint_shade(Pen& pen) {
    constexpr Colour DARK{0.07f, 0.05f, 0.1f, 0.5f};
    constexpr std::array<float, 4> ACROSS = {0, 0.25f, 0.75f, 1}, DOWN = {0, 0.35f, 0.65f, 1};
    // Takes the corners of a grid of four by four points. Indices 0 and 3 are the rim and get no
    // colour, the four inner points are dark, and the nine patches blend between them.
    const auto shade = [&DARK](std::size_t x, std::size_t y) {
        return x % 3 == 0 || y % 3 == 0 ? DARK.with_alpha(0) : DARK;
    };
    for (std::size_t y = 0; y < 3; ++y)
        for (std::size_t x = 0; x < 3; ++x) {
            const glm::vec2 from(ACROSS[x], DOWN[y]), to(ACROSS[x + 1], DOWN[y + 1]);
            pen.rect({from * pen.size(), (to - from) * pen.size()}, shade(x, y), shade(x + 1, y), shade(x + 1, y + 1),
                     shade(x, y + 1));
        }
}

}  // namespace

VersusCard::VersusCard(const VersusFight& fight, std::int64_t ms)
    : FightCard("VersusCard", ms),
      _sides{_make_side(fight.left, true), _make_side(fight.right, false)},
      _versus(_add_words("VERSUS")) {}

VersusCard::Side VersusCard::_make_side(const Fighter& fighter, bool left) {
    FighterSlab& slab = _add_slab(fighter, left, FOOT);
    Control& band = slab.make<Control>("Shade");
    band.set_drawing(paint_shade);
    // The haze ends in the slab's own ground colour, so the cut edge of the picture melts into
    // what is behind it.
    Control& haze = slab.make<Gradient>(
        std::vector<ColourStop>{{0, slab.ground().with_alpha(0)}, {0.9f, slab.ground()}, {1, slab.ground()}});
    Panel& pill = slab.make<Panel>(TevUI::box(PLUM, GOLD, 2, 999, {14, 3, 14, 5}));
    Label& name = pill.make<Label>(slab.name, label_settings(pixel_font(), 16, PANEL_TEXT));
    return {slab, pill, name, band, haze};
}

// The name below the picture, a shade over the eyes, and a haze where the picture cuts the body off.
void VersusCard::_place(Side& side, bool left) const {
    const float picture_x = (side.slab.size().x - _picture_px) / 2;
    side.slab.place_picture(_picture_px);
    side.name.set_font_size(std::clamp(std::round(0.092f * _picture_px), 16.0f, 44.0f));
    side.pill.pin({0.5f, 0}, {0, _picture_px + 6});
    const float eyes = side.slab.eyes();
    // Without a picture, or with no eye height told, there is nothing to cover, and the outline
    // stays clear of both.
    for (Control* const cover : {&side.eye_band, &side.haze}) cover->set_visible(eyes > 0 && side.slab.has_picture());
    const glm::vec2 size = glm::vec2(0.5f, 0.15f) * _picture_px;
    // The eye height is a share of the picture's height, and the band is centred on it. Across,
    // the middle lies at 0.28 + 0.25 = 0.53 of the left picture and 0.47 of the right, a little
    // towards the opponent.
    side.eye_band.set_rect({{picture_x + _picture_px * (left ? 0.28f : 0.22f), _picture_px * eyes - size.y / 2}, size});
    side.haze.set_rect(
        {{picture_x + 0.08f * _picture_px, 0.84f * _picture_px}, glm::vec2(0.84f, 0.165f) * _picture_px});
}

void VersusCard::_lay_out(const glm::vec2& view) {
    const float w = view.x, h = view.y;
    const bool upright = h > w;
    // In a view of 1000 by 500 this is min(280, 300) = 280, so the height decides; in one of 400
    // by 800 it is min(224, 216) = 216.
    _picture_px = upright ? std::min(0.56f * w, 0.27f * h) : std::min(0.56f * h, 0.3f * w);
    _band = upright ? Band{0.44f * h, 0.12f * h} : Band{0.62f * h, 0.3f * h};
    const glm::vec2 size = SIDE * _picture_px;
    const float top = std::max(56.0f, 0.53f * h - size.y / 2);
    for (const bool left : {true, false}) {
        Side& side = _sides[left ? 0 : 1];
        side.slab.set_size(size);
        if (upright) {
            side.home = {(w - size.x) / 2, (left ? 0.27f : 0.73f) * h - size.y / 2};
            // Upright, the slabs stand one above the other and start a whole view's width aside.
            // Otherwise they stand side by side and start 40 beyond the edges.
            side.away = side.home + glm::vec2(left ? -w : w, 0);
        } else {
            side.home = {(left ? 0.25f : 0.75f) * w - size.x / 2, top};
            side.away = {left ? -size.x - 40 : w + 40, top};
        }
        _place(side, left);
    }
    TextStyle style = _versus.style();
    style.size = std::clamp(std::round(0.25f * _picture_px), 40.0f, 120.0f);
    style.outline = style.shadow_outline = std::clamp(std::round(0.065f * _picture_px), 10.0f, 30.0f);
    _versus.set_style(style);
    _versus.pin({0.5f, 0.5f}, {0, upright ? 0 : 0.03f * h});
}

void VersusCard::_pose(double seconds) {
    const float share = std::min(static_cast<float>(seconds) / FightMotion::SLIDE_SEC, 1.0f);
    // Both slabs share one clock, and the overshoot carries each a little past its home, towards
    // the other side, before it settles.
    for (Side& side : _sides) side.slab.set_position(glm::mix(side.away, side.home, FightMotion::ease_out_back(share)));
    _land(_versus, seconds - VERSUS_AT, VERSUS_SEC, 1.9f);
}
