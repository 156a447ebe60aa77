#include "client/things/knocking.h"

#include <utility>

#include "client/area/deaths.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/things/handling.h"

namespace {

Value on_wire(const Cell& house) { return Value::object({{"x", house.x}, {"y", house.y}}); }

std::string words_of_refusal(const std::string& reason) {
    if (reason == "TOO_FAR") return "Stand at the door";
    if (reason == "NO_PASS") return "Knock first";
    if (reason == "NOT_HERE" || reason == "NO_HOUSE") return "That house isn't here any more";
    return "The door won't open right now";
}

std::string words_of_result(const std::string& result, const std::string& owner) {
    if (result == "away") return owner.empty() ? "Nobody's home" : owner + " isn't home";
    if (result == "too_far") return "Stand at the door to knock";
    if (result == "busy") return "You're already knocking";
    if (result == "wait") return "You need to wait for a while before you knock here again";
    return "Nobody came to the door";
}

}  // namespace

Knocking::Knocking(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("knock_request", [this](const Value& payload) {
        house_knock_request(text_of(payload, "knockId"), text_of(payload, "fromName"));
    });
    messages.on("knock_gone", [this](const Value& payload) { house_knock_gone(text_of(payload, "knockId")); });
    messages.on("knock_result", [this](const Value& payload) { _hear_result(payload); });
    messages.on("house_refused", [this](const Value& payload) {
        _entering.clear();
        _outline({});
        house_notice(words_of_refusal(text_of(payload, "reason")));
    });
    client.events.arrived.connect([this] { _entering.clear(); });  // also in the same area, which knows of no door then
    client.deaths->local_died.connect([this](bool) { _entering.clear(); });
    client.controls->taps.set(TapTargets::HOUSE,
                              {.is_under = [this](const glm::vec2& at) { return _house_at(at) != nullptr; },
                               .take = [this](const glm::vec2& at) { return _take_tap(at); }});
}

void Knocking::area_forgotten() {
    _knocked_at.reset();
    _entering.clear();
}

std::string Knocking::take_entered_name() { return std::exchange(_entering, {}); }

void Knocking::_outline(const std::optional<Cell>& house) const {
    HousesView* const view = _client.houses->view();
    if (!view) return;
    house ? view->outline_at(*house) : view->clear_outline();
}

// --- To the door ---

// Nobody opens in a dark one.
const House* Knocking::_house_at(const glm::vec2& at) const {
    const HousesView* const view = _client.houses->view();
    return view && !_client.me.is_dead ? view->online_house_hit(_client.scene->camera().ray(at)) : nullptr;
}

bool Knocking::_take_tap(const glm::vec2& at) {
    const House* const house = _house_at(at);
    if (!house) return false;
    _client.handling->dismiss_carryable();
    if (text_of(house->owner, "entityId") == _client.me.id) {
        _walk_to(house->at, true);
    } else {
        _client.controls->approach.give_up();
        _outline(house->at);
        house_knock_offer(text_of(house->owner, "name"), house->at.x, house->at.y);
    }
    return true;
}

void Knocking::knock_at(int x, int y) { _walk_to({x, y}, false); }
void Knocking::knock_declined() { _outline({}); }

void Knocking::_walk_to(const Cell& house, bool to_enter) {
    _client.controls->approach.give_up();
    _outline(house);
    _walks = true;
    _client.controls->errand.begin([house] { return std::optional(HouseRules::doorstep_of(house)); },
                                   [this, house, to_enter](Errand::End how) {
                                       _walks = false;
                                       if (how == Errand::End::THERE) return to_enter ? _enter(house) : _knock(house);
                                       _outline({});
                                       if (how == Errand::End::NO_WAY) house_notice("Can't get to that door");
                                   });
}

// What can't be sent isn't said either.
void Knocking::_knock(const Cell& house) {
    if (!_client.game.send("knock", on_wire(house))) return _outline({});
    _knocked_at = house;
    house_notice("Knock knock…");
}

// The next door would have its name if that one isn't asked for.
void Knocking::_enter(const Cell& house) {
    if (!_client.game.send("house_enter", on_wire(house))) return _outline({});
    const House* const known = _client.houses->all.find(house);
    const std::string owner = known ? text_of(known->owner, "name") : "";
    _entering = owner.empty() ? "Home" : owner + "'s home";
}

void Knocking::_hear_result(const Value& told) {
    _knocked_at.reset();
    const std::string& result = text_of(told, "result");
    if (result == "let_in") return _enter({int_of<int>(told, "x"), int_of<int>(told, "y")});
    _outline({});
    house_notice(words_of_result(result, text_of(told, "name")));
}

void Knocking::frame() {
    const bool waits = _knocked_at && _client.body->is_here() &&
                       HouseRules::at_doorstep(_client.me.cell, *_knocked_at, HouseRules::KNOCK_WALK_AWAY);
    if (!_knocked_at || waits) return;
    _knocked_at.reset();
    if (!_walks) _outline({});
}

// --- At one's own door ---

void Knocking::answer_knock(const std::string& knock_id, bool let_in) {
    _client.game.send("knock_answer", Value::object({{"knockId", knock_id}, {"letIn", let_in}}));
}
