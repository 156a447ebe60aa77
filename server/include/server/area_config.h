// What the realm says of an area: its rules, whose it is, and where one comes in.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

struct AreaConfig {
    Value told = Value::object();  // as it came: players get most of it
    Cell entry{1, 1, 0};
    bool jump = false;
    bool rise_here = false;
    bool harm = true;                              // what would hurt hurts
    bool pvp = false;                              // players, too
    std::optional<std::vector<std::string>> cast;  // cast keys that are allowed; nothing: all of them
    bool mini_game = false;
    bool tag = true;  // the game of tag goes on here
    AccountId home_of;
    AccountId land_of;

    static AreaConfig read(const Value& area);
    bool may_cast(std::string_view cast_key) const;
};
