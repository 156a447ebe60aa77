// Brings what the account has from the realm into the player's state, and the player's wishes back.
#pragma once

#include "client/session/account_session.h"
#include "core/lifetime.h"

class PlayerState;

class SessionBinding {
public:
    SessionBinding(AccountSession& session, PlayerState& state);

private:
    void _follow(AccountSession::SessionState now);
    void _hear_answers();
    void _hear_wishes();

    AccountSession& _session;
    PlayerState& _state;
    AccountId _whose;  // is in the state
    Lifetime _life;
    TaskOwner _loads;  // each is tried until it comes
};
