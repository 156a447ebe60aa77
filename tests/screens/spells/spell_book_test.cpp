// The spell book, as hands use it.
#include "screens/spells/spell_book.h"

#include <gmock/gmock.h>

#include "client/theme/element_db.h"
#include "core/files.h"
#include "engine/ui/screen_fixture.h"
#include "own_folder.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "screens/forms/tev_forms.h"
#include "screens/player_state.h"
#include "screens/spells/spell_fill_chooser.h"
#include "screens/spells/tile_grid.h"

TEST(TileGrid, ShowsIngredientsInFewRows) {
    constexpr float INNER = 363, ANY = TileGrid::UNBOUNDED;
    const struct {
        int count;
        float width, height, least;
        int rows;
        glm::vec2 tile;
    } cases[] = {
        {5, INNER, ANY, 60, 1, {70, 88}}, {4, INNER, ANY, 60, 1, {72, 88}},
        {6, INNER, ANY, 58, 1, {58, 88}}, {6, INNER, ANY, 60, 2, {72, 88}},  // too narrow for one
        {5, INNER, 60, 60, 1, {70, 60}},  {5, 100, 60, 60, 5, {60, 56}},     // they stand out
    };
    for (const auto& c : cases) {
        const TileGrid grid = TileGrid::of(c.count, {c.width, c.height}, c.least, 36);
        EXPECT_EQ(grid.rows, c.rows) << c.count << ' ' << c.width;
        EXPECT_EQ(grid.tile, c.tile) << c.count << ' ' << c.width;
    }
    EXPECT_EQ(FittedNames::fit_name("Thunderstone", 40, 11), "Thunder- stone");
    EXPECT_EQ(FittedNames::fit_name("Thunderstone", 200, 11), "Thunderstone");
}

namespace {

struct BookOfSpells : ScreenTest {
    BookOfSpells() {
        Content::load();
        PlayerFiles::set_root(own_folder("spell-book"));
        place.remember({});
        state.set_spells({"shield", "fireball", "fireball-homing", "freeze", "lightning-tower"});
        state.set_spell_bar({"fireball", "freeze"}, true);
        SpellFills fills;
        fills.places[4] = {{30, 22}, 30};
        state.set_spell_fills("fireball", fills);
        open();
    }

    ~BookOfSpells() override { book->free_now(); }

    void open() {
        if (book) book->free_now();
        book = &layer.make<SpellBook>(state, place, [] { return SpellBookRules::Place{"Tev", {}, {}}; });
        book->bar_change_requested.connect([this](const SpellBarRules::Bar& bar) { asked.push_back(bar); });
        book->ingredient_requested.connect([this](int kw, const glm::vec2&) { elements.push_back(kw); });
        book->cast_requested.connect([this](const std::string& spell) { casts.push_back(spell); });
        frame();
    }

    glm::vec2 slot(int which) const { return book->desk.slot_rect(which).centre(); }
    glm::vec2 on_page() const { return book->card.words().screen_rect().centre(); }
    void carry(const glm::vec2& from, const glm::vec2& to, bool by_finger) {
        using enum InputEvent::Type;
        by_finger ? down(from) : pointer(POINTER_DOWN, from);
        by_finger ? move((from + to) / 2.0f) : pointer(POINTER_MOVE, (from + to) / 2.0f);
        by_finger ? move(to) : pointer(POINTER_MOVE, to);
        by_finger ? up(to) : pointer(POINTER_UP, to);
        frame();
    }

    PlayerState state;
    SpellBookPlace place;
    SpellBook* book = nullptr;
    std::vector<SpellBarRules::Bar> asked;
    std::vector<int> elements;
    std::vector<std::string> casts;
};

TEST_F(BookOfSpells, LeavesTheCastButtonBesideAllThatIsSaid) {
    state.mark_brewed("shield");
    for (const bool is_free : {false, true}) {
        state.set_free_casting(is_free);
        SpellCard& card = layer.make<SpellCard>();
        card.cast_room = SpellBook::CAST_SIZE;
        card.set_spell("shield", &state);
        card.walk([&](Node& node) {
            const auto* const words = dynamic_cast<Label*>(&node);
            if (words) EXPECT_FALSE(words->screen_rect().meets(card.cast_rect())) << words->text();
            return true;
        });
    }
}

TEST_F(BookOfSpells, KeepsEveryNameOnItsTile) {
    SpellCard& card = layer.make<SpellCard>();
    for (const SpellRow& spell : Spells::all())
        for (const SpellWild& wild : spell.wild)
            for (const Element* const element : ElementDB::grid_elements()) {
                SpellFills fills;
                fills.places[wild.at] = {{element->kw, element->kw % 64 + 1}, element->kw};
                state.set_spells({spell.id});
                state.set_spell_fills(spell.id, fills);
                card.set_spell(spell.id, &state);
                frame();
                for (const IngredientTile* const tile : card.tiles())
                    EXPECT_LE(tile->first<Label>()->line_count(), 2u)
                        << spell.id << ": " << tile->first<Label>()->text();
            }
}

TEST_F(BookOfSpells, ArrangesTheBarByDragging) {
    const glm::vec2 below_finger(0, BarDesk::GHOST_LIFT), nowhere(300, 380);
    const struct {
        glm::vec2 from, to;
        bool by_finger;
        std::vector<SpellBarRules::Bar> asked;
    } cases[] = {
        {on_page(), slot(2), false, {{"", "freeze", "fireball"}}},
        {on_page(), slot(2) + below_finger, true, {{"", "freeze", "fireball"}}},
        {on_page(), slot(1), false, {{"freeze", "fireball"}}},
        {on_page(), slot(0), false, {}},
        {on_page(), nowhere, true, {}},
        {slot(0), slot(1) + below_finger, true, {{"freeze", "fireball"}}},
        {slot(0), nowhere, false, {{"", "freeze"}}},
        {slot(5), slot(0), false, {}},
    };
    ASSERT_EQ(book->open_spell(), "fireball");
    for (const auto& c : cases) {
        carry(c.from, c.to, c.by_finger);
        EXPECT_EQ(std::exchange(asked, {}), c.asked) << c.from.x << ' ' << c.to.x << ' ' << c.by_finger;
    }
    tap(slot(1));
    EXPECT_EQ(book->open_spell(), "freeze");
    tap(book->card.tile_rect(1).centre());
    EXPECT_EQ(elements, std::vector{Spells::spell_of("freeze").ingredients.front()});
    EXPECT_TRUE(asked.empty());
}

TEST_F(BookOfSpells, KeepsWhatIsCarriedWhileTheBagChanges) {
    const glm::vec2 to = slot(9) + glm::vec2(0, BarDesk::GHOST_LIFT);
    down(on_page());
    move(on_page() + glm::vec2(30, 0));
    state.set_inventory_one(30, 7);
    frame();
    EXPECT_TRUE(book->desk.carries_from_page());
    EXPECT_LT(book->card.sign().opacity(), 1);
    move(to);
    up(to);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0][9], "fireball");
    EXPECT_EQ(book->card.sign().opacity(), 1);
}

TEST_F(BookOfSpells, PutsAnotherIngredientIntoASpell) {
    std::vector<int> wanted;
    state.spell_fill_requested.connect([&wanted](const std::string&, int, int kw) { wanted.push_back(kw); });
    const auto open_it = [this] {
        tap(book->card.tile_rect(4).centre());
        frame();
        return book->chooser();
    };
    SpellFillChooser* chooser = open_it();
    ASSERT_TRUE(chooser);  // the finger that opened it has closed nothing
    EXPECT_EQ(chooser->tiles().size(), 2u);
    tap({4, 4});
    frame();
    EXPECT_FALSE(book->chooser());

    chooser = open_it();
    ASSERT_TRUE(chooser);
    click(chooser->tiles().at(22)->screen_rect().centre());
    frame();
    EXPECT_FALSE(book->chooser());
    EXPECT_EQ(wanted, std::vector{22});
    EXPECT_EQ(book->card.tiles()[3]->kw, 30);  // until the area has answered
    SpellFills fills = state.fills_of("fireball");
    fills.places[4].use = 22;
    state.set_spell_fills("fireball", fills);
    EXPECT_EQ(book->card.tiles()[3]->kw, 22);
}

TEST_F(BookOfSpells, OffersEveryIngredientHoweverTheScreenIsHeld) {
    SpellFills fills;
    for (const Element* const element : ElementDB::grid_elements())
        if (!element->placeholder) fills.places[4].known.push_back(element->kw);
    const int last = fills.places[4].use = fills.places[4].known.back();
    state.set_spell_fills("fireball", fills);
    const SpellFillChooser& chooser = SpellFillChooser::open(layer, state, "fireball", 4, {});
    for (const glm::ivec2& held : {glm::ivec2(844, 390), {390, 844}, {768, 1024}, {1280, 800}}) {
        scene.root().set_size(held.x, held.y);
        frame();
        const Rect box = chooser.box().screen_rect(), clear = Rect{{0, 0}, screen.size()}.grown(-15);
        EXPECT_TRUE(clear.holds(box.at) && clear.holds(box.end())) << box << " at a height of " << held.y;
        EXPECT_TRUE(box.holds(chooser.tiles().at(last)->screen_rect().centre())) << "it is out of reach";
    }
}

TEST_F(BookOfSpells, CastsWhetherTheBagPaysOrNot) {
    const auto press = [this] { click(book->cast_button.screen_rect().centre()); };
    EXPECT_FALSE(TevForms::cast_ready(&book->cast_button));
    press();
    for (const auto& [kw, count] : Spells::needs_of("fireball")) state.set_inventory_one(kw, count);
    EXPECT_TRUE(TevForms::cast_ready(&book->cast_button));
    press();
    EXPECT_THAT(casts, testing::ElementsAre("fireball", "fireball"));
    book->explain("attack");
    EXPECT_FALSE(book->cast_button.visible());
    book->show_circle();
    EXPECT_FALSE(book->cast_button.visible());
    book->choose("fireball");
    EXPECT_TRUE(book->cast_button.visible());
    EXPECT_TRUE(asked.empty());
}

TEST_F(BookOfSpells, OpensWhereItWasLeft) {
    book->choose("lightning-tower");
    book->contents.chapter_pressed("attack");  // folds it
    open();
    EXPECT_EQ(book->open_spell(), "lightning-tower");
    EXPECT_EQ(place.place().folded, SpellBookRules::Folded{"attack"});
    EXPECT_EQ(SpellBookPlace().place(), place.place());  // after the next start

    state.set_spells({"freeze"});
    EXPECT_EQ(book->open_spell(), "freeze");
    EXPECT_EQ(SpellBookPlace::decode("not json {"), SpellBookPlace::Place());
    EXPECT_EQ(SpellBookPlace::decode(R"({"open": 3, "folded": "x", "scroll": -3})"), SpellBookPlace::Place());
}

TEST_F(BookOfSpells, RemembersItsPlaceOnceItCan) {
    PlayerFiles::set_root("/dev/null/nowhere");
    place.remember({"freeze", {}, 0});
    const std::string folder = own_folder("spell-book-later");
    PlayerFiles::set_root(folder);
    place.remember({"freeze", {}, 0});
    EXPECT_EQ(SpellBookPlace().place().open, "freeze");
}

TEST_F(BookOfSpells, StandsWholeWhenItIsHeldUpright) {
    scene.root().set_size(390, 844);
    frame();
    const float bar = book->desk.on_screen().end().y;
    for (const Control* const part :
         {static_cast<const Control*>(&book->contents), static_cast<const Control*>(&book->card)}) {
        EXPECT_GT(part->screen_rect().at.y, bar);
        EXPECT_LE(part->screen_rect().end().x, screen.size().x);
        EXPECT_LT(part->screen_rect().end().y, screen.size().y);
    }
    tap(book->card.tile_rect(1).centre() * screen.scale());
    EXPECT_EQ(elements.size(), 1u);
}

}  // namespace
