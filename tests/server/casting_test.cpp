// Who may cast what, and what is paid for it.
#include <gtest/gtest.h>

#include "server/bodies/kills.h"
#include "server/casters.h"
#include "server/people/watchers.h"
#include "server/rounds/arenas.h"
#include "server/spells/payments.h"
#include "server/spells/spell_desk.h"

// A cast is played through the messages it is made of: cast_spell goes in, the area asks the
// director for the ingredients with inventory_spend, and after a yes the result goes to the caster
// and spell_cast to Ben. The tests cut in at several points on that way: a refusal before the
// question, an answer that is no, late or doubled, and a caster who is gone when it comes. What
// was taken for a cast that fails after all comes back as inventory_grant, unless the caster has
// died. Since cast() clears what its caster has heard, casts are counted by what Ben hears.
TEST(Casting, IsRefusedForTheFirstReason) {
    // The order of the checks shows where a row leaves a later reason true as well: a nonsense
    // spell in Ben's home gives VISITOR, not NO_SUCH_SPELL. Keep such pairs when rows are changed.
    const struct {
        const char *spell, *reason;
        void (*given)(Casters&);
    } cases[] = {
        {"nonsense", "VISITOR", [](Casters& here) { here.area.config.home_of = "ben"; }},
        {"nonsense", "NO_SUCH_SPELL", [](Casters&) {}},
        {"cat-basket", "SWIMMING", [](Casters& here) { here.area.grid.set_ground({4, 4}, 19); }},
        {"cat-basket", "OWN_LAND", [](Casters& here) { here.area.config.cast.emplace(); }},
        {"fireball", "NOT_HERE",
         [](Casters& here) {
             // Ada loses her spells too, so NOT_HERE rather than NOT_OWNED shows that the area's
             // own setting is looked at first.
             here.area.config.cast.emplace();
             here.area.channel->peers.find(here.ada)->account.spells = Value::array();
         }},
        {"fireball", "NOT_NOW",
         [](Casters& here) {
             here.area.config.mini_game = true;
             Kills::kill(here.area, here.area.add(ComplexItem::thing("tree", {1, 1}, "grove-tree")), "blow");
         }},
        {"fireball", "NOT_OWNED",
         [](Casters& here) { here.area.channel->peers.find(here.ada)->account.spells = Value::array(); }},
        {"grass", "NOT_YOURS", [](Casters& here) { here.area.config.land_of = "ben"; }},
        {"fireball", "BUSY",
         [](Casters& here) {
             // This cast stays unpaid and so still waits when the next one comes. She is frozen as
             // well, which shows that BUSY goes before FROZEN.
             here.cast(here.ada, "fireball");
             here.give("ada", "frozen", 9000);
         }},
        {"fireball", "FROZEN", [](Casters& here) { here.give("ada", "frozen", 9000); }},
        {"fireball", "TOO_SOON",
         [](Casters& here) {
             // Paid at once, this cast no longer waits, so the next is not BUSY; but no time has
             // been run since, and it comes too soon.
             here.cast(here.ada, "fireball");
             here.pay();
         }},
        {"healing", "NOT_NOW",
         [](Casters& here) {
             // She is at full health here, yet hears NOT_NOW: the ring she fights in is looked at
             // before FULL_HEALTH.
             here.area.arenas->rings.set("ring", {.state = Arenas::State::INTRO, .fighters = {{"ada"}}});
         }},
        {"fireball-homing", "NO_ONE", [](Casters& here) { here.area.config.pvp = false; }},
        {"bush-disguise-near", "NO_ONE", [](Casters& here) { here.body("ben").grid_position = {10, 4}; }},
        {"healing", "FULL_HEALTH", [](Casters&) {}},
        {"healing-homing", "NO_ONE", [](Casters&) {}},
        {"fireball", "NOT_HERE", [](Casters& here) { here.area.settings.control_url.clear(); }},
        {"fireball", "NO_ANSWER", [](Casters& here) { here.lose_director(); }},
    };
    for (const auto& c : cases) {
        Casters here;
        c.given(here);
        // Some rows have already cast and asked for a payment; without this their questions would
        // count below.
        here.asked().clear();
        EXPECT_EQ(here.cast(here.ada, c.spell), c.reason) << c.spell;
        EXPECT_EQ(here.times_asked("inventory_spend"), 0U) << c.spell << ": nothing is spent";
    }
    Casters here;
    // A number where the spell's name belongs never becomes a cast: the answer is an error, not a
    // cast_result.
    here.say(here.ada, "cast_spell", Value::object({{"spellId", 7}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("error"), "code"), "BAD_PAYLOAD");
}

TEST(Casting, SpendsTheCastersOwnRecipe) {
    Casters here;
    Peer& peer = *here.area.channel->peers.find(here.ada);
    // Slot 4 knows both 30 and 22 and uses 22, which is then the fourth of the five things asked
    // for. The two 30s stay apart, each with a delta of 1.
    const Value mine = Value::object({{"4", Value::object({{"known", Value::array({30, 22})}, {"use", 22}})}});
    peer.account.keep_fills("fireball", mine);
    here.cast(here.ada, "fireball");
    Value items = Value::array();
    for (const int kw : {21, 30, 30, 22, 48}) items.push(Value::object({{"kw", kw}, {"delta", 1}}));
    EXPECT_EQ(here.asked().last("inventory_spend")["items"], items);

    here.say(here.ada, "set_spell_fill", Value::object({{"spellId", "fireball"}, {"at", 4}, {"kw", 30}}));
    EXPECT_EQ(here.times_asked("spell_fill_set"), 0U) << "not while it is being paid";
    // A no without a reason gets the message about ingredients, and the quantities that come with
    // it still reach her bag: of 21 she has 0.
    here.pay(Value::object({{"ok", false}, {"items", Value::array({Value::object({{"kw", 21}, {"quantity", 0}})})}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "message"), "You don't have the ingredients");
    EXPECT_EQ(int_of(here.heard(here.ada).last("inventory_update"), "kw"), 21);
    // A refused payment leaves nothing waiting, so she can ask again without running any time.
    here.cast(here.ada, "fireball");
    here.pay(Value::object({{"refused", "needs"}, {"needs", Value::array({Value::object({{"kw", 62}})})}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "reason"), "NEEDS");
}

// The director answers twice, too late, or on another link.
TEST(Casting, PaysForEachSpellOnce) {
    Casters here;
    here.cast(here.ada, "fireball");
    here.pay();
    // The same question is answered yes a second time. That neither casts again nor gives anything
    // back, as the first yes was used.
    here.pay();
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 1U);
    EXPECT_EQ(here.times_asked("inventory_grant"), 0U);

    here.run_ms(500);
    here.cast(here.ada, "fireball");
    // Nobody answers the second question, and the wait ends by itself. Its id still matters below,
    // when the yes comes after all.
    here.run_ms(Payments::LONGEST_WAIT_MS);
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "reason"), "NO_ANSWER");
    EXPECT_EQ(here.cast(here.ada, "fireball"), "");
    // With 1 for before_last this answers the second question while the third one waits. Five
    // things were taken for it, so five grants go out, and the third goes on waiting for its own
    // answer.
    here.pay(Value::object({{"ok", true}}), 1);
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 1U) << "a late yes pays for no other cast";
    EXPECT_EQ(here.times_asked("inventory_grant"), 5U) << "and what it took is given back";
    here.pay();
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 2U);

    here.run_ms(500);
    here.cast(here.ada, "fireball");
    here.lose_director();
    here.tick();
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "reason"), "NO_ANSWER");
    here.regain_director();
    EXPECT_EQ(here.times_asked("inventory_spend"), 4U) << "never asked again";
    // A no to the fourth question has taken nothing, so it adds no grants. The count goes from 5
    // to 10 because the five unanswered grants were asked again on the new link, which spends are
    // not.
    here.pay(NO);
    EXPECT_EQ(here.times_asked("inventory_grant"), 10U) << "those from before, which nobody has answered";
    EXPECT_EQ(here.cast(here.ada, "fireball"), "");
    here.tell("inventory_spend_result", Value::object({{"entityId", "p-ada"}, {"ok", true}}));
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 3U) << "who names no question means the one that waits";
}

TEST(Casting, EndsAsItsCasterDoes) {
    const struct {
        const char *given_up, *reason;
        void (*meanwhile)(Casters&);
        std::size_t given_back;
    } cases[] = {
        {"fell into the water", "SWIMMING", [](Casters& here) { here.area.grid.set_ground({4, 4}, 19); }, 5},
        {"died", "GONE", [](Casters& here) { here.area.doings["p-ada"].dying = true; }, 0},
        {"the area ended", "NO_ANSWER", [](Casters& here) { here.tell("area_shutdown"); }, 5},
    };
    // In each row the caster's lot changes between the question and the yes. The five ingredients
    // come back if she fell into the water or the area closes, but not if she died.
    for (const auto& c : cases) {
        Casters here;
        here.cast(here.ada, "fireball");
        c.meanwhile(here);
        here.pay();
        EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "reason"), c.reason) << c.given_up;
        EXPECT_EQ(here.times_asked("inventory_grant"), c.given_back) << c.given_up;
        EXPECT_TRUE(here.heard(here.ben).of("spell_cast").empty());
    }
    Casters here;
    here.cast(here.ada, "fireball");
    // Both lines drop while the payment is on its way, and the area still goes on. The cast
    // belongs to her account and not to the line, so the result reaches the new PeerId.
    here.hang_up(here.ada);
    here.hang_up(here.ben);
    EXPECT_FALSE(here.area.is_frozen());
    const PeerId back = here.join("ada");
    here.pay();
    EXPECT_TRUE(flag_of(here.heard(back).last("cast_result"), "ok")) << "on the new line";
}

TEST(Casting, KeepsItsClockHoweverOftenSomebodyAsks) {
    Casters here;
    // Ben stands in the way of all ten fireballs; without pvp they leave him be.
    here.area.config.pvp = false;
    const std::int64_t start_ms = Clock::now_ms();
    // Nothing in here runs time by itself: the messages move the clock on, or this would never
    // end.
    while (Clock::now_ms() < start_ms + 5000) {
        const std::size_t asked_before = here.times_asked("inventory_spend");
        here.say(here.ada, "cast_spell", Value::object({{"spellId", "fireball"}}));
        // An attempt that came too soon asks nothing, and pay() would then answer the previous
        // question again.
        if (here.times_asked("inventory_spend") > asked_before) here.pay();
    }
    // Ten casts in 5000 ms are one in 500 ms. Attempts in between neither put the next one off nor
    // bring it nearer.
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 10U);
    EXPECT_EQ(here.times_asked("inventory_spend"), 10U);
}

TEST(Casting, IsFreeOnOnesOwnLand) {
    Casters here;
    here.area.config.land_of = "ada";
    here.cast(here.ada, "fireball");
    EXPECT_TRUE(flag_of(here.heard(here.ada).last("cast_result"), "ok")) << "at once";
    // The director is asked even so, with an empty list, but the cast does not wait for the
    // answer.
    EXPECT_EQ(here.asked().last("inventory_spend")["items"].size(), 0U);
    EXPECT_EQ(here.cast(here.ben, "fireball"), "");
    EXPECT_EQ(here.heard(here.ben).of("cast_result").size(), 0U) << "a guest pays";
}

TEST(Casting, IsOpenToWhoCastsAlone) {
    Casters here;
    // This body has no peer behind it, so there is no line on which to hear a cast_result; the
    // watcher keeps the last one instead.
    here.area.add(ComplexItem::player("p-dot", "dot", {4, 6}));
    here.tell("villagers", *Json::read(R"({"accounts": ["dot"], "out": ["dot"],
        "watchers": [{"accountId": "dot", "key": "sable"}]})"));
    ComplexItem& body = here.body("dot");
    const Watcher& watcher = *here.area.watchers->all.find("p-dot");
    // Nobody has taught dot anything: water-jet is refused for that, while fireball below goes
    // through.
    here.area.spell_desk->cast(body, "water-jet");
    EXPECT_EQ(text_of(watcher.last_result, "reason"), "NOT_OWNED");
    here.area.spell_desk->cast(body, "fireball");
    // The quantity that comes with the yes is what is left, and it goes into the watcher's bag as
    // it stands.
    here.pay(Value::object({{"ok", true}, {"items", Value::array({Value::object({{"kw", 30}, {"quantity", 4}})})}}));
    EXPECT_TRUE(flag_of(watcher.last_result, "ok"));
    EXPECT_EQ(watcher.bag.at(30), 4);
    EXPECT_EQ(text_of(here.heard(here.ben).last("spell_cast"), "casterId"), "p-dot");
}
