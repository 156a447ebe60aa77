/*
 * Keeps jobs in a line and works them off within a time budget. Each is held with a watch on its
 * owner and dropped unrun once that has ended.
 */
#include "client/area/arrival_queue.h"

#include <utility>

#include "core/clock.h"

void ArrivalQueue::add(const Lifetime& owner, std::function<void()> job) {
    add_patient(owner, [job = std::move(job)] {
        job();
        return Answer::DONE;
    });
}

void ArrivalQueue::put_first(const Lifetime& owner, std::vector<std::function<void()>> jobs) {
    // Goes backwards, since each push lands in front: a and b put before c give a, b, c.
    for (auto job = jobs.rbegin(); job != jobs.rend(); ++job)
        _jobs.push_front({owner.watch(), [job = std::move(*job)] {
                              job();
                              return Answer::DONE;
                          }});
}

void ArrivalQueue::add_patient(const Lifetime& owner, std::function<Answer()> job) {
    _jobs.push_back({owner.watch(), std::move(job)});
}

int ArrivalQueue::run(std::int64_t budget_us) {
    const std::int64_t start_us = Clock::now_us();
    int taken = 0;
    // One job is taken even when the budget is zero or below, so the line always moves on.
    while (!_jobs.empty() && (taken == 0 || Clock::now_us() - start_us < budget_us)) {
        // Taken out before it runs, so that the job itself may add others.
        Job job = std::move(_jobs.front());
        _jobs.pop_front();
        ++taken;
        if (job.owner.ended() || job.work() == Answer::DONE) continue;
        // Whatever waits behind it has its turn first.
        _jobs.push_back(std::move(job));
        // Ends the run, or a job still waiting could be asked again and again until the budget is
        // used up.
        break;
    }
    return taken;
}
