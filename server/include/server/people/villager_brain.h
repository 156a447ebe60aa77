// The realm's own people, whom nobody plays: who of them is out here, their errands, and their ways home. The realm
// brings them and takes them on; what they do in between is up to them. At a door he is sent in there first, and only
// then let go here: whatever dies meanwhile, he is somewhere, and once.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class VillagerBrain final : public Feature {
public:
    explicit VillagerBrain(AreaServer& area);

    bool is_villager(const AccountId& account) const { return _accounts.contains(account); }  // or a watcher
    bool is_player_here() const;                                                              // and one who plays
    void arrived(ComplexItem& body);                                                          // through a door
    void tick();

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void registered_again() override;
    bool keeps_awake() const override { return !_minds.empty(); }

private:
    enum class Mode : std::uint8_t { PAUSE, ERRAND, DOOR, AT_DOOR, HOME, LEAVE };
    struct Villager {
        Mode mode = Mode::PAUSE;
        std::optional<Cell> goal = {};
        std::optional<Cell> detour = {};  // on the way there
        int stuck = 0;                    // tries in a row that led nowhere
        std::int64_t next_tick = 0;
        std::int64_t until_ms = 0;  // of a pause, or of the wait at a door
        bool just_arrived = false;
    };
    enum class Where : bool { HERE, SOMEWHERE_NEW };

    void _configure(const Value& payload);
    void _go_home(const Value& payload);
    void _hear_at_door(const Value& payload);

    Villager& _stand_up(ComplexItem& body, Where where);
    void _is_home(const AccountId& account);  // the realm hears of it
    void _pause(Villager& mind, double share);

    void _next_errand(const ComplexItem& body, Villager& mind);
    void _look_for_way(const ComplexItem& body, Villager& mind);  // where it isn't straight ahead
    void _walk(ComplexItem& body, Villager& mind);
    bool _step(ComplexItem& body, Villager& mind);
    void _arrive(const ComplexItem& body, Villager& mind);
    void _get_stuck(const ComplexItem& body, Villager& mind);
    void _wait_at_door(const ComplexItem& body, Villager& mind);

    AreaServer& _area;
    std::set<AccountId> _accounts;
    std::set<std::string> _doors_to;  // areas that they may visit
    double _door_chance = 0.2;
    double _least_pause_sec = 3, _most_pause_sec = 10;
    EntityTable<Villager> _minds{_area};
    std::vector<AccountId> _gone_home;  // of which the realm may not have heard
    Random _random = Random::from_entropy();
};
