// The spell book: contents on the left, a spell's page on the right, and beside it the bar, onto which spells are
// dragged. Upright it lies below the bar, with the page over the contents. It asks for all that it changes.
#pragma once

#include <functional>
#include <string>

#include "client/spells/spell_book_rules.h"
#include "screens/spells/bar_desk.h"
#include "screens/spells/book_contents.h"
#include "screens/spells/spell_book_place.h"
#include "screens/spells/spell_card.h"

class NatureCircle;
class PlayerState;
class SpellFillChooser;

class SpellBook final : public Control {
public:
    static constexpr glm::vec2 CAST_SIZE{92, 44};
    static constexpr float CAST_PX = 15;

    using PlaceSource = std::function<SpellBookRules::Place()>;  // where the player is
    SpellBook(PlayerState& state, SpellBookPlace& left_at, PlaceSource where);

    void refresh();
    void choose(const std::string& spell);
    void explain(const std::string& cast_key);
    void show_circle();
    // Why a new spell has no place on the bar, on that spell's page.
    void show_word(const std::string& spell);
    void hide_word();

    Signal<int, const glm::vec2&> ingredient_requested;  // its card, from a point of the screen
    Signal<const SpellBarRules::Bar&> bar_change_requested;
    Signal<const std::string&> cast_requested;

    const std::string& open_spell() const { return _open; }
    SpellFillChooser* chooser() const { return _chooser.get(); }

    BookContents& contents;

private:
    Column& _leaf;
    Row& _head;
    Label& _chapter;
    Label& _page_number;
    Control& _page;

public:
    SpellCard& card;

private:
    Control& _grip;  // over the card, which is one handle of its spell
    Column& _explainer;
    NatureCircle& _circle;

public:
    Button& cast_button;
    BarDesk& desk;

protected:
    void on_enter() override { refresh(); }
    void on_resize() override;
    void on_shown(bool shown) override;
    void on_leave() override { _remember(); }

private:
    enum class Shows : unsigned char { SPELL, KIND, CIRCLE };

    void _connect();
    void _paint(Pen& pen) const;
    void _lay_out();
    void _build_contents();
    void _open_page(const std::string& spell, bool reveal);
    void _toggle(const std::string& chapter);
    void _switch_to(Shows what);
    void _say_kind(const std::string& words, const Colour& colour);
    void _lay_card();
    void _sync_cast();
    void _show_bar();
    void _open_chooser(int place);
    void _close_chooser();
    void _place_word();
    void _remember();

    PlayerState& _state;
    SpellBookPlace& _left_at;
    const PlaceSource _where;

    std::string _open;  // the spell whose page is open, or was so last
    SpellBookRules::Folded _folded;
    Shows _shows = Shows::SPELL;
    Rect _cover, _left, _right;
    bool _is_upright = false;
    float _built_width = -1;
    glm::vec2 _card_room{-1};
    bool _is_new = true, _contents_old = true, _page_old = true;
    Handle<SpellFillChooser> _chooser;
    Handle<Panel> _word;
};
