// Blows, towers and healers: all that fights without casting.
#include <gmock/gmock.h>

#include "rules/spells/tower_rules.h"
#include "rules/things/kinds.h"
#include "server/casters.h"
#include "server/creatures/creatures.h"
#include "server/rounds/arenas.h"
#include "server/things/ground_items.h"

namespace {

using testing::ElementsAre;

// Bodies are put on the casters' meadow, time is run, and who struck whom is read from the hit and
// bolt messages that Ada hears. Distances and owners decide the outcome, so the cells in each test
// are chosen with care: Ada stands at {4, 4} and Ben at {7, 4} unless moved. Health, statuses and
// the area's settings are changed directly between two spans of time, and each span counts only
// its own blows.
struct Field : Casters {
    ComplexItem& put(std::string_view kind, const Cell& cell, const AccountId& owner = {}) {
        ComplexItem creature = ComplexItem::creature(area.free_id(kind), cell, std::string(kind));
        // Every kind is first made as a creature and made anew as a thing if its row says that it
        // is none, so tests need not know the family.
        if (Kinds::row(kind).family != Family::CREATURE)
            creature = ComplexItem::thing(area.free_id(kind), cell, std::string(kind));
        creature.owner_account_id = owner;
        // No owner means a wild one. An owned one also counts as made by a player, which decides
        // below whether it leaves anything behind.
        if (!owner.empty()) creature.becomes_made();
        return area.add(std::move(creature));
    }
    // Who struck whom in that time: "a b" for each blow.
    std::vector<std::string> blows(std::int64_t ms = 50, std::string_view type = "hit") {
        // Earlier blows are dropped first, so the list holds those of this span alone. The 50 ms
        // by default are enough for one round.
        forget();
        run_ms(ms);
        std::vector<std::string> blows;
        for (const Message& hit : heard(ada).of(type))
            blows.push_back(text_of(hit.payload, "from") + " " + text_of(hit.payload, "to"));
        return blows;
    }
    std::vector<std::string> bolts(std::int64_t ms = 50) { return blows(ms, "bolt"); }
};

TEST(Combat, BodiesStrikeTheirFoesBesideThem) {
    Field field;
    const ComplexItem& hound = field.put("fire-hound", {5, 5});
    field.put("fire-hound", {4, 5}, "ada");  // her own
    field.put("stone-golem", {9, 4});        // too far
    const std::string ada_strikes = "p-ada " + hound.id;
    // Exactly one blow: the hounds stand beside each other and beside Ada, but neither strikes.
    EXPECT_THAT(field.blows(), ElementsAre(ada_strikes));
    EXPECT_EQ(hound.hp, hound.hp_max - Kinds::row("player").attack);
    // The first blow is 50 ms old, so 900 more make 950 and fall short of a second; the next 100
    // pass it.
    EXPECT_TRUE(field.blows(900).empty()) << "once a second";
    EXPECT_THAT(field.blows(100), ElementsAre(ada_strikes));

    field.give("ada", Statuses::FROZEN, 5000);
    EXPECT_TRUE(field.blows(2000).empty());
    // Together with the 2000 before, this outlasts the 5000 of frost, so that the silence below
    // comes from harm alone.
    field.run_ms(4000);
    field.area.config.harm = false;
    EXPECT_TRUE(field.blows(2000).empty());
    field.area.config.harm = true;
    field.area.config.home_of = "ben";
    EXPECT_TRUE(field.blows(2000).empty()) << "a guest strikes nobody";
    field.area.config.home_of.clear();
    field.body("ada").set_form("fire-hound");
    EXPECT_TRUE(field.blows(2000).empty()) << "kin";
}

TEST(Combat, CreaturesStrikeWhatTheyAreSentAfter) {
    Field field;
    ComplexItem& tree = field.put("grove-tree", {9, 9});
    field.put("stone-golem", {8, 8});
    field.put("stone-golem", {8, 10}, "ada");  // a player's goes for nobody
    // Both golems touch the tree, and the two blows in three seconds are the wild one's.
    EXPECT_EQ(field.blows(3000).size(), 2U);
    EXPECT_LT(tree.hp, tree.hp_max);
    tree.grid_position.layer = 1;
    EXPECT_TRUE(field.blows(3000).empty()) << "not through floors";
}

// The mind that a creature has says whom it goes for.
struct After final : Mind {
    explicit After(ComplexItem* whom, int* breathed) : whom(whom), breathed(breathed) {}
    // It stays where it is put, so the tests alone decide how far away its quarry is.
    void act(ComplexItem&, std::int64_t) override {}
    std::optional<ComplexItem*> quarry(const ComplexItem&) override { return whom; }
    void breathe(ComplexItem&, std::int64_t) override { ++*breathed; }
    ComplexItem* whom;
    // The count lives in the test, since the area takes the mind itself over.
    int* breathed;
};

TEST(Combat, HuntersBiteTheirQuarryOrBreatheAtIt) {
    Field field;
    int breathed = 0;
    const ComplexItem& dragon = field.put("earth-dragon", {8, 5});
    field.area.creatures->give_mind(dragon, std::make_unique<After>(&field.body("ben"), &breathed));
    // Ben at {7, 4} touches the dragon's cell at {8, 5} by the corner. Both strike in the same
    // round, he first, and what can be bitten is not breathed at.
    EXPECT_THAT(field.blows(), ElementsAre("p-ben " + dragon.id, dragon.id + " p-ben"));
    EXPECT_EQ(breathed, 0);
    // Four cells away he is out of reach for a blow, so the dragon breathes once instead.
    field.body("ben").grid_position = {12, 5};
    EXPECT_TRUE(field.blows().empty());
    EXPECT_EQ(breathed, 1);
    // The mind still names him, but while he can't be seen the dragon doesn't strike, even with
    // him beside it. The status outlasts the 2000 ms watched.
    field.give("ben", Statuses::INVISIBLE, 5000);
    field.body("ben").grid_position = {7, 5};
    EXPECT_THAT(field.blows(2000), testing::Each("p-ben " + dragon.id));
}

TEST(Combat, TheFallenLeaveWhatTheyHadOnceAndAreGone) {
    Field field;
    for (int i = 0; i < 8; ++i) {
        ComplexItem& golem = field.put("stone-golem", {5, 4});
        golem.hp = 1;
        // Copied, because the golem is gone from the area after the run and the reference with it.
        const EntityId id = golem.id;
        field.run_ms(1000);
        EXPECT_EQ(field.area.find(id), nullptr);
    }
    EXPECT_EQ(field.area.ground_items->count_of(23), 8);
    ComplexItem& own = field.put("stone-golem", {5, 4}, "ben");
    // The frost is still on as it falls and would run out while it is dying.
    field.area.statuses->give(own, {Statuses::FROZEN, 10});
    own.hp = 0;
    field.run_ms(2000);
    EXPECT_EQ(field.area.ground_items->count_of(23), 8) << "what players made drops nothing";
}

TEST(Combat, TowersStrikeTheNearestFoe) {
    Field field;
    const ComplexItem& tower = field.put("lightning-tower", {10, 8});
    ComplexItem& far = field.put("fire-hound", {10, 11});
    EXPECT_THAT(field.bolts(), ElementsAre(tower.id + " " + far.id));
    EXPECT_LT(far.hp, far.hp_max);
    ComplexItem& near = field.put("fire-hound", {11, 9});
    near.hp = 1;
    // Both are in reach, and the nearer one is struck though it came later. With 1 health it
    // falls, so the next bolt goes back to the far one.
    EXPECT_THAT(field.bolts(1000), ElementsAre(tower.id + " " + near.id));
    EXPECT_EQ(field.heard(field.ada).last("bolt")["type"].as_text(), "lightning");
    EXPECT_THAT(field.bolts(1000), ElementsAre(tower.id + " " + far.id));

    field.give("ben", "swift", 10);  // players are nobody's aim
    // The hound was struck three cells away; at four it is out of reach, which leaves Ben beside
    // the tower as the only one near.
    far.grid_position = {10, 12};
    field.body("ben").grid_position = {11, 8};
    EXPECT_TRUE(field.bolts(3000).empty());
}

// Her pet is nearer than she is, and whole.
TEST(Combat, HealingTowersServeTheirOwnersHurt) {
    Field field;
    const auto build = [&](const Cell& cell) {
        ComplexItem& tower = field.put("tower", cell, "ada");
        // put() gives a bare tower; what it does comes from the spec, taken here from the spell's
        // own row.
        tower.tower_spec =
            TowerRules::spec_of("healing-tower", "healing", *Spells::spell_of("healing-tower").tower, Clock::wall_ms());
        return tower.id;
    };
    const EntityId first = build({7, 4}), second = build({7, 5});
    ComplexItem& pet = field.put("fire-hound", {6, 4}, "ada");
    // Ben is hurt and near, but the towers are Ada's and pass him over.
    field.body("ben").hp = 10;
    EXPECT_TRUE(field.bolts(3000).empty()) << "all whom they serve are whole";
    field.body("ada").hp = 19;
    EXPECT_THAT(field.bolts(), ElementsAre(first + " p-ada")) << "the other one finds her whole again";
    // The first tower has just healed and must wait; the second found nobody hurt then, kept its
    // turn and serves the pet now.
    --pet.hp;
    EXPECT_THAT(field.bolts(), ElementsAre(second + " " + pet.id));
}

TEST(Combat, HealersMendWhoeverIsHurtAroundThem) {
    Field field;
    // Nobody strikes the bodies that stand side by side here, while mending goes on without harm.
    field.area.config.harm = false;
    const ComplexItem& glombi = field.put("glombi", {5, 5});
    ComplexItem& hound = field.put("fire-hound", {6, 6});
    hound.hp = 2;
    EXPECT_TRUE(field.bolts(3000).empty()) << "nobody whom it would mend";
    field.body("ada").hp = 10;
    field.body("ben").hp = 10;
    field.body("ben").grid_position = {6, 5};
    // One turn mends everybody hurt around it, a bolt for each, and by 1 health: Ada goes from 10
    // to 11.
    EXPECT_THAT(field.bolts(), ElementsAre(glombi.id + " p-ada", glombi.id + " p-ben"));
    EXPECT_EQ(field.body("ada").hp, 11);
    // Both are still far from whole, so the silence is the healer's pause.
    EXPECT_TRUE(field.bolts(1900).empty());
}

}  // namespace
