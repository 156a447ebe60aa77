/*
 * Finds the creatures near a cell without going through all entities: they are sorted by layer
 * into squares of 8 by 8 cells, and around() reads only the squares its radius touches. The
 * sorting is done again only when the area's count of comings has changed.
 */
#include "server/bodies/bystanders.h"

#include <algorithm>

#include "rules/things/kinds.h"
#include "server/area_server.h"

namespace {

constexpr int SIDE = 8;  // of a square, in cells

// Rounds down below zero as well: -1 and -8 give -1, and -9 gives -2. Plain division would put -1
// and 1 in the same square.
constexpr int square_of(int at) { return at >= 0 ? at / SIDE : (at + 1) / SIDE - 1; }

}  // namespace

void Bystanders::_look() {
    if (_is_seen && _comings == _area.comings) return;
    _is_seen = true;
    _comings = _area.comings;
    // Empties the lists but keeps the squares, so their memory is used again.
    for (auto& [square, places] : _squares) places.clear();
    std::size_t order = 0;
    for (auto& [id, thing] : _area.entities) {
        if (Kinds::row(thing.kind).family != Family::CREATURE) continue;
        const Cell& cell = thing.grid_position;
        _squares[{square_of(cell.x), square_of(cell.y), cell.layer}].push_back({order++, &thing});
    }
}

std::vector<ComplexItem*> Bystanders::around(const Cell& centre, int radius) {
    _look();
    std::vector<Place> near;
    for (int y = square_of(centre.y - radius); y <= square_of(centre.y + radius); ++y)
        for (int x = square_of(centre.x - radius); x <= square_of(centre.x + radius); ++x) {
            const auto square = _squares.find({x, y, centre.layer});
            if (square == _squares.end()) continue;
            // The squares reach further than the radius, so the exact distance is checked here.
            for (const Place& place : square->second)
                if (chebyshev(place.body->grid_position, centre) <= radius) near.push_back(place);
        }
    // Back into the order of the area's entities, so the result doesn't depend on how the squares
    // were visited.
    std::ranges::sort(near, {}, &Place::order);
    std::vector<ComplexItem*> bodies;
    bodies.reserve(near.size());
    for (const Place& place : near) bodies.push_back(place.body);
    return bodies;
}
