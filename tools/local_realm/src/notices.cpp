#include "local_realm/notices.h"

#include <utility>

#include "core/lists.h"
#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/travel.h"
#include "local_realm/villagers.h"

Notices::Notices(LocalRealm& realm) : _realm(realm) {
    realm.from_areas->on("duel_result", [this](const std::string& area_id, const Value& payload) {
        _hear_of_duel(area_id, payload);
        return Answer::none();
    });
}

// Whoever has lost the line reads there and then that he has lost.
void Notices::_hear_of_duel(const std::string& area_id, const Value& result) {
    if (result["winner"].is_null()) return;
    for (const Value& fighter : result["fighters"].items()) {
        Account* account = _realm.records.accounts.find(fighter.as_text());
        if (!account || fighter == result["winner"] || _realm.areas->holds(account->id)) continue;
        if (_realm.villagers->holds(account->id) || _realm.travel->is_leaving(account->id)) continue;
        write(*account, Text::format("You were away too long, and lost your duel. What you carried lies in %s.",
                                     _realm.world.find(area_id)->name));
    }
}

void Notices::write(Account& to, const std::string& words) { add_once(to.notices, words); }

void Notices::look_after() {
    for (auto& [id, account] : _realm.records.accounts) {
        if (account.notices.empty() || !_realm.areas->holds(id) || !_realm.from_players->hears(id)) continue;
        for (const std::string& words : std::exchange(account.notices, {}))
            _realm.from_players->tell(id, "realm_notice",
                                      Value::object({{"kind", "news"}, {"message", words}, {"graceSec", 0}}));
    }
}
