/*
 * Moves values over time, rings timers, and wraps node properties so that they can be read and
 * written through functions. Tracks of one step run side by side, and the next step waits for the
 * longest of them. Tween::_advance starts the tracks whose delay is over, writes their eased
 * values and passes spare time on. The Drive functions add a watch on the node's lifetime to the
 * reader and writer.
 */
#include "scene/tween.h"

#include <algorithm>

#include "scene/node_3d.h"

Tween& Tween::_track(double seconds, double delay, Curve curve, std::function<void()> start,
                     std::function<void(float)> write) {
    _tracks.push_back({_last_step, delay, seconds, curve, std::move(start), std::move(write)});
    return *this;
}

Tween& Tween::call(std::function<void()> what, double delay) {
    // A track of no length is done at its first write, so the call happens once in a run of the
    // steps.
    return _track(0, delay, Curve::LINEAR, {}, [what = std::move(what)](float) { what(); });
}

Tween& Tween::then() {
    // A step without tracks is not left behind, so calling this twice, or before the first track,
    // changes nothing.
    if (!_tracks.empty() && _tracks.back().step == _last_step) ++_last_step;
    return *this;
}

Tween& Tween::loop(int times) {
    _loops = times;
    return *this;
}

Tween& Tween::at_end(std::function<void()> callback) {
    _at_end = std::move(callback);
    return *this;
}

void Tween::stop() { _running = false; }

void Tween::_advance(double seconds) {
    const auto self = shared_from_this();  // a callback may let go of it
    double spent_in_loop = 0;
    // One long frame may pass through several steps: with 0.5 seconds and a first step of 0.3, the
    // second begins with 0.2.
    while (_running) {
        _passed += seconds;
        bool done = true;
        double length = 0;
        for (std::size_t i = 0; i < _tracks.size(); ++i) {
            Track& track = _tracks[i];
            if (track.step != _step) continue;
            // Tracks that are done count too, or the time left over would come out too long.
            length = std::max(length, track.delay + track.seconds);
            if (track.done) continue;
            if (_passed < track.delay) {
                done = false;
                continue;
            }
            // The start waits for the delay and runs right before the first write.
            if (!std::exchange(track.started, true) && track.start) track.start();
            const double share = track.seconds > 0 ? (_passed - track.delay) / track.seconds : 1;
            track.done = share >= 1;
            done = done && track.done;
            if (track.write) track.write(track.done ? 1.0f : eased(track.curve, static_cast<float>(share)));
            // A callback may have stopped the tween; then nothing more is written and the end
            // isn't called.
            if (!_running) return;
        }
        if (!done) return;

        // What is left over goes to the next step, so that repeated ones do not drift.
        seconds = std::max(_passed - length, 0.0);
        _passed = 0;
        spent_in_loop += length;
        if (++_step <= _last_step) continue;
        if (_loops != 1) {
            // 3 counts down to 1 and so gives three runs. 0 or less stays as it is and repeats
            // until stopped.
            _loops -= _loops > 0;
            _step = 0;
            for (Track& track : _tracks) track.started = track.done = false;
            if (std::exchange(spent_in_loop, 0) <= 0) return;  // one that takes no time runs once a frame
            continue;
        }
        _running = false;
        // The callback is moved out first, so it outlives its own call even if it sets another.
        if (const auto at_end = std::move(_at_end)) at_end();
    }
}

void Timer::start(double seconds, bool repeats) {
    _seconds = _left = seconds;
    _repeats = repeats;
    _begin();
}

void Timer::_advance(double seconds) {
    _left -= seconds;
    if (_left > 0) return;
    // The callback may let go of the last reference to this timer.
    const auto self = shared_from_this();
    if (_repeats)
        _left = std::max(_left + _seconds, 0.0);  // keeps the beat, but rings once a frame
    else
        _running = false;
    if (_ring) _ring();
}

namespace {

Driven<glm::vec3> part(Node3D& node, const glm::vec3& (Node3D::*read)() const,
                       void (Node3D::*write)(const glm::vec3&)) {
    return {[&node, read] { return (node.*read)(); }, [&node, write](const glm::vec3& to) { (node.*write)(to); },
            static_cast<const Lifetime&>(node).watch()};
}

Driven<float> axis_of(const Driven<glm::vec3>& whole, Drive::Axis axis) {
    const int i = static_cast<int>(axis);
    return {[whole, i] { return whole.read()[i]; },
            [whole, i](float to) {
                // The whole vector is read at the time of writing, so tweens on different axes of
                // one node don't undo each other.
                glm::vec3 all = whole.read();
                all[i] = to;
                whole.write(all);
            },
            whole.owner};
}

}  // namespace

namespace Drive {

Driven<glm::vec3> position(Node3D& node) { return part(node, &Node3D::position, &Node3D::set_position); }
Driven<glm::vec3> turn(Node3D& node) { return part(node, &Node3D::turn, &Node3D::set_turn); }
Driven<glm::vec3> scale(Node3D& node) { return part(node, &Node3D::scale, &Node3D::set_scale); }
Driven<float> position(Node3D& node, Axis axis) { return axis_of(position(node), axis); }
Driven<float> turn(Node3D& node, Axis axis) { return axis_of(turn(node), axis); }
Driven<float> scale(Node3D& node, Axis axis) { return axis_of(scale(node), axis); }

}  // namespace Drive
