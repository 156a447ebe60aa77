// Spell scrolls on the ground. Whoever steps onto one learns its spell; it stays for all others.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;
struct Peer;

class Scrolls {
public:
    // Whoever has learnt the spell sees nothing there.
    static constexpr std::string_view IN_THE_WAY = "Not there — a scroll lies on that spot";

    explicit Scrolls(AreaServer& area) : _area(area) {}

    void hydrate(const Value& saved);
    void take(const ComplexItem& body);
    std::vector<Cell> cells() const;
    Value seen_by(const Peer& peer) const;  // those that it could learn from

private:
    struct Scroll {
        Cell cell;
        std::string spell;
    };
    AreaServer& _area;
    std::vector<Scroll> _scrolls;
};
