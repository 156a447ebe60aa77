/*
 * Builds one tile for an ingredient: a drawn ground, a picture if the element has a model, its
 * name below and, if it can be changed, a second leaf behind and a badge. The constructor settles
 * all of it from the element and the look. Picture, name and badge are placed from the size given
 * there.
 */
#include "screens/spells/ingredient_tile.h"

#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "screens/elements/model_picture.h"

using namespace TevUI;

namespace {

constexpr Colour TILE_PAGE = rgb(0xfdf6e6), PLUM_NAME = rgb(0xa394b5);
constexpr float TILE_RADIUS = 7, TILE_EDGE = 2;

BoxStyle ground_of(const Colour& own, const IngredientTile::Look& look) {
    // Held wins over plum, and only these two use the element's own colour.
    if (look.held) return TevUI::box(own, GOLD_OUTLINE, TILE_EDGE, TILE_RADIUS);
    if (look.on_plum) return TevUI::box(own.mixed(PLUM, 0.55f), GOLD_OUTLINE.with_alpha(0.5f), TILE_EDGE, TILE_RADIUS);
    return TevUI::box(TILE_PAGE.mixed(LINE, 0.35f), TILE_PAGE.mixed(LINE, 0.9f), TILE_EDGE, TILE_RADIUS);
}

void paint_badge(Pen& pen) {
    const glm::vec2 middle = pen.size() / 2.0f;
    pen.disc(middle, 9, GOLD_OUTLINE);
    pen.disc(middle, 7.5f, GOLD);
    pen.polyline({middle + glm::vec2(-3.96f, -1.78f), middle + glm::vec2(0, 2.38f), middle + glm::vec2(3.96f, -1.78f)},
                 INK, 2);
}

}  // namespace

IngredientTile::IngredientTile(int element_kw, const glm::vec2& size, const Look& look)
    : kw(element_kw), changeable(look.changeable) {
    constexpr float NAME_BOTTOM = 5, INTO_BAND = 6;
    const Element* const element = ElementDB::by_kw(kw);
    // An unknown element still gives a full tile, grey and without a name.
    const Colour colour = hex(element ? element->colour : "#888888");
    set_least_size(size);
    set_focusable(false);
    set_drawing([ground = ground_of(art_window_ground(colour), look), leaf = look.changeable](Pen& pen) {
        const Rect all{{0, 0}, pen.size()};
        // The leaf behind must be painted first, or it would cover the tile.
        if (leaf) {
            BoxStyle behind = ground;
            behind.fill = ground.fill.mixed({0, 0, 0, ground.fill.a}, 0.25f);
            pen.box(all.moved(STACK_OFFSET), behind);
        }
        pen.box(all, ground);
    });

    const float band = FittedNames::name_band(look.px);
    if (element && !element->model.empty()) {
        ModelPicture& picture = make<ModelPicture>(element->model, colour);
        // With a height of 80 and a band of 30 the picture runs from 1 to 51 and the name starts
        // at 45, an overlap of 6.
        picture.set_rect({{1, 1}, {size.x - 2, size.y - band - NAME_BOTTOM - 1 + INTO_BAND}});
        picture.set_opacity(look.held ? 1 : 0.45f);
    }
    const float room = size.x - 2 * FittedNames::NAME_INSET;
    TextStyle letters = label_settings(nullptr, look.px, look.held ? INK : look.on_plum ? PLUM_NAME : INK_SOFT);
    letters.line_spacing = 0;
    // The room given to fit_name is the label's own width, so its breaks suit the place where the
    // label wraps.
    Label& name = make<Label>(element ? FittedNames::fit_name(element->name, room, look.px) : "", letters);
    name.set_wraps();
    name.set_text_align(TextAlign::CENTRE, Align::CENTRE);
    name.set_rect({{FittedNames::NAME_INSET, size.y - band - NAME_BOTTOM}, {room, band}});
    if (!look.changeable) return;
    marks.set("census", "fill-stack");
    Control& badge = make<Control>();
    // Centred on the upper right corner of the tile, so it hangs over both edges.
    badge.set_rect({{size.x - BADGE / 2, -BADGE / 2}, glm::vec2(BADGE)});
    badge.set_drawing(paint_badge);
    badge.marks.set("census", "fill-badge");
}
