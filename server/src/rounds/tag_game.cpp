#include "server/rounds/tag_game.h"

#include <algorithm>

#include "core/clock.h"
#include "rules/rounds/tag_rules.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/view/wire_row.h"

TagGame::TagGame(AreaServer& area) : _area(area) {
    area.from_director.on("tag_state", [this](const Value& payload) { hear(payload); });
}

TagGame::Game TagGame::_read(const Value& told) {
    Game game{.it = text_of(told["it"], "accountId"),
              .selected = text_of(told, "selected"),
              .it_name = text_of(told["it"], "displayName"),
              .phase = told["phase"].as_text("playing"),
              .gone_reason = text_of(told, "goneReason"),
              .butcher = text_of(told["butcher"], "accountId"),
              .butcher_until_unix_ms = int_of(told["butcher"], "untilMs"),
              .playing_now = int_of<int>(told, "playingNow"),
              .players = {}};
    for (const Value& player : told["players"].items()) game.players.insert(player.as_text());
    return game;
}

// Who has just dropped out hears it, too, and nothing after that.
void TagGame::hear(const Value& told) {
    if (!told.is_object() || int_of(told, "seq") <= _seq) return;
    std::set<AccountId> concerned = _game.players;
    concerned.insert(_game.it);
    _seq = int_of(told, "seq");
    _game = _read(told);
    if (!_area.config.tag) return;
    concerned.insert(_game.players.begin(), _game.players.end());
    concerned.insert(_game.it);
    for (auto& [id, peer] : _area.channel->peers)
        if (peer.is_bound() && !peer.account.id.empty() && concerned.contains(peer.account.id))
            _area.outbox.to_peer(peer, "tag_state", _wire_for(peer.account.id));
}

void TagGame::welcomed(Peer& peer, ComplexItem& body) {
    if (_area.config.tag && plays(body.account_id)) _area.outbox.to_peer(peer, "tag_state", _wire_for(body.account_id));
}

AccountId TagGame::_safe() const {
    return Clock::wall_ms() < _game.butcher_until_unix_ms ? _game.butcher : AccountId();
}

int TagGame::others(const AccountId& account) const {
    return std::max(0, _game.playing_now - (_game.players.contains(account) ? 1 : 0));
}

Value TagGame::_wire_for(const AccountId& account) const {
    const std::int64_t left_ms = _game.butcher.empty() ? 0 : _game.butcher_until_unix_ms - Clock::wall_ms();
    return Value::object({{"seq", _seq},
                          {"hasIt", !_game.it.empty()},
                          {"itName", _game.it_name},
                          {"youAreIt", is_it(account)},
                          {"youAreButcher", _safe() == account},
                          {"phase", _game.phase},
                          {"goneReason", _game.gone_reason},
                          {"butcherRemainingMs", std::max<std::int64_t>(0, left_ms)},
                          {"selectedYou", _game.selected == account},
                          {"playingNow", _game.playing_now}});
}

void TagGame::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (!_area.config.tag || thing.account_id.empty() || !plays(thing.account_id)) return;
    row.add("tag", is_it(thing.account_id) ? "it" : thing.account_id == _safe() ? "butcher" : "playing");
}

void TagGame::tick(std::int64_t elapsed_us) {
    if (!_beat.beats(elapsed_us) || !_area.config.tag || _game.it.empty() || _game.phase != "playing") return;
    const ComplexItem* it = _area.body_of(_game.it);
    if (!it || !AreaServer::is_present(*it)) return;
    std::vector<TagRules::Runner> runners;
    for (const auto& [id, body] : _area.entities)
        if (!body.account_id.empty() && &body != it && AreaServer::is_present(body))
            runners.push_back({body.account_id, body.grid_position});
    for (const AccountId& touched : TagRules::touches(it->grid_position, runners, _game.players, _safe()))
        _report(*it, touched);
}

// As long as it goes on, once a second: the director decides what it means.
void TagGame::_report(const ComplexItem& it, const AccountId& touched) {
    const std::int64_t now_ms = Clock::now_ms();
    const auto reported = _reported_ms.find(touched);
    if (reported != _reported_ms.end() && now_ms - reported->second < TOUCH_RESEND_MS) return;
    _reported_ms[touched] = now_ms;
    _area.outbox.to_all("tag_swing", Value::object({{"from", it.id}, {"to", _area.body_of(touched)->id}}));
    _area.outbox.to_director("tag_touch",
                             Value::object({{"taggerAccountId", it.account_id}, {"taggedAccountId", touched}}));
}
