// Work beside the main loop for a node, on plain copies. When the node leaves the scene first, it was for nothing.
//
//     work<Surface>(*this, [grid = copy] { return build_floor(grid); }, [this](Surface floor) {
//     _land(std::move(floor)); });
#pragma once

#include <chrono>
#include <functional>
#include <memory>

#include "core/job.h"
#include "scene/node.h"
#include "scene/tween.h"

// Ends when its node leaves the scene.
class Work : public Timed {
public:
    static void end_all();  // of what was for nothing

protected:
    Work() { _only_in_scene = true; }
    // Nobody waits for it any more; the scene's end does.
    static void _leave_behind(std::function<bool()> finished);
};

template <class T>
class JobWork final : public Work {
public:
    JobWork(std::function<T()> job, std::function<void(T)> done)
        : _job(std::make_shared<Job<T>>(std::move(job))), _done(std::move(done)) {}
    ~JobWork() override {
        if (_job) _leave_behind([job = std::move(_job)] { return job->finished(); });
    }

private:
    void _advance(double) override {
        if (!_job->finished()) return;
        _running = false;
        const std::shared_ptr<Job<T>> job = std::move(_job);
        _done(job->take());
    }

    std::shared_ptr<Job<T>> _job;
    std::function<void(T)> _done;
};

// `done` is called in the frame in which the work is; without threads, all of it happens before this returns.
template <class T>
void work(Node& owner, std::function<T()> job, std::function<void(T)> done) {
    if (has_threads())
        owner.run(std::make_shared<JobWork<T>>(std::move(job), std::move(done)));
    else
        done(job());
}

template <class T>
class StepWork final : public Work {
public:
    StepWork(T on, std::function<bool(T&)> step, std::function<void(T&)> done, double ms_a_frame)
        : _on(std::move(on)), _step(std::move(step)), _done(std::move(done)), _ms(ms_a_frame) {}

private:
    void _advance(double) override {
        const auto start = std::chrono::steady_clock::now();
        while (_step(_on))
            if (std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() >= _ms)
                return;
        _running = false;
        _done(_on);
    }

    T _on;
    std::function<bool(T&)> _step;
    std::function<void(T&)> _done;
    double _ms;
};

// Work in steps, each of which tells whether there is more. Without threads it takes some milliseconds of each frame.
template <class T>
void work_in_steps(Node& owner, T on, std::function<bool(T&)> step, std::function<void(T&)> done,
                   double ms_a_frame = 4) {
    if (!has_threads()) {
        owner.run(std::make_shared<StepWork<T>>(std::move(on), std::move(step), std::move(done), ms_a_frame));
        return;
    }
    // Whoever holds the node's end of it lets the thread go on; when it is gone, the thread stops at its next step.
    const auto wanted = std::make_shared<char>();
    const auto job = [on = std::make_shared<T>(std::move(on)), step = std::move(step),
                      watch = std::weak_ptr<char>(wanted)] {
        while (!watch.expired() && step(*on)) {
        }
        return on;
    };
    const auto take = [wanted, done = std::move(done)](std::shared_ptr<T> result) { done(*result); };
    owner.run(std::make_shared<JobWork<std::shared_ptr<T>>>(job, take));
}
