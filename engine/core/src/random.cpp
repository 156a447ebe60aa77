#include "core/random.h"

#include <bit>
#include <random>

namespace {
Random::ByHand* held_by_hand = nullptr;
}  // namespace

Random::ByHand::ByHand(std::uint64_t seed) : _seeds(seed), _outer(held_by_hand) { held_by_hand = this; }

Random::ByHand::~ByHand() { held_by_hand = _outer; }

// xoshiro256**, its state filled by splitmix64.
Random::Random(std::uint64_t seed) {
    for (std::uint64_t& part : _state) {
        std::uint64_t mixed = seed += 0x9e3779b97f4a7c15;
        mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9;
        mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111eb;
        part = mixed ^ mixed >> 31;
    }
}

Random Random::from_entropy() {
    if (held_by_hand) return Random(held_by_hand->_seeds.next());
    std::random_device source;
    return Random(std::uint64_t{source()} << 32 | source());
}

Random Random::from_text(std::string_view text) {
    std::uint64_t hash = 0xcbf29ce484222325;  // FNV-1a
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 0x100000001b3;
    return Random(hash);
}

std::uint64_t Random::next() {
    const std::uint64_t result = std::rotl(_state[1] * 5, 7) * 9;
    const std::uint64_t shifted = _state[1] << 17;
    _state[2] ^= _state[0];
    _state[3] ^= _state[1];
    _state[1] ^= _state[2];
    _state[0] ^= _state[3];
    _state[2] ^= shifted;
    _state[3] = std::rotl(_state[3], 45);
    return result;
}

std::int64_t Random::whole(std::int64_t low, std::int64_t high) {
    if (high <= low) return low;
    const std::uint64_t last = static_cast<std::uint64_t>(high) - static_cast<std::uint64_t>(low);
    const int spare_bits = std::countl_zero(last);
    std::uint64_t drawn = next() >> spare_bits;
    while (drawn > last) drawn = next() >> spare_bits;
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(low) + drawn);
}

double Random::real() { return static_cast<double>(next() >> 11) * 0x1p-53; }
double Random::real(double low, double high) { return low + (high - low) * real(); }
