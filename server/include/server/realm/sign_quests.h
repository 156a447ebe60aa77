// Signs that give a quest to whoever stands beside them.
#pragma once

#include <set>
#include <string>
#include <utility>

#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

class SignQuests {
public:
    static constexpr int REACH = 1;

    explicit SignQuests(AreaServer& area) : _area(area) {}

    void put_up(const EntityId& sign, const std::string& quest) { _quests.set(sign, quest); }
    // Wherever a body comes to stand. The director is asked once for each account and quest.
    void read_beside(const ComplexItem& body);

private:
    AreaServer& _area;
    EntityTable<std::string> _quests{_area};
    std::set<std::pair<AccountId, std::string>> _asked;
};
