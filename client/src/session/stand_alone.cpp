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

Task<DirectorAnswer> sign_up(AccountSession& session, std::string label) {
    if (!co_await session.connect_and_wait()) co_return DirectorAnswer::error("NOT_CONNECTED", "nobody answers");
    // Nobody signs in to it again, so its password is known to nobody.
    co_return co_await session.sign_in->signup_email({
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
    const std::string label = arguments.get("label", "client");
    session.configure(arguments, label);
    const std::string director = session.director.url;
    Log::line("[%s] starting — director=%s", label, director);

    if (const std::string token = arguments.get("session-token"); !token.empty()) {
        session.start_session(token);
        while (session.state() == AccountSession::RESTORING) co_await Wait::next_frame();
        if (session.state() == AccountSession::SIGNED_IN) co_return "";
        if (session.state() == AccountSession::NO_ACCOUNT) {
            Log::error("[%s] --session-token= did not resolve to a valid session", label);
            co_return "Signed out";
        }
        Log::error("[%s] could not connect to director at %s", label, director);
        co_return JoinRules::refusal_message(DirectorAnswer::timeout());
    }

    const std::string host = RealmAddress::host_of(director);
    if (host != "127.0.0.1" && host != "localhost") {
        Log::error(
            "[%s] refusing to create a throwaway account on a non-local director (%s) — pass --session-token= from a "
            "probe account",
            label, director);
        co_return "Signed out";
    }
    const DirectorAnswer answer = co_await sign_up(session, label);
    if (answer.is("session_created")) co_return "";
    Log::error("[%s] could not sign up at %s: %s", label, director, answer.for_log());
    co_return JoinRules::refusal_message(answer);
}
