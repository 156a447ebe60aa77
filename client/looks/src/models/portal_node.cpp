/*
 * Shows a portal as an upright ring with a veil across it, rising motes and a sign with the name
 * of where it leads. The constructor builds the parts that the state calls for, and only a
 * passable portal gets motes and is stepped. on_step then turns the ring, pulses the veil and
 * lifts the motes. set_carried ends all that and leaves a still, solid form with a broader band.
 * Sign, motes and inner rim may be missing, so their pointers have to be checked outside the paths
 * that guarantee them.
 */
#include "client/models/portal_node.h"

#include <cmath>

#include "client/ground/ground_look.h"
#include "client/theme/tev_ui.h"
#include "client/world_names.h"
#include "scene/shapes.h"
#include "text/world_text.h"

namespace {

constexpr float RADIUS = PortalNode::RING_RADIUS;
constexpr float THICKNESS = 0.12f;
constexpr float RIM_WIDTH = 0.035f;
constexpr float SPIN_SECONDS = 8, PULSE_SECONDS = 2.5f;
constexpr float VEIL_ALPHA_MIN = 0.18f, VEIL_ALPHA_MAX = 0.42f;
constexpr int MOTES = 5;
constexpr float MOTE_RISE = 1.6f, MOTE_SECONDS = 3;
constexpr float SIGN_Y = RADIUS + 1.05f, LAND_SIGN_Y = RADIUS + 2;  // clear of the name of whoever stands there

constexpr Colour ROSE_EDGE{0.431f, 0.106f, 0.243f};

// Both meshes are shared by all portals. The broad band grows inwards only, so the outer edge
// stays at RADIUS and the ring keeps its place.
const std::shared_ptr<Mesh>& band(bool wide) {
    static const auto slim = Shapes::torus(RADIUS - THICKNESS, RADIUS, 40, 10);
    static const auto broad = Shapes::torus(RADIUS - 2 * THICKNESS, RADIUS, 40, 10);
    return wide ? broad : slim;
}

// Reaches 0.01 past the given edge into the band, so no slit shows between them. Each call makes a
// new mesh.
std::shared_ptr<Mesh> inner_rim(float edge) { return Shapes::torus(edge - RIM_WIDTH, edge + 0.01f, 40, 6); }

Colour pale(const Colour& colour) { return colour.mixed({1, 1, 1}, 0.45f); }

}  // namespace

PortalNode::PortalNode(Look look) : Node3D("Portal"), _look(std::move(look)) {
    // A hidden portal is still built, only not shown, so the ring and veil pointers are valid in
    // every state.
    set_visible(_look.state != State::HIDDEN);
    const bool passable = _look.state == State::PASSABLE;
    _build_ring();

    static const auto disc = Shapes::cylinder(RADIUS - THICKNESS, RADIUS - THICKNESS, 0.02f, 40);
    // Each portal needs a veil paint of its own, since its colour and alpha change with the
    // portal's steps; the disc is shared.
    _veil_paint = PlainMaterial::unlit({}, Blending::ALPHA);
    _veil_paint->faces = Faces::BOTH;
    _veil = &make<MeshNode>(disc, _veil_paint);
    _veil->set_name("portal_veil");
    _veil->set_position({0, RADIUS, 0});
    // The disc is made lying flat; a quarter turn about x stands it up in the plane of the ring.
    _veil->set_turn({PI / 2, 0, 0});
    _paint_veil(VEIL_ALPHA_MIN);

    if (passable) {
        static const auto ball = Shapes::sphere(0.05f, 0.1f, 8, 6);
        _mote_paint = PlainMaterial::unlit(_look.land ? _look.owner_colour : TevUI::GOLD);
        _mote_paint->next_pass = GroundLook::glow_mask_material();
        _motes = &make<MeshSwarm>(ball, MOTES, _mote_paint);
        _motes->set_name("portal_motes");
        // Stepping is switched on only here, next to the motes, which is why on_step may use
        // _motes without a check.
        set_stepping(true);
    }
    _build_sign();
}

void PortalNode::_build_ring() {
    const bool passable = _look.state == State::PASSABLE;
    _band = PlainMaterial::lit(!passable ? TevUI::INK_SOFT : _look.land ? _look.owner_colour : TevUI::GOLD, 0.4f);
    if (passable) {
        _band->emission = _look.land ? _owner_edge() : TevUI::GOLD_OUTLINE;
        _band->emission_strength = 0.6f;
    }
    _ring = &make<MeshNode>(band(false), _band);
    _ring->set_name("portal_ring");
    _ring->set_position({0, RADIUS, 0});
    _ring->set_turn({PI / 2, 0, 0});
    // Only passable land portals get the cream rims. Being children of the ring they take over its
    // place, tilt and spin. Otherwise _inner_rim stays null.
    if (!_look.land || !passable) return;
    static const auto cream = PlainMaterial::unlit(TevUI::CREAM);
    static const auto outer = Shapes::torus(RADIUS - 0.01f, RADIUS + RIM_WIDTH, 40, 6);
    _ring->make<MeshNode>(outer, cream);
    _inner_rim = &_ring->make<MeshNode>(inner_rim(RADIUS - THICKNESS), cream);
}

// The sign belongs to the node it is added to; the reference is only good until that node or the
// sign itself is freed.
WorldText& PortalNode::add_sign(Node3D& to, const std::string& name, float pixel) {
    TextStyle style;
    style.font = TevUI::pixel_font();
    style.size = 48;
    style.outline = 12;
    style.outline_colour = {0, 0, 0, 0.9f};
    SignLook look;
    look.pixel = pixel;
    look.over_all = true;
    WorldText& sign = WorldNames::tag(to.make<WorldText>(name, style, look));
    sign.set_name("portal_sign");
    return sign;
}

void PortalNode::_build_sign() {
    if (_look.dest_name.empty() || _carried) return;
    _sign = &add_sign(*this, _look.dest_name, 0.009f);
    _sign->set_position({0, _look.land ? LAND_SIGN_Y : SIGN_Y, 0});
}

// A name replaced by another only changes the text, an empty name removes the sign, and a first
// name builds one. The name is stored beforehand because _build_sign reads it from there. While
// carried it is kept but gets no sign.
void PortalNode::set_dest_name(const std::string& name) {
    if (name == _look.dest_name) return;
    _look.dest_name = name;
    if (_sign && !name.empty()) return _sign->set_text(name);
    // The pointer is cleared in the same step as the sign is freed, so that _sign never points to
    // a dead node.
    if (_sign) std::exchange(_sign, nullptr)->free_now();
    _build_sign();
}

Colour PortalNode::_owner_edge() const {
    return _look.owner_colour == DoorColour::ROSE ? ROSE_EDGE : _look.owner_colour.mixed({0, 0, 0}, 0.25f);
}

void PortalNode::set_owner_colour(const Colour& colour) {
    if (colour == _look.owner_colour) return;
    _look.owner_colour = colour;
    // The colour is remembered in any case, but shows only on passable land portals. This check
    // also ensures that _mote_paint exists.
    if (!_look.land || _look.state != State::PASSABLE) return;
    _band->colour = colour;
    _band->emission = _owner_edge();
    _mote_paint->colour = colour;
    if (_carried) _paint_veil(1);
}

// Being carried comes before the state: the veil then takes a pale shade of the band's colour,
// whether passable or not.
void PortalNode::_paint_veil(float alpha) {
    const Colour colour = _carried                         ? pale(_look.land ? _look.owner_colour : TevUI::GOLD)
                          : _look.state == State::PASSABLE ? TevUI::SKY
                                                           : TevUI::INK_SOFT;
    _veil_paint->colour = colour.with_alpha(alpha);
}

void PortalNode::set_carried() {
    // Must be set before _paint_veil, which picks the colour by it. Stepping has to stop as well,
    // or the next step would bring the thin, pulsing alpha back.
    _carried = true;
    set_stepping(false);
    _ring->set_mesh(band(true));
    if (_inner_rim) _inner_rim->set_mesh(inner_rim(RADIUS - 2 * THICKNESS));
    _veil_paint->blending = Blending::SOLID;
    _veil_paint->is_lit = true;
    _paint_veil(1);
    if (_motes) _motes->set_visible(false);
    if (_sign) std::exchange(_sign, nullptr)->free_now();
}

void PortalNode::on_step(double seconds) {
    _seconds += seconds;
    const auto now = static_cast<float>(_seconds);
    // One turn takes 8 seconds, so after 2 the ring stands at a quarter. fmod drops whole turns
    // and keeps the angle small.
    _ring->set_yaw(std::fmod(now / SPIN_SECONDS, 1.0f) * 2 * PI);
    // Brings the sine from -1..1 to 0..1: the veil is at its densest, 0.42, after 0.625 seconds
    // and at its thinnest, 0.18, after 1.875.
    const float pulse = (std::sin(2 * PI * now / PULSE_SECONDS) + 1) / 2;
    _paint_veil(VEIL_ALPHA_MIN + (VEIL_ALPHA_MAX - VEIL_ALPHA_MIN) * pulse);
    for (int i = 0; i < MOTES; ++i) {
        const float place = static_cast<float>(i) / MOTES, angle = place * 2 * PI;
        // The same fraction sets a mote's direction and its head start, so they do not rise side
        // by side. Mote 2 starts at 0.4 of the way, 0.64 high, and drops back to the floor after
        // 1.8 seconds.
        const float risen = std::fmod(now / MOTE_SECONDS + place, 1.0f);
        const float reach = RADIUS - THICKNESS;
        _motes->place(static_cast<std::size_t>(i),
                      {std::cos(angle) * reach * 0.6f, risen * MOTE_RISE, std::sin(angle) * reach * 0.2f});
    }
}
