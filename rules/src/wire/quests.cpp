/*
 * Reads the quest table and answers questions about a quest by its id. An unknown id is no error
 * here: the title falls back to the id itself, and the other texts and the steps come back empty.
 */
#include "rules/wire/quests.h"

#include <algorithm>

#include "core/text.h"
#include "rules/wire/table_reader.h"

namespace {

const QuestTable& table() { return ContentTable<QuestTable>::get(); }

const Quest& known_or_empty(std::string_view id) {
    // Static because callers hand out references to its fields, which would dangle with a local.
    static const Quest NONE;
    const Quest* quest = Quests::quest_of(id);
    return quest ? *quest : NONE;
}

}  // namespace

QuestTable QuestTable::read(const Value& file, std::string& fault) {
    QuestTable table;
    TableReader reader(fault, "the table", file);
    for (const Value& part : reader["quests"].items()) {
        // This reader is destroyed at the end of each turn, before the outer one, so a fault in a
        // quest is recorded ahead of an unread key in the table.
        TableReader row = reader.of(part, Text::format("the quest %s", text_of(part, "id")));
        Quest quest;
        quest.id = row.text("id");
        quest.title = row.text("title", quest.id);
        quest.detail = row.text("detail");
        quest.goal = row.text("goal");
        quest.hint = row.text("hint");
        for (const Value& step : row["steps"].items()) quest.step_titles.push_back(row.of(step).text("title"));
        table.quests.push_back(std::move(quest));
    }
    table.main_order = reader.block("main").texts("order");
    // Needs the full list of quests, so it follows the loop. Each temporary reader reports its
    // fault at the end of the statement.
    for (const std::string& id : table.main_order)
        TableReader(fault, "the main line")
            .check_word("quest", id, std::any_of(table.quests.begin(), table.quests.end(), [&id](const Quest& quest) {
                            return quest.id == id;
                        }));
    return table;
}

const std::vector<std::string>& Quests::main_order() { return table().main_order; }

const Quest* Quests::quest_of(std::string_view id) {
    const std::vector<Quest>& quests = table().quests;
    // read keeps rows with the same id, hence the walk from the back.
    for (auto quest = quests.rbegin(); quest != quests.rend(); ++quest)  // the later row wins
        if (quest->id == id) return &*quest;
    return nullptr;
}

// Returns a copy, since the fallback is a string made on the spot.
std::string Quests::title_of(std::string_view id) {
    const Quest* quest = quest_of(id);
    return quest ? quest->title : std::string(id);
}

const std::string& Quests::detail_of(std::string_view id) { return known_or_empty(id).detail; }
const std::string& Quests::goal_of(std::string_view id) { return known_or_empty(id).goal; }
const std::string& Quests::hint_of(std::string_view id) { return known_or_empty(id).hint; }
const std::vector<std::string>& Quests::step_titles_of(std::string_view id) { return known_or_empty(id).step_titles; }
