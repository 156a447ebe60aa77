// What is read of a spell's hits and of statuses: words, chips and colours.
#include "client/spells/spell_looks.h"

#include <gtest/gtest.h>

#include <cmath>

#include "client/spells/tint_looks.h"
#include "core/json.h"
#include "rules/spells/spells.h"

namespace {

// Reads the rows as of moment 100'000 in milliseconds. The rows must be valid JSON, as the result
// is used unchecked.
Statuses statuses_of(const char* rows) { return Statuses::read(*Json::read(rows), 100'000); }

// A rebound is told before its damage, and "Blocked" appears only when nothing got through: 2 hurt
// with 4 soaked is still "-2". A status may be known and yet have no word, as "stranded", while an
// unknown one such as "bush" gives no mark at all. Rows that name no size expect the plain one.
TEST(SpellLooks, SayWhatAHitHasDone) {
    const struct {
        const char *hit, *word;
        HitMark::Kind kind;
        HitMark::Size size = HitMark::PLAIN;
    } cases[] = {
        {R"({"damage": 6})", "-6", HitMark::HURT},
        {R"({"damage": 24, "matchup": "strong"})", "-24!", HitMark::HURT, HitMark::STRONG},
        {R"({"damage": 1, "matchup": "weak"})", "-1", HitMark::HURT, HitMark::WEAK},
        {R"({"damage": 2, "soaked": 4})", "-2", HitMark::HURT},
        {R"({"damage": 0, "soaked": 6})", "Blocked", HitMark::SOAKED},
        {R"({"damage": 0, "healed": 12})", "+12", HitMark::HEALED},
        {R"({"status": "frozen"})", "Frozen!", HitMark::STATUS},
        {R"({"status": "stranded"})", "", HitMark::STATUS},
        {R"({"rebound": true, "damage": 6})", "Bounced!", HitMark::BOUNCED},
        {R"({"status": "bush"})", "", HitMark::NONE},
        {"null", "", HitMark::NONE},
    };
    for (const auto& c : cases) {
        const HitMark mark = SpellLooks::hit_mark(*Json::read(c.hit));
        EXPECT_EQ(mark.text, c.word) << c.hit;
        EXPECT_EQ(mark.kind, c.kind) << c.hit;
        EXPECT_EQ(mark.size, c.size) << c.hit;
    }
}

TEST(SpellLooks, KnowEverySpellThatIsFoughtWith) {
    for (const SpellRow& spell : Spells::all()) {
        if (spell.category != "attack" && spell.category != "defence") continue;
        const SpellLook& look = SpellLooks::look_of(spell.id);
        EXPECT_FALSE(look.name.empty()) << spell.id;
        EXPECT_EQ(look.attacks, spell.category == "attack") << spell.id;
        // Defences have a mote and attacks have none, so the two answers must always differ.
        EXPECT_EQ(SpellLooks::mote_of(spell.id) == nullptr, look.attacks) << spell.id;
    }
    // An id that is no spell still gets a look, one that does not attack.
    EXPECT_FALSE(SpellLooks::look_of("mud-monster").attacks);
}

TEST(SpellLooks, KnowEveryStatusThatSpellsGive) {
    for (const SpellRow& spell : Spells::all()) {
        const StatusLook* const look = SpellLooks::status_look(spell.effect.status);
        // Spells without a status pass. For the others the look is tested for null before its
        // words are read.
        EXPECT_TRUE(spell.effect.status.empty() || (look && !look->word.empty() && !look->does.empty())) << spell.id;
    }
}

TEST(SpellLooks, PutWhatAilsThePlayerFirst) {
    // Of five rows three become chips: "stranded" has none and "swift" has no time left. "frozen"
    // moves to the front because it is bad. Seconds are rounded up, 2100 to 3 and 17400 to 18, so
    // a chip does not show 0 while its status lasts.
    const auto chips = SpellLooks::chips(statuses_of(R"([{"id": "shielded", "left": 17400, "amount": 6},
        {"id": "frozen", "left": 2100}, {"id": "stranded", "left": 9000}, {"id": "swift", "left": 0},
        {"id": "disguised", "left": 9000, "data": {"kind": "bed"}}])"),
                                         100'000);
    ASSERT_EQ(chips.size(), 3U);
    EXPECT_EQ(std::tuple(chips[0].word, chips[0].seconds, chips[0].bad), std::tuple("Frozen", 3, true));
    EXPECT_EQ(std::tuple(chips[1].word, chips[1].seconds, chips[1].bad), std::tuple("Shield", 18, false));
    EXPECT_EQ(text_of(chips[2].data, "kind"), "bed");
}

TEST(SpellLooks, DrawMarksAnewOnlyForOthers) {
    // The key stands for what the marks look like. Time left and amount do not enter it, but
    // another status does, and so does the "kw" of a tint.
    const std::string before = SpellLooks::marks_key(statuses_of(R"([{"id": "slowed", "left": 8000, "amount": 0.5}])"));
    const struct {
        const char* statuses;
        bool same;
    } cases[] = {
        {R"([{"id": "slowed", "left": 3000, "amount": 0.7}])", true},
        {R"([{"id": "slowed"}, {"id": "swift"}])", false},
        {R"([{"id": "slowed"}, {"id": "tinted", "data": {"kw": 3}}])", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SpellLooks::marks_key(statuses_of(c.statuses)) == before, c.same) << c.statuses;
    EXPECT_NE(SpellLooks::marks_key(statuses_of(R"([{"id": "tinted", "data": {"kw": 3}}])")),
              SpellLooks::marks_key(statuses_of(R"([{"id": "tinted", "data": {"kw": 22}}])")));
}

TEST(TintLooks, StandOutFromTheirPatterns) {
    // Brightness as the eye weighs it, with green counting most, so that two different hues of
    // like brightness do not pass as standing out.
    const auto light = [](const Colour& colour) {
        return 0.2126f * colour.r + 0.7152f * colour.g + 0.0722f * colour.b;
    };
    int patterns = 0;
    for (int kw = 1; kw <= 64; ++kw) {
        const TintLook look = TintLooks::look_of(kw);
        EXPECT_GT(std::abs(light(look.colour) - light(look.tone)), 0.3f) << kw;
        EXPECT_GE(std::max({look.colour.r, look.colour.g, look.colour.b}), 0.619f) << kw;
        // One bit for each pattern seen: 1 + 2 + 4 + 8 = 15 means that 0 to 3 all occur and no
        // other does.
        patterns |= 1 << look.pattern;
    }
    EXPECT_EQ(patterns, 15) << "each of the four is worn";
    // A tint that does not say which is treated as none.
    EXPECT_FALSE(TintLooks::tint_of(statuses_of(R"([{"id": "tinted"}, {"id": "slowed"}])")));
    EXPECT_EQ(TintLooks::tint_of(statuses_of(R"([{"id": "tinted", "data": {"kw": 22}}])")), TintLooks::look_of(22));
}

}  // namespace
