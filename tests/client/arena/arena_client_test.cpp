// A player at the edge of an arena, and beside its sign.
#include "client/rounds/arena_client.h"

#include <gmock/gmock.h>

#include "client/area/signs.h"
#include "client/area/visitor.h"

namespace {

// The ring covers x 4 to 7 and y 0 to 5. On row 2, cell (3, 2) is therefore the last one outside
// its west edge and (4, 2) the first one inside.
constexpr const char* RING = R"({"regions": [{"id": "ring", "name": "The Ring", "type": "arena",
    "rect": {"x": 4, "y": 0, "w": 4, "h": 6}, "arena": {"mode": "duel"}}]})";

class AtTheRing : public testing::Test {
protected:
    // The slots write into asked and told, which are built after the visitor and the arenas but
    // before this body runs. The arena starts out empty, so a step inwards leads to a question and
    // not to a refusal.
    AtTheRing() {
        arenas.ask.connect([this](const Region&, const Cell& cell) { asked.push_back(cell); });
        arenas.notice.connect([this](const std::string& words, double) { told.push_back(words); });
        visitor.hear("arena_state", R"({"regionId": "ring", "state": "empty", "fighters": []})");
    }
    LocalBody& body() { return *visitor.client().body; }
    // An area message sets the body on row 2 at the given column, so a test can begin at the edge
    // without walking there through the gate.
    void stand(int x) {
        visitor.hear("player_revived", Text::format(R"({"entityId": "me", "x": %d, "y": 2, "layer": 0})", x));
    }

    Visitor visitor{RING};
    // The comma makes the visitor come in before its arenas are taken by reference. The visitor
    // must stay declared above this line, since members are built in the order of their
    // declaration.
    ArenaClient& arenas = (visitor.come(), *visitor.client().arenas);
    std::vector<Cell> asked;
    std::vector<std::string> told;
};

// The first step over the edge raises the question and leaves the body at (3, 2). The second finds
// the question still open and raises no other.
TEST_F(AtTheRing, OneIsAskedOnceAndLetInByTheArea) {
    stand(3);
    body().step(Way::EAST);
    body().step(Way::EAST);
    EXPECT_THAT(asked, testing::ElementsAre(Cell(4, 2)));
    EXPECT_EQ(body().record.grid_position, Cell(3, 2));

    // After a no, the next step is held without a question. 1100 ms later a step asks again, so
    // the pause after a no is shorter than that.
    arenas.answer("ring", false, asked[0]);
    body().step(Way::EAST);
    EXPECT_EQ(asked.size(), 1u);
    visitor.realm.run_ms(1100);
    body().step(Way::EAST);
    EXPECT_EQ(asked.size(), 2u);

    // A yes only sends arena_enter with the cell that was asked about. The body moves to (4, 2)
    // once the area names "me" among the fighters, and while the state is "waiting" it may still
    // walk out again.
    arenas.answer("ring", true, asked[1]);
    EXPECT_EQ(visitor.realm.last["arena_enter"]["x"].as_int(), 4);
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "waiting", "fighters": ["me"]})");
    EXPECT_EQ(body().record.grid_position, Cell(4, 2));
    EXPECT_EQ(body().facing, Way::EAST);
    body().step(Way::WEST);
    EXPECT_EQ(body().record.grid_position, Cell(3, 2));
}

TEST_F(AtTheRing, AYesThatNobodyAnswersIsForgotten) {
    stand(3);
    body().step(Way::EAST);
    arenas.answer("ring", true, asked[0]);
    // The yes sent arena_enter, but no arena_state follows. After 2900 ms a step still waits for
    // it and asks nothing; at 3100 ms the wait is over and the same step asks anew.
    visitor.realm.run_ms(2900);
    body().step(Way::EAST);
    EXPECT_EQ(asked.size(), 1u);
    visitor.realm.run_ms(200);
    body().step(Way::EAST);
    EXPECT_EQ(asked.size(), 2u);
}

TEST_F(AtTheRing, AJumpIsHeldAsAStepWouldBe) {
    stand(2);
    body().jump(Way::EAST);  // over the edge, from too far away to be let in
    EXPECT_EQ(body().record.grid_position, Cell(2, 2));
    EXPECT_TRUE(asked.empty());
    // From the cell at the edge a jump asks about (4, 2), the neighbouring cell, just as a step
    // does, although a jump reaches further.
    stand(3);
    body().jump(Way::EAST);
    EXPECT_THAT(asked, testing::ElementsAre(Cell(4, 2)));
}

TEST_F(AtTheRing, OneHearsWhyNowAndThen) {
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "fighting", "fighters": ["ann", "ben"]})");
    stand(3);
    body().step(Way::EAST);
    // Both steps are refused for the same reason, and the words come once. After 1700 ms the same
    // refusal is told again, which makes two.
    body().step(Way::EAST);
    EXPECT_THAT(told, testing::ElementsAre("A duel is under way."));
    visitor.realm.run_ms(1700);
    body().step(Way::EAST);
    EXPECT_EQ(told.size(), 2u);

    // Another reason is told at once, without waiting for the pause of the last one. The step 1100
    // ms later has about 7.9 s left and would say 8, but a changed number is no new reason, so the
    // line with 9 stays the last.
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "over", "fighters": [], "endsAt": 9, "left": 9000})");
    body().step(Way::EAST);
    visitor.realm.run_ms(1100);  // it counts on meanwhile
    body().step(Way::EAST);
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(told.back(), "The Ring reopens in 9.");

    // The missing spell is found out by the client itself: the arena is empty again, yet the
    // player gets words and the area gets no question.
    arenas.has_attack_spell = [] { return false; };
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "empty", "fighters": []})");
    body().step(Way::EAST);
    EXPECT_EQ(told.back(), "You need an attack spell to go into The Ring.");
    EXPECT_TRUE(asked.empty());
}

TEST_F(AtTheRing, OneHearsOnceWhyNobodyStrikesBack) {
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "fighting", "fighters": ["me", "ann"]})");
    // The last two updates say the same thing, that ann is away. The line belongs to the change
    // and not to the update, so it is heard once.
    for (const char* const gone : {"", R"(, "away": true)", R"(, "away": true)"})
        visitor.update(Text::format(R"({"entityId": "ann", "kind": "player", "x": 5, "y": 2, "layer": 0%s})", gone));
    EXPECT_THAT(told, testing::ElementsAre("Your opponent has lost the line, and has a minute to come back."));
}

TEST_F(AtTheRing, TheFlamesFollowTheFight) {
    visitor.realm.run_ms(200);
    // The pointer is taken once and read after each later message, so a new state has to alter
    // this boundary and not replace it.
    const ArenaBoundary* const flames = arenas.boundary_of("ring");
    ASSERT_TRUE(flames);
    EXPECT_FLOAT_EQ(flames->rise(), 0.3f);
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "intro", "fighters": ["ann", "ben"]})");
    EXPECT_EQ(flames->look(), ArenaRules::Boundary::UP);
    // The sign counts by "left", where 2000 ms make "Reopens in 2", and not by "endsAt". When
    // "left" is 0 the flames sink to embers, although the state is still "over".
    visitor.hear("arena_state",
                 R"({"regionId": "ring", "state": "over", "fighters": ["ann"], "endsAt": 3, "left": 2000})");
    EXPECT_EQ(flames->sign_text(), "Reopens in 2");
    visitor.hear("arena_state",
                 R"({"regionId": "ring", "state": "over", "fighters": ["ann"], "endsAt": 3, "left": 0})");
    EXPECT_EQ(flames->look(), ArenaRules::Boundary::EMBER);
    EXPECT_EQ(flames->sign_text(), "");
}

TEST(SignPosts, AreReadByWhoeverStandsBesideThem) {
    Visitor visitor(RING);
    // The post names a region and has no words of its own, so its title and line come from the
    // arena: a duel reads "One against one". The well brings its own title and text. The posts are
    // set before the visitor comes, so they are there on arrival.
    visitor.ack.set("placed", *Json::read(R"([
        {"entityId": "post", "kind": "signpost", "x": 6, "y": 8, "layer": 0, "region": "ring"},
        {"entityId": "well", "kind": "signpost", "x": 2, "y": 8, "layer": 0, "title": "The Well", "text": "Mind it."}])"));
    visitor.come();
    std::vector<std::string> said;
    Signs& signs = *visitor.client().signs;
    signs.sign_said.connect([&said](const SignWords& words) { said.push_back(words.title + ": " + words.short_line); });
    signs.sign_left.connect([&said] { said.emplace_back("left"); });
    const auto stand = [&visitor](int x) {
        visitor.hear("player_revived", Text::format(R"({"entityId": "me", "x": %d, "y": 9, "layer": 0})", x));
    };
    // The player walks along row 9, just below the posts on row 8. Walking away from the well
    // tells one "left" before the arena's post speaks at x 6. The last "left" comes from
    // forgetting the area while the player still stands at that post.
    for (const int x : {2, 3, 4, 6}) stand(x);
    visitor.client().forget_area();
    EXPECT_THAT(said, testing::ElementsAre("The Well: Mind it.", "left", "The Ring: One against one", "left"));
}

}  // namespace
