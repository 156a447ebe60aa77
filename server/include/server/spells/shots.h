// Battle spells in the air, cell by cell, and what they do where they land.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "rules/spells/delivery.h"
#include "rules/spells/spell_effect.h"
#include "server/names.h"
#include "server/spells/hits.h"
#include "server/spells/sides.h"

class AreaServer;
struct ComplexItem;

// One cast, as all its shots and landings share it.
struct ReleasedSpell {
    std::string cast_id, spell;
    CastFrom from;
    Delivery delivery = Delivery::NONE;
    bool attacks = false;
    SpellEffect effect;
};

struct Shot {
    std::shared_ptr<const ReleasedSpell> spell;
    int number = 0;
    Cell at;                 // its layer is that of the release
    std::vector<Cell> path;  // of one that flies straight
    EntityId target;         // of one that follows somebody,
    int steps_left = 0;      // for so many steps
    std::int64_t next_ms = 0, step_ms = 1;
    std::size_t flown = 0;  // of the path
};

class Shots {
public:
    explicit Shots(AreaServer& area) : _area(area) {}

    void send(Shot shot) { _flying.push_back(std::move(shot)); }
    void fly(std::int64_t now_ms);
    void land(const ReleasedSpell& spell, int number, const Cell& cell, const std::vector<ComplexItem*>& bodies);

private:
    bool _lands_by(std::int64_t now_ms, Shot& shot);
    bool _step(Shot& shot);  // true when it has landed
    bool _follow(Shot& shot);
    ComplexItem* _met_at_hand(const Shot& shot) const;
    ComplexItem* _met_on(const Cell& cell, const ReleasedSpell& spell, const std::vector<ComplexItem*>& near) const;
    ComplexItem* _met_beside(const Shot& shot, const Step& way, const std::vector<ComplexItem*>& near) const;
    std::vector<Hit> _hit(const ReleasedSpell& spell, ComplexItem& body);
    Hit _work_on(const ReleasedSpell& spell, ComplexItem& body);

    AreaServer& _area;
    std::vector<Shot> _flying;
};
