// Tweens and timers: changes over time. Both are made by the node that they belong to.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "core/colour.h"
#include "core/lifetime.h"
#include "scene/curve.h"
#include "scene/space.h"

class Node;

// What the scene moves on with every frame.
class Timed : public std::enable_shared_from_this<Timed> {
public:
    virtual ~Timed() = default;
    bool running() const { return _running && !_paused; }
    void pause() { _paused = true; }
    void resume() { _paused = false; }

protected:
    friend class Node;
    friend class Scene;
    virtual void _advance(double seconds) = 0;

    void _begin();  // with the next frame

    bool _running = false;
    bool _paused = false;
    bool _listed = false;
    bool _only_in_scene = false;
    std::uint64_t _begun_in = 0;  // the frame, if it was within one
    Node* _owner = nullptr;
    Lifetime::Watch _owner_life;
};

// What a track can drive: how it is read and written. Once its owner is gone, the track only lets its time pass.
template <class T>
struct Driven {
    std::function<T()> read;
    std::function<void(const T&)> write;
    Lifetime::Watch owner{};
};

// What tweens drive; other folders add theirs to this namespace.
class Node3D;
namespace Drive {

enum class Axis { X, Y, Z };

Driven<glm::vec3> position(Node3D& node);
Driven<glm::vec3> turn(Node3D& node);
Driven<glm::vec3> scale(Node3D& node);
Driven<float> position(Node3D& node, Axis axis);
Driven<float> turn(Node3D& node, Axis axis);
Driven<float> scale(Node3D& node, Axis axis);

// Any place in memory that the owner keeps.
template <class T>
Driven<T> value(const Lifetime& owner, T& place) {
    return {[&place] { return place; }, [&place](const T& to) { place = to; }, owner.watch()};
}

}  // namespace Drive

inline Colour mixed(const Colour& from, const Colour& to, float share) { return from.mixed(to, share); }
inline float mixed(float from, float to, float share) { return from + (to - from) * share; }
inline double mixed(double from, double to, float share) { return from + (to - from) * share; }
inline glm::vec2 mixed(const glm::vec2& from, const glm::vec2& to, float share) { return from + (to - from) * share; }
inline glm::vec3 mixed(const glm::vec3& from, const glm::vec3& to, float share) { return from + (to - from) * share; }
inline glm::vec4 mixed(const glm::vec4& from, const glm::vec4& to, float share) { return from + (to - from) * share; }

// Tracks that are added together run side by side; after `then` come those that wait for all before.
//
//   node.tween()
//       ->to(Drive::scale(*ring), glm::vec3(reach), 0.35, Curve::CUBIC_OUT)
//       .to(Drive::alpha(*glow), 0.f, 0.2, Curve::LINEAR, 0.15)
//       .then()
//       .call([ring] { ring->free_later(); });
class Tween final : public Timed {
public:
    // From wherever it is when the track starts.
    template <class T>
    Tween& to(Driven<T> what, std::type_identity_t<T> end, double seconds, Curve curve = Curve::LINEAR,
              double delay = 0) {
        auto start = std::make_shared<T>();
        return _track(
            seconds, delay, curve,
            [what, start] {
                if (!what.owner.ended()) *start = what.read();
            },
            [what, start, end](float share) {
                if (!what.owner.ended()) what.write(share == 1.0f ? end : mixed(*start, end, share));
            });
    }
    template <class T>
    Tween& from_to(Driven<T> what, std::type_identity_t<T> start, std::type_identity_t<T> end, double seconds,
                   Curve curve = Curve::LINEAR, double delay = 0) {
        return _track(seconds, delay, curve, {}, [what, start, end](float share) {
            if (!what.owner.ended()) what.write(share == 1.0f ? end : mixed(start, end, share));
        });
    }
    // Any function of the share, which runs from 0 to 1 along the curve.
    Tween& run(std::function<void(float share)> each, double seconds, Curve curve = Curve::LINEAR, double delay = 0) {
        return _track(seconds, delay, curve, {}, std::move(each));
    }
    Tween& wait(double seconds) { return _track(seconds, 0, Curve::LINEAR, {}, {}); }
    Tween& call(std::function<void()> what, double delay = 0);
    Tween& then();                                  // opens the next step
    Tween& loop(int times = 0);                     // the whole of it; 0 is without end
    Tween& at_end(std::function<void()> callback);  // not after `stop`

    void stop();                                      // every value stays where it got to
    void step(double seconds) { _advance(seconds); }  // by hand, also while paused

private:
    struct Track {
        int step;
        double delay;
        double seconds;
        Curve curve;
        std::function<void()> start;
        std::function<void(float)> write;
        bool started = false;
        bool done = false;
    };

    Tween& _track(double seconds, double delay, Curve curve, std::function<void()> start,
                  std::function<void(float)> write);
    void _advance(double seconds) override;

    std::vector<Track> _tracks;
    std::function<void()> _at_end;
    double _passed = 0;  // of the present step
    int _step = 0;
    int _last_step = 0;
    int _loops = 1;
};

// Rings once or again and again. A new start replaces the old one.
class Timer final : public Timed {
public:
    explicit Timer(std::function<void()> ring) : _ring(std::move(ring)) {}

    void start(double seconds, bool repeats = false);
    void stop() { _running = false; }
    double left() const { return _running ? _left : 0; }

private:
    void _advance(double seconds) override;

    std::function<void()> _ring;
    double _seconds = 0;
    double _left = 0;
    bool _repeats = false;
};
