/*
 * Shows an open book, with the contents on one page and on the other a spell's card, an
 * explanation of a chapter or the circle of natures. Presses lead to choose, explain or
 * show_circle, and _switch_to keeps the visible part, the marks and the bar in step with _shows.
 * Changes in spells or inventory set _contents_old or _page_old, and refresh does the work, at
 * once if the book is seen or else when it is next shown. The open spell, folds and scroll are
 * handed to SpellBookPlace.
 */
#include "screens/spells/spell_book.h"

#include <algorithm>
#include <cmath>

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "screens/forms/tev_forms.h"
#include "screens/player_state.h"
#include "screens/spells/nature_circle.h"
#include "screens/spells/spell_fill_chooser.h"

using namespace TevUI;

namespace {

constexpr Colour LEATHER = rgb(0x4e3420), PAPER = rgb(0xfbf3df);
constexpr float COVER_EDGE = 7, CONTENTS_W = 220, CONTENTS_SHARE = 0.36f, BOOK_GAP = 8, SPINE = 20;
constexpr Sides LEFT_INSET{14, 16, 10, 8}, RIGHT_INSET{16, 18, 10, 8};
constexpr float WORD_W = 176, WORD_UPRIGHT = 1.5f;

TextStyle chapter_letters() { return label_settings(pixel_font(), 12, INK_SOFT); }

}  // namespace

// Parts are made from their parents, so the members have to be declared parents first, _leaf
// before _page and _page before what lies on it. Initialisers run in the order of declaration, not
// in the order written here.
SpellBook::SpellBook(PlayerState& state, SpellBookPlace& left_at, PlaceSource where)
    : Control("SpellBook"),
      contents(make<BookContents>()),
      _leaf(make<Column>(4)),
      _head(_leaf.make<Row>(8)),
      _chapter(_head.make<Label>("", chapter_letters())),
      _page_number(_head.make<Label>("", label_settings(tiny_font(), 8, INK_SOFT))),
      _page(_leaf.make<Control>()),
      card(_page.make<SpellCard>()),
      _grip(_page.make<Control>()),
      _explainer(_page.make<Column>(10)),
      _circle(_page.make<NatureCircle>()),
      cast_button(_page.add(TevForms::cast_button(false, nullptr, CAST_SIZE, CAST_PX))),
      desk(make<BarDesk>()),
      _state(state),
      _left_at(left_at),
      _where(std::move(where)) {
    fill();
    set_drawing([this](Pen& pen) { _paint(pen); });
    _chapter.set_stretch(1);
    _page_number.set_align(Align::FILL, Align::CENTRE);
    // The head and the page already exist by now, so the rule is put between them at index 1.
    Control& rule = _leaf.add_at(1, std::make_unique<Control>());
    rule.set_box(TevUI::box(LINE));
    rule.set_least_size({0, 1});
    _page.set_stretch(1);
    // The grip covers the card and stops the pointer, so the desk hears what happens on the page.
    // A plain tap reaches the card through desk.page_tapped and press_at.
    _grip.set_pointer(Pointer::STOPS);
    _explainer.set_edges({0, 0, 1, 0}, {0, 4, 0, 4});
    // explain fills these by position as blurb, where and here, and casts them to Label, so their
    // order and type must stay.
    for (const TextStyle& style : {label_settings(nullptr, 13, INK_SOFT), label_settings(nullptr, 13, INK),
                                   label_settings(Font::standard()->bold(), 13, INK)})
        _explainer.make<Label>("", style).set_wraps();
    _circle.fill();
    cast_button.set_focusable(false);
    card.cast_room = CAST_SIZE;

    const SpellBookPlace::Place& place = left_at.place();
    _open = place.open;
    _folded = place.folded;
    _switch_to(Shows::SPELL);
    _connect();
}

void SpellBook::_connect() {
    contents.spell_pressed.connect([this](const std::string& spell) { choose(spell); });
    contents.chapter_pressed.connect([this](const std::string& chapter) {
        _toggle(chapter);
        explain(chapter);
    });
    contents.circle_pressed.connect([this] { show_circle(); });

    card.ingredient_requested.connect([this](int kw, const glm::vec2& at) { ingredient_requested(kw, at); });
    card.fill_requested.connect([this](int place) { _open_chooser(place); });
    // The grip and the cast button take their places from the card's size and cast_rect, so they
    // follow whenever it has been laid out.
    card.laid_out.connect([this] {
        _grip.set_rect({{0, 0}, card.size()});
        card.dim_sign(desk.carries_from_page());
        _sync_cast();
    });
    _grip.heard().connect([this](ScreenEvent& event) { desk.hear_page(event, _open); });
    cast_button.pressed.connect([this] {
        desk.cancel();
        // A copy is sent because a listener may open another spell and so change _open during the
        // call.
        if (_state.has_spell(_open)) cast_requested(std::string(_open));
    });

    desk.changed.connect([this](const SpellBarRules::Bar& bar) { bar_change_requested(bar); });
    desk.chosen.connect([this](const std::string& spell) { choose(spell); });
    desk.page_tapped.connect([this](const glm::vec2& at) { card.press_at(at); });
    desk.lifted.connect([this] { card.dim_sign(desk.carries_from_page()); });
    desk.moved.connect([this] { hide_word(); });

    // A hidden book only sets the flags, and on_shown catches up by calling refresh.
    _state.spells_changed.connect(*this, [this] {
        _contents_old = _page_old = true;
        if (shown() && in_scene()) refresh();
    });
    _state.inventory_changed.connect(*this, [this] {
        _page_old = true;
        if (shown() && in_scene()) refresh();
    });
    _state.spell_bar_changed.connect(*this, [this] { _show_bar(); });
}

// --- Its place on the screen ---

void SpellBook::on_resize() {
    _lay_out();
    // A negative _built_width means the contents were never built, which is left to refresh. A new
    // width needs a new list; otherwise the card alone is laid again, and only if its page changed
    // size.
    if (contents.size().x != _built_width && _built_width >= 0) {
        _build_contents();
        _open_page(_open, true);
    } else if (!_open.empty() && _page.size() != _card_room) {
        _lay_card();
    }
}

void SpellBook::_lay_out() {
    if (size().x <= 0) return;
    // The desk is placed first because the cover takes the room its bar leaves: below the bar when
    // upright, to the left of it otherwise.
    desk.place();
    _is_upright = size().y > size().x;
    const Rect bar = desk.on_screen();
    const glm::vec2 low = _is_upright ? glm::vec2(16, from_screen(bar.end()).y + 3 * BOOK_GAP) : glm::vec2(16, 6);
    const float end = _is_upright ? size().x - 16 : from_screen(bar.at).x - BOOK_GAP;
    _cover = {low, glm::vec2(end, size().y - 6) - low};
    const Rect inner = _cover.grown(-COVER_EDGE);
    float scale = 1;
    if (_is_upright) {
        constexpr float PAGE_HEIGHT = 310;
        // Scaled so that the card with its insets fills the width. At a scale of 2 and an inner
        // height of 900 the page gets min(620, 540) = 540.
        scale = inner.size.x / (SpellCard::CARD_W + RIGHT_INSET.across());
        const float top = std::floor(std::min(PAGE_HEIGHT * scale, inner.size.y * 0.6f));
        _right = {inner.at, {inner.size.x, top}};
        _left = {inner.at + glm::vec2(0, top), inner.size - glm::vec2(0, top)};
    } else {
        const float left = std::floor(std::min(CONTENTS_W, inner.size.x * CONTENTS_SHARE));
        _left = {inner.at, {left, inner.size.y}};
        _right = {inner.at + glm::vec2(left, 0), {inner.size.x - left, inner.size.y}};
    }
    // Insets count in the page's own units: at scale 2 an area 600 wide is 300 to the page, and an
    // inset of 16 lies 32 in. The pivot at the origin keeps the upper left corner in place.
    const auto put = [scale](Control& page, const Rect& on, const Sides& inset) {
        const Rect own = Rect{{0, 0}, on.size / scale}.without(inset);
        page.set_pivot({0, 0});
        page.set_scale(scale);
        page.set_rect({on.at + own.at * scale, own.size});
    };
    put(contents, _left, LEFT_INSET);
    put(_leaf, _right, RIGHT_INSET);
    _place_word();
    redraw();
}

void SpellBook::_paint(Pen& pen) const {
    BoxStyle cover = TevUI::box(LEATHER, LEATHER.mixed({0, 0, 0, 1}, 0.25f), 2, 12);
    cover.shadow = {0, 0, 0, 0.45f};
    cover.shadow_size = 8;
    cover.shadow_offset = {0, 4};
    pen.box(_cover, cover);
    BoxStyle page = TevUI::box(PAPER);
    page.radius = _is_upright ? BoxStyle::Corners(0, 0, 6, 6) : BoxStyle::Corners(6, 0, 0, 6);
    pen.box(_left, page);
    page.radius = _is_upright ? BoxStyle::Corners(6, 6, 0, 0) : BoxStyle::Corners(0, 6, 6, 0);
    pen.box(_right, page);
    // The shadow is two strips of 10 each, darkest where the pages meet. The clear end is leather
    // without alpha, so the tone does not shift as it fades.
    const Colour clear = LEATHER.with_alpha(0), dark = LEATHER.with_alpha(0.45f);
    if (_is_upright) {
        const Rect above{{_left.at.x, _left.at.y - SPINE / 2}, {_left.size.x, SPINE / 2}};
        pen.rect(above, clear, clear, dark, dark);
        return pen.rect(above.moved({0, SPINE / 2}), dark, dark, clear, clear);
    }
    const Rect half{{_right.at.x - SPINE / 2, _right.at.y}, {SPINE / 2, _right.size.y}};
    pen.rect(half, clear, dark, dark, clear);
    pen.rect(half.moved({SPINE / 2, 0}), dark, clear, clear, dark);
}

// --- What it shows ---

void SpellBook::refresh() {
    // The contents are built before the page opens because _open_page marks the spell there. An
    // explanation gives way to the spell at each refresh, while the circle stays unless the page
    // is old or the pick differs. The saved scroll is set last, and once, as it needs the finished
    // list.
    const std::string spell = SpellBookRules::pick(_state.spell_ids(), _open);
    _lay_out();
    if (_contents_old || contents.size().x != _built_width) _build_contents();
    if (_page_old || spell != _open || _shows == Shows::KIND) _open_page(spell, false);
    _show_bar();
    if (std::exchange(_is_new, false)) contents.list.set_offset(_left_at.place().scroll);
}

void SpellBook::_build_contents() {
    _contents_old = false;
    _built_width = contents.size().x;
    contents.build(_state.spell_ids(), _folded, _built_width + LEFT_INSET.across());
    // The marks and the bar are set again after each build, so the new list agrees with the page
    // beside it.
    contents.mark(_shows == Shows::SPELL ? _open : "");
    contents.mark_circle(_shows == Shows::CIRCLE);
    contents.show_bar(_state.spell_bar());
}

void SpellBook::choose(const std::string& spell) {
    if (spell.empty() || (spell == _open && _shows == Shows::SPELL)) return;
    _open_page(spell, true);
}

void SpellBook::_open_page(const std::string& spell, bool reveal) {
    // _open is set first, as _switch_to marks it and decides on the cast button from it.
    _open = spell;
    _page_old = false;
    _switch_to(Shows::SPELL);
    if (spell.empty()) return;
    const std::string& chapter = Spells::spell_of(spell).category;
    // A folded chapter is opened first, or the row would stay hidden. refresh passes false, so a
    // change of state leaves the folds alone.
    if (reveal) {
        if (_folded.contains(chapter)) _toggle(chapter);
        contents.reveal(spell);
    }
    _chapter.set_style(chapter_letters());
    _chapter.set_text(std::string(Spells::cast_key_name(chapter)));
    _page_number.set_text(Text::format("page %d", SpellBookRules::page_of(_state.spell_ids(), spell)));
    _lay_card();
    _remember();
}

void SpellBook::_toggle(const std::string& chapter) {
    _folded = SpellBookRules::toggle_fold(std::move(_folded), chapter);
    contents.fold(chapter, _folded.contains(chapter));
    _remember();
}

void SpellBook::_switch_to(Shows what) {
    _shows = what;
    for (Control* const part : {static_cast<Control*>(&card), &_grip}) part->set_visible(what == Shows::SPELL);
    _explainer.set_visible(what == Shows::KIND);
    _circle.set_visible(what == Shows::CIRCLE);
    contents.mark(what == Shows::SPELL ? _open : "");
    contents.mark_circle(what == Shows::CIRCLE);
    _sync_cast();
    _show_bar();
}

void SpellBook::_say_kind(const std::string& words, const Colour& colour) {
    TextStyle letters = label_settings(pixel_font(), SpellCard::NAME_PX, colour);
    letters.outline = 3;
    // Ink letters get a clear outline, since ink round ink would only thicken them.
    letters.outline_colour = INK.with_alpha(colour == INK ? 0 : 0.85f);
    _chapter.set_style(letters);
    _chapter.set_text(words);
    _page_number.set_text("");
}

void SpellBook::explain(const std::string& cast_key) {
    if (cast_key.empty()) return;
    // _open is left as it is, so refresh can go back to it.
    _switch_to(Shows::KIND);
    _say_kind(std::string(Spells::cast_key_name(cast_key)), SpellSigns::key_colour(cast_key));
    const auto [blurb, where, here] = SpellBookRules::explainer(cast_key, _where ? _where() : SpellBookRules::Place());
    const std::string* const words[] = {&blurb, &where, &here};
    for (std::size_t i = 0; i < std::size(words); ++i)
        TevForms::say(static_cast<Label&>(*_explainer.inside()[i]), *words[i]);
}

void SpellBook::show_circle() {
    _switch_to(Shows::CIRCLE);
    _say_kind("The Circle of Natures", INK);
}

void SpellBook::_lay_card() {
    // Kept so that on_resize can tell whether the page has changed. While the page has no width,
    // CARD_W stands in.
    _card_room = _page.size();
    card.width = _card_room.x > 0 ? _card_room.x : SpellCard::CARD_W;
    card.max_height = _card_room.y;
    card.set_spell(_open, &_state);
}

void SpellBook::_sync_cast() {
    const Rect& place = card.cast_rect();
    // A spell the player lacks, or a card without a place for the button, hides it; a spell that
    // is owned but cannot be cast now keeps it, shown as not ready.
    const bool shows = _shows == Shows::SPELL && !_open.empty() && _state.has_spell(_open) && !place.empty();
    cast_button.set_visible(shows);
    if (!shows) return;
    cast_button.set_rect(place);
    const bool ready = _state.can_cast(_open);
    if (TevForms::cast_ready(&cast_button) != ready) TevForms::set_cast_ready(cast_button, ready);
}

void SpellBook::_show_bar() {
    contents.show_bar(_state.spell_bar());
    desk.show(_state.spell_bar(), _shows == Shows::SPELL ? _open : "");
}

// --- What goes into a spell ---

void SpellBook::_open_chooser(int place) {
    _close_chooser();
    if (_open.empty()) return;
    SpellFillChooser& chooser = SpellFillChooser::open(*this, _state, _open, place, card.tile_rect(place));
    _chooser = chooser;
    // The spell is copied, so the choice goes to the one the chooser was opened for even if _open
    // has changed since.
    chooser.chosen.connect(*this,
                           [this, place, spell = _open](int kw) { _state.request_spell_fill(spell, place, kw); });
}

void SpellBook::_close_chooser() {
    if (_chooser) _chooser->free_later();
    _chooser = nullptr;
}

// --- The word about the full bar ---

void SpellBook::show_word(const std::string& spell) {
    refresh();
    choose(spell);
    hide_word();
    BoxStyle look = TevUI::box(CARD_BG, GOLD, 2, 8, {10, 8, 10, 9});
    look.shadow = {0, 0, 0, 0.3f};
    look.shadow_size = 6;
    look.shadow_offset = {0, 3};
    Panel& word = make<Panel>(look);
    _word = word;
    Column& lines = word.make<Column>(5);
    lines.make<Label>("Your bar is full", label_settings(pixel_font(), 12, INK));
    const std::string name = Text::format("[b]%s[/b]", Spells::name_of(spell));
    lines.make<RichLabel>(SpellBookRules::word_text(name), label_settings(nullptr, 10, INK));
    word.set_drawing([](Pen& pen) {
        // The tail starts 1 inside the right edge, to join the border there, and reaches 10 past
        // it towards the bar.
        const glm::vec2 from(pen.size().x - 1, 26);
        pen.polygon({from, from + glm::vec2(11, 8), from + glm::vec2(0, 16)}, CARD_BG);
        pen.polyline({from, from + glm::vec2(11, 8), from + glm::vec2(0, 16)}, GOLD, 2);
    });
    _place_word();
}

void SpellBook::_place_word() {
    if (!_word) return;
    const glm::vec2 bar = from_screen(desk.on_screen().at);
    // Scaling from the upper right corner keeps that edge 16 from the bar: at 1.5 the word is 264
    // wide and grows to the left.
    _word->set_pivot({1, 0});
    _word->set_scale(_is_upright ? WORD_UPRIGHT : 1);
    _word->set_rect({bar - glm::vec2(WORD_W + 16, 0), {WORD_W, _word->least_height(WORD_W)}});
}

void SpellBook::hide_word() {
    if (_word) _word->free_later();
    _word = nullptr;
}

// --- Coming and going ---

void SpellBook::on_shown(bool shown) {
    if (shown) return refresh();
    // A carry, a chooser or a word would otherwise still be there when the book comes back.
    desk.cancel();
    _close_chooser();
    hide_word();
    _remember();
}

// A book that nobody has seen has no place to remember.
void SpellBook::_remember() {
    // This also guards the saved scroll during the first refresh, where _open_page calls here
    // before the offset has been set back.
    if (!_is_new) _left_at.remember({_open, _folded, contents.list.offset()});
}
