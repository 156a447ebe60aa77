/*
 * Takes in what players want their bodies to do and carries it out later. _queue() checks a
 * message and puts it at the end of the body's queue; apply() takes at most one intent from each
 * queue per call and hands it to Flight or Steps. One tally of occupied cells goes through the
 * whole pass, so each body meets the places as those before it left them. Refusals carry the seq
 * of the intent, by which the client can tell which one failed.
 */
#include "server/bodies/intents.h"

#include <utility>

#include "core/clock.h"
#include "rules/bodies/move_rules.h"
#include "server/area_server.h"
#include "server/bodies/flight.h"
#include "server/bodies/steps.h"
#include "server/door/peer.h"
#include "server/door/transfers.h"

Intents::Intents(AreaServer& area) : _area(area) {
    const std::pair<const char*, Intent::What> messages[] = {{"move_intent", Intent::STEP},
                                                             {"jump_intent", Intent::JUMP},
                                                             {"fly_intent", Intent::TAKE_OFF},
                                                             {"land_intent", Intent::LAND}};
    // The dying may send these too: apply() then refuses them as DEAD, each with its seq.
    for (const auto& [type, what] : messages)
        area.from_players.on(type, {.while_dying = true, .has_own_budget = true},
                             [this, what](Peer& peer, const Value& payload) { _queue(what, peer, payload); });
}

void Intents::_queue(Intent::What what, Peer& peer, const Value& payload) {
    const std::string& id = text_of(payload, "entityId");
    const auto seq = payload["seq"].whole();
    const auto reject = [&](std::string_view reason) {
        _area.outbox.to_peer(peer, "intent_rejected",
                             Value::object({{"entityId", id}, {"reason", reason}, {"seq", seq.value_or(0)}}));
    };
    // A peer without a body may just be on its way through a portal; that is told apart from one
    // that hasn't said hello.
    if (!peer.is_bound()) {
        if (_area.transfers->is_waiting(peer.id)) return reject("PORTAL_IN_PROGRESS");
        return _area.outbox.refuse(peer, "NOT_HELLO", "send hello before move_intent");
    }
    const bool needs_direction = what == Intent::STEP || what == Intent::JUMP;
    if (!payload["entityId"].is_text() || (needs_direction && !payload["direction"].is_text()))
        return _area.outbox.refuse(peer, "INVALID_PAYLOAD", "move_intent requires entityId and direction");
    // A missing seq is allowed and counts as 0, but one that is there must be a whole number.
    if (payload.has("seq") && !seq) return _area.outbox.refuse(peer, "BAD_PAYLOAD", "move_intent seq must be a number");
    if (id != peer.body) return reject("ENTITY_NOT_OWNED");

    const std::deque<Intent>* waiting = _queues.find(id);
    // A full queue turns away the newest intent; those already waiting keep their turn.
    if (waiting && waiting->size() >= MoveRules::MOST_WAITING) return reject("TOO_FAST");
    _queues[id].push_back(
        {what, way_named(text_of(payload, "direction")), seq.value_or(0), flag_of(payload, "running")});
}

void Intents::apply() {
    if (_queues.empty()) return;
    Occupancy occupied = _area.occupied_cells();
    // The count as it was when the tally was made; a change means that the tally is out of date.
    std::int64_t comings = _area.comings;
    for (auto& [id, queue] : _queues) {
        // What the last one did can have put up a thing, or taken one away.
        if (std::exchange(comings, _area.comings) != _area.comings) occupied = _area.occupied_cells();
        const Doing& now = _area.doing(id);
        if (now.dying || is_frozen(now.statuses, Clock::now_ms())) {
            // Everything that waits is refused at once, not just the first, so nothing old is
            // carried out after the waking or the thaw.
            refuse_waiting(id, now.dying ? "DEAD" : "FROZEN");
            continue;
        }
        ComplexItem& body = *_area.find(id);
        // A copy, since pop_front() destroys the one in the queue.
        const Intent intent = queue.front();
        // A step that can't be taken yet is put back at the front, so it is tried again on the
        // next call and the order holds.
        queue.pop_front();
        if (intent.what == Intent::TAKE_OFF || intent.what == Intent::LAND)
            _area.flight->apply(body, intent, occupied);
        else if (!_area.steps->take(body, intent, occupied))
            queue.push_front(intent);
        // front() above needs a queue with something in it, so an empty one isn't kept.
        if (queue.empty()) _queues.erase(id);
    }
}

void Intents::refuse(const EntityId& body, std::int64_t seq, std::string_view reason, std::string_view message) {
    Value answer = Value::object({{"entityId", body}, {"reason", reason}, {"seq", seq}});
    if (!message.empty()) answer.set("message", message);
    _area.outbox.to_driver_of(body, "intent_rejected", answer);
}

// Answers each waiting intent in the order they came, then drops the queue.
void Intents::refuse_waiting(const EntityId& body, std::string_view reason) {
    const std::deque<Intent>* queue = _queues.find(body);
    if (!queue) return;
    for (const Intent& intent : *queue) refuse(body, intent.seq, reason);
    _queues.erase(body);
}
