// The colours, each with what is written on it.
#include "core/text.h"
#include "screens/manual/page.h"

using namespace TevUI;

void palette_page(Panel& ground, const std::string&) {
    const std::pair<const char*, Colour> all[] = {
        {"CREAM", CREAM},
        {"CARD_BG", CARD_BG},
        {"LINE", LINE},
        {"GOLD_LABEL", GOLD_LABEL},
        {"GOLD", GOLD},
        {"GOLD_OUTLINE", GOLD_OUTLINE},
        {"INK_SOFT", INK_SOFT},
        {"INK", INK},
        {"PANEL_TEXT", PANEL_TEXT},
        {"TAB_INACTIVE", TAB_INACTIVE},
        {"PANEL_RULE", PANEL_RULE},
        {"PLUM", PLUM},
        {"SCRIM", SCRIM},
        {"UNKNOWN_CARD_GROUND", UNKNOWN_CARD_GROUND},
        {"UNKNOWN_TILE_GROUND", UNKNOWN_TILE_GROUND},
        {"UNKNOWN_LINE", UNKNOWN_LINE},
        {"SKY", SKY},
        {"LEAF_BRIGHT", LEAF_BRIGHT},
        {"LEAF_DEEP", LEAF_DEEP},
        {"PINK", PINK},
        {"CINNABAR", CINNABAR},
    };
    Grid& grid = Manual::cards(ground, 7, 3);
    for (const auto& [name, colour] : all) {
        Panel& chip = grid.make<Panel>(box(colour, CREAM.with_alpha(0.25f), 1, 12, 8));
        chip.set_stretch(1);
        chip.set_least_size({100, 104});
        Label& label = chip.make<Label>(Text::lower(Text::replace(name, "_", " ")),
                                        label_settings(pixel_font(), 14, ink_for(colour)));
        label.set_wraps();
        label.set_text_align(TextAlign::LEFT, Align::END);
    }
}
