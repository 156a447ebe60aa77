// One area of the world, simulated: the plain state that many share, and the features by name.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/ordered_map.h"
#include "core/owned.h"
#include "core/signal.h"
#include "rules/spells/statuses.h"
#include "rules/things/complex_item.h"
#include "rules/wire/heard_messages.h"
#include "rules/world/area_grid.h"
#include "rules/world/closed_cells.h"
#include "rules/world/flow_field_manager.h"
#include "rules/world/occupancy.h"
#include "rules/world/region_rules.h"
#include "server/area_config.h"
#include "server/entity_table.h"
#include "server/lines.h"
#include "server/messages.h"
#include "server/names.h"
#include "server/outbox.h"
#include "server/settings.h"

class Feature;
class PoolHost;

// What a body or thing is doing right now. It ends with the body and moves with it to another id.
struct Doing {
    static constexpr std::string_view LOOKS = "looks";  // a body's facing in its record: what stands has one of its own

    Way facing = Way::SOUTH;          // the way of its last step
    std::optional<int> flight_level;  // while it flies
    bool dying = false;
    bool afloat = false;  // a thing on the water takes no room
    Statuses statuses;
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
    std::vector<Cell> landings;  // where people come in by a door
    FlowFieldManager flow_fields{grid};
    OrderedMap<EntityId, ComplexItem> entities;  // in order of arrival, which settles ties
    std::int64_t ticks = 0;
    std::int64_t comings = 0;  // counts whoever and whatever came or went

    // Whatever is kept by entity, and the features with hooks: both enter themselves as they are made.
    std::vector<KeptByEntity*> tables;
    std::vector<Feature*> features;
    EntityTable<Doing> doings{*this};

    // Comes in. A thing that blocks closes its cells. Whoever has its id keeps it: the newcomer gets another.
    ComplexItem& add(ComplexItem thing);
    // An id that nobody here has: the stem and a number.
    EntityId free_id(std::string_view stem);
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
    const ComplexItem* body_of(const AccountId& account) const;
    const Doing& doing(const EntityId& body) const;  // to change it, `doings`

    // Who holds which slot of which cell now. Everybody gets one of his own: who came first keeps it.
    Occupancy occupied_cells();
    void stand(const ComplexItem& thing);    // closes the cells of a thing that blocks
    void unstand(const ComplexItem& thing);  // opens them again, but for what something else covers
    void close_cells(const std::vector<Cell>& cells, bool low = false);
    void open_cells(const std::vector<Cell>& cells, bool low = false);  // as they were closed
    // Where newcomers arrive, and where anybody does: as the area's makers have it, whatever stands there now.
    const Cell& entry_cell() const { return config.entry; }
    std::vector<Cell> ways_in(int layer) const;
    const Region* region_at(const Cell& cell) const;  // nothing outside of all

    // What comes in, and what goes out.
    PlayerMessages from_players;
    HeardMessages from_director;
    Outbox outbox{*this};

    // Made in this order, and in it they hear of things, too.
    template <class T>
    using Owned = OwnedBy<AreaServer, T>;
    const Owned<class TickReport> report{*this};
    const Owned<class PlayerChannel> channel{*this};
    const Owned<class ControlLink> director{*this};
    const Owned<class Snapshots> snapshots{*this};
    const Owned<class Presence> presence{*this};
    const Owned<class Closing> closing{*this};
    const Owned<class GroundItems> ground_items{*this};
    const Owned<class Placements> placements{*this};
    const Owned<class JoinDesk> join_desk{*this};
    const Owned<class Transfers> transfers{*this};
    const Owned<class TagDoors> tag_doors{*this};
    const Owned<class Doors> doors{*this};
    const Owned<class Arrivals> arrivals{*this};
    const Owned<class Waking> waking{*this};
    const Owned<class WaysOut> ways_out{*this};
    const Owned<class Intents> intents{*this};
    const Owned<class Steps> steps{*this};
    const Owned<class Flight> flight{*this};
    const Owned<class Forms> forms{*this};
    const Owned<class Health> health{*this};
    const Owned<class Dying> dying{*this};
    const Owned<class BagSpills> bag_spills{*this};
    const Owned<class Gathering> gathering{*this};
    const Owned<class Resting> resting{*this};
    const Owned<class BodyStatuses> statuses{*this};
    const Owned<class Creatures> creatures{*this};
    const Owned<class PreyList> prey{*this};
    const Owned<class Beginnings> beginnings{*this};
    const Owned<class Herd> herd{*this};
    const Owned<class Swimmers> swimmers{*this};
    const Owned<class SpawnPoints> spawn_points{*this};
    const Owned<class Bystanders> bystanders{*this};
    const Owned<class Drops> drops{*this};
    const Owned<class Arenas> arenas{*this};
    const Owned<class MadeInRings> made_in_rings{*this};
    const Owned<class TagGame> tag_game{*this};
    const Owned<class GameRound> game_round{*this};
    const Owned<class Reward> reward{*this};
    const Owned<class Dens> dens{*this};
    const Owned<class Combat> combat{*this};
    const Owned<class Melee> melee{*this};
    const Owned<class Towers> towers{*this};
    const Owned<class VillagerBrain> villagers{*this};
    const Owned<class Watchers> watchers{*this};
    const Owned<class Shots> shots{*this};
    const Owned<class BattleCasts> battle_casts{*this};
    const Owned<class Payments> payments{*this};
    const Owned<class ThingCasts> thing_casts{*this};
    const Owned<class ArmsCasts> arms_casts{*this};
    const Owned<class GroundCasts> ground_casts{*this};
    const Owned<class FormCasts> form_casts{*this};
    const Owned<class LiveGround> live_ground{*this};
    const Owned<class Settling> settling{*this};
    const Owned<class SpellDesk> spell_desk{*this};
    const Owned<class Cauldrons> cauldrons{*this};
    const Owned<class BrewResults> brew_results{*this};
    const Owned<class BrewedSpells> brewed_spells{*this};
    const Owned<class Scrolls> scrolls{*this};
    const Owned<class Arms> arms{*this};
    const Owned<class CarryRequests> carry_requests{*this};
    const Owned<class Carryables> carryables{*this};
    const Owned<class HeldCreatures> held_creatures{*this};
    const Owned<class Shedding> shedding{*this};
    const Owned<class Growing> growing{*this};
    const Owned<class Houses> houses{*this};
    const Owned<class HouseDoors> house_doors{*this};
    const Owned<class LandPortals> land_portals{*this};
    const Owned<class PuttingDown> putting_down{*this};
    const Owned<class Floats> floats{*this};
    const Owned<class WetPiles> wet_piles{*this};
    const Owned<class Chests> chests{*this};
    const Owned<class Talks> talks{*this};
    const Owned<class RecipeChoices> recipe_choices{*this};
    const Owned<class SignQuests> sign_quests{*this};
    const Owned<class RealmNews> realm_news{*this};
    const Owned<class RealmSky> realm_sky{*this};
    const Owned<class NightLights> night_lights{*this};
    const Owned<class SkyFalls> sky_falls{*this};
    const Owned<class Broadcaster> broadcaster{*this};

private:
    struct Unnamed;

    template <class Step>
    void _run(const char* name, Step&& step);
    void _tick_awake(std::int64_t elapsed_us);
    void _decide_freeze();
    void _hear_pool_messages();

    const PoolHost* const _pool;
    std::unordered_map<AccountId, EntityId> _bodies;
    ClosedCells _closed;
    std::int64_t _last_number = 0;  // used in an id
    bool _finished = false;
    std::string _finish_reason;
    bool _sealed = false;
    bool _frozen = false;
    std::int64_t _slept_us = 0;  // since a frozen area's last tick, among others
    const Owned<Unnamed> _unnamed{*this};
};
