#include "server/rounds/combat.h"

#include "core/clock.h"
#include "server/area_server.h"
#include "server/rounds/game_round.h"
#include "server/rounds/healers.h"
#include "server/rounds/melee.h"
#include "server/rounds/towers.h"
#include "server/spells/hits.h"

void Combat::tick() {
    const std::int64_t now_ms = Clock::now_ms();
    if (_area.game_round->rests()) return;
    _area.towers->strike(now_ms);
    Healers::mend(_area, now_ms);
    if (_area.config.harm) _area.melee->strike(now_ms);
}

bool Combat::is_ready(const EntityId& body, std::int64_t now_ms) const {
    const std::int64_t* ready_ms = _ready_ms.find(body);
    return !ready_ms || now_ms >= *ready_ms;
}

void Combat::wait(const EntityId& body, double seconds, std::int64_t now_ms) {
    _ready_ms.set(body, now_ms + Clock::ms_of(seconds));
}

void Combat::tell_bolt(const EntityId& from, std::string_view type, const Hit& hit, double scale) {
    Value bolt = Value::object({{"from", from}, {"to", hit.body}, {"damage", hit.damage.value_or(0)}, {"type", type}});
    if (hit.matchup != Spells::Matchup::NONE)
        bolt.set("matchup", hit.matchup == Spells::Matchup::STRONG ? "strong" : "weak");
    if (scale != 1) bolt.set("scale", scale);
    if (hit.healed) bolt.set("healed", *hit.healed);
    if (!hit.status.empty()) bolt.set("status", hit.status);
    _area.outbox.to_all("bolt", bolt);
}
