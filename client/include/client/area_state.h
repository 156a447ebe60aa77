// Where the player is: plain state that the client's features share.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/clock.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/closed_cells.h"
#include "rules/world/region_rules.h"

// What an area has told of itself. Without one, the player stands on the small open map that nobody sees.
struct AreaFacts {
    std::string name;
    std::string slug;
    bool is_home = false;
    bool is_mini_game = false;
    bool is_interior = false;
    std::string enclosure;    // the kind of thing whose inside it is
    std::string parent_slug;  // where that thing stands, and its cell there
    Cell parent_cell{-1, -1};
    Value home_owner = Value::object();
    AccountId land_of;
    Value rules = Value::array();
    std::vector<Region> regions;
    bool has_tag = true;
    bool has_lava = false;
    bool ground_live = false;  // it may change while players stand on it
};

struct CurrentArea : AreaFacts {
    std::string id;  // empty until a join was granted
    std::shared_ptr<AreaGrid> grid = std::make_shared<AreaGrid>(AreaGrid::build_test_map());
    ClosedCells closed;               // of the grid, by things and houses
    std::int64_t clock_ahead_ms = 0;  // the area's wall clock of this device's

    std::int64_t now_ms() const { return Clock::wall_ms() + clock_ahead_ms; }
};

// What the area has confirmed of the player's own body. The link keeps it up to date, before anybody else hears the
// message; what is only predicted stands elsewhere.
struct OwnBody {
    EntityId id;  // empty until the area has answered the hello
    Cell cell;
    int slot = 0;
    bool is_dead = false;
    bool wakes_at_home = false;  // it died and was carried home: the next arrival shows it getting up
};

// From one area to the next.
struct Passage {
    std::string area_id;
    bool after_death = false;
    bool into_a_room = false;
};
