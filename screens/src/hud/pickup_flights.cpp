#include "screens/hud/pickup_flights.h"

#include <algorithm>

#include "client/spells/spell_signs.h"
#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "screens/elements/model_picture.h"
#include "screens/hud/action_buttons.h"
#include "screens/player_state.h"
#include "ui/images.h"

using namespace TevUI;

namespace {

constexpr double HOLD_SEC = 0.9, HOLD_MAX_SEC = 1.6;  // after the newest, and after the first
constexpr double SLIDE_SEC = 0.32, STAGGER_SEC = 0.14, REFLOW_SEC = 0.12;
constexpr float GAP = 10, TILE_GAP = 6, EDGE_MARGIN = 8;

}  // namespace

PickupFlights::PickupFlights(ActionButtons& buttons, PlayerState* state)
    : Control("PickupFlights"), _buttons(buttons), _state(state) {
    fill();
    set_deaf(true);
}

void PickupFlights::show_pickup(int kw, int quantity) {
    const Element* const element = ElementDB::by_kw(kw);
    if (element)
        _fly(_bag, {Text::format("kw:%d", kw), element->model, hex(element->colour), Text::format("×%d", quantity)});
}

void PickupFlights::show_spell_pickup(const std::string& spell) {
    _fly(_book, {"spell:" + spell, Spells::spell_of(spell).model, Colour(), "", SpellSigns::sign_of(spell)});
}

std::size_t PickupFlights::flight_kinds(std::string_view tab) const {
    return (tab == _bag.tab ? _bag : _book).tiles.size();
}

// --- What comes in ---

void PickupFlights::_fly(Haul& haul, Arrival arrival) {
    if (arrival.model.empty()) return;
    if (_state) _state->unlock(haul.tab);
    const auto known = std::find_if(haul.tiles.begin(), haul.tiles.end(),
                                    [&](const Tile& tile) { return tile.what.key == arrival.key && !tile.landed; });
    if (known != haul.tiles.end()) {
        known->what.badge = arrival.badge;
        known->badge->set_text(std::move(arrival.badge));
        if (!haul.sliding) _start(haul);
        return;
    }
    if (haul.sliding || haul.tiles.size() >= FLY_MAX_KINDS) {
        std::erase_if(haul.waiting, [&](const Arrival& other) { return other.key == arrival.key; });
        return haul.waiting.push_back(std::move(arrival));
    }
    if (haul.tiles.empty()) haul.shown_ms = Clock::now_ms();
    haul.tiles.push_back(_make_tile(std::move(arrival)));
    if (!std::exchange(haul.pictures_due, true)) later([this, &haul] { _show_pictures(haul); });
    _start(haul);
}

PickupFlights::Tile PickupFlights::_make_tile(Arrival arrival) {
    Panel& panel = make<Panel>();
    panel.set_visible(false);
    TextStyle letters = label_settings(pixel_font(), 11, GOLD_LABEL);
    letters.outline = 4;
    letters.outline_colour = PLUM;
    Label& badge = panel.make<Label>(arrival.badge, letters);
    badge.pin({1, 1}, {-4, -2});
    return {.what = std::move(arrival), .panel = &panel, .badge = &badge};
}

// --- Where the tiles wait ---

// Up to three in a row; more stand in two, the upper one over the lower one's middle.
std::vector<glm::vec2> PickupFlights::haul_offsets(std::size_t count, const glm::vec2& tile, float gap) {
    const std::size_t lower = count <= 3 ? count : (count + 1) / 2;
    const glm::vec2 step = tile + gap;
    std::vector<glm::vec2> offsets;
    for (std::size_t i = 0; i < lower; ++i) offsets.emplace_back(static_cast<float>(i) * step.x, 0);
    const float shift = static_cast<float>(2 * lower - count) * step.x / 2;
    for (std::size_t i = 0; i + lower < count; ++i)
        offsets.emplace_back(shift + static_cast<float>(i) * step.x, -step.y);
    return offsets;
}

void PickupFlights::_lay_out(Haul& haul) {
    const Rect button = _buttons.button(haul.tab)->rect();
    const std::vector<glm::vec2> offsets = haul_offsets(haul.tiles.size(), button.size, TILE_GAP);
    float top = button.at.y;
    for (const glm::vec2& offset : offsets) top = std::min(top, button.at.y + offset.y);
    const float lift = top < EDGE_MARGIN ? EDGE_MARGIN - top : std::min(0.0f, size().y - EDGE_MARGIN - button.end().y);

    const BoxStyle back = TevUI::box(PLUM.with_alpha(haul.tiles.size() > 1 ? 0.9f : 0.78f), {0, 0, 0, 0}, 0, 14);
    for (std::size_t i = 0; i < haul.tiles.size(); ++i) {
        Tile& tile = haul.tiles[i];
        Panel& panel = *tile.panel;
        tile.place = {button.end().x + GAP + offsets[i].x, button.at.y + offsets[i].y + lift};
        panel.set_box(back);
        panel.tween("move")->stop();
        if (panel.visible())
            panel.tween("move")->to(Drive::position(panel), tile.place, REFLOW_SEC, Curve::QUAD_OUT);
        else
            panel.set_rect({tile.place, button.size});
        panel.set_visible(true);
    }
}

// One that is alone turns; of several each is a still.
void PickupFlights::_show_pictures(Haul& haul) {
    haul.pictures_due = false;
    const bool alone = haul.tiles.size() == 1;
    for (Tile& tile : haul.tiles) {
        const bool turns = dynamic_cast<ItemPreview3D*>(tile.picture) != nullptr;
        if (tile.landed || (tile.picture && (tile.what.sign || turns == alone))) continue;
        if (tile.picture) tile.picture->free_later();
        std::unique_ptr<Control> picture;
        if (tile.what.sign)
            picture = std::make_unique<Image>(tile.what.sign);
        else if (alone)
            picture = std::make_unique<ItemPreview3D>(tile.what.model, tile.what.colour);
        else
            picture = std::make_unique<ModelPicture>(tile.what.model, tile.what.colour);
        tile.picture = &tile.panel->add_at(0, std::move(picture));
    }
}

// --- Into the button ---

void PickupFlights::_start(Haul& haul) {
    _lay_out(haul);
    const double shown_sec = static_cast<double>(Clock::now_ms() - haul.shown_ms) / 1000;
    const double hold = std::clamp(HOLD_MAX_SEC - shown_sec, 0.0, HOLD_SEC);
    const auto flight = tween(haul.tab);
    flight->wait(hold).then().call([this, &haul] {
        haul.sliding = true;
        const glm::vec2 goal = _buttons.button(haul.tab)->rect().at;
        std::vector<Tile*> order;
        for (Tile& tile : haul.tiles) order.push_back(&tile);
        std::sort(order.begin(), order.end(), [&goal](const Tile* a, const Tile* b) {
            return glm::distance(a->place, goal) < glm::distance(b->place, goal);
        });
        double begins = 0;
        for (Tile* const tile : order) {
            Panel& panel = *tile->panel;
            panel.tween("move")
                ->to(Drive::position(panel), goal, SLIDE_SEC, Curve::QUAD_IN, begins)
                .to(Drive::scale(panel), glm::vec2(0.45f), SLIDE_SEC, Curve::QUAD_IN, begins)
                .to(Drive::opacity(panel), 0.15f, SLIDE_SEC, Curve::QUAD_IN, begins)
                .then()
                .call([this, &haul, tile] { _land(haul, *tile); });
            begins += STAGGER_SEC;
        }
    });
}

void PickupFlights::_land(Haul& haul, Tile& tile) {
    tile.landed = true;
    tile.panel->set_visible(false);
    _buttons.bump(haul.tab);
    if (std::all_of(haul.tiles.begin(), haul.tiles.end(), [](const Tile& other) { return other.landed; }))
        later([this, &haul] { _finish(haul); });
}

void PickupFlights::_finish(Haul& haul) {
    haul.sliding = false;
    for (const Tile& tile : haul.tiles) tile.panel->free_later();
    haul.tiles.clear();
    for (Arrival& arrival : std::exchange(haul.waiting, {})) _fly(haul, std::move(arrival));
}
