// Towers that spells make, and whom a tower strikes.
#include "rules/spells/tower_rules.h"

#include <gmock/gmock.h>

#include "core/json.h"
#include "json.h"
#include "rules/spells/spells.h"

using TowerRules::Candidate;
using TowerRules::Striker;

namespace {

// A fixed present in milliseconds; the expiresAt values below are 180'000 later.
constexpr std::int64_t NOW = 1'700'000'000'000;

}  // namespace

TEST(TowerRules, ASpecSurvivesBeingSaved) {
    const struct {
        // Only what matters to the kind of tower is written: one that blocks has no type, reach or
        // everySec, and one that strikes has no blocks.
        const char *spell, *spec;
    } cases[] = {
        {"lightning-tower", R"({"spell": "lightning-tower", "material": "stone", "type": "lightning", "reach": 4,
                                "everySec": 1, "expiresAt": 1700000180000})"},
        {"blocking-tower-charcoal", R"({"spell": "blocking-tower-charcoal", "material": "charcoal", "blocks": true,
                                        "expiresAt": 1700000180000})"},
    };
    for (const auto& c : cases) {
        const SpellRow& spell = Spells::spell_of(c.spell);
        const TowerSpec spec = TowerRules::spec_of(spell.id, spell.type, *spell.tower, NOW);
        EXPECT_EQ(spec.wire(), json(c.spec)) << c.spell;
        // Goes through real text and back, so the comparison also covers how the numbers are
        // written and parsed.
        Value saved = json(Json::write(spec.wire()));
        // A key that is no part of the spec must not spoil the reading or show up in the result.
        saved.set("leftMs", 5);
        EXPECT_EQ(TowerRules::clean(saved), spec) << c.spell;
    }
    // A default tower has no lifetime, which becomes an explicit null for expiresAt instead of a
    // moment that has already passed.
    const TowerSpec lasting = TowerRules::spec_of("a", "b", SpellTower(), NOW);
    EXPECT_EQ(lasting.wire(), json(R"({"spell": "a", "material": "stone", "type": "b", "reach": 0, "everySec": 1,
                                       "expiresAt": null})"));
}

TEST(TowerRules, ReadsOnlyWholeSpecs) {
    // A spec is refused whole, not patched up. All need a spell that is not empty and a known
    // material; one that does not block also needs a type, a numeric reach and an everySec above
    // 0.
    const char* const refused[] = {
        "null",
        "\"tower\"",
        "[]",
        "{}",
        R"({"spell": "a"})",
        R"({"spell": "", "material": "stone", "blocks": true})",
        R"({"spell": "a", "material": "brass", "blocks": true})",
        R"({"spell": "a", "blocks": true})",
        R"({"spell": "a", "material": "stone", "reach": 3, "everySec": 1})",
        R"({"spell": "a", "material": "stone", "type": "b", "reach": "far", "everySec": 1})",
        R"({"spell": "a", "material": "stone", "type": "b", "reach": 3, "everySec": 0})",
        R"({"spell": "a", "material": "stone", "type": "b", "reach": 3})",
    };
    for (const char* spec : refused) EXPECT_EQ(TowerRules::clean(json(spec)), std::nullopt) << spec;

    // Some values are mended instead of refused: lead is read as charcoal, and a negative reach
    // becomes 0. The target key is ignored, and without expiresAt the tower lasts.
    const auto old = TowerRules::clean(json(
        R"({"spell": "a", "material": "lead", "type": "fireball", "target": "area", "reach": -2.5, "everySec": 2})"));
    ASSERT_TRUE(old);
    EXPECT_EQ(std::tie(old->material, old->reach, old->every_sec, old->expires_at),
              std::tuple("charcoal", 0, 2.0, std::nullopt));
}

TEST(TowerRules, TimeIsUpToTheMillisecond) {
    const auto at = [](std::optional<std::int64_t> expires_at) {
        TowerSpec spec;
        spec.expires_at = expires_at;
        return std::optional(spec);
    };
    EXPECT_FALSE(TowerRules::expired(at(NOW), NOW - 1));
    // The moment of expiry itself already counts as expired. A tower without such a moment, or
    // without a spec, stays.
    EXPECT_TRUE(TowerRules::expired(at(NOW), NOW));
    EXPECT_FALSE(TowerRules::expired(at({}), NOW));
    EXPECT_FALSE(TowerRules::expired({}, NOW));

    SpellTower longer;
    longer.life_sec = 180 * 1.15;  // a little less than 207, as computers count
    // Milliseconds have to be rounded: cutting off the fraction would give 206'999.
    EXPECT_EQ(TowerRules::spec_of("a", "b", longer, NOW).expires_at, NOW + 207'000);
}

TEST(TowerRules, WorksWithItsOwnNumbersAndItsSpellsStrike) {
    // Reach 6 and 2 seconds differ from the 3 and 1.0 passed to numbers() below, so the results
    // show which source was used.
    const auto spec = [](const char* type) {
        TowerSpec made;
        made.type = type;
        made.reach = 6;
        made.every_sec = 2;
        return std::optional(made);
    };
    const auto& healing = Spells::spell_of("healing-tower").tower;
    const struct {
        const char* what;
        // Without a spec the passed numbers apply: reach 3, every 1.0 second, damage 5, as
        // lightning.
        std::optional<TowerSpec> spec;
        // The strike comes from the spell's block. When that is gone, a healing tower keeps its
        // type and reach but has neither damage nor heal; lightning with a bare block still gets
        // the passed 5.
        std::optional<SpellTower> block;
        const char* type;
        int reach;
        bool attack;
        std::optional<double> damage, heal;
    } cases[] = {
        {"placed with the area", {}, {}, "lightning", 3, true, 5, {}},
        {"made, and serving", spec("healing"), healing, "healing", 6, false, {}, 1},
        {"its spell is gone", spec("healing"), {}, "healing", 6, true, {}, {}},
        {"lightning strikes as its kind does", spec("lightning"), SpellTower(), "lightning", 6, true, 5, {}},
    };
    for (const auto& c : cases) {
        const TowerRules::Numbers numbers = TowerRules::numbers(c.spec, c.block, 3, 1.0, 5);
        EXPECT_EQ(std::tie(numbers.type, numbers.reach, numbers.attack, numbers.strike.damage, numbers.strike.heal),
                  std::tuple(c.type, c.reach, c.attack, c.damage, c.heal))
            << c.what;
        EXPECT_EQ(numbers.every_sec, c.spec ? 2.0 : 1.0) << c.what;
    }
}

TEST(TowerRules, StrikesTheNearestThatItMay) {
    // Candidates are filled by position with several bools in a row, so reordering the fields
    // would still compile but change what these bodies are.
    const auto hostile = [](const char* id, Cell cell) {
        return Candidate{id, cell, true, false, false, true, "hostile", "golem", ""};
    };
    const auto person = [](const char* id, int away, const char* side, const char* ffa = "") {
        return Candidate{id, {10, 10 - away}, true, false, false, false, side, "player", ffa};
    };
    // The cases reach into this list by index: 0 is h-3, 1 is h-2, 5 is a and 7 is b, so new
    // bodies belong at the end. Around a tower at (10,10) with reach 3, h-far is one cell too far,
    // h-above stands on another level, and h-unseen would be nearest if it were not invisible.
    std::vector<Candidate> all = {
        hostile("h-3", {13, 10}),        hostile("h-2", {12, 10}),         hostile("h-far", {14, 10}),
        hostile("h-above", {10, 10, 1}), hostile("h-unseen", {11, 10}),    person("a", 1, "acct:a"),
        person("a-pet", 2, "acct:a"),    person("b", 1, "acct:b", "ring"), person("c", 1, "acct:c"),
        person("stray", 1, ""),
    };
    all[4].invisible = true;

    using Change = std::function<void(Striker&, std::vector<Candidate>&)>;
    const auto nothing = [](Striker&, std::vector<Candidate>&) {};
    const struct {
        const char* what;
        // Adjusts the tower and the bodies of one case before the target is picked.
        Change change;
        // The expected id, empty for nobody. At equal distance the smaller id wins, so h-1 beats
        // h-2 although it is added last. A foe or a ring only widens the choice: if nobody fits,
        // the tower goes back to the hostiles. A serving tower looks to its owner's side alone,
        // and neither harm being forbidden nor being unseen stops it.
        const char* struck;
    } cases[] = {
        {"the nearest hostile", nothing, "h-2"},
        {"the smaller id of two", [&](auto&, auto& bodies) { bodies.push_back(hostile("h-1", {10, 12})); }, "h-1"},
        {"no harm allowed", [](auto& tower, auto&) { tower.harm = false; }, ""},
        {"no reach", [](auto& tower, auto&) { tower.reach = 0; }, ""},
        {"the foe of a duel", [](auto& tower, auto&) { tower.foe = "acct:b"; }, "b"},
        {"a foe who is not there", [](auto& tower, auto&) { tower.foe = "acct:d"; }, "h-2"},
        {"a foe held until the duel begins",
         [](auto& tower, auto& bodies) { tower.foe = "acct:b", bodies[7].held = true; }, "h-2"},
        {"the dead are left alone", [](auto&, auto& bodies) { bodies[1].alive = false; }, "h-3"},
        {"a free-for-all, in its ring alone", [](auto& tower, auto&) { tower.ffa = "ring"; }, "b"},
        {"another ring", [](auto& tower, auto&) { tower.ffa = "yard"; }, "h-2"},
        {"nobody's tower fights no people", [](auto& tower, auto&) { tower.ffa = "ring", tower.owner = ""; }, "h-2"},
        {"its owner's shape is spared",
         [](auto& tower, auto& bodies) { tower.spares = "golem", bodies[0].kind = "hound"; }, "h-3"},
        {"serves its owner", [](auto& tower, auto&) { tower.attack = false; }, "a"},
        {"serves where no harm is allowed, and the unseen",
         [](auto& tower, auto& bodies) { tower.attack = tower.harm = false, bodies[5].invisible = true; }, "a"},
        {"serves its owner's pet", [](auto& tower, auto& bodies) { tower.attack = false, bodies[5].alive = false; },
         "a-pet"},
        {"nobody's tower serves nobody", [](auto& tower, auto&) { tower.attack = false, tower.owner = ""; }, ""},
    };
    for (const auto& c : cases) {
        Striker tower{{10, 10}, 3, true, true, "a", "", "", ""};
        // A fresh copy for each case, so that one case's dead or hidden bodies do not carry over
        // to the next.
        std::vector<Candidate> bodies = all;
        c.change(tower, bodies);
        const Candidate* struck = TowerRules::target(tower, bodies);
        // Null means that nobody may be struck, and is compared as an empty id.
        EXPECT_EQ(struck ? struck->id : "", c.struck) << c.what;
    }
}
