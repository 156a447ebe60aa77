// What spells may make where: judged by the area that makes it, and by clients when somebody points at the spot. What
// stays never parts the ground, and relies on nothing that goes away again.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/rounds/mini_game.h"
#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/occupancy.h"
#include "rules/world/spot.h"

namespace MakingRules {

// A thing that people walk up to.
struct Kept {
    std::string kind;
    std::vector<Cell> cells;
};

// One layer of an area, with all that is there.
struct Place {
    Place(const AreaGrid& of_area, Occupancy taken_cells, int of_layer = 0)
        : grid(of_area), layer(of_layer), taken(std::move(taken_cells)) {}

    const AreaGrid& grid;
    int layer;
    Occupancy taken;            // by bodies and things
    CellSet kept_free;          // sites of houses, and scrolls: nothing else may stand there
    std::vector<Cell> ways_in;  // where people arrive, as far as that is known
    SpotSet portals;            // to lands
    SpotSet solid;              // no way leads through it, whatever the grid says
    SpotSet passing;            // under what goes away again
    SpotSet flat;               // under rugs and the like, which take no room on land
    std::vector<MiniGame::Standing> standing;
    std::vector<Kept> kept_open;  // what the world's makers placed, and what can be carried
    bool is_makers_land = false;  // who can clear it again
};
void add_thing(Place& place, const ComplexItem& thing, bool is_afloat = false);
void add_house(Place& place, const Cell& corner);  // or its site: somebody may live there tomorrow

// Whether one cell of the thing can be there. `on` is what it must stand on: `MadeThings::on_of`.
bool will_do(const Place& place, std::string_view on, const Cell& cell);
std::optional<Cell> water_near(const Place& place, std::string_view on, const Cell& from, int reach);
// Whether cells that close would shut a way in, or part the ground around them.
bool shuts_a_way(const Place& place, const std::vector<Cell>& cells);
// Whether some door would lead to less than half of its ground, or none to somebody whom people talk to, by these cells
// and all that goes away again. Towers may close other ways, but no such one: the next can follow before the last one
// falls, for as long as somebody likes.
bool bars_a_door(const Place& place, const std::vector<Cell>& cells);
// The kind of a thing beside which nobody could stand any more once these cells close, nor what it sheds come down.
std::string_view shut_in(const Place& place, const std::vector<Cell>& cells);

struct Verdict {
    std::optional<Cell> cell;  // where it will stand
    std::string_view reason;   // why it may not
    std::string words;
};
// A thing of that kind, meant for that cell. Where there is no room for it, it moves a little.
Verdict judge(const Place& place, std::string_view spell, std::string_view kind, const Cell& meant);
Verdict no_room(std::string_view on);

}  // namespace MakingRules
