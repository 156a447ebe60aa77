#include "screens/shell/cast_path.h"

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/client_main.h"
#include "client/spells/cast_refusals.h"
#include "client/spells/casting.h"
#include "client/spells/spell_placing.h"
#include "client/things/wings.h"
#include "rules/spells/spells.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"

void CastPath::cast_pressed(const std::string& spell) {
    if (_client.me.is_dead) return;
    if (!spell.empty() && _client.placing->placing_spell() == spell) return _client.placing->cancel_placing();
    _begin_cast(spell);
}

void CastPath::_begin_cast(const std::string& spell) {
    began();
    if (_refuses(spell) || _changes_nothing(spell)) return _client.placing->cancel_placing();
    if (_refuses_unpaid(spell)) return;

    const bool into_arms = SpellBarRules::into_arms(spell);
    const bool at_once = !Spells::spell_of(spell).effect.empty() || into_arms || SpellBarRules::on_self(spell);
    if (!at_once) return _client.placing->begin_placing(spell, SpellRecipes::recipe(spell, _state.fills_of(spell)));
    _client.placing->cancel_placing();
    const PersonNode* const body = _client.body->node();
    if (into_arms && body && !body->carrying().empty())
        return _hud.toast.show(CastRefusals::refusal_sentence("HANDS_FULL", ""), Toast::SECONDS,
                               CastRefusals::refusal_detail("HANDS_FULL"));
    _client.casting->cast_spell(spell);
}

// For where the player is.
bool CastPath::_refuses(const std::string& spell) const {
    if (_client.footing->swims) {
        _hud.toast.show("Not while you're swimming");
        return true;
    }
    if (!_state.free_casting() && PlayerState::own_land_only(spell)) {
        _hud.toast.show(std::string(CastRefusals::OWN_LAND_MESSAGE));
        return true;
    }
    if (_castable_in_area(spell)) return false;
    _hud.toast.show(CastRefusals::refusal_sentence("NOT_HERE", CastRefusals::NOT_HERE_MESSAGE, spell), Toast::SECONDS,
                    CastRefusals::refusal_detail("NOT_HERE", spell));
    return true;
}

// Whoever has that shape would pay for nothing, but for a disguise, which ends.
bool CastPath::_changes_nothing(const std::string& spell) const {
    const std::string& becomes = Spells::spell_of(spell).becomes;
    const std::string& form = _client.wings->form();
    if (becomes.empty() || becomes != (form.empty() ? "player" : form)) return false;
    if (_client.body->statuses.holds(Statuses::DISGUISED)) return false;
    _hud.toast.show(form.empty() ? "You are yourself already" : "You have that shape already");
    return true;
}

// The area itself answers for those that are thrown.
bool CastPath::_castable_in_area(const std::string& spell) const {
    const SpellRow& row = Spells::spell_of(spell);
    return !row.effect.empty() || row.category.empty() || _client.place->may_cast_in_area(row.category);
}

// For what the bag lacks.
bool CastPath::_refuses_unpaid(const std::string& spell) const {
    constexpr double SECONDS = 4, FOR_MANY = 5;
    if (_state.can_cast(spell)) return false;
    const std::vector<std::string> missing =
        SpellBarRules::missing_for(spell, _state.inventory(), _state.fills_of(spell));
    if (missing.empty())
        _hud.toast.show(_state.catalyst_line(spell), SECONDS);
    else if (missing.size() == 1)
        _hud.toast.show("You don't have the ingredients", SECONDS, Text::format("Missing %s", missing.front()));
    else
        _hud.toast.show("You don't have the ingredients", FOR_MANY,
                        Text::format("Missing ingredients:\n%s", Text::join(missing, ", ")));
    return true;
}
