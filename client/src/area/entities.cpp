#include "client/area/entities.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>

#include "client/area/arrival.h"
#include "client/area/body_statuses.h"
#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "client/area/person_row.h"
#include "client/area/rafts.h"
#include "client/area/signs.h"
#include "client/area/world_scene.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/thing_node.h"
#include "client/client_main.h"
#include "client/models/models.h"
#include "client/models/tower_looks.h"
#include "core/lists.h"
#include "rules/rounds/mini_game.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "told_cell.h"

namespace {

bool has_place(const Value& row) {
    return row["entityId"].is_text() && !row["entityId"].as_text().empty() && row["x"].is_number() &&
           row["y"].is_number();
}

}  // namespace

std::vector<Cell> Entity::cells() const { return PlacementRules::cells_facing(look.kind, cell, look.facing); }

bool Entity::is_thing() const { return kind->family != Family::CREATURE; }

Entities::Entities(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("area_update", [this](const Value& payload) { _handle_area_update(payload); });
    messages.on("placed_spawned", [this](const Value& payload) { _take_placed_rows(payload["entities"]); });
    messages.on("placed_removed", [this](const Value& payload) { _handle_placed_removed(payload); });
    messages.on("entity_died", [this](const Value& payload) {
        const EntityId& id = text_of(payload, "entityId");
        if (id == _client.me.id) return;
        remove(id, true);
        _client.footing->deal_slots();
    });
    messages.on("entity_jumped", [this](const Value& payload) { _handle_jumped(payload); });
    messages.on("entity_fell", [this](const Value& payload) { _handle_fell(payload); });
}

EntityNode* Entities::node_of(const EntityId& id) const {
    if (id == _client.me.id) return _client.body->node();
    const Entity* const entity = all.find(id);
    return entity ? entity->node.get() : nullptr;
}

// The news of a death comes before that of the blow.
EntityNode* Entities::seen(const EntityId& id) const {
    if (EntityNode* const node = node_of(id)) return node;
    const auto ending = std::find_if(_ending.begin(), _ending.end(),
                                     [&](const Handle<EntityNode>& node) { return node && node->entity_id == id; });
    return ending == _ending.end() ? nullptr : ending->get();
}

void Entities::area_forgotten() {
    all.clear();  // their nodes leave with the ground that they stand on
    _sets.clear();
    _client.footing->deal_slots();
    _updates = 0;
}

// --- What the area tells ---

void Entities::_handle_area_update(const Value& payload) {
    const int update = _updates + 1;
    for (const Value& row : payload["entities"].items()) {
        _take_row(row);
        if (Entity* const told = all.find(text_of(row, "entityId"))) told->seen_in = update;
    }
    _updates = update;
    for (auto& [id, entity] : all)
        if (entity.seen_in != update && !entity.is_placed) remove(id, missing_plays_death(_placed_apart, entity));
    _client.footing->deal_slots();
}

// The player's own jump was seen at once.
void Entities::_handle_jumped(const Value& payload) {
    Entity* const entity = all.find(text_of(payload, "entityId"));
    auto* const person = entity ? dynamic_cast<PersonNode*>(entity->node.get()) : nullptr;
    if (!person) return;
    const Value& to = payload["to"];
    if (to["x"].is_number() && to["y"].is_number()) {
        entity->cell.x = int_of<int>(to, "x");
        entity->cell.y = int_of<int>(to, "y");
        person->set_target_cell(entity->cell, _client.footing->standing_y(entity->cell));
        _client.footing->deal_slots();
    }
    person->jump();
}

void Entities::_handle_fell(const Value& payload) {
    const Value &from = payload["from"], &to = payload["to"];
    const bool has_way = from["x"].is_number() && to["x"].is_number();
    const auto along = [&](const char* axis) {
        return static_cast<float>(int_of<int>(to, axis) - int_of<int>(from, axis));
    };
    remove(text_of(payload, "entityId"), false, has_way ? glm::vec3(along("x"), 0, along("y")) : glm::vec3(0));
    _client.footing->deal_slots();
}

// When placed things come apart, so does the news of every death.
bool Entities::missing_plays_death(bool placed_apart, const Entity& gone) {
    return !placed_apart && (!gone.may_be_carried || gone.kind->flat);
}

void Entities::take_placed(const Value& placed) {
    _placed_apart = placed.is_array();
    std::unordered_set<EntityId> named;
    for (const Value& row : placed.items()) named.insert(text_of(row, "entityId"));
    for (auto& [id, entity] : all) {
        if (!_placed_apart)
            entity.is_placed = false;
        else if (entity.is_placed && !named.contains(id))
            _drop_placed(id, false);
    }
    _take_placed_rows(placed);
}

void Entities::_take_placed_rows(const Value& rows) {
    for (const Value& row : rows.items())
        if (text_of(row, "entityId") != _client.me.id) _take_row(row, true);
    _client.footing->deal_slots();
}

void Entities::_handle_placed_removed(const Value& payload) {
    const Value::Array& died = payload["died"].items();
    for (const Value& id : payload["entityIds"].items()) _drop_placed(id.as_text(), holds(died, id));
    _client.footing->deal_slots();
}

void Entities::_drop_placed(const EntityId& id, bool destroyed) {
    const Entity* const entity = all.find(id);
    // A rug rolls itself up; a chest is simply gone from where it was picked up.
    if (entity) remove(id, destroyed || (entity->may_be_carried && entity->kind->flat));
}

void Entities::_take_row(const Value& row, bool placed) {
    if (!has_place(row)) return;
    const EntityId& id = text_of(row, "entityId");
    if (id == _client.me.id) return _client.body->take_row(row);

    const bool is_new = !all.contains(id);
    Entity& entity = all[id];
    entity.is_placed |= placed;
    _read_row(entity, row, is_new);
    if (is_new) {
        _close(entity);
        if (entity.is_thing()) _client.scene->cover_changed();
        _make_body_in_time(entity, _updates > 0);
    }
    if (entity.node)
        _show_row(entity, row);
    else
        entity.waiting = row;
}

void Entities::_read_row(Entity& entity, const Value& row, bool is_new) {
    EntityLook& look = entity.look;
    if (is_new) {
        look.id = text_of(row, "entityId");
        look.kind = row["kind"].as_text("player");
        look.seed = text_of(row, "seed");
        look.facing = way_named(text_of(row, "facing"));
        look.sheds = int_of<int>(row, "sheds");
        look.tower = TowerLooks::with_left(row["tower"], _client.area.now_ms());
        entity.kind = &Kinds::row(look.kind);
        look.familiar = row.has("ownerAccountId") && entity.kind->family == Family::CREATURE;
        if (flag_of(row, "villager")) entity.villager = flag_of(row, "watcher") ? "watcher" : "villager";
    }
    look.label = text_of(row, "label");
    look.colour = text_of(row, "colour");
    _client.signs->take_row(look.id, row);
    entity.made_by = text_of(row, "madeBy");
    entity.owner = text_of(row, "ownerAccountId");

    // Its node is told only what has changed.
    auto* const person = dynamic_cast<PersonNode*>(entity.node.get());
    if (const std::string& name = text_of(row, "displayName"); name != look.display_name) {
        look.display_name = name;
        if (person) person->set_display_name(name);
    }
    Appearance appearance;
    appearance.read(row["appearance"]);
    if (appearance != look.appearance) {
        look.appearance = appearance;
        if (person) person->set_appearance(appearance);
    }

    const Cell was_at = std::exchange(entity.cell, cell_of(row));
    if (person && !is_new) _judge_pace(entity, was_at);
    entity.slot = int_of<int>(row, "slot");
    entity.is_dead = row["hp"].is_number() && int_of<int>(row, "hp") <= 0;
    entity.is_away = flag_of(row, "away");
    entity.is_pet = flag_of(row, "pet");
    entity.tag = text_of(row, "tag");
    entity.rests_on = text_of(row["poseOn"], "id");
    entity.may_be_carried = flag_of(row, "carry");
    if (flag_of(row, "afloat")) _client.rafts->take_row(entity, row);
}

// Nobody says who runs: the way from one row to the next does.
void Entities::_judge_pace(Entity& entity, const Cell& was_at) {
    constexpr float ROWS_A_SECOND = 10, SHARE = 0.12f, RUNS_FROM = 7, RUNS_UNTIL = 6.2f;
    const float way =
        std::hypot(static_cast<float>(entity.cell.x - was_at.x), static_cast<float>(entity.cell.y - was_at.y));
    entity.pace = std::max(Bodies::MOVE_SPEED, entity.pace + (way * ROWS_A_SECOND - entity.pace) * SHARE);
    const bool runs = entity.pace > (entity.runs ? RUNS_UNTIL : RUNS_FROM);
    if (runs == std::exchange(entity.runs, runs)) return;
    dynamic_cast<PersonNode&>(*entity.node).set_running(runs);
}

void Entities::_show_row(Entity& entity, const Value& row) {
    EntityNode& node = *entity.node;
    node.set_fade(static_cast<float>(real_of(row, "fade")));
    if (row["hp"].is_number()) node.set_health(int_of<int>(row, "hp"), int_of<int>(row, "hpMax"));
    if (auto* const person = dynamic_cast<PersonNode*>(&node)) {
        PersonRow::show(*person, row, _client);
        person->set_form(text_of(row, "form"), flag_of(row, "flying"));
        entity.tread.set_aloft(flag_of(row, "flying"));
    }
    _client.statuses->take(entity, row);
    if (auto* const thing = dynamic_cast<ThingNode*>(&node)) {
        thing->set_open(flag_of(row, "open"));
        thing->set_label(entity.look.label);
        if (const SignWords* const words = _client.signs->words_of(entity.look.id))
            thing->set_words(words->title, words->short_line);
        thing->set_colour(entity.look.colour);
        if (entity.is_afloat) _client.rafts->show(entity);
    }
}

// --- Their nodes ---

void Entities::_make_body_in_time(Entity& entity, bool appears) {
    ArrivalQueue& jobs = _client.arrival->jobs;
    const std::string set = EntityModels::rigged_set_for(entity.look);
    jobs.add(_life, [this, set] {
        if (AreaView* const view = _client.scene->view(); view && !set.empty() && !_sets.contains(set))
            _sets[set] = EntityModels::prepare_body_set(set, *view);
    });
    jobs.add_patient(_life, [this, id = entity.look.id, appears] {
        Entity* const waiting = all.find(id);
        if (!waiting || waiting->node) return ArrivalQueue::Answer::DONE;
        if (!_is_ready(*waiting)) return ArrivalQueue::Answer::LATER;
        _make_body(*waiting, appears);
        return ArrivalQueue::Answer::DONE;
    });
}

bool Entities::_is_ready(const Entity& entity) const {
    if (Models::are_being_made()) return false;
    const auto set = _sets.find(EntityModels::rigged_set_for(entity.look));
    return set == _sets.end() || !set->second || set->second();
}

// Of who had died before its looks were ready.
void Entities::_show_end_in_time(Entity gone) {
    _client.arrival->jobs.add_patient(_life, [this, gone = std::make_shared<Entity>(std::move(gone))] {
        if (!_is_ready(*gone)) return ArrivalQueue::Answer::LATER;
        _make_body(*gone, false);
        _client.statuses->end(*gone);
        _ending.push_back(*gone->node);
        gone->node->die();
        return ArrivalQueue::Answer::DONE;
    });
}

void Entities::make_bodies_now() { _sets.clear(); }

void Entities::_make_body(Entity& entity, bool appears) {
    EntityLook& look = entity.look;
    look.show_health_bar = _client.scene->hurt_shows_here();
    EntityNode& node = _client.scene->entities_root().add(EntityModels::make(look));
    entity.node = node;
    _client.scene->warm_up(node);
    const Cell* const door = appears ? _door_beside(entity) : nullptr;
    node.snap_to_cell(door ? *door : entity.cell, _client.footing->standing_y(entity.cell));

    auto* const person = dynamic_cast<PersonNode*>(&node);
    if (person) person->set_following(true);
    if (person && !entity.villager.empty()) person->set_villager(true, entity.villager);
    if (appears) {
        if (auto* const thing = dynamic_cast<ThingNode*>(&node)) thing->appear();
        if (auto* const creature = node.offers<Emerges>()) _crawl_out(entity, *creature);
    }
    if (entity.waiting) _show_row(entity, *std::exchange(entity.waiting, std::nullopt));
    if (person && entity.is_dead) _client.deaths->find_dead(*person, entity.cell, look.facing);
}

void Entities::_crawl_out(const Entity& entity, Emerges& creature) const {
    OrderedMap<EntityId, MiniGame::Standing> dens;
    for (const auto& [id, thing] : all)
        if (!thing.kind->spawns.empty()) dens.set(id, {thing.look.kind, thing.cell});
    const Entity* const den = all.find(MiniGame::spawner_for(entity.look.kind, entity.cell, dens));
    if (den && den->node) creature.emerge_from(den->node->position());
}

const Cell* Entities::_door_beside(const Entity& entity) const {
    if (entity.kind->family != Family::CREATURE || entity.look.familiar || dynamic_cast<PersonNode*>(entity.node.get()))
        return nullptr;
    for (const auto& [door, portal] : _client.area.grid->portals)
        if (door.layer == entity.cell.layer && chebyshev(door, entity.cell) == 1) return &door;
    return nullptr;
}

void Entities::remove(const EntityId& id, bool dies, const glm::vec3& falls_toward) {
    Entity* const known = all.find(id);
    if (!known) return;
    _open(*known);
    if (known->is_thing()) _client.scene->cover_changed();
    if (known->is_afloat) {
        _client.rafts->sink(*known);
    } else if (EntityNode* const node = known->node.get()) {
        _ending.push_back(*node);
        auto* const falls = glm::length(falls_toward) > 0.01f ? node->offers<Falls>() : nullptr;
        if (falls || dies) _client.statuses->end(*known);
        if (falls)
            falls->fall(falls_toward);
        else if (dies)
            node->die();
        else if (const Cell* const door = _door_beside(*known)) {
            constexpr double SECONDS = 0.6;
            node->set_target_cell(*door, _client.footing->standing_y(*door));
            node->after(SECONDS, [node] { node->free_later(); });
        } else
            node->free_later();
    } else if (dies && known->kind->family == Family::CREATURE) {
        _show_end_in_time(std::move(*known));
    }
    all.erase(id);
}

std::optional<ThingRemains> Entities::take_remains(const EntityId& id) {
    auto* const thing = dynamic_cast<ThingNode*>(node_of(id));
    if (!thing) return std::nullopt;
    auto left = ThingNode::remains_of(*thing);
    remove(id, false);
    return left;
}

// --- The cells that things close ---

void Entities::_close(Entity& entity) {
    if (entity.is_afloat) return;
    entity.closes = EntityModels::blocked_cells(entity.look.kind, entity.cell, entity.look.facing);
    for (Cell& cell : entity.closes) cell.layer = 0;
    _client.area.closed.close(*_client.area.grid, entity.closes, entity.kind->jump_over);
}

void Entities::_open(Entity& entity) {
    _client.area.closed.open(*_client.area.grid, std::exchange(entity.closes, {}), entity.kind->jump_over);
}

void Entities::close_cells() {
    for (auto& [id, entity] : all) {
        entity.closes.clear();
        _close(entity);
    }
}

// --- Every frame ---

void Entities::frame() {
    Footing& footing = *_client.footing;
    std::erase_if(_ending, [](const Handle<EntityNode>& node) { return !node; });
    for (auto& [id, entity] : all) {
        EntityNode* const node = entity.node.get();
        if (!node) continue;
        node->set_target_cell(entity.cell, footing.height_for(*node, *entity.kind, entity.cell, entity.tread.is_aloft),
                              entity.slot);
        footing.step(entity.tread, *node, *entity.kind, entity.cell);
    }
}
