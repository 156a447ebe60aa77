// What an area starts from, and what it leaves behind: its own state, with all that the realm knows better.
#pragma once

#include <set>
#include <string>

#include "core/value.h"

class LocalRealm;
struct Answer;
struct WorldArea;

class AreaStates {
public:
    explicit AreaStates(LocalRealm& realm);

    // The path of the file, or "" when what was saved of the area can't be read.
    std::string write_start_of(const std::string& area_id);

    // Every area that runs is asked for its last state, and ends.
    void take_last();
    bool has_last() const { return _awaited.empty(); }

private:
    Answer _keep(const std::string& area_id, const Value& payload);
    Value _config_of(const std::string& area_id, const WorldArea& area) const;
    Value _parent_cell_of(const WorldArea& area) const;
    void _furnish(const std::string& area_id, const WorldArea& area);

    LocalRealm& _realm;
    std::set<std::string> _awaited;
};
