// Battle spells in the air, and what they do where they land.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "server/casters.h"

namespace {

Cell cell_of(const Value& spot) { return {int_of<int>(spot, "x"), int_of<int>(spot, "y")}; }

// Whom it did something to.
std::vector<std::string> struck(const Value& landed) {
    std::vector<std::string> ids;
    for (const Value& hit : landed["hits"].items()) ids.push_back(text_of(hit, "entityId"));
    return ids;
}

using Ids = std::vector<std::string>;

}  // namespace

TEST(Battle, AimIsForgivenBesideTheWay) {
    const struct {
        Cell ben, lands;
        bool hits;
        void (*given)(Casters&);
    } cases[] = {
        {{7, 4}, {7, 4}, true, [](Casters&) {}},
        {{7, 5}, {7, 5}, true, [](Casters&) {}},
        {{6, 3}, {6, 3}, true, [](Casters&) {}},
        {{7, 6}, {11, 4}, false, [](Casters&) {}},
        {{4, 5}, {11, 4}, false, [](Casters&) {}},
        {{7, 5}, {11, 4}, false, [](Casters& here) { here.area.grid.set_ground({7, 5}, 26); }},
        {{7, 4}, {5, 4}, false, [](Casters& here) { here.area.grid.set_walkable({6, 4}, false); }},
        {{7, 4}, {7, 4}, false, [](Casters& here) { here.area.config.pvp = false; }},
        {{7, 5}, {11, 4}, false, [](Casters& here) { here.area.config.pvp = false; }},
        {{7, 4}, {7, 4}, false, [](Casters& here) { here.area.config.harm = false; }},
    };
    for (const auto& c : cases) {
        Casters here(c.ben);
        c.given(here);
        const Value& landed = here.landed(here.ada, "fireball");
        EXPECT_EQ(cell_of(landed), c.lands) << c.ben;
        EXPECT_EQ(struck(landed), c.hits ? Ids{"p-ben"} : Ids()) << c.ben;
        EXPECT_EQ(here.body("ben").hp < 20, c.hits) << c.ben;
    }
}

// One turns only by stepping: whoever turns to the hound that bites him stands on its cell.
TEST(Battle, FriendsOnOneCellStrikeTheHoundAmongThem) {
    for (const Cell hound : {Cell(4, 4), Cell(5, 4), Cell(6, 5)}) {
        Casters here({4, 4});
        here.area.config.pvp = false;
        here.area.doings["p-ben"].facing = Way::EAST;
        for (const PeerId friend_of_both : {here.ada, here.ben}) {
            here.area.add(ComplexItem::creature("hound", hound, "fire-hound")).hp = 99;
            EXPECT_EQ(struck(here.landed(friend_of_both, "fireball")), Ids{"hound"}) << hound;
            here.area.remove("hound");
        }
    }
}

TEST(Battle, ShotsTakeTheirTime) {
    Casters here;
    here.cast(here.ada, "fireball");
    here.pay();
    const Value& cast = here.heard(here.ben).last("spell_cast");
    EXPECT_EQ(cast["shots"].items().at(0)["path"].size(), 7U);
    EXPECT_EQ(here.heard(here.ada).types().front(), "cast_result") << "before everybody hears of it";
    here.run_ms(300);
    EXPECT_TRUE(here.heard(here.ben).of("spell_landed").empty()) << "eight cells a second";
    here.body("ben").grid_position = {10, 4};
    here.run_ms(150);
    EXPECT_TRUE(here.heard(here.ben).of("spell_landed").empty()) << "he has stepped away from it";
    here.run_ms(400);
    EXPECT_EQ(cell_of(here.heard(here.ben).last("spell_landed")), Cell(10, 4));
}

TEST(Battle, HomingShotsFollow) {
    Casters here;
    here.area.grid.set_walkable({6, 4}, false);
    here.cast(here.ada, "fireball-homing");
    here.pay();
    here.run_ms(200);
    here.body("ben").grid_position = {7, 8};
    here.run_ms(1500);
    EXPECT_EQ(cell_of(here.heard(here.ben).last("spell_landed")), Cell(7, 8));
    here.cast(here.ada, "fireball-homing");
    here.pay();
    here.body("ben").away_at_unix_ms = 1;
    here.run_ms(200);
    EXPECT_EQ(struck(here.heard(here.ada).last("spell_landed")), Ids()) << "there is nobody any more";
}

TEST(Battle, BurstsReachAllWhomTheyConcern) {
    Casters here({5, 5});
    here.area.add(ComplexItem::creature("frog", {3, 4}, "frog"));
    here.area.add(ComplexItem::creature("hound", {5, 4}, "fire-hound")).hp = 99;  // both strike it all the while
    here.body("ada").hp = here.body("ben").hp = 5;
    EXPECT_EQ(struck(here.landed(here.ada, "healing-area")), (Ids{"p-ada", "p-ben"}));
    EXPECT_EQ(here.body("ben").hp, 15);
    EXPECT_EQ(struck(here.landed(here.ada, "freeze-area")), (Ids{"hound", "p-ben"}));
    EXPECT_EQ(struck(here.landed(here.ada, "bush-disguise-burst")), (Ids{"hound", "p-ada", "p-ben"}))
        << "also foes, but no frog that only passes by";
    EXPECT_TRUE(here.holds("ada", "disguised"));
    here.landed(here.ada, "healing-area");
    EXPECT_FALSE(here.holds("ada", "disguised")) << "nobody casts as a bush";
    EXPECT_TRUE(here.holds("ben", "disguised"));
}

TEST(Battle, NobodyHidesAVillagerForGood) {
    Casters here({8, 4});
    here.area.add(ComplexItem::creature("witch", {5, 4}, "witch"));
    const auto whom_after = [&](int seconds) {
        here.clock.advance_ms(1000 * seconds);
        here.body("ben").grid_position = {8, 4};
        here.area.find("witch")->grid_position = {5, 4};  // she wanders
        return struck(here.landed(here.ada, "bush-disguise-near"));
    };
    EXPECT_EQ(whom_after(0), Ids{"witch"});
    for (const int seconds : {10, 30, 30})
        EXPECT_EQ(whom_after(seconds), Ids{"p-ben"}) << "players can help themselves";
    EXPECT_EQ(whom_after(10), Ids{"witch"});
}

TEST(Battle, ComesBackToWhoMeantIt) {
    Casters here;
    here.give("ben", "rebound", 9000);
    here.give("ada", "invisible", 9000);
    const Value& landed = here.landed(here.ada, "fireball");
    EXPECT_EQ(struck(landed), (Ids{"p-ben", "p-ada"}));
    EXPECT_TRUE(flag_of(landed["hits"].items()[0], "rebound"));
    EXPECT_LT(here.body("ada").hp, 20);
    EXPECT_FALSE(here.holds("ada", "invisible"));
}

TEST(Battle, NaturesCount) {
    const struct {
        const char *spell, *kind, *matchup;
        double times;
    } cases[] = {{"water-jet", "fire-hound", "strong", 10},
                 {"fireball", "fire-hound", "weak", 0.25},
                 {"rock-blast", "fire-hound", "", 1},
                 {"fireball", "earth-dragon", "", 1},
                 {"gale", "earth-dragon", "strong", 10}};
    for (const auto& c : cases) {
        Casters here({7, 9});
        const int hp = here.area.add(ComplexItem::creature("foe", {6, 4}, c.kind)).hp;
        const Value hit = here.landed(here.ada, c.spell)["hits"].items().at(0);
        const double damage = std::floor(*Spells::spell_of(c.spell).effect.damage * c.times);
        EXPECT_EQ(int_of(hit, "damage"), std::clamp(damage, 1.0, static_cast<double>(hp))) << c.spell;
        EXPECT_EQ(text_of(hit, "matchup"), c.matchup) << c.spell;
        EXPECT_EQ(here.area.find("foe") == nullptr, flag_of(hit, "died")) << c.spell;
    }
}

TEST(Battle, IsToldInItsOrder) {
    Casters here({5, 5});
    here.body("ben").hp = 3;
    here.cast(here.ada, "fireball-area");
    here.heard(here.ada).clear();
    here.pay();
    std::vector<std::string> told = here.heard(here.ada).types();
    std::erase(told, "area_update");
    EXPECT_EQ(told, (Ids{"cast_result", "spell_cast", "player_died", "spell_landed"}));
}

// Three shots at one whom two of them kill, and all land in one tick after a long sleep.
TEST(Battle, NobodyDiesTwice) {
    Casters here;
    here.body("ben").hp = 3;
    here.cast(here.ada, "narwhal-blast");
    here.pay();
    here.clock.advance_ms(60'000);
    here.tick();
    EXPECT_EQ(here.heard(here.ada).of("spell_landed").size(), 3U);
    EXPECT_EQ(here.heard(here.ada).of("player_died").size(), 1U);
    EXPECT_EQ(here.body("ben").hp, 0);
}
