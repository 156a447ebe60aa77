#include "shared_room.h"

#include <algorithm>

std::vector<float> SharedRoom::divide(float length, float gap) const {
    std::vector<float> lengths;
    float room = length + gap, weights = 0;
    for (const Part& part : _parts) {
        lengths.push_back(part.least);
        room -= gap + (part.stretch > 0 ? 0 : part.least);
        weights += part.stretch;
    }
    // Those that need more than their share take it from the others.
    std::vector<bool> is_set(_parts.size());
    for (bool again = weights > 0; again;) {
        again = false;
        for (std::size_t i = 0; i < _parts.size(); ++i) {
            const Part& part = _parts[i];
            if (is_set[i] || part.stretch <= 0 || room * part.stretch >= part.least * weights) continue;
            is_set[i] = again = true;
            room -= part.least;
            weights -= part.stretch;
        }
    }
    for (std::size_t i = 0; i < _parts.size(); ++i)
        if (_parts[i].stretch > 0 && !is_set[i]) lengths[i] = room * _parts[i].stretch / weights;
    return lengths;
}

float SharedRoom::sum(const std::vector<float>& lengths, float gap) {
    float sum = -gap;
    for (const float length : lengths) sum += length + gap;
    return std::max(sum, 0.0f);
}

float SharedRoom::start(const std::vector<float>& lengths, float room, float gap, Align packed) {
    const float spare = room - sum(lengths, gap);
    return packed == Align::END ? spare : packed == Align::CENTRE ? spare / 2 : 0;
}
