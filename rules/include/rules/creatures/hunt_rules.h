// Whom creatures go for: prowlers hunt, guards keep to their home, pets fight beside their owner or take the blows.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

// A player's body or a tower, as hunters see it.
struct Prey {
    EntityId id;
    Cell cell;
    bool tower = false;
    AccountId account;
    std::string form;     // the kind whose shape it wears
    EntityId stands_for;  // the owner whose place a taunting pet has taken
};

// Whom a hunter leaves alone for a while, since it could not get at them.
class Ignored {
public:
    bool holds(const EntityId& id, std::int64_t now_ms) const;
    void add(const EntityId& id, std::int64_t now_ms);

private:
    static constexpr std::int64_t LASTS_MS = 6000;
    std::unordered_map<EntityId, std::int64_t> _until_ms;
};

// Counts the steps that brought a hunter no closer.
struct Chase {
    static constexpr int STUCK_STEPS = 4;

    int stuck = 0;
    void step(int before, int after) { stuck = after < before ? 0 : stuck + 1; }
    bool gives_up() const { return stuck >= STUCK_STEPS; }
};

namespace ProwlRules {

inline constexpr int DEFAULT_AGGRO = 5, LEASH = 3;

// How far a den's brood sees its prey; nothing where the block asks for no prowlers.
std::optional<int> aggro_of(const Value& prowl);

struct Hunter {
    Cell at;
    std::string_view kind;  // nobody hunts who wears its own shape
    const EntityId& current;
    const Ignored& ignored;
    std::int64_t now_ms = 0;
};
// It holds on to what it has a little beyond its reach; else the nearest, and of two the smaller id. "" for nobody.
EntityId pick_quarry(const Hunter& hunter, int aggro, const std::vector<Prey>& prey);

}  // namespace ProwlRules

namespace GuardRules {

inline constexpr int AMBLE = 2;  // at home: within so many cells

struct Watch {
    Cell home;
    int aggro = 1, leash = 1;  // from itself, and from home
    const EntityId& provoked_by;
};
// Whom it has, then who hurt it, then the nearest. Where players are about, towers don't count.
EntityId pick_quarry(const ProwlRules::Hunter& guard, const Watch& watch, const std::vector<Prey>& prey);

constexpr bool may_breathe(const Cell& at, const Cell& quarry, int range) {
    return chebyshev(at, quarry) > 1 && chebyshev(at, quarry) <= range;
}
constexpr bool at_home(const Cell& at, const Cell& home) { return chebyshev(at, home) <= AMBLE; }

}  // namespace GuardRules

namespace PetRules {

inline constexpr std::int64_t LOOK_EVERY_MS = 500;

struct Taunter {
    EntityId id;
    Cell cell;
    int cells = 0;  // from its owner
};
// Each taunting pet near its owner takes the owner's place among the prey.
void stand_in(std::vector<Prey>& prey, const std::unordered_map<AccountId, Taunter>& by_owner);
const EntityId& stood_in_for(const std::vector<Prey>& prey, const EntityId& id);

struct Hostile {
    EntityId id;
    Cell cell;
};
// The one that it fights already, or the nearest to the owner. "" for none.
EntityId pick_fight(const Cell& owner, int leash, const std::vector<Hostile>& hostiles, const EntityId& current);

}  // namespace PetRules
