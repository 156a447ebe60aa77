// What the client says and judges of arenas.
#include "client/rounds/arena_cards.h"

#include <gtest/gtest.h>

#include "core/json.h"

namespace {

using namespace ArenaRules;

// The square covers 16 to 31 both ways, so 15 and 32 are the first cells outside it.
Region region(const char* mode, const char* name = "The Ring") {
    Region ring;
    ring.id = "the-ring";
    ring.name = name;
    ring.type = "arena";
    ring.rect = {16, 16, 16, 16};
    ring.arena = Value::object({{"mode", mode}});
    return ring;
}

// The time now_ms is the client's own clock at the moment of hearing. A state told earlier can be
// handed in as before, because some messages make sense only together with the last one.
Held heard(const char* told, const Held* before = nullptr, std::int64_t now_ms = 0) {
    return held_state(*Json::read(told), now_ms, before);
}

// The first line that has words is kept, and cut at a space with an ellipsis when it is too long.
// "A very long first line" has 22 letters and " that" would make 27, so it ends there. A single
// long word is cut after 26 letters, counted as letters and not as bytes, for the Ä takes two
// bytes in UTF-8.
TEST(ArenaRules, ShortenWhatStandsOnABoard) {
    const struct {
        const char *text, *board;
    } cases[] = {{"Mind the splash.", "Mind the splash."},
                 {"A very long first line that runs on past the board", "A very long first line…"},
                 {"Dyes are drawn here. Mind the splash.", "Dyes are drawn here. Mind…"},
                 {"\n  First line\nSecond line", "First line"},
                 {"Ähnlichkeitswettbewerbsteilnehmer", "Ähnlichkeitswettbewerbstei…"},
                 {"", ""}};
    for (const auto& c : cases) EXPECT_EQ(board_line(c.text), c.board);
}

TEST(ArenaRules, HoldStepsAsTheAreaDoes) {
    const std::vector<Region> regions = {region("duel")};
    const Cell in(16, 20), deep(20, 20), out(15, 20), far(3, 3);
    // Each row is one step under one state. A step over the corner, from (15, 15) to (16, 16),
    // counts as going in. During the intro a fighter is held even inside, while in the fight only
    // the way out is barred. Once it is over, the winner may still go in and others find it
    // closed.
    const struct {
        const char* state;
        Cell from, to;
        Gate::Why why;
    } cases[] = {
        {R"({"state": "empty"})", out, in, Gate::ASK},
        {R"({"state": "empty"})", {15, 15}, {16, 16}, Gate::ASK},
        {R"({"state": "waiting", "fighters": ["me"]})", in, out, Gate::OPEN},
        {R"({"state": "intro", "fighters": ["me", "ann"]})", deep, in, Gate::HELD},
        {R"({"state": "intro", "fighters": ["ben", "ann"]})", out, in, Gate::UNDER_WAY},
        {R"({"state": "fighting", "fighters": ["me", "ann"]})", {31, 31}, {32, 32}, Gate::BOUNDARY},
        {R"({"state": "fighting", "fighters": ["me", "ann"]})", in, deep, Gate::OPEN},
        {R"({"state": "fighting", "fighters": ["ben", "ann"]})", far, {4, 4}, Gate::OPEN},
        {R"({"state": "over", "fighters": ["me"], "winnerId": "me"})", out, in, Gate::OPEN},
        {R"({"state": "over", "fighters": ["ann"], "winnerId": "ann"})", out, in, Gate::CLOSED},
    };
    for (const auto& c : cases) {
        HeldStates states;
        // Each row begins with empty states, and an arena of which nothing was told holds nobody.
        // This shows that the answer below comes from the state alone.
        EXPECT_EQ(gate(regions, states, "me", c.from, c.to).why, Gate::OPEN);  // nothing was told yet
        states.set("the-ring", heard(c.state));
        EXPECT_EQ(gate(regions, states, "me", c.from, c.to).why, c.why) << c.state;
    }
}

TEST(ArenaRules, CountByTheirOwnClock) {
    const Region ring = region("duel");
    // The area's times serve only for their difference: 32200 - 9000 = 23200 ms, which end at
    // 23250 on a client clock that stood at 50. Seconds are rounded up, so 23.2 gives 24, and 18.2
    // at 5050 gives 19.
    const Held over = heard(
        R"({"state": "over", "winnerId": "me", "fighters": ["me"], "since": 9000, "endsAt": 32200})", nullptr, 50);
    EXPECT_EQ(refusal_text(ring, over, 50), "The Ring reopens in 24.");
    EXPECT_EQ(hud_line(ring, over, "me", 5050), "You won — The Ring reopens in 19.");
    EXPECT_EQ(hud_line(ring, over, "ann", 50), "");
    // At 90000 the client's count has long run out, but the area still refuses. The words then
    // keep to 1 and do not fall to 0 or below.
    EXPECT_EQ(refused_text(ring, "CLOSED", over, 90'000), "The Ring reopens in 1.");
    // Half of the 23200 ms have gone by, so half of the strength is left.
    EXPECT_FLOAT_EQ(boundary_strength(over, 50 + 11'600), 0.5f);
    EXPECT_EQ(boundary_look(over, 90'000), Boundary::EMBER);

    // Told once more, it fades on from where it was.
    const Held again = heard(
        R"({"state": "over", "winnerId": "me", "fighters": ["me"], "endsAt": 32200, "left": 11600})", &over, 12'000);
    // The new message says how much is left but not since when. The whole length, 23200, has to
    // come from the state before, and 11600 / 23200 gives 0.5.
    EXPECT_FLOAT_EQ(boundary_strength(again, 12'000), 0.5f);

    // Where "left" is given it counts, and "endsAt" does not: 167000 ms are 2:47. A fighter reads
    // the time alone, while ben, who looks on, also reads which arena it is.
    const Held fight = heard(R"({"state": "fighting", "fighters": ["me", "ann"], "endsAt": 9, "left": 167000})");
    EXPECT_EQ(hud_line(ring, fight, "ann", 0), "2:47 left");
    EXPECT_EQ(hud_line(ring, fight, "ben", 0), "The Ring — 2:47 left");
    // The line is urgent in the last ten seconds, which begin at 157000. With 10001 ms left it is
    // not yet so, with 9999 it is, and with none left it no longer is.
    EXPECT_FALSE(line_urgent(fight, 156'999));
    EXPECT_TRUE(line_urgent(fight, 157'001));
    EXPECT_FALSE(line_urgent(fight, 167'000));
    EXPECT_EQ(hud_line(ring, fight, "me", 167'000), "");

    // A tie names no fighters, so only the fight handed in as the state before shows that ann was
    // in it. Ben was not, and gets no line.
    const Held tie = heard(R"({"state": "over", "tie": true, "fighters": [], "endsAt": 1, "left": 30000})", &fight);
    EXPECT_EQ(hud_line(ring, tie, "ann", 0), "A tie — nobody fell. The Ring reopens in 30.");
    EXPECT_EQ(hud_line(ring, tie, "ben", 0), "");
}

TEST(ArenaCards, TellEachEndOnce) {
    EntityLook ann, me;
    ann.display_name = "Ann";
    me.display_name = "Mara";
    // Ann is handed in first, but the player's own fighter is put on the left whatever the order.
    const VersusFight card = ArenaCards::versus(ArenaCards::fighter("ann", &ann), ArenaCards::fighter("me", &me), "me");
    EXPECT_EQ(card.left.name, "Mara");
    const Held fight = heard(R"({"state": "fighting", "fighters": ["me", "ann"]})");
    const Held lost = heard(R"({"state": "over", "winnerId": "ann", "fighters": ["ann"], "endsAt": 7, "left": 9})");
    const Held both_fell = heard(R"({"state": "over", "winnerId": "", "endsAt": 7, "left": 8})");
    // The key marks this end as shown already, so the same news told again can be known from a new
    // end.
    const ArenaCards::ResultKey shown = ArenaCards::key_of(lost);
    const Fighter unseen = ArenaCards::fighter("ann", nullptr), seen = ArenaCards::fighter("ann", &ann);

    // The winner was not seen, and her name is taken from the card of the fight. She stands on its
    // right side, hence is_left is false.
    const auto told = ArenaCards::result({&fight, lost, &card, nullptr}, unseen, "me");
    ASSERT_TRUE(told && told->winner);
    EXPECT_EQ(told->winner->name, "Ann");
    EXPECT_FALSE(told->is_left);
    EXPECT_FALSE(ArenaCards::result({nullptr, lost, nullptr, nullptr}, seen, "me"));  // heard on arriving
    EXPECT_FALSE(ArenaCards::result({&lost, lost, &card, &shown}, seen, "me"));       // told again
    EXPECT_FALSE(ArenaCards::result({&fight, lost, nullptr, nullptr}, seen, "ben"));  // who looked on
    // Without a card and without a look at the winner there is nothing to name her by, so no
    // result is given. Having seen her is enough, as the next line shows.
    EXPECT_FALSE(ArenaCards::result({&fight, lost, nullptr, nullptr}, unseen, "me"));
    EXPECT_TRUE(ArenaCards::result({&fight, lost, nullptr, nullptr}, seen, "me"));
    // This end has the same "endsAt" as the one already shown, but no winner. It must count as a
    // new end, so the key cannot rest on "endsAt" alone. A result without a winner stands for a
    // tie.
    const auto tie = ArenaCards::result({&lost, both_fell, &card, &shown}, seen, "me");
    ASSERT_TRUE(tie);
    EXPECT_FALSE(tie->winner);
}

}  // namespace
