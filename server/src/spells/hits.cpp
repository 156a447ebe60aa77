#include "server/spells/hits.h"

#include <algorithm>

#include "core/clock.h"
#include "rules/spells/side_effect_rules.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/kills.h"
#include "server/spells/body_statuses.h"

Value Hit::wire() const {
    Value row = Value::object({{"entityId", body}});
    if (damage) row.set("damage", *damage);
    if (soaked > 0) row.set("soaked", soaked);
    if (healed) row.set("healed", *healed);
    if (!status.empty()) row.set("status", status);
    if (data.size() > 0) {
        row.set("seconds", seconds);
        row.set("data", data);
    }
    if (died) row.set("died", true);
    if (matchup != Spells::Matchup::NONE) row.set("matchup", matchup == Spells::Matchup::STRONG ? "strong" : "weak");
    if (rebound) row.set("rebound", true);
    return row;
}

Hit Hits::hit(AreaServer& area, ComplexItem& body, const SpellEffect& effect, const Blow& blow) {
    Hit hit;
    hit.body = body.id;
    if (blow.damage > 0) {
        hit.matchup = Spells::matchup(blow.nature, body.nature);
        const int damage = Spells::nature_damage(blow.damage, blow.nature, body.nature);
        const Health::Damage done = area.health->take_damage(body, damage, blow.by);
        hit.damage = done.dealt;
        hit.soaked = done.soaked;
    }
    const int heal = static_cast<int>(Numbers::round_half_away(effect.heal.value_or(0)));
    if (heal > 0 && body.hp > 0) {
        hit.healed = std::min(heal, std::max(0, body.hp_max - body.hp));
        body.hp += *hit.healed;
    }
    if (!effect.status.empty() && body.is_alive()) {
        const double seconds = effect.seconds.value_or(0);
        hit.status = effect.status;
        hit.seconds = seconds;
        hit.data = SideEffectRules::status_data(effect);
        area.statuses->give(body, {effect.status, Clock::ms_of(seconds), effect.amount.value_or(0), hit.data});
    }
    if (!body.is_alive()) {
        hit.died = true;
        Kills::kill(area, body, blow.cause);
    }
    return hit;
}
