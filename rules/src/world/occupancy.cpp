/*
 * Keeps track of which slots are taken in each cell, as one bit per slot. The cells lie in a hash
 * table that is searched onward from the hashed place until the cell or an unused place turns up.
 * take and leave change the masks and keep _taken, the number of cells with somebody in them, in
 * step. _used counts the places ever begun, and decides when the table grows.
 */
#include "rules/world/occupancy.h"

#include <algorithm>
#include <array>
#include <bit>
#include <utility>

namespace {

// The middle, the corners, each after its opposite, and the edges: the order in which a cell fills.
constexpr std::array<Step, Occupancy::CAPACITY> SPOTS = {
    {{0, 0}, {-1, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}}};
constexpr double SPOT_STEP = 1.0 / 3.0;

bool is_slot(int slot) { return slot >= 0 && slot < Occupancy::CAPACITY; }

}  // namespace

// Where the cell's place is, or where it would begin. A place is never given up while the map lives.
std::size_t Occupancy::_find(const Cell& cell) const {
    // Works as a remainder only because the size is a power of two: 64, then doubled. Places are
    // kept even when empty, as a gap would end the search for a cell stored behind it.
    const std::size_t last = _places.size() - 1;
    std::size_t at = std::hash<Cell>()({cell.x, cell.y}) & last;
    while (_places[at].used && (_places[at].x != cell.x || _places[at].y != cell.y)) at = (at + 1) & last;
    return at;
}

// Each place is looked up afresh, since its position depends on the size of the table.
void Occupancy::_grow() {
    std::vector<Place> old = std::exchange(_places, std::vector<Place>(std::max<std::size_t>(64, _places.size() * 2)));
    for (const Place& place : old)
        if (place.used) _places[_find({place.x, place.y})] = place;
}

// The test for 0 also covers a table that has no places yet, in which _find could not search.
int Occupancy::mask_at(const Cell& cell) const { return _taken == 0 ? 0 : _places[_find(cell)].mask; }

int Occupancy::free_slot_in(int mask) {
    // Counts the set bits from the lowest up: for binary 1011 that is 2, the first free slot.
    const int slot = std::countr_one(static_cast<unsigned>(mask));
    return slot < CAPACITY ? slot : -1;
}

// The wanted slot is given if it is free, otherwise the lowest free one. In a full cell nothing is
// entered, and the wanted slot comes back, brought into range.
int Occupancy::take(const Cell& cell, int wanted, bool whole) {
    const int mask = mask_at(cell);
    int slot = 0;
    if (!whole) {
        slot = is_slot(wanted) && (mask >> wanted & 1) == 0 ? wanted : free_slot_in(mask);
        if (slot < 0) return std::clamp(wanted, 0, CAPACITY - 1);
    }
    // Growing moves the places, so it must come before the reference is taken. It also makes the
    // first table, as 0 >= 0 holds.
    if (_used * 2 >= _places.size()) _grow();
    Place& place = _places[_find(cell)];
    if (!place.used) {
        place = {cell.x, cell.y, 0, true};
        ++_used;
    }
    if (place.mask == 0) ++_taken;
    place.mask = static_cast<std::uint16_t>(whole ? FULL : mask | 1 << slot);
    return slot;
}

void Occupancy::leave(const Cell& cell, int slot, bool whole) {
    if (!anyone_at(cell) || (!whole && !is_slot(slot))) return;
    Place& place = _places[_find(cell)];
    place.mask = static_cast<std::uint16_t>(whole ? 0 : place.mask & ~(1 << slot));
    // Only reached if the cell had somebody, so _taken drops once for each cell that empties.
    if (place.mask == 0) --_taken;
}

Offset Occupancy::slot_offset(int slot) {
    // Slot 4 is the spot {-1, 1} and lies a third of a cell off the middle on both axes. An
    // unknown slot gets the middle.
    const Step& spot = SPOTS[static_cast<std::size_t>(is_slot(slot) ? slot : 0)];
    return {spot.dx * SPOT_STEP, spot.dy * SPOT_STEP};
}
