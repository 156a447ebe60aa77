// The spell book in all its states, and what the player learns about recipes.
#include "rules/spells/spells.h"
#include "screens/manual/page.h"
#include "screens/player_state.h"
#include "screens/shell/card_stack.h"
#include "screens/spells/recipe_notice.h"
#include "screens/spells/spell_fill_chooser.h"
#include "screens/spells/stuff_panel.h"

namespace {

// Of somebody who has played for a while.
class OpenBook final : public Panel {
public:
    explicit OpenBook(const std::vector<std::string>& spells, int bag = 3) {
        fill();
        std::vector<PlayerState::Pile> piles;
        for (int kw = 1; kw <= 64; ++kw)
            if (kw % 5 != 1) piles.push_back({kw, bag});
        state.set_inventory(piles);
        state.set_spells(spells);
        state.set_spell_bar(SpellBarRules::filled(spells), true);
        state.mark_brewed("fireball");
        SpellFills fills;
        fills.places[4] = {{30, 22}, 22};
        state.set_spell_fills("fireball", fills);
        state.spell_bar_requested.connect(
            [this](const PlayerState::Bar& bar, bool touched) { state.set_spell_bar(PlayerState::Bar(bar), touched); });
        _place.remember({});
        panel = &make<StuffPanel>(state, _place, [] { return SpellBookRules::Place{"The Village of Tev", {}, {}}; });
        panel->open_tab(StuffPanel::SPELLS);
        panel->book.bar_change_requested.connect(
            [this](const SpellBarRules::Bar& bar) { state.request_spell_bar(SpellBarRules::Bar(bar)); });
    }

    PlayerState state;
    StuffPanel* panel = nullptr;

private:
    SpellBookPlace _place;
};

std::vector<std::string> every_spell() {
    std::vector<std::string> all;
    for (const SpellRow& spell : Spells::all()) all.push_back(spell.id);
    return all;
}

void book_page(Panel& ground, const std::string&) { ground.make<OpenBook>(every_spell()); }

void book_first_page(Panel& ground, const std::string&) {
    ground.make<OpenBook>(std::vector<std::string>{"lightning-tower"}, 1);
}

void book_kind_page(Panel& ground, const std::string&) {
    ground.make<OpenBook>(every_spell()).panel->book.explain("tower");
}

void book_circle_page(Panel& ground, const std::string&) {
    ground.make<OpenBook>(every_spell()).panel->book.show_circle();
}

void book_word_page(Panel& ground, const std::string&) {
    ground.make<OpenBook>(every_spell()).panel->book.show_word("blocking-tower-charcoal");
}

void book_fills_page(Panel& ground, const std::string&) {
    SpellBook& book = ground.make<OpenBook>(every_spell()).panel->book;
    book.later([&book] { book.card.fill_requested(4); });
}

// As a hand does, from the next frame on.
void book_carry_page(Panel& ground, const std::string&) {
    SpellBook& book = ground.make<OpenBook>(every_spell()).panel->book;
    book.choose("shield");
    if (Manual::is_played_with()) return;
    book.later([&book] {
        const glm::vec2 from = book.card.words().screen_rect().centre();
        const glm::vec2 to = book.desk.slot_rect(5).centre() + glm::vec2(0, BarDesk::GHOST_LIFT);
        for (const auto& [type, at] :
             {std::pair{InputEvent::Type::TOUCH_DOWN, from}, {InputEvent::Type::TOUCH_MOVE, to}}) {
            InputEvent event{type};
            event.at = at * book.screen()->scale();
            book.screen()->put_in(event);
        }
    });
}

void ingredients_page(Panel& ground, const std::string&) {
    OpenBook& open = ground.make<OpenBook>(every_spell());
    open.state.set_inventory({{2, 14}, {3, 2}, {5, 120}, {22, 1}, {30, 7}, {48, 3}});
    open.state.set_inventory_one(22, 0);
    open.panel->open_tab(StuffPanel::INGREDIENTS);
}

// The longest card below, and the one that was opened from it on top.
void stack_page(Panel& ground, const std::string&) {
    OpenBook& open = ground.make<OpenBook>(every_spell());
    CardStack& cards = open.make<CardStack>(open.state);
    for (const char* const spell : {"shield", "fireball"}) cards.show_spell(spell);
    cards.show_element(30, glm::vec2(300, 300));
}

void stack_spell_page(Panel& ground, const std::string&) {
    OpenBook& open = ground.make<OpenBook>(every_spell());
    open.make<CardStack>(open.state).show_spell("blocking-tower-charcoal");
}

void spells_none_page(Panel& ground, const std::string&) { ground.make<OpenBook>(std::vector<std::string>()); }

void recipe_page(Panel& ground, const std::string&) {
    const Value learnt = Value::object({{"added", true}});
    ground.add(RecipeNotice::reveal("fireball-homing", SpellFillRules::notice("fireball-homing", learnt)));
}

}  // namespace

std::vector<ScreenPage> spell_pages() {
    return {{"ingredients", ingredients_page},
            {"book", book_page},
            {"book_first", book_first_page},
            {"book_kind", book_kind_page},
            {"book_circle", book_circle_page},
            {"book_word", book_word_page},
            {"book_fills", book_fills_page},
            {"book_carry", book_carry_page},
            {"recipe", recipe_page},
            {"spells_none", spells_none_page},
            {"stack", stack_page},
            {"stack_spell", stack_spell_page}};
}
