#include "screens/hud/hud.h"

#include <algorithm>

#include "client/opening/opening_rules.h"
#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/touch_look.h"
#include "ui/screen.h"

namespace {

Control& full(Control& parent, const char* name) {
    Control& layer = parent.make<Control>(name);
    layer.fill();
    return layer;
}

constexpr glm::vec2 JUMP_CENTRE{-76, -94}, BESIDE_JUMP{-180, -72};  // from the screen's lower right corner
constexpr float GAP = 8;
constexpr float BELOW_BAR = 276;  // of the spells, upright

}  // namespace

Hud::Hud(PlayerState* state)
    : Control("Hud"),
      _readout_below(full(*this, "StagePerf")),
      _hands(full(*this, "StageHands")),
      _heart(full(*this, "StageHeart")),
      _readout(full(*this, "StageReadout")),
      stick(_hands.make<TouchStick>()),
      jump(_hands.make<JumpPad>()),
      put_down(_hands.make<PutDownPad>()),
      vitals(_heart.make<Vitals>(state)),
      statuses(vitals.make<StatusRow>()),
      buttons(_hands.make<ActionButtons>(state)),
      spell_bar(_hands.make<SpellBar>(state)),
      flights(make<PickupFlights>(buttons, state)),
      carry(_hands.make<CarryMenu>()),
      round(_heart.make<RoundStrip>()),
      arena_line(_heart.make<ArenaLine>()),
      sign(_heart.make<SignBoard>()),
      quest_line(_heart.make<QuestLine>()),
      tip(_readout.make<SpellTip>(spell_bar)),
      quest_cards(_readout.make<QuestCards>(quest_line)),
      tag(vitals.make<TagStrip>()),
      performance(_readout_below.make<PerformanceLine>()),
      toast(_readout.make<Toast>()),
      placing(_readout.make<HudNotice>("Placing")),
      pill(_readout.make<ConnectionPill>()),
      panel(make<ConnectionPanel>()),
      veil(make<DarkVeil>()),
      connection(make<HudNotice>("Connection")),
      sayings(make<Sayings>(*this)) {
    fill();
    for (Control* const over : {static_cast<Control*>(&round), static_cast<Control*>(&arena_line)})
        over->shown_changed().connect(
            *this, [this](bool) { quest_line.set_covered(round.visible() || arena_line.visible()); });
    pill.pressed.connect([this] { panel.set_open(!panel.visible()); });
    toast.thumbs = [this] { return _thumbs(); };
    statuses.room = [this] {
        const Rect row = statuses.screen_rect(), strip = round.screen_rect();
        const bool is_beside = round.shown() && strip.end().y > row.at.y;
        return statuses.from_screen({is_beside ? strip.at.x : spell_bar.begins_beside(row), 0}).x - GAP;
    };
    spell_bar.set_neighbour(round);
    round.resized().connect(*this, [this] { _place_round(); });
    round.shown_changed().connect(*this, [this](bool) { _place_round(); });
    sign.resized().connect(*this, [this] { _place_sign(); });
    placing.shown_changed().connect(*this, [this](bool) { sign.set_aiming(placing.visible()); });
    vitals.resized().connect(*this, [this] {
        _clear_buttons();
        _place_round();
    });
    quest_line.set_neighbour(*vitals.first<Panel>());
    for (Control* const notice : {static_cast<Control*>(&toast), static_cast<Control*>(&placing),
                                  static_cast<Control*>(&connection), static_cast<Control*>(&pill)}) {
        notice->resized().connect(*this, [this] { _stack_notices(); });
        notice->shown_changed().connect(*this, [this](bool) { _stack_notices(); });
    }
    set_carrying("");
    set_jump({});
}

// --- Its room ---

template <class See>
void Hud::_each_layer(See&& see) const {
    for (int stage = 0; stage < STAGES; ++stage) see(*_stages[static_cast<std::size_t>(stage)], stage);
    see(_readout_below, READOUT);
}

void Hud::on_enter() {
    screen()->resized.connect(*this, [this] { _fit(); });
    Platform::current().window_changed.connect(*this, [this] { _fit(); });
    _fit();
}

// Upright it is shown larger, below one row for the names there and one for the quest. What a notch covers is left to
// the stick and to the dark.
void Hud::_fit() {
    constexpr float TWO_ROWS = 130, ABOVE_THUMBS = 104;
    const glm::vec2& view = screen()->size();
    const bool upright = view.y > view.x;
    const float scale = TevForms::upright_scale(view);
    set_edges({0, 0, 1 / scale, 1 / scale}, 0);
    set_pivot({0, 0});
    set_scale(scale);

    const Sides notches = screen()->safe_insets();
    const Sides clear(notches.left / scale, notches.top / scale + (upright ? TWO_ROWS : 0), notches.right / scale, 0);
    _each_layer([&clear](Control& layer, int) { layer.fill(clear); });
    flights.fill(clear);
    stick.fill({-clear.left, -clear.top, -clear.right, 0});
    _above = upright ? 50 - TWO_ROWS : 0;
    quest_line.pin({0.5f, 0}, {0, QuestLine::TOP + _above});
    arena_line.pin({0.5f, 0}, {0, ArenaLine::TOP + _above});
    tip.pin({0.5f, 0}, {0, upright ? BELOW_BAR : SpellTip::TOP});
    _low = upright ? ABOVE_THUMBS : 0;
    _place_round();
    _place_sign();
    toast.set_foot(Toast::FOOT + _low);
    carry.pin({0.5f, 1}, {0, -104 - _low});
    _stack_notices();
}

// Between the player's health and the spells. Upright neither stands there.
void Hud::_place_round() {
    constexpr float FROM_EDGES = 4, TWO_LINES = 60, LEAST_NAME = 100;  // of the player, at the right
    const float width = _heart.size().x;
    Toast::Span free{FROM_EDGES, width - FROM_EDGES};
    if (_low == 0) {
        const Rect strip{to_screen({0, RoundStrip::TOP}), to_screen({0, TWO_LINES}) - to_screen({0, 0})};
        free.from = vitals.position().x + vitals.first<Panel>()->size().x + GAP;
        free.to = std::min(_heart.from_screen({spell_bar.begins_beside(strip), 0}).x - GAP, width - LEAST_NAME);
    }
    round.set_room(free.to - free.from);
    const float centre = Toast::centre_in(width, free, round.least_width());
    round.pin({0.5f, 0}, {centre - width / 2, RoundStrip::TOP + _above});
}

// Upright it hangs below the player, and ends above what is said there.
void Hud::_place_sign() {
    constexpr float BELOW_PLAYER = 0.55f;  // of the screen
    if (_low == 0) return sign.pin({0.5f, 0}, {0, SignBoard::TOP});
    const float below_player = BELOW_PLAYER * size().y - _heart.position().y;
    const float said = toast.visible() ? toast.size().y + GAP : 0;
    const float lowest = _heart.size().y - _low - Toast::FOOT - said - sign.size().y * sign.scale().y;
    sign.pin({0.5f, 0}, {0, std::max(BELOW_BAR, std::min(below_player, lowest))});
}

// What is being placed stands over the toast, however tall that is. The word about the connection has a row below both,
// beside what else stands there; a longer one stands over them.
void Hud::_stack_notices() {
    constexpr float FOOT = 92, APART = 6, FROM_EDGES = 12, LONGEST = 420;
    const glm::vec2& room = _readout.size();
    const float most = std::min(room.x - 2 * FROM_EDGES, LONGEST);
    const float over_toast = toast.visible() ? Toast::FOOT + toast.size().y + APART : 0;
    placing.set_room(most);
    placing.pin({0.5f, 1}, {0, -std::max(FOOT, over_toast) - _low});

    std::vector<Rect> beside = _thumbs();
    beside.push_back(pill.rect());
    const Toast::Span row = Toast::free_span(room, beside, room.y - Toast::FOOT, room.y);
    const bool fits = connection.whole_width() <= row.to - row.from;
    connection.set_room(fits ? row.to - row.from : most);
    const float notch = screen() ? screen()->safe_insets().right / scale().x : 0;
    _place_sign();
    if (fits) return connection.pin({1, 1}, {row.to - room.x - notch, -APART});
    const float over_placing = std::max(FOOT, over_toast) + placing.size().y + APART;
    connection.pin({0.5f, 1}, {0, -(placing.visible() ? over_placing : std::max(Toast::FOOT, over_toast)) - _low});
}

float Hud::top_taken_until() const {
    float until = 0;
    if (_low == 0)
        for (const Control* const part : _top())
            if (part->shown()) until = std::max(until, part->screen_rect().end().x);
    return until;
}

void Hud::show_top(bool on) {
    for (Control* const part : _top()) part->set_opacity(on ? 1 : 0);
}

// Where much lies on the player, the glove comes to stand beside the bag: it would take the taps of that.
void Hud::_clear_buttons() {
    const Rect bag = buttons.button("ingredients")->rect();
    const bool beside = vitals.position().y + tag.rect().end().y > bag.at.y;
    tag.set_margins({beside ? bag.end().x + GAP - Vitals::TOP_LEFT_AT.x : 0, 0, 0, 0});
}

// --- Coming and going ---

void Hud::hide_stages(double seconds, bool keep_thumbs) {
    if (!keep_thumbs) {
        stick.let_go();
        jump.let_go();
        put_down.let_go();
    }
    const auto fade = tween("stages");
    if (seconds <= 0) return _each_layer([](Control& layer, int) { layer.set_visible(false); });
    _each_layer([&](Control& layer, int) { fade->to(Drive::opacity(layer), 0.f, seconds); });
    fade->then().call([this] { _each_layer([](Control& layer, int) { layer.set_visible(false); }); });
}

void Hud::reveal_stages(bool door) {
    const auto fade = tween("stages");
    _each_layer([&](Control& layer, int stage) {
        if (!layer.visible()) layer.set_opacity(0);
        layer.set_visible(true);
        fade->to(Drive::opacity(layer), 1.f, OpeningRules::seconds(OpeningRules::HUD_FADE, door), Curve::LINEAR,
                 OpeningRules::hud_stage_delay(stage, door));
    });
    fade->call([this] { quest_cards.go_on(); }, OpeningRules::hud_stage_delay(READOUT, door));
}

// --- What lies under the thumbs ---

void Hud::set_jump(std::optional<JumpPad::Does> does) {
    _may_jump = does.has_value();
    if (does) jump.set_does(*does);
    _place_pads();
}

void Hud::set_swimming(bool on) {
    _swims = on;
    buttons.set_swimming(on);
    spell_bar.set_swimming(on);
    _place_pads();
}

void Hud::set_carrying(const std::string& kind) {
    put_down.set_carries(kind);
    _place_pads();
}

void Hud::_place_pads() {
    const bool jumps = _may_jump && !_swims;
    const auto place = [](Control& pad, const glm::vec2& centre) {
        pad.pin({1, 1}, centre + TouchPad::BUTTON_PAD / 2);
    };
    jump.set_visible(jumps);
    place(jump, JUMP_CENTRE);
    place(put_down, jumps ? BESIDE_JUMP : JUMP_CENTRE);
    _stack_notices();
}

std::vector<Rect> Hud::_thumbs() const {
    std::vector<Rect> drawn;
    const auto add = [&drawn](const glm::vec2& centre, float radius) {
        const float reach = radius + TouchLook::SHADE_GROW;
        drawn.push_back({centre - reach, glm::vec2(2 * reach)});
    };
    if (stick.shows_ring()) add(stick.centre() + stick.position(), TouchLook::RING_RADIUS);
    for (const TouchPad* const pad : {static_cast<const TouchPad*>(&jump), static_cast<const TouchPad*>(&put_down)})
        if (pad->shown()) add(pad->rect().centre(), TouchPad::BUTTON_RADIUS);
    return drawn;
}
