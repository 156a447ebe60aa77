#include "client/travel/remains.h"

#include "core/clock.h"

namespace {

constexpr std::int64_t TAKING_APART_US = 500;  // of a frame

}  // namespace

void Remains::take(Node3D& place) {
    if (!place.scene()) return place.free_now();
    place.free_later();  // ends what is bound to it
    _nodes.push_back(take_out(place));
}

// In the order in which a whole tree would go: each node before what is below it.
void Remains::frame() {
    const std::int64_t start_us = Clock::now_us();
    while (!_nodes.empty() && Clock::now_us() - start_us < TAKING_APART_US) {
        const std::unique_ptr<Node> node = std::move(_nodes.back());
        _nodes.pop_back();
        while (!node->children().empty()) _nodes.push_back(take_out(*node->children().back()));
    }
}
