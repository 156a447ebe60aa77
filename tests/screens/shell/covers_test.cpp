// What covers the world: each panel opened over each other one.
#include "client/control/covers.h"

#include <gmock/gmock.h>

#include "client/things/chests.h"
#include "core/lists.h"
#include "screens/shell/book_host.h"
#include "screens/shell/brew_host.h"
#include "screens/shell/cast_path.h"
#include "screens/shell/chest_host.h"
#include "screens/shell/over_area.h"
#include "screens/shell/paper_host.h"
#include "screens/shell/talk_host.h"

namespace {

using testing::ElementsAre;

struct CoversTest : OverArea {
    static constexpr const char* NAMES[] = {"book", "quests", "map", "chest", "cauldron", "talk"};
    static_assert(std::size(NAMES) == Covers::COVERS);

    CoversTest() {
        visitor.update(R"({"entityId": "box", "kind": "chest", "x": 3, "y": 2, "layer": 0, "carry": true})");
    }

    void open(int who) {
        if (who == Covers::BOOK) hud.buttons.pressed("spells");
        if (who == Covers::QUESTS) papers.open_quests();
        if (who == Covers::MAP) papers.open_map();
        if (who == Covers::CHEST) {
            visitor.client().chests->open_chest("box");
            visitor.hear("chest_contents", R"({"entityId": "box", "ok": true, "items": []})");
        }
        if (who == Covers::CAULDRON)
            visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 0})");
        if (who == Covers::TALK) visitor.hear("dialogue_line", R"({"characterId": "ann", "text": "Hello!"})");
        frame();
    }
    std::vector<std::string> showing() {
        const Control* const panels[] = {layer.first<StuffPanel>(),     layer.first<QuestsPanel>(),
                                         layer.first<WorldMapScreen>(), layer.first<ChestPanel>(),
                                         layer.first<CauldronPanel>(),  layer.first<DialogueView>()};
        std::vector<std::string> found;
        for (std::size_t who = 0; who < std::size(panels); ++who)
            if (panels[who] && panels[who]->visible()) found.emplace_back(NAMES[who]);
        return found;
    }

    CastPath casts{visitor.client(), state, hud};
    BookHost book{visitor.client(), state, place, layer, hud, casts};
    PaperHost papers{visitor.client(), state, layer};
    ChestHost chests{visitor.client(), state, layer};
    BrewHost brews{visitor.client(), state, layer, hud, gate, reveals};
    TalkHost talk{visitor.client(), state, layer, gate, news};
};

TEST_F(CoversTest, GoWithEscape) {
    for (int who = Covers::BOOK; who < Covers::TALK; ++who) {
        open(who);
        EXPECT_THAT(showing(), ElementsAre(NAMES[who]));
        key(Key::ESCAPE);
        frame();
        EXPECT_TRUE(showing().empty() && !is_held_back()) << NAMES[who];
    }
    open(Covers::BOOK);
    layer.first<StuffPanel>()->card_requested(2);  // a card over it goes first
    key(Key::ESCAPE);
    EXPECT_FALSE(layer.first<CardStack>()->visible());
    EXPECT_THAT(showing(), ElementsAre("book"));
}

TEST_F(CoversTest, LetPlayersSeeThatTheyDie) {
    for (int who = Covers::BOOK; who < Covers::CAULDRON; ++who) {
        open(who);
        EXPECT_THAT(showing(), ElementsAre(NAMES[who]));
        visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})");
        frame();
        EXPECT_TRUE(showing().empty()) << NAMES[who];
        visitor.hear("player_revived", R"({"entityId": "me", "x": 2, "y": 2, "rise": true})");
    }
}

TEST_F(CoversTest, LetWhoeverWalksOnSkipTheLastWords) {
    open(Covers::TALK);
    key(Key::W);
    EXPECT_THAT(showing(), ElementsAre("talk"));
    visitor.hear("dialogue_end", R"({"characterId": "ann", "exitLine": "Mind the path."})");
    EXPECT_TRUE(is_held_back());
    key(Key::W);
    frame();
    EXPECT_TRUE(showing().empty() && !is_held_back());
}

class EachOverEachOther : public CoversTest, public testing::WithParamInterface<std::tuple<int, int>> {};

TEST_P(EachOverEachOther, LeavesOne) {
    const auto [first, second] = GetParam();
    open(first);
    EXPECT_THAT(showing(), ElementsAre(NAMES[first]));
    visitor.realm.heard.clear();
    open(second);
    visitor.realm.frame();
    if (first == Covers::CAULDRON && second == Covers::TALK)
        EXPECT_THAT(showing(), ElementsAre("cauldron", "talk"));
    else
        EXPECT_THAT(showing(), ElementsAre(NAMES[first < Covers::CAULDRON ? second : first]));
    EXPECT_TRUE(is_held_back());

    // The area hears of each that it had opened for the player.
    const bool chest_went =
        (first == Covers::CHEST && second != first) || (second == Covers::CHEST && first >= Covers::CAULDRON);
    EXPECT_EQ(holds(visitor.realm.heard, "chest_close"), chest_went);
    EXPECT_EQ(holds(visitor.realm.heard, "cauldron_close"), first == Covers::TALK && second == Covers::CAULDRON);
}

INSTANTIATE_TEST_SUITE_P(Covers, EachOverEachOther,
                         testing::Combine(testing::Range(0, int{Covers::COVERS}),
                                          testing::Range(0, int{Covers::COVERS})),
                         [](const auto& pair) {
                             return std::string(CoversTest::NAMES[std::get<1>(pair.param)]) + "_over_" +
                                    CoversTest::NAMES[std::get<0>(pair.param)];
                         });

}  // namespace
