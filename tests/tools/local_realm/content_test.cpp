// The world that comes with the game: everything stands on good ground, and every place can be reached.
#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <map>
#include <set>

#include "core/files.h"
#include "core/json.h"
#include "core/lists.h"
#include "local_realm/world.h"
#include "rules/creatures/npc_rules.h"
#include "rules/homes/house_rules.h"
#include "rules/people/villager_rules.h"
#include "rules/rounds/mini_game.h"
#include "rules/sky/sky_rules.h"
#include "rules/spells/making_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/wire/quests.h"
#include "rules/world/area_grid.h"
#include "rules/world/generation.h"
#include "rules/world/ground_types.h"
#include "rules/world/movement.h"
#include "rules/world/region_rules.h"

namespace {

// The content is read once, on first use, from a path relative to the working directory, and
// value() throws if there is none. All tests share this one world, so areas can be compared by
// their addresses.
const World& world() {
    static const World own = World::read("content").value();
    return own;
}

// A placement without a kind, such as a scroll or an element, takes up its own cell. A thing may
// cover several cells, and which ones depends on the way it faces.
std::vector<Cell> cells_of(const Value& placement) {
    const Cell at{int_of<int>(placement, "x"), int_of<int>(placement, "y")};
    const std::string& kind = text_of(placement, "objectKind");
    return kind.empty() ? std::vector{at}
                        : PlacementRules::cells_facing(kind, at, way_named(text_of(placement, "facing")));
}

// As players find it, with a house on every site.
AreaGrid grid_of(const WorldArea& area) {
    // The grid is built anew with each call and belongs to the caller, who may block cells in it.
    // It is costly, so tests fetch it once for each area where they can.
    AreaGrid grid = AreaGrid::build_for_area(area.width, area.height, area.layers);
    EXPECT_TRUE(grid.apply_ground(AreaGrid::decode_ground(area.ground)));
    for (const Value& placement : area.placements.items()) {
        const KindRow& kind = Kinds::row(text_of(placement, "objectKind"));
        // Only kinds that block are entered, and those that can be leapt over are marked as such.
        // Whatever doesn't block leaves its cells open to walk on.
        for (const Cell& cell : cells_of(placement))
            if (kind.blocks) grid.set_soft_block(cell, kind.jump_over);
    }
    for (const Value& door : area.portals.items())
        grid.set_portal({int_of<int>(door, "x"), int_of<int>(door, "y")}, {});
    return grid;
}

// Where people stand who are new, or come through a door.
std::vector<Cell> arrivals_in(const WorldArea& area) {
    // The entry comes first, then the target of every door in the world whose destAreaId is this
    // area. Doors that share a target add it only once.
    std::vector<Cell> arrivals{area.entry};
    for (const WorldArea& from : world().areas())
        for (const Value& door : from.portals.items())
            if (world().find(text_of(door, "destAreaId")) == &area)
                add_once(arrivals, Cell{int_of<int>(door, "destX"), int_of<int>(door, "destY")});
    return arrivals;
}

// How many steps each cell is away.
template <class MayEnter>
std::map<std::pair<int, int>, int> walk(const AreaGrid& grid, const Cell& from, MayEnter may_enter) {
    // The search spreads in rings from the start, so the first count that a cell gets is the
    // smallest, and emplace refuses any later one. The start is in the map with 0 steps and is
    // never put to may_enter: a caller has to make sure of it himself. The size of the map is the
    // number of cells reached, the start included.
    std::map<std::pair<int, int>, int> steps{{{from.x, from.y}, 0}};
    for (std::deque<Cell> next{from}; !next.empty(); next.pop_front())
        for (const Way way : WAYS) {
            ComplexItem body = ComplexItem::player("ada", "ada", next.front());
            // The body is made afresh for each try and only its cell matters. Ramps, blocks and
            // edges are thus judged by the same rules as in play, and may_enter can only narrow
            // them further.
            const Cell to = Movement::try_move(body, way, grid).position;
            if (may_enter(to) &&
                steps.emplace(std::pair(to.x, to.y), steps[{next.front().x, next.front().y}] + 1).second)
                next.push_back(to);
        }
    return steps;
}

// All that grows, falls and lies there, and what creatures leave behind who had to be fought for it.
std::set<int> elements_of(const WorldArea& area, bool and_won = true) {
    // Everything goes into one set, so it says what can be had in an area, but not how much of it.
    // With and_won false the drops of creatures are left out, for tests that ask what can be had
    // without a fight.
    std::set<int> found;
    const auto add = [&](const std::optional<Generates>& generates) {
        if (generates) found.insert({generates->kw, generates->instead_kw});
    };
    const auto add_kind = [&](const KindRow& kind) {
        add(kind.generates);
        for (const Generates& generates : kind.also_generates) add(generates);
        if (and_won) found.insert(kind.drops.begin(), kind.drops.end());
        found.insert(int_of<int>(kind.roams["roost"]["feathers"], "kw"));
    };
    for (const std::uint8_t kw : grid_of(area).ground) {
        // Ground counts by what it brings forth. Mud is also found as itself. A 0 is no ground
        // type and must not be looked up.
        if (kw != 0) add(GroundTypes::generates_of(kw));
        if (kw != 0 && GroundTypes::is_mud(kw)) found.insert(kw);
    }
    for (const Value& placement : area.placements.items()) {
        const KindRow& kind = Kinds::row(text_of(placement, "objectKind"));
        // A den adds what its creatures leave as well as what it gives itself. That goes one kind
        // deep: what those creatures might spawn in turn isn't followed.
        add_kind(kind);
        add_kind(Kinds::row(kind.spawns));
        // A placement can be an element lying there, or can have a source of its own that differs
        // from its kind's, so its own fields are read besides the row of the kind.
        found.insert({int_of<int>(placement, "kw"), int_of<int>(placement["generates"], "kw"),
                      int_of<int>(placement["generates"]["instead"], "kw")});
    }
    return found;
}

// What anybody finds who walks about where everybody is.
std::set<int> elements_about() {
    // Things from the sky are no part of any area's content and have to be added by hand. The
    // areas follow without the spoils of fights.
    std::set<int> found;
    for (const SkyThings::Light& light : {SkyRules::table().fireflies, SkyRules::table().wisps}) found.insert(light.kw);
    for (const SkyThings::Fall& fall : {SkyRules::table().star, SkyRules::table().hail, SkyRules::table().lightning})
        found.insert(fall.kw);  // Change Crystals only turn up where the ground may be shaped
    for (const WorldArea& area : world().areas()) found.merge(elements_of(area, false));
    return found;
}

// By scrolls and signs.
std::vector<std::pair<const WorldArea*, const SpellRow*>> taught_spells() {
    // Each entry keeps the area along with the spell, and a spell that is taught in two areas is
    // listed twice. The pointers lead into the shared tables, so spells can be compared by
    // address.
    std::vector<std::pair<const WorldArea*, const SpellRow*>> taught;
    for (const WorldArea& area : world().areas())
        for (const Value& placement : area.placements.items())
            if (const std::string& spell = text_of(placement, "spellId"); !spell.empty())
                taught.emplace_back(&area, &Spells::spell_of(spell));
    return taught;
}

}  // namespace

TEST(Content, ThingsStandOnGoodGround) {
    for (const WorldArea& area : world().areas()) {
        // The grid here is built from the ground alone. In the full one the things themselves
        // would block their cells, and none of them would seem to stand on walkable ground.
        AreaGrid grid = AreaGrid::build_for_area(area.width, area.height);
        grid.apply_ground(AreaGrid::decode_ground(area.ground));
        CellSet taken;
        // The doors are the first to be taken, so that a thing on a door fails in the same way as
        // two things on one cell.
        for (const Value& door : area.portals.items()) taken.insert({int_of<int>(door, "x"), int_of<int>(door, "y")});
        for (const Value& placement : area.placements.items()) {
            const std::string kind = text_of(placement, "objectKind");
            const std::string spell = text_of(placement, "spellId");
            EXPECT_TRUE(text_of(placement, "kind") == "element" || !kind.empty() || !spell.empty()) << area.slug;
            EXPECT_TRUE(kind.empty() || Kinds::has_kind(kind)) << area.slug << ": " << kind;
            EXPECT_TRUE(spell.empty() || !Spells::spell_of(spell).id.empty()) << area.slug << ": " << spell;
            // Kinds that belong on water must have liquid under each of their cells. All others
            // may stand in shallow water, but not where one has to swim. A placement that has only
            // a spell is looked up under the spell's name.
            const bool is_of_water = !Kinds::row(kind.empty() ? spell : kind).on.empty();
            for (const Cell& cell : cells_of(placement)) {
                EXPECT_TRUE(grid.is_walkable(cell) && !grid.is_lava(cell) &&
                            (is_of_water ? grid.is_liquid(cell) : !grid.is_swim(cell)))
                    << area.slug << ": " << kind << " at " << cell;
                EXPECT_TRUE(taken.insert(cell).second)
                    << area.slug << ": " << kind << " stands in something at " << cell;
            }
        }
    }
}

TEST(Content, EveryPlaceCanBeReached) {
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        // The walks below don't test their own start, so a blocked entry has to end the test here.
        ASSERT_TRUE(grid.is_walkable(area.entry)) << area.slug;
        // Doors must be reached with dry feet and without lava, so nobody needs to swim to travel
        // on.
        const auto dry = walk(grid, area.entry, [&](const Cell& to) { return !grid.is_swim(to) && !grid.is_lava(to); });
        for (const Value& door : area.portals.items())
            EXPECT_TRUE(dry.contains({int_of<int>(door, "x"), int_of<int>(door, "y")}))
                << area.slug << ": the door to " << text_of(door, "destName");

        // For the rest swimming is allowed. Every walkable cell without lava must then be found,
        // which shows up any pocket that is closed in by things or by steep ground.
        const auto wet = walk(grid, area.entry, [&](const Cell& to) { return !grid.is_lava(to); });
        for (int y = 0; y < area.height; ++y)
            for (int x = 0; x < area.width; ++x)
                if (grid.is_walkable({x, y}) && !grid.is_lava({x, y}))
                    EXPECT_TRUE(wet.contains({x, y})) << area.slug << " " << Cell{x, y};
    }
}

TEST(Content, DoorsLeadToOpenGround) {
    for (const WorldArea& area : world().areas())
        for (const Value& door : area.portals.items()) {
            // A door home leads to a different area for each player, so it names none. The home of
            // "ada" stands for all of them here.
            const bool leads_home = text_of(door, "destSpecial") == "home_area";
            const WorldArea* to = world().find(leads_home ? World::home_of("ada") : text_of(door, "destAreaId"));
            ASSERT_TRUE(to) << area.slug;
            const Cell arrival{int_of<int>(door, "destX"), int_of<int>(door, "destY")};
            // An arrival on another door would send the player straight on, so the cell has to be
            // open and no portal.
            EXPECT_TRUE(grid_of(*to).is_walkable(arrival) && !grid_of(*to).is_portal(arrival)) << area.slug;
        }
}

// Their frames are wider than the one cell that leads on, and players go past what is in their way.
TEST(Content, GreatDoorsLetNobodyThroughBesideTheirOpening) {
    int doors = 0;
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        for (const Value& door : area.portals.items()) {
            const Cell at{int_of<int>(door, "x"), int_of<int>(door, "y")};
            // Only doors with the great look count, and of these only the ones where somebody
            // arrives on the cell just south, because players walk up to them from there.
            if (text_of(door, "look") != "great" || !holds(arrivals_in(area), at + step_of(Way::SOUTH))) continue;
            ++doors;
            for (const int side : {-1, 1}) {
                // For a door at (10, 5) the walks begin at (9, 6) and (11, 6), to the left and
                // right of the way in. Each goes north for up to three steps and slips aside where
                // north is barred, first outwards and then towards the opening.
                ComplexItem body = ComplexItem::player("ada", "ada", at + Step{side, 1});
                for (int steps = 0; steps < 3 && body.grid_position != at; ++steps)
                    for (const Way way : {Way::NORTH, side < 0 ? Way::NORTHWEST : Way::NORTHEAST,
                                          side < 0 ? Way::NORTHEAST : Way::NORTHWEST})
                        if (const auto next = Movement::try_move(body, way, grid); next.result == Movement::OK) {
                            body.grid_position = next.position;
                            break;
                        }
                // Standing level with the door, or in it, is fine. A smaller y means that the body
                // got past the frame, which for a door at y 5 is any cell with y 4 or less.
                EXPECT_GE(body.grid_position.y, at.y) << area.slug << " at " << at;
            }
        }
    }
    // Without this count the test would pass unnoticed if no door had that look any more.
    EXPECT_GT(doors, 0);
}

// Who comes through a door still holds the way that he came.
TEST(Content, NobodyWalksStraightOnIntoLava) {
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        for (const Cell& arrival : arrivals_in(area))
            for (const Way way : {Way::NORTH, Way::EAST, Way::SOUTH, Way::WEST}) {
                // Four steps are tried in each of the four straight ways. Where the way is barred
                // the body stays put and tries again, so a wall before the lava is protection
                // enough.
                ComplexItem body = ComplexItem::player("ada", "ada", arrival);
                for (int steps = 0; steps < 4; ++steps) {
                    body.grid_position = Movement::try_move(body, way, grid).position;
                    EXPECT_FALSE(grid.is_lava(body.grid_position)) << area.slug << ": from " << arrival;
                }
            }
    }
}

// Its words would lie over the first that they see there.
TEST(Content, NobodyComesInBesideASign) {
    for (const WorldArea& area : world().areas())
        for (const Value& placement : area.placements.items()) {
            if (text_of(placement, "objectKind") != "signpost") continue;
            const Cell sign{int_of<int>(placement, "x"), int_of<int>(placement, "y")};
            for (const Cell& arrival : arrivals_in(area))
                EXPECT_GT(chebyshev(sign, arrival), 1) << area.slug << ": " << text_of(placement, "title");
        }
}

// Towers may stand wherever they bar no door, and take their time to fall.
TEST(Content, NothingOnASingleCellShutsPeopleIn) {
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        // The rules for making need to know which cells hold things, so each cell of every thing
        // is entered both as solid and as taken whole. Scrolls and loose elements are left out.
        MakingRules::Place place(grid, {});
        for (const Value& placement : area.placements.items())
            for (const Cell& cell : cells_of(placement))
                if (!text_of(placement, "objectKind").empty()) place.solid.insert(cell), place.taken.take_whole(cell);
        const auto reach = [](const AreaGrid& ground, const Cell& from) {
            return walk(ground, from, [](const Cell&) { return true; }).size();
        };
        // The measure is the number of cells reached from the entry with nothing added, water and
        // lava included.
        const std::size_t all = reach(grid, area.entry);
        for (const Cell& arrival : arrivals_in(area))
            for (int y = 0; y < area.height; ++y)
                for (int x = 0; x < area.width; ++x) {
                    const Cell cell{x, y};
                    // Walking the whole area for each cell would take long, so most are sorted out
                    // beforehand: the arrival itself, cells where nothing may be made, and cells
                    // that cut nothing off when they are closed.
                    if (cell == arrival || !MakingRules::will_do(place, "", cell) ||
                        !CarryRules::cuts_off(grid, {cell}, place.solid))
                        continue;
                    // The cell is closed in a copy, so that each try begins with the area as it
                    // is.
                    AreaGrid shut = grid;
                    shut.set_soft_block(cell);
                    // More than four fifths must remain in reach: of 1000 cells, at least 801. A
                    // small corner may be closed off, the way into the area may not. The
                    // multiplication has to come first, as 4 / 5 alone is 0 in whole numbers.
                    EXPECT_GT(reach(shut, arrival), all * 4 / 5) << area.slug << " " << cell << " before " << arrival;
                }
    }
}

// Whoever is new has something to climb, to swim in and to jump over within ten steps.
TEST(Content, TheVillageSquareInvitesToPlay) {
    const WorldArea& village = *world().find(world().start());
    const AreaGrid grid = grid_of(village);
    bool climbs = false, swims = false, jumps = false;
    // The walk may go anywhere, also through water, and its counts are the fewest steps to each
    // cell, so ten is the true distance for a newcomer.
    for (const auto& [at, steps] : walk(grid, village.entry, [](const Cell&) { return true; })) {
        if (steps > 10) continue;
        const Cell cell{at.first, at.second};
        climbs |= grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE;
        swims |= grid.is_swim(cell);
        for (const Way way : {Way::NORTH, Way::SOUTH, Way::EAST, Way::WEST}) {
            ComplexItem body = ComplexItem::player("ada", "ada", cell);
            const Cell over = cell + step_of(way);
            // A jump counts only if the next cell can't be walked on and the leap over it
            // succeeds. Hopping over open ground would prove nothing.
            jumps |= !grid.is_walkable(over) && Movement::try_jump(body, way, grid, false).result == Movement::OK;
        }
    }
    EXPECT_TRUE(climbs);
    EXPECT_TRUE(swims);
    EXPECT_TRUE(jumps);
}

// Everybody begins there, and what somebody makes stays.
TEST(Content, TheVillageSquareCannotBeBuiltUp) {
    const WorldArea& village = *world().find(world().start());
    const std::vector<Region> regions = RegionRules::parse(village.told["regions"]);
    // The entry and all cells of the moon-wells have to stay free. More than one cell must come
    // together, or no well was found and half of the test would be idle.
    std::vector<Cell> kept_free{village.entry};
    for (const Value& placement : village.placements.items())
        if (text_of(placement, "objectKind") == "moon-well")
            for (const Cell& cell : cells_of(placement)) kept_free.push_back(cell);
    EXPECT_GT(kept_free.size(), 1U);
    for (const SpellRow& spell : Spells::all()) {
        // Left out are spells that make nothing, those whose work goes into the arms, and those
        // that make creatures, since none of these leaves a thing standing on the ground.
        if (!spell.makes || spell.makes->into_arms || Kinds::row(spell.makes->kind).family == Family::CREATURE)
            continue;
        for (const Cell& cell : kept_free)
            for (const Way way : WAYS) {
                // What is asked is where the maker stands, not where the thing ends up. For a cell
                // at (10, 10) the maker to the east is at (13, 10), and casting must be forbidden
                // there, whether by a region or by the area's own rules.
                const Cell maker = cell + step_of(way) + step_of(way) + step_of(way);
                EXPECT_FALSE(RegionRules::has_rule(RegionRules::rules_at(regions, village.told["rules"], maker),
                                                   "cast:" + spell.category))
                    << spell.id << " from " << maker;
            }
    }
}

// Nor can what grows in one place only.
TEST(Content, WhatGrowsInOnePlaceOnlyCannotBeBuiltUp) {
    // Each row names an area and a ground type that has to keep its place there. The types are
    // numbers, so a change to the ground table has to be followed here.
    const struct {
        const char* area;
        int ground;
    } places[] = {{"ember-wilds", 48},    {"village-of-tev", 46}, {"village-of-tev", 10},
                  {"village-of-tev", 41}, {"village-of-tev", 58}, {"village-of-tev", 61}};
    for (const auto& place : places) {
        const WorldArea& area = *world().find(place.area);
        const std::vector<Region> regions = RegionRules::parse(area.told["regions"]);
        const AreaGrid grid = grid_of(area);
        int cells = 0;
        for (Cell cell; cell.y < grid.height; ++cell.y)
            for (cell.x = 0; cell.x < grid.width; ++cell.x) {
                if (grid.ground_at(cell) != place.ground) continue;
                ++cells;
                // Whoever wants to build on such a cell can stand right beside it, so both kinds
                // of casting must be forbidden on all cells around each one.
                for (const Way way : WAYS)
                    for (const char* category : {"cast:nature", "cast:sources"})
                        EXPECT_FALSE(RegionRules::has_rule(
                            RegionRules::rules_at(regions, area.told["rules"], cell + step_of(way)), category))
                            << area.slug << " from " << cell + step_of(way);
            }
        // If the map is redrawn and the ground vanishes from the area, the checks above would have
        // nothing to look at. This makes that a failure.
        EXPECT_GT(cells, 0) << area.slug << " has no " << place.ground;
    }
}

// Nor can the road that the first sign shows: the way around it leads past the hounds.
TEST(Content, TheRoadToTheMarshCannotBeBuiltUp) {
    const WorldArea& wilds = *world().find("ember-wilds");
    const std::vector<Region> regions = RegionRules::parse(wilds.told["regions"]);
    const AreaGrid grid = grid_of(wilds);
    const Cell over_the_planks{39, 42};
    for (const char* const category : {"cast:nature", "cast:sources", "cast:tower"}) {
        // The walk enters only cells where the category is forbidden. If it gets to the planks, an
        // unbroken road leads there from the entry on which nobody may build.
        const auto open = walk(grid, wilds.entry, [&](const Cell& to) {
            return !RegionRules::has_rule(RegionRules::rules_at(regions, wilds.told["rules"], to), category);
        });
        EXPECT_TRUE(open.contains({over_the_planks.x, over_the_planks.y})) << category;
    }
    int width = 0;
    // Counted are all cells in column 34 that have the same ground as {34, 42}. With four of them
    // or more, a few people standing still don't fill the crossing.
    for (Cell cell{34, 0}; cell.y < grid.height; ++cell.y) width += grid.ground_at(cell) == grid.ground_at({34, 42});
    EXPECT_GE(width, 4) << "two or three who brew on the planks leave a way";
}

TEST(Content, EveryElementComesFromSomewhere) {
    // The list is gathered from all sources, and here it doesn't matter how hard a thing is to
    // get: the spoils of fights count, as do rewards, what things spill, and the gifts of quests.
    std::set<int> found = elements_about();
    for (const WorldArea& area : world().areas()) {
        found.merge(elements_of(area));
        for (const Value& placement : area.placements.items()) {
            const KindRow& kind = Kinds::row(text_of(placement, "objectKind"));
            found.insert(kind.rewards.begin(), kind.rewards.end());
            for (const Value& roll : kind.spills["roll"].items())
                for (const Value& kw : roll["kws"].items()) found.insert(kw.as_int<int>());
        }
    }
    const Value quests = Json::read(NativeFiles::read("content/quillhaven.quests.json").content).value();
    for (const auto& [id, quest] : quests.entries())
        for (const Value& gift : quest["gives"].items()) found.insert(int_of<int>(gift, "kw"));
    // Elements are numbered from 1 to 64. Those that are marked as placeholders may be missing
    // from the world.
    for (int kw = 1; kw <= 64; ++kw)
        EXPECT_TRUE(found.contains(kw) || GroundTypes::element_of(kw)->placeholder)
            << GroundTypes::element_of(kw)->name;
}

// Whoever had it from elsewhere would only have to look in.
TEST(Content, WhatQuestsWantFromAPlaceIsFoundThereAlone) {
    int fetched = 0;
    const Value quests = Json::read(NativeFiles::read("content/quillhaven.quests.json").content).value();
    for (const auto& [id, quest] : quests.entries()) {
        const WorldArea* place = nullptr;
        for (const Value& step : quest["steps"].items()) {
            // The place is remembered from step to step: a "be" sets it, and each "hold" after it
            // belongs to that place until another "be" comes. A "hold" before the first place is
            // passed over.
            if (step.has("be")) place = world().find(text_of(step, "be"));
            if (!place || !step.has("hold")) continue;
            ++fetched;
            // The other areas are searched with the spoils of their fights included, as something
            // won elsewhere would spoil the errand just as well.
            for (const WorldArea& area : world().areas())
                EXPECT_FALSE(&area != place && elements_of(area).contains(int_of<int>(step, "hold")))
                    << id << ": " << area.slug << " has it, too";
        }
    }
    // Quests that no longer name a place would leave nothing to compare, so a least number of such
    // errands is asked for.
    EXPECT_GT(fetched, 3);
}

// Nobody has to win a fight for it first.
TEST(Content, WhatIsTaughtCanBeCastThere) {
    // This list is without the spoils of fights. It covers the whole world, so an ingredient may
    // well come from another area than the one where the spell is taught.
    const std::set<int> about = elements_about();
    EXPECT_GE(taught_spells().size(), 14U);
    for (const auto& [area, spell] : taught_spells()) {
        for (const int kw : spell->ingredients)
            EXPECT_TRUE(about.contains(kw)) << spell->id << " needs " << GroundTypes::element_of(kw)->name;
        // The rules of the area itself are asked, not those of a region in it, so the spell can be
        // tried out wherever no region says otherwise.
        EXPECT_TRUE(RegionRules::has_rule(area->told["rules"], "cast:" + spell->category))
            << area->slug << " allows no " << spell->category;
    }
}

// By a scroll, a sign, or the card of a quest, which is brief about known spells: "Fireballs know the Sunflower".
TEST(Content, EverySpellIsTaught) {
    const auto taught = taught_spells();
    const auto names = [](const std::string& card, const std::string& word) { return card.find(word) != card.npos; };
    // A card passes if each ingredient is either named in it or belongs to a taught spell of the
    // same type that it names. Names are sought as parts of the text: a taught spell called
    // Fireball would be found in "Fireballs" and bring its ingredients along, and only the
    // Sunflower has to be named by itself.
    const auto says = [&](const std::string& card, const SpellRow& spell) {
        std::set<int> named;
        for (const auto& [area, known] : taught)
            if (known->type == spell.type && names(card, known->name))
                named.insert(known->ingredients.begin(), known->ingredients.end());
        return std::ranges::all_of(spell.ingredients, [&](int kw) {
            return named.contains(kw) || names(card, GroundTypes::element_of(kw)->name);
        });
    };
    for (const SpellRow& spell : Spells::all())
        EXPECT_TRUE(std::ranges::any_of(taught, [&](const auto& way) { return way.second == &spell; }) ||
                    std::ranges::any_of(Quests::main_order(),
                                        [&](const std::string& quest) { return says(Quests::hint_of(quest), spell); }))
            << spell.id << ": no scroll, sign or quest's card names what it is made of";
}

TEST(Content, HollowsAreWonForWhatLiesNowhereElse) {
    int hollows = 0;
    for (const WorldArea& area : world().areas()) {
        std::vector<const KindRow*> dens;
        bool has_boss = false, teaches_to_win = false;
        for (const Value& placement : area.placements.items()) {
            const KindRow& kind = Kinds::row(text_of(placement, "objectKind"));
            if (!kind.spawns.empty()) dens.push_back(&kind);
            has_boss |= kind.boss.has_value();
            teaches_to_win |= text_of(placement, "spellId") == "lightning-tower";
        }
        // Only small games without a boss are meant. The dens and the scroll are gathered first,
        // as the boss may come last among the placements.
        if (text_of(area.told, "areaType") != "mini_game" || has_boss) continue;
        ++hollows;
        EXPECT_TRUE(teaches_to_win) << area.slug << ": players are told to find that scroll as the round begins";
        // The lines below take the first den as the measure for the others, so there has to be
        // one.
        ASSERT_FALSE(dens.empty()) << area.slug;
        // The way leads from the den to the creature that it lets out, then to what that creature
        // is after, and to the rewards of that. None of these may be had in the area by other
        // means.
        for (const int kw : Kinds::row(Kinds::row(dens.front()->spawns).targets).rewards)
            EXPECT_FALSE(elements_of(area).contains(kw)) << area.slug << ": any of it claims the reward";
        // The number to be stopped is shared among the dens. A wave begins with the creature
        // numbered "from", so with a share of 10 a wave from 9 still comes, while one from 10
        // never would.
        const int share = MiniGame::den_budget(dens.front()->stop_to_win, static_cast<int>(dens.size()));
        for (const KindRow* den : dens) {
            EXPECT_EQ(den->spawns, dens.front()->spawns) << area.slug << ": it lets out some of those to be stopped";
            for (const Value& wave : den->waves.items())
                EXPECT_LT(int_of(wave, "from"), share) << area.slug << ": a wave that never comes";
        }
    }
    EXPECT_GT(hollows, 0);
}

// They go by land, and around nothing that is put in their way.
TEST(Content, HuntersComeOutOfTheirDens) {
    int dens = 0;
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        for (const Value& placement : area.placements.items()) {
            // The second lookup leads from the den to its creature. Placements that let nothing
            // hostile out are skipped.
            const KindRow& hunter = Kinds::row(Kinds::row(text_of(placement, "objectKind")).spawns);
            if (!hunter.hostile) continue;
            ++dens;
            std::size_t farthest = 0;
            for (const Cell& den : cells_of(placement))
                for (const Way way : WAYS) {
                    const auto may_enter = [&](const Cell& to) {
                        return NpcRules::may_stand(grid, to, {}, NpcRules::footing_of(hunter));
                    };
                    // The walks begin beside the den, because its own cells may be blocked. A
                    // start has to be ground that this hunter can stand on, since walk doesn't
                    // check it.
                    if (const Cell beside = den + step_of(way); may_enter(beside))
                        farthest = std::max(farthest, walk(grid, beside, may_enter).size());
                }
            // Despite its name the number is a count of cells, not a distance: the best start
            // around the den must give the hunter more than 20 cells to roam. Starts that lead
            // into a corner do no harm as long as another leads out.
            EXPECT_GT(farthest, 20U) << area.slug << ": " << text_of(placement, "objectKind") << " at "
                                     << cells_of(placement).front();
        }
    }
    EXPECT_GT(dens, 0);
}

// The card of a new spell covers everything, and whoever comes in has to see what bites.
TEST(Content, NoScrollLiesInTheFirstStepTowardsHunters) {
    for (const WorldArea& area : world().areas()) {
        const Value::Array& placed = area.placements.items();
        // The scrolls only matter where some den lets out hostile creatures, and that is settled
        // once for the whole area.
        const bool is_hunted = std::any_of(placed.begin(), placed.end(), [](const Value& thing) {
            return Kinds::row(Kinds::row(text_of(thing, "objectKind")).spawns).hostile;
        });
        for (const Cell& arrival : arrivals_in(area))
            for (const Value& door : area.portals.items()) {
                // The step is the way from a door to an arrival, and whoever keeps going takes it
                // once more. With a door at (5, 9) and an arrival at (5, 8) no scroll may lie at
                // (5, 7). Doors far from the arrival are tried too, and only point to cells
                // farther off.
                const Step first = arrival - Cell{int_of<int>(door, "x"), int_of<int>(door, "y")};
                for (const Value& thing : placed)
                    EXPECT_FALSE(is_hunted && !text_of(thing, "spellId").empty() &&
                                 arrival + first == Cell(int_of<int>(thing, "x"), int_of<int>(thing, "y")))
                        << area.slug << ": " << text_of(thing, "spellId");
            }
    }
}

// The flames around a ring stand level, and fights need room around them.
TEST(Content, ArenasLieOnEvenGround) {
    int arenas = 0;
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        for (const Region& region : RegionRules::parse(area.told["regions"])) {
            if (region.type != "arena") continue;
            ++arenas;
            const CellRect& ring = region.rect;
            // Three cells are added on each side, hence 6 to the width and height. A ring from x
            // 10 with a width of 5 is looked at from x 7 to x 17.
            const CellRect around{ring.x - 3, ring.y - 3, ring.width + 6, ring.height + 6};
            for (int y = around.y; y < around.y + around.height; ++y)
                for (int x = around.x; x < around.x + around.width; ++x)
                    EXPECT_TRUE(grid.is_walkable({x, y}) && !grid.is_portal({x, y}) && !grid.is_liquid({x, y}) &&
                                grid.level_at({x, y}) == grid.level_at({ring.x, ring.y}))
                        << area.slug << " " << Cell{x, y};
            for (const Value& placement : area.placements.items())
                EXPECT_FALSE(around.holds({int_of<int>(placement, "x"), int_of<int>(placement, "y")}))
                    << area.slug << ": " << text_of(placement, "objectKind");
        }
    }
    EXPECT_GT(arenas, 0);
}

// Whoever came first would have them all shoot at the bell, from inside the ring or from beside it.
TEST(Content, NobodyBuildsTowersAtAnArena) {
    for (const WorldArea& area : world().areas()) {
        const std::vector<Region> regions = RegionRules::parse(area.told["regions"]);
        // Areas without an arena are free to allow towers. Where there is one, the ban has to hold
        // in the whole area, and no region may lift it again.
        if (std::ranges::find(regions, "arena", &Region::type) == regions.end()) continue;
        EXPECT_FALSE(RegionRules::has_rule(area.told["rules"], "cast:tower")) << area.slug;
        for (const Region& region : regions)
            EXPECT_FALSE(RegionRules::has_rule(region.rules, "cast:tower")) << region.id;
    }
}

// Whatever is in it: whoever casts first would have won.
TEST(Content, NothingThatNeedsNoAimKillsAtOnce) {
    for (const SpellRow& spell : Spells::all()) {
        if (spell.delivery != Delivery::HOMING && spell.delivery != Delivery::AREA) continue;
        for (const SpellWild& wild : spell.wild)
            for (int kw = 1; kw <= 64; ++kw) {
                // One open ingredient at a time is swapped for each of the 64 elements, and the
                // effect is worked out as for a real cast.
                const SpellEffect effect = Spells::scaled_effect(spell.id, {{wild.at, kw}}).effect;
                // Several hits count together: a damage of 5 with a count of 3 is 15. Without a
                // count it is one hit, without damage nothing. The sum has to stay below a
                // player's full health, as an equal amount would already kill.
                EXPECT_LT(effect.damage.value_or(0) * effect.count.value_or(1), Kinds::row("player").hp_max)
                    << spell.id << " with " << GroundTypes::element_of(kw)->name;
            }
    }
}

// On their own land it costs them nothing.
TEST(Content, WhatPlayersMakeShedsNothingRare) {
    // Each kind that a spell can make is asked for its sources, and both the usual element and the
    // one that may come instead are looked at. A 0 means that there is none and has no row to look
    // up.
    for (const SpellRow& spell : Spells::all())
        for (const std::string& kind : Spells::makes_kinds_of(spell.id))
            for (const Generation::Source& source : Generation::object_generators(kind, {}))
                for (const int kw : {source.generates.kw, source.generates.instead_kw})
                    if (kw > 0)
                        EXPECT_LT(Spells::rarity_times(GroundTypes::element_of(kw)->rarity),
                                  Spells::rarity_times("rare"))
                            << kind << " sheds " << GroundTypes::element_of(kw)->name;
}

// What lives there may bite guests, and its owner casts whatever there is.
TEST(Content, LandsAllowAllThatTheirOwnersCanDo) {
    const WorldArea* land = world().find(World::land_of("ada"));
    ASSERT_TRUE(land);
    EXPECT_TRUE(RegionRules::has_rule(land->told["rules"], "harm"));
    // The lists are compared by length: a new category of spells makes this fail until lands allow
    // it, too.
    EXPECT_EQ(RegionRules::cast_keys(land->told["rules"]).size(), Spells::cast_keys().size());
    bool is_deep = false, is_shallow = false, is_high = false;
    const AreaGrid grid = grid_of(*land);
    // One cell of each sort is enough: water to swim in, liquid that isn't deep enough for that,
    // and ground above level 0.
    for (const std::uint8_t kw : grid.ground) {
        is_deep |= GroundTypes::is_swim(kw);
        is_shallow |= GroundTypes::is_liquid(kw) && !GroundTypes::is_swim(kw);
        is_high |= GroundTypes::ground_of(kw).level > 0;
    }
    EXPECT_TRUE(is_deep && is_shallow && is_high);
}

// As they go: straight ahead, or first to where that leads them there. The map shows from where they get home.
TEST(Content, VillagersGetHome) {
    // As long as no straight way leads on, the villager is moved to the cell that the detour
    // names. A way that can be walked counts as getting home, and so does standing on the
    // doorstep; a detour to nowhere does not. The loop has no limit of its own, so detours must
    // not lead around in a circle.
    const auto gets_home = [](const AreaGrid& grid, std::optional<Cell> at, const Cell& doorstep) {
        while (at && at != doorstep && VillagerRules::walk(grid, *at, doorstep) == Way::NONE)
            at = VillagerRules::detour(grid, *at, doorstep);
        return at.has_value();
    };
    int homes = 0;
    for (const WorldArea& area : world().areas()) {
        const AreaGrid grid = grid_of(area);
        for (const Value& house : area.placements.items()) {
            // Only houses that belong to somebody have an "of", and that name is used in the
            // messages.
            const std::string& who = text_of(house, "of");
            if (who.empty()) continue;
            ++homes;
            const Cell doorstep = HouseRules::doorstep_of({int_of<int>(house, "x"), int_of<int>(house, "y")});
            EXPECT_TRUE(NpcRules::may_stand(grid, doorstep, {})) << who << " has no room at home";
            int found = 0, all = 0;
            std::string map;
            for (int y = 0; y < area.height; ++y, map += '\n')
                for (int x = 0; x < area.width; ++x) {
                    const Cell cell{x, y};
                    // Only cells on the level of the doorstep count, where a villager can stand.
                    // Hills and hollows aren't held against him.
                    const bool is_meant =
                        NpcRules::may_stand(grid, cell, {}) && grid.flat_level(cell) == grid.level_at(doorstep);
                    const bool is_found = is_meant && gets_home(grid, cell, doorstep);
                    all += is_meant;
                    found += is_found;
                    // In the map @ is the doorstep, a dot is a cell from where he gets home, an x
                    // one where he is stuck, and a blank one that doesn't count.
                    map += cell == doorstep ? '@' : !is_meant ? ' ' : is_found ? '.' : 'x';
                }
            // More than nine tenths must do: of 250 cells at least 226. A few odd corners are
            // allowed, and the map in the message shows where they are.
            EXPECT_GT(found, all * 90 / 100)
                << who << " gets home from " << found << " of " << all << " cells of " << area.slug << '\n'
                << map;
        }
    }
    EXPECT_GT(homes, 0);
}
