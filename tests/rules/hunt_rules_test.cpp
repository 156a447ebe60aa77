// Whom creatures go for.
#include "rules/creatures/hunt_rules.h"

#include <gtest/gtest.h>

namespace {

Prey player(const char* id, const Cell& cell, const char* form = "") {
    return {.id = id, .cell = cell, .account = std::string("of-") + id, .form = form, .stands_for = {}};
}
Prey tower(const char* id, const Cell& cell) {
    return {.id = id, .cell = cell, .tower = true, .account = {}, .form = {}, .stands_for = {}};
}

}  // namespace

TEST(ProwlRules, HuntersTakeTheNearestAndHoldOnToIt) {
    const std::vector<Prey> prey = {player("far", {16, 10}), player("near", {13, 12}), tower("tower", {10, 15}),
                                    player("kin", {11, 10}, "hound"), player("above", {11, 10, 1})};
    const struct {
        int aggro;
        const char* current;
        const char* taken;
    } cases[] = {{5, "", "near"}, {2, "", ""}, {5, "far", "far"}, {2, "far", ""}, {5, "tower", "tower"}};
    for (const auto& c : cases) {
        const EntityId current = c.current;
        EXPECT_EQ(ProwlRules::pick_quarry({{10, 10}, "hound", current, {}, 0}, c.aggro, prey), c.taken) << c.aggro;
    }
    Ignored ignored;
    ignored.add("near", 1000);
    const EntityId nobody;
    EXPECT_EQ(ProwlRules::pick_quarry({{10, 10}, "hound", nobody, ignored, 6999}, 5, prey), "tower");
    EXPECT_EQ(ProwlRules::pick_quarry({{10, 10}, "hound", nobody, ignored, 7000}, 5, prey), "near");
    EXPECT_EQ(ProwlRules::aggro_of(Value::object({{"aggro", 0}})), 1);
    EXPECT_EQ(ProwlRules::aggro_of(Value("yes")), std::nullopt);
}

TEST(GuardRules, GuardsKeepToTheirHomeAndPreferPlayers) {
    const Cell home{20, 20};
    const struct {
        std::vector<Prey> prey;
        const char *current, *provoked, *taken;
    } cases[] = {
        {{tower("t", {21, 20}), player("p", {27, 20})}, "", "t", "p"},
        {{tower("t", {21, 20}), player("p", {30, 20})}, "t", "", ""},
        {{tower("t", {21, 20}), player("p", {39, 20})}, "", "", "t"},
        {{player("p", {32, 20})}, "", "", ""},
        {{player("p", {32, 20})}, "", "p", "p"},
        {{player("p", {22, 20}), player("q", {32, 20})}, "q", "p", "q"},
        {{player("p", {22, 20}, "dragon")}, "", "p", ""},
    };
    for (const auto& c : cases) {
        const EntityId current = c.current, provoked = c.provoked;
        EXPECT_EQ(GuardRules::pick_quarry({home, "dragon", current, {}, 0}, {home, 8, 18, provoked}, c.prey), c.taken)
            << c.prey.front().id << c.current << c.provoked;
    }
    EXPECT_FALSE(GuardRules::may_breathe(home, {21, 21}, 8));
    EXPECT_TRUE(GuardRules::may_breathe(home, {28, 20}, 8));
}

TEST(PetRules, TauntersTakeTheirOwnersPlace) {
    std::vector<Prey> prey = {player("ada", {5, 5}), player("ben", {6, 6}), tower("tower", {4, 4})};
    PetRules::stand_in(prey, {{"of-ada", {"glombi", {7, 5}, 6}}, {"of-ben", {"frog", {20, 6}, 6}}});
    EXPECT_EQ(prey[0].id, "glombi");
    EXPECT_EQ(prey[1].id, "ben") << "too far away to be in his place";
    EXPECT_EQ(PetRules::stood_in_for(prey, "ada"), "glombi");
    EXPECT_EQ(PetRules::stood_in_for(prey, "ben"), "ben");

    const std::vector<PetRules::Hostile> hostiles = {
        {"g-2", {7, 5}}, {"g-1", {3, 5}}, {"g-3", {12, 5}}, {"g-0", {6, 5, 1}}};
    const struct {
        int leash;
        const char *current, *fights;
    } cases[] = {{5, "", "g-1"}, {1, "", ""}, {0, "", ""}, {5, "g-2", "g-2"}, {5, "g-3", "g-1"}};
    for (const auto& c : cases) EXPECT_EQ(PetRules::pick_fight({5, 5}, c.leash, hostiles, c.current), c.fights);
}
