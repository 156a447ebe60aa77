// The list of quests, as a hand goes through it.
#include "screens/quests/quests_panel.h"

#include "engine/ui/screen_fixture.h"
#include "rules/wire/content.h"
#include "rules/wire/quests.h"
#include "screens/player_state.h"

namespace {

class QuestList : public ScreenTest {
protected:
    QuestList() { Content::load(); }
    QuestsPanel& open(std::size_t count, const std::string& only = {}) {
        std::vector<HeldQuest> quests;
        for (std::size_t i = 0; i < count; ++i)
            quests.push_back(
                {.id = i == 0 ? "first-steps" : Text::format("quest %d", i), .state = i == 1 ? "done" : "active"});
        state.set_quests(quests);
        QuestsPanel& panel = layer.make<QuestsPanel>(state, only);
        frames(3);
        return panel;
    }
    void frames(int count) {
        for (; count > 0; --count) frame(0.05);
    }
    std::vector<Button*> rows(const QuestsPanel& panel) const {
        std::vector<Button*> found;
        panel.walk([&](Node& node) {
            auto* const row = dynamic_cast<Button*>(&node);
            if (row && !row->going() && row->marks["census"].as_text().starts_with("quest:")) found.push_back(row);
            return true;
        });
        return found;
    }

    PlayerState state;
};

TEST_F(QuestList, FoldsOutByATapAndNotByADrag) {
    QuestsPanel& panel = open(19);
    const auto* const list = panel.first<DragScroll>();
    const float folded = rows(panel)[0]->size().y;
    EXPECT_LT(folded, 70);
    EXPECT_TRUE(list->more_below() && !list->more_above());
    EXPECT_EQ(rows(panel).back()->marks["census"].as_text(), "quest:quest 1");  // it is done

    const glm::vec2 at = rows(panel)[0]->screen_rect().centre();
    pointer(InputEvent::Type::POINTER_DOWN, at);
    for (const float by : {6.0f, 12.0f, 18.0f}) pointer(InputEvent::Type::POINTER_MOVE, at - glm::vec2(0, by));
    pointer(InputEvent::Type::POINTER_UP, at - glm::vec2(0, 18));
    frames(8);
    EXPECT_EQ(list->scroller.offset(), 18);
    EXPECT_EQ(rows(panel)[0]->size().y, folded);
    wheel(at, 3);
    frames(1);
    EXPECT_EQ(list->scroller.offset(), 0);
    panel.first<DragScroll>()->scroller.set_offset(list->scroller.farthest());  // in one go
    EXPECT_TRUE(list->more_above() && !list->more_below());
    panel.first<DragScroll>()->scroller.set_offset(0);
    EXPECT_TRUE(!list->more_above() && list->more_below());

    click(at);
    frames(8);
    const float open_height = rows(panel)[0]->size().y;
    EXPECT_GT(open_height, folded + 100);
    state.set_quest("quest 5", "done");  // the list is made anew
    frames(3);
    EXPECT_EQ(rows(panel)[0]->size().y, open_height);
    EXPECT_LT(rows(panel)[1]->size().y, 70);
    click(rows(panel)[0]->screen_rect().at + glm::vec2(60, 12));
    frames(8);
    EXPECT_EQ(rows(panel)[0]->size().y, folded);
}

TEST_F(QuestList, LetsGoOfThePointer) {
    QuestsPanel& panel = open(19);
    const glm::vec2 at = rows(panel)[2]->screen_rect().centre();
    const auto moved_by_pointer = [&] {
        pointer(InputEvent::Type::POINTER_MOVE, at - glm::vec2(0, 40));
        return panel.first<DragScroll>()->scroller.offset();
    };
    pointer(InputEvent::Type::POINTER_DOWN, at);
    Platform::current().focused(false);
    EXPECT_EQ(moved_by_pointer(), 0);
    Platform::current().focused(true);

    pointer(InputEvent::Type::POINTER_DOWN, at);
    state.set_quest("quest 5", "done");  // the list is made anew
    frames(1);
    pointer(InputEvent::Type::POINTER_UP, at);
    EXPECT_EQ(moved_by_pointer(), 0);
}

TEST_F(QuestList, HearsAClickWhileTheRealmTellsTheSame) {
    QuestsPanel& panel = open(19);
    const float folded = rows(panel)[0]->size().y;
    const glm::vec2 at = rows(panel)[0]->screen_rect().centre();
    pointer(InputEvent::Type::POINTER_DOWN, at);
    state.set_quests(std::vector<HeldQuest>(state.quests()));
    pointer(InputEvent::Type::POINTER_UP, at);
    frames(8);
    EXPECT_GT(rows(panel)[0]->size().y, folded + 100);
}

TEST_F(QuestList, ShowsASingleOneWhole) {
    QuestsPanel& panel = open(0, "first-steps");
    EXPECT_TRUE(showing<Label>(Quests::title_of("first-steps")) && showing<Label>(Quests::hint_of("first-steps")));
    EXPECT_TRUE(rows(panel).empty());
    int closes = 0;
    panel.closed.connect([&closes] { ++closes; });
    tap({422, 100});
    EXPECT_EQ(closes, 0);
    tap({20, 200});  // beside the card
    EXPECT_EQ(closes, 1);
}

}  // namespace
