#include "server/door/join_desk.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/things/kinds.h"
#include "rules/wire/protocol.h"
#include "rules/wire/row_writer.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/waking.h"
#include "server/bodies/ways_out.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"
#include "server/realm/closing.h"
#include "server/realm/sign_quests.h"
#include "server/rounds/arena_edges.h"
#include "server/view/broadcaster.h"

namespace {

// When all come back at once, nobody who plays already stands still.
constexpr int LET_IN_PER_TICK = 8;
constexpr std::int64_t TIME_PER_TICK_US = 4000;

}  // namespace

JoinGrant JoinGrant::read(const Value& payload) {
    const auto text = [&](std::string_view key) {
        const Value& value = payload[key];
        return value.is_text() || value.is_null() ? value.as_text() : Json::write(value);
    };
    const auto list = [&](std::string_view key) { return payload[key].is_array() ? payload[key] : Value::array(); };
    return {.account_id = text_of(payload, "accountId"),
            .display_name = text_of(payload, "displayName"),
            .character_seed = text("characterSeed"),
            .appearance = payload["appearance"],
            .entity_id = text("entityId"),
            .expires_at_ms = real_of(payload, "expiresAtMs"),
            .spells = list("spells"),
            .spell_fills = payload["spellFills"].is_object() ? payload["spellFills"] : Value::object(),
            .unlocks = list("unlocks"),
            .hidden_portals = list("hiddenPortals"),
            .form = text_of(payload, "form"),
            .carrying = payload["carrying"],
            .first_visit = flag_of(payload, "firstVisit")};
}

JoinDesk::JoinDesk(AreaServer& area) : _area(area) {
    area.from_director.on("register_join_grant", [this](const Value& payload) { _register_grant(payload); });
    area.from_players.on("hello", {.while_dying = true},
                         [this](Peer& peer, const Value& payload) { _handle_hello(peer, payload); });
}

void JoinDesk::_register_grant(const Value& payload) {
    if (_area.is_sealed()) return;
    const std::string& grant = text_of(payload, "grant");
    // Without both, anybody could come in, and as nobody.
    if (grant.empty() || text_of(payload, "accountId").empty())
        return Log::warning("[world %s] a join grant without its text or account — ignored", _area.settings.area_id);
    _grants[grant] = JoinGrant::read(payload);
    _area.wake("a join grant");
    _area.outbox.acknowledge("join_grant_ack", Value::object({{"grant", grant}}));
}

void JoinDesk::tick(std::int64_t elapsed_us) {
    if (_area.closing->is_announced()) _waiting.clear();  // they have been told so
    for (; !_waiting.empty() && _has_time(); _waiting.pop_front())
        if (Peer* peer = _area.channel->peers.find(_waiting.front().peer)) _let_in(*peer, _waiting.front().hello);
    _let_in_now = 0;
    _spent_us = 0;
    if (!_sweep.beats(elapsed_us)) return;
    _sweep_grants();
    _welcomes.clear();
}

void JoinDesk::take_back_grants(const AccountId& account) {
    std::erase_if(_grants, [&](const auto& entry) { return entry.second.account_id == account; });
}

void JoinDesk::_sweep_grants() {
    const auto now_ms = static_cast<double>(Clock::wall_ms());
    std::erase_if(_grants, [&](const auto& entry) { return entry.second.expires_at_ms <= now_ms; });
}

void JoinDesk::_refuse(Peer& peer, std::string_view message) {
    _area.outbox.refuse(peer, "BAD_GRANT", message);
    _area.channel->hang_up_later(peer, Text::format("hello refused: %s", message));
}

// Nothing when the peer is not let in. Who says hello again needs no grant, and gets one that changes nothing.
std::optional<JoinGrant> JoinDesk::_admit(Peer& peer, const Value& hello) {
    const auto refuse = [&](std::string_view message) {
        _refuse(peer, message);
        return std::nullopt;
    };
    if (!hello.has("joinGrant")) {
        if (peer.account.id.empty())
            return refuse("hello requires a joinGrant (or must come from an already-bound peer)");
        if (_area.transfers->is_waiting(peer.id)) return std::nullopt;
        JoinGrant again;
        again.account_id = peer.account.id;
        return again;
    }
    const std::string* text = Protocol::str_of(hello, "joinGrant");
    if (!text) {
        _area.outbox.refuse(peer, "BAD_PAYLOAD", "joinGrant must be a string");
        return std::nullopt;
    }
    auto spent = _grants.extract(*text);
    if (!spent) return refuse("unknown, expired, or already-used join grant");
    JoinGrant& grant = spent.mapped();
    if (static_cast<double>(Clock::wall_ms()) >= grant.expires_at_ms) return refuse("join grant expired");
    // Its body can be gone already, but not what else is kept of the other account.
    if (!peer.account.id.empty() && peer.account.id != grant.account_id) _area.channel->leave_body(peer);
    peer.account = {grant.account_id, grant.hidden_portals, grant.spells, grant.spell_fills, grant.unlocks};
    return std::move(grant);
}

bool JoinDesk::_has_time() const { return _let_in_now < LET_IN_PER_TICK && _spent_us < TIME_PER_TICK_US; }

void JoinDesk::_handle_hello(Peer& peer, const Value& hello) {
    if (_waiting.empty() && _has_time()) return _let_in(peer, hello);
    // Once each, however often somebody says it: the others wait behind.
    const bool waits_already = std::ranges::any_of(_waiting, [&](const Waiting& each) { return each.peer == peer.id; });
    if (!waits_already) _waiting.push_back({peer.id, hello});
}

void JoinDesk::_let_in(Peer& peer, const Value& hello) {
    const std::int64_t start_us = Clock::now_us();
    ++_let_in_now;
    _bind(peer, hello);
    _spent_us += Clock::now_us() - start_us;
}

void JoinDesk::_bind(Peer& peer, const Value& hello) {
    std::optional<JoinGrant> grant = _admit(peer, hello);
    if (!grant) return;
    const ComplexItem* holder = _area.find(grant->entity_id);
    if (holder && holder->account_id != grant->account_id) grant->entity_id.clear();

    ComplexItem* own = _own_body(*grant);
    ComplexItem& body = own ? *own : _new_body(*grant);
    if (!grant->display_name.empty()) body.display_name = grant->display_name;
    if (!grant->character_seed.empty()) body.character_seed = grant->character_seed;
    body.appearance.read(grant->appearance);
    _take_over(peer, body);
    peer.body = body.id;
    const JoinGrant* news = hello.has("joinGrant") ? &*grant : nullptr;
    for (Feature* feature : _area.features) feature->came_in(peer, body, news);
    body.cell_slot = _area.arrivals->slot_for(body, body.cell_slot);
    body.away_at_unix_ms = 0;
    Log::line("[world %s] peer %d hello: entity=%s account=%s at %d,%d", _area.settings.area_id, peer.id, body.id,
              body.account_id, body.grid_position.x, body.grid_position.y);
    _welcome(peer, body, hello);
    for (Feature* feature : _area.features) feature->welcomed(peer, body);
    _settle(body, !own);
}

ComplexItem* JoinDesk::_own_body(const JoinGrant& grant) {
    ComplexItem* body = _area.body_of(grant.account_id);
    if (!body || grant.entity_id.empty()) return body;
    if (body->id != grant.entity_id) {
        Log::line("[world %s] account body %s adopted its account-wide id %s", _area.settings.area_id, body->id,
                  grant.entity_id);
        body = &_area.rename(*body, grant.entity_id);
    }
    _area.transfers->drop_others(grant.account_id, grant.entity_id);
    return body;
}

ComplexItem& JoinDesk::_new_body(const JoinGrant& grant) {
    EntityId id = grant.entity_id;
    if (id.empty()) {
        id = "p-";
        for (int digit = 0; digit < 12; ++digit) id += "0123456789abcdef"[_random.whole(0, 15)];
    }
    ComplexItem body = ComplexItem::player(id, grant.account_id, _area.entry_cell());
    body.grid_position = _area.waking->free_cell_for(body);
    return _area.add(std::move(body));
}

// Another connection of the same account may drive it still.
void JoinDesk::_take_over(Peer& peer, const ComplexItem& body) {
    Peer* other = _area.channel->driver_of(body.id);
    if (!other || other == &peer) return;
    other->body.clear();
    _area.channel->leave_body(*other);
    _area.outbox.refuse(*other, "TAKEN_OVER", "this character connected from another device");
    _area.channel->hang_up_later(*other, "taken over by a newer connection for this account");
}

void JoinDesk::_welcome(Peer& peer, const ComplexItem& body, const Value& hello) {
    const std::shared_ptr<std::string> text = _room_for_welcome();
    Protocol::encode_into(*text, "hello_ack", _area.outbox.next_id(),
                          [&](JsonWriter& json) { _write_welcome(peer, body, hello, json); });
    _area.outbox.send(peer, text);
}

std::shared_ptr<std::string> JoinDesk::_room_for_welcome() {
    for (const auto& welcome : _welcomes)
        if (welcome.use_count() == 1) {
            welcome->clear();
            return welcome;
        }
    const std::size_t usual_size = _welcomes.empty() ? 0 : _welcomes.front()->size();
    _welcomes.push_back(std::make_shared<std::string>());
    _welcomes.back()->reserve(usual_size + 1024);
    return _welcomes.back();
}

void JoinDesk::_write_welcome(Peer& peer, const ComplexItem& body, const Value& hello, JsonWriter& json) {
    json.begin_object();
    RowWriter welcome(json);
    const Cell& cell = body.grid_position;
    welcome.add("entityId", body.id).add("x", cell.x).add("y", cell.y).add("layer", cell.layer);
    welcome.add("slot", body.cell_slot).add("facing", word_of(_area.doing(body.id).facing));
    welcome.add("appearance", body.appearance);
    welcome.add("unlocks", peer.account.unlocks).add("nowMs", Clock::wall_ms());
    _area.broadcaster->payload.write(peer, json.key("area"));
    for (const Feature* feature : _area.features) feature->add_to_welcome(body, welcome);
    const Value& stand_ins = Kinds::stand_ins_for_hello(hello["kinds"]);
    if (!stand_ins.is_null()) welcome.add("kinds", stand_ins);
    peer.takes_placed_apart = flag_of(hello, "placed") && _area.settings.interest_radius <= 0;
    if (peer.takes_placed_apart) json.key("placed").raw(_area.broadcaster->placed.for_hello(peer));
    json.end_object();
}

void JoinDesk::_settle(ComplexItem& body, bool is_new) {
    if (!_area.find(body.id) || _area.doing(body.id).dying) return;
    if (body.hp_max > 0 && body.hp <= 0) {
        Log::line("[world %s] %s was left lying dead — home now", _area.settings.area_id, body.id);
        return _area.waking->wake(body);
    }
    const bool flies = _area.doing(body.id).flight_level.has_value();
    if (is_new || flies || _area.waking->may_stand_again(body)) {
        _area.ways_out->lead_out(body);
        ArenaEdges::keep_out(_area, body);
        return _area.sign_quests->read_beside(body);
    }

    const bool at_home = _area.config.home_of == body.account_id;
    Log::line("[world %s] %s came back to %d,%d, where nobody may stand now — %s", _area.settings.area_id, body.id,
              body.grid_position.x, body.grid_position.y, at_home ? "the arrival cell" : "home");
    if (at_home)
        _area.waking->stand_up_here(body, Rise::NO);
    else
        _area.waking->send_home(body, "moved");
}
