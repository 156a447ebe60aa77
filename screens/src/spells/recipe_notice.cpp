/*
 * Builds the card that announces a recipe, with the spell's sign on the left and title and body on
 * the right, and can wrap that same card in a GotReveal, which takes it over and passes to the
 * caller.
 */
#include "screens/spells/recipe_notice.h"

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "ui/images.h"

using namespace TevUI;

std::unique_ptr<Control> RecipeNotice::leaf(const std::string& spell, const SpellFillRules::Notice& notice) {
    constexpr float LEAF_WIDTH = 560, SIGN_PX = 80, MARK_PX = 30, LEAF_PAD = 22, ROW_GAP = 18;
    auto card = std::make_unique<Panel>(box(PLUM, GOLD, 2, 14, LEAF_PAD));
    card->marks.set("census", "recipe-notice");
    // A least height of 0 lets the wrapped words decide how tall the card becomes.
    card->set_least_size({LEAF_WIDTH, 0});
    Row& row = card->make<Row>(ROW_GAP);
    Control& sign = row.make<Control>();
    sign.set_least_size(glm::vec2(SIGN_PX));
    sign.set_align(Align::FILL, Align::CENTRE);
    sign.make<Image>(SpellSigns::sign_of(spell)).fill();
    // 80 - 30 + 2 puts the mark at 52, so it ends at 82 and sticks out 2 past the sign's lower
    // right corner.
    if (const auto mark = SpellSigns::mark_of(spell))
        sign.make<Image>(mark).set_rect({glm::vec2(SIGN_PX - MARK_PX + 2), glm::vec2(MARK_PX)});

    Column& words = row.make<Column>(10);
    words.set_stretch(1);
    words.set_align(Align::FILL, Align::CENTRE);
    const auto add = [&words](const char* mark, const std::string& text, const TextStyle& style) {
        Label& line = words.make<Label>(text, style);
        line.set_wraps();
        line.marks.set("census", mark);
    };
    add("notice:title", notice.title, label_settings(Font::standard()->bold(), 22, GOLD_LABEL));
    add("notice:body", notice.body, label_settings(nullptr, 18, PANEL_TEXT));
    return card;
}

std::unique_ptr<GotReveal> RecipeNotice::reveal(const std::string& spell, const SpellFillRules::Notice& notice) {
    auto shown = std::make_unique<GotReveal>(leaf(spell, notice), "");
    shown->marks.set("census", "recipe-notice-reveal");
    return shown;
}
