// What players hear of everybody, ten times a second.
#include <gtest/gtest.h>

#include "server/feature.h"
#include "server/test_area.h"
#include "server/view/broadcaster.h"
#include "server/view/wire_row.h"

namespace {

// Wide enough that two bodies can stand 25 cells apart and be out of each other's sight in the
// radius test.
const Value MEADOW = Value::object({{"area", Value::object({{"width", 32}, {"height", 32}})}});

// Keeps the order of the rows, so a comparison with Ids checks order as well as membership.
std::vector<std::string> ids_of(const Value& update) {
    std::vector<std::string> ids;
    for (const Value& row : update["entities"].items()) ids.push_back(text_of(row, "entityId"));
    return ids;
}
using Ids = std::vector<std::string>;

}  // namespace

// Ada and Ben have joined, while the stranger has a connection but no body, and so gets nothing.
TEST(Broadcast, IsOneFrameForAllWhoAreBound) {
    TestArea area(MEADOW);
    const PeerId ada = area.join("ada"), ben = area.join("ben"), stranger = area.connect();
    area.area.add(ComplexItem::thing("rock", {5, 5, 0}, "boulder"));
    // Joining and adding may have sent messages already. Without the clearing, index 0 below need
    // not be the broadcast's own.
    area.heard(ada).clear(), area.heard(ben).clear();
    area.area.broadcaster->broadcast();
    ASSERT_EQ(area.heard(ada).types(), Ids{"area_update"});
    // The same message id on both sides shows that one encoded frame went to both, not one frame
    // each.
    EXPECT_EQ(area.heard(ada)[0].id, area.heard(ben)[0].id);
    EXPECT_EQ(ids_of(area.heard(ada)[0].payload), (Ids{"p-ada", "p-ben", "rock"}));
    EXPECT_TRUE(area.heard(stranger).empty());
}

TEST(Broadcast, KeepsToTheInterestRadius) {
    TestArea area(MEADOW, {"--interest-radius=4"});
    // Ada asks for placed things apart, but with a radius set the acknowledgement has no such
    // list. The rock must then come to her in area_update like everything else.
    const PeerId ada = area.join("ada", Value::object({{"placed", true}})), ben = area.join("ben");
    EXPECT_FALSE(area.heard(ada).last("hello_ack").has("placed"));
    area.body("ada").grid_position = {2, 2, 0};
    area.body("ben").grid_position = {27, 27, 0};
    area.area.add(ComplexItem::thing("rock", {5, 5, 0}, "boulder"));
    area.area.broadcaster->broadcast();
    // From (2, 2) the rock at (5, 5) is 3 cells off on each axis and counts as within 4, though
    // the straight line is about 4.24. Ben at (27, 27) is 25 off on each axis.
    EXPECT_EQ(ids_of(area.heard(ada).last("area_update")), (Ids{"p-ada", "rock"}));
    EXPECT_EQ(ids_of(area.heard(ben).last("area_update")), (Ids{"p-ben"}));
}

// The three cases are the frame with everything in it, the one without placed things, and the one
// made for a radius. Each must pass over a late peer.
TEST(Broadcast, LeavesOutWhoHasNotGotTheLastOnesYet) {
    const struct {
        const char* radius;
        bool takes_placed_apart;
    } cases[] = {{"0", false}, {"0", true}, {"4", false}};
    for (const auto& c : cases) {
        TestArea area(MEADOW, {std::string("--interest-radius=") + c.radius});
        const Value hello = Value::object({{"placed", c.takes_placed_apart}});
        const PeerId ada = area.join("ada", hello), ben = area.join("ben", hello);
        const auto told = [&](PeerId peer) {
            area.heard(peer).clear();
            // The result is dropped on purpose: the call takes up the marks counted so far, so
            // that the count read after told(ben) belongs to one broadcast.
            area.marked_behind(peer);
            area.area.broadcaster->broadcast();
            return area.heard(peer).types();
        };
        area.be_late(ada);
        EXPECT_EQ(told(ada), Ids());
        EXPECT_EQ(told(ben), Ids{"area_update"});
        EXPECT_EQ(area.marked_behind(ben), 1U) << "else nobody would know whether it arrives";
        // Peer 0 stands for nobody, so Ada is no longer late and the very next broadcast reaches
        // her again.
        area.be_late(0);
        EXPECT_EQ(told(ada), Ids{"area_update"});
    }
}

// The body of somebody who hung up stays in the area for a while. At 30 seconds its row has no
// fade, at 70 it has 0.5, and at 80 the row is gone.
TEST(Broadcast, FadesWhoIsAway) {
    const struct {
        int away_sec;
        Value fade;
        bool seen;
    } cases[] = {{30, Value(), true}, {70, 0.5, true}, {80, Value(), false}};
    TestArea area(MEADOW);
    const PeerId ada = area.join("ada");
    area.hang_up(area.join("ben"));
    for (const auto& c : cases) {
        // Moving the start of the absence into the past saves the test from waiting.
        area.body("ben").away_at_unix_ms = Clock::wall_ms() - c.away_sec * 1000;
        area.area.broadcaster->broadcast();
        const Value update = area.heard(ada).last("area_update");
        ASSERT_EQ(update["entities"].size(), c.seen ? 2U : 1U) << c.away_sec;
        // Ada joined first and has row 0, so Ben's row is at index 1.
        if (c.seen) EXPECT_EQ(update["entities"].items()[1]["fade"], c.fade) << c.away_sec;
    }
}

// Two listeners are compared: one gets every entity in each update, the other gets placed things
// in messages of their own and just the rest in area_update.
TEST(PlacedBook, TellsOnlyItsChanges) {
    TestArea area(MEADOW);
    const PeerId whole = area.join("ada");
    area.area.add(ComplexItem::thing("tower", {5, 5, 0}, "tower"));
    area.area.add(ComplexItem::thing("bush", {6, 5, 0}, "round-bush"));
    area.area.add(ComplexItem::creature("golem", {8, 8, 0}, "stone-golem"));
    const PeerId apart = area.join("ben", Value::object({{"placed", true}}));
    // Tower and bush count as placed, the golem does not, because it is a creature.
    EXPECT_EQ(area.heard(apart).last("hello_ack")["placed"].size(), 2U);

    // Makes one broadcast and gives the types that the second listener got from it. On the way it
    // checks that the first listener's update still holds all entities.
    const auto told = [&] {
        area.heard(apart).clear();
        area.area.broadcaster->broadcast();
        EXPECT_EQ(area.heard(whole).last("area_update")["entities"].size(), area.area.entities.size());
        return area.heard(apart).types();
    };
    PlacedBook& book = area.area.broadcaster->placed;
    // The first round carries off whatever the joins left to tell, so that the second shows a
    // broadcast without changes.
    told();
    EXPECT_EQ(told(), Ids{"area_update"});
    EXPECT_EQ(ids_of(area.heard(apart)[0].payload), (Ids{"p-ada", "golem", "p-ben"}));

    // A changed thing is sent again as a whole row in placed_spawned, ahead of the update. The
    // bush has not changed and stays out.
    --area.area.find("tower")->hp;
    EXPECT_EQ(told(), (Ids{"placed_spawned", "area_update"}));
    EXPECT_EQ(ids_of(area.heard(apart)[0].payload), Ids{"tower"});

    // The note needs the living entity, so it must come before the removal. The bush goes without
    // a note and is therefore in entityIds but not in died.
    book.note_killed(*area.area.find("tower"));
    area.area.remove("tower");
    area.area.remove("bush");
    EXPECT_EQ(told(), (Ids{"placed_removed", "area_update"}));
    EXPECT_EQ(area.heard(apart)[0].payload,
              Value::object({{"entityIds", Value::array({"tower", "bush"})}, {"died", Value::array({"tower"})}}));

    area.heard(whole).clear();
    // No broadcast follows here: the death of a creature is told at once, and just to the listener
    // who takes placed things apart.
    book.note_killed(*area.area.find("golem"));
    EXPECT_EQ(text_of(area.heard(apart).last("entity_died"), "entityId"), "golem");
    EXPECT_TRUE(area.heard(whole).empty());
}

// Two ticks make one broadcast, as the two updates from tick(4) show. While frames are refused,
// Ada misses first the bush's removal and then the new rock.
TEST(PlacedBook, ComesWholeToWhoMissedAChange) {
    TestArea area(MEADOW);
    area.area.add(ComplexItem::thing("tower", {5, 5, 0}, "tower"));
    area.area.add(ComplexItem::thing("bush", {6, 5, 0}, "round-bush"));
    const PeerId ada = area.join("ada", Value::object({{"placed", true}}));
    area.tick(2);
    area.refuse_frames(true);
    area.area.remove("bush");
    area.tick(2);
    area.area.add(ComplexItem::thing("rock", {8, 5, 0}, "boulder"));
    area.tick(2);
    area.refuse_frames(false);
    area.forget();
    area.tick(4);
    // The first broadcast that gets through brings the removal and all placed things, even the
    // unchanged tower. The second has nothing left to catch up on.
    EXPECT_EQ(area.heard(ada).types(), (Ids{"placed_removed", "placed_spawned", "area_update", "area_update"}));
    EXPECT_EQ(area.heard(ada).last("placed_removed")["entityIds"], Value::array({"bush"}));
    EXPECT_EQ(ids_of(area.heard(ada).last("placed_spawned")), (Ids{"tower", "rock"}));
}

// A tower under a spell, say.
struct Burning final : Feature {
    // Opens a list with one object in it, which the two row.add calls fill before it is closed
    // again. Writing the time by add_countdown marks it as something that runs down by itself.
    void add_to_row(const ComplexItem& thing, WireRow& row) const override {
        if (thing.id != "tower") return;
        JsonWriter& statuses = row.at("statuses").begin_array().begin_object();
        row.add("id", "burning");
        row.add_countdown("left", left_ms);
        statuses.end_object().end_array();
    }
    std::int64_t left_ms = 5000;
};

TEST(PlacedBook, IsSilentAboutWhatRunsDownByItself) {
    TestArea area(MEADOW);
    Burning fire;
    // The area keeps a bare pointer to a local that is destroyed before it, hence the pop_back at
    // the end.
    area.area.features.push_back(&fire);
    area.area.add(ComplexItem::thing("tower", {5, 5, 0}, "tower"));
    const PeerId ada = area.join("ada", Value::object({{"placed", true}}));
    area.tick(2);
    area.forget();
    // Going from 5000 to 4000 must not count as a change. Once hp changes too, the row is sent and
    // has the 4000 of that moment.
    fire.left_ms = 4000;
    area.tick(2);
    EXPECT_EQ(area.heard(ada).types(), Ids{"area_update"});
    --area.area.find("tower")->hp;
    area.tick(2);
    const Value tower = area.heard(ada).last("placed_spawned")["entities"].items().at(0);
    EXPECT_EQ(int_of(tower["statuses"].items().at(0), "left"), 4000);
    area.area.features.pop_back();
}

// After Ben hangs up, nobody takes placed things apart, and the tower changes meanwhile. His new
// acknowledgement must show hp 7, not a row kept from his first visit.
TEST(PlacedBook, IsTakenAnewAfterNobodyReadIt) {
    TestArea area(MEADOW);
    area.area.add(ComplexItem::thing("tower", {5, 5, 0}, "tower"));
    area.join("ada");
    area.hang_up(area.join("ben", Value::object({{"placed", true}})));
    area.tick(4);
    area.area.find("tower")->hp = 7;
    const PeerId ben = area.join("ben", Value::object({{"placed", true}}));
    EXPECT_EQ(int_of(area.heard(ben).last("hello_ack")["placed"].items()[0], "hp"), 7);
    area.tick(4);
    // The acknowledgement already told him of hp 7, so the next broadcasts must not send the tower
    // again.
    EXPECT_TRUE(area.heard(ben).of("placed_spawned").empty());
}
