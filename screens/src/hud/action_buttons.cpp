/*
 * Puts a column of buttons at the edge, each with a drawn icon and a name that shows while it is
 * held. A tap sends the key of its place to the owner. Which buttons are seen follows from the
 * player's unlocks and from swimming, and both changes end in _show_unlocked. The buttons stand by
 * the rows of the spell bar, so on_resize sets their places, and shaking starts from there. The
 * pictures are painted in units of a 32 by 32 square.
 */
#include "screens/hud/action_buttons.h"

#include <cmath>

#include "client/spells/spell_bar_rules.h"
#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/player_state.h"
#include "ui/images.h"

using namespace TevUI;

namespace {

constexpr const char* LABELS[] = {"Ingredients", "Spells", "Cauldron"};
constexpr Colour CLOTH = rgb(0xc89b62), CLOTH_SHADE = rgb(0xa67a46), CORD = rgb(0x5a3a1c);
constexpr Colour IRON = rgb(0x4a4458), IRON_SHINE = rgb(0x7d7690), BRASS = rgb(0xc9a06a), BREW = rgb(0x7cc46a);

// Points of a picture that is 32 wide and 32 high, in a room of any size.
class Drawing {
public:
    // The shorter side sets the scale, and the square sits in the middle: a room of 64 by 48 gives
    // a scale of 1.5 and starts at (8, 0), as 32 - 24 = 8 and 24 - 24 = 0.
    Drawing(Pen& pen, const Rect& room)
        : _pen(pen), _scale(std::min(room.size.x, room.size.y) / 32), _at(room.centre() - glm::vec2(16) * _scale) {}

    void shape(std::initializer_list<glm::vec2> points, const Colour& fill, bool outlined = true) const {
        const Pen::Points all = _points(points);
        _pen.polygon(all, fill);
        if (outlined) _pen.polyline(all, CREAM, 1.6f * _scale, true);
    }
    void line(std::initializer_list<glm::vec2> points, const Colour& colour, float width) const {
        _pen.polyline(_points(points), colour, width * _scale);
    }
    void disc(const glm::vec2& middle, float radius, const Colour& colour) const {
        _pen.disc(_at + middle * _scale, radius * _scale, colour);
    }

private:
    Pen::Points _points(std::initializer_list<glm::vec2> points) const {
        Pen::Points all;
        for (const glm::vec2& point : points) all.push_back(_at + point * _scale);
        return all;
    }

    Pen& _pen;
    float _scale;
    glm::vec2 _at;
};

BoxStyle button_look() {
    BoxStyle look = TevUI::box(PLUM.with_alpha(0.82f), GOLD, 3, 14);
    drop_shadow(look, GOLD_OUTLINE.with_alpha(0.9f), 3);
    return look;
}

}  // namespace

// The state may be null; every button then counts as unlocked.
ActionButtons::ActionButtons(PlayerState* state) : Control("ActionButtons"), _state(state) {
    fill();
    for (std::size_t i = 0; i < _places.size(); ++i) _build(_places[i], LABELS[i]);
    if (state) state->unlocks_changed.connect(*this, [this] { _show_unlocked(); });
    _show_unlocked();
}

// The handlers keep references to place and its name panel, so a Place must stay where it is in
// _places for as long as its button can be pressed.
void ActionButtons::_build(Place& place, const char* label) {
    Button& button = make<Button>();
    place.button = &button;
    button.marks.set("census", Text::format("hud:%s", place.key));
    button.set_box(button_look());
    button.add(make_icon(place.key));

    Panel& name = button.make<Panel>(TevUI::box(PLUM.with_alpha(0.92f), GOLD, 2, 9, {11, 5}));
    place.name = &name;
    name.make<Label>(label, label_settings(pixel_font(), 14, GOLD_LABEL));
    name.set_position({ACTION_SIZE + 8, 12});
    // The name is hidden by its opacity and not by visibility, so that holding can fade it in;
    // being deaf, it takes no presses even though it is there unseen.
    name.set_opacity(0);
    name.set_deaf(true);

    place.presses.listen_to(button, HOLD_SECONDS);
    place.presses.tapped.connect([this, &place] { pressed(place.key); });
    place.presses.held.connect([&name] { name.tween("name")->to(Drive::opacity(name), 1.f, 0.12); });
    place.presses.ended.connect([&name] {
        // The fade is stopped first: if the finger lifts within its 0.12 seconds, it would
        // otherwise go on and bring the name back.
        name.tween("name")->stop();
        name.set_opacity(0);
    });
}

// Level with the rows of the spell bar at the other edge.
void ActionButtons::on_resize() {
    // Counting starts at row 1, so row 0 of the spell bar has no button beside it. Half of
    // ACTION_SIZE is taken off the row's centre to get the button's top.
    for (int row = 1; const Place& place : _places)
        place.button->set_rect({{ACTION_LEFT, SpellBarRules::slot_rect(row++, size()).centre().y - ACTION_SIZE / 2},
                                glm::vec2(ACTION_SIZE)});
}

void ActionButtons::set_swimming(bool on) {
    // Only a real change goes on, so this may be called again and again with the same value.
    if (std::exchange(_swims, on) != on) _show_unlocked();
}

void ActionButtons::_show_unlocked() {
    for (Place& place : _places) {
        const bool has = !_state || _state->is_unlocked(place.key), is_pot = place.key == "cauldron";
        const bool shows = has && !(_swims && is_pot);
        place.button->set_visible(shows);
        if (shows && is_pot && !place.was_shown) bump(place.key);
        // Remembers that an unlocked button has been seen, so that the cauldron bumps once per
        // unlock. Unlocked while swimming, it stays hidden with was_shown false, and bumps on
        // coming ashore. Seen before the swim, was_shown stays true and it returns quietly. Losing
        // the unlock resets it.
        place.was_shown = has && (place.was_shown || shows);
    }
}

// Null for a key that has no place; bump and shake_button then do nothing.
Control* ActionButtons::button(std::string_view key) const {
    for (const Place& place : _places)
        if (place.key == key) return place.button;
    return nullptr;
}

void ActionButtons::bump(std::string_view key) {
    Control* const which = button(key);
    if (!which) return;
    which->tween("bump")
        ->to(Drive::scale(*which), glm::vec2(1.18f), 0.09, Curve::QUAD_OUT)
        .then()
        .to(Drive::scale(*which), glm::vec2(1), 0.2, Curve::BACK_OUT);
}

void ActionButtons::shake_button(std::string_view key) {
    Control* const which = button(key);
    if (!which || !which->shown()) return;
    constexpr float STEPS[] = {-5, 5, -4, 3, 0};
    constexpr double STEP_SEC = 0.05;
    const auto shake = which->tween("shake");
    on_resize();  // from its own place, also when it is shaking
    const glm::vec2 home = which->position();
    // Each step is an offset from home, not from the step before, and the last is 0, so the button
    // ends exactly where it began, after 5 × 0.05 = 0.25 seconds.
    for (const float by : STEPS) shake->to(Drive::position(*which), home + glm::vec2(by, 0), STEP_SEC).then();
}

// --- Their pictures ---

std::unique_ptr<Control> ActionButtons::make_icon(std::string_view key, float scale) {
    std::unique_ptr<Control> icon;
    if (key == "spells") {
        icon = std::make_unique<Image>(SpellSigns::book());
    } else {
        icon = std::make_unique<Control>();
        // Any key other than "spells" and "ingredients" gets the cauldron. The size is read at
        // each painting, so the picture follows the control when it grows.
        icon->set_drawing([paint = key == "ingredients" ? paint_sack : paint_cauldron](Pen& pen) {
            paint(pen, {{0, 0}, pen.size()});
        });
    }
    icon->set_least_size(glm::vec2(36 * scale));
    icon->set_align(Align::CENTRE, Align::CENTRE);
    return icon;
}

void ActionButtons::paint_sack(Pen& pen, const Rect& room) {
    const Drawing sack(pen, room);
    sack.shape({{10, 3},
                {14, 5},
                {18, 3},
                {22, 5},
                {20, 10},
                {26, 16},
                {28, 24},
                {24, 30},
                {8, 30},
                {4, 24},
                {6, 16},
                {12, 10}},
               CLOTH);
    // The shade lies over the cloth and has no outline, which would draw a second edge inside the
    // sack. The cord comes last, to lie across the neck.
    sack.shape({{21, 13}, {26, 17}, {27, 24}, {23.5f, 29}, {18, 29}, {23, 23}}, CLOTH_SHADE, false);
    sack.line({{11, 10}, {16, 11.5f}, {21, 10}}, CORD, 2.4f);
    sack.line({{17, 11}, {19, 15}, {17.5f, 18}}, CORD, 1.8f);
    sack.disc({17, 11.2f}, 1.8f, CORD);
}

void ActionButtons::paint_cauldron(Pen& pen, const Rect& room) {
    const Drawing pot(pen, room);
    // The legs are painted first, so that the belly covers their upper ends. They spread outwards:
    // the one at 9 ends at 7, the one at 23 at 25.
    for (const float x : {9.f, 23.f}) pot.line({{x, 25}, {x + (x < 16 ? -2.f : 2.f), 30}}, CREAM, 4);
    pot.shape({{5, 11}, {27, 11}, {29, 18}, {26, 25}, {20, 28.5f}, {12, 28.5f}, {6, 25}, {3, 18}}, IRON);
    pot.line({{7, 17}, {8, 22}, {11, 25}}, IRON_SHINE, 2);
    // The rim goes over the top of the belly, which begins at 11 while the rim reaches down to 12,
    // so no gap shows between them.
    pot.shape({{3, 8}, {29, 8}, {29, 12}, {3, 12}}, BRASS);
    pot.shape({{7, 8}, {10, 5.5f}, {22, 5.5f}, {25, 8}}, BREW, false);
    pot.disc({13, 4.5f}, 2, BREW.mixed(CREAM, 0.55f));
    pot.disc({19, 2.5f}, 1.4f, BREW.mixed(CREAM, 0.55f));
}
