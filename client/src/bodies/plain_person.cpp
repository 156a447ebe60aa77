/*
 * Builds a person from a tapering coat, a ball for a head and a small nose, and lets _mover carry
 * it about. Cells only set the mover's target; on_step moves it on and copies its place and yaw to
 * the node.
 */
#include "plain_person.h"

#include <cmath>

#include "client/scenery/kit.h"
#include "client/units.h"
#include "core/random.h"
#include "scene/visual.h"

PlainPerson::PlainPerson(const EntityLook& look) : PersonNode(look, Bodies::PERSON) {
    // The colour hangs on the seed, or else the id, so the same person gets the same coat each
    // time.
    Random chance = Random::from_text(look.seed.empty() ? look.id : look.seed);
    const Colour coat = Colour::from_hsv(static_cast<float>(chance.real()), 0.5f, 0.85f), skin{0.86f, 0.68f, 0.53f};
    MeshBuilder on;
    Kit::cyl(on, {0, 0, 0}, {0, 1.35f, 0}, 0.34f, 0.18f, 12, coat);
    Kit::sphere(on, {0, 1.55f, 0}, 0.24f, 8, 12, skin);
    Kit::sphere(on, {0, 1.55f, 0.24f}, 0.05f, 6, 8, Kit::darker(skin, 0.1f));
    MeshNode& model = make<MeshNode>(on.finish(), PlainMaterial::vertex_coloured(0.9f));
    model.set_name("Model");
    _model = &model;
    set_stepping(true);
}

void PlainPerson::set_target_cell(const Cell& cell, float y, int slot) {
    _mover.target = Units::cell_to_world(cell, y, slot);
}

void PlainPerson::snap_to_cell(const Cell& cell, float y, int slot) {
    set_target_cell(cell, y, slot);
    _mover.snap();
    set_position(_mover.position);
}

void PlainPerson::on_step(double seconds) {
    _mover.step(seconds);
    if (position() != _mover.position) set_position(_mover.position);
    if (turn().y != _mover.yaw) set_yaw(_mover.yaw);
    // Jumping and sinking shift the model alone; the node stays where the mover is.
    const float sunk = SwimLook::sink_part(_mover.swim_share()) * 0.9f;
    _model->set_position({0, _mover.jump_rise() - sunk, 0});
}
