#include "server/creatures/beginnings.h"

#include "core/log.h"
#include "creatures/minds.h"
#include "rules/creatures/hunt_rules.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/creatures/hunters.h"
#include "server/creatures/swimmers.h"
#include "server/things/placements.h"
#include "server/things/shedding.h"

void Beginnings::place(ComplexItem& creature) {
    const KindRow& kind = Kinds::row(creature.kind);
    if (kind.family != Family::CREATURE || kind.stays_put()) return;
    if (kind.aquatic) return _area.swimmers->begin(creature);
    if (kind.roams.is_object()) return roam(creature);
    if (_would_hunt(creature, "placed")) return;
    const Cell& home = creature.grid_position;
    _area.creatures->give_mind(creature, kind.guards                ? Minds::guarding(_area, *kind.guards, home)
                                         : kind.brewer              ? Minds::brewing(_area, creature)
                                         : kind.potters.is_object() ? Minds::pottering(_area, creature)
                                         : kind.wander_radius > 0   ? Minds::wandering(_area, home)
                                                                    : Minds::walking(_area, creature));
}

void Beginnings::let_out(ComplexItem& creature, const ComplexItem& den) {
    const KindRow& kind = Kinds::row(creature.kind);
    const Value& own = _area.placements->own(den.id);
    const auto aggro = ProwlRules::aggro_of(own.has("prowl") ? own["prowl"] : Kinds::row(den.kind).prowl);
    const auto begin = [&](std::unique_ptr<Mind> mind) { _area.creatures->give_mind(creature, std::move(mind)); };
    if (kind.aquatic) return _area.swimmers->begin(creature);
    if (aggro) return begin(Minds::prowling(_area, *aggro));
    if (kind.guards) return begin(Minds::guarding(_area, *kind.guards, den.grid_position));
    if (kind.roams.is_object()) return roam(creature);
    if (kind.stays_put() || _would_hunt(creature, "spawned")) return;
    begin(kind.wander_radius > 0 ? Minds::wandering(_area, den.grid_position) : Minds::walking(_area, creature));
}

void Beginnings::accompany(ComplexItem& creature, const ComplexItem& leader) {
    _area.creatures->give_mind(creature, Minds::companion_of(_area, leader.id));
}

void Beginnings::belong(ComplexItem& creature) {
    constexpr int RESIDENT_AGGRO = 5;
    const KindRow& kind = Kinds::row(creature.kind);
    if (kind.family != Family::CREATURE) return;
    if (kind.aquatic) return _area.swimmers->begin(creature);
    const bool bites = creature.attack > 0;
    std::unique_ptr<Mind> mind;
    if (creature.is_pet)
        mind = Minds::pet_of(_area, creature.owner_account_id);
    else if (!LandRules::is_resident(_area.config.land_of, creature))
        mind = Minds::drifting(_area);
    else if (kind.roams.is_object() && !bites)
        mind = Minds::roaming(_area, creature, Minds::Lives::ON_A_LAND);
    else
        mind = Minds::prowling(_area, RESIDENT_AGGRO, bites ? Minds::Hunts::VISITORS : Minds::Hunts::NOBODY);
    _area.creatures->give_mind(creature, std::move(mind));
}

void Beginnings::roam(ComplexItem& creature, const std::optional<Cell>& first_goal) {
    _area.creatures->give_mind(creature, Minds::roaming(_area, creature, Minds::Lives::WILD, first_goal));
    _area.shedding->follow(creature);
}

void Beginnings::wake_wild() {
    int woken = 0;
    for (auto& [id, creature] : _area.entities) {
        if (!creature.account_id.empty() || !creature.owner_account_id.empty() || !creature.is_alive()) continue;
        if (Kinds::row(creature.kind).family != Family::CREATURE || _area.creatures->has_mind(id)) continue;
        const ComplexItem* den = nullptr;
        const auto away = [&](const ComplexItem& thing) {
            return chebyshev(thing.grid_position, creature.grid_position);
        };
        for (const auto& [den_id, thing] : _area.entities)
            if (Kinds::row(thing.kind).spawns == creature.kind && (!den || away(thing) < away(*den))) den = &thing;
        if (!den) continue;
        let_out(creature, *den);
        woken += _area.creatures->has_mind(id);
    }
    if (woken > 0) Log::line("[world %s] %d wild creature(s) prowl again", _area.settings.area_id, woken);
}

// In peace nobody goes after players over any distance: such a creature stands, and the log says why, once for its
// kind.
bool Beginnings::_would_hunt(const ComplexItem& creature, std::string_view how) {
    constexpr std::string_view ON_PURPOSE = "creature";
    if (_area.config.mini_game || creature.kind == ON_PURPOSE || !Hunters::hunts_players(creature)) return false;
    if (_refused.insert(creature.kind).second)
        Log::line(
            "[world %s] %s %s (%s) would hunt players outside a mini-game — it stands instead. Give the kind targets, "
            "wanderRadius, follows, seated or standing (kinds).",
            _area.settings.area_id, how, creature.id, creature.kind);
    return true;
}
