/*
 * Puts a placed thing on screen and keeps its picture in step with the game. The constructor
 * builds a tower or the model of the kind, then fits shadow, ground light and bar to that model's
 * measures. Optional behaviour is asked of the model through offers, so a request that the model
 * has no part for is passed by. Flash, death and floating keep separate state but share on_step,
 * which runs only while stepping is switched on. The node holds the place in the world, while
 * bobbing and sinking move the model inside it.
 */
#include "client/bodies/thing_node.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "blob_shadow.h"
#include "client/bodies/body_numbers.h"
#include "client/bodies/health_bar.h"
#include "client/effects/ground_light.h"
#include "client/models/door_colour.h"
#include "client/models/model_parts.h"
#include "client/models/stand_in.h"
#include "client/models/tower_model.h"
#include "client/swim_look.h"
#include "client/units.h"
#include "core/clock.h"
#include "crumble.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"

namespace {

constexpr double DEATH_SECONDS = 0.4;
constexpr double ROLL_UP_AT_MOST = 2;
constexpr float OUTLINE_SCALE = 1.12f;
constexpr float FLAT = 0.12f;  // what is lower casts no shadow
constexpr float BAR_ABOVE = 0.15f;
constexpr float DECK_SHARE = 0.35f;  // of its broadest level: what is smaller is no deck
constexpr Colour STRUCK{1, 0.95f, 0.85f, 0.75f};

// A look that TowerLooks can read wins; failing that, the two plain tower kinds get a spec that
// holds only whether it blocks. Other kinds yield nothing, and the constructor then takes the
// model from StandIn.
std::optional<TowerLook> tower_of(const EntityLook& look) {
    if (auto told = TowerLooks::spec_of(look.tower, look.kind)) return told;
    if (look.kind != "tower" && look.kind != "blocking-tower") return std::nullopt;
    return TowerLooks::spec_of(Value::object({{"blocks", look.kind == "blocking-tower"}}));
}

// Reaches only meshes that are direct children of the model. An alpha of 0, as _end_flash passes,
// takes the colour away again.
void show_flash(Node3D& model, const Colour& colour) {
    for (const auto& child : model.children())
        if (auto* const mesh = dynamic_cast<MeshNode*>(child.get())) mesh->flash = colour;
}

// Of what is solid: a sign over it or lights around it throw no shadow.
Box solid_bounds(const Node3D& model) {
    Box all;
    // Undoing the model's world transform gives a box in the model's own space, so its position,
    // its yaw and the shrinking in _step_death do not alter the measures.
    const glm::mat4 to_model = glm::inverse(model.world_transform());
    model.walk([&](const Node& node) {
        const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
        if (mesh && mesh->visible() && mesh->mesh() && !Outline3D::is_light(*mesh))
            all.add(mesh->own_bounds().moved(to_model * mesh->world_transform()));
        return node.visible();
    });
    return all;
}

// The highest level on which there is room to stand: of the table itself, not of the jug on it, nor of a lamp's foot.
float deck_height(const Node3D& model, float model_height) {
    constexpr float STEP = 0.02f;  // what differs by less is one level
    // Maps each height, in steps of 0.02, to the area of upward faces found there. A table top at
    // 0.8 lands on level 40; with an area of 1 it asks for at least 0.35, so a jug lid of 0.02 at
    // 1.1 is passed over and 0.8 is returned.
    std::map<int, float> flat_areas;
    const glm::mat4 to_model = glm::inverse(model.world_transform());
    model.walk([&](const Node& node) {
        const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
        if (!node.visible() || !mesh || !mesh->mesh()) return node.visible();
        const glm::mat4 place = to_model * mesh->world_transform();
        for (const Surface& surface : mesh->mesh()->surfaces())
            for (std::size_t i = 0; i + 2 < surface.corner_count(); i += 3) {
                const auto corner = [&](std::size_t k) {
                    return glm::vec3(place * glm::vec4(surface.positions[surface.corner(k)], 1));
                };
                const glm::vec3 a = corner(i), up = glm::cross(corner(i + 2) - a, corner(i + 1) - a);
                // Crossed in this order, up points upwards for faces that run clockwise seen from
                // above. The 0.9 lets through what is within about 26 degrees of level, and half
                // of up.y is the triangle's area as seen from above.
                if (up.y > 0.9f * glm::length(up)) flat_areas[static_cast<int>(std::lround(a.y / STEP))] += up.y / 2;
            }
        return true;
    });
    float broadest = 0;
    for (const auto& [level, area] : flat_areas) broadest = std::max(broadest, area);
    for (auto level = flat_areas.rbegin(); level != flat_areas.rend(); ++level)
        if (const float height = static_cast<float>(level->first) * STEP;
            height > SwimLook::DECK_ABOVE && level->second >= broadest * DECK_SHARE)
            return height;
    return model_height;
}

}  // namespace

// --- How it stands ---

ThingNode::ThingNode(const EntityLook& look) : EntityNode(look.id, look.kind), _look(look), _tower(tower_of(look)) {
    _model = &add(_tower ? std::make_unique<TowerModel>(*_tower) : StandIn::model_or_stand_in(kind));
    const Offset centre = PlacementRules::centre_offset(kind, look.facing);
    _model->set_position(glm::vec3(centre.x, 0, centre.y) * Units::CELL_3D);
    _model->set_yaw(static_cast<float>(PlacementRules::yaw_of(kind, look.facing)));

    if (auto* const wild = _model->offers<ModelParts::Varies>()) wild->vary(entity_id);
    if (auto* const bed = _model->offers<ModelParts::Sheds>(); bed && look.sheds > 0) bed->set_sheds(look.sheds);
    if (auto* const door = _model->offers<ModelParts::OwnDoor>()) {
        door->set_dest_name(look.label);
        door->set_owner_colour(DoorColour::of_wire(look.colour));
    }
    _add_shadow();
    _add_light();
    _add_bar();
}

// Lights cast no shadows, so what stands on the ground brings its own.
void ThingNode::_add_shadow() {
    const Box box = solid_bounds(*_model);
    if (box.empty() || box.high.y < FLAT) return;
    // Only what is near the ground darkens it: a crown does less than a long table.
    const Footprint covers = PlacementRules::footprint_of(kind);
    // A tree 3 high with a crown 4 wide on one cell: the crown alone would give 2.53, but near is
    // 1.7, so 1.7 is used. A table 1 high and 3 long on three cells has near at 0.9, but its
    // footprint allows 1.86, so it keeps almost all of its 1.91.
    const float near = box.size().y * 0.4f + 0.5f;
    const glm::vec3 most(std::max(near, static_cast<float>(covers.width) * 0.62f), 0,
                         std::max(near, static_cast<float>(covers.depth) * 0.62f));
    const glm::vec3 reach = glm::min(box.size() * 0.62f + 0.05f, most);
    _shadow = &add(blob_shadow(1));
    _shadow->set_position(_model->position() + _shadow->position());
    _shadow->set_yaw(_model->turn().y);
    _shadow->set_scale({reach.x, 1, reach.z});
}

void ThingNode::_add_light() {
    auto light = GroundLight::of(*_model);
    if (!light) return;
    _light = &add(std::move(light));
    _light->set_position(_model->position());
}

void ThingNode::_leave_ground() {
    for (Node3D* const mark : {_shadow, _light})
        if (mark) mark->set_visible(false);
}

void ThingNode::_add_bar() {
    const auto* const lasts = _model->offers<ModelParts::Lasts>();
    // Here -1 stands for no known end. Only a tower whose model tells its time left gets a life
    // bar, and it may have one even when it cannot be hurt.
    const double left_ms = lasts ? lasts->seconds_left() * 1000 : -1;
    const double life_ms = left_ms >= 0 && _tower ? TowerLooks::life_ms(*_tower) : -1;
    const bool can_be_hurt = _look.show_health_bar && (Kinds::row(kind).hp_max > 0 || _tower);
    if (!can_be_hurt && life_ms <= 0) return;
    _bar = &make<HealthBar>(model_height() + BAR_ABOVE, can_be_hurt);
    _bar->set_position({_model->position().x, _bar->position().y, _model->position().z});
    // The whole is never less than what is left: with 9000 left of 8000, the bar takes 9000 as
    // full.
    if (life_ms > 0) _bar->set_life(left_ms, std::max(life_ms, left_ms));
}

// During its end the new target is kept but the node is not moved here; _step_death counts the
// fall from _target, so a dying thing shifts on its next step.
void ThingNode::set_target_cell(const Cell& cell, float y, int slot) {
    const glm::vec3 target = Units::cell_to_world(cell, y, slot);
    if (target == _target && !_is_ending && position() == target) return;
    _target = target;
    if (!_is_ending) set_position(target);
}

float ThingNode::model_height() const {
    if (const auto* const told = _model->offers<ModelParts::Tall>()) return told->height();
    const Box box = solid_bounds(*_model);
    return box.empty() || box.high.y <= 0 ? 1 : box.high.y;
}

std::vector<Cell> ThingNode::cells() const {
    return PlacementRules::cells_facing(kind, Units::cell_of(position()), _look.facing);
}

glm::vec2 ThingNode::body_half() const {
    const Box box = solid_bounds(*_model);
    return glm::vec2(box.size().x, box.size().z) / 2.0f;
}

float ThingNode::room_above() const {
    return _bar && _bar->visible() ? _bar->position().y + HealthBar::TOP : model_height();
}

void ThingNode::set_health(int hp, int hp_max) {
    if (_bar) _bar->set_health(hp, hp_max);
}

void ThingNode::set_label(const std::string& text) {
    if (text == _look.label) return;
    _look.label = text;
    if (auto* const door = _model->offers<ModelParts::OwnDoor>()) door->set_dest_name(text);
}

void ThingNode::set_colour(const std::string& hex) {
    if (hex == _look.colour) return;
    _look.colour = hex;
    if (auto* const door = _model->offers<ModelParts::OwnDoor>()) door->set_owner_colour(DoorColour::of_wire(hex));
}

void ThingNode::set_open(bool on) {
    if (auto* const lid = _model->offers<ModelParts::Opens>()) lid->set_open(on);
}

bool ThingNode::set_words(const std::string& title, const std::string& small) {
    auto* const board = _model->offers<ModelParts::Worded>();
    if (board) board->set_words(title, small);
    return board;
}

void ThingNode::appear() {
    if (auto* const rug = _model->offers<ModelParts::Rolls>()) rug->unroll();
}

void ThingNode::set_outlined(bool on) {
    if (on == !_outline.empty()) return;
    if (!on) return Outline3D::clear(_outline);
    _outline = Outline3D::apply_scaled(*_model, OUTLINE_SCALE);
}

glm::vec3 ThingNode::bolt_origin() const {
    const auto* const orb = _model->child<Node3D>("socket_orb");
    return orb ? orb->world_position() : to_world(_model->position() + glm::vec3(0, model_height(), 0));
}

// --- What happens to it ---

void ThingNode::on_step(double seconds) {
    if (_flash_until_ms > 0 && Clock::now_ms() >= _flash_until_ms) _end_flash();
    if (_dying >= 0) _step_death(seconds);
    if (_floating.on) _step_afloat(seconds);
}

void ThingNode::flash() {
    show_flash(*_model, STRUCK);
    _flash_until_ms = Clock::now_ms() + Bodies::THING.flash_ms;
    set_stepping(true);
}

void ThingNode::_end_flash() {
    show_flash(*_model, {1, 1, 1, 0});
    _flash_until_ms = 0;
    // Death and floating need on_step too, so the end of a flash may stop it only when neither
    // runs.
    set_stepping(_dying >= 0 || _floating.on);
}

void ThingNode::die() {
    // The flag is shared with sink, so a thing that already sinks or dies ignores this call.
    if (std::exchange(_is_ending, true)) return;
    if (auto* const rug = _model->offers<ModelParts::Rolls>()) {
        // Connected before the roll begins, so that its end cannot be missed; the timer frees the
        // thing if the signal has not come within 2 seconds.
        rug->rolled_up.once(*this, [this] { free_later(); });
        after(ROLL_UP_AT_MOST, [this] { free_later(); });
        return rug->roll_up();
    }
    if (_bar) _bar->set_visible(false);
    if (_tower || TowerLooks::is_tower_kind(kind)) return _crumble();
    _dying = 0;
    set_stepping(true);
}

ThingRemains ThingNode::remains_of(ThingNode& thing) {
    // Outline and flash come off first, since afterwards the thing no longer exists to remove
    // them. Place and turn are noted for the caller before they are zeroed on the model; the
    // reference to the thing is dead once free_now has run.
    thing.set_outlined(false);
    thing._end_flash();
    ThingRemains left{take_out(*thing._model), thing.position() + thing._model->position(), thing._model->turn().y};
    thing.free_now();
    left.model->set_position(glm::vec3(0));
    left.model->set_turn(glm::vec3(0));
    return left;
}

void ThingNode::_step_death(double seconds) {
    _dying += seconds;
    // Halfway, at 0.2 seconds, it stands 0.6 below its target at 0.7 of its height. Both are
    // reckoned from the share and not added up frame by frame, so uneven frames leave no drift.
    const auto share = static_cast<float>(std::min(_dying / DEATH_SECONDS, 1.0));
    set_position(_target - glm::vec3(0, 1.2f * share, 0));
    set_scale({1, 1 - 0.6f * share, 1});
    if (share >= 1) free_later();
}

void ThingNode::_crumble() {
    // Measured before the model is hidden, because solid_bounds leaves out hidden meshes. The node
    // itself has to live on until Crumble, its child, reports the end.
    const float height = model_height();
    _model->set_visible(false);
    _leave_ground();
    make<Crumble>(entity_id, TowerLooks::material_of(_tower.value_or(TowerLook())), height, [this] {
        free_later();
    }).set_position(_model->position());
}

// --- On the water ---

void ThingNode::set_afloat(Ring ring, double sink_in) {
    _floating.ring = std::move(ring);
    if (sink_in >= 0) _floating.sink_in = sink_in;
    // A repeated call only renews the ring callback and, when it is not negative, sink_in; the
    // rest is set up once.
    if (std::exchange(_floating.on, true)) return;
    _floating.phase = SwimLook::phase_of(entity_id);
    _floating.next_ring = SwimLook::THING_FIRST_RING;
    // Lowers the model until its deck lies at the node's own height: a deck at 0.8 gives -0.8.
    _floating.rest_y = -deck_height(*_model, model_height());
    _model->set_position({_model->position().x, _floating.rest_y, _model->position().z});
    if (_bar) _bar->set_visible(false);
    _leave_ground();
    set_stepping(true);
}

void ThingNode::sink() {
    if (sinking()) return;
    // Floating has to be set up first, as the sinking starts from rest_y and needs stepping. The
    // stored callback goes in as a copy and comes back unchanged.
    if (!_floating.on) set_afloat(_floating.ring);
    _floating.sinking = 0;
    _is_ending = true;
    _send_ring(true);
}

void ThingNode::_step_afloat(double seconds) {
    Floating& water = _floating;
    water.seconds += seconds;
    glm::vec3 at = _model->position(), turn = _model->turn();
    if (sinking()) {
        water.sinking += seconds;
        const float share = std::min(static_cast<float>(water.sinking) / SwimLook::SINK_SECONDS, 1.0f);
        // The square makes it start slowly: at half the time it has gone a quarter of the way
        // down.
        at.y = water.rest_y - share * share * (SwimLook::SINK_DEPTH + SwimLook::DECK_ABOVE);
        turn.x = 0.25f * share;
        if (share >= 1) free_later();
    } else {
        const SwimLook::Bob bob = SwimLook::bob_at(water.seconds, water.phase);
        at.y = water.rest_y + static_cast<float>(bob.rise - SwimLook::settle_at(water.seconds, water.sink_in));
        turn.x = static_cast<float>(bob.roll);
        if ((water.next_ring -= seconds) <= 0) {
            _send_ring(false);
            water.next_ring = SwimLook::ring_gap(water.phase, ++water.rings);
        }
    }
    _model->set_position(at);
    _model->set_turn(turn);
}

void ThingNode::_send_ring(bool last) {
    if (!_floating.ring || !in_scene()) return;
    const Footprint footprint = PlacementRules::footprint_facing(kind, _look.facing);
    const glm::vec3& middle = _model->position();
    _floating.ring(world_position() + glm::vec3(middle.x, -SwimLook::DECK_ABOVE, middle.z),
                   static_cast<float>(std::max(footprint.width, footprint.depth)), last);
}

// At rest the model stands at rest_y and the deck at the node's height. A bob that puts the model
// at -0.77 with rest_y at -0.8 raises the deck by 0.03.
float ThingNode::deck_y() const {
    return world_position().y + (in_scene() ? _model->position().y - _floating.rest_y : 0);
}
