/*
 * Keeps a film's timeline: events that happen once, callbacks for every frame, camera moves and
 * shakes. Playing a time runs what is due, and that may add to the timeline or clear it. Where the
 * camera looks is worked out afresh from the moves and shakes for the time asked, without changing
 * anything.
 */
#include "client/stage/film_script.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"

void FilmScript::on(double time, std::function<void()> what) {
    // Keeps events sorted by time, and those with equal times in the order they were added.
    const auto after = std::upper_bound(_events.begin(), _events.end(), time,
                                        [](double when, const Event& event) { return when < event.time; });
    _events.insert(after, {time, std::move(what)});
}

void FilmScript::every_frame(std::function<void(double)> what) {
    _always.push_back(std::make_shared<std::function<void(double)>>(std::move(what)));
}

void FilmScript::_play(double time) {
    _now = time;
    while (!_events.empty() && _events.front().time <= time) {
        // Taken out before it is called, since it may add events or clear them all. One it adds
        // for now or earlier still runs in this same call.
        const std::function<void()> what = std::move(_events.front().what);
        _events.erase(_events.begin());
        what();
    }
    for (std::size_t i = 0; i < _always.size(); ++i) {
        const auto what = _always[i];  // it may add others, or drop them all
        (*what)(time);
    }
}

void FilmScript::_forget() {
    _events.clear();
    _always.clear();
    _moves.clear();
    _shakes.clear();
}

// --- The camera ---

void FilmScript::cam_move(Move move) {
    const auto after = std::upper_bound(_moves.begin(), _moves.end(), move.t0,
                                        [](double when, const Move& other) { return when < other.t0; });
    _moves.insert(after, std::move(move));
}

void FilmScript::cam_key(double time, const glm::vec3& from, const glm::vec3& to, float fov) {
    // One second between equal looks; the view then holds until a later move starts.
    cam_move({time, time + 1, {from, to, fov}, {from, to, fov}});
}

void FilmScript::shake(double time, float amp, double length) { _shakes.push_back({time, length, amp}); }

void FilmScript::fix_camera(const Look& look) {
    _moves.clear();
    _shakes.clear();
    cam_key(0, look.from, look.to, look.fov);
}

std::optional<FilmScript::Look> FilmScript::seen_at(double time, const PlaceOf& place_of) const {
    if (_moves.empty()) return std::nullopt;
    // Before the first move begins, its opening look is shown.
    const Move* in_force = &_moves.front();
    for (const Move& move : _moves)
        if (move.t0 <= time) in_force = &move;
    const Move& move = *in_force;

    const double length = move.t1 - move.t0;
    // A move with no length stays on its first look.
    const double share = length <= 0.0001 ? 0 : Numbers::hold_between((time - move.t0) / length, 0.0, 1.0);
    const auto along = static_cast<float>(move.ease ? Numbers::smooth_step(0, 1, share) : share);
    Look look{glm::mix(move.first.from, move.last.from, along), glm::mix(move.first.to, move.last.to, along),
              glm::mix(move.first.fov, move.last.fov, along)};
    if (const auto body = move.track.empty() ? std::nullopt : place_of(move.track)) {
        // With a tracked body the looks are offsets from it; riding shifts the camera as well.
        look.to += *body;
        if (move.ride) look.from += *body;
    }

    glm::vec3 shaken(0);
    for (const Shake& shake : _shakes) {
        const double since = time - shake.time;
        if (since < 0 || since >= shake.length) continue;
        // Fades with the square: halfway through, a quarter of the strength is left.
        const double left = 1 - since / shake.length;
        shaken += shake.amp * static_cast<float>(left * left) *
                  glm::vec3(std::sin(71 * since), std::sin(93 * since + 1.3), std::sin(57 * since + 2.1));
    }
    look.from += shaken;
    look.to += 0.6f * shaken;
    return look;
}
