// Through doors and home after a death, and what the area can say to a player who stands before it.
#include <gmock/gmock.h>

#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "client/link/test_realm.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Strings = std::vector<std::string>;

const Cell DOOR{4, 4};

// Puts a joined client into an area of 10 by 10 cells with a single portal, then lets the test
// speak for the area: confirm() answers a step, and open_door() sends the client on to another
// area.
struct BeforeDoor {
    BeforeDoor() {
        realm.join();
        *realm.client->area.grid = AreaGrid(10, 10);
        realm.client->area.grid->set_portal(DOOR, {});
        me = realm.client->me.id;
    }
    // Tells the client that its body stands on this cell, and runs a frame so that it has heard so
    // before the test goes on.
    void confirm(const Cell& cell) {
        realm.tell_client(
            "intent_ack",
            Value::object({{"entityId", me}, {"seq", 1}, {"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}}));
        realm.frame();
    }
    // Sends the area's yes with all that the next hello needs. No frame is run here, so a caller
    // can still hang up or go away before the client reads it. Entries in "more" are set after the
    // defaults.
    void open_door(const Value& more = Value::object()) {
        Value payload = Value::object(
            {{"entityId", me}, {"destAreaId", "wilds"}, {"destGamePort", 9500}, {"joinGrant", "through"}});
        for (const auto& [key, value] : more.entries()) payload.set(key, value);
        realm.tell_client("portal_result", payload);
    }
    // The client is looked at first because it is gone once the connection has been given up. The
    // area's name alone would not do either: the channel has to be live in it.
    bool is_in(const std::string& area) {
        return realm.client && realm.client->area.id == area && realm.client->game.channel.is_live();
    }

    TestRealm realm;
    std::string me;
};

struct Doors : testing::Test, BeforeDoor {};

// A realm that knows where the body stands, and moves it when somebody joins another area.
struct OnThreshold : BeforeDoor {
    // The answers installed here hold a pointer to this object through let_in, so an OnThreshold
    // must stay where it was built and can't be copied or moved. let_in itself is local and is
    // therefore captured by value.
    OnThreshold() {
        realm.client->me.cell = {4, 5};
        // Granting entry and moving the body are one act, so stands_in names the area of the
        // latest grant.
        const auto let_in = [this](const std::string& type, const std::string& area) {
            stands_in = area;
            return Reply{type, Value::object({{"areaId", area}, {"gamePort", 9700}, {"joinGrant", "in"}})};
        };
        realm.answers["join_area"] = [=](const Value& asked) { return let_in("area_state", text_of(asked, "areaId")); };
        // Unlike join_area, this leaves the body where it is: whoever starts anew comes to the
        // area the body already stands in.
        realm.answers["join_start_area"] = [=, this](const Value&) { return let_in("area_state", stands_in); };
        // The client names the area it believes it is in. If the body stands there, nothing has
        // happened: NOT_MOVED. If the client says "village" while stands_in is "wilds", it gets a
        // grant for "wilds".
        realm.answers["resume_portal"] = [=, this](const Value& asked) {
            return stands_in == text_of(asked, "areaId") ? Reply::error("NOT_MOVED")
                                                         : let_in("portal_resumed", stands_in);
        };
    }
    std::string stands_in = "village";
};

TEST_F(Doors, LeadToTheNextArea) {
    confirm(DOOR);
    open_door();
    realm.hang_up_on_client();  // as the area does, right after its last word
    realm.run_ms(200);
    EXPECT_TRUE(is_in("wilds"));
    EXPECT_EQ(realm.last["hello"]["joinGrant"], Value("through"));
    // The grant in portal_result is enough for the next hello, so the director isn't asked, and
    // the hang-up counts as leaving, not as a loss.
    EXPECT_THAT(realm.asked, IsEmpty());
    EXPECT_THAT(realm.told, ElementsAre("LEAVING", "LIVE"));

    // Emptied here, so that the first entry afterwards belongs to the second hang-up.
    realm.take_told();
    realm.hang_up_on_client();  // a drop in the new area is one of its own
    realm.frame();
    EXPECT_EQ(realm.told.front(), "DEAD: Reconnecting…");
}

TEST_F(Doors, ThatSayNothingAreAskedAboutAtTheDirector) {
    confirm({3, 5});  // no door
    // Longer than the 2300 ms after which a body on the door does ask, so the quiet comes from the
    // cell and not from too short a wait.
    realm.run_ms(2500);
    EXPECT_THAT(realm.asked, IsEmpty());

    confirm(DOOR);
    // The question falls between 1900 and 2300 ms after the confirmed step: neither word nor
    // request before, whoami and resume_portal after.
    realm.run_ms(1900);
    EXPECT_THAT(realm.told, IsEmpty());  // the ball of light on the door says enough
    EXPECT_THAT(realm.asked, IsEmpty());
    realm.run_ms(400);
    EXPECT_THAT(realm.asked, ElementsAre("whoami", "resume_portal"));
    EXPECT_EQ(realm.last["resume_portal"]["entityId"], Value(me));
    EXPECT_TRUE(is_in("beyond"));
}

// Whose player is in no area then, so that it says little.
TEST_F(Doors, ThatTakeLongAreWaitedForInOneWord) {
    realm.replies["resume_portal"] = Reply::silence();
    realm.is_silent = true;
    confirm(DOOR);
    realm.run_ms(12'000);
    // The state in front may change while the area is silent, but the words behind it have to stay
    // the same.
    EXPECT_THAT(realm.told, testing::Contains("LIVE: Opening the way…"));
    EXPECT_THAT(realm.told, testing::Each(testing::EndsWith(": Opening the way…")));
    realm.tell_client("portal_blocked");
    realm.frame();
    // Being refused ends the waiting words first, which shows as a bare "LIVE", and only then is
    // the refusal itself told.
    EXPECT_EQ(realm.told.at(realm.told.size() - 2), "LIVE");
}

TEST_F(Doors, ThatNobodyKnowsEndInTheSameAreaAgain) {
    realm.replies["resume_portal"] = Reply::error("NOT_MOVED");
    confirm(DOOR);
    // NOT_MOVED is no final answer, since the area may still be about to open. The client asks
    // seven times before it joins its old area again.
    realm.run_until([&] { return realm.count("join_area") > 0; });
    EXPECT_EQ(realm.count("resume_portal"), 7);
    realm.run_ms(200);
    EXPECT_TRUE(is_in("village"));
}

TEST_F(Doors, KeepTheirWordWhenTheOldAreaGoesFirst) {
    confirm(DOOR);
    realm.hang_up_on_client();
    realm.run_ms(1000);
    // The line is down while a door is pending, so a join_area now would pull the body back from
    // the door. Only the report of the loss may go out; the question about the door follows later.
    EXPECT_THAT(realm.asked, testing::Each("client_report"));  // no way back into the old area
    realm.run_ms(1200);
    EXPECT_TRUE(is_in("beyond"));
}

TEST_F(Doors, ThatDontOpenSendThePlayerBack) {
    confirm(DOOR);
    std::string asked_about;
    realm.client->events.tag_portal_confirm.connect(
        [&](const std::string& name, const Cell& door) { asked_about = name + " " + std::to_string(door.x); });
    // Leaves step 7 unanswered when the refusal comes. Were it still counted, the channel would
    // stall after two seconds, well within the 4000 ms run below, and told would show it.
    realm.client->body->last_seq = 7;
    realm.client->game.channel.on_intent_sent(7, Clock::now_ms());
    realm.tell_client("portal_blocked", Value::object({{"x", 3}, {"y", 4}, {"message", "It is locked"}}));
    realm.run_ms(4000);
    EXPECT_EQ(realm.client->body->last_seq, 0);  // the area counts the steps anew
    EXPECT_THAT(realm.told, ElementsAre("LIVE", "blocked: It is locked"));
    // The refusal's x and y say where the body really is, and the client moves there from the
    // door.
    EXPECT_EQ(realm.client->me.cell, Cell(3, 4));
    EXPECT_THAT(realm.asked, IsEmpty());

    realm.take_told();
    // The same message with the reason TAG_CONFIRM is a question and not a refusal: it goes out
    // through tag_portal_confirm, and no "blocked" is told.
    realm.tell_client(
        "portal_blocked",
        Value::object({{"reason", "TAG_CONFIRM"}, {"name", "Wilds"}, {"portal", Value::object({{"x", 4}, {"y", 4}})}}));
    realm.frame();
    EXPECT_EQ(asked_about, "Wilds 4");
    EXPECT_THAT(realm.told, ElementsAre("LIVE"));
}

TEST_F(Doors, BeyondWhichNobodyOpensAreTriedAgain) {
    // The yes is heard but no area can be reached. Five seconds are well within the time a client
    // keeps trying, and once the lines open it gets in with a grant asked for by join_area.
    realm.to_areas = TestRealm::Lines::REFUSED;
    open_door();
    realm.run_ms(5000);
    realm.to_areas = TestRealm::Lines::OPEN;
    realm.run_ms(2000);
    EXPECT_TRUE(is_in("wilds"));
    EXPECT_THAT(realm.asked, testing::Contains("join_area"));
}

// Each story parts what the realm knows (stands_in) from what the client has heard, then cuts or
// keeps the line. Whatever the client believed, both must end in the same area.
TEST(Door, HasThePlayerBeforeItOrBehindIt) {
    const struct {
        const char* name;
        std::function<void(OnThreshold&)> happens;
        std::string ends_in;
    } stories[] = {
        {"it opens late",
         [](OnThreshold& player) {
             player.confirm(DOOR);
             // All this while stands_in is still "village", so questions about the door are
             // answered with NOT_MOVED until the yes comes after all.
             player.realm.run_ms(9000);
             player.stands_in = "wilds";
             player.open_door();
         },
         "wilds"},
        {"it is refused",
         [](OnThreshold& player) {
             player.confirm(DOOR);
             player.realm.tell_client("portal_blocked", Value::object({{"x", 4}, {"y", 5}}));
         },
         "village"},
        {"the realm dies before its yes",
         [](OnThreshold& player) {
             player.confirm(DOOR);
             player.realm.go_away();
         },
         "village"},
        {"the realm dies after its yes",
         [](OnThreshold& player) {
             player.confirm(DOOR);
             // The body has moved but no portal_result is sent, so only the realm knows. The
             // client has to find out by asking.
             player.stands_in = "wilds";
             player.realm.go_away();
         },
         "wilds"},
        {"the answer to the step is lost, too",
         [](OnThreshold& player) {
             // Without confirm() the client doesn't even know that it reached the door, and still
             // takes itself to be in the village.
             player.stands_in = "wilds";
             player.realm.go_away();
         },
         "wilds"},
        {"the realm dies when the player has heard its yes",
         [](OnThreshold& player) {
             player.confirm(DOOR);
             player.stands_in = "wilds";
             player.open_door();
             // The frame lets the client read the yes before the realm goes, unlike in the stories
             // above.
             player.realm.frame();
             player.realm.go_away();
         },
         "wilds"},
    };
    for (const auto& story : stories)
        for (const std::int64_t away_ms : {2000, 20'000}) {
            // Two seconds away are within the fifteen a lost client tries for, and twenty are
            // beyond. The first can mend by itself, while the second may have to enter anew.
            OnThreshold player;
            story.happens(player);
            player.realm.run_ms(away_ms);
            player.realm.come_back();
            player.realm.run_ms(3000);
            // Entering needs an account that is signed in, and the session may still be finding
            // its way back as well.
            player.realm.run_until([&] { return player.realm.session.state() == AccountSession::SIGNED_IN; });
            if (!player.realm.client) player.realm.enter();  // "Continue"
            player.realm.run_ms(1000);
            EXPECT_TRUE(player.is_in(story.ends_in)) << story.name << ", back after " << away_ms << " ms";
            // Checked beside the client's own view, because a client could be live in the right
            // area after having dragged the body there from another.
            EXPECT_EQ(player.stands_in, story.ends_in) << story.name << ", back after " << away_ms << " ms";
        }
}

TEST_F(Doors, TheDeadAreFollowedHome) {
    // A dead body may not walk, but messages such as chest_close still go through.
    realm.client->me.is_dead = true;
    EXPECT_FALSE(realm.client->game.send("move_intent"));
    EXPECT_TRUE(realm.client->game.send("chest_close"));
    bool got_up = false;
    realm.client->deaths->local_revived.connect([&](bool rises) { got_up = rises; });
    realm.hang_up_on_client();
    realm.run_ms(200);
    // For the dead a hang-up is a way home: the client ends in "beyond", where resume_portal
    // leads, and not in the village it dropped out of.
    EXPECT_TRUE(is_in("beyond"));
    EXPECT_TRUE(got_up);
}

TEST(Area, SaysWhatIsWrong) {
    // Three ways of answering an error: say hello again on the same line, fetch a new grant by
    // whoami and join_area first, or leave for good. TOO_FAST needs none of them.
    const struct {
        const char* code;
        Strings heard;  // by the area, pings aside
        Strings asked;
        Strings told;
    } cases[] = {
        {"REHELLO", {"hello"}, {}, {}},
        {"NOT_HELLO", {"hello"}, {}, {}},
        {"PORTAL_REJECTED", {"hello"}, {}, {}},
        {"BAD_GRANT", {"hello"}, {"whoami", "join_area"}, {"LIVE"}},
        {"TOO_FAST", {}, {}, {}},
        {"AREA_FULL",
         {},
         {"client_report"},
         {"LOST: The realm is full right now — try again shortly.",
          "lost: The realm is full right now — try again shortly."}},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        realm.join();
        realm.replies["hello"] = {"hello_ack", Value::object({{"entityId", "p"}, {"x", 1}, {"y", 1}})};
        // Forgets the hello of joining, so that the check for joinGrant below sees only one sent
        // after the error.
        realm.last.clear();
        realm.tell_client("error", Value::object({{"code", c.code}, {"message", "…"}}));
        realm.run_ms(500);
        EXPECT_EQ(realm.heard, c.heard) << c.code;
        EXPECT_EQ(realm.asked, c.asked) << c.code;
        // A grant already used isn't sent again on a repeated hello; only BAD_GRANT fetches a new
        // one. The std::string makes this compare the text and not two pointers.
        if (c.code != std::string("BAD_GRANT")) EXPECT_FALSE(realm.last["hello"].has("joinGrant")) << c.code;
        EXPECT_EQ(realm.told, c.told) << c.code;
    }
}

// The one that was there first goes, and doesn't take the body back.
TEST(Area, GivesTheBodyToTheLatestDevice) {
    // A living player would come back by join_area and a dead one by resume_portal, so both ways
    // have to be closed.
    for (const bool while_dead : {false, true}) {
        TestRealm realm;
        realm.join();
        realm.client->me.is_dead = while_dead;
        realm.tell_client("error", Value::object({{"code", "TAKEN_OVER"}}));
        realm.hang_up_on_client();
        // Twice the fifteen seconds of trying, so that a late attempt would show as well.
        realm.run_ms(30'000);
        EXPECT_EQ(realm.told.back(), "lost: Playing on another device");
        EXPECT_EQ(realm.count("join_area") + realm.count("resume_portal"), 0);
    }
}

TEST(Area, ThatSpeaksANewerProtocolIsLeft) {
    TestRealm realm;
    realm.join();
    // A frame marked with version 7 is enough to end the connection. No "Reconnecting…" is told
    // before the last words, as trying again would change nothing.
    realm.tell_raw(Protocol::encode_at(7, "area_update", "1", Value::object()));
    realm.run_ms(5000);
    EXPECT_THAT(realm.told,
                ElementsAre("lost: This build is out of date — get the new one at quillhaven.example/download"));
}

TEST(Area, ThatWontHaveThePlayerBackLeadsToWhereTheAccountStarts) {
    TestRealm realm;
    realm.join();
    realm.replies["join_area"] = Reply::error("NOT_MEMBER");
    realm.hang_up_on_client();
    realm.run_ms(500);
    EXPECT_EQ(realm.told.back(), "house: You were away a while — back where you belong.");
    // NOT_MEMBER closes this one area, not the realm, so the client asks whoami again and goes on
    // to join_start_area.
    EXPECT_THAT(realm.asked, ElementsAre("client_report", "whoami", "join_area", "whoami", "join_start_area"));
}

TEST(Area, OfAFullRealmEndsWithItsWords) {
    TestRealm realm;
    realm.join();
    // The reason "players" makes this final, so no other area is tried. The server's own message
    // is shown, with its first letter made a capital.
    realm.replies["join_area"] = Reply::error("SERVER_BUSY", "no seat left", Value::object({{"reason", "players"}}));
    realm.hang_up_on_client();
    realm.run_ms(500);
    EXPECT_THAT(realm.told, ElementsAre("DEAD: Reconnecting…", "refused SERVER_BUSY", "lost: No seat left"));
}

TEST(Area, IsCalledAgainWhenItTakesNoMessage) {
    TestRealm realm;
    realm.join();
    // The area hasn't hung up; sending is what fails. The channel must take that for a loss at
    // once instead of waiting for silence to tell.
    realm.refuses_frames = true;
    EXPECT_FALSE(realm.client->game.send("move_intent"));
    realm.refuses_frames = false;
    realm.run_ms(200);
    EXPECT_TRUE(realm.client->game.channel.is_live());
    EXPECT_EQ(realm.told.front(), "DEAD: Reconnecting…");
}

TEST(Area, LeftForTheTitleHearsNoMore) {
    TestRealm realm;
    realm.join();
    realm.client->close_for_exit();
    // Long enough for a stall, a loss and all tries to have passed, had leaving not stopped them.
    realm.run_ms(30'000);
    EXPECT_THAT(realm.told, ElementsAre("LEAVING", "IDLE"));
    EXPECT_THAT(realm.asked, IsEmpty());
}

}  // namespace
