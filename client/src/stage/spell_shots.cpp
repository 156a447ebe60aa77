// Pictures of spells, moment by moment: how they fly and land, what they leave on bodies, towers, and what comes out of
// cauldrons.
#include <algorithm>
#include <cmath>

#include "client/effects/pieces.h"
#include "client/stage/world_shots.h"
#include "core/arguments.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/brew_rules.h"
#include "rules/spells/spells.h"

namespace {

using Shots = WorldShots&;
using Moments = WorldShots::Moments;

// Ben stands five cells east of Ada in the same row. The paths, landings and towers below count on
// that row and on Ben being to the right.
constexpr Cell CASTER{9, 12}, TARGET{14, 12}, BETWEEN{12, 12};
constexpr Atmosphere::Pose DUSK{5.8, 6.4, 500};

// Ada and Ben on a meadow. TEV_SHOTS_NIGHT=1 shows what glows.
void on_meadow(Shots shots, const std::string& name, const Cell& middle, const std::function<void(ToldWorld&)>& plan,
               const Moments& moments, float zoom = 0.6f) {
    shots.tell(
        name, ToldWorld::MEADOW, {1, 1},
        [&](ToldWorld& world) {
            if (!environment("TEV_SHOTS_NIGHT").empty()) world.hold_hour(DUSK);
            world.bodies = {{.id = "ada", .cell = CASTER}, {.id = "ben", .cell = TARGET}};
            // The plan runs after Ada and Ben are set, so it can move, replace or clear them.
            plan(world);
            world.fix_camera(players_look(world.place_of(middle), zoom));
        },
        moments);
}

// --- Battle ---

int shots_of(const SpellRow& spell) { return spell.effect.creature.empty() ? 1 : spell.effect.count.value_or(1); }

// Only area spells that bring creatures send their shots outwards; other area spells have no path
// and land at one cell.
bool goes_all_around(const SpellRow& spell) {
    return spell.delivery == Delivery::AREA && !spell.effect.creature.empty();
}

// Gives each shot an equal share of the circle: with four shots, the parts passed on are 0, 0.25,
// 0.5 and 0.75. The point is scaled by the distance in cells and rounded to the nearest cell, so
// neighbouring steps may not be evenly spaced.
Cell on_its_way_around(const SpellRow& spell, int shot, int cells) {
    const glm::vec3 way = on_circle(static_cast<float>(shot) / static_cast<float>(shots_of(spell)));
    const auto out = static_cast<float>(cells);
    return CASTER + Step{static_cast<int>(std::lround(way.x * out)), static_cast<int>(std::lround(way.z * out))};
}

// From Ada to Ben, in a fan when there are several, or evenly all around her.
Value path_of(const SpellRow& spell, int shot, int count) {
    Value path = Value::array();
    if (goes_all_around(spell)) {
        // The radius must be set for such a spell. The path starts one step from Ada and ends at
        // the radius, the very cell where land() puts the same shot.
        for (int i = 1; i <= *spell.effect.radius; ++i) {
            const Cell cell = on_its_way_around(spell, shot, i);
            path.push(Value::object({{"x", cell.x}, {"y", cell.y}}));
        }
        return path;
    }
    for (int x = CASTER.x + 1; x <= TARGET.x; ++x) {
        // The first two cells are shared and the fan opens from the third. With three shots, (3 -
        // 1) / 2 is 1, so they go -1, 0 and 1 rows aside; with two shots they go 0 and 1, as the
        // division drops the half.
        const int aside = x - CASTER.x > 2 ? shot - (count - 1) / 2 : 0;
        path.push(Value::object({{"x", x}, {"y", CASTER.y + aside}}));
    }
    return path;
}

// Tells the cast as the game would hear it. Homing shots name their target and shots ahead or all
// around carry a path; for other deliveries the list stays empty. The spell's id doubles as the
// cast's id, and land() has to use the same one.
void cast(ToldWorld& world, const SpellRow& spell) {
    Value shots = Value::array();
    const int count = shots_of(spell);
    for (int i = 0; i < count; ++i) {
        if (spell.delivery == Delivery::HOMING) shots.push(Value::object({{"shot", i}, {"targetId", "ben"}}));
        if (spell.delivery == Delivery::AHEAD || goes_all_around(spell))
            shots.push(Value::object({{"shot", i}, {"path", path_of(spell, i, count)}}));
    }
    world.tell("spell_cast", Value::object({{"castId", spell.id},
                                            {"spellId", spell.id},
                                            {"casterId", "ada"},
                                            {"delivery", word_of(spell.delivery)},
                                            {"x", CASTER.x},
                                            {"y", CASTER.y},
                                            {"facing", "east"},
                                            {"speed", spell.effect.speed.value_or(8)},
                                            {"radius", spell.effect.radius.value_or(3)},
                                            {"shots", shots}}));
}

// Only what the spell really does is put in the hit; a missing field means no such effect, while a
// damage of 0 that is set is still told. Fractions are cut off.
Value hit_of(const SpellRow& spell, const EntityId& on) {
    Value hit = Value::object({{"entityId", on}});
    if (spell.effect.damage) hit.set("damage", static_cast<int>(*spell.effect.damage));
    if (spell.effect.heal) hit.set("healed", static_cast<int>(*spell.effect.heal));
    if (!spell.effect.status.empty()) hit.set("status", spell.effect.status);
    return hit;
}

// Every shot lands, but only the first carries the hits, so a spell with several shots does not
// tell the same damage again for each. Whoever is hit should therefore stand where shot 0 ends.
void land(ToldWorld& world, const SpellRow& spell, const Cell& at, const Value& hits) {
    for (int i = 0; i < shots_of(spell); ++i) {
        const Cell cell = goes_all_around(spell) ? on_its_way_around(spell, i, *spell.effect.radius) : at;
        world.tell("spell_landed", Value::object({{"castId", spell.id},
                                                  {"spellId", spell.id},
                                                  {"shot", i},
                                                  {"x", cell.x},
                                                  {"y", cell.y},
                                                  {"hits", i == 0 ? hits : Value::array()}}));
    }
}

// All statuses have the same time left, so the marks differ only by id, amount and data.
Value status(const char* id, double amount = 0, const Value& data = Value()) {
    return Value::object({{"id", id}, {"left", 9000}, {"amount", amount}, {"data", data}});
}

// All that a spell can leave on a body; in the end, all at once.
void take_marks(Shots shots) {
    const Value tint = Value::object({{"kw", 22}}), bush = Value::object({{"kind", "round-bush"}});
    // The last entry wears eight of the ten marks together; invisible and disguised are only shown
    // alone.
    const std::vector<std::pair<const char*, std::vector<Value>>> marks = {
        {"frozen", {status("frozen")}},
        {"slowed", {status("slowed", 0.5)}},
        {"swift", {status("swift", 1.5)}},
        {"vigour", {status("vigour", 2)}},
        {"hearty", {status("hearty", 10)}},
        {"shielded", {status("shielded", 12)}},
        {"rebound", {status("rebound")}},
        {"invisible", {status("invisible")}},
        {"tinted", {status("tinted", 0, tint)}},
        {"disguised", {status("disguised", 0, bush)}},
        {"everything",
         {status("frozen"), status("slowed", 0.5), status("swift", 1.5), status("vigour", 2), status("hearty", 10),
          status("shielded", 12), status("rebound"), status("tinted", 0, tint)}}};
    on_meadow(shots, "marks", {12, 12},
              [&](ToldWorld& world) {
                  world.bodies.clear();
                  for (const auto& [name, worn] : marks) {
                      // The place follows from the number of bodies so far, so it has to be read
                      // before body() adds the next. Six stand in a row: the seventh, with i = 6,
                      // starts the second row at 7, 13.
                      const int i = static_cast<int>(world.bodies.size());
                      ToldWorld::Body& body = world.body(name);
                      body.cell = {7 + i % 6 * 2, 10 + i / 6 * 3};
                      body.statuses = Value::array(worn);
                  }
              },
              {0.7});
    on_meadow(shots, "marked-creatures", {12, 12},
              [](ToldWorld& world) {
                  world.bodies.clear();
                  const char* const kinds[] = {"frog", "fire-hound", "narwhal", "stone-golem", "earth-dragon"};
                  const char* const worn[] = {"frozen", "slowed", "shielded"};
                  // Five kinds across and three marks down. For i = 7 that is kind 2 and mark 1, a
                  // slowed narwhal at 12, 12. More kinds or marks need the 15 and both divisors
                  // changed together.
                  for (int i = 0; i < 15; ++i)
                      world.bodies.push_back({.id = Text::format("c%d", i),
                                              .kind = kinds[i % 5],
                                              .cell = {6 + i % 5 * 3, 9 + i / 5 * 3},
                                              .statuses = Value::array({status(worn[i / 5])})});
              },
              {0.7});
    // With somebody who fights beside each, and, on the left, somebody who wears its shape.
    for (const char* const worn : {"frozen", "slowed", "shielded"})
        on_meadow(
            shots, Text::format("marked-dragons-%s", worn), {12, 10},
            [worn](ToldWorld& world) {
                world.bodies.clear();
                const char* const kinds[] = {"fire-dragon", "wind-dragon", "earth-dragon"};
                for (int i = 0; i < 3; ++i) {
                    const Value marks = Value::array({status(worn)});
                    // The dragons stand five columns apart to leave room for the others. For i = 1
                    // the dragon is at 12, 9, its fighter at 14, 10 and the body in its shape at
                    // 12, 13; the fighter wears no mark.
                    const Cell cell(7 + 5 * i, 9);
                    world.bodies.push_back({.id = kinds[i], .kind = kinds[i], .cell = cell, .statuses = marks});
                    world.bodies.push_back({.id = Text::format("fighter-%d", i), .cell = cell + Step{2, 1}});
                    world.bodies.push_back({.id = Text::format("shape-%d", i),
                                            .cell = cell + Step{0, 4},
                                            .statuses = marks,
                                            .more = Value::object({{"form", kinds[i]}})});
                }
            },
            {0.7}, 0.9f);
}

// Takes each attack and defence spell from cast to landing, then the marks, several hits at once
// and the disguises. Towers have a set of their own.
void take_spells(Shots shots) {
    for (const SpellRow& spell : Spells::all()) {
        if (spell.category != "attack" && spell.category != "defence") continue;
        const bool flies =
            spell.delivery == Delivery::AHEAD || spell.delivery == Delivery::HOMING || goes_all_around(spell);
        const bool helps = spell.delivery == Delivery::SELF;
        on_meadow(
            shots, spell.id, BETWEEN,
            [&](ToldWorld& world) {
                // Ben is moved to the end of the first shot's path, since that is the shot whose
                // landing carries the hit.
                if (goes_all_around(spell)) world.body("ben").cell = on_its_way_around(spell, 0, *spell.effect.radius);
                world.on(0, [&] { cast(world, spell); });
                // Spells that fly land half a second after the cast, and the fourth and later
                // moments show what follows. The others land almost at once, but still after the
                // cast, which is told at 0.
                world.on(flies ? 0.5 : 0.01, [&] {
                    // A spell on oneself lands on Ada and hits her; any other hits Ben.
                    land(world, spell, helps ? CASTER : TARGET, Value::array({hit_of(spell, helps ? "ada" : "ben")}));
                });
            },
            flies ? Moments{0.05, 0.25, 0.5, 0.63, 0.75, 1.05} : Moments{0.05, 0.2, 0.35, 0.5, 0.7, 1});
    }
    take_marks(shots);
    // Many at once: the words stack up.
    on_meadow(shots, "five-hits", TARGET,
              [](ToldWorld& world) {
                  double time = 0;
                  // The hits come 0.04 seconds apart, at 0, 0.04, 0.08, 0.12 and 0.16. Only the
                  // last is past 0.15, so only the water jet is told as a strong hit with 50
                  // damage.
                  for (const char* const id : {"fireball", "freeze", "slow", "rock-blast", "water-jet"}) {
                      Value hit = hit_of(Spells::spell_of(id), "ben");
                      if (time > 0.15) hit.set("matchup", "strong"), hit.set("damage", 50);
                      // Id and hit are captured by value, because the loop has moved on by the
                      // time this runs.
                      world.on(time,
                               [&world, id, hit] { land(world, Spells::spell_of(id), TARGET, Value::array({hit})); });
                      time += 0.04;
                  }
              },
              {0.05, 0.15, 0.3, 0.5, 0.8});
    // Cast and landing are told in the same moment. The hits are written by hand rather than by
    // hit_of(), so that one spell can disguise several bodies.
    const auto disguise = [&](const char* id, const std::vector<const char*>& on) {
        on_meadow(shots, id, BETWEEN,
                  [&](ToldWorld& world) {
                      Value hits = Value::array();
                      for (const char* const body : on)
                          hits.push(Value::object({{"entityId", body}, {"status", "disguised"}}));
                      world.on(0, [&world, id, hits] {
                          cast(world, Spells::spell_of(id));
                          land(world, Spells::spell_of(id), TARGET, hits);
                      });
                  },
                  {0.1, 0.25, 0.45, 0.65, 0.85});
    };
    disguise("bush-disguise-near", {"ben"});
    disguise("bush-disguise-burst", {"ada", "ben"});
}

// --- Towers ---

Value tower_of(const SpellRow& spell, double left_ms) {
    // The time left is capped at the tower's whole life, 180 seconds if its row names none. So 1e9
    // means a tower just built, and 4000 one with four seconds to go. A spell without a tower gets
    // no life at all.
    const double life_ms = spell.tower ? spell.tower->number("lifeSec").value_or(180) * 1000 : 0;
    return Value::object({{"spell", spell.id},
                          {"type", spell.type},
                          {"material", spell.tower ? spell.tower->material : "stone"},
                          {"blocks", spell.tower && spell.tower->blocks},
                          {"reach", 4},
                          {"everySec", 1},
                          {"expiresAt", static_cast<double>(Clock::wall_ms()) + std::min(left_ms, life_ms)}});
}

void stand_towers(ToldWorld& world, double left_ms, int row) {
    int column = 0;
    for (const SpellRow& spell : Spells::all()) {
        if (spell.category != "tower") continue;
        // The row is part of the id, so the same tower can stand in several rows without two
        // bodies sharing an id.
        ToldWorld::Body& tower = world.body(Text::format("%s-%d", spell.id, row));
        tower.kind = Spells::makes_kind_of(spell.id);
        // Towers stand two columns apart from x = 3, in the order of the spell list, and rows are
        // three cells apart: row 2 is at y = 15. Spells that are no towers leave no gap, since the
        // column only moves on here.
        tower.cell = {3 + 2 * column++, 9 + 3 * row};
        tower.more = Value::object({{"tower", tower_of(spell, left_ms)}, {"displayName", ""}});
    }
}

void take_towers(Shots shots) {
    on_meadow(
        shots, "towers", {11, 11},
        [](ToldWorld& world) {
            world.bodies = {{.id = "ada", .cell = {11, 13}}};
            stand_towers(world, 1e9, 0);
        },
        {0.7}, 0.7f);
    // Holds only what differs between the bolts; sender, target and type are added to each message
    // below.
    const std::pair<const char*, Value> bolts[] = {
        {"lightning", Value::object({{"damage", 3}})},
        {"fireball", Value::object({{"damage", 6}})},
        {"rock-blast", Value::object({{"damage", 5}})},
        {"freeze", Value::object({{"damage", 0}, {"status", "frozen"}})},
        {"healing", Value::object({{"healed", 2}})},
        {"water-jet", Value::object({{"damage", 50}, {"matchup", "strong"}, {"scale", 2}})}};
    for (const auto& bolt : bolts)
        on_meadow(shots, std::string("bolt-") + bolt.first, BETWEEN,
                  [&](ToldWorld& world) {
                      // Ada is the first body on the meadow, so this puts the tower in her place
                      // and leaves Ben as the target. Its id must match the sender named in the
                      // message.
                      world.bodies.front() = {.id = "tower", .kind = "lightning-tower", .cell = CASTER};
                      Value told = bolt.second;
                      told.set("from", "tower");
                      told.set("to", "ben");
                      told.set("type", bolt.first);
                      world.on(0, [&world, told] { world.tell("bolt", told); });
                  },
                  {0.04, 0.1, 0.2, 0.35, 0.55});
}

// --- What comes out of cauldrons ---

void brew(Shots shots, const std::string& name, const char* message, Value told, const Moments& moments) {
    on_meadow(
        shots, name, CASTER,
        [&](ToldWorld& world) {
            // The pot stands in the cell next to Ada, towards Ben. Its id is set in the message as
            // well, so callers leave it out.
            world.bodies.push_back({.id = "pot", .kind = "cauldron", .cell = CASTER + Step{1, 0}});
            told.set("cauldronId", "pot");
            // The message is captured by value, as it is told after this plan has returned.
            world.on(0, [&world, message, told] { world.tell(message, told); });
        },
        moments);
}

// Goes through the keywords from 1 to 64, each paired with itself, and keeps the first that leads
// to each shape. Later ones with a known shape are skipped, so the number of pictures follows the
// shapes and not the keywords.
void take_accidents(Shots shots) {
    std::vector<std::string> seen;
    for (int kw = 1; kw <= 64; ++kw) {
        const std::string shape = BrewRules::accident_of(kw, kw).shape;
        if (holds(seen, shape)) continue;
        seen.push_back(shape);
        // Each shape is taken with a small and a large reach, and the reach is part of the name so
        // that the two don't overwrite each other.
        for (const int reach : {1, 3})
            brew(shots, Text::format("accident-%s-%d", shape, reach), "brew_result",
                 Value::object({{"kind", "accident"},
                                {"blastKw", kw},
                                {"lookKw", kw},
                                {"reach", reach},
                                {"hits", Value::array({Value::object({{"entityId", "ada"}, {"damage", 4}})})},
                                {"tinted", Value::array({"ada"})}}),
                 {0.08, 0.25, 0.5, 0.75, 1.25});
    }
}

void take_brews(Shots shots) {
    const Value puff = Value::object({{"category", "attack"}, {"puff", "jet"}, {"a", 30}, {"b", 23}});
    brew(shots, "toss", "cauldron_dropped", Value::object({{"by", "ada"}, {"kw", 30}, {"n", 3}, {"puff", puff}}),
         {0.2, 0.4, 0.6, 0.75, 0.95, 1.25});
    // These brews all use the same message and differ only in the spell's id, which also names the
    // pictures.
    for (const char* const spell :
         {"fireball", "healing", "healing-tower", "mud-monster", "large-tree", "found-bed", "bush-disguise", "grass"})
        brew(shots, std::string("brewed-") + spell, "brew_result",
             Value::object({{"kind", "spell"}, {"spellId", spell}}), {0.15, 0.4, 0.65});
    brew(shots, "fizzle", "brew_result", Value::object({{"kind", "fizzle"}}), {0.15, 0.4, 0.65, 0.95});
}

// What a brew that went astray does, and towers from their first minute to their last.
void take_side_effects(Shots shots) {
    take_accidents(shots);
    on_meadow(
        shots, "towerlife", {11, 13},
        [](ToldWorld& world) {
            world.bodies.clear();
            int row = 0;
            // One row for each age: whole life left, at most a minute left, and at most four
            // seconds left. The row number goes up with each call, which keeps both the places and
            // the ids apart.
            for (const double left_ms : {1e9, 60'000.0, 4000.0}) stand_towers(world, left_ms, row++);
        },
        {0.7}, 0.9f);
}

}  // namespace

// Both "sideeffects" and "towerlife" run the same function, so asking for either takes the
// accidents and the ageing towers together.
WorldSets ShotSets::spells() {
    return {{"sideeffects", take_side_effects},
            {"towerlife", take_side_effects},
            {"towers", take_towers},
            {"spelllooks", take_spells},
            {"cauldron", take_brews}};
}
