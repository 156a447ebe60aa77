#include "rules/wire/quests.h"

namespace {

const QuestTable& table() { return ContentTable<QuestTable>::get(); }

const Quest& known_or_empty(std::string_view id) {
    static const Quest NONE;
    const Quest* quest = Quests::quest_of(id);
    return quest ? *quest : NONE;
}

}  // namespace

QuestTable QuestTable::read(const Value& file, std::string&) {
    QuestTable table;
    for (const Value& row : file["quests"].items()) {
        Quest quest;
        quest.id = text_of(row, "id");
        quest.title = row["title"].as_text(quest.id);
        quest.detail = text_of(row, "detail");
        quest.goal = text_of(row, "goal");
        quest.hint = text_of(row, "hint");
        for (const Value& step : row["steps"].items()) quest.step_titles.push_back(text_of(step, "title"));
        table.quests.push_back(std::move(quest));
    }
    for (const Value& id : file["main"]["order"].items()) table.main_order.push_back(id.as_text());
    return table;
}

const std::vector<std::string>& Quests::main_order() { return table().main_order; }

const Quest* Quests::quest_of(std::string_view id) {
    const std::vector<Quest>& quests = table().quests;
    for (auto quest = quests.rbegin(); quest != quests.rend(); ++quest)  // the later row wins
        if (quest->id == id) return &*quest;
    return nullptr;
}

std::string Quests::title_of(std::string_view id) {
    const Quest* quest = quest_of(id);
    return quest ? quest->title : std::string(id);
}

const std::string& Quests::detail_of(std::string_view id) { return known_or_empty(id).detail; }
const std::string& Quests::goal_of(std::string_view id) { return known_or_empty(id).goal; }
const std::string& Quests::hint_of(std::string_view id) { return known_or_empty(id).hint; }
const std::vector<std::string>& Quests::step_titles_of(std::string_view id) { return known_or_empty(id).step_titles; }
