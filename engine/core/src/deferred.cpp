#include "core/deferred.h"

#include <deque>
#include <utility>

#include "core/task.h"

namespace {

struct Call {
    Lifetime::Watch owner;
    std::function<void()> what;
};

std::deque<Call>& calls() {
    static std::deque<Call>& the = *new std::deque<Call>;
    return the;
}

}  // namespace

void Deferred::call(std::function<void()> what) { calls().push_back({Lifetime::Watch(), std::move(what)}); }

void Deferred::call(const Lifetime& owner, std::function<void()> what) {
    calls().push_back({owner.watch(), std::move(what)});
}

void Deferred::run() {
    Tasks::run_ready();
    while (!calls().empty()) {
        const Call next = std::move(calls().front());
        calls().pop_front();
        if (!next.owner.ended()) next.what();
        Tasks::run_ready();
    }
}
