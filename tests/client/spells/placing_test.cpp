// Spells that the player places: which spots will do, and what ends it.
#include "client/spells/spell_placing.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/spells/casting.h"
#include "client/spells/spell_news.h"
#include "scene/scene.h"

namespace {

// The player stands at (2, 2). Deep water lies at (5, 5), a door at (0, 9), and a house will stand at (7, 6). Two cells
// allow no spells: (9, 0) and (2, 6).
struct Placing : testing::Test {
    Visitor visitor{
        R"({"rules": ["cast:tower", "cast:nature", "cast:terraforming"], "portals": [{"x": 0, "y": 9, "label": "Home"}],
            "regions": [{"rect": {"x": 9, "y": 0, "w": 1, "h": 1}, "rules": []},
                        {"rect": {"x": 2, "y": 6, "w": 1, "h": 1}, "rules": []}], "houses": [{"x": 7, "y": 6}]})"};
    Scene scene;
    std::vector<std::string> words;

    void SetUp() override {
        visitor.come();
        client().scene->show_in(scene.root());
        scene.draws = false;
        client().area.grid->set_ground({5, 5}, 19);
        visitor.take_steps();
        placing().placing_changed.connect(
            [this](const std::string&, const std::string& said) { words.push_back(said); });
    }
    ClientMain& client() { return visitor.client(); }
    SpellPlacing& placing() { return *client().placing; }
    void run_ms(int ms) { visitor.run_ms(scene, ms); }
    void answer(const char* spell, bool ok = true, const char* reason = "") {
        visitor.realm.tell_client("cast_result", Value::object({{"ok", ok}, {"spellId", spell}, {"reason", reason}}));
        visitor.realm.frame();
    }
    long casts() const { return std::count(visitor.realm.heard.begin(), visitor.realm.heard.end(), "cast_spell"); }
};

TEST_F(Placing, WalksToTheSpotAndCastsOnce) {
    placing().begin_placing("fireball-tower");
    placing().pick_placing_cell({8, 2});
    EXPECT_EQ(casts(), 0);
    run_ms(2000);
    EXPECT_EQ(casts(), 1);
    EXPECT_EQ(client().me.cell, Cell(7, 2));
    EXPECT_EQ(visitor.realm.last["cast_spell"]["x"].as_int(), 8);

    answer("fireball");  // thrown just before
    EXPECT_EQ(placing().placing_spell(), "fireball-tower");
    answer("fireball-tower", false, "NO_ROOM");
    EXPECT_EQ(placing().placing_spell(), "");
    EXPECT_THAT(words,
                testing::ElementsAre("Tap where you want the Fire Tower", "Walking over to it…", "Casting…", ""));
}

TEST_F(Placing, CastsFromWhereTheSpellIsAllowed) {
    placing().begin_placing("fireball-tower");
    placing().pick_placing_cell({2, 7});
    run_ms(2500);
    EXPECT_EQ(casts(), 1);
    EXPECT_NE(client().me.cell, Cell(2, 6)) << "the area judges by where she stands, too";
}

TEST_F(Placing, SaysWhyASpotWontDo) {
    visitor.update(R"({"entityId": "ann", "x": 4, "y": 4, "layer": 0, "kind": "player"})");
    const struct {
        const char* spell;
        Cell cell;
        const char* words;
    } cases[] = {
        {"fireball-tower", {4, 4}, "Nothing can stand there — tap another spot"},
        {"fireball-tower", {2, 2}, "Nothing can stand there — tap another spot"},
        {"fireball-tower", {5, 5}, "Nothing can stand there — tap another spot"},
        {"fireball-tower", {0, 9}, "Nothing can stand there — tap another spot"},
        {"fireball-tower", {-1, 0}, "Nothing can stand there — tap another spot"},
        {"rocks", {1, 8}, "That would cut someone off from the way out — tap another spot"},
        {"fireball-tower", {1, 8}, "Walking over to it…"},
        {"fireball-tower", {7, 6}, "Nothing can stand there — tap another spot"},
        {"rocks", {9, 0}, "That kind of spell cannot be cast there — tap another spot"},
        {"frogspawn", {3, 3}, "That only goes on water — tap another spot"},
        {"narwhal", {3, 3}, "There's no deep water near enough — tap another spot"},
        {"narwhal", {5, 5}, "Walking over to it…"},
        {"grass", {5, 3}, "Nothing there would change — tap another spot"},
        {"lava", {1, 9}, "That ground must stay as it is — tap another spot"},
    };
    for (const auto& c : cases) {
        placing().begin_placing(c.spell);
        placing().pick_placing_cell(c.cell);
        EXPECT_EQ(words.back(), c.words) << c.spell << c.cell;
        placing().cancel_placing();
    }
    EXPECT_EQ(casts(), 0);
}

TEST_F(Placing, WaitsForTheLastGroundSpell) {
    client().casting->cast_spell("grass");
    answer("grass");
    placing().begin_placing("lava");
    placing().pick_placing_cell({5, 2});
    run_ms(300);
    EXPECT_EQ(casts(), 1);
    run_ms(300);
    EXPECT_EQ(casts(), 2);
}

TEST_F(Placing, EndsWithTheWayThatItNeeds) {
    placing().begin_placing("fireball-tower");
    placing().pick_placing_cell({8, 2});
    run_ms(100);
    client().controls->approach.give_up();  // as the player's own step does
    EXPECT_FALSE(placing().target());
    EXPECT_EQ(words.back(), words.front());

    placing().pick_placing_cell({3, 3});
    EXPECT_EQ(words.back(), "Casting…");
    client().drop_predictions();  // the line was lost before the answer
    EXPECT_EQ(placing().placing_spell(), "");
}

TEST_F(Placing, EndsWithTheCastersLife) {
    placing().begin_placing("fireball-tower");
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})");
    EXPECT_EQ(placing().placing_spell(), "");
}

TEST_F(Placing, EndsInIce) {
    placing().begin_placing("fireball-tower");
    visitor.update(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "statuses": [{"id": "frozen", "left": 4000}]})");
    int refused = 0;
    client().spells->cast_resolved.connect(
        [&refused](bool, const std::string&, const std::string&, const std::string&) { ++refused; });
    placing().pick_placing_cell({3, 3});
    run_ms(500);
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(placing().placing_spell(), "");
    EXPECT_EQ(casts(), 0);

    run_ms(3600);  // it has melted, though the area hasn't said so yet
    placing().begin_placing("fireball-tower");
    placing().pick_placing_cell({3, 3});
    run_ms(500);
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(casts(), 1);
}

}  // namespace
