// Where the player is: plain state that the client's features share.
#pragma once

#include <string>

#include "rules/area_grid.h"
#include "rules/cell.h"
#include "rules/ids.h"

struct CurrentArea {
    std::string id;  // empty until a join was granted
    std::string name;
    AreaGrid grid;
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
