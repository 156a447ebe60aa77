#include "server/door/transfers.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "rules/creatures/npc_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/health.h"
#include "server/bodies/spot.h"
#include "server/bodies/waking.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/belonging.h"
#include "server/door/player_channel.h"
#include "server/homes/land_portals.h"
#include "server/people/villager_brain.h"
#include "server/realm/control_link.h"
#include "server/realm/snapshots.h"
#include "server/things/held_creatures.h"

namespace {

const ComplexItem* following_pet_of(const AreaServer& area, const AccountId& account) {
    if (account.empty()) return nullptr;
    for (const auto& [id, pet] : area.entities)
        if (pet.is_pet && pet.owner_account_id == account && pet.is_creature() && !Kinds::row(pet.kind).aquatic)
            return &pet;
    return nullptr;
}

// With all that its features give it on the way.
Value packed(const AreaServer& area, const ComplexItem& thing) {
    Value record = thing.to_dict();
    record.set(Doing::LOOKS, word_of(area.doing(thing.id).facing));
    for (Feature* feature : area.features) feature->pack(thing, record);
    return record;
}

ComplexItem& bring_in(AreaServer& area, ComplexItem thing, const Value& record) {
    ComplexItem& here = area.add(std::move(thing));
    if (const Way way = way_named(text_of(record, Doing::LOOKS)); way != Way::NONE) area.doings[here.id].facing = way;
    for (Feature* feature : area.features) feature->unpack(here, record);
    if (here.is_pet)
        Belonging::follow(area, here);
    else if (!here.owner_account_id.empty())
        area.beginnings->belong(here);
    return here;
}

std::string sentence_for(const std::string& reason, const std::string& said) {
    const std::string words = Text::trim(said);
    if (!words.empty()) return words;
    if (reason == "NOT_MEMBER") return "That way is closed to you — for now.";
    if (reason == "NOT_YET") return "That way is not open to you yet.";
    if (reason == "NO_HOME") return "You have no home to return to yet.";
    if (reason == "TIMEOUT") return "The doorway didn't answer — try again.";
    if (reason == "FULL") return "This place is full right now — try again in a little while.";
    return "That portal leads nowhere at the moment.";
}

}  // namespace

Transfers::Transfers(AreaServer& area) : _area(area) {
    constexpr std::string_view REQUEST = "portal_transfer_request";
    area.director->on_answer("portal_transfer_confirmed", REQUEST,
                             [this](const Question* question, const Value& answer) {
                                 if (question) _confirm(question->id, answer);
                             });
    area.director->on_answer("portal_transfer_rejected", REQUEST,
                             [this](const Question* question, const Value& answer) {
                                 if (question)
                                     _reject(question->id, text_of(answer, "reason"), text_of(answer, "message"));
                             });
    area.from_director.on("hydrate_entity", [this](const Value& payload) { _arrive(payload); });
}

void Transfers::begin(EntityId id, const Trip& trip) {
    const ComplexItem* body = _area.find(id);
    const Portal* portal = body ? _area.grid.get_portal(body->grid_position) : nullptr;
    if (!body || (!trip.door && !portal)) return;
    const Door door = trip.door ? *trip.door : Door{*portal, {}, {}};
    _area.land_portals->stay_behind(*body);

    Value request = Value::object({{"entityId", id},
                                   {"accountId", body->account_id},
                                   {"destAreaId", door.to.dest_area_id},
                                   {"destX", door.to.dest.x},
                                   {"destY", door.to.dest.y},
                                   {"destLayer", door.to.dest.layer},
                                   {"destSpecial", door.to.dest_special},
                                   {"transferId", _area.outbox.next_id()},
                                   {"answerByMs", Clock::wall_ms() + TIMEOUT_MS - LAST_MOMENT_MS},
                                   {"entityState", packed(_area, *body)}});
    if (door.house_site) request.set("houseSite", spot(*door.house_site));
    if (!door.land_portal.empty()) request.set("landPortal", door.land_portal);
    if (const ComplexItem* pet = following_pet_of(_area, body->account_id)) {
        request.set("companions", Value::array({packed(_area, *pet)}));
        Log::line("[world %s] %s takes its pet %s (%s) through the door", _area.settings.area_id, id, pet->id,
                  pet->kind);
        _area.remove(pet->id);
    }
    const Peer* driver = _area.channel->driver_of(id);
    const PeerId peer = driver ? driver->id : 0;
    _area.held_creatures->let_go(*body, trip.from.value_or(body->grid_position));
    _area.remove(id);
    const std::optional<Carried> carried = _area.arms->empty(text_of(request, "accountId"));
    const std::string question = _area.director->ask("portal_transfer_request", request);
    _transfers.set(question, {std::move(request), peer, trip, Clock::now_ms(), carried});
}

bool Transfers::is_waiting(PeerId peer) const {
    for (const auto& [question, transfer] : _transfers)
        if (transfer.peer == peer && transfer.stage == Transfer::WAITING) return true;
    return false;
}

bool Transfers::keeps_awake() const {
    for (const auto& [question, transfer] : _transfers)
        if (transfer.stage == Transfer::WAITING) return true;
    return false;
}

void Transfers::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    for (auto& [question, transfer] : _transfers) {
        if (transfer.stage == Transfer::BACK) {
            if (!_area.director->asked().contains(question)) _transfers.erase(question);
            continue;
        }
        const std::int64_t waited_ms = now_ms - transfer.started_ms;
        if (waited_ms < TIMEOUT_MS) continue;
        Log::line("[world %s] portal transfer for %s unanswered for %d ms — restoring the entity, telling the player",
                  _area.settings.area_id, text_of(transfer.request, "entityId"), waited_ms);
        _area.director->give_up(question);
        _bring_back(transfer);
        if (!transfer.is_given_up) _tell_refused(transfer, "TIMEOUT", "");
    }
}

void Transfers::_confirm(const std::string& question, const Value& payload) {
    const bool leads_somewhere = !text_of(payload, "destAreaId").empty() && int_of(payload, "destGamePort") > 0 &&
                                 !text_of(payload, "joinGrant").empty();
    if (!leads_somewhere) return _reject(question, "NOWHERE", "");
    const Transfer* known = _transfers.find(question);
    if (!known) return;
    Transfer transfer = *known;
    _transfers.erase(question);
    if (!transfer.is_given_up) _end_others(text_of(transfer.request, "entityId"));
    if (transfer.stage == Transfer::BACK) _take_out_again(transfer);
    if (!transfer.is_given_up) _send_on(transfer, payload);
    _area.snapshots->take_soon();
}

// Whoever has tried the same door twice goes through it once.
void Transfers::_end_others(const EntityId& id) {
    for (auto& [question, transfer] : _transfers) {
        if (text_of(transfer.request, "entityId") != id || transfer.is_given_up) continue;
        _area.director->give_up(question);
        if (transfer.stage == Transfer::WAITING) _bring_back(transfer);
        _transfers.erase(question);
    }
}

void Transfers::_take_out_again(Transfer& transfer) {
    if (!transfer.is_given_up) {
        const Peer* driver = _area.channel->driver_of(transfer.back.front());
        transfer.peer = driver ? driver->id : 0;
        _area.arms->empty(text_of(transfer.request, "accountId"));
    }
    for (const EntityId& id : transfer.back) _area.remove(id);
}

void Transfers::_send_on(const Transfer& transfer, const Value& payload) {
    const AccountId& account = text_of(transfer.request, "accountId");
    Peer* peer = _area.channel->peers.find(transfer.peer);
    // The player can have come in again meanwhile, on another connection and with another body.
    if (const ComplexItem* other = _area.body_of(account)) {
        if (Peer* driver = _area.channel->driver_of(other->id)) peer = driver;
        _area.remove(other->id);
    }
    if (!peer || peer->account.id != account) return;
    Value result = Value::object({{"entityId", payload["entityId"]},
                                  {"destAreaId", payload["destAreaId"]},
                                  {"destGamePort", int_of(payload, "destGamePort")},
                                  {"joinGrant", payload["joinGrant"]}});
    if (!transfer.trip.reason.empty()) result.set("reason", transfer.trip.reason);
    const bool is_house = transfer.trip.door && transfer.trip.door->house_site;
    if (is_house || flag_of(payload, "interior")) result.set("interior", true);
    _area.outbox.to_peer(*peer, "portal_result", result);
    _area.channel->leave_body(*peer);
    peer->hang_up_ms = Clock::now_ms() + PlayerChannel::HANG_UP_GRACE_MS;
}

void Transfers::_reject(const std::string& question, const std::string& reason, const std::string& said) {
    const Transfer* known = _transfers.find(question);
    if (!known) return;
    Transfer transfer = *known;
    _transfers.erase(question);
    if (transfer.stage == Transfer::BACK) return;
    _bring_back(transfer);
    if (!transfer.is_given_up) _tell_refused(transfer, reason, said);
}

// As it stands here if the other side doesn't open.
Value Transfers::_state_here(const Transfer& transfer) const {
    Value state = transfer.request["entityState"];
    const auto& from = transfer.trip.from;
    if (!from || !_area.grid.is_walkable(*from)) return state;
    state.set("x", from->x);
    state.set("y", from->y);
    return state;
}

void Transfers::_bring_back(Transfer& transfer) {
    transfer.stage = Transfer::BACK;
    if (!transfer.is_given_up) _bring_body_back(transfer);
    for (const Value& companion : transfer.request["companions"].items())
        transfer.back.push_back(bring_in(_area, EntityFactory::from_dict(companion), companion).id);
}

void Transfers::_bring_body_back(Transfer& transfer) {
    ComplexItem body = EntityFactory::from_dict(_state_here(transfer));
    drop_others(body.account_id, "");
    Peer* peer = _area.channel->peers.find(transfer.peer);
    if (peer && (peer->is_bound() || peer->account.id != body.account_id)) peer = nullptr;
    if (!peer && body.away_at_unix_ms == 0 && !body.account_id.empty()) body.away_at_unix_ms = Clock::wall_ms();

    body.cell_slot = _area.occupied_cells().take(body.grid_position, body.cell_slot, Kinds::row(body.kind).big);
    ComplexItem& placed = bring_in(_area, std::move(body), transfer.request["entityState"]);
    transfer.back.push_back(placed.id);
    _area.health->heal_within(placed, DeathRules::HEAL_EVERY_MS);
    _area.villagers->arrived(placed);
    if (transfer.carried) _area.arms->fill(placed.account_id, *transfer.carried);
    if (peer) peer->body = placed.id;
}

void Transfers::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* grant) {
    // Whoever was on the way took no room: something can stand there by now.
    if (_awaited.erase(body.id)) body.grid_position = _area.waking->free_cell_for(body);
    if (!grant) return;
    for (auto& [question, transfer] : _transfers)
        if (text_of(transfer.request, "accountId") == body.account_id) transfer.carried.reset();
}

void Transfers::save_waiting(JsonWriter& entities) const {
    for (const auto& [question, transfer] : _transfers) {
        if (transfer.stage == Transfer::BACK) continue;
        if (!transfer.is_given_up) entities.value(_state_here(transfer));
        for (const Value& companion : transfer.request["companions"].items()) entities.value(companion);
    }
}

void Transfers::_tell_refused(const Transfer& transfer, const std::string& reason, const std::string& said) {
    ComplexItem& body = *_area.find(transfer.back.front());
    const std::string& area_id = _area.settings.area_id;
    if (transfer.trip.door && transfer.trip.door->house_site) {
        const Cell& house = *transfer.trip.door->house_site;
        Log::line("[world %s] %s may not go into the house at %d,%d (%s)", area_id, body.id, house.x, house.y, reason);
        Value refusal = spot(house);
        refusal.set("reason", reason);
        _area.outbox.to_driver_of(body.id, "house_refused", refusal);
        return;
    }
    if (!transfer.trip.reason.empty() && !body.account_id.empty()) {
        const bool died = transfer.trip.reason == "death";
        if (died) body.hp = body.hp_max;
        Log::line("[world %s] the trip home for %s was refused (%s) — up again here", area_id, body.id, reason);
        return _area.waking->stand_up_here(body, died ? Rise::YES : Rise::NO);
    }
    if (!body.is_alive()) return _area.waking->wake(body);  // it was called away in the middle of a death
    const Cell& at = body.grid_position;
    Log::line("[world %s] portal refused for %s (%s) — put back at %d,%d", area_id, body.id, reason, at.x, at.y);
    _area.outbox.to_driver_of(body.id, "portal_blocked",
                              Value::object({{"entityId", body.id},
                                             {"x", at.x},
                                             {"y", at.y},
                                             {"layer", at.layer},
                                             {"slot", body.cell_slot},
                                             {"reason", reason},
                                             {"message", sentence_for(reason, said)}}));
}

// A pet can have set out again meanwhile.
bool Transfers::_was_sent_twice(const Value& entity) const {
    for (const auto& [id, sent] : _companions)
        if (sent == entity) return true;
    const auto is_it = [&](const Value& companion) {
        return text_of(companion, "entityId") == text_of(entity, "entityId") &&
               text_of(companion, "ownerAccountId") == text_of(entity, "ownerAccountId");
    };
    for (const auto& [question, transfer] : _transfers)
        if (std::ranges::any_of(transfer.request["companions"].items(), is_it)) return true;
    return false;
}

void Transfers::_arrive(const Value& payload) {
    const Value& entity = payload["entity"];
    if (!entity.is_object()) return;
    if (_was_sent_twice(entity)) return _acknowledge(entity);
    ComplexItem thing = EntityFactory::from_dict(entity);
    const EntityId asked_id = thing.id;
    const std::string& area_id = _area.settings.area_id;
    const bool is_body = !thing.account_id.empty();
    if (!_area.grid.in_bounds(thing.grid_position)) thing.grid_position = _area.entry_cell();
    const Cell portal = thing.grid_position;
    const bool arrives_beside = flag_of(payload, "arriveBeside") || flag_of(entity, "arriveBeside");
    if (arrives_beside) _step_aside(thing);
    thing.grid_position = _area.waking->free_cell_for(thing);
    if (is_body) {
        const int replaced = drop_others(thing.account_id, "");
        if (replaced > 0)
            Log::line("[world %s] arrival of %s replaced %d stale body/bodies for the same account", area_id, thing.id,
                      replaced);
        if (thing.away_at_unix_ms == 0) thing.away_at_unix_ms = Clock::wall_ms();  // until its player says hello
    }
    thing.cell_slot = _area.arrivals->slot_for(thing);
    ComplexItem& placed = bring_in(_area, std::move(thing), entity);
    const Way ahead = NpcRules::heading(portal, placed.grid_position);
    if (arrives_beside && ahead != Way::NONE) _area.doings[placed.id].facing = ahead;
    if (is_body)
        _awaited[placed.id] = true;
    else
        _companions[placed.id] = entity;
    if (placed.id != asked_id)
        Log::line("[world %s] arrival %s renamed %s — the id was taken here", area_id, asked_id, placed.id);
    Log::line("[world %s] portal arrival: %s placed at %d,%d (spot %d)", area_id, placed.id, placed.grid_position.x,
              placed.grid_position.y, placed.cell_slot);
    _area.villagers->arrived(placed);
    _area.snapshots->take_soon();
    _acknowledge(entity);
}

// From the portal that it comes through, or it would go straight back.
void Transfers::_step_aside(ComplexItem& thing) const {
    const Cell portal = thing.grid_position;
    const Cell cell = LandRules::beside_cell(_area.grid, portal, _area.land_portals->spots_on(portal.layer));
    if (cell == portal) return;
    thing.grid_position = cell;
    Log::line("[world %s] %s arrives beside the portal at %d,%d: %d,%d", _area.settings.area_id, thing.id, portal.x,
              portal.y, cell.x, cell.y);
}

void Transfers::_acknowledge(const Value& entity) {
    _area.outbox.acknowledge("hydrate_entity_ack", Value::object({{"entityId", text_of(entity, "entityId")}}));
}

void Transfers::forget(const AccountId& account) {
    for (auto& [question, transfer] : _transfers) {
        if (text_of(transfer.request, "accountId") != account) continue;
        transfer.is_given_up = true;
        transfer.peer = 0;
        std::erase(transfer.back, text_of(transfer.request, "entityId"));
        if (transfer.request["companions"].size() > 0) continue;
        _area.director->give_up(question);
        _transfers.erase(question);
    }
}

int Transfers::drop_others(const AccountId& account, const EntityId& keep) {
    if (account.empty()) return 0;
    int dropped = 0;
    for (const auto& [id, body] : _area.entities) {
        if (body.account_id != account || id == keep) continue;
        Peer* peer = _area.channel->driver_of(id);
        _area.remove(id);
        ++dropped;
        if (!peer) continue;
        Log::line("[world %s] peer %d unbound: its body %s was replaced by %s", _area.settings.area_id, peer->id, id,
                  keep.empty() ? "a newer one" : keep);
        _area.outbox.refuse(*peer, "REHELLO", "this account's body was replaced — say hello again");
    }
    return dropped;
}
