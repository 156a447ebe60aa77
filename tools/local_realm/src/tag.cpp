#include "local_realm/tag.h"

#include <array>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/local_realm.h"

namespace {

constexpr std::int64_t LOOK_MS = 250;
constexpr std::int64_t AWAY_MS = 10'000;  // a door or a lost line takes nobody out of the game
constexpr std::int64_t GONE_MS = 4000, CHOOSING_MS = 2000;
constexpr std::int64_t HEAD_START_MS = 5000;  // whoever has become it reads so, and the others run
constexpr std::int64_t SAFE_MS = 20'000;      // who has passed it on can't be caught back

}  // namespace

// Areas outlive the realm for a moment: a later one counts on.
Tag::Tag(LocalRealm& realm) : _realm(realm), _seq(Clock::wall_ms()) {
    realm.from_areas->on("tag_touch", [this](const std::string&, const Value& payload) {
        _touch(text_of(payload, "taggerAccountId"), text_of(payload, "taggedAccountId"));
        return Answer::none();
    });
}

void Tag::look_after() {
    if (Clock::now_ms() < _looks_ms) return;
    _looks_ms = Clock::now_ms() + LOOK_MS;
    std::set<AccountId> players = _who_plays();
    const bool is_changed = players != _players;
    _players = std::move(players);
    if (_go_on() || is_changed) _tell();
}

std::set<AccountId> Tag::_who_plays() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const AccountId& account : _realm.areas->who_is_out()) _seen_ms[account] = now_ms;
    std::erase_if(_seen_ms, [&](const auto& seen) { return now_ms - seen.second > AWAY_MS; });
    std::set<AccountId> players;
    for (const auto& [id, seen] : _seen_ms) {
        const Account* account = _realm.records.accounts.find(id);
        if (account && account->plays_tag) players.insert(id);
    }
    return players;
}

bool Tag::_go_on() {
    const std::int64_t now_ms = Clock::now_ms();
    if (!_selected.empty() && now_ms >= _it_runs_from_ms) return _selected.clear(), true;
    if (_phase == Phase::PLAYING && !_it.empty() && !_players.contains(_it)) {
        const Account* account = _realm.records.accounts.find(_it);
        _gone_reason = account && account->plays_tag ? "offline" : "opted_out";
        return _turn(Phase::IT_GONE, GONE_MS), true;
    }
    if (_phase == Phase::PLAYING && _it.empty() && _players.size() > 1)
        return _turn(Phase::CHOOSING, CHOOSING_MS), true;
    if (_phase == Phase::PLAYING || now_ms < _phase_ends_ms) return false;

    if (std::exchange(_phase, Phase::PLAYING) == Phase::CHOOSING && _players.size() > 1) {
        const std::vector<AccountId> players(_players.begin(), _players.end());
        _it = _selected = _random.pick(players);
        _it_name = _name_of(_it);
        _it_runs_from_ms = now_ms + HEAD_START_MS;
    } else {
        _it.clear();
    }
    _gone_reason.clear();
    return true;
}

void Tag::_turn(Phase phase, std::int64_t lasts_ms) {
    _phase = phase;
    _phase_ends_ms = Clock::now_ms() + lasts_ms;
}

// Another area can tell of a touch by who was it until now.
void Tag::_touch(const AccountId& tagger, const AccountId& tagged) {
    if (_phase != Phase::PLAYING || _it.empty() || tagger != _it || tagged == _it || !_players.contains(tagged)) return;
    if (Clock::now_ms() < _it_runs_from_ms) return;
    if (tagged == _butcher && Clock::wall_ms() < _butcher_until_unix_ms) return;
    _butcher = std::exchange(_it, tagged);
    _butcher_until_unix_ms = Clock::wall_ms() + SAFE_MS;
    _it_name = _name_of(_it);
    _it_runs_from_ms = Clock::now_ms() + HEAD_START_MS;
    _selected.clear();
    _tell();
}

std::string Tag::_name_of(const AccountId& account) const {
    const Account* known = _realm.records.accounts.find(account);
    return known ? known->display_name : "";
}

Value Tag::state() const {
    constexpr std::array PHASES = {"playing", "choosing", "it_gone"};
    const auto named = [](const AccountId& account) { return account.empty() ? Value() : Value(account); };
    Value it, butcher;
    if (!_it.empty()) it = Value::object({{"accountId", _it}, {"displayName", _it_name}});
    if (!_butcher.empty()) butcher = Value::object({{"accountId", _butcher}, {"untilMs", _butcher_until_unix_ms}});
    return Value::object({{"seq", _seq},
                          {"it", it},
                          {"phase", PHASES[static_cast<std::size_t>(_phase)]},
                          {"goneReason", _gone_reason.empty() ? Value() : Value(_gone_reason)},
                          {"butcher", butcher},
                          {"selected", named(_selected)},
                          {"playingNow", playing_now()},
                          {"players", Value::array(std::vector<AccountId>(_players.begin(), _players.end()))}});
}

void Tag::_tell() {
    ++_seq;
    for (const std::string& area_id : _realm.from_areas->linked())
        _realm.from_areas->tell(area_id, "tag_state", state());
}
