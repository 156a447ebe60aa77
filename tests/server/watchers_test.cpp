// Watchers at the rings: they look on, step in for who waits alone, and fight by the rules that hold for players.
#include "server/people/watchers.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/creatures/npc_rules.h"
#include "rules/people/watcher_rules.h"
#include "server/bodies/dying.h"
#include "server/casters.h"
#include "server/people/watch_ground.h"
#include "server/realm/world_state.h"
#include "server/rounds/arenas.h"
#include "server/things/ground_items.h"

namespace {

using State = Arenas::State;

// Columns 9 to 17 and rows 6 to 12, with (13, 9) in the middle. It has to stay the same as the
// rect in Ringside's JSON, as the tests measure with this one and the area with the other.
constexpr CellRect RING{9, 6, 9, 7};

// An open place with a ring in its middle. The director keeps everybody's bag.
struct Ringside : Casters {
    // Builds the place first, then a body for each name, and tells the area about the watchers
    // last, when their bodies are there. A name with a row in saved gets its body from that row,
    // wherever and in whatever state it was.
    explicit Ringside(std::string_view mode = "duel", std::initializer_list<const char*> names = {"dot", "sable"},
                      const Value& saved = Value::object())
        : Casters({3, 16}) {
        area.grid = AreaGrid(27, 20);
        // Taken again after the grid was replaced, so that the two agree in size and content.
        area.authored_ground = area.grid.ground;
        Value ring = *Json::read(R"({"id": "the-ring", "type": "arena", "rect": {"x": 9, "y": 6, "w": 9, "h": 7},
            "rules": ["harm", "pvp", "cast:attack"]})");
        ring.set("arena", Value::object({{"respawn", "outside"}, {"mode", mode}}));
        area.regions = RegionRules::parse(Value::array({ring}));
        area.config.harm = true;
        area.settings.watcher_step_in_sec = {1, 1};
        // One cell west of the ring, next to (9, 9), where the tests let her enter.
        body("ada").grid_position = {8, 9};

        Value out = Value::array(), keys = Value::array();
        int x = 5;
        for (const std::string name : names) {
            out.push(name);
            keys.push(Value::object({{"accountId", name}, {"key", name}}));
            ComplexItem body = ComplexItem::player("p-" + name, name, {x, 4});
            for (const Value& row : saved["entities"].items())
                if (text_of(row, "accountId") == name) body = EntityFactory::from_dict(row);
            area.add(std::move(body));
            // The name must be in the table of watchers, as the result of find is used unchecked.
            // The director's bag starts with the same content as the table's.
            bags[name] = WatcherRules::table().watchers.find(name)->bag;
            x += 8;
        }
        tell("villagers", Value::object({{"accounts", out}, {"out", out}, {"watchers", keys}}));
        forget();
    }

    // The answers go out after each tick, so what a watcher asks for in one tick is settled before
    // the next. Everybody connected also says something every 200 ticks, however long the run.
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
    // Enough health that a watcher's blows don't end the fight before the test does. A direct call
    // of die still works.
    void steel(std::string_view name) { body(name).hp = body(name).hp_max = 1000; }
    // Ada fights with nothing but fireballs, and a little care.
    void fight(Random& random) {
        // She acts on every twelfth tick of a running fight, not on each one, which leaves her
        // slower than the area itself.
        if (state() != State::FIGHTING || area.ticks % 12 != 0) return;
        const ComplexItem& ada_body = body("ada");
        const auto ring = area.arenas->rings.find("the-ring");
        // The first fighter who isn't Ada. It is used unchecked, which relies on a running fight
        // having somebody else in it.
        const auto foe = std::ranges::find_if(ring->fighters, [](const auto& one) { return one.account != "ada"; });
        Occupancy occupied = area.occupied_cells();
        // Ada decides by FighterRules too, but she is told of one spell, no walls, and nothing
        // about her enemy except the cell.
        const auto choice = FighterRules::decide({.occupied = occupied,
                                                  .walls = {},
                                                  .arena = RING,
                                                  .at = ada_body.grid_position,
                                                  .facing = area.doing("p-ada").facing,
                                                  .known = {"fireball"},
                                                  .bag = bags["ada"],
                                                  .enemy = FighterRules::Enemy{body(foe->account).grid_position}},
                                                 {.dodge = 0.5, .think_ms = 600}, random);
        if (choice.what == FighterRules::Decision::STEP) queue("move_intent", word_of(choice.way));
        // Must come before the cast: the message below names the spell but no direction, so she
        // has to be facing the chosen way already.
        if (choice.way != Way::NONE) area.doings["p-ada"].facing = choice.way;
        if (choice.what == FighterRules::Decision::CAST)
            say(ada, "cast_spell", Value::object({{"spellId", "fireball"}}));
    }
    bool is_out(std::string_view name) { return !RING.holds(body(name).grid_position); }
    State state() { return area.arenas->state_of("the-ring"); }

    // What the director has on record, by account and then by kw. It is kept apart from
    // Watcher::bag, which is the area's own count.
    std::map<std::string, std::map<int, int>> bags;

private:
    void _answer() {
        // Takes the whole list and leaves an empty one, so that whatever the answers below set off
        // can't change the list while it is being walked. Questions that get no answer here are
        // gone as well.
        const Messages questions = std::exchange(asked(), {});
        for (const Message& question : questions) {
            const Value& payload = question.payload;
            if (question.type == "inventory_spend") {
                auto& bag = bags[text_of(payload, "accountId")];
                // Items of the same kw are added up first: 21, 21 and 30 become two of 21 and one
                // of 30.
                std::map<int, int> price;
                for (const Value& item : payload["items"].items()) ++price[int_of<int>(item, "kw")];
                bool ok = true;
                // All or nothing, so the whole price is checked before anything is taken. A kw
                // that isn't in the bag counts as 0.
                for (const auto& [kw, count] : price) ok = ok && bag[kw] >= count;
                Value left = Value::array();
                // What is left is reported after a refusal too. With one 21 in the bag and a price
                // of two, ok is false and the answer says that there is 1.
                for (const auto& [kw, count] : price) {
                    if (ok) bag[kw] -= count;
                    left.push(Value::object({{"kw", kw}, {"quantity", bag[kw]}}));
                }
                tell_as(question.id, "inventory_spend_result",
                        Value::object({{"entityId", payload["entityId"]}, {"ok", ok}, {"items", left}}));
            } else if (question.type == "inventory_spill") {
                // Agrees to the spill without taking anything out of the bag.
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
        // The focus is read in this mode alone; in the others a watcher may have none.
        if (dot.mode != Watcher::WATCH) continue;
        ++watching;
        ASSERT_EQ(here.area.doing("p-dot").facing, NpcRules::heading(at, *dot.focus));
    }
    EXPECT_GE(seen.size(), 3U);
    // More than 2100 of the 3000 ticks.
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
    // Either of the two may be the one who steps in, so the test finds out which and checks the
    // other against it.
    const bool dot_fights = here.watcher("dot").mode == Watcher::FIGHT;
    const char *fighter = dot_fights ? "dot" : "sable", *other = dot_fights ? "sable" : "dot";
    EXPECT_EQ(here.watcher(fighter).mode, Watcher::FIGHT);
    EXPECT_TRUE(here.is_out(other));
    EXPECT_TRUE(here.area.watchers->keeps_awake());

    here.go_on(60);
    here.area.dying->die(here.body("ada"), "blow");
    here.go_on(300);
    EXPECT_TRUE(here.is_out(fighter));
    // Modes are compared by their order in the enum: STROLL passes, and so does whatever comes
    // before it, but not FIGHT or APPROACH.
    EXPECT_LE(here.watcher(fighter).mode, Watcher::STROLL);
    EXPECT_FALSE(here.area.watchers->keeps_awake());
}

TEST(Watchers, TurnBackWhenAnotherPlayerComes) {
    Ringside here;
    here.steel("ada");
    here.enter(here.ada, 9, 9);
    // Stops as soon as either of them is on the way, so that Ben comes between the decision and
    // the arrival.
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
    // She is simply put in the middle. In this mode no arena_enter is needed to draw a watcher in.
    here.body("ada").grid_position = {13, 9};
    here.steel("ada");
    here.go_on(160);
    const auto fighting = [&] {
        return (here.watcher("dot").mode == Watcher::FIGHT) + (here.watcher("sable").mode == Watcher::FIGHT);
    };
    EXPECT_EQ(fighting(), 1) << "one for each";
    // Her connection goes but her body stays in the ring, and a body without a player is no reason
    // to go on fighting.
    here.hang_up(here.ada);
    here.go_on(200);
    EXPECT_TRUE(here.area.body_of(AccountId("ada")));
    EXPECT_EQ(fighting(), 0);
    EXPECT_TRUE(here.is_out("dot") && here.is_out("sable"));
}

TEST(Watchers, StayWhereTheyFreeze) {
    Ringside here("free_for_all", {"dot"});
    here.body("ada").grid_position = {13, 9};
    here.steel("ada");
    while (here.watcher("dot").mode != Watcher::FIGHT) here.go_on();
    // Ada then leaves the ring, so dot has nobody to fight and would walk out if he could. The
    // first 150 ticks have to fit into these 8000 ms, and the next 150 have to reach well past
    // them.
    here.give("dot", Statuses::FROZEN, 8000);
    here.body("ada").grid_position = {3, 16};
    const Cell at = here.body("dot").grid_position;
    here.go_on(150);
    EXPECT_EQ(here.body("dot").grid_position, at);
    here.go_on(150);
    EXPECT_TRUE(here.is_out("dot")) << "the ice has melted";
}

TEST(Watchers, GetUpOnTheirGroundWithAFullBag) {
    Ringside here;
    Watcher& dot = here.watcher("dot");
    const auto full = dot.bag;
    // The area didn't ask for this. The quantity is what is left, not what was spent, so the count
    // becomes 1 whatever it was before.
    here.tell("inventory_spend_result",
              *Json::read(R"({"entityId": "p-dot", "ok": true, "items": [{"kw": 21, "quantity": 1}]})"));
    EXPECT_EQ(dot.bag[21], 1) << "as the director counts it, asked or not";
    // Dying has to undo the count of 1 above: the bag is compared with the copy made at the start.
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
        // One on each of the 63 cells, so that he comes upon them wherever he steps.
        for (int y = RING.y; y < RING.y + RING.height; ++y)
            for (int x = RING.x; x < RING.x + RING.width; ++x) here.area.ground_items->place({x, y}, 21, 1);
        here.go_on(100);
        EXPECT_EQ(dot.bag[21] > 0, is_linked);
    }
}

TEST(Watchers, APlayerWinsAgainstAnEasyOne) {
    int won = 0;
    constexpr int FIGHTS = 10;
    for (int fight = 0; fight < FIGHTS; ++fight) {
        // Even fights are against barnaby and odd ones against dot, five each. The number of the
        // fight is also the seed for Ada's choices.
        const char* const other = fight % 2 == 0 ? "barnaby" : "dot";
        Ringside here("duel", {other});
        here.bags["ada"] = {{21, 99}, {30, 99}, {48, 99}};
        here.enter(here.ada, 9, 9);
        Random random(static_cast<std::uint64_t>(fight));
        for (int i = 0; i < 4000 && here.state() != State::OVER; ++i) {
            here.go_on();
            here.fight(random);
        }
        EXPECT_EQ(here.state(), State::OVER);
        // Once it is over, the ring admits the winner, so a true here counts as one fight won.
        won += here.area.arenas->admits("the-ring", "ada");
    }
    EXPECT_GE(won, 8) << "of " << FIGHTS;
}

// Somebody waits for them for an hour, on the day after one of them fell just as the area closed.
TEST(Watchers, AlwaysComeAgain) {
    const auto all = {"dot", "barnaby", "maren", "sable"};
    Ringside yesterday("duel", all);
    yesterday.enter(yesterday.ada, 9, 9);
    while (yesterday.state() != State::FIGHTING) yesterday.go_on();
    // Whoever had stepped in dies in the ring, and no tick follows before the area is saved. The
    // new area thus starts with a dead watcher's body.
    for (const char* name : all)
        if (!yesterday.is_out(name)) yesterday.area.dying->die(yesterday.body(name), "blow");

    Ringside here("duel", all, *Json::read(WorldState::save(yesterday.area)));
    // Takes away the short wait set by Ringside, which would make the count of duels too easy to
    // reach.
    here.area.settings.watcher_step_in_sec.reset();
    Random random(1);
    int duels = 0;
    State before = State::EMPTY;
    for (int tick = 0; tick < 3600 * AreaServer::AWAKE_HZ; ++tick) {
        here.go_on();
        here.fight(random);
        // Ada goes back to her place and enters again whenever the ring is empty, but not before
        // she is alive herself.
        if (here.state() == State::EMPTY && here.body("ada").is_alive()) {
            here.body("ada").grid_position = {8, 9};
            here.enter(here.ada, 9, 9);
        }
        // Filled up on each tick, so that an hour of fireballs can't fail for want of supplies.
        here.bags["ada"] = {{21, 99}, {30, 99}, {48, 99}};
        // Counts the change into FIGHTING and not the ticks spent in it, so a long duel is still
        // one.
        duels += here.state() == State::FIGHTING && before != State::FIGHTING;
        before = here.state();
    }
    // At least 31 in 3600 seconds, or one about every 116 seconds.
    EXPECT_GT(duels, 30);
}
