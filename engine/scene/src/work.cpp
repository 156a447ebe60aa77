#include "scene/work.h"

#include <vector>

void Work::_leave_behind(std::function<bool()> finished) {
    static std::vector<std::function<bool()>> left;
    std::erase_if(left, [](const auto& over) { return over(); });
    if (!finished()) left.push_back(std::move(finished));
}
