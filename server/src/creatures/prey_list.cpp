#include "server/creatures/prey_list.h"

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/door/peer.h"
#include "server/people/villager_brain.h"

// Players and towers. A pet is none, but one that taunts takes its owner's place.
const std::vector<Prey>& PreyList::now() {
    if (_tick == _area.ticks) return _prey;
    _tick = _area.ticks;
    _prey.clear();
    std::unordered_map<AccountId, PetRules::Taunter> taunters;
    for (const auto& [id, thing] : _area.entities) {
        const KindRow& kind = Kinds::row(thing.kind);
        const bool is_player = !thing.account_id.empty(), taunts = thing.is_pet && kind.taunts > 0;
        if (!is_player && !taunts && kind.family != Family::TOWER) continue;
        const Doing& doing = _area.doing(id);
        if (is_player && _area.villagers->is_villager(thing.account_id)) continue;
        if (!thing.is_alive() || !AreaServer::is_present(thing) || doing.dying) continue;
        if (doing.statuses.holds(Statuses::INVISIBLE) || is_spared(id)) continue;
        if (taunts)
            taunters[thing.owner_account_id] = {id, thing.grid_position, kind.taunts};
        else
            _prey.push_back({.id = id,
                             .cell = thing.grid_position,
                             .tower = !is_player,
                             .account = thing.account_id,
                             .form = thing.form,
                             .stands_for = {}});
    }
    PetRules::stand_in(_prey, taunters);
    return _prey;
}

bool PreyList::is_spared(const EntityId& body) const {
    const std::int64_t* until_ms = _spared_until_ms.find(body);
    return until_ms && Clock::now_ms() < *until_ms;
}

void PreyList::unpack(ComplexItem& thing, const Value& /*record*/) {
    if (!thing.account_id.empty()) _new_here.set(thing.id, true);
}

void PreyList::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* /*grant*/) {
    constexpr std::int64_t SPARED_MS = 10'000;
    const bool was_away = !AreaServer::is_present(body) && !_new_here.contains(body.id);
    if (was_away) _spared_until_ms.set(body.id, Clock::now_ms() + SPARED_MS);
    _new_here.erase(body.id);
}

void PreyList::peer_gone(const Peer& peer) { _new_here.erase(peer.body); }
