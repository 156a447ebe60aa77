// Watchers at an arena: where they stand, whom they look at, and their strolls. Now and then one steps in and fights.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/random.h"
#include "core/value.h"
#include "rules/people/watcher_rules.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;
class ArenaFights;
class StepIns;
class WatchGround;

struct Watcher {
    enum Mode : std::uint8_t { WATCH, STROLL, APPROACH, FIGHT, LEAVE } mode = WATCH;
    std::string key = {};  // in the watchers' table
    std::optional<Cell> goal = {}, via = {};
    int stuck = 0;  // tries in a row that led nowhere
    std::int64_t next_tick = 0;
    std::int64_t looks_until_ms = 0;
    std::optional<Cell> focus = {};
    bool is_dead = false;
    std::map<int, int> bag = {};  // as it counts it: the realm's own count comes with each spell that is paid

    // In its fight, and kept for the next one.
    Cell entry = {};
    EntityId enemy = {}, closes_in_on = {};
    std::int64_t thinks_ms = 0, may_cast_ms = 0;
    std::map<std::string, std::int64_t> last_cast_ms = {};
    int orbit = 0;
    Way last_way = Way::NONE;
    FighterRules::Decision last_choice = {};
    Value last_result = {};
};

class Watchers final : public Feature {
public:
    explicit Watchers(AreaServer& area);
    ~Watchers() override;

    void name(const Value& rows);  // the accounts that are some, each with its key
    bool is_one(const AccountId& account) const { return _keys.contains(account); }
    // One that stands here already goes on, unless all are woken.
    void stand(ComplexItem& body, bool wakes = false);
    void tick();
    std::optional<Cell> wake_cell();  // after a death

    // Of their casts, as players hear of theirs.
    bool knows(const AccountId& account, const std::string& spell) const;
    void hear_result(const AccountId& account, const Value& cast_result);
    void hear_counts(const AccountId& account, const Value& items);

    // For their fights.
    EntityTable<Watcher> all;
    Random random = Random::from_entropy();
    WatchGround& ground();
    static const WatcherTable::Watcher& row_of(const Watcher& watcher);
    static const FighterRules::Skill& skill_of(const Watcher& watcher);
    void look(ComplexItem& body, Watcher& watcher, double share);  // for so much of the usual time
    void face(const ComplexItem& body, Way way);                   // none: as before
    bool step(ComplexItem& body, Watcher& watcher, Way way);       // false: one more try that led nowhere

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    bool keeps_awake() const override;

private:
    Watcher* _of(const AccountId& account);
    void _act(ComplexItem& body, Watcher& watcher, std::int64_t now_ms);
    void _watch(ComplexItem& body, Watcher& watcher, std::int64_t now_ms);
    void _start_stroll(ComplexItem& body, Watcher& watcher);
    void _stroll(ComplexItem& body, Watcher& watcher);

    AreaServer& _area;
    std::map<AccountId, std::string> _keys;
    std::unique_ptr<WatchGround> _ground;
    const std::unique_ptr<ArenaFights> _fights;
    const std::unique_ptr<StepIns> _step_ins;
};
