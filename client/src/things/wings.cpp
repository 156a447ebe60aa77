#include "client/things/wings.h"

#include <utility>

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/area/rafts.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/things/carrying.h"
#include "client/things/resting.h"
#include "rules/bodies/flight_rules.h"
#include "rules/things/kinds.h"

namespace {

constexpr std::string_view NO_LANDING = "You can't land here";

constexpr struct {
    std::string_view reason, words;
} REFUSALS[] = {
    {"NO_FLY", "You have no wings"},
    {"NO_JUMP", "You can't fly here"},
    {"CANT_TAKE_OFF", "You can't take off from here"},
    {"CANT_LAND", NO_LANDING},
    {"FLYING", "You can't jump while flying"},
};

}  // namespace

Wings::Wings(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("hello_ack", [this](const Value& payload) {
        _asked.reset();
        if (payload["form"].is_text()) _wear(text_of(payload, "form"));
        _spread(flag_of(payload, "flying"), int_of<int>(payload, "flyLevel"));
    });
    messages.on("cast_result", [this](const Value& payload) {
        if (flag_of(payload, "ok") && payload["form"].is_text()) _wear(text_of(payload, "form"));
    });
    client.body->answered.connect(
        [this](std::int64_t seq, bool taken, const Value& answer) { _hear_answer(seq, taken, answer); });
}

void Wings::take_own(const Value& row) {
    _wear(text_of(row, "form"));
    if (!awaits_answer()) _spread(flag_of(row, "flying"), int_of<int>(row, "flyLevel", _level));
}

void Wings::_wear(const std::string& form) {
    const std::string worn = form == "player" ? "" : form;
    const bool is_news = std::exchange(_form, worn) != worn;
    _show();
    if (is_news) local_form_changed(_form);
}

void Wings::_show() const {
    if (PersonNode* const node = _client.body->node()) node->set_form(_form, _on);
    _client.body->tread.set_aloft(_on);
}

void Wings::_spread(bool on, int level) {
    _level = level;
    const bool was_on = std::exchange(_on, on);
    _show();
    if (on == was_on) return;
    if (on) _client.controls->approach.give_up();
    _client.log("CLIENT_EVENT type=wing on=%s level=%d", on, level);
    local_wing_changed(on);
}

// --- The jump button ---

std::optional<JumpDoes> Wings::jump_button(std::string_view form, bool may_jump, bool on_wing) {
    if (on_wing) return JumpDoes::LAND;
    if (!may_jump) return std::nullopt;
    return FlightRules::form_flies(form) ? JumpDoes::FLY : JumpDoes::JUMP;
}

std::optional<JumpDoes> Wings::jump_button_here() const { return jump_button(_form, _client.place->may_jump(), _on); }

void Wings::request_fly() {
    const LocalBody& body = *_client.body;
    if (!body.is_here() || _client.me.is_dead || _on || _client.footing->swims || !body.may_ask() ||
        jump_button_here() != JumpDoes::FLY || is_frozen(body.statuses, Clock::now_ms()))
        return;
    const AreaGrid& grid = *_client.area.grid;
    const Cell cell = _client.resting->steps_from();
    if (!FlightRules::can_take_off(grid, cell, _client.rafts->decks()))
        return _client.log("CLIENT_EVENT type=fly_refused reason=take_off");
    _ask("fly_intent", true, FlightRules::fly_level_at(grid, cell));
}

// As the area judges it: in any shape a player lands in a player's room, and nobody swims with full arms.
void Wings::request_land() {
    const LocalBody& body = *_client.body;
    if (!body.is_here() || _client.me.is_dead || !_on || !body.may_ask()) return;
    const AreaGrid& grid = *_client.area.grid;
    const Cell& cell = body.record.grid_position;
    if (!_client.carrying->kind().empty() && SwimRules::swims_at(grid, cell, _client.rafts->decks()))
        return wing_notice("You can't land in deep water with your arms full");
    if (!FlightRules::can_land(grid, cell, _client.footing->taken_by_others(), Kinds::row(body.record.kind).big))
        return wing_notice(std::string(NO_LANDING));
    _ask("land_intent", false, _level);
}

// What can't be sent isn't done.
void Wings::_ask(std::string_view type, bool on, int level) {
    LocalBody& body = *_client.body;
    _client.controls->approach.give_up();
    const std::int64_t seq = ++body.last_seq;
    if (!_client.game.send(type, Value::object({{"entityId", _client.me.id}, {"seq", seq}}))) return;
    _client.game.channel.on_intent_sent(seq, Clock::now_ms());
    _client.resting->stand_up_locally();
    _asked = seq;
    _spread(on, level);
}

void Wings::_hear_answer(std::int64_t seq, bool taken, const Value& answer) {
    if (_asked && seq >= *_asked) {
        const bool was_refused = !taken && seq == *_asked;
        _asked.reset();
        if (was_refused) _spread(!_on, _level);
    }
    if (taken) {
        if (!_asked && answer["flying"].is_bool())
            _spread(flag_of(answer, "flying"), int_of<int>(answer, "flyLevel", _level));
        return;
    }
    const std::string &reason = text_of(answer, "reason"), &message = text_of(answer, "message");
    for (const auto& refusal : REFUSALS)
        if (refusal.reason == reason) wing_notice(message.empty() ? std::string(refusal.words) : message);
}
