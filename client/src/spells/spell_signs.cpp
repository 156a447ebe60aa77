#include "client/spells/spell_signs.h"

#include "client/theme/tev_ui.h"
#include "rules/spells/spells.h"

Colour SpellSigns::key_colour(std::string_view cast_key) {
    static const std::pair<std::string_view, Colour> colours[] = {
        {"attack", TevUI::PINK},        {"defence", TevUI::SKY},
        {"tower", TevUI::GOLD},         {"create-life", TevUI::LEAF_BRIGHT},
        {"disguise", hex("c79bea")},    {"builder", hex("e0975a")},
        {"nature", hex("c2d65a")},      {"terraforming", hex("c9a06a")},
        {"transform", hex("5ccfc0")},   {"sources", hex("e0623f")},
        {"spawn-points", hex("5a9be0")}};
    for (const auto& [key, colour] : colours)
        if (key == cast_key) return colour;
    return TevUI::LINE;
}

Colour SpellSigns::colour_of(std::string_view spell) { return key_colour(Spells::spell_of(spell).category); }
