// Chests and cauldrons over an area: from its messages to what the player sees, and back.
#include "client/things/chests.h"
#include "client/things/knocking.h"
#include "core/lists.h"
#include "screens/panels/cauldron_ask.h"
#include "screens/shell/area_binding.h"
#include "screens/shell/brew_host.h"
#include "screens/shell/chest_host.h"
#include "screens/shell/door_questions.h"
#include "screens/shell/over_area.h"
#include "screens/shell/quest_feed.h"

namespace {

using Things = OverArea;

struct Cauldrons : Things {
    CauldronPanel* open() {
        visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 0})");
        return layer.first<CauldronPanel>();
    }
    Control* offer() {
        Control* found = nullptr;
        layer.walk([&found](Node& node) {
            if (node.marks["census"].as_text() == "cauldron:offer" && !node.going())
                found = dynamic_cast<Control*>(&node);
            return true;
        });
        return found;
    }
    // The area tells of a brew again when its player is back without the spell.
    void come_back() {
        visitor.hear("brew_offer", R"({"spellId": "fireball", "fills": {}})");
        pass(1600);
    }

    BrewHost host{visitor.client(), state, layer, hud, gate, reveals};
};

TEST_F(Cauldrons, CoverTheWorldWhileTheyAreOut) {
    hud.buttons.pressed("cauldron");
    visitor.realm.frame();
    EXPECT_TRUE(sent("cauldron_open"));
    visitor.hear("cauldron_opened", R"({"ok": false, "reason": "NO_ROOM"})");
    EXPECT_EQ(said(), "No room for the cauldron here");

    CauldronPanel* const panel = open();
    ASSERT_TRUE(panel);
    EXPECT_TRUE(is_held_back() && !gate.shows());
    panel->drop_requested(2);
    visitor.realm.frame();
    EXPECT_TRUE(sent("cauldron_drop"));
    visitor.hear("cauldron_drop_result", R"({"ok": false, "kw": 2, "reason": "BUSY"})");
    EXPECT_EQ(panel->message_text(), "Wait for it to settle");
    visitor.hear("cauldron_dropped", R"({"cauldronId": "theirs", "by": "they", "kw": 21, "n": 1})");
    visitor.hear("cauldron_dropped", R"({"cauldronId": "pot", "by": "me", "kw": 2, "n": 1})");
    EXPECT_EQ(panel->chip_kws(), std::vector<int>{2});

    EXPECT_TRUE(host.go_back());
    EXPECT_EQ(panel->asking(), "leave");
    visitor.hear("cauldron_closed", R"({"reason": "away", "lost": 1})");
    pass(4000);
    pass(20);
    EXPECT_EQ(said(), "You left the cauldron");
    EXPECT_FALSE(is_held_back() || !gate.shows() || host.go_back());
}

TEST_F(Cauldrons, OfferWhatTheyMade) {
    open();
    visitor.hear("brew_result", R"({"cauldronId": "theirs", "by": "they", "kind": "accident"})");
    EXPECT_TRUE(is_held_back());
    visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "fizzle", "spellId": "fireball",
        "reason": "ON_WATER", "message": "", "fills": {}})");
    EXPECT_FALSE(is_held_back());
    pass(20);
    pass(20);  // the panel has gone
    EXPECT_EQ(said(), "That only goes on water");
    pass(900);
    EXPECT_FALSE(offer());
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2, "layer": 0})");
    pass(3000);
    EXPECT_FALSE(offer());
    visitor.hear("player_revived", R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "slot": 0})");
    pass(1600);
    ASSERT_TRUE(offer());
    EXPECT_TRUE(showing<Label>("You brewed Fireball. Add it to your spell book?"));
    tap({5, 5});
    EXPECT_TRUE(offer() && is_held_back());
    Hold talk = news.hold_back();
    EXPECT_FALSE(offer() || is_held_back());
    talk.let_go();
    ASSERT_TRUE(offer());
    CauldronAsk::answer(*offer(), "ask:filled")->press();
    pass(40);
    EXPECT_TRUE(sent("cauldron_keep"));
    EXPECT_FALSE(offer() || reveals.any() || is_held_back());
}

TEST_F(Cauldrons, OfferWhatWasLostWithTheLine) {
    Hold opening = gate.hide(HudGate::OPENING);
    come_back();
    EXPECT_FALSE(offer()) << "they aren't there yet";
    opening.let_go();
    pass(1600);
    ASSERT_TRUE(offer()) << "the result was lost";
    come_back();
    CauldronAsk::answer(*offer(), "ask:filled")->press();
    pass(40);
    EXPECT_TRUE(sent("cauldron_keep"));
    EXPECT_FALSE(offer() || reveals.any()) << "they were asked twice";
    come_back();
    EXPECT_TRUE(sent("cauldron_keep")) << "the answer was lost";
    EXPECT_FALSE(offer());
}

TEST_F(Cauldrons, OfferOnceMoreWhatWasBrewedOnceMore) {
    come_back();
    ASSERT_TRUE(offer());
    CauldronAsk::answer(*offer(), "ask:plain")->press();
    pass(40);
    EXPECT_TRUE(sent("cauldron_decline"));
    come_back();
    EXPECT_FALSE(offer());
    EXPECT_TRUE(sent("cauldron_decline")) << "the answer was lost";
    open();
    visitor.hear("cauldron_dropped", R"({"cauldronId": "pot", "by": "me", "kw": 21, "n": 1})");
    visitor.hear("cauldron_closed", R"({"reason": "left", "lost": 0})");
    come_back();
    EXPECT_TRUE(offer());
}

// The next one would take its place.
TEST_F(Cauldrons, OfferWhatTheyMadeBeforeTheyBrewAgain) {
    visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "spell", "spellId": "fireball"})");
    hud.buttons.pressed("cauldron");
    pass(40);
    EXPECT_TRUE(offer());
    EXPECT_FALSE(sent("cauldron_open"));
    CauldronAsk::answer(*offer(), "ask:plain")->press();
    hud.buttons.pressed("cauldron");
    pass(40);
    EXPECT_TRUE(sent("cauldron_open"));
}

TEST_F(Cauldrons, SayOnceMoreWhatTheOfferCovered) {
    visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "fizzle", "spellId": "fireball",
        "reason": "ON_WATER", "message": "", "fills": {}})");
    pass(1600);
    ASSERT_TRUE(offer());
    pass(4000);
    EXPECT_EQ(said(), "");
    CauldronAsk::answer(*offer(), "ask:plain")->press();
    pass(20);
    EXPECT_EQ(said(), "That only goes on water");
}

// The area behind it would refuse to let them keep it.
TEST_F(Cauldrons, KeepTheirBrewerFromDoorsUntilTheyHaveAsked) {
    visitor.area().set("portals", *Json::read(R"([{"x": 3, "y": 2, "name": "The Wilds"}])"));
    visitor.hello_again();
    const auto steps = [this] {
        LocalBody& body = *visitor.client().body;
        const Cell from = body.record.grid_position;
        body.step(Way::EAST);
        return body.record.grid_position != from;
    };
    open();
    visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "spell", "spellId": "fireball"})");
    EXPECT_FALSE(steps());
    open();
    pass(1700);
    visitor.hear("cauldron_closed", R"({"reason": "away", "lost": 0})");
    EXPECT_FALSE(steps()) << "they were asked nothing over the next one";
    Hold quest_card = news.hold_back(NewsGate::FOUND);
    pass(1500);
    EXPECT_FALSE(offer() || steps());
    quest_card.let_go();
    ASSERT_TRUE(offer());
    CauldronAsk::answer(*offer(), "ask:plain")->press();
    pass(200);
    EXPECT_TRUE(steps());
}

// Whoever dies is taken home, past all that keeps them from doors.
TEST_F(Cauldrons, OfferNothingWhereItWouldBeRefused) {
    for (const int ms : {100, 3000}) {
        visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "spell", "spellId": "fireball"})");
        pass(ms);
        visitor.hear("portal_result", Text::format(R"({"entityId": "me", "destAreaId": "home %d", "destGamePort": 9700,
            "joinGrant": "in", "reason": "death"})",
                                                   ms));
        pass(3000);
        EXPECT_FALSE(offer() || is_held_back()) << ms;
    }
}

struct OpenChests : Things {
    ChestHost host{visitor.client(), state, layer};
};

TEST_F(OpenChests, ShowWhatTheAreaTells) {
    visitor.update(R"({"entityId": "carry-1", "kind": "chest", "x": 3, "y": 2, "layer": 0, "carry": true})");
    visitor.client().chests->open_chest("carry-1");
    visitor.hear("chest_contents", R"({"entityId": "carry-1", "ok": true, "items": [{"kw": 30, "quantity": 2}],
        "bag": [{"kw": 2, "quantity": 4}]})");
    ChestPanel* const panel = layer.first<ChestPanel>();
    ASSERT_TRUE(panel);
    EXPECT_TRUE(is_held_back());
    EXPECT_EQ(state.inventory_count(2), 4);
    EXPECT_EQ(state.inventory_count(21), 0);
    panel->move_requested(2, 4, "chest");
    visitor.realm.frame();
    EXPECT_TRUE(sent("chest_move"));
    visitor.hear("chest_moved", R"({"entityId": "carry-1", "ok": true, "kw": 2, "moved": 4, "bag": 0,
        "items": [{"kw": 2, "quantity": 4}, {"kw": 30, "quantity": 2}]})");
    EXPECT_EQ(state.inventory_count(2), 0);
    panel->closed();
    visitor.realm.frame();
    EXPECT_TRUE(sent("chest_close"));
    EXPECT_FALSE(is_held_back());
    visitor.hear("chest_moved", R"({"entityId": "carry-1", "ok": true, "kw": 30, "moved": 2, "bag": 2,
        "items": [{"kw": 2, "quantity": 4}]})");
    EXPECT_EQ(state.inventory_count(30), 2) << "it was on its way when the chest was shut";
}

// What was found, learnt, paid or moved as they left, nobody tells again.
TEST_F(Things, BagAndBookAreReadAnewAtEachArrival) {
    QuestFeed quests(visitor.realm.session, state, news);
    AreaBinding binding(visitor.client(), state, reveals, quests);
    visitor.hello_again();
    for (const char* what : {"get_inventory", "get_spells"})
        EXPECT_GE(visitor.realm.run_until([&] { return visitor.realm.count(what) > 0; }, 10'000), 0) << what;
}

TEST_F(Things, TheBarIsExplainedOnceANewSpellFindsNoSlot) {
    QuestFeed quests(visitor.realm.session, state, news);
    AreaBinding binding(visitor.client(), state, reveals, quests);
    std::string told;
    binding.found_no_slot.connect(
        [&](const std::string& spell) { told += spell + (state.has_spell(spell) ? " is in the book. " : "? "); });
    for (int time = 0; time < 2; ++time)
        visitor.hear("spell_update", R"({"spellId": "fireball", "first": true, "slot": -1})");
    EXPECT_EQ(told, "fireball is in the book. ");
}

TEST_F(Things, NewsOfAQuestIsStillToldAfterTheTitle) {
    QuestFeed quests(visitor.realm.session, state, news);
    quests.show_in(hud);
    Hold flight = news.hold_back();
    quests.quest_changed("first-steps", "active", true);
    frame();
    Hud& next = layer.make<Hud>(&state);
    quests.show_in(next);
    flight.let_go();
    frame();
    EXPECT_TRUE(next.quest_cards.is_flying() || next.quest_cards.waiting() > 0);
}

// Whoever still waits there is announced again.
TEST_F(Things, NobodyKnocksOverALostLinkOrInTheNextArea) {
    const DoorQuestions questions(visitor.client(), layer);
    const auto asked = [this] {
        int count = 0;
        layer.walk([&count](Node& node) { return count += node.name() == "question" && !node.going(), true; });
        return count;
    };
    const auto knock = [&] { visitor.hear("knock_request", R"({"knockId": "k", "fromName": "Ann"})"); };
    knock();
    EXPECT_EQ(asked(), 1);
    visitor.client().game.lost({});
    EXPECT_EQ(asked(), 0);
    knock();
    visitor.client().knocking->house_knock_offer("Ben", 3, 3);
    EXPECT_EQ(asked(), 2);
    visitor.area().set("areaId", "wilds");
    visitor.hello_again();
    EXPECT_EQ(asked(), 0);
    knock();
    EXPECT_EQ(asked(), 1);

    showing<Button>("Let in")->press();
    pass(20);
    EXPECT_TRUE(sent("knock_answer"));
    visitor.client().game.lost({});
    knock();
    pass(20);
    EXPECT_EQ(asked(), 0);
    EXPECT_TRUE(sent("knock_answer")) << "it was lost with the line";
}

}  // namespace
