// Whom a tap means to talk to.
#include "client/control/talk_targets.h"

#include <gtest/gtest.h>

#include "rules/wire/content.h"
#include "scene/space.h"

namespace {

using namespace TalkTargets;

TEST(TalkTargets, TalkWithPeopleAlone) {
    Content::load();
    for (const char* kind : {"witch", "wizard", "oba"}) EXPECT_TRUE(can_talk_to(kind)) << kind;
    // Besides creatures and things, the list holds an empty kind, other players and an unknown
    // name. They too have to give a plain false.
    for (const char* kind : {"", "player", "frog", "mud-monster", "bat", "glombi", "stone-golem", "narwhal",
                             "fireball-tower", "grove-tree", "nobody-knows"})
        EXPECT_FALSE(can_talk_to(kind)) << kind;
}

TEST(TalkTargets, RiseIntoTheRowsBehindThem) {
    constexpr float EAST = PI / 2, SOUTH = PI;
    const float close = 3.39f;  // a camera that stands near
    // With a yaw of 0 a person's reach rises towards smaller y, with EAST towards larger x and
    // with SOUTH towards larger y. To the side, 0.8 of a cell is within reach and a whole cell is
    // not. Height 1.5 gets two rows up where height 1 doesn't, and the near camera's rise gets
    // three rows up but not four.
    const struct {
        glm::vec2 at, point;
        bool hers;
        float height = 1, yaw = 0, rise = TALK_RISE_ROWS;
    } cases[] = {
        {{5, 10}, {5, 10}, true},
        {{5, 10}, {5.8f, 9}, true},
        {{5, 10}, {4.2f, 10}, true},
        {{5, 10}, {6, 10}, false},
        {{5, 10}, {5, 11}, false},  // never before their feet
        {{5, 10}, {5, 8}, false},
        {{5, 10}, {5, 8}, true, 1.5f},
        {{5, 10}, {5, 7}, true, 1, 0, close},
        {{5, 10}, {5, 6}, false, 1, 0, close},
        {{8, 8}, {9, 8}, false},
        {{8, 8}, {9, 8}, true, 1, EAST},
        {{8, 8}, {8, 7}, false, 1, EAST},
        {{8, 8}, {8, 9}, true, 1, SOUTH},
    };
    // The table has yaw before rise, but the call takes rise before yaw.
    for (const auto& c : cases)
        EXPECT_EQ(talk_point_near(c.at, c.point, c.height, c.rise, c.yaw), c.hers)
            << c.point.x << ' ' << c.point.y << " of " << c.at.x << ' ' << c.at.y;
}

TEST(TalkTargets, AreFoundOnTheGroundWhereTheyStandAndWhereTheyAreDrawn) {
    // The first place is the cell a person stands in, the second where the body is drawn. Oba's
    // are 0.9 apart, as in the middle of a step, and a tap at either finds her.
    const std::vector<Person> people = {
        {"witch", {4, 4}, {4, 4}}, {"wizard", {4, 5}, {4, 5}}, {"oba", {9, 9}, {9.9f, 9}}};
    EXPECT_EQ(talk_target_at(people, {4, 4}), "witch");  // the wizard behind her only rises there
    EXPECT_EQ(talk_target_at(people, {4, 5}), "wizard");
    EXPECT_EQ(talk_target_at(people, {10.6f, 9}), "oba");
    EXPECT_EQ(talk_target_at(people, {9, 9}), "oba");
    EXPECT_EQ(talk_target_at(people, {6, 4}), "");
    // The tap is 0.6 from the left one and 0.4 from the right one. The nearer wins, though the
    // other is first in the list.
    EXPECT_EQ(talk_target_at({{"left", {4, 4}, {4, 4}}, {"right", {5, 4}, {5, 4}}}, {4.6f, 4}), "right");
}

TEST(TalkTargets, StandInFrontOfOthersOnTheScreen) {
    const std::vector<TalkBox> boxes = {{"hob", {{400, 200}, {40, 90}}, 12},
                                        {"esme", {{600, 150}, {30, 70}}, 18},
                                        {"behind", {{100, 100}, {40, 90}}, 20},
                                        {"front", {{110, 120}, {40, 90}}, 9}};
    EXPECT_EQ(talk_target_on_screen(boxes, {452, 230}), "hob");  // by a finger's slack
    EXPECT_EQ(talk_target_on_screen(boxes, {500, 230}), "");
    EXPECT_EQ(talk_target_on_screen(boxes, {615, 160}), "esme");
    // Both boxes are hit here. The smaller last number wins, 9 against 20, whatever the order in
    // the list.
    EXPECT_EQ(talk_target_on_screen(boxes, {125, 150}), "front");
}

}  // namespace
