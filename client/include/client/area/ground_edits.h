// Live ground: how it differs from the ground that its makers laid, as the area tells it.
#pragma once

#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"

class ClientMain;

class GroundEdits {
public:
    explicit GroundEdits(ClientMain& client);

    void begin(const Value& edits);      // of an area that has just been applied
    void turn_into(const Value& edits);  // of the area that is shown: only the difference is drawn anew
    std::size_t count() const { return _held.size(); }

    // Layer, x, y and ground of each. A list with anything but numbers in it counts as none.
    static std::vector<int> flat_cells(const Value& raw);

private:
    void _turn_into(const std::unordered_map<Cell, int>& wanted);
    void _apply(const std::vector<int>& cells);
    int _laid(const Cell& cell) const;

    ClientMain& _client;
    std::vector<std::uint8_t> _authored;  // empty where the ground stays as it is
    std::unordered_map<Cell, int> _held;
};
