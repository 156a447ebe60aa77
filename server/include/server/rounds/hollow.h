// What a hollow is about, as it stands there: its dens let out a brood, which goes for one thing that players guard.
#pragma once

#include <string>

class AreaServer;
struct ComplexItem;

struct Hollow {
    static Hollow of(AreaServer& area);

    std::string brood, guard;              // kinds
    const ComplexItem* guarded = nullptr;  // nobody's own, and whole enough; null when it has fallen
    int dens = 0;
    int goal = 0;  // of the brood, to be stopped; 0: there is no winning

    std::string brood_words() const;  // "golems", of the kind Stone Golem
    bool bursts() const;              // with its reward: the last of it claims it, and not any
    int reward_kw() const;            // 0: none, or several
    std::string reward_name() const;
};
