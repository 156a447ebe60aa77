/*
 * Lets the player choose what goes into one place of a spell. It lies over the whole screen, with
 * the offered ingredients in a box above the pressed tile, or in the middle if it cannot be there.
 * The constructor builds the contents through _fill(); _place() then fits the grid, sets the box
 * and its notch, and decides whether _paint() leaves the tile bright. A choice is sent through
 * chosen before the chooser frees itself; escape and a press outside the box close it without one.
 */
#include "screens/spells/spell_fill_chooser.h"

#include <algorithm>
#include <cmath>

#include "client/spells/spell_fill_rules.h"
#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"
#include "screens/hud/touch_look.h"
#include "screens/player_state.h"
#include "screens/spells/ingredient_tile.h"
#include "ui/images.h"
#include "ui/scroller.h"

using namespace TevUI;

namespace {

constexpr glm::vec2 LEAST_TILE{72, 88};
constexpr float TILE_GAP = 10, RING_PAD = 4, HEAD_SIGN = 40, UNDER_HEAD = 12, BOX_PAD = 18, ABOVE = 12, FROM_EDGES = 16,
                NOTCH = 10;
constexpr int COLUMNS_MAX = 6;

}  // namespace

// Climbs from the host to the topmost control and hangs the chooser there, so that it covers more
// than the host. The tree owns it, and the reference ends when it closes.
SpellFillChooser& SpellFillChooser::open(Control& host, PlayerState& state, const std::string& spell, int place,
                                         const Rect& tile) {
    Control* root = &host;
    while (root->above()) root = root->above();
    return root->make<SpellFillChooser>(state, spell, place, tile);
}

SpellFillChooser::SpellFillChooser(PlayerState& state, const std::string& spell, int place, const Rect& tile)
    : Control("fill-chooser"),
      _tile(tile),
      _is_anchored(!tile.empty() && !SpellRecipes::is_figured(spell, state.fills_of(spell), place)),
      _box(make<Panel>(TevUI::box(PLUM, GOLD, 2, 14, {BOX_PAD, 14}))),
      _notch(_box.make<Control>()) {
    marks.set("census", "fill-chooser");
    fill();
    set_pointer(Pointer::STOPS);
    set_drawing([this](Pen& pen) { _paint(pen); });
    _box.set_pointer(Pointer::STOPS);
    _fill(state, spell, place);
    _notch.set_rect({{0, 0}, {24, NOTCH + 4}});
    _notch.set_drawing([](Pen& pen) {
        const Pen::Points edge = {{2, 0}, {12, NOTCH}, {22, 0}};
        pen.polygon(edge, PLUM);
        pen.polyline(edge, GOLD, 2);
    });
}

void SpellFillChooser::on_enter() {
    FullPanel::on_escape(*this, [this] { free_later(); });
}

void SpellFillChooser::_fill(PlayerState& state, const std::string& spell, int place) {
    const SpellFills& fills = state.fills_of(spell);
    const std::vector<int> offered = SpellFillRules::options(spell, fills, place, state.inventory());
    const int in_use = SpellRecipes::use_at(spell, fills, place);

    Column& parts = _box.make<Column>(UNDER_HEAD);
    Row& head = parts.make<Row>(10);
    head.set_packed(Align::CENTRE);
    head.make<Image>(SpellSigns::small_sign_of(spell)).set_least_size(glm::vec2(HEAD_SIGN));
    head.make<Label>(std::string(Spells::name_of(spell)), label_settings(pixel_font(), 20, GOLD_LABEL))
        .set_align(Align::FILL, Align::CENTRE);

    // One size for all the tiles, wide enough for the names on offer and at least 72.
    const glm::vec2 size(std::max(LEAST_TILE.x, FittedNames::tile_min_width(FittedNames::names_of(offered))),
                         LEAST_TILE.y);
    _window = &parts.make<Scroller>();
    _window->set_bar(4, {}, TevUI::box(LINE.with_alpha(0.6f), {}, 0, 2));
    _grid = &_window->make<Grid>(COLUMNS_MAX, glm::vec2(TILE_GAP));
    _grid->set_align(Align::CENTRE, Align::BEGIN);
    for (const int kw : offered) {
        const bool used = kw == in_use;
        // Tiles not in use get the same ring with no opacity, so the one in use is no bigger than
        // its neighbours.
        Panel& around = _grid->make<Panel>(TevUI::box({0, 0, 0, 0}, GOLD.with_alpha(used ? 1 : 0), 3, 11, RING_PAD));
        // The ingredient in use counts as held even when the inventory has none left.
        IngredientTile& tile = around.make<IngredientTile>(
            kw, size, IngredientTile::Look{.held = used || state.inventory_count(kw) > 0, .on_plum = true});
        tile.pressed.connect([this, kw] {
            // A listener of chosen may itself free the chooser, so the handle is asked before this
            // is touched again.
            const Handle<Control> self(this);
            chosen(kw);
            if (self) free_later();
        });
        _tiles[kw] = &tile;
        if (!used) continue;
        _in_use = &around;
        around.marks.set("census", "fill-in-use");
    }
}

// As many beside each other as the box has room for, and the rest below, as far as they can be seen at once.
void SpellFillChooser::_fit(const glm::vec2& room) {
    constexpr float BESIDE_BAR = 8;
    const int count = std::max(static_cast<int>(_tiles.size()), 1);
    // One step of the grid, a tile and its gap. A number of steps is therefore one gap too wide,
    // which is taken off again below.
    const glm::vec2 each = _grid->inside().front()->least_size() + TILE_GAP;
    const float beside = (room.x - BESIDE_BAR + TILE_GAP) / each.x;
    const auto in_each = [count](int columns) { return (count + columns - 1) / columns; };
    const int wished = std::min(count, COLUMNS_MAX);
    int columns = std::clamp(static_cast<int>(beside), 1, wished);
    // Evens out the rows when not all fit beside each other: seven tiles with room for five need
    // two rows, and two rows need only four columns, so they stand four and three. The result is
    // never wider than what fitted.
    if (columns < wished) columns = in_each(in_each(columns));  // six are three and three, not four and two
    const glm::vec2 all = each * glm::vec2(columns, in_each(columns)) - TILE_GAP;
    // At least one whole row stays visible, however low the room is.
    const float most = std::max(std::floor(room.y), each.y - TILE_GAP);
    _grid->set_columns(columns);
    _window->set_least_size(all.y > most ? glm::vec2(all.x + BESIDE_BAR, most) : all);
}

void SpellFillChooser::_place() {
    const glm::vec2 room = size();
    const float scale = TevForms::upright_scale(room);
    // The box is laid out unscaled and enlarged afterwards, so the room is divided by the scale
    // before the paddings and the head are taken off.
    _fit(glm::vec2(room.x - 2 * FROM_EDGES, room.y) / scale -
         glm::vec2(2 * BOX_PAD, 2 * BOX_PAD + HEAD_SIGN + UNDER_HEAD + 40));
    const glm::vec2 least = _box.least_size();
    const glm::vec2 shown = least * scale;
    const float top = _tile.at.y - ABOVE - shown.y;
    // Once there was no space above the tile, the box stays in the middle, also when it is placed
    // again.
    _is_anchored = _is_anchored && top >= FROM_EDGES;
    glm::vec2 at = glm::floor((room - shown) / 2.0f);
    if (_is_anchored)
        at = {std::max(std::min(_tile.centre().x - shown.x / 2, room.x - FROM_EDGES - shown.x), FROM_EDGES), top};
    _box.set_pivot({0, 0});
    _box.set_scale(scale);
    _box.set_rect({at, least});
    _notch.set_visible(_is_anchored);
    // The notch points at the tile's centre even when the box was moved, but stays clear of the
    // rounded corners. In box units, hence the division.
    const float tip = std::clamp((_tile.centre().x - at.x) / scale, BOX_PAD, least.x - BOX_PAD);
    _notch.set_position({tip - 12, least.y - 2});
    if (_in_use) Scroller::reveal(*_in_use);
    redraw();
}

// What it changes stays bright.
void SpellFillChooser::_paint(Pen& pen) const {
    const Colour scrim = SCRIM.with_alpha(0.6f);
    const glm::vec2 all = pen.size();
    if (!_is_anchored) return pen.rect({{0, 0}, all}, scrim);
    const Rect hole = _tile.without({-2, -11, -11, -5});
    const glm::vec2 low = hole.at, high = hole.end();
    // Four strips around the tile that meet without overlapping, since the scrim is translucent
    // and would be darker where two lay on each other.
    pen.rect({{0, 0}, {all.x, low.y}}, scrim);
    pen.rect({{0, high.y}, {all.x, all.y - high.y}}, scrim);
    pen.rect({{0, low.y}, {low.x, hole.size.y}}, scrim);
    pen.rect({{high.x, low.y}, {all.x - high.x, hole.size.y}}, scrim);
}

// The finger that opened it is none that presses here.
void SpellFillChooser::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    // Keys go on untaken, while touches and pointer events are taken here and do not reach what
    // lies beneath.
    if (event.is_key()) return;
    event.take();
    if (event.echo) return;
    const int finger = TouchLook::finger_of(event);
    if (event.presses() && !_finger) _finger = finger;
    const bool ends = event.type == TOUCH_UP || event.type == POINTER_UP || event.type == TOUCH_CANCEL;
    // As long as no press was made here _finger is empty and differs from any finger, so the
    // release of the press that opened the chooser does not close it.
    if (!ends || finger != _finger) return;
    _finger.reset();
    if (event.type != TOUCH_CANCEL && !_box.screen_rect().holds(event.at)) free_later();
}
