#include "server/spells/ground_casts.h"

#include "core/clock.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/ground/live_ground.h"
#include "server/rounds/arenas.h"
#include "server/spells/battle_casts.h"
#include "server/spells/body_statuses.h"
#include "server/spells/spell_desk.h"

using GroundEditRules::Plan;

Judged GroundCasts::judge(const CastWish& wish) {
    if (_area.arenas->holds_still(wish.caster)) return Refusal::duel_begins();
    const std::variant<Refusal, Cell> aimed = wish.cauldron ? *wish.cauldron : _aimed_cell(wish);
    if (const auto* refusal = std::get_if<Refusal>(&aimed)) return *refusal;
    const Cell &centre = std::get<Cell>(aimed), &caster = wish.caster.grid_position;
    const SpellGround ground = Spells::ground_of(wish.spell, wish.recipe).value_or(SpellGround());
    Plan plan = _area.live_ground->plan({centre, ground, caster}, centre.layer);
    if (plan.ok()) return GroundCast{std::move(plan)};
    return Refusal{plan.reason, std::string(GroundEditRules::refusal_message(plan.reason))};
}

std::variant<Refusal, Cell> GroundCasts::_aimed_cell(const CastWish& wish) const {
    const Cell& from = wish.caster.grid_position;
    const bool is_chosen = wish.aim.told == Aim::CELL;
    if (_area.battle_casts->must_wait(wish.caster))
        return Refusal{"TOO_SOON", "Not so fast — the ground needs a moment"};
    if (wish.aim.told == Aim::NONSENSE) return Refusal{"BAD_PAYLOAD", "cast_spell x and y must be numbers"};
    if (is_chosen && chebyshev(wish.aim.cell, from) > Spells::ground_reach())
        return Refusal{"TOO_FAR", "That is too far away — walk closer"};
    const Cell cell = is_chosen ? wish.aim.cell : from + step_of(_area.doing(wish.caster.id).facing);
    if (!_area.grid.in_bounds(cell)) return Refusal{"NO_ROOM", "There is no ground there to change"};
    return cell;
}

void GroundCasts::carry_out(const PaidSpell& paid, const GroundCast& cast) {
    const Plan done = _area.live_ground->change(cast.plan);
    if (!done.ok())
        return _area.spell_desk->call_off(paid,
                                          {done.reason, paid.and_back(GroundEditRules::refusal_message(done.reason))});
    const Cell& centre = done.want->centre;
    ComplexItem* caster = _area.find(paid.caster);
    if (caster) {
        _area.battle_casts->start_waiting(*caster, paid.spell);
        _area.statuses->end(*caster, Statuses::DISGUISED);
    }
    const std::string cast_id = _area.battle_casts->next_cast_id();
    _announce(paid, cast_id, centre, done.cells.size());
    if (caster && !paid.account.empty() && !_area.settings.standalone())
        _area.outbox.to_director(
            "ground_cast",
            Value::object({{"accountId", paid.account}, {"entityId", paid.caster}, {"spellId", paid.spell}}));
    _area.spell_desk->tell_done(
        paid, Value::object({{"castId", cast_id}, {"x", centre.x}, {"y", centre.y}, {"cells", done.cells.size()}}));
}

void GroundCasts::_announce(const PaidSpell& paid, const std::string& cast_id, const Cell& centre, std::size_t cells) {
    _area.outbox.to_all("spell_cast", Value::object({{"castId", cast_id},
                                                     {"spellId", paid.spell},
                                                     {"casterId", paid.caster},
                                                     {"delivery", "ground"},
                                                     {"x", centre.x},
                                                     {"y", centre.y},
                                                     {"layer", centre.layer},
                                                     {"facing", word_of(_area.doing(paid.caster).facing)},
                                                     {"speed", 0},
                                                     {"radius", 0},
                                                     {"at", Clock::wall_ms()},
                                                     {"shots", Value::array()},
                                                     {"cells", cells}}));
    Log::line("[world %s] %s cast %s at %d,%d: %d cell(s)", _area.settings.area_id, paid.caster, paid.spell, centre.x,
              centre.y, cells);
}
