/*
 * Runs the opening from the ball of light over the arrival place, through the descent, to the
 * player's own view. The script keeps phase and time; frame() steps it, tells it when the world is
 * ready, and moves the ball as it says. Changes of phase come back through a signal to _enter(),
 * which does the work that belongs to each. begin() takes the camera and holds the controls back,
 * and _land() returns both.
 */
#include "client/opening/opening.h"

#include <algorithm>
#include <utility>

#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/hidden_by.h"
#include "client/sky/sky_look.h"
#include "client/travel/travel.h"
#include "core/clock.h"
#include "core/text.h"
#include "scene/visual.h"

using Phase = OpeningRules::Phase;

namespace {

// The meadow around a room reaches far into the picture.
void fade_in_surroundings(const WorldScene& scene) {
    // A missing view, a missing node and a node that is no Visual all end up as null here.
    auto* const ground = dynamic_cast<Visual*>(scene.view() ? scene.view()->find("Surround") : nullptr);
    if (!ground) return;
    // The ground must be clear before the tween starts, so that it fades in from nothing. It is
    // fully there halfway through the descent.
    ground->tint.a = 0;
    ground->tween()->to(Drive::alpha(*ground), 1.f, OpeningRules::DESCENT / 2, Curve::SINE_IN_OUT);
}

}  // namespace

Opening::Opening(ClientMain& client) : _client(client) {
    _script.phase_changed.connect([this](Phase phase) { _enter(phase); });
    client.game.channel.changed.connect([this](GameChannel::State, GameChannel::State now, const std::string&) {
        if (now == GameChannel::HELLO_SENT) mark("game_open");
    });
}

void Opening::begin() {
    _client.controls->hold_back(Controls::OPENING, true);
    // The pose is worked out anew at each call, so it follows _feet and the player's zoom as they
    // change.
    _client.controls->viewpoint.take(Viewpoint::OPENING, _life, [this] {
        CameraPose pose = _script.pose(_feet, _client.controls->view.zoom());
        pose.haste = CameraPose::AT_ONCE;
        return pose;
    });
    // This is the zero from which _tell_marks() counts.
    _began_ms = Clock::now_ms();
    _script.begin();
    _client.travel->ball().show(_script.ball(_feet));
    _show();
}

bool Opening::quiet_for_film() const {
    const Travel& travel = *_client.travel;
    return !opening_running() && !travel.hides_world() && !travel.awaits_arrival();
}

void Opening::mark(std::string_view step) {
    const auto is_it = [step](const auto& mark) { return mark.first == step; };
    // A step keeps its first time, so marking it again does no harm. Marks outside the opening are
    // ignored.
    if (_script.active() && std::none_of(opening_marks.begin(), opening_marks.end(), is_it))
        opening_marks.emplace_back(step, Clock::now_ms());
}

void Opening::_tell_marks() const {
    std::string told;
    // Times are told in milliseconds since begin(): a mark at 5200 after a start at 5000 is
    // written as 200.
    for (const auto& [step, at_ms] : opening_marks) told += Text::format(" %s=%d", step, at_ms - _began_ms);
    _client.log("CLIENT_EVENT type=opening_marks%s", told);
}

void Opening::place_over_arrival() {
    mark("floor_begun");
    const Cell& cell = _client.me.cell;
    _script.place_over(_client.footing->place_of(cell),
                       OpeningRules::hold_height(cell.y, glm::radians(WorldLook::FOV_DEG)));
}

bool Opening::_world_is_ready() const {
    return _client.scene->may_stand() && _client.body->node() && !_client.sky->atmosphere().fading();
}

void Opening::frame(double seconds) {
    if (!_script.active()) return;
    LightBall& ball = _client.travel->ball();
    // exchange() gives back the old value, so the beat is started once, and the script takes its
    // first step one frame later.
    if (!std::exchange(_beats, true))
        ball.beat(OpeningRules::BEAT, OpeningRules::FIRST_BEAT);  // its time begins with the next frame, and ours too
    else
        _script.step(seconds);
    // This is asked again on each frame while the opening is active, and _held puts the descent
    // off for as long as it is set.
    if (!_held && OpeningRules::may_descend(_script.phase(), _script.since_start(), _world_is_ready()))
        _script.descend();
    // Without a body the last known place stays, so ball and camera still have something to aim
    // at.
    if (const PersonNode* const body = _client.body->node()) _feet = body->position();
    if (_script.holding())
        ball.move_to(_script.ball(_feet));
    else if (_script.phase() == Phase::DESCENT)
        ball.fly_to(_script.ball(_feet));
    _show();
}

void Opening::_enter(Phase phase) {
    _client.log("CLIENT_EVENT type=opening phase=%s t=%.2f", OpeningRules::name_of(phase), _script.since_start());
    if (phase == Phase::DESCENT) {
        // The beat that it leaves with begins in this frame, and plays out.
        LightBall& ball = _client.travel->ball();
        ball.after(OpeningRules::BEAT_CATCH, [&ball] { ball.end_beat(); });
        // The bodies are made at the start of the descent, so that they are there to be seen on
        // the way down.
        _client.entities->make_bodies_now();
        fade_in_surroundings(*_client.scene);
    }
    if (phase == Phase::LAND) _land();
    if (phase == Phase::HUD) hud_wanted();
    if (phase == Phase::DONE) _tell_marks();
}

// The last picture of the descent is the first of the player's own view.
void Opening::_land() {
    _client.travel->ball().burst(OpeningRules::BURST);
    // The viewpoint is given back before it is recentred, and the controls are freed last, when
    // the view is the player's own again.
    _client.controls->viewpoint.give_back(Viewpoint::OPENING);
    _client.controls->viewpoint.recentre();
    _client.controls->hold_back(Controls::OPENING, false);
}

void Opening::_show() const {
    const OpeningRules::Shown shown = _script.shows();
    _client.travel->hide_surroundings(HiddenBy::OPENING, !shown.world);
    // The body may appear late, so this is repeated on each frame. It sets just the opening's own
    // reason for hiding.
    if (PersonNode* const body = _client.body->node()) body->set_hidden(HiddenBy::OPENING, !shown.body);
}
