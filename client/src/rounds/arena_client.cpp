#include "client/rounds/arena_client.h"

#include <algorithm>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/ground/area_view.h"
#include "client/session/account_session.h"
#include "core/clock.h"
#include "core/text.h"

using ArenaRules::Gate;
using ArenaRules::Held;
using ArenaRules::State;

namespace {

constexpr std::int64_t QUIET_AFTER_NO_MS = 1000, NOTICE_EVERY_MS = 1600, ANSWER_WAIT_MS = 3000;
constexpr double NOTICE_SEC = 3, REFUSED_SEC = 3.5, FOE_AWAY_SEC = 7;
constexpr double REFRESH_SEC = 0.25;

constexpr std::string_view WHY[] = {"", "ask", "under_way", "closed", "held", "boundary"};

std::string_view look_of(const ArenaBoundary& boundary) {
    constexpr std::string_view LOOKS[] = {"ember", "up", "sinking"};
    return LOOKS[static_cast<std::size_t>(boundary.look())];
}

}  // namespace

ArenaClient::ArenaClient(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("arena_state", [this](const Value& told) { _apply_state(told); });
    messages.on("arena_refused", [this](const Value& told) { _apply_refused(told); });
    messages.on("arena_versus", [this](const Value& told) { _apply_versus(told); });
    client.body->checks.set(MoveChecks::ARENA, [this](const MoveRules::Move& move) { return _holds(move); });
}

void ArenaClient::area_forgotten() {
    states.clear();
    _boundaries.clear();  // they leave with their ground
    _versus_cards.clear();
    _results.clear();
    _asking = false;
    _entering.reset();
    _refresh_line();
    area_left();
    fights_changed();
}

bool ArenaClient::is_fighting() const {
    for (const auto& [region, held] : states)
        if (DuelRules::boundary_up(held.state) && held.has(_client.me.id)) return true;
    return false;
}

bool ArenaClient::has_begun() const {
    for (const auto& [region, held] : states)
        if (held.state == State::FIGHTING && held.has(_client.me.id)) return true;
    return false;
}

const Region* ArenaClient::_region(const std::string& id) const {
    const auto& regions = _client.area.regions;
    const auto found = std::find_if(regions.begin(), regions.end(), [&](const Region& one) { return one.id == id; });
    return found == regions.end() ? nullptr : &*found;
}

// --- The edge ---

// A jump is judged by the first cell of its way, too.
bool ArenaClient::_holds(const MoveRules::Move& move) {
    if (states.empty()) return false;
    const auto judge = [&](const Cell& to) {
        return ArenaRules::gate(_client.area.regions, states, _client.me.id, move.from, to);
    };
    Gate gate = judge(move.to);
    if (gate.why == Gate::OPEN && move.jumps) gate = judge(move.from + step_of(move.way));
    if (gate.why != std::exchange(_held_why, gate.why) && gate.why != Gate::OPEN)
        _client.log("CLIENT_EVENT type=arena_step_held why=%s x=%d y=%d", WHY[gate.why], move.to.x, move.to.y);
    if (gate.why == Gate::OPEN) return false;
    // What the ground refuses anyway is not the arena's business.
    if (gate.why != Gate::HELD && !_client.body->could_step(move.way)) return move.jumps;
    if (gate.why == Gate::ASK)
        _maybe_ask(gate, move);
    else if (gate.why == Gate::UNDER_WAY || gate.why == Gate::CLOSED)
        _say_once(gate, ArenaRules::refusal_text(*gate.region, *states.find(gate.region->id), Clock::now_ms()));
    return true;
}

// By its reason, since a sentence that counts down is another one each second.
void ArenaClient::_say_once(const Gate& gate, const std::string& sentence) {
    const std::int64_t now_ms = Clock::now_ms();
    std::erase_if(_said_ms, [now_ms](const auto& old) { return now_ms - old.second >= NOTICE_EVERY_MS; });
    if (_said_ms.try_emplace({gate.region->id, gate.why}, now_ms).second) notice(sentence, NOTICE_SEC);
}

// The area lets in only who stands beside the cell: from farther away, a jump is just held.
void ArenaClient::_maybe_ask(const Gate& gate, const MoveRules::Move& move) {
    const Region& region = *gate.region;
    const Cell beside = move.from + step_of(move.way);
    if (!region.rect.holds(beside)) return;
    if (has_attack_spell && !has_attack_spell()) return _say_once(gate, ArenaRules::no_attack_text(region));
    if (_asking || Clock::now_ms() < _quiet_until_ms) return;
    _asking = true;
    _client.log("CLIENT_EVENT type=arena_ask region=%s x=%d y=%d", region.id, beside.x, beside.y);
    ask(region, beside);
    if (_client.settings.arena_yes) answer(region.id, true, beside);
}

void ArenaClient::answer(const std::string& region, bool yes, const Cell& cell) {
    const std::int64_t now_ms = Clock::now_ms();
    if (!yes) {
        _asking = false;
        _quiet_until_ms = now_ms + QUIET_AFTER_NO_MS;
        return;
    }
    _entering = {region, cell, way_of(cell - _client.me.cell), now_ms};
    _client.game.send("arena_enter", Value::object({{"regionId", region}, {"x", cell.x}, {"y", cell.y}}));
}

void ArenaClient::_apply_refused(const Value& told) {
    const std::string &id = text_of(told, "regionId"), &reason = text_of(told, "reason");
    const Region* const region = _region(id);
    const Held* const held = states.find(id);
    _entering.reset();
    _asking = false;
    _client.log("CLIENT_EVENT type=arena_refused region=%s reason=%s", id, reason);
    notice(ArenaRules::refused_text(region ? *region : Region(), reason, held ? *held : Held(), Clock::now_ms()),
           REFUSED_SEC);
}

// --- A fight, from its beginning to its end ---

void ArenaClient::_apply_state(const Value& told) {
    const std::string& id = text_of(told, "regionId");
    const Region* const region = _region(id);
    if (!region) return;
    std::optional<Held> before;
    if (const Held* const known = states.find(id)) before = *known;
    const Held& held = states.set(id, ArenaRules::held_state(told, Clock::now_ms(), before ? &*before : nullptr));
    ArenaBoundary* const boundary = boundary_of(id);
    if (boundary) boundary->show_state(held);
    _client.log("CLIENT_EVENT type=arena_state region=%s state=%s fighters=%d left_ms=%d boundary=%s", id,
                DuelRules::word_of(held.state), held.fighters.size(), held.left_ms,
                boundary ? look_of(*boundary) : "pending");
    if (_entering && _entering->region == id) {
        if (held.has(_client.me.id)) {
            _client.body->facing = _entering->way;
            _client.body->arena_admitted(_entering->cell);
        }
        _entering.reset();
        _asking = false;
    }
    _refresh_line();
    _maybe_result(id, before ? &*before : nullptr);
    fights_changed();
}

Fighter ArenaClient::_fighter(const EntityId& id) const {
    if (!id.empty() && id == _client.me.id) {
        const PlayerAccount& account = _client.session.account();
        EntityLook look;
        look.seed = account.character_seed;
        look.display_name = account.display_name;
        look.appearance.read(account.appearance);
        return ArenaCards::fighter(id, &look);
    }
    const Entity* const other = _client.entities->all.find(id);
    return ArenaCards::fighter(id, other ? &other->look : nullptr);
}

void ArenaClient::_apply_versus(const Value& told) {
    const EntityId &a = text_of(told, "a"), &b = text_of(told, "b"), &me = _client.me.id;
    if (me.empty() || (a != me && b != me)) return;
    const std::string& region = text_of(told, "regionId");
    const VersusFight& fight = _versus_cards[region] = ArenaCards::versus(_fighter(a), _fighter(b), me);
    const std::int64_t ms = ArenaCards::versus_ms(int_of(told, "endsAt"), states.find(region), Clock::now_ms());
    _client.log("CLIENT_EVENT type=arena_versus left=%s right=%s right_known=%s ms=%d", fight.left.name,
                fight.right.name, fight.right.is_known, ms);
    versus(fight, ms);
}

void ArenaClient::_maybe_result(const std::string& region, const Held* before) {
    const Held& held = *states.find(region);
    if (held.state == State::EMPTY || held.state == State::WAITING) {
        _versus_cards.erase(region);
        _results.erase(region);
        return;
    }
    const auto card = _versus_cards.find(region);
    const auto shown = _results.find(region);
    const auto ends = ArenaCards::result({.before = before,
                                          .now = held,
                                          .versus = card == _versus_cards.end() ? nullptr : &card->second,
                                          .shown = shown == _results.end() ? nullptr : &shown->second},
                                         _fighter(held.winner), _client.me.id);
    if (!ends) return;
    _results[region] = ArenaCards::key_of(held);
    const std::string text = ends->winner ? ArenaCards::win_text(ends->winner->name) : ArenaCards::NO_WINNER_TEXT;
    _client.log("CLIENT_EVENT type=arena_result region=%s winner=%s tie=%s text=%s", region, held.winner,
                ends->winner ? "false" : "true", Text::replace(text, " ", "_"));
    result(*ends, ArenaCards::RESULT_MS);
}

// --- What is seen all the time ---

ArenaBoundary* ArenaClient::boundary_of(const std::string& region) const {
    const auto found = _boundaries.find(region);
    return found == _boundaries.end() ? nullptr : found->second.get();
}

void ArenaClient::stand_in(AreaView& view) {
    _boundaries.clear();
    for (const Region& region : _client.area.regions) {
        if (!ArenaRules::draws_boundary(region) || _boundaries.contains(region.id)) continue;
        ArenaBoundary& boundary = view.make<ArenaBoundary>(region, _client.area.grid);
        _boundaries[region.id] = boundary;
        if (const Held* const held = states.find(region.id)) boundary.show_state(*held);
        _client.log("CLIENT_EVENT type=arena_boundary region=%s look=%s", region.id, look_of(boundary));
    }
}

void ArenaClient::_refresh_line() {
    std::string line;
    bool urgent = false;
    for (const auto& [id, held] : states) {
        const Region* const region = _region(id);
        if (!region) continue;
        const std::int64_t now_ms = Clock::now_ms();
        line = ArenaRules::hud_line(*region, held, _client.me.id, now_ms);
        urgent = !line.empty() && ArenaRules::line_urgent(held, now_ms);
        if (!line.empty()) break;
    }
    if (line == _line && urgent == _line_urgent) return;
    _line = std::move(line);
    _line_urgent = urgent;
    hud_line(_line, _line_urgent);
}

// The body of who has lost the line stands there still.
void ArenaClient::_look_for_foe() {
    bool is_away = false;
    for (const auto& [region, held] : states)
        if (held.state == State::FIGHTING && held.has(_client.me.id))
            for (const EntityId& id : held.fighters)
                if (const Entity* const foe = _client.entities->all.find(id)) is_away |= foe->is_away;
    if (is_away && !_is_foe_away)
        notice("Your opponent has lost the line, and has a minute to come back.", FOE_AWAY_SEC);
    _is_foe_away = is_away;
}

void ArenaClient::frame(double seconds) {
    _look_for_foe();
    if (_entering && Clock::now_ms() - _entering->since_ms >= ANSWER_WAIT_MS) {
        _entering.reset();
        _asking = false;
    }
    if (_line.empty() || (_since_refreshed += seconds) < REFRESH_SEC) return;
    _since_refreshed = 0;
    _refresh_line();
}
