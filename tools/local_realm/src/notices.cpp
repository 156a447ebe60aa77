#include "local_realm/notices.h"

#include <utility>

#include "local_realm/areas.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"

void Notices::write(Account& to, std::string words) { to.notices.push_back(std::move(words)); }

void Notices::look_after() {
    for (auto& [id, account] : _realm.records.accounts) {
        if (account.notices.empty() || !_realm.areas->holds(id) || !_realm.from_players->hears(id)) continue;
        for (const std::string& words : std::exchange(account.notices, {}))
            _realm.from_players->tell(id, "realm_notice",
                                      Value::object({{"kind", "news"}, {"message", words}, {"graceSec", 0}}));
    }
}
