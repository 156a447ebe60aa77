// The words of the quests. Who has which quest is the director's to know.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/wire/content_table.h"

struct Quest {
    std::string id;
    std::string title;  // the id when it has none
    std::string detail;
    std::string goal;
    std::string hint;
    std::vector<std::string> step_titles;
};

struct QuestTable {
    static constexpr std::string_view FILE = "ui/data/quests.json";
#ifndef QUILLHAVEN_DEV
    static constexpr bool MAY_LACK = true;  // players have their quests all the same, if under strange names
#endif
    static QuestTable read(const Value& file, std::string& fault);

    std::vector<Quest> quests;
    std::vector<std::string> main_order;
};

namespace Quests {

const std::vector<std::string>& main_order();  // the main line
const Quest* quest_of(std::string_view id);
std::string title_of(std::string_view id);  // the id itself for a quest that nobody knows
const std::string& detail_of(std::string_view id);
const std::string& goal_of(std::string_view id);
const std::string& hint_of(std::string_view id);
const std::vector<std::string>& step_titles_of(std::string_view id);

}  // namespace Quests
