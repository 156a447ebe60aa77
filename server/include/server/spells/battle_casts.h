// Battle spells: who may cast one, how soon again, and how it sets out.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/spells/spell_effect.h"
#include "server/entity_table.h"
#include "server/spells/refusal.h"
#include "server/spells/shots.h"

class AreaServer;

struct BattleCast {
    std::string spell;
    Cell cell;           // where the caster stood when it was asked for
    SpellEffect effect;  // by the caster's own recipe
};

class BattleCasts {
public:
    explicit BattleCasts(AreaServer& area) : _area(area) {}

    std::optional<Refusal> refusal(ComplexItem& caster, const std::string& spell);
    enum class Tell : bool { NOBODY, CASTER };  // that it is done: a brewer has heard already
    void release(ComplexItem& caster, const BattleCast& cast, Tell tell = Tell::CASTER);

    bool must_wait(const ComplexItem& caster) const;  // since its last spell
    void start_waiting(const ComplexItem& caster, const std::string& spell);
    std::string next_cast_id();

private:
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
    Landing _disguise(ComplexItem& caster, const std::string& delivery);
    std::vector<ComplexItem*> _all_around(const ReleasedSpell& spell, const Cell& centre);
    void _announce(const ComplexItem& caster, const ReleasedSpell& spell, const std::vector<Shot>& shots);

    AreaServer& _area;
    EntityTable<std::int64_t> _ready_ms{_area};
    std::int64_t _casts = 0;
};
