#include "client/control/errand.h"

#include <utility>

#include "client/control/approach.h"

void Errand::begin(Place place, std::function<void(End)> ended) {
    const auto cell = place();
    if (!cell) return ended(End::LEFT);
    _approach.begin(*cell, {}, [this] { _finish(End::LEFT); });
    _place = std::move(place);
    _ended = std::move(ended);
    if (!_approach.can_reach()) return _finish(End::NO_WAY);
    frame(0);
}

void Errand::frame(double seconds) {
    if (!_place) return;
    const auto cell = _place();
    if (!cell) return _finish(End::LEFT);
    _approach.retarget(*cell);
    const Approach::Progress progress = _approach.step(seconds);
    if (progress == Approach::Progress::ARRIVED) return _finish(End::THERE);
    if (progress == Approach::Progress::STUCK) return _finish(End::NO_WAY);
}

void Errand::_finish(End how) {
    _place = nullptr;
    const auto ended = std::exchange(_ended, nullptr);
    if (!ended) return;
    _approach.give_up();
    ended(how);
}
