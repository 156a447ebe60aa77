// Where everything stands during a talk.
#include "screens/talk/dialogue_layout.h"

#include <gtest/gtest.h>

#include "client/stage/portrait.h"
#include "screens/talk/dialogue_line.h"

namespace {

using namespace DialogueLayout;

constexpr glm::vec2 PHONE{844, 390}, BUBBLE{420, 54};

TEST(DialogueLayout, KeepsAllPartsApartOnEveryScreen) {
    for (const glm::vec2& screen : {PHONE, {844, 475}, {844, 633}, {910, 390}, {422, 913}})
        for (const std::size_t replies : {0, 1, 3, 4, 6, 7, 12, 24, 30}) {
            const Places places = layout_for(screen, BUBBLE, replies);
            const bool is_list = uses_list(replies);
            SCOPED_TRACE(testing::Message() << screen.x << "x" << screen.y << ", " << replies << " replies");
            EXPECT_GE(places.bye.size.y, CHOICE_MIN_HEIGHT);
            EXPECT_FALSE(places.bubble.meets(places.bye));
            EXPECT_GT(places.bubble.at.x, places.head.end().x);
            EXPECT_LE(places.bubble.end().x, screen.x - PAD + 0.01f);
            if (is_list && screen.x > 800) {
                EXPECT_LE(places.bubble.end().x, places.list.at.x);
            }
            for (std::size_t i = 0; i < replies; ++i) {
                const Rect at = is_list ? places.replies[i].moved(places.list.at) : places.replies[i];
                EXPECT_FALSE(at.meets(places.bye));
                EXPECT_FALSE(at.meets(places.title));
                for (std::size_t j = 0; j < i; ++j) EXPECT_FALSE(places.replies[i].meets(places.replies[j]));
                if (!places.scrolls) {
                    EXPECT_LE(at.end().y, screen.y - PAD + 0.01f);
                }
            }
        }
}

TEST(DialogueLayout, ThinsTheRowsOfALongListBeforeItScrolls) {
    const struct {
        std::size_t replies;
        int columns;
        float row, gap, font, height;
        bool scrolls;
    } cases[] = {{4, 1, 50, 8, 15, 224, false},  {6, 1, 50, 8, 15, 340, false},  {7, 2, 44, 8, 15, 200, false},
                 {12, 2, 44, 8, 15, 304, false}, {16, 2, 42, 4, 15, 364, false}, {18, 2, 37, 4, 15, 365, false},
                 {24, 2, 27, 4, 14, 368, false}, {26, 2, 24, 4, 13, 360, false}, {30, 2, 24, 4, 13, 370, true}};
    for (const auto& c : cases) {
        const Places places = layout_for(PHONE, BUBBLE, c.replies);
        EXPECT_EQ(places.columns, c.columns) << c.replies;
        EXPECT_EQ(places.row_height, c.row) << c.replies;
        EXPECT_EQ(places.gap, c.gap) << c.replies;
        EXPECT_EQ(places.font_size, c.font) << c.replies;
        EXPECT_EQ(places.list.size.y, c.height) << c.replies;
        EXPECT_EQ(places.scrolls, c.scrolls) << c.replies;
    }
}

TEST(DialogueLayout, PointsTheBubbleAtTheFace) {
    const Places places = layout_for(PHONE, BUBBLE, 3);
    EXPECT_NEAR(places.face_y, 108.28f, 0.01f);
    EXPECT_NEAR(places.bubble.centre().y, places.face_y, 0.01f);
    EXPECT_NEAR(places.tip.y, places.face_y, 0.01f);
    EXPECT_NEAR(places.tail.end().x, places.bubble.at.x + TAIL_OVERLAP, 0.01f);
    EXPECT_NEAR(layout_for(PHONE, BUBBLE, 3, 0.68f).face_y, 195.64f, 0.01f);
}

TEST(DialogueLayout, CutsWordsThatTakeTooManyLines) {
    const TextStyle style{.size = 15};
    const std::string words = "One Life Seed, one Sharp Stick, one Smooth Pebble, and five Mud from below the reeds";
    EXPECT_EQ(fit_lines(words, style, 2000), words);
    const std::string cut = fit_lines(words, style, 200);
    EXPECT_TRUE(cut.ends_with("…") && words.starts_with(cut.substr(0, cut.size() - 3))) << cut;
    EXPECT_EQ(words[cut.size() - 3], ' ') << "inside a word";
    EXPECT_EQ(TextLines(cut, style.face(), style.size).lines(200).size(), 2U);
}

TEST(DialogueLayout, FramesAHeadAndNoMore) {
    const PortraitAim aim = camera_for({1.86f, 1.08f, 1.63f, 0.1f}, 34);
    EXPECT_NEAR(aim.look.y, 1.47f, 1e-4f);
    EXPECT_NEAR(2 * (aim.eye.z - aim.look.z) * std::tan(glm::radians(17.0f)), 0.78f, 1e-4f);
    EXPECT_NEAR(aim.face, 0.295f, 1e-3f);
}

TEST(DialogueLines, NamesAreLegible) {
    EXPECT_EQ(DialogueLine::legible({1, 0, 0, 1}).to_hex(), "ff9999");
    EXPECT_EQ(DialogueLine::legible({0, 0, 0, 1}).to_hex(), "b8b8b8");
    EXPECT_EQ(DialogueLine::legible(hex("#79c7e3")).to_hex(), "79c7e3");
}

TEST(DialogueLines, OfferAChoiceOnlyAmongSeveralElements) {
    const std::pair<Value, std::vector<int>> cases[] = {{Value::array({4, 44.0, 55}), {4, 44, 55}},
                                                        {Value::array({4}), {}},
                                                        {Value::array({4, 4}), {}},
                                                        {Value::array({0, 99, 4}), {}},
                                                        {"4,5", {}}};
    for (const auto& [pick, offered] : cases)
        EXPECT_EQ(DialogueReply::read(Value::object({{"text", "Bed"}, {"pick", pick}})).pick, offered);
    EXPECT_EQ(DialogueReply::read("Yes").text, "Yes");
}

}  // namespace
