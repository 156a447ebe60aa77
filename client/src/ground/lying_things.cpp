/*
 * Keeps things at the right height on the ground or afloat in a liquid. Each thing has one entry,
 * made by lay, lay_on or let_float. reseat corrects the entries after the ground has changed, and
 * on_step moves the floating ones and calls for rings around them. let_float starts the stepping,
 * and on_step ends it once nothing floats.
 */
#include "client/ground/lying_things.h"

#include <algorithm>

#include "client/ground/ground_heights.h"
#include "client/swim_look.h"
#include "client/units.h"

namespace {

Cell cell_of(const Node3D& thing) { return Units::cell_of(thing.position()); }

void set_height(Node3D& thing, float y) { thing.set_position({thing.position().x, y, thing.position().z}); }

}  // namespace

// Drops the thing's old entry along with those whose node is gone. A new entry starts afresh, so
// laying a floating thing ends its floating.
LyingThings::Thing& LyingThings::_entry(Node3D& thing) {
    std::erase_if(_things, [&](const Thing& known) { return !known.node || known.node == &thing; });
    return _things.emplace_back(Thing{thing});
}

void LyingThings::lay(Node3D& thing, float above) { _entry(thing).above = above; }

void LyingThings::lay_on(const Cell& cell, Node3D& thing, float above) {
    thing.set_position(Units::cell_to_world(cell, GroundMesh::surface_height(*_grid, cell) + above));
    lay(thing, above);
}

void LyingThings::let_float(Node3D& thing, double phase) {
    Thing& entry = _entry(thing);
    entry.floats = true;
    // Taken from where the thing is now, so it must be put in place before this call.
    entry.rest_y = thing.position().y - static_cast<float>(SwimLook::LOOT_SIT);
    entry.phase = phase;
    set_stepping(true);
}

// Stepping isn't stopped here. The next on_step sees whether something still floats.
void LyingThings::forget(const Node3D& thing) {
    std::erase_if(_things, [&](const Thing& known) { return !known.node || known.node == &thing; });
}

void LyingThings::reseat(const CellRect& changed) {
    for (Thing& thing : _things) {
        if (!thing.node || !changed.holds(cell_of(*thing.node))) continue;
        const float ground = GroundMesh::surface_height(*_grid, cell_of(*thing.node));
        // A floating thing gets a new rest height and is moved by the next step. A lying one has
        // no step to do it, so it is moved at once.
        if (thing.floats)
            thing.rest_y = ground - static_cast<float>(SwimLook::LOOT_SIT);
        else
            set_height(*thing.node, ground + thing.above);
    }
}

void LyingThings::on_step(double seconds) {
    std::erase_if(_things, [](const Thing& thing) { return !thing.node; });
    _seconds += seconds;
    bool any = false;
    for (const Thing& thing : _things) {
        if (!thing.floats) continue;
        any = true;
        const SwimLook::Bob bob = SwimLook::bob_at(_seconds, thing.phase);
        set_height(*thing.node, thing.rest_y + static_cast<float>(bob.rise * SwimLook::LOOT_BOB));
        thing.node->set_turn({thing.node->turn().x, thing.node->turn().y, static_cast<float>(bob.roll)});

        const Cell cell = cell_of(*thing.node);
        // Rings are timed by cell, so several things floating in one cell don't each make their
        // own.
        auto next =
            std::find_if(_next_rings.begin(), _next_rings.end(), [&](const auto& of) { return of.first == cell; });
        // A time of 0 lets a newly found cell ring in this same step.
        if (next == _next_rings.end()) next = _next_rings.insert(next, {cell, 0});
        if (_seconds < next->second) continue;
        // The phase spreads the rings: a phase of 1 waits 0.4 seconds longer than a phase of 0.
        next->second = _seconds + SwimLook::LOOT_RING_SECONDS + 0.4 * thing.phase;
        const glm::vec3& at = thing.node->position();
        // Adding LOOT_SIT back undoes what was taken off for rest_y, so the ring lies still while
        // the thing bobs.
        ringing({at.x, thing.rest_y + static_cast<float>(SwimLook::LOOT_SIT), at.z}, SwimLook::LOOT_RING);
    }
    if (any) return;
    _next_rings.clear();
    set_stepping(false);
}
