// The shapes that spells give.
#include <gtest/gtest.h>

#include "json.h"
#include "server/bodies/resting.h"
#include "server/casters.h"

namespace {

struct Changelings : Casters {
    std::string form() { return body("ada").form; }
    // Waits half a second first, because a spell cast right after another is refused as TOO_SOON,
    // then casts and pays. The shape changes only with the payment.
    void become(std::string_view kind) {
        run_ms(500);
        EXPECT_EQ(cast(ada, "become-" + std::string(kind)), "") << kind;
        pay();
    }
    void answer_for(std::string_view form) {
        tell("form_set_result", Value::object({{"accountId", "ada"}, {"form", form}}));
    }
    // Cuts the line to the director and restores it. What he is told anew is what he hasn't
    // confirmed, so an empty list means that nothing is pending.
    std::vector<std::string> told_again() {
        lose_director();
        asked().clear();
        regain_director();
        std::vector<std::string> forms;
        for (const Message& message : asked().of("form_set")) forms.push_back(text_of(message.payload, "form"));
        return forms;
    }
};

}  // namespace

TEST(Forms, LastUntilTheNextSpell) {
    Changelings here;
    here.cast(here.ada, "become-cat");
    EXPECT_EQ(here.form(), "") << "it isn't paid for";
    here.pay();
    EXPECT_EQ(here.form(), "cat");
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "form"), "cat");
    EXPECT_EQ(here.body("ada").kind, "player");
    EXPECT_EQ(here.cast(here.ada, "become-pigeon"), "TOO_SOON");

    // An answer counts only if it names the shape that is waiting. This one names another, so the
    // cat is still told again.
    here.answer_for("pigeon");
    EXPECT_EQ(here.told_again(), std::vector<std::string>{"cat"}) << "that was the answer to something else";
    here.become("pigeon");
    EXPECT_EQ(here.told_again(), std::vector<std::string>{"pigeon"}) << "the newest shape is the one that counts";
    here.answer_for("pigeon");
    EXPECT_TRUE(here.told_again().empty());
    here.become("yourself");
    EXPECT_EQ(here.form(), "");
    EXPECT_FALSE(here.row_of("p-ada").has("form"));
    // Her own shape is told as an empty form, while her row leaves the field out altogether.
    EXPECT_EQ(here.asked().last("form_set")["form"], Value(""));
}

TEST(Forms, GetPeopleUpAndDown) {
    Changelings here;
    here.area.add(ComplexItem::thing("chair", {5, 4}, "kitchen-chair"));
    EXPECT_EQ(here.handle(here.ada, "rest_intent", "chair"), "");
    here.become("pigeon");
    EXPECT_EQ(here.area.resting->pose_of("p-ada"), "");
    EXPECT_EQ(here.handle(here.ada, "rest_intent", "chair"), "FORM");

    here.body("ada").grid_position = {8, 8};
    // No ground on this cell, so she can be there only in flight. When the new shape ends the
    // flight, she is put down on {9, 7}, the cell north of it.
    here.area.grid.set_ground({9, 8}, 0);
    EXPECT_EQ(here.ask("fly_intent", ""), "");
    EXPECT_EQ(here.step("east"), "");
    here.become("pigeon");
    EXPECT_FALSE(here.area.doing("p-ada").flight_level) << "other wings, another flight";
    EXPECT_EQ(here.cell(), Cell(9, 7));

    // With nowhere to come down, one goes home as what one is by then.
    here.body("ada").grid_position = {8, 8};
    EXPECT_EQ(here.ask("fly_intent", ""), "");
    // Takes away her own cell and all those next to it, so that there is nowhere to land.
    for (int x = 7; x <= 11; ++x)
        for (int y = 6; y <= 10; ++y) here.area.grid.set_ground({x, y}, 0);
    here.asked().clear();
    here.become("cat");
    EXPECT_EQ(text_of(here.asked().last("portal_transfer_request")["entityState"], "form"), "cat");
    const std::vector<std::string> told = here.asked().types();
    // The order matters: the director must know the new shape before he moves her on.
    EXPECT_LT(std::ranges::find(told, "form_set"), std::ranges::find(told, "portal_transfer_request"));
}

// She was a cat when she left, but what counts is the form in the grant. A thing such as a
// boulder, the plain player kind and an empty form all leave her in her own shape.
TEST(Forms, AreTheDirectorsWhenSomebodyComes) {
    const struct {
        const char *grant, *form;
    } cases[] = {{"fire-hound", "fire-hound"}, {"boulder", ""}, {"player", ""}, {"", ""}};
    for (const auto& c : cases) {
        Changelings here;
        here.become("cat");
        here.hang_up(here.ada);
        here.forget();
        const PeerId again = here.connect();
        here.grant("again", "ada", Value::object({{"entityId", "p-ada"}, {"form", c.grant}}));
        here.say(again, "hello", json(R"({"joinGrant": "again"})"));
        EXPECT_EQ(here.form(), c.form);
        EXPECT_EQ(text_of(here.heard(again).last("hello_ack"), "form"), c.form);
        EXPECT_EQ(here.times_asked("form_set"), 0U) << "he knows it himself";
    }
}
