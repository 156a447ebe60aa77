// Crossings from area to area, as the player sees them.
#include "client/travel/travel.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "client/area/footing.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "core/lists.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

// Two areas with a door to each other, in the same place; each sees the other as an island.
struct Traveller {
    Traveller() {
        // The answer depends on who asks: the glade lies at 0 on the map and the marsh at 40, and
        // each gets the other as its sole neighbour.
        visitor.realm.answers["get_neighbours"] = [](const Value& payload) {
            const bool from_glade = text_of(payload, "areaId") == "glade";
            return Reply{
                "area_neighbours",
                Value::object(
                    {{"areaId", payload["areaId"]},
                     {"mapX", from_glade ? 0 : 40},
                     {"mapY", 0},
                     {"neighbours", Value::array({island(from_glade ? "marsh" : "glade", from_glade ? 40 : 0)})}})};
        };
        // The area has to be filled before the visitor comes, as that is what the first hello is
        // answered with. The three seconds at the end give the neighbours time to appear as
        // islands.
        lead_to("glade");
        visitor.come();
        visitor.realm.is_silent = false;
        visitor.client().scene->show_in(scene.root());
        run(3);
    }
    static std::string name_of(const std::string& area) { return area == "glade" ? "The Glade" : "The Marsh"; }
    static Value island(const std::string& area, int map_x) {
        // The ground has one entry for a cell, so its 120 entries must match 10 * 12.
        return Value::object({{"areaId", area},
                              {"name", name_of(area)},
                              {"digest", "of-" + area},
                              {"gridWidth", 10},
                              {"gridHeight", 12},
                              {"mapX", map_x},
                              {"mapY", 0},
                              {"ground", Value::array(std::vector<int>(120, 2))}});
    }
    // The next area that answers a hello.
    void lead_to(const std::string& area) {
        // This changes what the next hello gets, not what the client already has. The door stands
        // at (2, 3), right south of the arrival cell (2, 2), and is named after the other area.
        const std::string other = area == "glade" ? "marsh" : "glade";
        visitor.area().set("areaId", area);
        visitor.area().set("name", name_of(area));
        visitor.area().set("ground", Value::array(std::vector<int>(120, 2)));
        visitor.area().set("portals",
                           Value::array({Value::object(
                               {{"x", 2}, {"y", 3}, {"name", name_of(other)}, {"arriveX", 2}, {"arriveY", 2}})}));
    }
    void frame() {
        visitor.realm.frame();
        scene.frame(TestRealm::FRAME_MS / 1000.0);
        // This wait is real time and isn't counted in FRAME_MS.
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    void run(double seconds) {
        // Time passes in whole frames, so the last one may run a little past the given seconds.
        for (double left = seconds; left > 0; left -= TestRealm::FRAME_MS / 1000.0) frame();
    }
    void step_on_door() {
        // The client takes the step by itself first, and the frame lets that happen. The ack then
        // confirms it on the door's cell, (2, 3).
        client().body->step(Way::SOUTH);
        frame();
        visitor.realm.tell_client("intent_ack",
                                  Value::object({{"entityId", Visitor::ME}, {"seq", 1}, {"x", 2}, {"y", 3}}));
    }
    void open_door(const std::string& to, bool into_a_room = false) {
        // The new area has to be ready before the result is told, since the client goes there on
        // hearing it and says hello.
        lead_to(to);
        visitor.area().set("isInterior", into_a_room);
        visitor.realm.tell_client("portal_result", Value::object({{"entityId", Visitor::ME},
                                                                  {"destAreaId", to},
                                                                  {"destGamePort", 9500},
                                                                  {"joinGrant", "through"},
                                                                  {"interior", into_a_room}}));
    }
    // An area that can't keep the player says so together with its welcome.
    void be_sent_on(const std::string& to, bool into_a_room) {
        // The hello is kept unanswered, so that the test can send the welcome and the next door
        // with no frame between them. The old answer is kept aside and put back before the door
        // opens, because the next area has to reply again.
        const auto welcome =
            std::exchange(visitor.realm.answers["hello"], [](const Value&) { return Reply::silence(); });
        // A hello from an earlier crossing would end the wait below at once.
        visitor.realm.heard.clear();
        while (!holds(visitor.realm.heard, "hello")) frame();
        visitor.realm.answers["hello"] = welcome;
        visitor.realm.tell_client("hello_ack", visitor.ack);
        open_door(to, into_a_room);
    }
    // Whether the player stands where the area has the body, sees it, and can walk.
    std::string trouble() {
        // The checks go from the body to the camera and then to what the crossing may leave
        // behind. The first that fails gives the answer, and an empty text means that all of them
        // passed.
        PersonNode* const body = client().body->node();
        if (!body) return "there is no body";
        if (!body->shown() || body->scale().x != 1) return "the body isn't seen";
        if (glm::distance(body->position(), client().footing->place_of(client().me.cell)) > 0.01f)
            return "it stands elsewhere";
        // The cells are fixed: it asks whether a step north from the arrival cell would be
        // forbidden, wherever the body is.
        if (client().body->checks.forbid({Way::NORTH, {2, 2}, {2, 1}, 1})) return "it can't walk";
        if (!client().controls->viewpoint.is_players()) return "the camera is elsewhere";
        if (client().travel->ball().visible()) return "a ball of light is left";
        if (client().scene->world().first<PortalFlash>()->visible()) return "there is white before it";
        return client().travel->hides_world() ? "it still travels" : "";
    }
    int doors_taken() {
        // This counts over the whole life of the traveller, so a second door gives 2, not 1.
        return static_cast<int>(
            std::count_if(visitor.realm.log.begin(), visitor.realm.log.end(),
                          [](const std::string& line) { return line.find("portal_gather") != line.npos; }));
    }
    int nodes() {
        int count = 0;
        // The count is above 0 from the first node on, so the answer is true each time and the
        // walk goes on.
        scene.root().walk([&](const Node&) { return ++count > 0; });
        return count;
    }
    ClientMain& client() { return visitor.client(); }

    // Members go in reverse order, so the scene is gone before the visitor and its client.
    Visitor visitor;
    Scene scene;
};

TEST(Travel, FliesToTheIslandThatWasSeen) {
    Traveller traveller;
    const Travel& travel = *traveller.client().travel;
    ASSERT_TRUE(travel.islands().stands("The Marsh"));
    EXPECT_EQ(travel.roads().dot_count(), 12U);
    std::vector<bool> flying;
    // It is connected once the traveller is settled, so the list holds just what this one crossing
    // tells.
    traveller.client().travel->flying_changed.connect([&](bool on) { flying.push_back(on); });

    traveller.step_on_door();
    traveller.run(0.4);
    // The ball has gathered and the body is hidden before the realm has answered at all.
    EXPECT_TRUE(travel.gathering().is_gathered());
    EXPECT_FALSE(traveller.client().body->node()->visible());

    traveller.open_door("marsh");
    // Nobody sees the world change its place: the camera stays with the ball.
    const Camera& camera = traveller.client().scene->camera();
    const auto* const ball = traveller.client().scene->world().first<LightBall>();
    // The camera is measured from the ball. When the world is moved, both move by the same amount
    // and the difference stays, so a jump here is one that the player would see.
    glm::vec3 view = camera.position() - ball->at();
    float farthest = 0;
    // The frame comes before the question, because the client has yet to hear the result when the
    // loop starts.
    do {
        traveller.frame();
        const glm::vec3 now = camera.position() - ball->at();
        // exchange() hands out the view of the last frame while it stores the new one, so this is
        // the change within one frame.
        farthest = std::max(farthest, glm::distance(std::exchange(view, now), now));
    } while (travel.flight().is_flying());
    EXPECT_LT(farthest, 1.5f);
    // The camera is checked after the body, so this answer also says that the body is there, is
    // seen and can walk.
    EXPECT_EQ(traveller.trouble(), "the camera is elsewhere") << "on its way back";
    // The area one stands in is no longer an island. The one left behind becomes an island in its
    // turn, for which the loop below waits up to ten seconds.
    EXPECT_FALSE(travel.islands().stands("The Marsh"));
    traveller.run(1);
    EXPECT_EQ(traveller.trouble(), "");
    EXPECT_EQ(traveller.client().area.name, "The Marsh");
    for (int i = 0; i < 100 && !travel.islands().stands("The Glade"); ++i) traveller.run(0.1);
    EXPECT_TRUE(travel.islands().stands("The Glade"));
    EXPECT_EQ(flying, (std::vector<bool>{true, false}));
}

// One arrives right before the next one.
TEST(Travel, GoesThroughOneDoorWithOnePush) {
    constexpr int SOUTH = 2;  // on the screen
    // The point south of the body matters to the finger alone; the stick and the keys ignore it.
    const struct {
        const char* hand;
        void (*push)(Controls& controls, const glm::vec2& south_of_body);
        void (*let_go)(Controls& controls);
    } cases[] = {
        {"a thumb on the stick", [](Controls& controls, const glm::vec2&) { controls.steering.push_stick({0, 50}); },
         [](Controls& controls) { controls.steering.push_stick({}); }},
        {"a key",
         [](Controls& controls, const glm::vec2&) {
             controls.steering.press_keys(SOUTH);
             controls.steering.hold_keys(SOUTH);
         },
         [](Controls& controls) { controls.steering.hold_keys(Octants::NONE); }},
        {"a finger on the ground",
         [](Controls& controls, const glm::vec2& south) {
             controls.set_mode(ControlMode::named("follow"));
             controls.gestures.press(0, south, Clock::now_ms());
         },
         [](Controls& controls) { controls.gestures.let_go(); }},
    };
    for (const auto& [hand, push, let_go] : cases) {
        SCOPED_TRACE(hand);
        Traveller traveller;
        ClientMain& client = traveller.client();
        // This is worked out anew for each push, since the body and the camera have moved by then.
        const auto south = [&] {
            return client.scene->camera().to_screen(client.body->node()->position()) + glm::vec2(0, 150);
        };
        traveller.visitor.take_steps();
        push(*client.controls, south());
        traveller.run(0.5);
        ASSERT_EQ(traveller.doors_taken(), 1);
        traveller.open_door("marsh");
        traveller.run(5);
        EXPECT_EQ(client.area.name, "The Marsh");
        // The player arrives on (2, 2) with the hand still pushing south, straight over the new
        // door on (2, 3). The count must stay at 1 while the body gets past row 3.
        EXPECT_EQ(traveller.doors_taken(), 1);
        EXPECT_GT(client.me.cell.y, 3) << "it goes on past the door";

        let_go(*client.controls);
        // Back in front of the same door, now with the hand off. A new push has to take it, which
        // shows that the door was passed over for the old push and not shut for good.
        client.me.cell = {2, 2};
        client.drop_predictions();
        traveller.run(1);
        push(*client.controls, south());
        traveller.run(0.5);
        EXPECT_EQ(traveller.doors_taken(), 2);
    }
}

// A thumb can stay on the stick from door to door.
TEST(Travel, GoesThroughTheNextDoorFurtherOnWithTheSamePush) {
    Traveller traveller;
    traveller.visitor.take_steps();
    traveller.client().controls->steering.push_stick({0, 50});
    traveller.run(0.5);
    traveller.open_door("marsh");
    Value doors = Value::array();
    // A door in each of the 10 columns of the last row, so the player meets one whichever column
    // they walk down. They replace the door that open_door() has just set, and have to be there
    // before a frame runs and the client says hello.
    for (int x = 0; x < 10; ++x) doors.push(Value::object({{"x", x}, {"y", 11}, {"name", "The Glade"}}));
    traveller.visitor.area().set("portals", doors);
    for (int i = 0; i < 100 && traveller.doors_taken() < 2; ++i) traveller.run(0.1);
    EXPECT_EQ(traveller.doors_taken(), 2);
    // Row 11 shows that the second door was one of the far ones, not one beside the arrival cell.
    EXPECT_EQ(traveller.client().body->record.grid_position.y, 11);
}

// They are drawn over all that stands, and the last area may lie right below the next one.
TEST(Travel, TakesNoNamesAlong) {
    Traveller traveller;
    // It counts the signs with this text that are shown, anywhere below the root. Returning true
    // keeps the walk going.
    const auto signs = [&](std::string_view text) {
        int count = 0;
        traveller.scene.root().walk([&](Node& node) {
            const auto* const sign = dynamic_cast<const WorldText*>(&node);
            count += sign && sign->text() == text && sign->shown();
            return true;
        });
        return count;
    };
    ASSERT_EQ(signs("The Marsh"), 1);
    traveller.step_on_door();
    traveller.open_door("marsh");
    const PortalFlight& flight = traveller.client().travel->flight();
    while (traveller.client().area.name != "The Marsh" || flight.awaits_arrival()) traveller.frame();
    // This is the moment when the client has the new area and the flight knows its landing. The
    // glade's sign for its door to the marsh must be gone by then, not just at the end of the
    // flight.
    EXPECT_EQ(signs("The Marsh"), 0);
    traveller.run(4);
    EXPECT_EQ(signs("The Glade"), 1);
}

TEST(Travel, LeavesNothingBehind) {
    Traveller traveller;
    int nodes = 0;
    for (int crossing = 1; crossing <= 8; ++crossing) {
        traveller.step_on_door();
        // Odd crossings go to the marsh and even ones back to the glade.
        traveller.open_door(crossing % 2 ? "marsh" : "glade");
        traveller.run(4);
        ASSERT_EQ(traveller.trouble(), "") << crossing;
        // The count is taken after a full round, when both areas have been visited once. Crossing
        // 8 ends in the glade too, so the two numbers are of the same place.
        if (crossing == 2) nodes = traveller.nodes();
    }
    EXPECT_EQ(traveller.nodes(), nodes);
}

// Whatever becomes of the way, the player soon stands somewhere.
TEST(Travel, EndsWhereTheAreaHasThePlayer) {
    const Value blocked = *Json::read(R"({"entityId": "me", "x": 2, "y": 2, "message": "It is locked"})");
    // Each case starts with the player on the door and the realm's answer still open. What happens
    // then is up to the case, and three seconds later the player has to stand in the named area
    // with no trouble.
    const struct {
        const char* what;
        std::function<void(Traveller&)> happens;
        const char* area;
    } cases[] = {
        {"refused",
         [&](Traveller& t) {
             t.run(0.5);
             t.visitor.hear("portal_blocked", Json::write(blocked));
         },
         "The Glade"},
        {"refused in the midst of it", [&](Traveller& t) { t.visitor.hear("portal_blocked", Json::write(blocked)); },
         "The Glade"},
        {"the answer is lost",
         [](Traveller& t) {
             // No result is told here. The client has to ask by itself, and the reply to
             // resume_portal takes the place of the lost answer.
             t.lead_to("marsh");
             t.visitor.realm.replies["resume_portal"] = {
                 "portal_resumed", Value::object({{"areaId", "marsh"}, {"gamePort", 9500}, {"joinGrant", "through"}})};
             t.run(2.5);
             EXPECT_TRUE(t.visitor.logged("type=portal_flight_begin dest=The Marsh island=The Marsh exact=true"));
         },
         "The Marsh"},
        {"refused when we had given up",
         [&](Traveller& t) {
             // The client is told that it hasn't moved and asks to join an area, which gets no
             // reply. The refusal arrives while that question is open, and the player still has to
             // end up in the glade.
             t.visitor.realm.replies["resume_portal"] = Reply::error("NOT_MOVED");
             t.visitor.realm.replies["join_area"] = Reply::silence();
             t.visitor.realm.run_until([&] { return t.visitor.realm.count("join_area") > 0; });
             t.visitor.hear("portal_blocked", Json::write(blocked));
         },
         "The Glade"},
        {"the other side takes long to answer",
         [](Traveller& t) {
             // The welcome takes 4000 ms, so at three seconds the ball is still circling over the
             // island.
             t.visitor.realm.answers["hello"] = [&t](const Value&) { return Reply{"hello_ack", t.visitor.ack, 4000}; };
             t.open_door("marsh");
             t.run(3);
             EXPECT_TRUE(t.client().travel->flight().is_circling());
             t.run(1);
         },
         "The Marsh"},
        {"the area hangs up on the way",
         [](Traveller& t) {
             t.open_door("marsh");
             // The lines are shut before the client has had a frame to connect. A second later
             // they open again, and it has to get through by trying once more.
             t.visitor.realm.to_areas = TestRealm::Lines::REFUSED;
             t.run(1);
             t.visitor.realm.to_areas = TestRealm::Lines::OPEN;
             t.run(2);
         },
         "The Marsh"},
        {"a room refuses at once",
         [](Traveller& t) {
             // Here the lines are shut before the result is told, so the first attempt fails with
             // the way into a room just begun.
             t.visitor.realm.to_areas = TestRealm::Lines::REFUSED;
             t.open_door("marsh", true);
             t.run(0.2);
             t.visitor.realm.to_areas = TestRealm::Lines::OPEN;
         },
         "The Marsh"},
        {"they leave a room, and are sent on",
         [](Traveller& t) {
             // The glade is made a room by hand, so that this crossing starts indoors. The marsh
             // then sends the player back to the glade.
             t.client().area.is_interior = true;
             t.open_door("marsh");
             t.be_sent_on("glade", false);
         },
         "The Glade"},
        {"they are sent on into a room",
         [](Traveller& t) {
             // The marsh is reached first as open ground, and the way changes to one into a room
             // while it is on.
             t.open_door("marsh");
             t.be_sent_on("glade", true);
         },
         "The Glade"},
    };
    for (const auto& c : cases) {
        Traveller traveller;
        traveller.step_on_door();
        c.happens(traveller);
        traveller.run(3);
        EXPECT_EQ(traveller.trouble(), "") << c.what;
        EXPECT_EQ(traveller.client().area.name, c.area) << c.what;
    }
}

TEST(Travel, ShowsNoAreaThatSendsThePlayerOn) {
    Traveller traveller;
    Visitor& visitor = traveller.visitor;
    traveller.step_on_door();
    traveller.open_door("marsh");
    // be_sent_on() sets this slow answer aside and puts it back, so the marsh's welcome comes at
    // once and the glade's takes three seconds.
    visitor.realm.answers["hello"] = [&visitor](const Value&) { return Reply{"hello_ack", visitor.ack, 3000}; };
    traveller.be_sent_on("glade", false);
    // After two seconds the marsh has said welcome and the glade hasn't. Neither may be shown,
    // although the client could already draw the marsh.
    traveller.run(2);
    EXPECT_FALSE(traveller.client().scene->shows_area()) << "nobody is in it";
    traveller.run(3);
    EXPECT_EQ(traveller.trouble(), "");
}

// Somebody who builds there without a rest neither hides it for ever, nor has the realm asked all the time.
TEST(Travel, LooksNowAndThenAtGroundThatKeepsChanging) {
    Traveller traveller;
    // The client has asked before this point, so the questions from then on are counted as a
    // difference.
    const int asked = traveller.visitor.realm.count("get_neighbours");
    for (int i = 0; i < 16; ++i) {
        // The digest differs each time, from "0" to "15". Sixteen changes over eight seconds may
        // cost two questions.
        traveller.visitor.realm.session.area_content_digest_changed("marsh", std::to_string(i));
        traveller.run(0.5);
    }
    EXPECT_EQ(traveller.visitor.realm.count("get_neighbours") - asked, 2);
}

// Into a room the picture closes in white, which opens once the room stands.
TEST(Travel, GoesIndoorsThroughWhite) {
    Traveller traveller;
    // The door itself has to say that it leads to a room, since the client chooses how to gather
    // before it hears any result.
    traveller.client().area.grid->replace_portals(
        *Json::read(R"([{"x": 2, "y": 3, "name": "Home", "interior": true}])"));
    traveller.step_on_door();
    traveller.run(0.4);
    EXPECT_FALSE(traveller.client().travel->gathering().holds_body());
    traveller.open_door("marsh");
    // open_door() has just set this to false, so it has to come after that call and before the
    // next frame.
    traveller.visitor.area().set("isInterior", true);
    const auto* const flash = traveller.client().scene->world().first<PortalFlash>();
    // At this point the white is on its way but not closed, so the area must stay hidden.
    traveller.run(0.2);
    EXPECT_TRUE(flash->visible() && !flash->is_closed());
    EXPECT_FALSE(traveller.client().scene->shows_area()) << "it would be seen before the white has closed";
    traveller.run(3);
    EXPECT_FALSE(flash->visible());
    EXPECT_EQ(traveller.trouble(), "");
    EXPECT_EQ(traveller.client().travel->roads().dot_count(), 0U) << "there is no sky in a room";
}

TEST(PortalFlash, CoversTheScreenAndClearsIt) {
    using Way = PortalFlash::Way;
    // The reach is the distance to the farthest corner: from (0, 0) in 300 by 400 that is 500,
    // from the middle 250.
    EXPECT_EQ(PortalFlash::reach({0, 0}, {300, 400}), 500);
    EXPECT_EQ(PortalFlash::reach({150, 200}, {300, 400}), 250);
    for (const Way way : {Way::IN, Way::OUT}) {
        // Times past the end are held there, so 9 gives the last value: 1 on the way in, 0 on the
        // way out.
        EXPECT_EQ(PortalFlash::circle(way, false, 9), way == Way::IN ? 1 : 0);
        // Opening is closing run backwards, so a quarter of one equals three quarters of the
        // other.
        EXPECT_EQ(PortalFlash::circle(way, true, 0.25), PortalFlash::circle(way, false, 0.75));
    }
    // The white is still full at 0.7 of the opening and is gone at its end.
    EXPECT_EQ(PortalFlash::whiteness(true, 0.7), 1);
    EXPECT_EQ(PortalFlash::whiteness(true, 1), 0);
}

}  // namespace
