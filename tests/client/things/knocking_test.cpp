// Knocking at doors, and hearing who stands there.
#include "client/things/knocking.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"

namespace {

using testing::ElementsAre;

struct Doorstep : testing::Test {
    void SetUp() override {
        visitor.come();
        knocking().house_notice.connect([this](const std::string& words) { read.push_back(words); });
    }
    Knocking& knocking() { return *visitor.client().knocking; }

    // The player stands beside its doorstep.
    Visitor visitor{R"({"houses": [{"x": 1, "y": 3, "owner": {"entityId": "ben", "name": "Ben", "online": true}}]})"};
    std::vector<std::string> read;
};

TEST_F(Doorstep, IsLeftForTheHouseOnceSomebodyOpens) {
    knocking().knock_at(1, 3);
    EXPECT_EQ(int_of(visitor.realm.last["knock"], "y"), 3);
    visitor.hear("knock_result", R"({"x": 1, "y": 3, "result": "let_in", "name": "Ben"})");
    EXPECT_EQ(int_of(visitor.realm.last["house_enter"], "x"), 1);
    EXPECT_EQ(knocking().take_entered_name(), "Ben's home");
    EXPECT_THAT(read, ElementsAre("Knock knock…"));
}

TEST_F(Doorstep, HearsOneLineForEachAnswer) {
    for (const char* result : {"away", "too_far", "busy", "wait", "no"})
        visitor.hear("knock_result", Text::format(R"({"x": 1, "y": 3, "result": "%s", "name": "Ben"})", result));
    EXPECT_THAT(std::exchange(read, {}),
                ElementsAre("Ben isn't home", "Stand at the door to knock", "You're already knocking",
                            "You need to wait for a while before you knock here again", "Nobody came to the door"));
    visitor.realm.refuses_frames = true;
    knocking().knock_at(1, 3);
    EXPECT_TRUE(read.empty());
}

}  // namespace
