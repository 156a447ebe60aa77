// Whom a spell reaches that works on whoever is near.
#include "rules/spells/side_effect_rules.h"

#include <gmock/gmock.h>

#include "rules/spells/spells.h"

TEST(SideEffectRules, ReachesTheNearestOrAllAround) {
    using SideEffectRules::Body;
    using enum Delivery;
    // Counted from the caster, near is 2 cells away, friend_2 and golem are both 3, far is 8 and
    // farther 15. above is next to the caster but one level up, and no delivery here reaches it.
    const Body caster{"p-1", {4, 4}}, friend_2{"p-2", {7, 4}}, golem{"golem-1", {4, 7}}, near{"a-near", {6, 6}},
        above{"up-there", {5, 4, 1}}, far{"far-1", {12, 4}}, farther{"far-2", {19, 4}};
    // NEAR skips the caster itself. BURST lists whom it reaches by id, and the caster is among
    // them even when no bodies are given. AHEAD picks nobody here, however near they stand.
    const struct {
        Delivery delivery;
        std::vector<Body> bodies;
        std::vector<EntityId> reached;
    } cases[] = {
        {SELF, {near, caster}, {"p-1"}},
        {NEAR, {caster, friend_2, golem, near, above, far}, {"a-near"}},
        {NEAR, {friend_2, golem}, {"golem-1"}},  // of two as near, the smaller id
        {NEAR, {far, above}, {}},
        {FAR, {farther, far, above}, {"far-1"}},
        {FAR, {farther}, {}},
        {BURST, {friend_2, golem, near, above, far, caster}, {"a-near", "golem-1", "p-1", "p-2"}},
        {BURST, {}, {"p-1"}},
        {AHEAD, {near}, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SideEffectRules::targets(c.delivery, caster, c.bodies, Spells::side_reach(c.delivery)), c.reached)
            << c.delivery;
}

TEST(SideEffectRules, ThingsThatComeIntoTheArms) {
    const std::pair<const char*, const char*> cases[] = {{"found-chest", "chest"},
                                                         {"lightning-tower", ""},
                                                         {"bush-disguise", ""},
                                                         {"fireball", ""},
                                                         {"nobody-knows", ""}};
    // An empty kind means that nothing comes into the arms, and a spell nobody knows answers the
    // same way instead of failing.
    for (const auto& [spell, kind] : cases) EXPECT_EQ(SideEffectRules::arms_kind_of(spell), kind) << spell;
    EXPECT_EQ(text_of(SideEffectRules::status_data(Spells::spell_of("bush-disguise").effect), "kind"), "round-bush");
    // An effect without status data gives an empty object and not null.
    EXPECT_EQ(SideEffectRules::status_data(Spells::spell_of("freeze").effect), Value::object());
}
