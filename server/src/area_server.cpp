#include "server/area_server.h"

#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "core/owned_making.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/bystanders.h"
#include "server/bodies/dying.h"
#include "server/bodies/flight.h"
#include "server/bodies/forms.h"
#include "server/bodies/health.h"
#include "server/bodies/intents.h"
#include "server/bodies/looks.h"
#include "server/bodies/resting.h"
#include "server/bodies/steps.h"
#include "server/bodies/waking.h"
#include "server/bodies/ways_out.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/creatures.h"
#include "server/creatures/herd.h"
#include "server/creatures/load_population.h"
#include "server/creatures/prey_list.h"
#include "server/creatures/spawn_points.h"
#include "server/creatures/swimmers.h"
#include "server/door/doors.h"
#include "server/door/evictions.h"
#include "server/door/hidden_doors.h"
#include "server/door/join_desk.h"
#include "server/door/player_channel.h"
#include "server/door/tag_doors.h"
#include "server/door/transfers.h"
#include "server/ground/live_ground.h"
#include "server/ground/settling.h"
#include "server/homes/house_doors.h"
#include "server/homes/houses.h"
#include "server/homes/land_portals.h"
#include "server/homes/removals.h"
#include "server/people/villager_brain.h"
#include "server/people/watchers.h"
#include "server/realm/closing.h"
#include "server/realm/control_link.h"
#include "server/realm/player_news.h"
#include "server/realm/presence.h"
#include "server/realm/realm_news.h"
#include "server/realm/recipe_choices.h"
#include "server/realm/sign_quests.h"
#include "server/realm/snapshots.h"
#include "server/realm/talks.h"
#include "server/realm/world_state.h"
#include "server/rounds/arenas.h"
#include "server/rounds/combat.h"
#include "server/rounds/dens.h"
#include "server/rounds/game_round.h"
#include "server/rounds/made_in_rings.h"
#include "server/rounds/melee.h"
#include "server/rounds/reward.h"
#include "server/rounds/tag_game.h"
#include "server/rounds/towers.h"
#include "server/sky/night_lights.h"
#include "server/sky/realm_sky.h"
#include "server/sky/sky_falls.h"
#include "server/spells/arms_casts.h"
#include "server/spells/battle_casts.h"
#include "server/spells/body_statuses.h"
#include "server/spells/brew_results.h"
#include "server/spells/brewed_spells.h"
#include "server/spells/cauldrons.h"
#include "server/spells/form_casts.h"
#include "server/spells/ground_casts.h"
#include "server/spells/payments.h"
#include "server/spells/scrolls.h"
#include "server/spells/shots.h"
#include "server/spells/spell_desk.h"
#include "server/spells/thing_casts.h"
#include "server/things/arms.h"
#include "server/things/bag_spills.h"
#include "server/things/carry_requests.h"
#include "server/things/carryables.h"
#include "server/things/chests.h"
#include "server/things/drops.h"
#include "server/things/floats.h"
#include "server/things/gathering.h"
#include "server/things/ground_items.h"
#include "server/things/growing.h"
#include "server/things/held_creatures.h"
#include "server/things/picking_up.h"
#include "server/things/placements.h"
#include "server/things/putting_down.h"
#include "server/things/shedding.h"
#include "server/things/wet_piles.h"
#include "server/tick_report.h"
#include "server/view/broadcaster.h"

struct AreaServer::Unnamed : OwnedUnnamed<AreaServer, HiddenDoors, Looks, Removals, PickingUp, Evictions, PlayerNews> {
    using OwnedUnnamed::OwnedUnnamed;
};

KeptByEntity::KeptByEntity(AreaServer& area) { area.tables.push_back(this); }

AreaServer::AreaServer(Lines with, const PoolHost* pool) : lines(std::move(with)), _pool(pool) {
    _hear_pool_messages();
}

AreaServer::~AreaServer() = default;

void AreaServer::configure(const AreaSettings& with) {
    settings = with;
    report->begin();
    Log::line(
        "[world %s] starting: game_port=%d control_url=%s snapshot_interval_ms=%d map=%s interest_radius=%d "
        "max_peers=%d creature_interval_ticks=%d pathfind_budget_usec=%d tick_stats_sec=%d",
        settings.area_id, settings.game_port, settings.control_url, settings.snapshot_interval_ms, settings.map,
        settings.interest_radius, settings.max_peers, settings.creature_interval_ticks, settings.pathfind_budget_us,
        settings.tick_stats_sec);

    const std::optional<Value> saved = WorldState::read_file(settings.area_id, settings.hydrate_path);
    if (!saved || !WorldState::hydrate(*this, *saved)) return finish(1, "hydrate");
    LoadPopulation::settle(*this);
    if (!broadcaster->can_welcome()) return finish(1, "size");

    if (settings.game_port <= 0)
        Log::line("[world %s] nobody can come in: there is no --game-port", settings.area_id);
    else if (!channel->open(settings.game_port))
        return finish(1, "port");
    if (settings.standalone())
        Log::line("[world %s] standalone mode (no control-url) — director/snapshots disabled", settings.area_id);
    else
        director->open();
}

// A message can end the area in the middle of a tick: nothing runs after that.
template <class Step>
void AreaServer::_run(const char* name, Step&& step) {
    if (_finished) return;
    bystanders->look_again();
    report->timed(name, std::forward<Step>(step));
}

void AreaServer::tick(std::int64_t elapsed_us) {
    if (_finished) return;
    if (_frozen && _pool) {
        constexpr std::int64_t JITTER_US = 100;
        _slept_us += elapsed_us;
        if (_slept_us + JITTER_US < 1'000'000 / FROZEN_HZ) return;
        elapsed_us = std::exchange(_slept_us, 0);
    }
    const std::int64_t start_us = Clock::now_us();
    ++ticks;
    const auto readable = entities.keep_erased();  // whoever leaves now is let go when this walk ends

    _run("net_in", [&] { channel->poll(); });
    _run("sweeps", [&] {
        channel->sweep();
        transfers->sweep();
        carry_requests->sweep();
        arms_casts->sweep();
        payments->sweep();
        house_doors->watch();
        broadcaster->report_peers(elapsed_us);
        closing->tick();
    });
    if (!_finished) _decide_freeze();
    if (!_sealed) _run("round", [&] { game_round->tick(Clock::now_ms()); });
    if (!_frozen && !_sealed) _tick_awake(elapsed_us);
    if (!_sealed) _run("ground", [&] { growing->tick(elapsed_us); });
    if (!settings.standalone()) {
        _run("control", [&] { director->poll(elapsed_us); });
        _run("control", [&] { snapshots->tick(elapsed_us); });
        _run("control", [&] { presence->tick(elapsed_us); });
    }
    _run("broadcast", [&] { broadcaster->tick(elapsed_us); });
    _run("grants", [&] { join_desk->tick(elapsed_us); });
    if (!_finished) report->end_tick(Clock::now_us() - start_us, elapsed_us);
}

// What time moves here, in its order.
void AreaServer::_tick_awake(std::int64_t elapsed_us) {
    _run("intents", [&] { intents->apply(); });
    _run("creatures", [&] {
        creatures->tick();
        spawn_points->tick(elapsed_us);
    });
    _run("villagers", [&] {
        villagers->tick();
        watchers->tick();
    });
    _run("combat", [&] { combat->tick(); });
    _run("battle", [&] {
        const std::int64_t now_ms = Clock::now_ms();
        shots->fly(now_ms);
        statuses->expire(now_ms);
        held_creatures->dry_out(now_ms);
    });
    _run("cauldrons", [&] { cauldrons->tick(); });
    _run("floats", [&] {
        floats->drift();
        settling->tick();
    });
    _run("wet", [&] { wet_piles->sink_due(); });
    _run("dying", [&] {
        bag_spills->fall();
        health->tick();
        dying->advance();
    });
    _run("arena", [&] { arenas->tick(); });
    _run("tag", [&] { tag_game->tick(elapsed_us); });
    _run("spawn", [&] { dens->tick(elapsed_us); });
    _run("sky", [&] { realm_sky->tick(elapsed_us); });
}

void AreaServer::finish(int code, std::string_view reason) {
    if (_finished) return;
    _finished = true;
    _finish_reason = reason;
    finished(code);
}

void AreaServer::_decide_freeze() {
    bool idle = settings.freeze_when_empty && channel->peers.empty();
    for (const Feature* feature : features) idle = idle && !feature->keeps_awake();
    if (!idle) return wake("someone is here or coming");
    if (_frozen) return;
    _frozen = true;
    _slept_us = 0;
    if (_pool)
        Log::line("[world %s] frozen: nobody here and nobody coming — this Area ticks at %d Hz inside its pool",
                  settings.area_id, FROZEN_HZ);
    else
        Log::line("[world %s] frozen: nobody here and nobody coming — %d fps / %d Hz until someone is",
                  settings.area_id, FROZEN_HZ, FROZEN_HZ);
    freeze_changed();
}

void AreaServer::wake(std::string_view reason) {
    if (!_frozen) return;
    _frozen = false;
    if (_pool)
        Log::line("[world %s] awake (%s) — inside its pool", settings.area_id, reason);
    else
        Log::line("[world %s] awake (%s) — %d fps / %d Hz", settings.area_id, reason, AWAKE_HZ, AWAKE_HZ);
    freeze_changed();
}

void AreaServer::_hear_pool_messages() {
    from_director.on("area_spawn", [this](const Value& payload) {
        if (_pool) return spawn_requested(payload);
        Log::warning("[world %s] area_spawn for %s, but this Area is not in a pool — ignored", settings.area_id,
                     text_of(payload, "areaId"));
    });
    from_director.on("pool_drop", [this](const Value& payload) {
        if (_pool) return drop_requested(payload);
        Log::warning("[world %s] pool_drop for %s, but this Area is not in a pool — ignored", settings.area_id,
                     text_of(payload, "areaId"));
    });
}

ComplexItem& AreaServer::add(ComplexItem thing) {
    if (thing.id.empty() || entities.contains(thing.id)) thing.id = free_id(thing.kind);
    const EntityId id = thing.id;
    ComplexItem& added = entities.set(id, std::move(thing));
    if (!added.account_id.empty()) _bodies[added.account_id] = id;
    stand(added);
    ++comings;
    return added;
}

EntityId AreaServer::free_id(std::string_view stem) {
    EntityId id;
    do id = Text::format("%s-%d", stem, ++_last_number);
    while (entities.contains(id));
    return id;
}

void AreaServer::remove(EntityId id) {
    const auto readable = entities.keep_erased();
    const ComplexItem* thing = entities.find(id);
    if (!thing) return;
    entities.erase(id);
    const auto body = _bodies.find(thing->account_id);
    if (body != _bodies.end() && body->second == id) _bodies.erase(body);
    unstand(*thing);
    ++comings;
    flow_fields.remove_target(Creatures::road_to(id));
    for (Feature* feature : features) feature->entity_gone(*thing);
    if (Peer* peer = channel->driver_of(id)) peer->body.clear();
    for (KeptByEntity* table : tables) table->forget(id);
}

ComplexItem& AreaServer::rename(ComplexItem& body, const EntityId& id) {
    const auto readable = entities.keep_erased();
    const EntityId old_id = body.id;
    if (id == old_id) return body;
    remove(id);
    ++comings;
    entities.erase(old_id);
    ComplexItem& renamed = entities.set(id, body);
    renamed.id = id;
    if (!renamed.account_id.empty()) _bodies[renamed.account_id] = id;
    for (KeptByEntity* table : tables) table->move_along(old_id, id);
    if (Peer* peer = channel->driver_of(old_id)) peer->body = id;
    return renamed;
}

ComplexItem* AreaServer::body_of(const Peer& peer) { return peer.is_bound() ? entities.find(peer.body) : nullptr; }

ComplexItem* AreaServer::body_of(const AccountId& account) {
    return const_cast<ComplexItem*>(std::as_const(*this).body_of(account));
}

const ComplexItem* AreaServer::body_of(const AccountId& account) const {
    const auto body = _bodies.find(account);
    return body == _bodies.end() ? nullptr : entities.find(body->second);
}

const Doing& AreaServer::doing(const EntityId& body) const {
    static const Doing NOTHING;
    const Doing* found = doings.find(body);
    return found ? *found : NOTHING;
}

Occupancy AreaServer::occupied_cells() {
    Occupancy taken;
    for (auto& [id, body] : entities) {
        const KindRow& kind = Kinds::row(body.kind);
        const Doing& now = doing(id);
        if (!is_present(body) || kind.flat || now.flight_level || now.afloat) continue;
        body.cell_slot = taken.take(body.grid_position, body.cell_slot, kind.big);
        if (!kind.big || kind.footprint == Footprint{1, 1}) continue;
        for (const Cell& cell : PlacementRules::cells_under(body))
            if (!cell.same_spot(body.grid_position)) taken.take_whole(cell);
    }
    return taken;
}

void AreaServer::stand(const ComplexItem& thing) {
    const KindRow& kind = Kinds::row(thing.kind);
    if (doing(thing.id).afloat || (!thing.blocks && (thing.is_living() || !kind.big))) return;
    const std::vector<Cell> cells = PlacementRules::cells_under(thing);
    if (thing.blocks) close_cells(cells, kind.jump_over);
    ground_items->make_way(cells);
}

void AreaServer::unstand(const ComplexItem& thing) {
    if (thing.blocks) open_cells(PlacementRules::cells_under(thing), Kinds::row(thing.kind).jump_over);
}

void AreaServer::close_cells(const std::vector<Cell>& cells, bool low) {
    if (_closed.close(grid, cells, low)) flow_fields.recompute_all();
}

void AreaServer::open_cells(const std::vector<Cell>& cells, bool low) {
    if (_closed.open(grid, cells, low)) flow_fields.recompute_all();
}

const Region* AreaServer::region_at(const Cell& cell) const {
    const int index = RegionRules::index_at(regions, cell);
    return index < 0 ? nullptr : &regions[static_cast<std::size_t>(index)];
}

std::vector<Cell> AreaServer::ways_in(int layer) const {
    std::vector<Cell> ways = {Spot(entry_cell()).on(layer)};
    for (const Cell& landing : landings)
        if (landing.layer == layer) ways.push_back(landing);
    return ways;
}
