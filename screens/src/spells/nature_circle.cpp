/*
 * Draws the natures as a ring, with an arrow from each to the next, over a few lines that explain
 * the damage. The order comes from Spells::circle(), and the ring, the reasons and the damage
 * figure all follow it. The ring reads it at each drawing, while the words are made once in the
 * constructor.
 */
#include "screens/spells/nature_circle.h"

#include <algorithm>
#include <cmath>

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "scene/space.h"
#include "ui/label.h"

using namespace TevUI;

namespace {

// Follows the order of the circle, not of the table, and passes over natures without an entry.
// Water then fire gives "Water puts out fire · fire burns wood."
std::string reasons() {
    constexpr std::pair<std::string_view, std::string_view> WHY[] = {{"water", "water puts out fire"},
                                                                     {"fire", "fire burns wood"},
                                                                     {"wind", "roots crack earth"},
                                                                     {"earth", "earth soaks up water"}};
    std::vector<std::string> known;
    for (const std::string& nature : Spells::circle())
        for (const auto& [of, why] : WHY)
            if (of == nature) known.emplace_back(why);
    return known.empty() ? "" : Text::first_upper(Text::join(known, " · ")) + ".";
}

void paint_arrow(Pen& pen, const glm::vec2& centre, float radius, float from, float to) {
    constexpr int PIECES = 16;
    Pen::Points way;
    for (int i = 0; i <= PIECES; ++i) {
        const float angle = glm::mix(from, to, static_cast<float>(i) / PIECES);
        way.push_back(centre + radius * glm::vec2(std::cos(angle), std::sin(angle)));
    }
    pen.polyline(way, INK_SOFT, 3);
    // The last short piece of the curve gives the head its direction, so from and to must differ:
    // a piece without length cannot be normalised.
    const glm::vec2 tip = way.back(), ahead = glm::normalize(tip - way[way.size() - 2]) * 6.0f,
                    aside(-ahead.y, ahead.x);
    pen.polygon({tip + ahead, tip - ahead + aside, tip - ahead - aside}, INK_SOFT);
}

void paint_ring(Pen& pen) {
    const std::vector<std::string>& circle = Spells::circle();
    const TextStyle letters = label_settings(pixel_font(), 12, INK);
    const float line = letters.line_height();
    const glm::vec2 room = pen.size(), centre = room / 2.0f;
    // In a room of 400 by 260 with a line of 14 the radius is min(130, 90) = 90, the side is held
    // to 46, and the gap is (23 + 6) / 90, about 0.32 radians, which keeps the arrows off the
    // pictures.
    const float radius = std::max(20.0f, std::min(room.x / 2 - 70, room.y / 2 - line - 26));
    const float side = std::clamp(radius * 0.62f, 26.0f, 46.0f), gap = (side / 2 + 6) / radius;
    const float step = 2 * PI / static_cast<float>(std::max<std::size_t>(circle.size(), 1));
    float angle = -PI / 2;
    for (std::size_t i = 0; i < circle.size(); ++i, angle += step)
        paint_arrow(pen, centre, radius, angle + gap, angle + step - gap);
    // The arrows have turned angle once right round, so it stands at the top again without being
    // reset.
    for (const std::string& nature : circle) {
        const glm::vec2 way(std::cos(angle), std::sin(angle)), at = centre + radius * way;
        angle += step;
        if (const auto icon = SpellSigns::nature_mark(nature)) pen.picture(icon, {at - side / 2, glm::vec2(side)});
        const std::string name = Spells::nature_name(nature);
        const float width = letters.width(name);
        glm::vec2 from(at.x - width / 2, way.y > 0 ? at.y + side / 2 + line + 2 : at.y - side / 2 - 6);
        // Within 30 degrees of the horizontal the name goes beside its picture instead of above or
        // below.
        if (std::abs(way.y) <= 0.5f)
            from = {way.x > 0 ? at.x + side / 2 + 6 : at.x - side / 2 - 6 - width, at.y + 0.35f * line};
        pen.text(from, name, letters);
    }
}

}  // namespace

NatureCircle::NatureCircle() : Column(4) {
    Control& ring = make<Control>();
    ring.set_stretch(1);
    ring.set_drawing(paint_ring);
    const auto add = [this](std::string words, const Colour& colour) {
        Label& line = make<Label>(std::move(words), label_settings(nullptr, 13, colour));
        line.set_wraps();
        line.set_text_align(TextAlign::CENTRE);
    };
    const std::vector<std::string>& circle = Spells::circle();
    // A base damage of 1 makes the result the factor itself.
    const int times = circle.size() > 1 ? Spells::nature_damage(1, circle[0], circle[1]) : 1;
    add(Text::format("Each one is strong against the next one round: %d× damage.", times), INK);
    add("Against its own kind it is weak: ¼ damage.", INK);
    add(reasons(), INK_SOFT);
}
