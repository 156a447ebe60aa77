/*
 * Shows one spell as a card: sign, name and readiness at the head, then the words, then a tile for
 * each place of the recipe. set_spell() throws the old parts away and builds them in that order,
 * because the tiles get the height that head and words leave over. The build reads width,
 * max_height, cast_room and preview_fills, so these have to be set before it. Pressed tiles go out
 * as fill_requested or ingredient_requested. When the player's state tells of other fills, the
 * card builds itself anew and pulses what changed.
 */
#include "screens/spells/spell_card.h"

#include <algorithm>
#include <cmath>

#include "client/spells/spell_book_rules.h"
#include "client/spells/spell_fill_rules.h"
#include "client/spells/spell_signs.h"
#include "client/spells/spell_words.h"
#include "client/theme/tev_ui.h"
#include "core/lists.h"
#include "core/text.h"
#include "screens/hud/action_buttons.h"
#include "screens/player_state.h"
#include "screens/spells/tile_grid.h"
#include "ui/images.h"

using namespace TevUI;

namespace {

constexpr Colour CARD_GROUND = rgb(0xfdf6e6), STITCH = rgb(0xd9c391);
constexpr Sides MARGINS{18, 14, 6, 14};
constexpr float STACK_GAP = 6, HEAD_GAP = 12, WORDS_GAP = 2;
constexpr float SIGN_SIDE = 56, MARK_SIDE = 22, LINE_ICON = 20;
constexpr float NAME_MIN_PX = 16, WORDS_PX = 14, WORDS_MIN_PX = 10, PILL_PX = 13;

TextStyle bold(float size, const Colour& colour) { return label_settings(Font::standard()->bold(), size, colour); }

BoxStyle ground_of(bool ready) {
    BoxStyle look = box(CARD_GROUND, GOLD_OUTLINE, 2, 8);
    return ready ? glow(look, GOLD.with_alpha(0.45f), 14) : drop_shadow(look, Colour{0, 0, 0, 0.28f}, 3);
}

void paint_binding(Pen& pen) {
    const glm::vec2 size = pen.size();
    pen.rect({{2, 2}, {14, size.y - 4}}, STITCH.with_alpha(0.28f));
    // Stitches begin at 16 and stay more than 14 above the lower edge: on a card 100 high they sit
    // at 16, 23 and so on up to 79.
    for (float y = 16; y < size.y - 14; y += 7) pen.disc({10, y}, 1.4f, STITCH);
}

Label& add_line(Panel& to, std::string words, const TextStyle& style) {
    Label& line = to.make<Label>(std::move(words), style);
    line.set_wraps();
    line.set_stretch(1);
    return line;
}

Label& add_line(Panel& to, const std::shared_ptr<Texture>& icon, std::string words, const TextStyle& style) {
    Row& row = to.make<Row>(6);
    // Without an icon the row holds the words alone, so a missing picture costs neither the line
    // nor an empty gap.
    if (icon) {
        Image& picture = row.make<Image>(icon);
        picture.set_least_size(glm::vec2(LINE_ICON));
        picture.set_align(Align::FILL, Align::BEGIN);
    }
    Label& line = add_line(row, std::move(words), style);
    line.set_text_align(TextAlign::LEFT, Align::CENTRE);
    return line;
}

}  // namespace

SpellCard::SpellCard() { set_drawing(paint_binding); }

bool SpellCard::_is_free() const { return _state && _state->free_casting(); }

void SpellCard::set_spell(const std::string& spell, PlayerState* state) {
    // The connection is renewed only for another state. _follow_fills() calls set_spell() with the
    // same state from within that very signal, and so leaves the connection it runs in alone.
    if (state != _state) {
        _following.end();
        if (state)
            state->spell_fills_changed.connect(_following, [this](const std::string& which) { _follow_fills(which); });
    }
    _state = state;
    _spell = spell;
    _is_ready = state && state->can_cast(spell);
    // Preview fills go before the player's own, and without a state the fills are empty.
    const SpellFills fills = !preview_fills.empty() ? preview_fills : state ? state->fills_of(spell) : SpellFills();
    _in_use = SpellRecipes::in_use(spell, fills);

    // These point at children about to be freed. _strength has to be cleared here because
    // _add_words() sets it only when there is a strength line; the sign and the blurb are set anew
    // by each build.
    _tiles.clear();
    _strength = nullptr;
    while (!children().empty()) children().back()->free_now();
    set_box(ground_of(_is_ready));
    Column& parts = make<Column>(STACK_GAP);
    _add_head(parts, fills);
    _add_words(parts.make<Column>(WORDS_GAP), fills);
    _add_tiles(parts, fills);
    const float inner = width - MARGINS.across();
    // The height is measured at the inner width, since wrapped lines grow taller as the card gets
    // narrower. It is rounded up so that no part of a pixel is cut off.
    const glm::vec2 size(width, std::ceil(parts.least_height(inner)) + MARGINS.down());
    parts.fill(MARGINS);
    set_least_size(size);
    set_size(size);
    pass_through(*this);
    laid_out();
}

// --- The sign, the name, and whether it can be cast ---

void SpellCard::_add_head(Column& parts, const SpellFills& fills) {
    Row& head = parts.make<Row>(HEAD_GAP);
    _sign = &head.make<Control>();
    _sign->set_least_size(glm::vec2(SIGN_SIDE));
    _sign->set_align(Align::FILL, Align::CENTRE);
    _sign->make<Image>(SpellSigns::small_sign_of(_spell)).fill();
    if (const auto mark = SpellSigns::mark_of(_spell))
        _sign->make<Image>(mark).set_rect({glm::vec2(SIGN_SIDE - MARK_SIDE + 2), glm::vec2(MARK_SIDE)});

    Column& titles = head.make<Column>(5);
    titles.set_align(Align::FILL, Align::CENTRE);
    titles.set_stretch(1);
    const std::string name(Spells::name_of(_spell));
    // What is left for the name beside the sign and, if asked for, the cast room. With a width of
    // 300 that is 300 - 24 - 56 - 12 = 208, and a cast room 60 wide takes another 72, which leaves
    // 136.
    const float room = width - MARGINS.across() - SIGN_SIDE - HEAD_GAP - (cast_room.x > 0 ? cast_room.x + HEAD_GAP : 0);
    TextStyle letters = label_settings(pixel_font(), NAME_PX, INK);
    letters.size = FittedNames::name_px_for(name, room, letters, NAME_MIN_PX);
    std::string lines = name;
    // A name still too wide is tried at 20, 18 and 16 until name_lines() breaks it. If it breaks
    // at none of them, it stays one line at 16 and gets the ellipsis below.
    if (letters.width(name) > room)
        for (const float px : {20.f, 18.f, NAME_MIN_PX}) {
            letters.size = px;
            lines = FittedNames::name_lines(name, room, letters);
            if (lines != name) break;
        }
    Label& title = titles.make<Label>(lines, letters);
    title.set_ellipsis(lines == name);
    _add_pills(titles.make<Row>(8), room, fills);

    // An empty control holds the room free in the row, and _cast_rect tells where it lies on the
    // card. It is centred on the head: with a head 64 high and a cast room 40 high its top is at
    // 14 + 12 = 26. Without cast room the rect is empty.
    if (cast_room.x > 0) head.make<Control>().set_least_size(cast_room);
    const float height = head.least_height(width - MARGINS.across());
    _cast_rect = cast_room.x > 0
                     ? Rect{{width - MARGINS.right - cast_room.x, MARGINS.top + (height - cast_room.y) / 2}, cast_room}
                     : Rect();
}

void SpellCard::_add_pills(Row& row, float room, const SpellFills& fills) {
    constexpr float ROUND = 999;
    Label& ready = row.make<Label>(_ready_words(fills), label_settings(nullptr, PILL_PX, _is_ready ? INK : INK_SOFT));
    ready.set_box(_is_ready ? TevUI::box(GOLD, GOLD_OUTLINE, 2, ROUND, {10, 2, 10, 3})
                            : TevUI::box({0, 0, 0, 0}, LINE, 2, ROUND, {10, 2, 10, 3}));
    if (!_state || !_state->is_brewed(_spell)) return;
    Row& brewed = row.make<Row>(4);
    brewed.set_box(TevUI::box({0, 0, 0, 0}, LINE, 2, ROUND, {6, 1, 10, 2}));
    brewed.set_tip("Brewed in your cauldron");
    brewed.marks.set("census", "brewed-mark");
    brewed.add(ActionButtons::make_icon("cauldron", 17 / 36.0f));
    brewed.make<Label>("Brewed", label_settings(nullptr, PILL_PX, INK_SOFT));
    // Measured with the word in place; if the pills are wider than the name's room, the word goes
    // and the icon stays, with less padding at its right.
    if (row.least_width() <= room) return;
    brewed.children().back()->free_now();  // its tip says it, too
    brewed.set_box(TevUI::box({0, 0, 0, 0}, LINE, 2, ROUND, {6, 1, 6, 2}));
}

// Gives one reason only, the first that holds, so the order of the checks decides what the player
// reads. A spell outside the book is called so only once nothing is left to gather for it.
std::string SpellCard::_ready_words(const SpellFills& fills) const {
    if (_is_ready) return _is_free() ? "Free in your land" : "Ready to cast";
    int lacking = 0;
    // Summed over the ingredients with a floor of 0 for each: needing 3 and holding 1 adds 2, and
    // a surplus of one ingredient never makes up for the lack of another. Without a state nothing
    // counts as held.
    for (const auto& [kw, needed] : SpellRecipes::needs(_spell, fills))
        lacking += std::max(0, needed - (_state ? _state->inventory_count(kw) : 0));
    if (lacking == 0 && _state && !_state->has_spell(_spell)) return "Not in your book";
    if (!_is_free() && PlayerState::own_land_only(_spell)) return "Only in your land";
    if (lacking > 0) return Text::format("%d to gather", lacking);
    const std::vector<int> catalysts =
        _state ? SpellBookRules::catalysts_missing(_spell, _state->inventory(), fills) : std::vector<int>();
    // Names just the first missing catalyst, and shortens the line to fit a pill by turning "You
    // need" into "Needs".
    return catalysts.empty() ? "Not ready" : Text::replace(Spells::need_line(catalysts.front()), "You need", "Needs");
}

// --- What is said of it ---

void SpellCard::_add_words(Column& words, const SpellFills& fills) {
    const SpellRow& row = Spells::spell_of(_spell);
    const TextStyle plain = label_settings(nullptr, WORDS_PX, INK);
    std::string blurb = SpellWords::variant_blurb(_spell);
    if (blurb.empty()) blurb = row.blurb;
    if (!row.material_line.empty()) blurb += "\n" + row.material_line;
    // The blurb sits in a window of its own so that _add_tiles() can lower the window's height
    // later without touching the other lines. The height set here is the full one, measured at the
    // inner width.
    _blurb_window = &words.make<Control>();
    _blurb = &_blurb_window->make<Label>(blurb, plain);
    _blurb->set_wraps();
    _blurb_window->set_least_size(
        {0, blurb.empty() ? 0 : std::ceil(text_height(blurb, nullptr, WORDS_PX, width - MARGINS.across()))});

    if (!row.nature_line.empty()) add_line(words, SpellSigns::nature_mark(row.nature), row.nature_line, plain);
    if (const std::string strength = SpellFillRules::strength_line(_spell, fills); !strength.empty()) {
        _strength = &add_line(words, strength, bold(WORDS_PX, INK));
        _strength->marks.set("census", "strength");
    }
    if (!row.catalysts.empty()) {
        // Stays empty when casting is free or there is no state. The line then says in soft ink
        // what to carry, instead of saying in bold what is missing.
        const std::string missing =
            _state && !_is_free() ? SpellBookRules::catalyst_line(_spell, _state->inventory(), fills) : "";
        const std::string carried =
            Text::replace(Spells::need_line(row.catalysts.front()), "You need ", "Cast while carrying ");
        add_line(words, SpellSigns::catalyst_mark(), missing.empty() ? carried : missing,
                 missing.empty() ? label_settings(nullptr, WORDS_PX, INK_SOFT) : bold(WORDS_PX, INK))
            .marks.set("census", "catalyst");
    }
    if (PlayerState::own_land_only(_spell) && !_is_free())
        add_line(words, "Cast it in a land of your own", bold(WORDS_PX, INK)).marks.set("census", "where");
}

// --- What goes into it ---

void SpellCard::_add_tiles(Column& parts, const SpellFills& fills) {
    const std::vector<int> recipe = SpellRecipes::recipe(_spell, fills);
    // The blurb fills its window last, after the height is settled; with no recipe there are no
    // tiles to make way for, so it can be done at once.
    if (recipe.empty()) return _blurb->fill();
    // A place can be changed only on a card that shows the player's own fills of a spell they
    // have, never on a preview.
    const bool may_change = _state && preview_fills.empty() && _state->has_spell(_spell);
    const std::vector<int> changeable =
        may_change ? SpellFillRules::changeable_places(_spell, fills) : std::vector<int>();
    const std::vector<std::string> names = FittedNames::names_of(recipe);
    // Changeable tiles need extra width for the stack drawn behind them. One such tile is enough
    // to widen the least width for the whole grid, as its cells are equal.
    const float leaf = changeable.empty() ? 0 : IngredientTile::STACK_OFFSET.x;

    // The words give way before the tiles get too small.
    glm::vec2 room(width - MARGINS.across(), TileGrid::UNBOUNDED);
    if (max_height > 0) {
        using namespace FittedNames;
        // What max_height leaves under the head and the words as they stand now, before the blurb
        // gives way. A max_height of 0 leaves the height unbounded.
        room.y = max_height - MARGINS.down() - STACK_GAP - std::ceil(parts.least_height(room.x));
        const auto least = [&](float px, bool breaks) {
            return TileGrid::of(static_cast<int>(names.size()), {room.x, TileGrid::UNBOUNDED},
                                tile_min_width(names, px, breaks) + leaf, name_band(px))
                .least_height;
        };
        // The lowest the tiles can be made: either whole names in normal letters or broken names
        // in the smallest ones, whichever needs less height.
        const float lowest = std::min(least(TILE_NAME_PX, false), least(TILE_NAME_MIN_PX, true));
        // With lowest at 90 and room.y at 60, 30 is lacking: a blurb 80 high goes down to 50,
        // while one of 20 goes to 0 and not below. The tiles get their 90 in either case.
        if (const float lacking = lowest - room.y; lacking > 0) {
            const float left = std::max(_blurb_window->least_size().y - lacking, 0.0f);
            _blurb_window->set_least_size({0, left});
            _blurb_window->set_clips(true);
            _blurb->set_smallest(WORDS_MIN_PX);
            room.y = lowest;
        }
    }
    _blurb->fill();

    const TileChoice choice = TileChoice::of(names, room, leaf);
    Control& grid = parts.make<Control>();
    grid.set_least_size({0, choice.grid.height()});
    std::map<int, int> counted;
    for (int i = 0; const int kw : recipe) {
        const bool changes = holds(changeable, i + 1);
        // Equal ingredients are counted up along the recipe. If it asks for the same one twice and
        // the player has one, the first tile is held and the second is not.
        const bool held = _is_free() || (_state && _state->inventory_count(kw) >= ++counted[kw]);
        // A changeable tile is narrower by the leaf, so that tile and stack together fill the same
        // cell as a plain tile.
        const glm::vec2 size = choice.grid.tile - glm::vec2(changes ? leaf : 0, 0);
        IngredientTile& tile = grid.make<IngredientTile>(
            kw, size, IngredientTile::Look{.held = held, .changeable = changes, .px = choice.px});
        tile.set_rect({choice.grid.place(i++), size});
        tile.pressed.connect([this, &tile] { _press(tile); });
        _tiles.push_back(&tile);
    }
}

void SpellCard::_press(const IngredientTile& tile) {
    // Places count from 1 while _tiles counts from 0, hence the added 1.
    const auto place = std::find(_tiles.begin(), _tiles.end(), &tile) - _tiles.begin() + 1;
    if (tile.changeable)
        fill_requested(static_cast<int>(place));
    else
        ingredient_requested(tile.kw, tile.screen_rect().centre());
}

// Takes a point on the screen and presses the tile under it as a finger would. The answer is false
// when no tile lies there, so the caller can use the press otherwise.
bool SpellCard::press_at(const glm::vec2& at) {
    const auto tile = std::find_if(_tiles.begin(), _tiles.end(),
                                   [&](const IngredientTile* one) { return one->screen_rect().holds(at); });
    if (tile == _tiles.end()) return false;
    _press(**tile);
    return true;
}

Rect SpellCard::tile_rect(int place) const {
    const bool is_there = place >= 1 && place <= static_cast<int>(_tiles.size());
    return is_there ? _tiles[static_cast<std::size_t>(place) - 1]->screen_rect() : Rect();
}

void SpellCard::dim_sign(bool on) {
    if (_sign) _sign->set_opacity(on ? 0.4f : 1);
}

// --- Another recipe is seen to be one ---

void SpellCard::_follow_fills(const std::string& spell) {
    // An empty name from the signal stands for any spell, so the card follows it as it follows its
    // own.
    if (_spell.empty() || (!spell.empty() && spell != _spell)) return;
    // Has to be copied first, as set_spell() overwrites _in_use.
    const WildFills before = _in_use;
    set_spell(std::string(_spell), _state);
    std::vector<int> changed;
    // A place counts as changed when it was filled before and is now filled with something else: 5
    // turned into 7 pulses, a place that is new does not.
    for (const auto& [place, kw] : _in_use)
        if (const auto was = before.find(place); was != before.end() && was->second != kw) changed.push_back(place);
    if (!changed.empty()) pulse(changed);
}

// Lays a gold wash over the tiles at these places and over the strength line, whichever places are
// given. Places outside the tiles are skipped, and nothing happens while the card is not in a
// scene.
void SpellCard::pulse(const std::vector<int>& places) {
    if (!in_scene()) return;
    const auto wash = [](Control& over, float radius) {
        constexpr double SECONDS = 0.6;
        Control& gold = over.make<Control>();
        gold.fill();
        gold.set_box(TevUI::box(GOLD.with_alpha(0.55f), {}, 0, radius));
        gold.marks.set("census", "fill-pulse");
        // The wash frees itself at the end of its own tween, so it asks for free_later() and is
        // not destroyed in the middle of the call.
        gold.tween()->to(Drive::opacity(gold), 0.f, SECONDS, Curve::QUAD_OUT).then().call([&gold] {
            gold.free_later();
        });
    };
    for (const int place : places)
        if (place >= 1 && place <= static_cast<int>(_tiles.size()))
            wash(*_tiles[static_cast<std::size_t>(place) - 1], 7);
    if (_strength) wash(*_strength, 4);
}
