// Chance: the same numbers from the same seed on every platform.
#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

class Random {
public:
    class ByHand;

    explicit Random(std::uint64_t seed);
    static Random from_entropy();
    static Random from_text(std::string_view text);

    std::uint64_t next();
    std::int64_t whole(std::int64_t low, std::int64_t high);  // both ends included
    double real();                                            // in [0, 1)
    double real(double low, double high);
    bool chance(double share) { return real() < share; }

    template <class List>
    void shuffle(List& list) {
        for (std::size_t i = list.size(); i > 1; --i)
            std::swap(list[i - 1], list[static_cast<std::size_t>(whole(0, static_cast<std::int64_t>(i) - 1))]);
    }
    template <class List>
    auto& pick(List& list) {
        return list[static_cast<std::size_t>(whole(0, static_cast<std::int64_t>(list.size()) - 1))];
    }

private:
    std::uint64_t _state[4];
};

// While it lives, `from_entropy` begins with the same numbers in every run: for tests.
class Random::ByHand {
public:
    explicit ByHand(std::uint64_t seed = 1);
    ~ByHand();
    ByHand(const ByHand&) = delete;
    ByHand& operator=(const ByHand&) = delete;

private:
    Random _seeds;
    ByHand* _outer;
    friend class Random;
};
