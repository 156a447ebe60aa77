// Towers, placed or made by spells: each strikes or serves the one body that it picks, until its time is up.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "rules/spells/tower_rules.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;

class Towers {
public:
    explicit Towers(AreaServer& area) : _area(area) {}

    void strike(std::int64_t now_ms);

private:
    using Bodies = std::vector<TowerRules::Candidate>;

    void _let_due_fall();
    Bodies _bodies() const;
    TowerRules::Striker _striker(const ComplexItem& tower, const TowerRules::Numbers& numbers) const;
    void _hit(const ComplexItem& tower, const TowerRules::Numbers& numbers, TowerRules::Candidate& target);

    AreaServer& _area;
};
