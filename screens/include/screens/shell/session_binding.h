// Brings what the account has from the realm into the player's state, and the player's wishes back.
#pragma once

#include <optional>

#include "client/session/account_session.h"
#include "client/spells/spell_bar_rules.h"
#include "core/lifetime.h"

class PlayerState;

class SessionBinding {
public:
    SessionBinding(AccountSession& session, PlayerState& state);

private:
    void _follow(AccountSession::SessionState now);
    void _hear_answers();
    void _send_bar();
    Task<bool> _keep_bar();

    struct Arrangement {
        SpellBarRules::Bar bar;
        bool touched;
    };

    AccountSession& _session;
    PlayerState& _state;
    AccountId _whose;                    // is in the state
    std::optional<Arrangement> _unkept;  // of the spell bar, until the realm has it
    Lifetime _life;
    TaskOwner _loads, _sending;  // each is tried until it comes
};
