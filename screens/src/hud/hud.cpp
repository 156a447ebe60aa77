#include "screens/hud/hud.h"

#include "client/opening/opening_rules.h"
#include "screens/hud/touch_look.h"

namespace {

Control& full(Control& parent, const char* name) {
    Control& layer = parent.make<Control>(name);
    layer.fill();
    return layer;
}

constexpr glm::vec2 JUMP_CENTRE{-76, -94}, BESIDE_JUMP{-180, -72};  // from the screen's lower right corner

}  // namespace

Hud::Hud(PlayerState* state)
    : Control("Hud"),
      _readout_below(full(*this, "StagePerf")),
      _stages([this] {
          Control* const hands = &full(*this, "StageHands");
          Control* const heart = &full(*this, "StageHeart");
          return std::array<Control*, STAGES>{heart, hands, &full(*this, "StageReadout")};
      }()),
      stick(layer(HANDS).make<TouchStick>()),
      jump(layer(HANDS).make<JumpPad>()),
      put_down(layer(HANDS).make<PutDownPad>()),
      vitals(layer(HEART).make<Vitals>(state)),
      statuses(vitals.make<StatusRow>()),
      buttons(layer(HANDS).make<ActionButtons>(state)),
      spell_bar(layer(HANDS).make<SpellBar>(state)),
      flights(make<PickupFlights>(buttons, state)),
      carry(layer(HANDS).make<CarryMenu>()),
      round(layer(HEART).make<RoundStrip>()),
      quest_line(layer(HEART).make<QuestLine>()),
      quest_cards(layer(READOUT).make<QuestCards>(quest_line)),
      tag(vitals.make<TagStrip>()),
      performance(_readout_below.make<PerformanceLine>()),
      toast(layer(READOUT).make<Toast>()),
      placing(layer(READOUT).make<HudNotice>("Placing")),
      connection(make<HudNotice>("Connection")),
      pill(layer(READOUT).make<ConnectionPill>()),
      panel(make<ConnectionPanel>()),
      veil(make<DarkVeil>()) {
    fill();
    placing.pin({0.5f, 1}, {0, -92});
    connection.pin({1, 1}, {-12, -40});
    round.shown_changed().connect(*this, [this](bool) { quest_line.set_covered(round.visible()); });
    pill.pressed.connect([this] { panel.set_open(!panel.visible()); });
    toast.thumbs = [this] { return _thumbs(); };
    set_carrying("");
    set_jump({});
}

// --- Coming and going ---

template <class See>
void Hud::_each_layer(See&& see) const {
    for (int stage = 0; stage < STAGES; ++stage) see(*_stages[static_cast<std::size_t>(stage)], stage);
    see(_readout_below, READOUT);
}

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
}

std::vector<Rect> Hud::_thumbs() const {
    std::vector<Rect> drawn;
    const auto add = [&drawn](const glm::vec2& centre, float radius) {
        const float reach = radius + TouchLook::SHADE_GROW;
        drawn.push_back({centre - reach, glm::vec2(2 * reach)});
    };
    if (stick.shows_ring()) add(stick.centre(), TouchLook::RING_RADIUS);
    for (const TouchPad* const pad : {static_cast<const TouchPad*>(&jump), static_cast<const TouchPad*>(&put_down)})
        if (pad->shown()) add(pad->screen_rect().centre(), TouchPad::BUTTON_RADIUS);
    return drawn;
}
