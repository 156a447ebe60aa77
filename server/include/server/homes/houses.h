// House sites: nothing else may stand there, whether anybody lives in them yet or not.
#pragma once

#include "core/value.h"
#include "rules/world/cell.h"

class AreaServer;

class Houses {
public:
    explicit Houses(AreaServer& area);

    void hydrate(const Value& saved);
    bool is_reserved(const Cell& cell) const { return _reserved.contains(cell); }
    const CellSet& reserved() const { return _reserved; }

private:
    void _reserve(const Value& houses);

    CellSet _reserved;
};
