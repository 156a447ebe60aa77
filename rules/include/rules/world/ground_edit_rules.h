// Shaping ground by spells: which cells change, who must step aside, and what becomes of the things on them.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "rules/spells/spell_table.h"
#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/ground_reach.h"
#include "rules/world/spot.h"

namespace GroundEditRules {

inline constexpr std::size_t MAX_CELLS_PER_CAST = 21;
inline const GroundLadders DEFAULT_LADDERS = {{"height", {0, 19, 7, 2, 26, 52}}};

struct Change {
    Cell cell;
    int kw = 0;               // what it becomes
    std::optional<int> from;  // what it was
};

// What a cast asks for. The caster's own cell never turns to lava.
struct Want {
    Cell centre;
    SpellGround ground;
    std::optional<Cell> caster;
};

// A body that may be moved aside.
struct Body {
    EntityId id;
    Cell cell;
    bool player = false;
    bool present = true;  // connected, and not dying
};

struct Move {
    EntityId id;
    Cell from, to;
};

// The place that is to change, on one layer.
struct Context {
    explicit Context(const AreaGrid& of_area, int of_layer = 0) : grid(of_area), layer(of_layer) {}

    const AreaGrid& grid;
    int layer;
    SpotSet protected_cells;
    SpotSet passing;                           // under what goes away again
    SpotSet solid;                             // under what closes a way, though the grid doesn't know it
    std::function<bool(const Cell&)> allowed;  // by the place's rules; none: everywhere
    GroundLadders ladders = DEFAULT_LADDERS;
    std::vector<Cell> doors;                           // where bodies leave
    std::vector<Cell> ways_in;                         // where else they come in
    std::shared_ptr<const ReachLabels> before_labels;  // from the starts, when they are known
    bool force = false;                                // it must go through, whomever it walls off
    std::vector<Body> bodies;

    std::vector<Cell> starts() const {  // of all ways through the place
        std::vector<Cell> all = doors;
        all.insert(all.end(), ways_in.begin(), ways_in.end());
        return all;
    }
};

struct Found {
    std::vector<Change> cells;
    int skipped_protected = 0, skipped_not_allowed = 0;
    std::vector<Cell> refused;  // both
};

struct Plan {
    std::string_view reason;  // why it can't be done; empty: it can
    std::optional<Want> want;
    std::uint64_t grid_version = 0;  // of the grid that it belongs to
    int layer = 0;
    std::vector<Change> cells;
    std::vector<Move> moves;
    std::shared_ptr<const ReachLabels> before_labels, after_labels;
    LabelSet door_labels;    // that the doors have afterwards
    bool walk_same = false;  // the same ways are open as before
    std::shared_ptr<const AreaGrid> after_grid;

    bool ok() const { return reason.empty(); }
    bool is_of(const AreaGrid& grid) const { return grid.version == grid_version; }  // else it must be made anew
};

std::vector<Cell> patch_cells(const Cell& centre, int side);
int rung_kw(int kw);  // the rung of the height ladder that a ground stands on
// Nothing when the ground stays as it is.
std::optional<int> result_kw(const SpellGround& ground, int kw, const GroundLadders& ladders = DEFAULT_LADDERS);

Found cells_for(const Context& context, const Want& want);
Plan plan(const Context& context, const Want& want);
Plan plan_cells(const Context& context, std::vector<Change> cells);
std::string_view refusal_message(std::string_view reason);

// How many cells may still change, in all: casts draw on it, and time fills it.
inline constexpr double BUCKET_BURST = 50.0;
inline constexpr double BUCKET_REFILL_PER_SEC = 5.0;
double bucket_after(double level, std::int64_t elapsed_ms);

}  // namespace GroundEditRules
