// Blows: whoever has an attack strikes a victim beside it, each at its own pace.
#pragma once

#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

#include "server/names.h"
#include "server/spells/side.h"

class AreaServer;
struct ComplexItem;

class Melee {
public:
    explicit Melee(AreaServer& area) : _area(area) {}

    void strike(std::int64_t now_ms);

private:
    struct Strength {
        int attack = 0;
        double every_sec = 0;
    };
    const Side* _foe_of(const ComplexItem& striker);
    Strength _strength_of(const ComplexItem& striker, bool in_duel) const;
    ComplexItem* _victim_of(const ComplexItem& striker, const Side* foe);
    ComplexItem* _hostile_beside(const ComplexItem& player) const;
    ComplexItem* _sought(std::string_view kind);
    bool _can_be_struck(const ComplexItem& striker, const ComplexItem* victim) const;

    AreaServer& _area;
    // What is the same for all who strike in one tick.
    std::vector<std::pair<Side, Side>> _foes;  // by the side that fights them
    std::vector<std::pair<Side, std::vector<ComplexItem*>>> _seen;
    std::vector<std::pair<std::string_view, ComplexItem*>> _sought_things;  // by kind
};
