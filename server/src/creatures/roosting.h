// Fliers with a roost: they sit there, fly a circuit, lose a few feathers, and come home.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "rules/creatures/roost_rules.h"
#include "server/creatures/creatures.h"

class Roosting final : public Mind {
public:
    static std::unique_ptr<Mind> if_it_does(AreaServer& area, const ComplexItem& creature);
    Roosting(AreaServer& area, const RoamRules::Ways& hops, const RoostRules::Roost& roost);

    void act(ComplexItem& creature, std::int64_t now_ms) override;

private:
    std::optional<Cell> _home(const ComplexItem& creature);
    bool _choose(const ComplexItem& creature, const std::optional<Cell>& home, std::int64_t now_ms);
    void _sit(const Cell& seat, const Cell& home, std::int64_t now_ms);
    RoostRules::Route _circuit(const Cell& from, const Cell& home, const RoostRules::Span& legs);
    void _lose_feather(const ComplexItem& creature);

    AreaServer& _area;
    const RoamRules::Ways _hops;
    const RoostRules::Roost _roost;
    EntityId _den;
    RoostRules::Route _route;
    std::optional<Cell> _goal;
    bool _is_homing = false;
    int _flown = 0;              // steps, since it last sat
    std::vector<int> _feathers;  // after which of them the next ones fall
    std::int64_t _rests_until_ms;
};
