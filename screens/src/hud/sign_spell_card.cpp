/*
 * Builds the picture row for a spell: its sign, and beside it the name above the tiles of its
 * ingredients. The caller owns the row that is returned. Ask knows first, because build looks the
 * spell up without checking that it exists.
 */
#include "screens/hud/sign_spell_card.h"

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "rules/spells/spells.h"
#include "screens/spells/ingredient_tile.h"
#include "screens/spells/tile_grid.h"
#include "ui/images.h"

using namespace TevUI;

bool SignSpellCard::knows(std::string_view spell) { return Spells::has_spell(spell); }

std::unique_ptr<Control> SignSpellCard::build(const std::string& spell, const Colour& ink) {
    constexpr float PICTURE = 84, MARK = 33, MARK_OUT = 2, APART = 12, NAME_PX = 24;
    constexpr glm::vec2 ROW_MAX{447, 88};
    auto row = std::make_unique<Row>(APART);
    row->set_name("Spell-" + spell);
    row->set_deaf(true);  // the world behind hears the fingers
    Image& picture = row->make<Image>(SpellSigns::sign_of(spell));
    picture.set_least_size(glm::vec2(PICTURE));
    picture.set_align(Align::BEGIN, Align::CENTRE);
    // Not each spell has a mark. It starts at 84 + 2 - 33 = 53 and ends at 86, so it sticks out 2
    // beyond the picture's lower right corner.
    if (const auto mark = SpellSigns::mark_of(spell))
        picture.make<Image>(mark).set_rect({glm::vec2(PICTURE + MARK_OUT - MARK), glm::vec2(MARK)});

    Column& words = row->make<Column>(4);
    words.set_align(Align::BEGIN, Align::CENTRE);
    words.make<Label>(std::string(Spells::name_of(spell)), label_settings(pixel_font(), NAME_PX, ink));
    const std::vector<int>& recipe = Spells::spell_of(spell).ingredients;
    // Chosen once from all the names, so the whole recipe shares one tile size and one letter
    // size.
    const TileChoice choice = TileChoice::of(FittedNames::names_of(recipe), ROW_MAX);
    Row& tiles = words.make<Row>(TileGrid::GAP);
    for (const int kw : recipe)
        tiles.make<IngredientTile>(kw, choice.grid.tile, IngredientTile::Look{.px = choice.px})
            .set_align(Align::BEGIN, Align::BEGIN);
    return row;
}
