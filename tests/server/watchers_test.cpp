// Watchers at the rings: they look on, step in for who waits alone, and fight by the rules that hold for players.
#include "server/people/watchers.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/creatures/npc_rules.h"
#include "rules/people/watcher_rules.h"
#include "server/bodies/dying.h"
#include "server/casters.h"
#include "server/people/watch_ground.h"
#include "server/rounds/arenas.h"
#include "server/things/ground_items.h"

namespace {

using State = Arenas::State;

constexpr CellRect RING{9, 6, 9, 7};

// An open place with a ring in its middle. The director keeps everybody's bag.
struct Ringside : Casters {
    explicit Ringside(std::string_view mode = "duel", std::initializer_list<const char*> names = {"dot", "sable"})
        : Casters({3, 16}) {
        area.grid = AreaGrid(27, 20);
        area.authored_ground = area.grid.ground;
        Value ring = *Json::read(R"({"id": "the-ring", "type": "arena", "rect": {"x": 9, "y": 6, "w": 9, "h": 7},
            "rules": ["harm", "pvp", "cast:attack"]})");
        ring.set("arena", Value::object({{"respawn", "outside"}, {"mode", mode}}));
        area.regions = RegionRules::parse(Value::array({ring}));
        area.config.harm = true;
        area.settings.watcher_step_in_sec = {1, 1};
        body("ada").grid_position = {8, 9};

        Value out = Value::array(), keys = Value::array();
        int x = 5;
        for (const std::string name : names) {
            out.push(name);
            keys.push(Value::object({{"accountId", name}, {"key", name}}));
            area.add(ComplexItem::player("p-" + name, name, {x, 4}));
            bags[name] = WatcherRules::table().watchers.find(name)->bag;
            x += 8;
        }
        tell("villagers", Value::object({{"accounts", out}, {"out", out}, {"watchers", keys}}));
        forget();
    }

    void go_on(int ticks = 1) {
        for (; ticks > 0; --ticks) {
            tick();
            _answer();
            if (area.ticks % 200 == 0)
                for (const auto& [id, peer] : area.channel->peers) say(id, "ping");
        }
    }
    void enter(PeerId peer, int x, int y) {
        say(peer, "arena_enter", Value::object({{"regionId", "the-ring"}, {"x", x}, {"y", y}}));
    }
    Watcher& watcher(std::string_view name) { return *area.watchers->all.find(body(name).id); }
    void steel(std::string_view name) { body(name).hp = body(name).hp_max = 1000; }
    bool is_out(std::string_view name) { return !RING.holds(body(name).grid_position); }
    State state() { return area.arenas->state_of("the-ring"); }

    std::map<std::string, std::map<int, int>> bags;

private:
    void _answer() {
        const Messages questions = std::exchange(asked(), {});
        for (const Message& question : questions) {
            const Value& payload = question.payload;
            if (question.type == "inventory_spend") {
                auto& bag = bags[text_of(payload, "accountId")];
                std::map<int, int> price;
                for (const Value& item : payload["items"].items()) ++price[int_of<int>(item, "kw")];
                bool ok = true;
                for (const auto& [kw, count] : price) ok = ok && bag[kw] >= count;
                Value left = Value::array();
                for (const auto& [kw, count] : price) {
                    if (ok) bag[kw] -= count;
                    left.push(Value::object({{"kw", kw}, {"quantity", bag[kw]}}));
                }
                tell_as(question.id, "inventory_spend_result",
                        Value::object({{"entityId", payload["entityId"]}, {"ok", ok}, {"items", left}}));
            } else if (question.type == "inventory_spill") {
                tell_as(question.id, "inventory_spill_result",
                        Value::object({{"deathId", payload["deathId"]}, {"entityId", payload["entityId"]}}));
            }
        }
    }
};

}  // namespace

TEST(Watchers, LookAtWhatHappensAndStroll) {
    Ringside here;
    CellSet seen;
    int watching = 0, all = 0;
    for (int i = 0; i < 3000; ++i) {
        here.go_on();
        const Watcher& dot = here.watcher("dot");
        const Cell& at = here.body("dot").grid_position;
        seen.insert(at);
        ASSERT_FALSE(WatcherRules::is_forbidden(at, RING)) << at;
        ++all;
        if (dot.mode != Watcher::WATCH) continue;
        ++watching;
        ASSERT_EQ(here.area.doing("p-dot").facing, NpcRules::heading(at, *dot.focus));
    }
    EXPECT_GE(seen.size(), 3U);
    EXPECT_GT(watching, all * 7 / 10);

    here.enter(here.ada, 9, 9);
    here.go_on(11);
    EXPECT_EQ(here.area.watchers->ground().focus(), Cell(9, 9));
    const Value row = here.row_of("p-dot");
    EXPECT_TRUE(flag_of(row, "villager") && flag_of(row, "watcher"));
    EXPECT_NE(way_named(text_of(row, "facing")), Way::NONE) << "others see where it looks";
}

TEST(Watchers, OneStepsInForWhoWaitsAlone) {
    Ringside here;
    here.steel("ada");
    here.go_on(100);
    EXPECT_EQ(here.state(), State::EMPTY);
    here.enter(here.ada, 9, 9);
    here.go_on(15);
    EXPECT_EQ(here.state(), State::WAITING) << "not at once";
    here.go_on(160);
    ASSERT_TRUE(DuelRules::boundary_up(here.state()));
    const bool dot_fights = here.watcher("dot").mode == Watcher::FIGHT;
    const char *fighter = dot_fights ? "dot" : "sable", *other = dot_fights ? "sable" : "dot";
    EXPECT_EQ(here.watcher(fighter).mode, Watcher::FIGHT);
    EXPECT_TRUE(here.is_out(other));
    EXPECT_TRUE(here.area.watchers->keeps_awake());

    here.go_on(60);
    here.area.dying->die(here.body("ada"), "blow");
    here.go_on(300);
    EXPECT_TRUE(here.is_out(fighter));
    EXPECT_LE(here.watcher(fighter).mode, Watcher::STROLL);
    EXPECT_FALSE(here.area.watchers->keeps_awake());
}

TEST(Watchers, TurnBackWhenAnotherPlayerComes) {
    Ringside here;
    here.steel("ada");
    here.enter(here.ada, 9, 9);
    for (int i = 0; i < 200 && here.watcher("dot").mode != Watcher::APPROACH; ++i) {
        here.go_on();
        if (here.watcher("sable").mode == Watcher::APPROACH) break;
    }
    here.body("ben").grid_position = {8, 8};
    here.enter(here.ben, 9, 8);
    here.go_on(10);
    EXPECT_TRUE(DuelRules::boundary_up(here.state()));
    for (const char* name : {"dot", "sable"}) EXPECT_LE(here.watcher(name).mode, Watcher::STROLL) << name;
}

TEST(Watchers, FightEverybodyWhereAllFightAllButNoBodyLeftBehind) {
    Ringside here("free_for_all");
    here.body("ada").grid_position = {13, 9};
    here.steel("ada");
    here.go_on(160);
    const auto fighting = [&] {
        return (here.watcher("dot").mode == Watcher::FIGHT) + (here.watcher("sable").mode == Watcher::FIGHT);
    };
    EXPECT_EQ(fighting(), 1) << "one for each";
    here.hang_up(here.ada);
    here.go_on(200);
    EXPECT_TRUE(here.area.body_of(AccountId("ada")));
    EXPECT_EQ(fighting(), 0);
    EXPECT_TRUE(here.is_out("dot") && here.is_out("sable"));
}

TEST(Watchers, GetUpOnTheirGroundWithAFullBag) {
    Ringside here;
    Watcher& dot = here.watcher("dot");
    const auto full = dot.bag;
    here.tell("inventory_spend_result",
              *Json::read(R"({"entityId": "p-dot", "ok": true, "items": [{"kw": 21, "quantity": 1}]})"));
    EXPECT_EQ(dot.bag[21], 1) << "as the director counts it, asked or not";
    here.area.dying->die(here.body("dot"), "blow");
    here.go_on(200);
    EXPECT_TRUE(here.body("dot").is_alive());
    EXPECT_EQ(here.watcher("dot").bag, full);
    EXPECT_TRUE(here.area.watchers->ground().is_stand(here.body("dot").grid_position) ||
                !WatcherRules::is_forbidden(here.body("dot").grid_position, RING));
    EXPECT_TRUE(here.asked().of("portal_transfer_request").empty()) << "he has no home to go to";
}

// What lies on the sand counts once it is in the bag, which it isn't without the director.
TEST(Watchers, PickUpWhatTheyNeed) {
    for (const bool is_linked : {true, false}) {
        Ringside here("free_for_all", {"dot"});
        here.body("ada").grid_position = {13, 9};
        here.steel("ada");
        here.go_on(160);
        Watcher& dot = here.watcher("dot");
        ASSERT_EQ(dot.mode, Watcher::FIGHT);
        if (!is_linked) here.cut_director();
        here.go_on();  // the area notices
        dot.bag = {};
        for (int y = RING.y; y < RING.y + RING.height; ++y)
            for (int x = RING.x; x < RING.x + RING.width; ++x) here.area.ground_items->place({x, y}, 21, 1);
        here.go_on(100);
        EXPECT_EQ(dot.bag[21] > 0, is_linked);
    }
}

// With nothing but fireballs, and a little care.
TEST(Watchers, APlayerWinsAgainstAnEasyOne) {
    int won = 0;
    constexpr int FIGHTS = 10;
    for (int fight = 0; fight < FIGHTS; ++fight) {
        const char* const other = fight % 2 == 0 ? "barnaby" : "dot";
        Ringside here("duel", {other});
        here.bags["ada"] = {{21, 99}, {30, 99}, {48, 99}};
        here.enter(here.ada, 9, 9);
        Random random(static_cast<std::uint64_t>(fight));
        const FighterRules::Skill skill{.dodge = 0.5, .think_ms = 600};
        const SpotSet no_walls;
        for (int i = 0; i < 4000 && here.state() != State::OVER; ++i) {
            here.go_on();
            if (here.state() != State::FIGHTING || i % 12 != 0) continue;
            const ComplexItem &ada = here.body("ada"), &foe = here.body(other);
            Occupancy occupied = here.area.occupied_cells();
            const auto choice = FighterRules::decide({.occupied = occupied,
                                                      .walls = no_walls,
                                                      .arena = RING,
                                                      .at = ada.grid_position,
                                                      .facing = here.area.doing("p-ada").facing,
                                                      .known = {"fireball"},
                                                      .bag = here.bags["ada"],
                                                      .enemy = FighterRules::Enemy{foe.grid_position}},
                                                     skill, random);
            if (choice.what == FighterRules::Decision::STEP) here.queue("move_intent", word_of(choice.way));
            if (choice.way != Way::NONE) here.area.doings["p-ada"].facing = choice.way;
            if (choice.what == FighterRules::Decision::CAST)
                here.say(here.ada, "cast_spell", *Json::read(R"({"spellId": "fireball"})"));
        }
        EXPECT_EQ(here.state(), State::OVER);
        won += here.area.arenas->admits("the-ring", "ada");
    }
    EXPECT_GE(won, 8) << "of " << FIGHTS;
}
