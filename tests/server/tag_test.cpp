// The game of tag in one area: who hears what, what the director hears, and the doors out of it.
#include <gmock/gmock.h>

#include "core/json.h"
#include "server/player.h"
#include "server/rounds/tag_game.h"

namespace {

// The cell {5, 1} is a door that leads out of the game, as its dest_tag is false. No tag_state
// here names cat among the players, so she is the onlooker. The constructor ends with forget(), so
// that what the joins sent doesn't count in a test.
struct TagLands : Meadow {
    TagLands() : Meadow({"..........", "..........", "..........", ".........."}, {2, 1}) {
        Portal door;
        door.dest_area_id = "library";
        door.dest_name = "The Library";
        door.dest_tag = false;
        area.grid.set_portal({5, 1}, door);
        ben = join_at("ben", {8, 3});
        cat = join_at("cat", {0, 3});
        forget();
    }
    // Each call tells a higher seq, from 0 on, since the area drops a state that isn't newer than
    // the last. With safe_ms the butcher is ben, whoever is it.
    void play(std::string_view it, std::int64_t safe_ms = 0) {
        Value game = *Json::read(R"({"playingNow": 2, "players": ["ada", "ben"]})");
        game.set("seq", ++seq_told);
        game.set("it", Value::object({{"accountId", it}, {"displayName", "Somebody"}}));
        if (safe_ms)
            game.set("butcher", Value::object({{"accountId", "ben"}, {"untilMs", Clock::wall_ms() + safe_ms}}));
        tell("tag_state", game);
    }
    std::size_t touches() { return asked().of("tag_touch").size(); }

    PeerId ben, cat;
    int seq_told = -1;
};

}  // namespace

TEST(Tag, IsToldToItsPlayersAlone) {
    TagLands lands;
    lands.play("ada");
    EXPECT_TRUE(flag_of(lands.heard(lands.ada).last("tag_state"), "youAreIt"));
    EXPECT_EQ(text_of(lands.heard(lands.ben).last("tag_state"), "itName"), "Somebody");
    EXPECT_EQ(lands.heard(lands.cat).of("tag_state").size(), 0U);
    EXPECT_EQ(text_of(lands.row_of("p-ada"), "tag"), "it");
    EXPECT_EQ(text_of(lands.row_of("p-ben"), "tag"), "playing");

    lands.forget();
    // play() has told seq 0 already, so an equal number counts as old, too.
    lands.tell("tag_state", *Json::read(R"({"seq": 0, "players": []})"));
    EXPECT_EQ(lands.heard(lands.ada).of("tag_state").size(), 0U) << "that is old";
    // Numbers may be skipped, here from 0 to 5.
    lands.tell("tag_state", *Json::read(R"({"seq": 5, "players": ["ben"], "playingNow": 1})"));
    EXPECT_FALSE(flag_of(lands.heard(lands.ada).last("tag_state"), "youAreIt", true)) << "who is out hears it once";
    lands.tell("tag_state", *Json::read(R"({"seq": 6, "players": ["ben"], "playingNow": 1})"));
    EXPECT_EQ(lands.heard(lands.ada).of("tag_state").size(), 1U);
}

TEST(Tag, TellsOfTouchesOnceASecond) {
    TagLands lands;
    lands.play("ada");
    // {2, 2} and {3, 2} both touch {2, 1}, the cell handed to Meadow, so it is the list of players
    // that sets cat and ben apart.
    lands.body("cat").grid_position = {2, 2};
    lands.run_ms(1000);
    EXPECT_EQ(lands.touches(), 0U) << "she doesn't play";
    lands.body("ben").grid_position = {3, 2};
    // Touches at about 0, 1000 and 2000 ms make three: the first doesn't wait for a second to
    // pass.
    lands.run_ms(2500);
    EXPECT_EQ(lands.touches(), 3U);
    EXPECT_EQ(text_of(lands.asked().last("tag_touch"), "taggedAccountId"), "ben");
    EXPECT_EQ(lands.heard(lands.cat).of("tag_swing").size(), 3U);

    lands.play("ada", 5000);
    lands.forget();
    lands.run_ms(4500);
    EXPECT_EQ(lands.touches(), 0U) << "who has just passed it on is safe";
    // 5500 ms are past the 5000 of safety, which leaves time for one touch but not for the next, a
    // second later.
    lands.run_ms(1000);
    EXPECT_EQ(lands.touches(), 1U);
}

TEST(Tag, ItsDoorsKeepWhoIsItAndAskTheOthers) {
    TagLands lands;
    lands.body("ada").grid_position = {4, 1};
    lands.play("ada");
    EXPECT_EQ(lands.step("east"), "");
    EXPECT_EQ(text_of(lands.heard(lands.ada).last("portal_blocked"), "reason"), "TAG_IT");
    EXPECT_EQ(lands.cell(), Cell(4, 1));

    lands.play("ben");
    lands.run_ms(500);
    EXPECT_EQ(lands.step("east"), "");
    const Value& asks = lands.heard(lands.ada).last("portal_blocked");
    EXPECT_EQ(text_of(asks, "message"), "Going through to The Library takes you out of the tag game.");
    EXPECT_EQ(int_of(asks["portal"], "x"), 5);
    // Until she agrees, the director isn't asked.
    EXPECT_EQ(lands.asked().of("portal_transfer").size(), 0U);
    lands.say(lands.ada, "tag_portal_ok", Value::object({{"x", 5}, {"y", 1}}));
    lands.run_ms(500);
    lands.step("east");
    EXPECT_FALSE(lands.area.body_of(AccountId("ada"))) << "she is on her way";
}
