// Carried things leave the arms: put down, dropped into lava or water, or fallen with a dying carrier.
#pragma once

#include "core/value.h"
#include "rules/things/carry_rules.h"

class AreaServer;
struct Carried;
struct ComplexItem;
struct Peer;
struct Question;

class PuttingDown {
public:
    explicit PuttingDown(AreaServer& area);

    void drop_at_death(const ComplexItem& body);

private:
    void _handle_put_down(Peer& peer);
    void _finish(const Question* question, const Value& payload);
    CarryRules::Around _around(const Occupancy& occupied, int layer) const;
    bool _shuts_in(const ComplexItem& body, std::string_view kind, const CarryRules::PutDown& where) const;
    std::string_view _portal_refusal(const ComplexItem& body, const Carried& thing) const;
    void _stand(const ComplexItem& body, const Carried& thing, const CarryRules::PutDown& where);
    void _lose(const ComplexItem& body, const Carried& thing, const Cell& cell, std::string_view how = {});

    AreaServer& _area;
};
