// How things go from the ground into arms and back, with a director that owns them all.
#include "server/things/carryables.h"

#include <gtest/gtest.h>

#include <limits>

#include "json.h"
#include "server/bodies/health.h"
#include "server/player.h"
#include "server/spells/scrolls.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"

namespace {

// The director's consent to a pick-up. It names the thing by its own id, 7, while the entity on
// the ground is called carry-7.
const Value CHAIR =
    Value::object({{"ok", true}, {"carrying", Value::object({{"id", "7"}, {"kind", "kitchen-chair"}})}});

// Ada starts at (2, 1) with the chair just east of her at (3, 1). The one lava cell is at (6, 4),
// and several tests put her next to it.
struct Room : Meadow {
    Room() : Meadow({"........", "........", "........", "........", "......l."}, {2, 1}) {
        area.carryables->stand("7", "kitchen-chair", {3, 1}, Way::SOUTH);
    }
    // With nothing in her arms this is true just for an empty kind, so an empty name asks whether
    // her hands are free.
    bool holds(std::string_view kind) {
        const Carried* held = area.arms->held_by("ada");
        return held ? held->kind == kind : kind.empty();
    }
    // All others around it are closed by rocks.
    void carry_to_the_last_cell(const char* kind, ComplexItem beside) {
        area.grid.set_portal({7, 0}, {});
        area.arms->fill("ada", {"8", kind});
        // Closes every neighbour of the given thing but the northern one. For a thing at (2, 3)
        // that leaves (2, 2), right below Ada, so whatever she puts there shuts off the last
        // access.
        for (const Way way : WAYS)
            if (way != Way::NORTH)
                area.add(ComplexItem::thing(area.free_id("rock"), beside.grid_position + step_of(way), "boulder"));
        // The move has to come last, because the loop above still reads the position.
        area.add(std::move(beside));
    }
};

}  // namespace

// The two directions differ. A pick-up waits for the director's consent and changes nothing until
// then, while a put-down is done at once and the director hears of it afterwards.
TEST(Carrying, GoesByTheDirectorsWord) {
    Room room;
    EXPECT_EQ(room.row_of("carry-7")["carry"], Value(true));
    EXPECT_EQ(room.step("east"), "BLOCKED");
    EXPECT_EQ(room.handle(room.ada, "pick_up_intent", "carry-7"), "") << "the director is asked first";
    EXPECT_TRUE(room.area.find("carry-7"));
    // While the first question is open, a second wish of the same player is turned away and not
    // queued.
    EXPECT_EQ(room.handle(room.ada, "pick_up_intent", "carry-7"), "BUSY");
    room.answer("carry_pick_up", CHAIR);
    EXPECT_EQ(room.result(room.ada), "pick_up");
    EXPECT_FALSE(room.area.find("carry-7"));
    EXPECT_EQ(text_of(room.row_of("p-ada"), "carrying"), "kitchen-chair");

    // The chair blocked this cell before. Now that it is in her arms she can step to (3, 1), and
    // facing east she puts it down at (4, 1).
    EXPECT_EQ(room.step("east"), "");
    EXPECT_EQ(room.handle(room.ada, "put_down_intent"), "put_down");
    EXPECT_EQ(room.area.find("carry-7")->grid_position, Cell(4, 1));
    EXPECT_EQ(text_of(room.asked().last("carry_put_down"), "facing"), "east");
    // Her arms are empty although the director has not answered yet.
    EXPECT_EQ(room.handle(room.ada, "put_down_intent"), "NOTHING");
    room.answer("carry_put_down");
    EXPECT_FALSE(room.area.carry_requests->is_waiting("ada"));
    // Whoever put the thing down is entered as its maker.
    EXPECT_EQ(room.area.carryables->maker_of("7"), "ada");
}

TEST(Carrying, IsRefusedForAReason) {
    const struct {
        const char *intent, *thing, *reason;
        // Brings about the one circumstance that must lead to the refusal. The room is new for
        // each case, so nothing carries over.
        void (*given)(Room&);
    } cases[] = {
        {"pick_up_intent", "carry-7", "VISITOR", [](Room& room) { room.area.config.home_of = "ben"; }},
        {"pick_up_intent", "carry-7", "NOT_YOURS", [](Room& room) { room.area.config.land_of = "ben"; }},
        {"pick_up_intent", "p-ada", "NOT_HERE", [](Room&) {}},
        {"pick_up_intent", "carry-7", "NOT_BESIDE", [](Room& room) { room.body("ada").grid_position = {1, 1}; }},
        {"pick_up_intent", "carry-7", "HANDS_FULL", [](Room& room) { room.area.arms->fill("ada", {"8", "lamp"}); }},
        {"put_down_intent", "", "NOTHING", [](Room&) {}},
        {"put_down_intent", "", "VISITOR",
         [](Room& room) { room.area.arms->fill("ada", {"8", "lamp"}), room.area.config.home_of = "ben"; }},
        {"put_down_intent", "", "NOT_HERE",
         [](Room& room) { room.area.arms->fill("ada", {"8", "lamp"}), room.area.config.mini_game = true; }},
        {"put_down_intent", "", "INSIDE_ONLY",
         [](Room& room) { room.area.arms->fill("ada", {"8", "land-portal-inside"}); }},
        {"put_down_intent", "", "NO_ROOM",
         [](Room& room) {
             // The chair at (3, 1) fills the cell she faces.
             room.area.arms->fill("ada", {"8", "lamp"}), room.step("east"),
                 room.area.doings["p-ada"].facing = Way::EAST;
         }},
        {"put_down_intent", "", "WALLS_OFF",  // nobody else lifts it from the last cell beside the sign
         [](Room& room) {
             room.carry_to_the_last_cell("land-portal", ComplexItem::thing("obj-1", {2, 3}, "signpost"));
         }},
        {"put_down_intent", "", "WALLS_OFF",  // nor from beside the sage, while somebody sits on it
         [](Room& room) {
             room.carry_to_the_last_cell("lounge-chair", ComplexItem::creature("obj-1", {2, 3}, "sorrel"));
         }},
    };
    for (const auto& c : cases) {
        Room room;
        c.given(room);
        EXPECT_EQ(room.handle(room.ada, c.intent, c.thing), c.reason) << c.intent;
        // A refusal leaves the ground as it was, and the check after it shows that the server
        // decides these cases without asking the director.
        EXPECT_TRUE(room.area.find("carry-7"));
        EXPECT_EQ(room.times_asked("carry_pick_up") + room.times_asked("carry_put_down"), 0U) << c.reason;
    }
}

// An unanswered pick-up is asked once and then given up, since nothing has happened yet. An
// unanswered put-down has already taken place, so it is told again, three times within 30 seconds.
TEST(Carrying, OutlivesADirectorWhoIsSlow) {
    Room room;
    room.area.carryables->stand("8", "lamp", {2, 2}, Way::NONE);
    room.handle(room.ada, "pick_up_intent", "carry-7");
    room.run_ms(8000);
    EXPECT_EQ(room.result(room.ada), "NO_ANSWER");
    EXPECT_EQ(room.times_asked("carry_pick_up"), 1U) << "a wish is not repeated";

    // The request is kept as the pattern for a late reply, so that the reply carries whatever ties
    // it to the first question.
    const Value first = room.asked().last("carry_pick_up");
    room.handle(room.ada, "pick_up_intent", "carry-8");
    Value late = first;
    late.set("ok", false);
    // The first question was given up and the second is open. If any refusal were taken for the
    // open one, this would end the wait for the lamp.
    room.tell("carry_pick_up_result", late);
    EXPECT_TRUE(room.area.carry_requests->is_waiting("ada")) << "that was no answer to the second question";
    EXPECT_EQ(room.result(room.ada), "");

    room.answer("carry_pick_up",
                Value::object({{"ok", true}, {"carrying", Value::object({{"id", "8"}, {"kind", "lamp"}})}}));
    EXPECT_TRUE(room.holds("lamp"));
    room.handle(room.ada, "put_down_intent");
    room.run_ms(30'000);
    EXPECT_EQ(room.times_asked("carry_put_down"), 3U) << "what is done already must be heard";
    // The server stops waiting in the end even without an answer, and the lamp stays where it was
    // put.
    EXPECT_TRUE(room.area.find("carry-8") && !room.area.carry_requests->is_waiting("ada"));
}

// A question that comes up while the director is gone is held back and put once the link is there
// again.
TEST(Carrying, AsksAgainWhenTheDirectorIsBack) {
    Room room;
    room.lose_director();
    room.handle(room.ada, "pick_up_intent", "carry-7");
    EXPECT_EQ(room.times_asked("carry_pick_up"), 0U);
    room.regain_director();
    EXPECT_EQ(room.times_asked("carry_pick_up"), 1U);
    room.answer("carry_pick_up", CHAIR);
    room.handle(room.ada, "put_down_intent");
    // The put-down was already done on the ground, and this refusal undoes it. The chair vanishes
    // but does not return to her arms.
    room.answer("carry_put_down", Value::object({{"ok", false}, {"refusal", "NOT_HELD"}}));
    EXPECT_TRUE(room.holds("") && !room.area.find("carry-7")) << "the director has it elsewhere";
}

// After 8 seconds the player hears NO_ANSWER either way. A question that never went out is then
// dropped for good. One that did go out is put again on return, which makes two, as the server
// cannot know what became of the first.
TEST(Carrying, WaitsForNoDirectorWhoIsAway) {
    const struct {
        bool was_heard;  // before the line was lost
        std::size_t times_asked;
    } cases[] = {{false, 0}, {true, 2}};
    for (const auto& c : cases) {
        Room room;
        if (!c.was_heard) room.lose_director();
        room.handle(room.ada, "pick_up_intent", "carry-7");
        if (c.was_heard) room.lose_director();
        room.run_ms(8000);
        EXPECT_EQ(room.result(room.ada), "NO_ANSWER");
        room.regain_director();
        EXPECT_EQ(room.times_asked("carry_pick_up"), c.times_asked);
    }
}

// Unlike a wish, a finished put-down does not lapse while the director is away: after a whole
// minute it is still told, and just once.
TEST(Carrying, TellsAllThatWasDoneWhileTheDirectorWasAway) {
    Room room;
    room.area.arms->fill("ada", {"8", "lamp"});
    room.lose_director();
    room.handle(room.ada, "put_down_intent");
    room.run_ms(60'000);
    room.regain_director();
    EXPECT_EQ(room.times_asked("carry_put_down"), 1U);
}

TEST(Carrying, IsNotGivenTwiceByAnOldGrant) {
    Room room;
    const Value lamp = Value::object({{"id", "8"}, {"kind", "lamp"}});
    room.area.arms->fill("ada", lamp);
    // The grant is written while Ada still has the lamp, so it goes out of date with the put-down
    // that follows.
    room.grant("old", "ada", Value::object({{"entityId", "p-ada"}, {"carrying", lamp}}));
    const PeerId tablet = room.connect();
    room.handle(room.ada, "put_down_intent");
    // Joining by the grant would normally fill her arms with what it names. The lamp already
    // stands on the ground, and filling them would make two of it.
    room.say(tablet, "hello", Value::object({{"joinGrant", "old"}}));
    EXPECT_TRUE(room.area.find("carry-8"));
    EXPECT_TRUE(room.holds(""));
}

TEST(Carrying, LosesThingsInLava) {
    Room room;
    room.area.arms->fill("ada", {"8", "lamp"});
    // Southeast of (5, 3) is (6, 4), the lava cell.
    room.body("ada").grid_position = {5, 3};
    room.area.doings["p-ada"].facing = Way::SOUTHEAST;
    // The thing neither lands nor stays in her arms. The director is told by carry_burn, not by
    // carry_put_down.
    EXPECT_EQ(room.handle(room.ada, "put_down_intent"), "burn");
    EXPECT_EQ(text_of(room.heard(room.ada).last("burned"), "from"), "p-ada");
    EXPECT_EQ(room.times_asked("carry_burn"), 1U);
}

TEST(Carrying, StandsWhereTheDirectorSays) {
    const auto row = [](std::string_view id, std::string_view kind, int x) {
        return Value::object({{"id", id}, {"kind", kind}, {"x", x}, {"y", 0}, {"madeBy", "ada"}, {"label", "Home"}});
    };
    Value ground = Value::array();
    // One number for each cell of the single row, x from 0 to 5. The last one differs, and the
    // third carryable is put there.
    for (const int kw : {2, 2, 2, 2, 2, 19}) ground.push(kw);
    // Just the first row leads to an entity. The boulder is no kind to be carried, the chest at x
    // 5 is lost to its ground, the next has an x far outside the area, and the bare 4 is no object
    // at all. None of them may keep the area from starting.
    TestArea area(Value::object(
        {{"area", Value::object({{"width", 6}, {"height", 1}})},
         {"ground", ground},
         {"carryables", Value::array({row("1", "land-portal", 2), row("2", "boulder", 3), row("3", "chest", 5),
                                      row("4", "chest", std::numeric_limits<int>::max()), 4})}}));
    EXPECT_EQ(area.area.entities.size(), 1U);
    EXPECT_EQ(area.area.carryables->maker_of("1"), "ada");
    // A thing that cannot stand where the director has it must be reported, or the director would
    // go on listing it.
    EXPECT_EQ(area.asked().last("carry_destroy")["carryableId"], Value("3")) << "it sank while nobody was here";
}

// Stepping through the door takes the lamp out of this area together with the body. When the
// transfer is rejected, both must come back.
TEST(Carrying, GoesThroughDoorsAndComesBackWithTheBody) {
    Meadow ground({"..D"}, {1, 0});
    ground.area.arms->fill("ada", {"8", "lamp"});
    ground.step("east");
    EXPECT_FALSE(ground.area.arms->held_by("ada"));
    ground.tell("portal_transfer_rejected", Value::object({{"entityId", "p-ada"}}));
    EXPECT_TRUE(ground.area.arms->held_by("ada"));
}

// By hand, and when somebody dies beside them.
TEST(Carrying, KeepsDoorstepsAndScrollsFree) {
    for (const char* const kind : {"lamp", "land-portal"}) {
        Room room;
        // With the house at (4, 2) and the scroll at (4, 1), Ada at (4, 0) is refused on both
        // cells she tries: (5, 1) to the southeast belongs to the house, (4, 1) to the south to
        // the scroll.
        room.tell("houses_changed", Value::object({{"houses", Value::array({Value::object({{"x", 4}, {"y", 2}})})}}));
        room.area.scrolls->hydrate(
            json(R"({"placements": [{"kind": "spell", "x": 4, "y": 1, "spellId": "healing"}]})"));
        room.body("ada").grid_position = {4, 0};
        room.area.arms->fill("ada", {"8", kind});
        for (const auto& [facing, reason] : {std::pair(Way::SOUTHEAST, "HOUSE_SITE"), {Way::SOUTH, "SCROLL"}}) {
            room.area.doings["p-ada"].facing = facing;
            EXPECT_EQ(room.handle(room.ada, "put_down_intent"), reason);
        }
        // The blow kills her, and what she carried falls beside her without any choice of hers. It
        // has to keep to the same rules and lands at (5, 0), east of her.
        room.area.health->hurt_player(room.body("ada"), 99, "spell");
        ASSERT_TRUE(room.area.find("carry-8"));
        EXPECT_EQ(room.area.find("carry-8")->grid_position, Cell(5, 0)) << kind;
    }
}

// Being called back is not being destroyed: the same id may stand here again later, even with
// another kind, place and maker.
TEST(Carrying, GivesBackWhatTheDirectorCallsFor) {
    Room room;
    room.tell("carry_remove", Value::object({{"carryableId", "7"}}));
    EXPECT_FALSE(room.area.find("carry-7"));
    EXPECT_TRUE(room.logged("carry-7 was called back to its owner"));
    room.tell("carry_stand", Value::object({{"id", "7"}, {"kind", "chest"}, {"x", 2}, {"y", 2}, {"madeBy", "ben"}}));
    EXPECT_EQ(room.area.find("carry-7")->grid_position, Cell(2, 2)) << "it has come home here";
}

// With each new link the director tells what stands here. Three of those are a chair that does, a lamp that has just
// burned, and a rug that has sunk.
TEST(Carrying, HearsOfWhatItHasMissedAndOfNothingElse) {
    Room room;
    room.area.arms->fill("ada", {"8", "lamp"});
    room.lose_director();
    // East of (5, 4) is the lava at (6, 4). The lamp burns while the director cannot hear of it.
    room.body("ada").grid_position = {5, 4};
    room.area.doings["p-ada"].facing = Way::EAST;
    EXPECT_EQ(room.handle(room.ada, "put_down_intent"), "burn");
    room.area.carryables->destroy("9", "sink");
    room.regain_director();
    // All four are told with the same cell, (1, 3), and the mark that this is a repetition. The
    // chair must not jump there, lamp and rug must not come back, and the chest, unknown here so
    // far, must appear.
    for (const auto& [id, kind] :
         {std::pair("7", "kitchen-chair"), {"8", "lamp"}, {"9", "rug-sky-cartouche"}, {"10", "chest"}})
        room.tell("carry_stand", Value::object({{"id", id}, {"kind", kind}, {"x", 1}, {"y", 3}, {"again", true}}));
    EXPECT_EQ(room.area.find("carry-7")->grid_position, Cell(3, 1)) << "where it has been all the time";
    EXPECT_FALSE(room.area.find("carry-8"));
    EXPECT_FALSE(room.area.find("carry-9"));
    EXPECT_TRUE(room.area.find("carry-10"));
}

// Ben has moved it on, by the time a refusal comes that nobody waits for.
TEST(Carrying, IsNotUndoneByAnAnswerThatComesTwice) {
    Room room;
    room.area.arms->fill("ada", {"8", "lamp"});
    room.handle(room.ada, "put_down_intent");
    // Long enough for the put-down to be told a second time, so two answers can come.
    room.run_ms(8000);
    EXPECT_EQ(room.times_asked("carry_put_down"), 2U);
    room.answer("carry_put_down");
    // The first answer ended the wait. The same refusal would take the thing off the ground if the
    // question were still open, as it does with the chair above, but here it must change nothing.
    room.answer("carry_put_down", Value::object({{"ok", false}, {"refusal", "NOT_HELD"}}));
    EXPECT_TRUE(room.area.find("carry-8"));
}

// A portal that was put down works like a door: stepping on it at (2, 2) asks for a transfer. The
// kind decides between land and land_out, and the id tells the director which portal it was.
TEST(Carrying, LeadsToLandsThroughTheirPortals) {
    for (const auto& [kind, leads_to] : {std::pair("land-portal", "land"), {"land-portal-inside", "land_out"}}) {
        Room room;
        room.area.carryables->stand("9", kind, {2, 2}, Way::NONE);
        EXPECT_EQ(room.step("south"), "");
        const Value& way = room.asked().last("portal_transfer_request");
        EXPECT_EQ(text_of(way, "destSpecial"), leads_to);
        EXPECT_EQ(text_of(way, "landPortal"), "9");
        // Using the portal does not use it up, and after the rejection Ada is back on the cell she
        // came from.
        EXPECT_TRUE(room.area.find("carry-9"));
        room.tell("portal_transfer_rejected", Value::object({{"entityId", "p-ada"}, {"reason", "NOT_YET"}}));
        EXPECT_EQ(room.cell(), Cell(2, 1));
    }
}

// Ada dies in the lava with a chest in her arms, in the very moment in which Ben wants to go where it falls.
TEST(Carrying, NeverFallsOnWhoComesInThatMoment) {
    Room room;
    const PeerId ben = room.join_at("ben", {7, 3});
    room.body("ada").grid_position = {5, 4};
    // With 1 hp left, her step into the lava is enough to kill her.
    room.body("ada").hp = 1;
    room.area.arms->fill("ada", {"8", "chest"});
    room.queue("move_intent", "east");
    // Sent raw, the request waits for the tick, so Ben's step south to (7, 4) and Ada's death fall
    // into the same one.
    room.say_raw(ben,
                 Protocol::encode("move_intent", "q", Value::object({{"entityId", "p-ben"}, {"direction", "south"}})));
    room.tick();
    ASSERT_TRUE(room.area.find("carry-8"));
    // The chest does not stay in the lava but lands beside it, on the very cell Ben asked for.
    // Just one of the two may have it, so he stays at (7, 3).
    EXPECT_EQ(room.area.find("carry-8")->grid_position, Cell(7, 4));
    EXPECT_EQ(room.body("ben").grid_position, Cell(7, 3));
}
