// What a tap on a thing offers whoever stands there, in one's own land and elsewhere.
#include <gtest/gtest.h>

#include "client/area/land_view.h"
#include "client/area/visitor.h"

namespace {

// Turns the choices into one line that a table can compare. Each offer adds its word and a space
// in a fixed order, and the rest follows without one: a door that may also be lifted gives
// "through lift ", a bench just "sit".
std::string words_of(const LandView::TapChoices& choices) {
    std::string words;
    const auto add = [&](bool offered, const char* word) { words += offered ? std::string(word) + " " : ""; };
    add(choices.walk_on, "walk");
    add(choices.go_through, "through");
    add(choices.pick_up, "lift");
    add(choices.open, "open");
    add(choices.remove, "remove");
    return words + choices.rest;
}

TEST(LandView, OffersWhatTheAreaWouldAllow) {
    // First who taps, then whose land it is, which is empty where the land is nobody's. The last
    // one has no account at all.
    const LandView::Visit owner{"ada", "ada"}, elsewhere{"ada", ""}, guest{"ben", "ada"}, nobody{"", ""};
    // The same row comes up under several visits, since the place decides as much as the thing.
    // Ada's tower can be removed in her own land but not elsewhere; Ben's spawn point can be
    // removed by Ada, whose land it is, and not by Ben as her guest.
    const struct {
        const char* row;
        const LandView::Visit& visit;
        const char* rest;
        const char* offered;
    } cases[] = {
        {R"("kind": "land-portal", "carry": true, "madeBy": "ada")", elsewhere, "", "through lift "},
        {R"("kind": "land-portal-inside", "carry": true, "madeBy": "ada")", owner, "", "through lift "},
        {R"("kind": "land-portal", "carry": true, "madeBy": "ada")", guest, "", "walk "},
        {R"("kind": "land-portal", "carry": true)", nobody, "", "walk "},
        {R"("kind": "chest", "carry": true, "ownerAccountId": "ada")", owner, "", "lift open "},
        {R"("kind": "table", "afloat": true, "rescue": true)", elsewhere, "", "lift "},
        {R"("kind": "oba-bench")", owner, "sit", "sit"},
        {R"("kind": "lightning-tower", "ownerAccountId": "ada")", owner, "", "remove "},
        {R"("kind": "lightning-tower", "ownerAccountId": "ada")", elsewhere, "", ""},
        {R"("kind": "spawn-point", "ownerAccountId": "ben")", owner, "", "remove "},
        {R"("kind": "spawn-point", "ownerAccountId": "ben")", guest, "", ""},
        {R"("kind": "lightning-tower")", owner, "", ""},  // it belongs to the place
        {R"("kind": "stone-golem", "ownerAccountId": "ada")", owner, "", "remove "},
        {R"("kind": "cat", "ownerAccountId": "ada", "pet": true)", owner, "", ""},
        {R"("kind": "cauldron", "ownerAccountId": "ada")", owner, "", "remove "},
        {R"("kind": "player")", owner, "", ""},
    };
    Visitor visitor;
    visitor.come();
    for (const auto& c : cases) {
        // An update takes away whoever it does not name. Emptying the area first makes each row a
        // new entity, not a change to the last one, which has the same id.
        visitor.update("");
        visitor.update(Text::format(R"({"entityId": "it", "x": 5, "y": 5, "layer": 0, %s})", c.row));
        // The row has to be good JSON and be taken up as an entity, as the result of find is used
        // without a check.
        const Entity& thing = *visitor.client().entities->all.find("it");
        EXPECT_EQ(words_of(LandView::tap_choices(thing, c.visit, c.rest)), c.offered) << c.row;
    }
}

// A tower is called after its spell and a golem after its kind, with hyphens turned into spaces
// and each word capitalised: stone-golem becomes Stone Golem. A door passes its label on as the
// name of where it leads.
TEST(LandView, NamesWhatGoesAndWhereDoorsLead) {
    Visitor visitor;
    visitor.come();
    visitor.update(R"(
        {"entityId": "tower", "x": 5, "y": 5, "kind": "tower", "tower": {"spell": "lightning-tower"}},
        {"entityId": "golem", "x": 6, "y": 5, "kind": "stone-golem"},
        {"entityId": "door", "x": 7, "y": 5, "kind": "land-portal", "carry": true, "label": "Ada's Rest"})");
    const auto& all = visitor.client().entities->all;
    EXPECT_EQ(LandView::remove_label(*all.find("tower")), "Remove Lightning Tower");
    EXPECT_EQ(LandView::remove_label(*all.find("golem")), "Remove Stone Golem");
    EXPECT_EQ(LandView::door_meta(*all.find("door")),
              Value::object({{"destName", "Ada's Rest"}, {"destSpecial", "land"}}));
}

// Either the type or an id that begins with land- makes an area a land. The label "yours" is not
// enough by itself, because a home may carry it too.
TEST(LandView, TellsLandsApartOnTheMap) {
    const auto area = [](const char* type, const char* id, const char* label) {
        return Value::object({{"areaType", type}, {"id", id}, {"ownerLabel", label}});
    };
    EXPECT_TRUE(LandView::is_land(area("land", "a-1", "")));
    EXPECT_TRUE(LandView::is_yours(area("", "land-a-1", "yours")));
    EXPECT_FALSE(LandView::is_yours(area("home", "a-1", "yours")));
    EXPECT_EQ(LandView::map_id_of("a-1"), "land-a-1");
    // No id stays no id and does not become a bare "land-".
    EXPECT_EQ(LandView::map_id_of(""), "");
}

}  // namespace
