// Signs that give a quest to whoever stands beside them.
#pragma once

#include <set>
#include <string>
#include <utility>

#include "core/ordered_map.h"
#include "server/feature.h"

class AreaServer;

class SignQuests final : public Feature {
public:
    static constexpr int REACH = 1;

    explicit SignQuests(AreaServer& area) : _area(area) {}

    void put_up(const EntityId& sign, const std::string& quest) { _quests.set(sign, quest); }
    // Wherever a body comes to stand. The director is asked once for each account and quest.
    void read_beside(const ComplexItem& body);

    void entity_gone(const ComplexItem& thing) override;

private:
    AreaServer& _area;
    OrderedMap<EntityId, std::string> _quests;
    std::set<std::pair<AccountId, std::string>> _asked;
};
