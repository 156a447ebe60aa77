// What an area starts from, and what it leaves behind: its own state, with all that the realm knows better.
#pragma once

#include <cstdint>
#include <map>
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

    void furnish(const std::string& area_id);  // a home, once

    // What the players have made of its ground.
    struct Ground {
        Value cells;  // a kw for each
        std::string digest;
        Value edits;
    };
    const Ground& ground_of(const std::string& area_id);

    // Asks for the state of areas that have been told what they have not saved, and clears away the abandoned.
    void look_after();
    void ask_again(const std::string& area_id) { _asked[area_id] = {.is_first = true}; }  // over a new link

    // Every area that runs is asked for its last state, and ends.
    void close();
    bool is_closing() const { return _closing; }
    bool is_closed() const { return _closing && _awaited.empty(); }

private:
    Answer _keep(const std::string& area_id, const Value& payload);
    Value _config_of(const std::string& area_id, const WorldArea& area) const;
    Value _parent_cell_of(const WorldArea& area) const;
    static Ground _shaped(const WorldArea& area, const Value& edits);
    void _note_ground(const std::string& area_id, const Value& edits);
    void _clear_away();
    void _give_back_all_in(const Value& state);

    LocalRealm& _realm;
    // A state that was asked for holds all that the area had been told by then, and nothing that it was told later.
    struct Asked {
        std::string id = {};
        std::int64_t told = 0;
        std::int64_t at_ms = 0;
        bool is_first = false;  // over a new link: it lacks what the old one lost, which is told again behind it
    };
    std::map<std::string, Asked> _asked;
    std::map<std::string, Ground> _grounds;
    bool _closing = false;
    std::set<std::string> _awaited;
};
