/*
 * Keeps PlayerState in step with the signed-in account. Each sign-in starts the loads, whose
 * answers arrive as signals of AccountData and are written into the state. The spell bar also goes
 * the other way: a bar asked for by the player is kept in _unkept and sent until the director has
 * answered.
 */
#include "screens/shell/session_binding.h"

#include <algorithm>

#include "client/session/account_data.h"
#include "core/log.h"
#include "screens/player_state.h"

namespace {

using Load = Task<bool> (AccountData::*)();

// Until it succeeds.
template <class Try>
Task<> insist(Try attempt) {
    constexpr std::int64_t LONGEST_MS = 30'000;
    // The wait doubles up to the longest: 2, 4, 8, 16, then 30 seconds each time.
    for (std::int64_t wait_ms = 2000; !co_await attempt(); wait_ms = std::min(wait_ms * 2, LONGEST_MS))
        co_await Wait::ms(wait_ms);
}

}  // namespace

SessionBinding::SessionBinding(AccountSession& session, PlayerState& state) : _session(session), _state(state) {
    session.state_changed.connect(_life, [this](AccountSession::SessionState now) { _follow(now); });
    _hear_answers();
    state.spell_bar_requested.connect(_life, [this](const SpellBarRules::Bar& bar, bool touched) {
        // A newer bar replaces one still unsent, so only the latest is ever tried.
        _unkept = {bar, touched};
        _send_bar();
    });
}

void SessionBinding::_follow(AccountSession::SessionState now) {
    // Stops the retries of the last sign-in, which would otherwise run beside the new ones.
    _loads.end();
    if (now != AccountSession::SIGNED_IN) return;
    // Another account must not inherit the state, nor receive a bar meant for the one before. The
    // same account coming back keeps both.
    if (std::exchange(_whose, _session.account().id) != _session.account().id) {
        _state.clear();
        _unkept.reset();
    }
    _send_bar();  // before the realm tells which one it has
    // Each load has its own retry loop, so one that fails does not hold up the others.
    for (const Load what : {&AccountData::get_collections, &AccountData::get_inventory, &AccountData::get_spells,
                            &AccountData::get_quests})
        _loads.start(insist([&data = *_session.data, what] { return (data.*what)(); }));
}

void SessionBinding::_hear_answers() {
    AccountData& data = *_session.data;
    data.collections_loaded.connect(_life, [this](const std::vector<int>& elements) { _state.set_owned(elements); });
    data.inventory_loaded.connect(_life, [this](const std::vector<ElementPile>& piles, bool ever_held) {
        _state.set_inventory(piles, ever_held ? PlayerState::EverHeld::YES : PlayerState::EverHeld::NO);
    });
    data.spell_fills_loaded.connect(
        _life, [this](const std::map<std::string, SpellFills>& fills) { _state.set_all_spell_fills(fills); });
    data.spells_loaded.connect(_life, [this](const std::vector<std::string>& spells) { _state.set_spells(spells); });
    data.brewed_loaded.connect(_life, [this](const std::vector<std::string>& spells) { _state.set_brewed(spells); });
    data.spell_bar_loaded.connect(_life, [this](const PlayerState::Bar& bar, bool touched, const std::string& refused) {
        // The bar that comes with a refusal is the director's, and it replaces the one in the
        // state.
        if (!refused.empty()) Log::warning("[spell bar] the director kept its own bar: %s", refused);
        _state.set_spell_bar(bar, touched);
    });
    data.quests_loaded.connect(_life, [this](const std::vector<HeldQuest>& quests) { _state.set_quests(quests); });
}

void SessionBinding::_send_bar() {
    // An earlier sending has to end first, or its late answer would reset _unkept and drop the
    // newer bar.
    _sending.end();
    if (_unkept) _sending.start(insist([this] { return _keep_bar(); }));
}

Task<bool> SessionBinding::_keep_bar() {
    const DirectorAnswer answer = co_await _session.data->set_spell_bar(_unkept->bar, _unkept->touched);
    // Only a timeout or a missing connection is tried again. Any other answer, even a refusal,
    // settles the matter, as repeating the same bar would go on without end.
    if (answer.is("timeout") || answer.is_error("NOT_CONNECTED")) co_return false;
    _unkept.reset();
    co_return true;
}
