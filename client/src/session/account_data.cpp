#include "client/session/account_data.h"

#include <utility>

#include "client/session/account_session.h"
#include "core/lists.h"

Value AccountData::appearance_payload(const Value& look) {
    Value payload = Value::object();
    for (const char* part : {"eyes", "nose", "mouth", "hair", "shirt", "pants", "character"})
        payload.set(part, look[part]);
    return payload;
}

Task<DirectorAnswer> AccountData::set_appearance(Value look) {
    return _session.see_through(_set_appearance(std::move(look)));
}

Task<DirectorAnswer> AccountData::_set_appearance(Value look) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed("set_appearance", appearance_payload(look));
    if (answer.is("appearance_set"))
        _session.amend(whose, [&](PlayerAccount& account) {
            account.appearance =
                PlayerAccount::appearance_of(answer.payload.has("appearance") ? answer.payload["appearance"] : look);
        });
    co_return answer;
}

bool AccountData::has_seen(const std::string& what) const { return holds(_seen, what); }

bool AccountData::send_seen(const std::string& what) {
    if (!has_seen(what)) _seen.push_back(what);
    _seen_this_run.emplace(_session.account().id, what);
    return _session.tell_signed("seen", Value::object({{"what", what}}));
}

// A mark of this run isn't lost when the realm doesn't know it yet.
void AccountData::take_seen(const AccountId& account, const Value& answer) {
    _seen_known = answer["seen"].is_array();
    if (!_seen_known) return;
    _seen.clear();
    for (const Value& what : answer["seen"].items())
        if (what.is_text()) _seen.push_back(what.as_text());
    for (const auto& [who, what] : _seen_this_run)
        if (who == account && !has_seen(what)) _seen.push_back(what);
}
