#include "server/spells/thing_casts.h"

#include <vector>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "rules/spells/made_things.h"
#include "rules/spells/tower_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/creatures/belonging.h"
#include "server/realm/snapshots.h"
#include "server/rounds/arenas.h"
#include "server/rounds/made_in_rings.h"
#include "server/spells/body_statuses.h"
#include "server/spells/making_room.h"
#include "server/spells/scrolls.h"
#include "server/spells/spell_desk.h"
#include "server/things/shedding.h"

namespace {

Refusal nothing_made() { return {"MAKES_NOTHING", "That spell makes nothing yet"}; }
Refusal refusal_of(const MakingRules::Verdict& verdict) { return {verdict.reason, verdict.words}; }

}  // namespace

Judged ThingCasts::judge(const CastWish& wish) {
    const std::string kind = Spells::makes_kind_of(wish.spell);
    if (_area.arenas->holds_still(wish.caster)) return Refusal::duel_begins();
    if (!Kinds::has_kind(kind)) return nothing_made();
    const int layer = wish.cauldron.value_or(wish.caster.grid_position).layer;
    const MakingRules::Place place = MakingRoom::around(_area, layer, wish.caster.account_id, wish.spell);
    const std::variant<Refusal, Cell> aimed =
        wish.cauldron ? *wish.cauldron : _aimed_cell(wish, place, _area.doing(wish.caster.id).facing);
    if (const auto* refusal = std::get_if<Refusal>(&aimed)) return *refusal;
    const Cell& cell = std::get<Cell>(aimed);
    if (const auto verdict = MakingRules::judge(place, wish.spell, kind, cell); !verdict.cell)
        return refusal_of(verdict);
    return ThingCast{cell, wish.numbers.tower};
}

// The chosen cell, or the one in front of the caster. A thing for the water can slide a little.
std::variant<Refusal, Cell> ThingCasts::_aimed_cell(const CastWish& wish, const MakingRules::Place& place,
                                                    Way facing) const {
    const Cell& from = wish.caster.grid_position;
    const bool is_chosen = wish.aim.told == Aim::CELL;
    if (wish.aim.told == Aim::NONSENSE) return Refusal{"BAD_PAYLOAD", "cast_spell x and y must be numbers"};
    if (is_chosen && chebyshev(wish.aim.cell, from) != 1) return Refusal{"NOT_BESIDE", "Stand beside the spot first"};

    const Cell cell = is_chosen ? wish.aim.cell : from + step_of(facing);
    const std::string& on = MadeThings::on_of(wish.spell);
    if (MadeThings::wants_water(on)) {
        const int reach = is_chosen && on == "water" ? 0 : MadeThings::water_reach(on);
        if (const auto water = MakingRules::water_near(place, on, cell, reach)) return *water;
    } else if (MakingRules::will_do(place, on, cell)) {
        return cell;
    } else if (place.kept_free.contains(cell) && holds(_area.scrolls->cells(), cell)) {
        return Refusal{"SCROLL", std::string(Scrolls::IN_THE_WAY)};
    } else if (!is_chosen) {
        return Refusal{"NO_ROOM", "Nothing can stand in front of you there"};
    }
    return refusal_of(MakingRules::no_room(on));
}

void ThingCasts::carry_out(const PaidSpell& paid, const ThingCast& cast) {
    if (ComplexItem* caster = _area.spell_desk->caster_of(paid)) _area.statuses->end(*caster, Statuses::DISGUISED);
    const std::vector<std::string> kinds = Spells::makes_kinds_of(paid.spell);
    const std::string& kind = _random.pick(kinds);
    const MakingRules::Place place = MakingRoom::around(_area, cast.cell.layer, paid.account, paid.spell);
    const auto cell = MakingRules::judge(place, paid.spell, kind, cast.cell).cell;
    if (!cell) return _area.spell_desk->call_off(paid, {"NO_ROOM", paid.and_back("The spot was taken")});

    const ComplexItem& made = _make(paid, cast, kind, *cell);
    _area.made_in_rings->note(made);
    Log::line("[world %s] %s cast %s: a %s stands at %d,%d", _area.settings.area_id, paid.caster, paid.spell, kind,
              cell->x, cell->y);
    _area.snapshots->take_within_a_second();  // nobody pays twice for what a crash has taken
    _area.spell_desk->tell_done(paid, Value::object({{"entityId", made.id}, {"x", cell->x}, {"y", cell->y}}));
}

ComplexItem& ThingCasts::_make(const PaidSpell& paid, const ThingCast& cast, const std::string& kind,
                               const Cell& cell) {
    const EntityId id = _area.free_id(MadeThings::id_stem(kind));
    if (Kinds::row(kind).family == Family::CREATURE) {
        ComplexItem& creature = _area.add(ComplexItem::creature(id, cell, kind));
        Belonging::give(_area, creature, paid.account);
        return creature;
    }
    ComplexItem thing = ComplexItem::thing(id, cell, kind);
    thing.owner_account_id = paid.account;
    if (Kinds::row(kind).family == Family::TOWER && cast.tower) {
        thing.tower_spec =
            TowerRules::spec_of(paid.spell, Spells::spell_of(paid.spell).type, *cast.tower, Clock::wall_ms());
        if (const int hp = cast.tower->hp.value_or(0); hp > 0) thing.hp = thing.hp_max = hp;
    }
    ComplexItem& stands = _area.add(std::move(thing));
    _area.shedding->begin(stands);
    return stands;
}
