// Taking off and landing, between the press and the area's answer.
#include "client/things/wings.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "rules/world/ground_types.h"

namespace {

using testing::ElementsAre;

struct Flying : testing::Test {
    void SetUp() override {
        visitor.come();
        row();
        wings().wing_notice.connect([this](const std::string& words) { read.push_back(words); });
    }
    Wings& wings() { return *visitor.client().wings; }
    void press() { visitor.client().controls->request_jump(); }
    void row(const char* more = "") {
        visitor.update(Text::format(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "form": "pigeon"%s})", more));
    }
    void answer(const char* type, const char* more) {
        visitor.hear(type, Text::format(R"({"entityId": "me", "seq": %d%s})", visitor.client().body->last_seq, more));
    }

    Visitor visitor{R"({"rules": ["jump"]})"};
    std::vector<std::string> read;
};

TEST(JumpButton, DoesWhatTheShapeCan) {
    using enum JumpDoes;
    const struct {
        const char* form;
        bool may_jump, on_wing;
        std::optional<JumpDoes> does;
    } cases[] = {
        {"", true, false, JUMP},       {"cat", true, false, JUMP}, {"ram", true, false, JUMP},
        {"pigeon", true, false, FLY},  {"bat", true, false, FLY},  {"pigeon", false, false, {}},
        {"pigeon", false, true, LAND},
    };
    for (const auto& c : cases) EXPECT_EQ(Wings::jump_button(c.form, c.may_jump, c.on_wing), c.does) << c.form;
}

TEST_F(Flying, IsSeenAtOnceAndKeptUntilTheAreaSaysOtherwise) {
    press();
    EXPECT_TRUE(wings().on_wing());
    row();  // of before
    EXPECT_TRUE(wings().on_wing());
    answer("intent_ack", R"(, "flying": true, "flyLevel": 2)");
    EXPECT_EQ(wings().flight_level(), 2);
    row(R"(, "flying": true, "flyLevel": 2)");

    press();
    EXPECT_FALSE(wings().on_wing());
    answer("intent_rejected", R"(, "reason": "CANT_LAND", "message": "Not on the roses")");
    EXPECT_TRUE(wings().on_wing());
    EXPECT_THAT(read, ElementsAre("Not on the roses"));
    row();  // the shape has lost its wings
    EXPECT_FALSE(wings().on_wing());
}

// While the line stalls. The area would refuse the ninth, and with it all that the body has flown since.
TEST_F(Flying, CountsAmongTheMovesThatWait) {
    LocalBody& body = *visitor.client().body;
    press();
    for (int i = 0; i < 12; ++i) {
        visitor.realm.run_ms(140);
        body.step(i % 2 ? Way::WEST : Way::EAST);
    }
    press();
    EXPECT_TRUE(wings().on_wing());
    EXPECT_EQ(body.last_seq, MoveRules::MOST_WAITING);
}

TEST_F(Flying, IsNotDoneWhenItCouldNotBeAsked) {
    visitor.realm.refuses_frames = true;
    press();
    EXPECT_FALSE(wings().on_wing());
}

TEST_F(Flying, CrossesWhatNobodyWalksOver) {
    visitor.client().area.grid->set_ground({3, 2}, 0);
    press();
    visitor.client().body->step(Way::EAST);
    EXPECT_EQ(visitor.client().body->record.grid_position, Cell(3, 2));
    press();
    EXPECT_TRUE(wings().on_wing());
    EXPECT_THAT(read, ElementsAre("You can't land here"));
}

TEST_F(Flying, EndsNotInDeepWaterWithFullArms) {
    int kw = 1;
    while (!GroundTypes::is_swim(kw)) ++kw;
    press();
    visitor.client().area.grid->set_ground({2, 2}, kw);
    answer("intent_ack", R"(, "flying": true)");
    row(R"(, "flying": true, "carrying": "chest")");
    press();
    EXPECT_TRUE(wings().on_wing());
    row(R"(, "flying": true)");
    press();
    EXPECT_FALSE(wings().on_wing());
    EXPECT_EQ(read.size(), 1U);
}

}  // namespace
