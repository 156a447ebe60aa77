// What players have made to stay, where the area's makers want something else.
#include <gtest/gtest.h>

#include <array>

#include "core/json.h"
#include "core/random.h"
#include "rules/grids.h"
#include "rules/spells/making_rules.h"
#include "server/realm/world_state.h"
#include "server/spells/making_room.h"
#include "server/test_area.h"

namespace {

Value world_of(std::initializer_list<std::string_view> rows, std::string_view more) {
    const AreaGrid grid = grid_of(rows);
    Value world = *Json::read(more), ground = Value::array();
    for (const std::uint8_t kw : grid.ground) ground.push(kw);
    world.set("ground", std::move(ground));
    Value area = world["area"];
    area.set("width", grid.width);
    area.set("height", grid.height);
    world.set("area", std::move(area));
    return world;
}

// The things that stand there, by their ids.
std::string standing_in(const TestArea& in) {
    std::string all;
    for (const auto& [id, thing] : in.area.entities)
        if (!thing.owner_account_id.empty()) all += id + ' ';
    return all;
}

}  // namespace

TEST(GivingWay, ToWhatHasBeenPlacedSince) {
    Value world = world_of({"............", "............", "............", "............", "....mm......",
                            "....mm......", "............", "............"},
                           R"({
        "area": {"rules": ["cast:nature", "cast:sources"]},
        "regions": [{"id": "marsh", "type": "place", "rect": {"x": 3, "y": 3, "w": 4, "h": 4}, "rules": ["jump"]}],
        "portals": [{"x": 11, "y": 0, "destAreaId": "village"}, {"x": 0, "y": 7, "destAreaId": "grove"}],
        "placements": [{"kind": "object", "objectKind": "signpost", "x": 1, "y": 1},
                       {"kind": "spell", "x": 9, "y": 6, "spellId": "healing"}],
        "entities": [
            {"entityId": "in-the-sign", "kind": "boulder", "x": 1, "y": 1, "ownerAccountId": "ada"},
            {"entityId": "beside-it", "kind": "boulder", "x": 2, "y": 1, "ownerAccountId": "ada"},
            {"entityId": "on-the-scroll", "kind": "crumbling-outcrop", "x": 8, "y": 5, "ownerAccountId": "ada"},
            {"entityId": "at-the-door", "kind": "large-tree", "x": 10, "y": 1, "ownerAccountId": "ada"},
            {"entityId": "in-the-door", "kind": "large-tree", "x": 0, "y": 7, "ownerAccountId": "ada"},
            {"entityId": "in-the-mud", "kind": "boulder", "x": 4, "y": 4, "ownerAccountId": "ada"},
            {"entityId": "by-the-mud", "kind": "boulder", "x": 3, "y": 4, "ownerAccountId": "ada"}]})");
    EXPECT_EQ(standing_in(TestArea(world)), "beside-it by-the-mud ");

    Value land = world["area"];
    land.set("landOf", "ada");
    world.set("area", land);
    EXPECT_EQ(standing_in(TestArea(world)),
              "in-the-sign beside-it on-the-scroll at-the-door in-the-door in-the-mud by-the-mud ")
        << "she can clear it herself";
}

// Somebody dug a second way through the hill, and planted the first one up.
TEST(GivingWay, ToTheWaysOfTheGroundThatComesBack) {
    TestArea hill(world_of({"........", "........", "^^^..^^^", "^^^..^^^", "........", "........"}, R"({
        "groundEdits": [0, 6, 2, 2, 52,   0, 6, 3, 2, 52],
        "entities": [{"entityId": "tree-1", "kind": "large-tree", "x": 3, "y": 2, "ownerAccountId": "ada"},
                     {"entityId": "tree-2", "kind": "large-tree", "x": 4, "y": 2, "ownerAccountId": "ada"},
                     {"entityId": "tree-3", "kind": "large-tree", "x": 4, "y": 3, "ownerAccountId": "ada"},
                     {"entityId": "tree-4", "kind": "large-tree", "x": 1, "y": 5, "ownerAccountId": "ada"}]})"));
    EXPECT_EQ(standing_in(hill), "tree-1 tree-2 tree-3 tree-4 ");
    hill.tell("ground_reset");
    EXPECT_EQ(standing_in(hill), "tree-1 tree-3 tree-4 ") << "one can walk through between two trees";
}

// With a lamp on the last cell beside it, too: whoever wants to read it lifts that.
TEST(GivingWay, ToWhoeverWouldReadASign) {
    for (const bool is_lamp_there : {false, true}) {
        Value world = world_of({"......", "......", "......", "......", "......"}, R"({
            "placements": [{"kind": "object", "objectKind": "signpost", "x": 3, "y": 2}]})");
        Value entities = Value::array();
        for (const Way way : WAYS) {
            const Cell cell = Cell(3, 2) + step_of(way);
            Value thing = Value::object({{"x", cell.x}, {"y", cell.y}, {"entityId", word_of(way)}});
            thing.set("kind", "boulder");
            thing.set("ownerAccountId", "ada");
            entities.push(std::move(thing));
        }
        if (is_lamp_there) {
            Value lamp = entities.items().back();
            entities.items().pop_back();
            lamp.set("id", "7");
            lamp.set("kind", "lamp");
            world.set("carryables", Value::array({lamp}));
        }
        world.set("entities", std::move(entities));
        const TestArea area(world);
        int standing = 0;
        for (const auto& [id, thing] : area.area.entities) standing += thing.kind == "boulder";
        EXPECT_EQ(standing, 7);
    }
}

// However full it gets, with towers that will fall, a rug, and an island of its own in the lava.
TEST(GivingWay, TakesNothingThatCouldBeMade) {
    constexpr std::array KINDS = {"boulder", "boulder", "crumbling-outcrop", "blocking-tower"};
    for (std::uint64_t seed = 1; seed <= 40; ++seed) {
        const Value world = world_of({"..........", "..lllll...", "..l...l...", "..l...l...", "..l...l...",
                                      "..lllll...", "..........", ".........."},
                                     R"({"placements": [{"kind": "object", "objectKind": "signpost", "x": 8, "y": 3},
                                       {"kind": "object", "objectKind": "rug-golden-sun", "x": 4, "y": 6}]})");
        TestArea before(world);
        Random random(seed);
        for (int i = 0; i < 200; ++i) {
            const Cell at{static_cast<int>(random.whole(0, 9)), static_cast<int>(random.whole(0, 7))};
            const char* kind = random.pick(KINDS);
            const auto place = MakingRoom::around(before.area, 0, "ada");
            const auto cell = MakingRules::judge(place, "rocks", kind, at).cell;
            if (!cell) continue;
            ComplexItem thing = ComplexItem::thing(before.area.free_id(kind), *cell, kind);
            thing.owner_account_id = "ada";
            before.area.add(thing);
        }
        Value saved = *Json::read(WorldState::save(before.area));
        for (const char* key : {"area", "ground", "placements"}) saved.set(key, world[key]);
        EXPECT_EQ(standing_in(TestArea(saved)), standing_in(before)) << "seed " << seed;
    }
}
