// The player's own part in the game of tag.
#include "client/rounds/tag_game.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"

namespace {

// Only a change is worth a notice. Being it when first heard of is silent, and so is no longer
// being it; becoming it speaks. Being selected has its own words, even though the player was it
// already.
TEST(TagGame, SaysOnceWhatThePlayerMustKnow) {
    Visitor visitor;
    visitor.come();
    std::vector<std::string> said;
    visitor.client().tag->tag_notice.connect([&said](const std::string& words, double) { said.push_back(words); });
    visitor.hear("tag_state", R"({"youAreIt": true, "playingNow": 3})");  // the first is no news
    visitor.hear("tag_state", R"({"youAreIt": false, "playingNow": 3})");
    visitor.hear("tag_state", R"({"youAreIt": true, "playingNow": 3})");
    visitor.hear("tag_state", R"({"youAreIt": true, "playingNow": 3, "selectedYou": true})");
    EXPECT_THAT(said, testing::ElementsAre("You're it!", "You've been selected to be it in tag"));
}

TEST(TagGame, CountsDownBesideTheButcher) {
    Visitor visitor;
    visitor.come();
    // Set on the account before any tag news comes, so that this player counts as one who plays.
    visitor.realm.session.amend(visitor.realm.session.account().id,
                                [](PlayerAccount& account) { account.plays_tag = true; });
    std::vector<std::string> said;
    visitor.client().tag->tag_notice.connect([&said](const std::string& words, double) { said.push_back(words); });
    // The player stays at 2, 2, and only the butcher's column changes: at 4 there is a cell
    // between them, at 3 they are neighbours.
    const auto stand = [&visitor](int x) {
        visitor.update(Text::format(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "tag": "it"},
            {"entityId": "ann", "x": %d, "y": 2, "layer": 0, "kind": "player", "tag": "butcher"})",
                                    x));
    };
    visitor.hear("tag_state", R"({"youAreIt": true, "playingNow": 2, "butcherRemainingMs": 14200})");
    stand(4);
    visitor.realm.run_ms(300);
    EXPECT_TRUE(said.empty());
    stand(3);
    visitor.realm.run_ms(260);
    // Of 14200 ms at least 560 have gone by, which leaves about 13.6 s and is told as 14. It is
    // said once although many frames have run beside the butcher.
    EXPECT_THAT(said, testing::ElementsAre("Can't get the butcher back for 14 s"));
}

}  // namespace
