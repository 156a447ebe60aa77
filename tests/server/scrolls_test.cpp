/*
 * Follows one player over spell scrolls in a single shared area, so each part builds on the place
 * and the grants left by the one before. Stepping on a scroll tells her at once, hides it from her
 * view and asks the director for a grant. That request outlives a lost director until it is
 * answered.
 */
#include <gtest/gtest.h>

#include "server/door/player_channel.h"
#include "server/player.h"
#include "server/spells/scrolls.h"

namespace {

Value scroll(int x, std::string_view spell) {
    return Value::object({{"kind", "spell"}, {"x", x}, {"y", 1}, {"spellId", spell}});
}

// Four placements go in and two count: x 99 lies outside the six columns, and the last is of
// another kind.
struct Library : Meadow {
    Library() : Meadow({"......", "......", "......"}, {1, 1}) {
        area.scrolls->hydrate(
            Value::object({{"placements", Value::array({scroll(2, "healing"), scroll(4, "freeze"), scroll(99, "gale"),
                                                        Value::object({{"kind", "object"}})})}}));
    }
    std::size_t seen_by(PeerId peer) { return area.scrolls->seen_by(*area.channel->peers.find(peer)).size(); }
};

}  // namespace

TEST(Scrolls, TeachWhoeverStepsOnThem) {
    Library library;
    const PeerId ben = library.join_at("ben", {1, 2});
    EXPECT_EQ(library.seen_by(library.ada), 2U);
    EXPECT_EQ(library.step("east"), "");
    EXPECT_EQ(library.heard(library.ada).last("spell_taken"),
              Value::object({{"spellId", "healing"}, {"x", 2}, {"y", 1}}));
    EXPECT_EQ(library.seen_by(library.ada), 1U);
    EXPECT_EQ(library.seen_by(ben), 2U) << "there it stays for others";

    library.lose_director();
    library.regain_director();
    // Asked once on the step and once more on the director's return, as no answer had come
    // between.
    EXPECT_EQ(library.times_asked("spell_grant"), 2U) << "what was told as learnt is learnt";
    library.answer("spell_grant");
    library.lose_director();
    library.regain_director();
    EXPECT_EQ(library.times_asked("spell_grant"), 2U);
    EXPECT_EQ(library.step("west") + library.step("east"), "");
    EXPECT_EQ(library.heard(library.ada).of("spell_taken").size(), 1U);

    library.run_ms(1000);
    library.area.config.home_of = "ben";
    // From x 2 these two steps end on the scroll at x 4, which stays in her view.
    EXPECT_EQ(library.step("east") + library.step("east"), "");
    EXPECT_EQ(library.seen_by(library.ada), 1U) << "guests leave them alone";
}
