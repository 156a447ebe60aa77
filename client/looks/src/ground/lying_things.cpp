/*
 * Keeps loose things at the right height on ground and on liquid. A thing is held by its id either
 * as lying, with a fixed distance above the surface, or as floating, with a resting height around
 * which on_step bobs and rolls it. Changing from one to the other takes it out of the first list,
 * and reseat follows changed ground.
 */
#include "client/ground/lying_things.h"

#include "client/ground/ground_heights.h"
#include "client/swim_look.h"
#include "client/units.h"

namespace {

void set_height(Node3D& thing, float y) { thing.set_position({thing.position().x, y, thing.position().z}); }
void set_roll(Node3D& thing, float roll) { thing.set_turn({thing.turn().x, thing.turn().y, roll}); }

float floating_height(const AreaGrid& grid, const Cell& cell) {
    return GroundMesh::surface_height(grid, cell) - static_cast<float>(SwimLook::LOOT_SIT);
}

}  // namespace

void LyingThings::lay(const Cell& cell, Node3D& thing, float above) {
    // Bobbing leaves a roll behind, which has to be undone on firm ground.
    if (_floating.erase(thing.id()) > 0) set_roll(thing, 0);
    set_height(thing, GroundMesh::surface_height(*_grid, cell) + above);
    _lying[thing.id()] = {thing, cell, above};
}

void LyingThings::lay_on(const Cell& cell, Node3D& thing, float above) {
    // Sets the place within the area; lay then corrects the height.
    thing.set_position(Units::cell_to_world(cell, 0));
    lay(cell, thing, above);
}

void LyingThings::let_float(const Cell& cell, Node3D& thing, double phase) {
    const float rest_y = floating_height(*_grid, cell);
    // Otherwise reseat would lift it back to its lying height.
    _lying.erase(thing.id());
    _floating[thing.id()] = {thing, cell, rest_y, phase};
    set_height(thing, rest_y);
    set_stepping(true);
}

void LyingThings::forget(const Node3D& thing) {
    _lying.erase(thing.id());
    _floating.erase(thing.id());
}

void LyingThings::reseat(const CellRect& changed) {
    // Nodes that are gone must leave the list before the loop uses them.
    std::erase_if(_lying, [](const auto& entry) { return !entry.second.node; });
    for (auto& [id, thing] : _lying)
        if (changed.holds(thing.cell))
            set_height(*thing.node, GroundMesh::surface_height(*_grid, thing.cell) + thing.above);
    // Just the resting height changes; the next step moves the node.
    for (auto& [id, thing] : _floating)
        if (changed.holds(thing.cell)) thing.rest_y = floating_height(*_grid, thing.cell);
}

void LyingThings::on_step(double seconds) {
    std::erase_if(_floating, [](const auto& entry) { return !entry.second.node; });
    if (_floating.empty()) {
        _next_rings.clear();
        return set_stepping(false);
    }
    _seconds += seconds;
    for (const auto& [id, thing] : _floating) {
        const SwimLook::Bob bob = SwimLook::bob_at(_seconds, thing.phase);
        set_height(*thing.node, thing.rest_y + static_cast<float>(bob.rise * SwimLook::LOOT_BOB));
        set_roll(*thing.node, static_cast<float>(bob.roll));

        // Things in one cell share this time, so they don't ring at once. A new cell starts at 0
        // and rings right away.
        double& next = _next_rings[thing.cell];
        if (_seconds < next) continue;
        next = _seconds + SwimLook::LOOT_RING_SECONDS + 0.4 * thing.phase;
        const glm::vec3& at = thing.node->position();
        // Adding LOOT_SIT undoes what floating_height took off, so rings lie on the surface and
        // don't bob.
        ringing({at.x, thing.rest_y + static_cast<float>(SwimLook::LOOT_SIT), at.z}, SwimLook::LOOT_RING);
    }
}
