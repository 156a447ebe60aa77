// The chest that the player looks into: what opens it, and all that shuts it.
#include "client/things/chests.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"

namespace {

using testing::ElementsAre;

struct Chest : testing::Test {
    void SetUp() override {
        visitor.come();
        visitor.hear("placed_spawned", R"({"entities": [
            {"entityId": "oak", "kind": "chest", "x": 3, "y": 3, "layer": 0, "carry": true},
            {"entityId": "elm", "kind": "chest", "x": 1, "y": 2, "layer": 0, "carry": true},
            {"entityId": "far", "kind": "chest", "x": 8, "y": 8, "layer": 0, "carry": true}]})");
        chests().chest_opened.connect([this](const EntityId& id, const Chests::Piles& items, const Chests::Piles& bag) {
            told.push_back(Text::format("%s %d %d", id, items.size(), bag.size()));
        });
        chests().chest_contents_changed.connect(
            [this](const EntityId& id, const Chests::Piles&) { told.push_back(id + " changed"); });
        chests().chest_closed.connect([this](const EntityId& id) { told.push_back(id + " shut"); });
        visitor.realm.heard.clear();
    }
    Chests& chests() { return *visitor.client().chests; }
    void contents(const char* id) {
        visitor.hear("chest_contents", Text::format(R"({"entityId": "%s", "ok": true,
            "items": [{"kw": 5, "quantity": 2}], "bag": []})",
                                                    id));
    }
    void open(const char* id) {
        chests().open_chest(id);
        contents(id);
    }
    std::vector<std::string> take() { return std::exchange(told, {}); }
    std::vector<std::string> heard() { return std::exchange(visitor.realm.heard, {}); }

    Visitor visitor;
    std::vector<std::string> told;
};

TEST_F(Chest, OpensOnlyWhenItWasAskedForAndBesideIt) {
    open("oak");
    contents("oak");  // somebody else has moved something
    EXPECT_THAT(take(), ElementsAre("oak 1 0", "oak changed"));
    chests().close_chest();
    contents("oak");  // that was on its way
    open("far");
    EXPECT_TRUE(take().empty());
    // Else it would stand open for everybody.
    EXPECT_THAT(heard(), ElementsAre("chest_open", "chest_close", "chest_close", "chest_open", "chest_close"));
}

TEST_F(Chest, ShutsTheOneBeforeIt) {
    open("oak");
    open("elm");
    EXPECT_THAT(heard(), ElementsAre("chest_open", "chest_open", "chest_close"));
    EXPECT_EQ(text_of(visitor.realm.last["chest_close"], "entityId"), "oak");
    visitor.hear("chest_closed", R"({"entityId": "oak"})");
    EXPECT_THAT(take(), ElementsAre("oak 1 0", "elm 1 0"));
    visitor.hear("chest_closed", R"({"entityId": "elm"})");
    EXPECT_THAT(take(), ElementsAre("elm shut"));
}

TEST_F(Chest, ShutsOnceWhenThePlayerIsNoLongerThere) {
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"gone on", [&] { visitor.client().me.cell = {5, 5}; }},
        {"the chest is gone", [&] { visitor.hear("placed_removed", R"({"entityIds": ["oak"]})"); }},
        {"dead", [&] { visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})"); }},
        {"cut off", [&] { visitor.realm.hang_up_on_client(); }},
    };
    for (const auto& [why, end] : ends) {
        visitor.client().me.cell = {2, 2};
        if (!visitor.node("oak"))
            visitor.hear("placed_spawned", R"({"entities": [{"entityId": "oak", "kind": "chest", "x": 3, "y": 3,
                "layer": 0, "carry": true}]})");
        visitor.client().me.is_dead = false;
        open("oak");
        take();
        end();
        visitor.realm.frame();
        visitor.realm.frame();
        EXPECT_THAT(take(), ElementsAre("oak shut")) << why;
    }
}

}  // namespace
