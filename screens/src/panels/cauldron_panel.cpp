#include "screens/panels/cauldron_panel.h"

#include <algorithm>
#include <cmath>

#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/elements/model_picture.h"
#include "screens/hud/action_buttons.h"
#include "screens/panels/cauldron_ask.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr const char* HINT = "Drag or tap one\ninto the pot";
constexpr Colour CHIP_LINE = rgb(0xf5d98a);
constexpr float CHIPS_TOP = 8;

std::unique_ptr<Control> picture_of(int kw, float side) {
    const Element* const element = ElementDB::by_kw(kw);
    std::unique_ptr<Control> picture;
    if (element)
        picture = std::make_unique<ModelPicture>(element->model, hex(element->colour));
    else
        picture = std::make_unique<Control>();
    picture->set_least_size(glm::vec2(side));
    return picture;
}

void paint_ring(Pen& pen) {
    constexpr int STEPS = 48;
    const glm::vec2 middle = pen.size() / 2.0f, radius = glm::max(middle - 2.0f, 0.0f);
    Pen::Points points;
    for (int i = 0; i < STEPS; ++i) {
        const float angle = 2 * PI * static_cast<float>(i) / STEPS;
        points.push_back(middle + radius * glm::vec2(std::cos(angle), std::sin(angle)));
    }
    pen.polyline(points, GOLD_OUTLINE.with_alpha(0.8f), 6, true);
    pen.polyline(points, GOLD, 3, true);
}

TextStyle hint_letters() { return label_settings(nullptr, 11, TAB_INACTIVE); }

}  // namespace

CauldronPanel::CauldronPanel(PlayerState& state, BrewRules::Tosses tosses)
    : FullPanel("CauldronPanel"),
      _state(state),
      _may_drop(!tosses.empty()),
      _zone(make<DropZone>("cauldron")),
      _glow(make<Control>()),
      _ring(make<Control>()),
      _chips(make<Row>(CHIP_GAP)),
      _message(make<Label>("", label_settings(nullptr, 15, PANEL_TEXT))),
      _pouch(make<Panel>(TevUI::box(PLUM, GOLD_OUTLINE, 3, 14, 12))),
      _bag(_pouch.make<BagSide>("bag", ActionButtons::make_icon("ingredients"), "Your bag", "Nothing in your bag")),
      _hint(_bag.head.make<Label>(HINT, hint_letters())),
      _hint_below(_bag.add_at(1, std::make_unique<Label>(HINT, hint_letters()))) {
    _build_zone();
    _build_pouch();
    state.inventory_changed.connect(*this, [this] { _fill_pouch(); });
    _fill_pouch();
    set_seq(tosses);
}

void CauldronPanel::_build_pouch() {
    _pouch.set_pointer(Pointer::STOPS);
    _bag.head.set_packed(Align::BEGIN);
    _hint.set_align(Align::FILL, Align::CENTRE);
    _bag.head.make<Control>().set_stretch(1);
    add_way_out(_bag.head, "cauldron_close");
}

// Nothing but the view of the pot shows there.
void CauldronPanel::_build_zone() {
    _zone.set_box({});
    _zone.idle_style = _zone.ready_style = std::nullopt;
    _zone.set_pointer(Pointer::STOPS);
    _zone.accepts_tile = [this](const TileDrag& tile) { return tile.from == "bag" && !is_done(); };
    _zone.dropped = [this](const TileDrag& tile) { want_drop(tile.kw); };
    _zone.drag_changed = [this](bool on) { _show_target(on); };
    _glow.set_box(TevUI::box(GOLD.with_alpha(0.07f)));
    _ring.set_drawing(paint_ring);
    _message.set_box(TevUI::box(PLUM.with_alpha(0.92f), GOLD, 2, 10, {14, 7}));
    _message.set_visible(false);
    _message.marks.set("census", "cauldron:refusal");
    _show_target(false);
}

// --- Its room ---

void CauldronPanel::lay_out(const Rect& clear, float scale) {
    constexpr float TWO_COLUMNS = 178;  // with all that is around them
    const Rect room = clear.grown(-EDGE);
    const float width = std::clamp(POUCH_SHARE * size().x, POUCH_MIN_W, POUCH_MAX_W);
    const bool narrow = scale > 1.3f;
    put(_pouch, {room.at, {width, room.size.y}}, narrow ? std::min(scale, width / TWO_COLUMNS) : 1);
    _bag.grid.set_columns(narrow ? 2 : BagTiles::COLUMNS);
    _bag.head.inside()[0]->set_visible(!narrow);
    _hint.set_visible(!narrow);
    _hint_below.set_visible(narrow);

    _scale = scale;
    _zone.set_rect(room.without({width + EDGE, 0, 0, 0}));
    _glow.set_rect(_zone.rect());
    _place_chips();
}

void CauldronPanel::_place_chips() {
    const Rect& over = _zone.rect();
    const auto place = [&](Control& what, float top) {
        const glm::vec2 least = what.least_size();
        const float scale = std::min(_scale, over.size.x / std::max(least.x, 1.0f));
        put(what, {{over.centre().x - least.x * scale / 2, over.at.y + top * _scale}, least * scale}, scale);
    };
    place(_chips, CHIPS_TOP);
    place(_message, CHIPS_TOP + CHIP + 8);
}

// --- What goes into the pot ---

void CauldronPanel::want_drop(int kw) {
    if (is_done() || _question) return;
    if (_state.inventory_count(kw) <= 0) return show_refusal("You don't have any more of that", kw);
    if (_may_drop) return drop_requested(kw);

    _question = CauldronAsk::ask(*this, {.name = "cauldron:first-drop",
                                         .top = picture_of(kw, 64),
                                         .text = first_drop_words(ElementDB::name_of(kw, "it")),
                                         .filled = {"Drop it in",
                                                    [this, kw] {
                                                        _may_drop = true;
                                                        drop_requested(kw);
                                                    }},
                                         .plain = {"Not yet"},
                                         .plain_key = Key::NONE});
}

std::string CauldronPanel::first_drop_words(const std::string& name) {
    return Text::format("Drop the %s in? It can't come back out.", name);
}

std::string CauldronPanel::leave_words(std::size_t count) {
    return Text::format("Stop brewing? The %s in the pot will be lost.",
                        count == 1 ? "thing" : Text::format("%d things", count));
}

void CauldronPanel::request_close() {
    if (_question) return;
    if (_tosses.empty()) return close_requested();
    _question = CauldronAsk::ask(*this, {.name = "cauldron:leave",
                                         .text = leave_words(_tosses.size()),
                                         .filled = {"Keep brewing"},
                                         .plain = {"Tip it out", [this] { close_requested(); }},
                                         .plain_key = Key::NONE});
}

std::string CauldronPanel::asking() const {
    return _question ? _question->marks["census"].as_text().substr(std::string_view("cauldron:").size()) : "";
}

void CauldronPanel::set_seq(const BrewRules::Tosses& tosses) {
    _tosses = tosses;
    _may_drop |= !tosses.empty();
    for (const auto& chip : _chips.children()) {
        dynamic_cast<Control&>(*chip).set_visible(false);
        chip->free_later();
    }
    for (const int kw : tosses) {
        Control& chip = _chips.make<Panel>(TevUI::box(PLUM.with_alpha(0.92f), CHIP_LINE, 2, 9, 3));
        chip.set_least_size(glm::vec2(CHIP));
        chip.marks.set("kw", kw);
        chip.add(picture_of(kw, CHIP - 6));
    }
    _place_chips();
}

std::vector<int> CauldronPanel::chip_kws() const {
    std::vector<int> kws;
    for (const Control* const chip : _chips.inside())
        if (chip->visible()) kws.push_back(int_of<int>(chip->marks, "kw"));
    return kws;
}

// Where it would fall: on the rim, as far as anybody sees that.
void CauldronPanel::_show_target(bool on) {
    constexpr double PULSE_SEC = 0.45;
    const auto pulse = _ring.tween("pulse");
    _glow.set_visible(on);
    _ring.set_visible(on);
    if (!on) return;
    const Rect& zone = _zone.rect();
    Rect rim = pot_rect ? pot_rect() : Rect();
    if (rim.size.x <= 1) rim = {{zone.centre().x + 10, zone.at.y + zone.size.y * 0.62f}, {70, 26}};
    _ring.set_rect({rim.at - glm::vec2(10, 8), rim.size + glm::vec2(20, 16)});
    _ring.set_opacity(1);
    pulse->to(Drive::opacity(_ring), 0.4f, PULSE_SEC, Curve::SINE_IN_OUT)
        .then()
        .to(Drive::opacity(_ring), 1.f, PULSE_SEC, Curve::SINE_IN_OUT)
        .loop();
}

// --- What doesn't ---

void CauldronPanel::show_refusal(const std::string& message, int kw) {
    _message.set_text(message);
    _message.set_visible(!message.empty());
    _place_chips();
    if (_message_end) _message_end->stop();
    _message_end = after(REFUSAL_SEC, [this] { _message.set_visible(false); });
    BagTiles::shake(_bag.grid, kw);
}

std::string CauldronPanel::message_text() const { return _message.visible() ? _message.text() : ""; }

void CauldronPanel::_fill_pouch() {
    BagTiles::Counts counts = BagTiles::bag_counts(_state);
    for (const auto& [kw, count] : counts) _in_pouch.insert(kw);
    for (const int kw : _in_pouch) counts.try_emplace(kw, 0);
    BagTiles::fill(_bag.grid, _bag.empty, counts, "bag", [this](int kw) { want_drop(kw); }, 1);
}
