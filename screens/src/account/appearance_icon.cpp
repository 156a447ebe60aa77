// The pictures on the appearance box's buttons.
#include <algorithm>
#include <cmath>

#include "client/models/face_catalogue.h"
#include "client/theme/tev_ui.h"
#include "screens/account/appearance_box.h"

namespace {

constexpr float ICON_INSET = 6;
constexpr Colour BARE_SKIN{0.86f, 0.68f, 0.53f}, FIGURE{0.96f, 0.9f, 0.78f};
constexpr float CONTOUR = 1.5f;

// Turns shares of the radius into points around the middle, with y going down. For a middle of
// (20, 20) and a radius of 10, the share (0.5, 0.85) becomes (25, 28.5).
Pen::Points scaled(std::initializer_list<glm::vec2> shares, const glm::vec2& middle, float radius) {
    Pen::Points points;
    for (const glm::vec2& share : shares) points.push_back(middle + share * radius);
    return points;
}

// Fills the shape first and draws its contour after, so that the gold line lies on top of the
// colour.
void dye(Pen& pen, const Pen::Points& shape, const Colour& colour) {
    pen.polygon(shape, colour);
    pen.polyline(shape, TevUI::GOLD, CONTOUR, true);
}

// Somebody, and an arrow around them: another one can come.
void paint_character(Pen& pen, const glm::vec2& middle, float r) {
    // The arc runs from -27 to 225 degrees, which leaves a gap at the upper right to lower left by
    // way of the top. The arrow's head sits at its start.
    constexpr float FROM = -0.15f * PI, TO = 1.25f * PI, TIP = 4;
    pen.disc(middle - glm::vec2(0, 0.3f * r), 0.26f * r, FIGURE);
    Pen::Points shoulders;
    for (int i = 0; i <= 16; ++i) {
        // From PI to 2 PI the sine is negative, which is upward here. The 17 points make the upper
        // half of a circle, and closing it gives the flat edge below.
        const float angle = PI + PI * static_cast<float>(i) / 16;
        shoulders.push_back(middle + glm::vec2(0, 0.62f * r) + 0.5f * r * glm::vec2(std::cos(angle), std::sin(angle)));
    }
    pen.polygon(shoulders, FIGURE);
    pen.arc(middle, 0.95f * r, FROM, TO, TevUI::GOLD, 2);
    // The first points from the middle to the start of the arc, the second is square to it and
    // points away from the arc. The head is therefore 4 long and 8 wide, and continues the line
    // backward past its start.
    const glm::vec2 out(std::cos(FROM), std::sin(FROM)), on(out.y, -out.x);
    const glm::vec2 end = middle + 0.95f * r * out;
    pen.polygon({end + on * TIP, end + out * TIP, end - out * TIP}, TevUI::GOLD);
}

}  // namespace

// Only keeps the id. Its colour or picture is looked up in paint(), so a new id needs the redraw
// to be seen.
void AppearanceIcon::show(const std::string& id) {
    _id = id;
    redraw();
}

void AppearanceIcon::paint(Pen& pen) {
    const glm::vec2 middle = pen.size() / 2.0f;
    // On an icon 40 wide this is 20 - 6 = 14.
    const float r = std::min(middle.x, middle.y) - ICON_INSET;
    const auto shape = [&](std::initializer_list<glm::vec2> shares) { return scaled(shares, middle, r); };
    if (_key == FaceCatalogue::CHARACTER_KEY) return paint_character(pen, middle, r);
    // Clothes are drawn as shapes in the colour of the pick and return here, before a texture is
    // asked for.
    if (_key == "shirt")
        return dye(pen,
                   shape({{-0.3f, -0.8f},
                          {0, -0.55f},
                          {0.3f, -0.8f},
                          {0.95f, -0.4f},
                          {0.72f, 0.02f},
                          {0.5f, -0.1f},
                          {0.5f, 0.85f},
                          {-0.5f, 0.85f},
                          {-0.5f, -0.1f},
                          {-0.72f, 0.02f},
                          {-0.95f, -0.4f}}),
                   FaceCatalogue::colour_of(_key, _id));
    if (_key == "pants")
        return dye(pen,
                   shape({{-0.55f, -0.85f},
                          {0.55f, -0.85f},
                          {0.68f, 0.85f},
                          {0.16f, 0.85f},
                          {0, -0.15f},
                          {-0.16f, 0.85f},
                          {-0.68f, 0.85f}}),
                   FaceCatalogue::colour_of(_key, _id));

    const std::shared_ptr<Texture> picture = FaceCatalogue::texture_for(_key, _id);
    // Hair without a picture is drawn as an empty ring, to set it apart from the filled disc that
    // lies behind a picture.
    if (_key == "hair" && !picture) return pen.circle(middle, r - 1, BARE_SKIN, 2);
    pen.disc(middle, r, BARE_SKIN);
    // Leaves the bare disc when there is nothing to put on it. An empty picture has to stop here
    // too, as its size is divided by below.
    if (!picture || picture->empty()) return;
    Rect part{{0, 0}, picture->size()};
    // Only the left half of the eyes' picture is shown, so the width is halved before the fit is
    // worked out.
    if (_key == "eyes") part.size.x /= 2;
    // On an icon 40 wide a nose gets 40 - 26 = 14 and the other parts 40 - 16 = 24.
    const glm::vec2 room = pen.size() - 2 * (_key == "nose" ? 13.0f : 8.0f);
    // The smaller of the two ratios keeps the proportions and fits both ways: a part of 32 by 16
    // in a room of 24 is scaled by 0.75, to 24 by 12.
    const glm::vec2 size = part.size * std::min(room.x / part.size.x, room.y / part.size.y);
    pen.picture(picture, {middle - size / 2.0f, size}, {}, part);
}
