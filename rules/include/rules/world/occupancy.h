// Who shares a cell with whom: up to nine bodies stand in one, each on a slot of its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "rules/world/cell.h"

// Layers are not told apart: whoever fills it decides which ones it covers.
class Occupancy {
public:
    static constexpr int CAPACITY = 9;
    static constexpr int FULL = (1 << CAPACITY) - 1;

    bool empty() const { return _taken == 0; }  // then bodies are not looked at
    int mask_at(const Cell& cell) const;        // bit n: slot n is taken
    bool anyone_at(const Cell& cell) const { return mask_at(cell) != 0; }
    static int free_slot_in(int mask);  // -1 when all are taken
    int free_slot(const Cell& cell) const { return free_slot_in(mask_at(cell)); }
    bool has_room(const Cell& cell) const { return free_slot(cell) >= 0; }

    void take_whole(const Cell& cell) { take(cell, 0, true); }
    // The wanted slot when it is free, else the first that is; a big body takes the whole cell.
    int take(const Cell& cell, int wanted = 0, bool whole = false);
    void leave(const Cell& cell, int slot, bool whole = false);

    static Offset slot_offset(int slot);  // from the middle of the cell

private:
    struct Place {
        int x = 0, y = 0;
        std::uint16_t mask = 0;
        bool used = false;
    };
    std::size_t _find(const Cell& cell) const;
    void _grow();

    std::vector<Place> _places;  // hashed, with the next free place taken
    std::size_t _used = 0;
    std::size_t _taken = 0;  // cells with anybody in them
};
