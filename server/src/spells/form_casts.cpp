#include "server/spells/form_casts.h"

#include "server/area_server.h"
#include "server/bodies/forms.h"
#include "server/door/player_channel.h"
#include "server/rounds/arenas.h"
#include "server/spells/battle_casts.h"
#include "server/spells/body_statuses.h"
#include "server/spells/spell_desk.h"

Judged FormCasts::judge(const CastWish& wish) {
    if (!_area.channel->driver_of(wish.caster.id)) return Refusal{"NOT_HERE", "That spell is not for you"};
    if (!wish.cauldron && _area.battle_casts->must_wait(wish.caster))
        return Refusal{"TOO_SOON", "Not so fast — give the last spell a moment"};
    if (_area.arenas->holds_still(wish.caster)) return Refusal::duel_begins();
    return FormCast{};
}

void FormCasts::carry_out(const PaidSpell& paid, const FormCast& /*cast*/) {
    ComplexItem* caster = _area.spell_desk->caster_of(paid);
    if (!caster) return _area.spell_desk->call_off(paid, Refusal::gone());
    _area.statuses->end(*caster, Statuses::DISGUISED);
    _area.battle_casts->start_waiting(*caster, paid.spell);
    const std::string& becomes = Spells::spell_of(paid.spell).becomes;
    const std::string form = becomes == "player" ? "" : becomes;
    _area.spell_desk->tell_done(paid, Value::object({{"form", form}}));
    _area.forms->change(*caster, form);
}
