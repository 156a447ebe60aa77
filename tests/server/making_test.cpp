// Spells that make something: where it comes to stand, and whose it is.
#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/things/kinds.h"
#include "server/casters.h"
#include "server/homes/houses.h"
#include "server/realm/world_state.h"
#include "server/spells/scrolls.h"
#include "server/things/carryables.h"
#include "server/things/ground_items.h"

namespace {

struct Makers : Casters {
    // The reason of a refusal, or what has been made where.
    std::string make(PeerId peer, std::string_view spell, Value aim = Value::object()) {
        heard(peer).clear();
        aim.set("spellId", spell);
        say(peer, "cast_spell", aim);
        if (!heard(peer).of("error").empty()) return text_of(heard(peer).last("error"), "code");
        if (heard(peer).last("cast_result").is_null()) pay();
        return outcome(peer);
    }
    std::string outcome(PeerId peer) {
        const Value& result = heard(peer).last("cast_result");
        if (!flag_of(result, "ok")) return text_of(result, "reason");
        return Text::format("%s at %d,%d", text_of(result, "entityId"), int_of(result, "x"), int_of(result, "y"));
    }
    void lay(int kw, std::initializer_list<Cell> cells) {
        for (const Cell& cell : cells) area.grid.set_ground(cell, kw);
    }
    // The area sleeps, and another one starts from what it has saved.
    std::unique_ptr<TestArea> slept() {
        Value saved = *Json::read(WorldState::save(area));
        Value ground = Value::array();
        for (const std::uint8_t kw : area.grid.ground) ground.push(kw);
        saved.set("ground", std::move(ground));
        saved.set("area", Value::object({{"width", area.grid.width}, {"height", area.grid.height}}));
        return std::make_unique<TestArea>(saved);
    }
};

constexpr std::string_view SCROLL = R"({"placements": [{"kind": "spell", "x": 5, "y": 4, "spellId": "healing"}]})";
constexpr std::string_view MARSH = R"([{"rect": {"x": 5, "y": 0, "w": 9, "h": 9}, "rules": ["cast:create-life"]}])";

Value at(int x, int y) { return Value::object({{"x", x}, {"y", y}}); }

}  // namespace

TEST(Making, NeedsRoom) {
    const struct {
        const char* spell;
        Value aim;
        const char* outcome;
        void (*given)(Makers&);
    } cases[] = {
        {"large-tree", Value::object(), "large-tree-1 at 5,4", [](Makers&) {}},
        {"large-tree", at(4, 3), "large-tree-1 at 4,3", [](Makers&) {}},
        {"large-tree", Value::object({{"x", 4}}), "BAD_PAYLOAD", [](Makers&) {}},
        {"large-tree", at(4, 2), "NOT_BESIDE", [](Makers&) {}},
        {"large-tree", at(4, 4), "NOT_BESIDE", [](Makers&) {}},
        {"large-tree", Value::object(), "NO_ROOM", [](Makers& here) { here.body("ben").grid_position = {5, 4}; }},
        {"large-tree", at(5, 4), "NO_ROOM", [](Makers& here) { here.lay(19, {{5, 4}}); }},
        {"large-tree", Value::object(), "NO_ROOM",
         [](Makers& here) { here.tell("houses_changed", Value::object({{"houses", Value::array({at(5, 3)})}})); }},
        {"rocks", Value::object(), "SCROLL",  // nobody could learn the spell any more
         [](Makers& here) { here.area.scrolls->hydrate(*Json::read(SCROLL)); }},
        {"rocks", Value::object(), "NO_ROOM",  // what can't be built up from within can't from outside
         [](Makers& here) { here.area.regions = RegionRules::parse(*Json::read(MARSH)); }},
        {"mud-monster", Value::object(), "mud-monster-1 at 5,4",  // it walks off
         [](Makers& here) { here.area.scrolls->hydrate(*Json::read(SCROLL)); }},
        {"large-tree", Value::object(), "WALLS_OFF", [](Makers& here) { here.area.grid.set_portal({6, 5}, {}); }},
        {"large-tree", Value::object(), "WALLS_OFF",  // whoever moves in there couldn't get to the door
         [](Makers& here) {
             here.tell("houses_changed", Value::object({{"houses", Value::array({at(4, 6)})}}));
             for (const Cell& cell : {Cell(4, 4), {6, 4}, {4, 5}, {6, 5}}) here.area.grid.set_walkable(cell, false);
         }},
        {"lightning-tower", Value::object(), "lightning-tower-1 at 5,4",
         [](Makers& here) { here.area.grid.set_portal({6, 5}, {}); }},  // it won't stand there for ever
        {"rocks", Value::object(), "WALLS_OFF",  // in a hollow, too: nobody could come in for its next round
         [](Makers& here) {
             here.area.config.mini_game = true;
             for (int y = 0; y < here.area.grid.height; ++y) here.area.grid.set_walkable({5, y}, y == 4);
         }},
        {"lightning-tower", Value::object(), "TOO_CLOSE",
         [](Makers& here) { here.area.add(ComplexItem::thing("den", {6, 2}, "hound-den")); }},
        {"lightning-tower", Value::object(), "lightning-tower-1 at 5,4",
         [](Makers& here) { here.area.add(ComplexItem::thing("den", {7, 2}, "hound-den")); }},
        {"narwhal", Value::object(), "NO_DEEP_WATER", [](Makers& here) { here.lay(19, {{9, 4}}); }},
        {"narwhal", Value::object(), "narwhal-1 at 8,5", [](Makers& here) { here.lay(19, {{8, 2}, {8, 5}, {9, 4}}); }},
        {"frogspawn", Value::object(), "OWN_LAND", [](Makers& here) { here.lay(7, {{5, 4}}); }},
    };
    for (const auto& c : cases) {
        Makers here;
        c.given(here);
        EXPECT_EQ(here.make(here.ada, c.spell, c.aim), c.outcome) << c.spell;
        if (std::string_view(c.outcome).find(" at ") == std::string_view::npos)
            EXPECT_EQ(here.times_asked("inventory_spend"), 0U) << "nobody pays for " << c.outcome;
    }
}

// While the director thinks, others put their things there.
TEST(Making, GivesWayToWhoWasFaster) {
    Makers here;
    here.cast(here.ada, "crumbling-outcrop");
    here.area.add(ComplexItem::thing("rock", {6, 5}, "boulder"));
    here.pay();
    EXPECT_EQ(here.outcome(here.ada), "crumbling-outcrop-1 at 5,3") << "where all of its four cells fit";
    EXPECT_FALSE(here.area.grid.is_walkable({6, 4}));

    here.body("ada").grid_position = {0, 0};
    here.area.doings["p-ada"].facing = Way::SOUTH;
    here.cast(here.ada, "large-tree");
    for (const Cell& cell : {Cell(0, 1), Cell(1, 0), Cell(1, 1), Cell(0, 2), Cell(1, 2)})
        here.area.grid.set_walkable(cell, false);
    here.pay();
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "message"),
              "The spot was taken — your ingredients are back");
    EXPECT_EQ(here.times_asked("inventory_grant"), Spells::spell_of("large-tree").ingredients.size());

    here.area.config.land_of = "ada";
    for (int i = 0; i < 25; ++i) here.area.grid.set_walkable({i % 5, i / 5}, i == 5);
    here.cast(here.ada, "crumbling-outcrop");
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "message"), "Nothing can stand there");
}

TEST(Making, KnowsWhoseEverythingIs) {
    Makers here;
    EXPECT_EQ(here.make(here.ada, "fire-hound"), "fire-hound-1 at 5,4");
    const ComplexItem* hound = here.area.find("fire-hound-1");
    EXPECT_TRUE(hound->is_pet && hound->owner_account_id == "ada");
    EXPECT_EQ(hound->hp_max, Kinds::made_row("fire-hound").hp_max);
    EXPECT_EQ(here.make(here.ada, "mud-monster", at(4, 5)), "mud-monster-2 at 4,5");
    EXPECT_TRUE(here.area.find("mud-monster-2")->is_pet);
    EXPECT_TRUE(!hound->is_pet && hound->owner_account_id == "ada") << "it drifts, and is still hers";

    EXPECT_EQ(here.make(here.ada, "fireball-tower", at(3, 4)), "tower-3 at 3,4") << "one counter for all";
    here.area.find("fire-hound-1")->is_pet = true;  // as it is saved when another one comes in a moment later
    const auto next_day = here.slept();
    const ComplexItem* tower = next_day->area.find("tower-3");
    ASSERT_TRUE(tower && tower->tower_spec);
    EXPECT_EQ(tower->tower_spec->type, "fireball");
    EXPECT_EQ(tower->hp_max, 8);
    EXPECT_TRUE(next_day->area.find("mud-monster-2")->is_pet);
    EXPECT_FALSE(next_day->area.find("fire-hound-1")->is_pet) << "one at a time";
    next_day->run_ms(static_cast<std::int64_t>(Spells::spell_of("fireball-tower").tower->life_sec.value() * 1000));
    EXPECT_TRUE(next_day->area.find("tower-3")) << "nobody is there, and nothing happens";
    next_day->join("ada");
    next_day->run_ms(1000);
    EXPECT_FALSE(next_day->area.find("tower-3")) << "its time is up";
}

TEST(Making, LastsOnALandOfOnesOwn) {
    Makers here;
    here.area.config.land_of = "ada";
    here.area.config.harm = false;  // or her creatures and her guest would fight
    here.make(here.ada, "fire-hound");
    EXPECT_FALSE(here.area.find("fire-hound-1")->is_pet) << "it lives there";
    EXPECT_EQ(here.make(here.ben, "mud-monster"), "mud-monster-2 at 7,5");
    EXPECT_TRUE(here.area.find("mud-monster-2")->is_pet) << "a guest's pet stays his";

    here.make(here.ada, "cat-basket", at(4, 5));
    here.run_ms(1900);
    EXPECT_FALSE(here.area.find("cat-4"));
    here.run_ms(1000);
    ASSERT_TRUE(here.area.find("cat-4"));
    EXPECT_EQ(here.area.find("cat-4")->owner_account_id, "ada");
    here.run_ms(120'000);
    EXPECT_FALSE(here.area.find("cat-5")) << "one cat fills a basket";

    const auto next_day = here.slept();
    next_day->area.config.land_of = "ada";
    const PeerId ada = next_day->join("ada"), ben = next_day->join("ben");
    const auto remove = [&](PeerId by, std::string_view thing) {
        next_day->say(by, "land_remove", Value::object({{"entityId", thing}}));
        const Value& result = next_day->heard(by).last("land_remove_result");
        return flag_of(result, "ok") ? "" : text_of(result, "reason");
    };
    EXPECT_EQ(remove(ben, "cat-basket-3"), "NO");
    EXPECT_EQ(remove(ada, "mud-monster-2"), "NO") << "somebody's pet";
    EXPECT_EQ(remove(ada, "p-ben"), "NO");
    EXPECT_EQ(remove(ada, "nothing"), "NOT_HERE");
    EXPECT_EQ(remove(ada, "cat-basket-3"), "");
    EXPECT_FALSE(next_day->area.find("cat-4")) << "the cat goes with its basket";
}

TEST(Making, FillsTheGroundAroundASource) {
    Makers here;
    here.make(here.ada, "large-tree");
    const auto lying = [](TestArea& in) { return in.area.ground_items->count_of(21); };
    here.run_ms(4900);
    EXPECT_EQ(lying(here), 0);
    here.run_ms(5100);
    EXPECT_EQ(lying(here), 1) << "five seconds, and the next look";
    EXPECT_TRUE(flag_of(here.heard(here.ben).last("ground_item_spawned"), "fell"));
    here.run_ms(300'000);
    EXPECT_EQ(lying(here), 5) << "no more than five around it";
    for (int x = 0; x < 16; ++x)
        for (int y = 0; y < 12; ++y)
            if (!here.area.ground_items->at({x, y}).empty()) EXPECT_EQ(chebyshev({x, y}, {5, 4}), 1);

    const auto next_day = here.slept();
    for (const Step& step : {Step{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}})
        next_day->area.ground_items->lift(Cell(5, 4) + step);
    next_day->run_ms(10'000);
    EXPECT_EQ(lying(*next_day), 1) << "it goes on after a night";
    next_day->area.remove("large-tree-1");
    next_day->run_ms(120'000);
    EXPECT_EQ(lying(*next_day), 1);
}

// It would be lost, and nothing would grow in its place as long as it counts.
TEST(Making, BuriesNothing) {
    Makers here;
    const auto lies_at = [](const TestArea& in, const Cell& cell) { return in.area.ground_items->count_at(cell, 2); };
    const std::string mushroom = here.area.ground_items->lay({5, 4}, 2, {});
    EXPECT_EQ(here.make(here.ada, "large-tree"), "large-tree-1 at 5,4");
    EXPECT_EQ(lies_at(here, {5, 4}), 0);
    EXPECT_EQ(lies_at(here, {5, 3}), 1);
    EXPECT_EQ(here.heard(here.ben).last("ground_item_spawned"),
              Value::object({{"id", mushroom}, {"kw", 2}, {"x", 5}, {"y", 3}, {"layer", 0}, {"from", at(5, 4)}}));
    here.area.carryables->stand("7", "chest", {5, 3}, Way::SOUTH);
    EXPECT_EQ(lies_at(here, {5, 3}), 0) << "under a chest it is lost as well";
    EXPECT_EQ(here.area.ground_items->count_of(2), 1);
}
