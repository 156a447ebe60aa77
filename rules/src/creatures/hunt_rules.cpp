/*
 * Picks whom a hunter, a guard or a pet goes for. Each pick filters the bodies by layer and
 * distance, prefers the current quarry while it still qualifies, and otherwise lets Nearest settle
 * it, so the order of the list does not matter. PetRules::stand_in rewrites the prey list so that
 * a pet takes its owner's place, and stood_in_for then maps an owner's id to that pet.
 */
#include "rules/creatures/hunt_rules.h"

#include <algorithm>

#include "rules/things/kinds.h"

namespace {

bool counts(const ProwlRules::Hunter& hunter, const Prey& prey) {
    return prey.cell.layer == hunter.at.layer && !Kinds::is_kin(prey.form, hunter.kind) &&
           !hunter.ignored.holds(prey.id, hunter.now_ms);
}

// Of those that are offered to it: the nearest, and of two the smaller id.
class Nearest {
public:
    void offer(const EntityId& id, int away) {
        // At equal distance only a smaller id replaces the held one, which keeps the pick stable
        // between calls.
        if (_id && (away != _away ? away > _away : id >= *_id)) return;
        _id = &id;
        _away = away;
    }
    EntityId id() const { return _id ? *_id : EntityId(); }

private:
    // Points at the caller's id, so whatever was offered must outlive this object.
    const EntityId* _id = nullptr;
    int _away = 0;
};

}  // namespace

bool Ignored::holds(const EntityId& id, std::int64_t now_ms) const {
    const auto until = _until_ms.find(id);
    return until != _until_ms.end() && until->second > now_ms;
}

void Ignored::add(const EntityId& id, std::int64_t now_ms) {
    // Entries that have run out are dropped on each add, so the map does not pile up old ids.
    // Adding an id again restarts its time.
    std::erase_if(_until_ms, [&](const auto& entry) { return entry.second <= now_ms; });
    _until_ms[id] = now_ms + LASTS_MS;
}

std::optional<int> ProwlRules::aggro_of(const Value& prowl) {
    if (!prowl.is_object()) return std::nullopt;
    return std::max(1, int_of<int>(prowl, "aggro", DEFAULT_AGGRO));
}

EntityId ProwlRules::pick_quarry(const Hunter& hunter, int aggro, const std::vector<Prey>& prey) {
    Nearest nearest;
    for (const Prey& body : prey) {
        if (!counts(hunter, body)) continue;
        const int away = chebyshev(hunter.at, body.cell);
        // The current quarry is kept out to aggro + LEASH, even past a nearer one, so a hunter
        // does not flicker at the edge of its range.
        if (body.id == hunter.current && away <= aggro + LEASH) return body.id;
        if (away <= aggro) nearest.offer(body.id, away);
    }
    return nearest.id();
}

EntityId GuardRules::pick_quarry(const ProwlRules::Hunter& guard, const Watch& watch, const std::vector<Prey>& prey) {
    std::vector<const Prey*> near;
    // The leash is measured from the guard's home, while aggro below is measured from where it
    // stands.
    for (const Prey& body : prey)
        if (counts(guard, body) && chebyshev(watch.home, body.cell) <= watch.leash) near.push_back(&body);
    // Towers count only when nothing else is near. This comes before the aggro test, so a body
    // outside aggro but inside the leash still rules them out.
    if (std::any_of(near.begin(), near.end(), [](const Prey* body) { return !body->tower; }))
        std::erase_if(near, [](const Prey* body) { return body->tower; });

    Nearest nearest;
    // The current quarry comes first, then the provoker, and neither needs to be within aggro.
    for (const EntityId* first : {&guard.current, &watch.provoked_by})
        for (const Prey* body : near)
            if (body->id == *first) return body->id;
    for (const Prey* body : near)
        if (const int away = chebyshev(guard.at, body->cell); away <= watch.aggro) nearest.offer(body->id, away);
    return nearest.id();
}

void PetRules::stand_in(std::vector<Prey>& prey, const std::unordered_map<AccountId, Taunter>& by_owner) {
    if (by_owner.empty()) return;
    for (Prey& body : prey) {
        const auto pet = by_owner.find(body.account);
        if (body.tower || body.account.empty() || pet == by_owner.end()) continue;
        const auto& [id, cell, cells] = pet->second;
        if (cell.layer != body.cell.layer || chebyshev(cell, body.cell) > cells) continue;
        // The new value is built in full before it is assigned, so stands_for still reads the
        // owner's id. The empty account keeps the pet from being replaced in turn.
        body = {.id = id, .cell = cell, .account = {}, .form = {}, .stands_for = body.id};
    }
}

const EntityId& PetRules::stood_in_for(const std::vector<Prey>& prey, const EntityId& id) {
    // Returns a reference into prey or to id itself, so neither may go away while it is in use. An
    // empty id is not looked up, as it would match any body with an empty stands_for.
    for (const Prey& body : prey)
        if (!id.empty() && body.stands_for == id) return body.id;
    return id;
}

EntityId PetRules::pick_fight(const Cell& owner, int leash, const std::vector<Hostile>& hostiles,
                              const EntityId& current) {
    Nearest nearest;
    for (const Hostile& hostile : hostiles) {
        // Distance is taken from the owner, so the pet's own position plays no part.
        const int away = chebyshev(owner, hostile.cell);
        if (hostile.cell.layer != owner.layer || away > leash) continue;
        if (hostile.id == current) return current;
        nearest.offer(hostile.id, away);
    }
    return leash > 0 ? nearest.id() : EntityId();
}
