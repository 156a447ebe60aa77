/*
 * Draws a character in two ways: as a body on a small stage that can be turned and zoomed, and as
 * a flat figure for lists. On the stage, drags, the wheel and pinches change only _state, which
 * holds yaw, pitch and distance. _place() then carries that over to the camera and the turntables,
 * so it has to follow each change. Apart from that, on_step() keeps fitting the body's size to the
 * picture. The flat figure is a button that is painted from its seed and reports that seed when
 * pressed.
 */
#include "screens/account/character_preview.h"

#include <algorithm>
#include <cmath>

#include "client/bodies/entity_models.h"
#include "client/models/models.h"
#include "client/theme/tev_ui.h"
#include "client/world_names.h"
#include "rules/things/character_seed.h"

namespace {

constexpr float PIVOT_Y = 1.1f;                         // of the turntable, over the feet
constexpr float AIM_FAR_Y = 1.03f, AIM_NEAR_Y = 1.55f;  // of what the camera looks at: the chest, and close up the face
constexpr float EYE_UP = 0.05f;
constexpr float TALLEST = 2.4f;  // up to where a name would hang

constexpr Colour GRASS{0.46f, 0.74f, 0.33f};

const Stage::Look LOOK{.fov = 34, .lamps = {{-40, -30, 1.5f}, {-20, 150, 0.6f}}};

}  // namespace

CharacterPreview3D::CharacterPreview3D(std::string seed, const Appearance& appearance)
    : _stage(view(), LOOK),
      _turntable(_stage.turntable.make<Node3D>("body")),
      _seed(std::move(seed)),
      _appearance(appearance) {
    set_least_size(SIZE);
    set_pointer(Pointer::STOPS);
    // Turning and tilting go around a point 1.1 above the feet. Whatever stands on the ground is
    // set 1.1 lower again, the turf just below and the body in rebuild_body().
    _stage.turntable.set_position({0, PIVOT_Y, 0});
    _stage.camera.near_plane = 0.2f;
    _stage.camera.far_plane = 12;
    WorldNames::show_on(&_stage.camera, false);
    _turntable.add(Models::make("objects/turf", GRASS)).set_position({0, -PIVOT_Y, 0});
    rebuild_body();
    _place();
    set_stepping(true);
}

// Makes the body again from the kept seed and appearance. The old one is freed first, so that two
// never stand on the turf together.
void CharacterPreview3D::rebuild_body() {
    if (_body) _body->free_now();
    EntityLook look;
    look.id = "preview";
    look.show_health_bar = false;
    look.seed = _seed;
    look.appearance = _appearance;
    EntityNode& body = _turntable.add(EntityModels::make(look));
    body.snap_to_cell({}, -PIVOT_Y);
    // Null when what was made is not a PersonNode. The other methods check for that before they
    // use it.
    _body = dynamic_cast<PersonNode*>(&body);
}

void CharacterPreview3D::set_appearance(const Appearance& appearance) {
    // Kept even when there is no body to dress, so that the next rebuild_body() wears it.
    _appearance = appearance;
    if (_body) _body->set_appearance(appearance);
}

// Whoever is taller than the picture stands there a little smaller. Some bodies are worn only once they have been read.
void CharacterPreview3D::on_step(double) {
    if (!_body) return;
    // A body that needs 3 gets 2.4 / 3 = 0.8, and one that needs 2 stays at 1, as nobody is made
    // larger.
    const float size = std::min(TALLEST / _body->room_above(), 1.0f);
    _turntable.set_scale(size);
    // Shrinking goes toward the pivot and would lift the feet, so the body is lowered by as much.
    // At 0.8 the feet are 0.88 under the pivot instead of 1.1, and 1.1 * (0.8 - 1) = -0.22 makes
    // up for it.
    _turntable.set_position({0, PIVOT_Y * (size - 1), 0});
}

// --- The view ---

void CharacterPreview3D::_turn_by(const glm::vec2& way) {
    _state.yaw += way.x * DRAG_RATE;
    // The tilt is held within its limit both ways, while the yaw may go round and round.
    _state.pitch = std::clamp(_state.pitch + way.y * DRAG_RATE, -PITCH_LIMIT, PITCH_LIMIT);
    _place();
}

// The one place that limits the distance, so the wheel and the pinch may ask for any.
void CharacterPreview3D::_zoom_to(float distance) {
    _state.distance = std::clamp(distance, DISTANCE_MIN, DISTANCE_MAX);
    _place();
}

void CharacterPreview3D::_place() {
    // 0 at the default distance and beyond, 1 at the nearest. Halfway in, at 0.5, the aim is 1.29
    // high, midway between chest and face.
    const float near = std::clamp((DISTANCE_DEFAULT - _state.distance) / (DISTANCE_DEFAULT - DISTANCE_MIN), 0.0f, 1.0f);
    const glm::vec3 aim(0, glm::mix(AIM_FAR_Y, AIM_NEAR_Y, near), 0);
    _stage.camera.set_position(aim + glm::vec3(0, EYE_UP, _state.distance));
    _stage.camera.look_at(aim);
    // Whichever way it is turned, it tilts toward the viewer.
    _stage.turntable.set_turn({_state.pitch, 0, 0});
    _turntable.set_yaw(_state.yaw);
}

// --- Fingers and the pointer: nothing of them reaches a page that it stands in ---

void CharacterPreview3D::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    if (event.is_key()) return;
    event.take();
    // An echo is taken like the rest but moves nothing.
    if (event.echo) return;
    if (event.is_touch()) return _hear_finger(event);
    // One notch forward divides the distance by WHEEL_STEP and one back multiplies by it, so
    // within the limits the two cancel out.
    if (event.type == WHEEL) return _zoom_to(_state.distance * std::pow(WHEEL_STEP, -event.by.y));
    if (event.button == PointerButton::LEFT && event.type != POINTER_MOVE) _is_dragged = event.type == POINTER_DOWN;
    // The place is noted on moves without a drag and on presses too, so a drag's first step is
    // measured from where the pointer really was.
    const glm::vec2 from = std::exchange(_pointer_at, event.local);
    if (event.type == POINTER_MOVE && _is_dragged) _turn_by(event.local - from);
}

// The distance between the first two fingers, or 0 while there are fewer. A third finger does not
// count.
float CharacterPreview3D::_span() const {
    return _fingers.size() < 2 ? 0 : glm::distance(_fingers[0].second, _fingers[1].second);
}

// Keeps a list of the fingers that are down, in the order they came. One that is already known is
// not added twice, one that never came down here is ignored, and anything but a down or a move
// takes its finger off the list.
void CharacterPreview3D::_hear_finger(const ScreenEvent& event) {
    using enum InputEvent::Type;
    const auto known = std::find_if(_fingers.begin(), _fingers.end(),
                                    [&event](const auto& finger) { return finger.first == event.finger; });
    if (event.type == TOUCH_DOWN) {
        if (known == _fingers.end()) _fingers.emplace_back(event.finger, event.local);
        return;
    }
    if (known == _fingers.end()) return;
    if (event.type != TOUCH_MOVE) {
        _fingers.erase(known);
        return;
    }
    // Has to be measured before the finger's new place is stored, or the old and new spans would
    // be the same.
    const float span = _span();
    const glm::vec2 from = std::exchange(known->second, event.local);
    if (_fingers.size() == 1) return _turn_by(event.local - from);
    // Fingers going from 100 to 200 apart halve the distance. Spans of 1 or less are passed over,
    // which also keeps the division away from zero.
    if (span > 1 && _span() > 1) _zoom_to(_state.distance * span / _span());
}

// --- In lists ---

CharacterPreview::CharacterPreview(std::string seed) : _seed(std::move(seed)) {
    set_least_size(LEAST_SIZE);
    set_selected(false);
    // The seed is read at the press, so after set_seed() it is the new one that is reported.
    pressed.connect([this] { seed_picked(_seed); });
}

void CharacterPreview::set_seed(std::string seed) {
    _seed = std::move(seed);
    redraw();
}

void CharacterPreview::set_selected(bool on) {
    using namespace TevUI;
    _selected = on;
    set_box(TevUI::box(PLUM.with_alpha(0.75f), on ? GOLD : PANEL_RULE, on ? 3 : 2, 10));
    redraw();
}

void CharacterPreview::paint(Pen& pen) {
    const glm::vec2 size = pen.size();
    const Colour tint = CharacterSeed::tint_for(_seed);
    // All measures are shares of the size. On 100 by 100 the head reaches from 17 to 43 down, and
    // the body from 46 to 84 down and from 32 to 68 across.
    const float width = 0.36f * size.x;
    pen.disc({size.x / 2, 0.3f * size.y}, 0.13f * size.y, tint);
    BoxStyle body = TevUI::box(tint);
    body.radius = {width / 2, width / 2, 2, 2};
    pen.box({{(size.x - width) / 2, 0.46f * size.y}, {width, 0.38f * size.y}}, body);
    if (_selected) pen.frame({glm::vec2(2), size - 4.0f}, TevUI::GOLD, 2);
}
