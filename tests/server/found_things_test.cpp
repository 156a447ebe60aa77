// Spells that put something into the caster's arms, with a director who answers well, late, twice or never.
#include <gtest/gtest.h>

#include "server/casters.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"
#include "server/things/carryables.h"

namespace {

const Value CHEST = Value::object({{"ok", true}, {"carrying", Value::object({{"id", "7"}, {"kind", "chest"}})}});

struct Finders : Casters {
    std::string find(PeerId peer, std::string_view spell = "found-chest") {
        const std::string refusal = cast(peer, spell);
        if (refusal.empty()) pay();
        return refusal;
    }
    void answer_find(Value answer, std::size_t before_last = 0) {
        const Messages asked_for = asked().of("carry_new");
        const Message& question = asked_for.at(asked_for.size() - 1 - before_last);
        answer.set("accountId", question.payload["accountId"]);
        answer.set("entityId", question.payload["entityId"]);
        tell_as(question.id, "carry_new_result", answer);
    }
    std::string held() {
        const Carried* thing = area.arms->held_by("ada");
        return thing ? thing->kind : "";
    }
};

}  // namespace

TEST(FoundThings, AreTheDirectorsToGive) {
    Finders here;
    here.area.doings["p-ada"].facing = Way::NORTH;
    here.give("ada", "disguised", 60'000);
    EXPECT_EQ(here.find(here.ada), "");
    EXPECT_FALSE(here.holds("ada", "disguised"));
    const Value& question = here.asked().last("carry_new");
    EXPECT_EQ(question.size(), 7U);
    EXPECT_EQ(text_of(question, "castId"), "cast-1");
    EXPECT_TRUE(here.heard(here.ben).of("spell_cast").empty());

    here.area.carryables->stand("8", "lamp", {4, 5}, Way::NONE);
    EXPECT_EQ(here.cast(here.ada, "found-bed"), "HANDS_FULL");
    EXPECT_EQ(here.handle(here.ada, "pick_up_intent", "carry-8"), "BUSY") << "something is on its way already";
    const Message question_sent = here.asked().of("carry_new").back();
    here.forget();
    here.asked().push_back(question_sent);
    here.answer_find(CHEST);
    EXPECT_EQ(here.held(), "chest");
    std::vector<std::string> order;
    for (const std::string& type : here.heard(here.ada).types())
        if (type != "area_update") order.push_back(type);
    EXPECT_EQ(order, (std::vector<std::string>{"cast_result", "spell_cast", "carry_result"}));
    EXPECT_EQ(text_of(here.heard(here.ben).last("spell_cast"), "makes"), "chest");
    EXPECT_EQ(here.cast(here.ada, "found-chest"), "HANDS_FULL");
}

TEST(FoundThings, CostNothingWhenTheArmsAreFullAfterAll) {
    const std::size_t price = Spells::spell_of("found-chest").ingredients.size();
    Finders here;
    here.cast(here.ada, "found-chest");
    here.area.arms->fill("ada", {"8", "lamp"});
    here.pay();
    EXPECT_EQ(here.times_asked("carry_new"), 0U);
    EXPECT_EQ(here.times_asked("inventory_grant"), price);

    here.area.arms->empty("ada");
    here.find(here.ada);
    here.answer_find(NO);
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "message"), "Your arms are full");
    EXPECT_EQ(here.times_asked("inventory_grant"), 2 * price);
    EXPECT_EQ(here.find(here.ada), "") << "and the next one may be tried";
}

TEST(FoundThings, ComeOnceHoweverOftenTheyAreAskedFor) {
    Finders here;
    here.find(here.ada);
    here.lose_director();
    here.run_ms(20'000);
    here.regain_director();
    EXPECT_TRUE(here.heard(here.ada).of("cast_result").empty()) << "no question grows older while the line is cut";
    here.run_ms(CarryRequests::TIMEOUT_MS * CarryRequests::MAX_TRIES);
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "reason"), "NO_ANSWER");
    const Messages asked_for = here.asked().of("carry_new");
    EXPECT_EQ(asked_for.size(), 4U) << "three times, and once for the new line";
    for (const Message& each : asked_for) EXPECT_EQ(each.id, asked_for[0].id);

    EXPECT_EQ(here.find(here.ada), "") << "nobody's arms stay shut";
    here.answer_find(CHEST, 1);
    EXPECT_EQ(here.held(), "chest") << "late, but paid for";
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 0U);
    here.answer_find(NO);
    EXPECT_EQ(here.held(), "chest");
    here.answer_find(CHEST, 1);
    here.answer_find(CHEST);
    EXPECT_EQ(here.heard(here.ada).of("carry_result").size(), 1U);
}

TEST(FoundThings, AreCarriedInByWhoeverHasThemNow) {
    Finders here;
    here.find(here.ada);
    here.area.remove("p-ada");
    here.answer_find(CHEST);
    here.grant("later", "ben", Value::object({{"entityId", "p-ben"}, {"carrying", CHEST["carrying"]}}));
    here.say(here.ben, "hello", Value::object({{"joinGrant", "later"}}));
    EXPECT_TRUE(here.area.arms->held_by("ben")) << "she has given it away elsewhere";
}

TEST(FoundThings, StayWhereTheyWerePutBeforeTheAnswerCame) {
    Finders here;
    here.find(here.ada);
    here.area.remove("p-ada");
    here.grant("later", "ada", Value::object({{"entityId", "p-ada"}, {"carrying", CHEST["carrying"]}}));
    here.say(here.ada, "hello", Value::object({{"joinGrant", "later"}}));
    ASSERT_EQ(here.held(), "chest");
    here.area.arms->empty("ada");
    here.answer_find(CHEST);
    EXPECT_EQ(here.held(), "");
}

TEST(FoundThings, AreCarriedInThoughSomebodyElseStillWishesForThem) {
    Finders here;
    here.area.carryables->stand("7", "chest", {4, 5}, Way::NONE);
    ASSERT_EQ(here.handle(here.ada, "pick_up_intent", "carry-7"), "");
    here.area.remove("carry-7");  // into Ben's arms, and he through a door
    here.area.remove("p-ben");
    here.grant("later", "ben", Value::object({{"entityId", "p-ben"}, {"carrying", CHEST["carrying"]}}));
    here.say(here.ben, "hello", Value::object({{"joinGrant", "later"}}));
    EXPECT_TRUE(here.area.arms->held_by("ben"));
}
