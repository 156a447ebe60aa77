// A client without a title screen signs in by itself: with the token of a session, or, on a director of this machine,
// with an account made to be thrown away.
#pragma once

#include <string>

#include "core/arguments.h"
#include "core/task.h"

class AccountSession;

namespace StandAlone {

// Empty once somebody is signed in; else why nobody is, in words for the player. The log says more.
Task<std::string> sign_in(AccountSession& session, Arguments arguments);

}  // namespace StandAlone
