// The player's quests: none, a few, all that there are, and a single one.
#include "rules/wire/quests.h"
#include "screens/manual/page.h"
#include "screens/player_state.h"
#include "screens/quests/quests_panel.h"

namespace {

PlayerState& player_with(std::size_t quests) {
    static std::vector<std::unique_ptr<PlayerState>> players;
    players.push_back(std::make_unique<PlayerState>());
    std::vector<HeldQuest> held;
    const std::vector<std::string>& ids = Quests::main_order();
    for (std::size_t i = 0; i < quests; ++i)
        held.push_back({.id = ids[i % ids.size()], .state = i % 4 == 0 ? "done" : "active", .steps = {true}});
    players.back()->set_quests(held);
    return *players.back();
}

// Each row that is pressed folds out.
void unfold_first(Panel& ground) {
    bool pressed = false;
    ground.walk([&pressed](Node& node) {
        auto* const row = dynamic_cast<Button*>(&node);
        if (row && !pressed && row->marks["census"].as_text().starts_with("quest:")) {
            pressed = true;
            row->press();
        }
        return !pressed;
    });
}

void quests_page(Panel& ground, const std::string&) {
    ground.make<QuestsPanel>(player_with(19));
    if (!Manual::is_played_with()) unfold_first(ground);
}

void quests_none_page(Panel& ground, const std::string&) { ground.make<QuestsPanel>(player_with(0)); }

void quest_page(Panel& ground, const std::string&) {
    ground.make<QuestsPanel>(player_with(4), Quests::main_order()[1]);
}

}  // namespace

std::vector<ScreenPage> quest_pages() {
    return {{"quests", quests_page}, {"quests_none", quests_none_page}, {"quest", quest_page}};
}
