// A client without a title screen signs in by itself: with the token of a session, or, on a director of this machine,
// with an account made to be thrown away.
#pragma once

#include "core/arguments.h"
#include "core/task.h"

class AccountSession;

namespace StandAlone {

// Whether it is signed in; if not, the log says why.
Task<bool> sign_in(AccountSession& session, Arguments arguments);

}  // namespace StandAlone
