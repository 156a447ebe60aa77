// The other bodies and things of the area: what the area has told of each, and the node that draws it.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "client/area/footing.h"
#include "client/bodies/entity_node.h"
#include "client/client_feature.h"
#include "core/lifetime.h"
#include "core/ordered_map.h"
#include "rules/spells/statuses.h"

class ClientMain;
struct KindRow;
struct ThingRemains;

struct Entity {
    EntityLook look;
    const KindRow* kind = nullptr;
    Cell cell;
    int slot = 0;
    float pace = 0;  // cells a second, as its rows go
    bool runs = false;
    bool is_dead = false;

    bool is_placed = false;  // comes in a list of its own, and leaves only when that says so
    bool is_away = false;    // its player is
    bool is_pet = false;
    bool may_be_carried = false;
    bool is_afloat = false;
    bool may_be_rescued = false;  // out of the water
    std::string tag;              // its part in the game of tag
    std::string villager;         // "villager", "watcher", or empty
    std::string rests_on;
    AccountId made_by;  // of a door
    AccountId owner;    // of what a spell has made

    Handle<EntityNode> node;
    std::vector<Cell> closes;      // cells of the area, as long as it stands there
    std::optional<Value> waiting;  // its newest row, while there is no node to show it
    double sinks_in = -1;          // seconds from when it was first seen afloat; below 0: it isn't told
    Tread tread;
    Statuses statuses;
    int seen_in = 0;  // the update that told of it last

    std::vector<Cell> cells() const;  // that it covers
    bool is_thing() const;            // neither a person nor an animal
};

class Entities final : public ClientFeature {
public:
    explicit Entities(ClientMain& client);

    OrderedMap<EntityId, Entity> all;  // in the order in which they became known; never the player's own body

    EntityNode* node_of(const EntityId& id) const;  // the own body's too
    EntityNode* seen(const EntityId& id) const;     // or who has died, as long as its end is played
    void take_placed(const Value& placed);          // the list of an arrival; null: there is none
    void close_cells();                             // of a new grid, below all that stands there

    void make_bodies_now();  // whether their looks are ready or not

    // It leaves, by its own end when it dies, or over the edge of the world.
    void remove(const EntityId& id, bool dies, const glm::vec3& falls_toward = glm::vec3(0));

    // Removes a thing whose ground is gone, and gives what it looked like, so that its end is seen where it stood.
    std::optional<ThingRemains> take_remains(const EntityId& id);

    // Who leaves with its own end, and who just goes.
    static bool missing_plays_death(bool placed_apart, const Entity& gone);

    void frame();  // every node's place, once the area's news have been heard
    void area_forgotten() override;

private:
    void _handle_area_update(const Value& payload);
    void _handle_jumped(const Value& payload);
    void _handle_fell(const Value& payload);
    void _take_placed_rows(const Value& rows);
    void _handle_placed_removed(const Value& payload);
    void _drop_placed(const EntityId& id, bool destroyed);
    void _take_row(const Value& row, bool placed = false);
    void _read_row(Entity& entity, const Value& row, bool is_new);
    void _show_row(Entity& entity, const Value& row);
    static void _judge_pace(Entity& entity, const Cell& was_at);

    void _make_body_in_time(Entity& entity, bool appears);  // a few in a frame, and once their looks are ready
    bool _is_ready(const Entity& entity) const;
    void _make_body(Entity& entity, bool appears);
    void _show_end_in_time(Entity gone);
    void _crawl_out(const Entity& entity, Emerges& creature) const;
    // Through which a creature of the wilds comes and goes.
    const Cell* _door_beside(const Entity& entity) const;
    void _close(Entity& entity);
    void _open(Entity& entity);

    ClientMain& _client;
    bool _placed_apart = false;
    std::vector<Handle<EntityNode>> _ending;
    int _updates = 0;                                    // since the arrival
    std::map<std::string, std::function<bool()>> _sets;  // of bodies, and whether each is ready
    Lifetime _life;
};
