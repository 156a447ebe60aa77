// One area of the world, simulated: the plain state that many share, and the features by name.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/ordered_map.h"
#include "core/signal.h"
#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/flow_field_manager.h"
#include "rules/world/occupancy.h"
#include "rules/world/region_rules.h"
#include "server/area_config.h"
#include "server/lines.h"
#include "server/messages.h"
#include "server/names.h"
#include "server/outbox.h"
#include "server/settings.h"

class Arms;
class BagSpills;
class Broadcaster;
class Carryables;
class CarryRequests;
class Chests;
class Closing;
class ControlLink;
class Dying;
class Evictions;
class Feature;
class Flight;
class Floats;
class PlayerChannel;
class GroundItems;
class Health;
class Intents;
class JoinDesk;
class PickingUp;
class Placements;
class PlayerNews;
class PoolHost;
class Presence;
class PuttingDown;
class RealmNews;
class RecipeChoices;
class Resting;
class SignQuests;
class Snapshots;
class Steps;
class TagDoors;
class Talks;
class TickReport;
class Transfers;
class Waking;
class WetPiles;

// What a body or thing is doing right now. It ends with the body and moves with it to another id.
struct Doing {
    std::string facing = "south";     // the way of its last step
    std::optional<int> flight_level;  // while it flies
    bool dying = false;
    bool afloat = false;  // a thing on the water takes no room
};

class AreaServer {
public:
    static constexpr int AWAKE_HZ = 20;
    static constexpr int FROZEN_HZ = 4;

    explicit AreaServer(Lines lines = Lines::of_sockets(), const PoolHost* pool = nullptr);
    ~AreaServer();
    AreaServer(const AreaServer&) = delete;
    AreaServer& operator=(const AreaServer&) = delete;

    void configure(const AreaSettings& with);  // once; it can finish the area
    void tick(std::int64_t elapsed_us);
    void finish(int code, std::string_view reason);

    Signal<int> finished;  // with the exit code
    Signal<> freeze_changed;
    Signal<const Value&> spawn_requested;  // of the pool
    Signal<const Value&> drop_requested;

    bool is_finished() const { return _finished; }
    const std::string& finish_reason() const { return _finish_reason; }
    bool is_frozen() const { return _frozen; }
    void wake(std::string_view reason);
    // Its last state is taken: nobody acts here any more.
    bool is_sealed() const { return _sealed; }
    void seal() { _sealed = true; }
    const PoolHost* pool() const { return _pool; }

    // The area's own state.
    const Lines lines;
    AreaSettings settings;
    AreaConfig config;
    AreaGrid grid;
    std::vector<std::uint8_t> authored_ground;  // before anybody shaped it
    std::vector<Region> regions;
    std::vector<Cell> landings;  // where people come down from the air
    FlowFieldManager flow_fields{grid};
    OrderedMap<EntityId, ComplexItem> entities;  // in order of arrival, which settles ties
    std::int64_t ticks = 0;

    // Comes in, in place of whatever has its id. A thing that blocks closes its cells.
    ComplexItem& place(ComplexItem thing);
    // Leaves, whoever asks. References to it stay readable until the tick is over.
    void remove(EntityId id);
    // Everything that is kept for the body moves along.
    ComplexItem& rename(ComplexItem& body, const EntityId& id);

    // Players who are away hold their place, but nobody's way.
    static bool is_present(const ComplexItem& body) { return body.account_id.empty() || body.away_at_unix_ms == 0; }
    ComplexItem* find(const EntityId& id) { return entities.find(id); }
    const ComplexItem* find(const EntityId& id) const { return entities.find(id); }
    ComplexItem* body_of(const Peer& peer);
    ComplexItem* body_of(const AccountId& account);
    Doing& doing(const EntityId& body) { return _doing[body]; }
    const Doing& doing(const EntityId& body) const;

    // Who holds which slot of which cell now. Everybody gets one of his own: who came first keeps it.
    Occupancy occupied_cells();
    void stand(const ComplexItem& thing);    // closes the cells of a thing that blocks
    void unstand(const ComplexItem& thing);  // opens them again
    Cell entry_cell() const;

    // What comes in, and what goes out.
    PlayerMessages from_players;
    DirectorMessages from_director;
    Outbox outbox{*this};

    const std::unique_ptr<TickReport> report;
    const std::unique_ptr<PlayerChannel> channel;
    const std::unique_ptr<ControlLink> director;
    const std::unique_ptr<Snapshots> snapshots;
    const std::unique_ptr<Presence> presence;
    const std::unique_ptr<Closing> closing;
    const std::unique_ptr<GroundItems> ground_items;
    const std::unique_ptr<Placements> placements;
    const std::unique_ptr<JoinDesk> join_desk;
    const std::unique_ptr<Transfers> transfers;
    const std::unique_ptr<TagDoors> tag_doors;
    const std::unique_ptr<Waking> waking;
    const std::unique_ptr<Intents> intents;
    const std::unique_ptr<Steps> steps;
    const std::unique_ptr<Flight> flight;
    const std::unique_ptr<Health> health;
    const std::unique_ptr<Dying> dying;
    const std::unique_ptr<BagSpills> bag_spills;
    const std::unique_ptr<Resting> resting;
    const std::unique_ptr<Arms> arms;
    const std::unique_ptr<CarryRequests> carry_requests;
    const std::unique_ptr<Carryables> carryables;
    const std::unique_ptr<PickingUp> picking_up;
    const std::unique_ptr<PuttingDown> putting_down;
    const std::unique_ptr<Floats> floats;
    const std::unique_ptr<WetPiles> wet_piles;
    const std::unique_ptr<Chests> chests;
    const std::unique_ptr<Talks> talks;
    const std::unique_ptr<RecipeChoices> recipe_choices;
    const std::unique_ptr<Evictions> evictions;
    const std::unique_ptr<SignQuests> sign_quests;
    const std::unique_ptr<PlayerNews> player_news;
    const std::unique_ptr<RealmNews> realm_news;
    const std::unique_ptr<Broadcaster> broadcaster;

    // Those with hooks, in the order in which they hear of things.
    const std::vector<Feature*> features;

private:
    template <class Step>
    void _run(const char* name, Step&& step);
    void _tick_awake(std::int64_t elapsed_us);
    void _decide_freeze();
    void _hear_pool_messages();

    const PoolHost* const _pool;
    std::unordered_map<AccountId, EntityId> _bodies;
    std::unordered_map<EntityId, Doing> _doing;
    bool _finished = false;
    std::string _finish_reason;
    bool _sealed = false;
    bool _frozen = false;
    std::int64_t _slept_us = 0;  // since a frozen area's last tick, among others
};
