// Work beside the main loop, on copies of what it needs.
#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <utility>

bool has_threads();  // whether this platform can work beside the main loop

// Where there is no thread to be had, the work is done when its result is taken.
template <class T>
class Job {
public:
    explicit Job(std::function<T()> work)
        : _result(std::async(has_threads() ? std::launch::async | std::launch::deferred : std::launch::deferred,
                             std::move(work))) {}

    bool finished() const { return _result.wait_for(std::chrono::seconds(0)) != std::future_status::timeout; }
    T take() { return _result.get(); }  // once; waits for the end

private:
    std::future<T> _result;
};
