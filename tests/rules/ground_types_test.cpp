/*
 * Checks the numbering of elements by pairs of trigrams, the ground that belongs to each number,
 * and the reader of the element table. The first two tests ask GroundTypes, which answers from its
 * own loaded data. The last one reads the game's table file itself, spoils one thing at a time in
 * a copy and compares the fault that ElementTable::read reports. Those faults are compared word
 * for word, so a new wording must be changed here as well.
 */
#include "rules/world/ground_types.h"

#include <gtest/gtest.h>

#include <set>

#include "core/files.h"
#include "json.h"

using Kind = Ground::Kind;

TEST(GroundTypes, EveryPairOfTrigramsIsOneElement) {
    // Collects the numbers to show that no two pairs share one. Without it, a table that gave the
    // same number twice could go unnoticed until a lookup went wrong.
    std::set<int> seen;
    for (const Trigram upper : TRIGRAMS)
        for (const Trigram lower : TRIGRAMS) {
            const int kw = GroundTypes::kw_of(upper, lower);
            // Has to stop the test, because element_of gives a null pointer for a number that is
            // no element, and it is dereferenced below.
            ASSERT_TRUE(GroundTypes::is_kw(kw)) << upper << " over " << lower;
            EXPECT_EQ(GroundTypes::upper_of(kw), upper);
            EXPECT_EQ(GroundTypes::lower_of(kw), lower);
            EXPECT_FALSE(GroundTypes::element_of(kw)->name.empty()) << kw;
            EXPECT_FALSE(GroundTypes::ground_of(kw).colour.empty()) << kw;
            seen.insert(kw);
        }
    EXPECT_EQ(seen.size(), 64U);
    // An unknown trigram gives -1 and an unknown number gives null, so callers have to check
    // before they use either.
    EXPECT_EQ(GroundTypes::kw_of(Trigram::HEAVEN, trigram_named("nowhere")), -1);
    EXPECT_EQ(GroundTypes::element_of(65), nullptr);
}

TEST(GroundTypes, VariantsChangeTheirType) {
    const struct {
        int kw;
        const char* what;
        Kind kind;
        // A ramp has the level of its lower end: 9 rises from grass and has 0, while 61 rises from
        // low ground and has -1.
        int level;
        // Passable only says that a body may be there. Deep water and lava are passable too and
        // are told apart by swim and lava, while a hole and a mountain are not.
        bool passable, ramp, swim, lava;
    } cases[] = {
        {0, "a hole", Kind::NONE, 0, false, false, false, false},
        {2, "grass", Kind::FLAT, 0, true, false, false, false},
        {7, "shallows", Kind::LIQUID, 0, true, false, false, false},
        {19, "deep water", Kind::LIQUID, 0, true, false, true, false},
        {10, "dry low ground", Kind::FLAT, -1, true, false, false, false},
        {61, "the way down to it", Kind::FLAT, -1, true, true, false, false},
        {26, "high ground", Kind::FLAT, 1, true, false, false, false},
        {9, "the way up to it", Kind::FLAT, 0, true, true, false, false},
        {30, "lava", Kind::LIQUID, 0, true, false, false, true},
        {37, "planks over lava", Kind::FLAT, 0, true, false, false, false},
        {48, "mud", Kind::LIQUID, 0, true, false, false, false},
        {52, "a mountain", Kind::MOUNTAIN, 0, false, false, false, false},
        {56, "a volcano", Kind::MOUNTAIN, 0, false, false, false, false},
    };
    for (const auto& c : cases) {
        const Ground& ground = GroundTypes::ground_of(c.kw);
        EXPECT_EQ(ground.kind, c.kind) << c.what;
        EXPECT_EQ(ground.level, c.level) << c.what;
        EXPECT_EQ(ground.passable, c.passable) << c.what;
        EXPECT_EQ(ground.ramp, c.ramp) << c.what;
        EXPECT_EQ(ground.swim, c.swim) << c.what;
        EXPECT_EQ(ground.lava, c.lava) << c.what;
    }
    EXPECT_EQ(GroundTypes::wade_of(48), 1.5);
    // Even a hole, which nobody can walk on, has a value, so wade_of can be asked about ground 0.
    EXPECT_EQ(GroundTypes::wade_of(0), 0.5);
    for (const auto& [lower, kw] : {std::pair{Trigram::EARTH, 2},
                                    {Trigram::MOUNTAIN, 52},
                                    {Trigram::LAKE, 19},
                                    {Trigram::HEAVEN, 26},
                                    {Trigram::WIND, 46}})
        EXPECT_EQ(GroundTypes::plain_kw_for(lower), kw) << lower;
}

TEST(GroundTypes, ABrokenTableIsRefusedInWords) {
    const Value good = Json::read(*GameFiles::read(ElementTable::FILE)).value();
    // The fault starts empty and stays so when the table is good, so an empty string means
    // success.
    const auto fault_of = [](const Value& file) {
        std::string fault;
        ElementTable::read(file, fault);
        return fault;
    };
    // The untouched table has to pass first. Only then does a fault below come from the one change
    // that was made.
    EXPECT_EQ(fault_of(good), "");

    Value missing = good;
    // Taking the last element away leaves one pair of trigrams without a number, and the fault
    // names that pair.
    missing.entries().find("elements")->items().pop_back();
    EXPECT_EQ(fault_of(missing), "the table has no element that is fire over water");

    const struct {
        // Counts from zero, so row 4 is hexagram 5 and row 2 is hexagram 3.
        std::size_t row;
        // The value is JSON text, so a string needs its own quotes inside the raw literal, while
        // 500 and null stand bare.
        const char *key, *value, *fault;
    } cases[] = {
        {4, "kw", "500", "hexagram 500 is none: they go from 1 to 64"},
        {4, "kw", "6", "hexagram 6 is there twice"},
        {4, "upper", R"("hevaen")", R"(hexagram 5 has the upper "hevaen", which nobody knows)"},
        {4, "rarity", R"("uncomon")", R"(hexagram 5 has the rarity "uncomon", which nobody knows)"},
        {4, "colur", R"("#fff")", R"(hexagram 5 has the key "colur", which nobody reads)"},
        {2, "groundVariant", "null", "hexagram 3 has no groundVariant"},
        {2, "groundVariant", R"({"kind": "mountian"})",
         R"(hexagram 3 has the kind of ground "mountian", which nobody knows)"},
        {2, "groundVariant", R"({"generates": {"kw": 65}})", "hexagram 3 generates what is no element"},
        {2, "groundVariant", R"({"level": 1e9})", "hexagram 3 has a level beyond 16"},
        {2, "groundVariant", R"({"generates": {"kw": 3, "mx": 2}})",
         R"(hexagram 3 has the key "mx", which nobody reads)"},
        {2, "groundVariant", R"({"passable": "no"})", "hexagram 3 has a passable that is neither true nor false"},
        {1, "groundVariant", R"({"passable": false})", "hexagram 2 must be open, flat ground"},
    };
    for (const auto& c : cases) {
        // A fresh copy for each case, so faults don't add up. Setting a key that isn't there, such
        // as "colur", adds it, which is how unknown keys are tested.
        Value changed = good;
        changed.entries().find("elements")->items()[c.row].set(c.key, json(c.value));
        EXPECT_EQ(fault_of(changed), c.fault) << c.value;
    }
}
