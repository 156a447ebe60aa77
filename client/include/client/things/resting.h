// The player on chairs and beds. Whoever steps gets up first, on the cell that the area will choose, too.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

class ClientMain;
struct Entity;

class Resting {
public:
    explicit Resting(ClientMain& client);

    bool is_resting() const { return !_pose.empty(); }

    // "sit" or "sleep"; empty when it offers no rest to a body of that form.
    static std::string_view rest_offer(std::string_view kind, bool is_taken, std::string_view form);
    std::string_view offer_of(const EntityId& id, const Entity& thing) const;

    Cell steps_from() const;  // where the next step begins
    Way way_back() const;     // a step there leads nowhere: it only gets the player up
    void stand_up_locally();

    void take_own(const Value& row);

private:
    struct Thing {
        EntityId id;
        std::string kind;
        Cell anchor;
        Way facing = Way::NONE;
    };
    bool _is_taken(const EntityId& thing) const;
    void _hear(const Value& told);
    void _settle(const Value& told);
    std::optional<Cell> _stand_cell() const;

    ClientMain& _client;
    std::string _pose;  // "seated", "asleep", or empty
    Thing _on;
    Cell _from{-1, -1};             // where the player stood before
    std::optional<Cell> _stood_at;  // that the area hasn't confirmed yet
};
