// Work that an arrival leaves for the frames after it: a few jobs at a time, so that no frame stalls.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <vector>

#include "core/lifetime.h"

class ArrivalQueue {
public:
    static constexpr std::int64_t BUDGET_US = 2000;  // of a frame, which has other things to do

    enum class Answer : bool { DONE, LATER };  // later: it isn't ready, and is asked again in another frame

    // The first that comes is done first. A job whose owner is gone is dropped.
    void add(const Lifetime& owner, std::function<void()> job);
    void put_first(const Lifetime& owner, std::vector<std::function<void()>> jobs);  // in this order
    void add_patient(const Lifetime& owner, std::function<Answer()> job);

    std::size_t size() const { return _jobs.size(); }
    bool empty() const { return _jobs.empty(); }
    void clear() { _jobs.clear(); }

    // Gives how many were taken: at least one, and others as long as there is time.
    int run(std::int64_t budget_us = BUDGET_US);

private:
    struct Job {
        Lifetime::Watch owner;
        std::function<Answer()> work;
    };
    std::deque<Job> _jobs;
};
