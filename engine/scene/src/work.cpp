/*
 * Keeps unfinished jobs in one list for the whole program, and drops those that are over whenever
 * another is left behind.
 */
#include "scene/work.h"

#include <vector>

namespace {

std::vector<std::function<bool()>>& left() {
    static std::vector<std::function<bool()>> jobs;
    return jobs;
}

}  // namespace

void Work::_leave_behind(std::function<bool()> finished) {
    std::erase_if(left(), [](const auto& over) { return over(); });
    if (!finished()) left().push_back(std::move(finished));
}

void Work::end_all() { left().clear(); }  // whoever drops a job waits for it
