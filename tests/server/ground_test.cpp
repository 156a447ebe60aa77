// The ground changes under players and things, and lasts.
#include <gmock/gmock.h>

#include "core/json.h"
#include "core/random.h"
#include "rules/world/ground_reach.h"
#include "server/door/player_channel.h"
#include "server/ground/live_ground.h"
#include "server/player.h"
#include "server/realm/world_state.h"
#include "server/things/arms.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"
#include "server/things/ground_items.h"

namespace {

constexpr int GRASS = 2, DIRT = 50, SHALLOWS = 7, DEEP = 19, LAVA = 30, MOUNTAIN = 52;
const std::vector<std::string> MAY_SHAPE = {"--debug-ground-edits=1"};

// A door in the west. People come in at the north-west.
struct Clay : Meadow {
    Clay()
        : Meadow({"................", "................", "................", "................", "................",
                  "................", "................", "................", "D...............", "................",
                  "................", "................", "................", "................", "................",
                  "................"},
                 {8, 8}, MAY_SHAPE) {}

    // Why it can't be; empty when it was done.
    std::string shape(const Cell& centre, int to, int side = 1) {
        say(ada, "debug_ground_edit",
            Value::object({{"x", centre.x}, {"y", centre.y}, {"side", side}, {"ground", Value::object({{"to", to}})}}));
        return text_of(heard(ada).last("ground_edit_result"), "reason");
    }
    Value saved() { return *Json::read(WorldState::save(area)); }
};

Value numbers(std::initializer_list<int> of) { return Value::array(of); }

}  // namespace

TEST(Ground, MovesWhoStandsWhereAMountainRises) {
    Clay clay;
    const PeerId ben = clay.join_at("ben", {12, 12});
    clay.forget();
    EXPECT_EQ(clay.shape({8, 8}, MOUNTAIN), "");
    EXPECT_FALSE(clay.area.grid.is_walkable({8, 8}));
    EXPECT_EQ(clay.cell(), Cell(8, 7));
    const std::vector<std::string> told = clay.heard(ben).types();
    EXPECT_THAT(told, testing::IsSupersetOf({"player_revived", "ground_changed"}));
    EXPECT_LT(std::ranges::find(told, "player_revived"), std::ranges::find(told, "ground_changed"));
    EXPECT_EQ(clay.heard(ben).last("ground_changed")["cells"], numbers({0, 8, 8, MOUNTAIN}));

    EXPECT_TRUE(clay.asked().of("area_snapshot").empty());
    clay.run_ms(1000);
    EXPECT_EQ(clay.asked().last("area_snapshot")["state"]["groundEdits"], numbers({0, 8, 8, MOUNTAIN, GRASS}));
    const Value area = clay.heard(clay.join("cy")).last("hello_ack")["area"];
    EXPECT_EQ(area["groundEdits"], numbers({0, 8, 8, MOUNTAIN}));
    EXPECT_TRUE(flag_of(area, "groundLive"));
    EXPECT_EQ(area["ground"].items()[8 * 16 + 8], Value(GRASS));

    EXPECT_EQ(clay.shape({8, 8}, GRASS), "");
    EXPECT_EQ(clay.saved()["groundEdits"], Value::array());
}

TEST(Ground, RefusesWhatWouldHarm) {
    Clay clay;
    clay.area.landings = {{10, 3}};
    clay.area.add(ComplexItem::thing("obj-1", {5, 12}, "grove-tree"));
    clay.area.add(ComplexItem::thing("made-1", {7, 12}, "boulder"));
    clay.tell("houses_changed", Value::object({{"houses", Value::array({Value::object({{"x", 12}, {"y", 12}})})}}));
    clay.area.regions =
        RegionRules::parse(*Json::read(R"([{"id": "lawn", "rect": {"x": 14, "y": 0, "w": 2, "h": 4}, "rules": []}])"));
    const struct {
        const char* what;
        Cell centre;
        const char* reason;
    } cases[] = {
        {"beside the door", {1, 9}, "PROTECTED"},
        {"where people come in", {2, 2}, "PROTECTED"},
        {"where they land", {11, 4}, "PROTECTED"},
        {"under a designer's tree", {5, 12}, "PROTECTED"},
        {"where a house will stand", {12, 12}, "PROTECTED"},
        {"where nobody may shape it", {15, 1}, "NOT_HERE"},
        {"outside", {40, 1}, "NOTHING"},
        {"under what a spell has made", {7, 12}, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(clay.shape(c.centre, DIRT), c.reason) << c.what;
    EXPECT_EQ(clay.shape({7, 12}, DIRT), "NOTHING") << "it is already";

    // Two great patches at once are enough; then the ground needs a moment.
    EXPECT_EQ(clay.shape({8, 7}, DIRT, 5), "");
    EXPECT_EQ(clay.shape({8, 7}, GRASS, 5), "");
    EXPECT_EQ(clay.shape({8, 7}, DIRT, 5), "BUSY");
    clay.run_ms(2000);
    EXPECT_EQ(clay.shape({8, 7}, DIRT, 3), "");

    Meadow nobody_may({"....", "....", "...."}, {1, 1});
    nobody_may.say(nobody_may.ada, "debug_ground_edit", Value::object({{"x", 3}, {"y", 2}}));
    EXPECT_EQ(text_of(nobody_may.heard(nobody_may.ada).last("error"), "code"), "UNKNOWN_TYPE");
}

TEST(Ground, TakesThingsAlong) {
    const struct {
        const char *id, *kind;
        int ground;
        const char *told, *how, *destroyed;  // nothing told: it stays
    } cases[] = {
        {"carry-7", "chest", MOUNTAIN, "burned", "apart", "apart"},
        {"carry-7", "chest", LAVA, "burned", "", "burn"},
        {"carry-7", "chest", DIRT, "", "", ""},
        {"carry-7", "rug-golden-sun", SHALLOWS, "burned", "apart", "apart"},
        {"made-7", "boulder", LAVA, "burned", "burn", ""},
        {"made-7", "boulder", DEEP, "burned", "apart", ""},
        {"made-7", "boulder", DIRT, "", "", ""},
    };
    for (const auto& c : cases) {
        Clay clay;
        clay.area.add(ComplexItem::thing(c.id, {5, 5}, c.kind));
        EXPECT_EQ(clay.shape({5, 5}, c.ground), "");
        const bool stays = c.told[0] == '\0';
        EXPECT_EQ(clay.area.find(c.id) != nullptr, stays) << c.kind << " on " << c.ground;
        EXPECT_EQ(text_of(clay.heard(clay.ada).last("burned"), "how"), c.how);
        EXPECT_EQ(text_of(clay.asked().last("carry_destroy"), "how"), c.destroyed);
        if (!stays) EXPECT_EQ(clay.area.grid.is_walkable({5, 5}), c.ground != MOUNTAIN);
    }

    // Water carries a chest until it is land again.
    Clay clay;
    clay.area.carryables->stand("7", "chest", {5, 5}, Way::SOUTH);
    clay.shape({5, 5}, DEEP);
    EXPECT_EQ(clay.area.floats->float_of("7"), "float-1");
    EXPECT_EQ(clay.times_asked("carry_destroy"), 0U);
    clay.shape({5, 5}, GRASS);
    EXPECT_EQ(text_of(clay.heard(clay.ada).last("sank"), "kind"), "chest");
    EXPECT_EQ(text_of(clay.asked().last("carry_destroy"), "how"), "sink");

    // What is on its way into somebody's arms isn't lost on the way.
    clay.area.carryables->stand("8", "chest", {9, 9}, Way::SOUTH);
    EXPECT_EQ(clay.handle(clay.ada, "pick_up_intent", "carry-8"), "");
    clay.shape({9, 9}, LAVA);
    clay.answer("carry_pick_up", *Json::read(R"({"ok": true, "carrying": {"id": "8", "kind": "chest"}})"));
    EXPECT_EQ(clay.result(clay.ada), "pick_up");
    EXPECT_EQ(clay.times_asked("carry_destroy"), 1U);
}

TEST(Ground, TakesNoWayHomeAway) {
    for (const char* kind : {"land-portal", "chest"}) {
        Clay clay;
        clay.area.arms->fill("ada", Carried{"9", kind});
        clay.shape(clay.cell(), DEEP);
        EXPECT_EQ(clay.area.arms->held_by("ada") != nullptr, std::string_view(kind) == "land-portal");
    }
}

TEST(Ground, BurnsOrBuriesWhatLiesThere) {
    Clay clay;
    for (const Cell& cell : {Cell{5, 5}, Cell{5, 5}, Cell{6, 5}, Cell{7, 5}}) clay.area.ground_items->lay(cell, 3, {});
    clay.area.ground_items->lay({5, 5}, 9, {}, "ben");
    clay.shape({5, 5}, MOUNTAIN);
    EXPECT_EQ(clay.heard(clay.ada).of("ground_item_removed").size(), 3U);
    EXPECT_EQ(clay.times_asked("inventory_grant"), 1U) << "what fell out of a bag goes back there";
    EXPECT_TRUE(clay.heard(clay.ada).of("loot_burned").empty());
    clay.shape({6, 5}, LAVA);
    EXPECT_EQ(clay.heard(clay.ada).of("loot_burned").size(), 1U);
    EXPECT_EQ(clay.area.ground_items->total(), 1);

    const int before = clay.body("ada").hp;
    clay.shape(clay.cell(), LAVA);
    EXPECT_LT(clay.body("ada").hp, before);
    EXPECT_EQ(clay.cell(), Cell(8, 8)) << "lava moves nobody";
}

TEST(Ground, BurnsNobodyInHisSleep) {
    Clay clay;
    const PeerId ben = clay.join_at("ben", {12, 12});
    clay.hang_up(ben);
    EXPECT_EQ(clay.shape({12, 12}, LAVA), "");
    clay.run_ms(5000);
    clay.join("ben");
    EXPECT_EQ(text_of(clay.asked().last("portal_transfer_request"), "destSpecial"), "home_area");
    EXPECT_TRUE(clay.heard(clay.ada).of("player_died").empty());
}

TEST(Ground, IsThereAgainWhenTheAreaWakes) {
    Value world = *Json::read(R"({
        "area": {"width": 16, "height": 16},
        "regions": [{"id": "ring", "type": "arena", "rect": {"x": 12, "y": 12, "w": 3, "h": 3}}],
        "portals": [{"x": 0, "y": 8, "destAreaId": "marsh"}],
        "entities": [{"entityId": "outcrop", "kind": "crumbling-outcrop", "x": 10, "y": 3, "ownerAccountId": "ada"}],
        "carryables": [{"id": "7", "kind": "chest", "x": 6, "y": 6}, {"id": "8", "kind": "land-portal", "x": 9, "y": 9}],
        "groundEdits": [0, 8, 8, 52, 2,   0, 20, 3, 52, 2,   0, 4, 4, 30, 7,   0, 5, 5, 99, 2,   0, 13, 13, 52, 2,
                        0, 1, 8, 52, 2,   0, 6, 6, 52, 2,   0, 10, 3, 26, 2,   0, 9]})");
    TestArea area(world);
    ASSERT_FALSE(area.area.is_finished());
    EXPECT_TRUE(area.logged("ground edits: 4 kept, 4 dropped"));  // then one gives way to the door
    const Value saved = (*Json::read(WorldState::save(area.area)))["groundEdits"];
    EXPECT_EQ(saved, numbers({0, 10, 3, 26, GRASS, 0, 6, 6, MOUNTAIN, GRASS, 0, 8, 8, MOUNTAIN, GRASS}));
    EXPECT_TRUE(area.area.grid.is_walkable({1, 8}));
    EXPECT_FALSE(area.area.find("carry-7")) << "a mountain has come under it";
    EXPECT_TRUE(area.area.find("outcrop")) << "it stood on that slope in the evening";
    EXPECT_EQ(text_of(area.asked().last("carry_destroy"), "how"), "apart");

    const PeerId ada = area.join("ada");
    area.body("ada").grid_position = {5, 8};
    area.forget();
    area.tell("ground_reset");
    EXPECT_EQ(area.heard(ada).last("ground_changed"), Value::object({{"reset", true}}));
    EXPECT_EQ(area.area.grid.ground, area.area.authored_ground);
    EXPECT_EQ(area.asked().last("area_snapshot")["state"]["groundEdits"], Value::array());
}

// As casts do, each change is planned and carried out a while later; players walk all the time, come and go.
TEST(Ground, NeverWallsAnybodyInThroughAThousandChanges) {
    constexpr int CHANGES = 1000;
    constexpr std::array SIDES = {1, 1, 3, 3, 5};
    constexpr std::array GROUNDS = {0, GRASS, GRASS, GRASS, SHALLOWS, DEEP, 26, LAVA, MOUNTAIN, MOUNTAIN};
    Random random = Random::from_text("clay");
    const auto below = [&](std::size_t end) { return static_cast<int>(random.whole(0, static_cast<int>(end) - 1)); };
    Clay clay;
    clay.area.config.rise_here = true;
    std::vector<PeerId> players = {clay.ada};
    for (int i = 0; i < 7; ++i) players.push_back(clay.join("p" + std::to_string(i)));

    // What Ada's program holds: the ground that was laid, and over it what it hears.
    std::vector<std::uint8_t> seen = clay.area.authored_ground;
    const auto lay = [&](const Value& cells) {
        const Value::Array& of = cells.items();
        for (std::size_t i = 0; i < of.size(); i += 4)
            seen[clay.area.grid.index_of({of[i + 1].as_int<int>(), of[i + 2].as_int<int>(), of[i].as_int<int>()})] =
                of[i + 3].as_int<std::uint8_t>();
    };

    std::vector<GroundEditRules::Plan> waiting;
    int changed = 0;
    for (int tick = 0; changed < CHANGES; ++tick) {
        ASSERT_LT(tick, 200 * CHANGES);
        for (const PeerId peer : players) {
            const EntityId& body = clay.area.channel->peers.find(peer)->body;
            const Way way = random.pick(WAYS);
            if (!body.empty() && below(4) == 0)
                clay.say_raw(peer, Protocol::encode("move_intent", "q",
                                                    Value::object({{"entityId", body}, {"direction", word_of(way)}})));
        }
        SpellGround ground;
        ground.side = random.pick(SIDES);
        ground.to = random.pick(GROUNDS);
        const Cell centre{below(16), below(16)};
        if (const auto plan = clay.area.live_ground->plan({centre, ground, {}}, 0); plan.ok()) waiting.push_back(plan);
        if (!waiting.empty() && below(10) == 0) {
            changed += clay.area.live_ground->change(waiting.front()).ok();
            waiting.erase(waiting.begin());
        }
        clay.tick();
        for (const Message& told : clay.heard(clay.ada).of("ground_changed")) lay(told.payload["cells"]);
        clay.forget();

        const auto labels = GroundEditRules::reach_labels(clay.area.grid, 0, {{0, 8}});
        for (const auto& [id, body] : clay.area.entities) {
            if (clay.area.doing(id).dying) continue;
            ASSERT_EQ(GroundEditRules::label_at(clay.area.grid, labels, body.grid_position), 0)
                << id << " at " << body.grid_position << " after " << changed << " changes";
        }
    }
    EXPECT_EQ(seen, clay.area.grid.ground);
    const Value area = clay.heard(clay.join("late")).last("hello_ack")["area"];
    seen = clay.area.authored_ground;
    lay(area["groundEdits"]);
    EXPECT_EQ(seen, clay.area.grid.ground);
}
