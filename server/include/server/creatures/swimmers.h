// Creatures of the water: there they swim about, and on dry ground they live only for a while.
#pragma once

#include "core/random.h"
#include "server/feature.h"

class AreaServer;

class Swimmers final : public Feature {
public:
    explicit Swimmers(AreaServer& area) : _area(area) {}

    // One of the water, from where it is now. Stranded already, it has only the time that it had left.
    void begin(ComplexItem& creature);
    bool is_stranded(const ComplexItem& creature) const;
    void dry_out(ComplexItem& creature);

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;

private:
    class Swimming;

    AreaServer& _area;
    Random _random = Random::from_entropy();
};
