#include "server/bodies/dying.h"

#include "core/clock.h"
#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/resting.h"
#include "server/bodies/waking.h"
#include "server/door/player_channel.h"
#include "server/rounds/arenas.h"
#include "server/spells/body_statuses.h"
#include "server/spells/cauldrons.h"
#include "server/things/bag_spills.h"
#include "server/things/carry_requests.h"
#include "server/things/chests.h"
#include "server/things/putting_down.h"

void Dying::die(ComplexItem& body, std::string_view cause) {
    Doing& doing = _area.doings[body.id];
    if (doing.dying) return;
    _area.resting->get_up(body);
    body.hp = 0;
    doing.dying = true;
    _area.statuses->end_all(body);
    doing.flight_level.reset();
    const std::string death = _area.outbox.next_id();
    _deaths.set(body.id, {Clock::now_ms(), death, _area.settings.standalone()});
    _area.health->forget(body.id);
    _area.cauldrons->close_for(body.id, "died");
    if (const Peer* driver = _area.channel->driver_of(body.id)) _area.chests->close_for(driver->id);

    _area.outbox.to_all("player_died", _notice(body, cause));
    Log::line("[world %s] %s died at %d,%d (%s%s)", _area.settings.area_id, body.id, body.grid_position.x,
              body.grid_position.y, cause, _area.grid.is_lava(body.grid_position) ? ", in lava" : "");
    _area.putting_down->drop_at_death(body);
    if (!_area.settings.standalone()) _area.bag_spills->ask(body, death);
    _area.arenas->has_died(body);
}

Value Dying::_notice(const ComplexItem& body, std::string_view cause) const {
    const Cell& cell = body.grid_position;
    return Value::object({{"entityId", body.id},
                          {"x", cell.x},
                          {"y", cell.y},
                          {"layer", cell.layer},
                          {"inLava", _area.grid.is_lava(cell)},
                          {"cause", cause}});
}

// Its player has come back in the middle of it.
void Dying::welcomed(Peer& peer, ComplexItem& body) {
    if (_deaths.contains(body.id)) _area.outbox.to_peer(peer, "player_died", _notice(body, ""));
}

void Dying::bag_is_spilled(const EntityId& body, const std::string& death) {
    Death* known = _deaths.find(body);
    if (known && known->id == death) known->spilled = true;
}

void Dying::advance() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, death] : _deaths) {
        ComplexItem& body = *_area.find(id);
        const std::int64_t waited_ms = now_ms - death.at_ms;
        const bool is_settled = death.spilled && !_area.carry_requests->is_waiting(body.account_id);
        if (waited_ms < (is_settled ? DeathRules::HOME_AFTER_MS : DeathRules::HOME_WAIT_MAX_MS)) continue;
        _deaths.erase(id);
        _area.doings[id].dying = false;
        _area.waking->wake(body);
    }
}
