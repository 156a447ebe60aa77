/*
 * Signs a client in without a player at hand, from its start-up arguments. Given a session token
 * it takes up that session; without one it makes a throwaway account, which is allowed only on a
 * director on this machine. The steps run in a fixed order: configure, check the host, connect,
 * sign in. The result is an empty text on success and otherwise a message to show.
 */
#include "client/session/stand_alone.h"

#include "client/build_settings.h"
#include "client/link/join_rules.h"
#include "client/session/account_session.h"
#include "client/session/realm_address.h"
#include "client/session/sign_in.h"
#include "core/clock.h"
#include "core/log.h"
#include "rules/things/character_seed.h"

namespace {

// Nobody signs in to it again, so its password is known to nobody.
Task<DirectorAnswer> sign_up(const AccountSession& session, const std::string& label) {
    // The number in the address joins wall-clock milliseconds with three digits from the
    // microsecond clock, 5 and 1234 giving 5234, so clients started close together with one label
    // hardly share an address.
    return session.sign_in->signup_email({
        .display_name = label,
        .email = Text::format("cli-%s-%d@%s", label, Clock::wall_ms() * 1000 + Clock::now_us() % 1000,
                              BuildSettings::TEST_MAIL_DOMAIN),
        .password = CharacterSeed::generate() + CharacterSeed::generate(),
        .character_seed = CharacterSeed::generate(),
        .under_13 = false,  // who could be asked?
    });
}

}  // namespace

Task<std::string> StandAlone::sign_in(AccountSession& session, Arguments arguments) {
    const std::string label = arguments.get("label", "client"), token = arguments.get("session-token");
    session.configure(arguments, label);
    // Read after configure, which has the arguments to settle the address.
    const std::string director = session.director.url, host = RealmAddress::host_of(director);
    Log::line("[%s] starting — director=%s", label, director);

    // A token lifts the limit, as no account is made then.
    if (token.empty() && host != "127.0.0.1" && host != "localhost") {
        Log::error(
            "[%s] refusing to create a throwaway account on a non-local director (%s) — pass --session-token= from a "
            "probe account",
            label, director);
        co_return "Signed out";
    }
    if (!co_await session.connect_and_wait()) {
        Log::error("[%s] could not connect to director at %s", label, director);
        co_return JoinRules::refusal_message(DirectorAnswer::timeout());
    }
    const DirectorAnswer answer =
        co_await (token.empty() ? sign_up(session, label) : session.sign_in->take_session(token));
    // The two ways in succeed with different answers: sign-up with "session_created", take_session
    // with "account_info".
    if (answer.is("session_created") || answer.is("account_info")) co_return "";
    Log::error(
        token.empty() ? "[%s] could not sign up: %s" : "[%s] --session-token= did not resolve to a valid session: %s",
        label, answer.for_log());
    co_return answer.is_error("UNAUTHENTICATED") ? "Signed out" : JoinRules::refusal_message(answer);
}
