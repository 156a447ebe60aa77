// From the press of a spell to the area, or to the words that say why not.
#include "screens/shell/cast_path.h"

#include "client/area/footing.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/spells/spell_placing.h"
#include "engine/ui/screen_fixture.h"
#include "rules/spells/spells.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"

namespace {

struct CastPaths : ScreenTest {
    CastPaths() {
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
        std::vector<std::string> all;
        for (const SpellRow& spell : Spells::all()) all.push_back(spell.id);
        state.set_spells(all);
        path.emplace(visitor.client(), state, hud);
    }
    void fill_bag(int count) {
        for (int kw = 1; kw <= 64; ++kw) state.set_inventory_one(kw, count);
    }
    long sent() const { return std::count(visitor.realm.heard.begin(), visitor.realm.heard.end(), "cast_spell"); }
    std::string said() const { return hud.toast.first<Label>()->text(); }

    Visitor visitor{R"({"rules": ["cast:tower", "cast:transform"]})"};
    PlayerState state;
    Hud& hud = layer.make<Hud>(&state);
    std::optional<CastPath> path;
};

TEST_F(CastPaths, RefuseAtOnceWhatTheAreaWould) {
    const struct {
        const char* spell;
        int bag;
        const char* says;  // nothing: it goes on
        bool is_placed;
    } cases[] = {
        {"fireball", 0, "You don't have the ingredients", false},
        {"grass", 9, "That kind of spell cannot be cast here", false},
        {"frogspawn", 9, "That only takes root in a land of your own", false},
        {"fireball", 9, nullptr, false},
        {"become-cat", 9, nullptr, false},
        {"become-yourself", 9, "You are yourself already", false},
        {"fireball-tower", 9, nullptr, true},
    };
    for (const auto& c : cases) {
        fill_bag(c.bag);
        const long before = sent();
        path->cast_pressed(c.spell);
        visitor.realm.frame();
        if (c.says) EXPECT_EQ(said(), c.says) << c.spell;
        EXPECT_EQ(sent() - before, !c.says && !c.is_placed) << c.spell;
        EXPECT_EQ(visitor.client().placing->placing_spell(), c.is_placed ? c.spell : "") << c.spell;
    }
    path->cast_pressed("fireball-tower");  // a second press puts it away
    EXPECT_EQ(visitor.client().placing->placing_spell(), "");
}

TEST_F(CastPaths, EndWithEscape) {
    visitor.client().controls->listen_to(screen);
    fill_bag(9);
    path->cast_pressed("fireball-tower");
    key(Key::ESCAPE);
    EXPECT_EQ(visitor.client().placing->placing_spell(), "");
}

TEST_F(CastPaths, TakeNothingForTheShapeThatOneHas) {
    fill_bag(9);
    visitor.hear("cast_result", R"({"ok": true, "spellId": "become-cat", "form": "cat"})");
    path->cast_pressed("become-cat");
    EXPECT_EQ(sent(), 0);
    EXPECT_EQ(said(), "You have that shape already");
    for (const char* const other : {"become-frog", "become-yourself"}) path->cast_pressed(other);
    visitor.realm.frame();
    EXPECT_EQ(sent(), 2);
}

// In the water the bar is away, but the book is not.
TEST_F(CastPaths, SayThatNobodyCastsWhileSwimming) {
    fill_bag(9);
    visitor.client().footing->swims = true;
    for (const char* const spell : {"fireball", "fireball-tower"}) {
        hud.toast.first<Label>()->set_text("");
        path->cast_pressed(spell);
        EXPECT_EQ(said(), "Not while you're swimming") << spell;
    }
    EXPECT_EQ(sent(), 0);
}

TEST_F(CastPaths, BeginNowhereWhileDead) {
    visitor.client().me.is_dead = true;
    path->cast_pressed("fireball");  // for which there is nothing in the bag
    EXPECT_EQ(said(), "");
}

}  // namespace
