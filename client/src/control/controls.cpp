#include "client/control/controls.h"

#include <algorithm>
#include <cmath>

#include "client/area/deaths.h"
#include "client/area/footing.h"
#include "client/area/ground_under.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/camera_follow.h"
#include "client/session/account_session.h"
#include "client/spells/spell_placing.h"
#include "client/things/wings.h"
#include "scene/platform.h"
#include "ui/screen.h"

namespace {

constexpr float WHEEL_STEP = 1.1f;

struct MoveKey {
    const char* action;
    Key key, arrow;
    int axis;  // of the screen
    float way;
};
constexpr MoveKey MOVE_KEYS[] = {{"move_north", Key::W, Key::UP, 1, -1},
                                 {"move_south", Key::S, Key::DOWN, 1, 1},
                                 {"move_east", Key::D, Key::RIGHT, 0, 1},
                                 {"move_west", Key::A, Key::LEFT, 0, -1}};

// The pointer that a finger is too, and a button without a use.
bool means_nothing(const ScreenEvent& event) {
    const bool is_button = event.type == InputEvent::Type::POINTER_DOWN || event.type == InputEvent::Type::POINTER_UP;
    return event.echo || (is_button && event.button != PointerButton::LEFT && event.button != PointerButton::RIGHT);
}

int pointer_of(const ScreenEvent& event) {
    return event.is_touch()                       ? event.finger
           : event.button == PointerButton::RIGHT ? Gestures::RIGHT_BUTTON
                                                  : Gestures::LEFT_BUTTON;
}

}  // namespace

Controls::Controls(ClientMain& client)
    : viewpoint(client),
      view(client, _mode, viewpoint),
      approach(client),
      errand(approach),
      tap_walk(client, approach),
      gestures(_mode),
      steering(client, _mode, view),
      help_out(client),
      script(client),
      _client(client),
      _mode(ControlPref::current()) {
    _connect_gestures();
    client.session.choices.control_mode_changed.connect(_life, [this](const ControlMode& mode) { set_mode(mode); });
    client.deaths->local_died.connect([this](bool) { approach.give_up(); });
}

void Controls::set_mode(const ControlMode& mode) {
    if (mode == _mode) return;
    approach.give_up();
    let_go();
    _mode = mode;
    if (!mode.turns) view.face_north();
}

void Controls::hold_back(HeldBy why, bool on) {
    const bool drops_tap = on && gestures.may_be_tap();
    if (on && (_held_by & why) == 0) let_go();
    if (on && (why == TALK || why == OFFER)) approach.give_up();
    if (on && (why == TALK || why == COVER)) _client.placing->cancel_placing();
    _held_by = static_cast<std::uint8_t>(on ? _held_by | why : _held_by & ~why);
    if (drops_tap) _log_dropped_tap("tapped=true");
}

void Controls::_connect_gestures() {
    gestures.answers_taps = [this](const glm::vec2& at) { return taps.any_under(at); };
    gestures.aims = [this] { return !_client.placing->placing_spell().empty(); };
    gestures.may_drag = [this](const glm::vec2& at) {
        return _mode.turns && _screen && CameraFollow::in_pan_area(at, _screen->size());
    };
    gestures.tapped.connect([this](const glm::vec2& at) {
        if (!_take_tap(at, "pending") && _mode.ground == ControlMode::Ground::TAP) tap_walk.tap(at);
    });
    gestures.missed_tap.connect([this] { _log_dropped_tap("tapped=false"); });
    gestures.pressed_ground.connect([this](const glm::vec2&) { taps.missed(); });
    taps.missed.connect([this] {
        if (errand.is_live()) approach.give_up();  // the player wants something else by now
    });
    gestures.hold_began.connect([this](const glm::vec2&) { steering.touch_ground(); });
    gestures.dragged.connect([this](const glm::vec2& by) { view.turn_by(by); });
    gestures.pinched.connect([this](float factor) { view.zoom_by(1 / factor); });
    gestures.run_wished.connect([this](bool on) { _client.body->gait.wish(Gait::FINGER, on); });
}

void Controls::listen_to(Screen& screen) {
    _screen = &screen;
    for (const MoveKey& key : MOVE_KEYS) screen.bind_action(key.action, {key.key, key.arrow});
    screen.bind_action("run", {Key::SHIFT_LEFT, Key::SHIFT_RIGHT});
    screen.bind_action("jump", {Key::SPACE});
    screen.watched.connect(_life, [this](const ScreenEvent& event) { _watch(event); });
    screen.listen(_client.scene->world(), [this](ScreenEvent& event) { _hear(event); });
    Platform::current().focused.connect(_life, [this](bool on) {
        if (!on) let_go();
    });
    Platform::current().paused.connect(_life, [this] { let_go(); });
}

// --- Events ---

// Presses that no control has taken.
void Controls::_hear(ScreenEvent& event) {
    if (is_held_back() || !_client.body->is_here()) return;
    if (event.is_key()) return _hear_key(event);
    if (means_nothing(event)) return;
    if (event.type == InputEvent::Type::WHEEL && event.by.y != 0)
        view.zoom_by(std::pow(WHEEL_STEP, -event.by.y));  // a trackpad turns it by parts of a notch
    if (event.type == InputEvent::Type::TOUCH_DOWN || event.type == InputEvent::Type::POINTER_DOWN)
        gestures.press(pointer_of(event), event.at, Clock::now_ms());
}

// What was pressed is heard to its end, wherever that is and whatever has opened meanwhile.
void Controls::_watch(const ScreenEvent& event) {
    if (means_nothing(event)) return;
    switch (event.type) {
        case InputEvent::Type::TOUCH_MOVE:
            return gestures.move(event.finger, event.at, event.by);
        case InputEvent::Type::POINTER_MOVE:
            for (const int button : {Gestures::LEFT_BUTTON, Gestures::RIGHT_BUTTON})
                gestures.move(button, event.at, event.by);
            return;
        case InputEvent::Type::TOUCH_UP:
        case InputEvent::Type::POINTER_UP:
            return gestures.release(pointer_of(event), event.at, Clock::now_ms());
        case InputEvent::Type::TOUCH_CANCEL:
            return gestures.let_go();
        default:
            return;
    }
}

void Controls::_hear_key(ScreenEvent& event) {
    if (event.type != InputEvent::Type::KEY_DOWN || event.repeat) return;
    if (event.key == Key::ESCAPE && !_client.placing->placing_spell().empty()) {
        event.take();
        return _client.placing->cancel_placing();
    }
    if (_screen->is_action(event, "jump")) request_jump();
    const auto* const pressed = std::find_if(std::begin(MOVE_KEYS), std::end(MOVE_KEYS),
                                             [&](const MoveKey& key) { return _screen->is_action(event, key.action); });
    if (pressed == std::end(MOVE_KEYS)) return;
    _last_pressed[pressed->axis] = pressed->way;
    approach.give_up();
    steering.press_keys(_way_of_keys());
}

// --- Every frame ---

// Two keys make a diagonal. Of two opposite ones the last that was pressed counts.
int Controls::_way_of_keys() const {
    glm::vec2 way{0};
    for (const MoveKey& key : MOVE_KEYS)
        if (_screen->action_held(key.action) && (way[key.axis] == 0 || key.way == _last_pressed[key.axis]))
            way[key.axis] = key.way;
    return way == glm::vec2(0) ? Octants::NONE : Octants::nearest(Octants::exact(way));
}

void Controls::_read_held_keys() {
    if (!_screen) return;
    steering.hold_keys(is_held_back() ? Octants::NONE : _way_of_keys());
    _client.body->gait.wish(Gait::KEY, _screen->action_held("run"));
}

void Controls::frame(double seconds) {
    view.is_dragged = gestures.dragging();
    view.frame(seconds);
    _read_held_keys();
    _client.body->gait.tick(seconds, _client.footing->swims);
    gestures.frame(Clock::now_ms());
    steering.hold_finger(gestures.held());
    if (!is_held_back()) {
        if (steering.holds_any()) approach.give_up();
        steering.frame(seconds);
        if (steering.is_stopped()) help_out.pushed_in_vain(seconds);
    }
    errand.frame(seconds);
    tap_walk.frame(seconds);
    script.frame(seconds);
}

void Controls::request_jump() {
    const auto does = _client.wings->jump_button_here();
    if (!does || _client.footing->swims) return;
    if (does == JumpDoes::LAND) return _client.wings->request_land();
    if (does == JumpDoes::FLY) return _client.wings->request_fly();
    approach.give_up();
    _client.body->jump(steering.jump_way());
}

void Controls::let_go() {
    gestures.let_go();
    steering.let_go();
}

void Controls::area_forgotten() { approach.give_up(); }

// --- Taps ---

bool Controls::tap_lands_on_thing(const glm::vec2& at) const {
    return !is_held_back() && _client.body->is_here() && taps.any_under(at);
}

void Controls::tap_world(const glm::vec2& at) {
    if (is_held_back() || !_client.body->is_here()) return _log_dropped_tap("path=tap_world");
    _take_tap(at, "tap_world");
}

void Controls::_log_dropped_tap(std::string_view which) const {
    const auto holds = [&](int why) { return (_held_by & why) != 0; };
    _client.log("CLIENT_EVENT type=tap_dropped %s dialogue=%s modal=%s", which, holds(TALK),
                holds(COVER | FILM | QUESTION | OFFER));
}

bool Controls::_take_tap(const glm::vec2& at, std::string_view path) {
    if (taps.take(at)) return true;
    const glm::vec2 point = _client.ground_under->point(at).value_or(glm::vec2(-1e9f));
    const Cell& me = _client.me.cell;
    _client.log("CLIENT_EVENT type=tap_missed path=%s screen=%d,%d cell=%.2f,%.2f me=%d,%d yaw=%.2f", path, at.x, at.y,
                point.x, point.y, me.x, me.y, view.drawn_yaw());
    taps.missed();
    return false;
}
