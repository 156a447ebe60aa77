// Signs: every spell has one of its own kind, and what they are put together from is there.
#include "client/spells/spell_signs.h"

#include <gmock/gmock.h>

#include "core/files.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "scene/texture.h"

namespace {

// Checks the pictures that stand for spells: the files named by a spell's parts exist, the
// finished sign is 256 pixels square and wears the colour of its kind, and spells that should look
// alike share one sign. The fixture is built anew for each test and loads the content first,
// because the tests look spells up by their ids.
struct Signs : testing::Test {
    Signs() { Content::load(); }
};

// Whoever adds a spell learns here which picture it lacks: paint it, or run sign_stills.
TEST_F(Signs, HaveAPictureForEverySpell) {
    for (const SpellRow& spell : Spells::all()) {
        const SpellSigns::Parts parts = SpellSigns::parts_of(spell.id);
        // An empty name means that the spell has no such part, so only a part with a name must
        // have a file.
        for (const std::string& name : {parts.sign, parts.mark})
            EXPECT_TRUE(name.empty() || GameFiles::exists("ui/signs/" + name + ".png"))
                << spell.id << " lacks the picture " << name;
        const Texture& sign = *SpellSigns::sign_of(spell.id);
        // This one ends the test at once, since the pixel read next is the right one only in a
        // picture of this size.
        ASSERT_EQ(sign.size(), glm::vec2(256)) << spell.id;
        // Column 128 is the middle of 256, and ten rows from the edge the ring runs. The colours
        // are compared as hex text, so differences too small to show there don't count.
        const Colour ring = sign.picture().colour(128, 10);
        EXPECT_EQ(ring.to_hex(), SpellSigns::colour_of(spell.id).to_hex()) << spell.id << " wears another kind's ring";
    }
}

TEST_F(Signs, AreOneForAllWhoShowThem) {
    using SpellSigns::sign_of;
    // Equal here means the very same texture, not one with equal pixels.
    EXPECT_EQ(sign_of("fireball-homing"), sign_of("fireball"));
    EXPECT_NE(sign_of("fireball-tower"), sign_of("fireball"));
    EXPECT_EQ(sign_of("no-such-spell"), SpellSigns::placeholder());
    // A spell without a mark gives null and no placeholder, so whoever shows marks has to check
    // for it.
    EXPECT_EQ(SpellSigns::mark_of("fireball"), nullptr);
    EXPECT_EQ(SpellSigns::mark_of("fireball-tower"), nullptr);
    EXPECT_NE(SpellSigns::mark_of("fireball-area"), SpellSigns::mark_of("fireball-homing"));
    EXPECT_EQ(SpellSigns::sign_of_status("frozen"), sign_of("freeze"));
    // A status without a sign gives null too, unlike an unknown spell, which gets the placeholder.
    EXPECT_EQ(SpellSigns::sign_of_status("stranded"), nullptr);
    EXPECT_EQ(SpellSigns::sign_of_disguise("bed"), SpellSigns::sign_of_status("disguised"));
    for (const auto& icon : {SpellSigns::book(), SpellSigns::catalyst_mark()}) EXPECT_TRUE(icon && !icon->empty());
}

TEST_F(Signs, TellTowersByWhatTheyAreMadeOf) {
    using SpellSigns::parts_of;
    // The healing tower names no material and is marked as stone, while the plain blocking tower
    // gets no mark.
    const struct {
        const char *spell, *sign, *mark;
        bool ringed;
    } cases[] = {{"freeze-tower-gold", "spell-freeze", "mark-tower-gold", true},
                 {"healing-tower", "spell-healing", "mark-tower-stone", true},
                 {"blocking-tower", "spell-blocking-tower", "", false},
                 {"blocking-tower-charcoal", "spell-blocking-tower", "mark-tower-charcoal", false}};
    for (const auto& c : cases) {
        const SpellSigns::Parts parts = parts_of(c.spell);
        EXPECT_EQ(parts.sign, c.sign);
        EXPECT_EQ(parts.mark, c.mark) << c.spell;
        EXPECT_EQ(parts.ring.a > 0, c.ringed) << c.spell;
    }
    EXPECT_EQ(parts_of("become-cat").mark, "forms/cat");
    EXPECT_EQ(parts_of("become-yourself").mark, "");
}

}  // namespace
