#include "client/spells/casting.h"

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/spells/spell_news.h"
#include "core/clock.h"
#include "rules/spells/spells.h"

Casting::Casting(ClientMain& client) : _client(client) {
    client.spells->cast_resolved.connect(
        [this](bool ok, const std::string& spell, const std::string&, const std::string&) {
            if (ok) _ready_ms = Clock::now_ms() + Clock::ms_of(Spells::cast_every_sec_of(spell));
        });
}

bool Casting::cast_spell(const std::string& spell, const std::optional<Cell>& spot) {
    if (!_client.body->is_here() || _client.footing->swims) return false;
    if (is_frozen(_client.body->statuses, Clock::now_ms())) {
        _client.spells->cast_resolved(false, spell, "FROZEN", "You're frozen — you can't cast");
        return false;
    }
    Value cast = Value::object({{"entityId", _client.me.id}, {"spellId", spell}});
    if (spot) {
        cast.set("x", spot->x);
        cast.set("y", spot->y);
    }
    return _client.game.send("cast_spell", cast);
}
