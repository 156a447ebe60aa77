// Creatures that live by themselves, as players meet them.
#include <gmock/gmock.h>

#include "core/json.h"
#include "rules/things/kinds.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/belonging.h"
#include "server/creatures/creatures.h"
#include "server/creatures/kind_targets.h"
#include "server/door/player_channel.h"
#include "server/player.h"
#include "server/spells/body_statuses.h"
#include "server/things/ground_items.h"

namespace {

// Twenty cells by twelve of plain ground, so x runs from 0 to 19 and y from 0 to 11.
constexpr std::initializer_list<std::string_view> FIELD = {
    "....................", "....................", "....................", "....................",
    "....................", "....................", "....................", "....................",
    "....................", "....................", "....................", "...................."};

// An open field with ada on it. Whatever a test adds starts on the cell it names, so the distances
// below can be worked out from the cells.
struct Wilds : Meadow {
    explicit Wilds(const Cell& ada_at = {10, 5}) : Meadow(FIELD, ada_at) {}

    ComplexItem& add(std::string_view kind, const Cell& cell) {
        return area.add(ComplexItem::creature(area.free_id(kind), cell, std::string(kind)));
    }
    // Sets the den on the cell itself and the creature one cell north of it: a den at {9, 6} puts
    // its hound at {9, 5}. What comes back is the creature, not the den.
    ComplexItem& let_out(std::string_view kind, const Cell& cell, std::string_view den) {
        const ComplexItem& from = area.add(ComplexItem::thing(area.free_id(den), cell, std::string(den)));
        ComplexItem& creature = add(kind, cell + Step{0, -1});
        area.beginnings->let_out(creature, from);
        return creature;
    }
    // A diagonal step counts as one, so 1 means next to her on any side, corners included.
    int away(const ComplexItem& creature) { return chebyshev(creature.grid_position, cell()); }
    // Lets time go by in stretches of at most 30 seconds and has ada speak before each, so that
    // her line isn't silent for longer: 75 seconds become 30, 30 and 15.
    void pass_sec(int seconds) {
        for (; seconds > 0; seconds -= 30) {
            say(ada, "ping");
            run_ms(1000 * std::min(30, seconds));
        }
    }
};

}  // namespace

TEST(Creatures, ProwlersHuntWhoComesNear) {
    Wilds wilds({4, 6});
    // Enough that bites show without killing her.
    wilds.body("ada").hp = wilds.body("ada").hp_max = 1000;
    const ComplexItem& hound = wilds.let_out("fire-hound", {9, 6}, "hound-den");
    wilds.run_ms(4000);
    EXPECT_EQ(wilds.away(hound), 1);
    EXPECT_LT(wilds.body("ada").hp, 1000);
    // Twenty seconds outlast the six that follow. The first of those lets a bite that is already
    // under way land before her health is read.
    wilds.area.statuses->give(wilds.body("ada"), {Statuses::INVISIBLE, 20'000});
    wilds.run_ms(1000);
    const int hp = wilds.body("ada").hp;
    wilds.run_ms(5000);
    // Not an exact match, since she may mend in the meantime.
    EXPECT_GE(wilds.body("ada").hp, hp) << "who can't be seen isn't hunted";
}

// Whoever goes on with the game sees nothing yet.
TEST(Creatures, WaitUntilWhoComesBackHasDoneSomething) {
    // The first case shows that the hound holds back for 9.5 seconds if she does nothing, and that
    // it bites within 13 all the same. The others are bitten within 3 + 3.5 = 6.5 seconds, well
    // inside that time, so it must be the deed that ended the wait.
    const struct {
        const char* deed;
        int until_ms;
    } cases[] = {{"", 9500}, {"move_intent", 3000}, {"cast_spell", 3000}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.deed);
        Wilds wilds({4, 6});
        wilds.body("ada").hp = wilds.body("ada").hp_max = 1000;
        ComplexItem& hound = wilds.let_out("fire-hound", {6, 7}, "hound-den");
        hound.hp = hound.hp_max = 1000;  // she strikes back
        wilds.run_ms(3000);
        wilds.hang_up(wilds.ada);
        wilds.run_ms(3000);
        // Coming back gives her another peer id, and what she says later has to go out under the
        // new one.
        wilds.ada = wilds.join("ada");
        const int hp = wilds.body("ada").hp;
        // Right beside her cell, so that nothing but the wait keeps it from biting.
        hound.grid_position = {5, 6};
        // Back to its full 1000, so that a single blow of hers during the wait would show.
        hound.hp = 1000;
        wilds.run_ms(c.until_ms);
        EXPECT_GE(wilds.body("ada").hp, hp);
        EXPECT_EQ(hound.hp, 1000) << "she does nothing, either";
        // North and back south leaves her where she was, next to the cell that the hound is put on
        // below. The deed is compared as a std::string because two char pointers would compare
        // addresses, not letters.
        if (c.deed == std::string("move_intent")) wilds.step("north"), wilds.step("south");
        if (c.deed == std::string("cast_spell")) {
            // The spell has to be in her account before she casts it.
            wilds.area.channel->peers.find(wilds.ada)->account.learn("health");
            wilds.say(wilds.ada, "cast_spell", Value::object({{"spellId", "health"}}));
        }
        hound.grid_position = {5, 6};  // from wherever it roams
        wilds.run_ms(3500);
        EXPECT_LT(wilds.body("ada").hp, hp);
    }

    // Ada stands twelve cells from the hound here, so that it is left to ben, who appears right
    // beside it.
    Wilds wilds({18, 10});
    wilds.let_out("fire-hound", {6, 7}, "hound-den");
    ComplexItem ben = ComplexItem::player("p-ben", "ben", {6, 5});
    ben.hp = ben.hp_max = 1000;
    // His body arrives from elsewhere before he joins, which is what sets him apart from somebody
    // who comes back. He is bitten within 3 seconds, when ada above would still have been left
    // alone.
    wilds.tell("hydrate_entity", Value::object({{"entity", ben.to_dict()}}));
    wilds.join("ben");
    wilds.run_ms(3000);
    EXPECT_LT(wilds.body("ben").hp, 1000) << "who comes through a door has seen where it leads";
}

// Three distances matter: at ten cells the dragon stays where it was placed, at seven it comes for
// her, and once it has lost her it returns to within two cells of its place.
TEST(Creatures, GuardsTurnBackAtTheirLeashAndGetHome) {
    Wilds wilds({12, 6});
    wilds.body("ada").hp = wilds.body("ada").hp_max = 1000;
    ComplexItem& dragon = wilds.add("earth-dragon", {2, 6});
    wilds.area.beginnings->place(dragon);
    wilds.run_ms(3000);
    EXPECT_EQ(dragon.grid_position, Cell(2, 6)) << "she is too far away to be noticed";
    wilds.body("ada").grid_position = {9, 6};
    wilds.run_ms(5000);
    EXPECT_FALSE(wilds.heard(wilds.ada).of("bolt").empty()) << "it breathes on her";
    EXPECT_EQ(wilds.away(dragon), 1);
    // Low enough that mending shows: it has to gain more than ten points in the 25 seconds below.
    dragon.hp = 50;
    // Lasts longer than those 25 seconds, so that she can't draw it out again before it is home.
    wilds.area.statuses->give(wilds.body("ada"), {Statuses::INVISIBLE, 60'000});
    wilds.run_ms(25'000);
    EXPECT_LE(chebyshev(dragon.grid_position, {2, 6}), 2);
    EXPECT_GT(dragon.hp, 60) << "left alone, it mends";
}

// One owner throughout: first the ram follows her, then it fights for her, then it spares her kin,
// and at last it is replaced by a cat.
TEST(Creatures, PetsFollowAndFightBesideTheirOwner) {
    Wilds wilds;
    ComplexItem& ram = wilds.add("ram", {2, 2});
    Belonging::give(wilds.area, ram, "ada");
    wilds.run_ms(6000);
    EXPECT_LE(wilds.away(ram), 2);
    // Four cells from ada, who stands still at {10, 5}. The ram has to leave her side to get next
    // to it.
    const ComplexItem& hound = wilds.add("fire-hound", {14, 5});
    wilds.run_ms(3000);
    EXPECT_EQ(chebyshev(ram.grid_position, hound.grid_position), 1);
    EXPECT_LT(hound.hp, hound.hp_max);

    // In this shape she counts as kin to the lone-hound as well, though that is another kind. A
    // ram that stays within two cells of her hasn't gone to it, as it is four away.
    wilds.body("ada").set_form("fire-hound");
    wilds.add("lone-hound", {14, 5});
    wilds.run_ms(3000);
    EXPECT_LE(wilds.away(ram), 2) << "kin are left alone";
    wilds.body("ada").set_form("");

    ComplexItem& cat = wilds.add("cat", {2, 2});
    Belonging::give(wilds.area, cat, "ada");
    EXPECT_FALSE(ram.is_pet) << "one at a time";
    // Taken while the ram is still there: once the area drops it, the reference leads nowhere, so
    // the loop looks it up by its id.
    const EntityId id = ram.id;
    // Up to 40 times 30 seconds, twenty minutes in all, and it stops as soon as the ram is gone.
    for (int i = 0; i < 40 && wilds.area.find(id); ++i) wilds.pass_sec(30);
    EXPECT_EQ(wilds.area.find(id), nullptr) << "who follows nobody walks off the edge in time";
    EXPECT_EQ(text_of(wilds.heard(wilds.ada).last("entity_fell"), "entityId"), id);
}

// The cat begins four rows below its owner, with a cliff or a wall between them. Over the ramp at
// {9, 2} it is at least twelve steps to her cell, so walking straight at her would not do.
TEST(Creatures, PetsFindTheWayRound) {
    const std::initializer_list<std::string_view> grounds[] = {
        {"++++++++++++", "++++++++++++", "........./..", "............", "............"},  // up a ramp
        {"............", ".##########.", ".##########.", "............", "............"},
        {".D..........", "............", ".##########.", "............", "............"},  // past a door
        {"............", ".D..........", ".##########.", "............", "............"},
    };
    // The last two grounds have a door within two cells of her, where a pet that has caught up
    // might well come to rest.
    for (const auto& rows : grounds) {
        Meadow here(rows, {3, 0});
        ComplexItem& cat = here.area.add(ComplexItem::creature("cat", {3, 4}, "cat"));
        Belonging::give(here.area, cat, "ada");
        here.run_ms(8000);
        EXPECT_LE(chebyshev(cat.grid_position, here.cell()), 2);
        EXPECT_FALSE(here.area.grid.is_portal(cat.grid_position)) << "a large one would bar it";
        EXPECT_EQ(here.area.flow_fields.target_ids().size(), 0U) << "who is there seeks no way";
    }
}

// Their owner stands above them on a cliff, with a foe near her: one that it gets to, and one that nobody does.
TEST(Creatures, PetsFindTheWayRoundToAFoe) {
    // Both foes are three cells from her. The one at {6, 0} stands on open high ground, while the
    // one at {0, 0} is walled in by the three cells around its corner.
    for (const Cell& at : {Cell(6, 0), Cell(0, 0)}) {
        Meadow here({"+#++++++++++", "##++++++++++", "........./..", "............", "............"}, {3, 0});
        ComplexItem& ram = here.area.add(ComplexItem::creature("ram", {3, 4}, "ram"));
        ComplexItem& hound = here.area.add(ComplexItem::creature("hound", at, "fire-hound"));
        hound.hp = hound.hp_max = 1000;
        Belonging::give(here.area, ram, "ada");
        here.run_ms(10'000);
        // A foe within reach must be hurt. For the other, the ram must not get stuck on the way
        // but come to its owner.
        if (at.x == 6)
            EXPECT_LT(hound.hp, hound.hp_max);
        else
            EXPECT_LE(chebyshev(ram.grid_position, here.cell()), 2);
    }
}

TEST(Creatures, BroodsWalkToWhatTheyAreSentAfterAndBreakThroughWalls) {
    Wilds wilds({1, 1});
    wilds.area.config.mini_game = true;
    const ComplexItem& tree = wilds.area.add(ComplexItem::thing("tree", {15, 5}, "grove-tree"));
    KindTargets::keep(wilds.area);
    ComplexItem& golem = wilds.let_out("stone-golem", {4, 6}, "spawn-point");
    // A whole column of these, from edge to edge, lies between the golem at {4, 5} and the tree.
    // It has to walk across them, as there is no way round.
    for (int y = 0; y < 12; ++y) wilds.area.add(ComplexItem::thing("way-" + std::to_string(y), {7, y}, "land-portal"));
    wilds.run_ms(12'000);
    EXPECT_LE(chebyshev(golem.grid_position, tree.grid_position), 2);
    EXPECT_LT(tree.hp, tree.hp_max);

    // Back to where it began, to walk the same way again, now with a wall in it.
    golem.grid_position = {4, 5};
    // One on each of the twelve rows, so that the only way to the tree is through.
    for (int y = 0; y < 12; ++y)
        wilds.area.add(ComplexItem::thing("wall-" + std::to_string(y), {8, y}, "blocking-tower"));
    wilds.run_ms(20'000);
    // Which tower it goes for doesn't matter, so every damaged one is counted.
    int hurt = 0;
    for (const auto& [id, thing] : wilds.area.entities)
        hurt += thing.kind == "blocking-tower" && thing.hp < thing.hp_max;
    EXPECT_GT(hurt, 0);
}

// The saved creature names no den, only its kind and cell. What it does after waking has to be
// found again from what stands in the area, which is why a hound beside a pigeon-roost stays where
// it is.
TEST(Creatures, BroodsGoOnAfterTheirAreaHasSlept) {
    const struct {
        const char *brood, *den;
        bool walks;
    } cases[] = {
        {"fire-hound", "hound-den", true},      // prowls
        {"stone-golem", "spawn-point", true},   // goes for the tree
        {"pigeon", "pigeon-roost", true},       // flies
        {"fire-hound", "pigeon-roost", false},  // nobody's here
    };
    for (const auto& c : cases) {
        const auto object = [](const char* kind, int x) {
            return Value::object({{"kind", "object"}, {"objectKind", kind}, {"x", x}, {"y", 9}});
        };
        TestArea area(Value::object(
            {{"area", Value::object({{"width", 20}, {"height", 12}})},
             {"placements", Value::array({object(c.den, 3), object("grove-tree", 16)})},
             {"entities",
              Value::array({Value::object({{"entityId", "wild-1"}, {"kind", c.brood}, {"x", 5}, {"y", 5}})})}}));
        area.join("ada");
        // Fourteen cells from the creature and unable to hurt it, so that she neither draws it nor
        // kills it.
        area.body("ada").grid_position = {19, 0};
        area.body("ada").attack = 0;
        bool walked = false;
        for (int i = 0; i < 50; ++i) {
            area.run_ms(500);
            // Asserted, not merely expected, because the next line uses what is found.
            ASSERT_TRUE(area.area.find("wild-1"));
            // Looked at every half second for 25 seconds: a pigeon that flew off and came back
            // would seem not to have moved if only the end were checked.
            walked |= area.area.find("wild-1")->grid_position != Cell(5, 5);
        }
        EXPECT_EQ(walked, c.walks) << c.brood << " of a " << c.den;
    }
}

TEST(Creatures, InPeaceNobodyHuntsOverAnyDistance) {
    // Declared before the field, so that these kinds hold before the area is built and until after
    // it is gone.
    const Kinds::Instead kinds(*Json::read(R"({"kinds": {
        "player": {"family": "creature", "hpMax": 10},
        "wolf": {"family": "creature", "speed": 4, "hpMax": 5}}})"));
    Wilds wilds;
    ComplexItem &first = wilds.add("wolf", {1, 1}), &second = wilds.add("wolf", {2, 1});
    wilds.area.beginnings->place(first);
    wilds.area.beginnings->place(second);
    wilds.run_ms(5000);
    EXPECT_EQ(first.grid_position, Cell(1, 1));
    // Two wolves were placed, yet the log mentions it once.
    EXPECT_EQ(
        std::ranges::count_if(wilds.log, [](const std::string& line) { return line.find("would hunt") != line.npos; }),
        1);
    wilds.area.config.mini_game = true;
    // Placed again after the switch. The wolf now crosses the nine cells to ada, with nothing else
    // changed.
    wilds.area.beginnings->place(first);
    wilds.run_ms(5000);
    EXPECT_LE(wilds.away(first), 1);
}

// Ada is nine cells from both wolves and ben is eight, so if each took the nearest, both would go
// to ben. One has to end up next to her, and the other farther from her than the nine it began
// with.
TEST(Creatures, HuntersShareOutTheirPrey) {
    const Kinds::Instead kinds(*Json::read(R"({"kinds": {
        "player": {"family": "creature", "hpMax": 100},
        "wolf": {"family": "creature", "speed": 4, "hpMax": 5}}})"));
    Wilds wilds({1, 5});
    wilds.join_at("ben", {18, 5});
    wilds.area.config.mini_game = true;
    ComplexItem &first = wilds.add("wolf", {10, 4}), &second = wilds.add("wolf", {10, 7});
    wilds.area.beginnings->place(first);
    wilds.area.beginnings->place(second);
    wilds.run_ms(5000);
    EXPECT_EQ(std::min(wilds.away(first), wilds.away(second)), 1);
    EXPECT_GT(std::max(wilds.away(first), wilds.away(second)), 10);
}

TEST(Creatures, FliersComeHomeToTheirRoostAndLoseFeathers) {
    Wilds wilds;
    const ComplexItem& pigeon = wilds.let_out("pigeon", {10, 6}, "pigeon-roost");
    int at_home = 0;
    std::set<std::pair<int, int>> seen;
    // Ten minutes, looked at once a second, with a word from ada every 30 seconds.
    for (int sec = 0; sec < 600; ++sec) {
        if (sec % 30 == 0) wilds.say(wilds.ada, "ping");
        wilds.run_ms(1000);
        at_home += chebyshev(pigeon.grid_position, {10, 6}) == 1;
        seen.emplace(pigeon.grid_position.x, pigeon.grid_position.y);
    }
    // More than a quarter of the time beside the roost, yet on more than 40 of the 240 cells: it
    // neither stays at home nor stays away.
    EXPECT_GT(at_home, 150);
    EXPECT_GT(seen.size(), 40U);
    EXPECT_GT(wilds.area.ground_items->count_of(44), 2);
}

// Follows one goat out and back. Until the director acknowledges a snapshot, the crossing is told
// again and the goat isn't let in, so that it can't be in two places.
TEST(Creatures, TheHerdGoesThroughItsDoorOnce) {
    Value saved = *Json::read(R"({
        "area": {"slug": "village-of-tev", "width": 20, "height": 12, "rules": []},
        "portals": [{"x": 18, "y": 5, "destAreaId": "wilds-1", "destX": 3, "destY": 4}],
        "doorSlugs": {"wilds-1": "ember-wilds"},
        "roamers": [{"id": "village-of-tev/goat@4,4", "kind": "goat", "x": 4, "y": 4}]})");
    // These have to be in place before the area is built, since the goat is there from the start.
    // Its ranges include ember-wilds, the slug of the area behind the door, and short pauses make
    // it cross soon.
    const Kinds::Instead kinds(*Json::read(R"({"kinds": {
        "player": {"family": "creature", "hpMax": 10},
        "goat": {"family": "creature", "speed": 10, "roams": {"hop": [3, 8], "pauseSec": 0.1, "crossOneIn": 2},
                 "ranges": ["village-of-tev", "ember-wilds"]}}})"));
    TestArea area(saved);
    ASSERT_TRUE(area.area.find("roam-village-of-tev/goat@4,4"));
    const PeerId ada = area.join("ada");
    for (int i = 0; i < 40 && area.asked().of("roamer_crossed").empty(); ++i) {
        area.say(ada, "ping");
        area.run_ms(10'000);
    }
    ASSERT_EQ(area.asked().of("roamer_crossed").size(), 1U);
    EXPECT_EQ(text_of(area.asked().last("roamer_crossed"), "destAreaId"), "wilds-1");
    EXPECT_EQ(area.area.find("roam-village-of-tev/goat@4,4"), nullptr);
    // The crossing was told once and not acknowledged, so the new line to the director hears it a
    // second time.
    area.lose_director();
    area.regain_director();
    EXPECT_EQ(area.asked().of("roamer_crossed").size(), 2U) << "nobody has said that it was heard";

    const Value back = Value::object({{"roamer", *Json::read(R"({"id": "village-of-tev/goat@4,4", "kind": "goat",
                                                                  "x": 18, "y": 5})")}});
    // An arrival that comes too early is turned away, and the crossing is told a third time.
    area.tell("roamer_arrive", back);
    area.tick();
    EXPECT_EQ(area.area.find("roam-village-of-tev/goat@4,4"), nullptr) << "the realm had not heard yet that it left";
    EXPECT_EQ(area.asked().of("roamer_crossed").size(), 3U);

    // The acknowledgement must carry the number of the latest snapshot. From then on the same
    // arrival is accepted.
    area.tell("area_snapshot_ack", Value::object({{"seq", area.asked().last("area_snapshot")["seq"]}}));
    area.tell("roamer_arrive", back);
    area.tell("roamer_arrive", back);
    area.tick();
    const ComplexItem* goat = area.area.find("roam-village-of-tev/goat@4,4");
    ASSERT_TRUE(goat);
    EXPECT_LE(chebyshev(goat->grid_position, {18, 5}), 2);
}

// Five areas of ten minutes each are added up, because one alone might leave a half nearly bare by
// chance.
TEST(Creatures, TheGroundGivesItsElementsAllOverIt) {
    Value saved = *Json::read(R"({"area": {"width": 30, "height": 30, "rules": []}})");
    Value ground = Value::array();
    for (int i = 0; i < 900; ++i) ground.push(2);
    saved.set("ground", ground);
    int north = 0, south = 0;
    for (int round = 0; round < 5; ++round) {
        TestArea area(saved);
        const PeerId ada = area.join("ada");
        for (int i = 0; i < 20; ++i) {
            area.say(ada, "ping");
            area.run_ms(30'000);
        }
        // Counts cells with something on them, not the things themselves. Rows 0 to 14 are north
        // and 15 to 29 are south.
        for (const auto& [cell, pile] : area.area.ground_items->piles()) ++(cell.y < 15 ? north : south);
    }
    EXPECT_GT(north, 10);
    EXPECT_GT(south, 10);
}
