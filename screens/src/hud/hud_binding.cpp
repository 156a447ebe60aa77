#include "screens/hud/hud_binding.h"

#include <algorithm>
#include <utility>

#include "client/area/arrival.h"
#include "client/area/belongings.h"
#include "client/area/body_statuses.h"
#include "client/area/deaths.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/link/connection_health.h"
#include "client/rounds/rounds.h"
#include "client/rounds/tag_game.h"
#include "client/session/account_session.h"
#include "client/sky/sky_look.h"
#include "client/spells/cast_refusals.h"
#include "client/spells/spell_news.h"
#include "client/spells/spell_placing.h"
#include "client/things/carrying.h"
#include "client/things/handling.h"
#include "client/things/knocking.h"
#include "client/things/wings.h"
#include "rules/spells/spells.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"

namespace {

constexpr double LONG_SECONDS = 7;

}  // namespace

HudBinding::HudBinding(ClientMain& client, const PlayerState& state, Hud& hud)
    : _client(client), _state(state), _hud(hud) {
    _join_thumbs();
    _join_hands();
    _join_news();
    _join_casts();
    _join_readouts();
    _join_tag();
}

void HudBinding::_join_thumbs() {
    Controls& controls = *_client.controls;
    TouchStick& stick = _hud.stick;
    stick.set_mode(controls.mode());
    _client.session.choices.control_mode_changed.connect(
        _life, [this](const ControlMode& mode) { _hud.stick.set_mode(mode); });
    stick.on_thing = [&controls](const glm::vec2& at) { return controls.tap_lands_on_thing(at); };
    stick.aims = controls.gestures.aims;
    stick.stick_moved.connect(_life, [&controls](const glm::vec2& offset) { controls.steering.push_stick(offset); });
    stick.direction_changed.connect(_life, [&controls](Way way) { controls.steering.hold_stick(way); });
    stick.run_held.connect(_life, [this](bool on) { _client.body->gait.wish(Gait::STICK, on); });
    stick.tapped.connect(_life, [&controls](const glm::vec2& at) { controls.tap_world(at); });
    _hud.jump.pressed.connect(_life, [&controls] { controls.request_jump(); });

    controls.help_out.offered.connect(_life, [this, &controls] {
        _ask("No way leads out of here", "Help me out",
             [&controls](bool wants) { wants ? controls.help_out.accept() : controls.help_out.decline(); });
    });

    _client.place->cast_kinds_changed.connect(_life, [this] { _show_jump(); });
    _client.belongings->unlock_granted.connect(_life, [this](const std::string&) { _show_jump(); });
    _client.belongings->unlocks_loaded.connect(_life, [this](const Value&) { _show_jump(); });
    _client.wings->local_form_changed.connect(_life, [this](const std::string&) { _show_jump(); });
    _client.wings->local_wing_changed.connect(_life, [this](bool) { _show_jump(); });
    _client.footing->swimming_changed.connect(_life, [this](bool on) { _hud.set_swimming(on); });
    _show_jump();
    _hud.set_swimming(_client.footing->swims);
}

void HudBinding::_show_jump() { _hud.set_jump(_client.wings->jump_button_here()); }

void HudBinding::_join_hands() {
    Carrying& carrying = *_client.carrying;
    _hud.put_down.pressed.connect(_life, [&carrying] { carrying.request_put_down(); });
    carrying.carrying_changed.connect(_life, [this](const std::string& kind) { _hud.set_carrying(kind); });
    carrying.put_down_burns_changed.connect(_life, [this](bool burns) { _hud.put_down.set_burns(burns); });

    Handling& handling = *_client.handling;
    handling.carryable_tapped.connect(_life, [this](const Handling::Offer& offer) {
        _hud.carry.show(offer.choices, offer.is_afloat, offer.remove_label);
    });
    handling.carryable_dismissed.connect(_life, [this] { _hud.carry.hide(); });
    _hud.carry.chosen.connect(_life, [&handling](const std::string& action) { handling.choose_carry_action(action); });
}

void HudBinding::_join_news() {
    const auto say = [this](const std::string& words) { _hud.toast.show(words); };
    _client.events.portal_blocked.connect(_life, say);
    _client.events.sent_home.connect(_life, [this] { _is_sent_home = true; });
    _client.events.arrived.connect(_life, [this] {
        if (std::exchange(_is_sent_home, false)) _hud.sayings.say("There was nowhere to stand. You are home.");
    });
    _client.knocking->house_notice.connect(_life, say);
    _client.wings->wing_notice.connect(_life, say);
    _client.carrying->carry_resolved.connect(_life,
                                             [this](bool ok, const std::string& what, const std::string& message) {
                                                 if (message.empty()) return;
                                                 if (what == "died")
                                                     _hud.sayings.say(message);
                                                 else if (!ok)
                                                     _hud.toast.show(message);
                                             });
    _client.rounds->mini_game_changed.connect(_life, [this](const Value& round) { _hud.round.show(round); });
    const auto say_of_round = [this](const std::string& words, bool is_long) {
        _said_of_round = words;
        _hud.toast.show(words, is_long ? LONG_SECONDS : Toast::SECONDS);
    };
    _client.rounds->mini_game_over.connect(_life,
                                           [say_of_round](const std::string& words) { say_of_round(words, false); });
    _client.rounds->mini_game_notice.connect(_life, say_of_round);
    _client.events.area_changed.connect(_life, [this](const std::string&) {  // which has a round of its own, or none
        _hud.toast.take_back(_said_of_round);
        _hud.tip.set_visible(false);
        _forget_question();
    });
    _client.events.connection_changed.connect(
        _life, [this](const std::string&, const std::string& words) { _hud.connection.say(words); });

    _hud.statuses.set_statuses(_client.body->statuses);
    _client.statuses->local_statuses_changed.connect(
        _life, [this](const Statuses& statuses) { _hud.statuses.set_statuses(statuses); });
    _client.deaths->local_hurt.connect(_life, [this](bool again) { _hud.vitals.pulse_health(again); });
    _client.deaths->local_died.connect(_life, [this](bool in_lava) {
        _hud.veil.darken(1.8, 0.7);
        const auto& bag = _state.inventory();  // the area empties it next
        const bool had_any = std::any_of(bag.begin(), bag.end(), [](const auto& pile) { return pile.second > 0; });
        _tell_death(_client.area.name, in_lava, had_any);
    });
    _client.deaths->fell_unheard.connect(_life, [this](const std::string& place, bool in_lava, bool left_things) {
        _tell_death(place, in_lava, left_things);
    });
    _client.deaths->local_revived.connect(_life, [this](bool) { _tasks.start(_brighten()); });
}

void HudBinding::_tell_death(std::string place, bool in_lava, bool left_things) {
    if (place.starts_with("The ")) place.front() = 't';
    const char* const left_there =
        in_lava ? "What fell beside the lava still lies there" : "What fell out of your bag still lies there";
    _hud.sayings.say(Text::format("You fell in %s", place), LONG_SECONDS, left_things ? left_there : "");
}

// Whoever was carried home sees the place of the death no more.
Task<> HudBinding::_brighten() {
    while (!_client.scene->shows_area()) co_await Wait::next_frame();
    if (!_client.me.is_dead) _hud.veil.brighten(0.9);
}

void HudBinding::_join_tag() {
    TagStrip& strip = _hud.tag;
    AccountSession& session = _client.session;
    strip.set_tag_playing(session.account().plays_tag);
    session.plays_tag_changed.connect(_life, [&strip](bool on) { strip.set_tag_playing(on); });
    _client.arrival->tag_here_changed.connect(_life, [&strip](bool here) { strip.set_tag_here(here); });
    _client.tag->tag_state_changed.connect(_life, [&strip](const Value& state) { strip.set_tag(state); });
    _client.tag->tag_notice.connect(_life, [this](const std::string& words, double seconds) {
        const bool counts_down = seconds < 1;  // and comes again before that is over
        counts_down ? _hud.toast.show_unless_busy(words, seconds) : _hud.toast.show(words, seconds);
    });
    _client.events.tag_portal_confirm.connect(
        _life, [this](const std::string& where_to, const Cell& door) { _ask_to_leave_tag(where_to, door); });
}

void HudBinding::_ask_to_leave_tag(const std::string& where_to, const Cell& door) {
    _ask(Text::format("Going through to %s takes you out of the tag game. Go anyway?",
                      where_to.empty() ? "there" : where_to),
         "Go", [this, door](bool goes) {
             if (goes) _client.tag->tag_portal_ok(door);
         });
}

void HudBinding::_ask(const std::string& words, const char* yes, const std::function<void(bool)>& answered) {
    if (_question) return;
    _client.controls->hold_back(Controls::QUESTION, true);
    const auto answer = [this, answered](bool is_yes) {
        return [this, answered, is_yes] {
            _client.controls->hold_back(Controls::QUESTION, false);
            answered(is_yes);
        };
    };
    _question = TevForms::confirm(*_hud.above(), words, yes, "Stay", answer(true), answer(false));
}

// Of a door of another area.
void HudBinding::_forget_question() {
    if (!_question) return;
    _question->free_later();
    _question = {};
    _client.controls->hold_back(Controls::QUESTION, false);
}

HudBinding::~HudBinding() { _forget_question(); }

void HudBinding::_join_readouts() {
    constexpr double POLL_SEC = 0.25;
    const auto show = [this] {
        const ConnectionStatus status = _client.health->connection_status();
        _hud.pill.show(status);
        _hud.panel.show(status);
        _show_hint(_client.rounds->take_hint());
    };
    show();
    _hud.every(POLL_SEC, show);
    _hud.panel.send_requested.connect(
        _life, [this] { _hud.panel.show_diagnostics_result(_client.health->send_diagnostics("tap")); });
    _hud.performance.perf_toggle_requested.connect(
        _life, [this] { _hud.performance.set_ground_animation_state(_client.scene->toggle_ground_animation()); });
    _hud.performance.set_ground_animation_state(AreaView::ground_animation);
    _hud.performance.sky_toggle_requested.connect(_life, [this] { _client.sky->next_sky_look(); });
    _hud.performance.sky_word_source = [this] { return _client.sky->sky_word(); };
}

void HudBinding::learned(const std::string& spell) {
    if (_client.rounds->take_hint(spell)) _show_hint(spell);
}

void HudBinding::_show_hint(const std::string& spell) {
    if (spell.empty()) return;
    const bool owned = _state.has_spell(spell);
    _hud.tip.show(spell,
                  Text::format(owned ? "Use your %s spell\nto stop the %s" : "Find the %s scroll —\nit stops the %s",
                               Spells::name_of(spell), _client.rounds->brood()),
                  owned);
}

void HudBinding::_join_casts() {
    _client.placing->placing_changed.connect(_life, [this](const std::string& spell, const std::string& words) {
        _hud.spell_bar.set_placing(spell);
        _hud.placing.say(spell.empty() ? "" : words);
        if (spell.empty() && !words.empty()) _hud.toast.show(words);
    });
    _client.spells->cast_resolved.connect(
        _life, [this](bool ok, const std::string& spell, const std::string& reason, const std::string& message) {
            if (!ok) return _refuse_cast(spell, reason, message);
            if (!Spells::spell_of(spell).effect.empty()) _hud.spell_bar.rest(Spells::cast_every_sec_of(spell));
        });
}

void HudBinding::_refuse_cast(const std::string& spell, const std::string& reason, const std::string& message) {
    constexpr double TOO_SOON_SECONDS = 2, REST_SECONDS = 0.5;
    if (reason == "TOO_SOON") _hud.spell_bar.rest(REST_SECONDS);
    _hud.toast.show(CastRefusals::refusal_sentence(reason, message, spell),
                    reason == "TOO_SOON" ? TOO_SOON_SECONDS : Toast::SECONDS,
                    CastRefusals::refusal_detail(reason, spell));
}
