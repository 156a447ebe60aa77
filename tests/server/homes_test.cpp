// Houses and their doors.
#include <gtest/gtest.h>

#include "json.h"
#include "server/player.h"
#include "server/things/ground_items.h"

namespace {

const Value ADA = json(R"({"accountId": "ada", "entityId": "p-ada", "name": "Ada", "online": true})");

// Ada's house stands at 4, 4: its doorstep is 5, 3. Nobody lives in the one at 10, 4.
struct Street : Meadow {
    Street()
        : Meadow({"..............", "..............", "..............", "..............", "..............",
                  "..............", ".............."},
                 {5, 3}) {
        hear_of(ADA);
        ben = join_at("ben", {4, 2});
        forget();
    }
    void hear_of(const Value& owner) {
        Value house = Value::object({{"x", 4}, {"y", 4}});
        if (!owner.is_null()) house.set("owner", owner);
        tell("houses_changed",
             Value::object({{"houses", Value::array({house, Value::object({{"x", 10}, {"y", 4}})})}}));
    }
    // What the player is told of it; "" while nobody answers.
    std::string try_door(PeerId peer, std::string_view how, int x = 4) {
        heard(peer).clear();
        say(peer, how, Value::object({{"x", x}, {"y", 4}}));
        return text_of(heard(peer).last("house_refused"), "reason") +
               text_of(heard(peer).last("knock_result"), "result");
    }
    void let_in(std::string_view result = "let_in", int x = 4) {
        tell("knock_result", Value::object({{"accountId", "ben"},
                                            {"entityId", "p-ben"},
                                            {"x", x},
                                            {"y", 4},
                                            {"result", result},
                                            {"name", "Ada"}}));
    }

    PeerId ben;
};

}  // namespace

TEST(Houses, StandWhereSomebodyLives) {
    Street street;
    EXPECT_FALSE(street.area.grid.is_walkable({6, 5}));
    EXPECT_TRUE(street.area.grid.is_walkable({10, 4}));
    street.hear_of(ADA);
    EXPECT_TRUE(street.heard(street.ben).of("houses").empty()) << "nothing new";

    Value ada = ADA;
    ada.set("online", false);
    street.hear_of(ada);
    const Value& house = street.heard(street.ben).last("houses")["houses"].items().at(0);
    EXPECT_EQ(text_of(house["owner"], "name"), "Ada");
    EXPECT_FALSE(house["owner"].has("accountId"));
    EXPECT_EQ(street.heard(street.join("cy")).last("hello_ack")["houses"].size(), 2U);

    street.area.add(ComplexItem::thing("made-1", {5, 5}, "boulder"));
    street.hear_of({});
    EXPECT_TRUE(street.area.grid.is_walkable({4, 5}));
    EXPECT_FALSE(street.area.grid.is_walkable({5, 5})) << "what somebody has left there";
}

// Whatever grew there would be lost, and still count as lying about.
TEST(Houses, BuryNothing) {
    Street street;
    street.hear_of({});
    GroundItems& lying = *street.area.ground_items;
    lying.lay({4, 4}, 2, {});
    street.hear_of(ADA);
    EXPECT_EQ(lying.count_at({4, 4}, 2), 0);
    EXPECT_EQ(lying.count_at({4, 3}, 2), 1);
}

TEST(Houses, LetTheirOwnersIn) {
    Street street;
    EXPECT_EQ(street.try_door(street.ada, "house_enter", 10), "NO_HOUSE");
    EXPECT_EQ(street.try_door(street.ada, "knock"), "YOUR_HOUSE");
    street.body("ada").grid_position = {5, 1};
    EXPECT_EQ(street.try_door(street.ada, "house_enter"), "TOO_FAR");
    street.body("ada").grid_position = {5, 3};
    EXPECT_EQ(street.try_door(street.ada, "house_enter"), "");
    const Value& request = street.asked().last("portal_transfer_request");
    EXPECT_EQ(text_of(request, "destSpecial"), "house");
    EXPECT_EQ(request["houseSite"], json(R"({"x": 4, "y": 4})"));
    for (const char* again : {"house_enter", "knock"}) EXPECT_EQ(street.try_door(street.ada, again), "");
    EXPECT_TRUE(street.heard(street.ada).empty()) << "the door answers once";

    street.tell("portal_transfer_rejected", json(R"({"entityId": "p-ada", "reason": "FULL"})"));
    EXPECT_EQ(text_of(street.heard(street.ada).last("house_refused"), "reason"), "FULL");
    EXPECT_EQ(street.cell(), Cell(5, 3));
}

TEST(Houses, AreOpenToWhomTheirOwnersLetIn) {
    const struct {
        const char* what;
        std::int64_t waits_ms;
        const char* result;
        int house;
        const char* answer;
    } cases[] = {{"in time", 59'000, "let_in", 4, ""},
                 {"too late", 61'000, "let_in", 4, "NO_PASS"},
                 {"not let in", 0, "kept_out", 4, "NO_PASS"},
                 {"let in elsewhere", 0, "let_in", 10, "NO_PASS"}};
    for (const auto& c : cases) {
        Street street;
        EXPECT_EQ(street.try_door(street.ben, "house_enter"), "NO_PASS");
        EXPECT_EQ(street.try_door(street.ben, "knock"), "");
        EXPECT_EQ(text_of(street.asked().last("knock"), "accountId"), "ben");
        street.let_in(c.result, c.house);
        EXPECT_EQ(text_of(street.heard(street.ben).last("knock_result"), "result"), c.result);
        street.run_ms(c.waits_ms);
        EXPECT_EQ(street.try_door(street.ben, "house_enter"), c.answer) << c.what;
        EXPECT_EQ(street.times_asked("portal_transfer_request"), c.answer[0] == '\0' ? 1U : 0U) << c.what;
        if (c.house != 4) {
            EXPECT_EQ(street.try_door(street.ben, "house_enter"), "NO_PASS") << "a pass is good for one try";
        }
    }
}

// The answer can have been lost with the visitor's old line.
TEST(Houses, LetInWhoComesBackToTheirDoorstep) {
    for (const bool walks_away : {false, true}) {
        Street street;
        EXPECT_EQ(street.try_door(street.ben, "knock"), "");
        street.let_in();
        if (walks_away) street.body("ben").grid_position = {9, 1};
        const PeerId back = street.join("ben");
        EXPECT_EQ(text_of(street.heard(back).last("knock_result"), "result"), walks_away ? "" : "let_in");
        if (!walks_away) EXPECT_EQ(street.try_door(back, "house_enter"), "");
    }
}

TEST(Houses, HearKnocksOnlyFromTheirDoorstep) {
    Street street;
    EXPECT_EQ(street.try_door(street.ben, "knock", 10), "away");
    street.body("ben").grid_position = {9, 1};
    EXPECT_EQ(street.try_door(street.ben, "knock"), "too_far");
    street.body("ben").grid_position = {5, 2};
    EXPECT_EQ(street.try_door(street.ben, "knock"), "");
    street.run_ms(1000);
    EXPECT_EQ(street.times_asked("knock_withdraw"), 0U);
    EXPECT_EQ(street.try_door(street.ben, "knock"), "");
    street.let_in("busy");
    street.body("ben").grid_position = {8, 3};
    street.run_ms(1000);
    EXPECT_EQ(street.times_asked("knock_withdraw"), 1U);

    street.lose_director();
    street.body("ben").grid_position = {5, 2};
    EXPECT_EQ(street.try_door(street.ben, "knock"), "unheard") << "nobody waits for what nobody heard";
    street.regain_director();
    Value ada = ADA;
    ada.set("online", false);
    street.hear_of(ada);
    EXPECT_EQ(street.try_door(street.ben, "knock"), "away");
}

// The director asks anew who has been away, but misses nobody who is back before the area has noticed that his line is
// lost.
TEST(Houses, AskTheirOwnersAgainWhoeverStillWaits) {
    Street street;
    const auto asked_again = [&] {
        std::string ids;
        for (const auto& knock : street.heard(street.join("ada")).of("knock_request"))
            ids += text_of(knock.payload, "knockId");
        return ids;
    };
    const auto knock = [&](const char* id) {
        street.tell("knock_request", Value::object({{"accountId", "ada"}, {"knockId", id}, {"fromName", "Ben"}}));
    };
    for (const char* id : {"a", "b", "c"}) knock(id);
    street.say(street.ada, "knock_answer", json(R"({"knockId": "a", "letIn": false})"));
    street.tell("knock_gone", json(R"({"accountId": "ada", "knockId": "b"})"));
    EXPECT_EQ(asked_again(), "c");
    street.ada = street.join("ada");
    street.hang_up(street.ada);
    EXPECT_EQ(asked_again(), "") << "the director won't say that he has gone meanwhile";

    street.ada = street.join("ada");
    knock("d");
    street.lose_director();
    street.regain_director();
    EXPECT_EQ(asked_again(), "") << "nor a new one that somebody knocked at the last";
}

TEST(Houses, AskTheirOwnersAnywhere) {
    Street street;
    street.tell("knock_request", json(R"({"accountId": "ada", "knockId": "k1", "fromName": "Ben"})"));
    EXPECT_EQ(street.heard(street.ada).last("knock_request"), json(R"({"knockId": "k1", "fromName": "Ben"})"));
    EXPECT_TRUE(street.heard(street.ben).of("knock_request").empty());
    for (const auto& [said, heard] : {std::pair<Value, bool>{true, true}, {"yes", false}}) {
        street.say(street.ada, "knock_answer", Value::object({{"knockId", "k1"}, {"letIn", said}}));
        EXPECT_EQ(street.asked().last("knock_answer")["letIn"], Value(heard));
        EXPECT_EQ(text_of(street.asked().last("knock_answer"), "accountId"), "ada");
    }
    street.tell("knock_gone", json(R"({"accountId": "ada", "knockId": "k1"})"));
    EXPECT_EQ(street.heard(street.ada).last("knock_gone"), json(R"({"knockId": "k1"})"));
}
