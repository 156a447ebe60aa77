// Bodies that leave through a portal, are refused, or arrive.
#include "server/door/transfers.h"

#include <gtest/gtest.h>

#include <set>

#include "rules/bodies/death_rules.h"
#include "server/bodies/dying.h"
#include "server/door/player_channel.h"
#include "server/door/tag_doors.h"
#include "server/ground/live_ground.h"
#include "server/test_area.h"
#include "server/things/arms.h"

namespace {

// BESIDE is the cell that a body is said to have come from, and so the one where a refused body
// must stand again.
constexpr Cell DOOR{5, 5, 0}, BESIDE{5, 6, 0};

// The portal has to lie on DOOR. Tests that look at the far side use the same ground under the
// name of marsh.
const Value HALL = Value::object(
    {{"area", Value::object({{"width", 12}, {"height", 12}})},
     {"portals", Value::array({Value::object({{"x", 5}, {"y", 5}, {"destAreaId", "marsh"}, {"destX", 8}})})}});

// Some tests send this with a rejection as well: there the type of the message decides, and the
// port and the grant don't matter.
const Value CONFIRMED =
    Value::object({{"entityId", "p-ada"}, {"destAreaId", "marsh"}, {"destGamePort", 4001}, {"joinGrant", "onward"}});

// The answer names the body alone. Its pet went along as a companion in the same question and
// shares its fate.
Value refusal(std::string_view reason, std::string_view message = "") {
    return Value::object({{"entityId", "p-ada"}, {"reason", reason}, {"message", message}});
}

// The frog stands at {4, 4}, one step from the door, and goes along as ada's pet. Her body is set
// on the door by hand, so the transfer begins when a test calls step_through() and not by a walk.
struct Hall : TestArea {
    Hall() : TestArea(HALL) {
        ada = join("ada");
        ComplexItem& pet = area.add(ComplexItem::creature("frog-1", {4, 4, 0}, "frog"));
        pet.owner_account_id = "ada";
        pet.is_pet = true;
        body("ada").grid_position = DOOR;
    }
    // begin() sends its question at once: the tests find it in asked() without a tick in between.
    void step_through(std::string reason = "") {
        area.transfers->begin("p-ada", {.from = BESIDE, .door = {}, .reason = std::move(reason)});
    }
    bool holds(const EntityId& id) { return area.find(id) != nullptr; }

    PeerId ada;
};

}  // namespace

TEST(Transfers, LetABodyGoOn) {
    Hall hall;
    hall.step_through();
    // This is a copy, because last() points into a list that grows with the next message.
    const Value request = hall.asked().last("portal_transfer_request");
    EXPECT_EQ(text_of(request, "destAreaId"), "marsh");
    EXPECT_EQ(text_of(request["companions"].items()[0], "entityId"), "frog-1");
    // Body and pet leave the ground as soon as the question is asked, not when it is answered.
    EXPECT_TRUE(hall.area.entities.empty());
    hall.heard(hall.ada).clear();
    hall.say(hall.ada, "hello");  // it waits: no answer, and no second body
    EXPECT_TRUE(hall.heard(hall.ada).empty());

    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(hall.heard(hall.ada).last("portal_result"), CONFIRMED);
    // The player has time to read the result: the line is still open after 28 ticks and closed
    // after 30, which is 1500 ms.
    hall.run_ms(1400);
    EXPECT_FALSE(hall.is_hung_up_on(hall.ada));
    hall.run_ms(100);
    EXPECT_TRUE(hall.is_hung_up_on(hall.ada));
    EXPECT_TRUE(hall.area.entities.empty());
}

// Doors that don't know where they lead can lead into a room, too: players see them close instead of a flight.
TEST(Transfers, TellWhoComesIntoARoom) {
    for (const bool is_room : {false, true}) {
        Hall hall;
        hall.step_through();
        Value yes = CONFIRMED;
        // A false isn't passed on as such: the player's message has the field only when it is
        // true.
        yes.set("interior", is_room);
        hall.tell("portal_transfer_confirmed", yes);
        EXPECT_EQ(hall.heard(hall.ada).last("portal_result").has("interior"), is_room);
    }
}

// The facing is kept in `doings`, apart from the body, so it would be lost if entityState didn't
// carry it. The test takes it all the way round: out of one area as a request, into a second as
// hydrate_entity, and to the player in hello_ack.
TEST(Transfers, KeepTheWayThatABodyLooks) {
    Hall hall;
    hall.area.doings["p-ada"].facing = Way::WEST;
    hall.step_through();
    TestArea marsh(HALL);
    marsh.tell("hydrate_entity",
               Value::object({{"entity", hall.asked().last("portal_transfer_request")["entityState"]}}));
    EXPECT_EQ(text_of(marsh.heard(marsh.join("ada")).last("hello_ack"), "facing"), "west");
}

// A minute away is worth 2 points here, so 7 becomes 9. The healing is reckoned from awayAt,
// though this area never saw the body before.
TEST(Transfers, LetWhoeverBeginsElsewhereHealFromWhenTheyEnded) {
    TestArea marsh(HALL);
    marsh.tell("hydrate_entity", Value::object({{"entity", Value::object({{"entityId", "p-ada"},
                                                                          {"accountId", "ada"},
                                                                          {"x", 1},
                                                                          {"y", 1},
                                                                          {"hp", 7},
                                                                          {"awayAt", Clock::wall_ms() - 60'000}})}}));
    marsh.join("ada");
    EXPECT_EQ(marsh.body("ada").hp, 9);
}

TEST(Transfers, LetPetsFollowOnBehindTheDoor) {
    TestArea marsh(HALL);
    marsh.join("ada");
    marsh.body("ada").grid_position = {10, 10};
    // She has a pet here already when the second one arrives. The newcomer stays her pet and the
    // toad stops being one.
    ComplexItem& left_behind = marsh.area.add(ComplexItem::creature("toad", {3, 3, 0}, "frog"));
    left_behind.owner_account_id = "ada";
    left_behind.is_pet = true;
    marsh.tell("hydrate_entity", Value::object({{"entity", Value::object({{"entityId", "frog-1"},
                                                                          {"kind", "frog"},
                                                                          {"x", 1},
                                                                          {"y", 1},
                                                                          {"pet", true},
                                                                          {"ownerAccountId", "ada"}})}}));
    EXPECT_FALSE(marsh.area.find("toad")->is_pet) << "two would follow her, and one stay behind at the next door";
    // The frog comes in at {1, 1} and she stands at {10, 10}, 9 steps away. Ten seconds must be
    // enough to bring it within 2.
    marsh.run_ms(10'000);
    EXPECT_LE(chebyshev(marsh.area.find("frog-1")->grid_position, {10, 10}), 2);
}

TEST(Transfers, PutTheRefusedBack) {
    // `said` is the director's own text and `message` what the player reads. A text of blanks
    // counts as none, and then the reason picks the words. The last row is a yes without a port or
    // a grant, which must end like a refusal.
    const struct {
        const char *type, *reason, *said, *message;
    } cases[] = {
        {"portal_transfer_rejected", "NOT_YET", "You need a cauldron to go through this one.",
         "You need a cauldron to go through this one."},
        {"portal_transfer_rejected", "NOT_YET", "  ", "That way is not open to you yet."},
        {"portal_transfer_rejected", "CLOSED", "", "That portal leads nowhere at the moment."},
        {"portal_transfer_confirmed", "NOWHERE", "", "That portal leads nowhere at the moment."},  // leads nowhere
    };
    for (const auto& c : cases) {
        Hall hall;
        // A number below the full one shows that the same body comes back, and not a fresh one.
        hall.body("ada").hp = 4;
        hall.step_through();
        hall.tell(c.type, refusal(c.reason, c.said));
        const Value& blocked = hall.heard(hall.ada).last("portal_blocked");
        EXPECT_EQ(text_of(blocked, "message"), c.message);
        EXPECT_EQ(text_of(blocked, "reason"), c.reason);
        EXPECT_EQ(hall.body("ada").grid_position, BESIDE);
        EXPECT_EQ(hall.body("ada").hp, 4);
        // Her line must drive the body again, or she would see it and be unable to move it.
        EXPECT_EQ(hall.area.channel->driver_of("p-ada")->id, hall.ada);
        EXPECT_TRUE(hall.holds("frog-1"));
        // Healing goes on after the return: one period makes 5 of 4.
        hall.run_ms(DeathRules::HEAL_EVERY_MS);
        EXPECT_EQ(hall.body("ada").hp, 5);
    }
}

// Its id was free while its owner was away, and another's pet came with the same.
// The door may stay closed, and then its view of the area must be right.
TEST(Transfers, LetWhoWaitsHearOfAllThatChanges) {
    Hall hall;
    // He asks for placed things in his hello; placed_removed is what he is expected to hear when
    // one goes.
    const PeerId ben = hall.join("ben", Value::object({{"placed", true}}));
    hall.area.add(ComplexItem::thing("bush", {8, 8}, "round-bush"));
    // He has to know of the bush before it can be taken from his view.
    hall.run_ms(100);
    hall.area.transfers->begin("p-ben", {.from = BESIDE, .door = Transfers::Door{}, .reason = {}});
    hall.heard(ben).clear();
    // The bush goes before "sank" is sent, yet he hears of it second: the removal is told after
    // what was put in the outbox for all.
    hall.area.remove("bush");
    hall.area.outbox.to_all("sank");
    hall.run_ms(100);
    EXPECT_EQ(hall.heard(ben).types(), (std::vector<std::string>{"sank", "placed_removed"}));
}

TEST(Transfers, PutAPetBackBesideItsNamesake) {
    Hall hall;
    hall.step_through();
    // While ada's frog waits at the door, its id is free and ben's frog takes it.
    hall.area.add(ComplexItem::creature("frog-1", {2, 2, 0}, "frog")).owner_account_id = "ben";
    hall.tell("portal_transfer_rejected", refusal("FULL"));
    // Owners are counted and not ids, since one of the two frogs can't keep its id. A multiset
    // would also show a frog that came back twice.
    std::multiset<AccountId> owners;
    for (const auto& [id, thing] : hall.area.entities)
        if (thing.kind == "frog") owners.insert(thing.owner_account_id);
    EXPECT_EQ(owners, (std::multiset<AccountId>{"ada", "ben"}));
}

// After the timeout body and pet are back here, but a yes that comes later still means that they
// live elsewhere. So it takes them out of this area and sends the player after them. A second yes
// finds nothing left to do, and the player isn't told again.
TEST(Transfers, NeverDoubleABodyByALateAnswer) {
    Hall hall;
    hall.step_through();
    hall.run_ms(15'000);
    EXPECT_EQ(text_of(hall.heard(hall.ada).last("portal_blocked"), "reason"), "TIMEOUT");
    EXPECT_TRUE(hall.holds("p-ada") && hall.holds("frog-1"));
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(hall.heard(hall.ada).last("portal_result"), CONFIRMED);
    EXPECT_TRUE(hall.area.entities.empty());
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(hall.heard(hall.ada).of("portal_result").size(), 1U);
}

// Two questions about the same body are open to confusion, since the first may be answered when
// the second has been asked. This must come out right when the answer names its question, and also
// when it comes under the plain id "d" that tell() uses.
TEST(Transfers, KnowWhichQuestionIsAnswered) {
    for (const bool named : {true, false}) {
        Hall hall;
        const auto try_door = [&] {
            // The timeout has put her beside the door, so for the second try she is set on it
            // again.
            hall.body("ada").grid_position = DOOR;
            hall.step_through();
            // of() returns a list of its own that ends with this statement, so the message is
            // copied out of it.
            const Message asked = hall.asked().of("portal_transfer_request").back();
            return named ? asked.id : std::string("d");
        };
        const std::string first = try_door();
        hall.run_ms(15'000);
        const std::string second = try_door();
        // This belongs to the first try, which has timed out. If it counted for the second, the
        // body would be back here and the yes that follows would find it in two places.
        hall.tell_as(first, "portal_transfer_rejected", refusal("NOT_YET"));  // at last
        EXPECT_FALSE(hall.holds("p-ada"));
        hall.tell_as(second, "portal_transfer_confirmed", CONFIRMED);
        EXPECT_EQ(hall.heard(hall.ada).last("portal_result"), CONFIRMED);
        EXPECT_TRUE(hall.area.entities.empty());
    }
}

TEST(Transfers, LeaveOthersPetsAlone) {
    Hall hall;
    hall.step_through();
    // The id is that of the frog at the door but the owner is another, so this is a different pet
    // and has to be let in.
    hall.tell(
        "hydrate_entity",
        Value::object(
            {{"entity",
              Value::object({{"entityId", "frog-1"}, {"kind", "frog"}, {"pet", true}, {"ownerAccountId", "ben"}})}}));
    hall.tell("portal_transfer_rejected", refusal("NOT_YET"));
    std::vector<AccountId> owners;
    for (const auto& [id, thing] : hall.area.entities)
        if (thing.is_pet) owners.push_back(thing.owner_account_id);
    // Both are there after the refusal, each with its own owner: neither has taken the other's
    // place.
    EXPECT_EQ(owners, (std::vector<AccountId>{"ben", "ada"}));
}

// The director tells of a pet once more when the link was cut before he heard that it had arrived.
TEST(Transfers, KnowAPetThatHasSetOutAgain) {
    Hall hall;
    hall.step_through();
    // Here id and owner both fit the frog that waits at the door. To let it in would double it, so
    // it is acknowledged and not added.
    hall.tell(
        "hydrate_entity",
        Value::object(
            {{"entity",
              Value::object({{"entityId", "frog-1"}, {"kind", "frog"}, {"pet", true}, {"ownerAccountId", "ada"}})}}));
    EXPECT_FALSE(hall.holds("frog-1"));
    EXPECT_EQ(text_of(hall.asked().last("hydrate_entity_ack"), "entityId"), "frog-1");
}

// Between the question at the door and its answer. The director can have said yes by then, and has sent the pet on.
TEST(Transfers, KeepThePetOfWhoeverIsCalledAwayUnlessItHasGoneOn) {
    // Each story is the order in which answers come, and is_here tells whether the frog is still
    // in this area at the end. A yes takes it away even after the timeout has brought it back; a
    // no or silence leaves it.
    const struct {
        const char* story;
        std::vector<std::string> answers;  // "": none comes in time
        bool is_here;
    } cases[] = {
        {"yes", {"portal_transfer_confirmed"}, false},
        {"no", {"portal_transfer_rejected"}, true},
        {"silence", {""}, true},
        {"a late yes", {"", "portal_transfer_confirmed"}, false},
    };
    for (const auto& c : cases)
        for (const bool comes_back : {false, true}) {
            SCOPED_TRACE(c.story);
            Hall hall;
            hall.step_through();
            // This ends her body, which waits at the door, but not the frog that went with it.
            hall.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", "gone elsewhere"}}));
            hall.tell("request_snapshot");
            EXPECT_EQ(hall.asked().last("area_snapshot")["state"]["entities"].size(), 1U) << "the pet's alone";
            // She can have a new body here before the answer comes. The old question is now about
            // the frog alone, so not even a yes may take that new body.
            if (comes_back) hall.join("ada");
            for (const std::string& answer : c.answers)
                if (answer.empty())
                    hall.run_ms(Transfers::TIMEOUT_MS);
                else
                    hall.tell(answer, CONFIRMED);
            EXPECT_EQ(hall.holds("frog-1"), c.is_here);
            EXPECT_EQ(hall.holds("p-ada"), comes_back);
        }
}

TEST(Transfers, KnowAPetsAnswerFromThatOfItsOwnerAtTheNextDoor) {
    Hall hall;
    hall.step_through();
    // Once her body is dropped, this question stands for the frog only.
    const std::string pets = hall.asked().of("portal_transfer_request").back().id;
    hall.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", "gone elsewhere"}}));
    const PeerId tablet = hall.join("ada");
    hall.body("ada").grid_position = DOOR;
    hall.step_through();
    const std::string own = hall.asked().of("portal_transfer_request").back().id;
    // Both answers have the same payload with the same entityId, so only the id of the question
    // tells them apart. The yes for the frog mustn't send the tablet through a door.
    hall.tell_as(pets, "portal_transfer_confirmed", CONFIRMED);
    EXPECT_TRUE(hall.heard(tablet).of("portal_result").empty());
    hall.tell_as(own, "portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(hall.heard(tablet).last("portal_result"), CONFIRMED);
}

TEST(Transfers, KeepThePetOfWhoeverIsCalledAwayOnceTheyAreBack) {
    Hall hall;
    hall.step_through();
    // Unlike in the stories above, the question has run out before she is called away, so the frog
    // is back on the ground by then.
    hall.run_ms(Transfers::TIMEOUT_MS);
    hall.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", "gone elsewhere"}}));
    EXPECT_TRUE(hall.holds("frog-1"));
    hall.join("ada");
    // The late yes is still about the old question: it takes the frog and leaves the body that she
    // got by joining again.
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_TRUE(hall.holds("p-ada") && !hall.holds("frog-1"));
}

TEST(Transfers, CallWhoeverBeginsElsewhereAwayWithThePet) {
    const Value account = Value::object({{"accountId", "ada"}}),
                gone = Value::object({{"accountId", "ada"}, {"reason", "gone elsewhere"}});
    Hall hall;
    hall.body("ada").hp = 7;
    // The director can ask for a body that is at no door. The area answers with the same request
    // as at a portal, with the body's state and its pet.
    hall.tell("call_body", account);
    const Value request = hall.asked().last("portal_transfer_request");
    EXPECT_EQ(int_of(request["entityState"], "hp"), 7);
    EXPECT_EQ(request["companions"].size(), 1U);
    // The old device is told that it was replaced, and this comes before the yes. The yes then
    // clears the pet away without a portal_result, since nobody at this line is to follow.
    hall.tell("drop_body", gone);
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(text_of(hall.heard(hall.ada).last("error"), "code"), "TAKEN_OVER");
    EXPECT_TRUE(hall.heard(hall.ada).of("portal_result").empty()) << "it is another device that plays there";
    EXPECT_TRUE(hall.area.entities.empty());
    // With nothing left to send, the area says so instead of asking for a transfer.
    hall.tell("call_body", account);
    EXPECT_FALSE(flag_of(hall.asked().last("call_body_ack"), "found", true));
}

TEST(Evictions, TakeThePetOfADeletedAccountAlong) {
    Hall hall;
    // The reason decides about the pet: with "gone elsewhere" it stays, with a deleted account it
    // goes as well.
    hall.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", "account deleted"}}));
    EXPECT_TRUE(hall.area.entities.empty());
}

TEST(Transfers, BelongToTheAreaUntilTheyAreTaken) {
    Hall hall;
    // Reads the newest snapshot at each call, so that it can be used before and after the answer.
    const auto saved = [&] { return hall.asked().last("area_snapshot")["state"]["entities"].size(); };
    hall.step_through();
    hall.tell("request_snapshot");
    // The ground is empty by now, so these two are the body and the frog that wait for their
    // answer.
    EXPECT_EQ(saved(), 2U);
    // Nobody asks for a snapshot this time: the area has to send a new one by itself when the yes
    // comes.
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(saved(), 0U) << "at once, or whoever starts the area anew finds them twice";
}

TEST(Transfers, FollowWhoeverCameInAgain) {
    for (const bool opens : {true, false}) {
        Hall hall;
        hall.area.arms->fill("ada", {"8", "lamp"});
        hall.step_through();
        // The line that asked is gone when the answer comes, so the answer must find the account's
        // newest line.
        hall.hang_up(hall.ada);
        const PeerId tablet = hall.join("ada");  // told that the arms are empty by now
        hall.tell(opens ? "portal_transfer_confirmed" : "portal_transfer_rejected", CONFIRMED);
        // On a refusal last() finds no portal_result and gives null, which is what Value() stands
        // for.
        EXPECT_EQ(hall.heard(tablet).last("portal_result"), opens ? CONFIRMED : Value());
        EXPECT_EQ(hall.holds("p-ada"), !opens);
        // The lamp isn't put back in either case, because the tablet was told of empty arms when
        // it joined.
        EXPECT_FALSE(hall.area.arms->held_by("ada"));
    }
}

TEST(Transfers, BringNothingBackThatWasPutDownSince) {
    Hall hall;
    hall.area.arms->fill("ada", {"8", "lamp"});
    hall.step_through();
    hall.run_ms(1000);
    hall.join("ada");  // told that the arms are empty by now
    hall.body("ada").grid_position = DOOR;
    hall.step_through();
    // The first question is now at least 500 ms past its limit and the second 500 ms short of its
    // own. So it is the first one's timeout that could bring the lamp back, and it mustn't.
    hall.run_ms(Transfers::TIMEOUT_MS - 500);  // behind the second door, when nobody has answered at the first
    EXPECT_FALSE(hall.area.arms->held_by("ada"));
}

TEST(Transfers, AreSavedWithAnAreaThatCloses) {
    Hall hall;
    hall.step_through();
    // The last snapshot includes the two that wait at the door, or they would be lost if no answer
    // came.
    hall.tell("area_shutdown");
    EXPECT_EQ(hall.asked().last("area_snapshot")["state"]["entities"].size(), 2U);
    // A closing area still takes answers: it tells the player and sends another snapshot, now
    // without the two.
    hall.tell("portal_transfer_confirmed", CONFIRMED);
    EXPECT_EQ(hall.heard(hall.ada).last("portal_result"), CONFIRMED);
    EXPECT_EQ(hall.asked().last("area_snapshot")["state"]["entities"].size(), 0U);
}

TEST(Transfers, KeepAskingTheDirector) {
    Hall hall;
    hall.lose_director();
    // The line refuses frames while it isn't open, so this question can't go out yet. It has to be
    // kept and sent once the line is back, and only once.
    hall.step_through();
    EXPECT_TRUE(hall.asked().of("portal_transfer_request").empty());
    hall.regain_director();
    EXPECT_EQ(hall.asked().of("portal_transfer_request").size(), 1U);
}

TEST(Transfers, WakeHereWhoIsNotLetHome) {
    Hall hall;
    hall.body("ada").hp = 0;
    // The reason makes this the way home after a death. When it is refused she can't be put back
    // at 0 hp, so she rises here with all of it, and hears of no closed door.
    hall.step_through("death");
    hall.tell("portal_transfer_rejected", refusal("NO_HOME"));
    EXPECT_TRUE(flag_of(hall.heard(hall.ada).last("player_revived"), "rise"));
    EXPECT_EQ(hall.body("ada").hp, hall.body("ada").hp_max);
    EXPECT_TRUE(hall.heard(hall.ada).of("portal_blocked").empty());
}

// The call comes while she lies dead. When it is refused or not answered, the area must go back to
// bringing her home, so its newest request is for the home area and not the one for the call.
TEST(Transfers, WakeWhoFellAndIsCalledAwayInVain) {
    for (const bool is_answered : {true, false}) {
        Hall hall;
        hall.area.dying->die(hall.body("ada"), "blow");
        hall.tell("call_body", Value::object({{"accountId", "ada"}}));
        if (is_answered)
            hall.tell("portal_transfer_rejected", refusal("FULL"));
        else
            hall.run_ms(Transfers::TIMEOUT_MS);
        EXPECT_EQ(text_of(hall.asked().last("portal_transfer_request"), "destSpecial"), "home_area");
    }
}

TEST(Arrivals, FindTheirPlace) {
    Hall hall;
    // Everyone is sent to {4, 4}, where ada's frog stands. The result is the id in the
    // acknowledgement.
    const auto arrive = [&](std::string_view id, std::string_view kind, std::string_view account) {
        hall.tell(
            "hydrate_entity",
            Value::object(
                {{"entity",
                  Value::object({{"entityId", id}, {"kind", kind}, {"accountId", account}, {"x", 4}, {"y", 4}})}}));
        return text_of(hall.asked().last("hydrate_entity_ack"), "entityId");
    };
    EXPECT_EQ(arrive("frog-1", "frog", ""), "frog-1");  // the answer has the id that was asked for
    // ada's own frog has the id already, so the newcomer is given another one.
    EXPECT_TRUE(hall.holds("frog-2") || hall.holds("frog-3"));

    // Her body here is replaced by the one that arrives. She must say hello again to get it, and
    // until then it doesn't count as present.
    EXPECT_EQ(arrive("p-ada", "player", "ada"), "p-ada");
    EXPECT_EQ(text_of(hall.heard(hall.ada).last("error"), "code"), "REHELLO");
    EXPECT_FALSE(AreaServer::is_present(hall.body("ada")));
    hall.say(hall.ada, "hello");
    EXPECT_TRUE(AreaServer::is_present(hall.body("ada")));
    // She stands where the arriving body was sent, and not on the door where the old one was.
    EXPECT_EQ(hall.body("ada").grid_position, (Cell{4, 4, 0}));
}

// Each is told where the others stand, once.
TEST(Arrivals, MoveNobodyWhoStandsThereAlready) {
    Hall hall;
    const auto arrive = [&](std::string_view id, std::string_view account) {
        hall.tell(
            "hydrate_entity",
            Value::object(
                {{"entity",
                  Value::object({{"entityId", id}, {"kind", "player"}, {"accountId", account}, {"x", 8}, {"y", 8}})}}));
    };
    arrive("p-ben", "ben");
    arrive("p-cat", "cat");
    // They join in the opposite order to their arrival. The places in the cell must still go by
    // arrival: ben has 0 and cat has 1.
    hall.join("cat");
    hall.join("ben");
    EXPECT_EQ(hall.body("ben").cell_slot, 0);
    EXPECT_EQ(hall.body("cat").cell_slot, 1);
}

TEST(Arrivals, FindRoomBesideWhatStandsInTheWayIn) {
    const Cell ENTRY{3, 3, 0}, LANDING{8, 8, 0};
    Value saved = HALL;
    // This points into `saved`, so the entry is set there before the area is made from it.
    Value& config = *saved.entries().find("area");
    config.set("entryX", ENTRY.x);
    config.set("entryY", ENTRY.y);
    TestArea hall(saved);
    const auto close = [&](const Cell& cell) {
        // The id is made from x, which is enough here: the two towers get tower-3 and tower-8.
        hall.area.add(ComplexItem::thing(Text::format("tower-%d", cell.x), cell, "lightning-tower"));
    };
    const auto stands_beside = [&](std::string_view account, const Cell& cell) {
        return chebyshev(hall.body(account).grid_position, cell) == 1 &&
               hall.area.grid.is_walkable(hall.body(account).grid_position);
    };
    const auto arrive = [&](std::string_view account) {
        hall.tell("hydrate_entity", Value::object({{"entity", Value::object({{"entityId", account},
                                                                             {"kind", "player"},
                                                                             {"accountId", account},
                                                                             {"x", LANDING.x},
                                                                             {"y", LANDING.y}})}}));
    };
    close(ENTRY);
    hall.join("ada");
    EXPECT_TRUE(stands_beside("ada", ENTRY)) << "for the first time";

    arrive("ben");
    // The tower comes between the two arrivals. It stands on ben's cell when he has a body but
    // hasn't joined, and is there already when cat arrives, so both orders are tried.
    close(LANDING);
    arrive("cat");
    for (const char* account : {"ben", "cat"}) {
        hall.join(account);
        EXPECT_TRUE(stands_beside(account, LANDING)) << account << " comes through the door";
    }
    EXPECT_TRUE(hall.asked().of("portal_transfer_request").empty()) << "nobody is thrown out again";
    // The way in stays protected from changes of the ground even while a tower covers it.
    GroundEditRules::Want mountain{ENTRY, {}, {}};
    mountain.ground.to = 52;
    EXPECT_EQ(hall.area.live_ground->plan(mountain, 0).reason, "PROTECTED") << "whatever stands there";
}

TEST(TagDoors, LetThroughWhoSaidYesBesideThem) {
    const Value at_door = Value::object({{"x", 5}, {"y", 5}});
    // An empty message means that the yes is taken. A missing y and a layer given as text fail as
    // numbers; {5, 6} is her own cell without a door, and layer 1 has none at {5, 5}.
    const struct {
        Value payload;
        std::string message;
    } cases[] = {
        {at_door, ""},
        {Value::object({{"x", 5}}), "tag_portal_ok needs x and y numbers"},
        {Value::object({{"x", 5}, {"y", 5}, {"layer", "0"}}), "tag_portal_ok needs x and y numbers"},
        {Value::object({{"x", 5}, {"y", 6}}), "that is not a door beside you"},
        {Value::object({{"x", 5}, {"y", 5}, {"layer", 1}}), "that is not a door beside you"},
    };
    for (const auto& c : cases) {
        Hall hall;
        hall.body("ada").grid_position = BESIDE;
        hall.say(hall.ada, "tag_portal_ok", c.payload);
        // Without an error last() gives null, whose text is empty, so the good case passes the
        // same check.
        EXPECT_EQ(text_of(hall.heard(hall.ada).last("error"), "message"), c.message);
        EXPECT_EQ(hall.area.tag_doors->may_leave("ada", DOOR), c.message.empty());
    }
    Hall hall;
    // The door is two steps away from here, so the same words that were good beside it open
    // nothing.
    hall.body("ada").grid_position = {5, 7, 0};
    hall.say(hall.ada, "tag_portal_ok", at_door);
    EXPECT_FALSE(hall.area.tag_doors->may_leave("ada", DOOR));
}
