// Battle spells: who may cast one, how soon again, and how it sets out.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/spells/spell_effect.h"
#include "server/entity_table.h"
#include "server/spells/cast.h"
#include "server/spells/shots.h"

class AreaServer;

class BattleCasts {
public:
    explicit BattleCasts(AreaServer& area) : _area(area) {}

    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const BattleCast& cast);

    bool must_wait(const ComplexItem& caster) const;  // since its last spell
    void start_waiting(const ComplexItem& caster, const std::string& spell);
    std::string next_cast_id();

private:
    std::optional<Refusal> _refusal(ComplexItem& caster, const std::string& spell);
    struct Landing {
        int number = 0;
        Cell cell;
        std::vector<ComplexItem*> bodies;
    };
    struct Release {
        std::vector<Shot> shots;
        std::vector<Landing> landings;  // at once
    };
    Release _set_out(ComplexItem& caster, const std::shared_ptr<const ReleasedSpell>& spell);
    std::vector<ComplexItem*> _to_disguise(ComplexItem& caster, Delivery delivery);
    Landing _disguise(ComplexItem& caster, const ReleasedSpell& spell);
    std::vector<ComplexItem*> _all_around(const ReleasedSpell& spell, const Cell& centre);
    void _announce(const ComplexItem& caster, const ReleasedSpell& spell, const std::vector<Shot>& shots);

    AreaServer& _area;
    EntityTable<std::int64_t> _ready_ms{_area};
    EntityTable<std::int64_t> _seen_until_ms{_area};  // no disguise hides them before
    std::int64_t _casts = 0;
};
